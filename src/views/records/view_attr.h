// What a view shows: its kind, instrument, blocks, columns and chart windows.
//
// Every view holds one record by value, and a pane's back history is a list of them.
#pragma once

#include <any>
#include <array>
#include <memory>
#include <vector>

#include "formula/catalogue.h"
#include "marketdata/block/block.h"

namespace vexa {

enum class ViewType : uint16_t {
  kEmpty = 0,
  kTrend = 0x1001,
  kKLine = 0x1002,
  kRanking = 0x2000,
  kReport = 0x2001,
  kNews = 0x2003,
  kBackground = 0x2004,
  // Found in old pages; it has defaults but no view.
  kRetiredWeb = 0x2005,
  kOptionBoard = 0x2006,
};

constexpr bool IsChart(ViewType type) {
  return type == ViewType::kTrend || type == ViewType::kKLine;
}
// The views of one instrument, which step through the list that they were opened from.
constexpr bool FollowsStockList(ViewType type) {
  return IsChart(type) || type == ViewType::kBackground;
}
// The tables from which those are opened, and to which going back leads in the end.
constexpr bool IsQuoteList(ViewType type) {
  return type == ViewType::kReport || type == ViewType::kOptionBoard;
}

inline constexpr size_t kMaxViewColumns = 128;
inline constexpr size_t kMaxViewBlocks = 64;
inline constexpr size_t kMaxChartWindows = 6;

// Of VIEW_ATTR_15::flags, in a trend view.
inline constexpr uint32_t kTickModeFlag = 0x08;
inline constexpr uint32_t kRecalledTrendFlag = 0x10;
// In a list: its instrument is only where it stood, and nothing that the user had chosen.
inline constexpr uint32_t kStockNotChosenFlag = 0x20;
// In a quote table: it stays at the rows that show, wherever its instrument is.
inline constexpr uint32_t kStaysInPlaceFlag = 0x40;
// Of the property flags.
inline constexpr uint32_t kOpenedFromReportProperty = 0x8000;

inline constexpr int kNoFirstRow = -1;

using WebAddress = FixedGbk<128>;

// The instruments that a chart was opened from, and its place among them.
struct StockList {
  std::shared_ptr<const std::vector<STKPTR>> items;
  int current = 0;
};

struct VIEW_ATTR_15;

// What no page file has a place for. A page that the user has left keeps it.
struct UnfiledAttr {
  // How many of a quote table's columns are scrolled out of sight.
  int columns_scrolled = 0;
  // The user worked in this view when he left its page.
  bool was_active = false;
  // What else he has set in a chart, which alone knows it.
  std::any chart_look;
  // How he left the pane's K-lines or, if this is about them, the minutes before. What it shows of
  // an instrument is out of date.
  std::shared_ptr<const VIEW_ATTR_15> other_chart;
};

struct VIEW_ATTR_15 : UnfiledAttr {
  // Empty but for the user's property flags and default web address.
  VIEW_ATTR_15();

  // All views share one word of property flags, which is kept in the settings.
  void LoadPropertyFlags();
  void SavePropertyFlags() const;

  // Whether a tab of this list has it.
  bool Lists(STKPTR wanted) const;
  // A table then scrolls to it.
  void MoveOnTo(STKPTR next);
  // In the flags, for a page file.
  void NoteWhetherChosen();

  bool InTickMode() const { return type == ViewType::kTrend && (flags & kTickModeFlag); }

  ViewType type = ViewType::kEmpty;
  STKPTR stock;
  // By the user, and not by the program.
  bool stock_chosen = true;
  StockList stock_list;

  // The tabs of a quote table, or the blocks of a ranking.
  std::vector<BlockId> blocks;
  BlockId current_block = BlockId::kFirst;

  // Column ids. A sort column of 0 is none.
  std::vector<uint8_t> columns;
  int fixed_columns = 0;
  int sort_column = 0;
  bool descending = true;
  int font_step = 0;
  // The first visible row of a quote table or an option board, the pane that is selected in a
  // ranking, or the length of a K-line chart's free period.
  int first_row_or_multiplier = 0;

  uint32_t window_count = 0;
  // That of the main window, then those of the sub-charts.
  std::array<FormulaName, kMaxChartWindows> indicators;
  uint8_t period = 0;
  std::array<uint8_t, 128> detail_items{};

  uint32_t flags = 0;
  uint32_t property_flags = 0;
  WebAddress web_address;
};

// Fills the record with the type's defaults. False for an unknown type, which gets only what all
// types share.
bool InitViewAttr(ViewType type, VIEW_ATTR_15& attr);
VIEW_ATTR_15 DefaultViewAttr(ViewType type);

uint32_t UserPropertyFlags();

}  // namespace vexa
