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

// Whatever their limits, which are a task's own affair.
bool LookAlike(const OrderRequest& a, const OrderRequest& b) {
  return TermsOf(a) == TermsOf(b) && a.volume == b.volume && a.price_type == b.price_type;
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
  std::optional<Cause> cause;
  if (!expected_.empty() && IsOrderOf(order, expected_.front())) {
    cause.emplace(expected_.front());
    expected_.pop_front();
  } else {
    cause = TakeSequel(order, book, pushed);
    ASSERT_TRUE(cause) << "an order of " << order.volume << " lots has no cause";
  }
  ++sent_count_;
  Placed placed;
  for (const Sent& other : sent_) {
    if (LookAlike(other.order, order)) placed = other.placed;
  }
  placed.causes->push_back(*cause);
  sent_.push_back({name, order, cause->order.stop_loss, placed});
}

void OrderCauses::OnOutcome(const OrderOutcome& outcome) {
  const auto found = std::ranges::find(sent_, outcome.name, &Sent::name);
  ASSERT_NE(found, sent_.end());
  const Sent sent = *found;
  sent_.erase(found);
  if (!outcome.ok() && !outcome.fate_unknown) --sent_count_;
  if (outcome.ok()) placed_[outcome.order_number] = sent.placed;
  if (sent.stop_loss == 0) return;
  if (outcome.ok()) {
    stop_losses_[outcome.order_number] = sent.stop_loss;
  } else if (outcome.fate_unknown) {
    unanswered_.emplace_back(outcome.name, sent.stop_loss);
  }
}

void OrderCauses::OnOrderReported(const CVexaOrderField& order) {
  for (const auto& [name, stop_loss] : unanswered_) {
    if (name == OrderName{order.order_ref, order.front_id, order.session_id}) {
      stop_losses_[order.order_number] = stop_loss;
    }
  }
}

std::optional<OrderCauses::Cause> OrderCauses::TakeSequel(const OrderRequest& order,
                                                          const TradeBook& book, int pushed) {
  // After a pause, the rest is cut to what is still held.
  for (const bool may_be_cut : {false, true}) {
    for (const auto& [number, earlier] : placed_) {
      const CVexaOrderField* ended = book.FindOrder(number);
      if (!ended || IsOrderWorking(*ended)) continue;
      const bool is_its_turn = pushed == 0 || number == pushed;
      std::optional<Cause> sequel;
      if (is_its_turn) sequel = ReplacementOf(earlier, *ended, order);
      // What the market has left comes back after a pause, whichever push then wakes the tasks.
      const bool may_pause = ended->price_type == OrderPriceType::kAnyPrice;
      if (!sequel && (is_its_turn || may_pause)) {
        const auto cause = std::ranges::find_if(*earlier.causes, [&](const Cause& known) {
          sequel = SequelOf(known, *ended, order, may_be_cut);
          return sequel.has_value();
        });
        if (sequel) earlier.causes->erase(cause);
      }
      if (!sequel) continue;
      placed_.erase(ended->order_number);
      return sequel;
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
  return Cause{{.stop_loss = StopLossAfterMove(ended, price)}};
}

std::optional<OrderCauses::Cause> OrderCauses::SequelOf(const Cause& cause,
                                                        const CVexaOrderField& ended,
                                                        const OrderRequest& order,
                                                        bool may_be_cut) {
  if (!cause.order.of_task || order.price_type != ended.price_type) return std::nullopt;
  const int rest = PendingVolume(ended);
  const int filled = cause.filled_before + ended.traded_volume;
  // No time-out is shorter.
  const bool is_due = TickCount() - cause.sent_at >= 1000;
  const bool same =
      is_due && TermsOf(order) == TermsOf(ended) && ended.status == OrderStatus::kCancelled;
  const bool cut = may_be_cut && IsClosing(order.offset) && order.volume < rest &&
                   order.price_type == OrderPriceType::kAnyPrice;
  if (same && (order.volume == rest || cut)) return Cause{cause.order, filled};
  CVexaOrderField reopening = ended;
  reopening.offset = OffsetFlag::kOpen;
  if (cause.order.reopens && TermsOf(order) == TermsOf(reopening) && order.volume == filled) {
    return Cause{{.of_task = true}};
  }
  return std::nullopt;
}

}  // namespace vexa
