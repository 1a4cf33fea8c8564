#include "views/panes/multi_view_child.h"

#include <QContextMenuEvent>
#include <QLayout>

#include "core/keys/hot_keys.h"
#include "marketdata/block/block_group.h"
#include "ui/window/keyboard.h"
#include "ui/window/menu_item.h"
#include "views/modal_scope.h"
#include "views/panes/command_box.h"
#include "views/panes/multi_view_main.h"
#include "views/panes/web_address_dialog.h"
#include "views/typing.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

// A view numbers its own requests from its number upwards.
constexpr uint32_t kNumbersPerView = 16;

constexpr int kHintOffset = 15;
constexpr int kHintRightMargin = 30;
constexpr int kHintWidth = 135;
constexpr int kHintPadding = 5;

constexpr struct {
  const char* name;
  const char* caption;
  Msg command;
  bool ends_group = false;
} kShiftItems[] = {
    {"NMVCReport", "报价画面(&P)", Msg::kShowQuoteTable},
    {"N1TStlReport", "期权报价(&O)", Msg::kShowOptionBoard, true},
    {"NMVCTick", "闪电图(&T)", Msg::kShowTickChart},
    {"NMVCMin", "分时图(&M)", Msg::kShowTrendChart},
    {"NMVCDay", "K线图(&K)", Msg::kShowKLineChart, true},
    {"NMVCBG", "背景资料(&B)", Msg::kShowBackground},
    {"NMVCNEWS", "新闻画面(&N)", Msg::kShowNews},
    {"NMVCWeb", "Web页面(&W)", Msg::kShowWebPage},
};

uint32_t NextViewNumber() {
  static uint32_t next = 1;
  return std::exchange(next, next + kNumbersPerView);
}

// None in a list that lacks the instrument.
StockList PlaceInList(StockList list, STKPTR stock) {
  if (!list.items) return {};
  const std::vector<STKPTR>& items = *list.items;
  const auto is_wanted = [stock](STKPTR item) { return item.SameInstrument(stock); };
  if (list.current < std::ssize(items) && is_wanted(items[list.current])) return list;
  const auto place = std::ranges::find_if(items, is_wanted);
  list.current = static_cast<int>(place - items.begin());
  return place == items.end() ? StockList() : list;
}

}  // namespace

TMultiViewChild::TMultiViewChild(const ViewSetup& setup)
    : QWidget(&setup.page),
      attr_(setup.attr),
      page_(setup.page),
      pane_(setup.pane ? setup.pane
                       : std::make_shared<PaneState>(PaneState{MVCDATA_17::ForNewPane()})),
      number_(NextViewNumber()),
      linked_(pane_->data.chart.linked) {
  attr_.stock_chosen &= FollowsStockList(type());  // A list has yet to find its own.
  attr_.LoadPropertyFlags();
  pane_->data.property_flags = attr_.property_flags;
  if (pane_->usual_formulas) pane_->data.ForgetFormulas();
  command_box_ = new TMVCmdBox(*this, {CommandCell::kZoom});
  setCursor(Qt::ArrowCursor);  // Not the page's splitter cursor.
  setFocusPolicy(Qt::ClickFocus);
  mailbox_.On(Msg::kInitView, [this] { Initialise(); });
}

void TMultiViewChild::ApplyStyle() {
  command_box_->UpdateColors();
  update();
}

void TMultiViewChild::BeforeBlocksRebuilt() { names_.Note(attr_, pane()); }

void TMultiViewChild::AfterBlocksRebuilt(uint8_t) {
  names_.FindAgain(attr_, pane());
  update();
}

void TMultiViewChild::SyncOrderPanel() {
  attr_.stock_chosen = true;
  page_.HandOver(attr_.stock);
}

bool TMultiViewChild::IsStockChosen() const {
  return attr_.stock_chosen || !page_.chosen().HasOrderEntry();
}

STKPTR TMultiViewChild::CurrentStock() const {
  const STKPTR chosen = ChosenStock();
  return chosen.IsValid() ? chosen : attr_.stock;
}

