#pragma once
#include "mono_singleton.h"

// Runs callbacks after an interval, once or again and again; and hosts routines that belong to nobody else. All
// of it on the game's clock. What a period overshoots is dropped.
class CoroutinueManager : public MonoSingleton<CoroutinueManager> {
 public:
  struct TimerData : Object {
    float interval = 0;
    bool notLoop = false;
    std::function<void(float)> updateCallback;  // is told the seconds since the last time
    bool IsRemove = false;
    float time = 0;          // left in this period
    bool Step(float delta);  // false: it has done its work
  };
  using Handle = Ref<TimerData>;

  Handle ScheduleFunc(std::function<void(float)> updateCallback, float interval, bool notLoop = false);
  void UnScheduleFunc(Handle handle) {
    if (handle) handle->IsRemove = true;
  }
  void Update() override;

 private:
  std::vector<std::unique_ptr<TimerData>> timerList;
};

// Ticks for an owner that advances it; the rest of a period counts for the next.
class Timer {
 public:
  struct FloatTime {
    float value = 0;
  };
  Event<> EventHandle;
  bool IsPause = true;
  std::shared_ptr<FloatTime> UpdateTime = std::make_shared<FloatTime>();  // a period, which several may share

  void Update();
  void Stop() {
    IsPause = true;
    passTime = 0;
  }

 private:
  float passTime = 0;
};

struct IClockListener {
  virtual void OnSecondsChanged(int seconds) = 0;
  virtual void OnTimeOut() = 0;
};

// Counts down by Stage::clock for an owner that advances it. A new one is over at its first update.
class Clock {
 public:
  void Reset(float startTime);
  void AddClockListener(IClockListener* listener) { listeners.push_back(listener); }
  void Update();
  bool IsDone = false;

 private:
  void CheckSeconds();
  float time = 0;
  double seen = 0;  // at the last update
  int timeInSeconds = 0;
  std::vector<IClockListener*> listeners;  // have to live for as long as it is advanced
};
