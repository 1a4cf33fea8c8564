// With a full disk the user is told of every save that fails, and loses nothing that was saved.
#include <gmock/gmock.h>

#include <QDirIterator>

#include "marketdata/block/block_group.h"
#include "marketdata/market/market_table.h"
#include "net/info/login_exchange.h"
#include "platform/os/files/file.h"
#include "quote/columns/table_defs.h"
#include "shell/alarms/frame_alarms.h"
#include "shell/menus/frame_menus.h"
#include "shell/pages/page_commands.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"
#include "support/shell/login_user.h"
#include "support/shell/terminal.h"
#include "support/shell/trade_user.h"
#include "views/pages/page_list.h"
#include "views/pages/page_manager.h"
#include "views/user_blocks.h"

namespace vexa {
namespace {

using testing::ElementsAre;

constexpr char kSettingsNotSaved[] = "保存设置失败。  ";

std::map<QString, Bytes> UserFiles() {
  std::map<QString, Bytes> files;
  for (QDirIterator walk(UserFolder().Resolve(), QDir::Files); walk.hasNext();) {
    const QString file = walk.next();
    files[file] = ReadBytes(file);
  }
  return files;
}

class FullDisk : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(terminal_.Start());
    AddToBlockAndAlarms();
    ModalScript script;
    script.OnDialog<TPageMngr>([](TPageMngr& dialog) {
      dialog.findChild<TXPEdit*>("Edit1")->setText("盯盘");
      dialog.accept();
    });
    frame().pages().SaveAs();
  }

  TMFrame& frame() { return terminal_.frame(); }
  TAlarm& alarms() { return frame().alarms().desk().engine(); }
  BLOCK& own_block() { return *Blocks().FindBlockById(Blocks().GetUserBlockType()->blocks[0]); }
  QStringList Told() { return terminal_.prompts().TakeTexts(); }

  // Each time another instrument.
  void AddToBlockAndAlarms() {
    const IDS& record = FindMarketByName("SHFE")->instruments()[added_++];
    AddStockToBlock(terminal_.page().host(), own_block().id, STKPTR::FromNameRecord(&record));
    alarms().AddAlarm(AlarmData::On(STKPTR::FromNameRecord(&record)));
  }

  Terminal terminal_;
  size_t added_ = 0;
};

TEST_F(FullDisk, EveryFailedSaveIsToldAndTheOldFilesStay) {
  ASSERT_TRUE(terminal_.Restart());
  const auto saved = UserFiles();
  {
    const FileFault full(1, FileFault::Lasting::kFromThenOn);
    AddToBlockAndAlarms();
    EXPECT_THAT(Told(), ElementsAre("保存板块失败。  "));
    frame().pages().Save();
    EXPECT_THAT(Told(), ElementsAre("保存页面失败。  "));
    for (const MenuId id : {MenuId::kToolBar, MenuId::kStatusBar, MenuId::kGridLines}) {
      frame().menus().Item(id).Click();
      EXPECT_THAT(Told(), ElementsAre(kSettingsNotSaved)) << static_cast<int>(id);
    }

    frame().menus().Item(MenuId::kTrendFirst).Click();
    TableDefBlock().front().columns.pop_back();
    frame().CloseForRestart();
    EXPECT_THAT(Told(), ElementsAre("保存预警设置失败。  \n保存设置失败。  \n保存栏目设置失败。  \n"
                                    "保存板块失败。  \n保存页面失败。  \n\n"
                                    "请检查磁盘空间。是否重试？  "));
    terminal_.Quit();
  }
  EXPECT_EQ(UserFiles(), saved);

  ASSERT_TRUE(terminal_.Start());
  EXPECT_EQ(own_block().items.size(), 1U);
  EXPECT_EQ(alarms().alarms().size(), 1U);
}

TEST_F(FullDisk, WhoeverMakesRoomAtTheCloseLosesNothing) {
  const size_t columns = TableDefBlock().front().columns.size() - 1;
  std::optional<FileFault> full(std::in_place, 1, FileFault::Lasting::kFromThenOn);
  AddToBlockAndAlarms();
  TableDefBlock().front().columns.pop_back();
  frame().pages().OpenPageAt(*FindPageByPath(SystemPagePath(1)));

  int boxes = 0;
  const PromptPresenter scripted = SetPromptPresenter([&](const Prompt&) {
    if (++boxes == 2) full.reset();
    return Answer::kYes;
  });
  frame().CloseForRestart();
  SetPromptPresenter(scripted);
  EXPECT_EQ(boxes, 2);

  ASSERT_TRUE(terminal_.Restart());
  EXPECT_EQ(own_block().items.size(), 2U);
  EXPECT_EQ(alarms().alarms().size(), 2U);
  EXPECT_EQ(TableDefBlock().front().columns.size(), columns);
  EXPECT_EQ(terminal_.page().path(), SystemPagePath(1));
}

