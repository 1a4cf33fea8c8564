// Background pages and web news in the real browser.
#include <gmock/gmock.h>

#include <QDir>
#include <QFileInfo>
#include <QLibrary>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>

#include "marketdata/block/block_group.h"
#include "platform/gui/web_view.h"
#include "quote/table/quote_table.h"
#include "support/gui/desktop_browser.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"
#include "support/quote/web_user.h"
#include "support/shell/trade_user.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/user.h"
#include "views/modal_scope.h"
#include "views/panes/command_box.h"

namespace vexa {
namespace {

using sim_stock::kCopper;
using sim_stock::kGold;

// Each test gets a freshly started terminal and its simulator. The helpers look up the active view
// at every call, because opening a page or pressing Escape can put another view in its place; a
// reference kept across such a step may dangle.
class WebPagesJourney : public testing::Test {
 protected:
  void SetUp() override { ASSERT_TRUE(terminal_.Start()); }

  TMultiViewChild& view() { return terminal_.active_view(); }
  // The lookup result is dereferenced unchecked, so call this only while the active view holds a
  // WebView.
  WebView& browser() { return *view().findChild<WebView*>(); }

  // Needs a report as the active view: the cast to a reference throws std::bad_cast for any other
  // kind. The ASSERT leaves only this helper, and the calling test goes on.
  void Select(const SimStock& stock) {
    auto& table = dynamic_cast<TReport&>(view());
    ASSERT_TRUE(table.ShowBlock(Blocks().FindBlockIdByIdentity("SYSBLK_SHFE")));
    table.LocateStock(StoredStock(stock));
  }

  void Press(Qt::Key key) {
    PressKey(key);
    DrainEvents();
  }

  // The command is posted, not run at once, so the queue is drained before the caller looks at the
  // outcome.
  void Run(Msg pane_command) {
    view().PostToPage(pane_command);
    DrainEvents();
  }

  // Activating the last view makes view(), and with it Run and Press, act on the second pane.
  void OpenSecondPane() {
    Run(Msg::kSplitVertically);
    terminal_.page().views().back()->Activate();
  }

  // A page that has only just been painted may drop a click.
  bool ClicksThrough(int x, const QString& title) {
    // Each round clicks once and gives the title two seconds to change before clicking again. The
    // page may therefore see several clicks, and callers can't count on exactly one.
    return WaitUntil([&] {
      Click(browser(), QPoint(x, view().height() - 5));
      return WaitUntil([&] { return browser().Title() == title; }, std::chrono::seconds(2));
    });
  }

  // Samples one pixel, 5 in from the left and 5 up from the bottom, and polls it because the page
  // is painted some time after it is asked for.
  bool Paints(Color color) {
    return WaitUntil([&] { return ColorAt(view(), 5, view().height() - 5) == color; });
  }

