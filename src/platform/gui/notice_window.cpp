#include "platform/gui/notice_window.h"

#include <algorithm>

#include <QBoxLayout>
#include <QCloseEvent>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScrollBar>
#include <QTimer>

#include "platform/gui/message_box.h"
#include "platform/gui/unasked_window.h"

namespace vexa {
namespace {

constexpr Qt::WindowFlags kNoticeFlags = Qt::Tool | Qt::CustomizeWindowHint | Qt::WindowTitleHint |
                                         Qt::WindowCloseButtonHint | Qt::WindowStaysOnTopHint |
                                         Qt::WindowDoesNotAcceptFocus;
constexpr QSize kNoticeSize(330, 190);
constexpr int kNoticeMargin = 8;
constexpr uint32_t kMsToSeeIt = 500;

QColor HeadColor(PromptIcon icon) {
  const bool is_trouble = icon == PromptIcon::kWarning || icon == PromptIcon::kError;
  return is_trouble ? QColor(200, 30, 30) : QColor(36, 104, 200);
}

}  // namespace

NoticeWindow::NoticeWindow()
    : QWidget(nullptr, kNoticeFlags), text_(new QPlainTextEdit), day_(ChinaNow().day) {
  setObjectName("NoticeWindow");
  setWindowTitle("通知");
  text_->setReadOnly(true);
  text_->setFocusPolicy(Qt::NoFocus);
  text_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  auto* close_button = new QPushButton("关闭");
  close_button->setFocusPolicy(Qt::NoFocus);
  connect(close_button, &QPushButton::clicked, this, [this] {
    if (DropSeen()) hide();
  });
  auto* column = new QVBoxLayout(this);
  column->setContentsMargins(kNoticeMargin, kNoticeMargin, kNoticeMargin, kNoticeMargin);
  column->addWidget(text_);
  column->addWidget(close_button, 0, Qt::AlignRight);
  resize(kNoticeSize);
  // At midnight, each gets its date.
  auto* clock = new QTimer(this);
  connect(clock, &QTimer::timeout, this, [this] {
    if (day_ != ChinaNow().day) WriteAll();
  });
  clock->start(std::chrono::seconds(1));
  old_presenter_ =
      SetUnaskedPresenter([this](const Prompt& prompt, const auto& agreed, const QString& subject) {
        prompt.buttons == PromptButtons::kOk ? Add(prompt, subject) : Ask(prompt, agreed);
      });
}

NoticeWindow::~NoticeWindow() { SetUnaskedPresenter(old_presenter_); }

void NoticeWindow::Add(const Prompt& prompt, const QString& subject) {
  const size_t outdated = std::erase_if(notices_, [&subject](const Notice& earlier) {
    return !subject.isEmpty() && earlier.subject == subject;
  });
  if (outdated > 0) WriteAll();
  notices_.push_back({prompt, subject, UtcNow(), TickCount()});
  Write(notices_.back());
  ShowUnasked(*this);
}

// The newest first. The texts are plain: their head shows in its colour where each begins, whatever
// a server writes.
void NoticeWindow::Write(Notice& notice) {
  QTextCursor cursor(text_->document());
  const char* gap = text_->document()->isEmpty() ? "" : "\n\n";
  QTextCharFormat head;
  head.setFontWeight(QFont::Bold);
  head.setForeground(HeadColor(notice.prompt.icon));
  cursor.insertText(TimeText(notice.time) + "  " + notice.prompt.caption + "\n", head);
  cursor.insertText(notice.prompt.text.trimmed(), QTextCharFormat());
  notice.end = cursor;
  notice.end.setKeepPositionOnInsert(true);
  cursor.insertText(gap);
  text_->verticalScrollBar()->setValue(0);
}

void NoticeWindow::Ask(const Prompt& question, const std::function<void()>& agreed) {
  QMessageBox* box = NewPromptBox(question);
  const Qt::WindowFlags flags = box->windowFlags() | Qt::WindowDoesNotAcceptFocus;
  box->setWindowModality(Qt::NonModal);  // Drops the flags.
  box->setParent(this, flags);
  // Not when it is closed, as the desktop may do that before the user has read it.
  connect(box, &QDialog::finished, box, [box, agreed](int button) {
    box->deleteLater();
    if (button == QMessageBox::Ok || button == QMessageBox::Yes) agreed();
  });
  box->adjustSize();
  ShowUnasked(*box);
}

void NoticeWindow::showEvent(QShowEvent* event) {
  for (Notice& notice : notices_) notice.seen_since = TickCount();
  QWidget::showEvent(event);
}

void NoticeWindow::closeEvent(QCloseEvent* event) { event->setAccepted(DropSeen()); }

// What lies further up has been in sight before, or the user has scrolled past it.
bool NoticeWindow::DropSeen() {
  const uint32_t now = TickCount();
  const auto is_old = [now](const Notice& it) { return now - it.seen_since >= kMsToSeeIt; };
  const QPoint half_line(0, text_->fontMetrics().height() / 2);
  const QTextCursor last =
      text_->cursorForPosition(text_->viewport()->rect().bottomRight() - half_line);
  const auto is_seen = [&](const Notice& it) { return is_old(it) && it.end <= last; };
  const bool drops = std::erase_if(notices_, is_seen) > 0;
  if (!drops && !std::ranges::all_of(notices_, is_old)) return false;
  // The first may fill the window, and go on below.
  drops ? WriteAll() : text_->verticalScrollBar()->triggerAction(QScrollBar::SliderPageStepAdd);
  for (Notice& notice : notices_) notice.seen_since = now;
  return notices_.empty();
}

void NoticeWindow::WriteAll() {
  day_ = ChinaNow().day;
  text_->clear();
  for (Notice& notice : notices_) Write(notice);
}

}  // namespace vexa
