#include "auto.h"

#include "core/ui/notice_tips.h"
#include "core/ui/ui_manager.h"
#include "room/room_ui_event.h"

void SetAuto(RoomData& room, bool on) {
  room.BAutoShow = on;
  if (on)
    UIAuto::OnOpenAuto.Invoke();
  else
    UIAuto::OnCloseAuto.Invoke();
}

void OnAuto(RoomData& room, const GC_TUOGUAN_INFO& info) {
  const bool known = info.state == 0 || info.state == 1;
  if (info.seat == room.MainSeatIdx && known) SetAuto(room, info.state == 1);
}

// ---- the room's limit ----

Ref<AutoHandler> AutoHandler::Now() { return ModuleManager::Find<AutoHandler>(); }

AutoHandler::AutoHandler() {
  OnIsOverTimeAuto.AddListener<&AutoHandler::IsOverTimeAuto>(this);
  GlobalEvent::OnEnterRoom.AddListener(*this, [this](int, int) {
    overTime = 0;
    keeps_offer = false;
  });
}

void AutoHandler::IsOverTimeAuto(int seconds) {
  if (seconds <= 0) return;
  overTime = seconds;
  After(*CurrentRoom(), 0.5, [this] {  // by then it is known which hand is played
    const RoomData& room = *CurrentRoom();
    if (room.CurRound || room.IsRoomCreater || room.isWatching || isShow) return;
    isShow = true;
    ShowNotice({.warnInfo = Fill("超过{0}秒未操作将进入托管状态，系统将自动为你摸牌打牌", overTime)});
  });
}

// ---- what is seen of it ----

static bool NeedShowAutoBtn() { return !CurrentRoom()->IsGoldScene && ProjectMgr::Now().IsRoomOpenManualAuto; }

void UIAuto::Awake() {
  OnOpenAuto.AddListener<&UIAuto::OpenAuto>(this);
  OnCloseAuto.AddListener<&UIAuto::CloseAuto>(this);
  RoomUIEvent::OnGameStartHandlerData.AddListener<&UIAuto::ShowManualBtn>(this);
  if (CurrentRoom()->BAutoShow)
    OpenAuto();
  else
    CloseAuto();
}

void UIAuto::OpenAuto() {
  autoTIps->text = CurrentRoom()->RoomType() == ROOM_TYPE::POKER ? "托管中，系统将自动过牌"
                                                                 : "托管中，系统将自动摸牌打牌，胡牌，杠牌";
  cancelBtnBg->Show(true);
  ShowManualBtn();
  const Ref<AutoHandler> handler = AutoHandler::Now();
  if (handler && handler->keeps_offer) {
    handler->keeps_offer = false;
    return;
  }
  if (const Ref<RoomScene> scene = ModuleRoom::Now()->m_CurrRoom) scene->Node_decision->DestroyChildren();
}

void UIAuto::CloseAuto() {
  cancelBtnBg->Show(false);
  ShowManualBtn();
}

void UIAuto::ShowManualBtn() {
  const RoomData& room = *CurrentRoom();
  btnAuto->Show(NeedShowAutoBtn() && room.IsPlaying() && !room.BAutoShow && !room.isWatching);
}

void UIAuto::SendAuto() { ModuleRoom::Now()->SendMessage("SendAuto", CurrentRoom()->MainSeatIdx); }
void UIAuto::SendCancelAuto() { ModuleRoom::Now()->SendMessage("SendCancelAuto", CurrentRoom()->MainSeatIdx); }
