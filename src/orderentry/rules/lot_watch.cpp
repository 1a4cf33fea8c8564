#include "orderentry/rules/lot_watch.h"

#include <ranges>

#include <QGuiApplication>

namespace vexa {
namespace {

constexpr std::chrono::seconds kTimeToFill{3};

}  // namespace

LotWatch::LotWatch(TradeSession& session) : session_(session) {
  session.AddObserver(*this);
  QObject::connect(qApp, &QGuiApplication::applicationStateChanged, &receiver_,
                   [this](Qt::ApplicationState now) {
                     is_active_ = now == Qt::ApplicationActive;
                     NoteWhetherInSight();
                   });
}

LotsHeld LotWatch::Of(const PositionKey& position) const {
  const TradeAccount* account = session_.account();
  const InvestorPosition_Lite* held = account ? account->book().FindPosition(position) : nullptr;
  if (!held) return {};
  return {held->volume, held->ClosableVolume(), held->closing_volume > 0};
}

int LotWatch::OnSide(const PositionKey& position) const {
  int lots = 0;
  const TradeAccount* account = session_.account();
  if (!account) return lots;
  for (const InvestorPosition_Lite& held : account->book().positions()) {
    if (SideOf(held.key()) == SideOf(position)) lots = AddLots(lots, held.volume);
  }
  return lots;
}

int LotWatch::MostSince(const PositionKey& position, size_t fill_count) const {
  const PositionKey side = SideOf(position);
  const TradeBook& book = session_.account()->book();
  int held = OnSide(side);
  int most = held;
  for (const CVexaOrderField& order : book.orders()) {
    const bool brings_some = order.offset == OffsetFlag::kOpen && IsOrderWorking(order) &&
                             order.traded_volume > 0 &&
                             SideOf(PositionKey::AffectedBy(order)) == side;
    if (brings_some) most = AddLots(most, PendingVolume(order));
  }
  for (size_t place = book.fills().size(); place > fill_count; --place) {
    const Trade_Lite& fill = book.fills()[place - 1];
    if (SideOf(PositionKey::AffectedBy(fill)) != side) continue;
    held = AddLots(held, IsClosing(fill.offset) ? fill.volume : -int64_t{fill.volume});
    most = std::max(most, held);
  }
  return most;
}

bool LotWatch::AreBeingLocked(const PositionKey& position) const {
  const TradeAccount& account = *session_.account();
  const auto locks = [&](const CVexaOrderField& order) {
    const bool has_fills = account.book().FilledLots(order.order_number) >= order.traded_volume;
    return order.offset == OffsetFlag::kOpen && (IsOrderWorking(order) || !has_fills) &&
           PositionKey{order.instrument_id, SideClosedBy(order.direction)} == SideOf(position);
  };
  return account.orders().AwaitsAnswer(position.instrument_id) ||
         std::ranges::any_of(account.book().orders(), locks);
}

int LotWatch::Arrivals(const PositionKey& position) const { return SideAt(position).arrivals; }

bool LotWatch::HaveJustGone(const PositionKey& position, std::chrono::milliseconds length) const {
  const std::optional<uint32_t> gone = SideAt(position).gone;
  return gone && TimeInSight() - *gone < length.count();
}

bool LotWatch::AreClosedByHand(const PositionKey& position) const {
  const TradeAccount& account = *session_.account();
  return account.orders().IsByHand(account.book().LatestCloseOf(position));
}

bool LotWatch::AreClosedAtOnce(const PositionKey& position) const {
  const TradeAccount& account = *session_.account();
  return account.orders().IsJustSent(account.book().LatestCloseOf(position));
}

bool LotWatch::AreClosedBy(const QObject& panel, const PositionKey& position) const {
  const int order = session_.account()->book().LatestCloseOf(position);
  return SideAt(position).closer == &panel ||
         (session_.account()->orders().Turns(order) && AreClosedAtOnce(position));
}

void LotWatch::OnCloseSent(const QObject& panel, const PositionKey& position) {
  Side& side = sides_[SideOf(position)];
  side.closer = &panel;
  side.close_sent.Begin();
}

void LotWatch::NoteWhetherInSight() {
  const bool in_sight = is_active_ && !session_.locked();
  if (in_sight == !hidden_since_) return;
  if (in_sight) {
    hidden_time_ += TickCount() - *std::exchange(hidden_since_, std::nullopt);
  } else {
    hidden_since_ = TickCount();
  }
}

LotWatch::Side LotWatch::SideAt(const PositionKey& position) const {
  const auto side = sides_.find(SideOf(position));
  return side == sides_.end() ? Side() : side->second;
}

void LotWatch::Follow(const PositionKey& position) {
  Side& side = sides_[position];
  const int held = OnSide(position);
  const int before = std::exchange(side.held, held);
  if (before == 0 && held > 0) ++side.arrivals;
  if (held >= before) return;
  side.gone = TimeInSight();
  if (!side.close_sent.IsRunning(kTimeToFill)) side.closer = nullptr;
}

void LotWatch::OnListReplaced(TradeList) {
  for (const InvestorPosition_Lite& position : session_.account()->book().positions()) {
    Follow(SideOf(position.key()));
  }
  for (const PositionKey& side : sides_ | std::views::keys) Follow(side);
}

}  // namespace vexa
