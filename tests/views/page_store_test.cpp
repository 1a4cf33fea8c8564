/*
 * Tests the life of a page between window and disk: saving, naming, leaving, reopening, listing
 * and deleting. The fixture writes one system page from a window that shows a quote table, and the
 * tests then change the window and move between pages with OpenPage. What was kept is checked
 * either in the file's bytes or in the views that come back. A user's page is written to its file
 * on leaving, while a shipped page keeps its file unchanged and its views are remembered apart
 * from it. File faults and scripted prompts cover the failing paths.
 */
#include "views/pages/page_store.h"

#include <QTest>

#include "core/process_values.h"
#include "core/settings/frame_options.h"
#include "platform/os/files/file.h"
#include "support/gui/modal_script.h"
#include "support/ui/user.h"
#include "ui/window/user_watch.h"
#include "views/page_fixture.h"
#include "views/pages/page_list.h"
#include "views/pages/page_manager.h"

namespace vexa {
namespace {

using testing::ElementsAre;

class PageStore : public PageFixture {
 protected:
  // The table must be shown before WritePage, which encodes whatever the window holds, and the
  // list is loaded last so that it includes the new file.
  PageStore() {
    ShowTable();
    WritePage(SystemPagePath(0), "系统");
    LoadPageList();
  }

  void WritePage(const Path& path, const Gbk& name) {
    WriteBytes(path, EncodePage(PageName(name), window().DescribePage()));
  }

  // The dialog is modal, so its handler has to be in place before SavePageAs opens it.
  void SaveAs(const QString& name) {
    ModalScript script;
    script.OnDialog([&](QDialog& dialog) {
      dialog.findChild<TXPEdit*>("Edit1")->setText(name);
      dialog.accept();
    });
    SavePageAs(window());
  }

