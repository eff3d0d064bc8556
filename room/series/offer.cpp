#include "offer.h"

#include "core/storage/user_default.h"
#include "core/utils.h"
#include "engine/stage.h"
#include "room/module_room.h"

constexpr int kClosings = 2;

// The offers whose bubbles have been open for long enough: after a reconnect, they don't open by themselves again.
struct ExplainedOffers {
  std::set<std::string> keys;
};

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
  bubble->Show(!closed && !CurrentRoom()->extras.Of<ExplainedOffers>().keys.contains(CloseKey));
}

void TableOffer::Update() {
  bubblePassTime = bubble->Shown() ? bubblePassTime + Stage::Now().delta : 0;
  if (bubblePassTime < 20) return;
  bubble->Show(false);
  if (const auto room = CurrentRoom()) room->extras.Of<ExplainedOffers>().keys.insert(CloseKey);
}

void TableOffer::Hide() {
  button->Show(false);
  bubble->Show(false);
}

void TableOffer::KeepBubbleHiddenTodayIfClosedTwice() {
  if (++closeCount == kClosings) UserDefault::Instance().SetStringForKey(CloseKey, ValueOfClosedToday());
}
