/*
 * Types digits into the password field by mouse, from keys whose places change with each Shuffle.
 * The keys have no captions until Shuffle has run, so it must come before the keypad is first
 * shown. Each click reads the caption of its key at that moment, so new captions need no new
 * connections.
 */
#include "tradewindow/login/login_keypad.h"

#include <QGridLayout>
#include <QRandomGenerator>

#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr int kKeypadDigits = 10;
constexpr int kKeypadColumns = 3;
constexpr int kFirstKeypadButton = 7;
constexpr QSize kKeypadKeySize(30, 24);
constexpr int kKeypadMargin = 4;
constexpr int kLongestKeyedPassword = 63;

}  // namespace

LoginKeypad::LoginKeypad(QWidget& parent, TXPEdit& password)
    : QWidget(&parent), password_(password) {
  setObjectName("PanelSoftKey");
  auto* grid = new QGridLayout(this);
  grid->setContentsMargins(kKeypadMargin, kKeypadMargin, kKeypadMargin, kKeypadMargin);
  grid->setSpacing(1);
  const auto add_key = [&](int place, int columns) {
    auto* key = new TXPButton;
    key->setObjectName("XPButton" + QString::number(kFirstKeypadButton + place));
    // A key that took the focus would make the field lose it, and that hides the keypad.
    key->setFocusPolicy(Qt::NoFocus);
    // A key over two columns also covers the spacing of 1 between them: 2 * 31 - 1 = 61.
    key->setFixedSize(columns * (kKeypadKeySize.width() + 1) - 1, kKeypadKeySize.height());
    grid->addWidget(key, place / kKeypadColumns, place % kKeypadColumns, 1, columns);
    return key;
  };

  for (int place = 0; place < kKeypadDigits; ++place) {
    TXPButton* key = digits_.emplace_back(add_key(place, 1));
    connect(key, &TXPButton::clicked, this, [this, key] {
      // Moves the cursor to the end and drops a selection, so keys append wherever the user has
      // clicked in the field.
      password_.end(false);
      if (password_.text().size() < kLongestKeyedPassword) password_.insert(key->text());
    });
  }
  // Place 10 is row 3, column 1, so the wide key fills the row beside the last digit.
  TXPButton* back = add_key(kKeypadDigits, 2);
  back->setText("←退格");
  connect(back, &TXPButton::clicked, this, [this] {
    password_.end(false);
    password_.backspace();
  });
  connect(&password, &TXPEdit::OnExit, this, &QWidget::hide);
  hide();
}

void LoginKeypad::Shuffle() {
  // The pointers are mixed while the keys stay in the grid; afterwards digits_ is in order of
  // digit and not of place.
  std::ranges::shuffle(digits_, *QRandomGenerator::system());
  for (int digit = 0; digit < kKeypadDigits; ++digit) {
    digits_[digit]->setText(QString::number(digit));
  }
}

void LoginKeypad::ShowBeside(const QWidget& form) {
  // Gives the size that the next lines reckon with, as the keypad may not have been shown yet.
  adjustSize();
  move(std::min(form.geometry().right() + 2 * kKeypadMargin, parentWidget()->width() - width()),
       form.geometry().center().y() - height() / 2);
  password_.setFocus();
  raise();
  show();
}

void LoginKeypad::paintEvent(QPaintEvent*) {
  Canvas(this).Box(rect(), Color::kWhite, kFieldBorder);
}

}  // namespace vexa
