// Sees every key and press before it does anything, while the screen still shows what it was aimed
// at. By the time that a control gets it, the keyboard may have left a field and changed much. What
// a failed BlockingWait has made void goes no further.
#pragma once

#include <optional>

#include <QObject>

class QInputEvent;
class QMouseEvent;

namespace vexa {

class InputWatch : public QObject {
  Q_OBJECT

 public:
  // Goes with the application.
  static InputWatch& Get();

  // A press has been dropped, as it would have met something else. What was pressed behind it in
  // the same wait counted on it, and is dropped too.
  void Lose() { has_lost_ = true; }
  bool has_lost() const { return has_lost_; }

  // By its own timestamp, that of the last input that came in time.
  std::optional<uint64_t> LastMadeAt() const {
    return seen_ ? std::optional(seen_->made_at) : std::nullopt;
  }

 Q_SIGNALS:
  // Null for a key. It is not told of input that was made during a BlockingWait: that was aimed at
  // what there was before the wait.
  void InputComes(const QMouseEvent* press);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  struct Seen {
    uint64_t made_at = 0;
    uint32_t tick = 0;
  };

  using QObject::QObject;
  // By a TickCount.
  bool WasMadeBefore(std::optional<uint32_t> end, const QInputEvent& input) const;
  // False if the input is void.
  bool Note(const QInputEvent& input, const QMouseEvent* press);

  // The last one that did not come late. The window system has a clock of its own.
  std::optional<Seen> seen_;
  bool has_lost_ = false;
};

}  // namespace vexa
