#include "views/panes/trend_recall.h"

#include "views/panes/multi_view_child.h"
#include "views/panes/multi_view_main.h"
#include "views/panes/view_switching.h"

namespace vexa {

void ShowTrendOfDay(TMultiViewChild& view, PackedDateTime trading_date) {
  PostTask(view.handle(), [&view, trading_date] {
    ChangeContent(view, Msg::kShowTrendChart);
    for (const TMultiViewChild* shown : view.page().views()) {
      if (&shown->pane() == &view.pane()) Send(shown->handle(), TrendDayWanted{trading_date});
    }
  });
}

}  // namespace vexa
