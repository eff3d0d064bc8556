#pragma once
#include "room/messages.h"
#include "room/module_room.h"
#include "room/vote/vote.h"

// Before the first hand a room is dismissed at once, afterwards its players vote on it. The server runs the vote.

enum class DissmisType { None, BeforeGameStart, Waiting, Success, Failed, Timeout, ManagerForce };
DissmisType ToDissmisType(Value code);  // what it doesn't know is None, and only closes the window
enum class DissmissAnswerType { Agree, DisAgree };

struct DissmissRoomData {
  DissmisType DType = DissmisType::None;
  std::vector<std::string> AgreePlayerNames, WaitPlayerNames;
  std::string RefrusePlayerName;
  int LeftTime = 0;       // seconds
  bool IsAnswer = false;  // the own player has answered
  std::string ApplayPlayerName;
  float waits = 0;  // seconds until it is shown
};

class UIDismissRoom : public UIVote {
 public:
  CLICKS(UIVote, OnAgree, OnRefuse)

  void OnOpen(Arg arg) override;
  void OnAgree() { Answer(DissmissAnswerType::Agree); }
  void OnRefuse() { Answer(DissmissAnswerType::DisAgree); }

 private:
  void Answer(DissmissAnswerType answer);
};

// In a province's table: {"E_M_DISMISS_ROOM", 27, Run<OnDismissRoom>}, among what is heard everywhere.
struct GC_DISMISS_ROOM : Message {
  using Message::Message;
  DissmissRoomData vote{.DType = ToDissmisType(body["m_errorCode"]),
                        .AgreePlayerNames = body["m_agree"].List(ToText),
                        .WaitPlayerNames = body["m_wait"].List(ToText),
                        .RefrusePlayerName = ToText(body["m_refuse"]),
                        .LeftTime = body["m_time"].Int(),
                        .IsAnswer = body["m_flag"].Int() != 0,
                        .ApplayPlayerName = ToText(body["m_apply"])};
};
void OnDismissRoom(ModuleRoom& module, const GC_DISMISS_ROOM& msg);

// Where it may say that a manager has ended the room, and not the clock: Run<OnDismissRoom, GC_DISMISS_BY_MANAGER>.
struct GC_DISMISS_BY_MANAGER : GC_DISMISS_ROOM {
  GC_DISMISS_BY_MANAGER(Value body) : GC_DISMISS_ROOM(body) {
    if (vote.DType == DissmisType::Timeout && body["m_force"].Int() == 1) vote.DType = DissmisType::ManagerForce;
  }
};

// The same for a province that tells it in another way.
void TellVote(ModuleRoom& module, const DissmissRoomData& vote);
