#include "ui/style/message_icons.h"

#include <QPainterPath>

#include "platform/gui/canvas.h"

namespace vexa {
namespace {

constexpr int kDensestScreen = 3;
constexpr int kSignHeight = 20;

struct Badge {
  QStyle::StandardPixmap kind;
  Color color;
  char16_t sign;
};

constexpr Badge kBadges[] = {
    {QStyle::SP_MessageBoxInformation, Rgb(49, 106, 197), u'i'},
    {QStyle::SP_MessageBoxQuestion, Rgb(49, 106, 197), u'?'},
    {QStyle::SP_MessageBoxWarning, Rgb(235, 150, 20), u'!'},
    {QStyle::SP_MessageBoxCritical, Rgb(214, 48, 49), u'×'},
};

QPixmap Drawn(const Badge& badge, int pixel_ratio) {
  const QRectF square(0, 0, kMessageIconSize, kMessageIconSize);
  QPainterPath sign;
  sign.addText({}, Font(u"Arial", -kSignHeight, kFontBold).ToQFont(), QChar(badge.sign));
  sign.translate(square.center() - sign.boundingRect().center());

  QPixmap pixmap(square.size().toSize() * pixel_ratio);
  pixmap.fill(Qt::transparent);
  QPainter painter(&pixmap);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.scale(pixel_ratio, pixel_ratio);
  painter.setPen(Qt::NoPen);
  painter.setBrush(ToQColor(badge.color));
  painter.drawEllipse(square);
  painter.setPen(Qt::white);
  painter.setBrush(Qt::white);
  painter.drawPath(sign);
  return pixmap;
}

}  // namespace

QIcon MessageIcon(QStyle::StandardPixmap kind) {
  QIcon icon;
  const Badge* badge = std::ranges::find(kBadges, kind, &Badge::kind);
  if (badge == std::end(kBadges)) return icon;
  for (int ratio = 1; ratio <= kDensestScreen; ++ratio) icon.addPixmap(Drawn(*badge, ratio));
  return icon;
}

}  // namespace vexa
