/*
 * Holds a working copy of the layout of each trade list that is asked for, and writes the changed
 * ones back together. The copy is taken from the manager at the first call of Of, and from then on
 * edits, checks and saving work on it. An empty layout is passed over by the check and by saving.
 */
#include "tradewindow/settings/pending_layouts.h"

#include "platform/os/format.h"

namespace vexa {
namespace {

bool ShowsCaption(TradeListId list, const ListLayout& layout, const QString& caption) {
  return std::ranges::any_of(layout, [&](const ColumnSetting& column) {
    return column.shown && TradeListMgr::CaptionOf(list, column.id) == caption;
  });
}

}  // namespace

ListLayout& PendingLayouts::Of(TradeListId list) {
  // An existing copy is returned untouched, so edits survive. References to it stay valid when
  // other lists are added, as a std::map does not move its elements.
  const auto [found, is_new] = layouts_.try_emplace(list);
  if (is_new && CodeOf(list) < kTradeListCount) {
    found->second = TradeListMgr::Completed(list, manager_.Layout(list));
  }
  return found->second;
}

QStringList PendingLayouts::HideColumn(TradeListId list, size_t place) {
  ListLayout& layout = Of(list);
  ColumnSetting& column = layout.at(place);
  // Hidden first, so that the checks below see the layout as it would become. An objection shows
  // the column again at the end.
  column.shown = false;
  const QString caption = TradeListMgr::CaptionOf(list, column.id);

  QStringList objections;
  if (std::ranges::none_of(layout, &ColumnSetting::shown)) objections << "表格至少要显示1个字段";
  // The order list edits these two in place.
  if (list == TradeListId::kOrders && (caption == "委托价格" || caption == "委手")) {
    objections << "不能隐藏" + caption;
  }
  // 合约 may be hidden while 名称 is shown, and the other way round, but not the second of the two.
  const bool names_contract =
      list < TradeListId::kConditions && (caption == "合约" || caption == "名称");
  if (objections.isEmpty() && names_contract && !ShowsCaption(list, layout, "合约") &&
      !ShowsCaption(list, layout, "名称")) {
    objections << "合约和名称需至少显示一个";
  }
  column.shown = !objections.isEmpty();
  return objections;
}

void PendingLayouts::RestoreDefaultColumns() {
  for (uint8_t code = 0; code < kTradeListCount; ++code) {
    const auto list = static_cast<TradeListId>(code);
    // Also makes entries for lists that were never opened, so the defaults are checked and saved
    // for them too.
    layouts_[list] = TradeListMgr::Completed(list, TradeListMgr::DefaultLayout(list));
  }
}

std::optional<QString> PendingLayouts::CheckColumnLayouts() const {
  for (const auto& [list, layout] : layouts_) {
    if (!layout.empty() && std::ranges::none_of(layout, &ColumnSetting::shown)) {
      return Format("表格“%s”至少要显示1个字段", kConfigurableLists[CodeOf(list)]);
    }
  }
  return std::nullopt;
}

bool PendingLayouts::SaveColumnLayouts() {
  bool changed = false;
  bool saved = true;
  for (const auto& [list, layout] : layouts_) {
    if (layout.empty() || layout == manager_.Layout(list)) continue;
    changed = true;
    // A failure does not keep the other lists from being stored, since &= calls StoreLayout in any
    // case.
    saved &= manager_.StoreLayout(list, layout);
  }
  if (changed) manager_.LoadAndApply();
  return saved;
}

}  // namespace vexa
