#pragma once
#include "core/mono_singleton.h"
#include "engine/sound.h"

// All that is heard: one piece of music, any number of effects, and the volumes that the player chose.
class AudioManager : public MonoSingleton<AudioManager> {
 public:
  void Awake() override;
  void Update() override;

  void ModifyBackgroundVolume(float volume);
  void ModifyEffectVlume(float volume) { m_soundVolume = volume; }  // from the next sound on
  float MusicVolume() const { return m_musicVolume; }
  float SoundVolume() const { return m_soundVolume; }
  void StoreVolumes() const;

  // The old piece fades out, then the new one in; the one that plays already goes on. Without a fade any begins anew.
  void PlayBackground(const std::string& name, float volume, float fadeLength);
  void PlayOneShot(const std::string& name, float volume);
  // One player speaks after the other, and nobody during a message or its recording. A line that would come too late is
  // left out. One on a move also gives way to that on the next move, and only one call for flowers waits at a time.
  enum class About { Move, Flowers, Others };
  void Say(const std::string& line, float volume, About about);
  void Hush() { lines_.clear(); }  // whoever was about to speak
  // A sound file's content. All waits for its end but other clips, and effects that begin meanwhile.
  void PlayDownOneShot(const std::string& clip, float volume);

  void PauseAll();  // while the player speaks
  void ResumeAll();
  void StopAll();  // but for music that was asked for a moment ago

 private:
  Routine CrossFadeSound(std::string file, float fadeLength);
  void Refresh();
  void SayNext();
  sound::Heard WhatIsHeard() const;
  void Follow();

  bool m_isPaused = false, in_background_ = false;
  float clips_last_ = 0;  // seconds, while they are heard

  struct Line {
    std::string name;
    float volume;
    About about;
    double until;  // then it is too late
  };
  std::vector<Line> lines_;  // that wait for their turn
  float line_lasts_ = 0;     // seconds, of the one that is said
  sound::Heard heard_ = sound::Heard::All;
  float m_musicVolume = 1, m_soundVolume = 1;  // as the player chose
  float m_bgVolume = 1, fade_ = 1;             // of the piece: its own volume, and its way in or out
  std::string piece_;                          // the file that plays, or is about to
  double due_ = -1;                            // until then StopAll spares it
};
