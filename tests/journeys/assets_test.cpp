#include "signed_in.h"

// What players own: where they see it, and where more of it comes from.
class Assets : public SignedIn {};

TEST_F(Assets, AreOnTheLedger) {
  Click("UIMain/user");
  Seconds(0.5f);
  PhotographScreens("player");
  Click("UIPlayerInfo/ledger");
  Until([&] { return Sees("noRecords"); }, "an empty ledger");
  Photograph("ledger_empty");
  servers.purses.Change(7, 1001, 2400, "金币场");
  servers.purses.Change(7, 1003, -4, "创建房间");
  Click("UIPlayerInfo/ledger");
  Until([&] { return Sees("UI_Assets_Item"); }, "the changes");
  Photograph("ledger");
  Click("UIPlayerInfo/blocked");
  Seconds(0.5f);
  Photograph("blocked");
}
