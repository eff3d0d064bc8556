#include "members.h"

#include "core/utils.h"
#include "data/tables.h"

static MemberLevel LevelIn(const std::optional<V1_INFO_RESP_GUILDS>& guild, int user) {
  if (GuildDataMgr::IsMaster(guild, user)) return MemberLevel::Master;
  return GuildDataMgr::IsAssistants(guild, user) ? MemberLevel::Assistant : MemberLevel::Member;
}

std::string ShownId(int user) {
  const std::string id = std::to_string(user);
  const bool whole = user == session().user_id || GuildDataMgr::Instance().IsManager();
  return whole ? id : StringUtils::StringForEncryption(id);
}

GuildMembers MembersAsShown(GuildMembers members) {
  const auto guild = GuildDataMgr::Instance().CurGuildInfo();
  for (V1_MEMBER_RESP_MEMBERS& member : members) {
    member.name = Adapter::CheckName(member.id, member.name);
    member.memberLevel = LevelIn(guild, member.id);
  }
  return members;
}