  Terminal terminal_;
  // Bound to a part of terminal_, so it has to be declared after it.
  TestSimulator& simulator_ = terminal_.simulator();
};

// The server's charset changes between the rounds, so a Chinese title has to be decoded correctly
// both ways. The second round can call Select only because Escape has brought the report back.
TEST_F(WebPagesJourney, F10ShowsTheProductsPageAndEscReturnsToItsRow) {
  const struct {
    Charset charset;
    SimStock stock;
    const char* title;
  } cases[] = {{Charset::kGbk, kCopper, "沪铜 背景资料"}, {Charset::kUtf8, kGold, "沪金 背景资料"}};
  for (const auto& one : cases) {
    simulator_.With([&](Simulator& simulator) { simulator.web().SetCharset(one.charset); });
    Select(one.stock);
    Press(Qt::Key_F10);
    ASSERT_TRUE(ShowsPage(view(), one.title));
    Press(Qt::Key_Escape);
    ASSERT_EQ(view().type(), ViewType::kReport);
    EXPECT_EQ(view().attr().stock, StoredStock(one.stock));
  }
}

TEST_F(WebPagesJourney, TheCommandBoxStaysAboveAPageWhichGoesWithItsInstrument) {
  simulator_.ServePage("/f10/0101.html", {"<body bgcolor=blue>"});
  Select(kCopper);
  Press(Qt::Key_F10);
  ASSERT_TRUE(Paints(Color::kBlue));
  TMVCmdBox& box = view().command_box();
  // Two separate checks that the box is on top: the widget found at its centre is the box itself,
  // and its own pixel is white although the page is blue.
  EXPECT_EQ(view().childAt(box.geometry().center()), &box);
  EXPECT_EQ(ColorAt(box, 7, 7), Color::kWhite);

  // The euro has no blue page, so white shows that the page followed the instrument.
  view().Notify({.code = NoticeCode::kShowStock, .stock = StoredStock(sim_stock::kEuro)});
  EXPECT_TRUE(Paints(Color::kWhite));

  // The script has to exist before the right click, since it picks the entry from the menu which
  // that click opens.
  const auto go_back = [this] {
    ModalScript script;
    script.OnMenu({"后退"});
    Click(browser(), {}, Qt::RightButton);
    DrainEvents();
  };
  // The first step back goes from the euro's page to copper's blue one, the second leaves the
  // pages for the report.
  go_back();
  EXPECT_TRUE(Paints(Color::kBlue)) << "what cannot be traded was only looked at";
  go_back();
  EXPECT_TRUE(WaitUntil([&] { return view().type() == ViewType::kReport; }));
}

TEST_F(WebPagesJourney, QuotesFlowWhileAPageHangs) {
  Select(kCopper);
  OpenSecondPane();
  simulator_.StallPages();
  Run(Msg::kShowNews);
  // Only a request that has arrived proves that the page is hanging; a price pushed earlier would
  // prove nothing.
  ASSERT_TRUE(WaitUntil([&] { return !simulator_.WebRequests().empty(); }));
  EXPECT_TRUE(simulator_.WebRequests()[0].target.startsWith("/news?"));

  ASSERT_TRUE(terminal_.WaitForStream(kCopper));
  simulator_.PushPrice(kCopper, simulator_.Quote(kCopper).last + 10);
  EXPECT_TRUE(WaitUntil([&] { return StoreHasQuote(simulator_, kCopper); }));
  // The hint is still up, so the quote came through while the page was unfinished.
  EXPECT_TRUE(view().findChild<QWidget*>("HINT")->isVisible());
}

TEST_F(WebPagesJourney, WebNewsTakesTheKeyboardButForEscAndHasNoMenu) {
  // Kept as a reference because view() means the news pane once the second pane is active.
  TMultiViewChild& table = view();
  OpenSecondPane();
  Run(Msg::kShowNews);
  TMultiViewChild& news = view();
  ASSERT_TRUE(ShowsPage(news, "期市快讯"));
  EXPECT_TRUE(WaitUntil([&] { return news.findChild<QWidget*>("HINT")->isHidden(); }));

  // ModalDialogOpen() follows the active pane here, with no dialog involved: false after a click
  // on the table, true once the news is active, false again after Escape.
  Click(table);
  EXPECT_FALSE(ModalDialogOpen());
  // Holds no steps, as the right click should only activate the pane and raise no menu.
  const ModalScript no_menu;
  Click(news, {}, Qt::RightButton);
  DrainEvents();
  EXPECT_TRUE(news.active());
  EXPECT_TRUE(ModalDialogOpen());

  Press(Qt::Key_Escape);
  EXPECT_NE(view().type(), ViewType::kNews);
  EXPECT_FALSE(ModalDialogOpen());
}

// The page sets a cookie each time it loads. Within one session the first visit sends none and the
// second sends login=1; the second account has to start with none again, which gives the four
// values expected at the end.
TEST_F(WebPagesJourney, TheBankKnowsNobodyFromAnEarlierSession) {
  simulator_.ServePage("/bank/transfer",
                       {"<title>bank</title><script>document.cookie = 'login=1'</script>"});
  terminal_.frame().showNormal();
  terminal_.frame().resize(1100, 780);
  std::vector<QByteArray> cookies;
  for (const char* account : {"8801", "8802"}) {
    ASSERT_TRUE(LogInThroughWindow(terminal_, TradeStage::kTrading, account));
    for (int visit = 0; visit < 2; ++visit) {
      // Counted before the page is chosen, so that the wait below is for this visit's request and
      // not for an earlier one.
      const size_t before = simulator_.WebRequests().size();
      ChooseTradePage(terminal_, TradePage::kBank);
      ASSERT_TRUE(WaitUntil([&] { return simulator_.WebRequests().size() > before; }));
      ASSERT_TRUE(
          WaitUntil([&] { return Shown<WebView>(terminal_, "CppWebBrowser1").Title() == "bank"; }));
      cookies.push_back(simulator_.WebRequests().back().cookie);
      // Leaving for another page makes the next choice of the bank a new visit with a request of
      // its own.
      ChooseTradePage(terminal_, TradePage::kHelp);
    }
    SessionOf(terminal_).Close();
  }
  EXPECT_THAT(cookies, testing::ElementsAre("", "login=1", "", "login=1"));
}

// The page asks two questions as it loads and shows both answers as its title, joined by a comma.
// Locking during the first has to turn both into false without a second dialog, for which no step
// is scripted.
TEST_F(WebPagesJourney, TheBankAsksNobodyWhileTheTerminalIsLocked) {
  simulator_.ServePage("/bank/transfer", {"<script>onload = () => {"
                                          "  document.title = [confirm('1'), confirm('2')]"
                                          "}</script>"});
  terminal_.frame().showNormal();
  terminal_.frame().resize(1100, 780);
  ASSERT_TRUE(LogInThroughWindow(terminal_));
  ModalScript script;
  // Goes by way of the help page so that the bank's page loads, and asks, anew. The title has a
  // comma only when both questions are answered.
  const auto answers = [&] {
    ChooseTradePage(terminal_, TradePage::kHelp);
    ChooseTradePage(terminal_, TradePage::kBank);
    const auto& bank = *TradeWindowOf(terminal_).findChild<WebView*>("CppWebBrowser1");
    EXPECT_TRUE(WaitUntil([&] { return script.finished() && bank.Title().contains(u','); }));
    return bank.Title();
  };
  script.OnDialog([&](QDialog&) { SessionOf(terminal_).Lock(); });
  EXPECT_EQ(answers(), "false,false");
  ASSERT_TRUE(SessionOf(terminal_).Unlock(Gbk(kTraderPassword)));
  for (int box = 0; box < 2; ++box) script.OnDialogPress("确定");
  EXPECT_EQ(answers(), "true,true");
}

// A click at x follows link x / 100 - 1, so 300 follows links[2], the mailto one. The title is set
// to x first, which tells ClicksThrough that the click arrived even when the link leads nowhere.
// The body fills the window's height so that clicks near the bottom edge hit it.
TEST_F(WebPagesJourney, LinksLeadToWebPagesOnly) {
  WriteText("secret.html", "<title>secret</title>");
  const QString secret =
      QUrl::fromLocalFile(QFileInfo("secret.html").absoluteFilePath()).toString();
  const QString page = R"(<body bgcolor=blue style="height: 100vh">
      <a href="%1"></a><a target=_blank href="%1"></a><a href="mailto:a@b.example"></a>
      <a target=_blank href="http://a.example/"></a><a href="0109.html"></a>
      <script>
        onmouseup = ({x}) => { document.title = x; document.links[x / 100 - 1].click(); };
      </script>)";
  simulator_.ServePage("/f10/0101.html", {page.arg(secret).toUtf8()});
  DesktopBrowser desktop;
  Select(kCopper);
  Press(Qt::Key_F10);
  ASSERT_TRUE(Paints(Color::kBlue));
  // The first four links have to leave the page where it is: the title stays at the number
  // clicked.
  for (const int x : {100, 200, 300, 400}) ASSERT_TRUE(ClicksThrough(x, QString::number(x)));
  ASSERT_TRUE(ClicksThrough(500, "沪金 背景资料"));
  // Each() also holds for an empty list, hence the check that something was opened. The number is
  // left open because ClicksThrough may click more than once.
  EXPECT_THAT(desktop.opened, AllOf(Not(testing::IsEmpty()), testing::Each("http://a.example/")));

