#include <gtest/gtest.h>

#include <QBackingStore>
#include <QPainter>
#include <QWidget>

#include "support/platform/waiting.h"

namespace vexa {
namespace {

class ColoredWidget : public QWidget {
 public:
  ColoredWidget(Qt::GlobalColor color, const QRect& place, QWidget* parent = nullptr)
      : QWidget(parent), color_(color) {
    setAttribute(Qt::WA_OpaquePaintEvent);
    setGeometry(place);
  }

 protected:
  void paintEvent(QPaintEvent*) override { QPainter(this).fillRect(rect(), color_); }

 private:
  QColor color_;
};

// As a pane that is zoomed, with the box in its corner, beneath the drawing tools.
TEST(MovedWidgets, StayBelowWhatLiesOverThem) {
  ColoredWidget window(Qt::black, {0, 0, 400, 400});
  ColoredWidget page(Qt::red, {0, 20, 400, 380}, &window);
  ColoredWidget pane(Qt::green, {200, 200, 200, 180}, &page);
  ColoredWidget corner(Qt::gray, {50, 1, 20, 10}, &pane);
  ColoredWidget other_pane(Qt::yellow, {0, 0, 200, 180}, &page);
  const ColoredWidget tools(Qt::blue, {300, 10, 50, 250}, &window);
  window.show();
  DrainEvents();

  other_pane.hide();
  pane.setGeometry(0, 0, 400, 380);
  corner.move(250, 1);
  DrainEvents();
  pane.update();
  DrainEvents();
  const auto& screen = *static_cast<QImage*>(window.backingStore()->paintDevice());
  EXPECT_EQ(screen.pixelColor(320, 100), QColor(Qt::blue));
}

}  // namespace
}  // namespace vexa
