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
  if (before == 0 && held > 0) {
    for (auto& [about, warning] : warnings_) warning.is_outdated |= about.second == position;
  }
  if (held == 0) std::erase_if(known_, [&](const auto& one) { return one.second == position; });
}

void PressMemory::OnPressed(const ShownOrder& order, std::span<const OrderRequest> sent,
                            Told told) {
  const auto closes = [](const OrderRequest& request) { return IsClosing(request.offset); };
  if (order.deed == ShownOrder::Deed::kSweeps) {
    for (const OrderRequest& request : sent) {
      lots_[PositionKey::AffectedBy(request)].swept_at = TickCount();
    }
    return;
  }
  const bool has_closed = std::ranges::any_of(sent, closes);
  const bool is_told = told == Told::kOpensNext;
  if (is_told) warnings_[{order.entry, order.position()}] = {order.button, order.pressed_at};
  // One that was only told says nothing about what the button does.
  Press& last = last_[order.entry];
  const bool is_latest = !last.button || order.pressed_at >= last.at;
  if (is_latest && (!is_told || !order.entry || order.goes_on)) {
    last = {.button = order.button,
            .position = order.position(),
            .at = order.pressed_at,
            .has_closed = has_closed,
            .has_opened = !std::ranges::all_of(sent, closes),
            .was_frozen = told == Told::kLotsAreHeld,
            .is_told = is_told};
  }
  for (const OrderRequest& request : sent) {
    if (!closes(request)) continue;
    Lots& lots = lots_[PositionKey::AffectedBy(request)];
    lots.closed_in = order.entry;
    lots.closed_at = order.pressed_at;
  }
  if (sent.empty()) return;
  std::erase_if(warnings_, [&](const auto& one) { return one.first.first == order.entry; });
  if (has_closed) return;
  Lots& lots = lots_[order.position()];
  lots.taken_at.reset();
  lots.swept_at.reset();
  if (order.held > 0) known_.insert({order.entry, order.position()});
  if (order.locks) known_.erase({order.entry, order.position()});
}

void PressMemory::OnNewChoice(const QObject& entry, const std::set<PositionKey>& held) {
  last_.erase(&entry);
  std::erase_if(warnings_, [&](const auto& one) { return one.first.first == &entry; });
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
  const auto warned = warnings_.find({order.entry, order.position()});
  const Warning warning = warned == warnings_.end() ? Warning() : warned->second;
  if (warning.button == order.button && is_since(warning.at, kRememberedMs)) {
    if (new_aim_at_ >= warning.at) return Opening::kPerhaps;
    if (is_since(warning.at, kLeftAloneMs)) return Opening::kNotYet;
    if (!warning.is_outdated) return Opening::kAtOnce;
  }
  const Press last = LastIn(order.entry);
  const bool is_again = last.IsLike(order);
  const bool was_closing = is_again && (last.has_closed || last.was_frozen);
  if (was_closing && is_since(last.at, kLeftAloneMs)) return Opening::kNotYet;
  if (order.is_asked) return Opening::kAtOnce;
  if (was_closing && !last.has_opened && is_since(lots.gone_at, kJustMs)) return Opening::kNotYet;
  if (order.held > 0) {
    if (order.locks && !(is_again && order.is_under_way)) return Opening::kAtOnce;
    const bool is_known = known_.contains({order.entry, order.position()});
    return is_known || (is_again && last.may_be_over) ? Opening::kPerhaps : Opening::kNotYet;
  }
  const bool may_mean_lots = order.deed != ShownOrder::Deed::kOpens || order.locks || is_again;
  if (!may_mean_lots) return Opening::kAtOnce;
  if (is_since(lots.taken_at, kJustMs)) return Opening::kNotYet;
  // A button that also closes may have been pressed to close what an order of his elsewhere, or of
  // long before, has just closed.
  const bool closes_too = order.deed != ShownOrder::Deed::kOpens;
  if (closes_too && is_since(lots.swept_at, kJustMs)) return Opening::kNotYet;
  const bool is_of_entry =
      lots.closed_in == order.entry && lots.gone_at.value_or(0) - lots.closed_at < kJustMs;
  const bool may_be_late = closes_too && !is_of_entry && is_since(lots.gone_at, kJustMs);
  const bool is_unsure =
      may_be_late || is_since(lots.gone_at, kTimeToSeeMs) || is_since(lots.missed_at, kJustMs);
  return is_unsure ? Opening::kPerhaps : Opening::kAtOnce;
}

}  // namespace vexa
