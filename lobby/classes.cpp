#include "classes.h"

#include "activity/activity.h"
#include "activity/daily_tasks.h"
#include "activity/sign_in_rewards.h"
#include "certification/certificatl.h"
#include "create/ui_create_room.h"
#include "del_account/del_account.h"
#include "hall/ui_main.h"
#include "hall/views.h"
#include "help/help.h"
#include "join/module_join_room.h"
#include "login/module_login.h"
#include "login/ui_login.h"
#include "login/ui_phone_login.h"
#include "mail/mail.h"
#include "map/module_project_selector.h"
#include "map/ui_project_selector.h"
#include "notices/custom_notice.h"
#include "phone_bind/phone_bind.h"
#include "play_time/ui_anti_addiction.h"
#include "player/ui_player_info.h"
#include "settings/module_seting.h"
#include "settings/ui_seting.h"
#include "shop/shop.h"

std::vector<NamedClass> LobbyClasses() {
  return {
      Class<BusinessModule, ModuleCreateRoom>("Game.Module.CreateRoom.ModuleCreateRoom"),
      Panel<UICreateRoom>("Game.Module.CreateRoom.UICreateRoom", {"CreateRoom/UICreateRoom"}),
      Panel<UICreateRoomTabs>("Game.Module.CreateRoom.UICreateRoomTabs"),
      Panel<UICreateRoomTab>("Game.Module.CreateRoom.UICreateRoomTab"),
      Panel<UIOption>("Game.Module.CreateRoom.UIOption"),
      Class<BusinessModule, ModuleJoinRoom>("Game.Module.JoinRoom.ModuleJoinRoom"),
      Panel<UIJoinRoom>("Game.Module.JoinRoom.UIJoinRoom", {"JoinRoom/UIJoinRoom"}),
      Class<BusinessModule, ModuleAntiAddiction>("Game.Module.AntiAddiction.ModuleAntiAddiction"),
      Panel<UIAntiAddiction>("Game.Module.AntiAddiction.UIAntiAddiction", {"AntiAddiction/UIAntiAddiction"}),
      Class<BusinessModule, ModuleCertificatl>("Game.Module.Certificatl.ModuleCertificatl"),
      Panel<UICertificatl>("Game.Module.Certificatl.UICertificatl", {"Certificatl/UICertificatl"}),
      Panel<UIForceQuit>("Game.Module.Certificatl.UIForceQuit", {"UIForceQuit"}),
      Class<BusinessModule, ModulePhoneBind>("Game.Module.PhoneBind.ModulePhoneBind"),
      Panel<UIPhoneBind>("Game.Module.PhoneBind.UIPhoneBind", {"PhoneBind/UIPhoneBind"}),
      Class<BusinessModule, ModuleProjectSelector>("Game.Module.ProjectSelector.ModuleProjectSelector"),
      Panel<UIProjectSelector>("Game.Module.ProjectSelector.UIProjectSelector", {"ProjectSelector/UIProjectSelector"}),
      Panel<UIProjectSelected>("Game.Module.ProjectSelector.UIProjectSelected"),
      Class<BusinessModule, ModuleShop>("Game.Module.Shop.ModuleShop"),
      Panel<UIShop>("Game.Module.Shop.UIShop", {"Shop/UIShop"}),
      Panel<ShopItem>("Game.Module.Shop.ShopItem"),
      Panel<ShopBuyView>("Game.Module.Shop.ShopBuyView", {"Shop/ShopBuyView"}),
      Class<BusinessModule, ModuleSeting>("Game.Module.Seting.ModuleSeting"),
      Panel<UISeting>("Game.Module.Seting.UISeting", {"Seting/UISeting"}),
      Panel<UIFeedBack>("Game.Module.FeedBack.UIFeedBack", {"FeedBack/UIFeedBack"}),
      Class<BusinessModule, ModuleMain>("Game.Module.Main.ModuleMain"),
      Panel<UIMain>("Game.Module.Main.UIMain", {"Main/UIMain"}),
      Panel<UILvseGame>("Game.Module.Main.UILvseGame", {"Main/UILvseGame"}),
      Panel<hall::UIPlayerInfo>("Game.Module.Main.UIPlayerInfo", {"Main/UIPlayerInfo"}),
      Panel<UI_Assets_List>("Game.Module.Main.UI_Assets_List"),
      Panel<UI_Assets_Item>("Game.Module.Main.UI_Assets_Item"),
      Class<BusinessModule, ModuleCustomNotice>("Game.Module.CustomNotice.ModuleCustomNotice"),
      Panel<UICustomNotice>("Game.Module.CustomNotice.UICustomNotice", {"CustomNotice/UICustomNotice"}),
      Panel<UIAct_Main>("Game.Module.Activity.UIAct_Main", {"Activity/UIAct_Main"}),
      Panel<UIAct_DailyTask>("Game.Module.Activity.UIAct_DailyTask"),
      Panel<UIAct_DT_Item>("Game.Module.Activity.UIAct_DT_Item"),
      Panel<UIAct_DailyShare>("Game.Module.Activity.UIAct_DailyShare", {"Activity/DailyTask/UIAct_DailyShare"}),
      Panel<UIAct_SignInCoin>("Game.Module.Activity.UIAct_SignInCoin"),
      Panel<UIDayReward>("Game.Module.Activity.UIDayReward"),
      Panel<UIMoreReward>("Game.Module.Activity.UIMoreReward"),
      Panel<UIAwardDialog>("Game.Module.Activity.UIAwardDialog", {"Activity/SignInCoin/UIAwardDialog"}),
      Panel<BaseAwardItem>("Game.Module.Activity.BaseAwardItem"),
      Panel<UIEmail>("Game.Module.Email.UIEmail", {"Email/UIEmail"}),
      Panel<UITableViewItemEmail>("Game.Module.Email.UITableViewItemEmail"),
      Panel<UIEmailContent>("Game.Module.Email.UIEmailContent", {"Email/UIEmailContent"}),
      Panel<GiftItem>("Game.Module.Email.GiftItem"),
      Class<BusinessModule, ModuleDelAccount>("Game.Module.DelAccount.ModuleDelAccount"),
      Panel<UIDelAccount>("Game.Module.DelAccount.UIDelAccount", {"DelAccount/UIDelAccount"}),
      Panel<UIConfirmDelAccount>("Game.Module.DelAccount.UIConfirmDelAccount", {"DelAccount/UIConfirmDelAccount"}),
      Panel<UIDelAccountInfo>("Game.Module.DelAccount.UIDelAccountInfo", {"DelAccount/UIDelAccountInfo"}),
      Panel<UIHelpInfo>("Game.Module.HelpInfo.UIHelpInfo", {"HelpInfo/UIHelpInfo"}),
      Panel<HallMenuButton>("Game.Module.Main.HallMenuButton"),
      Panel<HallMenuView>("Game.Module.Main.HallMenuView"),
      Panel<HallPicturesView>("Game.Module.Main.HallPicturesView"),
      Panel<HallModuleItemView>("Game.Module.Main.HallModuleItemView"),
      Panel<HallModuleView>("Game.Module.Main.HallModuleView"),
      Panel<HallModuleCollectionView>("Game.Module.Main.HallModuleCollectionView"),
      Class<BusinessModule, ModuleLogin>("Game.Module.Login.ModuleLogin"),
      Panel<UILogin>("Game.Module.Login.UILogin", {"Login/UILogin"}),
      Panel<UIPhoneLoginWindows>("Game.Module.Login.UIPhoneLoginWindows", {"Login/UIPhoneLoginWindows"}),
      Panel<UIPrivacyWindows>("Game.Module.Login.UIPrivacyWindows", {"Login/UIPrivateWindows"}),
      Panel<UIProtolWindows>("Game.Module.Login.UIProtolWindows",
                             {"Login/UIProtolWindows", "Login/UIProjectProtolWindows", "Login/UIPrivacyProtolWindows"}),
  };
}
