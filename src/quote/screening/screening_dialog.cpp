/*
 * Lets the user pick option underlyings, expiry months and criteria, screens them, and stores what
 * passes in one of the user's blocks. Ticking a kind of underlying refills the list, whose rows
 * are matched by position with the texts handed to the run. Commit checks the fields, starts the
 * run and waits in the progress window's modal loop. The run's Finished signal stores the options
 * and closes that window, and only then is the outcome reported. The typed block name outlives a
 * run, so a reopened window offers it again.
 */
#include "quote/screening/screening_dialog.h"

#include <QShowEvent>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "marketdata/block/block_group.h"
#include "platform/gui/modal.h"
#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "platform/os/prompt.h"
#include "ui/dialogs/progress_dialog.h"
#include "views/modal_scope.h"
#include "views/user_blocks.h"

namespace vexa {
namespace {

constexpr QSize kScreeningSize(505, 487);
constexpr int kUnderlyingColumns = 4;
constexpr int kScreeningFieldWidth = 70;
constexpr int kBlockNameFieldWidth = 130;

constexpr int kMostPercent = 30000;
constexpr int kMostSteps = 1000;
constexpr int kMostPremium = 100;
constexpr int kMonthsOfQuarter = 3;

// The run's positions go straight to the progress window without scaling, so both must count to
// the same maximum.
static_assert(ScreeningRun::kFullProgress == TVXProgressForm::kMaximum);

SpinEdit* MakeCriterionField(const char* edit, const char* up_down, int min, int max,
                             NumberKind kind = NumberKind::kDecimal) {
  SpinEdit* field = MakeSpinEdit(edit, up_down, min, max);
  field->edit()->SetNumberKind(kind);
  return Sized(field, kScreeningFieldWidth);
}

// As it was typed: it may have a fraction, or lie outside the arrows' range.
std::optional<double> TypedNumber(const QAbstractButton& wanted, const SpinEdit& field) {
  // A criterion that is not ticked gives nothing, so whatever its field still holds is neither
  // checked nor applied.
  if (!wanted.isChecked()) return std::nullopt;
  return Gbk(field.edit()->text()).view().ToDouble();
}

// The file knows blocks by their names, whose case plays no part there.
BLOCK* FindUserBlockNamed(GbkView name) {
  // The loop has only const pointers. Looking the block up again by its id gives one that may be
  // changed.
  for (const BLOCK* block : UserBlocks()) {
    if (EqualsIgnoringCase(block->name, name)) return Blocks().FindBlockById(block->id);
  }
  return nullptr;
}

// The order of the tests matters: an empty result is never stored, so without the test for 0 it
// would be reported as a failure to store.
void ReportScreening(ScreeningEnd end, size_t count, GbkView block, bool stored) {
  if (end == ScreeningEnd::kNoLink) return ShowError("行情未连接，不可按此条件筛选");
  if (end == ScreeningEnd::kRequestFailed) return ShowInformation("行情数据请求失败，筛选失败");
  if (count == 0) return ShowInformation("筛选到的期权个数为0！");
  ShowInformation(Format(stored ? "筛选到%d个期权品种\r\n并成功存储到%s板块"
                                : "筛选到%d个期权品种\r\n添加到%s板块失败！",
                         count, block));
}

}  // namespace

std::optional<BlockId> StoreResultInBlock(GbkView name, std::span<const STKPTR> options) {
  // Returns before a block is made, so a screening that finds nothing leaves no new empty block
  // behind.
  if (options.empty()) return std::nullopt;
  BLOCK* existing = FindUserBlockNamed(name);
  BLOCK* block = existing ? existing : Blocks().AddUserBlock(name);
  if (!block) return std::nullopt;
  // The undo below cuts the block back to this length, which relies on Append putting new options
  // behind the old ones.
  const size_t count_before = block->items.size();
  for (const STKPTR option : options) {
    // Tested against the block as it grows, so an option that is given twice is added once.
    if (!block->Contains(option)) block->Append(option);
  }
  if (Blocks().SaveUserBlocks()) return block->id;
  // A block of 12 options that gained 5 is cut from 17 back to 12. A block made for this result is
  // removed whole.
  existing ? block->items.resize(count_before) : Blocks().RemoveUserBlock(block->id);
  return std::nullopt;
}

TOptionFilterForm::TOptionFilterForm(QWidget* owner)
    : Dialog(owner, "OptionFilterForm", u"期权筛选"),
      volume_percent_(MakeCriterionField("XPEdit1", "XPUpDown1", 0, kMostPercent)),
      open_interest_percent_(MakeCriterionField("XPEdit2", "XPUpDown2", 0, kMostPercent)),
      steps_(MakeCriterionField("XPEdit3", "XPUpDown3", 0, kMostSteps, NumberKind::kSigned)),
      premium_limit_(MakeCriterionField("XPEdit4", "XPUpDown4", -kMostPremium, kMostPremium)) {
  setWindowFlag(Qt::WindowStaysOnTopHint);
  underlyings_->SetColumns(kUnderlyingColumns);
  block_name_->SetEditable();
  LayOut();
  EnableWith(by_volume_, {volume_percent_});
  EnableWith(by_open_interest_, {open_interest_percent_});
  EnableWith(by_steps_, {steps_});
  EnableWith(by_premium_, {premium_limit_});
  for (const TXPCheckBox* kind : {on_indices_, on_futures_, on_stocks_}) {
    connect(kind, &TXPCheckBox::OnClick, this, &TOptionFilterForm::FillUnderlyingList);
  }
  // The three boxes start ticked and no click has come yet, so the first filling is done here.
  FillUnderlyingList();
}

void TOptionFilterForm::LayOut() {
  QGroupBox* wanted = Group(u"关注的品种", Column({
                                               Grid({{on_indices_, on_futures_, on_stocks_},
                                                     {all_months_, one_month_, three_months_},
                                                     {calls_, puts_}}),
                                               u"标的",
                                               Grow(underlyings_),
                                           }));
  SetLayout(
      Column({
          Grow(wanted),
          Group(u"活跃度", Form({{by_volume_, volume_percent_, u"%"},
                                 {by_open_interest_, open_interest_percent_, u"%"},
                                 {by_steps_, steps_, u"档"}})),
          Group(u"价值", Row({any_value_, Stretch(), in_the_money_, Stretch(), by_premium_,
                              premium_limit_, u"% 的期权"})),
          Row({u"筛选结果存储到", Sized(block_name_, kBlockNameFieldWidth), u"板块", Stretch(),
               MakeOkButton("XPButton1", u"执行筛选"), MakeCancelButton("XPButton2", u"放弃")}),
      }),
      kScreeningSize);
}

void TOptionFilterForm::showEvent(QShowEvent* event) {
  Dialog::showEvent(event);
  // A spontaneous event comes from the window system, as when a minimized window is restored. That
  // is no new opening, so the names and the typed text are left alone.
  if (event->spontaneous()) return;
  // Another run is for the same block as the last one.
  const QString last_name = block_name_->currentText();
  block_name_->clear();
  for (const BLOCK* block : UserBlocks()) block_name_->addItem(block->name.ToQString());
  // The text was read before the list was cleared and is put back last, since refilling can
  // replace it. On the first showing it is empty, and the refilled box stays as it is.
  if (!last_name.isEmpty()) block_name_->setEditText(last_name);
}

// Both containers are cleared and filled in step, so row i of the list belongs to
// underlying_texts_[i]. Whoever adds, sorts or removes rows must do the same to the texts. Every
// refill ticks all rows anew.
void TOptionFilterForm::FillUnderlyingList() {
  underlyings_->clear();
  underlying_texts_.clear();
  for (const auto& [box, kind] : {std::pair(on_indices_, StockKind::kIndexOption),
                                  std::pair(on_futures_, StockKind::kFutureOption),
                                  std::pair(on_stocks_, StockKind::kStockOption)}) {
    if (!box->isChecked()) continue;
    for (const Gbk& text : CalcCenter::Get<OptionsCalculator>().ListKeyTexts(kind)) {
      underlyings_->SetChecked(underlyings_->Add(text.ToQString()), true);
      underlying_texts_.push_back(text);
    }
  }
}

std::vector<Gbk> TOptionFilterForm::CheckedVarieties() const {
  std::vector<Gbk> varieties;
  for (int i = 0; i < underlyings_->count(); ++i) {
    // The run gets the calculator's own text, not one converted back from the row's QString.
    if (underlyings_->Checked(i)) varieties.push_back(underlying_texts_[i]);
  }
  return varieties;
}

// The defaults are values that pass, so a criterion that is not in use cannot fail. A percentage
// of 0 is accepted, while 0 steps are not. A premium limit may be negative and is not tested.
const char* TOptionFilterForm::FindMistake() const {
  const FilterCriteria criteria = ReadCriteria();
  const Gbk name = TypedBlockName();
  if (criteria.volume_percent.value_or(0) < 0) return "成交量比较值输入错误！";
  if (criteria.open_interest_percent.value_or(0) < 0) return "持仓量比较值输入错误！";
  if (criteria.atm_steps.value_or(1) <= 0) return "平直期权上下档位数输入错误！";
  // The length is that of the GBK text, where a Chinese character takes two bytes, and it must
  // stay below the size of a BlockName.
  if (name.empty() || name.size() >= sizeof(BlockName)) return "板块名称过长或为空！";
  return nullptr;
}

FilterCriteria TOptionFilterForm::ReadCriteria() const {
  FilterCriteria criteria{
      .calls = calls_->isChecked(),
      .puts = puts_->isChecked(),
      .in_the_money_only = in_the_money_->isChecked(),
      .volume_percent = TypedNumber(*by_volume_, *volume_percent_),
      .open_interest_percent = TypedNumber(*by_open_interest_, *open_interest_percent_),
      .premium_limit = TypedNumber(*by_premium_, *premium_limit_)};
  if (by_steps_->isChecked()) criteria.atm_steps = Gbk(steps_->edit()->text()).view().ToInt();
  // Without an expiry limit the expiry is not tested, so options with no known expiry can pass as
  // well.
  if (all_months_->isChecked()) return criteria;

  const CalendarTime now = ChinaNow();
  PackedDateTime limit(now.year, now.month, now.day, now.hour, now.minute);
  // Going month by month shortens the day for good. From 31 January in a common year, three months
  // lead over 28 February and 28 March to 28 April, not to 30 April.
  for (int i = one_month_->isChecked() ? 1 : kMonthsOfQuarter; i > 0; --i) limit = NextMonth(limit);
  criteria.expiry_limit = limit;
  return criteria;
}

bool TOptionFilterForm::Commit() {
  if (const char* mistake = FindMistake()) {
    ShowInformation(mistake);
    return false;
  }
  const Gbk name = TypedBlockName();
  std::optional<ScreeningEnd> end;
  std::optional<BlockId> block;
  auto* progress = new TVXProgressForm(this);
  connect(&run_, &ScreeningRun::Progressed, progress, &TVXProgressForm::SetProgress);
  // Stored at once, before a new name table can come.
  connect(&run_, &ScreeningRun::Finished, progress, [&](ScreeningEnd how) {
    end = how;
    if (how == ScreeningEnd::kDone) block = StoreResultInBlock(name, run_.results());
    // Sent only for a block that has been saved, and while the progress window is still open.
    if (block) Q_EMIT BlockFilled(*block);
    progress->accept();
  });
  // When the user closes the progress window the run is cancelled, which sends no Finished. `end`
  // then stays empty and nothing is reported. The accept() above does not emit rejected.
  connect(progress, &QDialog::rejected, &run_, &ScreeningRun::Cancel);
  // Start only posts a task, so the signals connected above come while RunModal is running the
  // event loop.
  run_.Start(CheckedVarieties(), ReadCriteria());
  {
    const ModalScope modal;
    RunModal(progress);
  }
  // Ends a run that is still going if the modal loop was left in some other way. Cancel keeps the
  // results, so they can still be counted below.
  run_.Cancel();
  if (end) ReportScreening(*end, run_.results().size(), name, block.has_value());
  return block.has_value();
}

}  // namespace vexa
