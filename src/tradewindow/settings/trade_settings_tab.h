// A page of the trade settings dialog.
#pragma once

#include "orderentry/dialogs/account_dialog.h"

namespace vexa {

class TXPListBox;

class TradeSettingsTab : public QWidget {
 public:
  TradeSettingsTab(const AccountDialog& dialog, const char* name);

  // Its tab has been chosen.
  virtual void Enter() {}
  // What 全部复位 does, where it is offered.
  virtual bool CanResetAll() const { return false; }
  virtual void ResetAll() {}
  // Before its fields are read, or are used for something else. False once the user has been told
  // what is wrong with them.
  [[nodiscard]] virtual bool AcceptsTyped() const;
  // Where a button stores what was typed: does so for OK, with what the user has changed and would
  // not be refused. False when a save failed.
  [[nodiscard]] virtual bool StoreTyped() { return true; }

 protected:
  // Null once the dialog is over, which it may be after any box.
  TradeAccount* account() const { return dialog_.account(); }

  // The user has chosen another row than `edited`, whose fields are above the list; -1 is none.
  // What is refused keeps the old row chosen.
  [[nodiscard]] bool LetsGoOfRow(TXPListBox& list, int edited) const;
  // Lines of controls, well apart, under a note on what they apply to.
  void SetLines(LayoutItems lines, const char16_t* note);
  // Yes, and the tab and its account are still there.
  [[nodiscard]] bool Agrees(const QString& question, PromptIcon icon) const;
  // For what is stored at once. A failure opens a box, so call this last.
  static void ReportSave(bool saved);

 private:
  const AccountDialog& dialog_;
};

}  // namespace vexa
