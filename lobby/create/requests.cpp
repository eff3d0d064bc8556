#include "requests.h"

#include <algorithm>
#include <climits>
#include <nlohmann/json.hpp>

#include "core/wire/json.h"
#include "editions/project_mgr.h"
#include "engine/fill.h"
#include "sdk/location.h"

// Who pays, as the servers know it beyond `Pment`.
constexpr int kByOwner = 1, kByEach = 2, kByGuild = 4, kByMember = 7;

struct Draft {
  int game, count = 1;   // of rounds
  int pment = kByOwner;  // as chosen on the page
  int base = 0;          // score
  Rules rules;
  const Guild& guild;
  DeskMsg desk = {};

  bool Has(int id) const { return std::ranges::count(rules, id); }
  bool HasOneOf(const Rules& ids) const {
    return std::ranges::any_of(ids, [&](int id) { return Has(id); });
  }
  bool InGuild() const { return guild && guild->GuildId > 0; }
  bool From(CreateRoomData::FromType type) const { return InGuild() && guild->FromType == type; }
};

static std::string Location() { return AMapInterface::GetLocationStr(ProjectMgr::Now().UseSimpleLocationStr); }

Coordinates CoordinatesOf(const std::string& location) {
  std::vector<std::string> parts;
  for (size_t at = 0; at <= location.size();) {
    const size_t end = std::min(location.find(',', at), location.size());
    parts.push_back(location.substr(at, end - at));
    at = end + 1;
  }
  if (parts.size() < 2) return {};
  const size_t first = parts.size() > 2;
  return {parts[first], parts[first + 1]};
}

// ---- what only one province's server reads: `extra` ----

struct PlaceExtra {  // Guizhou
  std::optional<std::string> m_posLat, m_posLon;
  FIELDS(PlaceExtra, m_posLat, m_posLon)
};
struct FujianExtra {
  std::string m_gps;
  std::optional<std::string> m_posLat, m_posLon;
  int m_baseScore = 0;
  FIELDS(FujianExtra, m_gps, m_posLat, m_posLon, m_baseScore)
};
struct HunanExtra {
  int clientAppId = 0;
  std::string teamName;
  std::optional<std::vector<int>> special_array;
  FIELDS(HunanExtra, clientAppId, teamName, special_array)
};
struct YunnanExtra {
  std::string m_locateInfo, m_gps;
  std::optional<std::string> m_posLat, m_posLon;
  int m_baseScore = 0;
  std::vector<std::vector<int>> m_cardValue;
  FIELDS(YunnanExtra, m_locateInfo, m_gps, m_posLat, m_posLon, m_baseScore, m_cardValue)
};

static std::string Quoted(const std::string& text) { return nlohmann::json(text).dump(); }

static int Ready(const Draft& draft) { return draft.Has(2001); }

static std::string NeimengExtra(const Draft& draft) {
  const int club = draft.guild ? draft.guild->GuildId : 0;
  return Fill(
      R"({"needready":{0},"m_robotNum":0,"m_cardValue":[],"m_teamID":{1},"team_id":{1},"m_useTeamCard":{2},"m_teamName":{3}})",
      Ready(draft), club, draft.guild.has_value(), Quoted(draft.guild ? draft.guild->GuildName : ""));
}

// ---- rules that a province adds by itself ----

static void AddSafeguard(Draft& draft) {  // which of two it is has to be said
  if (!draft.HasOneOf({89, -1})) draft.rules.push_back(-1);
}

static void AddFor(Draft& draft, std::initializer_list<int> games, const Rules& rules) {
  if (std::ranges::count(games, draft.game)) draft.rules.insert(draft.rules.end(), rules.begin(), rules.end());
}

static void FujianRules(Draft& draft) {
  static const std::map<int, int> partners{{210002, 134}, {210003, 135}, {210004, 136}, {210099, 132}, {210100, 133},
                                           {109, 300000}, {110, 300120}, {111, 300060}, {112, 300030}};
  Rules all;
  for (const int rule : draft.rules) {
    if (const auto partner = partners.find(rule); partner != partners.end()) all.push_back(partner->second);
    all.push_back(rule);
  }
  draft.rules = all;
}

