/*
 * Arranges captions as a row of tabs, with two scroll buttons at the right when the row is wider
 * than the widget. Arrange fills shown_ with the tabs that fit whole and then the buttons, under
 * negative indices, and painting and hit testing work from that list alone. Changes of the tabs,
 * the selection or the size go through ShowSelected, which scrolls until the selected tab is in
 * view; the scroll buttons call Arrange directly and may leave it hidden. Owners can take over the
 * drawing and the left press by connecting to the signals.
 */
#include "ui/controls/tabs/tab_set.h"

#include <algorithm>

#include <QMetaMethod>
#include <QMouseEvent>

#include "platform/gui/paint/canvas.h"
#include "platform/os/gbk.h"

namespace vexa {
namespace {

constexpr int kWidthPerByte = 6;
constexpr int kTabPadding = 24;
constexpr int kButtonWidth = 14;
constexpr int kPreferredHeight = 21;

int TabWidth(const QString& caption) {
  // The width comes from the GBK length and not from a font: three Latin letters give 3 * 6 + 24 =
  // 42, two Chinese characters of two bytes each give 48.
  return kWidthPerByte * static_cast<int>(Gbk(caption).size()) + kTabPadding;
}

void DrawPlainItem(Canvas& canvas, const Rect& rect, const QString& caption, bool selected,
                   bool hot) {
  // Starts one pixel early, so that neighbours share a border line.
  canvas.Box(rect.Adjusted(-1, 0, 0, 0), selected ? Color::kWindow : Color::kButtonFace,
             Color::kButtonShadow);
  canvas.Text(rect, caption, hot ? Color::kHighlight : Color::kButtonText, kTextCenter);
}

}  // namespace

TVexaTabSet::TVexaTabSet(QWidget* parent) : QWidget(parent) {
  setAttribute(Qt::WA_OpaquePaintEvent);
  // Without tracking, moves arrive only while a button is held, and no tab would turn hot.
  setMouseTracking(true);
  setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
}

void TVexaTabSet::SetTabs(const QStringList& captions) {
  tabs_ = captions;
  const int last = static_cast<int>(tabs_.size()) - 1;
  // With no captions `last` is -1, which is kNoItem, so the selection goes too. With 3 captions an
  // index of 4 becomes 2.
  tab_index_ = std::min(tab_index_, last);
  first_visible_ = std::max(0, std::min(first_visible_, last));
  ShowSelected();
}

void TVexaTabSet::SetTabIndex(int index) {
  if (index == tab_index_ || index < kNoItem || index >= tabs_.size()) return;
  bool allowed = true;
  Q_EMIT OnChange(index, allowed);
  // Checked again, as a handler of OnChange may have set fewer tabs meanwhile.
  if (allowed && index < tabs_.size()) tab_index_ = index;
  ShowSelected();
}

QSize TVexaTabSet::sizeHint() const { return {WidthFrom(0), kPreferredHeight}; }

int TVexaTabSet::WidthFrom(int first) const {
  int right = 0;
  for (qsizetype i = first; i < tabs_.size(); ++i) right += TabWidth(tabs_[i]);
  return right;
}

int TVexaTabSet::UsableWidth() const { return scrolling_ ? width() - 2 * kButtonWidth : width(); }

void TVexaTabSet::Arrange() {
  // Has to come first, as UsableWidth depends on it. Four tabs of 60 in a width of 200 need
  // scrolling, which leaves 172: from tab 3 the row then goes back to tab 2, as 120 fits and 180
  // does not.
  scrolling_ = !tabs_.isEmpty() && WidthFrom(0) > width();
  // Earlier tabs come back rather than leave room unused at the right.
  while (first_visible_ > 0 && WidthFrom(first_visible_ - 1) <= UsableWidth()) --first_visible_;
  shown_.clear();
  for (int i = first_visible_, x = 0; i < tabs_.size(); ++i) {
    const Rect rect(x, 0, x + TabWidth(tabs_[i]), height());
    if (rect.right > UsableWidth()) break;
    shown_.push_back({i, rect});
    x = rect.right;
  }
  if (scrolling_) {
    const Rect left_button(QPoint(UsableWidth(), 0), QSize(kButtonWidth, height()));
    shown_.push_back({kScrollLeft, left_button});
    shown_.push_back({kScrollRight, left_button.Moved(kButtonWidth, 0)});
  }
  update();
}

void TVexaTabSet::ShowSelected() {
  if (tab_index_ != kNoItem) first_visible_ = std::min(first_visible_, tab_index_);
  // Each round drops one more tab at the left and lays out again, as GetItemRect knows only the
  // latest layout. A selected tab too wide to fit ends up first without a rect.
  for (Arrange(); first_visible_ < tab_index_ && GetItemRect(tab_index_).IsEmpty(); Arrange()) {
    ++first_visible_;
  }
}

Rect TVexaTabSet::GetItemRect(int index) const {
  const auto item = std::ranges::find(shown_, index, &Item::index);
  return item != shown_.end() ? item->rect : Rect();
}

int TVexaTabSet::ItemAtPosI(QPoint point) const {
  for (const Item& item : shown_) {
    if (item.rect.Contains(point)) return item.index;
  }
  return kNoItem;
}

QString TVexaTabSet::CaptionOf(int item) const {
  if (item >= 0) return tabs_[item];
  return item == kScrollLeft ? QStringLiteral("<") : QStringLiteral(">");
}

void TVexaTabSet::paintEvent(QPaintEvent*) {
  // The background signal alone decides: an owner that handles it has to draw the items as well,
  // or none appear.
  const bool plain = !isSignalConnected(QMetaMethod::fromSignal(&TVexaTabSet::OnDrawBackGround));
  Canvas canvas(this);
  plain ? canvas.Fill(rect(), Color::kButtonFace) : OnDrawBackGround(canvas, rect());
  for (const auto& [index, rect] : shown_) {
    // Set anew for each item, as a handler may have left another font behind.
    canvas.SetFont(Font());
    const bool selected = index == tab_index_;
    const bool hot = index == hot_item_;
    plain ? DrawPlainItem(canvas, rect, CaptionOf(index), selected, hot)
          : OnDrawItem(canvas, rect, CaptionOf(index), selected, hot);
  }
}

void TVexaTabSet::Scroll(int item) {
  const bool more_follow =
      first_visible_ + 1 < tabs_.size() && WidthFrom(first_visible_) > UsableWidth();
  if (item == kScrollLeft && first_visible_ > 0) --first_visible_;
  if (item == kScrollRight && more_follow) ++first_visible_;
  // ShowSelected would bring the selected tab straight back into view.
  Arrange();
}

void TVexaTabSet::mousePressEvent(QMouseEvent* event) {
  const int item = event->button() == Qt::LeftButton ? ItemAtPosI(event->pos()) : kNoItem;
  const bool owners = event->button() == Qt::LeftButton &&
                      isSignalConnected(QMetaMethod::fromSignal(&TVexaTabSet::OnLButtonDown));
  if (!owners) Q_EMIT OnMouseDown(event->button(), event->pos());
  // Also reached with kNoItem, by other buttons and beside the tabs, where Scroll moves nothing.
  if (item < 0) return Scroll(item);
  owners ? OnLButtonDown(item, GetItemRect(item).right - event->pos().x()) : SetTabIndex(item);
}

void TVexaTabSet::mouseDoubleClickEvent(QMouseEvent* event) {
  // Qt sends the second of two quick presses as a double click. Without this, fast clicking on a
  // scroll button would lose every other step. On a tab it moves nothing.
  if (event->button() == Qt::LeftButton) Scroll(ItemAtPosI(event->pos()));
}

void TVexaTabSet::mouseMoveEvent(QMouseEvent* event) { SetHotItem(ItemAtPosI(event->pos())); }

void TVexaTabSet::SetHotItem(int item) {
  if (item == hot_item_) return;
  hot_item_ = item;
  update();
}

}  // namespace vexa
