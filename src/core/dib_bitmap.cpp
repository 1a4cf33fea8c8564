/*
 * Keeps a 24-bit image in one byte buffer and works on it pixel by pixel. Create sizes the buffer;
 * each pixel access then goes through one bounds check that turns coordinates into a byte offset
 * or into nothing.
 */
#include "core/dib_bitmap.h"

#include <algorithm>

namespace vexa {
namespace {

enum Channel : size_t { kBlueByte, kGreenByte, kRedByte, kPixelBytes };
constexpr size_t kRowAlignment = 4;

}  // namespace

void EDibBitmap::Create(int width, int height) {
  width = std::max(width, 1);
  height = std::max(height, 1);
  if (width == width_ && height == height_) return;
  width_ = width;
  height_ = height;
  bits_.assign(stride() * height_, 0);
}

size_t EDibBitmap::stride() const {
  // A width of 3 takes 9 bytes, which round up to 12.
  return (width_ * size_t{kPixelBytes} + kRowAlignment - 1) / kRowAlignment * kRowAlignment;
}

void EDibBitmap::SetPixel(int x, int y, Color color) {
  const std::optional<size_t> offset = OffsetOf(x, y);
  if (!offset) return;
  bits_[*offset + kBlueByte] = Blue(color);
  bits_[*offset + kGreenByte] = Green(color);
  bits_[*offset + kRedByte] = Red(color);
}

Color EDibBitmap::GetPixel(int x, int y) const {
  const std::optional<size_t> offset = OffsetOf(x, y);
  if (!offset) return Color::kBlack;
  return Rgb(bits_[*offset + kRedByte], bits_[*offset + kGreenByte], bits_[*offset + kBlueByte]);
}

void EDibBitmap::DrawDottedHLine(int x0, int x1, int y, Color color) {
  // Setting the lowest bit moves an even start to the next odd x: 4 becomes 5, and 5 stays.
  for (int x = std::max(x0, 0) | 1; x < std::min(x1, width_); x += 2) SetPixel(x, y, color);
}

std::optional<size_t> EDibBitmap::OffsetOf(int x, int y) const {
  if (x < 0 || x >= width_ || y < 0 || y >= height_) return std::nullopt;
  // y counts from the top, so y = 0 lands in the buffer's last row.
  return (height_ - 1 - y) * stride() + x * size_t{kPixelBytes};
}

}  // namespace vexa
