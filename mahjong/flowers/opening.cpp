#include "opening.h"

namespace mahjong {

std::vector<Flowers> GC_APPLIQU_START::ToExchanges(Value group) {
  const auto exchange = [](Value v) { return Flowers{v[2].Int(), ToTiles(v[0]), ToTiles(v[1])}; };
  const auto lists = group.List([](Value list) { return list; });
  return lists.empty() ? std::vector<Flowers>() : lists[0].List(exchange);
}

Tiles GC_APPLIQU_START::ToGolds(Value body) {
  Tiles golds{{body["m_color"].Int(), body["m_number"].Int()}, {body["m_color1"].Int(), body["m_number1"].Int()}};
  if (!golds[1]) golds.pop_back();
  return golds[0] ? golds : Tiles();
}

void ExchangeFlowers(MJRoomData& room, const GC_APPLIQU_START& opening) {
  for (const std::vector<Flowers>& group : opening.exchanges)
    for (const Flowers& batch : group) ExchangeFlowers(room, batch);
  ExchangeFlowers(room, {room.GetMainPlayer()->isBanker, opening.of_banker, {}});
}

}  // namespace mahjong
