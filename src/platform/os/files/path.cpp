/*
 * Keeps a path as the text it was given and consults the disk only in Resolve, which unifies the
 * slashes and then matches components without regard to case. The name checks work on whole GBK
 * characters and share MayStandInName, so that EscapeName leaves alone just what IsPlainName would
 * accept, apart from "%".
 */
#include "platform/os/files/path.h"

#include <dirent.h>
#include <sys/stat.h>

#include <algorithm>
#include <memory>
#include <ostream>

#include <QFile>
#include <QStringList>

#include "platform/os/format.h"

namespace vexa {
namespace {

// Two GBK bytes give at most three in UTF-8: 160 become 240, below the usual limit of 255.
constexpr size_t kMaxNameBytes = 160;  // Still fits the host's limit once it is UTF-8.

bool IsSeparator(QChar c) { return c == u'\\' || c == u'/'; }

// One past the last separator: 4 for "cfg/a.ini", and 0 without any.
qsizetype FileNameOffset(const QString& text) {
  return text.rend() - std::find_if(text.rbegin(), text.rend(), IsSeparator);
}

QString WithSingleSlashes(QString text) {
  // One pass only halves a run: "////" becomes "//", then "/".
  text.replace(u'\\', u'/');
  while (text.contains(u"//")) text.replace("//", "/");
  return text;
}

bool ExistsOnHost(const QString& name) {
  struct stat status;
  return lstat(QFile::encodeName(name), &status) == 0;
}

// `folder` is empty or ends in a slash.
QString SpellingIn(const QString& folder, const QString& name) {
  const std::unique_ptr<DIR, int (*)(DIR*)> listing(opendir(QFile::encodeName(folder + u'.')),
                                                    closedir);
  while (const dirent* entry = listing ? readdir(listing.get()) : nullptr) {
    QString candidate = QFile::decodeName(entry->d_name);
    if (candidate.compare(name, Qt::CaseInsensitive) == 0) return candidate;
  }
  return name;
}

// From the end, as mostly it is only the file that is missing.
QString SpellingOnHost(const QString& wanted) {
  // Say the disk has "cfg/A.ini" and "Cfg/a.ini" is wanted. The recursion turns "Cfg" into "cfg";
  // as the folder was respelled, "cfg/a.ini" is tried exactly before the listing finds "A.ini".
  // With an unchanged folder that try would repeat the one that just failed.
  if (wanted.isEmpty() || ExistsOnHost(wanted)) return wanted;
  const qsizetype slash = wanted.lastIndexOf(u'/');
  const QString folder = slash < 0 ? QString() : SpellingOnHost(wanted.left(slash)) + u'/';
  const QString name = wanted.mid(slash + 1);
  const bool respelled = !wanted.startsWith(folder);
  return folder + (respelled && ExistsOnHost(folder + name) ? name : SpellingIn(folder, name));
}

bool MayStandInName(GbkView character) {
  // The second byte of a GBK character can equal a backslash, so only single bytes are compared
  // with separators.
  if (character.size() > 1) return !character.ToQString().contains(QChar::ReplacementCharacter);
  const char c = character.bytes()[0];
  return c >= ' ' && c <= '~' && c != '\\' && c != '/' && c != ':';
}

// Also true for an empty name, which IsPlainName thereby refuses.
bool IsOnlyDots(GbkView name) { return name.bytes().find_first_not_of('.') == GbkView::npos; }

}  // namespace

QString Path::FileName() const { return text_.mid(FileNameOffset(text_)); }

Path Path::Folder() const { return text_.left(FileNameOffset(text_)); }

QString Path::Resolve() const {
  QString wanted = WithSingleSlashes(text_);
  // Otherwise the last component would be empty and match nothing; a lone "/" stays.
  if (wanted.size() > 1 && wanted.endsWith(u'/')) wanted.chop(1);
  return SpellingOnHost(wanted);
}

Path operator/(const Path& folder, const Path& name) {
  return folder.empty() || IsSeparator(folder.text_.back()) ? folder + name : folder + "\\" + name;
}

bool Path::operator==(const Path& other) const {
  return WithSingleSlashes(text_).compare(WithSingleSlashes(other.text_), Qt::CaseInsensitive) == 0;
}

bool IsPlainName(GbkView name) {
  if (IsOnlyDots(name) || name.size() > kMaxNameBytes) return false;
  for (size_t i = 0; i < name.size(); i += name.CharSize(i)) {
    if (!MayStandInName(name.Mid(i, name.CharSize(i)))) return false;
  }
  return true;
}

bool StaysInsideFolder(GbkView relative_path) {
  return std::ranges::all_of(relative_path.Split('\\'), [](GbkView stretch) {
    return std::ranges::all_of(stretch.Split('/'), IsPlainName);
  });
}

Gbk EscapeName(GbkView text) {
  const bool only_dots = IsOnlyDots(text);
  Gbk name;
  for (size_t i = 0; i < text.size(); i += text.CharSize(i)) {
    const GbkView character = text.Mid(i, text.CharSize(i));
    // "%" is escaped too, or "a/" and "a%2F" would both give "a%2F"; now the second gives
    // "a%252F". A name of dots is escaped whole: ".." becomes "%2E%2E".
    if (!only_dots && character != "%" && MayStandInName(character)) {
      name += character;
      continue;
    }
    for (unsigned char byte : character.bytes()) name += FormatGbk("%%%02X", byte);
  }
  return name;
}

void PrintTo(const Path& path, std::ostream* out) { *out << path.text().toStdString(); }

}  // namespace vexa
