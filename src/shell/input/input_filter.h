// The input that works wherever the focus is: hot keys, the keyboard search, and the wheel, which
// turns the chart under the pointer. Dialogs, open menus and text fields keep their keys, except
// that function keys and Alt combinations work in text fields too. The trade window counts as one
// such field, and has the first choice of every key.
#pragma once

#include <QObject>

#include "dialogs/search/smart_search.h"

class QKeyEvent;
class QMouseEvent;
class QWheelEvent;
class QWidget;
class QWindowStateChangeEvent;

namespace vexa {

class CommandExecutor;
struct FrameHooks;
class FramePage;
class FrameTradeWindow;
class PageCommands;
class TMultiViewChild;

class InputFilter : public QObject {
 public:
  InputFilter(QWidget& window, FrameHooks& hooks, FramePage& page, CommandExecutor& commands,
              PageCommands& pages, FrameTradeWindow& trade_window);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  bool OnKey(QWidget& focus, const QKeyEvent& key);
  bool LeaveBackgroundView(const QKeyEvent& key);
  bool RunHotKey(const QKeyEvent& key, bool in_text_field);
  void EndTabPreview();
  void StartSearch(const QString& typed);
  void Show(const SmartHit& hit);
  bool OnWheel(const QWheelEvent& wheel);
  // Whether the press is used up.
  bool OnPress(const QMouseEvent& press);
  TMultiViewChild* ViewWith(const QWidget* part) const;
  void OnStateChange(const QWindowStateChangeEvent& change);

  QWidget& window_;
  FramePage& page_;
  CommandExecutor& commands_;
  PageCommands& pages_;
  FrameTradeWindow& trade_window_;
  // What a fine wheel has turned short of a notch.
  int wheel_rest_ = 0;
};

}  // namespace vexa
