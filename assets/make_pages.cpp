// Writes the shipped pages. After changing the table, run build/<preset>/bin/make-pages assets/cfg
#include <QDir>

#include "platform/os/files/file.h"
#include "support/marketdata/test_store.h"
#include "views/pages/page_file.h"

namespace vexa {
namespace {

// A table opens on the tab that holds its instrument, so each names one that never expires.
std::vector<TestMarket> Markets() {
  const auto market = [](uint16_t code, GbkView folder, std::vector<TestInstrument> instruments) {
    return MakeMarket(code, folder, MarketKind::kDomesticFutures,
                      {MakeStockType(StockKind::kFuture, "ALL")}, std::move(instruments));
  };
  using namespace market_code;
  return {market(kShfe, "SHFE", {{"010120"}}),
          market(kDce, "DCE", {{"020120"}}),
          market(kCzce, "CZCE", {{"030120"}}),
          market(kCffex, "CFFEX", {{"040120"}}),
          market(kShse, "SHSE", {{"000001"}, {"600000"}}),
          market(3000, "COMEX", {{"GC12"}}),
          market(4000, "FOREX", {{"USDCNH"}}),
          market(5000, "GLOBAL", {{"HSI"}})};
}

// A quote table with a tab for each of these block identities. Without a code it opens on the first
// instrument of the first market.
PageNode Table(GbkView code, std::initializer_list<Gbk> identities) {
  VIEW_ATTR_15 attr = DefaultViewAttr(ViewType::kReport);
  attr.stock = code.empty() ? STKPTR() : TestStore::Stock(code);
  attr.blocks.clear();
  for (const Gbk& identity : identities) {
    attr.blocks.push_back(Blocks().SetBlock({.identity = identity, .name = identity}));
  }
  attr.current_block = attr.blocks.front();
  MVCDATA_17 data = MVCDATA_17::ForNewPane();
  data.StoreReport(attr);
  return {.pane = PaneRecords{attr, data}};
}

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
  return Table("", {"SYSBLK_MAIN", "SYSBLK_CFFEX", "SYSBLK_SHFE", "SYSBLK_INE", "SYSBLK_DCE",
                    "SYSBLK_CZCE", "SYSBLK_GFEX"});
}

std::vector<std::pair<Gbk, PageNode>> SystemPages() {
  return {
      {"国内期货", Futures()},
      {"四所同屏", Above(Beside(Table("010120", {"SYSBLK_SHFE", "SYSBLK_INE"}),
                                Table("020120", {"SYSBLK_DCE"})),
                         Beside(Table("030120", {"SYSBLK_CZCE", "SYSBLK_GFEX"}),
                                Table("040120", {"SYSBLK_CFFEX"})))},
      {"金融期货", Above(Table("040120", {"SYSBLK_CFFEX_INDEX", "SYSBLK_CFFEX_BOND"}),
                         Table("000001", {"LocalSysBlk_0", "LocalSysBlk_1"}), 0.65f)},
      {"沪深证券", Above(Table("600000", {"SYSBLK_SHSE_上证A股", "SYSBLK_SZSE_深证A股",
                                          "SYSBLK_SHSE_上证基金", "SYSBLK_SZSE_深证基金"}),
                         Table("000001", {"SYSBLK_SHSE_上证指数", "SYSBLK_SZSE_深证指数"}), 0.65f)},
      {"外盘外汇", Above(Table("GC12", {"SYSBLK_COMEX"}), Beside(Table("USDCNH", {"SYSBLK_FOREX"}),
                                                                 Table("HSI", {"SYSBLK_GLOBAL"})))},
  };
}

bool WritePages(const Path& folder) {
  const TestStore store(Markets(), TempHome::Content::kShipped);
  ZqCalc_Init();
  bool written = SaveFile(folder / "Default.vpg", EncodePage({}, Futures()));
  int number = 0;
  for (const auto& [name, page] : SystemPages()) {
    const Path file = folder / SystemPagePath(number++).FileName();
    written &= SaveFile(file, EncodePage(PageName(name), page));
  }
  return written;
}

}  // namespace
}  // namespace vexa

int main(int argc, char** argv) {
  if (argc != 2) qFatal("usage: %s FOLDER", argv[0]);
  return vexa::WritePages(QDir(argv[1]).absolutePath()) ? 0 : 1;
}
