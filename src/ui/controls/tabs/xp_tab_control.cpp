/*
 * Puts a custom-painted QTabBar above a page frame that the control paints itself. A left press or
 * an arrow key in the strip goes to Choose, which asks OnChanging, sets the index and reports
 * OnChange; SetTabIndex goes to the bar directly and raises neither. The strip sits at the
 * control's origin, so both share one coordinate system, and TabRect serves painting, hovering and
 * pressing alike. PlaceStrip has to run again when the size or the font changes, as it sets the
 * strip's geometry and the margins that keep a layout inside the page.
 */
#include "ui/controls/tabs/xp_tab_control.h"

#include <QKeyEvent>
#include <QTabBar>

#include "ui/style/look.h"
#include "ui/style/tab_look.h"

namespace vexa {
namespace {

constexpr Color kInactiveFill = Rgb(235, 235, 235);
constexpr Color kInactiveText = Rgb(101, 101, 101);

// For the children's sake. The control itself stays unfilled, as its tabs lie on its parent.
void MakePageWhite(QWidget& control) {
  SetBackground(control, Color::kWhite);
  control.setAutoFillBackground(false);
}

}  // namespace

// Qt's bar lays the tabs out and scrolls them; choosing one goes through the control.
class TXPTabControl::Strip : public QTabBar {
 public:
  explicit Strip(TXPTabControl* control) : QTabBar(control), control_(*control) {
    // Tabs keep the width of their captions instead of stretching over the whole bar.
    setExpanding(false);
    setDrawBase(false);
    setAttribute(Qt::WA_Hover);
    // The arrows that scroll the tabs have no look for having the focus.
    for (QWidget* arrow : findChildren<QWidget*>()) arrow->setFocusPolicy(Qt::NoFocus);
  }

  int Height() const { return SlotFor({}).height(); }

 protected:
  QSize tabSizeHint(int index) const override { return SlotFor(tabText(index)); }
  // The same as the full size, so Qt scrolls tabs that do not fit rather than squeeze them.
  QSize minimumTabSizeHint(int index) const override { return tabSizeHint(index); }

  bool event(QEvent* event) override {
    if (event->type() == QEvent::HoverMove || event->type() == QEvent::HoverEnter) {
      const QPoint at = static_cast<QHoverEvent*>(event)->position().toPoint();
      // A child under the pointer is a scroll arrow, and the tab beneath it must not light up.
      SetHot(childAt(at) ? -1 : control_.TabAt(at));
    }
    if (event->type() == QEvent::HoverLeave) SetHot(-1);
    return QTabBar::event(event);
  }

  void paintEvent(QPaintEvent*) override {
    Canvas canvas(this);
    canvas.SetFont(Font(font()));
    const Color backdrop = BackdropOf(&control_);
    for (int i = 0; i < count(); ++i) {
      if (i == currentIndex()) continue;
      PaintInactiveTab(canvas, control_.TabRect(i), i == hot_, kInactiveFill, backdrop);
      PaintCaption(canvas, i, control_.TabRect(i), kInactiveText);
    }
    if (currentIndex() < 0) return;
    // The active tab comes after the others, so that none of them paints over it.
    const Rect active = control_.TabRect(currentIndex());
    PaintActiveTab(canvas, active, backdrop);
    PaintCaption(canvas, currentIndex(), ActiveTabRect(active),
                 ToColor(palette().color(QPalette::WindowText)));
  }

  void mousePressEvent(QMouseEvent* event) override {
    const int index = control_.TabAt(event->pos());
    if (event->button() != Qt::LeftButton || index < 0) return event->ignore();
    // Set before Choose, so that handlers of both signals can already read it, and kept when the
    // tab is refused or active already. Qt's own handler is not called, as it would switch without
    // asking.
    control_.tab_clicking_ = index;
    control_.Choose(index);
  }

  // The first click has done it all, also where a tab only opens something.
  void mouseDoubleClickEvent(QMouseEvent* event) override {
    event->setAccepted(control_.TabAt(event->pos()) >= 0);
  }

  void keyPressEvent(QKeyEvent* event) override {
    // Choose turns down an index outside the tabs, so the keys stop at either end and do not wrap.
    if (event->key() == Qt::Key_Left) return control_.Choose(currentIndex() - 1);
    if (event->key() == Qt::Key_Right) return control_.Choose(currentIndex() + 1);
    event->ignore();
  }

