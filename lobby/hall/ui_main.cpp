#include "ui_main.h"

#include "core/global_event.h"
#include "core/module_def.h"
#include "data/pictures/remote_images.h"
#include "data/tables.h"
#include "data/user.h"
#include "editions/project_mgr.h"
#include "lobby/certification/certificatl.h"
#include "lobby/shop/payment.h"
#include "net/http/http_client.h"
#include "sdk/device.h"
#include "sdk/start.h"

void UIMain::Awake() {
  GlobalEvent::RefreshCreateRoom.AddListener<&UIMain::ShowCreateOrReturnButton>(this);
  GlobalEvent::RefreshAts.Invoke();
}

void UIMain::OnOpen(Arg) { pointConfigModel::SendPoint(point::kHallOpens); }

void UIMain::ShowPlayerAndButtons() {
  const UserData& me = DataMgr::Instance().m_MyData.value();
  PlayerHeadManager::Instance().attach(imageHead, me.userId, me.headImgUrl);
  nameText->text = me.nickName;
  idText->text = Fill("ID：{0}", me.userId);
  ShowCreateOrReturnButton();
  for (const Ref<Node>& part : ReviewShow) part->Show(ReviewCfg::isReview());
  for (const Ref<Node>& part : NormalShow) part->Show(!ReviewCfg::isReview());
}

void UIMain::StartHallServices() {
  if (const auto hall = ModuleMain::Now()) hall->ReqMainUI(*this);
  GlobalEvent::onUIMainStart.Invoke();
  ModuleManager::Instance().ShowModule(ModuleDef::MODULE_CERTIFICATL);
  if (const auto shop = ModuleManager::Find<ModuleShop>()) shop->ReqCategoryList();
  payment::QueryMissOrder();
}

void UIMain::ShowCreateOrReturnButton() {
  const bool returns = ModuleMain::CanReturnToRoom();
  velaCreateBtn->sprite = returns ? "UI_Main/com_btn_anb" : "UI_Main/com_btn_anc";
  createText->text = returns ? "返回房间" : "创建房间";
}

void UIMain::OnClickMenu(std::string button_name) { ModuleMain::Now()->OnClickMenu(button_name); }

void UILvseGame::OnBtnJubao() {
  OpenUrl(Fill("{0}/report/toReportView?game_id={1}&user_id={2}", HttpConst::TBHY_ACTIVITY(),
               ProjectMgr::CurrentProvince().Appid, DataMgr::Instance().m_MyData.value().userId));
}

void UILvseGame::OnBtnJianhu() {
  ModuleManager::Find<ModuleCertificatl>()->requestCertificationStatus(QuestType::MAIN);
}
