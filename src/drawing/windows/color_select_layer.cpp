/*
 * Shows a pop-up palette of fixed colours next to a control and sends the one clicked to the
 * receiver given to Popup. Each call of Popup sets the receiver and the current colour anew, so
 * one layer can serve several controls. Painting and hit testing both walk the swatches through
 * ForEachSwatch, so what is seen and what is clicked agree. Closing without a choice sends
 * nothing.
 */
#include "drawing/windows/color_select_layer.h"

#include <QMouseEvent>
#include <QScreen>

#include "platform/gui/paint/canvas.h"
#include "ui/style/look.h"

namespace vexa {
namespace {

// Leaves 7 pixels around the swatches: the last column ends at 7 + 9 * 18 + 16 = 185, the last row
// at 145 + 16 = 161.
constexpr QSize kLayerSize(192, 168);
constexpr QSize kLayerSwatchSize(16, 16);
constexpr int kLayerMargin = 7;
constexpr int kLayerPitch = 18;
constexpr int kLayerRows = 8, kLayerColumns = 10;
// The grays and the pure colours are set apart.
constexpr int kLayerRowTops[kLayerRows] = {7, 31, 55, 73, 91, 109, 127, 145};
constexpr Color kHoveredSwatchFrame = ToColor(0xCECBCE);

// As 0xRRGGBB.
// clang-format off
constexpr QRgb kLayerPalette[kLayerRows][kLayerColumns] = {
    {0x000000, 0x424242, 0x656565, 0x989898, 0xB6B6B6,
     0xCBCBCB, 0xD8D8D8, 0xEEEEEE, 0xF2F2F2, 0xFFFFFF},
    {0x970000, 0xFF0000, 0xFF9800, 0xFFFF00, 0x00FF00,
     0x00FFFF, 0x0061FF, 0x0000FF, 0x9800FF, 0xFF00FF},
    {0xE6B8AF, 0xF4CCCC, 0xFCE5CD, 0xFFF2CC, 0xD9EAD3,
     0xD0E0E3, 0xC9DAF8, 0xCFE2F3, 0xD9D2E9, 0xEAD1DC},
    {0xDD7E6B, 0xEA9999, 0xF9CB9C, 0xFFE599, 0xB6D7A8,
     0xA2C4C9, 0xA4C2F4, 0x9FC5E8, 0xB4A7D6, 0xD5A6BD},
    {0xCC4125, 0xE06666, 0xF6B26B, 0xFFD966, 0x93C47D,
     0x76A5AF, 0x6D9EEB, 0x6FA8DC, 0x8E7CC3, 0xC27BA0},
    {0xA61C00, 0xCC0000, 0xE69138, 0xF1C232, 0x6AA84F,
     0x45818E, 0x3C78D8, 0x3D85C6, 0x674EA7, 0xA64D79},
    {0x85200C, 0x990000, 0xB45F06, 0xBF9000, 0x38761D,
     0x134F5C, 0x1155CC, 0x0B5394, 0x351C75, 0x741B47},
    {0x5B0F00, 0x660000, 0x783F04, 0x7F6000, 0x274E13,
     0x0C343D, 0x1C4587, 0x073763, 0x20124D, 0x48102E},
};
// clang-format on

void ForEachSwatch(const std::function<void(const Rect&, Color)>& visit) {
  for (int row = 0; row < kLayerRows; ++row) {
    for (int column = 0; column < kLayerColumns; ++column) {
      visit(TColorSelectLayer::SwatchRect(row, column),
            ToColor(QColor::fromRgb(kLayerPalette[row][column])));
    }
  }
}

}  // namespace

TColorSelectLayer::TColorSelectLayer(QWidget* owner) : EWnd(owner) {
  setObjectName("ColorSelectLayer");
  setWindowFlag(Qt::Popup);
  setFixedSize(kLayerSize);
  // Moves are needed with no button held, to frame the swatch under the pointer.
  setMouseTracking(true);
}

void TColorSelectLayer::Popup(const QWidget& anchor, Handle notify, Color current) {
  notify_ = notify;
  current_ = current;
  // The corner lies outside all swatches, so the one last hovered is not framed again.
  pointer_ = {};
  const Rect beside(anchor.mapToGlobal(QPoint()), anchor.size());
  const Rect room = anchor.screen()->availableGeometry();
  // Near the right edge of the screen the palette is pushed left, and near the bottom it opens
  // above the control. With the control's right side at 1800 and the screen's at 1920, 1800 + 192
  // is too far, so the palette starts at 1728.
  move(beside.right + width() > room.right ? room.right - width() : beside.left,
       beside.bottom + height() > room.bottom ? beside.top - height() : beside.bottom);
  // Or a press on the panel, which closes the palette, would open it again.
  setAttribute(Qt::WA_NoMouseReplay);
  show();
}

Rect TColorSelectLayer::SwatchRect(int row, int column) {
  return {{kLayerMargin + kLayerPitch * column, kLayerRowTops[row]}, kLayerSwatchSize};
}

void TColorSelectLayer::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  canvas.Box(rect(), Color::kWhite, kFieldBorder);
  ForEachSwatch([&](const Rect& swatch, Color color) {
    // White would vanish on the white ground without a gray edge.
    canvas.Box(swatch, color, color == Color::kWhite ? kHoveredSwatchFrame : color);
    // The black frame of the current colour wins over the hover frame.
    if (color == current_) return canvas.Frame(swatch.Inset(-1), Color::kBlack);
    if (swatch.Contains(pointer_)) canvas.Frame(swatch.Inset(-1), kHoveredSwatchFrame);
  });
}

void TColorSelectLayer::mouseMoveEvent(QMouseEvent* event) {
  pointer_ = event->pos();
  update();
}

void TColorSelectLayer::mouseReleaseEvent(QMouseEvent* event) {
  std::optional<Color> picked;
  ForEachSwatch([&](const Rect& swatch, Color color) {
    if (swatch.Contains(event->pos())) picked = color;
  });
  // A release between swatches leaves the palette open.
  if (!picked) return;
  // Hidden first, so that the receiver acts with the palette out of the way.
  hide();
  Send(notify_, ColorPicked{*picked});
}

void TColorSelectLayer::keyPressEvent(QKeyEvent* event) {
  constexpr int kClosingKeys[] = {Qt::Key_Shift, Qt::Key_Control, Qt::Key_Alt,    Qt::Key_Escape,
                                  Qt::Key_Meta,  Qt::Key_Super_L, Qt::Key_Super_R};
  if (std::ranges::count(kClosingKeys, event->key()) > 0) hide();
}

}  // namespace vexa
