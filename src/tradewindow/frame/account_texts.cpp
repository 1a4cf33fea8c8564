#include "tradewindow/frame/account_texts.h"

#include "platform/os/format.h"

namespace vexa {

QString AvailableFundsText(const TradeBook& book) {
  constexpr const char* kCurrencyMarks[kCurrencyCount] = {"", "美", "港", "欧", "日", "英", "中"};
  QStringList others;
  for (size_t currency = 1; currency < kCurrencyCount; ++currency) {
    const double amount = book.funds(currency).available;
    if (amount != 0) others.append(Format("%s %.2f", kCurrencyMarks[currency], amount));
  }
  const QString base = Format("可用资金 %.2f", book.funds().available);
  return others.isEmpty() ? base : base + "（" + others.join(u' ') + "）";
}

QString AvailableFundsText(const TradeSession& session) {
  const TradeAccount* account = session.AccountForOrders();
  return account ? AvailableFundsText(account->book()) : QString();
}

}  // namespace vexa
