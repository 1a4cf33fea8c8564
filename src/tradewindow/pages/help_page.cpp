/*
 * Builds a scrolling page from a fixed table of help topics, followed by the distributor's contact
 * texts. Those texts come from the user settings and are read once, while the page is constructed.
 * Lines without a text are hidden. Web links open their address, and if that fails, the desk puts
 * the focus back in the trade window.
 */
#include "tradewindow/pages/help_page.h"

#include "core/settings/configure_mgr.h"
#include "tradewindow/trade_desk.h"
#include "ui/controls/buttons/link_button.h"
#include "ui/layout/dialog.h"
#include "views/open_url.h"

namespace vexa {
namespace {

constexpr std::pair<const char16_t*, const char16_t*> kTradeHelpTopics[] = {
    {u"窗口", u"F12 显示或隐藏交易窗口。键盘在窗口内时，F1 至 F6、F8、F9 切换页面。"},
    {u"列表", u"委托、成交和持仓自动刷新。双击挂单可撤单；点击其价格或数量可改单；右键打开菜单。"},
    {u"止损与本地条件单", u"由本机监控并发出委托。退出交易、关闭程序或行情中断期间不会触发。"},
    {u"锁定", u"锁定后不能手工下单，止损止盈和本地条件单照常运行。用本次登录的密码解锁。"},
    {u"键盘下单", u"在参数设置中启用。下单区域激活时，按 1 至 6 下单，按 0 全部撤单。"},
};
constexpr int kTradeHelpMargin = 14;

QString DistributorText(GbkView section, GbkView key, GbkView fallback = {}) {
  return ConfigureMgr::GetInstance()
      .GetString(ConfigFile::kUserSetting, section, key, fallback)
      .ToQString();
}

}  // namespace

TradeHelpPage::TradeHelpPage(TradeDesk& desk) : desk_(desk) {
  QGridLayout* topics = Grid({});
  topics->setHorizontalSpacing(kTradeHelpMargin);
  // The explanations take the spare width, and the topic names keep to their own.
  topics->setColumnStretch(1, 1);
  for (int row = 0; const auto& [topic, text] : kTradeHelpTopics) {
    topics->addWidget(MakeLabel(topic, Color::kHighlight), row, 0, Qt::AlignTop);
    // The row advances only here, after both cells of the topic have been placed.
    topics->addWidget(MakeNote(text), row++, 1);
  }
  auto* sheet = new QWidget;
  // The final stretch takes up spare height, so the texts stay at the top of a tall window.
  SetContent(sheet, Column({topics, Gap(1), Separator(), LoadUserInfoTexts(), Stretch()}),
             kTradeHelpMargin);
  setObjectName("Panel25");
  setFrameShape(NoFrame);
  // The sheet follows the width of the view, which lets the notes wrap to it.
  setWidgetResizable(true);
  setWidget(sheet);
}

QWidget* TradeHelpPage::LoadUserInfoTexts() {
  QBoxLayout* lines = Column({});
  // Takes labels and links alike, since both have a text(). The caption and its value share one
  // panel, so hiding that panel leaves no caption standing alone.
  const auto add = [lines](QStringView caption, auto* value) {
    QWidget* line =
        vexa::Panel(caption.isEmpty() ? Row({value}) : Row({MakeLabel(caption), value}));
    lines->addWidget(line);
    if (value->text().isEmpty()) line->hide();
  };
  const auto label = [](const char* name, const QString& text) {
    return Named(name, MakeLabel(text));
  };
  add({}, label("Label32", DistributorText("UserInfo", "company")));
  // The only one of these texts with a fallback; the others are empty, and so hidden, when the
  // settings lack them.
  add({}, label("Label34", DistributorText("UserInfo", "Copyright", "版权所有 2026"_gbk)));
  add(u"服务电话:", label("Label35", DistributorText("UserInfo", "telephone")));
  add(u"公司网站:", MakeWebLink("Label38", DistributorText("UserInfo", "WebSite")));
  add(u"在线帮助:", MakeWebLink("Label41", DistributorText("Trade", "HelpURL")));
  return vexa::Panel(lines);
}

// The address doubles as the link's text, so an empty address makes the caller hide the line.
LinkButton* TradeHelpPage::MakeWebLink(const char* name, const QString& address) {
  auto* link = new LinkButton(name, address);
  // The address is captured by value because the caller's string is a temporary that is gone
  // before any click.
  connect(link, &LinkButton::clicked, this, [this, address] {
    if (!OpenUrl(address)) desk_.FocusTradeWindow();
  });
  return link;
}

}  // namespace vexa
