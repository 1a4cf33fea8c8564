#include "shell/quote_board/quote_board.h"

#include "core/settings/configure_mgr.h"
#include "core/settings/int_setting.h"
#include "core/settings/setting_changes.h"
#include "core/settings/text_setting.h"
#include "core/settings/theme.h"
#include "marketdata/block/block_group.h"
#include "platform/gui/paint/canvas.h"
#include "shell/commands/block_editing.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_layout.h"
#include "shell/frame/frame_page.h"
#include "shell/quote_board/board_cell.h"
#include "shell/quotes/subscription_planner.h"
#include "tradewindow/frame/drag_bar.h"
#include "ui/skin/skin.h"
#include "ui/window/menu_item.h"
#include "views/panes/multi_view_main.h"
#include "views/panes/view_switching.h"

namespace vexa {
namespace {

constexpr IntSetting kBoardShown{ConfigFile::kSetting, "Parameter", "QuoteBoard", 0};
constexpr IntSetting kColumns{ConfigFile::kSetting, "Parameter", "QuoteCol", 2};
constexpr TextSetting kBlockName{ConfigFile::kSetting, "Parameter", "QuoteBlock"};

constexpr int kMaxColumns = 3;
// What the board leaves of the frame's width when that changes, and when columns are chosen.
constexpr int kRoomLeftByResize = 150;
constexpr int kRoomLeftByChoice = 30;
constexpr int kHintMargin = 4;

void DrawHint(Canvas& canvas, const Rect& cell, const QString& hint) {
  canvas.SetFont({});
  canvas.Text(cell.Inset(kHintMargin), hint, ThemeColors[ThemeColor::kInstrumentTitle], kTextWrap);
}

}  // namespace

QuoteBoard::QuoteBoard(FrameHooks& hooks, Mailbox& mailbox, FrameLayout& layout, FramePage& page)
    : page_(page),
      splitter_(new DragBar("Splitter1", [] { return CurrentSkin().colors.splitter; })) {
  setObjectName("DrawGrid1");
  setFrameShape(QFrame::NoFrame);
  setFocusPolicy(Qt::NoFocus);
  SetOptions({.lines = false, .default_drawing = false, .scroll_bars = {}});
  SetFixedCols(0);
  SetFixedRows(0);
  splitter_->setFixedWidth(DragBar::kThickness);
  layout.Place(FramePlace::kQuoteBoard, *splitter_);
  layout.Place(FramePlace::kQuoteBoard, *this);

  connect(this, &TDrawGrid::OnDrawCell, this, &QuoteBoard::DrawItem);
  connect(this, &TDrawGrid::OnMouseWheel, this, [](int, bool& handled) { handled = true; });
  connect(this, &TDrawGrid::OnMouseDown, this, [this](Qt::MouseButton button, QPoint point) {
    if (button == Qt::RightButton) PopUpMenu(mapToGlobal(point));
    if (button == Qt::LeftButton) page_->HandOver(AimedItem(point));
  });
  connect(this, &TDrawGrid::OnDblClick, this,
          [this](QPoint point) { OpenChart(AimedItem(point)); });
  connect(splitter_, &DragBar::Dragged, this, &QuoteBoard::DragSplitterTo);
  connect(splitter_, &DragBar::Dropped, this, &QuoteBoard::FitColumnsToWidth);
  JoinFrame(hooks, mailbox);
}

void QuoteBoard::JoinFrame(FrameHooks& hooks, Mailbox& mailbox) {
  hooks.creation.Add(CreationStage::kBars, [this] { LoadSettings(); });
  hooks.closing.Add(CloseStage::kSettings, [this] { SaveSettings(); });
  hooks.style_changed.Add([this] { MeasureQuoteBoard(); });
  hooks.page_window_made.Add([this] { page_->installEventFilter(splitter_); });
  hooks.resized.Add([this] { FitColumnsToFrame(); });

  hooks.subscription_sources.Add([this](WantedStocks& wanted) {
    for (const STKPTR item : ShownItems()) wanted.AddSubscription(item);
  });
  hooks.quote.Add(QuoteStage::kQuoteBoard,
                  [this](const QuoteUpdate& in) { RepaintQuoteBoardItem(in.stock); });
  hooks.batch_end.Add([this] { update(std::exchange(changed_, {})); });
  hooks.quotes_cleared.Add([this](uint8_t) { update(); });

  hooks.before_views_notified.Add([this](const ViewNotice& notice) {
    if (notice.code != NoticeCode::kBlocksChanged) return;
    KeepPlaces();
    LayoutQuoteBoard();
  });
  hooks.before_blocks_rebuilt.Add([this](uint8_t) { block_name_ = NameOfBlock(); });
  hooks.after_blocks_rebuilt.Add([this](uint8_t) {
    places_.Forget();
    FindBlock(block_name_);
  });
  mailbox.On<BlockDeleted>([this](const BlockDeleted& deleted) {
    if (deleted.block == block_id_) SetBlock(BlockId::kNone);
  });
}

void QuoteBoard::LoadSettings() {
  SetColCount(std::clamp(kColumns.Get(), 1, kMaxColumns));
  MeasureQuoteBoard();
  FindBlock(kBlockName.Get());
  Show(kBoardShown.IsOn());
}

void QuoteBoard::SaveSettings() const {
  ParameterChanges()
      .SetInt(kBoardShown.key, Shown())
      .SetInt(kColumns.key, ColCount())
      .SetString(kBlockName.key, NameOfBlock())
      .SaveOrTell();
}

void QuoteBoard::Show(bool shown) {
  setVisible(shown);
  splitter_->setVisible(shown);
  SetColumns(ColCount());
}

const BLOCK* QuoteBoard::block() const {
  return block_id_ == BlockId::kNone ? nullptr : Blocks().FindBlockById(block_id_);
}

Gbk QuoteBoard::NameOfBlock() const { return block() ? block()->name.view() : GbkView(); }

void QuoteBoard::FindBlock(GbkView name) {
  const BLOCK* found = name.empty() ? nullptr : Blocks().FindBlockByName(name);
  SetBlock(found ? found->id : BlockId::kNone);
}

void QuoteBoard::SetBlock(BlockId block) {
  block_id_ = block;
  LayoutQuoteBoard();
}

void QuoteBoard::MeasureQuoteBoard() {
  const QSize cell = BoardCellSize();
  SetColor(ThemeColors[ThemeColor::kTableBackground]);
  SetDefaultColWidth(cell.width());
  SetDefaultRowHeight(cell.height());
  SetColumns(ColCount());
}

void QuoteBoard::SetColumns(int count) {
  setFixedWidth(count * DefaultColWidth());
  const QSignalBlocker no_click(this);
  SetColCount(count);
  LayoutQuoteBoard();
}

void QuoteBoard::DragSplitterTo(QPoint global) {
  const int left = window()->mapFromGlobal(global).x() + DragBar::kThickness;
  const int end = window()->contentsRect().right() + 1;
  setFixedWidth(std::max(end - std::max(left, kRoomLeftByResize), 1));
}

void QuoteBoard::FitColumnsToWidth() {
  const int dragged_to = std::max(width(), DefaultColWidth());
  SetColumns(std::min(dragged_to / DefaultColWidth(), kMaxColumns));
  setFixedWidth(dragged_to);
}

void QuoteBoard::FitColumnsToFrame() {
  const int fitting = (window()->width() - kRoomLeftByResize) / DefaultColWidth();
  SetColumns(Shown() ? std::clamp(fitting, 1, ColCount()) : ColCount());
}

void QuoteBoard::LayoutQuoteBoard() {
  const int items = block() ? static_cast<int>(block()->items.size()) : 0;
  const int needed = (items + ColCount() - 1) / ColCount();
  const QSignalBlocker no_click(this);
  SetRowCount(std::max(std::min(needed, height() / DefaultRowHeight()), 1));
  SetTopRow(0);
  SetLeftCol(0);
  shown_items_.clear();
  for (int item = 0; Shown() && item < std::min(ColCount() * RowCount(), items); ++item) {
    shown_items_.push_back(block()->items[item].ToStkPtr());
  }
  update();
  Post(FrameHandle(), Msg::kRefreshSubscriptions);
}

void QuoteBoard::resizeEvent(QResizeEvent* event) {
  TDrawGrid::resizeEvent(event);
  LayoutQuoteBoard();
}

void QuoteBoard::DrawItem(Canvas& canvas, int col, int row, const Rect& cell) const {
  canvas.Fill(cell, BackColor());
  const size_t item = row * ColCount() + col;
  if (item < shown_items_.size()) {
    DrawBoardCell(canvas, cell, shown_items_[item]);
    // Neighbours share one line.
    canvas.Frame(cell.Adjusted(col > 0 ? -1 : 0, row > 0 ? -1 : 0, 0, 0),
                 ThemeColors[ThemeColor::kBoardBorder]);
  } else if (item == 0) {
    DrawHint(canvas, cell,
             block() ? "请向报价排板块中添加品种。" : "点击鼠标右键，在弹出的菜单中指定窗口内容。");
  }
}

void QuoteBoard::RepaintQuoteBoardItem(STKPTR stock) {
  int cell = 0;
  for (const STKPTR item : ShownItems()) {
    if (item.SameInstrument(stock)) {
      changed_ |= QRect(CellRect(cell % ColCount(), cell / ColCount()));
    }
    ++cell;
  }
}

void QuoteBoard::PopUpMenu(QPoint global) {
  TMenuItem menu;
  menu.Add("选择商品(&B)", [this] { ChooseBlock(); }).SetName("N34");
  menu.AddSeparator();
  for (int count = 1; count <= kMaxColumns; ++count) {
    const auto choose = [this, count] {
      if (count * DefaultColWidth() < window()->width() - kRoomLeftByChoice) SetColumns(count);
    };
    menu.Add(QString("%1列(&%1)").arg(count), choose)
        .SetRadioItem()
        .SetChecked(count == ColCount());
  }
  menu.AddSeparator();
  menu.Add("关闭(&C)", [this] { Show(false); }).SetName("N41");
  InvokePopupCommand(TrackPopupMenu(menu, global, this));
}

void QuoteBoard::ChooseBlock() {
  const std::optional<BlockId> chosen = PickOrEditUserBlock(*window(), page_, "选择报价排板块");
  if (chosen && Blocks().FindBlockById(*chosen)) SetBlock(*chosen);
}

void QuoteBoard::KeepPlaces() {
  std::vector<PlacesBefore::Place> places;
  for (int cell = 0; const STKPTR item : shown_items_) {
    places.push_back({CellRect(cell % ColCount(), cell / ColCount()), item});
    ++cell;
  }
  places_.Keep(std::move(places));
}

STKPTR QuoteBoard::AimedItem(QPoint point) const {
  const GridCell cell = MouseToCell(point);
  const size_t item = cell.row * ColCount() + cell.col;
  const bool on_item = cell.IsValid() && item < shown_items_.size();
  return places_.Aimed(point, on_item ? shown_items_[item] : STKPTR());
}

void QuoteBoard::OpenChart(STKPTR stock) {
  if (!block() || !stock.IsValid()) return;
  const std::vector<BLKSTKPTR>& items = block()->items;
  const auto place = std::find(items.begin(), items.end(), stock);
  const StockList list = place == items.end()
                             ? StockList()
                             : StockListOf(items, static_cast<int>(place - items.begin()));
  Send(FrameHandle(), OpenViewRequest{PreferredChartOf(stock, block_id_, list)});
}

}  // namespace vexa
