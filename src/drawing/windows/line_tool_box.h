// The box of drawing tools. It floats inside the main window, and never takes the keyboard.
#pragma once

#include <map>

#include "drawing/control/line_tools.h"
#include "ui/controls/panels.h"

namespace vexa {

class LineColorPanel;
class TSpeedButton;

class TLineToolBox : public TPanel {
  Q_OBJECT

 public:
  static constexpr int kWidth = 110;

  explicit TLineToolBox(QWidget* frame);
  ~TLineToolBox() override;

  void SetPlanetTableDown(bool down);
  // Until the user picks one, it is the theme's.
  void ShowNewLineColor();

 Q_SIGNALS:
  // The buttons that act at once: delete, hide and show all, and the settings.
  void OnCommand(LineTool command);
  void OnPlanetTable(bool shown);
  void OnClose();

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent*) override { grip_.reset(); }

 private:
  // Folds the pen's controls away, or brings them back.
  void ApplyShowOption();
  void AddToolButtons();
  void AddPenControls();
  void AddSwitches();
  void Place(QWidget* control, const QRect& in_client);
  void PressTool(LineTool tool);
  void ShowToolInUse();

  std::map<LineTool, TSpeedButton*> buttons_;
  QWidget* client_;
  LineColorPanel* color_ = nullptr;
  bool folded_ = false;
  // Where the caption is held.
  std::optional<QPoint> grip_;
};

}  // namespace vexa
