/*
 * Tests how page files are read and written. Bytes come from two sources: LaidOutByHand places
 * every field by literal offset for one file version, and SplitPage encodes a real window with two
 * panes. Tests then decode those bytes, compare them with a fixed dump, or overwrite single fields
 * and expect a refusal. Two further tests swap instruments away between writing and reading, and
 * the last one scans the shipped page files for block identities.
 */
#include "views/pages/page_file.h"

#include "platform/os/format.h"
#include "views/page_fixture.h"

namespace vexa {
namespace {

using testing::ElementsAre;

// The head holds a tag with the version, the page name, and at offset 72 the number of bytes that
// follow the head.
constexpr size_t kHead = 76;
// Five 4-byte fields: two child offsets counted from the end of the head, a flag that is 1 in a
// pane and 0 in a split, the side, and the ratio.
constexpr size_t kNode = 20;

// Lays bytes out at the offsets given, with no help from the records under test.
struct Sheet {
  // The width written is that of T, so a bare 1 takes four bytes and narrower fields need an
  // explicit type. Looking up the last byte with at() first makes a value that overruns the sheet
  // fail before anything is copied.
  template <typename T>
  void Put(size_t offset, T value) {
    std::memcpy(&bytes.at(offset + sizeof value - 1) - sizeof value + 1, &value, sizeof value);
  }
  // Copies no terminator; the text ends because the sheet starts out zeroed.
  void PutText(size_t offset, GbkView text) { std::ranges::copy(text.bytes(), &bytes.at(offset)); }

  Bytes bytes;
};

// Offsets within a version's two records; 0 where it lacks the field.
struct OldLayout {
  int version;
  // Apart from attr_size and start, these count from the beginning of the attr record, which
  // itself lies start bytes into its area.
  size_t attr_size, start, block_count, id_size, window_count, first_row, block_names, stock_text;
  size_t data_size, data_columns, overlays, linked, ratios, overlay_texts;
};

// Version 14 is version 13's record moved by 568 bytes: 568 + 1560 = 2128. From version 11 on, ids
// take 2 bytes instead of 4.
constexpr OldLayout kLayouts[] = {
    {5, 268, 0, 84, 4, 160, 0, 0, 0, 3752, 72, 380, 3746, 0, 0},
    {7, 524, 0, 84, 4, 160, 0, 268, 0, 3776, 72, 380, 3746, 3752, 0},
    {8, 532, 0, 84, 4, 160, 272, 276, 0, 3784, 72, 380, 3746, 3752, 0},
    {9, 532, 0, 84, 4, 160, 272, 276, 0, 3784, 72, 380, 3746, 3752, 0},
    {10, 564, 0, 84, 4, 160, 272, 276, 532, 4040, 72, 380, 3746, 3752, 3784},
    {11, 1396, 0, 84, 2, 224, 336, 340, 1364, 4128, 136, 444, 3810, 3812, 3832},
    {12, 1432, 0, 84, 2, 224, 336, 376, 1400, 4128, 136, 444, 3810, 3812, 3832},
    {13, 1560, 0, 84, 2, 224, 336, 504, 1528, 4128, 136, 444, 3810, 3812, 3832},
    {14, 2128, 568, 84, 2, 224, 336, 504, 1528, 4128, 136, 444, 3810, 3812, 3832},
    {15, 1716, 0, 148, 2, 284, 396, 660, 1684, 4160, 136, 508, 3874, 3876, 3896},
    {16, 1716, 0, 148, 2, 284, 396, 660, 1684, 4160, 136, 508, 3874, 3876, 3896},
    {17, 2740, 0, 148, 2, 284, 396, 660, 2708, 6208, 136, 508, 3874, 3876, 3896},
};

class PageFile : public PageFixture {
 protected:
  // A quote table. Where the version stores names, the ids and handles beside them are stale.
  Bytes LaidOutByHand(const OldLayout& at) const {
    Sheet file{Bytes(kHead + kNode + at.attr_size + at.data_size)};
    file.PutText(0, FormatGbk("vxpage%02d旧页", at.version));
    // For version 5 this is 20 + 268 + 3752 = 4040.
    file.Put<uint32_t>(72, file.bytes.size() - kHead);
    file.Put(kHead + 8, 1);
    file.Put(kHead + 12, 1);
    file.Put(kHead + 16, 1.0f);
    PutAttr(file, kHead + kNode + at.start, at);
    PutData(file, kHead + kNode + at.attr_size, at);
    return file.bytes;
  }

