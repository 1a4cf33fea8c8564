#include "views/panes/multi_view_main.h"

#include <QMouseEvent>

#include "platform/os/prompt.h"
#include "ui/skin/skin.h"
#include "views/child_view.h"
#include "views/modal_scope.h"
#include "views/panes/command_box.h"
#include "views/panes/going_back.h"
#include "views/panes/splitter_drag.h"
#include "views/panes/view_switching.h"
#include "views/typing.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

constexpr float kHalf = 0.5f;
constexpr int kBorderThickness = 2;

void PaintBorder(Canvas& canvas, const TMultiViewChild& view) {
  const SkinColors& colors = CurrentSkin().colors;
  const Rect frame = Rect(view.geometry()).Inset(-kBorderThickness);
  if (view.active() || view.zoomed()) {
    canvas.Frame(frame, colors.active_sub_wnd_border);
    canvas.Frame(frame.Inset(1), colors.active_sub_wnd_border);
    return;
  }
  canvas.Frame(frame, colors.sub_wnd_border);
  if (view.type() == ViewType::kReport) canvas.Frame(frame.Inset(1), colors.sub_wnd_border_inner);
}

PaneRecords RecordsOf(const TMultiViewChild& view, const VIEW_ATTR_15& attr) {
  PaneRecords records{attr, view.pane().data};
  records.attr.NoteWhetherChosen();
  records.attr.was_active = view.active();
  return records;
}

PageNode Describe(const PaneNode& node, bool with_looks) {
  PageNode page{node.side, node.ratio};
  if (node.view) {
    node.view->StoreViewData();
    const bool ends_look = !with_looks && node.view->linked() && node.view->covered();
    page.pane = RecordsOf(*node.view, ends_look ? *node.view->covered() : node.view->attr());
  } else if (node.IsLeaf()) {
    page.pane.emplace();
  } else {
    page.children = {Describe(*node.first, with_looks), Describe(*node.second, with_looks)};
  }
  return page;
}

// Brings a shipped page up to date with how the user has left its panes.
class ShippedPanes {
 public:
  explicit ShippedPanes(const PaneTree& tree) : leaves_(tree.Leaves()) {
    for (const PaneNode* leaf : leaves_) {
      if (leaf->view && leaf->view->linked() && IsChart(leaf->view->type())) {
        linked_chart_ = leaf->view;
      }
    }
  }

  // Returns one of them that is still there.
  const PaneNode* Update(PageNode& page) {
    if (page.pane) {
      const PaneNode* leaf = LeafAt(next_place_++);
      UpdatePane(*page.pane, leaf ? leaf->view : nullptr);
      return leaf;
    }
    const PaneNode* first = Update(page.children[0]);
    const PaneNode* second = Update(page.children[1]);
    if (first && second) UpdateBorder(page, *first, *second);
    return first ? first : second;
  }

 private:
  const PaneNode* LeafAt(size_t place) const {
    const auto leaf = std::ranges::find_if(leaves_, [place](const PaneNode* node) {
      return node->view && node->view->pane().place == place;
    });
    return leaf == leaves_.end() ? nullptr : *leaf;
  }

  // `view` is null if the user has closed it.
  void UpdatePane(PaneRecords& pane, TMultiViewChild* view) const {
    const ViewType type = pane.attr.type;
    const bool is_there = view && view->type() == type;
    if (view) {
      view->StoreViewData();
      const VIEW_ATTR_15* left = is_there ? &view->attr() : view->pane().history.NewestOfType(type);
      if (left) pane = RecordsOf(*view, *left);
    }
    // He may have turned to another instrument since.
    const bool linked = view ? view->linked() : pane.data.chart.linked != 0;
    const TMultiViewChild* turned = linked && linked_chart_ ? linked_chart_ : view;
    if (!is_there && IsChart(type) && turned && turned->CurrentStock().IsValid()) {
      turned->PassOnTo(pane.attr);
      pane.attr.NoteWhetherChosen();
    }
  }

  // It lies where the ways up from the two panes meet.
  static void UpdateBorder(PageNode& page, const PaneNode& first, const PaneNode& second) {
    for (const PaneNode* left = &first; left; left = left->parent) {
      for (const PaneNode* right = &second; right; right = right->parent) {
        if (left == right || left->parent != right->parent) continue;
        page.children[0].ratio = left->ratio;
        page.children[1].ratio = right->ratio;
        return;
      }
    }
  }

  const std::vector<PaneNode*> leaves_;
  const TMultiViewChild* linked_chart_ = nullptr;
  size_t next_place_ = 0;
};