  // Qt's bar can switch tabs by the wheel, which would pass OnChanging by.
  void wheelEvent(QWheelEvent* event) override { event->ignore(); }

 private:
  QSize SlotFor(const QString& caption) const {
    // The mark of a mnemonic takes no room on screen: "&File" is measured as "File".
    return TabSlotSize(Font(font()).Extent(WithoutMnemonic(caption)));
  }

  void SetHot(int index) {
    if (std::exchange(hot_, index) != index) update();
  }

  void PaintCaption(Canvas& canvas, int index, const Rect& rect, Color color) const {
    canvas.Text(rect, tabText(index), isEnabled() ? color : kDisabledText,
                kTextCenter | kTextMnemonic);
  }

  TXPTabControl& control_;
  int hot_ = -1;
};

TXPTabControl::TXPTabControl(QWidget* parent) : QWidget(parent), strip_(new Strip(this)) {
  MakePageWhite(*this);
  setFocusProxy(strip_);
  PlaceStrip();
}

void TXPTabControl::SetTabs(const QStringList& captions) {
  while (TabCount() > 0) DeleteTab(TabCount() - 1);
  // Qt makes the first tab added to an empty bar the current one. That does not pass through
  // Choose, so no signal is raised.
  for (const QString& caption : captions) AddTab(caption);
}

void TXPTabControl::InsertTab(int index, const QString& caption) {
  strip_->insertTab(index, caption);
  // The page is painted only while there are tabs, so the first one to come, like the last to go,
  // changes the control as well as the strip.
  update();
}

void TXPTabControl::DeleteTab(int index) {
  strip_->removeTab(index);
  update();
}

int TXPTabControl::TabCount() const { return strip_->count(); }

QString TXPTabControl::TabText(int index) const { return strip_->tabText(index); }

void TXPTabControl::SetTabText(int index, const QString& caption) {
  strip_->setTabText(index, caption);
}

int TXPTabControl::TabIndex() const { return strip_->currentIndex(); }

void TXPTabControl::SetTabIndex(int index) { strip_->setCurrentIndex(index); }

Rect TXPTabControl::TabRect(int index) const { return TabRectIn(strip_->tabRect(index)); }

int TXPTabControl::TabAt(QPoint point) const {
  for (int i = 0; i < TabCount(); ++i) {
    if (TabRect(i).Contains(point)) return i;
  }
  return -1;
}

void TXPTabControl::Choose(int index) {
  if (index < 0 || index >= TabCount() || index == TabIndex()) return;
  bool allow = true;
  // The old tab is still current here, so a handler can save what its page shows. By OnChange,
  // TabIndex gives the new one.
  Q_EMIT OnChanging(index, allow);
  if (!allow) return;
  SetTabIndex(index);
  Q_EMIT OnChange();
}

// Overlaps the strip by one row: with a strip 21 high the page starts at 20. The strip is a child
// and paints over that row, which lets the active tab join the page.
Rect TXPTabControl::PageRect() const { return {0, strip_->Height() - 1, width(), height()}; }

void TXPTabControl::PlaceStrip() {
  strip_->setGeometry(0, 0, width(), strip_->Height());
  const Rect page = TabPageInterior(PageRect());
  // Margins are distances from the edges: an interior that ends at 198 in a width of 200 gives 2
  // at the right.
  setContentsMargins(page.left, page.top, width() - page.right, height() - page.bottom);
}

bool TXPTabControl::event(QEvent* event) {
  // The base class goes first, so that the strip is measured after Qt has dealt with the change.
  const bool handled = QWidget::event(event);
  if (event->type() == QEvent::Resize || event->type() == QEvent::FontChange) PlaceStrip();
  return handled;
}

void TXPTabControl::paintEvent(QPaintEvent*) {
  if (TabCount() == 0) return;
  Canvas canvas(this);
  PaintTabPage(canvas, PageRect(), BackdropOf(this));
}

TXPPageControl::TXPPageControl(QWidget* parent) : QTabWidget(parent) { MakePageWhite(*this); }

}  // namespace vexa
