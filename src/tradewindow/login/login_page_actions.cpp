// What the login page's buttons and links do.
#include "core/settings/setting_changes.h"
#include "quote/news/system_message_dialog.h"
#include "tradegw/trader_seat_mgr.h"
#include "tradewindow/login/login_page.h"
#include "tradewindow/login/saved_logins.h"
#include "tradewindow/login/verification_code.h"
#include "ui/controls/lists/xp_list_box.h"

namespace vexa {
namespace {

constexpr char kLoginIncompleteText[] = "登录失败。请填写用户号及交易密码。";

}  // namespace

// One button serves both forms. A locked session needs only the password, so Unlock skips the
// server, account and code checks that FindMistake makes before LogIn.
void TradeLoginPage::Submit() {
  if (session_.locked()) {
    Unlock();
  } else if (const std::optional<QString> mistake = FindMistake()) {
    ShowFailure(*mistake);
  } else {
    LogIn();
  }
}

// Checks in the order server, account and password, code, and returns the first mistake, or
// nullopt when the login may start. An empty field returns before the code is compared, so the
// picture stays as it is.
std::optional<QString> TradeLoginPage::FindMistake() {
  if (servers_->currentRow() < 0) return "请先选择交易服务器。";
  if (account_->currentText().isEmpty() || password_->text().isEmpty()) return kLoginIncompleteText;
  if (code_->text() == picture_->code()) return std::nullopt;
  // A wrong code is used up: the next try faces new digits, and the old entry is selected so that
  // typing replaces it.
  picture_->Renew();
  code_->selectAll();
  return "请填入正确的验证码。";
}

void TradeLoginPage::LogIn() {
  const QString account = account_->currentText();
  const int server = servers_->currentRow();
  const auto failure = session_.LogIn(
      {.server_group = server, .account = Gbk(account), .password = Gbk(password_->text())});
  // Returning here keeps a login that failed to start out of the saved logins.
  if (failure) {
    ShowFailure(*failure);
    return password_->setFocus();
  }
  // Unsaved, the next login only has more to type; a box would stand in the way of this one.
  std::ignore =
      SavedLogins::Remember(server, security_->currentIndex(), save_account_->isChecked(), account);
}

void TradeLoginPage::Unlock() {
  const QString password = password_->text();
  // The field is emptied before the attempt, so the password does not stay there whatever the
  // result. The copy still serves the call and the choice of message below.
  password_->setText({});
  if (session_.Unlock(Gbk(password))) return;
  ShowFailure(password.isEmpty() ? kLoginIncompleteText : "交易密码错误。");
}

void TradeLoginPage::ChooseSeat() {
  const TraderSeatMgr& manager = TraderSeatMgr::GetInstance();
  const int seat = seats_->currentIndex();
  if (seat < 0) return;
  const bool copied = manager.SelectSeat(seat);
  // Runs even if SelectSeat failed. Both results are kept until the form has been reset, and one
  // error then covers either failure.
  const bool recorded = manager.ApplySeat(seat);
  Reset();
  if (!copied || !recorded) ShowError(kSettingsNotSaved);
}

void TradeLoginPage::ForgetAccounts() {
  const Answer answer = ShowPrompt(
      {"确认清空记录的所有飒翼账号？", "提示", PromptIcon::kQuestion, PromptButtons::kYesNoCancel});
  if (answer != Answer::kYes) return;
  if (!SavedLogins::ForgetAccounts()) return ShowError(kSettingsNotSaved);
  // Cleared only once the stored accounts are gone, so after a failed write the box still offers
  // what the file holds.
  account_->clear();
}

void TradeLoginPage::ShowDisclaimer() {
  const QString title = AdvertisementTitle();
  title.isEmpty() ? TSysMsgDlg::Open(*window(), SystemMessage::kDisclaimer, "免责公告")
                  : TSysMsgDlg::Open(*window(), SystemMessage::kTradeAdvertisement, title);
}

QString TradeLoginPage::AdvertisementTitle() {
  return ConfigureMgr::GetInstance()
      .GetString(ConfigFile::kUserSetting, "UserInfo", "TradeAD", {}, true)
      .ToQString();
}

}  // namespace vexa
