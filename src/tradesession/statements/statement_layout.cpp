/*
 * Finds a statement's words through the names that the layout gives them: a key yields a label or
 * heading, or the caller's fallback, and a cursor is set on that text in the statement.
 */
#include "tradesession/statements/statement_layout.h"

namespace vexa {

Gbk StatementSection::Text(const char* key, const char* fallback) const {
  const std::optional<GbkView> value = layout_.Find(name_, Gbk(key));
  return value ? Gbk(*value) : Gbk(fallback);
}

int StatementSection::Number(const char* key, int fallback) const {
  return layout_.GetInt(name_, Gbk(key), fallback);
}

bool StatementSection::IsKeywordForm() const {
  constexpr char kKeywordForm[] = "关键字匹配形式";
  // A layout without the key counts as keyword form.
  return Text("展示形式", kKeywordForm).bytes() == Gbk(kKeywordForm).bytes();
}

std::optional<GbkView> StatementSection::ReadLabelValue(const char* key,
                                                        const char* fallback) const {
  const Gbk label = Text(key, fallback);
  // An empty label is not searched for; it means that the statement lacks the figure.
  auto cursor = label.empty() ? std::nullopt : StatementCursor::At(statement_, label);
  if (!cursor) return std::nullopt;
  cursor->Skip(label.size());
  return cursor->NextWord();
}

std::optional<StatementCursor> StatementSection::FindTable(const char* key, const char* fallback,
                                                           int gap) const {
  auto cursor = StatementCursor::At(statement_, Text(key, fallback));
  if (cursor) cursor->SkipLines(gap);
  return cursor;
}

}  // namespace vexa
