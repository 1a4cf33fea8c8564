/*
 * Implements the helpers that calculators share: price lookup, hex and digest text, decryption and
 * day counts. AesDecryptHex chains HexDecode and AesDecrypt, and the two public day counts rest on
 * one numbering of days without leap days. Nothing is kept between calls.
 */
#include "calc/common_calculator.h"

#include <charconv>

#include "core/codec/aes.h"
#include "core/codec/md5.h"
#include "core/no_value.h"
#include "marketdata/market/lookups.h"
#include "platform/os/ascii.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr int kHexBase = 16;
constexpr size_t kHexDigitsPerByte = 2;

// Counted from a fixed day long ago; nothing for a date that does not exist.
std::optional<int> DayNumberWithoutLeapDays(PackedDateTime date) {
  constexpr int kLeapYear = 2000;
  constexpr int kCommonYear = 2001;
  constexpr int kDaysPerYear = 365;
  // The check uses a leap year so that 29 February passes in any year; the last line then gives it
  // the number of the 28th.
  if (date.day() < 1 || date.day() > DaysInMonth(kLeapYear, date.month())) return std::nullopt;
  int days = date.year() * kDaysPerYear;
  for (int month = 1; month < date.month(); ++month) days += DaysInMonth(kCommonYear, month);
  return days + std::min(date.day(), DaysInMonth(kCommonYear, date.month()));
}

}  // namespace

int32_t CommonCalculator::GetLastOrRefPrice(STKPTR stock) {
  const QuoteRecord* quote = GetQuoteRecord(stock);
  if (!quote) return 0;
  const int32_t last = ValueOrZero(quote->last);
  return last != 0 ? last : ValueOrZero(GetRefPriceOfStock(stock));
}

int32_t CommonCalculator::GetLastOrRefPriceByRecord(const IDS* record) {
  return GetLastOrRefPrice(STKPTR::FromNameRecord(record));
}

Gbk CommonCalculator::GetLetterPrefix(GbkView code) {
  const std::string_view bytes = code.bytes();
  // A code that starts with a digit gives an empty prefix.
  return Gbk::FromBytes({bytes.begin(), std::ranges::find_if_not(bytes, IsAsciiLetter)});
}

Gbk CommonCalculator::HexEncode(ByteView bytes) {
  Gbk hex;
  for (const uint8_t byte : bytes) hex += FormatGbk("%02X", byte);
  return hex;
}

Bytes CommonCalculator::HexDecode(GbkView hex) {
  Bytes bytes;
  for (size_t i = 0; i < hex.size(); i += kHexDigitsPerByte) {
    const std::string_view pair = hex.bytes().substr(i, kHexDigitsPerByte);
    // The new byte starts at 0 and stays so when the pair does not begin with a hex digit; "4G"
    // gives 4. An odd last character makes a byte of its own.
    std::from_chars(pair.data(), pair.data() + pair.size(), bytes.emplace_back(), kHexBase);
  }
  return bytes;
}

Gbk CommonCalculator::Md5Hex(ByteView bytes) { return HexEncode(ByteView::Of(Md5Digest(bytes))); }

Bytes CommonCalculator::AesDecrypt(ByteView cipher, GbkView key) {
  if (cipher.size() % sizeof(AES::Block) != 0) return {};
  return AES(AesKeyType::k256, ByteView(key)).Decipher(cipher);
}

Gbk CommonCalculator::AesDecryptHex(GbkView hex, GbkView key) {
  Bytes cipher = HexDecode(hex);
  // Drops the byte that an odd last character adds: 33 characters decode to 17 bytes, and 16 are
  // kept, which are whole blocks again.
  cipher.resize(hex.size() / kHexDigitsPerByte);
  const Bytes plain = AesDecrypt(cipher, key);
  return ByteView(plain).ReadText();
}

int CommonCalculator::DaysBetweenPacked(PackedDateTime start, PackedDateTime end) {
  const std::optional<int> first = DayNumberWithoutLeapDays(start);
  const std::optional<int> last = DayNumberWithoutLeapDays(end);
  // The time of day does not count. From 20240228 to 20240301 is 60 - 59 = 1 day.
  return first && last && start.Date() <= end.Date() ? *last - *first : kInvalidSpan;
}

int CommonCalculator::DaysBetweenYmd(uint32_t start, uint32_t end) {
  const PackedDateTime first = DateTimeFields::FromYmdHms(start).ToPacked();
  const PackedDateTime last = DateTimeFields::FromYmdHms(end).ToPacked();
  // Equal or reversed dates are caught here, so kInvalidSpan can still come back, but only for a
  // date that does not exist.
  return first < last ? DaysBetweenPacked(first, last) : 0;
}

}  // namespace vexa
