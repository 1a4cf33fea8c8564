#include "tradesession/book/trade_book.h"

#include <map>
#include <ranges>
#include <utility>

#include "platform/os/clock.h"

namespace vexa {
namespace {

constexpr GbkView kCurrencyCodes[kCurrencyCount] = {kBaseCurrency, "USD", "HKD", "EUR",
                                                    "JPY",         "GBP", "CNH"};

bool IsOrderFinished(const CVexaOrderField& order) {
  return order.status == OrderStatus::kAllTraded || order.status == OrderStatus::kCancelled;
}

bool IsOlderReport(const CVexaOrderField& report, const CVexaOrderField& stored) {
  return stored.traded_volume > report.traded_volume ||
         (IsOrderFinished(stored) && !IsOrderFinished(report));
}

// Within a contract the trade ids tell the order, whatever the clock says around midnight. The
// contracts take turns by the times of their fills.
std::vector<Trade_Lite> OldestFirst(std::vector<Trade_Lite> fills) {
  std::ranges::stable_sort(fills, {}, [](const Trade_Lite& fill) {
    return std::pair(fill.trade_date, fill.trade_time.view());
  });
  std::map<Gbk, std::multimap<Gbk, Trade_Lite>> by_id;
  for (const Trade_Lite& fill : fills) {
    by_id[fill.instrument_id.view()].emplace(fill.trade_id.view(), fill);
  }
  for (Trade_Lite& fill : fills) {
    auto& of_contract = by_id[fill.instrument_id.view()];
    fill = of_contract.extract(of_contract.begin()).mapped();
  }
  return fills;
}

}  // namespace

bool IsOrderWorking(const CVexaOrderField& order) {
  if (order.status == OrderStatus::kNoTradeNotQueueing) {
    return order.submit_status != SubmitStatus::kInsertRejected;
  }
  return !IsOrderFinished(order) && order.status != OrderStatus::kTouched;
}

bool FreezesLots(const CVexaOrderField& order) {
  return IsClosing(order.offset) && (order.status == OrderStatus::kNoTradeQueueing ||
                                     order.status == OrderStatus::kPartTradedQueueing);
}

bool IsTakenByExchange(const CVexaOrderField& order) {
  return order.submit_status == SubmitStatus::kAccepted || order.traded_volume > 0 ||
         (!order.order_sys_id.empty() && order.submit_status != SubmitStatus::kInsertRejected);
}

size_t CurrencyIndexOfCode(GbkView code) {
  return (std::ranges::find(kCurrencyCodes, code) - kCurrencyCodes) % kCurrencyCount;
}

bool OrderFilter::Picks(const CVexaOrderField& order) const {
  return IsOrderWorking(order) && SameContract(order.instrument_id, instrument_id) &&
         (!direction || direction == order.direction) && (!hedge || hedge == order.hedge) &&
         (!price || SamePrice(*price, order.limit_price));
}

const CVexaOrderField* TradeBook::FindOrder(int number) const {
  const auto place = order_places_.find(number);
  return place != order_places_.end() ? &orders_[place->second] : nullptr;
}

std::vector<int> TradeBook::WorkingOrders(const OrderFilter& filter) const {
  std::vector<int> numbers;
  for (const CVexaOrderField& order : orders_) {
    if (filter.Picks(order)) numbers.push_back(order.order_number);
  }
  return numbers;
}

int TradeBook::PendingVolume(const OrderFilter& filter) const {
  int volume = 0;
  for (const CVexaOrderField& order : orders_) {
    if (filter.Picks(order)) volume = AddLots(volume, vexa::PendingVolume(order));
  }
  return volume;
}

std::span<const size_t> TradeBook::FillsOfOrder(int number) const {
  const auto places = fills_by_order_.find(number);
  return places != fills_by_order_.end() ? places->second : std::span<const size_t>();
}

int TradeBook::LatestCloseOf(const PositionKey& position) const {
  for (const Trade_Lite& fill : fills_ | std::views::reverse) {
    const PositionKey key = PositionKey::AffectedBy(fill);
    const bool is_there = key.direction == position.direction &&
                          SameContract(key.instrument_id, position.instrument_id);
    if (IsClosing(fill.offset) && is_there) return fill.order_number;
  }
  return 0;
}

int TradeBook::FilledLots(int order_number) const {
  int lots = 0;
  for (const size_t place : FillsOfOrder(order_number)) lots = AddLots(lots, fills_[place].volume);
  return lots;
}

std::optional<size_t> TradeBook::PlaceOf(const Trade_Lite& fill) const {
  for (const size_t place : FillsOfOrder(fill.order_number)) {
    if (fills_[place].trade_id.view() == fill.trade_id.view()) return place;
  }
  return std::nullopt;
}

int TradeBook::FewestHeldSince(size_t fill_count, const InvestorPosition_Lite& position) const {
  int held = position.volume;
  int fewest = held;
  for (size_t place = fills_.size(); place > fill_count; --place) {
    const Trade_Lite& fill = fills_[place - 1];
    if (PositionKey::AffectedBy(fill) != position.key()) continue;
    held = AddLots(held, IsClosing(fill.offset) ? fill.volume : -int64_t{fill.volume});
    fewest = std::min(fewest, held);
  }
  return fewest;
}

const InvestorPosition_Lite* TradeBook::FindPosition(const PositionKey& key) const {
  const auto found = std::ranges::lower_bound(positions_, key, {}, &InvestorPosition_Lite::key);
  return found != positions_.end() && found->key() == key ? &*found : nullptr;
}

InvestorPosition_Lite* TradeBook::FindPosition(const PositionKey& key) {
  return const_cast<InvestorPosition_Lite*>(std::as_const(*this).FindPosition(key));
}

int TradeBook::ClosableVolume(GbkView code, TradeDirection direction, HedgeFlag hedge) const {
  const InvestorPosition_Lite* position = FindPosition({code, SideClosedBy(direction), hedge});
  return position ? position->ClosableVolume() : 0;
}

OpenCost TradeBook::CalcOpenCostFromTrades(const PositionKey& key, int volume) const {
  // What is still held is what was opened last.
  int counted = 0;
  double cost = 0;
  for (auto fill = fills_.rbegin(); fill != fills_.rend() && counted < volume; ++fill) {
    if (fill->offset != OffsetFlag::kOpen || PositionKey::AffectedBy(*fill) != key) continue;
    const int lots = std::min(fill->volume, volume - counted);
    counted += lots;
    cost += lots * fill->price;
  }
  return {counted, counted > 0 ? cost / counted : 0};
}

void TradeBook::AddSentClose(const SentClose& close) {
  sent_closes_.push_back(close);
  UpdateClosable(FindPosition(close.position));
}

void TradeBook::DropSentClose(const OrderName& name) {
  if (std::erase_if(sent_closes_, [&](const SentClose& close) { return close.name == name; })) {
    UpdateClosable();
  }
}

void TradeBook::DropLateCloses() {
  constexpr uint32_t kLongestWait = 10'000;
  const uint32_t now = TickCount();
  const auto is_late = [now](const SentClose& close) { return now - close.since >= kLongestWait; };
  if (std::erase_if(sent_closes_, is_late)) UpdateClosable();
}

void TradeBook::FollowSentClose(const CVexaOrderField& order, bool has_traded) {
  if (!IsClosing(order.offset)) return;
  const OrderName name{order.order_ref, order.front_id, order.session_id};
  auto close = std::ranges::find(sent_closes_, name, &SentClose::name);
  if (close == sent_closes_.end()) {
    if (!has_traded) return;
    close = sent_closes_.insert(close, {name, PositionKey::AffectedBy(order)});
  }
  close->order_number = order.order_number;
  if (has_traded) close->since = TickCount();
}

int TradeBook::AwaitedVolume(const SentClose& close) const {
  if (close.order_number == 0) return close.volume;
  // The broker's list leaves out what the exchange has refused.
  const CVexaOrderField* order = FindOrder(close.order_number);
  if (!order) return 0;
  // An unknown state says nothing yet.
  int awaited = order->status == OrderStatus::kUnknown ? order->volume : order->traded_volume;
  for (const size_t place : FillsOfOrder(close.order_number)) awaited -= fills_[place].volume;
  return std::max(awaited, 0);
}

const CVexaOrderField& TradeBook::StoreOrder(CVexaOrderField order) {
  if (order.limit_price == 0 && order.price_type == OrderPriceType::kLimit) {
    order.price_type = OrderPriceType::kAnyPrice;
  }
  ComputeOrderFillPrice(order);
  const auto [place, is_new] = order_places_.emplace(order.order_number, orders_.size());
  CVexaOrderField& stored = is_new ? orders_.emplace_back(order) : orders_[place->second];
  FollowSentClose(order, order.traded_volume > (is_new ? 0 : stored.traded_volume));
  if (!IsOlderReport(order, stored)) stored = order;
  if (!is_new) stored.first_seen_tick = 0;
  if (IsClosing(stored.offset)) UpdateClosable(FindPosition(PositionKey::AffectedBy(stored)));
  return stored;
}

void TradeBook::ReplaceOrders(std::vector<CVexaOrderField> orders) {
  std::ranges::stable_sort(orders, {}, &CVexaOrderField::order_number);
  const auto doubles = std::ranges::unique(orders, {}, &CVexaOrderField::order_number);
  orders.erase(doubles.begin(), doubles.end());
  for (CVexaOrderField& order : orders) {
    const CVexaOrderField* stored = FindOrder(order.order_number);
    if (stored && IsOlderReport(order, *stored)) order = *stored;
    ComputeOrderFillPrice(order);
    FollowSentClose(order, false);
  }
  orders_ = std::move(orders);
  order_places_.clear();
  for (size_t place = 0; place < orders_.size(); ++place) {
    order_places_.emplace(orders_[place].order_number, place);
  }
  UpdateClosable();
}

void TradeBook::AddFill(Trade_Lite fill) {
  if (fill.order_sys_id.empty()) FindOrderSysId(fill);
  fills_by_order_[fill.order_number].push_back(fills_.size());
  fills_.push_back(fill);
  RefreshOrderFillPrices(fill.order_number);
}

void TradeBook::TakeLots(InvestorPosition_Lite& position, int volume) const {
  position.volume -= volume;
  UpdateFrozenVolume(position);
}

void TradeBook::ReplaceFills(std::vector<Trade_Lite> fills) {
  fills_.clear();
  fills_by_order_.clear();
  for (CVexaOrderField& order : orders_) order.average_fill_price = 0;
  for (const Trade_Lite& fill : OldestFirst(std::move(fills))) {
    if (!HasFill(fill)) AddFill(fill);
  }
  UpdateClosable();
}

InvestorPosition_Lite& TradeBook::AddPosition(InvestorPosition_Lite position) {
  UpdateFrozenVolume(position);
  const auto place =
      std::ranges::lower_bound(positions_, position.key(), {}, &InvestorPosition_Lite::key);
  InvestorPosition_Lite& added = *positions_.insert(place, std::move(position));
  by_stock_.Rebuild(positions_);
  return added;
}

void TradeBook::RemovePosition(const PositionKey& key) {
  std::erase_if(positions_, [key](const auto& position) { return position.key() == key; });
  by_stock_.Rebuild(positions_);
}

void TradeBook::ReplacePositions(std::vector<InvestorPosition_Lite> positions) {
  std::ranges::stable_sort(positions, {}, &InvestorPosition_Lite::key);
  const auto doubles = std::ranges::unique(positions, {}, &InvestorPosition_Lite::key);
  positions.erase(doubles.begin(), doubles.end());
  for (InvestorPosition_Lite& position : positions) UpdateFrozenVolume(position);
  positions_ = std::move(positions);
  by_stock_.Rebuild(positions_);
}

bool TradeBook::StoreFunds(const CurrencyFunds& funds) {
  const size_t index = CurrencyIndexOfCode(funds.currency);
  if (index == 0 && !funds.currency.empty() && funds.currency.view() != kBaseCurrency) return false;
  // A list begins with the base currency. Those that the broker no longer names have gone.
  if (index == 0) funds_.fill({});
  funds_[index] = funds;
  return true;
}

void TradeBook::FindOrderSysId(Trade_Lite& fill) const {
  if (const auto* order = FindOrder(fill.order_number)) fill.order_sys_id = order->order_sys_id;
}

void TradeBook::ComputeOrderFillPrice(CVexaOrderField& order) const {
  double volume = 0;
  double value = 0;
  for (const size_t place : FillsOfOrder(order.order_number)) {
    // The other leg of a spread counts against the price, and not towards the lots.
    const Trade_Lite& fill = fills_[place];
    const bool same_way = fill.direction == order.direction;
    volume += same_way ? fill.volume : 0;
    value += (same_way ? fill.price : -fill.price) * fill.volume;
  }
  order.average_fill_price = volume > 0 ? value / volume : 0;
}

void TradeBook::RefreshOrderFillPrices(int number) {
  const auto place = order_places_.find(number);
  if (place != order_places_.end()) ComputeOrderFillPrice(orders_[place->second]);
}

void TradeBook::UpdateFrozenVolume(InvestorPosition_Lite& position) const {
  position.frozen_volume = 0;
  for (const CVexaOrderField& order : orders_) {
    if (FreezesLots(order) && PositionKey::AffectedBy(order) == position.key()) {
      position.frozen_volume = AddLots(position.frozen_volume, vexa::PendingVolume(order));
    }
  }
  position.closing_volume = 0;
  for (const SentClose& close : sent_closes_) {
    if (close.position != position.key()) continue;
    position.closing_volume = AddLots(position.closing_volume, AwaitedVolume(close));
  }
}

void TradeBook::UpdateClosable(InvestorPosition_Lite* position) {
  if (!position) return;
  const int before = position->ClosableVolume();
  UpdateFrozenVolume(*position);
  if (position->ClosableVolume() == before) return;
  if (position->ClosableVolume() > before) released_.insert(*position);
  events_.Tell(&TradeObserver::OnPositionChanged, position->key(), RowChange::kChanged);
}

void TradeBook::UpdateClosable() {
  for (InvestorPosition_Lite& position : positions_) UpdateClosable(&position);
}

}  // namespace vexa
