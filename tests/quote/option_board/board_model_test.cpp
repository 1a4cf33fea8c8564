// The board's rows, their orders, its cells and its stored layout.
#include <gmock/gmock.h>

#include "calc/data_center.h"
#include "calc/options/options_data_center.h"
#include "core/no_value.h"
#include "core/settings/configure_mgr.h"
#include "quote/option_board/board_painter.h"
#include "support/quote/board_page.h"

namespace vexa {
namespace {

using testing::ElementsAre;

constexpr BoardSide kCalls = BoardSide::kCall;
constexpr BoardSide kPuts = BoardSide::kPut;

// Holds five strikes from 2900 to 3100, where 2950 has no put and 3050 has no call; many
// expectations below rest on these two gaps. The table definition is cached, so the destructor
// drops it and keeps one test's layout out of the next.
class BoardModel : public testing::Test {
 protected:
  BoardModel() { Assign(); }
  ~BoardModel() override { ForgetOpTableDef(); }

  static OptionsDataCenter& Center() { return DataCenter::Get<OptionsDataCenter>(); }
  void Assign() { rows_.Assign(Center().GetOptionsOfUnderlying(store_.Future()), {}); }

  // Applies the order to the shared rows, so a later call starts from the order the earlier one
  // left. An order that cannot be made fails the test through value().
  std::vector<double> SortedByReply(BoardOrder order, const Bytes& reply) {
    rows_.SetOrder(OrderStrikesByReply(rows_, order, reply).value());
    return ShownStrikes(rows_);
  }

  // The cached definition must be dropped after the write, or the next OpTableDef() would still
  // give the old one.
  static void Store(GbkView key, GbkView value) {
    ConfigureMgr::GetInstance().SetString(ConfigFile::kSetting, "OpCTableDef", key, value);
    ForgetOpTableDef();
  }

