// One section of Clear.ini, which says where a broker's statements have what.
#pragma once

#include <map>
#include <span>

#include "platform/os/files/profile.h"
#include "tradesession/statements/statement_text.h"

namespace vexa {

class StatementSection {
 public:
  template <typename Meaning>
  using ColumnKey = std::pair<const char*, Meaning>;

  // Both must outlive it.
  StatementSection(const Profile& layout, GbkView name, GbkView statement)
      : layout_(layout), name_(name), statement_(statement) {}

  Gbk Text(const char* key, const char* fallback) const;
  int Number(const char* key, int fallback = 0) const;

  // Labels before the figures, rather than a table.
  bool IsKeywordForm() const;
  // The word after the label that the key names.
  std::optional<GbkView> ReadLabelValue(const char* key, const char* fallback) const;

  // From a heading to its table's first row.
  int LineGap(int fallback) const { return Number("表格名称与内容的行距", fallback); }
  std::optional<StatementCursor> FindTable(const char* key, const char* fallback, int gap) const;
  int WordsPerRow(int fallback) const { return Number("Column Limit", fallback); }

  // By word, counting from 1. Of two keys that name one column the later counts.
  template <typename Meaning>
  std::map<int, Meaning> Columns(std::span<const ColumnKey<Meaning>> keys) const {
    std::map<int, Meaning> columns;
    for (const auto& [key, meaning] : keys) {
      if (const int column = Number(key); column > 0) columns[column] = meaning;
    }
    return columns;
  }

 private:
  const Profile& layout_;
  GbkView name_;
  GbkView statement_;
};

}  // namespace vexa
