// Which columns each trade list can show, and which of them the account wants, in which order and
// how wide. The layouts lie in its ConsignSetting.ini.
#pragma once

#include <array>

#include <QObject>

#include "platform/os/gbk.h"
#include "tradegw/codes.h"
#include "tradewindow/lists/table/list_column.h"

namespace vexa {

// No list shows the finished conditions, and they have no columns.
enum class TradeListId : uint8_t { kOrders, kFills, kPositions, kConditions, kDoneConditions };
inline constexpr size_t kTradeListCount = 5;

struct ColumnSetting {
  bool operator==(const ColumnSetting&) const = default;

  // Its place in the catalogue. A file may name any, and one twice.
  int id = 0;
  bool shown = true;
  int width = 0;
};

// From left to right, with the hidden columns.
using ListLayout = std::vector<ColumnSetting>;

class TradeListMgr : public QObject {
  Q_OBJECT

 public:
  // Starts with the catalogues' own layouts.
  TradeListMgr();

  static GbkView SectionName(TradeListId list);
  static int CatalogSize(TradeListId list);
  // "未知" for an id that the catalogue lacks.
  static QString CaptionOf(TradeListId list, int id);
  // The shipped file's or else the catalogue's, never the account's.
  static ListLayout DefaultLayout(TradeListId list);
  // With every column of the catalogue once and no other, for editing. The missing ones are hidden.
  static ListLayout Completed(TradeListId list, const ListLayout& layout);

  const ListLayout& Layout(TradeListId list) const { return layouts_[CodeOf(list)]; }
  std::vector<ShownColumn> ShownColumns(TradeListId list) const;

  // Reads the layouts of the account that ConfigureMgr knows. The lists follow, with their rows.
  void LoadAndApply();
  // Writes the keys in which it differs from Layout(); LoadAndApply puts it in force.
  [[nodiscard]] bool StoreLayout(TradeListId list, const ListLayout& layout) const;

 Q_SIGNALS:
  void Applied();

 private:
  std::array<ListLayout, kTradeListCount> layouts_;
};

}  // namespace vexa
