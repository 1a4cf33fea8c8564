// The K-line chart as the view of a pane. It only owns the model, the painters' state and the
// input classes, and routes between them and the page.
#pragma once

#include "chart/chart_view.h"
#include "chart/kline/input/kline_commands.h"
#include "chart/kline/input/kline_keys.h"
#include "chart/kline/input/kline_mouse.h"
#include "chart/kline/model/kline_cursor.h"
#include "chart/kline/paint/kline_renderer.h"
#include "core/settings/shared_settings.h"

namespace vexa {

class KLineBarList;

// To the frame, which tells every K-line chart. Parameters hold for one period.
struct FormulaParametersChanged {
  static constexpr Msg kId = Msg::kFormulaParametersChanged;
  Handle sender = Handle::kNone;
  ChartCycle period = ChartCycle::kDay;
};

class TTechForm : public TDrawView {
  Q_OBJECT

 public:
  explicit TTechForm(const ViewSetup& setup);

  void Notify(const ViewNotice& notice) override;
  void ApplyStyle() override;
  void CollectStocks(std::set<STKMS>& stocks) const override;
  void OnChartSettingChanged(ChartSetting setting) override;
  void UpdateFrameCommands() override;
  void StoreViewData() override;
  void SwitchPeriod(ChartCycle period) override;
  void SetPaneIndicator(GbkView name) override;

  void ShowContextMenu(QPoint global) override;
  void HandleViewCommand(Command command) override;
  void HideDataWindow() override;
  bool KeepsKey(const QKeyEvent& key) const override;
  Rect GetChartRect() const override { return model_.layout().InnerPlot(0); }
  std::optional<PricePane> GetPricePane() const override;
  bool BuildLineContext(CLineContext& context, int pane) const override;
  bool AllowsRegression() const override;

  // Whoever changes these has the chart redrawn or presented.
  KLineModel& model() { return model_; }
  const KLineModel& model() const { return model_; }
  KLineCursor& chart_cursor() { return cursor_; }
  KLineCommands& commands() { return commands_; }
  const KLineTitleLine& title_line() const { return title_line_; }

  // The table of bars takes the chart's place.
  bool bar_list_shown() const { return attr_.flags & kBarListFlag; }
  void ShowBarList(bool shown);
  bool planet_table_shown() const { return planet_table_; }
  void ShowPlanetTable(bool shown);
  // After the pointer has moved on from there.
  void PresentCursor(std::optional<QPoint> before);
  // After the bars have changed.
  void ShowBars();
  // Marks those bars, or none.
  void SetZone(std::optional<TimeRange> zone);

 protected:
  void LoadChart(ChartLoad why) override;
  void RenderChart(QImage& image) override;
  void PaintOverChart(Canvas& canvas) override;
  void OnChartResized() override;
  void OnHistoryChanged(const HistoryChanged& change) override;
  void OnHistoryBatchEnd() override;
  void DeleteChartFiles() override;
  void OnOptionsChanged() override;

  bool OnChartKey(VirtualKey key, Qt::KeyboardModifiers modifiers) override;
  void OnChartMouseDown(const QMouseEvent& event) override { mouse_.Press(event); }
  void OnChartMouseMove(const QMouseEvent& event) override { mouse_.Move(event); }
  void OnChartMouseUp(const QMouseEvent& event) override { mouse_.Release(event); }
  void OnChartDoubleClick(const QMouseEvent& event) override { mouse_.DoubleClick(event); }
  void OnChartHover(QPoint at) override { mouse_.Hover(at); }
  void OnChartLeave() override { mouse_.Leave(); }
  void ExtendMenu(ChartMenu& menu) override;

  void OnClose() override;
  void focusOutEvent(QFocusEvent* event) override;

 private:
  void ListenForFormulas();
  void RequestMissingBars();
  KLineTitleLine::PanelPlace PanelPlace() const;

  KLineModel model_;
  KLineCursor cursor_;
  KLineTitleLine title_line_;
  std::optional<TimeRange> zone_;
  std::vector<int> opened_with_;
  // Until the bars are there.
  std::any as_left_;
  KLineCommands commands_;
  KLineMouse mouse_;
  KLineKeys keys_;
  KLineBarList* bar_list_;
  bool planet_table_ = false;
  // The agents load their bars anew when this changes, which moves every bar.
  bool today_minutes_only_ = setting::kTodayMinutesOnly.IsOn();
  // A quote has moved a price; the end of its batch takes that up.
  bool price_changed_ = false;
};

}  // namespace vexa
