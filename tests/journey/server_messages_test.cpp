// What the server and the broker have to say, on its way to the screen.
#include <gmock/gmock.h>

#include <QTextEdit>

#include "core/settings/configure_mgr.h"
#include "core/version.h"
#include "net/info/info_events.h"
#include "platform/gui/web_view.h"
#include "platform/os/files/profile_files.h"
#include "quote/news/list/news_list_face.h"
#include "quote/news/list/news_type_chooser.h"
#include "shell/menus/frame_menus.h"
#include "shell/status_bar/frame_status_bar.h"
#include "shell/status_bar/news_ticker.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"
#include "support/quote/filled_news_index.h"
#include "support/quote/web_user.h"
#include "support/shell/terminal.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

// Plays messages from a simulated server and broker into a running terminal and checks what the
// user gets to see: pop-up pages, prompts, ticker headlines, news lists and the disclaimer box.
// Some messages go through the simulator and arrive over the connection, so the tests wait for
// their effect. Others are sent straight to the frame's handle and are checked right after.
// Settings that shape the screen are written before the terminal starts, and a restart shows what
// has been stored.
class ServerMessagesJourney : public testing::Test {
 protected:
  QList<QWidget*> Popups() { return terminal_.frame().findChildren<QWidget*>("QQMsgDlg"); }

  // Waits for the one pop-up window to turn to that page.
  bool PopsUp(const QString& path) {
    // Events are drained at each poll so that the window can open and load in between. The size
    // test comes first because indexing an empty list is not allowed, and exactly one means that a
    // second page must not leave two windows.
    return WaitUntil([&] {
      DrainEvents();
      return Popups().size() == 1 && Popups()[0]->isVisible() &&
             Popups()[0]->findChild<WebView*>()->address().path() == path;
    });
  }

  void UseNewsList() {
    ConfigureMgr::GetInstance().SetInt(ConfigFile::kSetting, "News", "WebNews", 0);
  }

  TVXPageTab& OpenKindRow() {
    // The message is only posted, so the events must run before the tab row can be looked up. The
    // result is dereferenced: the row has to exist by then.
    terminal_.active_view().PostToPage(Msg::kShowNews);
    DrainEvents();
    return *terminal_.active_view().findChild<TVXPageTab*>("SearchPageTab");
  }

  Terminal terminal_;
  // Refers into terminal_, which therefore has to be declared, and so built, first.
  TestSimulator& simulator_ = terminal_.simulator();
};

TEST_F(ServerMessagesJourney, TextsAndPopupsReachTheScreen) {
  // Sent before the terminal runs, so the page has to be kept until there is a connection to bring
  // it.
  simulator_.SendPopup("waiting.html");
  ASSERT_TRUE(terminal_.Start());
  ASSERT_TRUE(PopsUp("/news/waiting.html"));
  EXPECT_TRUE(ShowsPage(*Popups()[0], "系统公告"));

  // The text is taken as a page name below /news/, just as waiting.html became /news/waiting.html,
  // and so does not run as a script.
  simulator_.SendPopup("javascript:alert(1)");
  EXPECT_TRUE(PopsUp("/news/javascript:alert(1)"));

  simulator_.SendServerText("今晚没有夜盘。");
  ASSERT_TRUE(WaitUntil([&] { return !terminal_.prompts().shown().empty(); }));
  EXPECT_EQ(terminal_.prompts().TakeTexts(), QStringList("今晚没有夜盘。"));
}

TEST_F(ServerMessagesJourney, AServerCannotFloodTheUserWithTexts) {
  ASSERT_TRUE(terminal_.Start());
  const auto shown_of_many = [&] {
    for (int i = 0; i < 1000; ++i) Send(FrameHandle(), ServerTextArrived{"休市"});
    return terminal_.prompts().TakeTexts().size();
  };
  // Of 1000 texts in one burst 60 get through. Once 60 seconds have passed a second burst gets 60
  // again, so the allowance is renewed and not used up for good.
  EXPECT_EQ(shown_of_many(), 60);
  terminal_.PassSeconds(60);
  EXPECT_EQ(shown_of_many(), 60);
}

