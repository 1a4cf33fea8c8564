// The style's colours, habits and measures. Its painting is in xp_style_painting.cpp.
#include "ui/style/xp_style.h"

#include <QAbstractButton>
#include <QApplication>
#include <QLineEdit>
#include <QMenu>
#include <QStyleOption>
#include <QTabBar>
#include <QToolTip>

#include "ui/style/indicator_look.h"
#include "ui/style/menu_skin.h"
#include "ui/style/tab_look.h"

namespace vexa {
namespace {

constexpr QSize kMinButtonSize(75, 23);
constexpr QSize kButtonPadding(20, 10);
constexpr int kFieldPadding = 8;
constexpr int kItemPadding = 4;
constexpr int kBarThickness = 17;
constexpr int kSpinButtonWidth = 16;
constexpr int kEditFrameWidth = 2;

struct RoleColor {
  QPalette::ColorRole role;
  Color enabled;
  Color disabled = enabled;
};

constexpr RoleColor kPalette[] = {
    {QPalette::Window, Color::kButtonFace},
    {QPalette::WindowText, Color::kWindowText, kDisabledText},
    {QPalette::Base, Color::kWindow, Rgb(246, 246, 244)},
    {QPalette::AlternateBase, Rgb(246, 248, 252)},
    {QPalette::Text, Color::kWindowText, kDisabledText},
    {QPalette::PlaceholderText, Color::kGrayText},
    {QPalette::Button, Color::kButtonFace},
    {QPalette::ButtonText, Color::kButtonText, kDisabledText},
    {QPalette::Highlight, Color::kHighlight, Color::kButtonShadow},
    {QPalette::HighlightedText, Color::kHighlightText},
    {QPalette::Dark, Color::kButtonShadow},
    {QPalette::Link, Color::kBlue},
    {QPalette::ToolTipBase, Rgb(255, 255, 225)},
    {QPalette::ToolTipText, Color::kWindowText},
};

constexpr std::pair<QStyle::PixelMetric, int> kMetrics[] = {
    {QStyle::PM_DefaultFrameWidth, 1},
    {QStyle::PM_IndicatorWidth, kIndicatorSize},
    {QStyle::PM_IndicatorHeight, kIndicatorSize},
    {QStyle::PM_ExclusiveIndicatorWidth, kIndicatorSize},
    {QStyle::PM_ExclusiveIndicatorHeight, kIndicatorSize},
    {QStyle::PM_ScrollBarExtent, kBarThickness},
    {QStyle::PM_ScrollBarSliderMin, kBarThickness},
    {QStyle::PM_MenuPanelWidth, CSkinMenu::kFrameWidth},
    {QStyle::PM_MenuHMargin, 0},
    {QStyle::PM_MenuVMargin, 0},
    {QStyle::PM_SubMenuOverlap, 0},
    {QStyle::PM_TabBarBaseOverlap, 1},
    {QStyle::PM_TabBarTabOverlap, 0},
    {QStyle::PM_TreeViewIndentation, 16},
};

constexpr std::pair<QStyle::StyleHint, int> kHints[] = {
    {QStyle::SH_ComboBox_Popup, false},
    {QStyle::SH_DialogButtonBox_ButtonsHaveIcons, false},
    {QStyle::SH_DialogButtonLayout, 0},  // OK before Cancel.
    {QStyle::SH_EtchDisabledText, false},
    {QStyle::SH_GroupBox_TextLabelVerticalAlignment, Qt::AlignVCenter},
    {QStyle::SH_ItemView_ActivateItemOnSingleClick, false},
    {QStyle::SH_Menu_SupportsSections, false},
    {QStyle::SH_ScrollBar_ContextMenu, false},
    {QStyle::SH_ScrollBar_Transient, false},
    {QStyle::SH_UnderlineShortcut, true},
};

template <typename Key, size_t N>
std::optional<int> Find(const std::pair<Key, int> (&table)[N], Key key) {
  const auto* row = std::ranges::find(table, key, &std::pair<Key, int>::first);
  return row == std::end(table) ? std::nullopt : std::optional(row->second);
}

Font FontOf(const QWidget* widget) { return widget ? Font(widget->font()) : Font(); }

int FieldHeight(const QWidget* widget) {
  return std::max(kFieldHeight, FontOf(widget).Height() + kFieldPadding);
}

template <typename Option>
QSize CaptionSize(const QStyleOption* option, const QWidget* widget) {
  return FontOf(widget).Extent(WithoutMnemonic(static_cast<const Option*>(option)->text));
}

QSize IndicatorButtonSize(const QStyleOption* option, const QWidget* widget) {
  const QSize caption = CaptionSize<QStyleOptionButton>(option, widget);
  return {kIndicatorCaptionLeft + caption.width() + 2, std::max(caption.height(), kIndicatorSize)};
}

Rect ComboPart(const Rect& box, QStyle::SubControl part) {
  Rect button = box.Inset(1);
  button.left = button.right - kBarThickness;
  if (part == QStyle::SC_ComboBoxArrow) return button;
  if (part == QStyle::SC_ComboBoxEditField) {
    return {box.left + 2, box.top + 2, button.left - 1, box.bottom - 2};
  }
  return box;
}

Rect SpinPart(const Rect& box, QStyle::SubControl part) {
  const int left = box.right - kSpinButtonWidth;
  const int middle = box.Center().y();
  switch (part) {
    case QStyle::SC_SpinBoxUp:
      return {left, box.top, box.right, middle};
    case QStyle::SC_SpinBoxDown:
      return {left, middle, box.right, box.bottom};
    case QStyle::SC_SpinBoxEditField:
      return {box.left + 2, box.top + 2, left - 1, box.bottom - 2};
    default:
      return box;
  }
}

}  // namespace

void InstallXPStyle() {
  if (qobject_cast<XPStyle*>(QApplication::style())) return;
  auto* style = new XPStyle;
  QApplication::setStyle(style);
  QApplication::setPalette(style->standardPalette());
  QApplication::setFont(Font().ToQFont());
  QToolTip::setPalette(style->standardPalette());
  QToolTip::setFont(Font().ToQFont());
}

XPStyle::XPStyle() : QProxyStyle(QStringLiteral("Fusion")) {}

void XPStyle::polish(QWidget* widget) {
  QProxyStyle::polish(widget);
  if (qobject_cast<QMenu*>(widget)) widget->setContentsMargins(CSkinMenu::kStripWidth, 0, 0, 0);
  if (auto* tabs = qobject_cast<QTabBar*>(widget)) tabs->setExpanding(false);
}

QPalette XPStyle::standardPalette() const {
  QPalette palette(ToQColor(Color::kButtonFace));
  for (const RoleColor& entry : kPalette) {
    palette.setColor(entry.role, ToQColor(entry.enabled));
    palette.setColor(QPalette::Disabled, entry.role, ToQColor(entry.disabled));
  }
  return palette;
}

int XPStyle::pixelMetric(PixelMetric metric, const QStyleOption* option,
                         const QWidget* widget) const {
  if (metric == PM_DefaultFrameWidth && qobject_cast<const QLineEdit*>(widget)) {
    return kEditFrameWidth;
  }
  if (metric == PM_MenuDesktopFrameWidth && widget) {
    return widget->property(kMenuDistanceProperty).toInt();
  }
  if (const auto value = Find(kMetrics, metric)) return *value;
  return QProxyStyle::pixelMetric(metric, option, widget);
}

int XPStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                       QStyleHintReturn* result) const {
  if (hint == SH_LineEdit_PasswordCharacter) {
    const QChar own = widget ? widget->property(kPasswordCharProperty).toChar() : QChar();
    return own.isNull() ? u'*' : own.unicode();
  }
  if (const auto value = Find(kHints, hint)) return *value;
  return QProxyStyle::styleHint(hint, option, widget, result);
}

