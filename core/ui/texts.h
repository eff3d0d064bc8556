#pragma once
#include "engine/graphic.h"

// Counts down whole seconds and tells when it is over. What a second overshoots is dropped.
class CountDownText : public Text {
 public:
  std::function<void()> OverHandler;
  std::function<std::string(int)> ShowValue;  // how the number is written
  void StartCountDown(int duration);
  void Update() override;

 private:
  void UpdateTimer();
  int leftTime = 0;  // one that was never started shows this, too, after a second
  float passTimer = 0;
};

// Shows one text after the other.
class TimedTransText : public Text {
 public:
  void InitContent(int seconds, std::vector<std::string> contents);
  void Update() override;

 private:
  std::vector<std::string> contentList;
  int duration = 0;     // of each, in seconds
  float passTime = -1;  // of the one that is seen; -1: there is none yet
  size_t tipIdx = 0;
};

// Keeps a picture as large as a text and its margin.
class UIImageFitterText : public Component {
 public:
  Ref<Image> image;      // none: the one here
  Ref<Text> targetText;  // none: the first one here or below
  bool useMinSize = true, useTextScale = true;
  bool useSuggestTextSetting = true;  // the text stands in the middle, on one line
  Vec2 minSize, sizeOffset;           // of the picture; the margin on each side
  SETTINGS(Component, image, targetText, useMinSize, useSuggestTextSetting, useTextScale, minSize, sizeOffset)

  void Awake() override;
  void Settle() override;
  void Refresh();

 private:
  Vec2 GetTextPreferredSize() const;
  Vec2 textScale{1, 1}, lastTextSize;
};

// Keeps a text from breaking at its spaces.
class NoBreakingSpaceTextComponent : public Component {
 public:
  void Settle() override;
};
