// A page of the settings dialog. Its controls are made together with their settings, so that the
// page has nothing left to do but lay them out:
//
//   SetContent(this, Column({Flag("XPCheckBox8", u"空心 K 线", view_setting::kHollowCandles)}));
#pragma once

#include <functional>
#include <vector>

#include "core/settings/int_setting.h"
#include "ui/layout/dialog.h"

namespace vexa {

class OptionPage : public QWidget {
 public:
  explicit OptionPage(const char* name) { Named(name, this); }

  // With `system_only`, the shipped values.
  void Load(bool system_only);
  // What is wrong with the page's entries; empty when they can be saved.
  virtual QString Complaint() const;
  // Leaves out the controls that the page hides.
  [[nodiscard]] bool Save() const;

 protected:
  enum class Checked { kWhenSet, kWhenClear };

  // Pages load and save their controls in the order in which they were added.
  void AddField(QWidget* control, std::function<void(bool system_only)> load,
                std::function<bool()> save);
  // For what has to follow once the control's value is saved.
  void AfterSaving(QWidget* control, std::function<void()> step);

  TXPCheckBox* Flag(const char* name, QStringView caption, const IntSetting& setting);
  TXPCheckBox* Property(const char* name, QStringView caption, uint32_t bit,
                        Checked checked = Checked::kWhenSet);
  // The setting is the item's index.
  TXPComboBox* Choice(const char* name, const QStringList& items, const IntSetting& setting);
  // It is saved with every change, and `apply` then shows its effect.
  // While `restorable` answers no, it keeps the user's value when the shipped ones are loaded.
  SpinEdit* InstantZoom(const char* edit_name, const char* up_down_name, const IntSetting& setting,
                        std::function<void()> apply, std::function<bool()> restorable = {});

  // Gives the bits of `mask` the values that they have in `bits`.
  [[nodiscard]] static bool SaveProperties(uint32_t mask, uint32_t bits);

 private:
  struct Field {
    QWidget* control;
    std::function<void(bool system_only)> load;
    std::function<bool()> save;
  };

  std::vector<Field> fields_;
};

}  // namespace vexa
