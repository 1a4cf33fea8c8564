// The pictures of the login window. A broker may replace any of them with bitmaps of its own.
#pragma once

#include <QImage>

#include "ui/controls/image_list.h"

namespace vexa {

struct LoginArt {
  // Ours from .\skin\login, then .\logo.bmp and whatever .\images\login holds over them.
  static LoginArt LoadSkinImages();

  QImage background;
  // A button has three faces: plain, under the pointer, pressed.
  ImageList log_in;
  ImageList links;  // Offline browsing, then the network settings.
  ImageList minimize;
  ImageList quit;
  // Plain and under the pointer; then the same with a tick.
  ImageList check_box;
  // Plain and with the keyboard, for the account; then the same for the password.
  ImageList fields;
};

}  // namespace vexa
