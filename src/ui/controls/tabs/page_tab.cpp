/*
 * Lays page titles out as a row of tabs between two spin buttons, and paints, scrolls and
 * activates them. CalculateTabRects turns the titles, the first visible index, the look and the
 * widget's size into tabs_, which painting and hit testing then read, so a change to one of those
 * inputs has to be followed by it. Scrolling moves first_visible_ and leaves the active tab alone,
 * while SetActiveTabItem scrolls as far as the new tab needs and then raises OnTitleChange.
 */
#include "ui/controls/tabs/page_tab.h"

#include <algorithm>
#include <cstdlib>

#include <QKeyEvent>
#include <QMouseEvent>

#include "platform/gui/paint/canvas.h"

namespace vexa {
namespace {

constexpr QSize kPreferredSize(188, 24);
constexpr int kTextMargin = 4;
constexpr int kArrowHalfWidth = 2;
constexpr int kArrowHalfHeight = 4;
constexpr int kShadePercent = 80;

// An upright active tab grows lighter from its middle row towards both edges.
void Shade(Canvas& canvas, const Rect& rect, Color color) {
  // With 24 rows, a row 11 away from the middle is lightened by 11 * 80 / 24 = 36 percent, so the
  // edges stay within half of kShadePercent.
  for (int y = rect.top + 1; y < rect.bottom; ++y) {
    const int percent = std::abs(y - rect.Center().y()) * kShadePercent / rect.Height();
    canvas.Line(rect.left, y, rect.right, y, Lighten(color, percent));
  }
}

}  // namespace

TVXPageTab::TVXPageTab(QWidget* parent) : QWidget(parent) {
  setAttribute(Qt::WA_OpaquePaintEvent);
  setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
  resize(kPreferredSize);
}

QSize TVXPageTab::sizeHint() const { return kPreferredSize; }

void TVXPageTab::SetLook(const Look& look) {
  look_ = look;
  CalculateTabRects();
}

void TVXPageTab::SetTitles(const QStringList& titles) {
  titles_ = titles.mid(0, kMaxTitles);
  // Reset before the layout, as the old index could lie past the end of a shorter list.
  first_visible_ = 0;
  active_ = 0;
  CalculateTabRects();
}

void TVXPageTab::AddTitle(const QString& title) {
  if (titles_.size() >= kMaxTitles) return;
  titles_.append(title);
  CalculateTabRects();
}

Rect TVXPageTab::TabRect(int index) const {
  const auto tab = std::ranges::find(tabs_, index, &Tab::index);
  return tab != tabs_.end() ? tab->rect : Rect();
}

Rect TVXPageTab::SpinRect(Spin spin) const {
  const int side = look_.font.CharHeight();
  return {QPoint(spin == Spin::kLeft ? 0 : width() - side, 0), QSize(side, height())};
}

int TVXPageTab::TabWidth(int index) const {
  // The slanted sides take room from the caption at the bottom, hence the slope in the padding. A
  // 40 pixel title at slope 4 gets 40 + 2 * (8 + 4) = 64.
  return look_.font.Width(titles_[index]) + 2 * (2 * look_.slope + kTextMargin);
}

void TVXPageTab::CalculateTabRects() {
  tabs_.clear();
  int x = SpinRect(Spin::kLeft).right + look_.slope;
  // The slope left free beside the spin button goes to the tab before the first visible one, which
  // can be clicked there. At slope 0 it has no width.
  if (first_visible_ > 0) tabs_.push_back({first_visible_ - 1, {x - look_.slope, 0, x, height()}});
  // A title that starts exactly at the limit still gets an entry, of no width. It counts as cut,
  // which is how Scroll learns that more titles follow.
  for (int i = first_visible_; i < titles_.size() && x <= RightLimit(); ++i) {
    tabs_.push_back({i, {x, 0, std::min(x + TabWidth(i), RightLimit()), height()}});
    x += TabWidth(i);
  }
  update();
}

void TVXPageTab::SetActiveTabItem(int index) {
  if (index == active_ || index < 0 || index >= titles_.size()) return;
  active_ = index;
  // A tab to the left becomes the first one. One to the right that is cut, or has no entry and so
  // an empty rect, becomes the last.
  if (index < first_visible_) {
    first_visible_ = index;
  } else if (TabRect(index).Width() < TabWidth(index)) {
    ScrollToEndWith(index);
  }
  CalculateTabRects();
  // Comes after the layout, so a handler that asks for TabRect gets the new positions.
  Q_EMIT OnTitleChange(index);
}

// Goes back from `index` for as long as the earlier tabs fit whole. With 156 pixels and widths of
// 50, 50 and 60, the last leaves 96, the middle one 46, and the first would need 4 too many, so
// the middle one comes first. The caller must redo the layout.
void TVXPageTab::ScrollToEndWith(int index) {
  int room = RightLimit() - SpinRect(Spin::kLeft).right - look_.slope - TabWidth(index);
  for (first_visible_ = index; first_visible_ > 0; --first_visible_) {
    room -= TabWidth(first_visible_ - 1);
    if (room < 0) break;
  }
}

void TVXPageTab::Scroll(Spin spin) {
  // Taken from tabs_ before the index moves, while the two still agree. The last title is never
  // scrolled away.
  const bool more_follow =
      !tabs_.empty() && IsCut(tabs_.back()) && first_visible_ + 1 < titles_.size();
  if (spin == Spin::kLeft && first_visible_ > 0) --first_visible_;
  if (spin == Spin::kRight && more_follow) ++first_visible_;
  CalculateTabRects();
}

void TVXPageTab::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return event->ignore();
  for (const Spin spin : {Spin::kLeft, Spin::kRight}) {
    if (!SpinRect(spin).Contains(event->pos())) continue;
    // Set before Scroll, whose repaint then shows the arrow pushed.
    pressed_spin_ = spin;
    return Scroll(spin);
  }
  // The rects do not overlap as the slanted shapes do, so a point on a tip belongs to the
  // neighbour under it.
  const auto hit =
      std::ranges::find_if(tabs_, [&](const Tab& tab) { return tab.rect.Contains(event->pos()); });
  if (hit != tabs_.end()) SetActiveTabItem(hit->index);
}

