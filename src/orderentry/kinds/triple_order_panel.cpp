#include "orderentry/kinds/triple_order_panel.h"

#include <ranges>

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
      session(), [this] { return SidesToClose(); },
      [this](const LotCounts& met) { OnClosePressed(met); });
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
  PlaceOnPress(*button, kTripleWording, [this, direction] {
    return ButtonOrder(direction, Locks(direction) ? PressKind::kLock : PressKind::kOpen);
  });
  connect(label, &VolumeLabel::OnDblClick, this,
          [this, direction] { FillWithAll(OffsetFlag::kOpen, direction); });
}

std::optional<TradeDirection> TTripleOrderPanel::CloseDirection() const {
  if (prepared()) return ClosingDirection(prepared()->direction);
  if (held_ == Held::kLong) return TradeDirection::kSell;
  if (held_ == Held::kShort) return TradeDirection::kBuy;
  return std::nullopt;
}

// Qt would pass its focus on, where the next Enter could press something else, or the next digit
// would be a price.
void TTripleOrderPanel::Offer(PriceButton& button, bool is_offered) {
  if (!is_offered && window()->focusWidget() == &button) setFocus();
  button.setEnabled(is_offered);
}

// With lots on its own side, it adds to those.
bool TTripleOrderPanel::Locks(TradeDirection direction) const {
  const PositionKey own = PositionClosedBy(ClosingDirection(SideOpenedBy(direction)));
  return manager().lots().Of(own).held == 0;
}

LotCounts TTripleOrderPanel::SidesHeld() const {
  LotCounts sides;
  for (const TradeDirection direction : {TradeDirection::kBuy, TradeDirection::kSell}) {
    const PositionKey side = PositionClosedBy(direction);
    const int held = manager().lots().Of(side).held;
    if (held > 0) sides[side] = held;
  }
  return sides;
}

// Lots that have only just come or gone are not meant, unless there were none before.
LotCounts TTripleOrderPanel::SidesToClose() const {
  if (prepared()) return {{*prepared(), 0}};
  return sides_changed_.IsRunning() && !sides_before_.empty() ? sides_before_ : SidesHeld();
}

void TTripleOrderPanel::FollowSides() {
  const LotCounts before = std::exchange(sides_, SidesHeld());
  if (std::ranges::equal(before | std::views::keys, sides_ | std::views::keys)) return;
  if (!sides_changed_.IsRunning()) sides_before_ = before;
  sides_changed_.Begin();
  // Whichever leg was chosen while it was the only one.
  const bool had_one = before.size() == 1 && sides_.contains(before.begin()->first);
  if (had_one && sides_.size() == 2) aim().EndFill();
}

void TTripleOrderPanel::OnClosePressed(const LotCounts& met) {
  if (HasJustChanged(*close_)) return;
  if (met.empty()) return TellOfNothingToClose(*close_, {});
  const std::optional<PositionKey> last = aim().StillCloses(*close_);
  const bool goes_on = last && met.contains(*last);
  if (met.size() > 1 && !goes_on) {
    return ShowInformation("该合约锁仓中，需双击选择一条持仓记录");
  }
  const PositionKey side = goes_on ? *last : met.begin()->first;
  PlaceOrder(ButtonOrder(ClosingDirection(side.direction), PressKind::kClose), kTripleWording,
             *close_);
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

void TTripleOrderPanel::FillOwnInputs(const OrderFill& fill) {
  PriceKindPanel::FillOwnInputs(fill);
  offers_all_ = !fill.offset || !IsClosing(*fill.offset);
}

void TTripleOrderPanel::OfferAllButtons() {
  offers_all_ = true;
  UpdateLabels();
}

void TTripleOrderPanel::UpdateLabels() {
  FollowSides();
  const bool longs = sides_.contains(PositionClosedBy(TradeDirection::kSell));
  const bool shorts = sides_.contains(PositionClosedBy(TradeDirection::kBuy));
  held_ = longs ? (shorts ? Held::kBoth : Held::kLong) : (shorts ? Held::kShort : Held::kNothing);

  const auto [buy_caption, sell_caption] = kOpeningCaptions[CodeOf(held_)];
  buy_->setText(buy_caption);
  sell_->setText(sell_caption);
  const bool opens = !prepared() || offers_all_;
  Offer(*buy_, opens);
  Offer(*sell_, opens);
  Offer(*close_, held_ != Held::kNothing || prepared());

  const std::optional<TradeDirection> closing = CloseDirection();
  buy_label_->ShowLots("可开<=%d", GetMaxOpenVolume(TradeDirection::kBuy));
  sell_label_->ShowLots("可开<=%d", GetMaxOpenVolume(TradeDirection::kSell));
  close_label_->ShowLots("可平 %d", closing ? GetClosableVolume(*closing) : std::nullopt);
  UpdateButtonPrices();
}

}  // namespace vexa
