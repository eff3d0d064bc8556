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
  return WithParts<
      UIGuildPlayTableView, UIGuildPlayTableViewItem, UIGuildPlayTableViewItemPlayer, UIDeskSeat, UIGuildList,
      UIGuildListView, UIGuildListCell, UIGuildPaomadeng, UIGuildQueryHistoryTableView,
      UIGuildQueryHistoryTableViewItem, UIGuildShield, UIGuildShieldList, UIBasicPanel, UIWafaPanel, UIPlayTypePanel,
      UIRoomType, UILittleBlackRoomPanel, UIRecordingPanel, UIBanitRoom, UIBanitRoomTable, UIBanitRoomCell,
      UIBanitRoomAddItem, UIGuildMemberSlot, UIGuildRedDot, UIGuildMemberApplyTableViewItem, UIChoice, UIChoices,
      UIGuildRecordStatisticsPanel, UIGuildTotal, UIGuildRankingPanel, UIGuildRankingListViewItem, UIGuildRecordHistory,
      UIGuildRecordTableView, UIGuildRecordTableViewItem, UIGuildRecordPlayer, SidebarInviteView,
      SidebarInviteMemberTableView, SidebarInviteMemberTableViewItem, SidebarInviteAllMemberTableView,
      SidebarInviteAllMemberTableViewCell, SidebarSwichDeskTableView, SidebarSwichDeskTableViewItem, SiderBarButton>({
      Class<BusinessModule, ModuleGuild>("Game.Module.Guild.ModuleGuild"),
      Panel<UIGuildHall>({"Guild/Hall/UIGuildHall"}),
      Panel<UIGuildPlayTableDetail>({"Guild/Hall/UIGuildPlayTableDetail"}),
      Panel<GuildDisbandRoom>({"Guild/Hall/DisbandRoom/GuildDisbandRoom"}),
      Panel<UIGuildCreate>({"Guild/Hall/UIGuildCreate"}),
      Panel<UIGuildJoinView>({"Guild/Hall/UIGuildJoinView"}),
      Panel<UIGuildActivityDailySign>({"Guild/GuildActivity/GuildDailySign/UIGuildActivityDailySign"}),
      Panel<UIGuildUserInvitedTip>({"Guild/Hall/Invited/UIGuildUserInvitedTip"}),
      Panel<InvitePlayerJoinGuildView>({"Guild/ShieldView/InvitePlayerJoinGuildView"}),
      Panel<ShieldInviteDataView>({"Guild/ShieldView/ShieldInviteDataView"}),
      Panel<ShieldTipsView>({"Guild/ShieldView/ShieldTipsView"}),
      Panel<UIGuildSetting>({"Guild/Setting/UIGuildSetting"}),
      Panel<UIGuildNotLittleBlackRoomView>(
          {"Guild/Setting/LittleBlackRoom/LittleBlackRoomDataView/UIGuildNotLittleBlackRoomDataView"}),
      Panel<UIBanitRoomAddView>({"Guild/Setting/BanitRoom/UIBanitRoomAddView"}),
      Panel<UIGuildCCard>({"Guild/CCard/UIGuildCCard"}),
      Panel<UIGuildCCardTips>({"Guild/CCard/UIGuildCCardTips"}),
      Panel<UIGuildEnforceDisbandRoom>({"Guild/EnforceDisbandRoom/UIGuildEnforceDisbandRoom"}),
      Panel<UIGuildMember>({"Guild/Member/UIGuildMember"}),
      Panel<UIGuildMemberManageTip>({"Guild/Member/UIGuildMemberManageTip"}),
      Panel<UIGuildMemberKickOutView>({"Guild/Member/UIGuildMemberKickOutView"}),
      Panel<UIInviteMaster>({"Guild/GuildInvite/UIInviteMaster"}),
      Panel<UIInviteMember>({"Guild/GuildInvite/UIInviteMember"}),
      Panel<UIGuildRecord>({"Guild/Record/UIGuildRecord"}),
      Panel<UIGuildPersonalRecordView>({"Guild/Record/PersonalDataView/UIGuildRecordPersonalDataView"}),
      Panel<UIGuildAddHistoryView>({"Guild/Setting/AddHistory/UIGuildAddHistoryView"}),
      Class<BusinessModule, ModuleSidebar>("Game.Module.Guild.Sidebar.ModuleSidebar"),
      Panel<SidebarView>({"Guild/Sidebar/SidebarView"}),
      Panel<SidebarInviteAllView>({"Guild/Sidebar/SidebarInviteAllView"}),
      Panel<SidebarJoinDeskView>({"Guild/Sidebar/SidebarJoinDeskView"}),
      Panel<SidebarAgreeOrNotFriendJoinView>({"Guild/Sidebar/SidebarAgreeOrNotFriendJoinView"}),
      Panel<SidebarInvitedView>({"Guild/Sidebar/SidebarInvitedView"}),
  });
}
