// The page 走势图和K线图 of the settings dialog.
#pragma once

#include "core/settings/text_setting.h"
#include "dialogs/settings/settings_page.h"
#include "views/records/view_attr.h"

namespace vexa {

enum class ChartSetting;
class DetailItemsEditor;

class ChartPage : public OptionPage {
 public:
  ChartPage();

  // Hides the defaults of new charts, and what is of no concern to that view.
  void LimitTo(ViewType type, STKPTR stock);
  QString Complaint() const override;

 private:
  QGridLayout* MakeCommonOptions();
  QGroupBox* MakeKLineGroup();
  QGroupBox* MakeTrendGroup();
  QWidget* MakeNewChartDefaults();
  TXPComboBox* MakeCycleChoice();
  void BindFormulas(TXPEdit* edit, const TextSetting& formulas);
  TXPCheckBox* AlsoAsProperty(TXPCheckBox* box, uint32_t bit);
  QWidget* Announced(QWidget* control, ChartSetting setting);

  bool full_ = true;
  DetailItemsEditor* detail_items_;
  TXPEdit* main_formulas_ = MakeEdit("XPEdit1");
  TXPEdit* sub_formulas_ = MakeEdit("XPEdit2");
  QWidget* new_chart_defaults_ = nullptr;
  QGroupBox* kline_group_ = nullptr;
  QGroupBox* trend_group_ = nullptr;
};

}  // namespace vexa
