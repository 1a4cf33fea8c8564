#include "journey/faults/order_causes.h"

#include "platform/os/files/folder.h"
#include "platform/os/format.h"
#include "sim/broker/broker.h"
#include "support/shell/trader.h"
#include "tradegw/account_folder.h"
#include "tradegw/client/gateway_log.h"
#include "tradesession/book/trade_texts.h"

namespace vexa {
namespace {

// The journey's own record, such as "rb2605 买入 开仓 3手 价格: 3200.0000".
constexpr TradeLogCode kAgreement{9999};
// The gateway's records.
constexpr TradeLogCode kSent{CodeOf(gateway::LogCode::kSent)};
constexpr TradeLogCode kReceived{CodeOf(gateway::LogCode::kReceived)};
constexpr char kBeforePrice[] = " 价格: ";

// An order, or the leg of one, that the user has agreed to and that has not been sent yet.
struct AgreedOrder {
  // The contract and the direction.
  QString terms;
  bool closes = false;
  int lots = 0;

  // Others may have closed some of it meanwhile.
  bool Allows(const AgreedOrder& sent) const {
    return terms == sent.terms && closes == sent.closes &&
           (closes ? sent.lots <= lots : sent.lots == lots);
  }
};

QString TermsOf(const QString& code, TradeDirection direction) {
  return Format("%s %s", code, TradeDirectionName(direction));
}

// What the trade log tells, from its first day on.
class OrderHistory {
 public:
  explicit OrderHistory(const QString& log) {
    for (const QString& line : log.split("\r\n", Qt::SkipEmptyParts)) {
      const QString record = line.section(u' ', 3);
      Read(TradeLogCode{line.section(u' ', 2, 2).toInt()}, record, record.split(u'|'));
    }
    unanswered_ += open_requests_.size();
  }

  void ExpectEntryOf(int number) {
    EXPECT_TRUE(entries_.contains(number) || answers_underway_.contains(number) ||
                unanswered_-- > 0)
        << "order " << number << " has no entry";
  }

 private:
  void Read(TradeLogCode code, const QString& record, const QStringList& fields) {
    if (code == kSent) return OnRequest(fields);
    if (code == kReceived) return OnAnswer(fields);
    has_cause_ = false;
    const bool after_refusal = std::exchange(just_refused_, false);
    if (code == kAgreement) return OnAgreement(record);
    switch (code) {
      case TradeLogCode::kSettings:
        asks_ = fields[0] == "0";
        return;
      // 7 and 8: one has fired.
      case TradeLogCode::kStopEvent:
      case TradeLogCode::kConditionEvent:
        due_[code == TradeLogCode::kStopEvent ? kByStop : kByCondition] +=
            fields[0] == "7" || fields[0] == "8";
        return;
      case TradeLogCode::kTaskEvent:
        return OnTaskEvent(fields, after_refusal);
      case TradeLogCode::kOrderRequest:
        if (fields[6] == "自动") OnTaskOrder(record);
        return;
      case TradeLogCode::kCancelRequest:
        if (fields.back() == "手动改单") OnReplacement(record);
        return;
      case TradeLogCode::kOrderResult:
        just_refused_ = fields[0] == "1";
        if (!just_refused_) OnEntry(fields[1].toInt());
        return;
      default:
        return;
    }
  }

  // A login begins to count anew.
  void OnRequest(const QStringList& fields) {
    unanswered_ += open_requests_.erase(fields[1]);
    if (fields[2] != "insert") return;
    const QString order = fields.mid(3).join(u'|');
    open_requests_[fields[1]] = order;
    const bool is_known = std::exchange(has_cause_, false) || sent_too_soon_.erase(order) > 0;
    if (is_known || !asks_) return;
    const AgreedOrder sent{TermsOf(fields[5], TradeDirection{fields[6][0].toLatin1()}),
                           IsClosing(OffsetFlag{fields[7][0].toLatin1()}), fields[11].toInt()};
    const auto agreed =
        std::ranges::find_if(agreed_, [&](const AgreedOrder& one) { return one.Allows(sent); });
    EXPECT_NE(agreed, agreed_.end()) << "nobody has asked for " << order.toStdString();
    if (agreed != agreed_.end()) agreed_.erase(agreed);
  }

