// For the items of the main menu that act in one kind of chart.
#pragma once

#include <functional>

#include "shell/commands/view_navigator.h"
#include "views/panes/multi_view_child.h"

namespace vexa {

// Turns to that kind of chart unless the active view is one.
template <typename Chart>
void RunInChart(ViewNavigator& navigator, ViewType type, std::function<void(Chart&)> work) {
  const auto active_chart = [&] { return qobject_cast<Chart*>(navigator.active_view()); };
  if (!active_chart()) navigator.ShowChart(type);
  // A new view is initialised by a message that is on its way.
  if (Chart* chart = active_chart()) {
    PostTask(chart->handle(), [chart, work = std::move(work)] { work(*chart); });
  }
}

}  // namespace vexa
