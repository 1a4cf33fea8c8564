// The 16 column layouts that all quote tables share, and which of them a block gets.
//
// They are read once, changed in memory, and written back with each change of the user's.
#pragma once

#include <span>
#include <vector>

#include <QStringView>

#include "marketdata/column_id.h"
#include "platform/os/gbk.h"

namespace vexa {

struct BLOCK;
struct MVCDATA_17;

// The settings count them from 1.
enum class TableLayout {
  kFutures,
  kStocks,
  kForex,
  kGlobalIndices,
  kHongKongStocks,
  kForeignSpot,
  kMixed,
  kSpot,
  kOtherBonds,
  kFinancialFutures,
  kIndexMembers,
  kForeignFutures,
  kBondFutures,
  kBonds,
  kOptions,
  kHotFutures,
};

inline constexpr int kTableLayoutCount = 16;
inline constexpr int kMaxTableColumns = 128;
inline constexpr int kDefaultColumnWidth = 8;

struct TableColumn {
  bool operator==(const TableColumn&) const = default;

  // A settings file may hold one that is not known.
  ColumnId id{};
  // In digits.
  int width = kDefaultColumnWidth;
};

struct TableDef {
  bool operator==(const TableDef&) const = default;

  // The column editor can leave none, and fewer than are to be fixed.
  std::vector<TableColumn> columns;
  int fixed_columns = 0;
};

// What a section of the settings counts as holding where it lacks a key.
struct TableDefaults {
  int count;
  GbkView ids;
  GbkView widths;
};

inline constexpr TableDefaults kQuoteTableDefaults{16, "0,9,1,3,6,10,11,7,24,8,4,5,12,13,21,2",
                                                   "8,8,8,8,8,8,8,8,8,8,8,8,8,8,8,8"};
// The option board keeps one layout of its own in the same form.
inline constexpr TableDefaults kOptionBoardDefaults{11, "6,10,11,7,59,30,24,25,28,26,29",
                                                    "8,8,8,8,8,6,6,6,6,7,8"};
inline constexpr GbkView kOptionBoardSection = "OpCTableDef";

Gbk TableDefSection(TableLayout layout);
TableDef ReadTableDef(GbkView section, const TableDefaults& defaults, bool shipped_only = false);
// The key "ver" is 1 for a quote table. The option board keeps its sort and its scrolling there.
int ReadTableState(GbkView section);
[[nodiscard]] bool WriteTableDef(GbkView section, const TableDef& def, int state = 1);

inline constexpr char kColumnsNotSaved[] = "保存栏目设置失败。  ";

// Does nothing once they are loaded. A layout without columns takes those of `first_table`.
void LoadTableDefs(const MVCDATA_17& first_table);
// Writes nothing if they were never loaded. False when the settings could not be saved.
[[nodiscard]] bool SaveTableDefs();
// The next quote table reads them afresh.
void ForgetTableDefs();

// By layout; empty until they are loaded.
std::span<TableDef> TableDefBlock();
// They must be loaded.
TableDef& TableDefOf(TableLayout layout);

// The titles that columns leave room for, where those are not the ones drawn.
enum class WidthTitles { kPlain, kMixed, kBonds, kSpot, kStocks };

struct LayoutChoice {
  TableLayout layout;
  WidthTitles titles = WidthTitles::kPlain;
};

LayoutChoice ChooseTableLayout(const BLOCK& block);
inline TableLayout TableLayoutOfBlock(const BLOCK& block) {
  return ChooseTableLayout(block).layout;
}
QStringView WidthTitle(ColumnId id, WidthTitles titles);

}  // namespace vexa
