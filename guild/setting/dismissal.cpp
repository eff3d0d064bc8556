#include "dismissal.h"

void UIGuildEnforceDisbandRoom::ShowDeskLayer(bool shown) {
  numberLayer->Show(!shown);
  roomDataLayer->Show(shown);
}

void UIGuildEnforceDisbandRoom::OnOpen(Arg) { ShowDeskLayer(false); }

void UIGuildEnforceDisbandRoom::OnBtnClickRDLResetInput() {
  pad->OnBtnReset();
  ShowDeskLayer(false);
}

void UIGuildEnforceDisbandRoom::OnBtnClickE() {
  if (pad->digits.empty()) return;
  LoadDeskOrTellPlayer(question_.Next(), GuildId(), pad->Number(), [this](const GuildDesk& desk) {
    ShowDesk(desk);
    stateTxt->text += "局";
    ShowDeskLayer(true);
  });
}
