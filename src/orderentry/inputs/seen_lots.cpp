#include "orderentry/inputs/seen_lots.h"

namespace vexa {

void SeenLots::Follow(const TradeBook& book) {
  for (const InvestorPosition_Lite& position : book.positions()) {
    lots_.try_emplace(position);
  }
  for (const auto& [key, lots] : lots_) {
    const InvestorPosition_Lite* position = book.FindPosition(key);
    Follow(key, position ? position->ClosableVolume() : 0);
  }
}

int SeenLots::Follow(const PositionKey& position, int closable) {
  Lots& lots = lots_[position];
  const int last = std::exchange(lots.now, closable);
  if (closable < last) {
    if (!lots.fell.IsRunning()) lots.before = last;
    lots.fell.Begin();
  }
  return lots.fell.IsRunning() ? std::max(lots.before, closable) : closable;
}

}  // namespace vexa