STKPTR TMultiViewChild::ChosenStock() const {
  return attr_.stock_chosen ? attr_.stock : page_.chosen().Traded();
}

// What a chart shows stays in sight, though a timer has turned to it. It is not traded for that.
void TMultiViewChild::PassOnTo(VIEW_ATTR_15& next) const {
  const STKPTR current = CurrentStock();
  const bool stays = FollowsStockList(type()) && FollowsStockList(next.type);
  next.MoveOnTo(stays && attr_.stock.IsValid() ? attr_.stock : current);
  next.stock_chosen = next.stock.SameInstrument(current);
  next.current_block = next.stock.SameInstrument(attr_.stock)
                           ? attr_.current_block
                           : Blocks().FindBlockOfStock(next.stock);
  next.stock_list = PlaceInList(CurrentStockList(), next.stock);
}

void TMultiViewChild::LeadLinkedCharts() const {
  const bool leads = IsQuoteList(type()) || (IsChart(type()) && linked_);
  if (!leads || !attr_.stock_chosen) return;
  for (TMultiViewChild* chart : page_.views()) {
    const bool follows = chart->linked() && IsChart(chart->type());
    if (follows && !chart->attr().stock.SameInstrument(attr_.stock)) chart->ShowStockOf(attr_);
  }
}

void TMultiViewChild::ShowStockOf(const VIEW_ATTR_15& attr) {
  Notify({.code = NoticeCode::kShowStock,
          .stock = attr.stock,
          .block = attr.current_block,
          .source = &attr,
          .by_timer = !attr.stock_chosen});
}

void TMultiViewChild::ChooseTradedStock(const std::function<bool(STKPTR)>& lists) {
  const STKPTR traded = page_.chosen().Traded();
  const bool was_chosen = fills_order_entry_ && !(attr_.flags & kStockNotChosenFlag);
  const STKPTR wanted = was_chosen && !traded.IsValid() ? attr_.stock : traded;
  attr_.stock_chosen = wanted.IsValid() && lists(wanted);
  if (attr_.stock_chosen) attr_.stock = wanted;
}

void TMultiViewChild::UpdateFrameCommands() { page_.host().ReleasePeriodButtons(false); }

void TMultiViewChild::StoreViewData() {
  if (type() == ViewType::kReport) pane_->data.StoreReport(attr_);
  pane_->data.chart.linked = linked_;
}

StockList TMultiViewChild::CurrentStockList() const {
  return FollowsStockList(type()) ? attr_.stock_list : StockList();
}

void TMultiViewChild::SetTickMode(bool on) {
  attr_.flags = on ? attr_.flags | kTickModeFlag : attr_.flags & ~kTickModeFlag;
  update();
}

void TMultiViewChild::Activate() {
  if (closed()) return;
  page_.SetActiveView(*this);
  // A click on a look is for the chart that it has covered, whatever was chosen beside it.
  const VIEW_ATTR_15* earlier = covered();
  if (IsChart(type()) && earlier && FollowsStockList(earlier->type)) page_.HandOver(earlier->stock);
  if (IsChart(type())) SyncOrderPanel();
}

void TMultiViewChild::RememberBeforeLook(const ViewNotice& notice) {
  const bool is_listed = notice.source && notice.source->stock_list.items;
  if (notice.by_timer || is_listed || !IsOnlyWatched(notice.stock) || IsLook(attr_)) return;
  if (notice.stock.SameInstrument(attr_.stock)) return;
  StoreViewData();
  // The minutes of a past day give way to their K-lines.
  const std::vector<VIEW_ATTR_15>& earlier = pane_->history.records();
  const bool shows_past_day = attr_.flags & kRecalledTrendFlag && !earlier.empty();
  if (shows_past_day && earlier.back().type == ViewType::kKLine) {
    attr_.flags &= ~kRecalledTrendFlag;
  } else {
    pane_->history.Remember(attr_);
  }
}

