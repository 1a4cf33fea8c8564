#include "shell/main_frame/view_kinds.h"

#include "quote/news/background_view.h"
#include "quote/news/news_view.h"
#include "quote/table/quote_table.h"
#include "trend/trend_form.h"

namespace vexa {

ViewFactory AllViewKinds() {
  ViewFactory kinds;
  kinds.Register<TRendForm>(ViewType::kTrend);
  kinds.Register<TReport>(ViewType::kReport);
  kinds.Register<TMsgForm>(ViewType::kNews);
  kinds.Register<TTextForm>(ViewType::kBackground);
  return kinds;
}

}  // namespace vexa
