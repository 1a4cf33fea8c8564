#include "orderentry/kinds/triple_order_panel.h"

#include <QBoxLayout>

#include "orderentry/inputs/price_button.h"
#include "orderentry/inputs/volume_label.h"
#include "orderentry/order_panel_mgr.h"
#include "orderentry/panel_look.h"
#include "ui/layout/make.h"
#include "ui/window/press_note.h"

namespace vexa {
namespace {

constexpr ConfirmWording kTripleWording{"飒翼下单确认"};

// Of the buy and the sell button, by what is held.
constexpr std::pair<const char*, const char*> kOpeningCaptions[] = {
    {"买入", "卖出"}, {"加多", "锁仓"}, {"锁仓", "加空"}, {"买入", "卖出"}};

}  // namespace

TTripleOrderPanel::TTripleOrderPanel(OrderPanelMgr& manager, QWidget* owner, PanelHostMode mode)
    : PriceKindPanel(manager, PanelKind::kTriple, owner, mode),
      buy_(new PriceButton("XPButtonBuy", "买入", kBuyCaption)),
      sell_(new PriceButton("XPButtonSell", "卖出", kSellCaption)),
      close_(new PriceButton("XPButtonClose", "平仓", Color::kBlack)),
      buy_label_(new VolumeLabel("LabelBuyOpen", Qt::AlignHCenter)),
      sell_label_(new VolumeLabel("LabelSellOpen", Qt::AlignHCenter)),
      close_label_(new VolumeLabel("LabelClose", Qt::AlignHCenter)) {
  ConnectSide(buy_, buy_label_, TradeDirection::kBuy);
  ConnectSide(sell_, sell_label_, TradeDirection::kSell);
  close_->OnPress(
      session(), [this] { return MeaningOfClose(); },
      [this](const PressTerms& terms) { return OnClosePressed(terms); });
  connect(close_label_, &VolumeLabel::OnDblClick, this, &TTripleOrderPanel::TakeClosableVolume);

  QLayout* contract = MakeContractRow("XPComboBox1", "XPComboBox2");
  SetBody(Column({
              Row({u"合约", Grow(contract), hedge_box()}),
              MakeVolumeAndPriceRow(),
              Stretch(),
              Row({Grow(buy_), Grow(sell_), Grow(close_)}),
              Row({Grow(buy_label_), Grow(sell_label_), Grow(close_label_)}),
              Stretch(),
              MakeCommandRow(u"条件", [this] { OpenCondition(); }),
          }),
          kOrderPanelSize, kPanelMargin);
}

void TTripleOrderPanel::ConnectSide(PriceButton* button, VolumeLabel* label,
                                    TradeDirection direction) {
  // 锁仓 is aimed at lots of the other side, as a close is.
  PlaceOnPress(*button, kTripleWording, [this, direction] {
    PanelOrder order = ButtonOrder(direction, OffsetFlag::kOpen, Shortage::kOpenRest);
    // What is typed there are the position's lots.
    const CContractInfo* contract = fixed_close_ ? GetContract() : nullptr;
    int& lots = order.ticket.volume;
    if (contract) lots = std::min(lots, contract->default_open_volume);
    return order;
  });
  connect(label, &VolumeLabel::OnDblClick, this,
          [this, direction] { FillWithAll(OffsetFlag::kOpen, direction); });
}

std::optional<TradeDirection> TTripleOrderPanel::CloseDirection() const {
  if (fixed_close_) return fixed_close_;
  if (held_ == Held::kLong) return TradeDirection::kSell;
  if (held_ == Held::kShort) return TradeDirection::kBuy;
  return std::nullopt;
}

void TTripleOrderPanel::SetCloseLock(std::optional<TradeDirection> direction) {
  // The volume was the position's, and must not become that of an open.
  if (fixed_close_ && !direction) {
    FillDefaultVolume(OffsetFlag::kOpen);
    freed_.Begin();
  }
  if (direction) last_fixed_ = PositionClosedBy(*direction);
  fixed_close_ = direction;
}

// Qt would pass its focus on, where the next Enter could press something else, or the next digit
// would be a price.
void TTripleOrderPanel::Offer(PriceButton& button, bool is_offered) {
  if (!is_offered && window()->focusWidget() == &button) setFocus();
  button.setEnabled(is_offered);
}

PanelOrder TTripleOrderPanel::ClosingOrder(TradeDirection direction) const {
  return ButtonOrder(direction, OffsetFlag::kClose, Shortage::kOpenRest);
}

// With lots on its own side, an opening button locks none of the others, which may go.
PressMeaning TTripleOrderPanel::MeaningOf(const PanelOrder& order) const {
  PressMeaning meaning = TOrderPanel::MeaningOf(order);
  const OrderTicket& ticket = order.ticket;
  const PositionKey own = PositionClosedBy(ClosingDirection(SideOpenedBy(ticket.direction)));
  const bool adds = !IsClosing(ticket.offset) && manager().seen_lots().Least(own).closable > 0;
  for (auto& [position, opening] : meaning) {
    if (adds) opening.shown = ticket.volume;
  }
  return meaning;
}

PressMeaning TTripleOrderPanel::MeaningOfClose() const {
  if (fixed_close_) return MeaningOf(ClosingOrder(*fixed_close_));
  PressMeaning seen;
  PressMeaning just_come;
  for (const TradeDirection direction : {TradeDirection::kBuy, TradeDirection::kSell}) {
    const bool has_seen = manager().seen_lots().Before(PositionClosedBy(direction)).closable > 0;
    if (!has_seen && GetClosableVolume(direction).value_or(0) == 0) continue;
    (has_seen ? seen : just_come).merge(MeaningOf(ClosingOrder(direction)));
  }
  // Until now the button was grey, and showed no lots as opened.
  for (auto& [position, opening] : just_come) opening.shown = 0;
  PressMeaning& meant = seen.empty() ? just_come : seen;
  if (meant.size() == 1) return meant;
  // It only asks which.
  for (auto& [position, opening] : meant) opening.lots = opening.shown = 0;
  return meant;
}

std::optional<QuickSeries::Order> TTripleOrderPanel::OnClosePressed(const PressTerms& terms) {
  if (HasJustChanged(*close_)) return std::nullopt;
  const OpeningLimits& limits = terms.limits;
  // Until now the button may have been for another position.
  const bool is_free = !fixed_close_ && freed_.IsRunning();
  const auto is_left = [&](const auto& limit) {
    return (!is_free || limit.first == last_fixed_) &&
           GetClosableVolume(ClosingDirection(limit.first.direction)).value_or(0) > 0;
  };
  if (!AwaitsClose() && std::ranges::none_of(limits, is_left)) {
    TellHeldBack(*close_, "持仓已变，操作未执行");
    return std::nullopt;
  }
  if (limits.size() > 1) {
    ShowInformation("该合约锁仓中，需双击选择一条持仓记录");
    return std::nullopt;
  }
  const PositionKey& position = limits.begin()->first;
  return PlaceOrder(ClosingOrder(ClosingDirection(position.direction)), kTripleWording, terms);
}

void TTripleOrderPanel::TakeClosableVolume() {
  const std::optional<TradeDirection> direction = CloseDirection();
  if (direction && held_ != Held::kBoth) FillWithAll(OffsetFlag::kClose, *direction);
}

void TTripleOrderPanel::OpenCondition() {
  OpenConditionOrder({.direction = TradeDirection::kBuy,
                      .offset = OffsetFlag::kOpen,
                      .price_text = price()->edit().text()},
                     GetOrderPrice(TradeDirection::kBuy).value);
}

void TTripleOrderPanel::UpdateButtonPrices() {
  buy_->SetBand(ButtonPriceText(TradeDirection::kBuy));
  sell_->SetBand(ButtonPriceText(TradeDirection::kSell));
  const std::optional<TradeDirection> direction = CloseDirection();
  if (held_ == Held::kNothing) {
    close_->SetBand("无持仓");
  } else {
    close_->SetBand(direction ? ButtonPriceText(*direction) : "锁仓中");
  }
}

void TTripleOrderPanel::ResetOwnInputs(bool after_order) {
  SetCloseLock(std::nullopt);
  PriceKindPanel::ResetOwnInputs(after_order);
}

void TTripleOrderPanel::FillOwnInputs(const OrderFill& fill) {
  PriceKindPanel::FillOwnInputs(fill);
  if (fill.offset && IsClosing(*fill.offset)) SetCloseLock(fill.direction);
}

void TTripleOrderPanel::UpdateLabels() {
  const bool longs = GetClosableVolume(TradeDirection::kSell) > 0;
  const bool shorts = GetClosableVolume(TradeDirection::kBuy) > 0;
  held_ = longs ? (shorts ? Held::kBoth : Held::kLong) : (shorts ? Held::kShort : Held::kNothing);

  const auto [buy_caption, sell_caption] = kOpeningCaptions[CodeOf(held_)];
  buy_->setText(buy_caption);
  sell_->setText(sell_caption);
  const bool opens = !fixed_close_ || IsResetDue() || HasLostClose();
  Offer(*buy_, opens);
  Offer(*sell_, opens);
  Offer(*close_, held_ != Held::kNothing || AwaitsClose());

  const std::optional<TradeDirection> closing = CloseDirection();
  buy_label_->ShowLots("可开<=%d", GetMaxOpenVolume(TradeDirection::kBuy));
  sell_label_->ShowLots("可开<=%d", GetMaxOpenVolume(TradeDirection::kSell));
  close_label_->ShowLots("可平 %d", closing ? GetClosableVolume(*closing) : std::nullopt);
  UpdateButtonPrices();
}

}  // namespace vexa