  void OnAnswer(const QStringList& fields) {
    const auto request = open_requests_.find(fields[1]);
    if (fields[0] != "A" || request == open_requests_.end()) return;
    // It is asked again, under another id.
    if (fields[2] == "-2" || fields[2] == "-3") sent_too_soon_.insert(request->second);
    open_requests_.erase(request);
    if (fields[3] == "accepted") answers_underway_.insert(fields[4].toInt());
  }

  // Such as "rb2605 买入 平仓 1手，开仓 2手".
  void OnAgreement(const QString& order) {
    for (const QString& leg : order.section(kBeforePrice, 0, 0).section(u' ', 2).split("，")) {
      agreed_.push_back({order.section(u' ', 0, 1), !leg.startsWith("开仓"),
                         leg.section(u' ', 1).remove("手").toInt()});
    }
  }

  void OnTaskEvent(const QStringList& fields, bool after_refusal) {
    origin_ = fields[1];
    // A condition that has fired is tried again after a refusal, which is a warning then.
    const bool tries_again = after_refusal && origin_ == kByCondition && fields[2] == "1";
    due_[origin_] +=
        tries_again || fields.back() == "撤单成功" || fields.back().endsWith("已被撤销");
  }

  void OnTaskOrder(const QString& record) {
    EXPECT_TRUE(origin_ == kByButton || due_[origin_]-- > 0) << record.toStdString();
    has_cause_ = true;
  }

  void OnReplacement(const QString& record) {
    EXPECT_TRUE(replaced_.insert(record).second) << record.toStdString();
    has_cause_ = true;
  }

  void OnEntry(int number) {
    answers_underway_.erase(number);
    EXPECT_TRUE(entries_.insert(number).second) << number;
  }

  static constexpr char kByButton[] = "0";
  static constexpr char kByStop[] = "1";
  static constexpr char kByCondition[] = "2";

  std::set<int> entries_;
  // The order of each, by its id.
  std::map<QString, QString> open_requests_;
  std::set<QString> sent_too_soon_;
  // Orders that may have reached the broker all the same.
  int unanswered_ = 0;
  // The terminal has yet to enter them.
  std::set<int> answers_underway_;

  // In their order. One that opens may wait for the answer to a close.
  std::vector<AgreedOrder> agreed_;
  // The last record tells why the next order is sent.
  bool has_cause_ = false;
  bool just_refused_ = false;
  bool asks_ = true;
  QString origin_;
  // By origin, the tasks that have not been placed yet.
  std::map<QString, int> due_;
  std::set<QString> replaced_;
};

// The broker's own conditions give their names to their orders.
bool WasFiredByBroker(const BrokerAccount& account, const CVexaOrderField& order) {
  const auto fired_it = [&](const ServerConditionOrder& condition) {
    return condition.order_ref.view() == order.order_ref &&
           condition.session_id == order.session_id;
  };
  return std::ranges::any_of(account.Conditions(), fired_it);
}

}  // namespace

void NoteAgreement(Terminal& terminal, const Prompt& question) {
  const TradeAccount* account = SessionOf(terminal).account();
  // A warning may stand above it.
  const QStringList order = question.text.split("\r\n").filter(kBeforePrice);
  if (!account || order.isEmpty()) return;
  TradeLog log;
  EXPECT_FALSE(log.OpenTradeLog(account->user_id(), account->trading_day()));
  log.WriteTradeLog(kAgreement, Gbk(order.front()));
}

void ExpectOneCauseForEachOrder(TestSimulator& simulator) {
  simulator.WithBroker([&](SimBroker& broker) {
    const BrokerAccount& account = broker.Account(kTraderAccount);
    const std::vector<CVexaOrderField> orders = account.Orders();
    // Read last, as the terminal notes a request before it sends it.
    QString log;
    for (const FolderEntry& day : ListFolder(TradeLogFolder(kTraderAccount))) {
      log += ReadText(TradeLogFolder(kTraderAccount) / day.name).ToQString();
    }
    OrderHistory history(log);
    for (const CVexaOrderField& order : orders) {
      if (!WasFiredByBroker(account, order)) history.ExpectEntryOf(order.order_number);
    }
  });
}

}  // namespace vexa
