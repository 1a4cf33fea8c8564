// The main menu: what the settings put into it, and the items with an effect of their own.
#include <QAbstractButton>
#include <QFile>
#include <QListWidget>

#include "core/settings/configure_mgr.h"
#include "core/settings/frame_options.h"
#include "core/settings/theme.h"
#include "marketdata/block/block_group.h"
#include "marketdata/calendar/display_zone.h"
#include "platform/os/format.h"
#include "quote/table/quote_table.h"
#include "quote/tabs/report_tabs.h"
#include "shell/chrome/frame_chrome.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/look_menus.h"
#include "support/gui/desktop_browser.h"
#include "support/platform/waiting.h"
#include "support/shell/menu_user.h"
#include "support/shell/terminal.h"
#include "support/ui/user.h"
#include "ui/skin/skin.h"
#include "views/pages/page_store.h"

namespace vexa {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsSupersetOf;

class MainMenuJourney : public testing::Test {
 protected:
  TMFrame& frame() { return terminal_.frame(); }
  TReport& table() { return dynamic_cast<TReport&>(terminal_.active_view()); }
  void Choose(const QStringList& path, std::function<void(QDialog&)> dialog = {}) {
    ChooseFromMainMenu(frame(), path, std::move(dialog));
  }
  QStringList MenuBar() {
    QStringList captions;
    for (const TMenuItem* menu : frame().main_menu().Items()) {
      if (menu->Visible()) captions.append(menu->Caption());
    }
    return captions;
  }
  // Left of the row numbers.
  Color TableBackground() { return ColorAt(table(), 2, table().height() / 2); }

  static void WriteProgram(const Path& file, const Gbk& commands) {
    WriteText(file, "#!/bin/sh\n" + commands + "\n");
    ASSERT_TRUE(QFile::setPermissions(file.Resolve(), QFile::ReadOwner | QFile::ExeOwner));
  }

  DesktopBrowser browser_;
  Terminal terminal_;
};

TEST_F(MainMenuJourney, TheBlockMenuGoesWithATableAndFollowsTheUsersBlocks) {
  ASSERT_TRUE(terminal_.Start());
  EXPECT_THAT(MenuBar(), ElementsAre("系统", "板块", "特色功能", "交易", "工具", "帮助"));
  const QString shipped = ShownCaptions(frame(), {"板块"}).rbegin()[1];
  Choose({"板块", shipped, "重要指数"});
  EXPECT_EQ(table().current_block()->name.ToQString(), "重要指数");

  const BlockId own = Blocks().AddUserBlock("甲&乙"_gbk)->id;
  Choose({"板块", "自选板块", "甲&&乙"});
  EXPECT_EQ(table().current_block()->id, own);
  terminal_.prompts().WillAnswer(Answer::kYes);
  Choose({"工具", "板块设置"}, [](QDialog& editor) {
    editor.findChild<QListWidget*>()->setCurrentRow(1);
    editor.findChild<QAbstractButton*>("Button5")->click();
  });
  EXPECT_THAT(table().attr().blocks, testing::Not(Contains(own)));
  EXPECT_THAT(ShownCaptions(frame(), {"板块", "自选板块"}), ElementsAre("我的板块"));

  NewPage(terminal_.page());
  EXPECT_FALSE(MenuBar().contains("板块"));
  EXPECT_FALSE(ShownCaptions(frame(), {"工具"}).contains("报价栏目(&E)"));
}

TEST_F(MainMenuJourney, AThemeRestylesTheViewsAndIsKept) {
  ASSERT_TRUE(terminal_.Start());
  const Color dark = TableBackground();
  Choose({"系统", "显示风格", "浅色"});
  const Color light = TableBackground();
  EXPECT_NE(light, dark);
  EXPECT_EQ(light, ThemeColors[ThemeColor::kTableBackground]);
  Choose({"系统", "时区设定", ShownCaptions(frame(), {"系统", "时区设定"}).back()});

  ASSERT_TRUE(terminal_.Restart());
  EXPECT_EQ(TableBackground(), light);
  EXPECT_THAT(ShownCaptions(frame(), {"系统", "显示风格"}), ElementsAre("深色", "*浅色"));
  EXPECT_TRUE(ShownCaptions(frame(), {"系统", "时区设定"}).back().startsWith('*'));
  NextTheme(frame().menus());
  EXPECT_EQ(TableBackground(), dark);
}

TEST_F(MainMenuJourney, TheThemeIsReadAgainWhenTheColourProgramEnds) {
  ASSERT_TRUE(terminal_.Start());
  Choose({"工具", "颜色字体"});
  Choose({"工具", "计算器"});
  EXPECT_THAT(terminal_.prompts().TakeTexts(),
              ElementsAre("启动配置程序失败。  ", "无法启动计算器。   "));

  const Path colors = ConfigureMgr::GetInstance().UserFilePath(ConfigFile::kTheme);
  WriteProgram(".\\usertool.exe",
               FormatGbk("echo \"$@\" >arguments\nprintf '[Color0]\\nCOLOR17=255\\n' >'%s'",
                         colors.Resolve()));
  Choose({"工具", "颜色字体"});
  EXPECT_TRUE(WaitUntil([&] { return TableBackground() == Color::kRed; }));
  EXPECT_THAT(ReadText("arguments").bytes(), HasSubstr(" MSG:2128 THEME:0"));
}

TEST_F(MainMenuJourney, OrderProgramsStartInTheirOwnFolder) {
  WriteProgram("..\\broker\\order.exe", Gbk("echo started >here"));
  WriteText(
      "..\\cfg\\Trading.ini",
      FormatGbk("[CONSIGN]\nName0=甲券商\nExe0=..\\broker\\order.exe\nName2=丢失\nExe2=gone.exe\n"
                "Name3=太深\nExe3=%s\n",
                QString(259, 'x'))
          .view());
  ASSERT_TRUE(terminal_.Start());
  EXPECT_THAT(ShownCaptions(frame(), {"交易"}).mid(2), ElementsAre("甲券商\tF11", "丢失", "太深"));
  PressKey(Qt::Key_F11);
  EXPECT_TRUE(WaitUntil([] { return !ReadText("..\\broker\\here").empty(); }));
  Choose({"交易", "丢失"});
  Choose({"交易", "太深"});
  EXPECT_THAT(
      terminal_.prompts().TakeTexts(),
      ElementsAre("无法运行下单程序 丢失 。  ", "无法运行下单程序 太深 ，安装路径太深。  "));
}

TEST_F(MainMenuJourney, ADistributorSetsUpTheWebAndHelpMenus) {
  WriteText("..\\cfg\\usersetting.ini",
            "[WEB]\nMenuName=网上\nWeb1=首页:http://a.example/\nWeb2=更多\n"
            "Web2_1=研究:https://b.example:81/x\nWeb2_2=空的\nWeb2_3=坏的:file:///etc/passwd\n"
            "Web4=断开:http://c.example/\nWap=http://m.example/\n"
            "[UserInfo]\nUserWeb=http://start.example/\n"
            "[Help]\nManualURL=http://manual.example/\nShowDisclaimer=0\nShowUserInfo=0\n"
            "ShowHotkey=0\nShowFeedback=0\n"_gbk);
  ASSERT_TRUE(terminal_.Start());
  EXPECT_THAT(ShownCaptions(frame(), {"网上"}), ElementsAre("首页", "更多", "-", "手机行情"));
  for (const char* item : {"研究", "空的", "坏的"}) Choose({"网上", "更多", item});
  Choose({"帮助", "使用说明"});
  EXPECT_THAT(browser_.opened, ElementsAre("http://start.example/", "https://b.example:81/x",
                                           "http://manual.example/"));
  EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre("无法启动浏览器。  "));
  EXPECT_EQ(ShownCaptions(frame(), {"帮助"}).size(), 2) << "the manual and 关于, no separator";

