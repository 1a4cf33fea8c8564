#include "drawing/windows/pen_controls.h"

#include "drawing/paint/line_pen.h"
#include "drawing/windows/color_select_layer.h"
#include "ui/layout/make.h"

namespace vexa {
namespace {

TXPComboBox* MakePenList(const char* name, int count, int index,
                         LinePen (*pen_of)(int index, Color color)) {
  QStringList items;
  for (int item = 1; item <= count; ++item) items << QString::number(item);
  TXPComboBox* list = MakeComboBox(name, items, index >= 0 && index < count ? index : -1);
  const auto draw = [pen_of](Canvas& canvas, int item, const Rect& rect, ItemState state) {
    const int margin = rect.Width() / 10, y = rect.Center().y();
    pen_of(item, state.selected ? Color::kHighlightText : Color::kWindowText)
        .Draw(canvas, {rect.left + margin, y}, {rect.right - margin, y});
  };
  QObject::connect(list, &TXPComboBox::OnDrawItem, list, draw);
  return list;
}

void DressAsSwatch(TOwnerDrawPanel& panel, Color color) {
  panel.setObjectName("Panel_Color");
  panel.SetColor(color);
  panel.setCursor(Qt::PointingHandCursor);
  QObject::connect(&panel, &TOwnerDrawPanel::OnDraw, &panel,
                   [](Canvas& canvas, const Rect& rect) { canvas.Frame(rect, kFieldBorder); });
}

}  // namespace

LineColorPanel::LineColorPanel(Color color) : layer_(new TColorSelectLayer(this)) {
  DressAsSwatch(*this, color);
  connect(this, &TOwnerDrawPanel::OnLButtonDown, this,
          [this] { layer_->Popup(*this, mailbox_.handle(), BackColor()); });
  mailbox_.On<ColorPicked>([this](const ColorPicked& picked) {
    SetColor(picked.color);
    Q_EMIT OnPicked(picked.color);
  });
}

TOwnerDrawPanel* MakeColorSwatch(Color color) {
  auto* swatch = new TOwnerDrawPanel;
  DressAsSwatch(*swatch, color);
  return swatch;
}

TXPComboBox* MakePenWidthList(const char* name, int width, int count) {
  return MakePenList(name, count, std::max(width, 0) - 1,
                     [](int index, Color color) { return CreateLinePen(0, index + 1, color); });
}

TXPComboBox* MakePenStyleList(const char* name, int style, int count) {
  return MakePenList(name, count, style,
                     [](int index, Color color) { return CreateLinePen(index, 1, color); });
}

}  // namespace vexa
