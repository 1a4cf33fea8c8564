// A grid whose owner sees keys and mouse buttons before the grid does.
#pragma once

#include "ui/grid/draw_grid.h"

namespace vexa {

class TMsgDrawGrid : public TDrawGrid {
  Q_OBJECT

 public:
  using TDrawGrid::TDrawGrid;

 Q_SIGNALS:
  // `handled` starts out true: the grid acts only when the handler clears it, or there is none.
  // The second press of a double click is not reported here, nor a release of auto-repeat.
  void OnLButtonDown(int x, int y, bool& handled);
  void OnLButtonUp(int x, int y, bool& handled);
  void OnRButtonDown(int x, int y, bool& handled);
  void OnRButtonUp(int x, int y, bool& handled);
  void OnKeyDown2(VirtualKey key, bool& handled);
  void OnKeyUp2(VirtualKey key, bool& handled);

  // Follows the cells of every paint, however few they were.
  void OnPainted(Canvas& canvas);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void keyReleaseEvent(QKeyEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  using ButtonSignal = void (TMsgDrawGrid::*)(int, int, bool&);

  template <typename Signal, typename... Arguments>
  bool OwnerTakes(Signal signal, Arguments... arguments);
  bool OwnerTakesButton(const QMouseEvent& event, ButtonSignal left, ButtonSignal right);
};

}  // namespace vexa
