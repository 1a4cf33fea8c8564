#include "tradegw/wire/fields.h"

#include <fmt/format.h>

#include <cmath>

namespace vexa::gateway {
namespace {

// Leaves room to multiply and add amounts without their becoming infinite.
constexpr double kLargestAmount = 1e15;
// The digits of any double, written without an exponent.
constexpr size_t kLongestAmount = 400;
constexpr char kEscape = '%';
constexpr size_t kEscapeDigits = 2;

// By byte, not by character: the second half of a Chinese character can be '|' too.
bool NeedsEscape(unsigned char byte) { return byte == '|' || byte == kEscape || byte < ' '; }

std::optional<std::string> Unescaped(std::string_view field) {
  std::string bytes;
  for (size_t at; (at = field.find(kEscape)) != std::string_view::npos;) {
    const std::string_view digits = field.substr(at + 1, kEscapeDigits);
    uint8_t byte = 0;
    const char* stop = std::from_chars(digits.data(), digits.data() + digits.size(), byte, 16).ptr;
    if (stop - digits.data() != kEscapeDigits) return std::nullopt;
    (bytes += field.substr(0, at)) += static_cast<char>(byte);
    field.remove_prefix(at + 1 + kEscapeDigits);
  }
  return bytes += field;
}

}  // namespace

void FieldWriter::Put(GbkView text) {
  body_ += '|';
  for (const char byte : text.bytes()) {
    if (NeedsEscape(byte)) {
      body_ += fmt::format("{}{:02X}", kEscape, static_cast<unsigned char>(byte));
    } else {
      body_ += byte;
    }
  }
}

void FieldWriter::Put(double amount) {
  char digits[kLongestAmount];
  // Adding 0 turns -0 into 0.
  char* end = std::to_chars(digits, std::end(digits), amount + 0.0, std::chars_format::fixed).ptr;
  (body_ += '|').append(digits, end);
}

std::optional<std::string_view> FieldReader::NextField() {
  if (!rest_) return std::nullopt;
  const size_t bar = rest_->find('|');
  const std::string_view field = rest_->substr(0, bar);
  rest_ = bar == std::string_view::npos ? std::nullopt : std::optional(rest_->substr(bar + 1));
  return field;
}

bool FieldReader::Get(Gbk& text) {
  const auto field = NextField();
  const auto bytes = field ? Unescaped(*field) : std::nullopt;
  if (bytes) text = Gbk::FromBytes(*bytes);
  return bytes.has_value();
}

bool FieldReader::Get(double& amount) {
  const auto field = NextField();
  if (!field) return false;
  const char* end = field->data() + field->size();
  const auto [stop, error] = std::from_chars(field->data(), end, amount);
  return error == std::errc() && stop == end && std::abs(amount) <= kLargestAmount;
}

bool FieldReader::Get(char& code) {
  const auto field = NextField();
  if (!field || field->size() != 1) return false;
  code = field->front();
  return (code >= '0' && code <= '9') || (code >= 'A' && code <= 'Z') ||
         (code >= 'a' && code <= 'z');
}

bool FieldReader::Get(bool& flag) {
  const auto field = NextField();
  flag = field == "1";
  return flag || field == "0";
}

}  // namespace vexa::gateway
