// GBK text, the encoding of everything that is stored or sent. Shown text is QString.
//
// A Chinese character is two bytes, and the second can look like '\', '|', ']' or a letter. The
// functions here walk by character; search and cut with them rather than in bytes().
#pragma once

#include <compare>
#include <cstring>
#include <string>
#include <string_view>
#include <vector>

#include <QString>

namespace vexa {

// GBK text that someone else owns; the type to take as a parameter.
class GbkView {
 public:
  static constexpr size_t npos = std::string_view::npos;

  constexpr GbkView() = default;
  // An ASCII literal is GBK as it stands. Write any other as "板块"_gbk.
  consteval GbkView(const char* ascii) : bytes_(ascii) {
    for (char byte : bytes_) {
      if (byte & 0x80) throw "a Chinese literal needs the suffix _gbk";
    }
  }
  static constexpr GbkView FromBytes(std::string_view bytes) {
    GbkView view;
    view.bytes_ = bytes;
    return view;
  }

  constexpr std::string_view bytes() const { return bytes_; }
  constexpr size_t size() const { return bytes_.size(); }
  constexpr bool empty() const { return bytes_.empty(); }
  QString ToQString() const;

  // The width in bytes, 1 or 2, of the character that starts at `offset`.
  size_t CharSize(size_t offset) const;
  // At most `max_bytes` from the start, less one where that would split a character.
  GbkView Left(size_t max_bytes) const;
  // From `offset`, which must be a character's start; empty past the end.
  GbkView Mid(size_t offset, size_t max_bytes = npos) const;
  // Without leading and trailing blanks and control characters.
  GbkView Trimmed() const;

  size_t Find(char ascii, size_t from = 0) const;
  size_t Find(GbkView text, size_t from = 0) const;
  bool Contains(GbkView text) const { return Find(text) != npos; }
  bool StartsWith(GbkView text) const { return bytes_.starts_with(text.bytes_); }
  bool EndsWith(GbkView text) const;
  // Empty fields are kept.
  std::vector<GbkView> Split(char separator) const;

  // The number that the text begins with, after blanks, or 0. Too large a one saturates.
  int ToInt() const;
  double ToDouble() const;

 private:
  std::string_view bytes_;
};

constexpr bool operator==(GbkView a, GbkView b) { return a.bytes() == b.bytes(); }
constexpr std::strong_ordering operator<=>(GbkView a, GbkView b) { return a.bytes() <=> b.bytes(); }
bool operator==(GbkView text, const char* utf8);

// Only ASCII letters have a case.
bool EqualsIgnoringCase(GbkView a, GbkView b);

// GBK text that owns its bytes.
class Gbk {
 public:
  Gbk() = default;
  // From source text, which is UTF-8.
  Gbk(const char* utf8);
  Gbk(GbkView view) : bytes_(view.bytes()) {}
  // A character that GBK lacks becomes '?'.
  explicit Gbk(QStringView text);
  static Gbk FromBytes(std::string_view bytes) { return GbkView::FromBytes(bytes); }

  GbkView view() const { return GbkView::FromBytes(bytes_); }
  operator GbkView() const { return view(); }
  const std::string& bytes() const { return bytes_; }
  size_t size() const { return bytes_.size(); }
  bool empty() const { return bytes_.empty(); }
  QString ToQString() const { return view().ToQString(); }

  Gbk& operator+=(GbkView tail) {
    bytes_ += tail.bytes();
    return *this;
  }

 private:
  std::string bytes_;
};

inline Gbk operator""_gbk(const char* utf8, size_t) { return Gbk(utf8); }
Gbk operator+(GbkView head, GbkView tail);
Gbk ToUpper(GbkView text);

// A text field of N bytes in a stored record. It reads safely without a terminator, and is always
// written with one.
template <size_t N>
struct FixedGbk {
  FixedGbk() = default;
  FixedGbk(GbkView text) { *this = text; }

  FixedGbk& operator=(GbkView text) {
    const size_t length = text.Left(N - 1).size();
    if (length > 0) std::memmove(raw, text.bytes().data(), length);
    std::memset(raw + length, 0, N - length);
    return *this;
  }

  GbkView view() const {
    const char* end = std::char_traits<char>::find(raw, N, '\0');
    return GbkView::FromBytes({raw, end ? static_cast<size_t>(end - raw) : N});
  }
  operator GbkView() const { return view(); }
  size_t size() const { return view().size(); }
  bool empty() const { return raw[0] == '\0'; }
  QString ToQString() const { return view().ToQString(); }

  char raw[N] = {};
};

// Lets a failing test show the text.
void PrintTo(GbkView text, std::ostream* out);
void PrintTo(const Gbk& text, std::ostream* out);

}  // namespace vexa

template <>
struct std::hash<vexa::Gbk> {
  size_t operator()(vexa::GbkView text) const { return hash<string_view>()(text.bytes()); }
};
