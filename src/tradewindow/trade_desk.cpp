#include "tradewindow/trade_desk.h"

#include "core/settings/setting_changes.h"

namespace vexa {

void TradeDesk::FoldOrderArea(bool folded) {
  if (folded == session_.settings().hide_trade_panel) return;
  ChangeTradeSetting(session_, &TradeSettings::hide_trade_panel, folded);
}

void ChangeTradeSetting(TradeSession& session, TradeSettingField field, int value) {
  TradeAccount* account = session.account();
  if (account && !account->ChangeSetting(field, value)) {
    PostTask(session.id(), [] { ShowError(kSettingsNotSaved); });
  }
}

}  // namespace vexa
