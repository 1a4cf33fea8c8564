/*
 * Runs the form in which a trader logs in, and the same form for unlocking a locked session. Reset
 * loads the saved choices, seats and servers and opens it. SetFormState is the one place that
 * enables and hides fields for the three states: open, waiting and locked. While the form waits,
 * submit_ is disabled, and ShowProgress and FocusFirstField read the state from that. TakeKey
 * moves between the fields by keyboard and submits from the last one.
 */
#include "tradewindow/login/login_page.h"

#include <QKeyEvent>

#include "orderentry/popups/soft_key_layer.h"
#include "platform/gui/keys.h"
#include "tradegw/trader_seat_mgr.h"
#include "tradewindow/login/login_keypad.h"
#include "tradewindow/login/saved_logins.h"
#include "tradewindow/login/verification_code.h"
#include "ui/controls/buttons/link_button.h"
#include "ui/controls/lists/xp_list_box.h"
#include "ui/layout/dialog.h"
#include "ui/window/keyboard.h"

namespace vexa {
namespace {

constexpr int kLongestLoginEntry = 31;
constexpr int kServerListWidth = 130;
constexpr int kLoginFieldWidth = 164;
constexpr int kLoginHalfFieldWidth = 79;
constexpr int kLoginRowHeight = 26;
constexpr int kLoginMessageHeight = 34;
constexpr int kLoginColumnGap = 12;
constexpr int kLoginCardMargin = 16;
constexpr int kWholeLoginCardWidth = 600;
constexpr int kHintPoints = 9;
constexpr int kFailurePoints = 11;

}  // namespace

// The keypad takes a reference to the password field, so password_ must be initialised before
// keypad_.
TradeLoginPage::TradeLoginPage(TradeSession& session, std::function<void()> leave)
    : session_(session),
      servers_(Make<TXPListBox>("XPListBox1")),
      forget_(new LinkButton("Label1", "清空")),
      keypad_opener_(Make<SoftKeyIcon>("ImageSoftKey")),
      keypad_(new LoginKeypad(*this, *password_)),
      code_(MakeCodeEdit("XPEditSK1", kLongestLoginEntry)),
      picture_(new VerificationCode),
      leave_(MakeButton("XPButton6", u"退出", this, std::move(leave))),
      disclaimer_(new LinkButton("Label27", "免责条款")) {
  setObjectName("Panel11");
  // Has to come first, because a combo box has no line edit until it is editable.
  account_->SetEditable();
  account_->setCompleter(nullptr);
  account_->lineEdit()->setMaxLength(kLongestLoginEntry);
  account_->lineEdit()->setInputMethodHints(Qt::ImhLatinOnly);
  password_->SetPasswordChar(u'*');
  submit_->setDefault(true);
  LayOut();

  connect(seats_, &TXPComboBox::OnChange, this, &TradeLoginPage::ChooseSeat);
  connect(forget_, &LinkButton::clicked, this, &TradeLoginPage::ForgetAccounts);
  connect(disclaimer_, &LinkButton::clicked, this, &TradeLoginPage::ShowDisclaimer);
  // The card is looked up at the click, since LayOut creates it.
  connect(keypad_opener_, &QAbstractButton::clicked, this, [this] { keypad_->ShowBeside(*card_); });
}

void TradeLoginPage::LayOut() {
  // Two halves of 79 leave 6 of the full field width of 164 for the gap between them.
  const auto half = [](QWidget* field) { return Sized(field, kLoginHalfFieldWidth); };
  QGridLayout* where = Grid({{seats_label_, Sized(seats_, kServerListWidth)},
                             {u"交易站点:", Sized(servers_, kServerListWidth)}});
  where->itemAtPosition(1, 0)->setAlignment(Qt::AlignTop);
  // The list takes whatever height the row has and does not stretch the card by the number of its
  // servers.
  servers_->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Ignored);
  where->setRowStretch(1, 1);
  QGridLayout* who = Grid({
      {u"客 户 号:", Sized(account_, kLoginFieldWidth), Row({save_account_, forget_})},
      {u"交易密码:", Sized(password_, kLoginFieldWidth), keypad_opener_},
      {security_label_, Row({half(security_), half(code_)}), picture_},
      {{}, Row({half(submit_), half(leave_)}), disclaimer_},
  });
  // The first row of the server grid gets the same height below, so that the two grids line up.
  for (int row = 0; row < who->rowCount(); ++row) who->setRowMinimumHeight(row, kLoginRowHeight);
  where->setRowMinimumHeight(0, kLoginRowHeight);

