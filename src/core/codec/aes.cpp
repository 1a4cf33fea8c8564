/*
 * Deciphers AES blocks with round keys that the constructor expands once from the key.
 * DecipherBlock starts from the last round key and undoes the rounds back to the first; Decipher
 * repeats this for each whole block. Both substitution tables are computed at compile time from
 * the field's multiplication.
 */
#include "core/codec/aes.h"

#include <algorithm>
#include <bit>

namespace vexa {
namespace {

// A block is four columns of four bytes; a word of the key is one column.
constexpr size_t kSide = 4;
using Word = std::array<uint8_t, kSide>;
using Table = std::array<uint8_t, 256>;

// A key of 4, 6 or 8 words makes 10, 12 or 14 rounds, and there is one round key more than that.
constexpr size_t kExtraRounds = 6;
constexpr size_t kLongestKeyWords = 8;

// In the field of bytes, modulo x^8 + x^4 + x^3 + x + 1.
constexpr uint8_t Multiply(uint8_t a, uint8_t b) {
  constexpr uint8_t kHighBit = 0x80, kReduction = 0x1B;
  uint8_t product = 0;
  for (; b != 0; b >>= 1) {
    if (b & 1) product ^= a;
    // The bit shifted out of the byte is made up for by the reduction: 0x80 times 2 gives 0x1B.
    a = (a << 1) ^ (a & kHighBit ? kReduction : 0);
  }
  return product;
}

// Each byte's inverse, put through the standard's affine map.
constexpr Table kSBox = [] {
  constexpr uint8_t kGenerator = 0x03, kGeneratorInverse = 0xF6, kAffineConstant = 0x63;
  // Zero has no inverse and the loop never reaches it, so its entry is set here.
  Table box{kAffineConstant};
  uint8_t byte = 1, inverse = 1;
  do {
    box[byte] = kAffineConstant;
    for (int turn = 0; turn <= 4; ++turn) box[byte] ^= std::rotl(inverse, turn);
    // The two factors are each other's inverses, so the pair keeps matching while the generator
    // runs through all 255 nonzero bytes.
    byte = Multiply(byte, kGenerator);
    inverse = Multiply(inverse, kGeneratorInverse);
  } while (byte != 1);
  return box;
}();

constexpr Table kInverseSBox = [] {
  Table box{};
  for (size_t byte = 0; byte < box.size(); ++byte) box[kSBox[byte]] = byte;
  return box;
}();

constexpr size_t KeyWords(AesKeyType type) {
  return type == AesKeyType::k128 ? 4 : type == AesKeyType::k192 ? 6 : kLongestKeyWords;
}

template <size_t N>
std::array<uint8_t, N> Xor(std::array<uint8_t, N> a, const std::array<uint8_t, N>& b) {
  for (size_t i = 0; i < N; ++i) a[i] ^= b[i];
  return a;
}

Word SubWord(Word word) {
  for (uint8_t& byte : word) byte = kSBox[byte];
  return word;
}

std::vector<Word> ExpandKey(ByteView key, size_t key_words) {
  std::vector<Word> words(kSide * (key_words + kExtraRounds + 1));
  for (size_t i = 0; i < key_words; ++i) std::ranges::copy(key.TakeUpTo(kSide), words[i].begin());
  uint8_t round_constant = 1;
  for (size_t i = key_words; i < words.size(); ++i) {
    Word word = words[i - 1];
    if (i % key_words == 0) {
      std::ranges::rotate(word, word.begin() + 1);
      word = Xor(SubWord(word), Word{round_constant});
      round_constant = Multiply(round_constant, 2);
    } else if (key_words == kLongestKeyWords && i % key_words == kSide) {
      // Only a 256-bit key has this extra substitution, halfway through each eight words, as at
      // word 12.
      word = SubWord(word);
    }
    words[i] = Xor(word, words[i - key_words]);
  }
  return words;
}

AES::Block InverseShiftAndSubstitute(const AES::Block& state) {
  AES::Block result;
  for (size_t i = 0; i < state.size(); ++i) {
    const size_t row = i % kSide;
    // Bytes lie column by column, so a step of four stays in the row: byte 13, in row 1, goes to
    // 17 % 16 = 1.
    result[(i + row * kSide) % state.size()] = kInverseSBox[state[i]];
  }
  return result;
}

AES::Block InverseMixColumns(const AES::Block& state) {
  constexpr Word kFactors = {0x0E, 0x0B, 0x0D, 0x09};
  AES::Block result{};
  for (size_t i = 0; i < state.size(); ++i) {
    const size_t column_start = i - i % kSide;
    for (size_t k = 0; k < kSide; ++k) {
      result[i] ^= Multiply(state[column_start + (i + k) % kSide], kFactors[k]);
    }
  }
  return result;
}

}  // namespace

AES::AES(AesKeyType type, ByteView key)
    : round_keys_(ByteView::OfAll(ExpandKey(key, KeyWords(type))).ReadUpTo<Block>()) {}

Bytes AES::Decipher(ByteView input) const {
  Bytes output;
  while (const auto block = input.Read<Block>()) AppendRecord(output, DecipherBlock(*block));
  return output;
}

AES::Block AES::DecipherBlock(Block state) const {
  state = Xor(state, round_keys_.back());
  for (size_t round = round_keys_.size() - 2; round > 0; --round) {
    // The round key is added before the columns are unmixed; the other way round, the keys would
    // need unmixing too.
    state = InverseMixColumns(Xor(InverseShiftAndSubstitute(state), round_keys_[round]));
  }
  return Xor(InverseShiftAndSubstitute(state), round_keys_.front());
}

}  // namespace vexa
