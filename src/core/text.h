// Lists and fields in stored text, and the trims and escapes that go with them.
#pragma once

#include <span>
#include <vector>

#include "platform/os/gbk.h"

namespace vexa {

// Without the blanks and control characters at either end.
[[nodiscard]] inline GbkView TrimSpaces(GbkView text) { return text.Trimmed(); }

// For a caption that must show '&' rather than underline what follows it.
[[nodiscard]] QString DoubleAmpersands(QString text);

// Never matches the second half of a character. An empty `search` changes nothing.
[[nodiscard]] Gbk ReplaceAll(GbkView text, GbkView search, GbkView replacement);

// Copies the whole characters that fit, and a terminator. Returns the number of bytes before it.
size_t AnsiStringToBuffer(GbkView text, std::span<char> buffer);

// Splits at any of the delimiters, dropping empty items and trimming nothing. Double or single
// quotes protect delimiters, and a backslash protects a quote. False if a quote stays open; the
// rest of the text is then the last item.
bool SplitQuoted(GbkView text, GbkView delimiters, std::vector<Gbk>& items);
[[nodiscard]] std::vector<Gbk> SplitQuoted(GbkView text, GbkView delimiters = ",");
// The same at commas, but empty fields keep their places.
[[nodiscard]] std::vector<Gbk> SplitCsvLine(GbkView line);

// Comma-separated numbers; empty fields are skipped. Values past the last field stay as they are.
void ParseIntList(std::span<int> values, GbkView text);
[[nodiscard]] std::vector<double> ParseDoubleList(GbkView text);
[[nodiscard]] Gbk FormatIntList(std::span<const int> values, GbkView separator = ",");

// Takes the next field and its delimiter off `record`. The field is cut to `max_bytes`, and then
// loses the spaces around it.
GbkView ReadTrimmedField(GbkView& record, char delimiter, size_t max_bytes = GbkView::npos);

}  // namespace vexa
