// How a quote table is put together.
#include <QBoxLayout>
#include <QTimer>

#include "quote/columns/table_defs.h"
#include "quote/editing/report_drag_drop.h"
#include "quote/editing/report_menu.h"
#include "quote/grid/table_grid.h"
#include "quote/grid/table_scroller.h"
#include "quote/sorting/report_sorter.h"
#include "quote/table/quote_table.h"
#include "quote/table/report_input.h"
#include "quote/table/report_layout.h"
#include "quote/tabs/block_tabs.h"
#include "quote/tabs/report_tabs.h"
#include "quote/tabs/tab_strip_look.h"
#include "ui/controls/panels.h"
#include "ui/controls/tabs/tab_set.h"
#include "ui/layout/make.h"
#include "views/themed_scroll_bar.h"

namespace vexa {
namespace {

constexpr int kToolPanelHeight = 22;
constexpr int kHorizontalBarWidth = 60;
constexpr int kVerticalBarWidth = 17;
// Leaves room for the pane's command box.
constexpr int kCornerHeight = 15;

// Without gaps or margins.
QWidget* Pack(QWidget* panel, QBoxLayout::Direction direction,
              std::initializer_list<QWidget*> widgets) {
  // Returns the panel, so that BuildWidgets can nest one call in another. Adding a widget to the
  // layout makes it a child of the panel, which gives an owner to what was created without a
  // parent. SetNoConstraint keeps the layout from putting size limits of its own on the panel.
  auto* layout = new QBoxLayout(direction, panel);
  layout->setContentsMargins({});
  layout->setSpacing(0);
  layout->setSizeConstraint(QLayout::SetNoConstraint);
  for (QWidget* widget : widgets) layout->addWidget(widget);
  return panel;
}

TScrollBar* MakeBar(const char* name, Qt::Orientation orientation) {
  auto* bar = Named(name, new ThemedScrollBar(orientation));
  // The bar takes the room its panel gives it, whatever its own size hint says.
  bar->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
  return bar;
}

}  // namespace

// The order matters: BuildWidgets sets up the grid and the tabs from the attributes that
// TakeOverPaneData fills, and ConnectWidgets needs the objects that BuildWidgets makes. ApplyStyle
// is virtual; the qualified call shows that this class's version runs here, even for a derived
// table.
TReport::TReport(const ViewSetup& setup) : TChildView(setup) {
  TakeOverPaneData();
  LoadTableDefs(pane().data);
  BuildWidgets();
  ConnectWidgets();
  TReport::ApplyStyle();
}

// The grid outlives the collaborators, and still sends signals as it goes.
TReport::~TReport() { grid_->disconnect(this); }

// The tabs and the columns are those of the pane's last quote table.
void TReport::TakeOverPaneData() {
  const MVCDATA_17& data = pane().data;
  attr_.blocks = data.blocks.Ids();
  attr_.current_block = data.blocks.Current();
  // A current block without a tab gives way to the first tab: with tabs for 3 and 8 and block 5
  // current, the table opens on 3. Without tabs the current block stays as it is.
  if (!attr_.blocks.empty() && std::ranges::count(attr_.blocks, attr_.current_block) == 0) {
    attr_.current_block = attr_.blocks.front();
  }
  attr_.columns = data.columns.Ids();
  attr_.fixed_columns = data.columns.fixed;
  attr_.sort_column = data.columns.sort;
  // The pane keeps the opposite sense, upwards, so the value is turned round.
  attr_.descending = !data.sorted_upwards;
  follows_row_ = !(attr_.flags & kStaysInPlaceFlag);
  attr_.font_step = std::clamp(attr_.font_step, kSmallestFontStep, kLargestFontStep);
  // Called last, when the tabs are already in the attributes. Earlier, the assignments above would
  // overwrite whatever it changed in them.
  EnsureTabOfCurrentStock(attr_);
}

void TReport::BuildWidgets() {
  constexpr auto kAcross = QBoxLayout::LeftToRight;
  constexpr auto kDown = QBoxLayout::TopToBottom;
  grid_ = Named("DrawGrid1", new TableGrid);
  side_panel_ = Named("Panel2", new TPanel);
  auto* corner = Named("Panel3", new QWidget);
  auto* strip_end = Named("Panel1", new TOwnerDrawPanel);
  auto* strip = Named("Tabs", new TVexaTabSet);
  TScrollBar* horizontal = MakeBar("ScrollBar1", Qt::Horizontal);
  TScrollBar* vertical = MakeBar("ScrollBar2", Qt::Vertical);

  // The grid and the side panel stand next to each other above the tool panel. The tool panel
  // holds the tabs and, after them, the horizontal bar.
  Pack(strip_end, kAcross, {horizontal});
  Pack(side_panel_, kDown, {corner, vertical});
  QWidget* tool_panel = Pack(Named("ToolPanel", new TPanel), kAcross, {strip, strip_end});
  Pack(this, kDown, {Pack(new QWidget, kAcross, {grid_, side_panel_}), tool_panel});

  // The grid has no say in its size: it gets what the fixed widths and heights below leave over.
  grid_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
  corner->setFixedHeight(kCornerHeight);
  strip_end->setFixedWidth(kHorizontalBarWidth);
  side_panel_->setFixedWidth(kVerticalBarWidth);
  tool_panel->setFixedHeight(kToolPanelHeight);
  connect(strip_end, &TOwnerDrawPanel::OnDraw, &DrawTabStripBackground);
  // Focus given to the table lands on the grid, whose key signals ReportInput listens to.
  setFocusProxy(grid_);

  // The pane's last columns serve until ApplyColumnLayout sets those of a block.
  grid_->SetColumns(static_cast<int>(attr_.columns.size()), attr_.fixed_columns);
  scroller_ = std::make_unique<TableScroller>(*grid_, PanelledBar{*strip_end, *horizontal},
                                              PanelledBar{*side_panel_, *vertical});
  tabs_ = std::make_unique<ReportTabs>(*strip, attr_);
  // ReportInput takes grid() in its constructor, so the grid has to exist by now.
  input_ = std::make_unique<ReportInput>(*this);
  sorter_ = std::make_unique<ReportSorter>(*this, mailbox_);
  drag_drop_ = std::make_unique<ReportDragDrop>(*this);
  menu_ = new ReportMenu(*this);
  fade_timer_ = Named("Timer1", new QTimer(this));
}

void TReport::ConnectWidgets() {
  connect(grid_, &TableGrid::OnDrawCell, this,
          [this](Canvas& canvas, int col, int row, const Rect& rect) {
            painter_.DrawCell(canvas, col, row, rect);
          });
  connect(grid_, &TableGrid::OnClick, this, &TReport::FollowSelection);
  connect(grid_, &TableGrid::RowsMove, this, &TReport::KeepPlaces);
  connect(grid_, &TableGrid::OnColumnMoved, this, [this](int from, int to) {
    // This changes the attributes and the shared layout. ShareColumns comes last, so that the
    // other tables find the new order when they are told.
    if (const BLOCK* block = current_block()) MoveLayoutColumn(*block, attr_, from, to);
    scroller_->Update();
    ShareColumns();
  });
  connect(grid_, &TableGrid::OnColumnSized, this, [this](int col) {
    const BLOCK* block = current_block();
    const auto id = ColumnAt(col);
    // The layout keeps widths in digits, so the pixels are converted with the style that the cells
    // are painted in. A column that ColumnAt does not know changes nothing there.
    if (block && id) SizeLayoutColumn(*block, *id, grid_->ColWidth(col), painter_.style());
    scroller_->Update();
    ShareColumns();
  });

  // After a scroll the same point of the screen lies on another row, so places noted before it no
  // longer hold.
  connect(scroller_.get(), &TableScroller::Scrolled, this, [this] { places_.Forget(); });
  // Using a bar or a tab also brings the keyboard to the grid, through the focus proxy, so that
  // the arrow keys go on in this table.
  const auto take_keyboard = [this] {
    setFocus();
    Activate();
  };
  connect(scroller_.get(), &TableScroller::BarUsed, this, take_keyboard);
  connect(tabs_.get(), &ReportTabs::Pressed, this, take_keyboard);
  connect(tabs_.get(), &ReportTabs::BlockChosen, this, &TReport::ShowOtherBlock);
  connect(tabs_.get(), &ReportTabs::BlockChanged, this, &TReport::FollowBlock);

  connect(fade_timer_, &QTimer::timeout, this, &TReport::FadeHighlights);
  fade_timer_->start(ReportRows::kTickMilliseconds);
}

}  // namespace vexa
