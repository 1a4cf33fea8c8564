// The two boxes of the help menu.
#pragma once

#include "platform/os/gbk.h"
#include "ui/layout/dialog.h"

namespace vexa {

// 用户信息: the distributor, and who is logged in.
class TAboutBox : public Dialog {
 public:
  explicit TAboutBox(QWidget* owner);

  // Only while there is a link. The date is yyyymmdd.
  void ShowUserInfo(GbkView user_name, uint32_t expiry_date);

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  QString title_;
  QLabel* user_name_;
  QLabel* expiry_date_;
};

// 关于
class Trighrbox : public Dialog {
 public:
  explicit Trighrbox(QWidget* owner);
};

}  // namespace vexa