// Tells a view whether the user came to it from a quote table, directly or through other views.
void NoteOrigin(VIEW_ATTR_15& attr, const VIEW_ATTR_15& origin) {
  const bool from_report =
      origin.type == ViewType::kReport ||
      (origin.type != ViewType::kOptionBoard && origin.property_flags & kOpenedFromReportProperty);
  attr.LoadPropertyFlags();
  attr.property_flags &= ~kOpenedFromReportProperty;
  if (from_report) attr.property_flags |= kOpenedFromReportProperty;
  attr.SavePropertyFlags();  // Nothing of the user's choosing is lost if this fails.
}

// K-lines that open anew are still adjusted as the last ones were.
void NoteOtherChart(VIEW_ATTR_15& attr, VIEW_ATTR_15 left) {
  const bool is_kline = attr.type == ViewType::kKLine;
  const auto& other = attr.other_chart = std::exchange(left.other_chart, nullptr);
  if (is_kline && other && other->type == attr.type && !attr.chart_look.has_value()) {
    attr.chart_look = other->chart_look;
  }
  if (left.type == (is_kline ? ViewType::kTrend : ViewType::kKLine)) {
    attr.other_chart = std::make_shared<const VIEW_ATTR_15>(std::move(left));
  }
}

void RefreshSubscriptions() { Post(FrameHandle(), Msg::kRefreshSubscriptions); }

}  // namespace

TMultiViewMain::TMultiViewMain(ViewHost& host, ViewFactory factory, QWidget* parent)
    : QWidget(parent), host_(host), factory_(std::move(factory)) {
  setObjectName("MultiViewMain");
  setAttribute(Qt::WA_OpaquePaintEvent);
  setMouseTracking(true);
}

TMultiViewMain::~TMultiViewMain() { RetireAll(); }

void TMultiViewMain::ShowPage(const PageNode& top, Path path) {
  RetireAll();
  if (chosen_.IsLook() && !TypesBeside(*this)) HandOver(chosen_.EndLook());
  path_ = std::move(path);
  BuildNode(tree_.top(), top);
  LayoutAll();
  const auto left = std::ranges::find_if(
      views_, [](const TMultiViewChild* view) { return view->attr().was_active; });
  TMultiViewChild& view = left == views_.end() ? *views_.front() : **left;
  ActivateView(view);
  // Beside other views, the user may have turned to something else last.
  view.fills_order_entry_ = views_.size() == 1 && !IsChart(view.type());
}

PageNode TMultiViewMain::DescribePage(bool with_looks) const {
  return Describe(tree_.top(), with_looks);
}

PageNode TMultiViewMain::DescribePageAs(const PageNode& shipped) const {
  PageNode page = shipped;
  ShippedPanes(tree_).Update(page);
  return page;
}

void TMultiViewMain::NotifyViews(const ViewNotice& notice) {
  for (size_t i = views_.size(); i-- > 0;) {
    TMultiViewChild& view = *views_[i];
    if (view.initialised() && view.type() != ViewType::kEmpty) view.Notify(notice);
  }
}

void TMultiViewMain::InitialiseBeforeKey() {
  for (TMultiViewChild* view : views_) {
    if (view->isVisible()) view->Initialise();
  }
}

void TMultiViewMain::CollectStocks(std::set<STKMS>& stocks) const {
  for (const TMultiViewChild* view : views_) {
    if (view->initialised() && (!zoomed_view_ || view->zoomed())) view->CollectStocks(stocks);
  }
}

void TMultiViewMain::ApplyStyle() {
  TChildView::CreateViewFonts();
  std::for_each(views_.rbegin(), views_.rend(), std::mem_fn(&TMultiViewChild::ApplyStyle));
  update();
}

void TMultiViewMain::RunPaneCommand(Msg command, TMultiViewChild& view) {
  if (view.closed()) return;
  switch (command) {
    case Msg::kZoomPane:
    case Msg::kRestorePane:
      return Zoom(view, command == Msg::kZoomPane);
    case Msg::kSplitHorizontally:
      return Split(view, Side::kBottom);
    case Msg::kSplitVertically:
      return Split(view, Side::kRight);
    case Msg::kClosePane:
      return ClosePane(view);
    case Msg::kStepLeft:
    case Msg::kStepRight:
      return StepInChart(view, command == Msg::kStepRight);
    case Msg::kGoBack:
      return GoBack(view);
    default:
      return ChangeContent(view, command);
  }
}

