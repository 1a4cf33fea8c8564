#include "tradewindow/frame/page_navigator.h"

#include "core/settings/configure_mgr.h"
#include "ui/controls/lists/xp_tree_view.h"
#include "ui/controls/tabs/xp_tab_control.h"
#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr int kFunctionTreeWidth = 121;
constexpr int kFunctionRowHeight = 22;
constexpr int kFunctionIndent = 16;
constexpr int kFunctionMarkWidth = 3;
constexpr int kFunctionKeyMargin = 8;
constexpr Color kFunctionTreeColor = Rgb(243, 246, 250);
constexpr Color kChosenFunctionColor = Rgb(214, 227, 246);

void PaintFunctionRow(Canvas& canvas, const Rect& row, const QString& caption,
                      const TradeFunction& function, bool selected) {
  canvas.Fill(row, selected ? kChosenFunctionColor : kFunctionTreeColor);
  if (selected) {
    canvas.Fill({row.left, row.top, row.left + kFunctionMarkWidth, row.bottom}, Color::kHighlight);
  }
  const Rect line = row.Adjusted(kFunctionIndent, 0, -kFunctionKeyMargin, 0);
  canvas.Text(line, caption, Color::kWindowText, kTextVCenter | kTextEllipsis);
  if (function.key != Qt::Key_unknown) {
    canvas.Text(line, function.tab_mark, Color::kGrayText, kTextVCenter | kTextRight);
  }
}

void KeepRoom(QWidget& hidden, bool keep) {
  QSizePolicy policy = hidden.sizePolicy();
  policy.setRetainSizeWhenHidden(keep);
  hidden.setSizePolicy(policy);
}

}  // namespace

PageNavigator::PageNavigator(QWidget* owner, std::function<void(TradePage)> choose)
    : QObject(owner),
      choose_(std::move(choose)),
      tree_(Sized(Make<TXPTreeView>("XPTreeView1"), kFunctionTreeWidth)),
      tabs_(Make<TXPTabControl>("XPTabControl1")) {
  for (const TradeFunction& function : kTradeFunctions) {
    tree_->Add(function.caption);
    if (function.tab_mark) tabs_->AddTab(QString(function.tab_mark) + u' ' + function.caption);
  }
  auto* rows = new ItemDelegate(
      tree_, [] { return true; },
      [this](Canvas& canvas, int index, const Rect& row, ItemState state) {
        PaintFunctionRow(canvas, row, tree_->topLevelItem(index)->text(0), kTradeFunctions[index],
                         state.selected);
      });
  rows->SetHeight(kFunctionRowHeight);
  tree_->setItemDelegate(rows);
  tree_->setRootIsDecorated(false);
  tree_->setFrameShape(QFrame::NoFrame);
  tree_->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Ignored);
  SetFieldColor(*tree_, kFunctionTreeColor);
  tabs_->setFixedHeight(tabs_->contentsMargins().top());

  connect(tree_, &TXPTreeView::OnChanging, this, [this](QTreeWidgetItem* node, bool& allow) {
    OnChanging(tree_->indexOfTopLevelItem(node), allow);
  });
  connect(tabs_, &TXPTabControl::OnChanging, this, &PageNavigator::OnChanging);
}

QWidget* PageNavigator::tree() const { return tree_; }
QWidget* PageNavigator::tabs() const { return tabs_; }

void PageNavigator::OnChanging(int index, bool& allow) {
  allow = false;
  choose_(kTradeFunctions[index].page);
}

void PageNavigator::LoadCaptions() {
  const Gbk name =
      ConfigureMgr::GetInstance().GetString(ConfigFile::kTrading, "Option", "BankSecuName");
  if (name.empty()) return;
  tree_->topLevelItem(FunctionIndexOf(TradePage::kBank))->setText(0, name.ToQString());
}

void PageNavigator::UseTabs(bool use_tabs) {
  use_tabs_ = use_tabs;
  ShowPage(page_);
}

void PageNavigator::ShowPage(TradePage page) {
  page_ = page;
  // While tasks run the order entry must stay where it is, under the pointer.
  KeepRoom(*tree_, page == TradePage::kTasks && !use_tabs_);
  KeepRoom(*tabs_, page == TradePage::kTasks && use_tabs_);
  tree_->setVisible(IsFunctionPage(page) && !use_tabs_);
  tabs_->setVisible(IsFunctionPage(page) && use_tabs_);
  if (!IsFunctionPage(page)) return;

  // Some tab is always selected, so the one page without a tab has one while it shows.
  const int index = FunctionIndexOf(page);
  const int spare = FunctionIndexOf(TradePage::kPassword);
  if (tabs_->TabCount() > spare) tabs_->DeleteTab(spare);
  if (index == spare) tabs_->AddTab(kTradeFunctions[spare].caption);
  tabs_->SetTabIndex(index);
  const QSignalBlocker quiet(tree_);
  tree_->setCurrentItem(tree_->topLevelItem(index));
}

}  // namespace vexa
