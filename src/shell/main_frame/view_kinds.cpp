/*
 * Maps the view types listed here to the classes that show them, so that a pane's view can be made
 * from its type alone; each call builds a separate factory and hands it over by value.
 */
#include "shell/main_frame/view_kinds.h"

#include "chart/kline/kline_chart.h"
#include "quote/news/background_view.h"
#include "quote/news/news_view.h"
#include "quote/option_board/option_board.h"
#include "quote/ranking/ranking_view.h"
#include "quote/table/quote_table.h"
#include "trend/trend_chart.h"

namespace vexa {

ViewFactory AllViewKinds() {
  ViewFactory kinds;
  kinds.Register<TRendForm>(ViewType::kTrend);
  kinds.Register<TTechForm>(ViewType::kKLine);
  kinds.Register<TReport>(ViewType::kReport);
  kinds.Register<TReportTStl>(ViewType::kOptionBoard);
  kinds.Register<TInteSort>(ViewType::kRanking);
  kinds.Register<TMsgForm>(ViewType::kNews);
  kinds.Register<TTextForm>(ViewType::kBackground);
  return kinds;
}

}  // namespace vexa
