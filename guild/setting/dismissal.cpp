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

struct V1_GAME_ONE : V1_GAME {
  static inline const Refusals kRefusals{"房间不存在"};
};

void UIGuildEnforceDisbandRoom::OnBtnClickE() {
  if (pad->digits.empty()) return;
  if (!pad->Number()) return ToastMsg::Instance().ShowMsg(V1_GAME_ONE::kRefusals.others);  // 0 would mean all desks
  const V1_GAME_ONE request{{.guild_id = GuildId(), .game_id = pad->Number()}};
  AskGuild<V1_GAME_ONE>(question_.Next(), request, [this, waiting = WaitForAnswer()](const V1_GAME_RESP& reply) {
    if (reply.games.empty()) return ToastMsg::Instance().ShowMsg(V1_GAME_ONE::kRefusals.others);
    ShowDesk({reply.games.front(), GuildId()});
    stateTxt->text += "局";
    ShowDeskLayer(true);
  });
}
