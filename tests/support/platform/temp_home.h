// A home of its own for one test, laid out like an installed one.
#pragma once

#include <QTemporaryDir>

#include "platform/os/bytes.h"
#include "platform/os/files/path.h"

namespace vexa {

// While it lives, its Vexa/bin is the working folder.
class TempHome {
 public:
  enum class Content { kEmpty, kShipped };

  explicit TempHome(Content content = Content::kEmpty);
  ~TempHome();

  Path root() const { return folder_.path(); }

 private:
  QTemporaryDir folder_;
  Path old_working_folder_;
};

// These make the file's folder, and end the test program when they cannot write.
void WriteBytes(const Path& path, ByteView content);
void WriteText(const Path& path, const Gbk& text);
// Empty for a missing file.
Bytes ReadBytes(const Path& path);
Gbk ReadText(const Path& path);

// Bytes laid out by hand: Hex("01 02 ff").
Bytes Hex(std::string_view digits);

// Where a test leaves a picture to be looked at: build/<name>.
QString ArtifactPath(const QString& name);

}  // namespace vexa
