/*
 * Keeps an INI file as raw lines grouped by section and parses a line anew whenever it is asked
 * for, so that ToBytes can give back untouched lines as they were. The first element of sections_
 * holds what precedes the first header; it must stay there, since look-ups and listings skip it by
 * position. Changes go through MakeSection, and may invalidate views and section pointers handed
 * out before.
 */
#include "platform/os/files/profile.h"

#include <algorithm>
#include <charconv>

namespace vexa {
namespace {

constexpr GbkView kLineEnd = "\r\n";
// Every look-up goes through them. No file of ours comes near this, and of a damaged one that has
// more the rest is left out.
constexpr size_t kMostSections = 4096;

// A line that ends in a bracket loses just that one; otherwise the name stops at the first, so
// "[Main] ; old" gives "Main".
std::optional<GbkView> ParseHeader(GbkView line) {
  line = line.Trimmed();
  if (!line.StartsWith("[")) return std::nullopt;
  line = line.Mid(1);
  // Names such as "自选[1]" hold brackets of their own.
  return line.Left(line.EndsWith("]") ? line.size() - 1 : line.Find(']')).Trimmed();
}

// Callers trim first, so blanks inside the quotes survive. A lone quote is too short to be a pair
// and stays.
GbkView Unquoted(GbkView value) {
  const std::string_view bytes = value.bytes();
  const bool quoted =
      bytes.size() >= 2 && bytes.front() == bytes.back() && (bytes[0] == '"' || bytes[0] == '\'');
  return quoted ? value.Mid(1, bytes.size() - 2) : value;
}

// The first "=" divides, so "a=b=c" has the value "b=c". Key and value are views into `line`,
// which must outlive them.
std::optional<Profile::Entry> ParseEntry(GbkView line) {
  const size_t equals = line.bytes().find('=');  // Never half of a character.
  if (equals == GbkView::npos) return std::nullopt;
  const GbkView key = GbkView::FromBytes(line.bytes().substr(0, equals)).Trimmed();
  if (key.StartsWith(";")) return std::nullopt;
  return Profile::Entry{key, Unquoted(line.Mid(equals + 1).Trimmed())};
}

// The predicate holds only a view of the key, whose text must outlive the search.
auto HasKey(GbkView key) {
  return [key = key.Trimmed()](GbkView line) {
    const auto entry = ParseEntry(line);
    return entry && EqualsIgnoringCase(entry->key, key);
  };
}

// A break inside a value would start a new line in the file, and "1\n[x]" even a new section.
Gbk OnOneLine(GbkView text) {
  std::string bytes(text.bytes());
  std::ranges::replace_if(bytes, [](char c) { return c == '\r' || c == '\n'; }, ' ');
  return Gbk::FromBytes(bytes);
}

int ParseInt(std::string_view text) {
  const bool negative = text.starts_with('-');
  if (negative || text.starts_with('+')) text.remove_prefix(1);
  const bool hexadecimal = text.starts_with("0x") || text.starts_with("0X");
  if (hexadecimal) text.remove_prefix(2);
  // Stays 0 when from_chars finds no digits or more than 64 bits hold. "12px" gives 12, and
  // "0xFFFFFFFF" wraps to -1 in the cast.
  uint64_t value = 0;
  std::from_chars(text.data(), text.data() + text.size(), value, hexadecimal ? 16 : 10);
  return static_cast<int>(negative ? -value : value);
}

}  // namespace

Profile::Profile(ByteView content) {
  // The count includes the element before the first header, so reading stops right after the
  // 4096th header. Load in profile_files.cpp notices the shorter ToBytes and then refuses edits.
  while (!content.empty() && sections_.size() <= kMostSections) {
    // Without a line break this is the whole rest, and TakeUpTo takes what there is.
    const size_t length = std::ranges::find(content, '\n') - content.begin();
    const GbkView line = content.TakeUpTo(length + 1).AsText();
    if (const auto name = ParseHeader(line)) {
      sections_.push_back({line, *name, {}});
    } else {
      sections_.back().lines.emplace_back(line);
    }
  }
}

Bytes Profile::ToBytes() const {
  Bytes content;
  const auto add = [&content](GbkView line) {
    // The file's last line may have had no end, and is last no longer.
    if (!content.empty() && content.back() != '\n') Append(content, ByteView(kLineEnd));
    Append(content, ByteView(line));
  };
  for (const Section& section : sections_) {
    // The first section's empty header adds nothing, not even a line end, as `content` is still
    // empty then.
    add(section.header);
    std::ranges::for_each(section.lines, add);
  }
  return content;
}

std::optional<GbkView> Profile::Find(GbkView section, GbkView key) const {
  const Section* found = FindSection(section);
  if (!found) return std::nullopt;
  const auto line = std::ranges::find_if(found->lines, HasKey(key));
  if (line == found->lines.end()) return std::nullopt;
  return ParseEntry(*line)->value;
}

GbkView Profile::GetString(GbkView section, GbkView key, GbkView fallback) const {
  // A key with an empty value counts as found and does not give the fallback.
  return Find(section, key).value_or(fallback);
}

int Profile::GetInt(GbkView section, GbkView key, int fallback) const {
  const GbkView value = GetString(section, key);
  return value.empty() ? fallback : ParseInt(value.bytes());
}

std::vector<GbkView> Profile::Sections() const {
  std::vector<GbkView> names;
  // Equal names are listed each time, though Entries answers only for the first of them.
  for (const Section& section : std::span(sections_).subspan(1)) names.push_back(section.name);
  return names;
}

std::vector<Profile::Entry> Profile::Entries(GbkView section) const {
  std::vector<Entry> entries;
  if (const Section* found = FindSection(section)) {
    for (const Gbk& line : found->lines) {
      if (const auto entry = ParseEntry(line)) entries.push_back(*entry);
    }
  }
  return entries;
}

std::vector<Profile::Listing> Profile::ListSections() const {
  std::vector<Listing> listings;
  for (const Section& section : std::span(sections_).subspan(1)) {
    Listing& listing = listings.emplace_back(Listing{section.name});
    for (const Gbk& line : section.lines) {
      const GbkView text = line.view().Trimmed();
      if (const auto entry = ParseEntry(line)) {
        // A comment such as "; x=1" is no entry to ParseEntry, so the next branch has to drop it.
        listing.entries.push_back(*entry);
      } else if (!text.empty() && !text.StartsWith(";")) {
        listing.bare_lines.push_back(text);
      }
    }
  }
  return listings;
}

void Profile::Set(GbkView section, GbkView key, GbkView value) {
  // Copied before anything changes, since the arguments may be views into this very profile.
  const Gbk name = OnOneLine(key.Trimmed());
  const Gbk rest = "=" + OnOneLine(value) + kLineEnd;
  std::vector<Gbk>& lines = MakeSection(section).lines;
  // Keeps the file's spelling of the key but not the blanks around it: setting "size" to 4 turns "
  // Size = 3" into "Size=4".
  if (const auto line = std::ranges::find_if(lines, HasKey(name)); line != lines.end()) {
    *line = ParseEntry(*line)->key + rest;
    return;
  }
  // After the last entry: the comments and blank lines below it introduce the next section.
  const auto last = std::find_if(lines.rbegin(), lines.rend(),
                                 [](GbkView line) { return ParseEntry(line).has_value(); });
  // base() points just behind the entry that was found, or to the top of the section if it has
  // none.
  lines.insert(last.base(), name + rest);
}

void Profile::RemoveKey(GbkView section, GbkView key) {
  // The test keeps MakeSection from adding a missing section. The key is copied because it may be
  // a view into a line that moves during the erasing. Unlike Set, this takes every line with the
  // key.
  if (FindSection(section)) std::erase_if(MakeSection(section).lines, HasKey(Gbk(key)));
}

const Profile::Section* Profile::FindSection(GbkView name) const {
  name = name.Trimmed();
  const auto found = std::find_if(sections_.begin() + 1, sections_.end(), [name](const auto& s) {
    return EqualsIgnoringCase(s.name, name);
  });
  return found == sections_.end() ? nullptr : &*found;
}

Profile::Section& Profile::MakeSection(GbkView name) {
  // Cleaned before the search, so that a name with a line break finds the section that an earlier
  // call wrote for it.
  const Gbk plain = OnOneLine(name.Trimmed());
  if (const Section* found = FindSection(plain)) return sections_[found - sections_.data()];
  return sections_.emplace_back(Section{"[" + plain + "]" + kLineEnd, plain, {}});
}

}  // namespace vexa
