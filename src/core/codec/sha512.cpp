/*
 * Computes SHA-512 digests, in one call or portion by portion. Sha512Init, Sha512Update and
 * Sha512Final must run in that order on one context, whose input gathers bytes and hands each full
 * block to Compress. Compress mixes the block's schedule into the state, which thus depends on all
 * blocks so far. Sha512Final pads the message and writes the state out.
 */
#include "core/codec/sha512.h"

#include <bit>

#include <QtEndian>

namespace vexa {
namespace {

using std::rotr;
using Sha512State = decltype(Sha512Context::state);
using Block = decltype(Sha512Context::input)::Block;

constexpr size_t kBlockWords = sizeof(Block) / sizeof(uint64_t);

constexpr Sha512State kSha512Start = {0x6a09e667f3bcc908, 0xbb67ae8584caa73b, 0x3c6ef372fe94f82b,
                                      0xa54ff53a5f1d36f1, 0x510e527fade682d1, 0x9b05688c2b3e6c1f,
                                      0x1f83d9abfb41bd6b, 0x5be0cd19137e2179};

constexpr uint64_t kRoundConstants[] = {
    0x428a2f98d728ae22, 0x7137449123ef65cd, 0xb5c0fbcfec4d3b2f, 0xe9b5dba58189dbbc,
    0x3956c25bf348b538, 0x59f111f1b605d019, 0x923f82a4af194f9b, 0xab1c5ed5da6d8118,
    0xd807aa98a3030242, 0x12835b0145706fbe, 0x243185be4ee4b28c, 0x550c7dc3d5ffb4e2,
    0x72be5d74f27b896f, 0x80deb1fe3b1696b1, 0x9bdc06a725c71235, 0xc19bf174cf692694,
    0xe49b69c19ef14ad2, 0xefbe4786384f25e3, 0x0fc19dc68b8cd5b5, 0x240ca1cc77ac9c65,
    0x2de92c6f592b0275, 0x4a7484aa6ea6e483, 0x5cb0a9dcbd41fbd4, 0x76f988da831153b5,
    0x983e5152ee66dfab, 0xa831c66d2db43210, 0xb00327c898fb213f, 0xbf597fc7beef0ee4,
    0xc6e00bf33da88fc2, 0xd5a79147930aa725, 0x06ca6351e003826f, 0x142929670a0e6e70,
    0x27b70a8546d22ffc, 0x2e1b21385c26c926, 0x4d2c6dfc5ac42aed, 0x53380d139d95b3df,
    0x650a73548baf63de, 0x766a0abb3c77b2a8, 0x81c2c92e47edaee6, 0x92722c851482353b,
    0xa2bfe8a14cf10364, 0xa81a664bbc423001, 0xc24b8b70d0f89791, 0xc76c51a30654be30,
    0xd192e819d6ef5218, 0xd69906245565a910, 0xf40e35855771202a, 0x106aa07032bbd1b8,
    0x19a4c116b8d2d0c8, 0x1e376c085141ab53, 0x2748774cdf8eeb99, 0x34b0bcb5e19b48a8,
    0x391c0cb3c5c95a63, 0x4ed8aa4ae3418acb, 0x5b9cca4f7763e373, 0x682e6ff3d6b2b8a3,
    0x748f82ee5defb2fc, 0x78a5636f43172f60, 0x84c87814a1f0ab72, 0x8cc702081a6439ec,
    0x90befffa23631e28, 0xa4506cebde82bde9, 0xbef9a3f7b2c67915, 0xc67178f2e372532b,
    0xca273eceea26619c, 0xd186b8c721c0c207, 0xeada7dd6cde0eb1e, 0xf57d4f7fee6ed178,
    0x06f067aa72176fba, 0x0a637dc5a2c898a6, 0x113f9804bef90dae, 0x1b710b35131c471b,
    0x28db77f523047d84, 0x32caab7b40c72493, 0x3c9ebe0a15c9bebc, 0x431d67c49c100d4c,
    0x4cc5d4becb3e42b6, 0x597f299cfc657e2a, 0x5fcb6fab3ad6faec, 0x6c44198c4a475817};

using Schedule = std::array<uint64_t, std::size(kRoundConstants)>;

// The standard's functions, under its names.
uint64_t Ch(uint64_t x, uint64_t y, uint64_t z) { return (x & y) ^ (~x & z); }
uint64_t Maj(uint64_t x, uint64_t y, uint64_t z) { return (x & y) ^ (x & z) ^ (y & z); }
uint64_t Sum0(uint64_t x) { return rotr(x, 28) ^ rotr(x, 34) ^ rotr(x, 39); }
uint64_t Sum1(uint64_t x) { return rotr(x, 14) ^ rotr(x, 18) ^ rotr(x, 41); }
// Unlike Sum0 and Sum1, this and Sigma1 end in a shift, not a rotation, so that the low bits drop
// out.
uint64_t Sigma0(uint64_t x) { return rotr(x, 1) ^ rotr(x, 8) ^ (x >> 7); }
uint64_t Sigma1(uint64_t x) { return rotr(x, 19) ^ rotr(x, 61) ^ (x >> 6); }

Schedule ScheduleOf(const Block& block) {
  Schedule words;
  // The standard takes a word's first byte as the highest, so the bytes are swapped on a
  // little-endian machine.
  qFromBigEndian<uint64_t>(block.data(), kBlockWords, words.data());
  for (size_t t = kBlockWords; t < words.size(); ++t) {
    // Sums wrap modulo 2^64. Word 16 comes from words 14, 9, 1 and 0.
    words[t] = Sigma1(words[t - 2]) + words[t - 7] + Sigma0(words[t - 15]) + words[t - 16];
  }
  return words;
}

void Compress(Sha512State& state, const Block& block) {
  const Schedule words = ScheduleOf(block);
  Sha512State work = state;
  for (size_t t = 0; t < words.size(); ++t) {
    const auto [a, b, c, d, e, f, g, h] = work;
    const uint64_t sum = h + Sum1(e) + Ch(e, f, g) + kRoundConstants[t] + words[t];
    // Each word moves on one place and the old h drops out; only the first and the fifth get new
    // values.
    work = {sum + Sum0(a) + Maj(a, b, c), a, b, c, d + sum, e, f, g};
  }
  // The rounds alone could be run backwards; adding the state from before them is what prevents
  // that.
  for (size_t i = 0; i < state.size(); ++i) state[i] += work[i];
}

auto Sha512Compressor(Sha512State& state) {
  return [&state](const Block& block) { Compress(state, block); };
}

}  // namespace

// What is not named here is emptied too, so a used context starts afresh with no bytes waiting.
void Sha512Init(Sha512Context& context) { context = {kSha512Start}; }

void Sha512Update(Sha512Context& context, ByteView bytes) {
  context.input.Feed(bytes, Sha512Compressor(context.state));
}

Sha512Hash Sha512Final(Sha512Context& context) {
  // The length field has 16 bytes, highest first; the count fits in the lower 8, so the upper are
  // zero. It is read before Finish, whose padding would raise it. A message of 3 bytes gets 109 of
  // padding, and 3 + 109 + 16 = 128.
  const std::array<quint64, 2> length = {0, qToBigEndian<quint64>(context.input.bit_count())};
  context.input.Finish(ByteView::Of(length), Sha512Compressor(context.state));
  Sha512Hash hash;
  qToBigEndian<uint64_t>(context.state.data(), context.state.size(), hash.data());
  return hash;
}

Sha512Hash Sha512Digest(ByteView bytes) {
  Sha512Context context;
  Sha512Init(context);
  Sha512Update(context, bytes);
  return Sha512Final(context);
}

}  // namespace vexa
