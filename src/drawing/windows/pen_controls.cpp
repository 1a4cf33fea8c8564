#include "drawing/windows/pen_controls.h"

#include "drawing/paint/line_pen.h"
#include "drawing/windows/color_select_layer.h"
#include "ui/layout/make.h"

namespace vexa {
namespace {

TXPComboBox* MakePenList(const char* name, const QStringList& items, int index,
                         LinePen (*pen_of)(int index, Color color)) {
  TXPComboBox* list = MakeComboBox(name, items, index >= 0 && index < items.size() ? index : -1);
  const auto draw = [pen_of](Canvas& canvas, int item, const Rect& rect, ItemState state) {
    const int margin = rect.Width() / 10, y = rect.Center().y();
    pen_of(item, state.selected ? Color::kHighlightText : Color::kWindowText)
        .Draw(canvas, {rect.left + margin, y}, {rect.right - margin, y});
  };
  QObject::connect(list, &TXPComboBox::OnDrawItem, list, draw);
  return list;
}

}  // namespace

LineColorPanel::LineColorPanel(Color color) : layer_(new TColorSelectLayer(this)) {
  setObjectName("Panel_Color");
  SetColor(color);
  setCursor(Qt::PointingHandCursor);
  connect(this, &TOwnerDrawPanel::OnDraw, this,
          [](Canvas& canvas, const Rect& rect) { canvas.Frame(rect, kFieldBorder); });
  connect(this, &TOwnerDrawPanel::OnLButtonDown, this,
          [this] { layer_->Popup(*this, mailbox_.handle(), BackColor()); });
  mailbox_.On<ColorPicked>([this](const ColorPicked& picked) {
    SetColor(picked.color);
    Q_EMIT OnPicked(picked.color);
  });
}

TXPComboBox* MakePenWidthList(const char* name, int width) {
  return MakePenList(name, {"1", "2", "3"}, std::max(width, 0) - 1,
                     [](int index, Color color) { return CreateLinePen(0, index + 1, color); });
}

TXPComboBox* MakePenStyleList(const char* name, int style) {
  return MakePenList(name, {"1", "2", "3", "4"}, style,
                     [](int index, Color color) { return CreateLinePen(index, 1, color); });
}

}  // namespace vexa