void TMultiViewChild::PostToPage(Msg command) {
  PostTask(handle(), [this, command] { page_.RunPaneCommand(command, *this); });
}

bool TMultiViewChild::active() const { return page_.active_view() == this; }

bool TMultiViewChild::zoomed() const { return page_.zoomed_view() == this; }

TMenuItem& TMultiViewChild::AddShiftMenu(TMenuItem& menu) {
  TMenuItem& shift = menu.Add("变换画面(&P)").SetName("NMVCShift");
  for (const auto& [name, caption, command, ends_group] : kShiftItems) {
    if (command == Msg::kShowWebPage && !WebPagesEnabled()) continue;
    AddPaneCommand(shift, caption, command).SetName(name);
    if (ends_group) shift.AddSeparator();
  }
  return shift;
}

TMenuItem& TMultiViewChild::AddSplitMenu(TMenuItem& menu) {
  TMenuItem& split = menu.Add("切分窗口(&D)").SetName("NMVCSplit");
  AddPaneCommand(split, "横切(&H)", Msg::kSplitHorizontally).SetName("NHMVCSplit");
  AddPaneCommand(split, "竖切(&V)", Msg::kSplitVertically).SetName("NVMVCSplit");
  return split;
}

TMenuItem& TMultiViewChild::AddPaneCommand(TMenuItem& menu, const QString& caption, Msg command) {
  return menu.Add(caption, [this, command] { PostToPage(command); });
}

void TMultiViewChild::PaintHint(const QString& text) {
  Canvas canvas(this);
  const Color background = ThemeColors[ThemeColor::kBackground];
  const Color ink = background ^ Color::kWhite;
  canvas.Fill(rect(), background);

  const int hint_width = std::min(kHintWidth, width() - kHintOffset - kHintRightMargin);
  const int lines = canvas.font().Wrapped(text, hint_width).size();
  const Rect hint({kHintOffset, kHintOffset}, QSize(hint_width, lines * canvas.TextHeight()));
  canvas.Text(hint, text, ink, kTextWrap);
  canvas.Frame(hint.Inset(-kHintPadding), ink);
}

void TMultiViewChild::contextMenuEvent(QContextMenuEvent* event) {
  TPopupMenu menu(this);
  menu.SetName("MVCPM1");
  AddShiftMenu(menu);
  menu.AddSeparator();
  AddSplitMenu(menu);
  AddPaneCommand(menu, CaptionWithHotKey("关闭窗口", Command::kClosePane), Msg::kClosePane)
      .SetName("NMVCClose");
  menu.Popup(event->globalPos());
}

void TMultiViewChild::mousePressEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) Activate();
}

void TMultiViewChild::paintEvent(QPaintEvent*) {
  if (type() == ViewType::kEmpty) PaintHint("点击鼠标右键，在弹出的菜单中指定窗口内容。");
}

bool TMultiViewChild::event(QEvent* event) {
  if (event->type() == QEvent::Resize) PlaceCommandBox();
  return QWidget::event(event);
}

// Beyond the pane, the keys would act on one that is not marked active.
bool TMultiViewChild::focusNextPrevChild(bool next) {
  TabWithin(*this, next);
  return true;
}

void TMultiViewChild::Initialise() {
  if (std::exchange(initialised_, true)) return;
  if (layout()) layout()->activate();
  InitView();
  const bool fills_order_entry =
      std::exchange(fills_order_entry_, false) && !page_.chosen().Traded().IsValid();
  if (fills_order_entry && attr_.stock_chosen && !TypesBeside(*this)) page_.HandOver(attr_.stock);
  command_box_->raise();
  Post(FrameHandle(), Msg::kRefreshSubscriptions);
}

void TMultiViewChild::Close() {
  mailbox_.Close();
  OnClose();
  hide();
}

void TMultiViewChild::PlaceCommandBox() {
  command_box_->MoveTo(width() - command_box_->StripWidth(), 1);
}

}  // namespace vexa
