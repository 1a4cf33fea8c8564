#include "ui/style/menu_skin.h"

#include <QStyleOptionMenuItem>

#include "ui/style/indicator_look.h"

namespace vexa {
namespace {

constexpr int kMarkWidth = 22;
constexpr int kArrowWidth = 18;
constexpr int kShortcutGap = 18;
constexpr int kMenuItemPadding = 8;
constexpr int kSeparatorHeight = 7;
constexpr int kIconSize = 16;
constexpr Color kSeparator = Rgb(197, 197, 197);

QString CaptionOf(const QStyleOptionMenuItem& item) { return item.text.section(u'\t', 0, 0); }
QString ShortcutOf(const QStyleOptionMenuItem& item) { return item.text.section(u'\t', 1); }

void PaintMark(Canvas& canvas, const QStyleOptionMenuItem& item, QPoint center, Color color) {
  if (!item.checked) {
    const QRect place(center - QPoint(kIconSize, kIconSize) / 2, QSize(kIconSize, kIconSize));
    const bool enabled = item.state & QStyle::State_Enabled;
    item.icon.paint(&canvas.painter(), place, Qt::AlignCenter,
                    enabled ? QIcon::Normal : QIcon::Disabled);
  } else if (item.checkType == QStyleOptionMenuItem::Exclusive) {
    canvas.Fill({center - QPoint(3, 2), QSize(6, 4)}, color);
    canvas.Fill({center - QPoint(2, 3), QSize(4, 6)}, color);
  } else {
    PaintCheckMark(canvas, center - QPoint(kIndicatorSize / 2, kIndicatorSize / 2), color);
  }
}

void PaintSubmenuArrow(Canvas& canvas, QPoint tip, Color color) {
  for (int i = 0; i < 4; ++i) canvas.Fill({tip - QPoint(i, i), QSize(1, 2 * i + 1)}, color);
}

}  // namespace

void CSkinMenu::SetColors(Color dark, Color light) {
  dark_ = dark;
  light_ = light;
}

void CSkinMenu::PaintFrame(Canvas& canvas, const Rect& rect) {
  canvas.Box(rect, Color::kWhite, dark_);
  Rect strip = rect.Inset(kFrameWidth);
  strip.right = strip.left + kStripWidth;
  FillMenuStrip(canvas, strip);
}

void CSkinMenu::FillMenuStrip(Canvas& canvas, const Rect& strip) {
  canvas.VerticalGradient(strip, dark_, light_);
}

void CSkinMenu::PaintItem(Canvas& canvas, const QStyleOptionMenuItem& item) {
  const Rect rect = item.rect;
  const int middle = rect.Center().y();
  if (item.menuItemType == QStyleOptionMenuItem::Separator) {
    return canvas.Line(rect.left + 2, middle, rect.right - 1, middle, kSeparator);
  }
  const bool enabled = item.state & QStyle::State_Enabled;
  const bool selected = enabled && (item.state & QStyle::State_Selected);
  Color color = enabled ? Color::kWindowText : kDisabledText;
  if (selected) {
    canvas.Fill(rect.Adjusted(1, 0, 0, 0), Color::kHighlight);
    color = Color::kHighlightText;
  }
  PaintMark(canvas, item, {rect.left + kMarkWidth / 2, middle}, color);
  const Rect text = rect.Adjusted(kMarkWidth, 0, -kArrowWidth, 0);
  canvas.SetFont(Font(item.font));
  canvas.Text(text, CaptionOf(item), color, kTextVCenter | kTextMnemonic);
  canvas.Text(text, ShortcutOf(item), color, kTextVCenter | kTextRight);
  if (item.menuItemType == QStyleOptionMenuItem::SubMenu) {
    PaintSubmenuArrow(canvas, {rect.right - kArrowWidth / 3, middle}, color);
  }
}

QSize CSkinMenu::ItemSize(const QStyleOptionMenuItem& item) {
  if (item.menuItemType == QStyleOptionMenuItem::Separator) return {kMarkWidth, kSeparatorHeight};
  const QSize text = Font(item.font).Extent(WithoutMnemonic(CaptionOf(item)));
  const int gap = item.text.contains(u'\t') ? kShortcutGap : 0;
  return text + QSize(kMarkWidth + gap + kArrowWidth, kMenuItemPadding);
}

}  // namespace vexa
