// For tests of a trading session, wherever it runs.
#pragma once

#include <QStringList>

#include "tradesession/session/trade_session.h"

namespace vexa {

inline constexpr char kTraderAccount[] = "8801";
inline constexpr char kTraderPassword[] = "secret";

// Keeps the texts that a window would show.
struct TradeRecorder : TradeObserver {
  // Since the last call.
  QStringList TakeNotices() { return std::exchange(notices, {}); }

  void OnStageChanged(TradeStage stage, const QString& text) override { stage_texts[stage] = text; }
  void OnSessionClosed(const QString& text) override { failure = text; }
  void OnNotice(const TradeNotice& notice) override {
    notices.append(notice.prompt.text);
    last_focus = notice.focus;
  }
  void OnListFailed(TradeList, const QString& text, bool by_hand) override {
    if (by_hand) notices.append(text);
  }

  // The last of each stage.
  std::map<TradeStage, QString> stage_texts;
  // Set once the session has closed.
  std::optional<QString> failure;
  QStringList notices;
  TradeNotice::Focus last_focus = TradeNotice::Focus::kStays;
};

// Whether the stage goes on by ConfirmStage.
bool WaitsForUser(TradeStage stage);

// Into the account's Consign.ini, for its next login.
void PresetTradeSetting(GbkView section, GbkView key, GbkView value,
                        const Gbk& account = kTraderAccount);

// The texts of that code in all the account's logs, oldest first.
QStringList TradeLogRecords(TradeLogCode code, const Gbk& account = kTraderAccount);

// Gives a position these stops, as its dialog would.
void SetPositionStops(TradeAccount& account, const PositionKey& key,
                      std::vector<StopOrder> entries);

}  // namespace vexa
