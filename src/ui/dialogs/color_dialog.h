// Asks for a colour: one of the basic ones, or any other by its red, green and blue.
#pragma once

#include <array>
#include <optional>

#include "ui/layout/dialog.h"

namespace vexa {

class TOwnerDrawPanel;

class TColorDialog : public Dialog {
 public:
  // Runs a dialog that starts at `color`. Nothing when it is cancelled, or its owner has gone.
  static std::optional<Color> Execute(QWidget* owner, Color color);

  TColorDialog(QWidget* owner, Color color);

  Color color() const;
  void SetColor(Color color);

 private:
  void DrawSwatches(Canvas& canvas) const;
  void PickSwatchAt(int x, int y);

  TOwnerDrawPanel* swatches_;
  TOwnerDrawPanel* sample_;
  // Red, green and blue.
  std::array<SpinEdit*, 3> channels_;
};

}  // namespace vexa
