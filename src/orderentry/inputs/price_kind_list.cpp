#include "orderentry/inputs/price_kind_list.h"

#include "ui/controls/lists/xp_list_box.h"
#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr int kKindRowHeight = 16;
constexpr int kNarrowestKindList = 76;

}  // namespace

PriceKindList::PriceKindList(QWidget& owner, std::span<const PriceKind> kinds, const char* name)
    : HoverLayer(owner), list_(Named(name, new TXPListBox(this))) {
  SetKinds(kinds);
  list_->setFont(Font().ToQFont());
  list_->SetItemHeight(kKindRowHeight);
  list_->setFocusPolicy(Qt::NoFocus);
  list_->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  connect(list_, &TXPListBox::OnClick, this, [this] {
    hide();
    Q_EMIT Picked(ParsePriceTypeName(list_->Text(list_->currentRow())));
  });
}

void PriceKindList::SetKinds(std::span<const PriceKind> kinds) {
  list_->clear();
  for (const PriceKind kind : kinds) list_->Add(GetPriceTypeName(kind));
}

void PriceKindList::PickFrom(const QString& name, int steps) {
  const int row = list_->row(list_->findItems(name, Qt::MatchExactly).value(0));
  const int picked = std::clamp(row + steps, 0, list_->count() - 1);
  Q_EMIT Picked(ParsePriceTypeName(list_->Text(picked)));
}

void PriceKindList::ShowUnder(QWidget& control, PriceKind current) {
  list_->setCurrentItem(list_->findItems(GetPriceTypeName(current), Qt::MatchExactly).value(0));
  list_->ensurePolished();
  list_->resize(std::max(control.width(), kNarrowestKindList),
                list_->count() * kKindRowHeight + 2 * list_->frameWidth());
  setFixedSize(list_->size());
  ShowAt(control);
}

}  // namespace vexa
