// Which recipe paints which of Qt's elements.
#include <QStyleOption>
#include <QWidget>

#include "ui/style/button_look.h"
#include "ui/style/field_look.h"
#include "ui/style/indicator_look.h"
#include "ui/style/menu_skin.h"
#include "ui/style/tab_look.h"
#include "ui/style/xp_style.h"

namespace vexa {
namespace {

constexpr Color kGroupFrame = Rgb(208, 208, 191);
constexpr Color kGroupTitle = Rgb(0, 70, 213);

// One element to be painted.
struct Job {
  template <typename Option>
  const Option& As() const {
    return static_cast<const Option&>(option);
  }
  bool Is(QStyle::State state) const { return option.state & state; }
  Color ColorOf(QPalette::ColorRole role) const {
    const bool enabled = Is(QStyle::State_Enabled);
    return ToColor(option.palette.color(enabled ? QPalette::Active : QPalette::Disabled, role));
  }

  Rect Part(QStyle::ComplexControl control, QStyle::SubControl part) const {
    return style.subControlRect(control, &As<QStyleOptionComplex>(), part, widget);
  }
  // Only the part under the pointer lights up.
  Look LookOfPart(QStyle::SubControl part) const {
    const bool active = As<QStyleOptionComplex>().activeSubControls & part;
    return LookOf(active ? option.state : option.state & QStyle::State_Enabled);
  }

  // For the recipes that draw from (0, 0).
  QSize MoveOriginTo(const QRect& area) const {
    canvas.painter().translate(area.topLeft());
    return area.size();
  }

