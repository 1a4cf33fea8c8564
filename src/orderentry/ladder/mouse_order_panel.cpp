/*
 * Joins the ladder grid to a side column of inputs, labels and buttons, and turns what the user
 * does on the grid into orders. The grid reports a gesture as a LadderWish, and Grant either
 * passes it to the order service or has a ticket made for PlaceOrder. Data goes the other way:
 * OnQuote and UpdateLabels hand the quote and the trade book to the grid, and the labels then read
 * profits and pending lots back from its model. So the grid must be fed before those labels are
 * filled.
 */
#include "orderentry/ladder/mouse_order_panel.h"

#include <QBoxLayout>

#include "orderentry/inputs/uncovered_press.h"
#include "orderentry/inputs/volume_input.h"
#include "orderentry/inputs/volume_label.h"
#include "orderentry/ladder/ladder_grid.h"
#include "orderentry/order_panel_mgr.h"
#include "orderentry/panel_look.h"
#include "platform/os/format.h"
#include "ui/layout/make.h"
#include "ui/window/press_note.h"

namespace vexa {
namespace {

constexpr ConfirmWording kLadderWording{.box_key = "快鼠点价下单确认", .hedge_in_question = true};

constexpr QSize kLadderPanelSize(736, 500);
// The columns with their lines, and the scroll bar.
constexpr int kLadderGridWidth = 530;
constexpr int kCancelAllHeight = 32;
// Below half a fen a profit reads as none.
constexpr double kLeastProfit = 0.005;

void ShowProfit(QLabel& label, std::optional<double> profit) {
  // A missing profit counts as even, which gives it the neutral colour, and its text stays empty.
  // Without the limit, -0.004 would be printed as -0.00.
  const bool even = std::abs(profit.value_or(0)) < kLeastProfit;
  label.setText(!profit ? QString() : even ? "0.00" : Format("%+.2f", *profit));
  SetTextColor(label, even ? Color::kWindowText : profit > 0 ? kPanelRise : kPanelFall);
}

}  // namespace

// The handler of the cancel button reads cancel_all_ only when it is pressed, so it may name that
// member while it is still being set. The labels are made here and placed later by MakeOpenRow and
// MakePositionRow.
TMouseOrderPanel::TMouseOrderPanel(OrderPanelMgr& manager, QWidget* frame)
    : TOrderPanel(manager, PanelKind::kMouse, frame, PanelHostMode::kFloating),
      grid_(new LadderGrid),
      buy_labels_{TradeDirection::kBuy, new VolumeLabel("LabelBuyOpen"),
                  new VolumeLabel("LabelLongClose"),
                  new VolumeLabel("LabelLongFPL", Qt::AlignRight)},
      sell_labels_{TradeDirection::kSell, new VolumeLabel("LabelSellOpen"),
                   new VolumeLabel("LabelShortClose"),
                   new VolumeLabel("LabelShortFPL", Qt::AlignRight)},
      cancel_all_(MakeButton("XPButtonAllCancel", {}, this, [this] { CancelAll(*cancel_all_); })) {
  setWindowTitle("快鼠点价下单板");
  HoldBackUncovered(*cancel_all_);
  connect(grid_, &LadderGrid::Wished, this, &TMouseOrderPanel::Grant);
  grid_->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);

  QLayout* side = MakeSideColumn();
  side->setContentsMargins(kPanelMargin, kPanelMargin, kPanelMargin, kPanelMargin);
  QLayout* both = Row({Sized(grid_, kLadderGridWidth), Grow(side)});
  both->setSpacing(0);
  SetBody(both, kLadderPanelSize, 0, true);
}

