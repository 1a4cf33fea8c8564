// Marks the presses of a held key as repeats, also where Qt does not.
//
// X sends such a key as pairs of a release and a press of the same moment. When Qt reads a pair in
// two pieces, it takes the press for a new one, and a held Enter would order again.
#pragma once

#include <optional>

#include <QObject>
#include <QPointer>
#include <QSet>
#include <QWindow>

class QKeyEvent;
class QWidget;

namespace vexa {

// For the application's event filters.
class HeldKeys : public QObject {
 public:
  struct Press {
    int key = 0;
    quint64 made_at = 0;
  };
  // The last one, unless the user has pressed a button of the mouse since.
  static std::optional<Press> LastPress() { return last_press_; }
  // Whether its press came to the program. What is released may have been pressed elsewhere.
  static bool IsDown(int key) { return down_.contains(key); }
  // The active one, or another that the user has pressed. After a tap, that only becomes active
  // once its button has acted.
  static QWidget* WindowInUse();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  bool IsMissedRepeat(const QKeyEvent& press) const;

  static inline std::optional<Press> last_press_;
  static inline QSet<int> down_;
  // Until a window gets the keyboard or a key.
  static inline QPointer<QWindow> pressed_window_;

  int released_key_ = 0;
  quint64 released_at_ = 0;
};

}  // namespace vexa
