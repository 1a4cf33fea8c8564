// The application's style. It hands Qt's widgets to the pixel recipes beside it, so stock controls,
// menus and scroll bars look like our own. What it has no recipe for keeps Qt's neutral look.
#pragma once

#include <QProxyStyle>

namespace vexa {

// Sets the style, the palette and the font of the application. A second call does nothing.
void InstallXPStyle();

// The dynamic property of a line edit that holds its QChar for hidden characters.
inline constexpr char kPasswordCharProperty[] = "passwordChar";
// Of a menu: how far from the edges of the screen its columns end.
inline constexpr char kMenuDistanceProperty[] = "menuDistance";

class XPStyle : public QProxyStyle {
  Q_OBJECT

 public:
  XPStyle();

  using QProxyStyle::polish;
  void polish(QWidget* widget) override;
  QPalette standardPalette() const override;

  void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override;
  void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                   const QWidget* widget) const override;
  void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option,
                          QPainter* painter, const QWidget* widget) const override;

  int pixelMetric(PixelMetric metric, const QStyleOption* option,
                  const QWidget* widget) const override;
  int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                QStyleHintReturn* result) const override;
  QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                         const QWidget* widget) const override;
  QRect subElementRect(SubElement element, const QStyleOption* option,
                       const QWidget* widget) const override;
  QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                       const QWidget* widget) const override;
};

}  // namespace vexa