TEST_F(FullDisk, TheCloseAmidTradingAsksOnce) {
  ASSERT_TRUE(terminal_.Restart());
  ASSERT_TRUE(LogInThroughWindow(terminal_));
  Told();
  const FileFault full(1, FileFault::Lasting::kFromThenOn);
  frame().CloseForRestart();
  DrainEvents();
  EXPECT_THAT(Told(), ElementsAre("保存设置失败。  \n保存页面失败。  \n\n"
                                  "请检查磁盘空间。是否重试？  "));
}

TEST_F(FullDisk, WhatHasNotChangedIsNotComplainedOf) {
  frame().pages().OpenPageAt(*FindPageByPath(SystemPagePath(1)));
  ASSERT_TRUE(terminal_.Restart());
  const FileFault full(1, FileFault::Lasting::kFromThenOn);
  frame().CloseForRestart();
  EXPECT_THAT(Told(), ElementsAre());
}

TEST_F(FullDisk, TheLoginIsForTheTypedAccountThoughItCannotBeStored) {
  const FileFault full(1, FileFault::Lasting::kFromThenOn);
  ASSERT_TRUE(terminal_.Restart([](QDialog& window) {
    TypeLogin(window, "another", "secret");
    EXPECT_TRUE(WaitUntil([&] { return !window.isVisible(); }));
  }));
  EXPECT_THAT(Told(), ElementsAre("保存登录设置失败。  "));
  EXPECT_EQ(BuildLoginRequest().user_name.view(), "another");
}

TEST(FirstStartOnAFullDisk, BlamesTheDiskAndLeavesNoTraceOnceThereIsRoom) {
  Terminal terminal;
  std::optional<FileFault> full(std::in_place, 1, FileFault::Lasting::kFromThenOn);
  ASSERT_TRUE(terminal.Start([&](QDialog& window) {
    TypeLogin(window, "tester", "secret");
    EXPECT_TRUE(WaitUntil([&] { return LoginStatus(window).endsWith("请检查磁盘空间"); }));
    full.reset();
    Terminal::LogIn(window);
  }));
  EXPECT_THAT(terminal.prompts().TakeTexts(), ElementsAre("保存登录设置失败。  "));

  ASSERT_TRUE(terminal.Restart());
  EXPECT_NE(Blocks().FindBlockByName("我的板块"_gbk), nullptr);
}

// Instruments whose table cannot be stored must not pass for delisted ones.
TEST_F(FullDisk, ASittingThatBeginsOnItCostsNoBlockItemAndNoAlarm) {
  terminal_.Quit();
  terminal_.simulator().AddInstrument(sim_stock::kCopper, "019999", "新品种");
  std::optional<FileFault> full;
  ASSERT_TRUE(terminal_.Start([&](QDialog& window) {
    full.emplace(1, FileFault::Lasting::kFromThenOn);
    Terminal::LogIn(window);
  }));
  full.reset();
  SaveUserBlocksOrTell();

  ASSERT_TRUE(terminal_.Restart());
  EXPECT_EQ(own_block().items.size(), 1U);
  EXPECT_EQ(alarms().alarms().size(), 1U);
}

TEST_F(FullDisk, ATablesColumnsAreSavedWholeOrNotAtAll) {
  const Gbk section = TableDefSection(TableLayout{});
  const TableDef old = ReadTableDef(section, kQuoteTableDefaults);
  TableDef changed = old;
  changed.columns.erase(changed.columns.begin());
  for (int nth = 1;; ++nth) {
    const FileFault full(nth, FileFault::Lasting::kFromThenOn);
    if (WriteTableDef(section, changed)) break;
    ASSERT_EQ(ReadTableDef(section, kQuoteTableDefaults).columns.size(), old.columns.size());
  }
}

}  // namespace
}  // namespace vexa
