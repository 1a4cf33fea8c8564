/*
 * Tests a 24-bit bitmap held in memory as padded rows, bottom row first, through its pixels and
 * raw bytes.
 */
#include "core/dib_bitmap.h"

#include <gmock/gmock.h>

#include "support/platform/temp_home.h"

namespace vexa {
namespace {

constexpr Color kInk = Rgb(1, 2, 3);

TEST(DibBitmap, StoresPaddedRowsBottomUpAndIgnoresWhatLiesOutside) {
  EDibBitmap bitmap;
  bitmap.SetPixel(0, 0, kInk);
  bitmap.Create(2, 2);
  bitmap.SetPixel(0, 0, kInk);
  for (const auto& [x, y] : {std::pair(2, 0), {2, 1}, {3, 1}, {-1, 0}, {0, 2}, {0, -1}}) {
    bitmap.SetPixel(x, y, Color::kWhite);
    EXPECT_EQ(bitmap.GetPixel(x, y), Color::kBlack);
  }
  bitmap.Create(2, 2);
  // Two pixels take 6 bytes, padded to 8, and blue comes first. Creating the same size again kept
  // the pixel.
  EXPECT_EQ(bitmap.bits().ToBytes(), Hex("000000 000000 0000  030201 000000 0000"));
  bitmap.Create(0, 0);
  EXPECT_EQ(bitmap.bits().ToBytes(), Hex("000000 00"));
}

TEST(DibBitmap, DottedLinesLineUpOnOddColumns) {
  EDibBitmap bitmap;
  bitmap.Create(8, 2);
  // The right end is excluded, so columns 3 and 5 are drawn but not 7. Huge ends are clipped to
  // the bitmap.
  bitmap.DrawDottedHLine(2, 7, 0, kInk);
  bitmap.DrawDottedHLine(INT_MIN, INT_MAX, 1, kInk);
  std::string picture;
  for (int i = 0; i < 16; ++i) picture += bitmap.GetPixel(i % 8, i / 8) == kInk ? '#' : '.';
  EXPECT_EQ(picture, "...#.#...#.#.#.#");
}

}  // namespace
}  // namespace vexa
