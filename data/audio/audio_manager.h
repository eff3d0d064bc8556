#pragma once
#include "core/mono_singleton.h"

// All that is heard: one piece of music, any number of effects, and the volumes that the player chose.
class AudioManager : public MonoSingleton<AudioManager> {
 public:
  void Awake() override;

  void ModifyBackgroundVolume(float volume);
  void ModifyEffectVlume(float volume) { m_soundVolume = volume; }  // from the next sound on

  // The old piece fades out, then the new one in. The one that plays already goes on.
  void PlayBackground(const std::string& name, float volume, float fadeLength);
  void PlayOneShot(const std::string& name, float volume);
  void PlayDownOneShot(const std::string& clip, float volume);  // a sound file's content; all else waits for its end

  void PauseAll();
  void ResumeAll();
  void StopAll();  // but for music that was asked for a moment ago

 private:
  Routine CrossFadeSound(std::string file, float fadeLength);
  void Refresh();

  bool m_isPaused = false;
  float m_musicVolume = 1, m_soundVolume = 1, m_bgVolume = 1;
  float fade_ = 1;     // of the piece, on its way in or out
  std::string piece_;  // the file that plays, or is about to
  double due_ = -1;    // when it has faded in
};
