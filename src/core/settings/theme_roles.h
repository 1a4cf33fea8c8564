// What each entry of a theme is for. The number in a remark is that of the entry's key in
// clrfont.ini (COLOR01, FONT01); the enumerator's value is one less.
#pragma once

#include <cstddef>
#include <cstdint>

namespace vexa {

enum class ThemeColor : uint8_t {
  kBackground,              // 01 Background of charts and their panels
  kCandleDown,              // 02 Falling candle, loss, down arrow
  kCandleUp,                // 03 Rising candle, profit, up arrow
  kLine1,                   // 04 Indicator line 1, snap mark
  kLine2,                   // 05 Indicator line 2, first overlay
  kLine3,                   // 06 Indicator line 3
  kLine4,                   // 07 Indicator line 4
  kLine5,                   // 08 Indicator line 5
  kLine6,                   // 09 Indicator line 6
  kLine7,                   // 10 Indicator line 7
  kLine8,                   // 11 Indicator line 8
  kSeparator,               // 12 Separators and the ring of the drag dial
  kAxisText,                // 13 Value axis and legend text
  kFrame,                   // 14 Frames of panes and panels
  kSelectedPaneFrame,       // 15 Frame of the selected pane's axis
  kCrossHairMask,           // 16 Cross-hair; shows XORed with the background
  kTableBackground,         // 17 Tables: background and odd rows
  kTableDimText,            // 18 Row numbers and times
  kFalling,                 // 19 Value below its reference
  kLevel,                   // 20 Unchanged value, plain text
  kRising,                  // 21 Value above its reference
  kHeaderText,              // 22 Column titles
  kSortedHeaderText,        // 23 Title of the sort column
  kInstrumentTitle,         // 24 Instrument name over a panel or board cell
  kFlashBackground,         // 25 Fill of a cell that has just changed
  kGridLine,                // 26 Table grid lines, ranking selection frame
  kNewsBackground,          // 27 News: background
  kNewsListText,            // 28 News: headlines
  kTrendPriceLine,          // 29 Intraday price line
  kChartText,               // 30 Chart title line, dates and panel tabs
  kLabel,                   // 31 Labels of the information panel
  kBoardBorder,             // 32 Quote board: cell border
  kFigure,                  // 33 Volumes and other figures of panels; highlights
  kHeaderBackground,        // 34 Tables: title row
  kDrawnLineMask,           // 35 New drawn line; shows XORed with the background
  kFallingFlash,            // 36 Falling bid or ask that has just changed
  kLevelFlash,              // 37 Unchanged bid or ask that has just changed
  kRisingFlash,             // 38 Rising bid or ask that has just changed
  kVolumeFlash,             // 39 Volume that has just changed
  kTrendAverageLine,        // 40 Intraday average-price line
  kTrendVolume,             // 41 Intraday volume bars
  kFlashText,               // 42 Text on a flash or a limit-price fill
  kTrendOpenInterest,       // 43 Intraday open-interest line
  kOrderLine,               // 44 Working orders on a chart
  kPositionLine,            // 45 Positions on a chart
  kNewsText,                // 46 News: article text
  kInstrumentName,          // 47 Names and codes in tables
  kVolume,                  // 48 Volumes in tables
  kAmount,                  // 49 Amounts and open interest in tables
  kLastVolume,              // 50 Volume of the last trade in tables
  kChartGrid,               // 51 Dotted grid inside a chart
  kPageNameText,            // 52 Page bar: name of the current page
  kTrendFill,               // 53 Area under the intraday price line
  kPageNameBackground,      // 54 Page bar: background of the page name
  kTickHeaderText,          // 55 Column titles of the tick list
  kBoardBackground,         // 56 Quote board: name and price lines
  kNewsKindAccent,          // 57 News kinds: selected tab, text of the others
  kNewsKindBase,            // 58 News kinds: other tabs, text of the selected one
  kNewsBranchSelected,      // 59 News branches: selected
  kNewsBranchText,          // 60 News branches: others
  kSpare,                   // 61 Not used by any view
  kBoardDimBackground,      // 62 Quote board: time and range lines
  kEvenRowBackground,       // 63 Tables: even rows
  kSelectedRowBackground,   // 64 Tables: selected row; the option board adds 50 to its blue
  kInTheMoney,              // 65 Option board: in the money
  kAtTheMoney,              // 66 Option board: at the money
  kOutOfTheMoney,           // 67 Option board: out of the money
  kOptionHeaderBackground,  // 68 Option board: strip of the underlying
  kOrderPanelBackground,    // 69 Embedded order panel: background
  kOrderPanelBuy,           // 70 Embedded order panel: buy label
  kOrderPanelSell,          // 71 Embedded order panel: sell label
  kOrderPanelVolume,        // 72 Embedded order panel: volumes
};

enum class ThemeFont : uint8_t {
  kBoardName,       // 01 Quote board: name
  kNews,            // 02 News
  kPanelTitle,      // 03 Information panel: title
  kPanelLabel,      // 04 Information panel: labels
  kPanelFigure,     // 05 Information panel: figures
  kAxis,            // 06 Value axis and texts of indicators
  kDateAxis,        // 07 Date strip of a chart
  kBoardTime,       // 08 Quote board: time
  kBoardPriceHead,  // 09 Quote board: leading digits of the price
  kLegend,          // 10 Legends and cross-hair labels
  kBoardPriceTail,  // 11 Quote board: last digits of the price
  kTableName,       // 12 Tables: name column
  kTableCell,       // 13 Tables: other cells
  kTableHeader,     // 14 Tables: title row
  kBoardRange,      // 15 Quote board: low and high
  kChartTitle,      // 16 Title line of a chart
  kSpare,           // 17 Not used by any view
};

inline constexpr size_t kThemeColorCount = 72;
inline constexpr size_t kThemeFontCount = 17;
static_assert(static_cast<size_t>(ThemeColor::kOrderPanelVolume) + 1 == kThemeColorCount);
static_assert(static_cast<size_t>(ThemeFont::kSpare) + 1 == kThemeFontCount);

}  // namespace vexa
