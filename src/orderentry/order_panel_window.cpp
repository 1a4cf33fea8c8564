// A panel's controls and its window.
#include <QApplication>
#include <QLineEdit>
#include <QMouseEvent>
#include <QScreen>

#include "orderentry/inputs/contract_box.h"
#include "orderentry/inputs/pin_button.h"
#include "orderentry/inputs/volume_input.h"
#include "orderentry/lock_mask.h"
#include "orderentry/order_panel.h"
#include "orderentry/order_panel_mgr.h"
#include "orderentry/panel_look.h"
#include "platform/gui/free_place.h"
#include "platform/gui/keys.h"
#include "platform/gui/modal.h"
#include "platform/gui/window_manager.h"
#include "ui/controls/focus_events.h"
#include "ui/layout/make.h"
#include "ui/window/keyboard.h"

namespace vexa {
namespace {

// By kind.
constexpr const char* kPanelCaptions[] = {"传统下单",   "飒翼下单", "多头下单",
                                          "嵌入式下单", "快鼠下单", "三键下单"};
static_assert(std::size(kPanelCaptions) == CodeOf(PanelKind::kCount));

constexpr Qt::WindowFlags kFloatingPanelFlags = Qt::Tool | Qt::WindowStaysOnTopHint |
                                                Qt::CustomizeWindowHint | Qt::WindowTitleHint |
                                                Qt::WindowCloseButtonHint;
constexpr int kCascadePlaces = 7;
constexpr QPoint kCascadeStep(20, 20);

constexpr int kContractCodeHeight = 14;
constexpr Color kContractInk = ToColor(0x6D3C04);
constexpr int kHedgeBoxWidth = 58;

}  // namespace

QString OrderPanelCaption(PanelKind kind) { return kPanelCaptions[CodeOf(kind)]; }

TOrderPanel::TOrderPanel(OrderPanelMgr& manager, PanelKind kind, QWidget* owner, PanelHostMode mode)
    : QWidget(owner, mode == PanelHostMode::kFloating ? kFloatingPanelFlags : Qt::WindowFlags()),
      manager_(manager),
      kind_(kind),
      mode_(mode),
      aim_(manager.lots(), *this, code_, kind == PanelKind::kTriple),
      volume_(new VolumeInput),
      body_(new QWidget(this)) {
  if (IsFloating()) KeepBesideOthers(*this);
  KeepClearOfQuestions(*this);
  setWindowTitle(GetCaption() + "板");
  setAttribute(Qt::WA_DeleteOnClose, IsFloating());
  SetBackground(*this, Color::kWhite);
  SetContent(this, body_, 0);
  volume_->setFixedHeight(kPanelFieldHeight);
  volume_->edit().setFont(BoldPanelFont(kPanelNumberHeight));
  SetTextColor(volume_->edit(), kPanelInk);
  for (const auto change : {&TXPEdit::textChanged, &TXPEdit::textEdited}) {
    connect(&volume_->edit(), change, this, [this] { aim_.OnVolume(); });
  }
  manager_.RegisterPanel(*this);
}

TOrderPanel::~TOrderPanel() {
  if (registered_) manager_.UnregisterPanel(*this);
}

QLayout* TOrderPanel::MakeContractRow(const char* contract_name, const char* hedge_name) {
  contract_box_ = Named(contract_name, new ContractBox(session(), ShortcutRule::kChained));
  contract_box_->setFont(BoldPanelFont(kContractCodeHeight));
  SetTextColor(*contract_box_, kContractInk);
  connect(contract_box_, &ContractBox::Edited, this, &TOrderPanel::TakeTypedContract);
  connect(contract_box_, &ContractBox::Settled, this, &TOrderPanel::PassContractOn);

  pin_ = new PinButton;
  hedge_box_ = Sized(MakeComboBox(hedge_name), kHedgeBoxWidth, kPanelFieldHeight);
  hedge_box_->setFocusPolicy(Qt::ClickFocus);
  connect(hedge_box_, &TXPComboBox::OnChange, this, &TOrderPanel::Requery);
  return Row({Grow(Sized(contract_box_, 0, kPanelFieldHeight)), pin_});
}

QLayout* TOrderPanel::MakeCommandRow(QStringView condition_caption,
                                     std::function<void()> open_condition) {
  const auto share = [](QWidget* button) {
    button->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    return Grow(button);
  };
  return Row({share(MakeButton("XPButton4", u"查可开", this, &TOrderPanel::Refresh)),
              share(MakeButton("XPButton3", u"复位", this, &TOrderPanel::ResetToDefaults)),
              share(MakeButton("XPButton5", condition_caption, this, std::move(open_condition)))});
}

void TOrderPanel::SetBody(LayoutItem content, QSize size, int margin, bool sizeable) {
  SetContent(body_, content, margin);
  setFixedSize(size);
  if (sizeable) setMaximumHeight(QWIDGETSIZE_MAX);
  for (QWidget* control : body_->findChildren<QWidget*>()) control->installEventFilter(this);

  if (contract_box_) fields_.push_back(contract_box_);
  for (TXPEdit* field : body_->findChildren<TXPEdit*>()) {
    if (contract_box_) field->LeaveLetters();
    fields_.push_back(field);
  }
  PutInTabOrder(fields_);

  // A docked panel lies behind the trade window's own lock page.
  if (!IsDocked()) mask_ = new LockMask(session(), this);
  ShowLockScreen(session().locked());
  if (IsFloating()) PlaceFloating();
}

// So that no panel opens exactly over the one before.
void TOrderPanel::PlaceFloating() {
  static int opened = 0;
  const int place = opened++ % kCascadePlaces - kCascadePlaces / 2;
  const QRect room = (parentWidget() ? parentWidget() : this)->screen()->geometry();
  const QSize spare = room.size() - size();
  move(room.topLeft() + QPoint(spare.width() / 2, spare.height() / 2) + kCascadeStep * place);
}

void TOrderPanel::SetShown(bool shown) {
  shown_ = shown;
  setVisible(shown);
}

void TOrderPanel::ShowLockScreen(bool show) {
  if (!mask_) return;
  const bool had_focus = isAncestorOf(window()->focusWidget());
  mask_->setGeometry(rect());
  if (show) mask_->show();
  body_->setEnabled(!show);  // The mask stops the mouse, but not the Tab key.
  if (had_focus) (show ? static_cast<QWidget*>(mask_) : volume_)->setFocus();
  if (!show) mask_->hide();
}

void TOrderPanel::FocusInput() {
  if (!contract_box_ || !isVisible()) return;
  // By its window: one that is just being activated has not got its focus back yet.
  if (!isAncestorOf(window()->focusWidget())) {
    MoveKeyboard(body_->isEnabled() || !mask_ ? static_cast<QWidget&>(*contract_box_) : *mask_);
    contract_box_->lineEdit()->selectAll();
  }
  if (IsFloating() && QApplication::activeWindow() != this) activateWindow();
}

void TOrderPanel::TakeOverFrom(TOrderPanel& other) {
  const QWidget* typed_in = QApplication::focusWidget();
  const bool has_keyboard = typed_in && other.isAncestorOf(typed_in);
  setAttribute(Qt::WA_ShowWithoutActivating, !has_keyboard);
  SetShown(true);
  if (has_keyboard) {
    // Into the same field, and from a button into the first.
    const size_t place = std::ranges::find(other.fields_, typed_in) - other.fields_.begin();
    MoveKeyboard(*fields_[place < fields_.size() ? place : 0]);
    if (IsFloating()) activateWindow();
  }
  manager_.PassActiveOn(other, *this);
  // Not before, or Qt would hand its keyboard to whatever follows it.
  other.SetShown(false);
}

void TOrderPanel::OfferField(QLineEdit& field) {
  if (manager_.GetActivePanel() != this || !isVisible()) return;
  MoveKeyboard(field);
  field.selectAll();
  if (IsFloating()) activateWindow();
}

bool TOrderPanel::event(QEvent* event) {
  switch (event->type()) {
    case QEvent::WindowActivate:
      if (IsFloating() && registered_) manager_.SetActivePanel(this);
      break;
    case QEvent::Show:
      // What another panel had asked may have been answered before this one had the contract.
      if (max_open_.empty()) RequestMaxVolume();
      manager_.TellOfContract(*this);
      break;
    case QEvent::Resize:
      if (mask_) mask_->setGeometry(rect());
      break;
    case QEvent::KeyPress:
      // The panel itself has the keyboard once a button that had it has gone grey.
      if (TakeKey(*this, *static_cast<QKeyEvent*>(event))) return true;
      break;
    case QEvent::MouseButtonPress:
      OnBodyPressed(*static_cast<QMouseEvent*>(event));
      return true;
    case QEvent::MouseMove:
      drag_.MoveTo(static_cast<QMouseEvent*>(event)->globalPosition().toPoint());
      return true;
    case QEvent::MouseButtonRelease:
      drag_.End();
      return true;
    default:
      break;
  }
  return QWidget::event(event);
}

void TOrderPanel::OnBodyPressed(const QMouseEvent& press) {
  if (IsFloating() && press.button() == Qt::LeftButton) {
    drag_.Begin(*this, HitZone::kCaption, press.globalPosition().toPoint());
  }
  manager_.SetActivePanel(this);
}

// What is typed on a button or the ladder is the code that the user wants next, and its Enter must
// not press the button again.
bool TOrderPanel::TakeKey(QWidget& control, const QKeyEvent& key) {
  if (key.modifiers() & (Qt::ControlModifier | Qt::AltModifier)) return false;
  if (ToVirtualKey(key) == VirtualKey::kReturn) return key.isAutoRepeat() || MoveOn(control);
  const QString text = key.text();
  const bool types_code = text.size() == 1 && text[0].isLetterOrNumber();
  const bool takes_text =
      qobject_cast<const QLineEdit*>(&control) || qobject_cast<const QComboBox*>(&control);
  return types_code && !takes_text && BeginCode(key);
}

// A floating panel gets the keyboard only later. By then the code has begun: its field must not
// select it, and another letter that is on its way here goes on with it.
bool TOrderPanel::BeginCode(const QKeyEvent& key) {
  if (!contract_box_ || !isVisible()) return false;
  MoveKeyboard(*contract_box_);
  FocusEvents::FocusMovedTo(contract_box_);
  if (HasTradableContract()) contract_box_->lineEdit()->selectAll();
  TypeInto(*contract_box_, key);
  if (IsFloating()) activateWindow();
  return true;
}

// Enter leads to the next field, but never onto a button. A refused code waits for another.
bool TOrderPanel::MoveOn(const QWidget& field) {
  const auto at = std::ranges::find(fields_, &field);
  if (at == fields_.end()) return false;
  if (at + 1 != fields_.end()) MoveKeyboard(**(at + 1));
  if (*at == contract_box_ && !HasTradableContract()) MoveKeyboard(**at);
  return true;
}

bool TOrderPanel::eventFilter(QObject* watched, QEvent* event) {
  const QEvent::Type type = event->type();
  // The keyboard alone does not tell: the frame may merely hand it back to where it last was.
  const bool takes_back = type == QuestionTakenBack::kType &&
                          &static_cast<QuestionTakenBack*>(event)->pressed == watched;
  const bool is_used = type == QEvent::MouseButtonPress || type == QEvent::KeyPress || takes_back;
  if (is_used && registered_) manager_.SetActivePanel(this);
  if (type == QEvent::KeyPress &&
      TakeKey(*static_cast<QWidget*>(watched), *static_cast<QKeyEvent*>(event))) {
    return true;
  }
  // A notch that was meant for the price must not change the contract.
  return type == QEvent::Wheel && qobject_cast<QComboBox*>(watched);
}

void TOrderPanel::closeEvent(QCloseEvent*) {
  if (!IsFloating() || !std::exchange(registered_, false)) return;
  if (companion_) companion_->close();
  manager_.UnregisterPanel(*this);
  manager_.OnFloatingPanelClosed();
}

}  // namespace vexa
