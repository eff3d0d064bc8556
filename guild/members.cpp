#include "members.h"

#include "core/utils.h"
#include "data/tables.h"

static MemberLevel LevelOfMember(const std::optional<V1_INFO_RESP_GUILDS>& guild, int user) {
  if (GuildDataMgr::IsMaster(guild, user)) return MemberLevel::Master;
  return GuildDataMgr::IsAssistants(guild, user) ? MemberLevel::Assistant : MemberLevel::Member;
}

std::string IdMaskedUnlessViewerIsManager(int user) {
  const std::string id = std::to_string(user);
  const bool whole = user == session().user_id || GuildDataMgr::Instance().IsManager();
  return whole ? id : StringUtils::StringForEncryption(id);
}

GuildMembers AddDisplayNamesAndLevels(GuildMembers members) {
  const auto guild = GuildDataMgr::Instance().CurGuildInfo();
  for (V1_MEMBER_RESP_MEMBERS& member : members) {
    member.name = Adapter::CheckName(member.id, member.name);
    member.memberLevel = LevelOfMember(guild, member.id);
  }
  return members;
}
