// The text of an INI file. What is not changed stays byte for byte: order, comments and line ends.
#pragma once

#include <optional>
#include <vector>

#include "platform/os/bytes.h"
#include "platform/os/gbk.h"

namespace vexa {

// Names match without regard to case, and the first of two equal ones counts. Views that it hands
// out last until its next change.
class Profile {
 public:
  struct Entry {
    GbkView key;
    GbkView value;
  };

  struct Listing {
    GbkView name;
    std::vector<Entry> entries;
    // Those that are neither entries nor comments, trimmed.
    std::vector<GbkView> bare_lines;
  };

  Profile() = default;
  explicit Profile(ByteView content);
  Bytes ToBytes() const;

  // Without surrounding blanks and one pair of quotes.
  std::optional<GbkView> Find(GbkView section, GbkView key) const;
  GbkView GetString(GbkView section, GbkView key, GbkView fallback = {}) const;
  // `fallback` for a missing or empty value, 0 for one that is no number. Takes "0x" for
  // hexadecimal, and wraps at 32 bits.
  int GetInt(GbkView section, GbkView key, int fallback) const;
  std::vector<GbkView> Sections() const;
  std::vector<Entry> Entries(GbkView section) const;
  // Every section with its own content, also the later ones of equal names.
  std::vector<Listing> ListSections() const;

  // Line breaks in the texts become blanks.
  void Set(GbkView section, GbkView key, GbkView value);
  void RemoveKey(GbkView section, GbkView key);

 private:
  struct Section {
    Gbk header;  // The whole line; empty for what precedes the first section.
    Gbk name;
    std::vector<Gbk> lines;  // Each with its line end.
  };

  const Section* FindSection(GbkView name) const;
  Section& MakeSection(GbkView name);

  std::vector<Section> sections_{1};
};

}  // namespace vexa
