#include "classes.h"

#include "blocking.h"
#include "hall/desk_detail.h"
#include "hall/joining.h"
#include "hall/ui_guild_hall.h"
#include "invitations.h"
#include "member/inviting.h"
#include "member/member_window.h"
#include "member/red_dot.h"
#include "module_guild.h"
#include "record/card_log.h"
#include "record/games.h"
#include "record/ranking.h"
#include "record/statistics.h"
#include "record/ui_guild_record.h"
#include "setting/basic.h"
#include "setting/cards.h"
#include "setting/dismissal.h"
#include "setting/limits.h"
#include "setting/picker.h"
#include "setting/play_buttons.h"
#include "setting/recording.h"
#include "sidebar/module_sidebar.h"
#include "sidebar/sidebar_view.h"

std::vector<NamedClass> GuildClasses() {
  return {
      Class<BusinessModule, ModuleGuild>("Game.Module.Guild.ModuleGuild"),
      Panel<UIGuildHall>("Game.Module.Guild.UIGuildHall", {"Guild/Hall/UIGuildHall"}),
      Panel<UIGuildPlayTableView>("Game.Module.Guild.UIGuildPlayTableView"),
      Panel<UIGuildPlayTableViewItem>("Game.Module.Guild.UIGuildPlayTableViewItem"),
      Panel<UIGuildPlayTableViewItemPlayer>("Game.Module.Guild.UIGuildPlayTableViewItemPlayer"),
      Panel<UIDeskSeat>("Game.Module.Guild.UIDeskSeat"),
      Panel<UIGuildList>("Game.Module.Guild.UIGuildList"),
      Panel<UIGuildListView>("Game.Module.Guild.UIGuildListView"),
      Panel<UIGuildListCell>("Game.Module.Guild.UIGuildListCell"),
      Panel<UIGuildPaomadeng>("Game.Module.Guild.UIGuildPaomadeng"),
      Panel<UIGuildPlayTableDetail>("Game.Module.Guild.UIGuildPlayTableDetail", {"Guild/Hall/UIGuildPlayTableDetail"}),
      Panel<GuildDisbandRoom>("Game.Module.Guild.GuildDisbandRoom", {"Guild/Hall/DisbandRoom/GuildDisbandRoom"}),
      Panel<UIGuildCreate>("Game.Module.Guild.UIGuildCreate", {"Guild/Hall/UIGuildCreate"}),
      Panel<UIGuildJoinView>("Game.Module.Guild.UIGuildJoinView", {"Guild/Hall/UIGuildJoinView"}),
      Panel<UIGuildQueryHistoryTableView>("Game.Module.Guild.UIGuildQueryHistoryTableView"),
      Panel<UIGuildQueryHistoryTableViewItem>("Game.Module.Guild.UIGuildQueryHistoryTableViewItem"),
      Panel<UIGuildActivityDailySign>("Game.Module.Guild.UIGuildActivityDailySign",
                                      {"Guild/GuildActivity/GuildDailySign/UIGuildActivityDailySign"}),
      Panel<UIGuildUserInvitedTip>("Game.Module.Guild.UIGuildUserInvitedTip",
                                   {"Guild/Hall/Invited/UIGuildUserInvitedTip"}),
      Panel<InvitePlayerJoinGuildView>("Game.Module.Guild.InvitePlayerJoinGuildView",
                                       {"Guild/ShieldView/InvitePlayerJoinGuildView"}),
      Panel<ShieldInviteDataView>("Game.Module.Guild.ShieldInviteDataView", {"Guild/ShieldView/ShieldInviteDataView"}),
      Panel<ShieldTipsView>("Game.Module.Guild.ShieldTipsView", {"Guild/ShieldView/ShieldTipsView"}),
      Panel<UIGuildShield>("Game.Module.Guild.UIGuildShield"),
      Panel<UIGuildShieldTableView>("Game.Module.Guild.UIGuildShieldTableView"),
      Panel<UIGuildShieldTableViewItem>("Game.Module.Guild.UIGuildShieldTableViewItem"),
      Panel<UIGuildSetting>("Game.Module.Guild.UIGuildSetting", {"Guild/Setting/UIGuildSetting"}),
      Panel<UIBasicPanel>("Game.Module.Guild.UIBasicPanel"),
      Panel<UIWafaPanel>("Game.Module.Guild.UIWafaPanel"),
      Panel<UIPlayTypePanel>("Game.Module.Guild.UIPlayTypePanel"),
      Panel<UIRoomType>("Game.Module.Guild.UIRoomType"),
      Panel<UILittleBlackRoomPanel>("Game.Module.Guild.UILittleBlackRoomPanel"),
      Panel<UIGuildNotLittleBlackRoomView>(
          "Game.Module.Guild.UIGuildNotLittleBlackRoomView",
          {"Guild/Setting/LittleBlackRoom/LittleBlackRoomDataView/UIGuildNotLittleBlackRoomDataView"}),
      Panel<UIRecordingPanel>("Game.Module.Guild.UIRecordingPanel"),
      Panel<UIBanitRoom>("Game.Module.Guild.UIBanitRoom"),
      Panel<UIBanitRoomTable>("Game.Module.Guild.UIBanitRoomTable"),
      Panel<UIBanitRoomCell>("Game.Module.Guild.UIBanitRoomCell"),
      Panel<UIBanitRoomAddView>("Game.Module.Guild.UIBanitRoomAddView", {"Guild/Setting/BanitRoom/UIBanitRoomAddView"}),
      Panel<UIBanitRoomAddItem>("Game.Module.Guild.UIBanitRoomAddItem"),
      Panel<UIGuildMemberSlot>("Game.Module.Guild.UIGuildMemberSlot"),
      Panel<UIGuildCCard>("Game.Module.Guild.UIGuildCCard", {"Guild/CCard/UIGuildCCard"}),
      Panel<UIGuildCCardTips>("Game.Module.Guild.UIGuildCCardTips", {"Guild/CCard/UIGuildCCardTips"}),
      Panel<UIGuildEnforceDisbandRoom>("Game.Module.Guild.UIGuildEnforceDisbandRoom",
                                       {"Guild/EnforceDisbandRoom/UIGuildEnforceDisbandRoom"}),
      Panel<UIGuildRedDot>("Game.Module.Guild.UIGuildRedDot"),
      Panel<UIGuildMember>("Game.Module.Guild.UIGuildMember", {"Guild/Member/UIGuildMember"}),
      Panel<UIGuildMemberApplyTableViewItem>("Game.Module.Guild.UIGuildMemberApplyTableViewItem"),
      Panel<UIGuildMemberManageTip>("Game.Module.Guild.UIGuildMemberManageTip",
                                    {"Guild/Member/UIGuildMemberManageTip"}),
      Panel<UIGuildMemberKickOutView>("Game.Module.Guild.UIGuildMemberKickOutView",
                                      {"Guild/Member/UIGuildMemberKickOutView"}),
      Panel<UIInviteMaster>("Game.Module.Guild.UIInviteMaster", {"Guild/GuildInvite/UIInviteMaster"}),
      Panel<UIInviteMember>("Game.Module.Guild.UIInviteMember", {"Guild/GuildInvite/UIInviteMember"}),
      Panel<UIChoice>("Game.Module.Guild.UIChoice"),
      Panel<UIChoices>("Game.Module.Guild.UIChoices"),
      Panel<UIGuildRecord>("Game.Module.Guild.UIGuildRecord", {"Guild/Record/UIGuildRecord"}),
      Panel<UIGuildRecordStatisticsPanel>("Game.Module.Guild.UIGuildRecordStatisticsPanel"),
      Panel<UIGuildTotal>("Game.Module.Guild.UIGuildTotal"),
      Panel<UIGuildRankingPanel>("Game.Module.Guild.UIGuildRankingPanel"),
      Panel<UIGuildRankingListViewItem>("Game.Module.Guild.UIGuildRankingListViewItem"),
      Panel<UIGuildRecordHistory>("Game.Module.Guild.UIGuildRecordHistory"),
      Panel<UIGuildRecordTableView>("Game.Module.Guild.UIGuildRecordTableView"),
      Panel<UIGuildRecordTableViewItem>("Game.Module.Guild.UIGuildRecordTableViewItem"),
      Panel<UIGuildRecordPlayer>("Game.Module.Guild.UIGuildRecordPlayer"),
      Panel<UIGuildPersonalRecordView>("Game.Module.Guild.UIGuildPersonalRecordView",
                                       {"Guild/Record/PersonalDataView/UIGuildRecordPersonalDataView"}),
      Panel<UIGuildAddHistoryView>("Game.Module.Guild.UIGuildAddHistoryView",
                                   {"Guild/Setting/AddHistory/UIGuildAddHistoryView"}),
      Class<BusinessModule, ModuleSidebar>("Game.Module.Guild.Sidebar.ModuleSidebar"),
      Panel<SidebarView>("Game.Module.Guild.Sidebar.SidebarView", {"Guild/Sidebar/SidebarView"}),
      Panel<SidebarInviteView>("Game.Module.Guild.Sidebar.SidebarInviteView"),
      Panel<SidebarInviteMemberTableView>("Game.Module.Guild.Sidebar.SidebarInviteMemberTableView"),
      Panel<SidebarInviteMemberTableViewItem>("Game.Module.Guild.Sidebar.SidebarInviteMemberTableViewItem"),
      Panel<SidebarInviteAllView>("Game.Module.Guild.Sidebar.SidebarInviteAllView",
                                  {"Guild/Sidebar/SidebarInviteAllView"}),
      Panel<SidebarInviteAllMemberTableView>("Game.Module.Guild.Sidebar.SidebarInviteAllMemberTableView"),
      Panel<SidebarInviteAllMemberTableViewCell>("Game.Module.Guild.Sidebar.SidebarInviteAllMemberTableViewCell"),
      Panel<SidebarSwichDeskTableView>("Game.Module.Guild.Sidebar.SidebarSwichDeskTableView"),
      Panel<SidebarSwichDeskTableViewItem>("Game.Module.Guild.Sidebar.SidebarSwichDeskTableViewItem"),
      Panel<SidebarJoinDeskView>("Game.Module.Guild.Sidebar.SidebarJoinDeskView",
                                 {"Guild/Sidebar/SidebarJoinDeskView"}),
      Panel<SidebarAgreeOrNotFriendJoinView>("Game.Module.Guild.Sidebar.SidebarAgreeOrNotFriendJoinView",
                                             {"Guild/Sidebar/SidebarAgreeOrNotFriendJoinView"}),
      Panel<SidebarInvitedView>("Game.Module.Guild.Sidebar.SidebarInvitedView", {"Guild/Sidebar/SidebarInvitedView"}),
      Panel<SiderBarButton>("Game.Module.Guild.Sidebar.SiderBarButton"),
  };
}
