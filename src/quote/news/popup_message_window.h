// The window in the frame's bottom right corner that pages through the server's latest messages.
// It deletes itself when it is closed.
#pragma once

#include <vector>

#include "net/wire/popup_message.h"
#include "net/wire/requests.h"
#include "ui/layout/make.h"
#include "ui/window/window_drag.h"

namespace vexa {

class Canvas;
class WebView;

class TQQMsgDlg : public QWidget {
 public:
  // A notice of a slow network offers to be the last one today.
  TQQMsgDlg(QWidget& frame, MessageSubtype kind);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void closeEvent(QCloseEvent* event) override;

 private:
  bool HasTickBox() const { return kind_ == MessageSubtype::kSlowNetwork; }
  void LayOut();
  void Step(int by);
  void ShowCurrentMessage();
  void PaintTickBox(Canvas& canvas) const;

  MessageSubtype kind_;
  std::vector<PopupMessageRecord> messages_;
  // -1 when there are no messages.
  int current_;
  bool not_again_today_;
  WindowDrag drag_;

  WebView* browser_;
  QLabel* counter_ = Make<QLabel>("Label1");
  TXPButton* previous_ = MakeButton("XPButton2", u"上一条", this, [this] { Step(-1); });
  TXPButton* next_ = MakeButton("XPButton1", u"下一条", this, [this] { Step(+1); });
};

}  // namespace vexa
