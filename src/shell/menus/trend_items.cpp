/*
 * Binds price volume and the history recall items, each of which runs a command in a trend chart
 * reached through RunInChart.
 */
#include "core/keys/commands.h"
#include "shell/menus/chart_items.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/menu_bindings.h"
#include "trend/trend_chart.h"

namespace vexa {

// The loop below gets its ids by adding a tag to kRecallToday: tag 0 is kRecallToday itself and
// tag kRecallChosenDate is kRecallDate. An id added or removed between the two stops the build
// here instead of binding items to the wrong tag.
static_assert(static_cast<int>(MenuId::kRecallDate) - static_cast<int>(MenuId::kRecallToday) ==
              TRendForm::kRecallChosenDate);

void BindTrendItems(FrameMenus& menus, ViewNavigator& navigator) {
  menus.Bind(MenuId::kPriceVolume, [&navigator] {
    RunInChart<TRendForm>(navigator, ViewType::kTrend,
                          [](TRendForm& chart) { chart.RunCommand(Command::kPriceVolume); });
  });
  for (int tag = 0; tag <= TRendForm::kRecallChosenDate; ++tag) {
    menus.Bind(static_cast<MenuId>(static_cast<int>(MenuId::kRecallToday) + tag),
               [&navigator, tag] {
                 RunInChart<TRendForm>(navigator, ViewType::kTrend,
                                       [tag](TRendForm& chart) { chart.HistoryRecall(tag); });
               });
  }
}

}  // namespace vexa
