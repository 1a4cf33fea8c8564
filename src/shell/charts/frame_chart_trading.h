// Trading as the charts see it: the session's marks and modifications, and the embedded panels.
#pragma once

#include <QObject>

#include "chart/trade/chart_trading.h"
#include "tradesession/context/trade_observer.h"

namespace vexa {

struct ClosingOrder;
class FramePage;
class OrderPanelMgr;
class TradeListRequests;
class TradeSession;
class ViewFactory;

class FrameChartTrading : private ChartTrading, private TradeObserver {
 public:
  FrameChartTrading(Mailbox& mailbox, FramePage& page, OrderPanelMgr& panels,
                    TradeListRequests& lists);
  ~FrameChartTrading() override;

  // The same kinds of view, of which the charts trade.
  ViewFactory WithTrading(const ViewFactory& kinds);

 private:
  TradeMarks MarksOf(STKPTR stock) const override;
  bool TakesOrders() const override;
  bool CheckNewPrice(int order_number, double price) override;
  void ModifyOrder(int order_number, double price) override;
  std::unique_ptr<ChartOrderPanel> MakeEmbeddedPanel(QWidget& box, Handle view) override;

  void OnFillAdded(const Trade_Lite& fill) override;
  void PointAtClosingPrice(const ClosingOrder& order) const;

  // Null unless it is still working.
  const CVexaOrderField* FindWorkingOrder(int number) const;

  FramePage& page_;
  OrderPanelMgr& panels_;
  TradeSession& session_;
  QMetaObject::Connection list_watch_;
};

}  // namespace vexa
