/*
 * Computes MD5 digests, in one call or piecemeal. Md5Init must come first, then Md5Update any
 * number of times, then Md5Final; the context carries the state and the unfinished block between
 * them. Md5Final feeds its padding into that same context, so a new message needs Md5Init again.
 */
#include "core/codec/md5.h"

#include <bit>
#include <tuple>

namespace vexa {
namespace {

using Md5State = decltype(Md5Context::state);
using Words = std::array<uint32_t, 16>;

constexpr Md5State kMd5Start = {0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476};
constexpr Md5State kVariationFactors = {11, 71, 37, 97};

constexpr uint32_t kSines[] = {
    0xd76aa478, 0xe8c7b756, 0x242070db, 0xc1bdceee, 0xf57c0faf, 0x4787c62a, 0xa8304613, 0xfd469501,
    0x698098d8, 0x8b44f7af, 0xffff5bb1, 0x895cd7be, 0x6b901122, 0xfd987193, 0xa679438e, 0x49b40821,
    0xf61e2562, 0xc040b340, 0x265e5a51, 0xe9b6c7aa, 0xd62f105d, 0x02441453, 0xd8a1e681, 0xe7d3fbc8,
    0x21e1cde6, 0xc33707d6, 0xf4d50d87, 0x455a14ed, 0xa9e3e905, 0xfcefa3f8, 0x676f02d9, 0x8d2a4c8a,
    0xfffa3942, 0x8771f681, 0x6d9d6122, 0xfde5380c, 0xa4beea44, 0x4bdecfa9, 0xf6bb4b60, 0xbebfbc70,
    0x289b7ec6, 0xeaa127fa, 0xd4ef3085, 0x04881d05, 0xd9d4d039, 0xe6db99e5, 0x1fa27cf8, 0xc4ac5665,
    0xf4292244, 0x432aff97, 0xab9423a7, 0xfc93a039, 0x655b59c3, 0x8f0ccc92, 0xffeff47d, 0x85845dd1,
    0x6fa87e4f, 0xfe2ce6e0, 0xa3014314, 0x4e0811a1, 0xf7537e82, 0xbd3af235, 0x2ad7d2bb, 0xeb86d391};

struct Round {
  size_t first_word;
  size_t word_step;
  std::array<int, 4> rotations;
};

// The step count runs on from round to round: step 17 takes word (1 + 5 * 17) % 16 = 6.
constexpr Round kRounds[] = {
    {0, 1, {7, 12, 17, 22}},
    {1, 5, {5, 9, 14, 20}},
    {5, 3, {4, 11, 16, 23}},
    {0, 7, {6, 10, 15, 21}},
};

void Md5Transform(Md5State& state, const Words& words) {
  auto [a, b, c, d] = state;
  for (size_t step = 0; step < std::size(kSines); ++step) {
    const uint32_t mixes[] = {(b & c) | (~b & d), (b & d) | (c & ~d), b ^ c ^ d, c ^ (b | ~d)};
    const size_t index = step / words.size();
    const Round& round = kRounds[index];
    const uint32_t word = words[(round.first_word + round.word_step * step) % words.size()];
    const int rotation = round.rotations[step % round.rotations.size()];
    const uint32_t sum = b + std::rotl(a + mixes[index] + word + kSines[step], rotation);
    // The tuple holds copies, so no word is overwritten before it has been read.
    std::tie(a, b, c, d) = std::tuple(d, sum, b, c);
  }
  state = {state[0] + a, state[1] + b, state[2] + c, state[3] + d};
}

auto Md5Compressor(Md5State& state) {
  // MD5 reads words with the low byte first, so the cast relies on a little-endian machine, as
  // does the one in Md5Final.
  return [&state](const auto& block) { Md5Transform(state, std::bit_cast<Words>(block)); };
}

}  // namespace

void Md5Init(Md5Context& context, int variation) {
  context = {};
  for (size_t i = 0; i < context.state.size(); ++i) {
    // Unsigned arithmetic wraps. A variation of 1 makes the first word 0x6745230C.
    context.state[i] = kMd5Start[i] + kVariationFactors[i] * variation;
  }
}

void Md5Update(Md5Context& context, ByteView bytes) {
  context.input.Feed(bytes, Md5Compressor(context.state));
}

Md5Hash Md5Final(Md5Context& context) {
  // The bit count is taken before the padding adds to it. Three bytes get 53 of padding and 8 of
  // length, which fills one block.
  context.input.Finish(ByteView::Of(context.input.bit_count()), Md5Compressor(context.state));
  return std::bit_cast<Md5Hash>(context.state);
}

Md5Hash Md5Digest(ByteView bytes) {
  Md5Context context;
  Md5Init(context);
  Md5Update(context, bytes);
  return Md5Final(context);
}

}  // namespace vexa
