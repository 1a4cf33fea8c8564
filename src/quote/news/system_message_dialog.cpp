/*
 * Shows the disclaimer or the trade advertisement, each read from its text file, in a box that
 * takes the place of the one before. Open closes the earlier box and builds the new one, whose
 * constructor reads the text, splits off a link if it is the advertisement, and lays out the
 * buttons. The disclaimer can't be dismissed by the title bar or by Escape.
 */
#include "quote/news/system_message_dialog.h"

#include <QKeyEvent>
#include <QPointer>

#include "platform/os/files/file.h"
#include "quote/news/link_text.h"
#include "views/open_url.h"

namespace vexa {
namespace {

constexpr QSize kSystemMessageSize(512, 356);
constexpr char kDisclaimerFile[] = ".\\notice.txt";
constexpr char kAdvertisementFile[] = ".\\tradead.txt";
constexpr QStringView kLinkPrefix = u"URL:";

QString ReadMessage(const Path& file) {
  // A file that can't be read gives an empty text, and the box opens all the same.
  const Bytes content = ReadWholeFile(file).value_or(Bytes());
  return ByteView(content).ReadText().ToQString().replace("\r\n", "\n");
}

// Removes the first line if that names a page.
QString TakeLink(QString& text) {
  if (!text.startsWith(kLinkPrefix)) return {};
  const QString line = text.section(u'\n', 0, 0);
  // The extra one takes the line break too: "URL:abc\nHi" returns "abc" and leaves "Hi".
  text.remove(0, line.size() + 1);
  return line.mid(kLinkPrefix.size(), kMaxLinkLength);
}

}  // namespace

void TSysMsgDlg::Open(QWidget& owner, SystemMessage message, const QString& caption) {
  static QPointer<TSysMsgDlg> box;
  if (box) box->close();
  box = new TSysMsgDlg(owner, message, caption);
  box->show();
  box->raise();
  box->activateWindow();
}

TSysMsgDlg::TSysMsgDlg(QWidget& owner, SystemMessage message, const QString& caption)
    : Dialog(&owner, "SysMsgDlg", caption),
      must_be_acknowledged_(message == SystemMessage::kDisclaimer) {
  const bool disclaimer = message == SystemMessage::kDisclaimer;
  setAttribute(Qt::WA_DeleteOnClose);
  setWindowFlag(Qt::WindowStaysOnTopHint);
  if (must_be_acknowledged_) {
    // This replaces the whole set of flags, so staying on top has to be asked for again. With no
    // close hint among them, the title bar gets no close button.
    setWindowFlags(Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint |
                   Qt::WindowStaysOnTopHint);
  }

  QString text = ReadMessage(disclaimer ? kDisclaimerFile : kAdvertisementFile);
  const QString link = disclaimer ? QString() : TakeLink(text);
  auto* content = Make<LinkText>("XPRichEdit1");
  content->SetText(text);
  TXPButton* view = MakeButton("XPButton2", u"查看", this, [link] { OpenUrl(link); });
  TXPButton* done = MakeOkButton("Button1", disclaimer ? u"确定" : u"关闭");

  SetLayout(Column({Grow(content), Row({Stretch(), view, done})}), kSystemMessageSize);
  view->setVisible(!link.isEmpty());
  done->setFocus();
}

void TSysMsgDlg::keyPressEvent(QKeyEvent* event) {
  // Escape would reject the dialog, so it is swallowed here.
  if (!must_be_acknowledged_ || event->key() != Qt::Key_Escape) Dialog::keyPressEvent(event);
}

}  // namespace vexa
