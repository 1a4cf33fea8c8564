/*
 * Holds the column layout of each trade list: which columns show, in which order and how wide. A
 * catalogue per list, built by its rows class, supplies captions and designed widths, and three
 * integer lists in the settings file are laid over it by LoadLayout. LoadAndApply puts the results
 * into layouts_ and signals once, and ShownColumns joins them with the captions again for display.
 * StoreLayout compares with layouts_ but leaves them alone, so a saved layout shows after the next
 * LoadAndApply.
 */
#include "tradewindow/lists/trade_list_mgr.h"

#include "core/settings/setting_changes.h"
#include "core/text.h"
#include "tradewindow/lists/rows/condition_rows.h"
#include "tradewindow/lists/rows/fill_rows.h"
#include "tradewindow/lists/rows/order_rows.h"
#include "tradewindow/lists/rows/position_rows.h"

namespace vexa {
namespace {

constexpr GbkView kColumnOrderKey = "ColumnOrder";
constexpr GbkView kColumnEnableKey = "ColumnEnable";
constexpr GbkView kColumnWidthKey = "ColumnWidth";
constexpr int kWidestListColumn = 9999;
constexpr ListColumn kUnknownColumn{"未知", 50};

struct ListDesign {
  GbkView section;
  // A function and not the catalogue itself, so that the table stays constexpr. A catalogue is
  // built at the moment it is asked for.
  ListCatalog (*catalog)();
};

// By TradeListId.
constexpr ListDesign kListDesigns[kTradeListCount] = {
    {"List_Order", OrderRows::Catalog},
    {"List_Trade", FillRows::Catalog},
    {"List_Pos", PositionRows::Catalog},
    {"List_Cond", ConditionRows::Catalog},
    {"List_DoneCond", [] { return ListCatalog(); }},
};

// An id may come from the settings file, so it is checked against the catalogue before it is used
// as an index. The result is a copy because the catalogue is a local that ends with the call.
ListColumn DesignOf(TradeListId list, int id) {
  const ListCatalog catalog = kListDesigns[CodeOf(list)].catalog();
  return id >= 0 && id < std::ssize(catalog) ? catalog[id] : kUnknownColumn;
}

// Keeps the id as given even if the catalogue lacks it; width and flag are then those of
// kUnknownColumn.
ColumnSetting DesignedSetting(TradeListId list, int id) {
  const ListColumn design = DesignOf(list, id);
  return {id, design.shown, design.width};
}

ListLayout CatalogLayout(TradeListId list) {
  ListLayout layout;
  for (int id = 0; id < TradeListMgr::CatalogSize(list); ++id) {
    layout.push_back(DesignedSetting(list, id));
  }
  return layout;
}

// A bool field becomes 0 or 1, so flags, ids and widths can share one integer format in the file.
template <typename Field>
std::vector<int> FieldsOf(const ListLayout& layout, Field ColumnSetting::* field) {
  std::vector<int> values;
  for (const ColumnSetting& column : layout) values.push_back(column.*field);
  return values;
}

// A column keeps the catalogue's flag or width where the file has none for it, and a layout that
// would show nothing counts as missing.
ListLayout LoadLayout(TradeListId list, bool shipped_only) {
  const auto read = [&](GbkView key) {
    return ConfigureMgr::GetInstance().GetIntList(
        ConfigFile::kConsignSetting, TradeListMgr::SectionName(list), key, {}, ",", shipped_only);
  };
  std::vector<int> order = read(kColumnOrderKey);
  // Without a stored order, flags and widths are still read and go by the catalogue's own order.
  if (order.empty()) order = FieldsOf(CatalogLayout(list), &ColumnSetting::id);
  const std::vector<int> flags = read(kColumnEnableKey);
  const std::vector<int> widths = read(kColumnWidthKey);

  ListLayout layout;
  // Place joins the three lists. With order 2,0,1, flags 1,0 and widths 60, column 2 is shown at
  // 60, column 0 is hidden at its designed width, and column 1 is shown at its designed width.
  for (size_t place = 0; place < order.size(); ++place) {
    ColumnSetting& column = layout.emplace_back(DesignedSetting(list, order[place]));
    // Only an empty flag list leaves the designed flags in force. Where a list is merely too
    // short, the columns past its end are shown.
    if (!flags.empty()) column.shown = place >= flags.size() || flags[place] != 0;
    if (place < widths.size()) column.width = std::clamp(widths[place], 0, kWidestListColumn);
  }
  // A column of width 0 counts as not showing, so shown columns that are all 0 wide also bring
  // back the catalogue.
  const auto shows = [](const ColumnSetting& column) { return column.shown && column.width > 0; };
  return std::ranges::any_of(layout, shows) ? layout : CatalogLayout(list);
}

}  // namespace

TradeListMgr::TradeListMgr() {
  for (size_t list = 0; list < kTradeListCount; ++list) {
    layouts_[list] = CatalogLayout(static_cast<TradeListId>(list));
  }
}

GbkView TradeListMgr::SectionName(TradeListId list) { return kListDesigns[CodeOf(list)].section; }

int TradeListMgr::CatalogSize(TradeListId list) {
  return static_cast<int>(kListDesigns[CodeOf(list)].catalog().size());
}

QString TradeListMgr::CaptionOf(TradeListId list, int id) { return DesignOf(list, id).caption; }

ListLayout TradeListMgr::DefaultLayout(TradeListId list) { return LoadLayout(list, true); }

// The first mention of an id wins, and ids outside the catalogue are dropped. With a catalogue of
// 4 and a layout of 2,2,7,0 the result is 2,0 as set, followed by 1 and 3 hidden. The second pass
// offers the whole catalogue, and the same test for new ids skips those already there.
ListLayout TradeListMgr::Completed(TradeListId list, const ListLayout& layout) {
  ListLayout complete;
  const auto add = [&, size = CatalogSize(list)](const ColumnSetting& column) {
    const bool is_new = std::ranges::count(complete, column.id, &ColumnSetting::id) == 0;
    if (is_new && column.id >= 0 && column.id < size) complete.push_back(column);
  };
  std::ranges::for_each(layout, add);
  for (const ColumnSetting& column : CatalogLayout(list)) add({column.id, false, column.width});
  return complete;
}

std::vector<ShownColumn> TradeListMgr::ShownColumns(TradeListId list) const {
  std::vector<ShownColumn> columns;
  for (const auto& [id, shown, width] : Layout(list)) {
    if (!shown) continue;
    columns.push_back({DesignOf(list, id), id});
    // The caption comes from the catalogue, but the layout's width replaces the designed one.
    columns.back().width = width;
  }
  return columns;
}

void TradeListMgr::LoadAndApply() {
  for (size_t list = 0; list < kTradeListCount; ++list) {
    layouts_[list] = LoadLayout(static_cast<TradeListId>(list), false);
  }
  // Sent after all layouts are replaced, so a receiver may read any list and not just one.
  Q_EMIT Applied();
}

// Flags and widths go by the places of the order, so a new order needs both, in the same save.
bool TradeListMgr::StoreLayout(TradeListId list, const ListLayout& layout) const {
  const ListLayout& old = Layout(list);
  // Compared with the layout in force, so a change of width alone writes the width key and leaves
  // the other two as they are.
  const bool reordered = FieldsOf(layout, &ColumnSetting::id) != FieldsOf(old, &ColumnSetting::id);
  SettingChanges changes(ConfigFile::kConsignSetting, SectionName(list));
  const auto store = [&](GbkView key, auto field) {
    const std::vector<int> values = FieldsOf(layout, field);
    if (reordered || values != FieldsOf(old, field)) changes.SetString(key, FormatIntList(values));
  };
  store(kColumnOrderKey, &ColumnSetting::id);
  store(kColumnEnableKey, &ColumnSetting::shown);
  store(kColumnWidthKey, &ColumnSetting::width);
  return changes.Save();
}

}  // namespace vexa
