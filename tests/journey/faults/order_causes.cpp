#include "journey/faults/order_causes.h"

#include <deque>
#include <list>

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
constexpr char kBeforePrice[] = "手 价格: ";

struct Cause {
  // The contract and the direction, where the log tells them.
  QString terms;
  int lots_left = std::numeric_limits<int>::max();
};

QString TermsOf(const QString& code, TradeDirection direction) {
  return Format("%s %s", code, TradeDirectionName(direction));
}

QString TermsOf(const CVexaOrderField& order) {
  return TermsOf(order.instrument_id.ToQString(), order.direction);
}

// What the trade log tells, from its first day on, of orders that the broker has by now.
class OrderHistory {
 public:
  OrderHistory(const QString& log, std::span<const CVexaOrderField> orders) {
    for (const CVexaOrderField& order : orders) at_broker_[order.order_number] = &order;
    for (const QString& line : log.split("\r\n", Qt::SkipEmptyParts)) {
      const QString record = line.section(u' ', 3);
      Read(TradeLogCode{line.section(u' ', 2, 2).toInt()}, record, record.split(u'|'));
    }
    unanswered_ += open_requests_.size();
  }

  void ExpectCauseOf(const CVexaOrderField& order) {
    const auto entry = entries_.find(order.order_number);
    if (entry == entries_.end()) {
      EXPECT_TRUE(answers_underway_.contains(order.order_number) || unanswered_-- > 0)
          << "order " << order.order_number << " has no entry";
      return;
    }
    Cause& cause = *entry->second;
    const QString terms = TermsOf(order);
    EXPECT_TRUE(terms.startsWith(cause.terms) && (cause.lots_left -= order.volume) >= 0)
        << "order " << order.order_number << ", " << terms.toStdString() << ' ' << order.volume
        << ", because of " << cause.terms.toStdString();
  }

 private:
  void Read(TradeLogCode code, const QString& record, const QStringList& fields) {
    if (code == kSent) return OnRequest(fields);
    if (code == kReceived) return OnAnswer(fields);
    after_refusal_ = std::exchange(just_refused_, false);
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
        return OnTaskEvent(fields);
      case TradeLogCode::kOrderRequest:
        if (fields[6] == "自动") OnTaskOrder(fields);
        return;
      case TradeLogCode::kCancelRequest:
        if (fields.back() == "手动改单") OnReplacement(record);
        return;
      case TradeLogCode::kOrderResult:
        return OnResult(fields);
      default:
        return;
    }
  }

  // A login begins to count anew.
  void OnRequest(const QStringList& fields) {
    unanswered_ += open_requests_.erase(fields[1]);
    if (fields[2] == "insert") open_requests_.insert(fields[1]);
  }

  void OnAnswer(const QStringList& fields) {
    if (fields[0] != "A" || open_requests_.erase(fields[1]) == 0) return;
    if (fields[3] == "accepted") answers_underway_.insert(fields[4].toInt());
  }

  void OnAgreement(const QString& order) {
    const int lots = order.section(u'手', 0, 0).section(u' ', 3).toInt();
    agreed_ = &causes_.emplace_back(order.section(u' ', 0, 1), lots);
  }

  void OnTaskEvent(const QStringList& fields) {
    origin_ = fields[1];
    due_[origin_] += fields.back() == "撤单成功" || fields.back().endsWith("已被撤销");
    // A task's refusal is logged as the order's first.
    if (after_refusal_ && fields[2] == "2" && !tasks_sent_.empty()) tasks_sent_.pop_front();
  }

  void OnTaskOrder(const QStringList& fields) {
    EXPECT_TRUE(origin_ == kByButton || due_[origin_]-- > 0) << fields.join(u'|').toStdString();
    const TradeDirection direction{fields[1][0].toLatin1()};
    tasks_sent_.push_back(&causes_.emplace_back(TermsOf(fields[0], direction), fields[5].toInt()));
  }

  void OnReplacement(const QString& record) {
    EXPECT_TRUE(replaced_.insert(record).second) << record.toStdString();
    next_ = &causes_.emplace_back();
  }

  // The numbers of tasks come later, and those of the user's orders at once.
  Cause* TakeTaskOf(int number) {
    const auto order = at_broker_.find(number);
    const auto sent = std::ranges::find_if(tasks_sent_, [&](const Cause* cause) {
      return order == at_broker_.end() ||
             (TermsOf(*order->second) == cause->terms && order->second->volume == cause->lots_left);
    });
    if (sent == tasks_sent_.end()) return nullptr;
    Cause* cause = *sent;
    tasks_sent_.erase(sent);
    return cause;
  }

  // An order without a record before it is the user's.
  void OnResult(const QStringList& fields) {
    Cause* cause = std::exchange(next_, nullptr);
    just_refused_ = fields[0] == "1" && !cause;
    if (fields[0] == "1") return;
    const int number = fields[1].toInt();
    answers_underway_.erase(number);
    if (!cause) cause = TakeTaskOf(number);
    if (!cause) cause = asks_ ? agreed_ : &causes_.emplace_back();
    EXPECT_TRUE(cause && entries_.emplace(number, cause).second) << number;
  }

  static constexpr char kByButton[] = "0";
  static constexpr char kByStop[] = "1";
  static constexpr char kByCondition[] = "2";

  // They stay where they are.
  std::list<Cause> causes_;
  std::map<int, Cause*> entries_;
  std::map<int, const CVexaOrderField*> at_broker_;
  std::set<QString> open_requests_;
  // Orders that may have reached the broker all the same.
  int unanswered_ = 0;
  // The terminal has yet to enter them.
  std::set<int> answers_underway_;

  Cause* agreed_ = nullptr;
  Cause* next_ = nullptr;
  std::deque<Cause*> tasks_sent_;
  bool just_refused_ = false;
  bool after_refusal_ = false;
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
  if (!account || !question.text.contains(kBeforePrice)) return;
  TradeLog log;
  EXPECT_FALSE(log.OpenTradeLog(account->user_id(), account->trading_day()));
  log.WriteTradeLog(kAgreement, Gbk(question.text));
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
    OrderHistory history(log, orders);
    for (const CVexaOrderField& order : orders) {
      if (!WasFiredByBroker(account, order)) history.ExpectCauseOf(order);
    }
  });
}

}  // namespace vexa
