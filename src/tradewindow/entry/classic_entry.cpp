#include "tradewindow/entry/classic_entry.h"

#include <QApplication>
#include <QGridLayout>

#include "orderentry/inputs/contract_box.h"
#include "orderentry/inputs/price_button.h"
#include "orderentry/inputs/uncovered_press.h"
#include "orderentry/inputs/volume_input.h"
#include "orderentry/panel_look.h"
#include "tradewindow/entry/entry_look.h"
#include "ui/layout/layout.h"
#include "ui/layout/make.h"
#include "ui/window/keyboard.h"
#include "ui/window/user_watch.h"

namespace vexa {
namespace {

constexpr EntryFieldNames kClassicFieldNames{"ComboBox1", "XPEdit1", "UpDown1", "XPEdit2",
                                             "XPUpDown3"};

constexpr int kClassicMargin = 4;
constexpr int kClassicSpacing = 3;
constexpr int kClassicWidth = 318;
constexpr int kClassicInputWidth = 108;
constexpr Color kPadFocusColor = ToColor(0x8BDEFC);

constexpr QSize kPadOrderSize(84, 34);
constexpr QSize kPadCommandSize(84, 24);
constexpr int kPadOrderFontHeight = 19;
constexpr int kPadKeyFontHeight = 16;
constexpr int kPadKeyLeft = 3;
constexpr int kPadCaptionLeft = 12;

// The key stands underlined at the left, and the caption in the rest.
TXPButton* AsPadButton(TXPButton* button, QSize size, const QString& key, Color ink) {
  button->setMinimumWidth(size.width());
  button->setFixedHeight(size.height());
  QObject::connect(button, &TXPButton::OnDrawCaption, button, [=](Canvas& canvas, Rect face) {
    const bool enabled = button->isEnabled();
    canvas.Text({face.left + kPadCaptionLeft, face.top, face.right, face.bottom}, button->text(),
                enabled ? ink : kEntryDisabledInk, kTextCenter);
    canvas.SetFont(Font(u"system", kPadKeyFontHeight));
    face.left += kPadKeyLeft;
    canvas.Text(face, "&" + key, enabled ? Color::kBlack : kEntryDisabledInk,
                kTextVCenter | kTextMnemonic);
  });
  return button;
}

// Its text never makes the layout move.
QLabel* MakeFigureLabel(const char* name, Color ink) {
  QLabel* label = Named(name, MakeLabel(u"", ink));
  label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
  return label;
}

}  // namespace

ClassicEntry::ClassicEntry(EntryTicket& ticket)
    : ticket_(ticket),
      fields_(new EntryFields(ticket, kClassicFieldNames, ChosenBy::kUser, *this)),
      funds_(MakeEdit("XPEdit6")),
      max_open_(MakeFigureLabel("Label9", Color::kBlack)),
      bid_(MakeFigureLabel("Label20", Color::kGreen)),
      ask_(MakeFigureLabel("Label36", Color::kRed)),
      pad_(Make<TPanel>("OwnerDrawPanel1")) {
  setObjectName("Panel12");
  setFixedWidth(kClassicWidth);
  SetBackground(*this, Color::kWhite);
  funds_->setReadOnly(true);
  funds_->setFocusPolicy(Qt::ClickFocus);
  for (QLabel* price : {bid_, ask_}) price->setFont(BoldPanelFont(kPanelNumberHeight));
  for (QWidget* clickable : std::initializer_list<QWidget*>{bid_, ask_, pad_}) {
    clickable->installEventFilter(this);
  }

  FillPad();
  QBoxLayout* whole = Column({MakeForm(), pad_});
  whole->setSpacing(kClassicSpacing);
  SetContent(this, whole, kClassicMargin);
  fields_->PutInTabOrder();

  connect(&ticket, &EntryTicket::Changed, this, &ClassicEntry::Show);
  connect(qApp, &QApplication::focusChanged, this, &ClassicEntry::LightPad);
  if (const UserWatch* user = UserWatch::Current()) {
    connect(user, &UserWatch::UserMoved, this, &ClassicEntry::LightPad);
  }
  Show();
}

// The focus moves once more while the controls are being deleted.
ClassicEntry::~ClassicEntry() { qApp->disconnect(this); }

QLayout* ClassicEntry::MakeForm() {
  QGridLayout* form = Grid({
      {u"合 约:", Span(3, Row({Grow(fields_->contract()),
                               Sized(fields_->MakeHedgeBox("ComboBoxHedge"), kEntryHedgeWidth)}))},
      {u"数 量:", Sized(fields_->volume(), kClassicInputWidth), u"资 金:", funds_},
      {u"报 价:", Sized(fields_->MakePriceTypeBox("ComboBox5", "XPListBox2"), kClassicInputWidth),
       u"卖 价:", ask_},
      {u"价 格:", Sized(fields_->price(), kClassicInputWidth), u"买 价:", bid_},
      {Span(4, max_open_)},
  });
  form->setVerticalSpacing(kClassicSpacing);
  form->setColumnStretch(form->columnCount() - 1, 1);
  return form;
}

void ClassicEntry::FillPad() {
  for (size_t i = 0; i < orders_.size(); ++i) {
    const EntryOrder& order = kEntryOrders[i];
    auto* button = new OrderButton(order.classic_name, order.caption, kPadOrderFontHeight);
    PlaceOnPress(*button, ticket_, order,
                 [this, &order] { return ticket_.PlaceOrder(order.direction, order.offset); });
    AsPadButton(button, kPadOrderSize, QString::number(i + 1), EntryInkOf(order.direction));
    orders_[i] = button;
  }
  const auto command = [this](const char* name, QStringView caption, const char* key, auto action) {
    return AsPadButton(MakeButton(name, caption, this, action), kPadCommandSize, key,
                       Color::kBlack);
  };
  cancel_all_ = command("XPButton38", u"全部撤单", "0", &ClassicEntry::CancelAllWanted);
  HoldBackUncovered(*cancel_all_);
  condition_ = command("XPButton58", u"条件单", "8", &ClassicEntry::ConditionOrderWanted);
  query_ = command("XPButton39", u"查可开", ".", [this] {
    ticket_.OfferAllButtons();
    ticket_.QueryMaxOpenVolume();
  });
  EnableAsMaxVolumeQuery(*query_, ticket_);

  // As on the numeric pad.
  QGridLayout* keys = Grid({
      {orders_[kKeySellOpen], orders_[kKeyBuyToday], orders_[kKeyBuyClose]},
      {orders_[kKeyBuyOpen], orders_[kKeySellToday], orders_[kKeySellClose]},
      {cancel_all_, query_, condition_},
  });
  keys->setSpacing(kClassicSpacing);
  pad_->SetColor(Color::kWhite);
  SetContent(pad_, keys, kClassicMargin);
}

void ClassicEntry::Show() {
  funds_->setText(ticket_.funds_text());
  max_open_->setText(ticket_.MaxOpenText());
  for (size_t i = 0; i < orders_.size(); ++i) {
    const bool offered = ticket_.Offers(kEntryOrders[i].direction, kEntryOrders[i].offset);
    // Qt would hand the keyboard to the next order button.
    if (!offered && orders_[i]->hasFocus()) FocusButtons();
    orders_[i]->setEnabled(offered);
  }
  ShowPrices();
}

// A window that has lost the keyboard keeps a place for it.
void ClassicEntry::LightPad() {
  const bool takes_keys = pad_->isAncestorOf(QApplication::focusWidget()) && UserIsAt(*pad_);
  pad_->SetColor(takes_keys ? kPadFocusColor : Color::kWhite);
}

void ClassicEntry::ShowPrices() {
  ask_->setText(ticket_.ClassicPrice(TradeDirection::kBuy));
  bid_->setText(ticket_.ClassicPrice(TradeDirection::kSell));
}

QWidget* ClassicEntry::PadRest() const {
  return query_->isEnabled() ? static_cast<QWidget*>(query_) : pad_;
}

bool ClassicEntry::HasFocusOnButtons() const { return HoldsKeyboard(*pad_); }

void ClassicEntry::FocusContract() { MoveKeyboard(*fields_->contract()); }

void ClassicEntry::FocusPrice() { MoveKeyboard(*fields_->PriceField()); }

bool ClassicEntry::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() != QEvent::MouseButtonPress) return false;
  if (const auto* price = qobject_cast<QLabel*>(watched)) {
    ticket_.SetPrice(ParseOrderPrice(price->text()).value_or(0));
  } else {
    FocusButtons();
  }
  return true;
}

}  // namespace vexa
