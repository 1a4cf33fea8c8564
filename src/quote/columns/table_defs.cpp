/*
 * Keeps the column layouts of the quote tables in one vector and moves them between there and the
 * settings. LoadTableDefs fills the vector once, callers change layouts in place through
 * TableDefOf or TableDefBlock, and SaveTableDefs writes all of them back. Reading and writing take
 * a section name, so a table outside the vector can be stored in the same form.
 */
#include "quote/columns/table_defs.h"

#include <algorithm>

#include "core/settings/configure_mgr.h"
#include "core/settings/setting_changes.h"
#include "core/text.h"
#include "platform/os/format.h"
#include "views/records/view_data.h"

namespace vexa {
namespace {

constexpr ConfigFile kFile = ConfigFile::kQuoteTables;
constexpr int kUnlisted = -1;
// Wider than any screen, and far from overflowing as pixels.
constexpr int kMaxStoredWidth = 1000;

// Indexed by the layout's number. Being empty is what marks it as not loaded.
std::vector<TableDef> table_defs;

// Only the ids are taken over, so each column gets the default width.
TableDef ColumnsOfPane(const MVCDATA_17& data) {
  TableDef def;
  for (uint8_t id : data.columns.Ids()) def.columns.push_back({ColumnId{id}});
  def.fixed_columns = data.columns.fixed;
  return def;
}

}  // namespace

// Layout 0 is stored in section TableDef1.
Gbk TableDefSection(TableLayout layout) {
  return FormatGbk("TableDef%d", static_cast<int>(layout) + 1);
}

TableDef ReadTableDef(GbkView section, const TableDefaults& defaults, bool shipped_only) {
  const ConfigureMgr& config = ConfigureMgr::GetInstance();
  // Clamped before use, because the count sizes the vectors below and a negative one would turn
  // into a huge size.
  const int count = std::clamp(config.GetInt(kFile, section, "Count", defaults.count, shipped_only),
                               0, kMaxTableColumns);
  // Both lists get exactly `count` entries whatever the length of their text, so that ids and
  // widths can be indexed together.
  const auto read_list = [&](GbkView key, GbkView fallback) {
    std::vector<int> values(count, kUnlisted);
    ParseIntList(values, config.GetString(kFile, section, key, fallback, shipped_only));
    return values;
  };
  const std::vector<int> ids = read_list("Id", defaults.ids);
  const std::vector<int> widths = read_list("ColWidth", defaults.widths);

  TableDef def;
  // A width of -1 becomes 8 and one of 5000 becomes 1000, while 0 stays 0.
  for (int i = 0; i < count; ++i) {
    // An untitled column has nothing else to give it room.
    const int width = widths[i] < 0 ? kDefaultColumnWidth : std::min(widths[i], kMaxStoredWidth);
    def.columns.push_back({ColumnId{ids[i]}, width});
  }
  def.fixed_columns =
      std::clamp(config.GetInt(kFile, section, "FixedCol", 0, shipped_only), 0, count);
  return def;
}

int ReadTableState(GbkView section) {
  return ConfigureMgr::GetInstance().GetInt(kFile, section, "ver", 0);
}

// The count is taken from the list of ids and not stored separately, so it agrees with both lists.
bool WriteTableDef(GbkView section, const TableDef& def, int state) {
  std::vector<int> ids;
  std::vector<int> widths;
  for (const TableColumn& column : def.columns) {
    ids.push_back(static_cast<int>(column.id));
    widths.push_back(column.width);
  }
  return SettingChanges(kFile, section)
      .SetInt("ver", state)
      .SetInt("Count", static_cast<int>(ids.size()))
      .SetInt("FixedCol", def.fixed_columns)
      .SetString("Id", FormatIntList(ids, ","))
      .SetString("ColWidth", FormatIntList(widths, ","))
      .Save();
}

void LoadTableDefs(const MVCDATA_17& first_table) {
  if (!table_defs.empty()) return;
  for (int layout = 0; layout < kTableLayoutCount; ++layout) {
    const TableDef def = ReadTableDef(TableDefSection(TableLayout{layout}), kQuoteTableDefaults);
    table_defs.push_back(def.columns.empty() ? ColumnsOfPane(first_table) : def);
  }
}

bool SaveTableDefs() {
  bool saved = true;
  for (int layout = 0; layout < std::ssize(table_defs); ++layout) {
    // `&=` does not short-circuit: after one failure the remaining layouts are still written.
    saved &= WriteTableDef(TableDefSection(TableLayout{layout}), table_defs[layout]);
  }
  return saved;
}

void ForgetTableDefs() { table_defs.clear(); }

// The span points into the vector, so it must not be kept across ForgetTableDefs or a later load.
std::span<TableDef> TableDefBlock() { return table_defs; }

// Before loading, at() throws std::out_of_range.
TableDef& TableDefOf(TableLayout layout) { return table_defs.at(static_cast<size_t>(layout)); }

}  // namespace vexa