static void ShanxiRules(Draft& draft) {
  AddSafeguard(draft);
  if (draft.game == 1000 || draft.game == 1002)  // the bidding comes first
    for (const int bidding : {10, 11})
      if (const auto found = std::ranges::find(draft.rules, bidding); found != draft.rules.end()) {
        std::iter_swap(found, draft.rules.begin());
        break;
      }
  AddFor(draft, {6, 16}, {4});
  AddFor(draft, {29}, {88});
}

static void HunanRules(Draft& draft) {
  if (!draft.HasOneOf({3008, 3009})) draft.rules.push_back(3008);
  AddFor(draft, {6}, {4});
  if (draft.count == 2) draft.rules.push_back(84);
}

static void NeimengRules(Draft& draft) {
  AddFor(draft, {220}, {66});
  AddFor(draft, {216}, {65});
  if (!draft.HasOneOf({16, 17})) std::erase(draft.rules, 4);
}

// ---- rounds ----

static void FromTable(Draft& draft) {
  RoundUnit unit;
  const int rounds = ProjectMgr::GetRealRoundNum(draft.game, draft.count, unit);
  draft.desk.round_unit = static_cast<int>(unit);
  if (!draft.From(CreateRoomData::FromType::GuildQuick)) draft.desk.round_num = rounds;
  draft.desk.forbid_same_ip = draft.Has(99);
}

static void YunnanRounds(Draft& draft) {
  using From = CreateRoomData::FromType;
  int& count = draft.desk.round_num;
  if (draft.From(From::GuildQuick)) count = count == 4 ? 1 : count == 8 ? 2 : count;
  if (draft.From(From::GuildCreate)) count = count == 1 ? 4 : count == 2 ? 8 : count;
  if (!count) count = 4;
  draft.desk.debug_card.reset();
}

// ---- the provinces ----

constexpr int kNever = INT_MAX;

struct Row {
  const char* edition;
  int leastRule = INT_MIN, leastPlayers = 1;  // of the ids that are sent; those of players are a kind of their own
  int (*Payment)(int id) = [](int) { return kByEach; };
  bool sendsPayment = false;
  int baseFrom = -1;  // what the ids of base scores count from; none: they are rules like others
  Numbers rounds = {};
  bool sendsRounds = false;         // among the rules, too
  bool countsRoundsByName = false;  // 8局 is eight of them, whatever its id
  int change_desk = 0;
  void (*Chosen)(Draft&) = [](Draft&) {};  // only what comes from the page
  void (*Rules)(Draft&) = [](Draft&) {};
  void (*Finish)(Draft&) = [](Draft&) {};
  std::string (*Extra)(const Draft&);
};

static int ById(int id) { return id; }
static int By91(int id) { return id == 91 ? kByEach : kByOwner; }

