#include "platform/gui/notice_window.h"

#include <algorithm>

#include <QBoxLayout>
#include <QCloseEvent>
#include <QMessageBox>
#include <QPushButton>
#include <QScrollBar>
#include <QTextEdit>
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
    : QWidget(nullptr, kNoticeFlags), text_(new QTextEdit), day_(ChinaNow().day) {
  setObjectName("NoticeWindow");
  setWindowTitle("通知");
  text_->setReadOnly(true);
  text_->setFocusPolicy(Qt::NoFocus);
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

// The texts are plain: their head shows in its colour where each begins, whatever a server writes.
void NoticeWindow::Write(const Notice& notice) {
  QTextCursor end(text_->document());
  end.movePosition(QTextCursor::End);
  if (!text_->document()->isEmpty()) end.insertText("\n\n");
  const int start = end.position();
  QTextCharFormat head;
  head.setFontWeight(QFont::Bold);
  head.setForeground(HeadColor(notice.prompt.icon));
  end.insertText(TimeText(notice.time) + "  " + notice.prompt.caption + "\n", head);
  end.insertText(notice.prompt.text.trimmed(), QTextCharFormat());

  QTextCursor first(text_->document());
  first.setPosition(start);
  QScrollBar* bar = text_->verticalScrollBar();
  bar->setValue(bar->value() + text_->cursorRect(first).top());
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

bool NoticeWindow::DropSeen() {
  const uint32_t now = TickCount();
  std::erase_if(notices_, [now](const Notice& it) { return now - it.seen_since >= kMsToSeeIt; });
  WriteAll();
  return notices_.empty();
}

void NoticeWindow::WriteAll() {
  day_ = ChinaNow().day;
  text_->clear();
  for (const Notice& notice : notices_) Write(notice);
}

}  // namespace vexa