  browser().GoBack();
  EXPECT_TRUE(Paints(Color::kBlue));
  browser().GoForward();
  EXPECT_TRUE(ShowsPage(view(), "沪金 背景资料"));

  // Neither a local file nor a script is accepted as an address, even when the program itself asks
  // for it.
  for (const QString& address : {secret, QString("javascript:document.title='run'")}) {
    browser().Navigate(address);
    EXPECT_TRUE(browser().address().isEmpty());
  }
}

// The body has to arrive byte for byte: %2B is neither decoded nor encoded a second time. The last
// field is the cookie, empty on a first request.
TEST(WebView, PostsAForm) {
  const TempHome home;
  TestSimulator simulator;
  WebView view;
  view.PostForm(simulator.web_host().ToQString() + "/login", "user=1&token=%2B");
  ASSERT_TRUE(WaitUntil([&] { return !simulator.WebRequests().empty(); }));
  EXPECT_THAT(simulator.WebRequests()[0],
              testing::FieldsAre("POST", "/login", "application/x-www-form-urlencoded",
                                 "user=1&token=%2B", ""));
}

// Uses a WebView without a terminal around it. /form submits itself on loading, so opening it ends
// on /done with one POST already counted.
class FormPages : public testing::Test {
 protected:
  FormPages() {
    simulator_.ServePage("/form", {"<title>form</title><form method=post action=/done></form>"
                                   "<script>onload = () => document.forms[0].submit()</script>"});
    simulator_.ServePage("/done", {"<title>done</title>"});
    simulator_.ServePage("/plain", {"<title>plain</title>"});
    view_.show();
  }

