// Asks the broker for the funds, a statement or the positions' detail, and shows, prints and
// exports the text that comes back.
#pragma once

#include "tradewindow/trade_desk.h"
#include "ui/layout/make.h"

namespace vexa {

class TXPMemo;
class TXPTabControl;

class QueryPage : public QWidget, private SessionWatcher {
 public:
  explicit QueryPage(TradeSession& session);

  // Empties the result, and sets the controls for the current tab.
  void PrepareTab();

 private:
  enum Subject { kFunds, kStatement, kPositionDetail };

  Subject subject() const;
  bool AsksForMonth() const { return kind_->currentIndex() == 1; }
  void ShowHint();
  void ShowStatus(const QString& text, Color color);
  void ShowResult(const Gbk& text);
  void Ask();
  TradeResult Send() const;
  void Print();
  void Export();

  void OnSessionClosed(const QString& failure) override;
  void OnQueryReply(const TradeReply& reply) override;

  TradeSession& session_;
  Gbk result_;

  TXPTabControl* tabs_;
  QLabel* date_label_ = Named("Label6", MakeLabel(u"查询日期:"));
  TXPComboBox* kind_ = MakeComboBox("XPComboBox3", {"日结单", "月结单"});
  TXPEdit* date_;
  TXPRadioButton* by_trade_ = MakeRadioButton("XPRadioButton1", u"逐笔", true);
  QWidget* styles_ = nullptr;
  QLabel* status_ = Named("Label22", MakeNote(u""));
  TXPMemo* memo_;
};

}  // namespace vexa
