// Saving a picture in the file that the user names.
#pragma once

#include <optional>

#include <QImage>

#include "platform/os/files/path.h"

class QWidget;

namespace vexa {

enum class PictureFormat { kPng, kJpeg, kBitmap, kGif };

struct PictureFile {
  Path path;
  PictureFormat format;
};

// Nothing when the user cancels. If the file exists, the user has agreed to replace it.
std::optional<PictureFile> AskForPictureFile(QWidget& owner);

// Tells the user of a failure, which leaves an older file as it was.
void SavePicture(const QImage& picture, const PictureFile& file);

}  // namespace vexa
