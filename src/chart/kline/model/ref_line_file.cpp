/*
 * Keeps the user's marked levels in one binary file, a head followed by fixed-size records, one
 * record per instrument. Loading reads the whole file, picks the instrument's record and scales
 * its values to the chart's prices. Saving reads the file again, replaces that one record and
 * writes everything back, and it gives up if the present file can be neither read nor moved aside.
 * Values are stored in the instrument's own unit, so a level set in a converted chart also fits an
 * unconverted one.
 */
#include "chart/kline/model/ref_line_file.h"

#include <bit>
#include <cmath>

#include "core/process_values.h"
#include "marketdata/history/loaded_stock.h"
#include "platform/os/files/file.h"

namespace vexa {
namespace {

#pragma pack(push, 1)
// These two structs are the bytes of the file. Changing a field, its order or the packing makes
// existing files unreadable.
struct RefLineFileHead {
  std::array<char, 4> magic = {'V', 'S', 'R', '1'};
  uint32_t count = 0;
};

struct RefLineRecord {
  // The code alone is not enough, as another market may use the same one.
  bool IsOf(const LoadedStock& stock) const {
    return EqualsIgnoringCase(folder, stock.market.folder()) &&
           EqualsIgnoringCase(code, stock.name.code);
  }

  FixedGbk<9> folder;
  StockCode code;
  uint8_t decimals[CVxIndex2::kMaxRefLines] = {};
  uint16_t unused = 0;
  // Up to the first that is no number.
  double values[CVxIndex2::kMaxRefLines] = {};
};
#pragma pack(pop)
static_assert(sizeof(RefLineFileHead) == 8 && sizeof(RefLineRecord) == 176);

Path RefLinePath() { return UserFolder() + "RefLine.dat"; }

// Nothing when it is some other file.
std::optional<std::vector<RefLineRecord>> ParseRefLineFile(ByteView file) {
  const auto head = file.Read<RefLineFileHead>();
  // The magic tells this file from any other before its count is believed.
  if (!head || head->magic != RefLineFileHead().magic) return std::nullopt;
  return file.ReadUpTo<RefLineRecord>(head->count);
}

// Nothing when a new file must not take the place of the one that is there.
std::optional<std::vector<RefLineRecord>> RefLineRecordsToKeep() {
  const Path path = RefLinePath();
  if (PathExists(path)) {
    const std::optional<Bytes> file = ReadWholeFile(path);
    // The content is unknown here, so writing a new file could destroy levels that are still
    // there.
    if (!file) return std::nullopt;
    if (auto records = ParseRefLineFile(*file)) return records;
    // If the odd file cannot be moved out of the way, saving must stop, or it would be
    // overwritten.
    if (!RenameFile(path, path + ".bad")) return std::nullopt;
  }
  return std::vector<RefLineRecord>();
}

RefLineRecord MakeRefLineRecord(const LoadedStock& stock, std::span<const IndexRefLine> lines,
                                const PriceDisplay& prices) {
  RefLineRecord record{.folder = stock.market.folder(), .code = stock.name.code};
  // Levels beyond kMaxRefLines are dropped.
  const size_t count = std::min(lines.size(), std::size(record.decimals));
  for (size_t i = 0; i < count; ++i) {
    // In a converted chart the line's decimals belong to the converted price, while the value
    // below goes back to the stored unit. With a factor of 2, a level at 25 is stored as 12.5 and
    // loaded as 25 again.
    const int decimals = prices.converted() ? stock.name.decimals : lines[i].decimals;
    record.decimals[i] = static_cast<uint8_t>(decimals);
    record.values[i] = lines[i].value / prices.factor();
  }
  // All bits set make a NaN, at which LoadRefLines stops. A full record has no room for the mark
  // and ends with the array.
  if (count < std::size(record.decimals)) record.values[count] = std::bit_cast<double>(UINT64_MAX);
  return record;
}

}  // namespace

std::vector<IndexRefLine> LoadRefLines(STKPTR handle, const PriceDisplay& prices) {
  const auto stock = LoadedStock::Of(handle);
  // A missing or unreadable file counts as an empty one and gives no lines.
  const auto records = ParseRefLineFile(ReadWholeFile(RefLinePath()).value_or(Bytes()));
  if (!stock || !records) return {};
  const auto record = std::ranges::find_if(*records, [&](auto& each) { return each.IsOf(*stock); });
  if (record == records->end()) return {};

  std::vector<IndexRefLine> lines;
  for (size_t i = 0; i < std::size(record->decimals) && !std::isnan(record->values[i]); ++i) {
    const int decimals = prices.converted() ? prices.Decimals(stock->name) : record->decimals[i];
    lines.push_back({record->values[i] * prices.factor(), decimals});
  }
  return lines;
}

bool SaveRefLines(STKPTR handle, std::span<const IndexRefLine> lines, const PriceDisplay& prices) {
  const auto stock = LoadedStock::Of(handle);
  // An instrument that is not loaded fails here before the file is touched.
  auto records = stock ? RefLineRecordsToKeep() : std::nullopt;
  if (!records) return false;
  // Removing first keeps one record per instrument, and with no new lines it is also how a record
  // is deleted.
  std::erase_if(*records, [&](const RefLineRecord& each) { return each.IsOf(*stock); });
  if (!lines.empty()) records->push_back(MakeRefLineRecord(*stock, lines, prices));

  Bytes file;
  AppendRecord(file, RefLineFileHead{.count = static_cast<uint32_t>(records->size())});
  Append(file, ByteView::OfAll(*records));
  return SaveFile(RefLinePath(), file);
}

}  // namespace vexa
