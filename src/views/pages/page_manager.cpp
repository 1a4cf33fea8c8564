#include "views/pages/page_manager.h"

#include "platform/gui/modal.h"
#include "platform/os/files/file.h"
#include "platform/os/format.h"
#include "platform/os/prompt.h"
#include "views/modal_scope.h"
#include "views/pages/page_list.h"

namespace vexa {
namespace {

constexpr QSize kPageManagerSize{300, 300};

}  // namespace

std::optional<PageName> TPageMngr::AskForName(QWidget& owner) {
  Outcome outcome;
  auto* dialog = new TPageMngr(owner, outcome);
  dialog->RunWith(OkCancelRow("Button1", "Button2"));
  return outcome.name;
}

bool TPageMngr::Manage(QWidget& owner, const Path& page_in_use) {
  Outcome outcome;
  auto* dialog = new TPageMngr(owner, outcome);
  TXPButton* close = MakeCancelButton("Button2", u"关闭");
  close->setDefault(true);
  dialog->name_->setEnabled(false);
  dialog->RunWith(Row({
      MakeButton("XPButton1", u"上移", dialog, [dialog] { dialog->MoveSelected(-1); }),
      MakeButton("XPButton2", u"下移", dialog, [dialog] { dialog->MoveSelected(+1); }),
      Stretch(),
      MakeButton("Button1", u"删除", dialog, [=] { dialog->DeleteSelected(page_in_use); }),
      close,
  }));
  return outcome.changed;
}

TPageMngr::TPageMngr(QWidget& owner, Outcome& outcome)
    : Dialog(&owner, "PageMngr", u"页面管理"), outcome_(outcome) {
  for (const CPageData& page : PageTable()) pages_->Add(page.name.ToQString());
  connect(pages_, &TXPListBox::OnClick, this, [this] {
    name_->setText(pages_->Text(pages_->currentRow()));
    if (name_->isEnabled()) name_->setFocus();
  });
}

void TPageMngr::RunWith(LayoutItem buttons) {
  SetLayout(Column({u"已保存的页面:", pages_, Row({u"页面名称:", name_}), buttons}),
            kPageManagerSize);
  name_->setFocus();
  const ModalScope modal;
  RunModal(this);
}

bool TPageMngr::Commit() {
  const Gbk name(name_->text());
  if (!MayUseName(name)) {
    name_->setFocus();
    return false;
  }
  outcome_.name = PageName(name);
  return true;
}

bool TPageMngr::MayUseName(GbkView name) {
  if (name.empty()) {
    ShowWarning("请指定页面文件的名称。  ", "未命名");
    return false;
  }
  const std::optional<int> position = FindPageByName(name);
  if (!position) return true;
  if (IsSystemPage(PageTable()[*position].path)) {
    ShowInformation("不能覆盖系统页面。  ");
    return false;
  }
  return ShowPrompt({"同名页面已存在，是否覆盖？ ", "提示", PromptIcon::kQuestion,
                     PromptButtons::kOkCancel}) == Answer::kOk;
}

void TPageMngr::DeleteSelected(const Path& page_in_use) {
  const int row = pages_->currentRow();
  if (row < 0) return;
  const CPageData page = PageTable()[row];
  if (IsSystemPage(page.path)) return ShowInformation("不允许删除系统页面。  ");
  if (page.path == page_in_use) return ShowInformation("您不能删除当前正在使用的页面。  ");
  if (!Confirm(Format("确定删除页面 %s 吗？  ", page.name))) return;
  if (!RemoveFile(page.path)) return ShowError("删除页面失败。  ");

  PageTable().erase(PageTable().begin() + row);
  delete pages_->takeItem(row);
  name_->clear();
  outcome_.changed = true;
}

void TPageMngr::MoveSelected(int step) {
  const int from = pages_->currentRow();
  const int to = from + step;
  if (from < 0 || to < 0 || to >= pages_->count()) return;
  std::swap(PageTable()[from], PageTable()[to]);
  pages_->insertItem(to, pages_->takeItem(from));
  pages_->setCurrentRow(to);
  outcome_.changed = true;
}

}  // namespace vexa
