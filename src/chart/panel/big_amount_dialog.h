// 大单提取: the least volume of the trades that the tick list shows.
#pragma once

#include <optional>

#include "ui/layout/dialog.h"

namespace vexa {

class TBigAmount : public Dialog {
 public:
  // In lots. OK saves it; nothing when the user closes the dialog.
  static std::optional<int> Ask(QWidget& owner, int lots);
  // What a new instrument starts with: 0 unless the user has made the filter last.
  static int LastingVolume();

 private:
  TBigAmount(QWidget& owner, int& lots);

  bool Commit() override;

  int& lots_;
  SpinEdit* volume_;
  TXPCheckBox* lasting_;
};

}  // namespace vexa
