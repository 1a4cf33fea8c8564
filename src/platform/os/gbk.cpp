#include "platform/os/gbk.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <ostream>

#include <QStringDecoder>
#include <QStringEncoder>

#include "platform/os/ascii.h"

namespace vexa {
namespace {

bool IsLeadByte(unsigned char byte) { return byte >= 0x81 && byte <= 0xFE; }
bool IsTrailByte(unsigned char byte) { return byte >= 0x40 && byte <= 0xFE && byte != 0x7F; }
bool IsBlank(unsigned char byte) { return byte <= ' ' || byte == 0x7F; }

// from_chars takes neither blanks nor a plus sign.
std::string_view NumberText(GbkView text) {
  std::string_view bytes = text.Trimmed().bytes();
  if (bytes.starts_with('+') && !bytes.starts_with("+-")) bytes.remove_prefix(1);
  return bytes;
}

}  // namespace

QString GbkView::ToQString() const {
  const QByteArrayView bytes(bytes_.data(), bytes_.size());
  if (std::ranges::all_of(bytes_, IsAscii)) return QString::fromLatin1(bytes);
  thread_local QStringDecoder decoder("GBK", QStringDecoder::Flag::Stateless);
  return decoder.decode(bytes);
}

size_t GbkView::CharSize(size_t offset) const {
  return offset + 1 < size() && IsLeadByte(bytes_[offset]) && IsTrailByte(bytes_[offset + 1]) ? 2
                                                                                              : 1;
}

GbkView GbkView::Left(size_t max_bytes) const {
  if (size() <= max_bytes) return *this;
  size_t length = 0;
  while (length + CharSize(length) <= max_bytes) length += CharSize(length);
  return FromBytes(bytes_.substr(0, length));
}

GbkView GbkView::Mid(size_t offset, size_t max_bytes) const {
  return offset < size() ? FromBytes(bytes_.substr(offset)).Left(max_bytes) : GbkView();
}

GbkView GbkView::Trimmed() const {
  std::string_view rest = bytes_;
  while (!rest.empty() && IsBlank(rest.front())) rest.remove_prefix(1);
  while (!rest.empty() && IsBlank(rest.back())) rest.remove_suffix(1);
  return FromBytes(rest);
}

size_t GbkView::Find(char ascii, size_t from) const { return Find(FromBytes({&ascii, 1}), from); }

size_t GbkView::Find(GbkView text, size_t from) const {
  for (size_t i = from; i <= size() && text.size() <= size() - i; i += CharSize(i)) {
    if (bytes_.compare(i, text.size(), text.bytes_) == 0) return i;
  }
  return npos;
}

bool GbkView::EndsWith(GbkView text) const {
  return bytes_.ends_with(text.bytes_) && Left(size() - text.size()).size() == size() - text.size();
}

std::vector<GbkView> GbkView::Split(char separator) const {
  std::vector<GbkView> fields;
  size_t start = 0;
  for (size_t end; (end = Find(separator, start)) != npos; start = end + 1) {
    fields.push_back(Mid(start, end - start));
  }
  fields.push_back(Mid(start));
  return fields;
}

int GbkView::ToInt() const {
  const std::string_view text = NumberText(*this);
  int value = 0;
  const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
  if (result.ec != std::errc::result_out_of_range) return value;
  return text.starts_with('-') ? std::numeric_limits<int>::min() : std::numeric_limits<int>::max();
}

double GbkView::ToDouble() const {
  const std::string_view text = NumberText(*this);
  const std::string_view digits = text.substr(text.starts_with('-') ? 1 : 0);
  if (digits.empty() || !(IsAsciiDigit(digits[0]) || digits[0] == '.'))
    return 0;  // Not "nan", "inf".
  double value = 0;
  std::from_chars(text.data(), text.data() + text.size(), value);
  return value;
}

bool operator==(GbkView text, const char* utf8) { return text == Gbk(utf8).view(); }

bool EqualsIgnoringCase(GbkView a, GbkView b) {
  if (a.size() != b.size()) return false;
  for (size_t i = 0; i < a.size(); ++i) {
    if (AsciiUpper(a.bytes()[i]) != AsciiUpper(b.bytes()[i])) return false;
    if (a.CharSize(i) == 2 && (++i, a.bytes()[i] != b.bytes()[i])) return false;
  }
  return true;
}

Gbk::Gbk(const char* utf8) : bytes_(utf8) {
  if (!std::ranges::all_of(bytes_, IsAscii)) *this = Gbk(QString::fromUtf8(utf8));
}

Gbk::Gbk(QStringView text) {
  thread_local QStringEncoder encoder("GBK", QStringEncoder::Flag::Stateless);
  bytes_ = QByteArray(encoder.encode(text)).toStdString();
}

Gbk operator+(GbkView head, GbkView tail) {
  Gbk joined = head;
  joined += tail;
  return joined;
}

Gbk ToUpper(GbkView text) {
  std::string bytes(text.bytes());
  for (size_t i = 0; i < bytes.size(); i += text.CharSize(i)) bytes[i] = AsciiUpper(bytes[i]);
  return Gbk::FromBytes(bytes);
}

void PrintTo(GbkView text, std::ostream* out) {
  *out << '"' << text.ToQString().toStdString() << '"';
}

void PrintTo(const Gbk& text, std::ostream* out) { PrintTo(text.view(), out); }

}  // namespace vexa
