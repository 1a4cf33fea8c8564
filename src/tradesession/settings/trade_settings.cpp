/*
 * Moves an account's options between its profile and a TradeSettings, and puts a summary of them
 * in the trade log. One table ties a section and key to a field, and reading, writing everything
 * and writing a single field all walk it, so a plain new option needs a field and a row. The order
 * style, the deal sound and two fixed keys do not fit the table and are handled beside the loops.
 * Reading starts from the defaults in the struct, and a missing key keeps that default unless its
 * row follows another field.
 */
#include "tradesession/settings/trade_settings.h"

#include <algorithm>

#include "core/settings/int_setting.h"
#include "platform/os/format.h"
#include "tradesession/settings/list_shares.h"

namespace vexa {
namespace {

// Read through its own Get() and not from the Profile that is passed in, so it has no row in the
// table.
constexpr IntSetting kSimpleUi{ConfigFile::kConsign, "Script", "SimpleUI", 1};

enum class KeyUse { kReadAndWritten, kReadOnly, kWrittenOnly };

// The field is a bool or an int member, so one kind of row serves both.
struct SettingKey {
  GbkView section;
  GbkView name;
  TradeSettingField field;
  KeyUse use = KeyUse::kReadAndWritten;
  // What a missing key follows in place of a default of its own. It comes earlier in the table.
  int TradeSettings::* follows = nullptr;
};

using S = TradeSettings;

// Rows are read from top to bottom, so a row that follows a field must stay below that field's own
// row. With TimeOut=8 and no TimeOutS in the file, time_out_s becomes 8 and not its declared 5.
// The {} in those rows stands for kReadAndWritten, the first KeyUse.
constexpr SettingKey kSettingKeys[] = {
    {"Script", "FloatUI", &S::float_ui},
    {"Script", "FloatUIAutoHide", &S::float_ui_auto_hide},
    {"Script", "Alpha", &S::alpha},
    {"Script", "QuickDeal", &S::quick_deal},
    {"Config", "ExpressOrder", &S::express_order},
    {"Script", "DirectCancelOrder", &S::direct_cancel_order},
    {"Script", "ClickOrderToClose", &S::click_order_to_close},
    {"Script", "FastClosePosition", &S::fast_close_position},
    {"Script", "ResetUI", &S::reset_ui},
    {"Script", "ResetToNow", &S::reset_to_now},
    {"Script", "ResetToOpen", &S::reset_to_open},
    {"Script", "UseLastClose", &S::use_last_close},
    {"Script", "StopLPrice2", &S::stop_l_price},
    {"Script", "StopPPrice2", &S::stop_p_price},
    {"Script", "ReInputOrder", &S::re_input_order},
    {"Script", "ReInputOrderS", &S::re_input_order_s},
    {"Script", "ActionOnLimit", &S::action_on_limit},
    {"Script", "ActionOnLimitS", &S::action_on_limit_s},
    {"Script", "StopExpiredDefault", &S::stop_expired_default},
    {"Script", "StopTriggerMethodL", &S::stop_trigger_method_l},
    {"Script", "StopTriggerMethodP2", &S::stop_trigger_method_p},
    {"Script", "SyncContract", &S::sync_contract},
    {"Script", "PlayDealSound", &S::play_deal_sound},
    {"Script", "Autopending1", &S::autopending, KeyUse::kWrittenOnly},
    {"Script", "ManualOffset", &S::manual_offset},
    {"Script", "FocusInputOrder", &S::focus_input_order, KeyUse::kReadOnly},
    {"Script", "PriceOffset", &S::price_offset},
    {"Script", "PriceOffsetS", &S::price_offset_s, {}, &S::price_offset},
    {"Script", "PriceOffsetSSell", &S::price_offset_s_sell, {}, &S::price_offset},
    {"Script", "TimeOut", &S::time_out},
    {"Script", "TimeOutS", &S::time_out_s, {}, &S::time_out},
    {"Script", "StopTrigger1", &S::stop_trigger_l},
    {"Script", "StopTriggerP", &S::stop_trigger_p},
    {"Script", "DefaultPrice2", &S::default_price},
    {"UI", "ShowEmbeddedOrderPanel", &S::show_embedded_order_panel},
    {"UI", "AutoLongOrderPanel", &S::auto_long_order_panel},
    {"UI", "AutoHideOrderPanelWhenCallUp", &S::auto_hide_order_panel_when_call_up},
    {"UI", "MinHide", &S::min_hide},
    {"UI", "ShowHide", &S::show_hide},
    {"Script", "RefreshPrice", &S::refresh_price},
    {"Script", "AutoLockSystem", &S::auto_lock_system},
    {"Script", "AutoAdjustPrice", &S::auto_adjust_price},
    {"Script", "AutoCancleOrder", &S::auto_cancel_order},
    {"Script", "OrderColor", &S::order_color},
    {"UI", "HideTradePanel", &S::hide_trade_panel, KeyUse::kReadOnly},
    {"UI", "Left", &S::left, KeyUse::kReadOnly},
    {"UI", "LayOut1", &S::lay_out_1, KeyUse::kReadOnly},
    {"UI", "LayOut2", &S::lay_out_2, KeyUse::kReadOnly},
    {"UI", "PPercent", &S::p_percent, KeyUse::kReadOnly},
    {"UI", "PPercentWidth", &S::p_percent_width, KeyUse::kReadOnly},
    {"UI", "OrderTag", &S::order_tag, KeyUse::kReadOnly},
};

void ReadSettingKey(const Profile& file, const SettingKey& key, TradeSettings& settings) {
  std::visit(
      [&](auto field) {
        // Without a field to follow, the fallback is the value the field has now. That is still
        // its declared default, as no other row sets it.
        const int fallback = key.follows ? settings.*key.follows : settings.*field;
        // For a bool field, any number but 0 reads as true.
        settings.*field = file.GetInt(key.section, key.name, fallback);
      },
      key.field);
}

void WriteSettingKey(Profile& file, const SettingKey& key, const TradeSettings& settings) {
  // The stated int result gives both kinds of member one return type, which std::visit requires,
  // and turns a bool into 0 or 1.
  const int value = std::visit([&](auto field) -> int { return settings.*field; }, key.field);
  file.Set(key.section, key.name, FormatGbk("%i", value));
}

}  // namespace

TradeSettings ReadTradeSettings(const Profile& file) {
  TradeSettings settings;
  for (const SettingKey& key : kSettingKeys) {
    // Autopending1 is passed over, so autopending is 0 after a read, whatever the file holds.
    if (key.use != KeyUse::kWrittenOnly) ReadSettingKey(file, key, settings);
  }
  // Any number other than 1 turns keyboard_order on. Writing stores 0 for it, so a 2 in the file
  // comes back as 0.
  settings.keyboard_order = kSimpleUi.Get() != 1;
  settings.deal_sound =
      Gbk(file.GetString("Script", "DealSound", settings.deal_sound).Left(S::kLongestDealSound));
  // The file may hold any number. Both shares have the same least value, but each has a largest
  // one of its own.
  settings.p_percent = std::clamp(settings.p_percent, kLeastListShare, kLargestStackedShare);
  settings.p_percent_width =
      std::clamp(settings.p_percent_width, kLeastListShare, kLargestSideShare);
  return settings;
}

void WriteTradeSettings(Profile& file, const TradeSettings& settings) {
  file.Set(kSimpleUi.section, kSimpleUi.key, FormatGbk("%i", settings.keyboard_order ? 0 : 1));
  for (const SettingKey& key : kSettingKeys) {
    if (key.use != KeyUse::kReadOnly) WriteSettingKey(file, key, settings);
  }
  file.Set("Script", "DealSound", settings.deal_sound.view().Left(S::kLongestDealSound));
  // An order that is placed again gets no adjustment of its own.
  file.Set("Script", "PriceOffsetReInOrder", "0");
  file.Set("Script", "PriceOffsetReInOrderS", "0");
}

// KeyUse is not looked at here, so the layout fields, which WriteTradeSettings leaves alone, can
// be stored one at a time. A field without a row, such as keyboard_order, writes nothing.
void WriteTradeSetting(Profile& file, const TradeSettings& settings, TradeSettingField field) {
  for (const SettingKey& key : kSettingKeys) {
    if (key.field == field) WriteSettingKey(file, key, settings);
  }
}

void LogTradeSettings(const TradeLog& log, const TradeSettings& s, HedgeFlag hedge) {
  Gbk text;
  // A bool widens to int without narrowing, so flags and numbers may share one braced list.
  const auto add = [&](std::initializer_list<int> fields) {
    for (const int field : fields) text += FormatGbk("%i|", field);
  };
  // The line has no names, just values in a fixed order with a bar after each. The literal zeros
  // take up places too, so adding or dropping a value shifts all that follow.
  add({s.express_order, s.direct_cancel_order, s.reset_to_now, s.reset_to_open, 0,
       s.autopending == 2, s.autopending == 0, s.default_price, s.auto_adjust_price});
  text += FormatGbk("%c|", CodeOf(hedge));
  add({0, s.price_offset, s.time_out, s.re_input_order, 0});
  // The stop-loss group and the take-profit group below have the same layout. Both repeat
  // time_out_s and re_input_order_s, which the two kinds of stop share.
  add({s.stop_trigger_method_l, s.stop_trigger_l, s.stop_l_price, s.price_offset_s, s.time_out_s,
       s.re_input_order_s, 0});
  add({s.stop_trigger_method_p, s.stop_trigger_p, s.stop_p_price, s.price_offset_s_sell,
       s.time_out_s, s.re_input_order_s, 0});
  add({s.stop_expired_default, 0, 0, 0, 0});
  log.WriteTradeLog(TradeLogCode::kSettings, text);
}

}  // namespace vexa
