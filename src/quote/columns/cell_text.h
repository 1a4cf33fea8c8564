// The text of one cell. A table makes thousands a second, so it lives on the stack.
#pragma once

#include <cstdint>

#include <QStringView>

#include "core/time/packed_time.h"
#include "platform/os/gbk.h"

namespace vexa {

enum class PlusSign { kHidden, kShown };

// What is appended past its capacity is dropped.
class CellText {
 public:
  QStringView view() const { return {chars_, size_}; }
  bool empty() const { return size_ == 0; }

  CellText& Append(QStringView text);
  CellText& Append(GbkView text);
  // As "%.*f" does. A number too long for any cell becomes stars.
  CellText& AppendNumber(double value, int decimals, PlusSign plus = PlusSign::kHidden);
  // The same in 万, 亿 or 万亿, with two decimals, from there on.
  CellText& AppendLargeNumber(double value, int plain_decimals);
  // As "%0*d" does for a value that is not negative.
  CellText& AppendInteger(int value, int digits = 1);
  // "20261013".
  CellText& AppendDate(PackedDateTime date);

 private:
  static constexpr int kCapacity = 31;

  void Push(char16_t character);
  CellText& AppendAscii(const char* begin, const char* end);

  char16_t chars_[kCapacity];
  uint16_t size_ = 0;
};

}  // namespace vexa
