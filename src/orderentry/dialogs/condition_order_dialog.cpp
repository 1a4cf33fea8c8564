/*
 * Fills two panels from one set of terms, reads them back on OK and hands them to a
 * ConditionSheet. SetupNewOrder or LoadOrder creates sheet_ first, then SetTerms spreads the terms
 * over the panels, and Terms gathers them again for Commit. While the chosen contract still awaits
 * a quote, Commit parks the terms in confirmed_ and a timer finishes the job through Submit. An
 * existing order is held by resting_, which PutAside releases and MayGoOn takes again once it has
 * found the order unfinished.
 */
#include "orderentry/dialogs/condition_order_dialog.h"

#include "marketdata/market/live_quotes.h"
#include "orderentry/dialogs/condition_detail_panel.h"
#include "orderentry/dialogs/condition_trigger_panel.h"
#include "orderentry/inputs/contract_box.h"
#include "orderentry/panel_look.h"
#include "orderentry/rules/order_numbers.h"
#include "orderentry/rules/quote_wait.h"
#include "platform/os/format.h"
#include "tradesession/context/price_field.h"
#include "ui/controls/edits/field_keyboard.h"
#include "ui/window/keyboard.h"

namespace vexa {
namespace {

constexpr QSize kFullConditionView(471, 473);
constexpr QSize kCompactConditionView(471, 359);
constexpr int kConditionMargin = 16;
constexpr int kConditionRowSpacing = 12;
constexpr int kConditionContractWidth = 170;
constexpr int kConditionContractRows = 36;
constexpr int kConditionChoiceWidth = 72;
constexpr int kSummaryHeight = 14;
constexpr size_t kLongestSummaryPrice = 15;
constexpr Color kOffsetInk = Rgb(92, 92, 92);

TXPRadioButton* InChoiceRow(TXPRadioButton* button, Color ink) {
  SetTextColor(*button, ink);
  return Sized(button, kConditionChoiceWidth);
}

constexpr char16_t kConditionNote[] =
    u"1. 本地\"条件单\"需保持软件登录状态，关闭、断开软件将导致条件单失效。\n"
    u"   服务器条件单无此问题。";

}  // namespace

TSetConditionOrderDlg::TSetConditionOrderDlg(QWidget* owner, TradeSession& session)
    : AccountDialog(owner, session, "SetConditionOrderDlg", u"条件单设置"),
      trade_session_(session),
      note_(Named("Label16", MakeNote(kConditionNote))),
      contract_(Named("XPComboBox4", new ContractBox(session, ShortcutRule::kFirst))) {
  // The panels get a function, not a contract, so their steps and decimals follow whatever the
  // contract box holds at the time of each call.
  const auto chosen = [this] { return contract(); };
  trigger_ = new ConditionTriggerPanel(chosen);
  // Only two kinds can be the fallback: a default of kOpposite is kept, and every other default
  // becomes kQueue.
  const bool meets_the_book = GetDefaultPriceKind(session.settings()) == PriceKind::kOpposite;
  details_ =
      new ConditionDetailPanel(chosen, meets_the_book ? PriceKind::kOpposite : PriceKind::kQueue);
  // Both panels must exist by now, as LayOut places them and asks them for their tab order.
  LayOut();

  using Self = TSetConditionOrderDlg;
  connect(contract_, &ContractBox::Edited, this, &Self::TakeContract);
  connect(details_, &ConditionDetailPanel::PriceOrVolumeChanged, this, &Self::UpdateSummary);
  connect(trigger_, &ConditionTriggerPanel::WayChanged, this, &Self::ShowOrderKind);
  connect(open_, &QAbstractButton::toggled, this, &Self::ShowOrderKind);
  connect(view_switch_, &QAbstractButton::clicked, this, [this] {
    // The compact view hides the detail panel, so numbers that fail the test hold the switch back
    // while they can still be seen.
    if (HasWholeNumbers(*details_)) SetFullView(!full_view_);
  });
  connect(&quote_wait_, &QTimer::timeout, this, [this] {
    // A QTimer repeats by default, so it is stopped to submit once. It runs only while confirmed_
    // holds terms. Taking them out lets OK work again if Submit fails or the dialog is hidden.
    // Commit has already answered false, so success has to close the dialog here.
    quote_wait_.stop();
    const ConditionTerms terms = *std::exchange(confirmed_, std::nullopt);
    if (isVisible() && Submit(terms)) done(Accepted);
  });
}

// The dialog's need for quotes of stock_ ends with it, so the frame gets the same message as when
// the stock changes.
TSetConditionOrderDlg::~TSetConditionOrderDlg() { Post(FrameHandle(), Msg::kRefreshSubscriptions); }

// Null without an account as well as without a contract, so callers need only one test.
const CContractInfo* TSetConditionOrderDlg::contract() const {
  return account() ? contract_->contract() : nullptr;
}

void TSetConditionOrderDlg::LayOut() {
  SetBackground(*this, Color::kWhite);
  summary_->setFont(BoldPanelFont(kSummaryHeight));
  for (QWidget* bold : std::initializer_list<QWidget*>{contract_, buy_, sell_}) {
    bold->setFont(BoldPanelFont(Font().CharHeight()));
  }
  contract_->setMaxVisibleItems(kConditionContractRows);

  const auto caption = MakeConditionCaption;
  QWidget* notes = Panel(Row({Column({Named("Label15", MakeLabel(u"说明: "))}), Grow(note_)}));
  SetTextColor(*notes, kOffsetInk);
  // Kept in a member because SetFullView hides this row, and details_, in the compact view.
  contract_row_ = Panel(Row({caption(u"合约:"), Sized(contract_, kConditionContractWidth)}));
  QBoxLayout* rows = Column({
      summary_,
      Separator(),
      contract_row_,
      Row({Column({caption(u"条件:")}), Grow(trigger_)}),
      Panel(
          Row({caption(u"买卖:"), InChoiceRow(buy_, kPanelRise), InChoiceRow(sell_, kPanelFall)})),
      Panel(Row({caption(u"开平:"), InChoiceRow(open_, kOffsetInk), InChoiceRow(close_, kOffsetInk),
                 InChoiceRow(close_today_, kOffsetInk)})),
      details_,
      Stretch(),
      OkCancelRow("XPButton1", "XPButton2",
                  Row({view_switch_, MakeHelpLink("Label46", "ConOrderHelpURL")})),
      Separator(),
      notes,
  });
  rows->setSpacing(kConditionRowSpacing);
  SetContent(this, rows, kConditionMargin);

  // The trigger panel places the contract box among its own controls, and the typed fields of the
  // details follow behind them.
  std::vector<QWidget*> tabs = trigger_->TabOrder(contract_);
  std::ranges::copy(details_->TypedFields(), std::back_inserter(tabs));
  PutInTabOrder(tabs);
}

// Needs an account. The trigger is left at its defaults, a missing direction becomes a buy and a
// missing offset an opening.
void TSetConditionOrderDlg::SetupNewOrder(const ConditionDraft& draft) {
  const CContractInfo* contract = account()->contracts().FindTradableContract(draft.instrument_id);
  const double price = PriceInField(draft.price_text);
  // The sheet comes first, since its preferences decide the view and, through that, the time-out
  // and the validity.
  const bool full = sheet_.emplace(trade_session_, draft.hedge).PrefersFullView();
  // Nothing that the user cannot see may outlast the day or cancel the order.
  const bool times_out = full && ConditionDetailPanel::PriceAllowsTimeOut(draft.price_text);
  // A number is rewritten with the contract's decimals, while a text that reads as 0, or one
  // without a tradable contract, is passed on as it stands. In the compact view times_out is
  // false, which gives for_today true and time_out 0. In the full view, with a price that allows
  // it, time_out is 5 and the sheet's preference decides for_today.
  SetTerms({.code = draft.instrument_id.view(),
            .direction = draft.direction.value_or(TradeDirection::kBuy),
            .offset = draft.offset.value_or(OffsetFlag::kOpen),
            .price_text = contract && price != 0 ? FieldOfPrice(price, contract->GetPriceDecimals())
                                                 : draft.price_text,
            .volume = draft.volume,
            .for_today = !times_out || sheet_->PrefersToday(),
            .time_out = times_out ? ConditionDetailPanel::kUsualTimeOut : 0});
  SetFullView(full);
}

void TSetConditionOrderDlg::LoadOrder(const ConditionOrder& order) {
  sheet_.emplace(trade_session_, order);
  // A key in edited_ marks a change to an existing order, and MayGoOn looks the order up by it.
  edited_ = order.key();
  resting_.emplace(account()->conditions(), order.key());
  const CContractInfo* contract = account()->contracts().FindTradableContract(order.instrument_id);
  const ConditionTerms terms = TermsOfCondition(order, contract ? contract->GetPriceDecimals() : 0);
  trigger_->ForbidServer();
  note_->setText(note_->text() + "\n2. 本窗口打开期间，该条件单暂停监控，不会触发。");
  SetTerms(terms);
  // Stops, a time-out or validity for today only are shown in the detail panel, so an order that
  // has one of these opens in full.
  SetFullView(IsPriceSet(terms.stop_loss) || IsPriceSet(terms.take_profit) || terms.time_out > 0 ||
              terms.for_today);
}

void TSetConditionOrderDlg::SetTerms(const ConditionTerms& terms) {
  // Set ahead of ShowCode: if that reports an edit, TakeContract finds the same code and does not
  // wipe the prices.
  priced_code_ = terms.code.view();
  contract_->ShowCode(terms.code.ToQString());
  (terms.direction == TradeDirection::kBuy ? buy_ : sell_)->setChecked(true);
  const bool opens = terms.offset == OffsetFlag::kOpen;
  (opens ? open_ : terms.offset == OffsetFlag::kClose ? close_ : close_today_)->setChecked(true);
  // It is not on offer, but an order that has it must say so.
  close_today_->setVisible(close_today_->isChecked());
  // The price fields take their decimals from the chosen contract, so the contract must be shown
  // before either panel gets its prices.
  trigger_->SetTrigger(terms.trigger);
  details_->SetTerms(terms);
  // Reads the trigger's way and open_, so both must be set before it.
  ShowOrderKind();
  UpdateSummary();
  trigger_->Focus();
}

// The code is the text as typed, whether or not it names a tradable contract. Fields hidden by the
// compact view are read too.
ConditionTerms TSetConditionOrderDlg::Terms() const {
  ConditionTerms terms{
      .code = Gbk(contract_->currentText()),
      .direction = buy_->isChecked() ? TradeDirection::kBuy : TradeDirection::kSell,
      .offset = open_->isChecked()    ? OffsetFlag::kOpen
                : close_->isChecked() ? OffsetFlag::kClose
                                      : OffsetFlag::kCloseToday,
      .trigger = trigger_->Trigger()};
  details_->ReadTerms(terms);
  return terms;
}

// The button names the view it leads to, not the one that is shown. Hiding the rows leaves their
// values alone, so Submit tells the sheet which view the user had.
void TSetConditionOrderDlg::SetFullView(bool full) {
  full_view_ = full;
  view_switch_->setText(full ? "简化" : "高级");
  contract_row_->setVisible(full);
  details_->setVisible(full);
  setFixedSize(full ? kFullConditionView : kCompactConditionView);
}

void TSetConditionOrderDlg::ShowOrderKind() {
  details_->SetOrderKind(trigger_->way() == ConditionWay::kServerPrice, open_->isChecked());
}

void TSetConditionOrderDlg::TakeContract() {
  const CContractInfo* contract = this->contract();
  // A half-typed code gives no contract and leaves priced_code_ alone. Going from A through such a
  // text back to A keeps the prices, and arriving at B clears them in both panels.
  if (contract && std::exchange(priced_code_, contract->instrument_id) != contract->instrument_id) {
    trigger_->ForgetPrices();
    details_->ForgetPrices();
  }
  UpdateSummary();
}

void TSetConditionOrderDlg::UpdateSummary() {
  const CContractInfo* contract = this->contract();
  const STKPTR stock = contract ? contract->stock : STKPTR();
  // Sent only on a change, as this runs after each edit of the price or volume too. Losing the
  // contract counts as a change, to an empty stock.
  if (std::exchange(stock_, stock) != stock) Post(FrameHandle(), Msg::kRefreshSubscriptions);
  if (!contract) return summary_->setText("指定的合约不可交易");
  ConditionTerms terms;
  details_->ReadTerms(terms);
  summary_->setText(Format("%s，价格 %s，数量 %i", contract->instrument_id,
                           Gbk(terms.price_text).view().Left(kLongestSummaryPrice), terms.volume));
}

void TSetConditionOrderDlg::Focus(ConditionField field) {
  if (field == ConditionField::kTrigger) return trigger_->Focus();
  // A hidden field cannot take the keyboard, and all fields but the trigger's are hidden in the
  // compact view.
  SetFullView(true);
  if (field != ConditionField::kContract) return details_->Focus(field);
  contract_->setFocus(Qt::TabFocusReason);
  contract_->lineEdit()->selectAll();
}

// To change one that has fired would arm it again.
bool TSetConditionOrderDlg::MayGoOn() {
  UpdateSummary();
  if (!edited_) return true;
  const ConditionOrder* order = account()->conditions().Find(*edited_);
  // PutAside released the order, so it may have fired, expired or gone since. Only an unfinished
  // one is held again.
  if (!order || order->IsFinished()) {
    ShowWarning("锁定期间，正在修改的条件单已触发或过期，修改没有保存。  ");
    return false;
  }
  resting_.emplace(account()->conditions(), *edited_);
  return true;
}

// A condition that is met already would order at once.
bool TSetConditionOrderDlg::Commit() {
  // A second OK during the wait is ignored, so the terms of the first one stand.
  if (!account() || confirmed_) return false;
  if (!contract() || !account()->orders().old_prices().AwaitsQuote(*contract())) {
    return Submit(Terms());
  }
  confirmed_ = Terms();
  // The longest wait. When it runs out without a quote, the terms are submitted all the same. The
  // false below keeps the dialog open until then.
  quote_wait_.start(QuoteWait::kLongest);
  return false;
}

void TSetConditionOrderDlg::OnTradeQuote(STKPTR stock) {
  // Restarting with 0 cuts the wait short, yet submits from the event loop and not from inside the
  // quote's delivery.
  if (confirmed_ && stock.SameInstrument(stock_) && IsQuoteLive(stock)) quote_wait_.start(0);
}

bool TSetConditionOrderDlg::Submit(const ConditionTerms& terms) {
  if (!account()) return false;
  const QPointer<QWidget> alive(this);
  // The dialog may be destroyed or lose its account during this call, so both are checked before a
  // field is focused. The outcome is a local value and outlives the dialog.
  const ConditionSheet::Outcome outcome = sheet_->Submit(terms, full_view_);
  if (alive && account() && outcome.field) Focus(*outcome.field);
  return outcome.stored;
}

}  // namespace vexa
