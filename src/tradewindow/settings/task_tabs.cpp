#include "tradewindow/settings/task_tabs.h"

namespace vexa {
namespace {

constexpr int TradeSettings::* kStopPriceFields[] = {&TradeSettings::stop_l_price,
                                                     &TradeSettings::stop_p_price};

}  // namespace

QuickActionTab::QuickActionTab(const AccountDialog& dialog, const SettingControls& controls)
    : TradeSettingsTab(dialog, "Panel1") {
  using T = TradeSettings;
  SetLines({Group(u"委托价格", controls.Sentence(&T::price_offset, u"个价位发出委托。")),
            Group(u"未成交时", controls.TimeOutLines(&T::time_out, &T::re_input_order))},
           u"※ 以下设置只对快捷平仓、快捷反手、快捷锁仓有效");
}

StopRulesTab::StopRulesTab(const AccountDialog& dialog, const SettingControls& controls)
    : TradeSettingsTab(dialog, "Panel2"), controls_(controls) {
  using T = TradeSettings;
  const char16_t* adjusted = u"个价位发出委托。(仅对手价、挂单价时有效)";
  adjustments_ = Panel(Column({controls.Sentence(&T::price_offset_s, adjusted),
                               controls.Sentence(&T::price_offset_s_sell, adjusted)}));
  const auto trigger = [&controls](int T::* count, int T::* price, const char16_t* ending) {
    return Row({u"连续", controls.Spin(count), u"笔", controls.Choice(price), ending});
  };
  SetLines({Group(u"触发条件", Column({trigger(&T::stop_trigger_l, &T::stop_trigger_method_l,
                                               u"达到或超过指定价位时，触发止损。"),
                                       trigger(&T::stop_trigger_p, &T::stop_trigger_method_p,
                                               u"达到或超过指定价位时，触发止盈。")})),
            Group(u"委托价格", Column({Row({u"止损时按照", controls.Choice(&T::stop_l_price),
                                            u"发出委托。", Gap(kWindowMargin), u"止盈时按照",
                                            controls.Choice(&T::stop_p_price), u"发出委托。"}),
                                       adjustments_})),
            Group(u"未成交时", controls.TimeOutLines(&T::time_out_s, &T::re_input_order_s)),
            Row({u"止损止盈单默认有效期:", controls.Choice(&T::stop_expired_default)})},
           u"※ 以下设置只对止损止盈有效");
  for (const auto field : kStopPriceFields) {
    connect(controls.Choice(field), &TXPComboBox::OnChange, this, &StopRulesTab::OfferAdjustments);
  }
}

void StopRulesTab::OfferAdjustments() {
  const bool adjustable = std::ranges::any_of(kStopPriceFields, [this](auto field) {
    const int price = controls_.Choice(field)->currentIndex();
    return price == TradeSettings::kStopAtOpposite || price == TradeSettings::kStopAtQueue;
  });
  adjustments_->setEnabled(adjustable);
  if (adjustable) return;
  for (TXPCheckBox* box : adjustments_->findChildren<TXPCheckBox*>()) box->setChecked(false);
}

}  // namespace vexa