  WriteText("..\\cfg\\usersetting.ini",
            Gbk("[Web]\nWebURL=http://only.example/\n[Parameter]\nOlInfoAndQk=1\n"));
  ASSERT_TRUE(terminal_.Restart());
  ClickMenuBar(frame(), "网站");
  EXPECT_EQ(browser_.opened.back(), "http://only.example/");
  EXPECT_EQ(ShownCaptions(frame(), {"帮助"}).size(), 3) << "the keys, a separator, the user";

  WriteText("..\\cfg\\usersetting.ini", Gbk("[Web]\nMenuName=\nWebURL=http://only.example/\n"));
  ASSERT_TRUE(terminal_.Restart());
  EXPECT_FALSE(frame().menus().Item(MenuId::kWebSite).Visible());
}

TEST_F(MainMenuJourney, SwitchesTakeEffectAndShowTheirState) {
  ASSERT_TRUE(terminal_.Start());
  const QImage without_lines = table().grab().toImage();
  Choose({"工具", "报价网格"});
  EXPECT_NE(table().grab().toImage(), without_lines);
  Choose({"工具", "走势图优先"});
  Choose({"系统", "联动"});
  EXPECT_TRUE(table().linked());

  Choose({"工具", "预警开关"});
  EXPECT_FALSE(FrameOptions::Current().alarms_on);
  terminal_.prompts().WillAnswer(Answer::kYes);
  Choose({"工具", "预警列表"});
  EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre("预警功能已禁用。要启用吗?  "));
  EXPECT_TRUE(FrameOptions::Current().alarms_on);

  EXPECT_FALSE(ShownCaptions(frame(), {"工具"}).contains("测试工具"));
  ConfigureMgr::GetInstance().SetInt(ConfigFile::kSetting, "Debug", "EnableTestTools", 1);
  ASSERT_TRUE(terminal_.Restart());
  EXPECT_THAT(ShownCaptions(frame(), {"工具"}), IsSupersetOf({"*报价网格(&G)", "走势图优先(&M)"}));

  const QStringList average = {"工具", "测试工具", "均价算法"};
  EXPECT_THAT(ShownCaptions(frame(), average), Contains("!*采用金额(&O)"));
  Choose(average + QStringList{"服务端优先"});
  Choose(average + QStringList{"累计笔数"});
  EXPECT_THAT(ShownCaptions(frame(), average),
              ElementsAre("服务端优先(&S)", "-", "采用金额(&O)", "累计金额(&A)", "*累计笔数(&T)"));
}

TEST_F(MainMenuJourney, BothLayoutsShowAnOpenMenu) {
  ASSERT_TRUE(terminal_.Start());
  frame().showNormal();
  for (const UiLayout layout : {UiLayout::kToolBarLeft, UiLayout::kToolBarTop}) {
    frame().chrome().LoadSkin({layout});
    for (const QSize size : {QSize(1366, 768), QSize(1920, 1080)}) {
      frame().setGeometry({{}, size});
      DrainEvents();
      ModalScript script;
      script.InspectMenu([&](QMenu& menu) {
        QPixmap shot = frame().grab();
        menu.render(&shot, frame().mapFromGlobal(menu.pos()));
        shot.save(ArtifactPath(Format("menu-%d-%d.png", static_cast<int>(layout), size.width())));
        EXPECT_TRUE(frame().geometry().contains(menu.geometry()));
      });
      ClickMenuBar(frame(), size.width() == 1366               ? "系统"
                            : layout == UiLayout::kToolBarLeft ? "工具"
                                                               : "板块");
    }
  }
}

}  // namespace
}  // namespace vexa
