// Every control in every state, saved as build/controls.png to be looked at.
#include <QActionGroup>
#include <QApplication>
#include <QHoverEvent>
#include <QMenu>
#include <QScrollBar>
#include <QSpinBox>
#include <QTabBar>

#include "control_fixture.h"
#include "support/platform/temp_home.h"
#include "ui/controls/edits/xp_img_edit.h"
#include "ui/controls/edits/xp_memo.h"
#include "ui/controls/lists/xp_list_box.h"
#include "ui/controls/lists/xp_list_view.h"
#include "ui/controls/lists/xp_tree_view.h"
#include "ui/controls/tabs/page_tab.h"
#include "ui/controls/tabs/tab_set.h"
#include "ui/controls/tabs/xp_tab_control.h"
#include "ui/grid/string_grid.h"
#include "ui/layout/dialog.h"
#include "ui/skin/skin.h"
#include "ui/style/xp_style.h"
#include "ui/window/menu_bar.h"
#include "ui/window/tool_tip.h"

namespace vexa {
namespace {

const QStringList kContracts = {"沪铜2701", "沪铝2701", "沪锌2701", "黄金2706", "白银2706",
                                "螺纹2705", "豆粕2705", "铁矿2705", "白糖2705", "原油2702"};

// Four of a kind: at rest, under the pointer, pressed and disabled.
template <typename Maker>
QLayout* States(Maker make) {
  QAbstractButton* buttons[] = {make(u"常态(&N)"), make(u"指向"), make(u"按下"), make(u"禁用")};
  // Radio buttons under one parent would otherwise uncheck each other, and no more than one of the
  // four could be shown checked.
  for (QAbstractButton* button : buttons) Sized(button, 75)->setAutoExclusive(false);
  // No real pointer is involved: the attribute alone makes the button report that the mouse is
  // over it.
  buttons[1]->setAttribute(Qt::WA_UnderMouse);
  buttons[2]->setDown(true);
  buttons[3]->setEnabled(false);
  return Row({buttons[0], buttons[1], buttons[2], buttons[3]});
}

// Hands back the same widget with its own type, so that a control can be disabled in the middle of
// a layout expression.
template <typename Widget>
Widget* Disabled(Widget* widget) {
  widget->setEnabled(false);
  return widget;
}

// The widget is made without a parent; the layout it is put into gives it one, and with that an
// owner.
template <typename Widget>
Widget* WithText(QStringView text) {
  auto* widget = new Widget;
  widget->setText(text.toString());
  return widget;
}

QWidget* Buttons() {
  const auto buy = [](QStringView text) {
    TXPButton* button = MakeButton("", text);
    button->SetFaceColor(Rgb(214, 48, 49));
    SetTextColor(*button, Color::kWhite);
    return button;
  };
  return Group(u"按钮",
               Column({States([](QStringView text) { return MakeButton("", text); }), States(buy),
                       States(WithText<TXPPushRadioButton>),
                       States([](QStringView text) { return MakeCheckBox("", text); }),
                       States([](QStringView text) { return MakeCheckBox("", text, true); }),
                       States([](QStringView text) { return MakeRadioButton("", text); }),
                       States([](QStringView text) { return MakeRadioButton("", text, true); })}));
}

QWidget* PictureEdit() {
  // Made at the screen's pixel ratio, so that the rounded border stays sharp on a scaled display.
  QImage face = MakeImage({167, 26}, Color::kButtonFace, qApp->devicePixelRatio());
  // The temporary canvas ends with this statement, so painting is finished before the image goes
  // into the list.
  Canvas(&face).RoundBox({0, 0, 167, 26}, 10, Color::kWhite, kFieldBorder);
  auto* edit = WithText<TXPImgEdit>(u"secret");
  edit->SetImages(ImageList({face}));
  edit->SetPasswordChar(u'*');
  // The text is moved in from the left and the top to lie within the painted frame.
  edit->SetClientRectLeft(25);
  edit->SetClientRectTop(6);
  return Sized(edit, 167, 26);
}

QWidget* Fields() {
  TXPComboBox* hot = MakeComboBox("", kContracts, 1);
  hot->setAttribute(Qt::WA_UnderMouse);
  TXPComboBox* editable = MakeComboBox("", kContracts, 2);
  // Of the four boxes in the row, one is plain, one under the pointer, one editable and one
  // disabled.
  editable->SetEditable();
  auto* volume = WithText<TXPEditEx>(u"10");
  volume->SetAlignment(Qt::AlignRight);
  return Group(
      u"输入",
      Form({{u"文本:", Row({WithText<TXPEdit>(u"自选合约"), Disabled(WithText<TXPEdit>(u"禁用"))})},
            {u"数字:", Row({volume, WithText<TXPPriceEdit>(u"-68520.5"),
                            WithText<TXPDateTimePicker>(u"2027-01-15")})},
            {u"微调(&S):", Row({MakeSpinEdit("", "", 1, 32767), u"手",
                                Disabled(MakeSpinEdit("", "", 0, 9)), new QSpinBox})},
            {u"下拉:", Row({MakeComboBox("", kContracts), hot, editable,
                            Disabled(MakeComboBox("", kContracts))})},
            {u"密码:", PictureEdit()},
            {MakeLabel(u"注：修改栏目请同时修改对应栏目宽度。", Color::kRed)}}));
}

QWidget* Report() {
  auto* report = new TXPListView;
  report->AddColumn("合约", 84);
  report->AddColumn("买卖", 44, Qt::AlignHCenter);
  report->AddColumn("价格", 70, Qt::AlignRight);
  for (const QString& contract : kContracts) {
    report->AddRow({contract, "买", "68520"})->setCheckState(0, Qt::Checked);
  }
  report->SelectRow(1);
  return report;
}

QWidget* Lists() {
  auto* list = new TXPListBox;
  list->addItems(kContracts);
  list->setCurrentRow(2);
  auto* ticks = new TXPCheckListBox;
  ticks->SetColumns(2);
  ticks->addItems(kContracts + kContracts);
  ticks->SetChecked(1, true);
  auto* tree = new TXPTreeView;
  // The inner Add makes the exchange a top-level item, and the outer one hangs the contract under
  // it. The second exchange is not expanded, so that both states can be seen.
  tree->setCurrentItem(tree->Add("沪铜", tree->Add("上海期货")));
  tree->Add("豆粕", tree->Add("大连商品"));
  tree->topLevelItem(0)->setExpanded(true);

  auto* tabs = new TXPTabControl;
  tabs->SetTabs({"F1 交易", "F2 当日委托", "F3 当日成交", "F4 持仓"});
  tabs->SetTabIndex(1);
  SetContent(tabs, Row({Sized(list, 100), Sized(ticks, 180), Sized(tree, 110), Report()}));
  // A hover is sent by hand to the tab bar inside the control, at the middle of tab 3, while tab 1
  // is the current one. sendEvent delivers it before returning, so the event can live on the
  // stack.
  QHoverEvent hover(QEvent::HoverMove, tabs->TabRect(3).Center(), QPointF(), QPointF());
  QApplication::sendEvent(tabs->findChild<QTabBar*>(), &hover);
  return Sized(tabs, 0, 180);
}

QWidget* Pages() {
  auto* memo = new TXPMemo;
  memo->setPlainText(kContracts.join('\n'));
  auto* rich = new TXPRichEdit;
  rich->setHtml("<b>结算单</b><br>盈亏 <font color=red>1,250.00</font>");
  auto* pages = new TXPPageControl;
  pages->addTab(Page(Column({Row({memo, rich}), Separator(), MakeCheckBox("", u"不再提示"),
                             Disabled(new QScrollBar(Qt::Horizontal))})),
                "结算单");
  pages->addTab(new QWidget, "持仓明细");
  return Sized(pages, 300, 170);
}

QLayout* GridAndStrips() {
  auto* grid = new TXPStringGrid;
  grid->SetColCount(3);
  // One row more than there are contracts, as row 0 holds the headings.
  grid->SetRowCount(static_cast<int>(kContracts.size()) + 1);
  grid->SetRowTexts(0, {"合约", "上限", "下限"});
  for (int i = 0; i < kContracts.size(); ++i) {
    grid->SetRowTexts(i + 1, {kContracts[i], "69000", "67000"});
  }
  auto* titles = new TVXPageTab;
  titles->SetTitles(kContracts);
  auto* tab_set = new TVexaTabSet;
  tab_set->SetTabs(kContracts);
  tab_set->SetTabIndex(1);
  return Column({Grow(grid), titles, tab_set});
}

QWidget* Menu() {
  auto* menu = new QMenu;
  // A menu is normally a popup window of its own. As a plain widget it can sit in the layout and
  // appear in the saved picture.
  menu->setWindowFlags(Qt::Widget);
  menu->addAction("分时走势(&T)\tF5");
  menu->addAction("十字光标")->setCheckable(true);
  menu->actions().back()->setChecked(true);
  // Being in an exclusive group, this action shows the mark of a one-of-many choice, beside the
  // ordinary tick of the action above.
  QAction* day = (new QActionGroup(menu))->addAction(menu->addAction("日线\tCtrl+D"));
  day->setCheckable(true);
  day->setChecked(true);
  menu->addSeparator();
  menu->addMenu("画线工具");
  menu->addAction("撤单")->setEnabled(false);
  // Made active by hand, to show the highlight without a pointer.
  menu->setActiveAction(menu->addAction("加入自选"));
  return Sized(menu, menu->sizeHint().width(), menu->sizeHint().height());
}

// A picture, as only one skin is current at a time.
QWidget* Chrome(SkinChoice choice) {
  TMainMenu menu;
  for (const char* caption : {"系统", "板块", "分析", "特色功能", "帮助(&H)"}) menu.Add(caption);
  EMenuBar bar(menu);
  // The skin has to be selected first: ApplySkin and CurrentSkin below both depend on the choice.
  SelectSkin(choice);
  bar.ApplySkin();
  bar.SetTitle("韦萨");
  const Skin& skin = CurrentSkin();
  const QSize icon = skin.tool_images.Size();
  // The bar is made as wide as all the tool pictures in a row, so that each has its place beneath
  // it. Twenty pictures 24 wide would make it 480.
  bar.resize(icon.width() * skin.tool_images.Count(), bar.height());
  // The picture is taller than the bar by one icon, and the tool pictures are drawn into that
  // strip.
  QImage picture = MakeImage(bar, bar.size() + QSize(0, icon.height()), skin.colors.tool_bar_top);
  Canvas canvas(&picture);
  // The bar is copied as pixels here, so a later call can select another skin without changing
  // this picture.
  canvas.Image({0, 0}, bar.grab().toImage());
  for (int i = 0; i < skin.tool_images.Count(); ++i) {
    skin.tool_images.Draw(canvas, {i * icon.width(), bar.height()}, i);
  }
  auto* label = new QLabel;
  label->setPixmap(QPixmap::fromImage(picture));
  return label;
}

TEST(Gallery, ShowsEveryControlInEveryState) {
  const TempHome home(TempHome::Content::kShipped);
  // The style is installed before any control is made, so that all of them are built and measured
  // with it.
  InstallXPStyle();
  QWidget window;
  // The entries of a braced list are evaluated from left to right, so the three skins are selected
  // one after another and the controls after them are made under the last.
  SetContent(&window,
             Column({Chrome({UiLayout::kToolBarLeft, 0}), Chrome({UiLayout::kToolBarTop, 0}),
                     Chrome({UiLayout::kToolBarTop, 1}), Row({Buttons(), Fields()}), Lists(),
                     Row({Pages(), Grow(GridAndStrips()), Menu()}), OkCancelRow("", "")}));
  // The focus goes to the window itself, so that no field shows a caret or a focus frame.
  window.setFocus();
  ShowActive(window);
  (new EToolTip(&window))->ShowAt({200, window.height() - 40}, "时间 09:30\r\n价格 68520");
  // The only check is that the picture could be saved; how it looks is for the eye to judge.
  EXPECT_TRUE(window.grab().save(ArtifactPath("controls.png")));
}

}  // namespace
}  // namespace vexa
