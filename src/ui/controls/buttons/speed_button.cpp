/*
 * A button that is bare until it is hovered, pressed or checked, with the glyph painted over its
 * face. Buttons of a group keep themselves exclusive: each toggle leads to ReleaseOthers.
 */
#include "ui/controls/buttons/speed_button.h"

namespace vexa {
namespace {

constexpr int kSpeedButtonCorner = 4;
constexpr int kHoveredLightness = 85;
constexpr int kDownLightness = 68;

}  // namespace

TSpeedButton::TSpeedButton(GlyphPainter glyph, QWidget* parent)
    : QAbstractButton(parent), glyph_(std::move(glyph)) {
  setFocusPolicy(Qt::NoFocus);
  setAttribute(Qt::WA_Hover);
  connect(this, &QAbstractButton::toggled, this, &TSpeedButton::ReleaseOthers);
}

void TSpeedButton::SetGroupIndex(int group) {
  group_ = group;
  // Group 0 cannot be checked, so it never gets as far as releasing others.
  setCheckable(group != 0);
}

void TSpeedButton::ReleaseOthers() {
  // Unchecking a sibling below raises its own toggle, which ends here.
  if (!isChecked() || !parent()) return;
  for (auto* other : parent()->findChildren<TSpeedButton*>(Qt::FindDirectChildrenOnly)) {
    if (other != this && other->group_ == group_) other->setChecked(false);
  }
}

void TSpeedButton::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  const bool down = isDown() || isChecked();
  if (down || underMouse()) {
    const Color face = Lighten(Color::kHighlight, down ? kDownLightness : kHoveredLightness);
    canvas.RoundBox(rect(), kSpeedButtonCorner, face, Color::kHighlight);
  }
  glyph_(canvas, rect());
}

}  // namespace vexa
