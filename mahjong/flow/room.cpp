#include "core/ui/notice_tips.h"
#include "core/ui/ui_manager.h"
#include "data/tables.h"
#include "data/user.h"
#include "flow.h"
#include "room/auto/auto.h"
#include "room/room_ui_event.h"
#include "sdk/location.h"

namespace mahjong {

// ---- the own player ----

bool IsOurs(const GC_ENTER_ROOM& enter) {
  return enter.game && RoomConfigMgr::Instance().GetRoomType(enter.game) == ROOM_TYPE::MAHJONG;
}

MJRoomData& Enter(ModuleRoom& module, const GC_ENTER_ROOM& enter, const Province& province) {
  const UserData& user = DataMgr::Instance().m_MyData.value();
  SocketMgr::Instance().ChangeCurrSocket("m_VelaSocket");
  module.Clear(false);
  if (!dynamic_cast<MJRoomData*>(module.RoomData.get())) module.RoomData = std::make_shared<MJRoomData>();
  MJRoomData& room = dynamic_cast<MJRoomData&>(*module.RoomData);
  room.Init();
  room.province = &province;
  room.GameType = enter.game;
  room.DeskId = enter.desk;
  room.MainSeatIdx = enter.seat;
  room.SeatOffset = 4 - enter.seat;
  room.PlayType = enter.rules;
  room.MaxRound = enter.rounds;
  room.IsRoomCreater = enter.seat == 0;
  room.CreatorId = room.IsRoomCreater ? user.userId : 0;
  room.GuildId = enter.guild;
  room.GuildName = enter.guild_name;
  module.EnterRoom();

  auto me = std::make_unique<MJPlayer>();
  me->SeatIdx = enter.seat;
  me->IsMainPlayer = true;
  me->UserId = user.userId;
  me->Name = user.nickName;
  me->Sex = user.sex;
  me->HeadUrl = user.headImgUrl;
  me->UserIp = user.userIp;
  me->Score = enter.score;
  me->IsReady = enter.ready;
  me->Location = AMapInterface::GetLocationStr(ProjectMgr::Now().UseSimpleLocationStr);
  const std::string place = me->Location;
  room.RoomStatus = Status::WAIT;
  RoomUIEvent::OnRoomStateChanged.Invoke(Status::WAIT);
  RoomUIEvent::OnAddPlayer.Invoke(&room.AddPlayer(std::move(me)));
  RoomUIEvent::OnStartTips.Invoke();
  Send(185, {{"m_gps_location", place}, {"m_pos", -1}});
  module.SendMessage("SendGetLocation");
  return room;
}

void ReadRules(MJRoomData& room, bool (*MakesDragonWild)(int game, int rule)) {
  for (const int rule : room.PlayType)
    if (rule == 300030 || rule == 300045 || rule == 300060 || rule == 300120)
      AutoHandler::OnIsOverTimeAuto.Invoke(rule - 300000);
    else if ((rule < 11 || rule > 16) && MakesDragonWild(room.GameType, rule))
      room.LaiziCards = {{4, 5}};
}

void OnQuitRoom(ModuleRoom& module, const GC_QUIT_ROOM& answer) {
  if (answer.code == 0) return module.ExitRoom(module.RoomData->IsRoomCreater);
  Tell(answer.code == 2 ? "成功移出玩家！" : "返回大厅失败！");
}

// ---- the others ----

MJPlayer& AddPlayer(MJRoomData& room, const GC_ADD_PLAYER& message) {
  auto player = std::make_unique<MJPlayer>();
  player->SeatIdx = message.seat;
  player->DisplayIdx = room.IsTwoMj() ? 2 : (message.seat + room.SeatOffset) % 4;
  player->UserId = message.user;
  player->Name = Adapter::CheckName(message.user, message.name);
  player->Sex = message.sex;
  player->HeadUrl = message.face;
  player->UserIp = message.ip;
  player->Score = message.score;
  player->IsReady = message.ready;
  room.RemovePlayer(message.seat);  // who is announced twice sits there once
  auto& added = dynamic_cast<MJPlayer&>(room.AddPlayer(std::move(player)));
  RoomUIEvent::OnAddPlayer.Invoke(&added);
  RoomUIEvent::OnStartTips.Invoke();
  RoomUIEvent::OnRoomStateChanged.Invoke(room.RoomStatus);
  RoomUIEvent::OnFastStart.Invoke();
  ModuleRoom::Now()->SendMessage("SendGetLocation");
  return added;
}

void OnRemovePlayer(ModuleRoom& module, const GC_REMOVE_PLAYER& message) {
  RoomData& room = *module.RoomData;
  if (room.RoomStatus == Status::END) return;
  const std::unique_ptr<Player> gone = room.RemovePlayer(message.seat);
  RoomUIEvent::OnRemovePlayer.Invoke(gone.get());
  RoomUIEvent::OnFastStart.Invoke();
  RoomUIEvent::OnStartTips.Invoke();
  if (message.seat == room.MainSeatIdx && message.sent_away)
    ShowNotice({.warnInfo = "您已被房主移出房间",
                .onSure = [] { ModuleRoom::Now()->ExitRoom(false); },
                .showCloseBtn = false});
}

void OnReady(MJRoomData& room, const GC_READY& ready) {
  const Ref<MJPlayer> player = room.GetPlayer(ready.seat);
  if (!player) return;
  room.RoomStatus = Status::WAIT;
  RoomUIEvent::OnRoomStateChanged.Invoke(Status::WAIT);
  player->IsReady = true;
  RoomUIEvent::UpdatePlayer.Invoke(player);
}

void OnRoundState(MJRoomData& room, const GC_ROUND_STATE& state) {
  room.CurRound = state.round;
  room.MaxRound = state.rounds;
  RoomUIEvent::OnRoundChanged.Invoke(state.round + 1, state.rounds);
}

}  // namespace mahjong
