/*
 * Serves one client: it takes in login and subscription frames, and turns what the markets report
 * into items. Items() hands out the shared buffer and sees that a flush is posted, so everything
 * appended in one turn of the event loop shares frames. When too much waits to be sent, quotes are
 * dropped until the link has drained, and then each subscribed instrument is sent afresh.
 */
#include "sim/realtime/realtime_link.h"

#include <utility>

#include <QTcpSocket>

#include "sim/realtime/items.h"
#include "sim/session_id.h"

namespace vexa {
namespace {

// Leaves room for all the items of one instrument.
constexpr size_t kFullFrameSize = kMaxWireBodySize - 1024;
// 8 MiB, or 8,388,608 bytes.
constexpr size_t kMaxBacklog = 8 << 20;

}  // namespace

SimRealtimeLink::SimRealtimeLink(std::unique_ptr<QTcpSocket> socket,
                                 const LinkConditions& conditions, SimWorld& world,
                                 std::function<void()> on_change)
    : SimLink(std::move(socket), conditions), world_(world), on_change_(std::move(on_change)) {}

// Members still exist while this body runs, so the callback can read the subscriptions. Whatever
// it refers to must outlive the link.
SimRealtimeLink::~SimRealtimeLink() { on_change_(); }

void SimRealtimeLink::SendItem(RtItemType type, ByteView body) { AppendItem(Items(), type, body); }

void SimRealtimeLink::OnQuote(const SimMarket& market, SimInstrument& instrument, Change change) {
  // Matching is by pointer, which works because subscriptions hold the instrument that Live
  // returned.
  if (lagging_ || !subscriptions_.contains(&instrument)) return;
  if (change == Change::kQuoteAndStatics) AppendStatics(Items(), instrument);
  AppendQuote(Items(), instrument, market.clock());
  // An option's greeks move with its price.
  if (instrument.listing().option) AppendTaggedValues(Items(), instrument);
}

void SimRealtimeLink::OnClock(const SimMarket& market, bool status_changed) {
  // Clock items go out even while the client lags, since OnDrained makes up for quotes only.
  status_changed ? AppendMarketStatus(Items(), market) : AppendMarketTime(Items(), market);
}

void SimRealtimeLink::OnFrame(const PacketHead& head, ByteView body) {
  if (head.type == FrameType::kRealTimeLogin) return LogIn(body);
  // The session id is 0 until a login succeeds, so the first frame has to be a login.
  if (session_id() == 0) return Close();
  if (head.type == FrameType::kSubscription) ChangeSubscriptions(body);
}

void SimRealtimeLink::LogIn(ByteView body) {
  const auto login = body.Read<RtLoginRequest>();
  if (!login || !IsSessionId(login->session_id)) return Close();
  SetSessionId(login->session_id);
  for (const SimMarket& market : world_.markets()) AppendMarketStatus(Items(), market);
  on_change_();
}

void SimRealtimeLink::ChangeSubscriptions(ByteView body) {
  const auto head = body.Read<RtSubscriptionHead>();
  if (!head) return Close();
  if (head->operation == SubscriptionOp::kReset) subscriptions_.clear();
  for (const STK_INFO& stock : body.ReadUpTo<STK_INFO>(head->count)) {
    ChangeSubscription(head->operation, stock);
  }
  // Called once for the whole frame, however many instruments it names.
  on_change_();
}

void SimRealtimeLink::ChangeSubscription(SubscriptionOp operation, const STK_INFO& stock) {
  SimMarket* market = world_.FindMarket(stock.market_code);
  SimInstrument* listed = market ? market->Find(stock.code) : nullptr;
  if (!listed) return;
  // A virtual contract is stored as the instrument behind it. Two codes that lead to the same one
  // share an entry, and removing either ends it.
  SimInstrument& instrument = market->Live(*listed);
  if (operation == SubscriptionOp::kRemove) subscriptions_.erase(&instrument);
  // A reset has cleared the table already, so instruments named along with it are not added.
  if (operation != SubscriptionOp::kAdd) return;
  subscriptions_[&instrument] = market;
  SendAllOf(instrument, *market);
}

void SimRealtimeLink::SendAllOf(const SimInstrument& instrument, const SimMarket& market) {
  // Fetched once, so that no frame can be sent between the three items and they stay together.
  Bytes& items = Items();
  AppendStatics(items, instrument);
  AppendQuote(items, instrument, market.clock());
  AppendTaggedValues(items, instrument);
}

Bytes& SimRealtimeLink::Items() {
  if (items_.size() >= kFullFrameSize) SendItems();
  // Only the first caller since the last flush posts one. With this as its context, Qt drops the
  // call if the link is destroyed first.
  if (!std::exchange(flush_posted_, true)) {
    QMetaObject::invokeMethod(this, [this] { Flush(); }, Qt::QueuedConnection);
  }
  return items_;
}

void SimRealtimeLink::SendItems() {
  if (!items_.empty()) Send(FrameType::kQuoteItems, items_);
  items_.clear();
  // Once set, the flag stays until OnDrained clears it, even if the backlog shrinks before.
  lagging_ |= Backlog() > kMaxBacklog;
}

void SimRealtimeLink::Flush() {
  // Cleared first, so that later items post a flush of their own. If a full frame has just emptied
  // the buffer, nothing is sent here.
  flush_posted_ = false;
  SendItems();
}

void SimRealtimeLink::OnDrained() {
  // Cleared before resending, as SendAllOf may fill the backlog and set it again; the next drain
  // then starts over.
  if (!std::exchange(lagging_, false)) return;
  for (const auto& [instrument, market] : subscriptions_) SendAllOf(*instrument, *market);
}

}  // namespace vexa
