/*
 * Builds three short pages, each of which ties its controls to settings through the field list of
 * OptionPage. The look page saves layout and skin as one choice, because the list of skins depends
 * on the layout. The quote page saves the look of the selected row on each click and then calls
 * restyle_quote_views_, while its other boxes wait for Save(). The system page also copies its
 * flag into the running FrameOptions once it is stored.
 */
#include "dialogs/settings/general_pages.h"

#include "core/settings/frame_options.h"
#include "core/settings/shared_settings.h"
#include "quote/grid/table_style.h"
#include "ui/skin/skin.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

constexpr int kChoiceWidth = 140;

enum WheelMode { kWheelByRow, kWheelByPage, kWheelByVariety };
// Indexed by WheelMode, and so by the row of the combo box too; scrolling by row is the absence of
// both bits.
constexpr uint32_t kWheelBits[] = {0, kWheelTurnsPageProperty, kPageByVarietyProperty};

WheelMode WheelModeOf(uint32_t properties) {
  // Tested first, so paging by variety wins if both bits are set.
  if (properties & kPageByVarietyProperty) return kWheelByVariety;
  return properties & kWheelTurnsPageProperty ? kWheelByPage : kWheelByRow;
}

}  // namespace

LookPage::LookPage() : OptionPage("Panel3") {
  const auto load = [this](bool system_only) {
    const SkinChoice choice = ConfiguredSkin(system_only);
    // The layout has to be set before ListSkins(), which reads it to find the names. The stored
    // skin is applied last, and only if the list has such a row.
    layout_->setCurrentIndex(static_cast<int>(choice.layout));
    ListSkins();
    if (choice.skin >= 0 && choice.skin < skin_->count()) skin_->setCurrentIndex(choice.skin);
  };
  AddField(skin_, load, [this] {
    // Without a selected skin nothing is written, the layout included, and the field still counts
    // as saved.
    return skin_->currentIndex() < 0 ||
           ConfigureSkin({static_cast<UiLayout>(layout_->currentIndex()), skin_->currentIndex()});
  });
  connect(layout_, &TXPComboBox::OnChange, this, &LookPage::ListSkins);
  SetContent(this, Form({{u"界面布局:", Sized(layout_, kChoiceWidth)},
                         {u"视觉效果:", Sized(skin_, kChoiceWidth)}}));
}

void LookPage::ListSkins() {
  // Read before clear() discards the selection. The same row is chosen again if the new list is
  // long enough, even though its name may differ.
  const int previous = skin_->currentIndex();
  skin_->clear();
  skin_->addItems(SkinNames(static_cast<UiLayout>(layout_->currentIndex())));
  if (previous >= 0 && previous < skin_->count()) skin_->setCurrentIndex(previous);
}

QuotePage::QuotePage(std::function<void()> restyle_quote_views)
    : OptionPage("Panel2"), restyle_quote_views_(std::move(restyle_quote_views)) {
  SpinEdit* zoom =
      InstantZoom("XPEditF3", "XPUpDownF2", view_setting::kSelectedRowZoom, restyle_quote_views_);
  SetContent(this,
             Column({
                 Row({u"滚动鼠标滚轮时:", Sized(MakeWheelChoice(), kChoiceWidth)}),
                 Row({u"选中行买一卖一字体放大", zoom, u"号"}),
                 MakeRowLookBox("XPCheckBoxF13", u"选中行带底色", kSelectedRowFilled),
                 MakeRowLookBox("XPCheckBoxF14", u"选中行带边框", kSelectedRowFramed),
                 MakeRowLookBox("XPCheckBoxHighLightLimit", u"涨跌停时高亮显示", kLimitsMarked),
                 Flag("XPCheckBoxShortStockName", u"合约名称显示短名称*", setting::kShortNames),
                 Stretch(),
                 u"*在重新启动客户端之后生效",
             }));
}

TXPComboBox* QuotePage::MakeWheelChoice() {
  TXPComboBox* box = MakeComboBox("XPComboBox2", {"滚动一行", "滚动一页", "滚动至下一品种"});
  AddField(
      box,
      [box](bool system_only) {
        box->setCurrentIndex(WheelModeOf(view_setting::kProperties.Get(system_only)));
      },
      [box] {
        // The mask covers both bits, so that going from one mode to another also clears the bit of
        // the old one.
        return SaveProperties(kWheelTurnsPageProperty | kPageByVarietyProperty,
                              kWheelBits[box->currentIndex()]);
      });
  return box;
}

TXPCheckBox* QuotePage::MakeRowLookBox(const char* name, QStringView caption, int bit) {
  using view_setting::kSelectedRowLook;
  TXPCheckBox* box = MakeCheckBox(name, caption);
  const auto save = [box, bit] {
    // Replaces this box's bit and keeps those of the other boxes: with 5 stored and bit 1
    // unticked, 4 is written.
    return kSelectedRowLook.Set((kSelectedRowLook.Get() & ~bit) | (box->isChecked() ? bit : 0));
  };
  AddField(
      box,
      [box, bit](bool system_only) { box->setChecked(kSelectedRowLook.Get(system_only) & bit); },
      save);
  // Views are restyled only after a successful save, since they would otherwise show a look that
  // was not stored.
  connect(box, &TXPCheckBox::OnClick, this, [this, save] {
    if (save()) restyle_quote_views_();
  });
  return box;
}

SystemPage::SystemPage() : OptionPage("Panel5") {
  TXPCheckBox* box = MakeCheckBox("XPCheckBox15", u"防止行情界面卡顿");
  // It suits the machine rather than the user's taste, so restoring the defaults leaves it.
  AddField(
      box, [box](bool) { box->setChecked(setting::kAntiBlocked.Get() != 0); },
      [box] { return setting::kAntiBlocked.Set(box->isChecked()); });
  // Added after the field that stores the flag, so a failed save stops before the running option
  // changes.
  AfterSaving(box, [box] { FrameOptions::Current().anti_blocked = box->isChecked(); });
  SetContent(this, Column({box}));
}

}  // namespace vexa
