#include "core/text.h"

#include <algorithm>

namespace vexa {
namespace {

constexpr char kNoQuote = '\0';

bool IsQuote(char byte) { return byte == '"' || byte == '\''; }

bool IsEscapedQuote(std::string_view text, char open_quote) {
  if (text.size() < 2 || text[0] != '\\') return false;
  return open_quote == kNoQuote ? IsQuote(text[1]) : text[1] == open_quote;
}

// False if a quote stays open.
bool SplitKeepingEmpty(GbkView text, GbkView delimiters, std::vector<Gbk>& items) {
  items.assign(1, Gbk());
  char quote = kNoQuote;
  for (size_t i = 0; i < text.size(); i += text.CharSize(i)) {
    const char byte = text.bytes()[i];
    const GbkView character = text.Mid(i, text.CharSize(i));
    if (IsEscapedQuote(text.bytes().substr(i), quote)) {
      items.back() += text.Mid(++i, 1);
    } else if (IsQuote(byte) && (quote == kNoQuote || quote == byte)) {
      quote = quote == kNoQuote ? byte : kNoQuote;
    } else if (quote == kNoQuote && delimiters.Contains(character)) {
      items.emplace_back();
    } else {
      items.back() += character;
    }
  }
  return quote == kNoQuote;
}

std::vector<GbkView> NumberFields(GbkView text) {
  std::vector<GbkView> fields = text.Split(',');
  std::erase_if(fields, [](GbkView field) { return field.empty(); });
  return fields;
}

}  // namespace

QString DoubleAmpersands(QString text) { return text.replace('&', "&&"); }

Gbk ReplaceAll(GbkView text, GbkView search, GbkView replacement) {
  if (search.empty()) return text;
  Gbk result;
  for (size_t found = 0; (found = text.Find(search)) != GbkView::npos;) {
    result += text.Left(found);
    result += replacement;
    text = text.Mid(found + search.size());
  }
  return result += text;
}

size_t AnsiStringToBuffer(GbkView text, std::span<char> buffer) {
  if (buffer.empty()) return 0;
  const std::string_view kept = text.Left(buffer.size() - 1).bytes();
  *std::ranges::copy(kept, buffer.begin()).out = '\0';
  return kept.size();
}

bool SplitQuoted(GbkView text, GbkView delimiters, std::vector<Gbk>& items) {
  const bool closed = SplitKeepingEmpty(text, delimiters, items);
  std::erase_if(items, [](const Gbk& item) { return item.empty(); });
  return closed;
}

std::vector<Gbk> SplitQuoted(GbkView text, GbkView delimiters) {
  std::vector<Gbk> items;
  SplitQuoted(text, delimiters, items);
  return items;
}

std::vector<Gbk> SplitCsvLine(GbkView line) {
  std::vector<Gbk> fields;
  SplitKeepingEmpty(line, ",", fields);
  return fields;
}

void ParseIntList(std::span<int> values, GbkView text) {
  const std::vector<GbkView> fields = NumberFields(text);
  for (size_t i = 0; i < std::min(values.size(), fields.size()); ++i) values[i] = fields[i].ToInt();
}

std::vector<double> ParseDoubleList(GbkView text) {
  std::vector<double> values;
  for (GbkView field : NumberFields(text)) values.push_back(field.ToDouble());
  return values;
}

Gbk FormatIntList(std::span<const int> values, GbkView separator) {
  Gbk text;
  for (int value : values) {
    if (!text.empty()) text += separator;
    text += GbkView::FromBytes(std::to_string(value));
  }
  return text;
}

GbkView ReadTrimmedField(GbkView& record, char delimiter, size_t max_bytes) {
  const size_t end = std::min(record.Find(delimiter), record.size());
  std::string_view field = record.Left(std::min(end, max_bytes)).bytes();
  record = record.Mid(end + 1);
  while (field.ends_with(' ')) field.remove_suffix(1);
  while (field.starts_with(' ')) field.remove_prefix(1);
  return GbkView::FromBytes(field);
}

}  // namespace vexa
