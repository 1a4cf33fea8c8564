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

void OrderCauses::Explain(const OrderRequest& order, const OrderName& name, const TradeBook& book,
                          int pushed) {
  std::vector<Cause> causes;
  const bool is_expected = !expected_.empty() && IsOrderOf(order, expected_.front());
  std::optional<Gbk> contract_of_stop;
  if (is_expected) {
    const ExpectedOrder& cause = expected_.front();
    if (cause.of_stop) contract_of_stop = order.instrument_id.view();
    causes.push_back({cause.of_task, cause.reopens, cause.stop_loss});
    expected_.pop_front();
  }
  if (!is_expected || causes.front().of_task) {
    const std::vector<int> sources = FindCauses(order, book, pushed, causes);
    if (!is_expected && sources.size() == 1) placed_.erase(sources.front());
  }
  ASSERT_FALSE(causes.empty()) << "an order of " << order.volume << " lots has no cause";
  ++sent_count_;
  sent_.emplace_back(name, Placed{causes, TickCount(), {}, contract_of_stop});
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
  if (!outcome.ok() && !outcome.fate_unknown) --sent_count_;
  const double stop_loss = placed.causes.front().stop_loss;
  if (outcome.ok()) placed_[outcome.order_number] = placed;
  if (stop_loss == 0) return;
  if (outcome.ok()) {
    stop_losses_[outcome.order_number] = stop_loss;
  } else if (outcome.fate_unknown) {
    unanswered_.emplace_back(outcome.name, stop_loss);
  }
}

void OrderCauses::OnOrderReported(const CVexaOrderField& order) {
  for (const auto& [name, stop_loss] : unanswered_) {
    if (name == OrderName{order.order_ref, order.front_id, order.session_id}) {
      stop_losses_[order.order_number] = stop_loss;
    }
  }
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
  return Cause{.stop_loss = StopLossAfterMove(ended, price)};
}

std::optional<OrderCauses::Cause> OrderCauses::SequelOf(const Cause& cause,
                                                        const CVexaOrderField& ended,
                                                        const OrderRequest& order, bool is_due) {
  if (!cause.of_task || order.price_type != ended.price_type) return std::nullopt;
  Cause sequel = cause;
  sequel.filled_before += ended.traded_volume;
  // After a pause, the rest is cut to what is still held.
  const int rest = PendingVolume(ended);
  const bool may_be_cut = IsClosing(order.offset) && order.price_type == OrderPriceType::kAnyPrice;
  const bool is_rest = order.volume == rest || (may_be_cut && order.volume < rest);
  if (is_due && is_rest && ended.status == OrderStatus::kCancelled &&
      TermsOf(order) == TermsOf(ended)) {
    return sequel;
  }
  CVexaOrderField reopening = ended;
  reopening.offset = OffsetFlag::kOpen;
  const bool is_reopening =
      cause.reopens && TermsOf(order) == TermsOf(reopening) && order.volume == sequel.filled_before;
  return is_reopening ? std::optional(Cause{.of_task = true}) : std::nullopt;
}

}  // namespace vexa
