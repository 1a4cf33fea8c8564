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

}  // namespace

void OrderCauses::ExpectNoneLeft() {
  std::erase_if(expected_, &ExpectedOrder::may_wait);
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
                          int pushed) {
  std::vector<Cause> causes;
  const auto next = std::ranges::find_if(expected_, [&](const ExpectedOrder& cause) {
    return !cause.may_wait || IsOrderOf(order, cause);
  });
  const bool is_expected = next != expected_.end() && IsOrderOf(order, *next);
  std::optional<Gbk> contract_of_stop;
  if (is_expected) {
    if (next->of_stop) contract_of_stop = order.instrument_id.view();
    causes.push_back({next->of_task, next->reopens, next->stop_loss, next->repeats});
    expected_.erase(next);
  }
  const auto unsent = std::ranges::find_if(
      unsent_, [&](const Placed& earlier) { return IsSameAgain(order, earlier.order); });
  if (unsent != unsent_.end()) {
    causes.insert(causes.end(), unsent->causes.begin(), unsent->causes.end());
    // When another was expected too, either may have gone first.
    if (is_expected) {
      unsent->causes = causes;
    } else {
      unsent_.erase(unsent);
    }
  }
  for (const Placed& earlier : refused_) {
    if (TermsOf(order) != TermsOf(earlier.order)) continue;
    causes.insert(causes.end(), earlier.causes.begin(), earlier.causes.end());
  }
  const bool is_known = !causes.empty();
  if (!is_known || causes.front().of_task) {
    const std::vector<int> sources = FindCauses(order, book, pushed, causes);
    if (!is_known && sources.size() == 1) placed_.erase(sources.front());
    for (const int source : sources) {
      if (placed_.contains(source)) placed_[source].may_be_replaced = true;
    }
  }
  ASSERT_FALSE(causes.empty()) << "an order of " << order.volume << " lots has no cause";
  ++sent_count_;
  sent_.emplace_back(name, Placed{causes, TickCount(), order, {}, contract_of_stop});
}

std::optional<Gbk> OrderCauses::ContractOfStop(const OrderName& name) const {
  const auto found = std::ranges::find(sent_, name, &std::pair<OrderName, Placed>::first);
  return found != sent_.end() ? found->second.contract_of_stop : std::nullopt;
}

void OrderCauses::OnOutcome(const OrderOutcome& outcome) {
  const auto found = std::ranges::find(sent_, outcome.name, &std::pair<OrderName, Placed>::first);
  ASSERT_NE(found, sent_.end());
  const Placed placed = found->second;
  sent_.erase(found);
  if (!outcome.ok() && !outcome.fate_unknown()) --sent_count_;
  const Cause& cause = placed.causes.front();
  if (outcome.ok()) {
    OnNumber(outcome.order_number, placed);
  } else if (outcome.fate_unknown()) {
    unanswered_.emplace_back(outcome.name, placed);
  } else if (std::ranges::any_of(placed.causes, &Cause::repeats)) {
    OnRefused(placed);
  } else if (outcome.fate == RequestFate::kNotSent && (cause.of_task || cause.replaces)) {
    unsent_.push_back(placed);
  }
}

void OrderCauses::OnRefused(const Placed& placed) {
  refused_.push_back(placed);
  has_refusal_ = true;
}

bool OrderCauses::MayRepeatStopOf(const PositionKey& position) const {
  return std::ranges::any_of(refused_, [&](const Placed& placed) {
    return PositionKey::AffectedBy(placed.order) == position;
  });
}

void OrderCauses::OnNumber(int number, const Placed& placed) {
  placed_[number] = placed;
  const double stop_loss = placed.causes.front().stop_loss;
  if (stop_loss != 0) stop_losses_[number] = stop_loss;
}

void OrderCauses::OnOrderReported(const CVexaOrderField& order) {
  const auto placed = placed_.find(order.order_number);
  if (order.submit_status == SubmitStatus::kInsertRejected && placed != placed_.end() &&
      std::ranges::any_of(placed->second.causes, &Cause::repeats)) {
    OnRefused(placed->second);
    placed_.erase(placed);
  }
  const OrderName name{order.order_ref, order.front_id, order.session_id};
  const auto found = std::ranges::find(unanswered_, name, &std::pair<OrderName, Placed>::first);
  if (found == unanswered_.end()) return;
  OnNumber(order.order_number, found->second);
  unanswered_.erase(found);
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
    // What the market has left comes back after a pause, whichever push then wakes the tasks.
    if (!is_its_turn && ended->price_type != OrderPriceType::kAnyPrice) continue;
    const bool is_due = TickCount() - earlier.sent_at >= kShortestTimeOut;
    for (const Cause& cause : earlier.causes) add(number, SequelOf(cause, *ended, order, is_due));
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
  if (!cause.of_task || order.price_type != ended.price_type) return std::nullopt;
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
