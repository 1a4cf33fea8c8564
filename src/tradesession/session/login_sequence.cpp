/*
 * Walks a login from stage to stage, with the current one in stage_, which it shares with its
 * owner. Confirm moves on from the stages that show something to the user, and TakeReply from
 * those that wait for the broker. Texts, notices, the statement and the bank list may be missing
 * without stopping the login, whereas a failure to get contracts ends it through fail_. Contracts
 * have to be loaded before conditions, and both before the account's lists are refreshed.
 */
#include "tradesession/session/login_sequence.h"

#include "core/time/time_recorder.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr char kBrokerNoteFile[] = "..\\cfg\\brokernote.txt";
constexpr char kBankFile[] = "bank.ini";

// Empty for a page that is none of the three.
GbkView BankSectionOf(BankPage page) {
  constexpr GbkView kSections[] = {"DepositWithdraw", "Deposit", "Withdraw"};
  // A negative code wraps to a huge index, so the single comparison below turns it away as well.
  const auto index = static_cast<size_t>(CodeOf(page));
  return index < std::size(kSections) ? kSections[index] : GbkView();
}

enum InstrumentCheckpoint : uint32_t { kInstrumentCame, kInstrumentTaken };

void StampInstrument(InstrumentCheckpoint checkpoint) {
  TimeRecorder::GetInstance().Record(Pipeline::kInstrumentList, checkpoint == kInstrumentCame,
                                     checkpoint);
}

}  // namespace

Gbk StoredBankAddress(const Path& account_folder, BankPage page) {
  return GetProfileString(account_folder / kBankFile, BankSectionOf(page), "URL");
}

void LoginSequence::Begin(bool statement_to_confirm, const QString& investor_text) {
  statement_to_confirm_ = statement_to_confirm;
  statement_to_confirm ? Enter(TradeStage::kInvestorText, investor_text) : ShowBrokerNote();
}

// The stages that wait for a reply fall to the default, so an early or repeated confirmation
// cannot skip a step.
void LoginSequence::Confirm() {
  switch (stage_) {
    case TradeStage::kInvestorText:
      return ShowBrokerNote();
    case TradeStage::kBrokerNote:
      return AskNotices();
    case TradeStage::kNotices:
      return AskStatement();
    case TradeStage::kStatement:
      return Await(context_.gateway.TradeConfirmSettlement(), TradeStage::kConfirmingStatement,
                   "确认结算单...", "确认结算单");
    case TradeStage::kReview:
      return Arm();
    default:
      return;
  }
}

bool LoginSequence::TakeReply(const TradeReply& reply) {
  // Each waiting stage takes one kind of reply. One that comes late, or belongs to something else,
  // matches no row and is left to the caller.
  static constexpr struct {
    TradeStage stage;
    ReplyCode code;
    void (LoginSequence::*take)(const TradeReply&);
  } kAwaited[] = {
      {TradeStage::kAskingNotices, ReplyCode::kSystemNotice, &LoginSequence::OnNotices},
      {TradeStage::kAskingStatement, ReplyCode::kStatement, &LoginSequence::OnStatement},
      {TradeStage::kConfirmingStatement, ReplyCode::kStatementConfirmed,
       &LoginSequence::OnStatementConfirmed},
      {TradeStage::kLoadingContracts, ReplyCode::kInstrument, &LoginSequence::OnInstrument},
      {TradeStage::kLoadingBanks, ReplyCode::kBankAddress, &LoginSequence::OnBankAddress},
  };
  for (const auto& [stage, code, take] : kAwaited) {
    if (stage != stage_ || code != reply.code) continue;
    (this->*take)(reply);
    return true;
  }
  return false;
}

void LoginSequence::Enter(TradeStage stage, const QString& text) {
  stage_ = stage;
  context_.events.Tell(&TradeObserver::OnStageChanged, stage, text);
}

// The stage changes only after the request has been accepted. A refused one ends the login with
// the subject and the result code in the text.
void LoginSequence::Await(TradeResult result, TradeStage stage, const QString& status,
                          const char* subject) {
  if (result != TradeResult::kOk) return fail_(Format("%s失败 (%i) ", subject, CodeOf(result)));
  Enter(stage, status);
}

void LoginSequence::ShowBrokerNote() {
  const std::optional<Bytes> note = ReadWholeFile(kBrokerNoteFile);
  // Without a readable note there is nothing to confirm, so the sequence goes straight on to the
  // notices.
  note ? Enter(TradeStage::kBrokerNote, ByteView(*note).AsText().ToQString()) : AskNotices();
}

