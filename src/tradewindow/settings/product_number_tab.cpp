/*
 * Lists the products with one number each and lets the user change the number of the chosen one in
 * an editor. A number passes from the editor into typed_ when another product is chosen or the tab
 * is entered again, and from there into the account's contracts when Apply or StoreTyped runs.
 * KeepTyped tells a typed number from a shown one by comparing the editor with offered_, so Offer
 * has to record what the editor shows for each new product. The derived tabs supply the editor,
 * its reading and the text of a number.
 */
#include "tradewindow/settings/product_number_tab.h"

#include <QKeyEvent>

#include "platform/os/format.h"
#include "ui/controls/edits/field_keyboard.h"
#include "ui/controls/edits/number_spin.h"
#include "ui/window/keyboard.h"

namespace vexa {
namespace {

constexpr const char* kDefaultHedgeNames[] = {"投机", "保值", "套利"};
constexpr int kProductEditorWidth = 72;

}  // namespace

ProductNumberTab::ProductNumberTab(const AccountDialog& dialog, Field field, const char* name)
    : TradeSettingsTab(dialog, "Panel19"), field_(field), name_(name) {
  connect(list_, &QListWidget::itemSelectionChanged, this, &ProductNumberTab::EditChosen);
}

bool ProductNumberTab::eventFilter(QObject*, QEvent* event) {
  QWidget* field = editor_->focusProxy();
  // An editor without a focus proxy has no field to type into, so the key stays with the list.
  if (!field || event->type() != QEvent::KeyPress) return false;
  const auto& key = *static_cast<QKeyEvent*>(event);
  if (BeginsNumber(key)) TypeInto(*field, key);
  return BeginsNumber(key);
}

// Called by the derived constructors, because the editor is their member and does not exist yet
// while the base is built.
void ProductNumberTab::LayOut(const char16_t* label, QWidget* editor) {
  editor_ = editor;
  list_->installEventFilter(this);
  SetContent(this, Column({Row({label, Sized(editor, kProductEditorWidth),
                                MakeButton("XPButton34", u"修改", this, &ProductNumberTab::Apply)}),
                           Grow(list_)}));
}

void ProductNumberTab::Enter() {
  if (!account()) return;
  // Comes before edited_ is replaced, as the number in the editor belongs to the old product.
  KeepTyped();
  codes_ = ListProductCodes(account()->contracts());
  list_->clear();
  ShowRows();
  Offer({});
}

void ProductNumberTab::Offer(const Gbk& product) {
  edited_ = product;
  Edit(product, ValueOf(product));
  // Read back from the editor and not taken from ValueOf. A hedge flag of 2 for a product with two
  // choices is shown as 0, so offered_ is 0 and the stored 2 is not mistaken for a change.
  offered_ = TakeEdited();
}

void ProductNumberTab::KeepTyped() {
  const std::optional<int> value = TakeEdited();
  // Nothing is kept from an editor without a number or before the first Offer.
  if (!value || !offered_ || value == offered_) return;
  offered_ = typed_[edited_] = *value;
  ShowRows();
}

void ProductNumberTab::ResetAll() {
  const int usual = ProductDefaults().*field_;
  const QString question = Format("将所有品种的%s恢复为 %s，是否确认？  ", name_, TextOf(usual));
  if (!Agrees(question, PromptIcon::kWarning)) return;
  const bool saved = ChangeAllProducts(
      account()->contracts(), [&](ProductDefaults& defaults) { defaults.*field_ = usual; });
  typed_.clear();
  // Renews edited_ and offered_ before Enter calls KeepTyped, which would otherwise take a number
  // still in the editor for a typed one and put it back into typed_.
  Offer({});
  Enter();
  ReportSave(saved);
}

// A number that was typed goes before the stored one, and a product that is not found has the
// general defaults.
int ProductNumberTab::ValueOf(const Gbk& product) const {
  if (const auto typed = typed_.find(product); typed != typed_.end()) return typed->second;
  const TradeProduct* found = account() ? FindProduct(account()->contracts(), product) : nullptr;
  return (found ? found->defaults : ProductDefaults()).*field_;
}

void ProductNumberTab::ShowRows() {
  QStringList texts;
  for (const Gbk& code : codes_) texts.append(Format("%2s : %s", code, TextOf(ValueOf(code))));
  ShowSettingsRows(*list_, texts);
}

void ProductNumberTab::EditChosen() {
  const int row = ChosenSettingsRow(*list_);
  const auto edited = std::ranges::find(codes_, edited_);
  const int edited_row = edited == codes_.end() ? -1 : static_cast<int>(edited - codes_.begin());
  // The row is -1 while no listed product is edited. If LetsGoOfRow refuses, the editor stays with
  // its product.
  if (row < 0 || !LetsGoOfRow(*list_, edited_row)) return;
  KeepTyped();
  Offer(codes_.at(row));
  // Uses Edit and not Offer, so that offered_ stays the product's own number. Typing 5 and then
  // choosing a product with 1 leaves 5 in the editor and 1 in offered_, and the next KeepTyped
  // records 5 for that product.
  if (const auto unplaced = typed_.extract(Gbk())) Edit(edited_, unplaced.mapped());
}

bool ProductNumberTab::StoreTyped() {
  KeepTyped();
  bool saved = true;
  // Emptied before storing, so a number is no longer pending even if its save fails. The remaining
  // products are still stored.
  for (const auto& [product, value] : std::exchange(typed_, {})) {
    saved &= ChangeProduct(account()->contracts(), product,
                           [&](ProductDefaults& defaults) { defaults.*field_ = value; });
  }
  return saved;
}

// Also a number that was only shown, in place of one that the editor cannot show.
void ProductNumberTab::Apply() {
  if (!account() || edited_.empty() || !AcceptsTyped()) return;
  if (const std::optional<int> value = TakeEdited()) typed_[edited_] = *value;
  const bool saved = StoreTyped();
  // With typed_ empty, this shows the number as it now stands in the contracts.
  Offer(edited_);
  ShowRows();
  ReportSave(saved);
}

// A close volume may be 0, while an open volume starts at 1.
DefaultVolumeTab::DefaultVolumeTab(const AccountDialog& dialog, OffsetFlag offset)
    : ProductNumberTab(dialog,
                       IsClosing(offset) ? &ProductDefaults::default_close_volume
                                         : &ProductDefaults::default_open_volume,
                       IsClosing(offset) ? "默认平仓手数" : "默认开仓手数"),
      volume_(MakeNumberSpin("XPEdit16", "XPUpDown8", IsClosing(offset) ? 0 : 1,
                             kLargestProductDefault)) {
  LayOut(u"默认手数:", volume_);
  connect(volume_->up_down(), &TXPUpDown::OnClick, this, [this] { volume_->setFocus(); });
}

std::optional<int> DefaultVolumeTab::TakeEdited() {
  if (!IsNumber(volume_->edit()->text(), NumberKind::kCount)) return std::nullopt;
  // The number goes through the spin, so the result is the value that the spin holds and not the
  // raw text.
  volume_->SetValue(TypedNumber(*volume_));
  return volume_->Value();
}

DefaultHedgeTab::DefaultHedgeTab(const AccountDialog& dialog)
    : ProductNumberTab(dialog, &ProductDefaults::default_hedge, "默认投保标记") {
  LayOut(u"投保标记:", hedge_);
}

QString DefaultHedgeTab::TextOf(int value) const {
  // A flag other than 1 or 2 is called 投机, so 3 is too.
  return kDefaultHedgeNames[value > 0 && value < std::ssize(kDefaultHedgeNames) ? value : 0];
}

void DefaultHedgeTab::Edit(const Gbk& product, int value) {
  // The number of choices depends on the product, so they are made anew. The index of a choice is
  // the flag itself.
  const int choices = CountHedgeChoices(product);
  hedge_->clear();
  for (int choice = 0; choice < choices; ++choice) hedge_->addItem(TextOf(choice));
  hedge_->setCurrentIndex(value > 0 && value < choices ? value : 0);
}

std::optional<int> DefaultHedgeTab::TakeEdited() {
  // A combo box with nothing chosen has the index -1.
  return hedge_->currentIndex() >= 0 ? std::optional(hedge_->currentIndex()) : std::nullopt;
}

}  // namespace vexa
