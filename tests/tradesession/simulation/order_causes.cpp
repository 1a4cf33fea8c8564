#include "order_causes.h"

#include <gtest/gtest.h>

namespace vexa {
namespace {

auto TermsOf(const auto& order) {
  return std::tuple(Gbk(order.instrument_id.view()), order.direction, order.offset, order.hedge);
}

bool IsOrderOf(const OrderRequest& order, const ExpectedOrder& cause) {
  const OrderTicket& ticket = cause.ticket;
  return TermsOf(order) == TermsOf(ticket) && order.volume == ticket.volume &&
         order.price_type == ticket.price.type &&
         (cause.of_task || SamePrice(order.price, ticket.price.value));
}

// A close is cut to what is still held.
bool IsRest(const OrderRequest& order, int rest) {
  return order.volume == rest || (IsClosing(order.offset) && order.volume < rest);
}

bool IsSameAgain(const OrderRequest& order, const OrderRequest& unsent) {
  return TermsOf(order) == TermsOf(unsent) && order.price_type == unsent.price_type &&
         IsRest(order, unsent.volume);
}

constexpr uint32_t kShortestPause = 1000;

}  // namespace

void OrderCauses::ExpectNoneLeft() {
  EXPECT_EQ(std::exchange(expected_, {}).size(), 0u) << "an order was not sent";
}

void OrderCauses::WishReplacement(int number, std::optional<double> price, int total,
                                  bool under_way) {
  std::optional<std::pair<std::optional<double>, int>>& wish = placed_[number].replacement;
  if (!wish || !under_way) wish.emplace();
  auto& [wished_price, wished_total] = *wish;
  if (price) wished_price = price;
  if (total > 0) wished_total = total;
}

void OrderCauses::DropWish(int number) {
  const auto placed = placed_.find(number);
  if (placed != placed_.end()) placed->second.replacement.reset();
}

void OrderCauses::ExpectWishesMet(const TradeBook& book) const {
  for (const auto& [number, placed] : placed_) {
    const CVexaOrderField* order = book.FindOrder(number);
    const bool gone = order && order->status == OrderStatus::kCancelled;
    if (!gone || !placed.replacement || placed.may_be_replaced) continue;
    const int total = placed.replacement->second;
    EXPECT_LE(total > 0 ? total - order->traded_volume : PendingVolume(*order), 0)
        << "nothing has replaced order " << number;
  }
}

void OrderCauses::Explain(const OrderRequest& order, const OrderName& name, const TradeBook& book,
                          int pushed, const std::optional<FiredStop>& stop) {
  std::vector<Cause> causes;
  const bool is_expected = !stop && !expected_.empty() && IsOrderOf(order, expected_.front());
  if (stop) {
    causes.push_back({.of_task = true, .stop = stop});
  } else if (is_expected) {
    const ExpectedOrder& next = expected_.front();
    causes.push_back({next.of_task, next.reopens, next.stop_loss, next.repeats});
    expected_.pop_front();
  }
  const auto unsent = FindUnsent(order);
  if (unsent != unsent_.end() && (!stop || unsent->order.volume == order.volume)) {
    causes.insert(causes.end(), unsent->causes.begin(), unsent->causes.end());
    // When another was expected too, either may have gone first.
    if (is_expected) unsent->causes = causes;
    if (!is_expected && !stop) unsent_.erase(unsent);
  }
  for (const Placed& earlier : refused_) {
    const bool has_paused = TickCount() - earlier.sent_at >= kShortestPause;
    if (TermsOf(order) != TermsOf(earlier.order) || !has_paused) continue;
    causes.insert(causes.end(), earlier.causes.begin(), earlier.causes.end());
  }
  const bool is_known = !causes.empty();
  if (!is_known || std::ranges::any_of(causes, &Cause::of_task)) {
    const std::vector<int> sources = FindCauses(order, book, pushed, causes);
    in_doubt_ |= stop && !sources.empty();
    if (!is_known && sources.size() == 1) {
      NoteCutLots(order, book, sources.front());
      placed_.erase(sources.front());
    }
    for (const int source : sources) {
      if (placed_.contains(source)) placed_[source].may_be_replaced = true;
    }
  }
  ASSERT_FALSE(causes.empty()) << "an order of " << order.volume << " lots has no cause";
  in_doubt_ |= stop && causes.size() > 1;
  ++sent_count_;
  sent_.emplace_back(name, Placed{causes, TickCount(), order});
}

// The one of that size, if there are several.
std::vector<OrderCauses::Placed>::iterator OrderCauses::FindUnsent(const OrderRequest& order) {
  const auto same_size = std::ranges::find_if(unsent_, [&](const Placed& earlier) {
    return IsSameAgain(order, earlier.order) && order.volume == earlier.order.volume;
  });
  if (same_size != unsent_.end()) return same_size;
  return std::ranges::find_if(
      unsent_, [&](const Placed& earlier) { return IsSameAgain(order, earlier.order); });
}

void OrderCauses::ExpectLater(const ExpectedOrder& order) {
  const OrderTicket& ticket = order.ticket;
  refused_.push_back({.causes = {{order.of_task, order.reopens, order.stop_loss, order.repeats}},
                      .sent_at = TickCount(),
                      .order = {.instrument_id = ticket.instrument_id,
                                .direction = ticket.direction,
                                .offset = ticket.offset,
                                .hedge = ticket.hedge,
                                .volume = ticket.volume}});
}

bool OrderCauses::Placed::MayBeOfStopOf(const PositionKey& position) const {
  return std::ranges::any_of(
      causes, [&](const Cause& cause) { return cause.stop && cause.stop->position == position; });
}

void OrderCauses::NoteCutLots(const OrderRequest& rest, const TradeBook& book, int source) {
  const PositionKey key = PositionKey::AffectedBy(rest);
  const InvestorPosition_Lite* position = book.FindPosition(key);
  const int held = position ? position->volume : 0;
  const int lots = std::min(PendingVolume(*book.FindOrder(source)), held) - rest.volume;
  if (placed_[source].MayBeOfStopOf(key) && lots > 0) cut_lots_[key] += lots;
}

int OrderCauses::TakeLotsAdrift(const PositionKey& position, const TradeBook& book) {
  int lots = std::exchange(cut_lots_[position], 0);
  for (const auto& [number, placed] : placed_) {
    const CVexaOrderField* order = book.FindOrder(number);
    if (order && order->status == OrderStatus::kCancelled && placed.MayBeOfStopOf(position)) {
      lots += PendingVolume(*order);
    }
  }
  return lots;
}

std::optional<Gbk> OrderCauses::ContractOfStop(const OrderName& name) const {
  const auto found = std::ranges::find(sent_, name, &std::pair<OrderName, Placed>::first);
  if (found == sent_.end() || !found->second.causes.front().stop) return std::nullopt;
  return found->second.order.instrument_id.view();
}

void OrderCauses::OnOutcome(const OrderOutcome& outcome) {
  const auto found = std::ranges::find(sent_, outcome.name, &std::pair<OrderName, Placed>::first);
  ASSERT_NE(found, sent_.end());
  const Placed placed = found->second;
  sent_.erase(found);
  if (!outcome.ok() && !outcome.fate_unknown()) --sent_count_;
  if (outcome.ok()) {
    OnNumber(outcome.order_number, placed);
  } else if (outcome.fate_unknown()) {
    unanswered_.emplace_back(outcome.name, placed);
  } else {
    OnNoOrder(placed, outcome.fate == RequestFate::kRefused);
    const bool comes_again = std::ranges::any_of(placed.causes, [](const Cause& cause) {
      return cause.replaces || (cause.of_task && !cause.stop && !cause.repeats);
    });
    if (outcome.fate == RequestFate::kNotSent && comes_again) unsent_.push_back(placed);
  }
}

void OrderCauses::OnNoOrder(const Placed& placed, bool refused) {
  const auto of_stop = std::ranges::find_if(
      placed.causes, [](const Cause& cause) { return cause.stop.has_value(); });
  if (of_stop != placed.causes.end()) {
    const bool in_doubt = placed.causes.size() > 1;
    in_doubt_ |= in_doubt;
    lost_.push_back({*of_stop->stop, refused, in_doubt});
    lost_.back().stop.entry.volume = placed.order.volume;
  }
  if (std::ranges::none_of(placed.causes, &Cause::repeats)) return;
  refused_.push_back(placed);
  refused_.back().sent_at = TickCount();
}

void OrderCauses::OnNumber(int number, const Placed& placed) {
  placed_[number] = placed;
  const double stop_loss = placed.causes.front().stop_loss;
  if (stop_loss != 0) stop_losses_[number] = stop_loss;
  const auto agrees = [&](const Cause& cause) { return cause.stop_loss == stop_loss; };
  if (!std::ranges::all_of(placed.causes, agrees)) unclear_.insert(number);
}

void OrderCauses::OnOrderReported(const CVexaOrderField& order) {
  const OrderName name{order.order_ref, order.front_id, order.session_id};
  const auto found = std::ranges::find(unanswered_, name, &std::pair<OrderName, Placed>::first);
  if (found != unanswered_.end()) {
    OnNumber(order.order_number, found->second);
    unanswered_.erase(found);
  }
  const auto placed = placed_.find(order.order_number);
  if (order.submit_status != SubmitStatus::kInsertRejected || placed == placed_.end()) return;
  OnNoOrder(placed->second, true);
  placed_.erase(placed);
}

std::vector<int> OrderCauses::FindCauses(const OrderRequest& order, const TradeBook& book,
                                         int pushed, std::vector<Cause>& causes) const {
  constexpr uint32_t kShortestTimeOut = 1000;
  std::vector<int> sources;
  const auto add = [&](int number, const std::optional<Cause>& cause) {
    if (!cause) return;
    if (std::ranges::count(causes, *cause) == 0) causes.push_back(*cause);
    if (sources.empty() || sources.back() != number) sources.push_back(number);
  };
  for (const auto& [number, earlier] : placed_) {
    const CVexaOrderField* ended = book.FindOrder(number);
    if (!ended || IsOrderWorking(*ended)) continue;
    const bool is_its_turn = pushed == 0 || number == pushed;
    if (is_its_turn) add(number, ReplacementOf(earlier, *ended, order));
    const bool is_due = TickCount() - earlier.sent_at >= kShortestTimeOut;
    for (const Cause& cause : earlier.causes) {
      // After a pause it comes back with whichever push then wakes the tasks.
      const bool may_pause = cause.repeats || ended->price_type == OrderPriceType::kAnyPrice;
      if (is_its_turn || may_pause) add(number, SequelOf(cause, *ended, order, is_due));
    }
  }
  return sources;
}

double OrderCauses::StopLossAfterMove(const CVexaOrderField& moved,
                                      std::optional<double> price) const {
  const auto known = stop_losses_.find(moved.order_number);
  if (known == stop_losses_.end()) return 0;
  const bool passed = price && SignOf(moved.direction) * (*price - known->second) < kPriceTolerance;
  return passed ? 0 : known->second;
}

std::optional<OrderCauses::Cause> OrderCauses::ReplacementOf(const Placed& earlier,
                                                             const CVexaOrderField& ended,
                                                             const OrderRequest& order) const {
  const bool same = TermsOf(order) == TermsOf(ended) && ended.status == OrderStatus::kCancelled;
  if (!same || !earlier.replacement) return std::nullopt;
  const auto& [price, total] = *earlier.replacement;
  const int volume = total > 0 ? total - ended.traded_volume : PendingVolume(ended);
  if (order.volume != volume || !SamePrice(order.price, price.value_or(ended.limit_price))) {
    return std::nullopt;
  }
  return Cause{.stop_loss = StopLossAfterMove(ended, price), .replaces = true};
}

std::optional<OrderCauses::Cause> OrderCauses::SequelOf(const Cause& cause,
                                                        const CVexaOrderField& ended,
                                                        const OrderRequest& order, bool is_due) {
  // At its limit, a locked market turns any price into a limit order.
  const bool same_type = cause.stop || order.price_type == ended.price_type;
  if (!cause.of_task || !same_type) return std::nullopt;
  Cause sequel = cause;
  sequel.filled_before += ended.traded_volume;
  if (is_due && ended.status == OrderStatus::kCancelled && TermsOf(order) == TermsOf(ended) &&
      IsRest(order, PendingVolume(ended))) {
    return sequel;
  }
  CVexaOrderField reopening = ended;
  reopening.offset = OffsetFlag::kOpen;
  const bool is_reopening =
      cause.reopens && TermsOf(order) == TermsOf(reopening) && order.volume == sequel.filled_before;
  return is_reopening ? std::optional(Cause{.of_task = true}) : std::nullopt;
}

}  // namespace vexa
