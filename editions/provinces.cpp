#include <algorithm>

#include "core/utils.h"
#include "engine/fill.h"
#include "project_mgr.h"
#include "province.h"
#include "variants.h"

constexpr auto kMahjong = ROOM_TYPE::MAHJONG, kPoker = ROOM_TYPE::POKER, kPhz = ROOM_TYPE::PHZ;

static bool Has(const Rules& rules, int id) { return std::ranges::count(rules, id); }
static bool TwoOrThree(int seated) { return seated == 2 || seated == 3; }
static bool NotPoker(int game) { return RoomConfigMgr::Instance().GetRoomType(game) != kPoker; }

static const Numbers kQuarters = {{1, 4}, {2, 8}, {3, 16}, {10, 16}};  // rounds by id, where they are fixed

// ---- Hunan ----

static const std::map<int, std::vector<int>> kHunanFastStart = {{0, {2, 3}}, {2, {2}},     {3, {3}},    {32, {3}},
                                                                {6, {2, 3}}, {15, {2, 3}}, {9, {2, 3}}, {35, {2, 3}}};

std::string ProjectMgr::GetOpenFastStartTips(int roomTypeId) {
  const auto game = kHunanFastStart.find(roomTypeId);
  std::string counts;
  if (game != kHunanFastStart.end())
    for (const int count : game->second) counts += (counts.empty() ? "" : "/") + std::to_string(count);
  return Fill("{0}人也可以开局", counts.empty() ? "2/3" : counts);
}

// ---- Guangdong ----

static bool GuangdongLiankai(int game) {
  static const Rules games = {10, 17, 16, 19, 34, 13, 11, 14, 46, 40, 57, 62, 63, 12,
                              23, 31, 0,  68, 74, 54, 75, 60, 69, 66, 22, 61, 73, 79};
  return Has(games, game);
}

static int GuangdongCards(const RoundCost& room) {
  // By round, which counts from 1.
  static constexpr int owner[] = {2, 4, 8, 2, 1, 1, 1, 4, 1, 8, 1, 1, 1, 1, 1, 8};
  static constexpr int each[] = {2, 2, 4, 2, 1, 1, 1, 2, 1, 4, 1, 1, 1, 1, 1, 4};
  static constexpr int each_of_four[] = {2, 1, 2, 2, 1, 1, 1, 1, 1, 2, 1, 1, 1, 1, 1, 2};
  const auto& cards = room.pment != Pment::AA ? owner : room.playerNumId == 504 ? each_of_four : each;
  int rooms = 1;
  for (const std::string& rule : room.selected)
    for (const int count : {2, 3, 4})
      if (rule == Fill("连开{0}把", count)) rooms = count;
  return (room.roundId >= 1 && room.roundId <= 16 ? cards[room.roundId - 1] : 1) * rooms;
}

static void GuangdongCard(int& Color, int& Number) {
  if (Color != 6) return;
  if (Number == 7 || Number == 8) Number = 15 - Number;
  const ShownRoom* room = shown_room();
  if (Number == 1 && (!room || room->GameType == 70)) Color = 7, Number = 2;
}

// ---- the rows ----

