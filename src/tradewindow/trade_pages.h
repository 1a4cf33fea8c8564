// The pages of the trade window, and the one table from which its tree, its tabs and its function
// keys are made.
#pragma once

#include <optional>

#include <Qt>

namespace vexa {

enum class TradePage {
  // The session decides when these show.
  kLogin,
  kNotice,
  kReview,
  // The user chooses these.
  kTrade,
  kOrders,
  kFills,
  kPositions,
  kConditions,
  kQuery,
  kSettings,  // Opens a dialog, and never shows.
  kHelp,
  kBank,
  kPassword,
  // On offer while order tasks run or have failed, and then also shown by itself.
  kTasks,
};

// By their numbers in the settings.
enum class ListPlace { kPositions = 0, kOrders = 1, kFills = 2, kConditions = 3 };
inline constexpr int kListPlaceCount = 4;

struct TradeFunction {
  TradePage page;
  const char* caption;
  // What its tab's caption begins with; null for one that has a tab only at times.
  const char* tab_mark = nullptr;
  Qt::Key key = Qt::Key_unknown;
  // The one list that it shows.
  std::optional<ListPlace> list = {};
};

inline constexpr TradeFunction kTradeFunctions[] = {
    {TradePage::kTrade, "交易", "F1", Qt::Key_F1},
    {TradePage::kOrders, "当日委托", "F2", Qt::Key_F2, ListPlace::kOrders},
    {TradePage::kFills, "当日成交", "F3", Qt::Key_F3, ListPlace::kFills},
    {TradePage::kPositions, "持仓", "F4", Qt::Key_F4, ListPlace::kPositions},
    {TradePage::kConditions, "条件单", "F5", Qt::Key_F5, ListPlace::kConditions},
    {TradePage::kQuery, "查询", "F6", Qt::Key_F6},
    {TradePage::kSettings, "参数设置", "F8", Qt::Key_F8},
    {TradePage::kHelp, "帮助及说明", "F9", Qt::Key_F9},
    {TradePage::kBank, "银期转帐", "￥"},
    {TradePage::kPassword, "修改密码"},
    {TradePage::kTasks, "任务"},
};

constexpr bool IsFunctionPage(TradePage page) { return page >= TradePage::kTrade; }
// With lists and the order entry.
constexpr bool IsListPage(TradePage page) {
  return page >= TradePage::kTrade && page <= TradePage::kConditions;
}
// Its place in kTradeFunctions.
constexpr int FunctionIndexOf(TradePage page) {
  return static_cast<int>(page) - static_cast<int>(TradePage::kTrade);
}

}  // namespace vexa
