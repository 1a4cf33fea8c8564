#include <gmock/gmock.h>

#include "core/settings/configure_mgr.h"
#include "net/info/local_files.h"
#include "platform/gui/web_view.h"
#include "platform/os/clock.h"
#include "quote/news/link_text.h"
#include "quote/news/popup_message_window.h"
#include "quote/news/system_message_dialog.h"
#include "support/core/core_home.h"
#include "support/gui/desktop_browser.h"
#include "support/platform/scripted_prompts.h"
#include "support/platform/waiting.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

class MessageWindows : public testing::Test {
 protected:
  MessageWindows() {
    frame_.setGeometry(50, 40, 700, 500);
    ShowActive(frame_);
  }

  // Relies on frame_ holding a single dialog, as findChild returns the first one it meets. Opening
  // another message must therefore replace the one before.
  QDialog& Open(SystemMessage message) {
    TSysMsgDlg::Open(frame_, message, "公告");
    DrainEvents();
    ShowActive(*frame_.findChild<QDialog*>());
    return *frame_.findChild<QDialog*>();
  }

  // The window is never deleted here: closing it destroys it once events are drained. A test that
  // looks at it after that has to hold it in a QPointer.
  QWidget& Pop(MessageSubtype kind) {
    auto* window = new TQQMsgDlg(frame_, kind);
    window->show();
    return *window;
  }

  static void ClickAt(QTextEdit& text, const QString& word) {
    QTextCursor cursor(text.document());
    // Two characters into the word, so that the click lands inside it and not on its edge.
    cursor.setPosition(static_cast<int>(text.toPlainText().indexOf(word)) + 2);
    Click(*text.viewport(), text.cursorRect(cursor).center());
  }

  CoreHome home_;
  ScriptedPrompts prompts_;
  DesktopBrowser desktop_;
  QWidget frame_;
};

TEST_F(MessageWindows, TheAdvertisementsFirstLineMayNameAPage) {
  // An address line with nothing after the marker is dropped and gives no link. A marker in small
  // letters is ordinary text and stays, and so does <b>, as the text is not read as markup.
  const struct {
    const char* file;
    const char* text;
    bool has_link;
  } cases[] = {
      {"URL:\r\n正文", "正文", false},
      {"url:a.example\r\n<b>正文", "url:a.example\n<b>正文", false},
      {"URL:a.example/x\r\n正文", "正文", true},
  };
  for (const auto& [file, text, has_link] : cases) {
    WriteText("tradead.txt", file);
    QDialog& box = Open(SystemMessage::kTradeAdvertisement);
    EXPECT_EQ(box.findChild<QTextEdit*>()->toPlainText(), text);
    EXPECT_EQ(box.findChild<QWidget*>("XPButton2")->isVisible(), has_link);
  }
  ASSERT_EQ(frame_.findChildren<QDialog*>().size(), 1);
  Click(*frame_.findChild<QWidget*>("XPButton2"));
  EXPECT_EQ(desktop_.opened, QStringList("http://a.example/x"));

  // The button can be clicked for a file address too, but it ends in a message, and the count of
  // opened pages stays at one.
  WriteText("tradead.txt", "URL:file:///etc/passwd");
  Click(*Open(SystemMessage::kTradeAdvertisement).findChild<QWidget*>("XPButton2"));
  EXPECT_EQ(desktop_.opened.size(), 1);
  EXPECT_EQ(prompts_.TakeTexts(), QStringList("无法启动浏览器。  "));
}

TEST_F(MessageWindows, TheDisclaimerOpensItsWebLinksAndWaitsToBeAcknowledged) {
  // The first link ends before the Chinese full stop. The file address does nothing when clicked,
  // and the last one runs past 500 characters, which is too long to open.
  WriteText("notice.txt", Gbk("见www.a.example/x。\nfile:///etc/passwd\nhttps://b.example/" +
                              QString(500, u'x')));
  const QPointer<QDialog> box = &Open(SystemMessage::kDisclaimer);
  for (const char* word : {"www", "file", "https"}) ClickAt(*box->findChild<QTextEdit*>(), word);
  EXPECT_EQ(desktop_.opened, QStringList("http://www.a.example/x"));
  EXPECT_EQ(prompts_.TakeTexts(), QStringList("链接地址太长。  "));

  // Escape must leave the notice open. Button1 closes it, and the dialog is destroyed once events
  // are drained.
  PressKey(Qt::Key_Escape);
  ASSERT_TRUE(box && box->isVisible());
  Click(*box->findChild<QWidget*>("Button1"));
  DrainEvents();
  EXPECT_TRUE(box.isNull());
}