QLayout* TMouseOrderPanel::MakeSideColumn() {
  TXPCheckBox* automatic = MakeCheckBox("XPCheckBoxAuto", u"自动", true);
  // Cannot be switched, as PlaceOrderAt sends each order as kCloseAndOpen.
  automatic->setEnabled(false);
  TXPCheckBox* centre = MakeCheckBox("XPCheckBoxCenter", u"最新价居中", true);
  // Connected after the box is checked, so the grid hears of later changes only, and its own
  // starting state has to match the box.
  connect(centre, &TXPCheckBox::toggled, grid_, &LadderGrid::SetFollowsLastPrice);
  cancel_all_->setFixedHeight(kCancelAllHeight);

  QLayout* contract = MakeContractRow("XPComboBoxContract", "XPComboBoxHedge");
  return Column({
      Form({{u"合约:", contract},
            {u"数量:", volume()},
            {{}, Row({hedge_box(), Gap(4), automatic})}}),
      Separator(),
      MakeOpenRow(u"买:", buy_labels_, "LabelBuyClose"),
      MakeOpenRow(u"卖:", sell_labels_, "LabelSellClose"),
      Separator(),
      MakePositionRow(u"多:", buy_labels_),
      MakePositionRow(u"空:", sell_labels_),
      Separator(),
      centre,
      Gap(4),
      MakeCommandRow(u"条件", [this] { OpenCondition(); }),
      Row({Grow(cancel_all_)}),
      Stretch(),
  });
}

// The spare label shows nothing, but closes what orders of that direction can close.
QLayout* TMouseOrderPanel::MakeOpenRow(const char16_t* caption, const SideLabels& labels,
                                       const char* spare_name) {
  const TradeDirection direction = labels.direction;
  auto* spare = new VolumeLabel(spare_name);
  connect(spare, &VolumeLabel::OnDblClick, this, [=, this] { ClosePositionBy(direction); });
  // An unknown limit is passed on as 0 lots.
  connect(labels.max_open, &VolumeLabel::OnDblClick, this,
          [=, this] { FillVolume(OffsetFlag::kOpen, GetMaxOpenVolume(direction).value_or(0)); });
  return Row({caption, Grow(labels.max_open, 3), Grow(spare)});
}

QLayout* TMouseOrderPanel::MakePositionRow(const char16_t* caption, const SideLabels& labels) {
  // The row of the long position closes by selling, while the spare label in the row for buying
  // closes by buying. The two rows that share one set of labels so act on opposite positions.
  const TradeDirection closing = ClosingDirection(SideOpenedBy(labels.direction));
  for (const VolumeLabel* label : {labels.closable, labels.profit}) {
    connect(label, &VolumeLabel::OnDblClick, this, [=, this] { ClosePositionBy(closing); });
  }
  return Row({caption, Grow(labels.closable), Grow(labels.profit, 2)});
}

void TMouseOrderPanel::Grant(const LadderWish& wish) {
  OrderService* service = ServiceForOrders();
  if (!service || HasJustChanged(*grid_)) return;
  OrderFilter orders = OwnOrders();
  orders.direction = wish.direction;
  // A wish without a price leaves the filter open to orders of that direction at any price.
  orders.price = wish.price;
  switch (wish.kind) {
    case LadderWish::Kind::kPlaceOrder:
      return PlaceOrderAt(wish.direction, wish.price.value_or(0));
    case LadderWish::Kind::kClosePosition:
      return ClosePositionBy(wish.direction);
    case LadderWish::Kind::kCancelOrders:
      service->CancelOrders(orders);
      return;
    case LadderWish::Kind::kMoveOrders:
      service->MoveOrders(orders, wish.new_price);
      return;
  }
}

void TMouseOrderPanel::PlaceOrderAt(TradeDirection direction, double price) {
  const OrderTicket ticket{
      .direction = direction, .price = OrderPrice::Limit(price), .volume = volume()->Volume()};
  PlaceOrder({.ticket = ticket, .press = PressKind::kCloseAndOpen}, kLadderWording, *grid_);
}

