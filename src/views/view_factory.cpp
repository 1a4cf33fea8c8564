#include "views/view_factory.h"

#include "views/panes/unavailable_view.h"

namespace vexa {
namespace {

constexpr std::pair<ViewType, const char*> kViewTitles[] = {
    {ViewType::kTrend, "分时图"},         {ViewType::kKLine, "K线图"},
    {ViewType::kRanking, "综合排名"},     {ViewType::kReport, "报价画面"},
    {ViewType::kNews, "新闻画面"},        {ViewType::kBackground, "背景资料"},
    {ViewType::kOptionBoard, "期权报价"},
};

}  // namespace

TMultiViewChild* ViewFactory::Create(const ViewSetup& setup) const {
  if (const auto maker = makers_.find(setup.attr.type); maker != makers_.end()) {
    return maker->second(setup);
  }
  if (ViewTitle(setup.attr.type)) return new UnavailableView(setup);
  return new TMultiViewChild({setup.page});
}

const char* ViewTitle(ViewType type) {
  for (const auto& [kind, title] : kViewTitles) {
    if (kind == type) return title;
  }
  return nullptr;
}

}  // namespace vexa