  // The title is that of the page finally reached, which need not be the one at path: /form ends
  // as "done".
  void Open(const char* path, const char* title) {
    view_.Navigate(simulator_.web_host().ToQString() + path);
    ASSERT_TRUE(Shows(title));
  }
  bool Shows(const char* title) {
    return WaitUntil([&] { return view_.Title() == title; });
  }
  // As the page's menu does, with the question's answer if there is to be one.
  void Reload(const char* answer = nullptr) {
    // Without an answer the script stays empty, for reloads that should ask nothing. With one, it
    // has to be in place before the reload that raises the question.
    ModalScript script;
    if (answer) {
      script.OnDialog<QMessageBox>([answer](QMessageBox& box) {
        // Refusing is the default, so a stray Return sends nothing again.
        EXPECT_EQ(box.defaultButton()->text(), "取消");
        const auto has_answer = [answer](auto* button) { return button->text() == answer; };
        const QList<QAbstractButton*> buttons = box.buttons();
        (*std::ranges::find_if(buttons, has_answer))->click();
      });
    }
    ASSERT_TRUE(QMetaObject::invokeMethod(view_.focusProxy(), "reload"));
  }
  // Once the server has had that many such requests. More fail the next such step.
  testing::AssertionResult Came(const char* method, const char* path, int count) {
    const auto come = [&] {
      return std::ranges::count_if(simulator_.WebRequests(), [&](const WebRequest& request) {
        return request.method == method && request.target == path;
      });
    };
    // The result is ignored because the exact comparison below decides, and its message shows the
    // count reached.
    std::ignore = WaitUntil([&] { return come() >= count; });
    return testing::AssertionResult(come() == count) << come();
  }

