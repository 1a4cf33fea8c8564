#include "support/orderentry/panel_rig.h"

#include "orderentry/panel_look.h"
#include "support/ui/user.h"
#include "ui/dialogs/msg_box_ex.h"
#include "ui/style/xp_style.h"

namespace vexa {

Answer AgreeTo(const Prompt& prompt) {
  // Relies on the order of the enum, where the values up to kOkCancel are answered with OK.
  return prompt.buttons <= PromptButtons::kOkCancel ? Answer::kOk : Answer::kYes;
}

PanelRig::PanelRig(TempHome::Content content, uint64_t seed)
    : TradeRig(content, seed), user_(AgreeTo) {
  InstallXPStyle();
  VXMsgBoxEx_Initialize();
  SetFrameHandle(frame_mailbox_.handle());
  frame_ = std::make_unique<QWidget>();
  frame_->resize(kOrderPanelSize * 2);
  manager_.emplace(session(), peers_, frame_.get()).SetHost(&peers_);
  // Looks at user_ for each box, so OnBox can change the answers at any time.
  old_presenter_ = SetPromptPresenter([this](const Prompt& prompt) {
    boxes_.append(prompt.text);
    return user_(prompt);
  });
}

PanelRig::~PanelRig() {
  // The current presenter points at this object, so it must go before the members do.
  SetPromptPresenter(std::move(old_presenter_));
  SetFrameHandle(Handle::kNone);
}

void PanelRig::Market(const Gbk& code, double price) {
  Trade(code, price);
  QuoteRecord& quote = *GetQuoteRecord(StockOf(code));
  // Only the first price sets the limits. A last of 3200 gives 3520 and 2880, and later prices
  // leave them there.
  if (quote.prev_settlement == 0) {
    quote.prev_settlement = quote.last;
    quote.limit_up = quote.last + quote.last / 10;
    quote.limit_down = quote.last - quote.last / 10;
  }
  ShowQuote(code);
  Settle();
}

void PanelRig::Book(const Gbk& code, double last, double bid, double ask) {
  Quote(code, last, bid, ask);
  ShowQuote(code);
}

void PanelRig::ShowQuote(const Gbk& code) {
  manager_->DispatchQuote(StockOf(code));
  manager_->ShowMarkedQuotes();
}

void PanelRig::Set(TradeSettingField field, int value) {
  EXPECT_TRUE(account().ChangeSetting(field, value));
}

TOrderPanel& PanelRig::Float(PanelKind kind, const Gbk& code) {
  TOrderPanel& panel = *manager_->CreateFloatingPanel(kind, code);
  ShowActive(panel);
  Settle();
  return panel;
}

TOrderPanel& PanelRig::Dock(PanelKind kind, const Gbk& code) {
  TOrderPanel& panel = *manager_->CreateDockedPanel(kind, *frame_);
  ShowActive(*frame_);
  panel.SetShown(true);
  manager_->SetActivePanel(&panel);
  panel.SetContract(code, true);
  Settle();
  return panel;
}

void PanelRig::Choose(const Gbk& code) {
  Q_EMIT peers_.InstrumentChosen(StockOf(code));
  Settle();
}

QStringList PanelRig::TakeOrders() {
  Settle();
  const QStringList all = DescribeOrders(Inserts());
  // With two orders taken before and five now, mid(2) gives the last three, and the count becomes
  // five.
  return all.mid(std::exchange(orders_taken_, all.size()));
}

}  // namespace vexa
