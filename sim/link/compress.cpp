/*
 * Packs a whole body in one call: a buffer of worst-case size is allocated, the library writes
 * into it, and it is then cut to the size written.
 */
#include "sim/link/compress.h"

#include <brotli/encode.h>
#include <zlib.h>

#include "sim/lzw_encoder.h"

namespace vexa {
namespace {

constexpr int kFastBrotliQuality = 1;

Bytes Zlib(ByteView body) {
  uLongf size = compressBound(body.size());
  Bytes packed(size);
  if (compress2(packed.data(), &size, body.data(), body.size(), Z_BEST_SPEED) != Z_OK) {
    // A buffer of compressBound size holds whatever comes out, so a lack of memory is the failure
    // left.
    qFatal("zlib is out of memory");
  }
  packed.resize(size);
  return packed;
}

Bytes Brotli(ByteView body) {
  size_t size = BrotliEncoderMaxCompressedSize(body.size());
  Bytes packed(size);
  if (!BrotliEncoderCompress(kFastBrotliQuality, BROTLI_DEFAULT_WINDOW, BROTLI_MODE_GENERIC,
                             body.size(), body.data(), &size, packed.data())) {
    qFatal("Brotli is out of memory");
  }
  packed.resize(size);
  return packed;
}

}  // namespace

Bytes Compress(Compression method, ByteView body) {
  switch (method) {
    case Compression::kLzw:
      return LzwCompress(body);
    case Compression::kZlib:
      return Zlib(body);
    case Compression::kBrotli:
      return Brotli(body);
    case Compression::kNone:
      break;
  }
  // kNone hands back a copy too, so the caller owns the result.
  return body.ToBytes();
}

}  // namespace vexa
