/*
 * Plays and picks the wave file whose path is the field's text. The two buttons are made on
 * request for the caller to place, and both work on that text: Play() reads it, Browse() replaces
 * it. Playing runs on the thread in playing_, so Play() need not wait for the new sound to end.
 */
#include "ui/dialogs/sound_field.h"

#include "platform/gui/file_dialog.h"
#include "platform/gui/paint/canvas.h"
#include "platform/gui/sound.h"
#include "platform/os/files/file.h"
#include "platform/os/files/folder.h"
#include "platform/os/prompt.h"
#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr int kPlayButtonWidth = 26;
constexpr int kPlaySymbolReach = 4;

void DrawPlaySymbol(Canvas& canvas, const Rect& face) {
  const QPoint middle = face.Center();
  const int left = middle.x() - kPlaySymbolReach;
  // A triangle pointing right: the outer rows are 2 * (4 - 4) + 1 = 1 long, the middle one is 9.
  for (int row = -kPlaySymbolReach; row <= kPlaySymbolReach; ++row) {
    const int length = 2 * (kPlaySymbolReach - std::abs(row)) + 1;
    canvas.Line(left, middle.y() + row, left + length, middle.y() + row, Color::kBlack);
  }
}

}  // namespace

SoundField::SoundField(const char* name, int max_length, Texts texts, Path default_sound)
    : texts_(std::move(texts)), default_sound_(std::move(default_sound)) {
  setObjectName(name);
  SetMaxLength(max_length);
}

TXPButton* SoundField::MakePlayButton(const char* name) {
  TXPButton* button = MakeButton(name, {}, this, &SoundField::Play);
  connect(button, &TXPButton::OnDrawCaption, this, DrawPlaySymbol);
  return Sized(button, kPlayButtonWidth);
}

TXPButton* SoundField::MakeBrowseButton(const char* name) {
  return MakeButton(name, u"浏览...", this, &SoundField::Browse);
}

void SoundField::Play() {
  const Path sound = text().isEmpty() ? default_sound_ : Path(text());
  if (sound.empty()) return;
  if (!PathExists(sound)) return ShowWarning(texts_.missing, "提示");
  // The thread gets its own copy of the path. Assigning asks the previous sound to stop and waits
  // for its thread, as destroying the field does.
  playing_ = std::jthread([sound](std::stop_token stop) { PlayWaveFile(sound, stop); });
}

void SoundField::Browse() {
  const Path current(text());
  // An empty path or a vanished file falls back to the working folder.
  const Path start = !current.empty() && PathExists(current) ? current : WorkingFolder();
  auto* browser =
      new QFileDialog(window(), texts_.browser_title, start.Resolve(), "声音波形文件(*.wav)");
  browser->setFileMode(QFileDialog::ExistingFile);
  if (const QString file = ChooseFile(browser); !file.isEmpty()) setText(file);
}

}  // namespace vexa
