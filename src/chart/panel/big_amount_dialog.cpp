/*
 * Asks for the least trade volume, in lots, and keeps it in two settings: the volume itself, and
 * whether it lasts. Ask lends its own parameter to the dialog by reference; Commit writes the
 * entered number there and saves both settings, and Ask returns it once the dialog was accepted.
 */
#include "chart/panel/big_amount_dialog.h"

#include "chart/figures/price_volume_range.h"
#include "core/settings/int_setting.h"
#include "core/settings/setting_changes.h"
#include "platform/gui/modal.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

constexpr IntSetting kBigVolumeLasts{ConfigFile::kDefUi, "UI", "BVEnabled", 0};
constexpr IntSetting kBigVolumeLots{ConfigFile::kDefUi, "UI", "BigVol", 0};
constexpr QSize kBigAmountSize(280, 138);

}  // namespace

std::optional<int> TBigAmount::Ask(QWidget& owner, int lots) {
  const ModalScope modal;
  if (RunModal(new TBigAmount(owner, lots)) != Accepted) return std::nullopt;
  return lots;
}

// A saved volume of 500 gives 0 here while the check box is off, though kBigVolumeLots goes on
// holding the 500.
int TBigAmount::LastingVolume() { return kBigVolumeLasts.IsOn() ? kBigVolumeLots.Get() : 0; }

TBigAmount::TBigAmount(QWidget& owner, int& lots)
    : Dialog(&owner, "BigAmount", u"大单提取"),
      lots_(lots),
      volume_(MakeSpinEdit("Edit1", "UpDown1", 0, kMostFilterLots)),
      lasting_(MakeCheckBox("XPCheckBox1", u"大单提取功能始终有效", kBigVolumeLasts.IsOn())) {
  volume_->SetValue(lots);
  volume_->edit()->selectAll();
  SetLayout(Column({
                u"现手大于等于以下标准时才在明细中显示:",
                Row({u"大单标准:", volume_}),
                lasting_,
                Stretch(),
                Row({Stretch(), MakeOkButton("Button1")}),
            }),
            kBigAmountSize);
}

bool TBigAmount::Commit() {
  // This reaches the parameter of Ask, which outlives the modal run.
  lots_ = volume_->Value();
  SettingChanges(kBigVolumeLots.file, kBigVolumeLots.section)
      .SetInt(kBigVolumeLots.key, lots_)
      .SetInt(kBigVolumeLasts.key, lasting_->isChecked())
      .SaveOrTell();
  return true;
}

}  // namespace vexa
