// How an option board is put together and laid out.
#include <QKeyEvent>

#include "core/saving.h"
#include "quote/option_board/board_grids.h"
#include "quote/option_board/board_header.h"
#include "quote/option_board/board_input.h"
#include "quote/option_board/board_menu.h"
#include "quote/option_board/board_painter.h"
#include "quote/option_board/option_board.h"
#include "quote/sorting/report_sorter.h"
#include "quote/table/report_layout.h"
#include "views/panes/command_box.h"
#include "views/panes/multi_view_main.h"
#include "views/view_paint.h"

namespace vexa {

TReportTStl::TReportTStl(const ViewSetup& setup)
    : TChildView(setup),
      layout_(OpTableDef().MadeSound()),
      header_(new BoardHeader(*this)),
      grids_(std::make_unique<BoardGrids>(*this)),
      painter_(std::make_unique<BoardPainter>(*this)),
      input_(std::make_unique<BoardInput>(*this)) {
  // The step is brought into range first, because ApplyStyle below builds the whole style from it.
  attr_.font_step = std::clamp(attr_.font_step, kSmallestFontStep, kLargestFontStep);
  AttachBoardMenu(*this);
  ConnectWidgets();
  // The handler just notes the column in attr_; it does no sorting itself.
  mailbox_.On<SortByColumn>(
      [this](const SortByColumn& sort) { attr_.sort_column = static_cast<int>(sort.column); });
  // Naming the class fixes the call to this version, which is also the one a virtual call would
  // reach while this constructor runs. It needs the header and the grids, so it comes last.
  TReportTStl::ApplyStyle();
}

// Defined here, where BoardGrids, BoardPainter and BoardInput are complete types, since unique_ptr
// cannot delete an incomplete one.
TReportTStl::~TReportTStl() = default;

void TReportTStl::ConnectWidgets() {
  connect(header_, &BoardHeader::SeriesChosen, this,
          [this] { OpenSeries(AfterBoardSort::kSelectFirstRow); });
  connect(header_, &BoardHeader::SelectorOpened, this, &TReportTStl::Activate);
  connect(header_, &BoardHeader::DoubleClicked, this,
          [this] { OpenInChart(header_->underlying()); });
  connect(&sorter_, &BoardSorter::RowsMove, this, &TReportTStl::KeepPlaces);
  connect(&sorter_, &BoardSorter::Sorted, this, &TReportTStl::RestoreSelection);

  connect(&grids_->Of(BoardSide::kCall), &TableGrid::RowsMove, this, &TReportTStl::KeepPlaces);
  connect(grids_.get(), &BoardGrids::ColumnSized, this, &TReportTStl::SizeColumn);
  connect(grids_.get(), &BoardGrids::ColumnMoved, this, [this](int from, int to) {
    MoveTableColumn(layout_.table.columns, from, to);
    CaptureLayout();
  });
  connect(grids_.get(), &BoardGrids::LeftColChanged, this, [this](int col) {
    // Scrolling updates this board's copy and the shared definition together, but skips the notice
    // and the save that CaptureLayout brings. Changes before the view is initialised are ignored,
    // so they cannot overwrite the shared offset.
    if (initialised() && col != layout_.left_col) OpTableDef().left_col = layout_.left_col = col;
  });

  connect(&fade_timer_, &QTimer::timeout, this, [this] {
    rows_.contracts().AdvanceTick();
    RepaintContracts(&ReportRows::Expire);
  });
  fade_timer_.start(ReportRows::kTickMilliseconds);
}

void TReportTStl::ApplyStyle() {
  // The style must be renewed first: the header's font and LayoutGrids both read it.
  style_ = TableStyle::ForFontStep(attr_.font_step);
  header_->ApplyStyle(style_.title_font);
  command_box().UpdateColors(ThemeColors[ThemeColor::kOptionHeaderBackground]);
  LayoutGrids();
  update();
}

void TReportTStl::ShareColumns() {
  page().host().NotifyViews({.code = NoticeCode::kColumnsChanged});
  SaveOrTell({kColumnsNotSaved, &SaveOpTableDef});
}

void TReportTStl::FollowColumns() {
  // Taken before the layout is replaced, or the comparison at the end could not notice a change of
  // order.
  const BoardOrder before = order();
  // The table alone is taken over, so the board keeps its own left_col unless MadeSound corrects
  // it.
  layout_.table = OpTableDef().table;
  layout_ = layout_.MadeSound();
  LayoutGrids();
  if (order() != before) sorter_.SortRows(order(), AfterBoardSort::kRevealSelection);
}

std::optional<ColumnId> TReportTStl::ColumnAt(int col) const {
  const std::vector<TableColumn>& columns = layout_.table.columns;
  // With five columns, 0 to 4 give an id, while -1 and 5 give nullopt.
  return col >= 0 && col < std::ssize(columns) ? std::optional(columns[col].id) : std::nullopt;
}

void TReportTStl::paintEvent(QPaintEvent* event) {
  Canvas(this).Fill(event->rect(), ThemeColors[ThemeColor::kTableBackground]);
}

void TReportTStl::resizeEvent(QResizeEvent*) { LayoutGrids(); }

void TReportTStl::keyPressEvent(QKeyEvent* event) {
  event->key() == Qt::Key_Escape ? PostToPage(Msg::kGoBack) : TChildView::keyPressEvent(event);
}

void TReportTStl::LayoutGrids() {
  header_->setGeometry(0, 0, width(), BoardHeader::kHeight);
  grids_->LayoutGrids({0, BoardHeader::kHeight, width(), height()}, layout_.table, layout_.left_col,
                      rows_.count(), style_);
}

void TReportTStl::SizeColumn(int col, int pixels) {
  TableColumn& column = layout_.table.columns[col];
  // The width is stored as what DigitsFor makes of the pixels in the current style, not as pixels.
  // `col` must be a valid index, as it is not checked here.
  column.width = DigitsFor(pixels, column, WidthTitles::kMixed, style_);
  CaptureLayout();
}

void TReportTStl::CaptureLayout() {
  // The shared definition is written before ShareColumns announces it, because FollowColumns reads
  // the columns from there.
  OpTableDef() = layout_;
  ShareColumns();
}

void TReportTStl::ZoomFont(int direction) {
  const int zoomed = ZoomedFontStep(attr_.font_step, direction);
  // exchange stores the new step and returns the old one; where the two are equal, no new style or
  // subscription refresh is needed.
  if (std::exchange(attr_.font_step, zoomed) == zoomed) return;
  ApplyStyle();
  Post(FrameHandle(), Msg::kRefreshSubscriptions);
}

}  // namespace vexa