  Canvas& canvas;
  const QStyleOption& option;
  const QWidget* widget;
  const QStyle& style;
  Rect rect = option.rect;
};

void PushButton(const Job& job) {
  const auto& button = job.As<QStyleOptionButton>();
  const QSize size = job.MoveOriginTo(job.rect);
  Look look = LookOf(job.Is(QStyle::State_On) ? button.state | QStyle::State_Sunken : button.state);
  if (look == Look::kNormal && (button.features & QStyleOptionButton::DefaultButton)) {
    look = Look::kDefault;
  }
  PaintButton(job.canvas, size, look, BackdropOf(job.widget));
  PaintButtonCaption(job.canvas, size, button.text, job.ColorOf(QPalette::ButtonText));
  if (job.Is(QStyle::State_HasFocus)) PaintButtonFocus(job.canvas, size);
}

void CheckBox(const Job& job) {
  const QSize size = job.MoveOriginTo(job.rect);
  const Look look = CheckBoxLook(LookOf(job.option.state), job.Is(QStyle::State_HasFocus));
  PaintCheckBox(job.canvas, IndicatorCorner(size.height()), look, job.Is(QStyle::State_On));
  PaintCheckBoxCaption(job.canvas, size, job.As<QStyleOptionButton>().text,
                       job.ColorOf(QPalette::WindowText));
}

void ItemCheckBox(const Job& job) {
  PaintCheckBox(job.canvas, job.rect.TopLeft(), LookOf(job.option.state & QStyle::State_Enabled),
                job.Is(QStyle::State_On));
}

void RadioButton(const Job& job) {
  const QSize size = job.MoveOriginTo(job.rect);
  PaintRadio(job.canvas, IndicatorCorner(size.height()), LookOf(job.option.state),
             job.Is(QStyle::State_On), BackdropOf(job.widget));
  PaintRadioCaption(job.canvas, size, job.As<QStyleOptionButton>().text,
                    job.ColorOf(QPalette::WindowText),
                    job.Is(QStyle::State_HasFocus | QStyle::State_Sunken));
}

void Border(const Job& job) { PaintXPBorder(job.canvas, job.rect); }

void FocusFrame(const Job& job) { job.canvas.FocusFrame(job.rect); }

void Field(const Job& job) {
  job.canvas.painter().fillRect(job.rect, job.option.palette.base());
  const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(&job.option);
  if (!frame || frame->lineWidth > 0) Border(job);
}

void ComboBox(const Job& job) {
  Field(job);
  const bool dropped = job.Is(QStyle::State_On);
  PaintDropButton(job.canvas, job.Part(QStyle::CC_ComboBox, QStyle::SC_ComboBoxArrow),
                  dropped ? Look::kPressed : LookOf(job.option.state));
}

void ComboBoxText(const Job& job) {
  const auto& combo = job.As<QStyleOptionComboBox>();
  if (combo.editable) return;
  const Rect field = job.Part(QStyle::CC_ComboBox, QStyle::SC_ComboBoxEditField);
  const bool lit = job.Is(QStyle::State_HasFocus) && !job.Is(QStyle::State_On);
  if (lit) job.canvas.Fill(field, job.ColorOf(QPalette::Highlight));
  job.canvas.Text(field.Adjusted(2, 0, 0, 0), combo.currentText,
                  job.ColorOf(lit ? QPalette::HighlightedText : QPalette::Text), kTextVCenter);
}

void SpinBox(const Job& job) {
  Field(job);
  Rect buttons = job.rect;
  buttons.left = job.Part(QStyle::CC_SpinBox, QStyle::SC_SpinBoxUp).left;
  PaintUpDown(job.canvas, job.MoveOriginTo(buttons), job.LookOfPart(QStyle::SC_SpinBoxUp),
              job.LookOfPart(QStyle::SC_SpinBoxDown));
}

void ScrollBar(const Job& job) {
  const auto& bar = job.As<QStyleOptionSlider>();
  const bool upright = bar.orientation == Qt::Vertical;
  const bool usable = job.Is(QStyle::State_Enabled) && bar.maximum > bar.minimum;
  const auto button = [&](QStyle::SubControl part, Qt::ArrowType arrow) {
    PaintScrollButton(job.canvas, job.Part(QStyle::CC_ScrollBar, part), arrow,
                      usable ? job.LookOfPart(part) : Look::kDisabled);
  };
  PaintScrollTrack(job.canvas, job.rect);
  button(QStyle::SC_ScrollBarSubLine, upright ? Qt::UpArrow : Qt::LeftArrow);
  button(QStyle::SC_ScrollBarAddLine, upright ? Qt::DownArrow : Qt::RightArrow);
  if (!usable) return;
  PaintScrollThumb(job.canvas, job.Part(QStyle::CC_ScrollBar, QStyle::SC_ScrollBarSlider),
                   bar.orientation, job.LookOfPart(QStyle::SC_ScrollBarSlider));
}

void Header(const Job& job) {
  const auto& header = job.As<QStyleOptionHeader>();
  PaintHeaderSection(job.canvas, job.rect, job.rect.left <= 0);
  PaintHeaderText(job.canvas, job.rect, header.text, job.ColorOf(QPalette::ButtonText),
                  header.textAlignment);
}

void HeaderRest(const Job& job) { PaintHeaderSection(job.canvas, job.rect, job.rect.left <= 0); }

void Branch(const Job& job) {
  if (!job.Is(QStyle::State_Children)) return;
  PaintExpander(job.canvas, job.rect.Center(), job.Is(QStyle::State_Open));
}

void GroupBox(const Job& job) {
  const Rect frame = job.Part(QStyle::CC_GroupBox, QStyle::SC_GroupBoxFrame);
  job.canvas.Fill({frame.left + 2, frame.bottom - 1, frame.right - 2, frame.bottom}, kGroupFrame);
  for (const int x : {frame.left, frame.right - 1}) {
    job.canvas.Fill({x, frame.top + 2, x + 1, frame.bottom - 2}, kGroupFrame);
    const int inner = x == frame.left ? x + 1 : x - 1;
    job.canvas.Pixel({inner, frame.top + 1}, kGroupFrame);
    job.canvas.Pixel({inner, frame.bottom - 2}, kGroupFrame);
  }
  const QString& text = job.As<QStyleOptionGroupBox>().text;
  Rect title = job.Part(QStyle::CC_GroupBox, QStyle::SC_GroupBoxLabel);
  if (text.isEmpty()) title.right = title.left;
  job.canvas.Fill({frame.left + 2, frame.top, title.left, frame.top + 1}, kGroupFrame);
  job.canvas.Fill({title.right, frame.top, frame.right - 2, frame.top + 1}, kGroupFrame);
  job.canvas.Text(title, text, job.Is(QStyle::State_Enabled) ? kGroupTitle : kDisabledText,
                  kTextCenter | kTextMnemonic | kTextNoClip);
}

void Tab(const Job& job) {
  const Color backdrop = BackdropOf(job.widget ? job.widget->parentWidget() : nullptr);
  const Rect tab = TabRectIn(job.rect);
  QPoint caption = tab.TopLeft() + QPoint(5, 5);
  if (job.Is(QStyle::State_Selected)) {
    PaintActiveTab(job.canvas, tab, backdrop);
    caption = ActiveTabRect(tab).TopLeft() + QPoint(5, 5);
  } else {
    PaintInactiveTab(job.canvas, tab, job.Is(QStyle::State_MouseOver), Color::kWhite, backdrop);
  }
  job.canvas.Text(caption, WithoutMnemonic(job.As<QStyleOptionTab>().text),
                  job.ColorOf(QPalette::WindowText));
}

void TabPage(const Job& job) {
  if (job.As<QStyleOptionTabWidgetFrame>().tabBarSize.isEmpty()) return;
  PaintTabPage(job.canvas, job.rect, BackdropOf(job.widget));
}

void MenuPanel(const Job& job) { CSkinMenu::PaintFrame(job.canvas, job.rect); }

void MenuItem(const Job& job) { CSkinMenu::PaintItem(job.canvas, job.As<QStyleOptionMenuItem>()); }

// A null recipe leaves the element out.
template <typename Element>
struct Recipe {
  Element element;
  void (*paint)(const Job&);
};

constexpr Recipe<QStyle::PrimitiveElement> kPrimitives[] = {
    {QStyle::PE_Frame, Border},
    {QStyle::PE_FrameFocusRect, FocusFrame},
    {QStyle::PE_FrameLineEdit, Border},
    {QStyle::PE_FrameMenu, nullptr},
    {QStyle::PE_FrameTabWidget, TabPage},
    {QStyle::PE_IndicatorBranch, Branch},
    {QStyle::PE_IndicatorItemViewItemCheck, ItemCheckBox},
    {QStyle::PE_IndicatorTabTearLeft, nullptr},
    {QStyle::PE_IndicatorTabTearRight, nullptr},
    {QStyle::PE_PanelLineEdit, Field},
    {QStyle::PE_PanelMenu, MenuPanel},
};

constexpr Recipe<QStyle::ControlElement> kControls[] = {
    {QStyle::CE_CheckBox, CheckBox},     {QStyle::CE_ComboBoxLabel, ComboBoxText},
    {QStyle::CE_Header, Header},         {QStyle::CE_HeaderEmptyArea, HeaderRest},
    {QStyle::CE_MenuEmptyArea, nullptr}, {QStyle::CE_MenuItem, MenuItem},
    {QStyle::CE_PushButton, PushButton}, {QStyle::CE_RadioButton, RadioButton},
    {QStyle::CE_TabBarTab, Tab},
};

constexpr Recipe<QStyle::ComplexControl> kComplexControls[] = {
    {QStyle::CC_ComboBox, ComboBox},
    {QStyle::CC_GroupBox, GroupBox},
    {QStyle::CC_ScrollBar, ScrollBar},
    {QStyle::CC_SpinBox, SpinBox},
};

// False when the table has no row for the element.
template <typename Element, size_t N>
bool Paint(const Recipe<Element> (&table)[N], Element element, const QStyle& style,
           const QStyleOption& option, QPainter& painter, const QWidget* widget) {
  const auto* recipe = std::ranges::find(table, element, &Recipe<Element>::element);
  if (recipe == std::end(table)) return false;
  if (!recipe->paint) return true;
  Canvas canvas(painter);
  canvas.SetFont(Font(painter.font()));
  recipe->paint({canvas, option, widget, style});
  return true;
}

}  // namespace

void XPStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                            const QWidget* widget) const {
  if (Paint(kPrimitives, element, *this, *option, *painter, widget)) return;
  QProxyStyle::drawPrimitive(element, option, painter, widget);
}

void XPStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                          const QWidget* widget) const {
  if (Paint(kControls, element, *this, *option, *painter, widget)) return;
  QProxyStyle::drawControl(element, option, painter, widget);
}

void XPStyle::drawComplexControl(ComplexControl control, const QStyleOptionComplex* option,
                                 QPainter* painter, const QWidget* widget) const {
  if (Paint(kComplexControls, control, *this, *option, *painter, widget)) return;
  QProxyStyle::drawComplexControl(control, option, painter, widget);
}

}  // namespace vexa
