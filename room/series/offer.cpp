#include "offer.h"

#include "core/storage/user_default.h"
#include "core/utils.h"

constexpr int kClosings = 2;

// The preference's value if the player has closed the bubble kClosings times today.
static std::string ValueOfClosedToday() { return TimeUtils::GetDateTime(0, "yyyy-MM-dd") + std::to_string(kClosings); }

void TableOffer::ShowSlogansInTurn() {
  constexpr int kSeconds = 3;
  tips->InitContent(kSeconds, SlogansForBubble());
}

void TableOffer::ShowOffer() {
  const bool closed = UserDefault::Instance().GetStringByKey(CloseKey, "") == ValueOfClosedToday();
  closeCount = closed ? kClosings : 0;
  button->Show(true);
  bubble->Show(!closed);
}

void TableOffer::Hide() {
  button->Show(false);
  bubble->Show(false);
}

void TableOffer::KeepBubbleHiddenTodayIfClosedTwice() {
  if (++closeCount == kClosings) UserDefault::Instance().SetStringForKey(CloseKey, ValueOfClosedToday());
}
