// Where the trader logs in to the broker, watches that go on, and unlocks the window.
#pragma once

#include <functional>

#include "tradesession/session/trade_session.h"
#include "ui/layout/make.h"

namespace vexa {

class LinkButton;
class LoginKeypad;
class TXPListBox;
class VerificationCode;

inline constexpr int kLongestTradePassword = 40;

class TradeLoginPage : public QWidget {
 public:
  TradeLoginPage(TradeSession& session, std::function<void()> leave);

  // The form for a new login.
  void Reset();
  void ShowProgress(const QString& text);
  void ShowFailure(const QString& text);
  void ShowLockForm();

  // The first that still needs an entry.
  void FocusFirstField();
  bool TakeKey(const QWidget& focus, const QKeyEvent& key);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent*) override { FitCard(); }

 private:
  enum class FormState { kOpen, kWaiting, kLocked };

  // Of the broker's own text behind the link; empty when it has none.
  static QString AdvertisementTitle();

  void LayOut();
  void FitCard();
  void SetFormState(FormState state);
  void ShowMessage(const QString& text, Color color, int points);
  void FillSeats();
  void FillServers(int wanted);
  void ChooseSeat();
  void ForgetAccounts();
  void ShowDisclaimer();
  void Submit();
  std::optional<QString> FindMistake();
  void LogIn();
  void Unlock();

  TradeSession& session_;
  QWidget* card_ = nullptr;
  QWidget* server_column_ = nullptr;
  QLabel* seats_label_ = Named("LabelSeats", MakeLabel(u"交易席位:"));
  TXPComboBox* seats_ = MakeComboBox("XPComboBoxSeats");
  TXPListBox* servers_;
  TXPComboBox* account_ = MakeComboBox("XPComboBox1");
  TXPCheckBox* save_account_ = MakeCheckBox("XPCheckBox1", u"保存客户号");
  LinkButton* forget_;
  TXPEdit* password_ = MakeEdit("XPEdit5", kLongestTradePassword);
  QAbstractButton* keypad_opener_;
  LoginKeypad* keypad_;
  QLabel* security_label_ = Named("LabelSK1", MakeLabel(u"安全方式:"));
  // No broker of ours gives out one-time passwords, which would be the second item.
  TXPComboBox* security_ = MakeComboBox("XPComboBoxSecurityType", {"验证码"});
  TXPEdit* code_;
  VerificationCode* picture_;
  TXPButton* submit_ = MakeButton("XPButton5", u"登录", this, &TradeLoginPage::Submit);
  TXPButton* leave_;
  LinkButton* disclaimer_;
  QLabel* message_ = Named("Label10", MakeNote(u""));
};

}  // namespace vexa