  message_->setAlignment(Qt::AlignCenter);
  // A long message must not widen the card, and the fixed height keeps the card from jumping when
  // the text changes.
  message_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
  message_->setFixedHeight(kLoginMessageHeight);
  server_column_ = Panel(where);
  where->setContentsMargins(0, 0, kLoginColumnGap, 0);
  card_ = new QWidget;
  QBoxLayout* rows = Column({Row({server_column_, who})});
  rows->addWidget(message_);
  SetContent(card_, rows, kLoginCardMargin);
  card_->layout()->setContentsMargins(kLoginCardMargin, kLoginCardMargin, kLoginCardMargin, 2);
  (new QGridLayout(this))->addWidget(card_, 0, 0, Qt::AlignCenter);

  PutInTabOrder(std::array<QWidget*, 4>{account_, password_, code_, submit_});
}

// A floating window may be narrow, and unlocking needs none of these.
void TradeLoginPage::FitCard() {
  for (QWidget* part :
       std::initializer_list<QWidget*>{server_column_, save_account_, forget_, disclaimer_}) {
    part->setVisible(!session_.locked() || width() >= kWholeLoginCardWidth);
  }
}

void TradeLoginPage::paintEvent(QPaintEvent*) {
  constexpr int kCorner = 10;
  Canvas canvas(this);
  canvas.VerticalGradient(rect(), Rgb(240, 244, 250), Rgb(219, 228, 241));
  canvas.RoundBox(card_->geometry(), kCorner, Color::kWhite, Rgb(186, 200, 221));
}

void TradeLoginPage::Reset() {
  const SavedLogins saved = SavedLogins::Load();
  FillSeats();
  FillServers(saved.server);
  account_->clear();
  account_->addItems(saved.accounts);
  save_account_->setChecked(saved.save_account);
  password_->setText({});
  code_->setText({});
  keypad_->Shuffle();
  picture_->Renew();
  // Without a title the link keeps the text that it has.
  if (const QString title = AdvertisementTitle(); !title.isEmpty()) {
    disclaimer_->setText(title);
  }
  SetFormState(FormState::kOpen);
  ShowMessage("电信、联通用户请分别登录电信、联通站点。", Color::kBlue, kHintPoints);
}

void TradeLoginPage::FillSeats() {
  TraderSeatMgr& manager = TraderSeatMgr::GetInstance();
  const int chosen = manager.LoadSeats();
  seats_->clear();
  for (const Gbk& name : manager.ListSeatNames()) seats_->addItem(name.ToQString());
  seats_label_->setVisible(seats_->count() > 0);
  seats_->setVisible(seats_->count() > 0);
  // An index outside the list, or any in an empty one, leaves the box without a current entry. The
  // test below therefore asks the box and not the number that was loaded.
  seats_->setCurrentIndex(chosen);
  // Without the seat's files its accounts start with the plain defaults.
  if (seats_->currentIndex() < 0) return manager.DeleteActiveSeatFiles();
  manager.SelectSeat(chosen);
}

void TradeLoginPage::FillServers(int wanted) {
  TradeGateway& gateway = session_.gateway();
  gateway.TradeLoadServerList();
  servers_->clear();
  for (int group = 0; group < gateway.TradeGetServerGroupCount(); ++group) {
    const Gbk name = gateway.TradeGetServerGroupName(group);
    // Stops instead of skipping, so that a row of the list always equals the number of its server
    // group.
    if (name.empty()) break;
    servers_->Add(name.ToQString());
  }
  // A saved choice that no longer exists falls back to the first row: with 3 servers, 5 becomes 0.
  servers_->setCurrentRow(wanted >= 0 && wanted < servers_->count() ? wanted : 0);
}

