#pragma once
#include <string>

// Without a device, or without the file, all of it is silent.
namespace sound {

// ---- music: one piece at a time, streamed, for ever ----
void PlayMusic(const std::string& file, bool paused);  // none: silence
void SetMusicVolume(float volume);
void StopMusic();

// ---- effects: as many at a time as it takes; those heard last are kept ----
float Play(const std::string& file, float volume);        // its length in seconds; 0: there is none
float PlayOnce(const std::string& speech, float volume);  // the same, of a WAV file's content, which isn't kept
void StopEffects();

enum class Heard { All, Clips, Nothing };  // clips are what PlayOnce plays
void Let(Heard heard);                     // the others wait; what begins later is heard

// ---- the microphone ----
void StartRecording();
std::string StopRecording();  // the content of a WAV file; none: there was nothing to hear

}  // namespace sound
