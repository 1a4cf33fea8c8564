#include "tradewindow/settings/trade_settings_dialog.h"

#include <QStackedWidget>

#include "core/settings/setting_changes.h"
#include "tradewindow/settings/auto_stop_tab.h"
#include "tradewindow/settings/column_tab.h"
#include "tradewindow/settings/interface_tab.h"
#include "tradewindow/settings/order_keys_page.h"
#include "tradewindow/settings/product_number_tab.h"
#include "tradewindow/settings/shortcut_tab.h"
#include "tradewindow/settings/task_tabs.h"
#include "ui/controls/tabs/xp_tab_control.h"

namespace vexa {
namespace {

constexpr QSize kTradeSettingsSize(648, 443);

}  // namespace

TOptionDlg::TOptionDlg(QWidget* owner, TradeSession& session, TradeListMgr& columns)
    : AccountDialog(owner, session, "OptionDlg", u"交易参数设置"),
      controls_(session.settings()),
      layouts_(columns),
      tabs_(Make<TXPTabControl>("XPTabControl1")),
      pages_(new QStackedWidget),
      interface_(new TradeInterfaceTab(*this, controls_)),
      columns_(new ListColumnTab(*this, layouts_)),
      order_keys_(new OrderKeysPage(account()->option_shortcuts())),
      reset_(MakeButton("XPButton5", u"全部复位", this, [this] { current_tab().ResetAll(); })) {
  AddTab("交易界面", interface_, "#option1");
  AddTab("快捷操作", new QuickActionTab(*this, controls_));
  AddTab("止损止盈", new StopRulesTab(*this, controls_), "#option2");
  AddTab("自动止损止盈", new AutoStopTab(*this));
  AddTab("默认开仓手数", new DefaultVolumeTab(*this, OffsetFlag::kOpen), "#defvol");
  AddTab("默认平仓手数", new DefaultVolumeTab(*this, OffsetFlag::kClose), "#shortcut");
  AddTab("默认投保标记", new DefaultHedgeTab(*this));
  AddTab("快捷键", new ContractShortcutTab(*this), "#autostop");
  AddTab("表格设置", columns_);
  pages_->addWidget(order_keys_);
  SetContent(tabs_, pages_, 0);
  tabs_->setMinimumWidth(tabs_->TabRect(tabs_->TabCount() - 1).right + kWindowMargin);

  QWidget* help = MakeHelpLink("Label55", "HelpURL", u"修改参数前，请先");
  SetLayout(Column({Grow(tabs_), Row({help, Stretch(), reset_, MakeOkButton("XPButton1")})}),
            kTradeSettingsSize);
  connect(tabs_, &TXPTabControl::OnChange, this, &TOptionDlg::ShowChosenTab);
  tabs_->SetTabIndex(0);
  ShowChosenTab();
}

void TOptionDlg::AddTab(const char* caption, TradeSettingsTab* tab, const char* help_anchor) {
  tabs_->AddTab(caption);
  pages_->addWidget(tab);
  help_anchors_.append(help_anchor);
}

TradeSettingsTab& TOptionDlg::TabAt(int index) const {
  return *static_cast<TradeSettingsTab*>(pages_->widget(index));
}

TradeSettingsTab& TOptionDlg::current_tab() const { return TabAt(tabs_->TabIndex()); }

void TOptionDlg::ShowChosenTab() {
  const int chosen = tabs_->TabIndex();
  tabs_->SetTabIndex(pages_->currentIndex());
  if (!current_tab().AcceptsTyped()) return;
  tabs_->SetTabIndex(chosen);
  columns_->AcceptWidth();
  pages_->setCurrentWidget(&current_tab());
  current_tab().Enter();
  reset_->setVisible(current_tab().CanResetAll());
}

QString TOptionDlg::HelpAnchor() const { return help_anchors_.at(tabs_->TabIndex()); }

// Starts from the settings of the moment: the window may have changed some under the dialog.
bool TOptionDlg::SaveSettings(TradeAccount& account) const {
  TradeSettings settings = account.settings();
  controls_.ReadInto(settings);
  settings.deal_sound = interface_->DealSound();
  return account.ApplySettings(settings);
}

bool TOptionDlg::Commit() {
  if (!account() || !current_tab().AcceptsTyped()) return false;
  columns_->AcceptWidth();
  if (const std::optional<QString> objection = layouts_.CheckColumnLayouts()) {
    ShowInformation(*objection);
    return false;
  }
  bool saved = true;
  for (int tab = 0; tab < tabs_->TabCount(); ++tab) saved &= TabAt(tab).StoreTyped();
  order_keys_->StoreInto(account()->option_shortcuts());
  saved &= account()->option_shortcuts().SaveOptionShortcuts();
  saved &= layouts_.SaveColumnLayouts();
  saved &= SaveSettings(*account());
  if (!saved) ShowError(kSettingsNotSaved);
  return true;
}

}  // namespace vexa
