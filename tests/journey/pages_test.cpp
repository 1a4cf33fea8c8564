// Opening and saving pages from the frame.
#include <gmock/gmock.h>

#include "core/settings/frame_options.h"
#include "platform/os/files/file.h"
#include "shell/chrome/frame_chrome.h"
#include "shell/chrome/page_bar.h"
#include "shell/chrome/tool_bar.h"
#include "shell/menus/frame_menus.h"
#include "shell/pages/page_commands.h"
#include "support/gui/input.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"
#include "support/shell/terminal.h"
#include "support/ui/user.h"
#include "views/pages/page_list.h"
#include "views/pages/page_manager.h"
#include "views/pages/page_store.h"

namespace vexa {
namespace {

using testing::ElementsAre;

class Pages : public testing::Test {
 protected:
  PageButton& Button(const char* name) {
    return *static_cast<PageButton*>(terminal_.frame().findChild<QWidget*>(name));
  }
  PageButton& other() { return terminal_.frame().chrome().page_bar().other_pages(); }
  PageCommands& commands() { return terminal_.frame().pages(); }
  TMultiViewMain& page() { return terminal_.page(); }

  void ClickArrow() { Click(other(), QPoint(other().width(), other().height()) - QPoint(5, 15)); }
  void ChooseFromMenu(const QString& item) {
    ModalScript script;
    script.OnMenu({item});
    ClickArrow();
    DrainEvents();
  }
  QStringList MenuPages() {
    QStringList captions;
    ModalScript script;
    script.InspectMenu([&](QMenu& menu) { captions = CaptionsOf(menu).mid(3); });
    ClickArrow();
    return captions;
  }
  void SaveAs(const QString& name) {
    ModalScript script;
    script.OnMenu({"另存页面"});
    script.OnDialog<TPageMngr>([&](TPageMngr& dialog) {
      dialog.findChild<TXPEdit*>("Edit1")->setText(name);
      dialog.accept();
    });
    ClickArrow();
  }
  void Run(Msg command) {
    page().RunPaneCommand(command, *page().views().back());
    DrainEvents();
  }

  Terminal terminal_;
};

TEST_F(Pages, ALayoutIsSavedUnderANameAndFoundAgainAfterARestart) {
  ASSERT_TRUE(terminal_.Start());
  EXPECT_TRUE(Button("Page1").IsCurrent());
  ChooseFromMenu("新建页面");
  EXPECT_TRUE(other().IsCurrent());
  EXPECT_EQ(other().text(), "我的页面");

  Run(Msg::kShowQuoteTable);
  page().Split(*page().views().back(), Side::kRight);
  commands().Save();
  EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre("请先指定空白窗口的内容。  "));
  Run(Msg::kShowQuoteTable);
  const int half = page().views().front()->width();
  const QPoint edge(page().width() / 2, page().height() / 2);
  DragMouse(page(), edge, edge - QPoint(100, 0));
  const QRect narrowed = page().views().front()->geometry();
  EXPECT_LT(narrowed.width(), half);
  for (const Msg step : {Msg::kZoomPane, Msg::kShowKLineChart, Msg::kGoBack, Msg::kRestorePane}) {
    Run(step);
  }
  SaveAs("盯盘");
  EXPECT_EQ(other().text(), "盯盘");
  const Path file = page().path();
  const Bytes saved = ReadBytes(file);
  commands().Save();
  EXPECT_EQ(ReadBytes(file), saved);

  Click(Button("Page2"));
  EXPECT_EQ(page().path(), SystemPagePath(1));
  EXPECT_TRUE(Button("Page2").IsCurrent() && !other().IsCurrent());
  Click(other(), QPoint(10, 10));
  EXPECT_EQ(page().path(), file);

  ASSERT_TRUE(terminal_.Restart());
  ASSERT_EQ(page().views().size(), 2U);
  EXPECT_EQ(page().views().front()->geometry(), narrowed);
  EXPECT_EQ(page().views().back()->type(), ViewType::kReport);
  EXPECT_TRUE(other().IsCurrent());
  EXPECT_EQ(other().text(), "盯盘");

