// Asks for a font and its colour.
#pragma once

#include <array>
#include <optional>

#include "ui/layout/dialog.h"

namespace vexa {

class TOwnerDrawPanel;

// The first three as Font takes them.
struct FontChoice {
  bool operator==(const FontChoice&) const = default;

  QString face;
  int height = 0;
  int flags = 0;
  Color color = Color::kBlack;
};

class TFontDialog : public Dialog {
 public:
  // Nothing when it is cancelled, or its owner has gone. The sample is shown on `backdrop`.
  static std::optional<FontChoice> Execute(QWidget* owner, const FontChoice& start, Color backdrop);

  TFontDialog(QWidget* owner, const FontChoice& start, Color backdrop);

  FontChoice choice() const;

 private:
  void PickColor();
  void DrawSample(Canvas& canvas, const Rect& rect) const;

  FontChoice choice_;
  TXPComboBox* face_;
  SpinEdit* size_;
  // In the order of FontFlag's bits.
  std::array<TXPCheckBox*, 4> styles_;
  TOwnerDrawPanel* sample_;
};

}  // namespace vexa
