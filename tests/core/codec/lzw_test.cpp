/*
 * Tests the LZW decoder with code sequences written by hand and with streams from the simulated
 * encoder. Hand-made codes reach the control codes and damaged dictionaries that an encoder would
 * not produce, and the round trips cover long data. One decoder serves all calls within a test, so
 * each stream must start from a fresh dictionary whatever the last one left behind.
 */
#include "core/codec/lzw.h"

#include <gmock/gmock.h>

#include <random>

#include "sim/lzw_encoder.h"
#include "support/platform/allocations.h"
#include "support/platform/temp_home.h"

namespace vexa {
namespace {

using lzw::kEndOfData, lzw::kReset, lzw::kWiden;
using Codes = std::vector<uint32_t>;

Bytes StreamOf(const Codes& codes) {
  LzwCodeWriter writer;
  for (uint32_t code : codes) writer.Write(code);
  return writer.stream();
}

// 'A', `count` times widen, and the tail.
Codes Widened(int count, const Codes& tail) {
  Codes codes = {'A'};
  codes.resize(1 + count, kWiden);
  for (uint32_t code : tail) codes.push_back(code);
  return codes;
}

Bytes RandomText(size_t size, int letters) {
  // Seeding with the size gives the same text for the same arguments.
  std::mt19937 random(size);
  Bytes text(size);
  for (uint8_t& byte : text) byte = random() % letters;
  return text;
}

class LzwTest : public testing::Test {
 protected:
  // The output buffer is exactly as large as is said, for the sanitizer to watch.
  LzwResult Decode(ByteView stream, size_t capacity = 100'000) {
    output_ = Bytes(capacity);
    // The impossible length shows whether the decoder set it, which it must do on success and only
    // then.
    size_t length = SIZE_MAX;
    const LzwResult result = decoder_->Decompress(stream, output_, length);
    EXPECT_EQ(length != SIZE_MAX, result == LzwResult::kOk);
    if (result == LzwResult::kOk) output_.resize(length);
    return result;
  }

  GbkView Text() const { return ByteView(output_).AsText(); }

  std::unique_ptr<LCompressLite> decoder_ = std::make_unique<LCompressLite>();
  Bytes output_;
};

TEST_F(LzwTest, CodesGoMostSignificantBitFirst) {
  // "WMC15", and then 65, 66, 259 and 256 in nine bits each.
  const Bytes stream = Hex("574d433135 20 90 a0 70 00");
  ASSERT_EQ(Decode(stream), LzwResult::kOk);
  EXPECT_EQ(Text(), "ABAB");
  EXPECT_EQ(LzwCompress(ByteView("ABAB", 4)), stream);
}

TEST_F(LzwTest, FollowsTheControlCodes) {
  // A code not yet in the dictionary stands for the previous string plus its first byte, so 'A',
  // 259 gives A and AA, and 300 does the same. A first code keeps only its low byte: 0x141 is 'A'.
  // After a reset 259 is free again and becomes CD. Seven widenings take the codes from 9 to 16
  // bits.
  const std::pair<Codes, const char*> cases[] = {
      {{kEndOfData}, ""},
      {{'A', 259, kEndOfData}, "AAA"},
      {{'A', 300, kEndOfData}, "AAA"},
      {{'A', 'B'}, "AB"},
      {{0x141, kEndOfData, 'B'}, "A"},
      {{'A', kWiden, 'B', 259, kReset, 'C', 'D', 259, kEndOfData}, "ABABCDCD"},
      {Widened(7, {'B', kEndOfData}), "AB"},
  };
  for (const auto& [codes, text] : cases) {
    ASSERT_EQ(Decode(StreamOf(codes)), LzwResult::kOk) << text;
    EXPECT_EQ(Text(), text);
  }
}

TEST_F(LzwTest, RefusesBadStreams) {
  EXPECT_EQ(Decode(ByteView("WMC14\x80", 7)), LzwResult::kBadMagic);
  EXPECT_EQ(Decode(ByteView("WMC1", 4)), LzwResult::kBadMagic);
  // An unknown code is accepted at first but becomes the prefix of the next entry. After 'A', 260,
  // 'B', entry 260 has itself as prefix, and following it would never end. With 32768 the prefix
  // lies outside the table.
  const std::pair<const char*, Codes> cases[] = {
      {"endless widening", Widened(8, {'B'})},
      {"a code past the last", Widened(7, {35023, kEndOfData})},
      {"a link out of range", Widened(7, {32768, 'B', 260, kEndOfData})},
      {"a string that is its own prefix", {'A', 260, 'B', 260, kEndOfData}},
      {"a full dictionary", Codes(35000, 'A')},
  };
  for (const auto& [fault, codes] : cases) {
    EXPECT_EQ(Decode(StreamOf(codes)), LzwResult::kBadCode) << fault;
  }
}

TEST_F(LzwTest, NeverWritesPastTheCapacity) {
  Codes single_byte_blocks;
  for (int i = 0; i < 60; ++i) single_byte_blocks.insert(single_byte_blocks.end(), {'A', kReset});
  for (const Bytes& stream : {LzwCompress(Bytes(60, 'A')), StreamOf(single_byte_blocks)}) {
    // The decoder demands its spare room even when the text itself would fit, so each smaller
    // capacity must fail.
    for (size_t capacity = 0; capacity < 60 + lzw::kSpareRoom; ++capacity) {
      ASSERT_EQ(Decode(stream, capacity), LzwResult::kOutputFull) << capacity;
    }
    EXPECT_EQ(Decode(stream, 60 + lzw::kSpareRoom), LzwResult::kOk);
  }
}

TEST_F(LzwTest, ACutStreamGivesAnErrorOrTheBeginning) {
  const Bytes plain = RandomText(1500, 4);
  const Bytes stream = LzwCompress(plain);
  for (size_t size = lzw::kMagic.size(); size < stream.size(); ++size) {
    // The copy ends exactly at the cut, so a read beyond it can be noticed.
    const LzwResult result = Decode(Bytes(stream.begin(), stream.begin() + size), 2000);
    if (result == LzwResult::kBadCode) continue;
    ASSERT_EQ(result, LzwResult::kOk);
    ASSERT_TRUE(ByteView(plain).AsText().StartsWith(Text()));
  }
}

TEST_F(LzwTest, RoundTripsThroughWideningsAndResetsWithoutAllocating) {
  for (const Bytes& plain : {Bytes(), RandomText(1, 256), RandomText(100'000, 256),
                             RandomText(300'000, 5), RandomText(100'000, 1)}) {
    const Bytes stream = LzwCompress(plain);
    Bytes output(plain.size() + lzw::kSpareRoom);
    size_t length = 0;
    LzwResult result{};
    // The output is allocated beforehand, so only the decoder's own allocations count.
    EXPECT_EQ(CountAllocations([&] { result = decoder_->Decompress(stream, output, length); }), 0u);
    ASSERT_EQ(result, LzwResult::kOk);
    output.resize(length);
    EXPECT_TRUE(output == plain) << plain.size();
  }
}

}  // namespace
}  // namespace vexa
