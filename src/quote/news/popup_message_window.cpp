/*
 * Shows the messages of a local file one at a time, as web pages in a frameless window at the
 * frame's bottom right corner. The title, close mark and tick box are painted rather than made of
 * widgets, so the mouse handlers test clicks against the same rectangles that paintEvent draws.
 * current_ is the index of the message, or -1 without any; Step moves it, and ShowCurrentMessage
 * brings the page, buttons and counter into line. The tick takes effect only when the window
 * closes.
 */
#include "quote/news/popup_message_window.h"

#include <QMouseEvent>

#include "net/info/local_files.h"
#include "net/realtime/slow_network_notice.h"
#include "platform/gui/web_view.h"
#include "platform/os/format.h"
#include "quote/news/news_addresses.h"

namespace vexa {
namespace {

constexpr QSize kSize(393, 283);
// From the frame's bottom right corner.
constexpr QPoint kMargin(1, 16);

// Ends at 367, short of the close mark at 369, so a press on the mark does not begin a drag.
constexpr Rect kTitleStrip(0, 0, 367, 22);
constexpr Rect kCloseMark(369, 0, 391, 20);
// Reaches from the box over its caption, so that a click on the words toggles the tick too.
constexpr Rect kTickZone(7, 261, 95, 274);
constexpr Rect kTickBox(7, 261, 20, 274);
constexpr Rect kPage({6, 31}, QSize(377, 226));
constexpr Rect kPreviousButton({190, 259}, QSize(65, 20));
constexpr Rect kNextButton({320, 259}, QSize(65, 20));
constexpr int kTextIndent = 8;
constexpr int kCaptionGap = 3;
constexpr int kCrossInset = 6;

constexpr Color kFace = Rgb(231, 243, 248);
constexpr Color kTitleTop = Rgb(86, 156, 214);
constexpr Color kTitleBottom = Rgb(38, 104, 168);
constexpr Color kTickColor = Rgb(33, 161, 33);
// Three pixels thick, with its top edge along these.
constexpr QPoint kTickStroke[] = {{10, 266}, {12, 268}, {17, 263}};
constexpr int kTickThickness = 3;

std::vector<PopupMessageRecord> LoadMessages() {
  const Bytes content = ReadWholeFile(kPopupFile).value_or(Bytes());
  // A size that is not a whole number of records means that the file cannot be read as such, so
  // nothing is shown. A missing file counts as empty and also gives no messages.
  if (content.size() % sizeof(PopupMessageRecord) != 0) return {};
  return ByteView(content).ReadUpTo<PopupMessageRecord>();
}

void PaintTitle(Canvas& canvas) {
  canvas.VerticalGradient({0, 0, kSize.width(), kTitleStrip.bottom}, kTitleTop, kTitleBottom);
  canvas.Text(kTitleStrip.Adjusted(kTextIndent, 0, 0, 0), u"系统消息", Color::kWhite, kTextVCenter);
  // Leaves a square from (376, 7) to (384, 15), so that both strokes of the cross run at 45
  // degrees.
  const Rect cross = kCloseMark.Inset(kCrossInset + 1, kCrossInset).Moved(0, 1);
  const Pen pen(Color::kWhite, 2, LineStyle::kSolid, Ink::kSmooth);
  canvas.Line(cross.left, cross.top, cross.right, cross.bottom, pen);
  canvas.Line(cross.left, cross.bottom, cross.right, cross.top, pen);
}

}  // namespace

// current_ is derived from messages_, so messages_ has to be declared before it: members are
// initialised in the order of declaration, not of this list. The tick starts set if the notice is
// already silenced.
TQQMsgDlg::TQQMsgDlg(QWidget& frame, MessageSubtype kind)
    : QWidget(&frame, Qt::Tool | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint),
      kind_(kind),
      messages_(LoadMessages()),
      current_(messages_.empty() ? -1 : 0),
      not_again_today_(IsSlowNetworkNoticeSilenced()),
      browser_(Make<WebView>("CppWebBrowser1")) {
  setObjectName("QQMsgDlg");
  // Closing deletes the window, so it must be created with new and not used after close().
  setAttribute(Qt::WA_DeleteOnClose);
  browser_->ForbidBoxes();
  LayOut();
  // Needs the size that LayOut has fixed. For a frame of 1000 by 700 at the origin, the window
  // goes to x = 1000 - 393 - 1 = 606 and y = 700 - 283 - 16 = 401.
  move(frame.pos() + QPoint(frame.width() - width(), frame.height() - height()) - kMargin);
  ShowCurrentMessage();
}

void TQQMsgDlg::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  canvas.Box(rect(), kFace, kTitleBottom);
  // Drawn one pixel outside the page, as the browser covers everything within it.
  canvas.Frame(kPage.Inset(-1), kFieldBorder);
  PaintTitle(canvas);
  if (HasTickBox()) PaintTickBox(canvas);
}

