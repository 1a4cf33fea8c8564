/*
 * Checks how drawn lines are kept on disk, by comparing files with bytes laid out by hand and with
 * the lines read back from them. A line goes through Store into the file and from there onto the
 * board, while Stored reads the file afresh, so a test can tell what was saved from what is shown.
 * Other tests write damaged, older or foreign contents themselves, then load, draw or edit to see
 * what survives. Each record names its owner by exchange, code and period, and a load returns the
 * lines of one owner.
 */
#include "core/process_values.h"
#include "drawing/store/line_listing.h"
#include "formula/formula.h"
#include "line_fixture.h"
#include "marketdata/calendar/display_zone.h"
#include "platform/os/files/file.h"

namespace vexa {
namespace {

using enum DrawingKind;
using testing::ElementsAre;
using testing::IsEmpty;
using LineFile = LineFixture;

// A header, and one record of zeros but for the fields at these offsets.
Bytes FileByHand(const char* header, size_t size, const std::map<size_t, const char*>& fields) {
  // Offsets count from the start of the record and not of the file: behind an 8-byte header,
  // offset 168 is byte 176. A field has to fit into the given size, as the copy checks no bounds.
  Bytes record(size);
  for (const auto& [offset, digits] : fields) std::ranges::copy(Hex(digits), &record[offset]);
  Bytes file = Hex(header);
  Append(file, record);
  return file;
}

Bytes OldFile(const char* pane_name, const char* kind) {
  return FileByHand("56 53 4c 36 01 00 00 00", 368,
                    {{0, pane_name},
                     {16, "08"},
                     {20, "73 68 66 65"},
                     {29, "30 31 30 31 30 31"},
                     {50, kind},
                     {52, "00 30 a9 7e 00 80 a9 7e"},
                     {60, "00 00 48 42 00 00 c8 42"},
                     {68, "b6 a5"},
                     {324, "f4 ff ff ff"},
                     {328, "00 00 ff 00"},
                     {332, "03"},
                     {336, "41 72 69 61 6c"}});
}

// The bytes pin the writing side and the last check the reading side, so a layout change made
// alike in both still fails here.
TEST_F(LineFile, HoldsRecordsInTheirLayout) {
  const TLine text{.kind = kText,
                   .pane = 1,
                   .formula = 0x203,
                   .anchors = {At(5, 50)},
                   .color = Rgb(1, 2, 3),
                   .pen_width = 2,
                   .pen_style = -1,
                   .text = "顶",
                   .font = {"Arial", -12, kFontBold | kFontItalic}};
  Store({text});
  EXPECT_EQ(ReadBytes(DrawnLineFile()),
            FileByHand("56 53 4c 37 01 00 00 00", 480,
                       {{0, "01 03 02 00 08 00 00 00 53 48 46 45"},
                        {17, "30 31 30 31 30 31"},
                        {38, "0f 00 00 30 a9 7e"},
                        {104, "00 00 48 42"},
                        {168, "b6 a5"},
                        {424, "f4 ff ff ff 01 02 03 00 03 00 00 00 41 72 69 61 6c"},
                        {468, "ff ff ff ff 02 00 00 00 01"}}));
  EXPECT_THAT(lines_.lines(), ElementsAre(text));
}

TEST_F(LineFile, EveryKindComesBack) {
  std::vector<TLine> all;
  for (const DrawingKindInfo& info : DrawingKinds()) all.push_back(board_.Sample(info.kind));
  all.front().visible = false;
  Store(all);
  EXPECT_EQ(lines_.lines(), all);
  // The same instrument in another period gives an empty list and not a failure, as value() needs
  // a result.
  EXPECT_THAT(LoadStoredLines({"SHFE", "010101", 9}).value(), IsEmpty());
}

TEST_F(LineFile, TheOldVersionIsConverted) {
  WriteBytes(DrawnLineFile(), OldFile("42 41 52", "0f"));
  EXPECT_THAT(Stored(), ElementsAre(TLine{.kind = kText,
                                          .anchors = {At(5, 50)},
                                          .color = Color::kBlue,
                                          .text = "顶",
                                          .font = {"Arial", -12, 3}}));
  // Three anchors, and a sub-chart.
  for (const Bytes& file : {OldFile("4b", "03"), OldFile("56 4f 4c", "01")}) {
    WriteBytes(DrawnLineFile(), file);
    EXPECT_THAT(Stored(), IsEmpty());
  }

  // Drawing onto an old file leaves a single file in the new layout that holds the converted line
  // and the new one: 8 bytes of header and two records of 480, 968 in all.
  WriteBytes(DrawnLineFile(), OldFile("4b", "1d"));
  board_.Draw(kHorizontal, {{56, 170}});
  EXPECT_THAT(Stored(), ElementsAre(board_.Sample(kPercentLevels), board_.Sample(kHorizontal)));
  EXPECT_EQ(ReadBytes(DrawnLineFile()).size(), 8 + 2 * 480);
}

TEST_F(LineFile, ImpossibleRecordsAreKeptButNotShownAndNoCountIsBelieved) {
  // All six start out valid, so each of the first five has just one impossible field to be
  // rejected for. The sixth merely lacks the end of its text and stays usable.
  std::vector records(6, ToLineRecord(board_.Sample(kText), board_.owner));
  records[0].kind = 18;
  records[1].period = 15;
  records[2].pane = 6;
  records[3].pane = -1;
  records[4].prices[0] = std::numeric_limits<float>::quiet_NaN();
  std::ranges::fill(records[5].text.raw, 'x');
  Bytes file = EncodeLineRecords(records);
  // The count lies low byte first in bytes 4 to 7, so 6 turns into 0xFF000006. Loading has to go
  // by the bytes that are there.
  file[7] = 0xFF;
  WriteBytes(DrawnLineFile(), file);
  ASSERT_EQ(Stored().size(), 1u);
  // The text field spans offsets 168 to 424, which is 256 bytes, all of them 'x' now. Reading must
  // stop at 255 and not run on into the next field in search of a terminator.
  EXPECT_EQ(Stored()[0].text.size(), 255);
  for (const LKEEPER_VSL7& record : std::span(records).first(5)) {
    EXPECT_EQ(DescribeLineRecord(record), std::nullopt);
  }

  // Saving an empty list drops the one line that was shown and writes the five rejected records
  // back as they were. Bytes are compared because a NaN price is unequal even to itself.
  Store({});
  records.pop_back();
  EXPECT_EQ(ReadBytes(DrawnLineFile()), EncodeLineRecords(records));
}

TEST_F(LineFile, AForeignFileIsSetAsideAndAnUnreadableOneLeftAlone) {
  for (const char* content : {"VSL9 of a later version", "VSL7"}) {
    // The second content ends before an 8-byte header would. Each file gets a number of its own,
    // so the second does not overwrite the first.
    WriteText(DrawnLineFile(), content);
    lines_.LoadLines();
  }
  EXPECT_EQ(ReadText(DrawnLineFile() + ".bad1"), "VSL9 of a later version");
  EXPECT_EQ(ReadText(DrawnLineFile() + ".bad2"), "VSL7");

  Store({board_.Sample(kRay)});
  const Bytes good = ReadBytes(DrawnLineFile());
  ASSERT_TRUE(RemoveFile(DrawnLineFile()));
  // A folder under the file's name makes reading fail although something is there, which must not
  // pass for an empty list.
  WriteText(DrawnLineFile() / "inside", "a folder cannot be read");
  lines_.LoadLines();
  board_.Draw(kVertical, {{56, 170}});
  EXPECT_THAT(prompts_.TakeTexts(), ElementsAre(kLinesNotSaved));

  // The chart has never seen the stored line, and still does not wipe it.
  ASSERT_TRUE(RenameFile(DrawnLineFile(), DrawnLineFile() + ".folder"));
  WriteBytes(DrawnLineFile(), good);
  // The edit starts from what the file holds now and not from the board's own list. So the ray
  // comes back, and the vertical line that could not be saved is gone.
  board_.Draw(kHorizontal, {{56, 170}});
  EXPECT_THAT(lines_.lines(), ElementsAre(board_.Sample(kRay), board_.Sample(kHorizontal)));
}

TEST_F(LineFile, AFailedSaveIsToldAndLeavesTheFile) {
  // Each pass lets a later file operation fail, until a pass ends without the fault having struck.
  // The number of steps in a save need not be known here.
  for (int nth = 1;; ++nth) {
    Store({board_.Sample(kRay)});
    const Bytes before = ReadBytes(DrawnLineFile());
    // Declared after the store and the first read, so that these cannot use up its count.
    const FileFault fault(nth);
    board_.Draw(kVertical, {{56, 170}});
    const bool told = !prompts_.TakeTexts().isEmpty();
    // Holds in both directions: no loss goes untold, and no warning follows a save that worked.
    EXPECT_EQ(told, ReadBytes(DrawnLineFile()) == before) << nth;
    EXPECT_TRUE(told || Stored().size() == 2) << nth;
    if (!fault.struck()) break;
  }
}

// Friday's 21:00 session already counts as Monday's trading day, so the line lasts over the
// weekend and up to Monday 20:00. At 21:00 the next trading day begins and the line is stale.
// Period 1 knows no such limit.
TEST_F(LineFile, AnIntradayLineLastsForItsTradingDay) {
  const struct {
    PackedDateTime now;
    bool stale;
  } cases[] = {{{2026, 10, 16, 23, 0}, false}, {{2026, 10, 17, 0, 30}, false},
               {{2026, 10, 18, 12, 0}, false}, {{2026, 10, 19, 14, 0}, false},
               {{2026, 10, 19, 20, 0}, false}, {{2026, 10, 19, 21, 0}, true}};
  const TLine friday_night{.kind = kHorizontal, .anchors = {{{2026, 10, 16, 21, 0}, 70000}}};
  TMarketData& market = *GetMarket(kSampleShfe);
  for (const auto& [now, stale] : cases) {
    SetSystemNow(CReferMgr::GetInstance().ExchangeToUtc(kSampleShfe, now));
    market.InitClock();
    market.ComputeTradingDay();
    SCOPED_TRACE(testing::PrintToString(now));
    EXPECT_EQ(IsStaleLineRecord(ToLineRecord(friday_night, {"SHFE", "010101", 0})), stale);
    EXPECT_FALSE(IsStaleLineRecord(ToLineRecord(friday_night, {"SHFE", "010101", 1})));
  }
}

// Earlier versions have stored its time as the charts showed it.
TEST_F(LineFile, AnIntradayLineStaysAtItsMinuteInEveryZoneAndSoDoesAnOldOne) {
  const LineOwner owner{"SHFE", "010101", 0};
  const TLine line{.kind = kHorizontal, .anchors = {{{2026, 10, 12, 21, 0}, 70000}}};
  CReferMgr& zones = CReferMgr::GetInstance();
  for (int zone = 0; zone < zones.GetReferCount(); ++zone) {
    SCOPED_TRACE(zone);
    zones.SelectReference(zone);
    // Built for period 1 and only then turned into period 0, which keeps any intraday handling of
    // ToLineRecord out of it. The display time is then put in by hand.
    LKEEPER_VSL7 old = ToLineRecord(line, {"SHFE", "010101", 1});
    old.period = 0;
    old.stamps[0] = zones.ExchangeToDisplay(kSampleShfe, line.anchors[0].stamp);
    WriteBytes(DrawnLineFile(), EncodeLineRecords({&old, 1}));
    // The edit runs while the zone of the old stamp is still selected, as the stamp itself does
    // not tell its zone.
    ASSERT_TRUE(EditStoredLines(owner, [&](auto& lines) { lines.push_back(line); }));
    for (int other = 0; other < zones.GetReferCount(); ++other) {
      zones.SelectReference(other);
      EXPECT_THAT(LoadStoredLines(owner).value(), ElementsAre(line, line)) << other;
    }
  }
}

TEST_F(LineFile, ARecordIsListedByItsInstrumentAndPage) {
  TLine triangle = board_.Sample(kTriangle);
  triangle.pane = 2;
  triangle.visible = false;
  EXPECT_THAT(DescribeLineRecord(ToLineRecord(triangle, {"SHFE", "010101", 9})).value(),
              ElementsAre("三角形", "隐藏",
                          "起点数值50，时间20260906；\r\n第二点数值100，时间20260916；\r\n"
                          "终点数值60，时间20260921",
                          "cu2701", "沪铜2701", "周线副图2"));
  // Needed before a formula can be looked up by name. Once the record has a formula, its page is
  // named after that and no longer after the number of the pane.
  ZqCalc_Init();
  triangle.formula = ZqCalc_GetIndexNo("MACD");
  EXPECT_EQ(DescribeLineRecord(ToLineRecord(triangle, {"SHFE", "010101", 9}))->back(), "周线 MACD");
  const TLine level{.kind = kHorizontal, .anchors = {{{2026, 10, 13, 9, 45}, 10.5}}};
  EXPECT_THAT(
      DescribeLineRecord(ToLineRecord(level, {"SHSE", "600000", 0})).value(),
      ElementsAre("横线", "显示", "起点价格10.50，时间10130945", "600000", testing::_, "分时图"));
  EXPECT_EQ(DescribeLineRecord(ToLineRecord(level, {"SHFE", "gone", 8})), std::nullopt);
}

}  // namespace
}  // namespace vexa
