// The base of the intraday and the K-line chart: a surface for the chart beside the information
// panel, and all that the two do alike. A chart that overrides a public operation calls the base's.
#pragma once

#include "chart/chart_agents.h"
#include "chart/price_display.h"
#include "chart/trade/price_pane.h"
#include "platform/gui/keys.h"
#include "platform/gui/paint/canvas.h"
#include "views/child_view.h"

namespace vexa {

class ChartLines;
class ChartMenu;
class ChartSurface;
class ChartTrading;
struct CLineContext;
class DrawnLines;
class InfoPanel;
class PaperPicture;
struct PicturePlace;
class TradeLines;

// Why a chart has to take up its data afresh.
enum class ChartLoad {
  // InitView, which may run again.
  kInit,
  kNewStock,
  // A name table was replaced: whatever else the chart holds must be found again by its code.
  kNewNames,
  // 数据刷新: the files are gone, and every agent of the instrument has been reloaded.
  kRefresh,
};

enum class PanelTab { kTicks, kPriceVolume, kInfo, kOptions };

// Of VIEW_ATTR_15::flags. Either keeps the wheel from paging; the first only in a K-line chart.
inline constexpr uint32_t kBarListFlag = 0x02;
inline constexpr uint32_t kKeepsWheelFlag = 0x04;

class TDrawView : public TChildView {
  Q_OBJECT

 public:
  explicit TDrawView(const ViewSetup& setup);

  // Takes kShowStock, the pulse that turns the page, and quotes for the panel.
  void Notify(const ViewNotice& notice) override;
  void Print() override;
  void InitView() override;
  void ApplyStyle() override;
  void CollectStocks(std::set<STKMS>& stocks) const override;
  void ReloadViewOptions() override;
  void OnChartSettingChanged(ChartSetting setting) override;
  // Takes kInfoPanel and kRefreshData, and passes the rest to HandleViewCommand.
  void RunCommand(Command command) override;
  void OnMarketReset(uint8_t market_index) override;
  void AfterBlocksRebuilt(uint8_t market_index) override;
  void ResumeAfterReconnect() override;

  // The area beside the panel. All points of painting and of the mouse are its own; what floats
  // over the chart as a window is its child.
  QWidget& surface() const;
  // The next paint renders the chart again, once, however often this was called.
  void RedrawChart();
  // The next paint only puts what floats over the image that is there.
  void PresentChart();
  int render_count() const;

  // The instrument whose data are held. While a paging key is down, attr().stock runs ahead of it.
  // It is none once a new name table has taken it away.
  STKPTR loaded_stock() const { return agents_.stock(); }
  // Bound to that instrument before every LoadChart.
  ChartAgents& agents() { return agents_; }
  const ChartAgents& agents() const { return agents_; }
  const PriceDisplay& price_display() const { return price_display_; }
  bool HasProperty(uint32_t property) const { return attr_.property_flags & property; }
  // While the chart is rendered for paper, where all but the backgrounds turns black.
  bool printing() const { return printing_; }

  InfoPanel& panel() const { return *panel_; }
  // The user's choice; a pane that is too narrow hides the panel all the same.
  bool panel_wanted() const { return pane().data.chart.info_visible; }
  void ToggleInfoPanel();
  // Opens the panel if it is closed.
  void ShowPanelTab(PanelTab tab);

  // They get the mouse, Delete and a right click first, and are painted under what floats.
  DrawnLines& drawn_lines() const;
  // The pointer's shape wherever no drawn line gives it another.
  void SetChartCursor(const QCursor& cursor);

  // Before InitView; `trading` outlives the view.
  void AttachTrading(ChartTrading& trading);
  // Takes up the orders and positions of the instrument afresh.
  void ReloadOrderLines();
  // They lie over the drawn lines, and get the left button before those.
  TradeLines& trade_lines() const { return *trade_lines_; }
  // Takes away all that follows the pointer, which has other work now.
  void ForgetPointer();

  // The tip that all charts share, below a point of the surface and inside the window.
  void ShowToolTipAt(QPoint at, const QString& text);
  static void HideToolTip();

