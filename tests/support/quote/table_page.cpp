/*
 * Builds a store whose SHFE market holds generated contracts, gives each a quote reckoned from its
 * index, and shows a quote table over them in a page that knows no other kind of view. A test
 * makes blocks of contracts and hands their ids to Show, which opens them as the tabs of a new
 * pane. The free functions then lead from a column id to a grid column, a cell and the color on
 * the screen.
 */
#include "support/quote/table_page.h"

#include "core/settings/configure_mgr.h"
#include "core/settings/theme.h"
#include "platform/os/format.h"
#include "quote/columns/table_defs.h"
#include "support/platform/waiting.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

constexpr int kMonths[] = {1, 3, 5, 9, 20};
constexpr int kContractsPerVariety = std::size(kMonths);

// Index 7 gives variety 7 / 5 = 1 and month kMonths[2] = 5, hence the code 100105 and the last
// text v0105.
std::vector<TestMarket> ManyFutures() {
  std::vector<TestInstrument> contracts;
  for (int i = 0; i < TablePage::kContractCount; ++i) {
    const int variety = i / kContractsPerVariety;
    const int month = kMonths[i % kContractsPerVariety];
    contracts.push_back({FormatGbk("%04d%02d", 1000 + variety, month),
                         FormatGbk("品种%02d%02d", variety, month),
                         FormatGbk("v%02d%02d", variety, month)});
  }
  std::vector<TestMarket> markets = SampleMarkets();
  markets[kSampleShfe] =
      MakeMarket(markets[kSampleShfe].info.code, "SHFE", MarketKind::kDomesticFutures,
                 {markets[kSampleShfe].info.UsedTypes().front()}, contracts);
  return markets;
}

// The last price strays from the reference by -20 to 20, so it and both orders stay between low
// and high. Index 10 has the reference 4370 and the last price 4370 + 70 % 41 - 20 = 4379.
void MakeUpQuote(int index, QuoteRecord& quote) {
  const int32_t reference = 3000 + 137 * index;
  quote.prev_settlement = quote.prev_close = reference;
  quote.open = reference + 4;
  quote.last = quote.average = reference + (index * 7) % 41 - 20;
  quote.high = reference + 25;
  quote.low = reference - 25;
  quote.limit_up = reference + 300;
  quote.limit_down = reference - 300;
  quote.bids[0] = {quote.last - 1, 12};
  quote.asks[0] = {quote.last + 1, 135};
  quote.last_volume = 6;
  quote.volume = 41250;
  quote.open_interest = 186200;
  quote.prev_open_interest = 185000;
}

ViewFactory OnlyTables() {
  ViewFactory kinds;
  kinds.Register<TReport>(ViewType::kReport);
  return kinds;
}

}  // namespace

TablePage::TablePage(QSize size)
    : store_(ManyFutures(), TestStore::Content::kShipped), page_(OnlyTables(), size) {
  ForgetTableDefs();
  SelectTheme(0);
  for (int i = 0; i < kContractCount; ++i) MakeUpQuote(i, *GetQuoteRecord(Contract(i)));
  ShowActive(page_.window());
}

BlockId TablePage::MakeBlock(const Gbk& name, int first, int count, BlockKind kind) {
  std::vector<STKPTR> items;
  for (int i = first; i < first + count; ++i) items.push_back(Contract(i));
  if (kind != BlockKind::kUser) {
    return Blocks().SetBlock({.identity = name, .name = name, .items = items, .kind = kind});
  }
  BLOCK* block = Blocks().AddUserBlock(name);
  block->SetItems(items);
  return block->id;
}

void TablePage::SetUi(GbkView key, int value) {
  ConfigureMgr::GetInstance().SetInt(ConfigFile::kDefUi, "UI", key, value);
}

// `tabs` must not be empty. The cast at the end holds because OnlyTables registers TReport alone.
TReport& TablePage::Show(const std::vector<BlockId>& tabs, STKPTR stock) {
  VIEW_ATTR_15 attr = DefaultViewAttr(ViewType::kReport);
  attr.blocks = tabs;
  attr.current_block = tabs.front();
  attr.stock = stock;
  MVCDATA_17 data = MVCDATA_17::ForNewPane();
  data.StoreReport(attr);
  page_.window().ShowPage({.pane = PaneRecords{attr, data}}, {});
  DrainEvents();
  return static_cast<TReport&>(page_.active());
}

int GridColumnOf(const TReport& table, ColumnId id) {
  for (int col = 0; table.ColumnAt(col); ++col) {
    if (table.ColumnAt(col) == id) return col;
  }
  return -1;
}

Rect CellRectOf(const TReport& table, ColumnId id, int grid_row) {
  return table.grid().CellRect(GridColumnOf(table, id), grid_row);
}

// Samples one pixel in from the top left corner, off the cell's very edge. The table must have the
// column, as GridColumnOf's -1 would go on into CellRect.
Color CellBackground(TReport& table, ColumnId id, int grid_row) {
  const Rect cell = CellRectOf(table, id, grid_row);
  return ColorAt(table.grid(), cell.left + 1, cell.top + 1);
}

}  // namespace vexa