  for (const bool saves : {false, true}) {
    if (FrameOptions::Current().auto_save_page != saves) commands().ToggleAutoSave();
    page().Split(*page().views().back(), Side::kBottom);
    Click(terminal_.frame().chrome().tool_bar().Button(Tool::kStartPage));
    EXPECT_EQ(page().views().size(), saves ? 3U : 2U);
  }
  const size_t size = ReadBytes(file).size();
  page().Split(*page().views().back(), Side::kBottom);
  terminal_.PassSeconds(5);
  EXPECT_GT(ReadBytes(file).size(), size) << "the page may stay open until a power cut";
}

TEST_F(Pages, AShippedPageIsSavedUnderANameOfTheUsers) {
  ASSERT_TRUE(terminal_.Start());
  Click(Button("Page2"));
  const Bytes shipped = ReadBytes(SystemPagePath(1));
  Run(Msg::kZoomPane);
  ModalScript script;
  script.OnDialog<TPageMngr>([](TPageMngr& dialog) {
    dialog.findChild<TXPEdit*>("Edit1")->setText("盯盘");
    dialog.accept();
  });
  terminal_.frame().menus().Item(MenuId::kSavePage).Click();
  EXPECT_EQ(other().text(), "盯盘");
  EXPECT_EQ(ReadBytes(SystemPagePath(1)), shipped);
}

TEST_F(Pages, ANewPageIsLeftOnlyWhenItIsSavedOrGivenUp) {
  ASSERT_TRUE(terminal_.Start());
  terminal_.frame().menus().Item(MenuId::kNewPage).Click();
  for (const Answer answer : {Answer::kYes, Answer::kCancel}) {
    terminal_.prompts().WillAnswer(answer);
    Click(Button("Page2"));
    EXPECT_TRUE(page().path().empty() && other().IsCurrent());
  }
  EXPECT_THAT(
      terminal_.prompts().TakeTexts(),
      ElementsAre("是否保存当前页面？  ", "请先指定空白窗口的内容。  ", "是否保存当前页面？  "));

  terminal_.prompts().WillAnswer(Answer::kNo);
  Click(Button("Page2"));
  EXPECT_EQ(page().path(), SystemPagePath(1));
}

TEST_F(Pages, ThoseWithoutAButtonAreInTheMenuUntilTheirFileIsGone) {
  ASSERT_TRUE(terminal_.Start());
  for (int number = 0; number < 15; ++number) {
    const PageName name(Gbk(QString("P%1").arg(number)));
    WriteBytes(SystemPagePath(number), EncodePage(name, page().DescribePage()));
  }
  LoadPageList();
  commands().RebuildPageMenus();
  terminal_.frame().showNormal();
  terminal_.frame().resize(1200, 1400);
  DrainEvents();
  EXPECT_EQ(Button("Page13").text(), "P12");
  EXPECT_THAT(MenuPages(), ElementsAre("P13", "P14"));
  EXPECT_EQ(terminal_.frame().menus().Item(MenuId::kImportPage).Count(), 2);

  RemoveFile(SystemPagePath(13));
  ChooseFromMenu("P13");
  EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre("指定的页面不存在。  "));
  EXPECT_EQ(page().path(), SystemPagePath(0));
  EXPECT_THAT(MenuPages(), ElementsAre("P14"));
  ChooseFromMenu("P14");
  EXPECT_EQ(other().text(), "P14");
}

TEST_F(Pages, EveryShippedPageOpensWithJustTheTabsThatItNames) {
  ASSERT_TRUE(terminal_.Start());
  for (const CPageData& shipped : std::vector(PageTable())) {
    SCOPED_TRACE(shipped.path.text().toStdString());
    std::vector<std::vector<BlockId>> named;
    const std::function<void(const PageNode&)> collect = [&](const PageNode& node) {
      if (node.pane) named.push_back(node.pane->attr.blocks);
      std::ranges::for_each(node.children, collect);
    };
    collect(ReadPage(shipped.path).value());

    OpenPage(page(), shipped.path);
    DrainEvents();
    std::vector<std::vector<BlockId>> shown;
    for (const TMultiViewChild* view : page().views()) shown.push_back(view->attr().blocks);
    EXPECT_EQ(shown, named);
  }
}

}  // namespace
}  // namespace vexa
