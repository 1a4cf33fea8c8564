// The page window: a tree of panes, each with a view, of which one is active and one may be zoomed.
//
// What a pane shows next is decided in view_switching.h and going_back.h, and pages are stored by
// page_store.h.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include <QWidget>

#include "views/pages/page_file.h"
#include "views/panes/contract_choice.h"
#include "views/panes/multi_view_child.h"
#include "views/panes/pane_tree.h"
#include "views/panes/retired_views.h"
#include "views/records/stored_fields.h"
#include "views/view_factory.h"
#include "views/view_host.h"

namespace vexa {

class SplitterDrag;

// What brings a page back as the user left it, beside its file.
struct LeftPage {
  // A shipped one's file stays as it is.
  Bytes shipped;
  // By pane.
  std::vector<UnfiledAttr> panes;
};

class TMultiViewMain : public QWidget {
  Q_OBJECT

 public:
  // It has no pane until it is given a page. `host` must outlive it.
  TMultiViewMain(ViewHost& host, ViewFactory factory, QWidget* parent = nullptr);
  ~TMultiViewMain() override;

  ViewHost& host() const { return host_; }
  // In the order of their creation.
  const std::vector<TMultiViewChild*>& views() const { return views_; }
  TMultiViewChild* active_view() const { return way_.empty() ? nullptr : way_.back(); }
  TMultiViewChild* zoomed_view() const { return zoomed_view_; }

  // The file that the page is saved to: kDefaultPagePath when it came from none, and empty for a
  // new page.
  const Path& path() const { return path_; }
  void set_path(Path path) { path_ = std::move(path); }

  // Drops every pane and builds these.
  void ShowPage(const PageNode& top, Path path);
  // Without looks, the linked charts are as they will be afterwards.
  PageNode DescribePage(bool with_looks = true) const;
  // With the panes of `shipped`, each as the user left it. What he has put into its place since is
  // left out.
  PageNode DescribePageAs(const PageNode& shipped) const;
  // Those that the user has left, by path.
  std::map<QString, LeftPage>& left_pages() { return left_pages_; }

  // Every initialised view with content, the last first.
  void NotifyViews(const ViewNotice& notice);
  // For a key that comes before the first paint: it finds the views as the user expects them.
  void InitialiseBeforeKey();
  // But for the views that a zoomed one hides.
  void CollectStocks(std::set<STKMS>& stocks) const;
  // After the theme or the skin has changed.
  void ApplyStyle();

  // One of the pane messages: zoom, split, close, change the content, go back.
  void RunPaneCommand(Msg command, TMultiViewChild& view);
  // Opens an empty pane on that side of the view, or tells the user that there is no room.
  void Split(TMultiViewChild& view, Side side);
  // The only pane, and a zoomed one, stay.
  void ClosePane(TMultiViewChild& view);
  void Zoom(TMultiViewChild& view, bool on);
  // Puts a new view into the pane, and the old one's attributes into the pane's back history.
  TMultiViewChild& ReplaceView(TMultiViewChild& old_view, VIEW_ATTR_15 attr,
                               NewsMode news_mode = NewsMode::kDefaultNews);

  // For a command rather than a click: a chart hands over only what the user has chosen.
  void ActivateView(TMultiViewChild& view);
  // Turns to another view for the user, who has not clicked on it. From there, going back leads to
  // where he was.
  void LeadTo(TMultiViewChild& view);
  // Where the user was when the active view was turned to like that, or null.
  TMultiViewChild* led_from() const { return way_.size() > 1 ? way_.end()[-2] : nullptr; }
  // The number of the view where he was when a look began.
  uint32_t look_began_in() const { return look_began_in_; }

  // The user has pointed at this instrument, and the order entry follows: by a click on it, Enter,
  // a typed code, a step from one to the next, or by opening what was asked for it. What opens,
  // comes back, loads, sorts, scrolls or follows a timer only shows in its view. An order entry
  // that is still empty takes what a page was saved with.
  void HandOver(STKPTR stock);
  // After a trade login the order entry takes over what the user has pointed at before.
  void OnTradeLogin(bool logged_in);
  ContractChoice& chosen() { return chosen_; }

  enum class Among { kLinked, kAll };
  // The active view if it qualifies, else the first that does.
  TMultiViewChild* FindViewOfType(ViewType type, Among among) const;

 Q_SIGNALS:
  // By the user, for the order panels.
  void InstrumentChosen(vexa::STKPTR stock);
  // A price in a chart's quote block, never a converted one, and the double click that follows it.
  void PriceChosen(vexa::STKPTR stock, double price);
  void OrderButtonPressed();

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void showEvent(QShowEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  friend void TMultiViewChild::Activate();

  // With the keyboard.
  void SetActiveView(TMultiViewChild& view);
  void SetZoomedView(TMultiViewChild* view);
  void BuildNode(PaneNode& node, const PageNode& page);
  TMultiViewChild& CreateViewInNode(PaneNode& node, const ViewSetup& setup);
  void Retire(TMultiViewChild& view);
  void RetireAll();
  // Also ends a drag, which must not outlive a change of the tree.
  void LayoutAll();
  void PlaceView(TMultiViewChild& view, const Rect& pane);
  void InitialiseShownViews();

  ViewHost& host_;
  ViewFactory factory_;
  Path path_;
  std::map<QString, LeftPage> left_pages_;
  PaneTree tree_;
  std::unique_ptr<SplitterDrag> drag_;
  std::vector<TMultiViewChild*> views_;
  // From the view that the user has turned to himself to the active one.
  std::vector<TMultiViewChild*> way_;
  TMultiViewChild* zoomed_view_ = nullptr;
  ContractChoice chosen_;
  uint32_t look_began_in_ = 0;
  RetiredViews retired_;
  bool was_painted_ = false;
};

}  // namespace vexa
