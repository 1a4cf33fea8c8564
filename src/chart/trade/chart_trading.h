// All that a chart knows of trading. One that has not been given it behaves as if logged out.
#pragma once

#include <memory>
#include <vector>

#include "marketdata/market/stk_ptr.h"
#include "platform/os/messages.h"

class QWidget;

namespace vexa {

struct OrderLineMark {
  enum class Offset { kOpen, kClose, kCloseToday };

  int number = 0;
  bool buys = true;
  Offset offset = Offset::kOpen;
  // As ordered, whatever has been filled.
  int volume = 0;
  double price = 0;
  // What is left of it, and would be ordered anew.
  int pending = 0;
};

struct PositionLineMark {
  bool is_long = true;
  int volume = 0;
  double price = 0;
  double multiple = 0;
};

// Of one instrument. Prices are true ones, neither stored nor converted.
struct TradeMarks {
  bool empty() const { return orders.empty() && positions.empty(); }

  // The working ones, but for those whose modification is on its way.
  std::vector<OrderLineMark> orders;
  std::vector<PositionLineMark> positions;
  double tick = 0;
};

// The order panel beside a chart. Its widget goes with it.
class ChartOrderPanel {
 public:
  virtual ~ChartOrderPanel() = default;

  virtual QWidget& widget() const = 0;
  // The view gets Msg::kEmbeddedPanelWanted when this has changed.
  virtual bool IsWanted() const = 0;
  // It keeps its inputs if it has that instrument already.
  virtual void Follow(STKPTR stock) = 0;
  virtual void FillPrice(STKPTR stock, double price) = 0;
  // Whether an Enter in the chart was still meant for it.
  virtual bool TakesEnter() = 0;
};

class ChartTrading {
 public:
  virtual ~ChartTrading() = default;

  virtual TradeMarks MarksOf(STKPTR stock) const = 0;
  // Not while trading is locked.
  virtual bool TakesOrders() const = 0;
  // These two tell the user what is wrong. The second does nothing for an order that is no longer
  // working, or in a session that is locked or has ended.
  [[nodiscard]] virtual bool CheckNewPrice(int order_number, double price) = 0;
  virtual void ModifyOrder(int order_number, double price) = 0;
  virtual std::unique_ptr<ChartOrderPanel> MakeEmbeddedPanel(QWidget& box, Handle view) = 0;
};

// Sent to a chart, for a part of the order or all of it.
struct ChartOrderFilled {
  static constexpr Msg kId = Msg::kOrderChanged;
  int order_number = 0;
};

}  // namespace vexa
