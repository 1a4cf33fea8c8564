/*
 * Lets the user edit one alarm in a modal dialog: a row with a check box and a field for each
 * condition, and a sound. The boxes steer the fields, by enabling and clearing them, while Commit
 * reads the fields alone. It builds a new alarm from them and assigns it to the caller's only
 * after all checks have passed, so a cancelled edit changes nothing.
 */
#include "dialogs/alarms/alarm_editor.h"

#include <QKeyEvent>

#include "core/no_value.h"
#include "dialogs/alarms/alarm.h"
#include "marketdata/codes/price_conversion.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/shown_facts.h"
#include "platform/gui/modal.h"
#include "platform/os/files/file.h"
#include "platform/os/format.h"
#include "platform/os/prompt.h"
#include "ui/controls/edits/field_keyboard.h"
#include "ui/window/keyboard.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

constexpr QSize kAlarmEditorSize{345, 259};
constexpr int kTitleHeight = 20;
constexpr int kMaxLimitLength = 31;
// The property in which each box carries its condition, for eventFilter to find the field.
constexpr char kConditionOfBox[] = "condition";

QLabel* MakeTitle(const IDS& record) {
  QLabel* title = MakeLabel(NameAndCode(record, DisplayCode(STKPTR::FromNameRecord(&record))));
  title->setFont(Font(u"宋体", -kTitleHeight).ToQFont());
  return Named("Label5", title);
}

// The chart that an alarm is set from may show another unit than the contract's, which is the one
// that counts.
QBoxLayout* MakeHeading(STKPTR stock) {
  // The instrument must have a name record, which Edit makes sure of before it creates the dialog.
  const IDS& record = *GetNameRecord(stock);
  QLabel* title = MakeTitle(record);
  const auto conversion = ConversionOf(stock);
  if (!conversion) return Column({title});
  // Taken from the record and not from the conversion, so that it is in the unit in which the
  // limits are tested. Without a last price it shows as zero.
  const double last = record.ToPrice(ValueOrZero(GetQuoteRecord(stock)->last));
  const QString text =
      Format("价格单位：%s，最新价：%.*f", conversion->plain_unit, int{record.decimals}, last);
  return Column({title, Named("PriceUnit", MakeLabel(text))});
}

}  // namespace

// Called before the user picks an instrument or enters limits, so that this work is not done in
// vain.
bool HasRoomForAlarm(const TAlarm& engine) {
  if (engine.IsFull()) ShowError("报警项目个数已达到上限，无法添加。  ");
  return !engine.IsFull();
}

bool TModifyAlert::Edit(QWidget& owner, AlarmData& alarm) {
  if (!GetNameRecord(alarm.stock)) return false;
  const ModalScope modal;
  return RunModal(new TModifyAlert(owner, alarm)) == Accepted;
}

TModifyAlert::TModifyAlert(QWidget& owner, AlarmData& alarm)
    : Dialog(&owner, "ModifyAlert", u"修改预警条件"),
      alarm_(alarm),
      sound_(new SoundField("XPEdit1", sizeof(SoundPath) - 1,
                            {"选择预警声音", "指定的报警声音不存在。  "}, kDefaultAlarmSound)) {
  sound_->setText(alarm.sound.ToQString());
  SetLayout(
      Column({
          MakeHeading(alarm.stock),
          MakeConditionRows(),
          u"预警声音（如不填则播放默认提示音）:",
          Row({sound_, sound_->MakePlayButton("XPButton2"), sound_->MakeBrowseButton("XPButton1")}),
          OkCancelRow("Button1", "Button2"),
      }),
      kAlarmEditorSize);
}

bool TModifyAlert::eventFilter(QObject* box, QEvent* event) {
  // False lets the event go on to the box, so that Space and Tab, say, keep their usual effect.
  if (event->type() != QEvent::KeyPress) return false;
  const auto& key = *static_cast<QKeyEvent*>(event);
  if (!BeginsNumber(key)) return false;
  auto& ticked = *static_cast<TXPCheckBox*>(box);
  // Ticked before the key is passed on, since the tick enables the field.
  ticked.setChecked(true);
  TypeInto(*limit_edits_.at(ticked.property(kConditionOfBox).toInt()), key);
  // Swallows the key, which has already gone to the field.
  return true;
}

QGridLayout* TModifyAlert::MakeConditionRows() {
  // Indexed by condition, like limit_edits_, so the order of the table does not matter.
  std::array<TXPCheckBox*, std::size(kAlarmConditions)> boxes;
  for (const AlarmConditionInfo& info : kAlarmConditions) {
    TXPEdit* edit = limit_edits_[info.condition] = MakeEdit(info.edit_name, kMaxLimitLength);
    edit->SetNumberKind(IsPriceLimit(info.condition) ? NumberKind::kDecimal : NumberKind::kCount);
    edit->setText(alarm_.LimitText(info.condition));
    const QByteArray name = "CheckBox" + QByteArray::number(info.condition + 1);
    TXPCheckBox* box = boxes[info.condition] =
        MakeCheckBox(name, QString(info.title), alarm_.Has(info.condition));
    box->setProperty(kConditionOfBox, int{info.condition});
    box->installEventFilter(this);
    EnableWith(box, {edit});
    connect(box, &TXPCheckBox::toggled, edit, [edit](bool on) {
      // Commit does not look at the boxes, so an unticked condition is dropped by emptying its
      // field.
      if (!on) edit->clear();
    });
  }
  const auto& edits = limit_edits_;
  return Form({{boxes[kUpperPrice], edits[kUpperPrice]},
               {boxes[kLowerPrice], edits[kLowerPrice]},
               {boxes[kTickVolume], edits[kTickVolume]},
               {boxes[kDayVolume], edits[kDayVolume]},
               {boxes[kAmountOrInterest], edits[kAmountOrInterest]}});
}

bool TModifyAlert::Commit() {
  // Starts without limits and with `fired` at 0, which is what arms the alarm again. Only the
  // instrument is carried over.
  AlarmData edited{.stock = alarm_.stock, .market = alarm_.market, .code = alarm_.code};
  for (size_t i = 0; i < limit_edits_.size(); ++i) {
    const Gbk text(limit_edits_[i]->text().trimmed());
    // A blank field leaves the limit at NaN, even if its box is ticked. A typed 0 is a limit like
    // any other.
    if (!text.empty()) edited.limits[i] = text.view().ToDouble();
  }
  if (std::ranges::all_of(edited.limits, [](float limit) { return std::isnan(limit); })) {
    ShowError("必须设定至少一项报警条件。  ");
    return false;
  }
  edited.sound = Gbk(sound_->text());
  // Tests the path as it is stored in the fixed-size buffer, not the text of the field.
  if (!edited.sound.empty() && !PathExists(edited.sound.view())) {
    const QString text =
        Format("指定的报警声音“%s”不存在或路径太深，是否重新指定？  ", edited.sound);
    // Yes returns to the dialog to choose again. With any other answer the alarm is accepted with
    // the default sound.
    if (ShowPrompt({text, "提示", PromptIcon::kWarning, PromptButtons::kYesNo}) == Answer::kYes) {
      return false;
    }
    edited.sound = SoundPath();
  }
  alarm_ = edited;
  return true;
}

}  // namespace vexa
