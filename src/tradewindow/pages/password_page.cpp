#include "tradewindow/pages/password_page.h"

#include <QHideEvent>

#include "orderentry/popups/soft_key_layer.h"
#include "platform/os/format.h"
#include "tradewindow/login/login_page.h"
#include "ui/layout/dialog.h"
#include "ui/window/keyboard.h"

namespace vexa {

PasswordPage::PasswordPage(TradeSession& session)
    : session_(session),
      kind_(MakeComboBox("XPComboBox2", {"交易密码"})),
      current_(MakeEdit("XPEdit8", kLongestTradePassword)),
      fresh_(MakeEdit("XPEdit9", kLongestTradePassword)),
      again_(MakeEdit("XPEdit10", kLongestTradePassword)) {
  constexpr int kFieldWidth = 164;
  constexpr int kMargin = 24;
  setObjectName("Panel15");
  auto* keypad = new TSoftKeyLayer(this);
  const auto keyed = [&](TXPEdit* edit, const char* icon_name) {
    edit->SetPasswordChar(u'*');
    auto* icon = Make<SoftKeyIcon>(icon_name);
    connect(icon, &SoftKeyIcon::clicked, keypad, [=] { keypad->ShowFor(*edit, *icon); });
    return Row({Sized(edit, kFieldWidth), icon});
  };
  TXPButton* change = MakeButton("XPButton25", u"修改", this, &PasswordPage::Change);
  change->setDefault(true);
  SetContent(this,
             Form({{u"密码类型:", Sized(kind_, kFieldWidth)},
                   {u"当前密码:", keyed(current_, "ImageSoftKey8")},
                   {u"新 密 码:", keyed(fresh_, "ImageSoftKey9")},
                   {u"确认密码:", keyed(again_, "ImageSoftKey10")},
                   {{}, Row({change, Stretch()})}}),
             kMargin);
  PutInTabOrder(std::array<QWidget*, 4>{current_, fresh_, again_, change});
  setFocusProxy(current_);
}

void PasswordPage::Change() {
  if (!session_.AccountForOrders()) return;
  const QString refusal = Send();
  current_->setFocus();
  if (!refusal.isEmpty()) ShowError(refusal);
}

QString PasswordPage::Send() {
  if (kind_->currentIndex() < 0) return "请选择要修改的密码的类型。  ";
  if (current_->text().isEmpty()) return "请输入当前密码。  ";
  if (fresh_->text().isEmpty()) return "请输入新密码。  ";
  if (fresh_->text() != again_->text()) {
    fresh_->setText({});
    again_->setText({});
    return "两次输入的新密码不一致，请重新输入。  ";
  }
  const TradeResult result = session_.gateway().TradeUpdatePassword(
      static_cast<PasswordKind>(kind_->currentIndex()), Gbk(current_->text()), Gbk(fresh_->text()));
  Clear();
  return result == TradeResult::kOk ? QString() : Format("修改密码失败 (%i) 。  ", CodeOf(result));
}

void PasswordPage::Clear() {
  for (TXPEdit* edit : {current_, fresh_, again_}) edit->setText({});
}

void PasswordPage::hideEvent(QHideEvent* event) {
  if (!event->spontaneous()) Clear();
}

}  // namespace vexa
