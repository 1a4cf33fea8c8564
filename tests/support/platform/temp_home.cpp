/*
 * Makes a temporary folder tree and keeps the process in its Vexa/bin for as long as the home
 * lives, so relative paths given to the file helpers land inside it. Preparation and writing go
 * through Require, which ends the program on a failure, so that no test goes on with half a home.
 * Reading is lenient and gives empty content instead.
 */
#include "support/platform/temp_home.h"

#include <QDir>

#include "platform/os/files/file.h"
#include "platform/os/files/folder.h"

namespace vexa {
namespace {

void Require(bool done, const Path& path) {
  if (!done) qFatal("Cannot prepare %s", qUtf8Printable(path.text()));
}

// Test programs lie in build/<preset>/bin.
Path PresetFolder() { return ProgramFile().Folder() / ".."; }

void CopyTree(const Path& from, const Path& to) {
  Require(CreateFolders(to), to);
  for (const FolderEntry& entry : ListFolder(from)) {
    const Path source = from / entry.name;
    if (entry.is_folder) {
      CopyTree(source, to / entry.name);
    } else {
      // The copy takes over the modification time of its source.
      const SaveOptions options{.flush = false, .modified = StatusOf(source)->modified};
      Require(SaveFile(to / entry.name, ReadBytes(source), options), source);
    }
  }
}

}  // namespace

TempHome::TempHome(Content content) : old_working_folder_(WorkingFolder()) {
  Require(folder_.isValid(), root());
  for (const char* name : {"Vexa/bin", "Vexa/cfg", "Vexa/data", "VexaUser"}) {
    Require(CreateFolders(root() / name), name);
  }
  if (content == Content::kShipped) CopyTree(PresetFolder() / "stage", root() / "Vexa");
  Require(SetWorkingFolder(root() / "Vexa/bin"), root());
}

// Leaves the folder before folder_ is destroyed, which removes the tree.
TempHome::~TempHome() { Require(SetWorkingFolder(old_working_folder_), old_working_folder_); }

void WriteBytes(const Path& path, ByteView content) {
  // A bare file name has no folder part, and nothing needs to be made for it.
  Require(path.Folder().empty() || CreateFolders(path.Folder()), path);
  Require(SaveFile(path, content, {.flush = false}), path);
}

void WriteText(const Path& path, const Gbk& text) { WriteBytes(path, ByteView(text)); }

Bytes ReadBytes(const Path& path) { return ReadWholeFile(path).value_or(Bytes()); }

Gbk ReadText(const Path& path) { return ByteView(ReadBytes(path)).AsText(); }

Bytes Hex(std::string_view digits) {
  // fromHex skips what is not a hex digit, so "01 02 ff" gives three bytes.
  const QByteArray bytes = QByteArray::fromHex(QByteArray(digits.data(), digits.size()));
  return {bytes.begin(), bytes.end()};
}

QString ArtifactPath(const QString& name) {
  // One step above build/<preset> is build, and cleanPath folds the ".." away.
  return QDir::cleanPath((PresetFolder() / ".." / name).Resolve());
}

}  // namespace vexa
