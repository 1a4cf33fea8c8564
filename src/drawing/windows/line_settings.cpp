#include "drawing/windows/line_settings.h"

#include "core/settings/setting_changes.h"
#include "drawing/windows/line_manager_page.h"
#include "platform/os/format.h"
#include "platform/os/prompt.h"
#include "ui/controls/tabs/xp_tab_control.h"

namespace vexa {
namespace {

constexpr int kRatiosPerRow = 3;
constexpr int kRatioTickWidth = 17;
constexpr int kRatioRowGap = 30;
constexpr int kRatioEditWidth = 52;

}  // namespace

void TLineSettings::RatioGroup::Fill() const {
  const std::vector<double> ratios = GetRatioList(kind);
  for (size_t slot = 0; slot < kMaxLineLevels; ++slot) {
    ticks[slot]->setChecked(slot < ratios.size());
    edits[slot]->setText(slot < ratios.size() ? Format("%.15g", ratios[slot]) : "");
  }
}

Gbk TLineSettings::RatioGroup::Text() const {
  QStringList texts;
  for (size_t slot = 0; slot < kMaxLineLevels; ++slot) {
    if (ticks[slot]->isChecked() && !edits[slot]->text().isEmpty()) texts += edits[slot]->text();
  }
  return Gbk(texts.join(u','));
}

TLineSettings::TLineSettings(QWidget* owner) : Dialog(owner, "LineSettings", u"画线设置") {
  auto* manager = new LineManagerPage;
  connect(manager, &LineManagerPage::OnFileChanged, this, [this] { Q_EMIT OnLinesChanged(true); });
  TXPButton* restore = MakeButton("Restore", u"恢复为默认", this, &TLineSettings::RestoreRatios);
  auto* tabs = Make<TXPPageControl>("XPTabControl1");
  tabs->addTab(manager, "画线管理");
  tabs->addTab(Page(Column({Grow(Row({LayOutRatios(groups_[0], "Gold", u"黄金分割比例"),
                                      LayOutRatios(groups_[1], "Percent", u"百分比比例")})),
                            OkCancelRow("Ok", "Cancel", restore)})),
               "比例设置");
  SetLayout(tabs);
}

QWidget* TLineSettings::LayOutRatios(RatioGroup& group, const QString& name, QStringView title) {
  auto* grid = new QGridLayout;
  grid->setHorizontalSpacing(0);
  grid->setVerticalSpacing(kRatioRowGap);
  for (int slot = 0; slot < std::ssize(group.ticks); ++slot) {
    group.ticks[slot] = Sized(new TXPCheckBox, kRatioTickWidth);
    group.ticks[slot]->setObjectName(Format("%sCheck%d", name, slot + 1));
    group.edits[slot] = Sized(new TXPPriceEdit, kRatioEditWidth);
    group.edits[slot]->setObjectName(Format("%sEdit%d", name, slot + 1));
    const int row = slot / kRatiosPerRow, column = slot % kRatiosPerRow * 2;
    grid->addWidget(group.ticks[slot], row, column, Qt::AlignRight);
    grid->setColumnStretch(column, 1);
    grid->addWidget(group.edits[slot], row, column + 1);
  }
  group.Fill();
  return Group(title, grid);
}

bool TLineSettings::Commit() { return SaveRatios(&RatioGroup::Text); }

void TLineSettings::RestoreRatios() {
  if (!SaveRatios([](const RatioGroup& group) { return Gbk(group.setting.fallback); })) return;
  for (const RatioGroup& group : groups_) group.Fill();
}

bool TLineSettings::SaveRatios(const std::function<Gbk(const RatioGroup&)>& text_of) {
  SettingChanges changes(ConfigFile::kDefUi, kDrawLineSection);
  for (const RatioGroup& group : groups_) {
    if (const Gbk text = text_of(group); !text.empty()) changes.SetString(group.setting.key, text);
  }
  if (!changes.Save()) {
    ShowError(kSettingsNotSaved);
    return false;
  }
  Q_EMIT OnLinesChanged(false);
  return true;
}

}  // namespace vexa
