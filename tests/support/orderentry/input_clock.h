// A window system gives keys and clicks the time of one clock, and QTest that of two.
#pragma once

#include <QApplication>
#include <QKeyEvent>
#include <QTest>

#include "orderentry/inputs/input_watch.h"

namespace vexa {

// While it lives, keys have the mouse's time. What an earlier test did was long ago.
class InputClock : public QObject {
 public:
  InputClock() {
    InputWatch::Get();  // Before this, so that it sees the keys after this has.
    qApp->installEventFilter(this);
    QTest::lastMouseTimestamp += kMinute;
  }

 protected:
  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease) {
      static_cast<QKeyEvent*>(event)->setTimestamp(QTest::lastMouseTimestamp);
    }
    return false;
  }

 private:
  static constexpr int kMinute = 60'000;
};

}  // namespace vexa
