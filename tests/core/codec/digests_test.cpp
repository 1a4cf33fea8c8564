/*
 * Compares the project's MD5, SHA-512 and AES deciphering with published vectors and with OpenSSL
 * on random data. The reference helpers compute the expected bytes, while the code under test gets
 * the same input in uneven portions or with a partial block at its end. Fixed seeds make a failure
 * repeatable.
 */
#include <gmock/gmock.h>
#include <openssl/evp.h>

#include <random>

#include "core/codec/aes.h"
#include "core/codec/md5.h"
#include "core/codec/sha512.h"
#include "support/platform/temp_home.h"

namespace vexa {
namespace {

using testing::ElementsAreArray;

Bytes RandomBytes(size_t size, std::mt19937& random) {
  Bytes bytes(size);
  for (uint8_t& byte : bytes) byte = random();
  return bytes;
}

Bytes ReferenceDigest(const EVP_MD* kind, const Bytes& message) {
  Bytes digest(EVP_MD_get_size(kind));
  EVP_Digest(message.data(), message.size(), digest.data(), nullptr, kind, nullptr);
  return digest;
}

Bytes ReferenceEncipher(const EVP_CIPHER* kind, const Bytes& key, Bytes text) {
  EVP_CIPHER_CTX* const context = EVP_CIPHER_CTX_new();
  int size = 0;
  EVP_EncryptInit(context, kind, key.data(), nullptr);
  // The text is enciphered in place and must be whole 16-byte blocks. The final call is left out
  // on purpose, as it would add a block of padding that the caller does not expect.
  EVP_EncryptUpdate(context, text.data(), &size, text.data(), text.size());
  EVP_CIPHER_CTX_free(context);
  return text;
}

TEST(Digests, MatchTheStandardsVectors) {
  const ByteView abc("abc", 3);
  EXPECT_THAT(Md5Digest(abc), ElementsAreArray(Hex("900150983cd24fb0d6963f7d28e17f72")));
  EXPECT_THAT(
      Sha512Digest(abc),
      ElementsAreArray(Hex("ddaf35a193617abacc417349ae20413112e6fa4e89a97ea20a9eeee64b55d39a"
                           "2192992a274fc1a836ba3c23a3feebbd454d4423643ce80e2a9ac94fa54ca49f")));
}

TEST(Digests, AgreeWithOpenSslAtEveryLengthFedInRandomPortions) {
  std::mt19937 random(1);
  // Up to 385 bytes cover three SHA-512 blocks and six MD5 blocks, with every position of the
  // padding. At size 0 no update happens at all.
  for (size_t size = 0; size <= 3 * 128 + 1; ++size) {
    const Bytes message = RandomBytes(size, random);
    Md5Context md5;
    Sha512Context sha512;
    Md5Init(md5);
    Sha512Init(sha512);
    for (ByteView rest = message; !rest.empty();) {
      // TakeUpTo also shortens the rest, which ends the loop. A portion may be empty, and that
      // must leave the digests unchanged.
      const ByteView portion = rest.TakeUpTo(random() % 200);
      Md5Update(md5, portion);
      Sha512Update(sha512, portion);
    }
    ASSERT_THAT(Md5Final(md5), ElementsAreArray(ReferenceDigest(EVP_md5(), message))) << size;
    ASSERT_THAT(Sha512Final(sha512), ElementsAreArray(ReferenceDigest(EVP_sha512(), message)));
  }
}

TEST(Digests, AVariationMovesMd5sInitialState) {
  Md5Context context;
  // Each unit of variation adds 11, 71, 37 and 97 to the four words, so -2 takes away 22, 142, 74
  // and 194.
  Md5Init(context, -2);
  EXPECT_THAT(context.state, testing::ElementsAre(0x67452301 - 22, 0xefcdab89 - 142,
                                                  0x98badcfe - 74, 0x10325476 - 194));
}

TEST(Aes, DeciphersTheStandardsVectorsAndWhatOpenSslEnciphers) {
  const struct {
    AesKeyType type;
    const EVP_CIPHER* reference;
    const char* cipher;
  } cases[] = {
      {AesKeyType::k128, EVP_aes_128_ecb(), "691f40f880bf48bf793a4bd923d220f5"},
      {AesKeyType::k192, EVP_aes_192_ecb(), "dd27950c3f53647dd30b3af6b202a354"},
      {AesKeyType::k256, EVP_aes_256_ecb(), "8e5643e4b6d455e6e406498aa8c135b1"},
  };
  const Bytes counting = Hex("000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f");
  std::mt19937 random(1);
  for (const auto& [type, reference, cipher] : cases) {
    EXPECT_EQ(AES(type, counting).Decipher(Hex(cipher)), Hex("00112233445566778899aabbccddeeff"));
    for (size_t size = 0; size <= 65; ++size) {
      // Only whole blocks are deciphered and a partial one is dropped: at size 37 the stored data
      // is 32 enciphered bytes and 5 more, and 32 come back.
      const Bytes key = RandomBytes(EVP_CIPHER_get_key_length(reference), random);
      const Bytes plain = RandomBytes(size / 16 * 16, random);
      Bytes stored = ReferenceEncipher(reference, key, plain);
      stored.resize(size);
      ASSERT_EQ(AES(type, key).Decipher(stored), plain);
    }
  }
}

}  // namespace
}  // namespace vexa
