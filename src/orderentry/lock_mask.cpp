/*
 * Lays a password field, an unlock button and an on-screen keyboard over a panel. The mask starts
 * hidden, and UnlockTrade only passes the password to the session: it does not hide the mask
 * itself when the session accepts it.
 */
#include "orderentry/lock_mask.h"

#include "orderentry/popups/soft_key_layer.h"
#include "tradesession/session/trade_session.h"
#include "ui/layout/layout.h"
#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr int kLongestUnlockPassword = 40;
constexpr int kUnlockFieldWidth = 100;
constexpr int kUnlockButtonWidth = 52;

}  // namespace

LockMask::LockMask(TradeSession& session, QWidget* panel)
    : QWidget(panel), session_(session), password_(MakeEdit("XPEditPwd", kLongestUnlockPassword)) {
  Named("PanelMask", this);
  hide();
  SetBackground(*this, Color::kButtonFace);
  SetTextColor(*this, Color::kWindowText);
  setFocusProxy(password_);
  password_->SetPasswordChar(u'*');
  // Queued, so that an error box opens only after the key event has been dealt with.
  connect(password_, &QLineEdit::returnPressed, this, &LockMask::UnlockTrade, Qt::QueuedConnection);

  auto* icon = Make<SoftKeyIcon>("ImageSoftKey");
  auto* keys = new TSoftKeyLayer(this);
  connect(icon, &SoftKeyIcon::clicked, this, [=, this] { keys->ShowFor(*password_, *icon); });

  TXPButton* unlock = MakeButton("XPButtonSystemUnlock", u"解锁", this, &LockMask::UnlockTrade);
  // The keyboard opens over the icon and to its right, so the button lies below the field.
  SetContent(
      this,
      Column({Stretch(),
              Row({Stretch(), u"密码:", Sized(password_, kUnlockFieldWidth), icon, Stretch()}),
              Row({Stretch(), Sized(unlock, kUnlockButtonWidth), Stretch()}), Stretch()}),
      0);
}

// Empties the field at each hide, so that no password is left there when the mask shows again.
void LockMask::hideEvent(QHideEvent*) { password_->setText({}); }

void LockMask::UnlockTrade() {
  // After a refusal the text stays in the field.
  if (!session_.Unlock(Gbk(password_->text()))) ShowError("交易密码错误");
}

}  // namespace vexa
