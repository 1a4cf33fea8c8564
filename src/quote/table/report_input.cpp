/*
 * Turns the key, mouse and wheel signals of the grid into moves of the selected row, page turns
 * and commands. Keys and the wheel move the row through StepRow or StepPage, and OnRowChosen then
 * hands the new selection over. A move key opens a scroll gesture when it goes down and ends it
 * when it comes up. A press is first resolved to the instrument it was aimed at; if that fails,
 * has_missed_ keeps the double click that may follow from acting on another row.
 */
#include "quote/table/report_input.h"

#include <algorithm>

#include "marketdata/market/market_table.h"
#include "quote/editing/report_menu.h"
#include "quote/grid/table_grid.h"
#include "quote/grid/table_scroller.h"
#include "quote/table/quote_table.h"
#include "quote/table/variety_paging.h"
#include "quote/tabs/report_tabs.h"
#include "ui/window/press_note.h"
#include "views/typing.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

// Grid rows count the titles and indexes into rows() do not, so the two differ by kFirstRow.
constexpr int kFirstRow = TableGrid::kFirstRow;
constexpr int kUp = -1;
constexpr int kDown = +1;

bool IsPageKey(VirtualKey key) {
  return key == VirtualKey::kPageUp || key == VirtualKey::kPageDown;
}

bool IsMoveKey(VirtualKey key) {
  return IsPageKey(key) || key == VirtualKey::kUp || key == VirtualKey::kDown;
}

}  // namespace

ReportInput::ReportInput(TReport& table) : table_(table), grid_(table.grid()) {
  connect(&grid_, &TableGrid::OnKeyDown2, this, &ReportInput::OnMoveKeyDown);
  connect(&grid_, &TableGrid::OnKeyUp2, this, &ReportInput::OnMoveKeyUp);
  connect(&grid_, &TableGrid::OnKeyDown, this, &ReportInput::OnKeyDown);
  connect(&grid_, &TableGrid::OnLButtonDown, this, &ReportInput::OnLeftPress);
  connect(&grid_, &TableGrid::OnRButtonDown, this, &ReportInput::OnRightPress);
  connect(&grid_, &TableGrid::OnDblClick, this, &ReportInput::OnDoubleClick);
  connect(&grid_, &TableGrid::OnMouseWheel, this, [this](int notches, bool& handled) {
    TurnWheel(notches);
    handled = true;
  });
}

void ReportInput::TurnWheel(int notches) {
  table_.scroller().ProlongWheelGesture();
  const bool by_page =
      table_.attr().property_flags & (kWheelTurnsPageProperty | kPageByVarietyProperty);
  // Nobody has seen a row out of sight, nor means the one beside it.
  const bool selects = WheelSelects(table_) && (by_page || table_.SelectionShows());
  // A wheel that does not select leaves the selected row alone and just scrolls.
  if (!selects) return table_.scroller().ScrollByWheel(notches);
  const int step = notches > 0 ? kUp : kDown;
  // Stops at the end instead of wrapping: three notches down from the last row but one make a
  // single step, where StepRow alone would go on to the first row.
  for (int i = 0; i < std::abs(notches) && !IsAtEnd(step, by_page); ++i) {
    by_page ? StepPage(step) : StepRow(step);
  }
  table_.Activate();
  // Once for the whole turn, not for each notch.
  table_.OnRowChosen();
}

// The keys go round, but who turns the wheel to the top means to stay there.
bool ReportInput::IsAtEnd(int step, bool by_page) const {
  // Paging by variety goes round, so it has no end to stop at.
  if (by_page && PagesByVariety()) return false;
  const int row = by_page ? grid_.TopRow() : grid_.Row();
  const int last = by_page ? grid_.LastTopRow() : grid_.LastRow();
  return step == kUp ? row <= kFirstRow : row >= last;
}

void ReportInput::TurnPage() {
  // Here the program moves the rows, not the user, so the places are noted before anything moves.
  table_.KeepPlaces();
  table_.scroller().BeginGesture();
  grid_.Row() == grid_.LastRow() ? grid_.SetRow(kFirstRow) : StepPage(kDown);
  // No key release will follow to end the gesture, so it ends here.
  table_.scroller().EndGesture();
}

// In another order the user sees the top, and goes on from there.
void ReportInput::StepRow(int step) {
  // This first step selects the top row on the screen, whichever way it goes. The selection then
  // shows, and the next step moves on from it.
  if (!table_.follows_row() && !table_.SelectionShows()) return grid_.SetRow(grid_.TopRow());
  const int row = grid_.Row() + step;
  grid_.SetRow(row < kFirstRow ? grid_.LastRow() : row > grid_.LastRow() ? kFirstRow : row);
}

// The selection keeps its place on the screen.
void ReportInput::StepPage(int step) {
  if (PagesByVariety()) return StepVariety(step);
  const int page = grid_.PageRows();
  const int last_top = grid_.LastTopRow();
  const int top = grid_.TopRow();
  // A selection out of sight counts as the first or last row on the screen. With 20 rows a page,
  // top row 21 and row 25 selected, the offset is 4: a page down goes to top row 41 and row 45, or
  // to 30 and 34 if 30 is the last top row. The clamp needs a page of at least one row.
  const int offset = std::clamp(grid_.Row() - top, 0, page - 1);
  if (step == kUp) {
    grid_.SetTopRow(top > kFirstRow ? top - page : last_top);
  } else {
    grid_.SetTopRow(top < last_top ? std::min(top + page, last_top) : kFirstRow);
  }
  // The top row is read back from the grid, so that the offset counts from where the table really
  // stands.
  grid_.SetRow(grid_.TopRow() + offset);
}

