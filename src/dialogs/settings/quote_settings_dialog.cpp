/*
 * Puts the option pages behind a list, or shows a single page for one view. The list row drives
 * the stack, and pages_ names the pages that are loaded, checked and saved. ConfigureForView() may
 * reduce pages_ to one, so it runs before the settings are loaded. Commit() checks the pages first
 * and saves them afterwards.
 */
#include "dialogs/settings/quote_settings_dialog.h"

#include <QStackedWidget>

#include "dialogs/settings/chart_page.h"
#include "dialogs/settings/general_pages.h"
#include "dialogs/settings/status_bar_page.h"
#include "platform/os/prompt.h"
#include "ui/controls/lists/xp_list_box.h"

namespace vexa {
namespace {

// At the least: the chart page decides.
constexpr QSize kFullSize{564, 421};
// Also taken off the dialog's width when the list is hidden: 564 - 100 = 464.
constexpr int kListWidth = 100;
constexpr int kListRowHeight = 22;

}  // namespace

TQuoteOptionDlg::TQuoteOptionDlg(QWidget* owner, const OptionsSetup& setup, const OptionsHost& host)
    : Dialog(owner, "QuoteOptionDlg", u"参数设置"),
      list_(Sized(Make<TXPListBox>("XPListBox1"), kListWidth)),
      stack_(new QStackedWidget),
      chart_page_(new ChartPage) {
  // The order must match OptionsPage, whose values serve as indices into the list, the stack and
  // pages_.
  AddPage("界面", new LookPage);
  AddPage("报价窗口", new QuotePage(host.restyle_quote_views));
  AddPage("走势图和K线图", chart_page_);
  AddPage("状态栏和工具栏", new StatusBarPage);
  AddPage("系统", new SystemPage);
  list_->SetItemHeight(kListRowHeight);
  // Connected before SelectPage(), so that the first selection already turns the stack to its
  // page.
  connect(list_, &TXPListBox::currentRowChanged, stack_, &QStackedWidget::setCurrentIndex);
  SelectPage(static_cast<int>(setup.page));
  ConfigureForView(setup);

  TXPButton* cancel = MakeCancelButton("XPButton2");
  // What that page is opened for takes effect at once, and cannot be cancelled.
  if (setup.page == OptionsPage::kQuotes) cancel->hide();
  SetLayout(Column({
                Grow(Row({list_, Grow(stack_)})),
                Row({MakeButton("XPButton5", u"恢复为初始值", this, [this] { LoadSettings(true); }),
                     MakeButton("XPButton6", u"颜色和字体", this, host.start_color_program),
                     Stretch(), MakeOkButton("XPButton1"), cancel}),
            }),
            kFullSize - QSize(setup.show_list ? 0 : kListWidth, 0));
  LoadSettings(false);
}

void TQuoteOptionDlg::AddPage(const QString& title, OptionPage* page) {
  list_->Add(title);
  stack_->addWidget(page);
  pages_.push_back(page);
}

void TQuoteOptionDlg::SelectPage(int index) { list_->setCurrentRow(index); }

void TQuoteOptionDlg::ConfigureForView(const OptionsSetup& setup) {
  if (setup.show_list) return;
  list_->hide();
  // The other pages stay in the stack, where they keep their indices, but are no longer loaded or
  // saved.
  pages_ = {pages_[static_cast<size_t>(setup.page)]};
  chart_page_->LimitTo(setup.view, setup.stock);
}

void TQuoteOptionDlg::LoadSettings(bool system_only) {
  for (OptionPage* page : pages_) page->Load(system_only);
}

bool TQuoteOptionDlg::Commit() {
  // Checks each page before any is saved, so that a bad entry on a later page leaves nothing half
  // stored.
  for (OptionPage* page : pages_) {
    const QString complaint = page->Complaint();
    if (complaint.isEmpty()) continue;
    // The row comes from the stack, because pages_ may hold one page: the chart page is then at 0
    // there, but at row 2.
    SelectPage(stack_->indexOf(page));
    ShowError(complaint);
    return false;
  }
  if (std::ranges::all_of(pages_, &OptionPage::Save)) return true;
  ShowError("保存参数设置失败。  ");
  return false;
}

}  // namespace vexa
