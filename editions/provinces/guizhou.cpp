#include "editions/project_mgr.h"
#include "editions/variants.h"
#include "page.h"

enum {  // games
  kYoufeng = 1,
  kWufeng,
  kChangsha,
  kZunyi = 12,
  kZunyiThree = 24,
  kZunyiTwo,
  kMayouquanThree = 28,
  kMayouquanTwo,
  kMayouquanFour,
  kAnlongFour = 53,
  kAnlongThree,
  kAnlongTwo,
  kPaodekuai = 57,
  kMenhuxueliu = 59,
  kMenhuxueliuThree,
  kMenhuxueliuTwo,
  kPaodekuaiTwo,
};
enum {  // rules
  kFourPlayers = 30,
  kThreePlayers,
  kTwoPlayers,
  kThreeAtCards = 103,
  kTwoAtCards,
  kFourAtCards = 2003,
};

// The forms of a game. Any of them may be the one that is shown.
struct Forms {
  int family;            // the game whose names they share
  int four, three, two;  // players
  bool Has(int game) const { return game == four || game == three || game == two; }
};
constexpr Forms kForms[] = {{kAnlongThree, kAnlongFour, kAnlongThree, kAnlongTwo},
                            {kMayouquanThree, kMayouquanFour, kMayouquanThree, kMayouquanTwo},
                            {kMenhuxueliu, kMenhuxueliu, kMenhuxueliuThree, kMenhuxueliuTwo},
                            {kZunyi, kZunyi, kZunyiThree, kZunyiTwo}};

static const Forms* FormsOf(int game) {
  const auto forms = std::ranges::find_if(kForms, [&](const Forms& each) { return each.Has(game); });
  return forms == std::end(kForms) ? nullptr : forms;
}

int variants::GuizhouFamily(int game) {
  const Forms* forms = FormsOf(game);
  return forms ? forms->family : game;
}

static int SentGame(int game, int playerNumId) {
  const Forms* forms = FormsOf(game);
  if (!forms) return game;
  switch (playerNumId) {
    case kFourPlayers: return forms->four;
    case kThreePlayers: return forms->three;
    case kTwoPlayers: return forms->two;
    default: return game;
  }
}

static int FixedSeats(int game, const Rules& rules) {
  static const Numbers at_cards = {{kThreeAtCards, 3}, {kTwoAtCards, 2}, {kFourAtCards, 4}};
  if (game == kPaodekuai)
    for (const int rule : rules)
      if (at_cards.contains(rule)) return at_cards.at(rule);
  if (Has({kYoufeng, kWufeng, kChangsha, kPaodekuaiTwo}, game)) return 0;
  const RoomType* type = RoomConfigMgr::Instance().getRoomType(game);
  return type ? type->defaultPlayerNum : 0;
}

const Province kGuizhou = {
    .name = "Guizhou",
    .ProjectName = "贵州省",
    .Appid = 18001,
    .UseSimpleLocationStr = true,
    .CHID = "1FAL53S14L",
    .SUB_CHID = "186S3I9ES0",
    .errors = "Guangdong",
    .GetSendRoomTypeId = SentGame,
    .FixedSeats = FixedSeats,
    .seats = {{kFourPlayers, 4}, {kThreePlayers, 3}, {kTwoPlayers, 2}},
    .cards = {{ROOM_TYPE::MAHJONG, {{50000, 2}, {50001, 3}, {50002, 4}}}},
    .IsOpenFastStart =
        [](int game, const Rules& rules, int seated) {
          const ShownRoom* room = shown_room();
          return seated > 1 && room && room->isOpenQuickStart && seated < ProjectMgr::GetRoomPlayerNum(game, rules);
        },
    .IsRoomOpenGPS = NotPoker,
    .IsOpenRefleshGps = false,
    .OpenJifenban = NotPoker,
    .repeatsPoker = true,
};