void TMultiViewMain::Split(TMultiViewChild& view, Side side) {
  if (zoomed_view_) return;
  PaneNode& node = *tree_.Find(&view);
  if (node.Extent(side) < 2 * MinimumExtent(side)) {
    return ShowError("已有窗口太小，无法切分。  ", "提示");
  }
  CreateViewInNode(tree_.Split(node, side, kHalf), {*this});
  LayoutAll();
  SetActiveView(view);
}

void TMultiViewMain::ClosePane(TMultiViewChild& view) {
  if (view.zoomed() || views_.size() < 2) return;
  if (view.active()) SetActiveView(*views_[views_.front() == &view ? 1 : 0]);
  tree_.Remove(*tree_.Find(&view));
  Retire(view);
  LayoutAll();
  EndLookUnlessIn(*active_view());
  RefreshSubscriptions();
}

void TMultiViewMain::Zoom(TMultiViewChild& view, bool on) {
  if (view.zoomed() == on) return;
  SetZoomedView(on ? &view : nullptr);
  LayoutAll();
  if (on && !view.active()) LeadTo(view);
  RefreshSubscriptions();
}

TMultiViewChild& TMultiViewMain::ReplaceView(TMultiViewChild& old_view, VIEW_ATTR_15 attr,
                                             NewsMode news_mode) {
  if (old_view.closed()) return old_view;
  old_view.StoreViewData();
  if (active_view() && !IsQuoteList(attr.type)) NoteOrigin(attr, active_view()->attr());
  if (!factory_.Knows(attr.type)) attr = DefaultViewAttr(ViewType::kReport);
  NoteOtherChart(attr, old_view.attr());

  TMultiViewChild& view =
      CreateViewInNode(*tree_.Find(&old_view), {*this, attr, old_view.pane_, news_mode});
  view.linked_ = old_view.linked_;
  view.number_ = old_view.number_;
  if (old_view.zoomed()) SetZoomedView(&view);
  LayoutAll();
  if (old_view.active()) ActivateView(view);
  // Behind a zoomed view, too, it follows the others from now on.
  if (view.isHidden() && old_view.initialised()) {
    view.setGeometry(old_view.geometry());
    Post(view.handle(), Msg::kInitView);
  }

  view.pane().history.Remember(old_view.attr());
  Retire(old_view);
  return view;
}

void TMultiViewMain::LeadTo(TMultiViewChild& view) {
  std::vector<TMultiViewChild*> way = way_;
  way.erase(std::ranges::find(way, &view), way.end());
  way.push_back(&view);
  SetActiveView(view);
  // A code that was being typed may have put another view in its place.
  if (view.closed()) return;
  way_ = std::move(way);
  ActivateView(view);
}

void TMultiViewMain::ActivateView(TMultiViewChild& view) {
  // Without a click, a look is still for what was chosen before it, also as it ends.
  const auto looks = [](const TMultiViewChild* shown) { return shown && shown->covered(); };
  const bool looks_on = chosen_.IsLook() && (looks(&view) || looks(active_view()));
  view.attr().stock_chosen && !looks_on ? view.Activate() : SetActiveView(view);
  EndLookUnlessIn(view);
}

void TMultiViewMain::HandOver(STKPTR stock) {
  if (!stock.IsValid()) return;
  if (IsOnlyWatched(stock)) ChooseUnderLooks(*this);
  if (!chosen_.IsLook() && active_view()) look_began_in_ = active_view()->number();
  chosen_.TurnTo(stock);
  Q_EMIT InstrumentChosen(stock);
}

void TMultiViewMain::OnTradeLogin(bool logged_in) {
  const STKPTR stock = chosen_.Get();
  if (logged_in && stock.IsValid()) Q_EMIT InstrumentChosen(stock);
  // The lists highlight something else now.
  for (QWidget* part : findChildren<QWidget*>()) part->update();
}

TMultiViewChild* TMultiViewMain::FindViewOfType(ViewType type, Among among) const {
  const auto qualifies = [=](const TMultiViewChild* view) {
    return view && view->type() == type && (among == Among::kAll || view->linked());
  };
  if (qualifies(active_view())) return active_view();
  const auto found = std::ranges::find_if(views_, qualifies);
  return found == views_.end() ? nullptr : *found;
}

void TMultiViewMain::paintEvent(QPaintEvent*) {
  if (!std::exchange(was_painted_, true)) InitialiseShownViews();
  Canvas canvas(this);
  canvas.Fill(rect(), ThemeColors[ThemeColor::kBackground]);
  for (const TMultiViewChild* view : views_) {
    if (!view->isHidden()) PaintBorder(canvas, *view);
  }
}

