/*
 * Drives the news view as a user would, through tabs, the search box, keys, menus and dialogs, and
 * checks the rows that result. The fixture fills the index with three headlines and opens the view
 * on them; messages sent to the view's handle stand for arriving news. The list and the article
 * pane share one place, and Escape leads from the article to the list and from the list to another
 * view. Dialog answers are scripted before the click that opens the dialog, because that click
 * does not return until the dialog closes.
 */
#include <gmock/gmock.h>

#include <QApplication>
#include <QClipboard>
#include <QFileDialog>

#include "core/settings/configure_mgr.h"
#include "marketdata/calendar/display_zone.h"
#include "platform/gui/print_job.h"
#include "quote/news/list/news_article_pane.h"
#include "quote/news/list/news_list_face.h"
#include "quote/news/news_view.h"
#include "support/gui/modal_script.h"
#include "support/marketdata/test_store.h"
#include "support/platform/scripted_prompts.h"
#include "support/platform/waiting.h"
#include "support/quote/filled_news_index.h"
#include "support/ui/user.h"
#include "support/views/test_page.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

// Among the shipped display zones.
constexpr int kBeijing = 1;

ViewFactory NewsOnly() {
  ViewFactory kinds;
  kinds.Register<TMsgForm>(ViewType::kNews);
  return kinds;
}

class NewsList : public testing::Test {
 protected:
  // The members are already built here, so the view finds the store and the index filled. The
  // setting and the display zone come before Show because the view is to open under them.
  NewsList() {
    ConfigureMgr::GetInstance().SetInt(ConfigFile::kSetting, "News", "WebNews", 0);
    CReferMgr::GetInstance().SelectReference(kBeijing);
    view_ = &page_.Show(DefaultViewAttr(ViewType::kNews));
    ShowActive(page_.window());
  }

  template <typename Control>
  Control& Find(const char* name) {
    return *view_->findChild<Control*>(name);
  }
  TXPListBox& list() { return Find<TXPListBox>("NewsList"); }

  void ClickTab(const char* row_name, int index) {
    auto& row = Find<TVXPageTab>(row_name);
    Click(row, row.TabRect(index).Center());
  }

  QStringList Lines() {
    QStringList lines;
    for (int row = 0; row < list().count(); ++row) lines.append(list().Text(row));
    return lines;
  }

  std::vector<qint64> Ids() {
    std::vector<qint64> ids;
    for (int row = 0; row < list().count(); ++row) ids.push_back(list().Data(row));
    return ids;
  }

  // The order of these members matters: the page is built after the store and the index it reads,
  // and destroyed before them.
  TestStore store_{TempHome::Content::kShipped};
  // The second is of the next day in Beijing.
  FilledNewsIndex index_{{{2, 914, 130, "沪铜库存下降"},
                          {2, 914, 1605, "黄金创新高", true},
                          {4, 915, 130, "白糖进口增加"}}};
  TestPage page_{NewsOnly()};
  TMultiViewChild* view_;
};

using testing::ElementsAre;

TEST_F(NewsList, ListsByKindBranchAndSearch) {
  // Times are stored in UTC and shown in Beijing time, so 16:05 on 9/14 becomes 0:05 on 9/15 and
  // the day line falls below it.
  EXPECT_EQ(Lines(), QStringList({"   9/15  9:30 白糖进口增加", "★ 9/15  0:05 黄金创新高",
                                  "               --- 9/14 ---", "   9/14  9:30 沪铜库存下降",
                                  "◇ 查看更多新闻..."}));
  ClickTab("SearchPageTab", 2);
  // Rows that are no headlines carry negative data: -3 is the day line and -2 the row that asks
  // for more.
  EXPECT_THAT(Ids(), ElementsAre(2, -3, 1, -2));
  view_->grab().save(ArtifactPath("news_list.png"));
  ClickTab("BranchPageTab", 1);
  EXPECT_THAT(Ids(), ElementsAre(1, -2));

  Click(Find<TXPComboBox>("ComboBox1"));
  EXPECT_TRUE(ModalDialogOpen());
  TypeText("黄金");
  PressKey(Qt::Key_Return);
  // A search result has no row for more. Return also closes the popup, gives the list the focus
  // and remembers the text.
  EXPECT_THAT(Ids(), ElementsAre(2));
  EXPECT_TRUE(list().hasFocus());
  EXPECT_FALSE(ModalDialogOpen());
  EXPECT_EQ(LoadNewsSearches(), QStringList("黄金"));

  PressKey(Qt::Key_Escape);
  DrainEvents();
  EXPECT_EQ(page_.active().type(), ViewType::kReport);
}

