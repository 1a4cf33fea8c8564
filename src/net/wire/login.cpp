#include "net/wire/login.h"

#include "core/codec/sha512.h"

namespace vexa {
namespace {

// Stands in the digest's place while that is computed. It marks the protocol; it is no secret.
constexpr std::string_view kDigestFiller =
    "Vexa information login, version 2: this text makes way for a sum";
static_assert(kDigestFiller.size() == sizeof(LoginDigest));

}  // namespace

LoginDigest ComputeLoginDigest(LoginRequest request) {
  std::ranges::copy(kDigestFiller, request.digest.begin());
  return Sha512Digest(ByteView::Of(request));
}

}  // namespace vexa
