// Writes the shipped pages. After changing the table, run build/<preset>/bin/make-pages assets/cfg
#include <QDir>

#include "platform/os/files/file.h"
#include "support/marketdata/test_store.h"
#include "views/pages/page_file.h"

namespace vexa {
namespace {

// Markets lists this instrument and View looks it up by the same code, so both must use this
// constant.
constexpr GbkView kCopperMain = "010120";

// Pages name their instruments by market and code, so they need only these.
std::vector<TestMarket> Markets() {
  // The market holds a single instrument, copper's main contract. A page that opened on another
  // stock would need that stock listed here too.
  return {MakeMarket(market_code::kShfe, "SHFE", MarketKind::kDomesticFutures,
                     {MakeStockType(StockKind::kFuture, "ALL")}, {{kCopperMain}})};
}

// A quote table with a tab for each of these block identities. It opens at the top of tab `shown`.
PageNode Table(std::initializer_list<Gbk> identities, size_t shown = 0) {
  VIEW_ATTR_15 attr = DefaultViewAttr(ViewType::kReport);
  attr.stock = {};
  attr.blocks.clear();
  for (const Gbk& identity : identities) {
    // The identity doubles as the block's name, so a tab made here has no separate title.
    attr.blocks.push_back(Blocks().SetBlock({.identity = identity, .name = identity}));
  }
  // `shown` counts from 0 and must be below the number of identities, so an empty list is not
  // allowed.
  attr.current_block = attr.blocks[shown];
  MVCDATA_17 data = MVCDATA_17::ForNewPane();
  // Storing comes after the tabs and the current tab are set, because attr is handed over as it
  // stands here.
  data.StoreReport(attr);
  return {.pane = PaneRecords{attr, data}};
}

// It opens on copper's main contract, which never expires, and a K-line chart with the period and
// the formulas of the settings.
PageNode View(ViewType type) {
  VIEW_ATTR_15 attr = DefaultViewAttr(type);
  attr.type = type;
  attr.stock = TestStore::Stock(kCopperMain);
  attr.period = 0;
  attr.window_count = 0;
  attr.indicators = {};
  return {.pane = PaneRecords{attr, MVCDATA_17::ForNewPane()}};
}

// Works on a node that has a pane, as Table and View return. The result of Split has children
// instead, so link its parts before joining them, as the page 看盘联动 does.
PageNode Linked(PageNode node) {
  node.pane->data.chart.linked = true;
  return node;
}

PageNode WithoutPanel(PageNode chart) {
  chart.pane->data.chart.info_visible = false;
  return chart;
}

// Makes a parent of two nodes. `ratio` is the share of the first, and the second gets the rest:
// 0.35 leaves 0.65. Side and ratio belong to a node's place in its parent, so they are overwritten
// here, while the children inside a nested split keep theirs.
PageNode Split(Side side, float ratio, PageNode first, PageNode second) {
  first.side = side;
  first.ratio = ratio;
  second.side = Opposite(side);
  second.ratio = 1 - ratio;
  return {.children = {first, second}};
}

PageNode Above(PageNode top, PageNode bottom, float ratio = 0.5f) {
  return Split(Side::kTop, ratio, top, bottom);
}

PageNode Beside(PageNode left, PageNode right) { return Split(Side::kLeft, 0.5f, left, right); }

PageNode Futures() {
  // The place in the list below, from 0: 2 is SYSBLK_SHFE. Reordering the identities means
  // changing this number too.
  constexpr size_t kShanghaiTab = 2;
  return Table({"SYSBLK_MAIN", "SYSBLK_CFFEX", "SYSBLK_SHFE", "SYSBLK_INE", "SYSBLK_DCE",
                "SYSBLK_CZCE", "SYSBLK_GFEX"},
               kShanghaiTab);
}

// The order matters: WritePages numbers the pages from 0 as they stand here, so 国内期货 is number 0
// and 期权报价 number 6. A page put in between shifts the numbers of those after it.
std::vector<std::pair<Gbk, PageNode>> SystemPages() {
  return {
      {"国内期货", Futures()},
      {"四所同屏", Above(Beside(Table({"SYSBLK_SHFE", "SYSBLK_INE"}), Table({"SYSBLK_DCE"})),
                         Beside(Table({"SYSBLK_CZCE", "SYSBLK_GFEX"}), Table({"SYSBLK_CFFEX"})))},
      {"金融期货", Above(Table({"SYSBLK_CFFEX_INDEX", "SYSBLK_CFFEX_BOND", "SYSBLK_CFFEX"}),
                         Table({"LocalSysBlk_0", "LocalSysBlk_1"}), 0.65f)},
      {"沪深证券", Above(Table({"SYSBLK_SHSE_上证A股", "SYSBLK_SZSE_深证A股",
                                "SYSBLK_SHSE_上证基金", "SYSBLK_SZSE_深证基金"}),
                         Table({"SYSBLK_SHSE_上证指数", "SYSBLK_SZSE_深证指数"}), 0.65f)},
      {"外盘外汇",
       Above(Table({"SYSBLK_COMEX"}), Beside(Table({"SYSBLK_FOREX"}), Table({"SYSBLK_GLOBAL"})))},
      {"看盘联动",
       Above(Linked(Futures()),
             Beside(Linked(WithoutPanel(View(ViewType::kTrend))), Linked(View(ViewType::kKLine))),
             0.35f)},
      {"期权报价", View(ViewType::kOptionBoard)},
  };
}

bool WritePages(const Path& folder) {
  // Comes before any page is built, since View takes its stock from TestStore.
  const TestStore store(Markets(), TempHome::Content::kShipped);
  ZqCalc_Init();
  bool written = SaveFile(folder / "Default.vpg", EncodePage({}, Futures()));
  int number = 0;
  for (const auto& [name, page] : SystemPages()) {
    // Takes just the file name from the page's usual path, so that the page lands in `folder`.
    const Path file = folder / SystemPagePath(number++).FileName();
    // A failed save does not stop the loop; the remaining pages are still written and the result
    // stays false.
    written &= SaveFile(file, EncodePage(PageName(name), page));
  }
  return written;
}

}  // namespace
}  // namespace vexa

int main(int argc, char** argv) {
  if (argc != 2) qFatal("usage: %s FOLDER", argv[0]);
  // A relative folder counts from the current directory. The exit code is 1 if at least one page
  // could not be saved.
  return vexa::WritePages(QDir(argv[1]).absolutePath()) ? 0 : 1;
}
