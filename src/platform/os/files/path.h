// A file's name in the form in which it is stored and compared: "..\cfg\Setting.ini".
//
// Either slash separates, and case does not matter. Only opening turns it into the host's name.
#pragma once

#include <QString>

#include "platform/os/gbk.h"

namespace vexa {

class Path {
 public:
  Path() = default;
  Path(const char* utf8) : text_(QString::fromUtf8(utf8)) {}
  Path(QString text) : text_(std::move(text)) {}
  Path(GbkView text) : text_(text.ToQString()) {}
  Path(const Gbk& text) : text_(text.ToQString()) {}

  const QString& text() const { return text_; }
  Gbk ToGbk() const { return Gbk(text_); }
  bool empty() const { return text_.isEmpty(); }

  // The last component, and what comes before it with its separator.
  QString FileName() const;
  Path Folder() const;

  // The host's name for it: each component is spelt as the entry that exists, if one does.
  QString Resolve() const;

  // Joins with a backslash unless there is a separator already.
  friend Path operator/(const Path& folder, const Path& name);
  // Appends the text as it is.
  friend Path operator+(const Path& head, const Path& tail) { return head.text_ + tail.text_; }
  // Blind to case and to the kind and doubling of separators.
  bool operator==(const Path& other) const;

 private:
  QString text_;
};

// The check that every name from outside passes before it enters a path: one component, not empty,
// neither "." nor "..", with no separator, drive, control character or broken character.
[[nodiscard]] bool IsPlainName(GbkView name);
// Whether the name is one or more plain names with separators between them.
[[nodiscard]] bool StaysInsideFolder(GbkView relative_path);
// A plain name for any text that is not empty, such as the code "EUR/USD". What a name may not hold
// becomes "%2F" and so on; different texts give different names.
Gbk EscapeName(GbkView text);

void PrintTo(const Path& path, std::ostream* out);

}  // namespace vexa
