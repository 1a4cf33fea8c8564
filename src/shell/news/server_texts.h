// The information server's texts, in message boxes. Its link is plain, and whoever is on the way
// must not be able to keep a box before the user: after each there is a rest.
#pragma once

#include <QStringList>

namespace vexa {

struct FrameHooks;
class Mailbox;

class ServerTexts {
 public:
  ServerTexts(FrameHooks& hooks, Mailbox& mailbox);

 private:
  void Show(const QString& text);
  void PassSecond();

  int in_this_box_ = 0;
  int seconds_of_rest_ = 0;
  // They come together after the rest.
  QStringList waiting_;
};

}  // namespace vexa