TEST_F(ServerMessagesJourney, ANoticeRecordsTheNewestVersionThatHasRun) {
  ASSERT_TRUE(terminal_.Start());
  const Path file = "..\\cfg\\Version.ini";
  const auto version_after_notice = [&] {
    // The file is read as soon as Send returns, so the notice has to be handled within the call.
    Send(FrameHandle(), MessagesArrived{MessageSubtype::kNotices});
    return GetProfileInt(file, "General", "AppVersion", 0);
  };
  EXPECT_EQ(version_after_notice(), static_cast<int>(ProgramVersionNumber()));
  // Stands for a newer program that ran here before. The notice must keep the larger number and
  // not put the running version over it.
  ASSERT_TRUE(WriteProfileString(file, "General", "AppVersion", "990000000"));
  EXPECT_EQ(version_after_notice(), 990000000);
  EXPECT_TRUE(Popups().isEmpty());
}

TEST_F(ServerMessagesJourney, AHeadlineRunsInTheTickerAndLeadsToItsPlaceInTheList) {
  UseNewsList();
  ASSERT_TRUE(terminal_.Start());
  const Headline sugar{4, 311, 130, "白糖进口增加"};
  const FilledNewsIndex index({sugar, {4, 311, 131, "棉花减产"}, {2, 311, 132, "沪铜库存下降"}});
  // The 1 given to ToRecord is the number by which the list knows this headline. It comes back
  // below as the data of the current row.
  Send(FrameHandle(), NewsLineArrived{sugar.ToRecord(1)});

  NewsTicker& ticker = terminal_.frame().status_bar().ticker();
  const QPoint right_end(ticker.width() - 2, 5);
  ASSERT_TRUE(WaitUntil([&] { return ticker.LineAt(right_end.x()) == "白糖进口增加"; }));
  Q_EMIT ticker.DoubleClicked(ticker.LineAt(right_end.x()));
  DrainEvents();
  const auto* list = terminal_.active_view().findChild<TXPListBox*>("NewsList");
  ASSERT_NE(list, nullptr);
  EXPECT_EQ(list->count(), 3);
  EXPECT_EQ(list->Data(list->currentRow()), 1);

  // Three headlines are in the index, so this one takes number 4. It must appear in row 0 of the
  // list that is already open.
  Send(FrameHandle(), NewsLineArrived{Headline{4, 311, 135, "豆粕走强"}.ToRecord(4)});
  EXPECT_EQ(list->Data(0), 4);
}

TEST_F(ServerMessagesJourney, TheChosenNewsKindsSurviveARestart) {
  UseNewsList();
  ASSERT_TRUE(terminal_.Start());
  const auto swap_first_kinds = [](const char* closing_button) {
    // Captures the pointer by value, because the script calls this after swap_first_kinds has
    // returned. The string literal itself lives on.
    return [closing_button](QDialog& chooser) {
      chooser.grab().save(ArtifactPath("news_kinds.png"));
      for (const char* name : {"Button2", "Button1", closing_button}) {
        chooser.findChild<QPushButton*>(name)->click();
      }
    };
  };
  const QStringList chosen = {"所有类型", "金属", "能源化工", "农产品", "金融期货", "交易所公告"};
  {
    // Belongs to a view of the running terminal, so the reference is kept in a block that ends
    // before the restart.
    TVXPageTab& kinds = OpenKindRow();
    ModalScript script;
    script.OnDialog<TSelNewsTypes>(swap_first_kinds("Button3"));
    PressKey(Qt::Key_A, Qt::ControlModifier);
    EXPECT_EQ(kinds.Titles(), chosen);

    script.OnMenu({"新闻类型"});
    // Makes the same moves as before but leaves by Button4. The titles after the restart are still
    // those of the first pass, so Button4 must discard what Button3 would keep.
    script.OnDialog(swap_first_kinds("Button4"));
    Click(kinds, {}, Qt::RightButton);
  }
  ASSERT_TRUE(terminal_.Restart());
  EXPECT_EQ(OpenKindRow().Titles(), chosen);
}

TEST_F(ServerMessagesJourney, TheHelpMenuShowsTheDisclaimer) {
  ASSERT_TRUE(terminal_.Start());
  terminal_.frame().menus().Item(MenuId::kDisclaimer).Click();
  // No dialog was scripted, so the click has to return while the box is still open.
  auto* box = terminal_.frame().findChild<QDialog*>("SysMsgDlg");
  ASSERT_NE(box, nullptr);
  EXPECT_EQ(box->windowTitle(), "免责公告");
  EXPECT_TRUE(box->findChild<QTextEdit*>()->toPlainText().contains("不构成任何投资建议"));
  box->grab().save(ArtifactPath("disclaimer.png"));
}

}  // namespace
}  // namespace vexa
