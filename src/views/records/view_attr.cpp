#include "views/records/view_attr.h"

#include <tuple>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "core/settings/configure_mgr.h"
#include "marketdata/block/block_group.h"
#include "marketdata/column_id.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

constexpr BlockId kDefaultRankingBlock{11};
constexpr size_t kShortestBlockName = 3;
constexpr size_t kLongestBlockName = sizeof(BlockName) - 1;

constexpr ColumnId kDefaultColumns[] = {
    ColumnId::kRow,    ColumnId::kName,   ColumnId::kLast,         ColumnId::kLastVolume,
    ColumnId::kBid,    ColumnId::kAsk,    ColumnId::kBidVolume,    ColumnId::kAskVolume,
    ColumnId::kVolume, ColumnId::kChange, ColumnId::kOpenInterest, ColumnId::kInterestChange,
    ColumnId::kOpen,   ColumnId::kHigh,   ColumnId::kLow,          ColumnId::kChangePercent};

// The blocks that a new quote table opens with.
std::vector<const BLOCK*> SystemBlocks() {
  const Gbk names = ConfigureMgr::GetInstance().GetString(
      ConfigFile::kSetting, "Parameter", "SysBlocks",
      "上海期货交易所 大连商品期交所 郑州商品期交所 中国金融期交所"_gbk);
  std::vector<const BLOCK*> blocks;
  for (GbkView name : names.view().Split(' ')) {
    if (name.size() < kShortestBlockName || name.size() > kLongestBlockName) continue;
    if (const BLOCK* block = Blocks().FindBlockByName(name)) blocks.push_back(block);
  }
  blocks.resize(std::min(blocks.size(), kMaxViewBlocks));
  return blocks;
}

void PickFirstStock(VIEW_ATTR_15& attr) {
  for (const BLOCK* block : SystemBlocks()) {
    if (block->items.empty()) continue;
    attr.stock = block->items.front().ToStkPtr();
    attr.current_block = block->id;
    return;
  }
}

void InitKLine(VIEW_ATTR_15& attr) {
  const Gbk main_graph = view_setting::kMainFormulas.Get();
  const GbkView main_name = main_graph.view().Split(',').front().Trimmed();
  attr.indicators[0] = ZqCalc_GetIndexByName(main_name) ? main_name : "K";
  attr.window_count = 1;

  const Gbk sub_graph = view_setting::kSubFormulas.Get();
  for (GbkView name : sub_graph.view().Split(',')) {
    const FormulaDescriptor* formula = ZqCalc_GetIndexByName(name.Trimmed());
    if (formula && formula->pane == FormulaPane::kSubChart &&
        attr.window_count < kMaxChartWindows) {
      attr.indicators[attr.window_count++] = name.Trimmed();
    }
  }
  attr.period = view_setting::kDefaultCycle.Get();
  attr.first_row_or_multiplier = 1;
}

void InitReport(VIEW_ATTR_15& attr) {
  attr.font_step = 1;
  attr.first_row_or_multiplier = kNoFirstRow;
  for (const BLOCK* block : SystemBlocks()) attr.blocks.push_back(block->id);
  if (attr.blocks.empty()) attr.blocks = {BlockId::kFirst};
  for (const ColumnId id : kDefaultColumns) attr.columns.push_back(static_cast<uint8_t>(id));
}

}  // namespace

VIEW_ATTR_15::VIEW_ATTR_15()
    : property_flags(UserPropertyFlags()),
      web_address(
          ConfigureMgr::GetInstance().GetString(ConfigFile::kDefUi, "News", "WebURL1", "")) {}

void VIEW_ATTR_15::LoadPropertyFlags() { property_flags = UserPropertyFlags(); }

void VIEW_ATTR_15::SavePropertyFlags() const {
  std::ignore = view_setting::kProperties.Set(property_flags);
}

bool VIEW_ATTR_15::Lists(STKPTR wanted) const {
  if (type == ViewType::kOptionBoard) return CalcCenter::Get<OptionsCalculator>().IsOption(wanted);
  return std::ranges::any_of(blocks, [wanted](BlockId id) {
    const BLOCK* block = Blocks().FindBlockById(id);
    return block && block->Contains(wanted);
  });
}

void VIEW_ATTR_15::MoveOnTo(STKPTR next) {
  if (!next.SameInstrument(stock)) flags &= ~kStaysInPlaceFlag;
  stock = next;
}

void VIEW_ATTR_15::NoteWhetherChosen() {
  if (!IsQuoteList(type)) return;
  flags = stock_chosen ? flags & ~kStockNotChosenFlag : flags | kStockNotChosenFlag;
}

bool InitViewAttr(ViewType type, VIEW_ATTR_15& attr) {
  const WebAddress web_address = attr.web_address;
  attr = {};
  attr.type = type;
  attr.web_address = WebAddress();
  PickFirstStock(attr);

  switch (type) {
    case ViewType::kKLine:
      InitKLine(attr);
      return true;
    case ViewType::kRanking:
      attr.blocks = {kDefaultRankingBlock};
      return true;
    case ViewType::kReport:
      InitReport(attr);
      return true;
    case ViewType::kNews:
    case ViewType::kRetiredWeb:
      attr.web_address = web_address;
      return true;
    default:
      return type == ViewType::kTrend || type == ViewType::kBackground;
  }
}

VIEW_ATTR_15 DefaultViewAttr(ViewType type) {
  VIEW_ATTR_15 attr;
  InitViewAttr(type, attr);
  return attr;
}

uint32_t UserPropertyFlags() { return view_setting::kProperties.Get(); }

}  // namespace vexa
