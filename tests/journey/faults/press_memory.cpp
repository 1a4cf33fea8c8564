#include "journey/faults/press_memory.h"

#include <algorithm>
#include <utility>

#include "platform/os/clock.h"

namespace vexa {
namespace {

constexpr uint32_t kJustMs = 3000;
constexpr uint32_t kLeftAloneMs = 1000;

}  // namespace

void PressMemory::OnLots(const PositionKey& position, int held) {
  Lots& lots = lots_[position];
  if (std::exchange(lots.held, held) <= held) return;
  // An order of his own may take its time.
  if (!HaveJustGone(lots)) lots.closed_by = nullptr;
  lots.gone_at = TickCount();
}

bool PressMemory::HaveJustGone(const Lots& lots) {
  return lots.gone_at && TickCount() - *lots.gone_at < kJustMs;
}

void PressMemory::OnPressed(const ShownOrder& order, std::span<const OrderRequest> sent,
                            bool is_told) {
  last_ = {order.button, order.position(), order.lots, order.pressed_at, false, is_told};
  for (const OrderRequest& request : sent) {
    if (!IsClosing(request.offset)) continue;
    last_.has_closed = true;
    Lots& lots = lots_[PositionKey::AffectedBy(request)];
    lots.gone_at = TickCount();
    lots.closed_by = order.button;
  }
}

PressMemory::Opening PressMemory::OpeningBy(const ShownOrder& order) const {
  const bool is_again = last_.IsLike(order);
  // The same volume once more is for the last part.
  if (is_again && last_.has_closed && last_.lots == order.lots && order.closable > 0) {
    return Opening::kNotYet;
  }
  const auto known = lots_.find(order.position());
  const Lots lots = known == lots_.end() ? Lots() : known->second;
  const bool knows = is_again && !last_.has_closed && lots.gone_at.value_or(0) <= last_.at;
  if (knows) {
    const bool is_left_alone = !last_.is_told || TickCount() - last_.at >= kLeftAloneMs;
    return is_left_alone ? Opening::kAtOnce : Opening::kNotYet;
  }
  if (!HaveJustGone(lots)) return Opening::kAtOnce;
  const bool is_another_button = lots.closed_by && !is_again;
  return is_another_button ? Opening::kPerhaps : Opening::kNotYet;
}

}  // namespace vexa
