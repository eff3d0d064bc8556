#pragma once
#include "panel.h"

// The overlay that blocks the screen while something is awaited. It counts how many wait: whoever shows it removes it.
class UILoading : public UIWindows {
 public:
  struct Look {
    std::string txt;
    bool isShow = false;  // a button, after showBtnTime
    std::string btnTxt;
    std::function<void()> callback;
    float showBtnTime = 0;
    float delayTime = 0;  // until anything is seen at all
  };
  static void ShowLoading(const Look& look);
  static void RemoveLoading();
  static void RemoveAll();  // nothing is awaited any more
  static int ShowCount;

  Ref<Node> main;
  Ref<Text> text, btnText;
  Ref<Button> btn;
  SETTINGS(UIWindows, main, text, btnText, btn)
  CLICKS(UIWindows, OnButton)

  void Update() override;
  void OnClose(Arg) override { Forget(); }
  void OnDestroy() override { Forget(); }
  void OnButton();

 private:
  void Apply(const Look& look);
  void Refresh();
  void Forget();

  static inline Ref<UILoading> uILoading;
  Look look_;
};

// The overlay that comes up while a connection looks for its server. Start-up calls it once for each.
void ListenToReconnects(Event<>& lost, Event<>& back, const char* text);
