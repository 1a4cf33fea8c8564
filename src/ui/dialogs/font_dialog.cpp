/*
 * Lets the user choose a face, size, styles and colour, with a sample that follows each change.
 * Face, size and styles live in their controls and choice() gathers them afresh; of choice_ only
 * the colour is used after construction, and PickColor replaces it. Execute returns the gathered
 * choice when the dialog is accepted, and nothing otherwise.
 */
#include "ui/dialogs/font_dialog.h"

#include <QFontDatabase>

#include "platform/gui/modal.h"
#include "ui/controls/panels.h"
#include "ui/dialogs/color_dialog.h"

namespace vexa {
namespace {

constexpr int kSmallestChosenFont = 6;
constexpr int kLargestChosenFont = 96;
constexpr int kFontSampleHeight = 64;
constexpr int kFaceListWidth = 190;

// The faces that settings name come first: they look the same on every machine.
QStringList FacesBeginningWith(const QString& current) {
  // The current face leads even if it is not installed. The constructor does not select it later,
  // so its place at the head matters; removeDuplicates keeps the first of equal names and so this
  // order.
  QStringList faces = {current, "宋体", "黑体", "微软雅黑", "Tahoma", "Arial", "Courier New"};
  faces += QFontDatabase::families();
  faces.removeDuplicates();
  return faces;
}

int CharHeightOfChoice(const FontChoice& choice) {
  return Font(choice.face, choice.height).CharHeight();
}

}  // namespace

std::optional<FontChoice> TFontDialog::Execute(QWidget* owner, const FontChoice& start,
                                               Color backdrop) {
  auto* dialog = new TFontDialog(owner, start, backdrop);
  std::optional<FontChoice> chosen;
  // Gathered while the controls still exist, since the dialog is not used after RunModal.
  connect(dialog, &QDialog::accepted, dialog, [&chosen, dialog] { chosen = dialog->choice(); });
  RunModal(dialog);
  return chosen;
}

TFontDialog::TFontDialog(QWidget* owner, const FontChoice& start, Color backdrop)
    : Dialog(owner, "FontDialog", u"字体"),
      choice_(start),
      face_(Sized(MakeComboBox("Face", FacesBeginningWith(start.face)), kFaceListWidth)),
      size_(MakeSpinEdit("Size", "SizeUpDown", kSmallestChosenFont, kLargestChosenFont)),
      styles_{MakeCheckBox("Bold", u"粗体(&B)", start.flags & kFontBold),
              MakeCheckBox("Italic", u"斜体(&I)", start.flags & kFontItalic),
              MakeCheckBox("Underline", u"下划线(&U)", start.flags & kFontUnderline),
              MakeCheckBox("StrikeOut", u"删除线(&K)", start.flags & kFontStrikeOut)},
      sample_(Sized(Make<TOwnerDrawPanel>("Sample"), 0, kFontSampleHeight)) {
  // Measured through a Font, as the height in a FontChoice is not the size shown: choice() hands
  // it out negated.
  size_->SetValue(CharHeightOfChoice(start));
  // DrawSample draws only text and a frame, so the backdrop has to come from the panel.
  sample_->SetColor(backdrop);
  const auto show_sample = [this] { sample_->update(); };
  connect(face_, &TXPComboBox::OnChange, this, show_sample);
  connect(size_, &SpinEdit::OnChange, this, show_sample);
  for (TXPCheckBox* style : styles_) connect(style, &TXPCheckBox::OnClick, this, show_sample);
  connect(sample_, &TOwnerDrawPanel::OnDraw, this, &TFontDialog::DrawSample);
  SetLayout(Column({
      Row({u"字体(&F):", face_, Stretch(), u"大小(&S):", size_}),
      Group(u"效果", Row({styles_[0], styles_[1], styles_[2], styles_[3]})),
      sample_,
      OkCancelRow("Ok", "Cancel", MakeButton("Color", u"颜色(&C)", this, &TFontDialog::PickColor)),
  }));
}

FontChoice TFontDialog::choice() const {
  // A size of 12 becomes a height of -12. Flags start from zero, so bits in the start value
  // without a check box are dropped.
  FontChoice choice{face_->currentText(), -size_->Value(), 0, choice_.color};
  // The position in styles_ is the bit number, so the order of the boxes must match the kFont
  // flags. Bold and underline, at 0 and 2, give 1 + 4 = 5.
  for (size_t bit = 0; bit < styles_.size(); ++bit)
    choice.flags |= styles_[bit]->isChecked() << bit;
  return choice;
}

void TFontDialog::PickColor() {
  const std::optional<Color> picked = TColorDialog::Execute(this, choice_.color);
  // Also covers this dialog, the owner here, having gone meanwhile, so no member may be touched
  // before this test.
  if (!picked) return;
  choice_.color = *picked;
  sample_->update();
}

void TFontDialog::DrawSample(Canvas& canvas, const Rect& rect) const {
  // Read from the controls at each paint, so the sample shows just what Execute would return.
  const FontChoice shown = choice();
  canvas.SetFont({shown.face, shown.height, shown.flags});
  canvas.Text(rect, "示例 AaBb 123", shown.color, kTextCenter);
  canvas.Frame(rect, kFieldBorder);
}

}  // namespace vexa