  void PutAttr(Sheet& file, size_t attr, const OldLayout& at) const {
    file.Put<uint16_t>(attr, 0x2001);
    // Where the instrument is also stored as text, the handle is deliberately the wrong one: gold
    // is only found if the text wins.
    file.Put(attr + 2, at.stock_text ? copper_ : gold_);
    file.Put(attr + 8, 2);
    file.Put(attr + 16, 6);
    // Columns are single bytes, so 0x0601 in little-endian order reads as columns 1 and 6.
    file.Put<uint16_t>(attr + 20, 0x0601);
    // The third named block exists nowhere and must be dropped on loading, which leaves two in
    // every version.
    file.Put(attr + at.block_count, at.block_names ? 3 : 2);
    const BlockId stale[] = {BlockId{700}, BlockId{701}, BlockId{702}};
    const BlockId fresh[] = {sugar_block_, metal_block_, {}};
    const BlockId* ids = at.block_names ? stale : fresh;
    // The current block is stored as an id too. When that id is stale it can only be matched by
    // its position among the ids, here the second, and from there to the second name.
    file.Put(attr + at.block_count + 4, ids[1]);
    for (size_t i = 0; i < 3; ++i) file.Put(attr + at.block_count + 8 + i * at.id_size, ids[i]);
    file.Put(attr + at.window_count, 2);
    // Names sit in 16-byte slots after the count, so this fills the second one. Six slots end at 4
    // + 6 * 16 = 100, where the period follows.
    file.PutText(attr + at.window_count + 4 + 16, "RSI");
    file.Put<uint8_t>(attr + at.window_count + 100, 9);
    if (at.first_row) file.Put(attr + at.first_row, 33);
    if (at.block_names) {
      // Version 17 names blocks by identity in 32-byte slots, earlier versions by display name in
      // 16-byte slots.
      const bool by_identity = at.version == 17;
      file.PutText(attr + at.block_names, Gbk(by_identity ? "ID_SUGAR" : "sugar"));
      file.PutText(attr + at.block_names + (by_identity ? 32 : 16),
                   Gbk(by_identity ? "ID_METAL" : "metal"));
      file.PutText(attr + at.block_names + (by_identity ? 64 : 32), "CustomBlk_7");
    }
    if (at.stock_text) file.PutText(attr + at.stock_text, "SHFE 010902");
  }

  void PutData(Sheet& file, size_t data, const OldLayout& at) const {
    file.Put(data + at.data_columns, 1);
    file.Put<uint8_t>(data + at.data_columns + 12, 59);
    // As with the main instrument, copper is a decoy wherever texts exist: the first text names
    // sugar and the second an instrument that cannot be found.
    file.Put(data + at.overlays, at.overlay_texts ? copper_ : sugar_);
    file.Put(data + at.overlays + 4, at.overlay_texts ? copper_ : STKPTR());
    file.Put<uint8_t>(data + at.linked, 1);
    if (at.ratios) file.Put(data + at.ratios + 4, 0.25f);
    if (at.overlay_texts) {
      file.PutText(data + at.overlay_texts, "CZCE 030101");
      file.PutText(data + at.overlay_texts + 32, "CZCE delisted");
    }
  }