  // Whether the frame may turn the wheel into paging.
  bool WheelTurnsPage() const;
  // Deletes the instrument's cached history and asks for it again.
  void RefreshData();
  // To the option board for an option that was not opened from a table, else to the quote table.
  void ReturnToQuoteList();

  // For any right click in the view. The base shows the view's menu.
  virtual void ShowContextMenu(QPoint global);
  virtual void HandleViewCommand(Command) {}
  // Takes the data window and the cross-hair away.
  virtual void HideDataWindow() {}
  // The price area.
  virtual Rect GetChartRect() const { return surface().rect(); }
  // For the lines of orders and positions. Nothing while the instrument's prices are not shown.
  virtual std::optional<PricePane> GetPricePane() const { return std::nullopt; }
  // For drawn lines; see LineChart. The context comes with the instrument's decimals and divisor.
  virtual bool TakesLines() const { return true; }
  virtual bool BuildLineContext(CLineContext&, int /*pane*/) const { return false; }
  virtual bool AllowsRegression() const { return false; }

 protected:
  // RedrawChart follows. Before the first one, nothing is rendered and no input is passed on.
  virtual void LoadChart(ChartLoad why) = 0;
  // `image` has the surface's size, and is filled with the background.
  virtual void RenderChart(QImage& image) = 0;
  // The cross-hair, and whatever else must not cost a render.
  virtual void PaintOverChart(Canvas&) {}
  // Also before the first LoadChart. RedrawChart follows.
  virtual void OnChartResized() {}

  // Of every agent that is held under handle(), after the panel has taken its share. The end of a
  // batch comes once for each agent.
  virtual void OnHistoryChanged(const HistoryChanged&) {}
  virtual void OnHistoryBatchEnd() {}
  // For RefreshData; the base deletes the instrument's trend and ticks.
  virtual void DeleteChartFiles() {}
  // The user has changed display settings. RedrawChart follows.
  virtual void OnOptionsChanged() {}

  // A frozen tick list gets Up and Down before this. After a false, the base pages with PgUp and
  // PgDn, and goes back with Esc.
  virtual bool OnChartKey(VirtualKey, Qt::KeyboardModifiers) { return false; }
  // The view is active by the time of a press. A double click comes in place of the second press.
  virtual void OnChartMouseDown(const QMouseEvent&) {}
  virtual void OnChartMouseMove(const QMouseEvent&) {}
  virtual void OnChartMouseUp(const QMouseEvent&) {}
  virtual void OnChartDoubleClick(const QMouseEvent&) {}
  // The pointer rests, and has left the surface.
  virtual void OnChartHover(QPoint) {}
  virtual void OnChartLeave() {}

  // The menu is built anew each time that it opens; the chart then adds to it.
  virtual void ExtendMenu(ChartMenu&) {}
  // The buttons that step, open the periods and toggle the panel.
  TMVCmdBox& chart_box() const { return *chart_box_; }

  void OnClose() override;
  void resizeEvent(QResizeEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void keyReleaseEvent(QKeyEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;
  void dragEnterEvent(QDragEnterEvent* event) override;
  void dropEvent(QDropEvent* event) override;

 private:
  friend class ChartSurface;

  // True when the key works inside the panel or the chart.
  bool TakeKey(VirtualKey key, Qt::KeyboardModifiers modifiers = {});
  void TakeKeyboardBack();
  void Arrange();
  void ShowStock(const ViewNotice& notice);
  void SetStock(STKPTR stock);
  void StepStock(int step);
  void TurnPage();
  bool TradesBeside() const;
  void FinishPaging();
  void BindDataAgents(ChartLoad why);

  ChartAgents agents_;
  PriceDisplay price_display_;
  ChartSurface* surface_;
  InfoPanel* panel_;
  TMVCmdBox* chart_box_;
  ChartLines* lines_;
  TradeLines* trade_lines_;
  bool paging_ = false;
  bool printing_ = false;
};

// Two lines across `area` that invert what lies under them; nothing for a point outside it.
void DrawCrossCursor(Canvas& canvas, const Rect& area, QPoint at);

// For paper, where the place of the order panel stays empty: its buttons would come out as blocks.
PaperPicture PictureOfChart(TDrawView& view, QImage sheet, bool rotated);

}  // namespace vexa
