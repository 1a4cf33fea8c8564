/*
 * Lays out the switches for order entry and the trade window from controls that SettingControls
 * has already built and filled. Those boxes and sentences are only placed here, and this tab does
 * not store them; the name of the sound is handed out through DealSound. The arrangement of the
 * panes takes another path: its radio buttons and combo boxes write to the account at each
 * accepted choice through Store, which reports the outcome.
 */
#include "tradewindow/settings/interface_tab.h"

namespace vexa {
namespace {

constexpr int kSoundFieldWidth = 250;
constexpr int kSwitchSpacing = 8;

QBoxLayout* OnlyWhenFloating(TXPCheckBox* box) {
  return Row({box, MakeLabel(u"(仅在窗口浮动时有效)", Color::kGrayText)});
}

void WarnOfExpressOrders(bool checked) {
  if (!checked) return;
  ShowWarning("启用“一键下单”后，按下“买入”或“卖出”按钮时委托将直接发出，不再需要确认。  ");
}

}  // namespace

TradeInterfaceTab::TradeInterfaceTab(const AccountDialog& dialog, const SettingControls& controls)
    : TradeSettingsTab(dialog, "Panel10") {
  using T = TradeSettings;
  const auto box = [&controls](TradeSettingField field) { return controls.Box(field); };
  QGridLayout* switches = Grid({
      {box(&T::keyboard_order), box(&T::express_order)},
      {box(&T::sync_contract), OnlyWhenFloating(box(&T::float_ui_auto_hide))},
      {box(&T::direct_cancel_order), OnlyWhenFloating(box(&T::quick_deal))},
      {box(&T::click_order_to_close), box(&T::show_embedded_order_panel)},
      {box(&T::reset_ui), box(&T::auto_long_order_panel)},
      {box(&T::reset_to_open), box(&T::auto_hide_order_panel_when_call_up)},
      {box(&T::min_hide), box(&T::show_hide)},
  });
  switches->setVerticalSpacing(kSwitchSpacing);
  SetLines({switches, Separator(),
            Column({MakeSoundLine(box(&T::play_deal_sound)),
                    controls.Sentence(&T::auto_lock_system, u"分钟没有操作则自动锁定"),
                    controls.Sentence(&T::auto_adjust_price, u"价位发出委托"),
                    Row({u"默认下单价格:", controls.Choice(&T::default_price)}),
                    MakeArrangementLine()})},
           u"※ 本页设置只对下单界面有效，对快捷操作及止损止盈无效。");
  // The box got its stored state when the controls were made, so the warning comes for later
  // changes and not for opening the dialog.
  connect(box(&T::express_order), &QAbstractButton::toggled, this, WarnOfExpressOrders);
}

// Converts first and cuts then, so that kLongestDealSound limits the Gbk text and not the text of
// the field.
Gbk TradeInterfaceTab::DealSound() const {
  return Gbk(sound_->text()).view().Left(TradeSettings::kLongestDealSound);
}

QBoxLayout* TradeInterfaceTab::MakeSoundLine(TXPCheckBox* box) {
  sound_->setText(account()->settings().deal_sound.ToQString());
  return Row({box, Sized(sound_, kSoundFieldWidth), sound_->MakePlayButton("XPButton3"),
              sound_->MakeBrowseButton("XPButton4")});
}

QBoxLayout* TradeInterfaceTab::MakeArrangementLine() {
  using T = TradeSettings;
  // The flag is true for windows side by side. The two buttons start as opposites, so exactly one
  // of them is checked.
  const bool beside = account()->settings().left;
  TXPRadioButton* stacked = MakeRadioButton("XPRadioButton1", u"使用上下交易窗口", !beside);
  TXPRadioButton* side_by_side = MakeRadioButton("XPRadioButton2", u"使用左右交易窗口", beside);
  connect(stacked, &TXPRadioButton::OnClick, this, [this] { Store(&T::left, false); });
  connect(side_by_side, &TXPRadioButton::OnClick, this, [this] { Store(&T::left, true); });
  return Row({u"版面设置:", stacked, side_by_side,
              MakePaneChoice("XPComboBox4", &T::lay_out_1, &T::lay_out_2),
              MakePaneChoice("XPComboBox6", &T::lay_out_2, &T::lay_out_1)});
}

// The index in the combo box is the number that is stored, so the order of the captions must stay.
// The two panes may not show the same list: with lay_out_1 at 0 and lay_out_2 at 1, picking 委托,
// index 1, in the first box matches the other pane, so the box returns to 0 and a prompt follows.
TXPComboBox* TradeInterfaceTab::MakePaneChoice(const char* name, int TradeSettings::* pane,
                                               int TradeSettings::* other) {
  TXPComboBox* choice =
      MakeComboBox(name, {"持仓", "委托", "成交", "条件单"}, account()->settings().*pane);
  // Copies the member pointers, as the parameters are gone when the signal comes. The settings are
  // read anew each time, because the other box may have stored a choice since.
  connect(choice, &TXPComboBox::OnChange, this, [=, this] {
    if (!account()) return;
    const TradeSettings& settings = account()->settings();
    if (choice->currentIndex() != settings.*other) return Store(pane, choice->currentIndex());
    choice->setCurrentIndex(settings.*pane);
    ShowPrompt({"请选择不同的版面!", "提示"});
  });
  return choice;
}

// A bool arrives here as 0 or 1. Without an account nothing is stored or reported.
void TradeInterfaceTab::Store(TradeSettingField field, int value) {
  if (account()) ReportSave(account()->ChangeSetting(field, value));
}

}  // namespace vexa
