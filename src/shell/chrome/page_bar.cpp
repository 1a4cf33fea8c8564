/*
 * Lays out the page buttons in a row along the top or a column down the side, whichever the tool
 * bar leaves free. SetSystemPages decides which buttons show, ApplySkin fixes the bar's thickness,
 * and both finish in Arrange, as does a resize. Clicks on the system pages leave as a signal with
 * the button's index.
 */
#include "shell/chrome/page_bar.h"

#include <algorithm>

#include "platform/gui/paint/canvas.h"
#include "ui/skin/skin.h"

namespace vexa {
namespace {

constexpr QSize kFlatButton{80, 26};
constexpr QSize kUprightButton{26, 82};

bool AlongTheTop() { return CurrentSkin().choice.layout == UiLayout::kToolBarLeft; }

// Each side comes from the skin on its own; a size of 0 or less falls back to the usual one.
QSize PageButtonSize() {
  const SkinSizes& sizes = CurrentSkin().sizes;
  const QSize usual = AlongTheTop() ? kFlatButton : kUprightButton;
  return {sizes.page_bar_width > 0 ? sizes.page_bar_width : usual.width(),
          sizes.page_bar_height > 0 ? sizes.page_bar_height : usual.height()};
}

}  // namespace

PageBar::PageBar() : other_pages_(new PageButton(this, PageButton::Kind::kWithArrow)) {
  setObjectName("PageBar");
  other_pages_->setObjectName("PageOther");
  for (int i = 0; i < kMaxSystemPages; ++i) {
    PageButton* button = system_pages_.emplace_back(new PageButton(this, PageButton::Kind::kPlain));
    button->setObjectName(QString("Page%1").arg(i + 1));
    // Arrange counts the buttons that are not hidden, so unused ones must be hidden from the
    // start.
    button->hide();
    connect(button, &QAbstractButton::clicked, this, [this, i] { Q_EMIT SystemPageChosen(i); });
  }
}

void PageBar::SetSystemPages(const QStringList& names, std::optional<int> current) {
  for (int i = 0; i < kMaxSystemPages; ++i) {
    system_pages_[i]->setText(names.value(i));
    system_pages_[i]->setVisible(i < names.size());
    // An empty `current` equals no index, which leaves all of these unmarked.
    system_pages_[i]->SetCurrent(current == i);
  }
  other_pages_->SetCurrent(!current);
  Arrange();
}

void PageBar::ApplySkin(int corner) {
  corner_ = AlongTheTop() ? corner : 0;
  // A fixed height or width sets both limits, so those of the previous layout must be lifted
  // before the other side is fixed.
  setMinimumSize(0, 0);
  setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
  AlongTheTop() ? setFixedHeight(PageButtonSize().height())
                : setFixedWidth(PageButtonSize().width());
  Arrange();
}

// On a low screen they shrink, so that the last one is still within reach.
void PageBar::Arrange() {
  // The one added to the count is the button of the other pages. In a column 600 high with 9 pages
  // shown, each button gets 600 / 10 = 60 instead of the usual 82.
  const auto count = static_cast<int>(std::ranges::count(system_pages_, false, &QWidget::isHidden));
  const QSize room = AlongTheTop() ? QSize((width() - corner_) / (count + 1), height())
                                   : QSize(width(), height() / (count + 1));
  QRect place({corner_, 0}, PageButtonSize().boundedTo(room));
  const QPoint step = AlongTheTop() ? QPoint(place.width(), 0) : QPoint(0, place.height());
  for (PageButton* button : system_pages_) {
    // The shown buttons are always the first ones, so the first hidden one ends the row.
    if (button->isHidden()) break;
    button->setGeometry(place);
    place.translate(step);
  }
  other_pages_->setGeometry(place);
}

void PageBar::paintEvent(QPaintEvent*) {
  const SkinColors& colors = CurrentSkin().colors;
  Canvas canvas(this);
  canvas.VerticalGradient(rect(), colors.page_bar_top, colors.page_bar_bottom);
  // Continues the tool bar's top color over the corner; with a corner of 0 it covers nothing.
  canvas.Fill({0, 0, corner_, height()}, colors.tool_bar_top);
}

}  // namespace vexa
