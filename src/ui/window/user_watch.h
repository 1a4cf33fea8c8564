// Follows the user's hands: where he is typing, and since when he has done nothing.
//
// The program may close a field while he types into it. The keyboard is elsewhere from then on, but
// what he types next is still meant for the field.
#pragma once

#include <chrono>

#include <QPointer>
#include <QTimer>
#include <QWidget>

namespace vexa {

// Whoever takes a key for an order asks this first, however the keyboard got to him. True if the
// user went there himself, by a key or a click, or has typed nowhere else for a moment. Always true
// while nobody watches.
bool UserIsAt(const QWidget& place);

// The main frame has one.
class UserWatch : public QObject {
  Q_OBJECT

 public:
  UserWatch();
  ~UserWatch() override;

  // Null while nobody watches.
  static const UserWatch* Current();

  bool IsAt(const QWidget& place) const;
  // It starts anew when the program closes what he was typing in, and when he comes back from
  // another program, whose keys are not seen here.
  std::chrono::milliseconds IdleTime() const;

 Q_SIGNALS:
  // UserIsAt may answer differently now. It may also when the focus has changed.
  void UserMoved();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  bool IsTyping() const;
  void GoOnTyping();
  void EndTyping();
  void OnPauseEnd();
  void OnInput(const QEvent& input);
  void OnFormClosed();
  void OnPlaceHidden();
  void OnReturn();

  // Where his keys are meant for. Null for another program.
  QPointer<const QWidget> place_;
  uint32_t last_key_ = 0;
  // So long without a key, and he types there no longer.
  uint32_t pause_ = 0;
  QTimer pause_end_;
  uint32_t last_input_ = 0;
  // What happens now is the work of his key or click, and not of a timer or a reply.
  bool acting_ = false;
};

}  // namespace vexa
