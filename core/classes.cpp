#include "classes.h"

#include "lists/recycling_list.h"
#include "ui/adaptation.h"
#include "ui/debug.h"
#include "ui/effects.h"
#include "ui/loading.h"
#include "ui/long_pressed_btn.h"
#include "ui/notice_tips.h"
#include "ui/number_pad.h"
#include "ui/signal.h"
#include "ui/texts.h"
#include "ui/touch.h"

std::vector<NamedClass> CoreClasses() {
  return {
      Panel<UIPage>("Framework.UI.Framework.UIPage"),
      Panel<UIWindows>("Framework.UI.Framework.UIWindows"),
      Panel<RecyclingList>("Framework.UI.RecyclingList"),
      Panel<UINumberPad>("Framework.UI.UINumberPad"),
      Panel<CountDownText>("Framework.UI.CountDownText"),
      Panel<TimedTransText>("Framework.UI.TimedTransText"),
      Panel<UIImageFitterText>("Framework.UI.UIImageFitterText"),
      Panel<NoBreakingSpaceTextComponent>("Framework.UI.NoBreakingSpaceTextComponent"),
      Panel<LongPressedBtn>("Framework.UI.LongPressedBtn"),
      Panel<UIXinhao>("Framework.UI.UIXinhao"),
      Panel<ITouch>("Framework.UI.ITouch"),
      Panel<SafeAreaPanel>("Framework.UI.SafeAreaPanel"),
      Panel<FpsGui>("Framework.UI.FpsGui"),
      Panel<AnimatorControl>("Framework.UI.AnimatorControl"),
      Panel<UIDebug>("Framework.UI.UIDebug", {"Debug"}),
      Panel<UILoading>("Framework.UI.UILoading", {"UILoading"}),
      Panel<UINoticeTips>("Framework.UI.UINoticeTips", {"UINoticeTips"}),
  };
}