  // Reloads the list first, so the result reflects what is on disk and not just what is in memory.
  static QStringList ListedNames() {
    LoadPageList();
    QStringList names;
    for (const CPageData& page : PageTable()) names << page.name.ToQString();
    return names;
  }
};

TEST_F(PageStore, ASavedPageComesBackAndSavesToTheSameBytes) {
  // All views share this word, and opening the chart would change it between the two saves.
  ConfigureMgr::GetInstance().SetInt(ConfigFile::kDefUi, "UI", "Property",
                                     kOpenedFromReportProperty);
  ShowTable();
  page_.Run(Msg::kSplitVertically);
  VIEW_ATTR_15 trend = DefaultViewAttr(ViewType::kTrend);
  trend.stock = gold_;
  trend.flags = kTickModeFlag;
  window().ReplaceView(*window().views()[1], trend).set_linked(true);
  SaveAs("我的");
  EXPECT_EQ(page_.saved_as, 1);
  const Bytes saved = ReadBytes(UserPagePath(0));
  SavePage(window());
  // Saving again without a change must give identical bytes; the comparison after reloading relies
  // on the same property.
  EXPECT_EQ(ReadBytes(UserPagePath(0)), saved);

  NewPage(window());
  LoadStartPage(window());
  ASSERT_EQ(window().views().size(), 2u);
  const TMultiViewChild& chart = *window().views()[1];
  EXPECT_TRUE(chart.linked() && chart.attr().InTickMode());
  EXPECT_EQ(chart.attr().stock, gold_);
  EXPECT_THAT(page_.active().attr().blocks, ElementsAre(metal_block_, sugar_block_));
  SavePage(window());
  EXPECT_EQ(ReadBytes(UserPagePath(0)), saved);
}

TEST_F(PageStore, LeavingAPageSavesItUnlessItIsShipped) {
  const Bytes shipped = ReadBytes(SystemPagePath(0));
  WritePage(UserPagePath(3), "甲");
  // Opening the second page leaves the first, and the OpenPage after the loop leaves the second,
  // so both are left with a split that is not in their files.
  for (const Path& path : {SystemPagePath(0), UserPagePath(3)}) {
    OpenPage(window(), path);
    page_.Run(Msg::kSplitHorizontally);
  }
  OpenPage(window(), kFallbackPageFile);
  EXPECT_EQ(ReadBytes(SystemPagePath(0)), shipped);
  EXPECT_EQ(ReadPage(UserPagePath(3)).value().children.size(), 2u);
  EXPECT_EQ(ListedNames(), QStringList({"系统", "甲"}));
}

TEST_F(PageStore, AShippedPageComesBackWithItsViewsAsTheyWereLeft) {
  OpenPage(window(), SystemPagePath(0));
  const auto sort_column = [&] { return page_.active().attr().sort_column; };
  const int shipped = sort_column();
  Probe(page_.active()).edit().sort_column = 7;
  // Each round leaves the page while a different command was the last one run; the table and its
  // sort column must return even when a chart had taken its place.
  for (const Msg last : {Msg::kShowQuoteTable, Msg::kShowKLineChart}) {
    page_.Run(last);
    OpenPage(window(), kFallbackPageFile);
    OpenPage(window(), SystemPagePath(0));
    EXPECT_EQ(page_.active().type(), ViewType::kReport);
    EXPECT_EQ(sort_column(), 7);
  }
  // The page is already open here, and opening it again brings back the shipped state instead of
  // the remembered one.
  OpenPage(window(), SystemPagePath(0));
  EXPECT_EQ(sort_column(), shipped) << "its button is pressed once more";
}

TEST_F(PageStore, AChartOfAShippedPageComesBackWithWhatTheUserHasTurnedToInItsPlace) {
  VIEW_ATTR_15 chart = DefaultViewAttr(ViewType::kTrend);
  chart.stock = gold_;
  window().ReplaceView(page_.active(), chart);
  WritePage(SystemPagePath(1), "走势");
  OpenPage(window(), SystemPagePath(1));
  window().ReplaceView(page_.active(), DefaultViewAttr(ViewType::kReport));
  Probe(page_.active()).edit().stock = sugar_;
  // The type comes back from the file and the instrument from the table that had replaced the
  // chart: a trend chart, but of sugar instead of gold.
  for (const Path& page : {Path(kFallbackPageFile), SystemPagePath(1)}) OpenPage(window(), page);
  EXPECT_EQ(page_.active().type(), ViewType::kTrend);
  EXPECT_EQ(page_.active().attr().stock, sugar_);
}

TEST_F(PageStore, WhereAPaneOfAShippedPageWasClosedTheOthersComeBackAsTheyWereLeft) {
  const auto sort_from = [&](int column) {
    for (TMultiViewChild* view : window().views()) Probe(*view).edit().sort_column = column++;
  };
  // Every new pane is given a table, because sort_from needs probes in all of them.
  for (const Side side : {Side::kBottom, Side::kRight}) {
    window().Split(*window().views().back(), side);
    window().ReplaceView(*window().views().back(), DefaultViewAttr(ViewType::kReport));
  }
  sort_from(1);
  WritePage(SystemPagePath(1), "三表");
  // The file holds sort columns 1, 2, 3 and the user sets 11, 12, 13. The closed pane returns with
  // the file's value and the others with the user's, so closing the first gives 1, 12, 13.
  for (const auto& [closed, comes_back] :
       {std::pair(0, std::vector{1, 12, 13}), {1, {11, 2, 13}}, {2, {11, 12, 3}}}) {
    // Each round needs all three panes again, including the one closed in the round before.
    LoadPage(window(), SystemPagePath(1));
    sort_from(11);
    window().ClosePane(*window().views()[closed]);
    for (const Path& page : {Path(kFallbackPageFile), SystemPagePath(1)}) OpenPage(window(), page);
    std::vector<int> sorted_by;
    for (const TMultiViewChild* view : window().views()) {
      sorted_by.push_back(view->attr().sort_column);
    }
    EXPECT_EQ(sorted_by, comes_back);
  }
}

TEST_F(PageStore, TheUserComesBackToTheViewThatHeWorkedIn) {
  page_.Run(Msg::kSplitVertically);
  window().ReplaceView(*window().views()[1], DefaultViewAttr(ViewType::kTrend));
  SaveAs("我的");
  for (const ViewType worked_in : {ViewType::kReport, ViewType::kTrend}) {
    window().FindViewOfType(worked_in, TMultiViewMain::Among::kAll)->Activate();
    for (const Path& page : {SystemPagePath(0), UserPagePath(0)}) OpenPage(window(), page);
    EXPECT_EQ(page_.active().type(), worked_in);
  }
}

TEST_F(PageStore, BothChartsOfAPaneComeBackAsTheyWereLeft) {
  SaveAs("我的");
  // The period is set on the K-line chart, which the trend chart then replaces in the same pane.
  // The page is left with only the trend chart visible, so the period has to be kept with the
  // pane's hidden chart.
  Probe(page_.Run(Msg::kShowKLineChart)).edit().period = 5;
  page_.Run(Msg::kShowTrendChart);
  for (const Path& page : {SystemPagePath(0), UserPagePath(0)}) OpenPage(window(), page);
  EXPECT_EQ(page_.Run(Msg::kShowKLineChart).attr().period, 5);
}

TEST_F(PageStore, AFailedSaveIsToldAndKeepsTheOldPage) {
  SaveAs("我的");
  const Bytes old_page = ReadBytes(UserPagePath(0));
  page_.Run(Msg::kSplitHorizontally);
  const FileFault fault(2, FileFault::Lasting::kFromThenOn);
  SavePage(window());
  SaveAs("另一页");
  // One message for each of the two failed saves.
  EXPECT_EQ(prompts_.TakeTexts(), QStringList(2, "保存页面失败。  "));
  EXPECT_EQ(ReadBytes(UserPagePath(0)), old_page);
  // The system page and the first saved one; the page that could not be written is not listed.
  EXPECT_EQ(PageTable().size(), 2u);
}

TEST_F(PageStore, OnAFullDiskAChangedPageIsLeftOnlyIfTheUserSaysSo) {
  constexpr char kQuestion[] =
      "保存页面失败，现在离开会丢失对它所作的修改。\n\n请检查磁盘空间。是否重试？  ";
  SaveAs("我的");
  // Held in an optional so that the prompt handler further down can end the fault while the
  // question is open.
  std::optional<FileFault> full(std::in_place, 1, FileFault::Lasting::kFromThenOn);
  EXPECT_TRUE(LeavePage(window())) << "nothing has changed";
  page_.Run(Msg::kSplitHorizontally);
  for (const auto& [answer, leaves] : {std::pair(Answer::kCancel, false), {Answer::kNo, true}}) {
    prompts_.WillAnswer(answer);
    EXPECT_EQ(LeavePage(window()), leaves);
  }
  // Exactly two questions, both from the loop, which also shows that leaving the unchanged page
  // asked nothing.
  EXPECT_EQ(prompts_.TakeTexts(), QStringList(2, kQuestion));

  // SetPromptPresenter returns the previous presenter, which is put back below. This one frees the
  // disk before it answers yes, so the retry succeeds and the split reaches the file.
  const PromptPresenter scripted = SetPromptPresenter([&](const Prompt&) {
    full.reset();
    return Answer::kYes;
  });
  EXPECT_TRUE(OpenPage(window(), kFallbackPageFile));
  SetPromptPresenter(scripted);
  EXPECT_EQ(ReadPage(UserPagePath(0)).value().children.size(), 2u);
}

TEST_F(PageStore, AnOpenPageIsSavedAsItChangesAndAFullDiskIsToldOnce) {
  PageKeeper keeper;
  const auto panes_saved = [&] {
    keeper.SaveChanges(window());
    return ReadPage(UserPagePath(0)).value().children.size();
  };
  SaveAs("我的");
  page_.Run(Msg::kSplitHorizontally);
  FrameOptions::Current().auto_save_page = false;
  // A page with a single pane has no children, so 0 means the split is not in the file yet.
  EXPECT_EQ(panes_saved(), 0u);
  FrameOptions::Current().auto_save_page = true;
  {
    const FileFault full(1, FileFault::Lasting::kFromThenOn);
    // Two failing saves in a row, yet only one message is expected after them.
    EXPECT_EQ(panes_saved() + panes_saved(), 0u);
  }
  EXPECT_EQ(prompts_.TakeTexts(), QStringList("保存页面失败。  "));
  EXPECT_EQ(panes_saved(), 2u);

  ShowActive(*window().window());
  FakeClock clock(UtcNow());
  const UserWatch watch;
  // With a minute gone by and no input, the split counts as no work of the user's and is not
  // saved; the key press below makes the same change worth saving.
  clock.Advance(std::chrono::minutes(1));
  page_.Run(Msg::kSplitVertically);
  const Bytes before = ReadBytes(UserPagePath(0));
  keeper.SaveChanges(window());
  EXPECT_EQ(ReadBytes(UserPagePath(0)), before) << "a timer has changed it";
  PressKey(Qt::Key_Shift);
  keeper.SaveChanges(window());
  EXPECT_NE(ReadBytes(UserPagePath(0)), before);
}

TEST_F(PageStore, NamingRefusesSystemPagesAndAsksBeforeOverwriting) {
  SaveAs("");
  SaveAs("系统");
  EXPECT_FALSE(page_.saved_as);
  SaveAs("我的");
  // Only the third prompt is a question; the two refusals before it need no answer.
  prompts_.WillAnswer(Answer::kOk);
  SaveAs("我的");
  EXPECT_EQ(prompts_.TakeTexts(), QStringList({"请指定页面文件的名称。  ", "不能覆盖系统页面。  ",
                                               "同名页面已存在，是否覆盖？ "}));
  EXPECT_EQ(ListedNames(), QStringList({"系统", "我的"}));
}

TEST_F(PageStore, OnlyTheUsersOwnFilesThatAreNoPagesAreSetAside) {
  Bytes damaged = ReadBytes(SystemPagePath(0));
  // Head, node, then the column count 8 bytes into the attr record. The head stays intact, so the
  // file is still recognisable as a page although it cannot be loaded.
  damaged.at(76 + 20 + 8) = 200;
  WriteBytes(UserPagePath(1), damaged);
  const Path stranger = UserFolder() + "letter.txt";
  for (const Path& path : {UserPagePath(0), SystemPagePath(1), stranger}) WriteText(path, "junk");

  for (const Path& path : {UserPagePath(0), SystemPagePath(1), stranger, UserPagePath(1)}) {
    OpenPage(window(), path);
    EXPECT_EQ(window().path(), kDefaultPagePath);
    EXPECT_EQ(page_.active().type(), ViewType::kReport);
    // Only the user's own file without a page head is moved away. The damaged page, the system
    // page and the foreign file stay where they are.
    EXPECT_EQ(PathExists(path), path != UserPagePath(0));
  }
  EXPECT_EQ(ReadText(UserPagePath(0) + ".bad1"), "junk");
  DrainEvents();
  EXPECT_EQ(prompts_.TakeTexts().size(), 1);
  // The window is on the default path after the failed load, so saving must not write over the
  // damaged page.
  AutoSavePage(window());
  EXPECT_EQ(ReadBytes(UserPagePath(1)), damaged);
}

TEST_F(PageStore, TheManagerReordersAndDeletesButNotSystemPagesOrTheOneInUse) {
  for (const char* name : {"甲", "乙", "丙"}) SaveAs(name);
  ModalScript script;
  script.OnDialog([&](QDialog& dialog) {
    const auto press = [&dialog](int row, const char* button) {
      dialog.findChild<TXPListBox*>()->setCurrentRow(row);
      dialog.findChild<TXPButton*>(button)->click();
    };
    // The rows are 系统, 甲, 乙, 丙, and 丙 is in use because it was saved last. Moving up the first row
    // changes nothing, and deleting rows 0 and 3 is refused. Moving 丙 up gives 系统, 甲, 丙, 乙, so row
    // 1 is still 甲 when it is deleted.
    press(0, "XPButton1");
    press(0, "Button1");
    press(3, "Button1");
    press(3, "XPButton1");
    prompts_.WillAnswer(Answer::kYes);
    press(1, "Button1");
    dialog.grab().save(ArtifactPath("page_manager.png"));
  });
  // The new order has to be saved here, since ListedNames reads the list back from disk.
  ASSERT_TRUE(TPageMngr::Manage(window(), window().path()) && SavePageList());
  EXPECT_EQ(prompts_.TakeTexts(),
            QStringList({"不允许删除系统页面。  ", "您不能删除当前正在使用的页面。  ",
                         "确定删除页面 甲 吗？  "}));
  EXPECT_EQ(ListedNames(), QStringList({"系统", "丙", "乙"}));
}

}  // namespace
}  // namespace vexa
