// Remembers which lots have just been closed, and for which the user has last pressed which button.
// If he presses on, he may mean lots that have gone: a button that would open says so first.
#pragma once

#include "orderentry/rules/press_plan.h"
#include "tradesession/session/trade_session.h"
#include "ui/window/time_to_see.h"

namespace vexa {

class JustClosed : private TradeObserver {
 public:
  // What a press has come to.
  enum class Deed { kClosed, kFoundFrozen, kSaidSo, kOpened };

  explicit JustClosed(TradeSession& session) : session_(session) { session.AddObserver(*this); }
  JustClosed(const JustClosed&) = delete;
  JustClosed& operator=(const JustClosed&) = delete;
  ~JustClosed() override { session_.RemoveObserver(*this); }

  LotsHeld Lots(const PositionKey& position) const;

  // Whether a press of that button for so many lots opens none against the position. One that has
  // closed it, and has come to open by itself, says so first however late.
  bool SaysFirst(const QObject& button, const PositionKey& against, int volume,
                 bool has_turned) const;
  // Whether that button's last press was only told that the next one opens.
  bool HasSaidSo(const QObject& button, const PositionKey& against) const {
    return last_.button == &button && last_.against == against && last_.deed == Deed::kSaidSo;
  }
  // What the button has closed lots of, if it has not been left alone for a second since.
  std::optional<PositionKey> StillCloses(const QObject& button) const;
  // Whether others have closed the last lots that have gone of it.
  bool IsTaken(const PositionKey& position) const;
  void OnPressed(const QObject& button, const PositionKey& against, int volume, Deed deed,
                 int closed = 0);
  // The user has chosen anew what the buttons do.
  void OnNewChoice() { last_ = {}; }

 private:
  struct Press {
    const QObject* button = nullptr;
    PositionKey against;
    int volume = 0;
    Deed deed = Deed::kOpened;
    TimeToSee since = {};
  };
  struct Known {
    int held = 0;
    // Lots that buttons here have closed, and that are still to go.
    int sent = 0;
    TimeToSee sent_at = {};
    // Lots have gone since. Others have closed some of them.
    TimeToSee gone = {};
    bool by_others = false;
    // Later than the last press.
    bool is_news = false;
  };

  void Follow(const PositionKey& position);

  void OnListReplaced(TradeList list) override;
  void OnPositionChanged(const PositionKey& position, RowChange) override { Follow(position); }
  void OnSessionClosed(const QString&) override;

  TradeSession& session_;
  std::map<PositionKey, Known> known_;
  Press last_;
};

}  // namespace vexa
