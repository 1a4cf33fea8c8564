// The login window. It takes the account, runs the login thread, shows how far that has come, and
// goes on to the next server when one fails.
#pragma once

#include <memory>

#include <QDialog>
#include <QTimer>

#include "platform/os/messages.h"

class QLabel;

namespace vexa {

class LoginSteps;
class LoginThread;
class TXPButton;
class TXPCheckBox;
class TXPImgEdit;
class WindowDrag;
struct ConnectFailed;
struct LoginArt;

enum class LoginResult { kOnline = 1, kCancelled = 2, kOffline = 3 };

class TClientRight : public QDialog {
  Q_OBJECT

 public:
  // Runs one modally. The login thread has ended when it returns, and a login that was cancelled
  // under way has left no client behind. A `reconnect` never ends in kOffline.
  static LoginResult Run(QWidget* owner, LoginSteps& steps, bool reconnect);

  TClientRight(QWidget* owner, LoginSteps& steps, bool reconnect);
  ~TClientRight() override;

  void done(int result) override;

 protected:
  void paintEvent(QPaintEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  void BuildFace();
  void AddFields(const LoginArt& art);
  void AddSwitches(const LoginArt& art);
  void AddButtons(const LoginArt& art);
  void AddStatusLine();
  void EditNetworkSettings();

  void RestoreCredentials();
  void ListenToLogin();
  template <typename Step>
  void ShowProgressOf();

  void LogIn();
  void TrySelectedServer();
  void OnFailure(const ConnectFailed& failure);
  void TryNextServer();
  void GiveUp();
  void Finish(LoginResult result) { done(static_cast<int>(result)); }

  void SetIdle(bool idle);
  void ShowStatus(const QString& text);
  void AdvanceDots();

  LoginSteps& steps_;
  const bool reconnect_;
  Mailbox mailbox_;
  std::unique_ptr<LoginThread> thread_;
  std::unique_ptr<WindowDrag> drag_;

  QImage background_;
  TXPImgEdit* account_ = nullptr;
  TXPImgEdit* password_ = nullptr;
  TXPCheckBox* save_password_ = nullptr;
  QLabel* status_line_ = nullptr;
  std::vector<QWidget*> idle_only_;

  bool idle_ = true;
  QString status_;
  // The market loader says why it failed before the login thread reports that it has.
  QString loader_failure_;
  int dots_ = 0;
  QTimer dot_timer_;
};

}  // namespace vexa
