#include "card_log.h"

#include "core/utils.h"
#include "period.h"

struct V2_GUILD_CHARGE_LOG_RESP_DATA {
  int member = 0, card = 0, time = 0;
  std::string name;
  FIELDS(V2_GUILD_CHARGE_LOG_RESP_DATA, member, card, time, name)
};
struct V2_GUILD_CHARGE_LOG_RESP : GuildReply {
  std::vector<V2_GUILD_CHARGE_LOG_RESP_DATA> data;
  FIELDS(V2_GUILD_CHARGE_LOG_RESP, data)
};
struct V2_GUILD_CHARGE_LOG : AnonymousGuildRequest {
  static constexpr const char* kPath = "/api/v2/guild/charge/log/";
  using Reply = V2_GUILD_CHARGE_LOG_RESP;
  int guild = 0;
  std::string date;
  FIELDS(V2_GUILD_CHARGE_LOG, guild, date)
};

void UIGuildAddHistoryView::Start() {
  opened_ = TimeUtils::GetUnixTime();
  ahsview->SetChoices(LabelsOfLastSevenDays(2, opened_), 0);  // words for today and yesterday, then dates
  ahsview->ChangedListener = [this] { OnChangeGuildAddTime(); };
  OnChangeGuildAddTime();
}

static void FillTransfer(Node& row, const V2_GUILD_CHARGE_LOG_RESP_DATA& transfer) {
  const auto text = [&](const char* name) { return row.FindChildComponent<Text>(name); };
  row.FindChild("imgbg")->Show(transfer.member == session().user_id);
  text("nameTxt")->text = transfer.name;
  text("operationTxt")->text = Fill("转入{0}张", transfer.card);
  text("timeTxt")->text = TimeUtils::GetDateTime(transfer.time, "MM-dd HH:mm");
}

void UIGuildAddHistoryView::RequestTransfers(int days_ago) {
  if (question_.IsAwaiting({days_ago})) return;
  const V2_GUILD_CHARGE_LOG request{.guild = GuildId(), .date = DateWithPaddedDay(days_ago, opened_)};
  textTip->Show(false);
  ahTableView->node().Show(false);
  RequestFromGuild<V2_GUILD_CHARGE_LOG>(
      question_.Next({days_ago}), request, [this](const V2_GUILD_CHARGE_LOG_RESP& reply) {
        textTip->Show(reply.data.empty());
        ahTableView->node().Show(true);
        ahTableView->Show(reply.data.size(),
                          [data = reply.data](Node& row, int index) { FillTransfer(row, data.at(index)); });
      });
}