void LoginSequence::AskNotices() {
  // Does not use Await, because a notice query that cannot be sent must not end the login.
  if (context_.gateway.TradeQueryNotice() != TradeResult::kOk) return AskStatement();
  Enter(TradeStage::kAskingNotices, "正在查询系统通知...");
}

void LoginSequence::OnNotices(const TradeReply& reply) {
  if (reply.failed || reply.text.empty()) return AskStatement();
  Enter(TradeStage::kNotices, reply.text.ToQString());
}

void LoginSequence::AskStatement() {
  if (!statement_to_confirm_) return AskInstruments();
  Await(context_.gateway.TradeQuerySettlement({}, Queued(QueryTag::kLogin)),
        TradeStage::kAskingStatement, "正在查询结算单...", "查询结算单");
}

// On failure the current stage is entered again just to show the reply's text, and then the
// instruments are asked for.
void LoginSequence::OnStatement(const TradeReply& reply) {
  // A statement that cannot be had does not hold the login up.
  Enter(reply.failed ? stage_ : TradeStage::kStatement, reply.text.ToQString());
  if (reply.failed) AskInstruments();
}

void LoginSequence::OnStatementConfirmed(const TradeReply& reply) {
  reply.failed ? fail_(reply.text.ToQString()) : AskInstruments();
}

void LoginSequence::AskInstruments() {
  Await(context_.gateway.TradeQueryInstruments(), TradeStage::kLoadingContracts, "更新合约列表...",
        "查询合约");
}

// Called once for each instrument. The reply that carries none ends the list and starts the
// loading of the book.
void LoginSequence::OnInstrument(const TradeReply& reply) {
  if (reply.failed) return fail_(reply.text.ToQString());
  StampInstrument(kInstrumentCame);
  if (const auto* instrument = reply.As<BrokerInstrument>()) {
    instruments_.push_back(*instrument);
    // Every instrument is kept, but the progress shown counts only those that have quotes.
    if (FindQuotedInstrument(*instrument)) {
      Enter(stage_, Format("更新合约列表...%i", ++quoted_count_));
    }
  } else {
    LoadBook();
  }
  StampInstrument(kInstrumentTaken);
}

void LoginSequence::LoadBook() {
  contracts_.Build(std::move(instruments_));
  if (contracts_.all().empty()) return fail_("没有可以交易的合约。");
  context_.events.Tell(&TradeObserver::OnContractsChanged);
  // Must come before the refresh, whose callback looks conditions up by number.
  conditions_.LoadConditionOrders();
  // Set directly and not through Enter, so observers are not told of this stage here.
  stage_ = TradeStage::kLoadingBook;
  refresh_.StartAtLogin([this](const std::optional<QString>& failure) {
    // Also if only the funds have failed.
    stops_.NameFiredConditions([this](int number) {
      const ConditionOrder* order = conditions_.Find({number});
      return order && order->FiresByItself();
    });
    failure ? fail_(*failure) : AskBanks();
  });
}

void LoginSequence::AskBanks() {
  // The bank list is optional too: if it cannot be asked for, the login goes on to the review.
  if (context_.gateway.TradeQueryBankList() != TradeResult::kOk) return Review();
  Enter(TradeStage::kLoadingBanks, "正在查询转帐银行...");
}

void LoginSequence::OnBankAddress(const TradeReply& reply) {
  const auto* address = reply.As<BankAddress>();
  // Addresses come one to a reply, and a failure or a reply without an address ends the list.
  if (reply.failed || !address) return Review();
  if (const GbkView section = BankSectionOf(address->page); !section.empty()) {
    // Unsaved, the bank page shows an earlier login's address, or none.
    std::ignore = WriteProfileString(context_.folder / kBankFile, section, "URL", address->url);
  }
}

// With no stop and no armed condition there is nothing to look over, so trading starts without
// waiting for Confirm.
void LoginSequence::Review() { HasArmedStopsOrConditions() ? Enter(TradeStage::kReview) : Arm(); }

// Settings, stops and conditions are logged as they stand before the stage becomes kTrading.
void LoginSequence::Arm() {
  LogTradeSettings(context_.log, context_.settings, HedgeFlag::kSpeculation);
  LogPositionStops(context_.log, book_.positions());
  LogConditionOrders(context_.log, conditions_.all());
  context_.log.WriteTradeLog(TradeLogCode::kStopEvent, "4|");
  context_.log.WriteTradeLog(TradeLogCode::kConditionEvent, "4|");
  Enter(TradeStage::kTrading);
  context_.events.Tell(&TradeObserver::OnMarksChanged);
}

}  // namespace vexa