void TVXPageTab::mouseReleaseEvent(QMouseEvent*) {
  pressed_spin_ = Spin::kNone;
  update();
}

void TVXPageTab::keyPressEvent(QKeyEvent* event) {
  if (event->key() != Qt::Key_Left && event->key() != Qt::Key_Right) return event->ignore();
  Scroll(event->key() == Qt::Key_Left ? Spin::kLeft : Spin::kRight);
}

void TVXPageTab::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  canvas.SetFont(look_.font);
  canvas.Fill(rect(), look_.color);
  for (const Tab& tab : tabs_) {
    if (tab.index != active_) PaintTab(canvas, tab);
  }
  // Last, as it overlaps both its neighbours.
  const auto active = std::ranges::find(tabs_, active_, &Tab::index);
  if (active != tabs_.end()) PaintTab(canvas, *active);
  PaintSpinButton(canvas, Spin::kLeft);
  PaintSpinButton(canvas, Spin::kRight);
}

void TVXPageTab::PaintSpinButton(Canvas& canvas, Spin spin) const {
  const Rect rect = SpinRect(spin);
  canvas.Box(rect, look_.button_color, look_.border_color);
  const int outward = spin == Spin::kLeft ? -1 : 1;
  const QPoint middle = rect.Center() + QPoint(spin == pressed_spin_ ? outward : 0, 0);
  const QPoint half(outward * kArrowHalfWidth, 0);
  const QPoint wing(0, kArrowHalfHeight);
  canvas.Polygon({middle + half, middle - half - wing, middle - half + wing}, look_.arrow_color,
                 look_.arrow_color);
}

void TVXPageTab::PaintShape(Canvas& canvas, const Tab& tab) const {
  const bool active = tab.index == active_;
  const Color fill = active ? look_.active_button_color : look_.button_color;
  const Color border = active ? fill : look_.border_color;
  const auto [left, top, right, bottom] = tab.rect;
  const int slope = look_.slope;
  // Just the right slant of the hidden tab shows. For a rect from 12 to 16 at slope 4 it runs from
  // 20 at the top to 12 at the bottom.
  if (tab.index < first_visible_) {
    if (slope != 0)
      canvas.Polygon({{left, top}, {right + slope, top}, {left, bottom}}, fill, border);
    return;
  }
  // A rect from 16 to 76 at slope 4 spans 12 to 80 at the top and 20 to 72 at the bottom.
  canvas.Polygon(
      {{left - slope, top}, {right + slope, top}, {right - slope, bottom}, {left + slope, bottom}},
      fill, border);
  if (active && slope == 0) Shade(canvas, tab.rect, look_.button_color);
}

void TVXPageTab::PaintTab(Canvas& canvas, const Tab& tab) const {
  PaintShape(canvas, tab);
  if (tab.index < first_visible_) return;
  const bool active = tab.index == active_;
  const QString& title = titles_[tab.index];
  // A cut inactive tab keeps its caption where the whole tab would have it, and the clip takes the
  // rest. The active one centres it in the part that shows.
  const int width = active ? tab.rect.Width() : TabWidth(tab.index);
  const Canvas::Clip clip(canvas, tab.rect);
  canvas.Text(tab.rect.left + (width - canvas.TextWidth(title)) / 2,
              (height() - look_.font.CharHeight()) / 2, title,
              active ? look_.active_font_color : look_.font_color);
}

}  // namespace vexa
