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
#include "own_asset.h"
#include "phone_bind/phone_bind.h"
#include "play_time/ui_anti_addiction.h"
#include "player/ui_player_info.h"
#include "settings/module_seting.h"
#include "settings/ui_seting.h"
#include "shop/shop.h"

std::vector<NamedClass> LobbyClasses() {
  return WithParts<UICreateRoomTabs, UICreateRoomTab, UIOption, UIProjectSelected, ShopItem, UI_Assets_List,
                   UI_Assets_Item, UIAct_DailyTask, UIAct_DT_Item, UIAct_SignInCoin, UIDayReward, UIMoreReward,
                   BaseAwardItem, UITableViewItemEmail, GiftItem, HallMenuButton, HallMenuView, HallPicturesView,
                   HallModuleItemView, HallModuleView, HallModuleCollectionView, OwnAsset>({
      Class<BusinessModule, ModuleCreateRoom>("Game.Module.CreateRoom.ModuleCreateRoom"),
      Panel<UICreateRoom>({"CreateRoom/UICreateRoom"}),
      Class<BusinessModule, ModuleJoinRoom>("Game.Module.JoinRoom.ModuleJoinRoom"),
      Panel<UIJoinRoom>({"JoinRoom/UIJoinRoom"}),
      Class<BusinessModule, ModuleAntiAddiction>("Game.Module.AntiAddiction.ModuleAntiAddiction"),
      Panel<UIAntiAddiction>({"AntiAddiction/UIAntiAddiction"}),
      Class<BusinessModule, ModuleCertificatl>("Game.Module.Certificatl.ModuleCertificatl"),
      Panel<UICertificatl>({"Certificatl/UICertificatl"}),
      Panel<UIForceQuit>({"UIForceQuit"}),
      Class<BusinessModule, ModulePhoneBind>("Game.Module.PhoneBind.ModulePhoneBind"),
      Panel<UIPhoneBind>({"PhoneBind/UIPhoneBind"}),
      Class<BusinessModule, ModuleProjectSelector>("Game.Module.ProjectSelector.ModuleProjectSelector"),
      Panel<UIProjectSelector>({"ProjectSelector/UIProjectSelector"}),
      Class<BusinessModule, ModuleShop>("Game.Module.Shop.ModuleShop"),
      Panel<UIShop>({"Shop/UIShop"}),
      Panel<ShopBuyView>({"Shop/ShopBuyView"}),
      Class<BusinessModule, ModuleSeting>("Game.Module.Seting.ModuleSeting"),
      Panel<UISeting>({"Seting/UISeting"}),
      Panel<UIFeedBack>({"FeedBack/UIFeedBack"}),
      Class<BusinessModule, ModuleMain>("Game.Module.Main.ModuleMain"),
      Panel<UIMain>({"Main/UIMain"}),
      Panel<UILvseGame>({"Main/UILvseGame"}),
      Panel<hall::UIPlayerInfo>({"Main/UIPlayerInfo"}),
      Class<BusinessModule, ModuleCustomNotice>("Game.Module.CustomNotice.ModuleCustomNotice"),
      Panel<UICustomNotice>({"CustomNotice/UICustomNotice"}),
      Panel<UIAct_Main>({"Activity/UIAct_Main"}),
      Panel<UIAct_DailyShare>({"Activity/DailyTask/UIAct_DailyShare"}),
      Panel<UIAwardDialog>({"Activity/SignInCoin/UIAwardDialog"}),
      Panel<UIEmail>({"Email/UIEmail"}),
      Panel<UIEmailContent>({"Email/UIEmailContent"}),
      Class<BusinessModule, ModuleDelAccount>("Game.Module.DelAccount.ModuleDelAccount"),
      Panel<UIDelAccount>({"DelAccount/UIDelAccount"}),
      Panel<UIConfirmDelAccount>({"DelAccount/UIConfirmDelAccount"}),
      Panel<UIDelAccountInfo>({"DelAccount/UIDelAccountInfo"}),
      Panel<UIHelpInfo>({"HelpInfo/UIHelpInfo"}),
      Class<BusinessModule, ModuleLogin>("Game.Module.Login.ModuleLogin"),
      Panel<UILogin>({"Login/UILogin"}),
      Panel<UIPhoneLoginWindows>({"Login/UIPhoneLoginWindows"}),
      Panel<UIPrivacyWindows>({"Login/UIPrivateWindows"}),
      Panel<UIProtolWindows>({"Login/UIProtolWindows", "Login/UIProjectProtolWindows", "Login/UIPrivacyProtolWindows"}),
  });
}
