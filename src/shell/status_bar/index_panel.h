// The three indices of the status bar. A double click opens one as a chart.
#pragma once

#include <optional>

#include <QWidget>

#include "platform/os/color.h"

namespace vexa {

class Canvas;
struct FrameHooks;
class SettingsCommands;
class ViewNavigator;

// What a slot shows beside its label.
struct IndexFigures {
  // Nothing for a slot whose instrument is not listed.
  static std::optional<IndexFigures> OfSlot(int slot);

  QString last;
  QString change;
  Color color;
  QString quantity;
};

// "9999", "-2.50万", "123.46万亿".
QString AbbreviatedQuantity(double value);

class IndexPanel : public QWidget {
 public:
  IndexPanel(FrameHooks& hooks, ViewNavigator& navigator, SettingsCommands& settings,
             QWidget* parent);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;

 private:
  // Finds the configured indices again.
  void Reload();
  void DrawIndexSlot(Canvas& canvas, int slot) const;

  ViewNavigator& navigator_;
  bool changed_ = false;
};

}  // namespace vexa
