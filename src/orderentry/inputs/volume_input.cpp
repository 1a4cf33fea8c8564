#include "orderentry/inputs/volume_input.h"

#include "orderentry/popups/volume_select_layer.h"
#include "ui/controls/edits/field_keyboard.h"

namespace vexa {
namespace {

TXPEdit* MakeVolumeEdit(int most) {
  auto* edit = new TXPEditEx;
  edit->SetNumberOnly(true);
  edit->SetMaxLength(QString::number(most).size());
  edit->setText("1");
  return edit;
}

}  // namespace

VolumeInput::VolumeInput(const char* edit_name, const char* spin_name, int most)
    : StepInput(MakeVolumeEdit(most), edit_name, spin_name), most_(most) {
  auto* picker = new TVolumeSelectLayer(*this);
  connect(picker, &TVolumeSelectLayer::Picked, this, &VolumeInput::TakeVolume);
  connect(&edit(), &TXPEdit::OnClick, picker, [=, this] { picker->ShowAt(*this, picker_align_); });
  connect(this, &StepInput::Stepped, this,
          [this](SpinDirection way) { TakeVolume(StepVolume(Volume(), way, most_)); });
}

void VolumeInput::TakeVolume(int volume) {
  SetVolume(volume);
  edit().setModified(true);
}

void VolumeInput::SetVolume(int volume) {
  if (volume < 1) return;
  WriteInField(edit(), QString::number(std::min(volume, most_)));
  edit().setModified(false);
}

}  // namespace vexa