  // Declared first, so the home exists before the simulator and the view and outlives both.
  const TempHome home_;
  TestSimulator simulator_;
  WebView view_;
};

// Keys go to the question at 600 and 1200 ms. Return follows at 1800 ms and leaves the answer
// false, or at 2200 ms and gives true; that is 600 or 1000 ms after the last key.
TEST_F(FormPages, WhatIsTypedElsewhereAnswersNoQuestionOfAPage) {
  simulator_.ServePage("/ask", {"<script>onload = () => document.title = confirm('1')</script>"});
  QLineEdit elsewhere;
  ShowActive(elsewhere);
  for (const bool has_looked_up : {false, true}) {
    SCOPED_TRACE(has_looked_up);
    ModalScript script;
    script.OnDialog([has_looked_up](QDialog& question) {
      ShowActive(question);
      FakeClock clock(UtcNow(), TickCount());
      for (const char* key : {"2", " "}) {
        clock.Advance(std::chrono::milliseconds(600));
        TypeText(key);
      }
      clock.Advance(std::chrono::milliseconds(has_looked_up ? 1000 : 600));
      PressKey(Qt::Key_Return);
    });
    Open("/ask", has_looked_up ? "true" : "false");
  }
}

// Opening the form makes the first POST. Each pair of reloads adds exactly one, as the refused one
// sends nothing: 2 after the form, 3 after going back to it, 4 after the download.
TEST_F(FormPages, AReloadSendsWhatTheUserHasSentOnlyOnceHeAgrees) {
  Open("/form", "done");
  Reload("取消");
  Reload("确定");
  ASSERT_TRUE(Came("POST", "/done", 2));

  Open("/plain", "plain");
  view_.GoBack();
  ASSERT_TRUE(WaitUntil([&] { return view_.Title() != "plain"; }));
  Reload("取消");
  Reload("确定");
  EXPECT_TRUE(Came("POST", "/done", 3));

  // A download leaves the page where it is.
  simulator_.ServePage("/receipt", {.body = "1", .content_type = "application/zip"});
  view_.Navigate(simulator_.web_host().ToQString() + "/receipt");
  // Without this wait the reload could overtake the download and show nothing about it.
  ASSERT_TRUE(Came("GET", "/receipt", 1));
  Reload("取消");
  Reload("确定");
  EXPECT_TRUE(Came("POST", "/done", 4));
}

// After the redirect the page shown came by GET, so reloading it repeats only that. The second
// part reloads a form posted by the program rather than by the user, and that is sent again
// unasked.
TEST_F(FormPages, AnyOtherPageIsReloadedWithoutAQuestion) {
  simulator_.ServePage("/done", {.moved_to = "/plain"});
  Open("/form", "plain");
  Reload();
  EXPECT_TRUE(Came("GET", "/plain", 2));

  simulator_.ServePage("/token", {"<title>token</title>"});
  view_.PostForm(simulator_.web_host().ToQString() + "/token", "user=1");
  ASSERT_TRUE(Shows("token"));
  Reload();
  EXPECT_TRUE(Came("POST", "/token", 2));
}

// Searches the files mapped into this process, as Linux lists them. An unreadable list counts as
// not loaded.
bool HasLoaded(const char* library) {
  QFile maps("/proc/self/maps");
  return maps.open(QFile::ReadOnly) && maps.readAll().contains(library);
}

bool EngineIsLoaded() { return HasLoaded("WebEngine"); }

// Also fails if the engine is there before any page was asked for, which is the point of the test.
bool LoadsTheEngineForTheFirstPage() {
  Terminal terminal;
  if (!terminal.Start() || EngineIsLoaded()) return false;
  terminal.active_view().PostToPage(Msg::kShowNews);
  return WaitUntil(EngineIsLoaded);
}

// In a process of its own, which no other test has had load it.
TEST(WebView, ItsEngineIsNotLoadedBeforeAPageIsShown) {
  // This style runs the test program afresh for the child, so libraries loaded by earlier tests
  // are not in it. The result travels back as the exit code, and _Exit skips all cleanup.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_EXIT(std::_Exit(LoadsTheEngineForTheFirstPage() ? 0 : 1), testing::ExitedWithCode(0), "");
}

bool ShowsAPageWithoutTheGraphicsDriver() {
  const TempHome home;
  TestSimulator simulator;
  simulator.ServePage("/plain", {"<title>plain</title>"});
  WebView view;
  view.show();
  view.Navigate(simulator.web_host().ToQString() + "/plain");
  // The driver is looked for only after the page has shown, when the engine has done its work; a
  // page that never shows fails as well.
  return WaitUntil([&] { return view.Title() == "plain"; }) && !HasLoaded("libGLX_");
}

// All else would wait for it.
TEST(WebView, ItsEngineLoadsNoGraphicsDriver) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_EXIT(std::_Exit(ShowsAPageWithoutTheGraphicsDriver() ? 0 : 1), testing::ExitedWithCode(0),
              "");
}

// An update replaces it while the terminal is open.
TEST(WebView, ItsEngineHasNoEntryForATerminalOfAnotherVersion) {
  QLibrary engine(QDir(QCoreApplication::applicationDirPath()).filePath("libvexa-web.so"));
  // Checked first because resolve() would also return null for a library that did not load.
  ASSERT_TRUE(engine.load()) << engine.errorString().toStdString();
  EXPECT_FALSE(engine.resolve("VexaCreateWebEnginePage"));
}

}  // namespace
}  // namespace vexa
