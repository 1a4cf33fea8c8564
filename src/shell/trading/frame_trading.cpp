#include "shell/trading/frame_trading.h"

#include <QScopedValueRollback>
#include <QWidget>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "dialogs/margin_centre_window.h"
#include "net/link/clients.h"
#include "net/realtime/realtime_client.h"
#include "shell/frame/frame_hooks.h"
#include "shell/link/link_supervisor.h"
#include "shell/quotes/subscription_planner.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

void WatchOtherStocks() { Post(FrameHandle(), Msg::kRefreshSubscriptions); }

}  // namespace

FrameTrading::FrameTrading(QWidget& frame, FrameHooks& hooks, TradeGateway& gateway,
                           LinkSupervisor& links)
    : frame_(frame), plain_title_(frame.windowTitle()), session_(gateway) {
  session_.AddObserver(*this);
  hooks.quote.Add(QuoteStage::kStops, [this](const QuoteUpdate& update) {
    if (!update.static_record) session_.MonitorStopsAndConditions(update.stock);
  });
  hooks.quotes_cleared.Add([this](uint8_t) { session_.OnQuotesCleared(); });
  // A link that is back brings quotes before the next second, and the stops go by them.
  hooks.batch_end.Add([this] {
    if (!session_.quotes_up()) FollowQuoteLink();
  });
  hooks.each_second.Add(SecondStage::kTrading, [this](uint32_t) {
    FollowQuoteLink();
    session_.RunTradeTimerTasks();
  });
  hooks.after_blocks_rebuilt.Add(
      [this](uint8_t market) { session_.RebuildContractInfoList(market); });
  hooks.subscription_sources.Add([this](WantedStocks& wanted) { AddSubscriptions(wanted); });
  hooks.creation.Add(CreationStage::kTradeWindow, [this] { FollowQuoteLink(); });
  link_watch_ =
      QObject::connect(&links, &LinkSupervisor::StateChanged, [this] { FollowQuoteLink(); });
  hooks.closing.Add(CloseStage::kTrading, [this] {
    session_.SetQuoteLink(false);
    if (session_.stage() != TradeStage::kLoggedOut) session_.CloseAtExit();
  });
}

FrameTrading::~FrameTrading() { QObject::disconnect(link_watch_); }

void FrameTrading::FollowQuoteLink() {
  session_.SetQuoteLink(RealDataClient && RealDataClient->IsAlive());
}

void FrameTrading::AddSubscriptions(WantedStocks& wanted) const {
  const TradeAccount* account = session_.account();
  if (!account) return;
  const auto& options = CalcCenter::Get<OptionsCalculator>();
  for (const InvestorPosition_Lite& position : account->book().positions()) {
    wanted.AddSubscription(position.stock);
    wanted.AddSubscription(STKPTR::FromNameRecord(options.GetUnderlyingRecord(position.stock)));
  }
  for (const ConditionOrder& order : account->conditions().all()) {
    wanted.AddSubscription(order.stock);
  }
}

void FrameTrading::OnAccountOpened() {
  frame_.setWindowTitle(plain_title_ + " " + session_.account()->investor_name().ToQString());
}

void FrameTrading::OnSessionClosed(const QString&) {
  frame_.setWindowTitle(plain_title_);
  WatchOtherStocks();
}

void FrameTrading::OnListReplaced(TradeList list) {
  if (list == TradeList::kPositions) WatchOtherStocks();
}

void FrameTrading::OnPositionChanged(const PositionKey&, RowChange change) {
  if (change != RowChange::kChanged) WatchOtherStocks();
}

void FrameTrading::OnConditionsChanged() { WatchOtherStocks(); }

void FrameTrading::OnMarksChanged() { Post(FrameHandle(), Msg::kOrderLinesChanged); }

void FrameTrading::OnQueryReply(const TradeReply& reply) {
  const auto* token = reply.As<MarginCentreToken>();
  if (!token || margin_centre_open_) return;
  const QScopedValueRollback open(margin_centre_open_, true);
  const ModalScope modal;
  TQueryCFMMCForm(&frame_, *token).exec();
}

}  // namespace vexa