  SeriesStore store_;
  BoardRows rows_;
};

TEST_F(BoardModel, TheChartsListRunsCallPutRowByRow) {
  const StockList list = rows_.GetContractList(store_.Put(3000));
  EXPECT_THAT(*list.items,
              ElementsAre(store_.Call(2900), store_.Put(2900), store_.Call(2950), store_.Call(3000),
                          store_.Put(3000), store_.Put(3050), store_.Call(3100), store_.Put(3100)));
  // The gaps take no place in the list, so the put of 3000 comes after two contracts of 2900, one
  // of 2950 and its own call: index 4. A contract that is not found gives 0.
  EXPECT_EQ(list.current, 4);
  EXPECT_EQ(rows_.GetContractList(store_.Future()).current, 0);
}

TEST_F(BoardModel, ASecondOptionOfOneSideAndStrikeReplacesTheFirst) {
  // The call of 2950 moves to strike 2900, where a call already stands, and the put of 3050 loses
  // its side. Each was alone on its strike, so both strikes disappear.
  Center().SetOptionsField(store_.Call(2950), &OptionsData::strike_raw,
                           Center().GetOptionsData(store_.Call(2900))->strike_raw);
  Center().SetOptionsField(store_.Put(3050), &OptionsData::call_put, CallPut::kUnknown);
  Assign();
  EXPECT_THAT(ShownStrikes(rows_), ElementsAre(2900, 3000, 3100));
  EXPECT_EQ(rows_.Stock({0, kCalls}), store_.Call(2950));
}

TEST_F(BoardModel, LocalSortsPutWhatIsMissingLastInBothDirections) {
  using enum ColumnId;
  // On the strike side the column does not matter and the strikes themselves are sorted. On the
  // other sides a row without that contract stays last even when descending: 3050 for the calls,
  // 2950 for the puts.
  const struct {
    BoardOrder order;
    std::vector<double> strikes;
  } cases[] = {
      {{kLast, BoardSide::kStrike, true}, {3100, 3050, 3000, 2950, 2900}},
      {{kLast, BoardSide::kStrike, false}, {2900, 2950, 3000, 3050, 3100}},
      {{kRow, kCalls, false}, {2900, 2950, 3000, 3100, 3050}},
      {{kRow, kCalls, true}, {3100, 3000, 2950, 2900, 3050}},
      {{kCode, kPuts, false}, {2900, 3000, 3050, 3100, 2950}},
      {{kName, kPuts, true}, {3100, 3050, 3000, 2900, 2950}},
      {{kStrike, kPuts, true}, {3100, 3050, 3000, 2900, 2950}},
      // Only options in the money have one.
      {{kIntrinsicValue, kCalls, false}, {2950, 2900, 3000, 3050, 3100}},
  };
  // The selection is a contract and not a row number: after each sort it must still lead to the
  // put of 3000.
  rows_.Select({2, kPuts});
  for (const auto& [order, strikes] : cases) {
    SCOPED_TRACE(static_cast<int>(order.column));
    rows_.SetOrder(OrderStrikesLocally(rows_, order).value());
    EXPECT_EQ(ShownStrikes(rows_), strikes);
    EXPECT_EQ(rows_.Stock(*rows_.selection()), store_.Put(3000));
  }
  // Last prices of a side cannot be ordered locally; that takes a reply, as in the next test.
  EXPECT_EQ(OrderStrikesLocally(rows_, {kLast, kCalls}), std::nullopt);
}

TEST_F(BoardModel, AMarkerOrAMissingRecordIsNoFigureOfAReply) {
  // Of these records two count for the puts: 3100 at +10% and 2900 at -10%. 3000 has no base to
  // compare with, the call is of the other side, and 3050 has no record at all. The two with
  // figures lead in both directions.
  Bytes reply;
  AppendRanked(reply, store_.Put(3100), 110, 100);
  AppendRanked(reply, store_.Put(2900), 90, 100);
  AppendRanked(reply, store_.Put(3000), 500, kNoValue);
  AppendRanked(reply, store_.Call(2950), 900, 100);
  for (const ColumnId column : {ColumnId::kChangePercent, ColumnId::kFastChange}) {
    SortedByReply({column, kPuts, true}, reply);
    EXPECT_EQ(rows_.StrikePrice(0), 3100);
    EXPECT_EQ(rows_.StrikePrice(1), 2900);
    SortedByReply({column, kPuts, false}, reply);
    EXPECT_EQ(rows_.StrikePrice(0), 2900);
    EXPECT_EQ(rows_.StrikePrice(1), 3100);
  }

  // Options are of neither stock exchange, and so are ranked by their own change.
  Bytes strengths;
  // The two records in front belong to no row of the board and must not disturb the ranking.
  AppendRanked(strengths, store_.Stock("000300"), 101, 100);
  AppendRanked(strengths, store_.Stock("159919"), 102, 100);
  Append(strengths, reply);
  EXPECT_EQ(SortedByReply({ColumnId::kStrength, kPuts, true}, strengths).front(), 3100);
  EXPECT_EQ(SortedByReply({ColumnId::kStrength, kPuts, false}, strengths).front(), 2900);
}

TEST_F(BoardModel, SomeCellsDifferFromTheQuoteTables) {
  // A zero average is shown as missing, not as 0.
  GetQuoteRecord(store_.Call(3000))->average = 0;
  const auto text = [&](ColumnId id) {
    return MakeBoardCell(*ColumnSource::Of(store_.Call(3000)), id, {}, 0).text.view().toString();
  };
  EXPECT_EQ(text(ColumnId::kStrike), "3000");
  EXPECT_EQ(text(ColumnId::kAverage), "---");
  EXPECT_EQ(text(ColumnId::kVolume), "4000");
}

TEST_F(BoardModel, TheStateWordIsReadCheckedAndWrittenBack) {
  // From the high byte down, the word holds the left column, the direction, the side and the
  // column. 03 01 01 07 is left column 3, descending, puts, volume. A 09 in place of the direction
  // reads as ascending, and a column the table lacks falls back on the strike side.
  const struct {
    GbkView word;
    BoardOrder order;
    int left_col;
  } cases[] = {
      {"0", {}, 0},
      {"50397447", {ColumnId::kVolume, kPuts, true}, 3},              // 03 01 01 07
      {"590343", {ColumnId::kVolume, BoardSide::kStrike, false}, 0},  // 00 09 02 07
      {"3", {ColumnId::kOpen, BoardSide::kStrike, false}, 0},         // Not among the columns.
  };
  for (const auto& [word, order, left_col] : cases) {
    Store("Ver", word);
    // The first round reads the given word, the second the one SaveOpTableDef wrote, so both must
    // lead to the same order.
    for (int start = 0; start < 2; ++start) {
      EXPECT_TRUE(OpTableDef().order == order) << word.bytes();
      EXPECT_EQ(OpTableDef().left_col, left_col);
      ASSERT_TRUE(SaveOpTableDef());
      ForgetOpTableDef();
    }
  }
  // A count of zero does not make an empty table; the board gets 11 columns.
  Store("Count", "0");
  EXPECT_EQ(OpTableDef().table.columns.size(), 11U);
}

}  // namespace
}  // namespace vexa
