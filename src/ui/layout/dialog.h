// The base of our dialogs, and the one header that writing one takes.
//
//   class ProxyDialog : public Dialog {
//    public:
//     explicit ProxyDialog(QWidget* owner) : Dialog(owner, "ProxyDlg", u"网络设置") {
//       EnableWith(use_proxy_, {host_});
//       SetLayout(Column({
//           Group(u"代理服务器", Form({{use_proxy_}, {u"地址:", host_}})),
//           OkCancelRow("Button1", "Button2"),
//       }));
//     }
//
//    private:
//     bool Commit() override { return SaveProxy(use_proxy_->isChecked(), host_->text()); }
//
//     TXPCheckBox* use_proxy_ = MakeCheckBox("XPCheckBox1", u"使用代理");
//     TXPEdit* host_ = MakeEdit("XPEdit1", 63);
//   };
//
// Run it with RunModal (platform/gui/modal.h) wherever its owner might close in the meantime.
#pragma once

#include <QBoxLayout>
#include <QDialog>
#include <QGridLayout>
#include <QGroupBox>

#include "ui/layout/layout.h"
#include "ui/layout/make.h"

namespace vexa {

// The default button, which commits its dialog, and the one that Esc clicks.
TXPButton* MakeOkButton(const char* name, QStringView caption = u"确定");
TXPButton* MakeCancelButton(const char* name, QStringView caption = u"取消");

// The two at the right, with an item of the dialog's own at the left if it has one.
QBoxLayout* OkCancelRow(const char* ok_name, const char* cancel_name, LayoutItem left = {});

class Dialog : public QDialog {
  Q_OBJECT

 public:
  Dialog(QWidget* owner, const char* name, QStringView title);

  void accept() override;

 protected:
  // The user cannot resize the dialog. It has `client_size`, or more where its content needs it.
  void SetLayout(LayoutItem content, QSize client_size = {});

  // What OK does once all numbers are such. Returning false, after telling the user why, keeps the
  // dialog open.
  virtual bool Commit() { return true; }

  void keyPressEvent(QKeyEvent* event) override;
};

}  // namespace vexa
