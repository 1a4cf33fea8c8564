#include "tradewindow/frame/page_navigator.h"

#include "core/settings/configure_mgr.h"
#include "ui/controls/lists/xp_tree_view.h"
#include "ui/controls/tabs/xp_tab_control.h"
#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr int kFunctionTreeWidth = 121;
constexpr int kFunctionRowHeight = 20;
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

}  // namespace

PageNavigator::PageNavigator(QWidget* owner, std::function<void(TradePage)> choose)
    : QObject(owner),
      choose_(std::move(choose)),
      tree_(Sized(Make<TXPTreeView>("XPTreeView1"), kFunctionTreeWidth)),
      tabs_(Make<TXPTabControl>("XPTabControl1")) {
  for (const TradeFunction& function : kTradeFunctions) tree_->Add(function.caption);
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
  OfferTasks(false);

  connect(tree_, &TXPTreeView::OnChanging, this, [this](QTreeWidgetItem* node, bool& allow) {
    allow = false;
    choose_(kTradeFunctions[tree_->indexOfTopLevelItem(node)].page);
  });
  connect(tabs_, &TXPTabControl::OnChanging, this, [this](int index, bool& allow) {
    allow = false;
    choose_(tab_pages_[index]);
  });
}

QWidget* PageNavigator::tree() const { return tree_; }
QWidget* PageNavigator::tabs() const { return tabs_; }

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
  tree_->setVisible(IsFunctionPage(page) && !use_tabs_);
  tabs_->setVisible(IsFunctionPage(page) && use_tabs_);
  if (!IsFunctionPage(page)) return;

  ShowTabs();
  const QSignalBlocker quiet(tree_);
  tree_->setCurrentItem(tree_->topLevelItem(FunctionIndexOf(page)));
}

void PageNavigator::OfferTasks(bool offer) {
  offers_tasks_ = offer;
  tree_->topLevelItem(FunctionIndexOf(TradePage::kTasks))->setHidden(!offer);
  ShowTabs();
}

// Some tab is always selected, so every page has one while it shows.
void PageNavigator::ShowTabs() {
  std::vector<TradePage> pages;
  QStringList captions;
  for (const auto& [page, caption, mark, key, list] : kTradeFunctions) {
    const bool is_offered = mark || page == page_ || (page == TradePage::kTasks && offers_tasks_);
    if (!is_offered) continue;
    pages.push_back(page);
    captions.append(mark ? QString(mark) + u' ' + caption : caption);
  }
  if (pages != tab_pages_) tabs_->SetTabs(captions);
  tab_pages_ = pages;
  tabs_->SetTabIndex(static_cast<int>(std::ranges::find(tab_pages_, page_) - tab_pages_.begin()));
}

}  // namespace vexa
