#pragma once
#include "core/timers.h"
#include "core/ui/panel.h"
#include "engine/controls.h"

struct GetCaptchaRes;

class UIPhoneLoginWindows : public UIWindows, public IClockListener {
 public:
  Ref<Text> phoneTime;
  Ref<Node> verifiBtn;
  Ref<InputField> phoneInputField, codeInputField;
  SETTINGS(UIWindows, phoneTime, verifiBtn, phoneInputField, codeInputField)
  CLICKS(UIWindows, OnVerifiCallBack, OnConfirmBtn)

  void Awake() override { clock.AddClockListener(this); }
  void Update() override { clock.Update(); }
  void OnVerifiCallBack();  // requests a code
  void OnConfirmBtn();
  void OnSecondsChanged(int seconds) override;
  void OnTimeOut() override;

 private:
  void GetPhoneCaptchaResbonse(const GetCaptchaRes& sent_or_refused);
  Clock clock;
};