TEST_F(MessageWindows, ThePopupPagesThroughWholeRecords) {
  const auto state = [](QWidget& window) {
    return std::tuple(window.findChild<QWidget*>("XPButton2")->isEnabled(),
                      window.findChild<QLabel*>("Label1")->text(),
                      window.findChild<QWidget*>("XPButton1")->isEnabled());
  };
  // Two pages come from 468 bytes, so a record takes 234. A file of 235 holds one record and a
  // stray byte, and it counts as none and not as one.
  WriteBytes(kPopupFile, Bytes(235));
  EXPECT_EQ(state(Pop(MessageSubtype::kPopups)), std::tuple(false, "0/0", false));

  WriteBytes(kPopupFile, Bytes(468));
  QWidget& window = Pop(MessageSubtype::kPopups);
  // The popup sits in the frame's lower right corner, 306 across and 201 down, which leaves 1
  // pixel at the right and 16 below a window of 393 by 283.
  EXPECT_EQ(window.pos(), frame_.pos() + QPoint(700 - 393 - 1, 500 - 283 - 16));
  EXPECT_EQ(state(window), std::tuple(false, "1/2", true));
  Click(*window.findChild<QWidget*>("XPButton1"));
  EXPECT_EQ(state(window), std::tuple(true, "2/2", false));
}

TEST_F(MessageWindows, OnlyATickedNetworkNoticeSilencesTheDay) {
  const FakeClock clock(FromCalendar({2026, 3, 10, 17}));
  ConfigureMgr& config = ConfigureMgr::GetInstance();
  // The setting is a date written as a number. A tick on 10 March stores 20260311, the following
  // day. Two clicks take the tick back and store nothing, an untouched window keeps the later date
  // of 20260401, and a click at the same spot in an ordinary popup has no effect.
  const struct {
    MessageSubtype kind;
    int blocked_until;
    int clicks;
    int afterwards;
  } cases[] = {
      {MessageSubtype::kPopups, 0, 1, 0},
      {MessageSubtype::kSlowNetwork, 0, 2, 0},
      {MessageSubtype::kSlowNetwork, 20260310, 1, 20260311},
      {MessageSubtype::kSlowNetwork, 20260401, 0, 20260401},
  };
  for (const auto& [kind, blocked_until, clicks, afterwards] : cases) {
    config.SetInt(ConfigFile::kSetting, "Parameter", "Networkblocked", blocked_until);
    const QPointer<QWidget> window = &Pop(kind);
    for (int i = 0; i < clicks; ++i) Click(*window, QPoint(90, 270));
    window->grab().save(ArtifactPath("network_notice.png"));
    Click(*window, QPoint(380, 10));
    DrainEvents();
    EXPECT_TRUE(window.isNull());
    EXPECT_EQ(config.GetInt(ConfigFile::kSetting, "Parameter", "Networkblocked", 0), afterwards);
  }
}

TEST_F(MessageWindows, ATickThatCannotBeSavedIsToldOf) {
  // This newer object receives the prompts in place of the fixture's, so the message is read from
  // it.
  ScriptedPrompts prompts;
  QWidget& window = Pop(MessageSubtype::kSlowNetwork);
  // Fails every write from the first one on, so a second attempt to save could not succeed either.
  // It is set up after the window has opened.
  const FileFault full(1, FileFault::Lasting::kFromThenOn);
  Click(window, QPoint(90, 270));
  window.close();
  EXPECT_EQ(prompts.TakeTexts(), QStringList("保存设置失败。  "));
}

TEST_F(MessageWindows, WithoutItsEngineAWebViewOffersTheDesktopsBrowser) {
  WebView view(&frame_, "missing.so");
  view.resize(frame_.size());
  view.show();
  view.Navigate("a.example/f10/0101.html");
  // The engine's failure is noticed only while events run, so the label has to be waited for.
  ASSERT_TRUE(WaitUntil([&] { return view.findChild<QLabel*>() != nullptr; }));
  EXPECT_EQ(view.findChild<QLabel*>()->text(), "无法加载内置浏览器。");
  Click(*view.findChild<QPushButton*>());
  EXPECT_EQ(desktop_.opened, QStringList("http://a.example/f10/0101.html"));
  // A posted form cannot be handed to the browser as a mere address, so the button that offers it
  // must go.
  view.PostForm("a.example/login", "token=1");
  EXPECT_FALSE(view.findChild<QPushButton*>()->isVisible());
}

}  // namespace
}  // namespace vexa
