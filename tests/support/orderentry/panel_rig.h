// Order panels on a TradeRig, in a bare frame, with a user who answers their boxes.
//
//   PanelRig rig;
//   ASSERT_TRUE(rig.LogIn());
//   rig.Market("rb2605", 3200);
//   TOrderPanel& panel = rig.Float(PanelKind::kVexa, "rb2605");
//   Press(panel, "XPButton2");
//   EXPECT_EQ(rig.TakeOrders(), QStringList{"rb2605 买入 开仓 1 @3201"});
#pragma once

#include "orderentry/order_panel_mgr.h"
#include "support/orderentry/panel_user.h"
#include "support/tradesession/trade_rig.h"

namespace vexa {

// Notes what is asked of the views and of the trade window.
struct PanelPeers : TradeViews, OrderPanelHost {
  STKPTR ActiveInstrument() const override { return shown.empty() ? STKPTR() : shown.back(); }
  void ShowInstrument(STKPTR stock, OptionBoard) override { shown.push_back(stock); }
  void FollowTradeContract(GbkView code) override { followed.push_back(code.ToQString()); }
  void ShowPanelContract(GbkView code) override { in_panel.push_back(code.ToQString()); }
  void CreateConditionOrder(const ConditionDraft& draft) override { drafts.push_back(draft); }
  void EndPreparedOrder() override {}
  void ExpandOrderArea() override { ++expansions; }

  std::vector<STKPTR> shown;
  QStringList followed;
  QStringList in_panel;
  std::vector<ConditionDraft> drafts;
  int expansions = 0;
};

class PanelRig : public TradeRig {
 public:
  // Without the shipped files, every confirmation has 确定 and 取消.
  explicit PanelRig(TempHome::Content content = TempHome::Content::kEmpty, uint64_t seed = 1);
  ~PanelRig();

  OrderPanelMgr& manager() { return *manager_; }
  PanelPeers& peers() { return peers_; }
  QWidget& frame() { return *frame_; }
  // Where what is posted to the frame arrives.
  Mailbox& frame_mailbox() { return frame_mailbox_; }

  // Trade, with limits a tenth away from the first such price, and shown in the panels.
  void Market(const Gbk& code, double price);
  // Quote, likewise. Only the terminal sees it.
  void Book(const Gbk& code, double last, double bid, double ask);
  void Set(TradeSettingField field, int value);

  // Shown, active, with that contract and the broker's answers.
  TOrderPanel& Float(PanelKind kind, const Gbk& code);
  TOrderPanel& Dock(PanelKind kind, const Gbk& code);
  // As a view does.
  void Choose(const Gbk& code);

  // Is given each box while it is open. At first it agrees to all.
  void OnBox(PromptPresenter user) { user_ = std::move(user); }
  // Both since the last call. This one settles first.
  QStringList TakeOrders();
  QStringList TakeBoxes() { return std::exchange(boxes_, {}); }

 private:
  void ShowQuote(const Gbk& code);

  std::unique_ptr<QWidget> frame_;
  Mailbox frame_mailbox_;
  PanelPeers peers_;
  std::optional<OrderPanelMgr> manager_;
  PromptPresenter old_presenter_;
  PromptPresenter user_;
  QStringList boxes_;
  qsizetype orders_taken_ = 0;
};

// OK or Yes.
Answer AgreeTo(const Prompt& prompt);

}  // namespace vexa
