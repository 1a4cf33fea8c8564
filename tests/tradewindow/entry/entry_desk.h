// The trade window with its lists and its order entry: what is clicked in the one is for the other.
#pragma once

#include <gmock/gmock.h>

#include <QTest>

#include "orderentry/order_panel_mgr.h"
#include "support/gui/input.h"
#include "support/orderentry/panel_user.h"
#include "support/platform/scripted_prompts.h"
#include "support/tradewindow/list_rig.h"
#include "tradewindow/entry/order_entry_area.h"
#include "tradewindow/pages/work_page.h"
#include "ui/dialogs/msg_box_ex.h"

namespace vexa {

inline constexpr char kCopper[] = "cu2604";
inline constexpr char kRebar[] = "rb2605";

struct NoViews : TradeViews {
  STKPTR ActiveInstrument() const override { return {}; }
  void ShowInstrument(STKPTR, OptionBoard) override {}
};

// Both contracts are held, and the panel is at copper.
class EntryDesk : public ListRig {
 public:
  EntryDesk() {
    VXMsgBoxEx_Initialize();
    SetFrameHandle(mailbox_.handle());
    manager_.emplace(session(), views_, &frame_);
    area_ = new OrderEntryArea(window(), window().lists(), *manager_);
    window().work_page().SetEntry(*area_);
    PresetTradeSetting("Script", "SimpleUI", "1");
    PresetTradeSetting("Config", "ExpressOrder", "1");
    broker().Hold(kTraderAccount, {.code = kRebar, .volume = 5, .open_price = 3150});
    broker().Hold(kTraderAccount, {.code = kCopper, .volume = 1, .open_price = 70'000});
    EXPECT_TRUE(LogIn());
    window().resize(1200, 500);
    Trade(kRebar, 3200);
    Trade(kCopper, 70'000);
    DrainEvents();
    Look(kCopper);
  }
  ~EntryDesk() {
    session().Close();
    delete area_;
    manager_.reset();
    SetFrameHandle(Handle::kNone);
  }

  TOrderPanel& panel() { return *manager_->GetActivePanel(); }
  OrderEntryArea& area() { return *area_; }
  void ShowPanel(PanelKind kind) {
    const auto panels = manager_->panels();
    area_->ShowPanelTab(**std::ranges::find(panels, kind, &TOrderPanel::GetKind));
  }
  // The desktop brings the window up first.
  void ClickInFront(QWidget& control, QPoint spot) {
    ShowAndActivate(*control.window());
    Click(control, spot);
  }
  TOrderPanel& OpenLadder(const char* code) {
    TOrderPanel& ladder = *manager_->CreateFloatingPanel(PanelKind::kMouse, Gbk(code));
    ShowActive(ladder);
    return ladder;
  }
  void Pin() { Find<QAbstractButton>(panel(), "XPButtonLock").click(); }
  void PopOut() { Find<QAbstractButton>(window(), "XPButtonCallPanel").click(); }
  void Set(TradeSettingField field, int value) {
    EXPECT_TRUE(account().ChangeSetting(field, value));
    DrainEvents();
  }
  // As a click in the quote table does.
  void Look(const Gbk& code) {
    clock().Advance(std::chrono::seconds(2));
    Q_EMIT views_.InstrumentChosen(code.empty() ? STKPTR() : StockOf(code));
    Settle();
    DrainEvents();
  }
  int RowOf(const char* code) { return ListedRows(positions(), {"合约"}).indexOf(code); }
  void ClickRow(const char* code) { ClickCell(positions(), RowOf(code)); }
  void Buy(const Gbk& code) { Order(code, TradeDirection::kBuy, OffsetFlag::kOpen, 1); }
  QString PressQuickClose() { return PressQuickly("XPButton22"); }
  QString PressQuickly(const char* button) {
    Settle();
    DrainEvents();
    PressKey(Qt::Key_Shift);
    clock().Advance(std::chrono::seconds(2));
    broker().requests().clear();
    QTest::lastMouseTimestamp += 5000;
    Click(Find<QWidget>(window(), button));
    Settle();
    QStringList ordered;
    for (const OrderRequest& order : Inserts()) ordered += order.instrument_id.ToQString();
    return ordered.join(", ");
  }

 private:
  ScriptedPrompts prompts_;
  Mailbox mailbox_;
  NoViews views_;
  QWidget frame_;
  std::optional<OrderPanelMgr> manager_;
  OrderEntryArea* area_ = nullptr;
};

}  // namespace vexa
