// The switches that the main frame's menus mirror. The frame loads and saves them; anyone on the UI
// thread may read them.
#pragma once

namespace vexa {

// How the intraday chart works out the average price itself.
enum class AveragePriceMethod { kAmount, kAccumulatedAmount, kAccumulatedCount };

struct FrameOptions {
  static FrameOptions& Current() {
    static FrameOptions options;
    return options;
  }

  bool alarms_on = true;             // 预警开关
  bool auto_save_page = true;        // 自动保存页面
  bool trend_chart_first = true;     // 走势图优先: an instrument opens as a trend, not as K-lines.
  bool tick_chart_first = true;      // 闪电图优先
  bool quote_grid_lines = false;     // 报价网格
  bool link_views = false;           // 联动
  bool halve_bar_count = false;      // K线根数折半
  bool history_bars_only = false;    // K线仅历史数据: live quotes are not merged into the bars.
  bool anti_blocked = false;         // At most four updates a second for each instrument.
  bool server_average_price = true;  // 服务端优先; the method below counts while this is off.
  AveragePriceMethod average_price_method = AveragePriceMethod::kAmount;
};

}  // namespace vexa
