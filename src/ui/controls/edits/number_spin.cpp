/*
 * Builds spin edits of one fixed width and reads their number from the text.
 */
#include "ui/controls/edits/number_spin.h"

#include "platform/os/gbk.h"

namespace vexa {
namespace {

constexpr int kNumberSpinWidth = 62;

}  // namespace

SpinEdit* MakeNumberSpin(const char* edit_name, const char* up_down_name, int min, int max) {
  return Sized(MakeSpinEdit(edit_name, up_down_name, min, max), kNumberSpinWidth);
}

int TypedNumber(const SpinEdit& spin) { return Gbk(spin.edit()->text()).view().ToInt(); }

int LimitedNumber(const SpinEdit& spin) {
  // With a range of 1 to 100, a typed 250 gives 100.
  return std::clamp(TypedNumber(spin), spin.up_down()->Min(), spin.up_down()->Max());
}

}  // namespace vexa
