/*
 * Expands a body by trying decoders in an order that depends on the last success. Each attempt
 * writes to the same buffer, so a later one overwrites what a failed one left. A success is stored
 * in RtDecoderChoice and narrows the list for the next body; if all fail, the choice stays as it
 * was and the caller has to reset it.
 */
#include "net/realtime/rt_decoder.h"

#include <brotli/decode.h>
#include <zlib.h>

namespace vexa {
namespace {

using enum RtCompression;

// Brotli has no signature and accepts much that is not its own, so it comes last, and a link never
// changes to it or from it.
std::span<const RtCompression> AttemptsAfter(RtCompression remembered) {
  static constexpr RtCompression kAny[] = {kLzw, kZlib, kBrotli};
  static constexpr RtCompression kLzwFirst[] = {kLzw, kZlib};
  static constexpr RtCompression kZlibFirst[] = {kZlib, kLzw};
  static constexpr RtCompression kOnlyBrotli[] = {kBrotli};
  // Indexed by the enum's value, so the rows must keep its order: kUndecided is 0 and gives kAny,
  // kBrotli is 3 and gives kOnlyBrotli. The lists are static because the returned span points into
  // them.
  static constexpr std::span<const RtCompression> kByChoice[] = {kAny, kLzwFirst, kZlibFirst,
                                                                 kOnlyBrotli};
  return kByChoice[static_cast<size_t>(remembered)];
}

std::optional<size_t> ExpandLzw(LCompressLite& lzw, ByteView body, std::span<uint8_t> out) {
  size_t size = 0;
  if (lzw.Decompress(body, out, size) != LzwResult::kOk) return std::nullopt;
  return size;
}

std::optional<size_t> ExpandZlib(ByteView body, std::span<uint8_t> out) {
  // Goes in as the room in the buffer and comes back as the bytes written, so an oversized body
  // fails instead of overrunning. Brotli's size works likewise.
  uLongf size = out.size();
  if (uncompress(out.data(), &size, body.data(), body.size()) != Z_OK) return std::nullopt;
  return size;
}

std::optional<size_t> ExpandBrotli(ByteView body, std::span<uint8_t> out) {
  size_t size = out.size();
  const auto result = BrotliDecoderDecompress(body.size(), body.data(), &size, out.data());
  return result == BROTLI_DECODER_RESULT_SUCCESS ? std::optional(size) : std::nullopt;
}

}  // namespace

std::optional<ByteView> RtDecoder::Decode(ByteView body) {
  for (const RtCompression attempt : AttemptsAfter(RtDecoderChoice)) {
    if (const std::optional<size_t> size = Expand(attempt, body)) {
      // With kLzw remembered, a body that only zlib expands moves the choice to kZlib, which is
      // then tried first.
      RtDecoderChoice = attempt;
      return ByteView(expanded_.data(), *size);
    }
  }
  return std::nullopt;
}

std::optional<size_t> RtDecoder::Expand(RtCompression compression, ByteView body) {
  if (compression == kLzw) return ExpandLzw(lzw_, body, expanded_);
  return compression == kZlib ? ExpandZlib(body, expanded_) : ExpandBrotli(body, expanded_);
}

}  // namespace vexa
