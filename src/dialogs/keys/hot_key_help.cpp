#include "dialogs/keys/hot_key_help.h"

#include "platform/gui/paint/font.h"
#include "platform/os/gbk.h"
#include "ui/controls/edits/xp_memo.h"

namespace vexa {
namespace {

constexpr QSize kHotKeyHelpSize{402, 336};

// In half-width characters.
constexpr int kTextColumn = 18;

constexpr std::pair<const char*, const char*> kDefaultKeys[] = {
    {"ESC", "后退"},
    {"F1 或 01", "成交明细列表"},
    {"F2 或 02", "价量分布图"},
    {"F3 或 03", "上证领先指标"},
    {"F4 或 04", "深证领先指标"},
    {"F5 或 05", "切换走势图与技术分析图"},
    {"F6 或 06", "自选品种"},
    {"F7 或 07", "窗口放大、还原"},
    {"F8 或 08", "技术分析图周期循环"},
    {"F10 或 10", "背景资料"},
    {"F12", "网上交易"},
    {"0", "闪电图"},
    {"1 至 9、M、D", "技术分析图周期切换"},
    {".0 至 .64", "切换自定义页面"},
    {"← 和 →", "报价窗口切换板块，走势图技术分析图查价"},
    {"Ctrl + ← 和 →", "闪电图、技术分析图向左、右移动整屏"},
    {"Shift + ← 和 →", "闪电图、技术分析图向左、右移动半屏"},
    {"/ 和 *", "技术分析指标循环"},
    {"-", "循环报价"},
    {"↑ 和 ↓", "闪电图技术分析图放大、缩小，走势图历史回忆"},
    {"Del", "技术分析图删除选中的指标或自画线"},
    {"Ctrl+S", "页面循环"},
    {"Shift+Ctrl+S", "反向页面循环"},
    {"Ctrl+Z", "设为自选"},
    {"Ctrl+L", "走势图、技术分析图显隐信息窗口"},
    {"Ctrl+O", "技术分析图商品叠加"},
    {"Ctrl+A", "技术分析图套利"},
    {"Ctrl+R", "技术分析图坐标反转"},
    {"Ctrl+F", "技术分析图指标管理"},
    {"Alt+F12", "技术分析图画线"},
    {"Ctrl+M", "报价窗口添加板块"},
    {"Ctrl+C", "报价窗口关闭板块"},
    {"Ctrl+F4", "关闭窗口"},
    {"Ctrl+P", "全屏显示"},
};

QString HelpText() {
  QString text = "系统默认快捷键\n";
  for (const auto& [key, meaning] : kDefaultKeys) text += QString("\n%1\t%2").arg(key, meaning);
  return text;
}

TXPMemo* MakeMemo() {
  auto* memo = Make<TXPMemo>("XPMemo1");
  memo->setReadOnly(true);
  memo->setLineWrapMode(TXPMemo::NoWrap);
  memo->setTabStopDistance(kTextColumn * Font().Width(" "));
  memo->setPlainText(HelpText());
  return memo;
}

}  // namespace

Thotkeydlg::Thotkeydlg(QWidget* owner, std::function<void()> customize)
    : Dialog(owner, "hotkeydlg", u"快捷键说明") {
  setWindowFlag(Qt::WindowStaysOnTopHint);
  SetLayout(Column({
                MakeMemo(),
                Row({MakeButton("XPButton2", u"自定义快捷键", this, std::move(customize)),
                     Stretch(), MakeOkButton("XPButton1")}),
            }),
            kHotKeyHelpSize);
}

}  // namespace vexa
