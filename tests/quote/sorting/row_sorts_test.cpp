/*
 * Checks the orders in which rows come out of sorting, by given values and by local columns, and
 * the validity of packed times. Rows carry the place where they started in their order field, so
 * an expected result is simply a list of starting places. Equal values are the hard part: one test
 * compares SortRowsByValues with a slow sort written out here, another checks the ties at the top
 * of a list.
 */
#include "quote/sorting/row_sorts.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

// The size before each insertion numbers the rows 0, 1, 2 and so on.
std::vector<BLKSTKPTR> RowsOf(std::initializer_list<GbkView> codes) {
  std::vector<BLKSTKPTR> rows;
  for (GbkView code : codes)
    rows.push_back(BLKSTKPTR::FromStkPtr(TestStore::Stock(code), rows.size()));
  return rows;
}

std::vector<int> OrdersOf(std::span<const BLKSTKPTR> rows) {
  std::vector<int> orders;
  for (const BLKSTKPTR& row : rows) orders.push_back(int{row.order});
  return orders;
}

// The slow way: chains of each gap, then exchanges of neighbours until none is out of order.
std::vector<int> SortByExchanges(std::vector<double> values, bool descending) {
  std::vector<int> orders(values.size());
  std::iota(orders.begin(), orders.end(), 0);
  const auto exchange = [&](size_t low, size_t high) {
    // Equal values are not exchanged with each other, but a wider gap can still carry one past its
    // equal. Ascending 2, 2, 1, 3 with a gap of 2 exchanges places 0 and 2 and ends with the
    // orders 2, 1, 0, 3, which no stable sort would give.
    if (descending ? values[high] <= values[low] : values[high] >= values[low]) return;
    std::swap(values[low], values[high]);
    std::swap(orders[low], orders[high]);
  };
  for (size_t gap = values.size() / 2; gap >= 1; gap /= 2) {
    for (size_t start = 0; start < gap; ++start) {
      for (size_t i = start + gap; i < values.size(); i += gap) exchange(i - gap, i);
    }
  }
  // As many passes as there are values are enough to bring any value home one place at a time.
  for (size_t pass = 0; pass < values.size(); ++pass) {
    for (size_t i = 1; i < values.size(); ++i) exchange(i - 1, i);
  }
  return orders;
}

TEST(RowSorts, EqualValuesEndWhereExchangesWouldLeaveThem) {
  // A fixed seed makes each run the same, and only five different values make sure of many ties.
  // The lengths start at 0 and 1, where there is nothing to exchange.
  std::mt19937 random(7);
  for (uint16_t count = 0; count < 70; ++count) {
    std::vector<BLKSTKPTR> rows;
    std::vector<double> values;
    for (uint16_t i = 0; i < count; ++i) {
      rows.push_back({.order = i});
      values.push_back(random() % 5);
    }
    const bool descending = count % 3 != 0;
    const std::vector<int> expected = SortByExchanges(values, descending);
    SortRowsByValues(rows, values, descending);
    EXPECT_EQ(OrdersOf(rows), expected) << count;
  }
}

TEST(RowSorts, TheTopOfAListKeepsTiesInOrderAndLeavesOutWhatIsNoNumber) {
  // The two fives stay in the order 2, 4 and the values move along with their stocks. The second
  // call asks for more than there is and sorts the other way, and the one that is no number is
  // still at the end.
  std::vector<double> values = {1, std::nan(""), 5, 3, 5};
  std::vector<STKPTR> stocks;
  for (uint16_t i = 0; i < values.size(); ++i) stocks.push_back({.index = i});
  PartialSortTopN(stocks, values, 3, true);
  EXPECT_EQ(std::tuple(stocks[0].index, stocks[1].index, stocks[2].index, values[2]),
            std::tuple(2, 4, 3, 3.0));
  PartialSortTopN(stocks, values, 99, false);
  EXPECT_EQ(stocks.back().index, 1);
}

TEST(RowSorts, LocalColumnsSortByTheirOwnKeys) {
  TestStore store;
  GetFinanceRecord(store.Stock("600000"))->figures.earnings_per_share = -1;
  GetFinanceRecord(store.Stock("600519"))->figures.earnings_per_share = 2;
  // The earnings are -1 for row 1 and 2 for row 3. The two rows without any stand between them, as
  // zero would, and keep their order in both directions. Expiry dates, which these stocks lack,
  // move nothing.
  const struct {
    ColumnId column;
    bool descending;
    std::vector<int> orders;
  } cases[] = {
      {ColumnId::kRow, true, {0, 1, 2, 3}},       {ColumnId::kRow, false, {3, 2, 1, 0}},
      {ColumnId::kCode, false, {1, 3, 2, 0}},     {ColumnId::kCode, true, {0, 2, 3, 1}},
      {ColumnId::kName, false, {0, 3, 2, 1}},     {ColumnId::kEarnings, true, {3, 0, 2, 1}},
      {ColumnId::kEarnings, false, {1, 0, 2, 3}}, {ColumnId::kExpiryDate, true, {0, 1, 2, 3}},
  };
  for (const auto& [column, descending, orders] : cases) {
    // Built anew for each case, since sorting rearranges the rows themselves.
    auto rows = RowsOf({"030101", "600000", "010101", "600519"});
    EXPECT_TRUE(SortRowsLocally(rows, descending, column));
    EXPECT_EQ(OrdersOf(rows), orders) << static_cast<int>(column);
  }
  // The last price is not sorted locally, which the caller learns from the result.
  EXPECT_FALSE(SortRowsLocally({}, true, ColumnId::kLast));
}

TEST(RowSorts, OnlyCalendarMinutesAreValid) {
  using T = PackedDateTime;
  // 2000 is a leap year and 2100 is not. Hour 24 and minute 60 are already out of range, and so is
  // day 0.
  for (T time : {T(2024, 2, 29), T(2000, 2, 29, 23, 59)})
    EXPECT_TRUE(IsValidPackedDateTime(time.value()));
  for (T time :
       {T(2100, 2, 29), T(2026, 1, 0), T(2026, 13, 1), T(2026, 1, 1, 24), T(2026, 1, 1, 0, 60)}) {
    EXPECT_FALSE(IsValidPackedDateTime(time.value()));
  }
}

}  // namespace
}  // namespace vexa
