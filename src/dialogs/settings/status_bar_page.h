// The page 状态栏和工具栏 of the settings dialog: the three instruments of the status bar.
#pragma once

#include "dialogs/settings/settings_page.h"

namespace vexa {

struct IDS;

class StatusBarPage : public OptionPage {
 public:
  StatusBarPage();

 private:
  struct StatusRow {
    StatusRow(int slot, StatusBarPage& page);

    void LoadStatusBarRow(bool system_only);
    [[nodiscard]] bool SaveStatusBarRow() const;
    void SetStatusBarInstrument(const IDS* record);

    int slot;
    TXPEdit* label;
    TXPEdit* instrument;
    TXPButton* select;
    TXPComboBox* quantity;
    // Codes outlive a reload of the name tables. The second is empty while there is no instrument.
    uint16_t market_code = 0;
    Gbk stock_code;
  };

  void ChooseInstrument(int slot);

  std::vector<StatusRow> rows_;
};

}  // namespace vexa
