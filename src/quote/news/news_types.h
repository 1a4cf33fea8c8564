// NewsType.INI: what the kinds of news are called, which of them the user wants to see, and the
// keywords that divide a kind into branches.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "platform/os/gbk.h"

namespace vexa {

inline constexpr int kLastNewsKind = 128;

// The enabled kinds.
class NewsFilter {
 public:
  // Numbers that the file lacks are 0.
  static NewsFilter Load();
  [[nodiscard]] bool Save() const;

  // For kinds from 1 to kLastNewsKind.
  bool Has(int kind) const { return words_[WordOf(kind)] & BitOf(kind); }
  void Add(int kind) { words_[WordOf(kind)] |= BitOf(kind); }

 private:
  static constexpr int kWordBits = 32;
  static int WordOf(int kind) { return (kind - 1) / kWordBits; }
  static uint32_t BitOf(int kind) { return 1U << (kind - 1) % kWordBits; }

  std::array<uint32_t, kLastNewsKind / kWordBits> words_{};
};

struct NewsBranch {
  // With a blank on either side.
  Gbk Title;
  // A headline with any of them belongs to the branch.
  std::vector<Gbk> Keywords;
};

struct NewsTypeRecord {
  int Id;
  Gbk Name;
  std::vector<NewsBranch> Branches;
};

using NewsTypes = std::vector<NewsTypeRecord>;

// The enabled kinds that have a name of ours. The last kind is never among them.
NewsTypes LoadNewsTypes();

struct NamedNewsKind {
  int id;
  QString name;
};

// Enabled or not: those that the broker has named, then ours. A kind may be in both.
std::vector<NamedNewsKind> LoadNewsKindNames();

}  // namespace vexa