// Open enables everything listed here, waiting disables everything, and locked leaves the
// password, its keypad and the submit button. The leave button is not touched in any state, so it
// stays usable during a login.
void TradeLoginPage::SetFormState(FormState state) {
  const bool locked = state == FormState::kLocked;
  // A field that is disabled would pass the keyboard on to the button that ends the session.
  if (state == FormState::kWaiting && HoldsKeyboard(*this)) setFocus();
  for (QWidget* field : std::initializer_list<QWidget*>{seats_, servers_, account_, save_account_,
                                                        forget_, security_, code_, picture_}) {
    field->setEnabled(state == FormState::kOpen);
  }
  for (QWidget* field : std::initializer_list<QWidget*>{password_, keypad_opener_, submit_}) {
    field->setEnabled(state != FormState::kWaiting);
  }
  for (QWidget* part :
       std::initializer_list<QWidget*>{security_label_, security_, code_, picture_}) {
    part->setVisible(!locked);
  }
  submit_->setText(locked ? "解锁" : "登录");
  keypad_->hide();
  // FitCard asks the session and not the state given here, so the session must already be locked
  // when the lock form is shown.
  FitCard();
}

void TradeLoginPage::ShowMessage(const QString& text, Color color, int points) {
  message_->setFont(Font::FromPoints(u"宋体", points).ToQFont());
  SetTextColor(*message_, color);
  message_->setText(text);
}

void TradeLoginPage::ShowProgress(const QString& text) {
  // Further progress texts find the button disabled and change just the message.
  if (submit_->isEnabled()) SetFormState(FormState::kWaiting);
  ShowMessage(text, Color::kBlue, kHintPoints);
}

// The form's state stays as it is: fields disabled for waiting remain so until SetFormState is
// called again.
void TradeLoginPage::ShowFailure(const QString& text) {
  ShowMessage(text, Color::kRed, kFailurePoints);
}

void TradeLoginPage::ShowLockForm() {
  // Needs a session that still has its account, as the pointer is used unchecked.
  account_->setEditText(session_.account()->user_id().ToQString());
  password_->setText({});
  SetFormState(FormState::kLocked);
  ShowMessage("交易已锁定，请输入交易密码解锁。", Color::kBlue, kHintPoints);
}

void TradeLoginPage::FocusFirstField() {
  // While the form waits, the page itself takes the keyboard, so that a key does not reach the
  // leave button.
  if (!submit_->isEnabled()) return setFocus();
  // When locked, the account field is disabled and the password gets the focus even if the account
  // is empty.
  account_->isEnabled() && account_->currentText().isEmpty() ? account_->setFocus()
                                                             : password_->setFocus();
}

// True means that the key is used up.
bool TradeLoginPage::TakeKey(const QWidget& focus, const QKeyEvent& key) {
  QWidget* const fields[] = {account_, password_, code_};
  // Any other widget gets place 3, one past the fields. The test on place in move_by is then
  // needed, or Up from a button would land in the code field.
  const auto place = std::ranges::find(fields, &focus) - std::begin(fields);
  const auto move_by = [&](int step) {
    const auto next = place + step;
    const bool exists = place < std::ssize(fields) && next >= 0 && next < std::ssize(fields);
    // A disabled neighbour is not jumped over. Down from the password of a locked form stays
    // there, and the key still counts as taken.
    if (exists && fields[next]->isEnabled()) fields[next]->setFocus(Qt::TabFocusReason);
    return true;
  };
  if (key.key() == Qt::Key_Up) return move_by(-1);
  if (key.key() == Qt::Key_Down) return move_by(+1);
  // Return on the leave button is left to the button, so that it does not submit the form.
  if (ToVirtualKey(key) != VirtualKey::kReturn || &focus == leave_) return false;
  if (&focus == account_ && !account_->currentText().isEmpty()) return move_by(+1);
  if (&focus == password_ && !session_.locked()) return move_by(+1);
  // Reached from the code field, from the password of a locked session and from an empty account,
  // among others. A click on a disabled button does nothing, so Return has no effect while the
  // form waits.
  submit_->click();
  return true;
}

}  // namespace vexa