const std::vector<Province> kProvinces = {
    {
        .name = "Hainan",
        .ProjectName = "海南省",
        .Appid = 88888,
        .UseSimpleLocationStr = true,
        .CHID = "1PNZWDZF6Y",
        .SUB_CHID = "1BL1W38T6N",
        .errors = "Hainan",
        .cardShortage = 1,
        .rounds = {{kMahjong, kQuarters}, {kPoker, {{2, 10}, {4, 10}, {10, 10}, {3, 20}, {5, 20}, {20, 20}}}},
        .cards = {{kMahjong, {{1, 2}, {2, 3}, {3, 6}, {10, 6}}},
                  {kPoker, {{2, 3}, {4, 3}, {10, 3}, {3, 6}, {5, 6}, {20, 6}}}},
        .described = {RuleOptionType::Default, RuleOptionType::PlayerNum, RuleOptionType::PType},
        .IsOpenFastStart = [](int game, const Rules&, int seated) { return game == 0 && TwoOrThree(seated); },
        .IsRoomOpenGPS = NotPoker,
        .IsRoomOpenManualAuto = true,
        .LiankaiKexuanId = 210005,
        .LiankaiGuanbiId = 0,
        .OpenJifenban = Always,
        .repeatsPoker = true,
        .RoomOpenWatching = true,
    },
    {
        .name = "Guangdong",
        .ProjectName = "广东省",
        .Appid = 20001,
        .GuildServer = "S1",
        .UseSimpleLocationStr = true,
        .CHID = "1UBP7BULI0",
        .SUB_CHID = "17EERB0F8O",
        .errors = "Guangdong",
        .feedbackByRoomServer = true,
        .FixedSeats =
            [](int, const Rules&) {
              const ShownRoom* room = shown_room();
              return room && NotPoker(room->GameType) ? std::max(room->m_MaxPlayerNum, 0) : 0;
            },
        .seats = {{502, 2}, {503, 3}},
        .roundIds = {{4, 1}, {8, 2}, {16, 3}},
        .Cards = GuangdongCards,
        .IsOpenFastStart =
            [](int game, const Rules& rules, int seated) {
              const ShownRoom* room = shown_room();
              return !(room && room->m_aaRoom) && seated > 1 && GuangdongLiankai(game) &&
                     seated < ProjectMgr::GetRoomPlayerNum(game, rules);
            },
        .IsRoomOpenGPS = NotPoker,
        .RoomOpenLiankai = GuangdongLiankai,
        .FixShowCard = GuangdongCard,
    },
    {
        .name = "Hunan",
        .ProjectName = "湖南省",
        .Appid = 10001,
        .GuildServer = "S2",
        .CHID = "1G9JPJYGHU",
        .SUB_CHID = "1LKGGJ2A56",
        .errors = "Hunan",
        .GetShowRoomTypeId = [](int game) { return game == 1 || game == 2   ? 0
                                                   : game == 4 || game == 5 ? 3
                                                                            : game; },
        .GetSendRoomTypeId =
            [](int game, int playerNumId) {
              if (game != 0 && game != 3) return game;
              return playerNumId == 10 ? game + 1 : playerNumId == 11 ? game + 2 : game;
            },
        .ownName = 4,
        .seats = {{10, 2}, {2002, 2}, {11, 3}, {2001, 3}},
        .cost = "{0}房卡",
        .cards = {{kMahjong, {{2, 3}, {3, 6}}}, {kPoker, {{7, 3}, {8, 6}}}, {kPhz, {{7, 3}, {8, 6}, {9, 3}}}},
        .otherCards = 2,
        .IsOpenFastStart =
            [](int game, const Rules&, int seated) {
              const auto counts = kHunanFastStart.find(game);
              return counts != kHunanFastStart.end() && Has(counts->second, seated);
            },
        .recordBase = 1000,
        .LiankaiKexuanId = 210005,
        .OpenJifenban = Always,
        .repeatsPoker = true,
    },
    {
        .name = "Fujian",
        .ProjectName = "福建省",
        .Appid = 30001,
        .CHID = "1XA2ZFDQHJ",
        .SUB_CHID = "19SW1YIXVP",
        .errors = "Fujian",
        .GetShowRoomTypeId = variants::BaseByName,
        .GetSendRoomTypeId =
            [](int game, int playerNumId) {
              if (playerNumId == 20 || playerNumId == 2002) return variants::FormByName(game, "ER");
              if (playerNumId == 21 || playerNumId == 2001) return variants::FormByName(game, "SAN");
              return game;
            },
        .seats = {{20, 2}, {2002, 2}, {21, 3}, {2001, 3}},
        .cost = "{0}房卡",
        .cards = {{kMahjong, {{1, 2}, {2, 4}, {3, 8}, {4, 4}}}, {kPoker, {{7, 2}, {8, 4}}}, {kPhz, {}}},
        .described = {RuleOptionType::Default, RuleOptionType::PlayerNum, RuleOptionType::PType},
        .DescribeRule =
            [](int game, int rule, const std::string& name, const std::string&) {
              if (game != 57 || name.empty()) return name;
              return rule == 77 ? "双金(一课40分)" : rule == 76 ? "单金(一课30分)" : name;
            },
        .DescribeEnd =
            [](int game, const Rules& rules) {
              return std::string(game == 501 && !Has(rules, 2031) && !Has(rules, 2032) ? "赢家先出" : "");
            },
        .IsOpenFastStart =
            [](int game, const Rules&, int seated) {
              return seated != 1 && Has({0, 15, 57}, variants::BaseByName(game));
            },
        .refusalClosesFastStart = true,
        .OpenJifenban = NotPoker,
        .repeatsPoker = true,
        .MJTilesReferPos = "Room/MJTilesReferPos_fj",
        .FixShowCard =
            [](int& Color, int& Number) {
              if (Color == 5) Color = 6;
              if (Color == 4 && Number >= 5 && Number <= 7) Color = 5, Number -= 4;
            },
    },
    {
        .name = "Yunnan",
        .ProjectName = "云南省",
        .Appid = 25001,
        .CHID = "1LOKGIN93S",
        .SUB_CHID = "13HHKFM3DJ",
        .errors = "Yunnan",
        .GetShowRoomTypeId = variants::BaseByName,
        .GetSendRoomTypeId =
            [](int game, int players) {
              return players == 2 || players == 3 ? variants::FormByName(game, players == 2 ? "ER" : "SAN") : game;
            },
        .FixedSeats =
            [](int game, const Rules&) {
              if (Has({230, 231, 232, 243}, game)) return 2;
              return Has({206, 223, 233, 242}, game) ? 3 : 0;
            },
        .seats = {{2, 2}, {3, 3}},
        .RoundNumOf = [](int id) { return id == 2 || id == 8    ? 8
                                          : id == 3 || id == 16 ? 16
                                                                : 4; },
        .cost = "{0}房卡",
        .cards = {{kMahjong, {{4, 2}, {8, 3}}}, {kPoker, {{7, 2}, {8, 4}}}, {kPhz, {}}},
        .described = {RuleOptionType::Default, RuleOptionType::PlayerNum, RuleOptionType::PType},
        .DescribeEnd =
            [](int game, const Rules&) {
              const int base = variants::BaseByName(game);
              return std::string(base == game                               ? ""
                                 : variants::FormByName(base, "ER") == game ? "二人玩法"
                                                                            : "三人玩法");
            },
        .IsOpenFastStart =
            [](int game, const Rules&, int seated) {
              return seated != 1 && Has({202, 207, 229, 216}, game);
            },
        .IsOpenRefleshGps = false,
        .LiankaiKexuanId = 210005,
        .LiankaiGuanbiId = 0,
        .OpenJifenban = Always,
    },
    {
        .name = "Guangxi",
        .ProjectName = "广西省",
        .Appid = 21001,
        .UseSimpleLocationStr = true,
        .seats = {{127, 2}, {128, 3}, {129, 4}},
        .IsOpenFastStart = [](int, const Rules&, int seated) { return TwoOrThree(seated); },
    },
    {
        .name = "Guizhou",
        .ProjectName = "贵州省",
        .Appid = 18001,
        .UseSimpleLocationStr = true,
        .CHID = "1FAL53S14L",
        .SUB_CHID = "186S3I9ES0",
        .errors = "Guangdong",
        .GetSendRoomTypeId = variants::GuizhouForm,
        .FixedSeats =
            [](int game, const Rules& rules) {
              static const Numbers poker = {{103, 3}, {104, 2}, {2003, 4}};
              if (game == 57)
                for (const int rule : rules)
                  if (poker.contains(rule)) return poker.at(rule);
              return variants::GuizhouSeats(game);
            },
        .seats = {{30, 4}, {31, 3}, {32, 2}},
        .roundIds = {{4, 1}, {8, 2}, {16, 3}},
        .cards = {{kMahjong, {{50000, 2}, {50001, 3}, {50002, 4}}}},
        .IsOpenFastStart =
            [](int game, const Rules& rules, int seated) {
              const ShownRoom* room = shown_room();
              return seated > 1 && room && room->isOpenQuickStart && seated < ProjectMgr::GetRoomPlayerNum(game, rules);
            },
        .IsRoomOpenGPS = NotPoker,
        .IsOpenRefleshGps = false,
        .OpenJifenban = NotPoker,
        .repeatsPoker = true,
    },
    {
        .name = "Shanxi",
        .ProjectName = "陕西省",
        .Appid = 13001,
        .GuildServer = "S2",
        .CHID = "1BO6ZO0OJ0",
        .SUB_CHID = "1JUNWZE1AV",
        .tellsRefusal = false,
        .FixedSeats = [](int game, const Rules&) { return game == 1006 ? 2 : 0; },
        .seats = {{23, 2}, {24, 3}, {52, 4}},
        .IsOpenFastStart =
            [](int game, const Rules&, int seated) {
              return Has({5, 6, 33}, game) && TwoOrThree(seated);
            },
        .OpenJifenban = Always,
        .repeatsPoker = true,
    },
    {
        .name = "Neimeng",
        .ProjectName = "内蒙省",
        .Appid = 99999,
        .GuildServer = "S1",
        .CHID = "1BO6ZO0OJ0",
        .SUB_CHID = "1JUNWZE1AV",
        .namesakes = {{216, 205}},
        // 65 is asked before 66, whatever their order.
        .FixedSeats = [](int, const Rules& rules) { return Has(rules, 65)   ? 2
                                                           : Has(rules, 66) ? 3
                                                                            : 4; },
        .DescribeRule =
            [](int game, int rule, const std::string& name, const std::string& split) {
              if (game != 216 || (rule != 65 && rule != 66)) return name;
              const std::string players = rule == 65 ? "2人" : "3人";
              return name.empty() ? players : players + split + name;
            },
        .IsOpenFastStart =
            [](int game, const Rules&, int seated) {
              const ShownRoom* room = shown_room();
              return game == 205 && TwoOrThree(seated) && room && room->IsRoomCreater;
            },
        .timeoutClosesFastStart = true,
        .RoomOpenLiankai = Never,
        .OpenGuildSidebar = false,
    },
    {
        .name = "Gansu",
        .ProjectName = "甘肃省",
        .Appid = 23001,
        .hidesPlace = true,
        .CHID = "1BO6ZO0OJ0",
        .SUB_CHID = "1JUNWZE1AV",
        .tellsRefusal = false,
        .described = {RuleOptionType::Default},
        .IsOpenRefleshGps = false,
        .RoomOpenLiankai = Never,
        .OpenGuildSidebar = false,
    },
    {
        .name = "Ningxia",
        .ProjectName = "宁夏省",
        .Appid = 22001,
        .CHID = "1PNZWDZF6Y",
        .SUB_CHID = "1BL1W38T6N",
        .errors = "Hainan",
        .cardShortage = 1,
        .seats = {{1501, 2}, {1502, 3}},
        .rounds = {{kMahjong, kQuarters}, {kPoker, {}}},
        .cards = {{kMahjong, {{1, 2}, {8, 3}, {16, 6}}}, {kPoker, {{10, 3}, {20, 6}}}},
        .IsRoomOpenGPS = NotPoker,
        .RoomOpenLiankai = Never,
        .OpenGuildSidebar = false,
    },
    {
        .name = "Anhui",
        .ProjectName = "安徽省",
        .Appid = 17002,
        .GuildServer = "S1",
        .UseSimpleLocationStr = true,
        .CHID = "1PNZWDZF6Y",
        .SUB_CHID = "1BL1W38T6N",
        .errors = "Hainan",
        .cardShortage = 1,
        .seats = {{1501, 2}, {1502, 3}},
        .rounds = {{kMahjong, kQuarters}, {kPoker, {{5, 12}, {4, 6}}}},
        .Cards =
            [](const RoundCost& room) {
              const int round = room.roundId, players = room.playerNumId == -1 ? 4 : room.playerNumId - 1499;
              if (room.family == kPoker) return round == 5 ? 4 : round == 4 ? 2 : 0;
              return round == 1 ? 2 : round == 2 ? players : round == 3 ? 2 * players : 0;
            },
        .IsRoomOpenGPS = NotPoker,
        .RoomOpenLiankai = [](int game) { return game != 38; },
        .OpenJifenban = [](int game) { return game != 38; },
        .OpenGuildSidebar = false,
    },
};
