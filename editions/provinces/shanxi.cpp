#include "page.h"

enum { kShanxiMahjong = 5, kHuashui, kErhunzi = 33, kPokerCatch2Two = 1006 };  // games
enum { kTwoPlayers = 23, kThreePlayers, kFourPlayers = 52 };                   // rules

const Province kShanxi = {
    .name = "Shanxi",
    .ProjectName = "陕西省",
    .Appid = 13001,
    .GuildServer = "S2",
    .CHID = "1BO6ZO0OJ0",
    .SUB_CHID = "1JUNWZE1AV",
    .tellsRefusal = false,
    .FixedSeats = [](int game, const Rules&) { return game == kPokerCatch2Two ? 2 : 0; },
    .seats = {{kTwoPlayers, 2}, {kThreePlayers, 3}, {kFourPlayers, 4}},
    .IsOpenFastStart =
        [](int game, const Rules&, int seated) {
          return Has({kShanxiMahjong, kHuashui, kErhunzi}, game) && TwoOrThree(seated);
        },
    .OpenJifenban = Always,
    .repeatsPoker = true,
};
