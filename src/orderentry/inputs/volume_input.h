// The volume of an order: typed, stepped, or picked from the layer that a click opens.
#pragma once

#include "orderentry/inputs/step_input.h"
#include "orderentry/rules/order_numbers.h"

namespace vexa {

class VolumeInput : public StepInput {
  Q_OBJECT

 public:
  explicit VolumeInput(const char* edit_name = "XPEditVol", const char* spin_name = "XPUpDownVol",
                       int most = kMostPanelVolume);

  // 0 when the text is no number.
  int Volume() const { return ParseOrderVolume(edit().text()); }
  // By the program. Less than one lot leaves the text as it is.
  void SetVolume(int volume);
  // As if the user had typed it.
  void TakeVolume(int volume);
  // Whether the user has typed, stepped or picked it.
  bool IsUsers() const { return edit().isModified(); }

  // Which of the input's edges the picker lines up with; at first the left one.
  void SetPickerAlignment(Qt::Alignment align) { picker_align_ = align; }

 private:
  int most_;
  Qt::Alignment picker_align_ = Qt::AlignLeft;
};

}  // namespace vexa
