// A user who presses, clicks and chooses at random, in whichever window is in front.
#pragma once

#include <deque>
#include <functional>

#include <QPointer>
#include <QWidget>

#include "journey/faults/dice.h"

class QMenu;

namespace vexa {

class TMFrame;

// What the user has before him. With no window manager, this also passes the keyboard on.
QWidget& FrontWindow(TMFrame& frame);

class Monkey {
 public:
  Monkey(TMFrame& frame, Dice& dice) : frame_(frame), dice_(dice) {}

  // One press, move or release. If that opens a dialog or a menu, it returns only when further
  // calls from the event loop have closed it.
  void Move();
  // Its next moves work some control in there.
  void Visit(QWidget& area);
  bool idle() const { return moves_.empty(); }
  // Lets go of what it holds.
  void Rest();

 private:
  void Plan();
  void PlanInMenu(QMenu& menu);
  void PlanKey(QKeyCombination key);
  void PlanClick(QWidget& window, QPoint at, Qt::MouseButton button, int clicks = 1);
  void PlanDrag(QWidget& window);
  // Draws a line on a chart, and then calls its menu.
  void PlanLine();
  void PlanTyping();
  void TurnWheel(QWidget& window);
  void ChooseMenuItem();
  void ShowView();
  // Small controls are hit as often as large ones.
  QPoint SomeControl(QWidget& window);
  QPoint SomePoint(const QRect& area);

  TMFrame& frame_;
  Dice& dice_;
  std::deque<std::function<void()>> moves_;
};

}  // namespace vexa
