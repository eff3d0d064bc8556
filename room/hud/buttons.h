#pragma once
#include "engine/widgets.h"
#include "room/room_data.h"

// What can be pressed beside the table.
class UIRoomButtons : public Component {
 public:
  std::vector<Ref<Node>> hideWhenStartGame, showWhenWatchGame, hideWhenWatchGame;
  Ref<Node> dissBtn, readyBtn, recordBtn, fastStartBtn, openSiderbarBtn;
  Ref<Text> curPlayText;  // rooms of a series
  SETTINGS(Component, hideWhenStartGame, showWhenWatchGame, hideWhenWatchGame, dissBtn, readyBtn, recordBtn,
           fastStartBtn, openSiderbarBtn, curPlayText)
  CLICKS(Component, OnBackClick, OnReleaseClick, OnSettingClick, OnInviteClick, OnCopyClick, OnReadyClick,
         OnFastStartClick, OnStopWatchClick, OnClickReConnect, OnBtnOpenSidebar, OnBtnHistoryRecorTable)

  void Awake() override;
  void OnBackClick();
  void OnReleaseClick();
  void OnSettingClick();
  void OnInviteClick();
  void OnCopyClick();
  void OnReadyClick();
  void OnFastStartClick();
  void OnStopWatchClick();
  void OnClickReConnect();
  void OnBtnOpenSidebar();
  void OnBtnHistoryRecorTable();

 private:
  void Refresh(Status);
  void FastStart();
  void RefreshHRTable(int baCount, int maxCount);
};
