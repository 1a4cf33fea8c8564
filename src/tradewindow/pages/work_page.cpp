#include "tradewindow/pages/work_page.h"

#include <QKeyEvent>
#include <QStackedWidget>

#include "tradewindow/entry/entry_keys.h"
#include "ui/layout/dialog.h"

namespace vexa {
namespace {

constexpr int kCollapseButtonWidth = 9;

class CollapseButton : public TXPButton {
 public:
  explicit CollapseButton(std::function<bool()> points_left)
      : points_left_(std::move(points_left)) {}

 protected:
  void paintEvent(QPaintEvent*) override {
    constexpr int kHotLightness = 75;
    constexpr int kArrowWidth = 4;
    Canvas canvas(this);
    canvas.Fill(rect(),
                underMouse() ? Lighten(Color::kHighlight, kHotLightness) : Color::kButtonFace);
    const int left = (width() - kArrowWidth) / 2;
    for (int column = 0; column < kArrowWidth; ++column) {
      const int reach = points_left_() ? column : kArrowWidth - 1 - column;
      canvas.Fill(
          {left + column, height() / 2 - reach, left + column + 1, height() / 2 + reach + 1},
          Color::kBlack);
    }
  }

 private:
  std::function<bool()> points_left_;
};

}  // namespace

WorkPage::WorkPage(TradeDesk& desk)
    : SessionWatcher(desk.session()),
      desk_(desk),
      row_(new QHBoxLayout(this)),
      toggle_(new CollapseButton([this] { return !desk_.session().settings().hide_trade_panel; })),
      lists_(new ListArea(desk.session())),
      content_(new QStackedWidget) {
  Named("XPButton48", toggle_)->setFocusPolicy(Qt::NoFocus);
  toggle_->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
  toggle_->setFixedWidth(kCollapseButtonWidth);
  row_->setContentsMargins({});
  row_->setSpacing(0);
  row_->addWidget(toggle_);
  content_->addWidget(lists_);
  row_->addWidget(content_, 1);
  connect(toggle_, &TXPButton::clicked, this, [this] {
    const bool folds = !desk_.session().settings().hide_trade_panel;
    if (folds && focusProxy()) focusProxy()->setFocus();
    desk_.FoldOrderArea(folds);
  });
}

void WorkPage::SetTasks(QWidget& tasks) {
  tasks.setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
  content_->addWidget(&tasks);
}

void WorkPage::SetEntry(OrderArea& entry) {
  entry_ = &entry;
  entry.setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
  row_->addWidget(&entry);
  Arrange();
}

QSize WorkPage::LeastSize() const {
  const QSize entry =
      entry_ ? QSize(entry_->sizeHint().width(), entry_->minimumSizeHint().height()) : QSize();
  return entry.expandedTo({0, 0}) + QSize(kCollapseButtonWidth, 0);
}

void WorkPage::ShowPage(TradePage page) {
  lists_->ShowPage(page);
  content_->setCurrentWidget(lists_);
  only_tasks_ = false;
  ShowEntry();
}

void WorkPage::ShowTasks(bool with_entry) {
  content_->setCurrentIndex(content_->count() - 1);
  only_tasks_ = !with_entry;
  ShowEntry();
}

void WorkPage::keyPressEvent(QKeyEvent* event) {
  event->setAccepted(BeginsCode(*event) && desk_.session().AccountForOrders() && entry_ &&
                     entry_->BeginCode(*event));
}

void WorkPage::ShowEntry() {
  if (entry_) entry_->setVisible(!only_tasks_ && !desk_.session().settings().hide_trade_panel);
  toggle_->setVisible(!only_tasks_);
  UpdateFocusProxy();
}

void WorkPage::UpdateFocusProxy() {
  const bool shows_lists = content_->currentWidget() == lists_;
  setFocusProxy(shows_lists ? lists_->MainList() : content_->currentWidget());
}

// The tabs of panels lie at the left of the lists, and the classic entry at their right.
void WorkPage::Arrange() {
  const TradeSettings& settings = desk_.session().settings();
  std::vector<QWidget*> order = {entry_, toggle_, content_};
  if (settings.keyboard_order) order = {content_, entry_, toggle_};
  std::erase(order, nullptr);
  for (QWidget* part : order) row_->removeWidget(part);
  for (QWidget* part : order) row_->addWidget(part, part == content_ ? 1 : 0);

  toggle_->setToolTip(settings.hide_trade_panel ? "显示" : "隐藏");
  toggle_->update();
  ShowEntry();
}

}  // namespace vexa
