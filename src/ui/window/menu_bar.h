// The main frame's caption and menu bar in one, drawn from the current skin. A click on a menu
// moves the keyboard to the bar's focus proxy. One on the caption does not, as it may only move the
// window.
#pragma once

#include <vector>

#include <QImage>
#include <QPointer>

#include "platform/gui/paint/rect.h"
#include "ui/window/ewnd.h"
#include "ui/window/menu_item.h"
#include "ui/window/window_drag.h"

namespace vexa {

class Canvas;

// Posted to the frame by the two buttons in the skin's right picture.
struct CaptionButtonPressed {
  static constexpr Msg kId = Msg::kCaptionButton;
  enum class Button { kOnlineService = 0, kTradeWindow = 1 };
  Button button;
};

class EMenuBar : public EWnd {
  Q_OBJECT

 public:
  static constexpr int kNoItem = -1;

  // Selects the configured skin for the whole process. `menu` must outlive the bar.
  explicit EMenuBar(TMainMenu& menu, QWidget* parent = nullptr);

  const QString& title() const { return title_; }
  void SetTitle(const QString& title);

  // After another skin was selected: takes its height, font and pictures.
  void ApplySkin();
  // After a top-level item was added, renamed, shown or hidden.
  void LayoutItems();

  // These count the visible top-level items, and know only those that fit.
  int ItemAt(QPoint point) const;
  Rect ItemRect(int index) const;

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void leaveEvent(QEvent* event) override;
  bool eventFilter(QObject* watched, QEvent* event) override;
  void showEvent(QShowEvent* event) override;

 private:
  struct Item {
    QPointer<TMenuItem> menu;
    QString caption;
    int left;
    int right;
  };
  enum class Button { kNone, kIcon, kMinimize, kMaximize, kClose, kOnlineService, kTradeWindow };
  // Left edges.
  struct ButtonColumns {
    int minimize;
    int maximize;
    int close;
  };

  int RightPictureLeft() const;
  int VisibleCount() const;
  ButtonColumns Buttons() const;

  void PaintButtons(Canvas& canvas) const;
  void PaintItem(Canvas& canvas, int index) const;
  void PaintTitle(Canvas& canvas) const;

  void SetHotItem(int index);
  void OpenMenu(int index);
  Button ButtonAt(QPoint point) const;
  void Run(Button button);
  void PostToWindow(void (*command)(QWidget&));

  TMainMenu& menu_;
  std::vector<Item> items_;
  QString title_;
  QImage background_;
  int hot_item_ = kNoItem;
  bool menu_open_ = false;
  // It acts when the mouse lets go of it: a question that opens earlier costs the next click.
  Button pressed_ = Button::kNone;
  WindowDrag drag_;
};

}  // namespace vexa
