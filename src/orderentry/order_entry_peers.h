// What order entry needs of the windows that are built on it.
#pragma once

#include <optional>

#include <QObject>

#include "marketdata/market/stk_ptr.h"
#include "tradegw/records.h"

namespace vexa {

// What a new condition order starts from.
struct ConditionDraft {
  ContractCode instrument_id;
  std::optional<TradeDirection> direction;
  std::optional<OffsetFlag> offset;
  // A number, or the name of a kind.
  QString price_text;
  int volume = 0;
  HedgeFlag hedge = HedgeFlag::kSpeculation;
};

// The trade window.
class OrderPanelHost {
 public:
  virtual ~OrderPanelHost() = default;

  // The user has chosen it in a panel. The other panels and the view have it already.
  virtual void FollowTradeContract(GbkView code) = 0;
  // The panel that the user works with shows it, though more may be typed behind it.
  virtual void ShowPanelContract(GbkView code) = 0;
  // Runs the dialog.
  virtual void CreateConditionOrder(const ConditionDraft& draft) = 0;
  // A panel has sent an order, and with it what a row has prepared is over.
  virtual void EndPreparedOrder() = 0;
  // The last floating panel has closed, so a collapsed order area is wanted again.
  virtual void ExpandOrderArea() = 0;
};

// The page of views.
class TradeViews : public QObject {
  Q_OBJECT

 public:
  // For an option, a quote table may give way to the option board that its pane showed before.
  enum class OptionBoard { kLeave, kReopen };

  // No instrument without an active view.
  virtual STKPTR ActiveInstrument() const = 0;
  // The user has chosen it beside them. The active view turns to it, if the account's settings say
  // so. The keyboard stays where it is.
  virtual void ShowInstrument(STKPTR stock, OptionBoard board) = 0;

 Q_SIGNALS:
  // A view hands over its instrument, tradable or not. What it hands back while it is made to
  // follow, or while a name table is replaced, is left out.
  void InstrumentChosen(vexa::STKPTR stock);
};

}  // namespace vexa
