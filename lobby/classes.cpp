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
#include "map/current_province.h"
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
  return WithComponents<UICreateRoomTabs, UICreateRoomTab, UIOption, UIProjectSelected, ShopItem, UI_Assets_List,
                        UI_Assets_Item, UIAct_DailyTask, UIAct_DT_Item, UIAct_SignInCoin, UIDayReward, UIMoreReward,
                        BaseAwardItem, UITableViewItemEmail, GiftItem, HallMenuButton, HallMenuView, HallPicturesView,
                        HallModuleItemView, HallModuleView, HallModuleCollectionView, OwnAsset, CurrentProvince>({
      Class<BusinessModule, ModuleCreateRoom>("Game.Module.CreateRoom.ModuleCreateRoom"),
      ComponentClass<UICreateRoom>({"CreateRoom/UICreateRoom"}),
      Class<BusinessModule, ModuleJoinRoom>("Game.Module.JoinRoom.ModuleJoinRoom"),
      ComponentClass<UIJoinRoom>({"JoinRoom/UIJoinRoom"}),
      Class<BusinessModule, ModuleAntiAddiction>("Game.Module.AntiAddiction.ModuleAntiAddiction"),
      ComponentClass<UIAntiAddiction>({"AntiAddiction/UIAntiAddiction"}),
      Class<BusinessModule, ModuleCertificatl>("Game.Module.Certificatl.ModuleCertificatl"),
      ComponentClass<UICertificatl>({"Certificatl/UICertificatl"}),
      ComponentClass<UIForceQuit>({"UIForceQuit"}),
      Class<BusinessModule, ModulePhoneBind>("Game.Module.PhoneBind.ModulePhoneBind"),
      ComponentClass<UIPhoneBind>({"PhoneBind/UIPhoneBind"}),
      Class<BusinessModule, ModuleProjectSelector>("Game.Module.ProjectSelector.ModuleProjectSelector"),
      ComponentClass<UIProjectSelector>({"ProjectSelector/UIProjectSelector"}),
      Class<BusinessModule, ModuleShop>("Game.Module.Shop.ModuleShop"),
      ComponentClass<UIShop>({"Shop/UIShop"}),
      ComponentClass<ShopBuyView>({"Shop/ShopBuyView"}),
      Class<BusinessModule, ModuleSeting>("Game.Module.Seting.ModuleSeting"),
      ComponentClass<UISeting>({"Seting/UISeting"}),
      ComponentClass<UIFeedBack>({"FeedBack/UIFeedBack"}),
      Class<BusinessModule, ModuleMain>("Game.Module.Main.ModuleMain"),
      ComponentClass<UIMain>({"Main/UIMain"}),
      ComponentClass<UILvseGame>({"Main/UILvseGame"}),
      ComponentClass<hall::UIPlayerInfo>({"Main/UIPlayerInfo"}),
      Class<BusinessModule, ModuleCustomNotice>("Game.Module.CustomNotice.ModuleCustomNotice"),
      ComponentClass<UICustomNotice>({"CustomNotice/UICustomNotice"}),
      ComponentClass<UIAct_Main>({"Activity/UIAct_Main"}),
      ComponentClass<UIAct_DailyShare>({"Activity/DailyTask/UIAct_DailyShare"}),
      ComponentClass<UIAwardDialog>({"Activity/SignInCoin/UIAwardDialog"}),
      ComponentClass<UIEmail>({"Email/UIEmail"}),
      ComponentClass<UIEmailContent>({"Email/UIEmailContent"}),
      Class<BusinessModule, ModuleDelAccount>("Game.Module.DelAccount.ModuleDelAccount"),
      ComponentClass<UIDelAccount>({"DelAccount/UIDelAccount"}),
      ComponentClass<UIConfirmDelAccount>({"DelAccount/UIConfirmDelAccount"}),
      ComponentClass<UIDelAccountInfo>({"DelAccount/UIDelAccountInfo"}),
      ComponentClass<UIHelpInfo>({"HelpInfo/UIHelpInfo"}),
      Class<BusinessModule, ModuleLogin>("Game.Module.Login.ModuleLogin"),
      ComponentClass<UILogin>({"Login/UILogin"}),
      ComponentClass<UIPhoneLoginWindows>({"Login/UIPhoneLoginWindows"}),
      ComponentClass<UIPrivacyWindows>({"Login/UIPrivateWindows"}),
      ComponentClass<UIProtolWindows>(
          {"Login/UIProtolWindows", "Login/UIProjectProtolWindows", "Login/UIPrivacyProtolWindows"}),
  });
}