void TMultiViewMain::resizeEvent(QResizeEvent*) { LayoutAll(); }

void TMultiViewMain::showEvent(QShowEvent*) { LayoutAll(); }

void TMultiViewMain::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton || zoomed_view_) return;
  if (const auto edge = tree_.EdgeAt(event->pos())) {
    drag_ = std::make_unique<SplitterDrag>(*this, tree_, *edge, event->pos());
  }
}

void TMultiViewMain::mouseMoveEvent(QMouseEvent* event) {
  if (drag_) {
    if (event->buttons() == Qt::LeftButton) drag_->MoveTo(event->pos());
    return;
  }
  const auto edge = zoomed_view_ ? std::nullopt : tree_.EdgeAt(event->pos());
  setCursor(!edge ? Qt::ArrowCursor : IsSideways(edge->side) ? Qt::SplitHCursor : Qt::SplitVCursor);
}

void TMultiViewMain::mouseReleaseEvent(QMouseEvent* event) {
  if (drag_ && event->button() == Qt::LeftButton) LayoutAll();
}

void TMultiViewMain::SetActiveView(TMultiViewChild& view) {
  if (active_view() != &view) {
    way_ = {&view};
    view.OnActivated();
    setFocusProxy(&view);
    view.setFocus();
    update();
    host_.ShowViewCommands(view.type());
    view.UpdateFrameCommands();
  } else if (IsChart(view.type()) || view.type() == ViewType::kRanking) {
    view.setFocus();
  }
  SetTextFieldOwnsKeyboard(false);
}

void TMultiViewMain::SetZoomedView(TMultiViewChild* view) {
  if (zoomed_view_)
    zoomed_view_->command_box().ReplaceCell(CommandCell::kRestore, CommandCell::kZoom);
  zoomed_view_ = view;
  if (zoomed_view_)
    zoomed_view_->command_box().ReplaceCell(CommandCell::kZoom, CommandCell::kRestore);
}

void TMultiViewMain::BuildNode(PaneNode& node, const PageNode& page) {
  if (page.pane) {
    const auto state = std::make_shared<PaneState>(PaneState{page.pane->data, views_.size()});
    VIEW_ATTR_15 attr = page.pane->attr;
    // The user has turned to the page, and not to what that was saved with.
    const STKPTR traded = chosen_.Traded();
    if (traded.IsValid()) attr.stock_chosen = traded.SameInstrument(attr.stock);
    CreateViewInNode(node, {*this, attr, state, NewsMode::kWebPage});
    return;
  }
  const PageNode& second = page.children[1];
  tree_.Split(node, second.side, second.ratio);
  BuildNode(*node.first, page.children[0]);
  BuildNode(*node.second, second);
}

TMultiViewChild& TMultiViewMain::CreateViewInNode(PaneNode& node, const ViewSetup& setup) {
  node.view = views_.emplace_back(factory_.Create(setup));
  return *node.view;
}

void TMultiViewMain::Retire(TMultiViewChild& view) {
  std::erase(views_, &view);
  std::erase(way_, &view);
  view.Close();
  retired_.Add(&view);
}

void TMultiViewMain::RetireAll() {
  drag_.reset();
  way_.clear();
  zoomed_view_ = nullptr;
  setFocusProxy(nullptr);
  while (!views_.empty()) Retire(*views_.back());
  tree_ = {};
}

void TMultiViewMain::LayoutAll() {
  drag_.reset();
  if (views_.empty()) return;
  tree_.LayoutAll(size());
  const Rect whole_page = Rect(rect()).Adjusted(0, 0, 1, 1);
  for (PaneNode* leaf : tree_.Leaves()) {
    if (leaf->IsVacant()) CreateViewInNode(*leaf, {*this});
    PlaceView(*leaf->view, leaf->view->zoomed() ? whole_page : leaf->rect);
  }
  InitialiseShownViews();
  update();
}

void TMultiViewMain::PlaceView(TMultiViewChild& view, const Rect& pane) {
  if (zoomed_view_ && !view.zoomed()) return view.hide();
  const Rect inside = pane.Adjusted(0, 0, -1, -1).Inset(kBorderThickness);
  view.setGeometry(inside);
  view.show();
}

// Until its first paint the page's size is not the real one: a window is maximised after it is
// shown.
void TMultiViewMain::InitialiseShownViews() {
  if (!was_painted_) return;
  for (const TMultiViewChild* view : views_) {
    if (view->isVisible() && !view->initialised()) Post(view->handle(), Msg::kInitView);
  }
}

}  // namespace vexa
