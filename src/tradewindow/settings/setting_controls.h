// The controls of the trade settings, each made from its row of a table, and found by its field.
// The tabs lay them out.
#pragma once

#include <vector>

#include "tradesession/settings/trade_settings.h"
#include "ui/layout/dialog.h"

namespace vexa {

struct SettingControlRow;

class SettingControls {
 public:
  explicit SettingControls(const TradeSettings& settings);

  TXPCheckBox* Box(TradeSettingField field) const { return Find(field).box; }
  SpinEdit* Spin(TradeSettingField field) const { return Find(field).spin; }
  TXPComboBox* Choice(TradeSettingField field) const { return Find(field).choice; }

  // The box, its number and the rest of their sentence.
  QBoxLayout* Sentence(TradeSettingField field, const char16_t* ending) const;
  // The two lines that cancel an unfilled order, of which at most one is checked.
  QBoxLayout* TimeOutLines(int TradeSettings::* seconds, bool TradeSettings::* re_input) const;

  // Fields that have no control stay as they are, within their limits.
  void ReadInto(TradeSettings& settings) const;

 private:
  struct Controls {
    const SettingControlRow* row;
    TXPCheckBox* box = nullptr;
    SpinEdit* spin = nullptr;
    TXPComboBox* choice = nullptr;
  };

  static Controls Build(const SettingControlRow& row);
  static void Show(const Controls& controls, int value);
  static void Read(const Controls& controls, bool& flag);
  // One that is switched off is 0.
  static void Read(const Controls& controls, int& number);
  const Controls& Find(TradeSettingField field) const;

  std::vector<Controls> controls_;
};

}  // namespace vexa
