/*
 * Makes the check boxes, number fields and combo boxes of the trade settings from one table, fills
 * them from a TradeSettings and reads them back. Each row of kSettingControls ties a field to its
 * controls; the constructor builds and shows them row by row, and ReadInto goes over the same
 * controls the other way. Two things do not fit the table and are put right after that general
 * pass, in both directions: the seconds that two time-out lines share, and the price type, which
 * is found by name. Tabs ask for a control by its field.
 */
#include "tradewindow/settings/setting_controls.h"

#include "tradesession/orders/order_price.h"
#include "ui/controls/edits/number_spin.h"

namespace vexa {

// A flag has a box, an index a choice, and a number a spin, with a box if it can be off.
struct SettingControlRow {
  struct Box {
    const char* name = nullptr;
    const char16_t* caption = nullptr;
  };
  struct Spin {
    const char* edit = nullptr;
    const char* arrows = nullptr;
    int min = 0;
    int max = 0;
    // What the spin displays while its box is off. It is not stored, as Read then gives 0.
    int shown_when_off = 0;
  };
  struct Choice {
    const char* name = nullptr;
    const char* items = nullptr;
  };

  // Points to a bool or an int member, and std::visit picks the matching Read by that type.
  TradeSettingField field;
  Box box = {};
  Spin spin = {};
  Choice choice = {};
};

namespace {

using S = TradeSettings;

constexpr int kLargestSetting = 32'767;
constexpr int kLeastPriceOffset = -10'000;
constexpr int kMostTriggerTicks = 6;
constexpr int kMostAdjustedTicks = 20;
constexpr int kUsualWait = 5;
constexpr int kLargestAlpha = 90;
constexpr int kHiddenChoiceCount = 3;

// The range reaches below 0, so Show takes a negative offset as on, and only 0 is off.
constexpr SettingControlRow::Spin OffsetSpin(const char* edit, const char* arrows) {
  return {edit, arrows, kLeastPriceOffset, kLargestSetting, 0};
}

// A range from 1 makes Show take 0 and negative seconds as off, and the spin then displays 5.
constexpr SettingControlRow::Spin WaitSpin(const char* edit, const char* arrows) {
  return {edit, arrows, 1, kLargestSetting, kUsualWait};
}

// The controls keep pointers to their rows, so the table has to live as long as they do.
constexpr SettingControlRow kSettingControls[] = {
    {&S::keyboard_order, {"XPCheckBox30", u"键盘下单"}},
    {&S::float_ui_auto_hide, {"XPCheckBox16", u"交易窗口自动隐藏"}},
    {&S::quick_deal, {"XPCheckBox17", u"启用下单工具栏  "}},
    {&S::sync_contract, {"XPCheckBox6", u"同步切换行情窗口中的合约"}},
    {&S::direct_cancel_order, {"XPCheckBox3", u"双击未完成的委托直接撤单，无需确认"}},
    {&S::click_order_to_close, {"XPCheckBox11", u"双击已完成的开仓委托时进入平仓界面"}},
    {&S::reset_ui, {"XPCheckBox18", u"发出委托后显示“当日委托”"}},
    {&S::reset_to_open, {"XPCheckBox13", u"发出平仓、平今委托后自动切换回“开仓”状态"}},
    {&S::express_order, {"XPCheckBox14", u"一键下单"}},
    {&S::play_deal_sound, {"XPCheckBox12", u"成交后播放提示音:"}},
    {&S::auto_lock_system, {"XPCheckBoxLock", u"如"}, WaitSpin("XPEdit5", "XPUpDown7")},
    {&S::auto_adjust_price,
     {"XPCheckBoxAutoAdjustPrice", u"使用“对手价、挂单价、最新价”下单时，调整"},
     {"XPEdit15", "XPUpDown19", 1, kMostAdjustedTicks, 1}},
    {.field = &S::default_price,
     .choice = {"XPComboBoxF5", "对手价,对手价超一,对手价超二,挂单价,最新价,涨停价,跌停价"}},
    {&S::show_embedded_order_panel, {"XPCheckBoxEmbeddedOP", u"在信息窗口下方显示嵌入式下单板"}},
    {&S::auto_long_order_panel, {"XPCheckBoxAutoLongOP", u"对于期权品种自动切换到多头下单板"}},
    {&S::auto_hide_order_panel_when_call_up,
     {"XPCheckBoxAutoHideOrderPanelWhenCallUp", u"呼出下单板时自动隐藏交易窗口内下单板"}},
    {&S::min_hide, {"XPCheckBox_MinHide", u"交易窗口最小化时隐藏账户信息栏"}},
    {&S::show_hide, {"XPCheckBox_ShowHide", u"交易窗口显示时隐藏账户信息栏的姓名、资金"}},

    {&S::price_offset, {"XPCheckBox1", u"调整"}, OffsetSpin("XPEdit6", "XPUpDown1")},
    {&S::time_out, {"XPCheckBox4", u"如发出委托"}, WaitSpin("XPEdit7", "XPUpDown2")},
    {&S::re_input_order, {"XPCheckBox27", u"如发出委托"}, WaitSpin("XPEdit9", "XPUpDown14")},

    {.field = &S::stop_trigger_l, .spin = {"XPEdit12", "XPUpDown4", 1, kMostTriggerTicks}},
    {.field = &S::stop_trigger_p, .spin = {"XPEdit4", "XPUpDown6", 1, kMostTriggerTicks}},
    {.field = &S::stop_trigger_method_l, .choice = {"XPComboBox2", "最新价,买卖价"}},
    {.field = &S::stop_trigger_method_p, .choice = {"XPComboBox3", "最新价,买卖价"}},
    {.field = &S::stop_l_price, .choice = {"XPComboBox8", "对手价,挂单价,停板价,止损价"}},
    {.field = &S::stop_p_price, .choice = {"XPComboBox7", "对手价,挂单价,停板价,止盈价"}},
    {&S::price_offset_s, {"XPCheckBox21", u"买入调整"}, OffsetSpin("XPEdit2", "XPUpDown3")},
    {&S::price_offset_s_sell, {"XPCheckBox28", u"卖出调整"}, OffsetSpin("XPEdit11", "XPUpDown16")},
    {&S::time_out_s, {"XPCheckBox22", u"如发出委托"}, WaitSpin("XPEdit3", "XPUpDown5")},
    {&S::re_input_order_s, {"XPCheckBox29", u"如发出委托"}, WaitSpin("XPEdit13", "XPUpDown17")},
    {.field = &S::stop_expired_default, .choice = {"XPComboBox1", "触发前永久有效,当日有效"}},
};

// The line that also places the order again keeps its seconds in the other line's field.
constexpr std::pair<int S::*, bool S::*> kTimeOutTwins[] = {{&S::time_out, &S::re_input_order},
                                                            {&S::time_out_s, &S::re_input_order_s}};

// Lets 0 to 2 through and turns other numbers, such as 3, into -1.
int HiddenChoice(int index) { return index >= 0 && index < kHiddenChoiceCount ? index : -1; }

}  // namespace

SettingControls::SettingControls(const TradeSettings& settings) {
  for (const SettingControlRow& row : kSettingControls) {
    Show(controls_.emplace_back(Build(row)),
         std::visit([&](auto field) -> int { return settings.*field; }, row.field));
  }
  for (const auto& [seconds, re_input] : kTimeOutTwins) {
    for (const auto& [one, other] :
         {std::pair(Box(seconds), Box(re_input)), std::pair(Box(re_input), Box(seconds))}) {
      // Turning one line on turns the other off, while both may be off together. The pointer is
      // copied, since the pairs are gone when the signal comes.
      QObject::connect(one, &QAbstractButton::toggled, other, [other = other](bool checked) {
        if (checked) other->setChecked(false);
      });
    }
    if (!(settings.*re_input)) continue;
    // With time_out at 30 and re_input_order set, the general pass has checked both boxes and put
    // 1, the flag, into the second spin. This unchecks the first line, whose spin falls back to 5,
    // and moves the 30 to the second.
    Box(seconds)->setChecked(false);
    Spin(re_input)->SetValue(settings.*seconds);
  }
  TXPComboBox* price = Choice(&S::default_price);
  // Replaces the index that Show took from the code, because the choice is matched by name. A name
  // that is not among the items gives -1 and leaves nothing chosen.
  price->setCurrentIndex(
      price->findText(GetPriceTypeName(PriceKindOfCode(settings.default_price))));
}

QBoxLayout* SettingControls::Sentence(TradeSettingField field, const char16_t* ending) const {
  return Row({Box(field), Spin(field), ending});
}

// The two lines exclude each other only if the fields are a pair of kTimeOutTwins.
QBoxLayout* SettingControls::TimeOutLines(int S::* seconds, bool S::* re_input) const {
  return Column({Sentence(seconds, u"秒后仍未全部成交，则撤单。"),
                 Sentence(re_input, u"秒后仍未全部成交，则撤单，并重新委托。")});
}

void SettingControls::ReadInto(TradeSettings& settings) const {
  for (const Controls& controls : controls_) {
    std::visit([&](auto field) { Read(controls, settings.*field); }, controls.row->field);
  }
  for (const auto& [seconds, re_input] : kTimeOutTwins) {
    // Must follow the loop above, which wrote 0 for the unchecked first line. The target is an
    // int, so the number overload of Read is used on the flag's controls and takes their spin: 30
    // in the second line ends up in time_out.
    if (settings.*re_input) Read(Find(re_input), settings.*seconds);
  }
  const QString price = Choice(&S::default_price)->currentText();
  // The loop left the index of the choice here, and the code of its name replaces it. With nothing
  // chosen the code is 0.
  settings.default_price = price.isEmpty() ? 0 : CodeOf(ParsePriceTypeName(price));

  // These four have no row in the table, so the numbers already in the settings are just brought
  // into range.
  settings.alpha = std::clamp(settings.alpha, 0, kLargestAlpha);
  settings.manual_offset = std::clamp(settings.manual_offset, 0, kLargestSetting);
  settings.autopending = HiddenChoice(settings.autopending);
  settings.order_color = HiddenChoice(settings.order_color);
}

SettingControls::Controls SettingControls::Build(const SettingControlRow& row) {
  Controls made{&row};
  if (row.box.name) made.box = MakeCheckBox(row.box.name, row.box.caption);
  if (row.spin.edit) {
    made.spin = MakeNumberSpin(row.spin.edit, row.spin.arrows, row.spin.min, row.spin.max);
    // A new box is unchecked, so showing a setting that is off emits no toggled, and the number
    // has to be set here.
    made.spin->SetValue(row.spin.shown_when_off);
  }
  if (row.choice.name) {
    made.choice = MakeComboBox(row.choice.name, QString(row.choice.items).split(u','));
  }
  if (made.box && made.spin) {
    EnableWith(made.box, {made.spin});
    // Captures a copy of the pointers, because the local is gone once Build returns.
    QObject::connect(made.box, &QAbstractButton::toggled, made.spin, [made](bool checked) {
      if (!checked) made.spin->SetValue(made.row->spin.shown_when_off);
    });
  }
  return made;
}

void SettingControls::Show(const Controls& controls, int value) {
  // The range decides what a negative number means: -3 is on for price_offset, whose spin starts
  // at -10000, and off for time_out, whose spin starts at 1.
  const bool needs_positive = controls.row->spin.min > 0;
  const bool is_on = needs_positive ? value > 0 : value != 0;
  if (controls.box) controls.box->setChecked(is_on);
  // A setting that is off leaves the spin at shown_when_off.
  if (controls.spin && is_on) controls.spin->SetValue(value);
  if (controls.choice) controls.choice->setCurrentIndex(value);
}

void SettingControls::Read(const Controls& controls, bool& flag) {
  flag = controls.box->isChecked();
}

void SettingControls::Read(const Controls& controls, int& number) {
  if (controls.choice) {
    // With nothing chosen this is -1.
    number = controls.choice->currentIndex();
  } else {
    // A number without a box cannot be off and is read from its spin.
    const bool off = controls.box && !controls.box->isChecked();
    number = off ? 0 : LimitedNumber(*controls.spin);
  }
}

// The field must have a row in kSettingControls, since there is no answer for one without.
const SettingControls::Controls& SettingControls::Find(TradeSettingField field) const {
  return *std::ranges::find_if(controls_,
                               [field](const Controls& made) { return made.row->field == field; });
}

}  // namespace vexa
