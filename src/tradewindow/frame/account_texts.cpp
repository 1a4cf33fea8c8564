#include "tradewindow/frame/account_texts.h"

#include "platform/os/format.h"

namespace vexa {

QString LinkWarning(const TradeSession& session) {
  if (!session.link_up()) return "交易服务器已断开。正在自动重连，请等待...";
  const bool is_blind = session.WatchesPrices() && !session.quotes_up();
  return is_blind ? "行情已断开，止损止盈和本地条件单不会触发。" : "";
}

QString RestingStopsText(const TradeSession& session) {
  return session.WatchesPrices() ? "关闭后，止损止盈和本地条件单不会触发。\r\n\r\n" : "";
}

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