static const Row kRows[] = {
    {.edition = "Hainan",
     .leastPlayers = INT_MIN,
     .Payment = ById,
     .sendsPayment = true,
     .Extra = [](const Draft&) -> std::string { return R"({"m_equipmentType":1,"maxFanshu":0})"; }},
    {.edition = "Guangdong",
     .Payment = [](int id) { return id == 8000 ? 8 : kByEach; },
     .rounds = {{1, 4}, {2, 8}, {3, 16}},
     .Chosen =
         [](Draft& draft) {
           if (draft.Has(28)) std::erase(draft.rules, 9);
           AddFor(draft, {12}, {5});
           draft.desk.m_winnerRoom = draft.pment == 8;
         },
     .Extra = [](const Draft&) -> std::string { return R"({"m_cardValue":0})"; }},
    {.edition = "Hunan",
     .leastRule = 0,
     .leastPlayers = 0,
     .Rules = HunanRules,
     .Extra =
         [](const Draft& draft) {
           HunanExtra extra{.clientAppId = ProjectMgr::Now().Appid};
           if (draft.guild) extra.teamName = draft.guild->GuildName;
           if (draft.guild && draft.guild->GuildData) extra.special_array = draft.guild->GuildData->special_array;
           return ToJson(extra);
         }},
    {.edition = "Fujian",
     .Payment = By91,
     .sendsPayment = true,
     .Chosen =
         [](Draft& draft) {
           FujianRules(draft);
           draft.rules.insert(draft.rules.begin(), 90);
         },
     .Rules =
         [](Draft& draft) {
           if (!draft.InGuild() || draft.guild->RoomMode == 1) return;
           if (const auto own = std::ranges::find(draft.rules, 90); own != draft.rules.end()) draft.rules.erase(own);
           draft.rules.push_back(92);
         },
     .Finish =
         [](Draft& draft) {
           if (draft.count == 4 && draft.game >= 57 && draft.game <= 59) draft.desk.round_unit = 6;
         },
     .Extra =
         [](const Draft&) {
           const std::string place = Location();
           const Coordinates at = CoordinatesOf(place);
           return ToJson(FujianExtra{place, at.m_posLat, at.m_posLon});
         }},
    {.edition = "Yunnan",
     .leastPlayers = kNever,
     .Payment = By91,
     .sendsPayment = true,
     .Chosen =
         [](Draft& draft) {
           AddFor(draft, {300}, {153, 158});
         },
     .Finish = YunnanRounds,
     .Extra =
         [](const Draft&) {
           const std::string place = Location();
           const Coordinates at = CoordinatesOf(place);
           return ToJson(YunnanExtra{place, place, at.m_posLat, at.m_posLon});
         }},
    {.edition = "Guangxi",
     .leastRule = -1,
     .Finish = FromTable,
     .Extra = [](const Draft&) { return R"({"m_cardValue":0,"m_location":)" + Quoted(Location()) + "}"; }},
    {.edition = "Guizhou",
     .rounds = {{50000, 4}, {50001, 8}, {50002, 12}},
     .sendsRounds = true,
     .change_desk = 1,
     .Chosen =
         [](Draft& draft) {
           if (!draft.guild) draft.rules.push_back(260);
         },
     .Finish = [](Draft& draft) { draft.desk.forbid_same_ip = 1; },
     .Extra =
         [](const Draft&) {
           const Coordinates at = CoordinatesOf(Location());
           return ToJson(PlaceExtra{at.m_posLat, at.m_posLon});
         }},
    {.edition = "Shanxi",
     .leastRule = -1,
     .Payment = ById,
     .Rules = ShanxiRules,
     .Finish = FromTable,
     .Extra = [](const Draft& draft) { return Fill(R"({"needready":{0}})", Ready(draft)); }},
    {.edition = "Neimeng",
     .leastRule = -1,
     .Payment = ById,
     .baseFrom = 0,
     .Rules = NeimengRules,
     .Finish =
         [](Draft& draft) {
           FromTable(draft);
           draft.desk.round_num = draft.count;
         },
     .Extra = NeimengExtra},
    {.edition = "Gansu",
     .leastRule = -1,
     .leastPlayers = kNever,
     .Payment = ById,
     .baseFrom = 50,
     .countsRoundsByName = true,
     .Rules =
         [](Draft& draft) {
           AddSafeguard(draft);
           AddFor(draft, {5}, {4});
         },
     .Finish =
         [](Draft& draft) {
           FromTable(draft);
           if (draft.count == 4) draft.desk.round_num = 4, draft.desk.round_unit = 1;  // rounds, and no pots
         },
     .Extra =
         [](const Draft& draft) {
           return draft.base ? Fill(R"({"needready":{0}, "gps":{1}})", Ready(draft), Quoted(Location()))
                             : Fill(R"({"needready":{0}})", Ready(draft));
         }},
    {.edition = "Ningxia",
     .leastRule = 0,
     .leastPlayers = 0,
     .Payment = [](int id) { return id == -2 ? kByEach : kByOwner; },
     .Rules =
         [](Draft& draft) {
           AddFor(draft, {6}, {4, 20});
         },
     .Extra = [](const Draft&) { return std::string(); }},
    {.edition = "Anhui",
     .leastRule = 0,
     .leastPlayers = 0,
     .Extra = [](const Draft&) { return R"({"m_cardValue":[],"m_location":)" + Quoted(Location()) + "}"; }},
};

