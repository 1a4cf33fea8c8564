#include "orderentry/kinds/embedded_order_panel.h"

#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>

#include "core/settings/theme.h"
#include "orderentry/inputs/input_watch.h"
#include "orderentry/inputs/price_button.h"
#include "orderentry/inputs/uncovered_press.h"
#include "orderentry/inputs/volume_input.h"
#include "orderentry/inputs/volume_label.h"
#include "orderentry/order_panel_mgr.h"
#include "orderentry/panel_look.h"
#include "orderentry/rules/press_texts.h"
#include "platform/gui/keys.h"
#include "tradesession/context/trade_numbers.h"
#include "ui/controls/edits/field_keyboard.h"
#include "ui/layout/make.h"
#include "ui/window/keyboard.h"
#include "ui/window/press_note.h"

namespace vexa {
namespace {

constexpr ConfirmWording kEmbeddedWording{.box_key = "嵌入式下单确认", .hedge_in_question = true};

constexpr QSize kEmbeddedPanelSize(241, 133);
constexpr int kEmbeddedSpacing = 4;
constexpr int kEmbeddedVolumeWidth = 58;
constexpr QSize kEmbeddedButtonSize(64, 47);
constexpr int kEmbeddedCaptionHeight = 30;
constexpr int kEmbeddedTextHeight = 12;
constexpr int kEmbeddedToolSize = 20;

constexpr Color kEmbeddedBuyFace = ToColor(0x0A0CDC);
constexpr Color kEmbeddedSellFace = ToColor(0x2BAC31);
constexpr Color kEmbeddedCaptionInk = ToColor(0xE5E5E5);

QBoxLayout* Spaced(int spacing, QBoxLayout* layout) {
  layout->setSpacing(spacing);
  return layout;
}

// A click leaves the keyboard with the chart, whose keys go on working.
OrderButton* MakeEmbeddedButton(const char* name, const QString& caption, int caption_height) {
  auto* button = new OrderButton(name, caption, caption_height);
  button->setFocusPolicy(Qt::TabFocus);
  return button;
}

OrderButton* MakeSweepButton(const char* name) {
  OrderButton* button = MakeEmbeddedButton(name, {}, kEmbeddedTextHeight);
  button->setFont(Font().ToQFont());
  button->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
  return button;
}

bool IsEnter(const QInputEvent& input) {
  return input.type() == QEvent::KeyPress &&
         ToVirtualKey(static_cast<const QKeyEvent&>(input)) == VirtualKey::kReturn;
}

bool LiesIn(const QWidget& panel, const QMouseEvent& press) {
  const QPointF place = panel.mapFromGlobal(press.globalPosition());
  return panel.isVisible() && panel.rect().contains(place.toPoint());
}

}  // namespace

TEmbeddedOrderPanel::TEmbeddedOrderPanel(OrderPanelMgr& manager, QWidget& box, Handle view)
    : PriceKindPanel(manager, PanelKind::kEmbedded, &box, PanelHostMode::kEmbedded),
      view_(view),
      buy_{TradeDirection::kBuy, Named("Label3", MakeLabel(u"买:")),
           new VolumeLabel("LabelBuyOpen"), new VolumeLabel("LabelBuyClose")},
      sell_{TradeDirection::kSell, Named("Label4", MakeLabel(u"卖:")),
            new VolumeLabel("LabelSellOpen"), new VolumeLabel("LabelSellClose")},
      close_all_(MakeSweepButton("XPButtonAllClose")),
      cancel_all_(MakeSweepButton("XPButtonAllCancel")) {
  HoldBackUncovered(*cancel_all_);
  const auto target = [this] { return PressTarget(); };
  close_all_->OnPress(session(), target, [this](const LotCounts&) { CloseAll(); });
  cancel_all_->OnPress(session(), target, [this](const LotCounts&) {
    if (!HasJustChanged(*cancel_all_)) CancelAll(*cancel_all_);
  });
  connect(&InputWatch::Get(), &InputWatch::InputComes, this, &TEmbeddedOrderPanel::OnInputComes);
  volume()->SetPickerAlignment(Qt::AlignRight);

  QLayout* inputs = Spaced(
      kEmbeddedSpacing, Row({Sized(volume(), kEmbeddedVolumeWidth), Grow(price()), MakeTools()}));
  QLayout* buttons =
      Spaced(kEmbeddedSpacing,
             Row({MakeSideButton(TradeDirection::kBuy), MakeSideButton(TradeDirection::kSell),
                  Grow(Spaced(1, Column({Grow(close_all_), Grow(cancel_all_)})))}));
  TXPCheckBox* automatic = MakeCheckBox("XPCheckBox1", u"自动", true);
  automatic->setEnabled(false);
  QLayout* volumes = Row(
      {Grow(Spaced(kEmbeddedSpacing, Column({MakeSideRow(buy_), MakeSideRow(sell_)}))), automatic});
  SetBody(Column({inputs, buttons, volumes}), kEmbeddedPanelSize, kTightPanelSpacing);

  // It is as wide as the chart's information panel.
  setMinimumWidth(0);
  setMaximumWidth(QWIDGETSIZE_MAX);
  TEmbeddedOrderPanel::ApplyColourScheme();
}

OrderButton* TEmbeddedOrderPanel::MakeSideButton(TradeDirection direction) {
  const bool buys = direction == TradeDirection::kBuy;
  OrderButton* button = MakeEmbeddedButton(buys ? "XPButtonBuy" : "XPButtonSell",
                                           buys ? "买" : "卖", kEmbeddedCaptionHeight);
  button->setFixedSize(kEmbeddedButtonSize);
  button->SetFaceColor(buys ? kEmbeddedBuyFace : kEmbeddedSellFace);
  SetTextColor(*button, kEmbeddedCaptionInk);
  PlaceOnPress(*button, kEmbeddedWording,
               [this, direction] { return ButtonOrder(direction, PressKind::kAuto); });
  return button;
}

QLayout* TEmbeddedOrderPanel::MakeSideRow(const Side& side) {
  connect(side.open, &VolumeLabel::OnDblClick, this, [this, &side] {
    TakeOffset(OffsetFlag::kOpen);
    FillVolume(OffsetFlag::kOpen, GetMaxOpenVolume(side.direction).value_or(0));
  });
  connect(side.close, &VolumeLabel::OnDblClick, this, [this, &side] {
    FillVolume(OffsetFlag::kClose, GetClosableVolume(side.direction).value_or(0));
    PrepareClose(PositionClosedBy(side.direction));
  });
  return Spaced(kLabelSpacing, Row({side.caption, Grow(side.open, 4), Grow(side.close, 3)}));
}

QLayout* TEmbeddedOrderPanel::MakeTools() {
  const auto tool = [this](const char* name, QStringView caption, void (TOrderPanel::*action)()) {
    return Sized(MakeButton(name, caption, this, action), kEmbeddedToolSize, kEmbeddedToolSize);
  };
  return Spaced(kLabelSpacing, Row({tool("XPButtonRefresh", u"查", &TOrderPanel::Refresh),
                                    tool("XPButtonReInit", u"复", &TOrderPanel::ResetToDefaults)}));
}

bool TEmbeddedOrderPanel::IsWanted() const {
  return session().IsTradeLoggedIn() && HasTradableContract() && !manager().trade_window_shown() &&
         session().settings().show_embedded_order_panel;
}

void TEmbeddedOrderPanel::FollowChart(STKPTR stock) {
  if (manager().FindContractInfo(stock) != GetContract()) {
    QuickFill({manager().FindContractCode(stock)});
  }
  ReportWanted();
}

void TEmbeddedOrderPanel::TakeInputsOf(const TEmbeddedOrderPanel& other) {
  if (!other.HasTradableContract()) return;
  QuickFill({other.GetContract()->instrument_id});
  if (other.volume()->IsUsers()) volume()->TakeVolume(other.volume()->Volume());
  WriteInField(price()->edit(), other.price()->edit().text());
}

bool TEmbeddedOrderPanel::TakesEnter() {
  if (in_hand_) TellHeldBack(*this, "按键未下单，用 Tab 键选中按钮后才可用");
  return in_hand_;
}

// The question that a press brings belongs to it, however long that is read.
void TEmbeddedOrderPanel::OnInputComes(const QInputEvent& input) {
  constexpr std::chrono::seconds kPause{1};
  const bool is_quick_enter = IsEnter(input) && last_input_.IsRunning(kPause);
  last_input_.Begin();
  if (QApplication::activeModalWidget() || is_quick_enter) return;
  const QWidget* focus = QApplication::focusWidget();
  in_hand_ = input.isPointerEvent() ? LiesIn(*this, static_cast<const QMouseEvent&>(input))
                                    : isAncestorOf(focus) && IsTextField(*focus);
}

void TEmbeddedOrderPanel::ReportWanted() {
  const bool wanted = IsWanted();
  if (std::exchange(reported_wanted_, wanted) != wanted) Post(view_, Msg::kEmbeddedPanelWanted);
}

// Its volume is settled when its turn comes.
PanelOrder TEmbeddedOrderPanel::ClosingOrder(TradeDirection direction) const {
  return {.ticket = {.instrument_id = GetContract()->instrument_id,
                     .direction = direction,
                     .hedge = GetHedge(),
                     .price = GetOrderPrice(direction)},
          .price_kind = price()->kind(),
          .press = PressKind::kClose,
          .closes_all = true};
}

void TEmbeddedOrderPanel::CloseAll() {
  if (!HasTradableContract() || HasJustChanged(*close_all_)) return;
  if (ClosableLots() == 0) {
    LotsHeld lots;
    for (const TradeDirection direction : {TradeDirection::kBuy, TradeDirection::kSell}) {
      const LotsHeld side = manager().lots().Of(PositionClosedBy(direction));
      lots.held = AddLots(lots.held, side.held);
      lots.awaits_answer |= side.awaits_answer;
    }
    return TellOfNothingToClose(*close_all_, lots);
  }
  const auto close = [this] { CloseBothSides(); };
  if (!WaitsForQuote(ClosingOrder(TradeDirection::kBuy), close)) close();
}

// Under the first side's question the chart may turn to another instrument, or close. The second
// side is then still of this contract, at the price that it had at the click.
void TEmbeddedOrderPanel::CloseBothSides() {
  TradeSession& trade = session();
  const Handle login = trade.id();
  const QPointer<TEmbeddedOrderPanel> alive(this);
  const ContractCode code = GetContract()->instrument_id;
  bool has_closed = false;
  for (PanelOrder order :
       {ClosingOrder(TradeDirection::kBuy), ClosingOrder(TradeDirection::kSell)}) {
    const TradeAccount* account = trade.Resume(login);
    if (!account) return;
    const OrderTicket ticket = order.ticket;
    const int lots = account->book().ClosableVolume(code, ticket.direction, ticket.hedge);
    if (lots < 1) continue;
    if (alive && HasTradableContract() && Holds(code)) order = ClosingOrder(ticket.direction);
    order.ticket.volume = lots;
    has_closed |= PlacePanelOrder(trade, order, {.closes = lots}, kEmbeddedWording);
  }
  const TradeAccount* account = has_closed && alive ? trade.Resume(login) : nullptr;
  if (!account) return;
  const QString note =
      MayOpenText(*account, [&code](const ContractCode& other) { return other == code; });
  if (!note.isEmpty()) TellHeldBack(*close_all_, note);
}

void TEmbeddedOrderPanel::UpdateLabels() {
  for (const Side& side : {buy_, sell_}) {
    side.open->ShowLots("可开<=%d", GetMaxOpenVolume(side.direction));
    side.close->ShowLots("可平 %d", GetClosableVolume(side.direction));
  }
  UpdateButtonCaptions();
  ReportWanted();
}

int TEmbeddedOrderPanel::ClosableLots() const {
  return AddLots(GetClosableVolume(TradeDirection::kBuy).value_or(0),
                 GetClosableVolume(TradeDirection::kSell).value_or(0));
}

void TEmbeddedOrderPanel::UpdateButtonCaptions() {
  const CContractInfo* contract = GetContract();
  const int pending =
      contract
          ? session().account()->book().PendingVolume({contract->instrument_id, {}, GetHedge()})
          : 0;
  close_all_->setText(CaptionWithLots("全平", ClosableLots()));
  cancel_all_->setText(CaptionWithLots("全撤", pending));
}

void TEmbeddedOrderPanel::ApplyColourScheme() {
  SetBackground(*this, ThemeColors[ThemeColor::kOrderPanelBackground]);
  SetTextColor(*buy_.caption, ThemeColors[ThemeColor::kOrderPanelBuy]);
  SetTextColor(*sell_.caption, ThemeColors[ThemeColor::kOrderPanelSell]);
  for (QLabel* label : {buy_.open, buy_.close, sell_.open, sell_.close}) {
    SetTextColor(*label, ThemeColors[ThemeColor::kOrderPanelVolume]);
  }
  update();
}

void TEmbeddedOrderPanel::paintEvent(QPaintEvent*) {
  Canvas(this).Line(0, height() - 1, width(), height() - 1, ThemeColors[ThemeColor::kFrame]);
}

// What is pressed in a field is not for the chart, which would turn to another instrument or give
// way to another view. Nor is any Enter.
void TEmbeddedOrderPanel::keyPressEvent(QKeyEvent* event) {
  const QWidget* typed_in = QApplication::focusWidget();
  event->setAccepted(IsEnter(*event) || (typed_in && IsTextField(*typed_in)));
}

}  // namespace vexa