TEST_F(NewsList, SearchesThatCannotBeRememberedAreToldOfOnce) {
  ScriptedPrompts prompts;
  // Writing fails from the first attempt on, so both searches fail to be stored. The searches
  // themselves still work, and the message comes once.
  const FileFault full(1, FileFault::Lasting::kFromThenOn);
  for (const char* text : {"白糖", "黄金"}) {
    Find<TXPComboBox>("ComboBox1").setEditText(text);
    Click(Find<TXPButton>("XPButton1"));
  }
  EXPECT_THAT(Ids(), ElementsAre(2));
  EXPECT_THAT(prompts.TakeTexts(), ElementsAre("保存查找记录失败。"));
}

TEST_F(NewsList, TakesArrivingLinesOfItsKindAndKeepsItsBranchesWhenAnotherViewOpens) {
  // The message selects kind 2 and the row of record 1. Of the two arrivals below, the one of kind
  // 4 is therefore ignored and the one of kind 2 goes on top.
  Send(view_->handle(), ShowNewsItem{2, 1});
  EXPECT_EQ(list().Data(list().currentRow()), 1);
  Send(view_->handle(), NewsLineArrived{Headline{4, 915, 200, "棉花"}.ToRecord(8)});
  Send(view_->handle(), NewsLineArrived{Headline{2, 915, 200, "沪铝"}.ToRecord(9)});
  EXPECT_THAT(Ids(), ElementsAre(9, 2, -3, 1, -2));

  // An empty filter leaves a newly opened view with just the tab for all kinds, while the first
  // view must go on using the kinds and branches it loaded.
  ASSERT_TRUE(NewsFilter().Save());
  page_.Run(Msg::kSplitVertically);
  page_.window().views().back()->Activate();
  TMultiViewChild& other = page_.window().ReplaceView(page_.active(), view_->attr());
  DrainEvents();
  EXPECT_EQ(other.findChild<TVXPageTab*>("SearchPageTab")->Titles(), QStringList("所有类型"));
  ClickTab("BranchPageTab", 2);
  EXPECT_TRUE(view_->active());
  EXPECT_THAT(Ids(), ElementsAre(2, -2));
}

TEST_F(NewsList, ZoomsWithinItsLimitsAndPrintsOnePage) {
  // Returns the character height after the given steps; zero steps just read it.
  const auto zoom = [this](int steps) {
    for (int i = 0; i < std::abs(steps); ++i) {
      view_->Notify({.code = NoticeCode::kFontZoom, .zoom_step = steps < 0 ? -1 : 1});
    }
    return Font(list().font()).CharHeight();
  };
  const int smallest = zoom(0);
  EXPECT_EQ(zoom(-1), smallest);
  EXPECT_EQ(zoom(12), smallest + 10);

  // 300 lines are more than a page holds at the enlarged font, yet the list prints one page. The
  // tab click makes the view read the new index.
  const FilledNewsIndex many(std::vector<Headline>(300, {2, 915, 130, "沪铜"}));
  ClickTab("SearchPageTab", 2);
  ModalScript script;
  script.OnMenu({"打印"});
  script.OnPrintDialog(Path("list.pdf").Resolve());
  Click(*list().viewport(), {}, Qt::RightButton);
  PrintJob::AwaitAll();
  EXPECT_THAT(ReadText("list.pdf").bytes(), testing::HasSubstr("/Count 1"));
}

TEST_F(NewsList, AnArticleIsCopiedSavedPrintedAndLeft) {
  auto& article = Find<NewsArticlePane>("RichEdit1");
  // 100 lines, enough to run on to a second printed page, unlike the list, which stops after one.
  article.SetText("正文" + QString("\n行").repeated(99));
  article.show();
  list().hide();
  article.setFocus();
  DrainEvents();

  ModalScript script;
  script.OnMenu({"复制"});
  script.OnMenu({"另存为"});
  script.OnDialog<QFileDialog>([](QFileDialog& dialog) {
    ShowActive(dialog);
    TypeText(QDir::current().filePath("article"));
    PressKey(Qt::Key_Return);
  });
  script.OnMenu({"打印"});
  script.OnPrintDialog(Path("article.pdf").Resolve());
  // Each right click takes the next scripted menu choice: copy, save, print.
  for (int i = 0; i < 3; ++i) Click(*article.viewport(), {}, Qt::RightButton);
  EXPECT_EQ(QApplication::clipboard()->text(), article.toPlainText());
  // The name was typed without an extension and .txt was added. The file is in GBK, with CRLF line
  // ends and one more at the end.
  EXPECT_EQ(ReadText("article.txt"), Gbk("正文" + QString("\r\n行").repeated(99) + "\r\n"));
  PrintJob::AwaitAll();
  EXPECT_THAT(ReadText("article.pdf").bytes(), testing::HasSubstr("/Count 2"));

  // The dialogs took the activation, and the key must reach the page again.
  ShowActive(page_.window());
  PressKey(Qt::Key_Escape);
  EXPECT_TRUE(article.isHidden());
  EXPECT_TRUE(list().hasFocus());
}

}  // namespace
}  // namespace vexa