static const Row& Current() {
  return *std::ranges::find(kRows, std::string(ProjectMgr::Now().name),
                            [](const Row& row) -> std::string { return row.edition; });
}

// ---- the request ----

static int Payment(const Draft& draft) {
  if (draft.InGuild() && draft.guild->RoomMode != 1) return draft.guild->CType == 1 ? kByMember : kByGuild;
  return Current().Payment == By91 && !draft.InGuild() && draft.Has(91) ? kByEach : kByOwner;
}

static CreateRoomMsgReq Build(Draft& draft) {
  const Row& row = Current();
  row.Rules(draft);
  DeskMsg& desk = draft.desk;
  desk.debug_card.emplace();
  if (draft.guild) {
    desk.team_id = draft.guild->GuildId;
    desk.room_mode = draft.guild->RoomMode;
  }
  desk.team_nice_id = draft.guild ? draft.guild->NiceId : 1;
  desk.guild_data = draft.guild ? draft.guild->GuildData.value_or(GuildData()) : GuildData();
  const auto rounds = row.rounds.find(draft.count);
  desk.round_num = rounds == row.rounds.end() ? draft.count : rounds->second;
  desk.round_unit = 1;
  desk.room_source = draft.InGuild() ? draft.guild->RoomSource : 1;
  desk.pment = Payment(draft);
  desk.extra = row.Extra(draft);
  desk.players = ProjectMgr::GetRoomPlayerNum(draft.game, draft.rules);
  desk.play_rule = draft.rules;
  desk.play_type = draft.game;
  desk.m_difen = draft.base;
  row.Finish(draft);

  CreateRoomMsgReq request;
  request.desk = desk;
  request.gps = Location();
  request.change_desk = row.change_desk;
  request.from_id = draft.guild ? draft.guild->From : 0;
  return request;
}

CreateRoomMsgReq GetCreateRoomMsgReq(int roomTypeId, std::vector<int> gameOptions, int roundNum, const Guild& guild) {
  Draft draft{.game = roomTypeId, .count = roundNum, .rules = std::move(gameOptions), .guild = guild};
  return Build(draft);
}

CreateRoomMsgReq GetCreateRoomMsgReq(int roomTypeId, const std::vector<RuleOption>& selectedOptions,
                                     const Guild& guild) {
  const Row& row = Current();
  Draft draft{.game = roomTypeId, .base = row.baseFrom >= 0, .rules = {}, .guild = guild};
  for (const RuleOption& option : selectedOptions) {
    int least = row.leastRule;
    switch (option.specialType) {
      case RuleOptionType::Round: {
        const bool named = row.countsRoundsByName && option.name.ends_with("局");
        draft.count = named ? std::stoi(option.name) : option.id;
        if (!row.sendsRounds) continue;
        break;
      }
      case RuleOptionType::PType:
        draft.pment = row.Payment(option.id);
        if (!row.sendsPayment) continue;
        break;
      case RuleOptionType::PlayerNum:
        draft.game = ProjectMgr::Now().GetSendRoomTypeId(draft.game, option.id);
        least = row.leastPlayers;
        break;
      case RuleOptionType::BaseScore:
        if (row.baseFrom < 0) break;
        draft.base = option.id - row.baseFrom;
        if (!row.baseFrom) continue;
        break;
      default: break;
    }
    if (option.id >= least) draft.rules.push_back(option.id);
  }
  row.Chosen(draft);
  CreateRoomMsgReq request = Build(draft);
  if (request.desk->pment == kByOwner) request.desk->pment = draft.pment;
  return request;
}
