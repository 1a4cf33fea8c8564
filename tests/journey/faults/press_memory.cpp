#include "journey/faults/press_memory.h"

#include <algorithm>
#include <utility>

#include "platform/os/clock.h"

namespace vexa {
namespace {

constexpr uint32_t kJustMs = 3000;
constexpr uint32_t kLeftAloneMs = 1000;
constexpr uint32_t kRememberedMs = 10'000;
constexpr uint32_t kTimeToSeeMs = 300;

}  // namespace

void PressMemory::OnLots(const PositionKey& position, int held, Closer closer) {
  Lots& lots = lots_[position];
  const int before = std::exchange(lots.held, held);
  if (held < before) lots.gone_at = TickCount();
  if (held < before && closer == Closer::kOthers) lots.taken_at = TickCount();
  if (held < before && closer == Closer::kUnknown) lots.missed_at = TickCount();
  if (before == 0 && held > 0) lots.is_told_before = true;
  if (held == 0) std::erase_if(known_, [&](const auto& one) { return one.second == position; });
}

void PressMemory::OnPressed(const ShownOrder& order, std::span<const OrderRequest> sent,
                            Told told) {
  const auto closes = [](const OrderRequest& request) { return IsClosing(request.offset); };
  if (order.deed == ShownOrder::Deed::kSweeps) {
    for (const OrderRequest& request : sent) {
      lots_[PositionKey::AffectedBy(request)].taken_at = TickCount();
    }
    return;
  }
  const bool has_closed = std::ranges::any_of(sent, closes);
  const bool is_told = told == Told::kOpensNext;
  Lots& lots = lots_[order.position()];
  if (is_told) {
    lots.told_by = order.button;
    lots.told_at = order.pressed_at;
    lots.is_told_before = false;
  }
  // One that was only told says nothing about what the button does.
  const bool is_latest = !last_.button || order.pressed_at >= last_.at;
  if (is_latest && (!is_told || !order.entry)) {
    last_ = {.button = order.button,
             .position = order.position(),
             .at = order.pressed_at,
             .has_closed = has_closed,
             .has_opened = !std::ranges::all_of(sent, closes),
             .was_frozen = told == Told::kLotsAreHeld,
             .is_told = is_told};
  }
  if (sent.empty()) return;
  if (order.entry) {
    for (auto& [position, others] : lots_) others.told_by = nullptr;
  }
  if (has_closed) return;
  lots.taken_at.reset();
  if (order.held > 0) known_.insert({order.entry, order.position()});
  if (order.locks) known_.erase({order.entry, order.position()});
}

void PressMemory::OnNewChoice(const QObject& entry, const std::set<PositionKey>& held) {
  last_ = {};
  for (auto& [position, lots] : lots_) lots.told_by = nullptr;
  Forget(entry);
  for (const PositionKey& position : held) known_.insert({&entry, position});
}

void PressMemory::Forget(const QObject& entry) {
  std::erase_if(known_, [&](const auto& one) { return one.first == &entry; });
}

PressMemory::Opening PressMemory::OpeningBy(const ShownOrder& order) const {
  const auto found = lots_.find(order.position());
  const Lots lots = found == lots_.end() ? Lots() : found->second;
  const auto is_since = [](std::optional<uint32_t> time, uint32_t length) {
    return time && TickCount() - *time < length;
  };
  if (lots.told_by == order.button && is_since(lots.told_at, kRememberedMs)) {
    if (new_aim_at_ >= lots.told_at) return Opening::kPerhaps;
    if (is_since(lots.told_at, kLeftAloneMs)) return Opening::kNotYet;
    if (!lots.is_told_before) return Opening::kAtOnce;
  }
  const bool is_again = last_.IsLike(order);
  const bool was_closing = last_.has_closed || last_.was_frozen;
  const bool is_soon = is_since(last_.at, last_.has_opened ? kLeftAloneMs : kJustMs) ||
                       (last_.was_frozen && is_since(lots.gone_at, kJustMs));
  if (is_again && was_closing && is_soon) return Opening::kNotYet;
  if (order.held > 0) {
    const bool has_locked = is_since(last_.at, kLeftAloneMs) || order.is_under_way;
    if (order.locks && !(is_again && has_locked)) return Opening::kAtOnce;
    return known_.contains({order.entry, order.position()}) ? Opening::kPerhaps : Opening::kNotYet;
  }
  const bool may_mean_lots = order.deed != ShownOrder::Deed::kOpens || order.locks || is_again;
  if (!may_mean_lots) return Opening::kAtOnce;
  if (is_since(lots.taken_at, kJustMs)) return Opening::kNotYet;
  const bool is_unsure = is_since(lots.gone_at, kTimeToSeeMs) || is_since(lots.missed_at, kJustMs);
  return is_unsure ? Opening::kPerhaps : Opening::kAtOnce;
}

}  // namespace vexa
