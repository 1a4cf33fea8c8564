#include "core/keys/commands.h"
#include "shell/commands/view_navigator.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/menu_bindings.h"
#include "trend/trend_form.h"

namespace vexa {
namespace {

static_assert(static_cast<int>(MenuId::kRecallDate) - static_cast<int>(MenuId::kRecallToday) ==
              TRendForm::kRecallChosenDate);

void RunInTrendChart(ViewNavigator& navigator, std::function<void(TRendForm&)> work) {
  const auto active_chart = [&] { return qobject_cast<TRendForm*>(navigator.active_view()); };
  if (!active_chart()) navigator.ShowChart(ViewType::kTrend);
  // A new view is initialised by a message that is on its way.
  if (TRendForm* chart = active_chart()) {
    PostTask(chart->handle(), [chart, work = std::move(work)] { work(*chart); });
  }
}

}  // namespace

void BindTrendItems(FrameMenus& menus, ViewNavigator& navigator) {
  menus.Bind(MenuId::kPriceVolume, [&navigator] {
    RunInTrendChart(navigator, [](TRendForm& chart) { chart.RunCommand(Command::kPriceVolume); });
  });
  for (int tag = 0; tag <= TRendForm::kRecallChosenDate; ++tag) {
    menus.Bind(static_cast<MenuId>(static_cast<int>(MenuId::kRecallToday) + tag),
               [&navigator, tag] {
                 RunInTrendChart(navigator, [tag](TRendForm& chart) { chart.HistoryRecall(tag); });
               });
  }
}

}  // namespace vexa
