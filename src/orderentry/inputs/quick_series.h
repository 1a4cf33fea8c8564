// Presses on one control that trades, with no other click or key between, mean what the first one
// meant. As any other input ends such a series, there is only ever one. The answer to its own
// question, or to a box about its order, belongs to it.
#pragma once

#include <optional>
#include <vector>

#include <QPointer>
#include <QTimer>
#include <QWidget>

#include "tradesession/orders/opening_limits.h"
#include "ui/window/time_to_see.h"

class QInputEvent;

namespace vexa {

class TradeSession;

class QuickSeries : public QObject {
 public:
  // What the other presses do.
  enum class Rest {
    // Each acts for itself, within the limits.
    kAnew,
    // They close as many lots again, or what is left, and open nothing.
    kClose,
    // They are for the same position, and for no other.
    kSamePosition,
    // The same, but only for 3 s after the last that has done something. It was selected among
    // others, and the next may be for another one.
    kSelectedPosition,
    kNothing,
  };
  // The first that has gone out. Until it is answered, time does not end the series.
  struct Order {
    const TradeSession* session = nullptr;
    PositionKey position;
    Rest rest = Rest::kAnew;
    int lots = 0;
    // The session's tasks that had started before it. Only later ones can be its work.
    int earlier_tasks = 0;
  };
  // As its first press found it.
  struct Start {
    // Nothing if that press was not made for the control.
    std::optional<OpeningLimits> limits = {};
    // Why not, unless the user cannot have meant it.
    QString void_because = {};
  };
  enum class Over { kByTime, kByInputThere, kByInputElsewhere, kAtOnce };

  // Goes with the application.
  static QuickSeries& Get();

  // A press on such a widget is no end of what other controls show.
  void AddControl(QWidget& widget);
  // Ahead of all that the press does. A widget can have several controls. `begin` runs for the
  // first press of a series.
  const Start& TakePress(QWidget& widget, int control, const QInputEvent& press,
                         const std::function<Start()>& begin);
  // A key that does not need the control's keyboard has just pressed it, and goes on with the
  // series.
  void NoteKey(int key) { key_ = key; }
  // The controls in that place now do something else, as for another contract. Once the user has
  // had the time to see it, the next press there begins a series.
  void OnNewMeaning(const QWidget& place);
  // If so much time has passed since the last press, as of this input.
  void EndIfOver(const QInputEvent* input = nullptr);

  const Start& start() const { return start_; }
  Rest rest() const { return order_ ? order_->rest : Rest::kAnew; }
  int lots() const { return order_ ? order_->lots : 0; }
  // Runs the work of a press, with its questions. It answers the order that has gone out, if any.
  void Act(const std::function<std::optional<Order>()>& work);

  // Once no control has a series, so at once if there is none. There is one for each owner. It is
  // told whether time has ended the series, or an input in the owner.
  void WhenOver(QObject& owner, std::function<void(Over)> task);
  void DropTask(const QObject& owner);

 private:
  struct Task {
    QPointer<QObject> owner;
    std::function<void(Over)> run;
  };

  explicit QuickSeries(QObject* parent);
  void OnInput(const QInputEvent& input);
  bool IsAnswerToBox(const QInputEvent& input) const;
  bool IsOnControl(const QInputEvent& press) const;
  std::optional<std::chrono::milliseconds> LongestPause();
  // `place` is where the input goes that ends it.
  void End(bool by_time, const QWidget* place = nullptr);

  std::vector<QPointer<QWidget>> controls_;
  // Null without a series.
  QPointer<QWidget> widget_;
  int control_ = 0;
  int key_ = 0;
  Start start_;
  std::optional<Order> order_;
  // The last press, by the clock of the window system and by ours.
  uint64_t made_at_ = 0;
  uint32_t taken_at_ = 0;
  // If it has led to a question, or to a wait for the broker.
  std::optional<uint32_t> busy_until_;
  // Since a press has last acted, or what that does was last seen under way.
  TimeToSee unfinished_;
  int acts_ = 0;
  // Another input has come. If it is for a control, that begins a series of its own.
  bool is_cut_ = false;
  std::optional<TimeToSee> new_meaning_;
  // The last press went to a box, and its second half would not be meant for a control.
  bool has_clicked_box_ = false;
  std::vector<Task> tasks_;
  QTimer clock_;
};

}  // namespace vexa