void TQQMsgDlg::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton || !kTitleStrip.Contains(event->pos())) return;
  drag_.Begin(*this, HitZone::kCaption, event->globalPosition().toPoint());
}

void TQQMsgDlg::mouseMoveEvent(QMouseEvent* event) {
  if (drag_.active()) drag_.MoveTo(event->globalPosition().toPoint());
}

void TQQMsgDlg::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return;
  // Tested first, so that a drag that ends over the close mark or the tick box does not set it
  // off.
  if (drag_.active()) {
    drag_.End();
  } else if (kCloseMark.Contains(event->pos())) {
    close();
  } else if (HasTickBox() && kTickZone.Contains(event->pos())) {
    not_again_today_ = !not_again_today_;
    // The caption looks the same either way, so the box alone is repainted.
    update(kTickBox);
  }
}

void TQQMsgDlg::closeEvent(QCloseEvent*) {
  // Writes only if the tick is set and the silence is not yet recorded. Ticking and unticking
  // before closing therefore leaves no trace.
  if (!HasTickBox() || !not_again_today_ || IsSlowNetworkNoticeSilenced()) return;
  SilenceSlowNetworkNotice();
}

void TQQMsgDlg::LayOut() {
  const auto place = [this](QWidget* widget, const Rect& rect) {
    widget->setParent(this);
    widget->setFixedSize(rect.Size());
    widget->move(rect.TopLeft());
  };
  setFixedSize(kSize);
  SetBackground(*this, kFace);
  place(browser_, kPage);
  place(previous_, kPreviousButton);
  place(next_, kNextButton);
  // Fills the gap between the buttons, from x = 190 + 65 = 255 to 320.
  place(counter_, {kPreviousButton.right, kNextButton.top, kNextButton.left, kNextButton.bottom});
  counter_->setAlignment(Qt::AlignCenter);
}

// Checks no bounds itself; it relies on ShowCurrentMessage having disabled the button at either
// end.
void TQQMsgDlg::Step(int by) {
  current_ += by;
  ShowCurrentMessage();
}

void TQQMsgDlg::ShowCurrentMessage() {
  const QString server = NewsServerAddress();
  // Without a server no page is loaded, but the buttons and the counter are still updated. With no
  // messages, current_ is -1: both buttons are disabled and the counter reads "0/0".
  if (!server.isEmpty() && current_ >= 0) {
    browser_->Navigate(server + u'/' + messages_[current_].page.ToQString());
  }
  next_->setEnabled(current_ + 1 < std::ssize(messages_));
  previous_->setEnabled(current_ > 0);
  counter_->setText(Format("%d/%d", current_ + 1, messages_.size()));
}

void TQQMsgDlg::PaintTickBox(Canvas& canvas) const {
  canvas.Box(kTickBox, Color::kWhite, kTitleBottom);
  canvas.Text(kTickBox.right + kCaptionGap, kTickBox.top, u"今日不再提示", Color::kBlack);
  if (!not_again_today_) return;
  // The same stroke is drawn three times, each one pixel lower, so its left end covers y = 266 to
  // 268.
  for (int i = 0; i < kTickThickness; ++i) {
    const QPoint down(0, i);
    canvas.Polyline({kTickStroke[0] + down, kTickStroke[1] + down, kTickStroke[2] + down},
                    kTickColor);
  }
}

}  // namespace vexa
