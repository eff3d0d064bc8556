#pragma once
#include "engine/component.h"
#include "room/messages.h"
#include "room/module_room.h"

// What players say to each other: clips that a service of the platform keeps. Whoever has a clip's address may hear it.
class VoiceHandler : public BusinessModule {
 public:
  static Ref<VoiceHandler> Now();  // none before the first room

  void StartYuYinRecord();
  void StopYuYinRecord();  // the table hears it, unless it was too short
  void CancelYuYinRecord();

  // `seconds` is how long the seat shows that it speaks.
  static void PlayYuYinRecord(RoomData& room, int seat, const std::string& url, int seconds);
  static int GetVoiceTime(const std::string& url);  // seconds; 0: the address doesn't say

 private:
  int64_t curTime = 0;  // when the recording began, in seconds since 1970
};

// The button to talk, for as long as it is held. The finger may leave it meanwhile.
class UIVoice : public Component {
 public:
  void Awake() override;
  void Update() override;
  int Touches() const override { return Touch::Down; }
  void Touched(const Touch&) override;
  void OnDisable() override { CancelYuYin(); }  // the room is left

 private:
  void CancelYuYin();
  void Release();
  bool isDown = false;
  Ref<Node> yuyinEffect;  // seen meanwhile
};

constexpr int kSpoken = 4;  // the `m_type` of a message that is a clip; there are other kinds

struct GC_CHAT_MSG : Message {  // 58
  int seat = body["m_pos"].Int();
  bool spoken = body["m_type"].Int() == kSpoken;
  std::string clip = ToText(body["m_musicUrl"]);
};
void OnVoice(RoomData& room, const GC_CHAT_MSG& said);
