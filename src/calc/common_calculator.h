// The base of every calculator: prices, digests, contract expiry and day counts.
//
// These keep no state, so they need no instance. The text helpers that earlier modules need too are
// in core: SplitQuoted, ReplaceAll, WildcardMatch and ValueOrZero.
#pragma once

#include <cstdint>

#include "core/time/packed_time.h"
#include "marketdata/market/stk_ptr.h"
#include "platform/os/bytes.h"

namespace vexa {

enum class CalculatorType : int8_t { kCommon = 0, kOptions = 1, kArbitrage = 2, kBonds = 3 };

enum class ContractClass { kFuture, kOption };

class CommonCalculator {
 public:
  static constexpr CalculatorType kType = CalculatorType::kCommon;
  static constexpr int kInvalidSpan = -1;

  virtual ~CommonCalculator() = default;

  // In units of the instrument's divisor: the last price or, before a trade, the reference price.
  // 0 when there is neither, or no such instrument.
  static int32_t GetLastOrRefPrice(STKPTR stock);
  static int32_t GetLastOrRefPriceByRecord(const IDS* record);

  // "TF" of "TF2312".
  static Gbk GetLetterPrefix(GbkView code);

  // In upper case.
  static Gbk HexEncode(ByteView bytes);
  // A byte for every two characters, read up to the first that is no hex digit.
  static Bytes HexDecode(GbkView hex);
  static Gbk Md5Hex(ByteView bytes);
  // AES-256 in ECB mode, under the first 32 bytes of `key`. Empty unless the blocks are whole.
  static Bytes AesDecrypt(ByteView cipher, GbkView key);
  // The plain text up to its first zero.
  static Gbk AesDecryptHex(GbkView hex, GbkView key);

  // The last trading day, by the exchange's rule, of a code such as "IF2312": at most two
  // characters, then year and month. The first of that month on a market without a rule, and empty
  // for a code of any other form.
  static PackedDateTime CalcContractExpiry(uint16_t market_code, GbkView code,
                                           ContractClass contract = ContractClass::kFuture);

  // Both count on a calendar without leap days, on which 29 February is the 28th.
  // kInvalidSpan for a date that does not exist, and for an end before the start.
  static int DaysBetweenPacked(PackedDateTime start, PackedDateTime end);
  // Of dates written YYYYMMDD. 0 unless the start comes before the end.
  static int DaysBetweenYmd(uint32_t start, uint32_t end);
};

// Spreads are worked out with the common helpers alone.
class ArbitrageCalculator final : public CommonCalculator {
 public:
  static constexpr CalculatorType kType = CalculatorType::kArbitrage;
};

}  // namespace vexa
