// The options of one trading account, as its Consign.ini holds them.
#pragma once

#include <variant>

#include "platform/os/files/profile.h"
#include "tradegw/codes.h"
#include "tradesession/log/trade_log.h"

namespace vexa {

// A choice that the settings dialog lists is kept as the number in the file, which may be any.
struct TradeSettings {
  // Of stop_trigger_method_l and stop_trigger_method_p.
  static constexpr int kWatchBidOrAsk = 1;
  // Of stop_l_price and stop_p_price.
  enum StopPrice { kStopAtOpposite, kStopAtQueue, kStopAtAnyPrice, kStopAtTrigger };
  // Of stop_expired_default.
  static constexpr int kStopLastsTheDay = 1;
  static constexpr size_t kLongestDealSound = 259;

  bool operator==(const TradeSettings&) const = default;

  // The window.
  bool float_ui = false;
  bool float_ui_auto_hide = true;
  int alpha = 0;
  bool quick_deal = true;
  // The classic order buttons rather than the tabs of panels; stored inverted, as SimpleUI.
  bool keyboard_order = false;
  bool show_embedded_order_panel = true;
  bool auto_long_order_panel = true;
  bool auto_hide_order_panel_when_call_up = true;
  bool min_hide = false;
  bool show_hide = false;
  int order_color = 0;
  // In seconds, and in minutes with 0 for never.
  int focus_input_order = 3;
  int auto_lock_system = 0;
  bool sync_contract = true;
  bool play_deal_sound = false;
  Gbk deal_sound = ".\\成交.wav";

  // Its layout. The shares are in parts per million.
  bool hide_trade_panel = false;
  bool left = false;
  int lay_out_1 = 0;
  int lay_out_2 = 1;
  int p_percent = 500'000;
  int p_percent_width = 465'000;
  int order_tag = 10;

  // Orders by hand. Offsets and adjustments are in ticks.
  bool express_order = false;
  bool direct_cancel_order = true;
  bool click_order_to_close = true;
  bool fast_close_position = false;
  bool reset_ui = true;
  bool reset_to_now = false;
  bool reset_to_open = true;
  bool use_last_close = false;
  bool refresh_price = false;
  bool auto_cancel_order = false;
  int autopending = 0;
  int manual_offset = 0;
  int auto_adjust_price = 0;
  // The number of a PriceKind.
  int default_price = 1;

  // Quick closes, reverses and locks. A time-out is in seconds, with 0 for none.
  int price_offset = 0;
  int time_out = 5;
  bool re_input_order = true;
  bool action_on_limit = false;

  // The orders of stops. "l" is the stop-loss and "p" the take-profit.
  int price_offset_s = 0;
  int price_offset_s_sell = 0;
  int time_out_s = 5;
  bool re_input_order_s = true;
  bool action_on_limit_s = false;
  int stop_l_price = kStopAtAnyPrice;
  int stop_p_price = kStopAtAnyPrice;
  // How many prices in a row must reach the trigger.
  int stop_trigger_l = 1;
  int stop_trigger_p = 1;
  int stop_trigger_method_l = 0;
  int stop_trigger_method_p = 0;
  int stop_expired_default = kStopLastsTheDay;
};

using TradeSettingField = std::variant<bool TradeSettings::*, int TradeSettings::*>;

// ConfigureMgr must know the account: the order style falls back on the seat's file.
TradeSettings ReadTradeSettings(const Profile& file);
// Every key that the settings dialog stores on OK; those of the layout are not among them.
void WriteTradeSettings(Profile& file, const TradeSettings& settings);
void WriteTradeSetting(Profile& file, const TradeSettings& settings, TradeSettingField field);

// `hedge` is the order entry's.
void LogTradeSettings(const TradeLog& log, const TradeSettings& settings, HedgeFlag hedge);

}  // namespace vexa
