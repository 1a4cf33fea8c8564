// The column layouts that are being edited, until they are saved or dropped.
#pragma once

#include <map>
#include <optional>

#include <QStringList>

#include "tradewindow/lists/trade_list_mgr.h"

namespace vexa {

// By TradeListId. The last three have no columns.
inline constexpr const char* kConfigurableLists[] = {
    "当日委托", "当日成交", "持仓", "条件单", "已触发的条件单", "期权持仓", "行权宣告"};

class PendingLayouts {
 public:
  explicit PendingLayouts(TradeListMgr& manager) : manager_(manager) {}

  // Every known column once. Only a list that has been asked for is checked and saved.
  ListLayout& Of(TradeListId list);
  // Unless there are objections, which are answered.
  [[nodiscard]] QStringList HideColumn(TradeListId list, size_t place);
  void RestoreDefaultColumns();

  // What is wrong with the first list that would show nothing.
  std::optional<QString> CheckColumnLayouts() const;
  // The lists follow. False when a save failed.
  [[nodiscard]] bool SaveColumnLayouts();

 private:
  TradeListMgr& manager_;
  std::map<TradeListId, ListLayout> layouts_;
};

}  // namespace vexa
