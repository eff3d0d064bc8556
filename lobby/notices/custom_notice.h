#pragma once
#include "core/module.h"
#include "core/release_manager.h"
#include "core/ui/panel.h"
#include "core/wire/fields.h"
#include "engine/controls.h"

enum class RepeatRule : int { UntilRemembered = 1, IfTriggered = 2 };  // any other number: always
enum class RememberRule : int { WhenShown = 1, WhenTicked = 2 };       // any other number: never

// What the operator tells players when they arrive somewhere.
struct NoticeData {
  int id = 0;
  std::string popupTitle, popupContent;
  std::string popupScene;         // letters with commas between them
  std::string buttonName, goUrl;  // none: it leads nowhere
  RepeatRule popupType{0};
  RememberRule displayMode{0};
  int triggerMode = 0;  // 1: something triggers it
  int forceGuide = 0;   // not 0: only its own button closes it, unless it is UntilRemembered
  FIELDS(NoticeData, id, popupTitle, popupContent, popupScene, buttonName, goUrl, popupType, displayMode, triggerMode,
         forceGuide)

  bool IsFor(const std::string& scene) const;
  bool IsDue() const;
  std::vector<std::string> Buttons() const;  // the first closes it, the second opens its address; none: it has to stay
};

class UICustomNotice : public UIWindows {
 public:
  Ref<Button> m_btnConfirm, go_btn;
  Ref<Text> titleText, viewText, m_btnConfirmText, go_btnText;
  Ref<CheckBox> notNotice;
  SETTINGS(UIWindows, m_btnConfirm, go_btn, titleText, viewText, m_btnConfirmText, go_btnText, notNotice)
  CLICKS(UIWindows, OnConfirm, OnUrl)

  void OnOpen(Arg arg) override;
  void OnConfirm();
  void OnUrl();

 private:
  NoticeData noticeData;
};

// Asks for the notices of an edition until there are some, and shows those that are due in a scene, one after another.
class ModuleCustomNotice : public BusinessModule, public IReleasWhenChangeProj {
 public:
  ModuleCustomNotice() { ReleaseManager::Instance().Add(this); }
  void Show(Arg scene) override;

  void ReleaseWhenChangeProj() override;

 private:
  void ReqInfo();
  void Add(const NoticeData& notice);
  void showNotice();
  bool CanBeRead() const;
  Routine ShowAll(std::vector<NoticeData> due);

  std::vector<NoticeData> notices;
  std::string curSceneType;
  std::unique_ptr<Object> question_;  // owns the request while notices are on their way
  Ref<UICustomNotice> shown;
};
