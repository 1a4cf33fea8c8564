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
  std::optional<Placed> placed;
  if (!expected_.empty() && IsOrderOf(order, expected_.front())) {
    placed.emplace(expected_.front());
    expected_.pop_front();
  } else {
    placed = TakeSequel(order, book, pushed);
    ASSERT_TRUE(placed) << "an order of " << order.volume << " lots has no cause";
  }
  ++sent_count_;
  sent_.emplace_back(name, *placed);
}

void OrderCauses::OnOutcome(const OrderOutcome& outcome) {
  const auto found = std::ranges::find(sent_, outcome.name, &std::pair<OrderName, Placed>::first);
  ASSERT_NE(found, sent_.end());
  const Placed placed = found->second;
  sent_.erase(found);
  if (!outcome.ok() && !outcome.fate_unknown) --sent_count_;
  const double stop_loss = placed.cause.stop_loss;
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

std::optional<OrderCauses::Placed> OrderCauses::TakeSequel(const OrderRequest& order,
                                                           const TradeBook& book, int pushed) {
  // After a pause, the rest is cut to what is still held.
  for (const bool may_be_cut : {false, true}) {
    for (const auto& [number, earlier] : placed_) {
      const CVexaOrderField* ended = book.FindOrder(number);
      if (!ended) continue;
      // What the market has left comes back after a pause, whichever push then wakes the tasks.
      const bool pauses = earlier.cause.of_task && ended->price_type == OrderPriceType::kAnyPrice;
      if (pushed != 0 && number != pushed && !pauses) continue;
      if (auto sequel = Sequel(earlier, *ended, order, may_be_cut)) {
        placed_.erase(ended->order_number);
        return sequel;
      }
    }
  }
  return std::nullopt;
}

double OrderCauses::StopLossAfterMove(const CVexaOrderField& moved,
                                      std::optional<double> price) const {
  const auto known = stop_losses_.find(moved.order_number);
  if (known == stop_losses_.end()) return 0;
  const bool passed = price && SignOf(moved.direction) * (*price - known->second) < kPriceTolerance;
  return passed ? 0 : known->second;
}

std::optional<OrderCauses::Placed> OrderCauses::Sequel(const Placed& earlier,
                                                       const CVexaOrderField& ended,
                                                       const OrderRequest& order,
                                                       bool may_be_cut) const {
  if (IsOrderWorking(ended)) return std::nullopt;
  const int rest = PendingVolume(ended);
  const int filled = earlier.filled_before + ended.traded_volume;
  const bool same = TermsOf(order) == TermsOf(ended) && ended.status == OrderStatus::kCancelled;
  if (same && earlier.replacement) {
    const auto& [price, total] = *earlier.replacement;
    if (order.volume == (total > 0 ? total - ended.traded_volume : rest) &&
        SamePrice(order.price, price.value_or(ended.limit_price))) {
      return Placed{{.stop_loss = StopLossAfterMove(ended, price)}};
    }
  }
  if (!earlier.cause.of_task || order.price_type != ended.price_type) return std::nullopt;
  const bool cut = may_be_cut && IsClosing(order.offset) && order.volume < rest &&
                   order.price_type == OrderPriceType::kAnyPrice;
  if (same && (order.volume == rest || cut)) return Placed{earlier.cause, filled};
  CVexaOrderField reopening = ended;
  reopening.offset = OffsetFlag::kOpen;
  if (earlier.cause.reopens && TermsOf(order) == TermsOf(reopening) && order.volume == filled) {
    return Placed{{.of_task = true}};
  }
  return std::nullopt;
}

}  // namespace vexa
