// The window 期权筛选: it screens the options of the chosen underlyings into one of the user's
// blocks. It is modeless, and stays on top.
#pragma once

#include <optional>

#include "marketdata/block/block.h"
#include "quote/screening/screening_run.h"
#include "ui/controls/lists/xp_list_box.h"
#include "ui/layout/dialog.h"

namespace vexa {

// Adds those that the user's block of that name lacks, and makes the block if there is none.
// Nothing when that could not be done or saved; the blocks are then as they were.
[[nodiscard]] std::optional<BlockId> StoreResultInBlock(GbkView name,
                                                        std::span<const STKPTR> options);

class TOptionFilterForm : public Dialog {
  Q_OBJECT

 public:
  explicit TOptionFilterForm(QWidget* owner);

  // A run that is under way holds instruments by position, and so fails.
  void OnNamesChanged() { run_.Fail(); }

 Q_SIGNALS:
  void BlockFilled(vexa::BlockId block);

 protected:
  void showEvent(QShowEvent* event) override;

 private:
  void LayOut();
  void FillUnderlyingList();
  std::vector<Gbk> CheckedVarieties() const;
  Gbk TypedBlockName() const { return Gbk(block_name_->currentText().trimmed()); }

  // Null when all is well.
  const char* FindMistake() const;
  FilterCriteria ReadCriteria() const;
  // Runs a screening and reports its end. True when its options have been stored.
  bool Commit() override;

  TXPCheckBox* on_indices_ = MakeCheckBox("XPCheckBox1", u"股指", true);
  TXPCheckBox* on_futures_ = MakeCheckBox("XPCheckBox2", u"期货", true);
  TXPCheckBox* on_stocks_ = MakeCheckBox("XPCheckBox8", u"股票", true);
  TXPRadioButton* all_months_ = MakeRadioButton("XPRadioButton1", u"所有月份", true);
  TXPRadioButton* one_month_ = MakeRadioButton("XPRadioButton2", u"近一月");
  TXPRadioButton* three_months_ = MakeRadioButton("XPRadioButton3", u"近三月");
  TXPCheckBox* calls_ = MakeCheckBox("XPCheckBox3", u"看涨", true);
  TXPCheckBox* puts_ = MakeCheckBox("XPCheckBox4", u"看跌", true);
  TXPCheckListBox* underlyings_ = Make<TXPCheckListBox>("XPCheckListBox1");

  TXPCheckBox* by_volume_ = MakeCheckBox("XPCheckBox5", u"成交量大于标的成交量的");
  TXPCheckBox* by_open_interest_ = MakeCheckBox("XPCheckBox6", u"持仓量大于标的持仓量的");
  TXPCheckBox* by_steps_ = MakeCheckBox("XPCheckBox7", u"只选择平值期权上下");
  SpinEdit* volume_percent_;
  SpinEdit* open_interest_percent_;
  SpinEdit* steps_;

  TXPRadioButton* any_value_ = MakeRadioButton("XPRadioButton4", u"所有", true);
  TXPRadioButton* in_the_money_ = MakeRadioButton("XPRadioButton5", u"只选择实值期权");
  TXPRadioButton* by_premium_ = MakeRadioButton("XPRadioButton6", u"溢价率小于");
  SpinEdit* premium_limit_;
  TXPComboBox* block_name_ = MakeComboBox("XPComboBox1");

  std::vector<Gbk> underlying_texts_;
  ScreeningRun run_;
};

}  // namespace vexa
