// The drop-down list. It starts out as a plain choice; SetEditable lets the user type.
#pragma once

#include <QComboBox>

#include "ui/controls/lists/item_delegate.h"

namespace vexa {

class TXPComboBox : public QComboBox {
  Q_OBJECT

 public:
  explicit TXPComboBox(QWidget* parent = nullptr);

  // Use this in place of setEditable.
  void SetEditable();
  void SetItemHeight(int height) { delegate_->SetHeight(height); }

  void showPopup() override;
  bool eventFilter(QObject* watched, QEvent* event) override;

 Q_SIGNALS:
  // The user has picked an item or edited the text. Nothing that code sets raises it.
  void OnChange();
  // The list is about to open; it may still be filled.
  void OnDropDown();
  // While connected, it draws the rows and the closed field.
  void OnDrawItem(Canvas& canvas, int index, const Rect& rect, ItemState state);
  void OnEnter();
  void OnExit();

 protected:
  void paintEvent(QPaintEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;

 private:
  bool OwnerDraws() const;

  ItemDelegate* delegate_;
  bool key_is_for_list_ = false;
};

}  // namespace vexa
