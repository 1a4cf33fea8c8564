// Where the trade window lies: docked under the views with the account's strip and a splitter above
// it, floating over the frame, or hidden but for the strip. This widget is its place in the frame.
#pragma once

#include <functional>

#include "tradewindow/trade_desk.h"
#include "ui/window/time_to_see.h"

namespace vexa {

class AccountStrip;
class DragBar;
class FloatFrame;
class TradeWindow;
struct TradeCommands;

class TradeDock : public QWidget, private SessionWatcher {
  Q_OBJECT

 public:
  // The height of the views right above it; nothing while there are none.
  using ViewsHeight = std::function<std::optional<int>()>;

  TradeDock(QWidget& frame, TradeSession& session, ViewsHeight views_height);
  ~TradeDock() override;

  TradeWindow& trade_window() const { return *window_; }
  DragBar& splitter() const { return *splitter_; }
  bool shown() const { return shown_; }
  bool floating() const { return floating_; }
  // A floating window comes and goes at any click, and nothing below it may move with that.
  bool docked() const { return shown_ && !floating_; }
  // Whether the widget is part of the window, its strip or its floating frame.
  bool Contains(const QWidget* widget) const;

  void SetShown(bool shown);
  // The program has something to show there.
  void ShowUncalled();
  void OnListsMoved() { changed_.Begin(); }
  // Without the user, and within the last second: nobody can have aimed at any of it.
  bool HasJustChanged() const;
  // Also for the account's next login.
  void OnTradeFloatClick();
  // After the frame has changed its size. The window hides when the views have no room left.
  void FitToFrame();

 Q_SIGNALS:
  // It is about to hide, and has the keyboard.
  void KeyboardLeaves();
  // It was shown, hidden, docked or floated.
  void PlacementChanged();

 protected:
  // On the strip.
  void mousePressEvent(QMouseEvent* event) override;

 private:
  TradeCommands Commands();
  void SetFloating(bool floating);
  void Arrange();
  void DragSplitterTo(QPoint global);
  int LeastHeight() const;
  int DockedHeight() const { return std::max(wanted_height_, LeastHeight()); }
  // For the dock and the views together.
  std::optional<int> SharedRoom() const;
  void CheckViewAreaHeight();
  // Of the shown window, for the account; it does nothing without either.
  void SaveLayout();

  void OnStageChanged(TradeStage stage, const QString& text) override;
  void OnSessionClosing() override { SaveLayout(); }
  void OnSessionClosed(const QString& failure) override;
  void OnSettingsChanged() override;

  QWidget& frame_;
  TradeSession& session_;
  ViewsHeight views_height_;
  bool shown_ = false;
  bool floating_ = false;
  TimeToSee changed_;
  // With the strip. A low frame shows less of it.
  int wanted_height_ = 0;

  TradeWindow* window_;
  DragBar* splitter_;
  AccountStrip* strip_;
  std::unique_ptr<FloatFrame> float_frame_;
  Mailbox mailbox_;
};

}  // namespace vexa
