#include "journey/faults/dealer.h"

#include <QApplication>

#include "journey/faults/order_causes.h"
#include "orderentry/order_panel_mgr.h"
#include "platform/os/format.h"
#include "shell/trading/frame_order_panels.h"
#include "sim/broker/broker.h"
#include "support/shell/trade_user.h"
#include "views/panes/view_switching.h"

namespace vexa {
namespace {

constexpr const char* kDealtCodes[] = {"rb2605", "rb2605", "cu2604", "IF2603"};
constexpr ViewType kDealtViews[] = {ViewType::kTrend, ViewType::kKLine, ViewType::kKLine};
constexpr PanelKind kDealtPanels[] = {PanelKind::kVexa, PanelKind::kLong, PanelKind::kMouse,
                                      PanelKind::kTriple};
constexpr TradePage kDealtPages[] = {
    TradePage::kOrders, TradePage::kFills, TradePage::kPositions, TradePage::kConditions,
    TradePage::kQuery,  TradePage::kHelp,  TradePage::kBank,      TradePage::kPassword};
constexpr QSize kRoomForTrading{1100, 780};
constexpr int kFurthestTicks = 6;
constexpr int kMostDealtLots = 3;

enum class Favour {
  kOrder,
  kStop,
  kCondition,
  kSettings,
  kView,
  kPanel,
  kPage,
  kTradeWindow,
  kOtherWindow,
  kActiveView
};
using enum Favour;
constexpr Favour kFavours[] = {kOrder,       kOrder,       kOtherWindow, kOtherWindow, kActiveView,
                               kStop,        kView,        kPanel,       kPage,        kTradeWindow,
                               kTradeWindow, kTradeWindow, kTradeWindow, kTradeWindow, kTradeWindow,
                               kOtherWindow, kActiveView,  kOrder,       kStop,        kCondition,
                               kSettings};

const BrokerContract* QuotedContract(SimBroker& broker, const Gbk& code) {
  const BrokerContract* contract = broker.contracts().Find(code);
  return contract && contract->instrument ? contract : nullptr;
}

}  // namespace

Dealer::Dealer(Terminal& terminal, Dice& dice) : terminal_(terminal), dice_(dice) {
  terminal_.simulator().WithBroker([](SimBroker& broker) {
    for (const char* code : kDealtCodes) {
      const double price = broker.Contract(code).MarkPrice();
      broker.Hold(kTraderAccount, {.code = code, .volume = 1, .open_price = price});
    }
  });
}

void Dealer::Help(Monkey& monkey) {
  QWidget* dialog = QApplication::activeModalWidget();
  // Boxes are many here, and would use up the journey.
  if (dialog && dialog->inherits("QMessageBox") && monkey.idle()) return monkey.Visit(*dialog);
  if (dialog || QApplication::activePopupWidget()) return monkey.Move();
  if (GoOnLoggingIn()) return;
  if (!monkey.idle()) return monkey.Move();
  switch (dice_.Pick(kFavours)) {
    case kOrder:
      return SendOrder();
    case kStop:
      return SetStop();
    case kCondition:
      return SetCondition();
    case kSettings:
      return EditSettings();
    case kView:
      return ShowView();
    case kPanel:
      return ShowPanel();
    case kPage:
      return TradeWindowOf(terminal_).ShowPage(dice_.OneIn(2) ? TradePage::kTrade
                                                              : dice_.Pick(kDealtPages));
    case kTradeWindow:
      terminal_.frame().showNormal();
      terminal_.frame().resize(kRoomForTrading);
      TradeDockOf(terminal_).SetShown(true);
      return monkey.Visit(TradeWindowOf(terminal_));
    case kOtherWindow:
      return VisitWindow(monkey);
    case kActiveView:
      if (terminal_.frame().page() && terminal_.page().active_view())
        monkey.Visit(terminal_.active_view());
  }
}

bool Dealer::GoOnLoggingIn() {
  TradeSession& session = SessionOf(terminal_);
  if (session.AccountForOrders()) return false;
  if (session.locked()) {
    std::ignore = session.Unlock(Gbk(kTraderPassword));
  } else if (session.stage() == TradeStage::kLoggedOut) {
    std::ignore = session.LogIn({.account = kTraderAccount, .password = kTraderPassword});
  } else {
    session.ConfirmStage();
  }
  return true;
}

void Dealer::MoveMarket() {
  const Gbk code = dice_.Pick(kDealtCodes);
  const double price = PriceNear(code);
  if (price <= 0) return;
  terminal_.simulator().WithBroker([&](SimBroker& broker) { broker.TradeAt(code, price); });
}

// 0 for a contract that is no longer quoted.
double Dealer::PriceNear(const Gbk& code) {
  const int ticks = dice_.Below(2 * kFurthestTicks + 1) - kFurthestTicks;
  return terminal_.simulator().WithBroker([&](SimBroker& broker) {
    const BrokerContract* contract = QuotedContract(broker, code);
    return contract ? contract->MarkPrice() + ticks * contract->terms.price_tick : 0.0;
  });
}

void Dealer::SendOrder() {
  const Gbk code = dice_.Pick(kDealtCodes);
  AccountOf(terminal_).orders().PlaceManualOrder(
      {.instrument_id = code.ToQString(),
       .direction = dice_.OneIn(2) ? TradeDirection::kBuy : TradeDirection::kSell,
       .price_text = Format("%.4f", PriceNear(code)),
       .volume = 1 + dice_.Below(kMostDealtLots)},
      [&](const Prompt& question) {
        NoteAgreement(terminal_, question);
        return true;
      });
}

void Dealer::SetStop() {
  TradeAccount& account = AccountOf(terminal_);
  if (account.book().positions().empty()) return;
  const PositionKey key = dice_.Pick(account.book().positions());
  const StopOrder stop{.volume = 1, .stop_price = PriceNear(key.instrument_id.view())};
  std::ignore = StopEdit(account.stops(), key, {}).Save({{stop}});
}

void Dealer::SetCondition() {
  const Gbk code = dice_.Pick(kDealtCodes);
  const bool rising = dice_.OneIn(2);
  AccountOf(terminal_).conditions().Add(
      {.instrument_id = code.view(),
       .direction = dice_.OneIn(2) ? TradeDirection::kBuy : TradeDirection::kSell,
       .confirmations = 1,
       .kind = rising ? ConditionKind::kRising : ConditionKind::kFalling,
       .volume = 1,
       .trigger_price = PriceNear(code)});
}

void Dealer::EditSettings() {
  TradeSession& session = SessionOf(terminal_);
  const Handle login = session.id();
  Q_EMIT TradeWindowOf(terminal_).SettingsDialogWanted();
  // As the trade window does it.
  if (login == session.id() && session.account())
    session.account()->LogTradeSettings(HedgeFlag::kSpeculation);
}

const CContractInfo* Dealer::SomeContract() {
  return AccountOf(terminal_).contracts().FindTradableContract(Gbk(dice_.Pick(kDealtCodes)));
}

void Dealer::ShowPanel() {
  const CContractInfo* contract = SomeContract();
  if (!contract) return;
  terminal_.frame().order_panels().manager().CreateFloatingPanel(dice_.Pick(kDealtPanels),
                                                                 contract->instrument_id);
}

void Dealer::ShowView() {
  const CContractInfo* contract = SomeContract();
  if (!contract || !terminal_.frame().page()) return;
  VIEW_ATTR_15 attr = DefaultViewAttr(dice_.Pick(kDealtViews));
  attr.stock = contract->stock;
  OpenView(terminal_.page(), attr);
}

void Dealer::VisitWindow(Monkey& monkey) {
  std::vector<QWidget*> windows = {&terminal_.frame()};
  for (QWidget* child : terminal_.frame().findChildren<QWidget*>()) {
    if (child->isWindow() && child->isVisible()) windows.push_back(child);
  }
  monkey.Visit(*dice_.Pick(windows));
}

}  // namespace vexa
