// BondsDataCenter: the table of conversion factors, and the blocks that are made from it.
#include <cmath>

#include "calc/bonds/bonds_data_center.h"
#include "core/text.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "platform/os/files/file.h"

namespace vexa {
namespace {

// A row names one bond by its code in each market that lists it.
struct BondColumn {
  const char* title;
  uint16_t market_code;
};

constexpr BondColumn kBondColumns[] = {{"银行间", market_code::kInterbank},
                                       {"上海", market_code::kShse},
                                       {"深圳", market_code::kSzse}};

// The quote table's columns for yields and bases.
constexpr int kBondLayout = 14;

// Fields by their column's title.
using Row = std::map<Gbk, Gbk>;

std::vector<Row> ReadRows(const Path& path) {
  const Bytes content = ReadWholeFile(path).value_or(Bytes());
  std::vector<Gbk> titles;
  std::vector<Row> rows;
  for (const GbkView line : ByteView(content).AsText().Split('\n')) {
    if (line.Trimmed().empty()) continue;
    std::vector<Gbk> fields = SplitCsvLine(line.Trimmed());
    if (titles.empty()) {
      titles = std::move(fields);
      continue;
    }
    Row& row = rows.emplace_back();
    for (size_t i = 0; i < std::min(titles.size(), fields.size()); ++i) row[titles[i]] = fields[i];
  }
  return rows;
}

// "TF03" of "TF2603": without the year, a block keeps its identity from contract to contract.
Gbk BlockKey(GbkView contract) {
  constexpr size_t kMonthDigits = 2;
  constexpr size_t kDateDigits = 4;
  if (contract.size() < kDateDigits) return {};
  return contract.Left(contract.size() - kDateDigits) +
         contract.Mid(contract.size() - kMonthDigits);
}

}  // namespace

void BondsDataCenter::LoadConversionFactors() {
  for (Row& row : ReadRows(kConversionFactorPath)) {
    const IDS* record = FindFutureByCode(row["合约代码"]);
    if (!record) continue;
    const STKPTR future = STKPTR::FromNameRecord(record);
    const double factor = row["转换因子"].view().ToDouble();
    for (const auto& [title, market_code] : kBondColumns) {
      const STKPTR bond = FindListed(market_code, row[title]);
      if (!bond.IsValid()) continue;
      deliverable_bonds_[future].insert(bond);
      conversion_factors_[{bond, future}] = std::isfinite(factor) ? factor : 0;
    }
  }
}

double BondsDataCenter::GetConversionFactor(STKPTR bond, STKPTR future) const {
  const auto found = conversion_factors_.find({bond, future});
  return found == conversion_factors_.end() ? 0 : found->second;
}

void BondsDataCenter::BuildBondBlocks(TBlockGroup& blocks) const {
  for (const auto& [future, bonds] : deliverable_bonds_) {
    const Gbk key = BlockKey(GetExtName(future));
    const Gbk name = key + "可交割券"_gbk;
    if (key.empty() || name.size() >= sizeof(BlockName)) continue;
    blocks.SetBlock({.identity = "BuildIn_Bond_" + key,
                     .name = name,
                     .aliases = {},
                     .description = name,
                     .layout = kBondLayout,
                     .items = std::vector(bonds.begin(), bonds.end()),
                     .kind = BlockKind::kMix});
  }
}

}  // namespace vexa
