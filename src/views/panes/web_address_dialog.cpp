#include "views/panes/web_address_dialog.h"

#include <QScopedValueRollback>

#include "core/settings/configure_mgr.h"
#include "platform/gui/modal.h"

namespace vexa {
namespace {

constexpr QSize kAddressDialogSize{343, 157};

}  // namespace

bool WebPagesEnabled() {
  return ConfigureMgr::GetInstance().GetInt(ConfigFile::kSetting, "Option", "EnableCreateWebPage",
                                            0) == 1;
}

std::optional<WebAddress> TTSetNewsUrlForm::Ask(QWidget& owner) {
  const QScopedValueRollback open(is_open_, true);
  std::optional<WebAddress> answer;
  RunModal(new TTSetNewsUrlForm(owner, answer));
  return answer;
}

TTSetNewsUrlForm::TTSetNewsUrlForm(QWidget& owner, std::optional<WebAddress>& answer)
    : Dialog(&owner, "TSetNewsUrlForm", u"设置新闻地址"), answer_(answer) {
  address_->setText("http://");
  SetLayout(Column({Stretch(), u"新闻窗口地址：", address_, Stretch(),
                    Row({Stretch(), MakeOkButton("XPButton1")})}),
            kAddressDialogSize);
}

bool TTSetNewsUrlForm::Commit() {
  answer_ = WebAddress(Gbk(address_->text()));
  return true;
}

}  // namespace vexa
