/*
 * Adds to the link text the ways to leave, copy, save and print an item. Leaving is only
 * signalled, by Escape, Return, a double click or the menu, and the owner brings the list back.
 * Copying and saving both work on the plain text.
 */
#include "quote/news/list/news_article_pane.h"

#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QTextDocumentFragment>

#include "platform/gui/file_dialog.h"
#include "platform/gui/keys.h"
#include "platform/os/clock.h"
#include "platform/os/files/file.h"
#include "platform/os/prompt.h"
#include "quote/news/info_view.h"
#include "ui/window/menu_item.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

constexpr uint32_t kDoubleClickTicks = 300;

QString AskForTextFile(QWidget& owner) {
  const ModalScope modal;
  auto* dialog = new QFileDialog(&owner);
  dialog->setAcceptMode(QFileDialog::AcceptSave);
  // Added to a name that is typed without an extension.
  dialog->setDefaultSuffix("txt");
  return ChooseFile(dialog);
}

}  // namespace

NewsArticlePane::NewsArticlePane(InfoView& view) : view_(view) {
  setObjectName("RichEdit1");
  setFrameShape(QFrame::NoFrame);
}

void NewsArticlePane::keyPressEvent(QKeyEvent* event) {
  const VirtualKey key = ToVirtualKey(*event);
  if (key != VirtualKey::kEscape && key != VirtualKey::kReturn) {
    return LinkText::keyPressEvent(event);
  }
  Q_EMIT Left();
}

void NewsArticlePane::mousePressEvent(QMouseEvent* event) {
  view_.Activate();
  if (event->button() == Qt::LeftButton) {
    // Qt's double-click event is forwarded here as well, so the time between two left presses
    // decides. The first press has no predecessor and cannot count as a double click.
    const std::optional<uint32_t> before = std::exchange(last_click_, TickCount());
    // Unsigned subtraction stays right when the tick count wraps: from 0xFFFFFFF0 to 0x10 is 32
    // ticks.
    if (before && *last_click_ - *before < kDoubleClickTicks) return Q_EMIT Left();
  }
  LinkText::mousePressEvent(event);
}

void NewsArticlePane::contextMenuEvent(QContextMenuEvent* event) {
  TPopupMenu menu(this);
  menu.SetName("PopupMenu2");
  menu.Add(InfoView::kBackCaption, [this] { Q_EMIT Left(); }).SetName("N8");
  menu.AddSeparator();
  menu.Add("复制(&C)", [this] { Copy(); }).SetName("N3");
  menu.Add("另存为(&A)", [this] { SaveAs(); }).SetName("N4");
  menu.AddSeparator();
  menu.Add("打印(&P)", [this] { view_.Print(); }).SetName("N7");
  view_.AddLinkItem(menu).SetName("NMSGS1");
  menu.Popup(event->globalPos());
}

// As plain text, since the theme's colour might be invisible where it is pasted.
void NewsArticlePane::Copy() const {
  // The fragment's plain text has ordinary line breaks, where selectedText() would have paragraph
  // separators. With nothing selected, the whole item is copied.
  const QString selected = textCursor().selection().toPlainText();
  QApplication::clipboard()->setText(selected.isEmpty() ? toPlainText() : selected);
}

void NewsArticlePane::SaveAs() {
  const QString file = AskForTextFile(*this);
  // No file was chosen, which is not an error.
  if (file.isEmpty()) return;
  // Every line ends with "\r\n", the last one too: the lines a and b are saved as "a\r\nb\r\n".
  const Gbk text(Lines().join("\r\n") + "\r\n");
  if (!SaveFile(file, ByteView(text))) ShowError("保存文件失败。");
}

}  // namespace vexa
