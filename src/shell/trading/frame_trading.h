// The terminal's trading session, fed with the frame's quotes, seconds and name tables.
#pragma once

#include <QObject>

#include "tradesession/session/trade_session.h"

namespace vexa {

struct FrameHooks;
class LinkSupervisor;
class WantedStocks;

class FrameTrading : private TradeObserver {
 public:
  FrameTrading(QWidget& frame, FrameHooks& hooks, TradeGateway& gateway, LinkSupervisor& links);
  ~FrameTrading() override;

  TradeSession& session() { return session_; }

 private:
  void FollowQuoteLink();
  void AddSubscriptions(WantedStocks& wanted) const;

  void OnAccountOpened() override;
  void OnSessionClosed(const QString& failure) override;
  void OnListReplaced(TradeList list) override;
  void OnPositionChanged(const PositionKey& key, RowChange change) override;
  void OnConditionsChanged() override;
  void OnMarksChanged() override;
  void OnQueryReply(const TradeReply& reply) override;

  QWidget& frame_;
  QString plain_title_;
  TradeSession session_;
  QMetaObject::Connection link_watch_;
  bool margin_centre_open_ = false;
};

}  // namespace vexa
