// What the lists and the combo box share: rows of a set height, which their owner may draw.
#pragma once

#include <functional>

#include <QStyledItemDelegate>

#include "platform/gui/paint/canvas.h"

namespace vexa {

struct ItemState {
  bool selected = false;
  bool focused = false;
  bool disabled = false;
  bool combo_box_edit = false;  // The closed field of a combo box, not a row of its list.
};

// What an owner draws on: the row's background, with the list's font chosen.
void PrepareItem(Canvas& canvas, const Rect& rect, ItemState state, const QWidget& list);

class ItemDelegate : public QStyledItemDelegate {
 public:
  using Painter = std::function<void(Canvas&, int index, const Rect&, ItemState)>;

  // `painter` draws the rows while `owner_draws` holds.
  ItemDelegate(QObject* parent, std::function<bool()> owner_draws, Painter painter);

  // 0 leaves a measure to the content.
  void SetWidth(int width) { size_.setWidth(width); }
  void SetHeight(int height) { size_.setHeight(height); }

  QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override;
  void paint(QPainter* painter, const QStyleOptionViewItem& option,
             const QModelIndex& index) const override;

 private:
  std::function<bool()> owner_draws_;
  Painter painter_;
  QSize size_{0, 0};
};

}  // namespace vexa
