#include "mahjong.h"

namespace mahjong::replay {

using enum OPT_TYPE;

const OfferCodes kOffers{{{2, Hu}, {3, Bar}, {4, Bar}, {5, Pung}, {6, Eat}, {7, Bu}, {8, Bu}, {13, Hu}}};
const OfferCodes kNorthernOffers{{{2, Hu}, {3, Bu}, {4, Bu}, {5, Pung}, {6, Eat}, {7, Bar}, {8, Bar}, {13, Hu}}};

void ShowOffers(const RecordControl& control, const BaseOper& oper, std::vector<OPT_TYPE> offers) {
  offers.push_back(Guo);
  if (!control.isQuick) control.uIRecord->ShowOpt(PlayerOf(oper).DisplayIdx, offers);
}

Action ActionShowingOffers(const OfferCodes& offers) {
  return [&](RecordControl& control, const BaseOper& oper) {
    std::vector<OPT_TYPE> shown;
    for (const CardOpt& offer : oper.m_Oper)
      if (const auto found = offers.kinds.find(offer.Number); found != offers.kinds.end())
        shown.push_back(found->second);
    ShowOffers(control, oper, shown);
  };
}

Action ActionShowingTapOnOffer(OPT_TYPE chosen) {
  return [=](RecordControl& control, const BaseOper& oper) {
    if (!control.isQuick) control.uIRecord->DoOpt(PlayerOf(oper).DisplayIdx, chosen);
  };
}

Action ActionShowingTapIfTilesRecorded(OPT_TYPE chosen) {
  return [=](RecordControl& control, const BaseOper& oper) {
    if (!oper.m_Oper.empty()) ActionShowingTapOnOffer(chosen)(control, oper);
  };
}

Action ActionShowingTapOnChosenOffer(const OfferCodes& offers) {
  return [&](RecordControl& control, const BaseOper& oper) {
    if (oper.m_Oper.empty()) return;
    for (const auto* table : {&offers.chosen, &offers.kinds})
      if (const auto found = table->find(oper.m_Oper[0].Number); found != table->end())
        return ActionShowingTapOnOffer(found->second)(control, oper);
    ActionShowingTapOnOffer(Guo)(control, oper);
  };
}

}  // namespace mahjong::replay
