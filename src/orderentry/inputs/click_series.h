// Clicks that follow one another quickly in one place. They are meant for what the first one met,
// whatever has come there since.
#pragma once

#include <optional>

#include <QApplication>
#include <QMouseEvent>

namespace vexa {

class ClickSeries {
 public:
  // Whether the press goes on with the series. Otherwise it begins one. Something else that the
  // last click has brought there took a moment to come.
  bool GoesOnWith(const QMouseEvent& press, bool meets_another) {
    constexpr int kTimeToCome = 80;
    const std::optional<Press> last =
        std::exchange(last_, Press{press.timestamp(), press.globalPosition().toPoint()});
    const uint64_t interval =
        QApplication::doubleClickInterval() + (meets_another ? kTimeToCome : 0);
    return last && last_->made_at - last->made_at < interval &&
           (last_->place - last->place).manhattanLength() < QApplication::startDragDistance();
  }

 private:
  struct Press {
    uint64_t made_at = 0;
    QPoint place;
  };

  std::optional<Press> last_;
};

}  // namespace vexa
