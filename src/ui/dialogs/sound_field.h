// A field for a wave file, with a button that plays it and one that looks for another.
#pragma once

#include <thread>

#include "platform/os/files/path.h"
#include "ui/controls/buttons/xp_button.h"
#include "ui/controls/edits/xp_edit.h"

namespace vexa {

class SoundField : public TXPEdit {
 public:
  struct Texts {
    QString browser_title;
    QString missing;
  };

  // An empty field plays the default sound, if there is one.
  SoundField(const char* name, int max_length, Texts texts, Path default_sound = {});

  TXPButton* MakePlayButton(const char* name);
  TXPButton* MakeBrowseButton(const char* name);

 private:
  void Play();
  void Browse();

  Texts texts_;
  Path default_sound_;
  std::jthread playing_;
};

}  // namespace vexa
