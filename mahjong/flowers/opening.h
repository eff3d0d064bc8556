#pragma once
#include "flowers.h"
#include "mahjong/message.h"

// A hand's first flowers are replaced, and then the golds are turned up: Fujian and Yunnan.
namespace mahjong {

struct GC_APPLIQU_START : Message {  // 65
  // Of each group only the first element counts: a list of [flowers, drawn, seat].
  static std::vector<Flowers> ToExchanges(Value group);
  static Tiles ToGolds(Value body);  // one or two

  std::vector<std::vector<Flowers>> exchanges = body["m_exchange_info"].List(ToExchanges);
  Tiles of_banker = ToTiles(body["m_FlowerCards"]), golds = ToGolds(body);
};
void ExchangeFlowers(MJRoomData& room, const GC_APPLIQU_START& opening);

struct GC_OPEN_GOLD : Message {  // 67: golds alone
  Tiles golds = ToFaces(body["m_FlowerCards"]);
};

}  // namespace mahjong
