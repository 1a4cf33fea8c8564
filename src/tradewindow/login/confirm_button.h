// 确认 on a page that the user has to read. The pages of a login come soon after one another and
// have it at one place, so a press may have been meant for the page before.
#pragma once

#include <functional>
#include <optional>

#include "ui/controls/buttons/xp_button.h"

namespace vexa {

class ConfirmButton : public TXPButton {
 public:
  ConfirmButton(const char* name, std::function<void()> confirm);

  // There is something else to read from now on. So there is when it begins to show.
  void BeginPage();

 protected:
  void showEvent(QShowEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  // Says so if not.
  bool TakesPress();

  // By TickCount. None before the page is on the screen.
  std::optional<uint32_t> painted_at_;
  std::optional<uint32_t> pressed_at_;
};

// While one lives, a page counts as read at once. For tests that only want to get past the pages.
class QuickReader {
 public:
  QuickReader();
  QuickReader(const QuickReader&) = delete;
  ~QuickReader();
};

}  // namespace vexa
