/*
 * Offers a grid of swatches beside spin edits for red, green and blue. The three spin edits are
 * the only store of the colour: a click on a swatch writes to them, and the sample, the mark in
 * the grid and the result are read back from them. Execute runs the dialog modally and returns a
 * colour only if it was accepted.
 */
#include "ui/dialogs/color_dialog.h"

#include "platform/gui/modal.h"
#include "ui/controls/panels.h"

namespace vexa {
namespace {

constexpr int kSwatchColumns = 12;
constexpr int kSwatchPitch = 22;
constexpr int kSwatchGap = 2;
constexpr int kColorSampleHeight = 40;
constexpr int kFullChannel = 255;

// Each row but the last goes round the hues; the last runs from black to white.
constexpr struct {
  int saturation;
  int brightness;
} kHueRows[] = {{70, 255}, {150, 255}, {255, 255}, {255, 192}, {255, 128}};
constexpr int kSwatchRows = std::ssize(kHueRows) + 1;

Color SwatchColor(int row, int column) {
  // Twelve columns make steps of 30 degrees, from 0 to 330; 360 would repeat the first hue. Row 1,
  // column 2 is hue 60 at saturation 150 and full brightness.
  constexpr int kHueStep = 360 / kSwatchColumns;
  if (row == kSwatchRows - 1) {
    // Counts to the last column, 11, so that the row ends on pure white.
    return GradientStep(Color::kBlack, Color::kWhite, column, kSwatchColumns - 1);
  }
  const auto [saturation, brightness] = kHueRows[row];
  return ToColor(QColor::fromHsv(column * kHueStep, saturation, brightness));
}

}  // namespace

std::optional<Color> TColorDialog::Execute(QWidget* owner, Color color) {
  auto* dialog = new TColorDialog(owner, color);
  std::optional<Color> chosen;
  // Takes the colour while the dialog is there for certain, as nothing touches it after RunModal.
  // Capturing the local by reference works because RunModal does not return before the dialog is
  // done.
  connect(dialog, &QDialog::accepted, dialog, [&] { chosen = dialog->color(); });
  RunModal(dialog);
  return chosen;
}

TColorDialog::TColorDialog(QWidget* owner, Color color)
    : Dialog(owner, "ColorDialog", u"颜色"),
      swatches_(Sized(Make<TOwnerDrawPanel>("Swatches"), kSwatchColumns * kSwatchPitch,
                      kSwatchRows * kSwatchPitch)),
      sample_(Sized(Make<TOwnerDrawPanel>("Sample"), 0, kColorSampleHeight)),
      channels_{MakeSpinEdit("Red", "RedUpDown", 0, kFullChannel),
                MakeSpinEdit("Green", "GreenUpDown", 0, kFullChannel),
                MakeSpinEdit("Blue", "BlueUpDown", 0, kFullChannel)} {
  SetLayout(Column({
      Row({Group(u"基本颜色", swatches_),
           Group(u"自定义颜色", Form({{sample_},
                                      {u"红(&R):", channels_[0]},
                                      {u"绿(&G):", channels_[1]},
                                      {u"蓝(&B):", channels_[2]}}))}),
      OkCancelRow("OkButton", "CancelButton"),
  }));
  connect(swatches_, &TOwnerDrawPanel::OnDraw, this, &TColorDialog::DrawSwatches);
  connect(swatches_, &TOwnerDrawPanel::OnLButtonDown, this, &TColorDialog::PickSwatchAt);
  // The press that begins the double click has already picked the swatch.
  connect(swatches_, &TOwnerDrawPanel::OnDblClick, this, &TColorDialog::accept);
  connect(sample_, &TOwnerDrawPanel::OnDraw, this, [this](Canvas& canvas, const Rect& rect) {
    canvas.Box(rect, this->color(), kFieldBorder);
  });
  for (SpinEdit* channel : channels_) {
    connect(channel, &SpinEdit::OnChange, this, [this] {
      // The grid is repainted too, as its mark follows the typed values.
      swatches_->update();
      sample_->update();
    });
  }
  SetColor(color);
}

Color TColorDialog::color() const {
  return Rgb(channels_[0]->Value(), channels_[1]->Value(), channels_[2]->Value());
}

void TColorDialog::SetColor(Color color) {
  // Between these calls color() gives a mix of old and new. That does not show, as the change
  // handlers merely ask for a later repaint.
  channels_[0]->SetValue(Red(color));
  channels_[1]->SetValue(Green(color));
  channels_[2]->SetValue(Blue(color));
}

void TColorDialog::DrawSwatches(Canvas& canvas) const {
  for (int row = 0; row < kSwatchRows; ++row) {
    for (int column = 0; column < kSwatchColumns; ++column) {
      const Rect cell(QPoint(column, row) * kSwatchPitch, QSize(kSwatchPitch, kSwatchPitch));
      canvas.Box(cell.Inset(kSwatchGap), SwatchColor(row, column), Color::kButtonShadow);
      // Only an exact match is framed, so a colour typed in freely may mark no cell. The frame
      // takes the full 22 pixel cell, around a box inset by 2.
      if (SwatchColor(row, column) == color()) canvas.Frame(cell, Color::kBlack);
    }
  }
}

void TColorDialog::PickSwatchAt(int x, int y) {
  // A point at x 50, y 30 is column 2, row 1. The clamp keeps points on or past the edge in the
  // grid: x 264 would be column 12 and becomes 11.
  SetColor(SwatchColor(std::clamp(y / kSwatchPitch, 0, kSwatchRows - 1),
                       std::clamp(x / kSwatchPitch, 0, kSwatchColumns - 1)));
}

}  // namespace vexa
