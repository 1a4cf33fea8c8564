// Qt reads GIF but does not write it.
#pragma once

#include <QImage>

namespace vexa {

// The content of the file; empty on failure. More than 256 colours are reduced to that many.
QByteArray EncodeGif(const QImage& picture);

}  // namespace vexa
