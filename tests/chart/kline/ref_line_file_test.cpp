/*
 * Pins the bytes of the reference line file and how saving and loading treat it: a header of 8
 * bytes, then one record of 176 bytes for each instrument that has lines. Tests save through the
 * fixture's store and check the result either as raw bytes at its path or through LoadRefLines.
 */
#include "chart/kline/model/ref_line_file.h"

#include "core/files.h"
#include "core/process_values.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Lines = std::vector<IndexRefLine>;

class RefLineFile : public testing::Test {
 protected:
  TestStore store_;
  const Path path_ = UserFolder() + "RefLine.dat";
  const STKPTR copper_ = store_.Stock("010101");
  const STKPTR share_ = store_.Stock("600000");
};

TEST_F(RefLineFile, HasTheStoredLayout) {
  Bytes file(8 + 176);
  std::ranges::copy(std::string_view("VSR1\1"), file.begin());
  std::ranges::copy(std::string_view("SHFE"), &file[8]);
  std::ranges::copy(std::string_view("010101"), &file[8 + 9]);
  file[8 + 30] = 1;
  // 1.5 as a little-endian double. Sixteen such values from offset 48 would end at 48 + 128 = 176,
  // the record's end.
  std::ranges::copy(Bytes{0, 0, 0, 0, 0, 0, 0xF8, 0x3F}, &file[8 + 48]);
  std::fill_n(&file[8 + 56], 8, 0xFF);
  ASSERT_TRUE(SaveRefLines(copper_, Lines{{1.5, 1}}));
  EXPECT_EQ(ReadWholeFile(path_), file);

  // Loading still finds the record with another byte 4 and a lower-case letter in the market name.
  file[4] = 200;
  file[8] = 's';
  WriteBytes(path_, file);
  EXPECT_THAT(LoadRefLines(copper_), ElementsAre(IndexRefLine{1.5, 1}));
}

TEST_F(RefLineFile, KeepsOneRecordForEachInstrumentThatHasLines) {
  Lines sixteen;
  for (int i = 0; i < 16; ++i) sixteen.push_back({i * 10.0, i % 3});
  ASSERT_TRUE(SaveRefLines(copper_, Lines{{5, 0}}));
  ASSERT_TRUE(SaveRefLines(share_, sixteen));
  ASSERT_TRUE(SaveRefLines(copper_, Lines{{7, 0}}));
  EXPECT_THAT(LoadRefLines(copper_), ElementsAre(IndexRefLine{7, 0}));

  ASSERT_TRUE(SaveRefLines(copper_, {}));
  EXPECT_THAT(LoadRefLines(copper_), IsEmpty());
  EXPECT_EQ(LoadRefLines(share_), sixteen);
  EXPECT_EQ(StatusOf(path_)->size, 8 + 176);
}

TEST_F(RefLineFile, LosesNothingToAFailedSaveOrAForeignFile) {
  ASSERT_TRUE(SaveRefLines(share_, Lines{{5, 0}}));
  const auto before = ReadWholeFile(path_);
  // Fails a later file step on each pass until a save gets through; a save that fails must leave
  // the old file whole.
  for (int nth = 1;; ++nth) {
    const FileFault fault(nth);
    if (SaveRefLines(copper_, Lines{{7, 0}})) break;
    EXPECT_EQ(ReadWholeFile(path_), before);
  }

  // An unknown header yields no lines, and the next save keeps those bytes in a .bad file instead
  // of losing them.
  const Bytes foreign{'V', 'S', 'R', '2', 0, 0, 0, 0};
  WriteBytes(path_, foreign);
  EXPECT_THAT(LoadRefLines(share_), IsEmpty());
  ASSERT_TRUE(SaveRefLines(copper_, Lines{{7, 0}}));
  EXPECT_EQ(ReadWholeFile(path_ + ".bad"), foreign);

  RemoveFile(path_);
  MakeDirs(path_);
  EXPECT_FALSE(SaveRefLines(copper_, Lines{{7, 0}}));
  EXPECT_TRUE(StatusOf(path_)->is_folder);
}

}  // namespace
}  // namespace vexa