  Bytes SplitPage() {
    ShowTable();
    page_.Run(Msg::kSplitVertically);
    return EncodePage(PageName("名"_gbk), window().DescribePage());
  }
};

TEST_F(PageFile, EveryVersionLoads) {
  for (const OldLayout& at : kLayouts) {
    SCOPED_TRACE(at.version);
    const Bytes file = LaidOutByHand(at);
    EXPECT_EQ(DecodePageName(file).value().view(), "旧页");
    const auto [attr, data] = DecodePage(file).value().pane.value();
    EXPECT_EQ(attr.type, ViewType::kReport);
    EXPECT_EQ(attr.stock, gold_);
    EXPECT_THAT(attr.columns, ElementsAre(1, 6));
    EXPECT_EQ(attr.sort_column, 6);
    EXPECT_THAT(attr.blocks, ElementsAre(sugar_block_, metal_block_));
    EXPECT_EQ(attr.current_block, metal_block_);
    EXPECT_EQ(attr.indicators[1].view(), "RSI");
    EXPECT_EQ(attr.period, 9);
    // Version 8 has the field and the sheet holds 33 there, but its value is not taken over.
    EXPECT_EQ(attr.first_row_or_multiplier, at.version > 8 ? 33 : -1);

    // PutData writes no blocks, so this list has to be filled from the attr record.
    EXPECT_EQ(data.blocks.Ids(), attr.blocks);
    EXPECT_THAT(data.columns.Ids(), ElementsAre(59));
    EXPECT_EQ(data.chart.overlay_stocks[0], sugar_);
    EXPECT_EQ(data.chart.overlay_stocks[1], STKPTR());
    EXPECT_TRUE(data.chart.linked);
    EXPECT_EQ(data.window_ratios[1], at.ratios ? 0.25f : 0);
  }
}

TEST_F(PageFile, NodesAreWrittenParentFirst) {
  const Bytes file = SplitPage();
  // Three nodes and two panes: 3 * 20 + 2 * (2740 + 6208) = 17956.
  ASSERT_EQ(file.size(), kHead + 17956);
  EXPECT_EQ(Bytes(file.begin(), file.begin() + 11), Hex("76 78 70 61 67 65 31 37 c3 fb 00"));
  // 0x4624 is 17956 again. The root's children lie at 20, right behind it, and at 0x231c = 8988,
  // which is 20 + 20 + 2740 + 6208. The first child is a pane with ratio 0.5, and its attr record
  // begins at once with the type 0x2001.
  EXPECT_EQ(Bytes(file.begin() + 72, file.begin() + kHead + 2 * kNode + 2),
            Hex("24460000"
                "14000000 1c230000 00000000 01000000 0000803f"
                "00000000 00000000 01000000 01000000 0000003f 0120"));
}

TEST_F(PageFile, ADamagedPageIsNotLoaded) {
  constexpr size_t kFirstPane = kHead + kNode;
  constexpr size_t kAttr = kFirstPane + kNode;
  const struct {
    const char* damage;
    size_t offset;
    // Ratios and heights are given as float bits: 0x40000000 is 2.0 and 0x7fc00000 is NaN. The
    // child at 17950 starts inside the 17956 bytes, but its 20-byte node would run past them.
    uint32_t value;
  } kCases[] = {
      {"a child that is its own parent", kHead, 0},
      {"one child twice", kHead + 4, 20},
      {"a child past the end", kHead + 4, 17950},
      {"two right halves", kFirstPane + 12, 2},
      {"no such side", kFirstPane + 12, 9},
      {"a ratio of 2", kFirstPane + 16, 0x40000000},
      {"a ratio that is no number", kFirstPane + 16, 0x7fc00000},
      {"too many columns", kAttr + 8, 129},
      {"negative fixed columns", kAttr + 12, ~0u},
      {"too many tabs", kAttr + 148, 65},
      {"too many windows", kAttr + 284, 7},
      {"too many tabs in the data", kAttr + 2740, 65},
      {"too many trend windows", kAttr + 2740 + 276, 7},
      {"a window height that is no number", kAttr + 2740 + 3880, 0x7fc00000},
  };
  const Bytes sound = SplitPage();
  // Without this, the refusals below could have some other cause than the damage.
  ASSERT_TRUE(DecodePage(sound));
  for (const auto& [damage, offset, value] : kCases) {
    Sheet file{sound};
    file.Put(offset, value);
    // The name depends on the head alone, so a page can still be listed when its panes cannot be
    // loaded.
    EXPECT_TRUE(DecodePageName(file.bytes)) << damage;
    EXPECT_FALSE(DecodePage(file.bytes)) << damage;
  }
}

TEST_F(PageFile, AnInstrumentThatIsGoneIsNone) {
  PaneRecords pane{DefaultViewAttr(ViewType::kKLine), MVCDATA_17::ForNewPane()};
  pane.attr.stock = sugar_;
  Bytes file = EncodePage({}, {.pane = pane});
  // 2708 is where version 17 keeps the instrument's text. The new text is as long as "CZCE
  // 030101", so nothing of the old one remains behind it.
  std::ranges::copy(GbkView("CZCE 999999").bytes(), file.begin() + kHead + kNode + 2708);
  EXPECT_EQ(DecodePage(file).value().pane->attr.stock, STKPTR());
}

TEST(PageWithoutNames, KeepsTheInstrumentsThatWaitForTheirMarket) {
  // Held in an optional because emplace destroys the old store before it builds the next, so two
  // never exist together.
  std::optional<TestStore> store(std::in_place);
  PaneRecords pane{DefaultViewAttr(ViewType::kKLine), MVCDATA_17::ForNewPane()};
  pane.attr.stock = store->Stock("030101");
  pane.data.chart.overlay_stocks[0] = store->Stock("030105");
  pane.data.chart.overlay_stocks[1] = store->Stock("010102");
  pane.data.chart.overlay_stocks[2] = STKPTR();
  Bytes file = EncodePage({}, {.pane = pane});

  std::vector<TestMarket> markets = SampleMarkets();
  markets[kSampleCzce].instruments.clear();
  store.emplace(markets);
  const PageNode incomplete = DecodePage(file).value();
  // The overlay that cannot be found leaves no gap: 010102 moves up from the second place to the
  // first.
  EXPECT_EQ(incomplete.pane->data.chart.overlay_stocks[0], store->Stock("010102"));
  file = EncodePage({}, incomplete);

  store.emplace();
  const auto [attr, data] = DecodePage(file).value().pane.value();
  EXPECT_EQ(attr.stock, store->Stock("030101"));
  EXPECT_EQ(data.chart.overlay_stocks[0], store->Stock("010102"));
  // The instrument that was missing survived a load and a save without its market, but returns
  // behind the one that was found.
  EXPECT_EQ(data.chart.overlay_stocks[1], store->Stock("030105"));
}

TEST(ShippedPages, NameOnlyBlocksThatAreShipped) {
  const TestStore store(TempHome::Content::kShipped);
  const Gbk shipped = ReadText("../cfg/blocks.ini") +
                      Gbk(QString::fromStdString(ReadText("../cfg/UserMarket.xml").bytes()));
  for (const Path& path :
       {Path(kFallbackPageFile), SystemPagePath(0), SystemPagePath(1), SystemPagePath(2),
        SystemPagePath(3), SystemPagePath(4), SystemPagePath(5), SystemPagePath(6)}) {
    const Bytes file = ReadBytes(path);
    ASSERT_TRUE(DecodePage(file)) << path.text().toStdString();
    const GbkView text = ByteView(file).AsText();
    for (size_t at = 0; (at = text.bytes().find("SYSBLK_", at)) != GbkView::npos; ++at) {
      const Gbk identity = ByteView(text.Mid(at)).ReadText();
      // The quotes make the whole identity match, so one that is merely the beginning of a longer
      // identity does not pass.
      EXPECT_TRUE(shipped.view().Contains("\"" + identity + "\"")) << identity.bytes();
    }
  }
}

}  // namespace
}  // namespace vexa
