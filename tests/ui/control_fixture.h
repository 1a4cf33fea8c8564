// A window to try one control in, beside an edit that holds the focus to begin with.
#pragma once

#include <gmock/gmock.h>

#include <QLineEdit>
#include <QSignalSpy>

#include "platform/gui/paint/canvas.h"
#include "platform/gui/paint/image.h"
#include "support/platform/waiting.h"
#include "support/ui/user.h"
#include "ui/controls/image_list.h"

namespace vexa {

struct Pixel {
  int x;
  int y;
  Color color;
};

inline void ExpectPixels(QWidget& widget, std::initializer_list<Pixel> pixels) {
  for (const Pixel& pixel : pixels) {
    EXPECT_EQ(ToQColor(ColorAt(widget, pixel.x, pixel.y)).name(), ToQColor(pixel.color).name())
        << "at " << pixel.x << ", " << pixel.y;
  }
}

// Picture i of NumberedImages is all of this colour.
constexpr Color ImageColor(int index) { return Rgb(index, 100, 100); }

inline ImageList NumberedImages(int count, QSize size) {
  ImageList images;
  for (int i = 0; i < count; ++i) images.Add(MakeImage(size, ImageColor(i)));
  return images;
}

class ControlTest : public testing::Test {
 protected:
  ControlTest() {
    window_.resize(400, 300);
    other_.setGeometry(300, 260, 90, 20);
    ShowActive(window_);
    Click(other_);
  }

  template <typename Control>
  Control& Place(int width, int height, int top = 10) {
    auto* control = new Control(&window_);
    control->setGeometry(10, top, width, height);
    control->show();
    return *control;
  }

  // As Alt-Tab does.
  void VisitAnotherWindow() {
    QLineEdit elsewhere;
    ShowActive(elsewhere);
    ShowActive(window_);
  }

  QWidget window_;
  QLineEdit other_{&window_};
};

}  // namespace vexa
