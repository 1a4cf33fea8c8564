// The information server's texts. Its link is plain, and whoever is on the way must not be able to
// fill the memory or to bury what the broker says.
#pragma once

namespace vexa {

struct FrameHooks;
class Mailbox;

class ServerTexts {
 public:
  ServerTexts(FrameHooks& hooks, Mailbox& mailbox);

 private:
  int shown_this_minute_ = 0;
};

}  // namespace vexa