void TMouseOrderPanel::ClosePositionBy(TradeDirection direction) {
  const LotsHeld lots = manager().lots().Of(PositionClosedBy(direction));
  // Tests the closable lots, not the held ones, so a position whose lots cannot be closed now also
  // ends here.
  if (lots.closable == 0) return TellOfNothingToClose(*grid_, lots);
  // Takes all closable lots at the opposite price, whatever the volume input says.
  const OrderTicket ticket{
      .direction = direction, .price = GetOrderPrice(direction), .volume = lots.closable};
  PlaceOrder({.ticket = ticket,
              .price_kind = PriceKind::kOpposite,
              .press = PressKind::kClose,
              .closes_all = true},
             kLadderWording, *grid_);
}

OrderService* TMouseOrderPanel::ServiceForOrders() const {
  TradeAccount* account = session().AccountForOrders();
  return account && HasTradableContract() ? &account->orders() : nullptr;
}

OrderFilter TMouseOrderPanel::OwnOrders() const {
  // Dereferences the contract unchecked, so there must be one. Grant makes sure of it by asking
  // ServiceForOrders first.
  return {.instrument_id = GetContract()->instrument_id, .hedge = GetHedge()};
}

void TMouseOrderPanel::OpenCondition() {
  const LadderModel& model = grid_->model();
  // The text carries the current price of the model, while the price passed beside it is the
  // opposite one for buying.
  OpenConditionOrder({.direction = TradeDirection::kBuy,
                      .offset = OffsetFlag::kOpen,
                      .price_text = FormatOrderPrice(model.current_price(), model.decimals())},
                     GetOrderPrice(TradeDirection::kBuy).value);
}

OrderPrice TMouseOrderPanel::GetOrderPrice(TradeDirection direction) const {
  const CContractInfo* contract = GetContract();
  // Without a contract the price is 0. OnQuote tests this price for buying to decide whether the
  // base class gets the quote.
  return OrderPrice::Limit(contract ? PriceOfKind(PriceKind::kOpposite, direction, *contract) : 0);
}

void TMouseOrderPanel::Refresh() {
  TOrderPanel::Refresh();
  grid_->Refresh();
}

// When the panel turns by itself, the rows stay, as the next double click may be aimed at one.
void TMouseOrderPanel::ResetOwnInputs(Typed typed) {
  // Runs whatever typed says, and first, so that the grid has the current book before it
  // refreshes.
  UpdateLabels();
  if (typed == Typed::kGoes) grid_->Refresh();
}

void TMouseOrderPanel::FillOwnInputs(const OrderFill& fill) {
  grid_->ScrollToPrice(fill.position_price);
  grid_->ScrollToPrice(fill.price);
}

void TMouseOrderPanel::UpdateLabels() {
  const TradeAccount* account = session().account();
  // Comes first, as the pending lots and the profits below are read from the grid's model.
  grid_->ShowBook(GetContract(), account ? &account->book() : nullptr, GetHedge());
  int pending = 0;
  for (const SideLabels& labels : {buy_labels_, sell_labels_}) {
    labels.max_open->ShowLots("可开 <=%d", GetMaxOpenVolume(labels.direction));
    labels.closable->ShowLots("%d",
                              GetClosableVolume(ClosingDirection(SideOpenedBy(labels.direction))));
    pending = AddLots(pending, grid_->model().side(labels.direction).pending_volume);
  }
  cancel_all_->setText(CaptionWithLots("全撤", pending));
  UpdateProfitLoss();
}

void TMouseOrderPanel::UpdateProfitLoss() {
  for (const SideLabels& labels : {buy_labels_, sell_labels_}) {
    ShowProfit(*labels.profit, grid_->model().FloatingProfit(labels.direction));
  }
}

void TMouseOrderPanel::OnQuote() {
  // Grid and profits take each quote, even one that the base class does not get.
  grid_->ShowQuote(GetContract());
  UpdateProfitLoss();
  // At the upper limit a refresh would stay due, and centre the ladder at every quote.
  if (GetOrderPrice(TradeDirection::kBuy).IsValid()) TOrderPanel::OnQuote();
}

}  // namespace vexa
