#pragma once
#include "core/module.h"
#include "core/ui/panel.h"
#include "data/desk.h"

struct DeskToJoin {
  int desk = 0, guild = 0;
  bool again = false;   // with the same people
  int change_desk = 0;  // 1: a friend has let the player in, who sits in no room; if he must leave one first, 0
};

// To a room that exists, by its number.
class ModuleJoinRoom : public BusinessModule {
 public:
  ModuleJoinRoom();
  void Show(Arg arg) override;
  void SendJoinRoom(const DeskToJoin& room);

 private:
  void OnMsgJoinRoom(const SeatResponse& msg);
};

// The keys on which the number is typed. The sixth digit sends it.
class UIJoinRoom : public UIWindows {
 public:
  Ref<Text> roomNumText;
  SETTINGS(UIWindows, roomNumText)
  CLICKS(UIWindows, OnBtn, OnBtnDel, OnBtnReset)

  void OnOpen(Arg arg) override;
  void OnBtn(int idx);
  void OnBtnDel() { Set(roomNum / 10); }
  void OnBtnReset() { Set(0); }

 private:
  void Set(int number);
  int roomNum = 0;
};
