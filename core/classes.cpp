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
  return WithComponents<UIPage, UIWindows, RecyclingList, UINumberPad, CountDownText, TimedTransText, UIImageFitterText,
                        NoBreakingSpaceTextComponent, LongPressedBtn, UIXinhao, ITouch, SafeAreaPanel, FpsGui,
                        EnlargedWindow, AnimatorControl, Bay>({
      ComponentClass<UIDebug>({"Debug"}),
      ComponentClass<UILoading>({"UILoading"}),
      ComponentClass<UINoticeTips>({"UINoticeTips"}),
  });
}
