/*
 * Finds the web addresses in a plain text and makes each an anchor that holds its own address. The
 * mouse handlers then ask which anchor is under the pointer, to open it or to change the cursor.
 * The interaction flags leave Qt's own link handling out, so links open through mousePressEvent
 * alone.
 */
#include "quote/news/link_text.h"

#include <QMouseEvent>
#include <QRegularExpression>

#include "platform/os/prompt.h"
#include "views/open_url.h"

namespace vexa {
namespace {

// An address ends with its ASCII characters, but for the punctuation of the sentence around it.
const QRegularExpression& LinkPattern() {
  // The middle part takes printable ASCII except blanks, double quotes and angle brackets. The
  // last character must be of the narrower set, so a link that ends in "/b)." gives back the
  // bracket and the full stop and ends at the b.
  static const QRegularExpression pattern(R"(\b(https?://|www\.)[!#-;=?-~]*[\w/=#&])",
                                          QRegularExpression::CaseInsensitiveOption);
  return pattern;
}

}  // namespace

LinkText::LinkText(QWidget* parent) : TXPRichEdit(parent) {
  setReadOnly(true);
  setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
  setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
  // Without tracking, moves arrive only while a button is down, and the cursor would not change
  // over a link.
  viewport()->setMouseTracking(true);
}

void LinkText::SetText(const QString& text) {
  setPlainText(text);
  QTextCharFormat link;
  link.setAnchor(true);
  link.setFontUnderline(true);
  link.setForeground(palette().link());
  QTextCursor cursor(document());
  // Searches the document's text and not the argument, because a "\r\n" becomes a single break
  // there and later offsets would be wrong.
  for (const QRegularExpressionMatch& match : LinkPattern().globalMatch(toPlainText())) {
    link.setAnchorHref(match.captured());
    cursor.setPosition(static_cast<int>(match.capturedStart()));
    cursor.setPosition(static_cast<int>(match.capturedEnd()), QTextCursor::KeepAnchor);
    cursor.mergeCharFormat(link);
  }
}

void LinkText::mousePressEvent(QMouseEvent* event) {
  const QString link = anchorAt(event->pos());
  // Presses that open a link or warn do not reach the base class, so they start no selection.
  if (link.isEmpty() || event->button() != Qt::LeftButton) {
    TXPRichEdit::mousePressEvent(event);
  } else if (link.size() > kMaxLinkLength) {
    ShowWarning("链接地址太长。  ", "错误");
  } else {
    OpenUrl(link);
  }
}

void LinkText::mouseMoveEvent(QMouseEvent* event) {
  TXPRichEdit::mouseMoveEvent(event);
  viewport()->setCursor(anchorAt(event->pos()).isEmpty() ? Qt::IBeamCursor
                                                         : Qt::PointingHandCursor);
}

}  // namespace vexa
