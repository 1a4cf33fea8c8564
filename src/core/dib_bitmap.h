// A 24-bit image laid out as a device-independent bitmap, for painters that work pixel by pixel.
#pragma once

#include <optional>

#include "platform/os/bytes.h"
#include "platform/os/color.h"

namespace vexa {

// Rows run bottom-up, padded to four bytes; a pixel is blue, green, red. What lies outside the
// image is not written, and reads as black.
class EDibBitmap {
 public:
  // Sizes below 1 count as 1. An image of this very size keeps its pixels; a new one is black.
  void Create(int width, int height);
  void Free() { *this = {}; }

  int width() const { return width_; }
  int height() const { return height_; }
  size_t stride() const;
  ByteView bits() const { return bits_; }

  void SetPixel(int x, int y, Color color);
  Color GetPixel(int x, int y) const;
  // Sets the odd x of [x0, x1), so that lines from different starts line up.
  void DrawDottedHLine(int x0, int x1, int y, Color color);

 private:
  std::optional<size_t> OffsetOf(int x, int y) const;

  int width_ = 0;
  int height_ = 0;
  Bytes bits_;
};

}  // namespace vexa
