// 测试工具: for trying out and timing the road of the market data.
#include "core/settings/configure_mgr.h"
#include "core/settings/frame_options.h"
#include "core/time/time_recorder.h"
#include "dialogs/market_select_dialog.h"
#include "marketdata/market/market_table.h"
#include "marketdata/market/quote_notice.h"
#include "net/realtime/data_log.h"
#include "platform/os/messages.h"
#include "platform/os/prompt.h"
#include "shell/link/login_flow.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/menu_bindings.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

constexpr char kTimingFolder[] = ".\\SpeedTest";
// What a server reports of a market just before it opens.
constexpr MarketStatus kInitialising{1};

// Pairs each radio item with the method it stands for; BindAveragePrice keeps references to these
// rows, so the table must stay static.
constexpr struct MethodItem {
  MenuId id;
  AveragePriceMethod method;
} kMethodItems[] = {
    {MenuId::kAverageByAmount, AveragePriceMethod::kAmount},
    {MenuId::kAverageByAccumulatedAmount, AveragePriceMethod::kAccumulatedAmount},
    {MenuId::kAverageByAccumulatedCount, AveragePriceMethod::kAccumulatedCount},
};

// Serves as the condition for the data log items, which depend on the real time client and not on
// the other one.
bool HasRealTimeClient() { return GetDataClientMask() & kRealTimeClientBit; }

// Success is silent; only a failure is told.
void ReportSaving(bool saved) {
  if (!saved) ShowError("无法保存结果。  ");
}

// Null both when the dialog is cancelled and when no market has the chosen index, so callers need
// one check. The modal scope lasts until the return and so covers the whole dialog.
TMarketData* ChooseMarket(QWidget& window) {
  const ModalScope modal;
  const std::optional<uint8_t> index = TMarketSelectDlg::Pick(window);
  return index ? FindMarketByIndex(*index) : nullptr;
}

void SimulateOpening(QWidget& window) {
  TMarketData* market = ChooseMarket(window);
  if (!market) return;
  // The status is set before the notice is posted, so whoever handles the notice finds the market
  // already running. The notice gives kInitialising as the old status whatever it really was,
  // which makes it look like an ordinary opening.
  market->set_status(MarketStatus::kRunning);
  Post(FrameHandle(), MarketStatusChanged{market->index(), kInitialising, MarketStatus::kRunning});
}

void TurnMarketDayBack(QWidget& window) {
  TMarketData* market = ChooseMarket(window);
  if (!market) return;
  // Works on a copy of the time and hands it back through SetServerTime; changing the copy alone
  // would leave the market as it was.
  DateTimeFields time = market->server_time();
  time.PrevDay();
  market->SetServerTime(time);
}

void BindAveragePrice(FrameMenus& menus, FrameOptions& options) {
  // Sent after the option has its new value, so the views read the new one.
  const auto tell_views = [] { Send(FrameHandle(), Msg::kViewOptionsChanged); };
  menus.BindSwitch(MenuId::kServerAverage, options.server_average_price, tell_views);
  for (const MethodItem& item : kMethodItems) {
    menus.Item(item.id).SetRadioItem();
    // After the action come the test for the tick and the test for being enabled. The three
    // methods are disabled while the server's average is used. As the tick compares with the one
    // stored method, at most one of the three is ticked. tell_views is captured by copy because it
    // is a local that ends with this function.
    menus.Bind(
        item.id,
        [&, tell_views] {
          options.average_price_method = item.method;
          tell_views();
        },
        [&] { return options.average_price_method == item.method; },
        [&] { return !options.server_average_price; });
  }
}

void BindTiming(FrameMenus& menus, TimeRecorder& recorder) {
  menus.Bind(MenuId::kStartTiming, [&recorder] { recorder.Start(); });
  menus.Bind(MenuId::kStopTiming, [&recorder] { recorder.Stop(); });
  menus.Bind(MenuId::kSaveTiming,
             [&recorder] { ReportSaving(recorder.WriteFiles(kTimingFolder)); });
  // The empty argument leaves out the tick, so that HasRealTimeClient lands in the place of the
  // enabling test.
  menus.Bind(MenuId::kClearDataLog, ClearDataLog, {}, HasRealTimeClient);
  menus.Bind(MenuId::kSaveDataLog, [] { ReportSaving(SaveDataLogCsv()); }, {}, HasRealTimeClient);
}

}  // namespace

void BindTestTools(FrameMenus& menus, QWidget& window) {
  FrameOptions& options = FrameOptions::Current();
  const bool wanted =
      ConfigureMgr::GetInstance().GetBool(ConfigFile::kSetting, "Debug", "EnableTestTools", false);
  // Only the visibility depends on the setting; the items below are bound either way.
  menus.Item(MenuId::kTestTools).SetVisible(wanted);
  menus.Bind(MenuId::kSimulateOpening, [&] { SimulateOpening(window); });
  menus.Bind(MenuId::kMarketDayBack, [&] { TurnMarketDayBack(window); });
  menus.BindSwitch(MenuId::kHalveBarCount, options.halve_bar_count);
  menus.BindSwitch(MenuId::kHistoryBarsOnly, options.history_bars_only);
  BindAveragePrice(menus, options);
  BindTiming(menus, TimeRecorder::GetInstance());
}

}  // namespace vexa
