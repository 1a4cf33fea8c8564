// The rows of a stop sheet, whose cells a click opens for editing in place.
#pragma once

#include "tradesession/sheets/stop_sheet.h"
#include "ui/controls/lists/xp_list_view.h"
#include "ui/layout/make.h"

namespace vexa {

class PriceSpin;

class StopSheetView : public TXPListView {
  Q_OBJECT

 public:
  explicit StopSheetView(StopSheet& sheet);

  // Drops an open edit.
  void ShowRows();
  // The position has changed. An open edit goes on, in the line where its row is now.
  void FollowRows();
  void OpenEditor(int row, StopColumn column);
  // Hands the open editor's value to the sheet, for the row that it was opened on. False if the
  // sheet refuses it: the editor then stays open, for the user to mend what stands there.
  bool TakeOverEdit();
  // Without doing so.
  void CloseEditor();
  // Gives an editor that was refused the keyboard again.
  void ReturnToEditor();
  // What stands in it can still be read, and goes nowhere.
  void LeaveEditor() { open_.reset(); }
  // The view is to hide for a while, and what stands in the open editor is to stay there.
  void SuspendEditor() { suspended_ = std::exchange(open_, std::nullopt); }
  // False if there is none, or no row for it any longer.
  bool ResumeEditor();

 Q_SIGNALS:
  void Refused(const QString& reason);

 protected:
  void updateGeometries() override;
  // The Tab key leads through what is typed, row after row, and then on to the buttons.
  bool focusNextPrevChild(bool next) override;

 private:
  QWidget& EditorOf(StopColumn column) const;
  PriceSpin& PriceEditorOf(StopColumn column) const;
  // The open editor's, if it is for a number.
  TXPEdit* TypedField() const;
  QString OpenText() const;
  void WriteRows();
  void FitVolumeEditor(size_t row);
  void PlaceEditor();
  void OpenEditorAt(Qt::MouseButton button, int x, int y);

  StopSheet& sheet_;
  // The editor that is open. The sheet knows its row.
  std::optional<StopColumn> open_;
  std::optional<StopColumn> suspended_;
  QString opened_with_;
  SpinEdit* volume_;
  std::array<PriceSpin*, 3> prices_;
  TXPComboBox* validity_ = MakeComboBox("XPComboBox1", {"永久", "当日"});
};

}  // namespace vexa