QSize XPStyle::sizeFromContents(ContentsType type, const QStyleOption* option,
                                const QSize& contents, const QWidget* widget) const {
  switch (type) {
    case CT_PushButton:
      return (CaptionSize<QStyleOptionButton>(option, widget) + kButtonPadding)
          .expandedTo(kMinButtonSize);
    case CT_CheckBox:
    case CT_RadioButton:
      return IndicatorButtonSize(option, widget);
    case CT_LineEdit:
      return {contents.width() + 2 * kEditFrameWidth, FieldHeight(widget)};
    case CT_ComboBox:
    case CT_SpinBox:
      return {contents.width() + kBarThickness + kFieldPadding, FieldHeight(widget)};
    case CT_HeaderSection:
      return {QProxyStyle::sizeFromContents(type, option, contents, widget).width() + kFieldPadding,
              FieldHeight(widget)};
    case CT_ItemViewItem:
      return QProxyStyle::sizeFromContents(type, option, contents, widget)
          .expandedTo({0, FontOf(widget).Height() + kItemPadding});
    case CT_TabBarTab:
      return TabSlotSize(CaptionSize<QStyleOptionTab>(option, widget));
    case CT_MenuItem:
      return CSkinMenu::ItemSize(*static_cast<const QStyleOptionMenuItem*>(option));
    case CT_GroupBox:
      return QCommonStyle::sizeFromContents(type, option, contents, widget);
    default:
      return QProxyStyle::sizeFromContents(type, option, contents, widget);
  }
}

QRect XPStyle::subElementRect(SubElement element, const QStyleOption* option,
                              const QWidget* widget) const {
  switch (element) {
    case SE_CheckBoxClickRect:
    case SE_RadioButtonClickRect:
    case SE_PushButtonBevel:
      return option->rect;
    case SE_TabWidgetTabBar: {
      // The whole width, as the last tab reaches past its slot.
      QRect bar = QProxyStyle::subElementRect(element, option, widget);
      bar.setRight(option->rect.right());
      return bar;
    }
    case SE_TabWidgetTabContents:
      return TabPageInterior(subElementRect(SE_TabWidgetTabPane, option, widget));
    default:
      return QProxyStyle::subElementRect(element, option, widget);
  }
}

QRect XPStyle::subControlRect(ComplexControl control, const QStyleOptionComplex* option,
                              SubControl part, const QWidget* widget) const {
  switch (control) {
    case CC_ComboBox:
      return ComboPart(option->rect, part);
    case CC_SpinBox:
      return SpinPart(option->rect, part);
    case CC_GroupBox:
      return QCommonStyle::subControlRect(control, option, part, widget);
    default:
      return QProxyStyle::subControlRect(control, option, part, widget);
  }
}

}  // namespace vexa
