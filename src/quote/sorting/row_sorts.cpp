/*
 * Sorts rows by way of keys: one is computed for each row, the keys are sorted together with their
 * old positions, and the rows are then rearranged by these. Comparison runs upwards throughout, so
 * a descending order is built into the key itself. SortRowsLocally picks the kind of key by the
 * column's SortRule, while SortRowsByValues and PartialSortTopN take their figures from the caller
 * and rearrange them along with the rows.
 */
#include "quote/sorting/row_sorts.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "core/time/date_time_fields.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/shown_facts.h"
#include "platform/os/ascii.h"
#include "platform/os/numbers.h"
#include "quote/columns/column_source.h"
#include "quote/columns/columns.h"

namespace vexa {
namespace {

// Keys are computed once and sorted apart from their rows.
template <typename Key>
struct Keyed {
  Key key;
  size_t position;
};

using TextKey = std::array<uint8_t, sizeof(StockCode)>;

template <typename Item, typename KeyOf>
auto KeysOf(std::span<Item> items, KeyOf key_of) {
  std::vector<Keyed<decltype(key_of(items[0]))>> keys;
  keys.reserve(items.size());
  // keys.size() is read before the push, so it is the index of the item at hand.
  for (const Item& item : items) keys.push_back({key_of(item), keys.size()});
  return keys;
}

template <typename Item, typename Key>
void Rearrange(std::span<Item> items, const std::vector<Keyed<Key>>& keys) {
  // The copy is needed because items are overwritten while others are still to be read. Positions
  // 2, 0, 1 turn A, B, C into C, A, B.
  const std::vector<Item> before(items.begin(), items.end());
  for (size_t i = 0; i < keys.size(); ++i) items[i] = before[keys[i].position];
}

template <typename Key>
void SortKeys(std::vector<Keyed<Key>>& keys) {
  std::stable_sort(keys.begin(), keys.end(),
                   [](const Keyed<Key>& a, const Keyed<Key>& b) { return a.key < b.key; });
}

template <typename KeyOf>
void SortRows(std::span<BLKSTKPTR> rows, KeyOf key_of) {
  auto keys = KeysOf(rows, key_of);
  SortKeys(keys);
  Rearrange(rows, keys);
}

// All keys sort upwards; these two turn theirs over for a descending order.
double NumberKey(double value, bool descending) {
  // NaN compares false with everything, which would break the ordering that the sort relies on.
  // Descending, 3, 7 and a missing -1e15 become -3, -7 and 1e15, so 7 comes first and the missing
  // one last.
  if (std::isnan(value)) value = MissingSortValue(descending);
  return descending ? -value : value;
}

// Text longer than the key is cut, so texts that differ only beyond it count as equal. Shorter
// text is padded with zeros: "AB" comes before "ABC" upwards, and after it once the bytes are
// turned over, padding included.
TextKey MakeTextKey(GbkView text, bool descending) {
  TextKey key{};
  std::copy_n(text.bytes().begin(), std::min(text.size(), key.size()), key.begin());
  for (uint8_t& byte : key) {
    byte = AsciiLower(byte);
    if (descending) byte = UINT8_MAX - byte;
  }
  return key;
}

// Good until the next call. The room is kept, as fresh pages cost more than the sort itself.
std::vector<Keyed<double>>& ValueKeys(std::span<double> values, bool descending) {
  thread_local std::vector<Keyed<double>> keys;
  keys.clear();
  for (const double value : values) keys.push_back({NumberKey(value, descending), keys.size()});
  return keys;
}

// They decide where equal values end up, which users know from one ranking to the next.
void RunGapPasses(std::vector<Keyed<double>>& keys) {
  // One pass for each gap does not finish the sort; SortKeys does that, keeping the order of equal
  // keys left here. Keys 2a, 2b, 1c, 3d become 1c, 2b, 2a, 3d, where a stable sort alone would put
  // 2a before 2b.
  for (size_t gap = keys.size() / 2; gap > 0; gap /= 2) {
    for (size_t i = gap; i < keys.size(); ++i) {
      if (keys[i].key < keys[i - gap].key) std::swap(keys[i], keys[i - gap]);
    }
  }
}

}  // namespace

std::optional<double> ComputedSortKey(STKPTR stock, ColumnId column) {
  const std::optional<double> value = GetColumnValue(stock, column);
  switch (ColumnOf(column).sort) {
    case SortRule::kValueOrZero:
      return value.value_or(0);
    case SortRule::kPositiveValue:
      // An empty value compares as not greater than 0, so it gives no key either.
      return value > 0 ? value : std::nullopt;
    case SortRule::kValidDate: {
      const PackedDateTime date(SaturateCast<uint32_t>(value.value_or(0)));
      if (!IsValidPackedDateTime(date.value())) return std::nullopt;
      // The key is the date alone, so two times on one day are equal and keep their order.
      return date.Date().value();
    }
    case SortRule::kValue:
      return value;
    default:
      return std::nullopt;
  }
}

void SortRowsByOrder(std::span<BLKSTKPTR> rows, bool descending) {
  SortRows(rows, [=](const BLKSTKPTR& row) { return NumberKey(row.order, !descending); });
}

void SortRowsByCode(std::span<BLKSTKPTR> rows, bool descending) {
  SortRows(rows, [=](const BLKSTKPTR& row) {
    return MakeTextKey(DisplayCode(row.ToStkPtr()), descending);
  });
}

void SortRowsByName(std::span<BLKSTKPTR> rows, bool descending) {
  SortRows(rows, [=](const BLKSTKPTR& row) {
    const IDS* record = GetNameRecord(row.ToStkPtr());
    // A row without a name record gets an empty key, which comes first upwards and last downwards.
    return MakeTextKey(record ? record->name.view() : GbkView(), descending);
  });
}

void SortRowsByComputedColumn(std::span<BLKSTKPTR> rows, bool descending, ColumnId column) {
  SortRows(rows, [=](const BLKSTKPTR& row) {
    const auto key = ComputedSortKey(row.ToStkPtr(), column);
    return NumberKey(key.value_or(MissingSortValue(descending)), descending);
  });
}

bool SortRowsLocally(std::span<BLKSTKPTR> rows, bool descending, ColumnId column) {
  switch (ColumnOf(column).sort) {
    case SortRule::kServer:
      return false;
    case SortRule::kOrder:
      SortRowsByOrder(rows, descending);
      break;
    case SortRule::kName:
      SortRowsByName(rows, descending);
      break;
    case SortRule::kCode:
      SortRowsByCode(rows, descending);
      break;
    default:
      // Also reached by rules for which ComputedSortKey has no key. The rows then stay as they
      // are, but true is returned, so the server is not asked.
      SortRowsByComputedColumn(rows, descending, column);
  }
  return true;
}

void SortRowsByValues(std::span<BLKSTKPTR> rows, std::span<double> values, bool descending) {
  auto& keys = ValueKeys(values, descending);
  RunGapPasses(keys);
  SortKeys(keys);
  Rearrange(rows, keys);
  Rearrange(values, keys);
}

void PartialSortTopN(std::span<STKPTR> stocks, std::span<double> values, size_t count,
                     bool descending) {
  auto& keys = ValueKeys(values, descending);
  std::partial_sort(keys.begin(), keys.begin() + std::min(count, keys.size()), keys.end(),
                    [](const auto& a, const auto& b) {
                      // partial_sort is not stable, so the position breaks ties and equal values
                      // within the top keep their order. Beyond `count` the order is unspecified,
                      // though each value still goes with its stock.
                      return std::pair(a.key, a.position) < std::pair(b.key, b.position);
                    });
  Rearrange(stocks, keys);
  Rearrange(values, keys);
}

bool IsValidPackedDateTime(uint32_t packed) {
  return DateTimeFields::FromPacked(PackedDateTime(packed)).IsValid();
}

}  // namespace vexa
