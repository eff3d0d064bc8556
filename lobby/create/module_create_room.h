#pragma once
#include "core/module.h"
#include "core/release_manager.h"
#include "data/desk.h"
#include "options.h"

// A private room: from the choices on the page to the request, and what is said when there is none.
class ModuleCreateRoom : public BusinessModule, public IReleasWhenChangeProj {
 public:
  void Create(Arg args) override;
  void Show(Arg data) override;                     // for a club: with its data
  void SendCreateRoom(const CreateRoomData& data);  // at once, without the page

  void ReleaseWhenChangeProj() override;

  // ---- what the page shows and does ----

  ROOM_TYPE family = ROOM_TYPE::NONE;
  int game = -1;  // -1: no family is chosen yet
  OptionsHelper* Options() const { return OptionsHelper_.get(); }

  void ChangeRoomPlayType(ROOM_TYPE id);
  void ChangeRoomType(int id);
  OptionsHelper::Changed ChangeOptionStatus(RoomOption& option);  // by a click
  void ClickCreateRoom();

 private:
  bool SetsButton() const {  // of a club, and opens no room
    return CreateRoomData_ && CreateRoomData_->CreateGuildInfo.FromType == CreateRoomData::FromType::GuildQuick;
  }
  OptionsHelper::Kinds LeftOut() const;
  void Restore(const CreateRoomData& data);

  std::optional<CreateRoomData> CreateRoomData_;
  std::map<ROOM_TYPE, int> games_;  // the last one of each family, since the page opened
  std::unique_ptr<OptionsHelper> OptionsHelper_;
};
