// The view in a pane, as the page and the frame see it. A bare one is the empty pane.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>

#include <QWidget>

#include "platform/os/messages.h"
#include "views/panes/back_history.h"
#include "views/panes/pane_names.h"
#include "views/records/view_data.h"
#include "views/view_notice.h"

namespace vexa {

enum class ChartCycle : uint8_t;
enum class Command : uint8_t;
enum class ChartSetting;
class TMenuItem;
class TMultiViewMain;
class TMVCmdBox;

// What belongs to a pane rather than to the view that it shows at the moment.
struct PaneState {
  MVCDATA_17 data;
  // Among those that the page was opened with.
  std::optional<size_t> place = {};
  BackHistory history;
  // Until the user chooses others here, each K-line chart opens with the formulas of the settings.
  bool usual_formulas = !data.NamesFormulas();
};

enum class NewsMode { kWebPage = 0, kDefaultNews = 1 };

struct ViewSetup {
  TMultiViewMain& page;
  VIEW_ATTR_15 attr = {};
  // Null for a new pane.
  std::shared_ptr<PaneState> pane;
  NewsMode news_mode = NewsMode::kDefaultNews;
};

// A view that is replaced or closed leaves the page at once, but is deleted only when no menu or
// dialog runs any more. So `this` stays valid throughout its own handlers; see closed().
class TMultiViewChild : public QWidget {
  Q_OBJECT

 public:
  explicit TMultiViewChild(const ViewSetup& setup);

  // Must not add views to the page or remove any.
  virtual void Notify(const ViewNotice&) {}
  virtual void Print() {}
  // Runs once the view has its real size, and again when the frame asks.
  virtual void InitView() {}
  virtual void ApplyStyle();
  // Adds the instruments whose quotes the view shows.
  virtual void CollectStocks(std::set<STKMS>&) const {}
  virtual void OnActivated() {}
  // The user has pointed at attr().stock.
  void SyncOrderPanel();
  virtual void UpdateFrameCommands();

  // The user comes back to this list, and has turned to that instrument since.
  virtual void ComeBackTo(STKPTR /*stock*/) {}

  // After the settings have changed.
  virtual void ReloadViewOptions() { attr_.LoadPropertyFlags(); }
  virtual void OnChartSettingChanged(ChartSetting) {}
  // Brings attr() and the pane's data up to date, before they are saved or handed on.
  virtual void StoreViewData();
  // The instruments that a chart opened from this view steps through.
  virtual StockList CurrentStockList() const;
  // For trend views: between ticks and minutes.
  virtual void SetTickMode(bool on);
  // For K-line views. A free period asks for its length.
  virtual void SwitchPeriod(ChartCycle) {}
  virtual void SetPaneIndicator(GbkView /*name*/) {}
  // The commands that work inside a view. It ignores those of other kinds of view.
  virtual void RunCommand(Command) {}
  // Whether the view has a use of its own for a key just now, which comes before any hot key.
  virtual bool KeepsKey(const QKeyEvent& /*key*/) const { return false; }

  // The user has deleted that block.
  virtual void OnBlockDeleted(BlockId) {}
  // The market has started a new day, and its quotes are cleared.
  virtual void OnMarketReset(uint8_t /*market_index*/) { update(); }
  // A market's name table is replaced between the two, and instruments and blocks may move. These
  // find those of the view, and of what its pane goes back to.
  virtual void BeforeBlocksRebuilt();
  virtual void AfterBlocksRebuilt(uint8_t market_index);
  // The links are up again, and all quotes are cleared.
  virtual void ResumeAfterReconnect() {}
  void SetWebAddress(const WebAddress& address) { attr_.web_address = address; }
  // By the user's click. One in a chart points at its instrument.
  void Activate();
  // Has the page run one of the pane messages, such as Msg::kZoomPane, for this view.
  void PostToPage(Msg command);

  TMultiViewMain& page() const { return page_; }
  Handle handle() const { return mailbox_.handle(); }
  const VIEW_ATTR_15& attr() const { return attr_; }
  ViewType type() const { return attr_.type; }
  // Whether attr().stock is the user's choice, and not just where a list or a timer has come to.
  // Before the trade login it always counts as that.
  bool IsStockChosen() const;
  // That instrument, or else the one that is being traded.
  STKPTR CurrentStock() const;
  // The same, but a row that a list has only come to never counts. There may be none.
  STKPTR ChosenStock() const;
  // Gives a view that follows in its pane, or is opened from it, that instrument, or what both of
  // them show, with its block and its place in the list that it was chosen from.
  void PassOnTo(VIEW_ATTR_15& next) const;
  PaneState& pane() const { return *pane_; }
  // What a look in this view has covered, or null.
  VIEW_ATTR_15* covered() const { return pane_->history.CoveredBy(attr_); }
  TMVCmdBox& command_box() const { return *command_box_; }
  // Tags the view's requests to the server. It stays with the pane when the view is replaced.
  uint32_t number() const { return number_; }

  // A linked view follows the instruments that are chosen in other views.
  bool linked() const { return linked_; }
  void set_linked(bool linked) { linked_ = linked; }
  // The linked charts turn to what the user has come to in one of them or in a list.
  void LeadLinkedCharts() const;
  // Turns to the record's instrument, its block and its list.
  void ShowStockOf(const VIEW_ATTR_15& attr);
  bool active() const;
  bool zoomed() const;
  bool initialised() const { return initialised_; }
  // It has left the page, and gets no more messages.
  bool closed() const { return !IsAlive(handle()); }

 protected:
  // The view is leaving the page: stop timers and give back what others hold for it.
  virtual void OnClose() {}

  // These add the submenus 变换画面 and 切分窗口 as they are at this moment.
  TMenuItem& AddShiftMenu(TMenuItem& menu);
  TMenuItem& AddSplitMenu(TMenuItem& menu);
  TMenuItem& AddPaneCommand(TMenuItem& menu, const QString& caption, Msg command);

  // For a list that opens: it stands on the contract that is being traded. `lists` tells whether it
  // has an instrument. Without that one, no row is chosen.
  void ChooseTradedStock(const std::function<bool(STKPTR)>& lists);

  // For a view that is about to follow others: if that begins a look, it comes back afterwards.
  void RememberBeforeLook(const ViewNotice& notice);

  // Paints a framed text on the theme's background.
  void PaintHint(const QString& text);

  void contextMenuEvent(QContextMenuEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  bool event(QEvent* event) override;
  bool focusNextPrevChild(bool next) override;

  VIEW_ATTR_15 attr_;
  Mailbox mailbox_;

 private:
  friend class TMultiViewMain;

  void Initialise();
  void Close();
  void PlaceCommandBox();

  TMultiViewMain& page_;
  std::shared_ptr<PaneState> pane_;
  PaneNames names_;
  TMVCmdBox* command_box_ = nullptr;
  uint32_t number_;
  bool linked_;
  bool initialised_ = false;
  // An order entry that is still empty takes what this view was saved with.
  bool fills_order_entry_ = false;
};

}  // namespace vexa