void ReportInput::StepVariety(int step) {
  const VarietyGroup group = NextVariety(table_.rows(), table_.selected_index(), step);
  const int top = grid_.TopRow() - kFirstRow;
  // Scrolls only if part of the group is out of sight. With 20 rows from index 0 and a group from
  // 18 to 23, the end is hidden; a main contract at 20 then brings index 10 to the top, and the
  // whole group shows.
  if (group.first < top || group.last >= top + grid_.PageRows()) {
    const int centered = kFirstRow + group.main_contract - grid_.PageRows() / 2;
    grid_.SetTopRow(std::min(centered, grid_.LastTopRow()));
  }
  grid_.SetRow(kFirstRow + group.main_contract);
}

bool ReportInput::PagesByVariety() const {
  // An empty table pages by the screen, so StepVariety has rows to choose from.
  if (!(table_.attr().property_flags & kPageByVarietyProperty) || table_.rows().empty())
    return false;
  const BLOCK* block = table_.current_block();
  // The first instrument's market stands for the whole block.
  const TMarketData* market = block ? FindMarketByIndex(block->First().market) : nullptr;
  // In any other order the contracts of a variety are scattered.
  return market && market->kind() == MarketKind::kDomesticFutures && table_.InSteadyOrder();
}

void ReportInput::OnMoveKeyDown(VirtualKey key, bool& handled) {
  // Any key makes an earlier missed press void.
  has_missed_ = false;
  handled = IsMoveKey(key);
  if (!handled) return;
  table_.tabs().EndPreview();
  table_.scroller().BeginGesture();
  const int step = key == VirtualKey::kUp || key == VirtualKey::kPageUp ? kUp : kDown;
  IsPageKey(key) ? StepPage(step) : StepRow(step);
  table_.OnRowChosen();
}

void ReportInput::OnMoveKeyUp(VirtualKey key, bool& handled) {
  handled = IsMoveKey(key);
  if (handled) table_.scroller().EndGesture();
}

void ReportInput::OnKeyDown(VirtualKey& key, Qt::KeyboardModifiers modifiers) {
  // Tab keys go first, because Return shows the previewed tab during a preview and opens the chart
  // otherwise. A key that has been used is cleared.
  if (RunTabKey(key) || RunCommandKey(key, modifiers)) key = VirtualKey::kNone;
}

bool ReportInput::RunTabKey(VirtualKey key) {
  ReportTabs& tabs = table_.tabs();
  if (key == VirtualKey::kLeft || key == VirtualKey::kRight) {
    tabs.MovePreview(key == VirtualKey::kLeft ? -1 : +1);
    return true;
  }
  if (!tabs.previewing()) return false;
  const bool confirms = key == VirtualKey::kReturn || key == VirtualKey::kEnd;
  confirms ? tabs.ShowPreviewed() : tabs.EndPreview();
  // Another key ends the preview and still does its own work: Delete goes on to RunCommandKey.
  return confirms;
}

bool ReportInput::RunCommandKey(VirtualKey key, Qt::KeyboardModifiers modifiers) {
  if (key == VirtualKey::kReturn) {
    table_.OpenChart();
  } else if (key == VirtualKey::kEscape) {
    table_.PostToPage(Msg::kGoBack);
  } else if (key == VirtualKey::kDelete) {
    table_.menu().DeleteSelected();
  } else if (key == VirtualKey::kZ && modifiers.testFlag(Qt::AltModifier)) {
    if (!table_.rows().empty()) ChooseBlockAndAddStock(table_, table_.selected_stock());
  } else {
    return false;
  }
  return true;
}

void ReportInput::OnLeftPress(int x, int y, bool& handled) {
  const GridCell cell = grid_.MouseToCell({x, y});
  // On the titles the grid itself sizes and moves columns.
  handled = !cell.IsValid() || cell.row >= kFirstRow;
  // On the titles this activates the table and clears has_missed_, but selects nothing.
  PressRow({x, y});
}

void ReportInput::OnRightPress(int x, int y, bool& handled) {
  handled = false;
  PressRow({x, y});
}

void ReportInput::PressRow(QPoint point) {
  // The press has given this table the keyboard, wherever it fell.
  table_.Activate();
  const bool on_row = grid_.MouseToCell(point).row >= kFirstRow && !table_.rows().empty();
  const std::optional<int> index = table_.rows().Find(table_.AimedStock(point));
  has_missed_ = on_row && !index;
  if (has_missed_) return TellHeldBack(grid_, "列表已变动，操作未执行");
  if (!on_row) return;
  // The instrument is selected where it stands now: if it was aimed at on index 4 and has moved to
  // 6, the row of index 6 is taken.
  grid_.SetRow(kFirstRow + *index);
  table_.OnRowChosen();
}

void ReportInput::OnDoubleClick(QPoint point) {
  const GridCell cell = grid_.MouseToCell(point);
  if (table_.rows().empty() || !cell.IsValid()) return;
  // The press selected nothing, so a chart would show the instrument that was selected before.
  if (cell.row >= kFirstRow && has_missed_) return;
  if (cell.row >= kFirstRow) return table_.OpenChart();
  if (const auto id = table_.ColumnAt(cell.col)) Q_EMIT table_.TitleDoubleClicked(*id);
}

}  // namespace vexa
