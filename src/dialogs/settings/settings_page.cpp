/*
 * Keeps a list of fields, each a control with a function to load it and one to save it, and runs
 * through them in the order of their creation. The helpers make a control and register its field
 * in one step, so a page only has to lay it out. Saving stops at the first failure, which is what
 * lets AfterSaving() depend on the fields before it. Settings that share one integer of bits go
 * through SaveProperties().
 */
#include "dialogs/settings/settings_page.h"

#include "views/view_settings.h"

namespace vexa {
namespace {

constexpr int kLargestZoom = 100;

}  // namespace

void OptionPage::Load(bool system_only) {
  for (const Field& field : fields_) {
    // Steps added by AfterSaving() have no load function.
    if (field.load) field.load(system_only);
  }
}

QString OptionPage::Complaint() const {
  // The search goes through nested widgets and includes hidden edits, unlike Save().
  const QList<TXPEdit*> fields = findChildren<TXPEdit*>();
  return std::ranges::any_of(fields, &TXPEdit::HoldsBrokenNumber) ? kBrokenNumberText : QString();
}

bool OptionPage::Save() const {
  return std::ranges::all_of(fields_, [this](const Field& field) {
    // Visibility is asked relative to the page: controls of a page that is behind another in the
    // stack still count as visible and are saved. One hidden within its page is skipped as a
    // success.
    return !field.control->isVisibleTo(this) || field.save();
  });
}

void OptionPage::AddField(QWidget* control, std::function<void(bool)> load,
                          std::function<bool()> save) {
  fields_.push_back({control, std::move(load), std::move(save)});
}

void OptionPage::AfterSaving(QWidget* control, std::function<void()> step) {
  AddField(control, {}, [step = std::move(step)] {
    step();
    return true;
  });
}

TXPCheckBox* OptionPage::Flag(const char* name, QStringView caption, const IntSetting& setting) {
  TXPCheckBox* box = MakeCheckBox(name, caption);
  AddField(
      box, [=](bool system_only) { box->setChecked(setting.Get(system_only) != 0); },
      [=] { return setting.Set(box->isChecked()); });
  return box;
}

TXPCheckBox* OptionPage::Property(const char* name, QStringView caption, uint32_t bit,
                                  Checked checked) {
  TXPCheckBox* box = MakeCheckBox(name, caption);
  // The value of the bit that a tick stands for. With bit 4 and kWhenClear it is 0; unticking then
  // passes ~0, which SaveProperties() masks to 4.
  const uint32_t when_checked = checked == Checked::kWhenSet ? bit : 0;
  AddField(
      box,
      [=](bool system_only) {
        box->setChecked((view_setting::kProperties.Get(system_only) & bit) == when_checked);
      },
      [=] { return SaveProperties(bit, box->isChecked() ? when_checked : ~when_checked); });
  return box;
}

TXPComboBox* OptionPage::Choice(const char* name, const QStringList& items,
                                const IntSetting& setting) {
  TXPComboBox* box = MakeComboBox(name, items);
  AddField(
      box, [=](bool system_only) { box->setCurrentIndex(setting.Get(system_only)); },
      [=] {
        // An index of -1 means that nothing is selected, and the setting's fallback is stored
        // instead.
        return setting.Set(box->currentIndex() < 0 ? setting.fallback : box->currentIndex());
      });
  return box;
}

SpinEdit* OptionPage::InstantZoom(const char* edit_name, const char* up_down_name,
                                  const IntSetting& setting, std::function<void()> apply,
                                  std::function<bool()> restorable) {
  SpinEdit* spin = MakeSpinEdit(edit_name, up_down_name, 0, kLargestZoom);
  connect(spin, &SpinEdit::OnChange, this, [spin, setting, apply = std::move(apply)] {
    if (spin->edit()->HoldsBrokenNumber()) return;
    const int zoom = std::clamp(Gbk(spin->edit()->text()).view().ToInt(), 0, kLargestZoom);
    // Typing 250 gives 100, so the text is corrected and the uncorrected entry is not saved.
    if (spin->edit()->text() != QString::number(zoom)) return spin->SetValue(zoom);
    if (setting.Set(zoom)) apply();
  });
  const auto load = [spin, setting, restorable = std::move(restorable)](bool system_only) {
    // Without a restorable function the shipped value is always available to a restore.
    spin->SetValue(setting.Get(system_only && (!restorable || restorable())));
  };
  // Saving it once more lets OK report a failure.
  AddField(spin, load, [=] { return setting.Set(spin->Value()); });
  return spin;
}

bool OptionPage::SaveProperties(uint32_t mask, uint32_t bits) {
  // Read afresh for each save, so fields that share the setting keep each other's bits. Stored 13
  // with mask 6 and bits 2 gives 9 | 2 = 11.
  const uint32_t others = view_setting::kProperties.Get() & ~mask;
  return view_setting::kProperties.Set(static_cast<int>(others | (bits & mask)));
}

}  // namespace vexa
