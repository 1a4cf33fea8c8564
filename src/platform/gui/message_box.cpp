#include "platform/gui/message_box.h"

#include <algorithm>
#include <vector>

#include <QApplication>
#include <QGridLayout>
#include <QLabel>
#include <QMessageBox>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QTimer>

#include "platform/gui/free_place.h"
#include "platform/gui/held_keys.h"
#include "platform/gui/modal.h"
#include "platform/gui/paint/canvas.h"

namespace vexa {
namespace {

struct Choice {
  Answer answer;
  QMessageBox::StandardButton button;
  QStringView caption;
};

constexpr Choice kChoices[] = {
    {Answer::kYes, QMessageBox::Yes, u"是(&Y)"},
    {Answer::kNo, QMessageBox::No, u"否(&N)"},
    {Answer::kOk, QMessageBox::Ok, u"确定"},
    {Answer::kCancel, QMessageBox::Cancel, u"取消"},
};

// In the order shown. The last one is also what Escape and the close button answer.
std::vector<Answer> AnswersOf(PromptButtons buttons) {
  switch (buttons) {
    case PromptButtons::kOkCancel:
      return {Answer::kOk, Answer::kCancel};
    case PromptButtons::kYesNo:
      return {Answer::kYes, Answer::kNo};
    case PromptButtons::kYesNoCancel:
      return {Answer::kYes, Answer::kNo, Answer::kCancel};
    default:
      return {Answer::kOk};
  }
}

// A sign on a disc.
struct Badge {
  PromptIcon icon;
  Color color;
  QStringView sign;
};

constexpr int kBadgeSize = 32;
constexpr int kSignHeight = 22;
constexpr Badge kBadges[] = {
    {PromptIcon::kInformation, Rgb(36, 104, 200), u"i"},
    {PromptIcon::kQuestion, Rgb(36, 104, 200), u"?"},
    {PromptIcon::kWarning, Rgb(232, 150, 12), u"!"},
    {PromptIcon::kError, Rgb(217, 38, 44), u"×"},
};

QPixmap PictureOf(PromptIcon icon, qreal pixel_ratio) {
  const auto* badge = std::ranges::find(kBadges, icon, &Badge::icon);
  if (badge == std::end(kBadges)) return {};
  const Rect disc(0, 0, kBadgeSize, kBadgeSize);
  QPixmap picture(disc.Size() * pixel_ratio);
  picture.setDevicePixelRatio(pixel_ratio);
  picture.fill(Qt::transparent);
  {
    Canvas canvas(&picture);
    canvas.Ellipse(disc, Pen::Smooth(badge->color), badge->color);
    canvas.SetFont(Font(u"Arial", -kSignHeight, kFontBold));
    canvas.Text(disc.Moved(0, 1), badge->sign, Color::kWhite, kTextCenter);
  }
  return picture;
}

QPushButton* AddButton(QMessageBox& box, Answer answer) {
  const Choice& choice = *std::ranges::find(kChoices, answer, &Choice::answer);
  QPushButton* button = box.addButton(choice.button);
  button->setText(choice.caption.toString());
  return button;
}

// A question opens clear of the pointer, or a quick series of clicks would answer it unread, and of
// what trades, where the next click may already be aimed. One that is not modal has come unasked,
// and already has its place.
class PromptBox : public QMessageBox {
 public:
  using QMessageBox::QMessageBox;

 protected:
  void showEvent(QShowEvent* event) override {
    QMessageBox::showEvent(event);
    if (isModal() && buttons().size() > 1) move(FreePlaceNear(pos(), *this));
  }

  // Qt presses 是(&Y) at a mere y, with which a code may begin that was meant for a field.
  void keyPressEvent(QKeyEvent* event) override {
    const bool letter = !event->text().isEmpty() && event->text().front().isLetter();
    if (letter && !(event->modifiers() & Qt::AltModifier)) return;
    QMessageBox::keyPressEvent(event);
  }
};

// The window manager cuts a caption that does not fit beside its buttons.
void MakeRoomForCaption(QMessageBox& box) {
  constexpr int kWindowButtonsWidth = 150;
  const int width = box.fontMetrics().horizontalAdvance(box.windowTitle()) + kWindowButtonsWidth;
  auto* grid = qobject_cast<QGridLayout*>(box.layout());
  grid->addItem(new QSpacerItem(width, 0), grid->rowCount(), 0, 1, grid->columnCount());
}

QWidget* FrontWindow() {
  QWidget* modal = QApplication::activeModalWidget();
  return modal != nullptr ? modal : HeldKeys::WindowInUse();
}

// Wide enough for the box to wrap the lines, as it does above 500 pixels.
constexpr QSize kScrollingText(520, 360);

bool IsTooLong(const QMessageBox& box, const QString& text) {
  const QRect room(0, 0, kScrollingText.width(), kScrollingText.height());
  return box.fontMetrics().boundingRect(room, Qt::TextWordWrap, text).height() > room.height();
}

void LetTextScroll(QMessageBox& box) {
  auto* label = box.findChild<QLabel*>("qt_msgbox_label");
  auto* grid = qobject_cast<QGridLayout*>(box.layout());
  if (!label || !grid || box.findChild<QScrollArea*>()) return;
  auto* area = new QScrollArea;
  area->setFrameShape(QFrame::NoFrame);
  area->setMinimumSize(kScrollingText);
  delete grid->replaceWidget(label, area);
  label->setAlignment(Qt::AlignLeft | Qt::AlignTop);
  area->setWidgetResizable(true);
  area->setWidget(label);
}

// The notice that is open. What comes meanwhile is added below it, in order and up to a length, so
// that no server can bury the screen.
QPointer<QMessageBox> open_notice;
constexpr qsizetype kLongestJoinedText = 10'000;
constexpr std::chrono::milliseconds kTimeToSeeMore{500};

void JoinOpenNotice(const QString& text) {
  QMessageBox& box = *open_notice;
  if (box.text().size() > kLongestJoinedText) return;
  SetBoxText(box, box.text() + "\n\n" + text);
  if (const auto* area = box.findChild<QScrollArea*>()) {
    static QMetaObject::Connection to_the_new_text;
    QObject::disconnect(to_the_new_text);
    QScrollBar* bar = area->verticalScrollBar();
    to_the_new_text = QObject::connect(bar, &QScrollBar::rangeChanged, bar,
                                       [bar](int, int end) { bar->setValue(end); });
  }
  // An Enter that was meant for the earlier text must not take this one away unread.
  QAbstractButton* ok = box.button(QMessageBox::Ok);
  ok->setEnabled(false);
  QTimer::singleShot(kTimeToSeeMore, ok, [ok] {
    ok->setEnabled(true);
    ok->setFocus();
  });
}

}  // namespace

QMessageBox* NewMessageBox(const QString& caption) {
  auto* box = new PromptBox(QMessageBox::NoIcon, caption, {}, {}, FrontWindow());
  // Texts quote servers, whose words must not be taken for markup.
  box->setTextFormat(Qt::PlainText);
  box->setWindowFlag(Qt::WindowStaysOnTopHint);
  return box;
}

void SetBoxText(QMessageBox& box, const QString& text) {
  if (IsTooLong(box, text)) LetTextScroll(box);
  box.setText(text);
}

QMessageBox* NewPromptBox(const Prompt& prompt) {
  QMessageBox* box = NewMessageBox(prompt.caption);
  box->setIconPixmap(PictureOf(prompt.icon, box->devicePixelRatio()));
  for (int index = 0; const Answer answer : AnswersOf(prompt.buttons)) {
    QPushButton* button = AddButton(*box, answer);
    box->setEscapeButton(button);
    if (index++ == prompt.default_button) box->setDefaultButton(button);
  }
  SetBoxText(*box, prompt.text);
  MakeRoomForCaption(*box);
  return box;
}

Answer ShowMessageBox(const Prompt& prompt) {
  const bool is_notice = prompt.buttons == PromptButtons::kOk;
  if (is_notice && open_notice) {
    JoinOpenNotice(prompt.text);
    return Answer::kOk;
  }
  QMessageBox* box = NewPromptBox(prompt);
  if (is_notice) open_notice = box;
  const int button = RunModal(box);
  const auto* pressed = std::ranges::find(kChoices, button, &Choice::button);
  return pressed != std::end(kChoices) ? pressed->answer : AnswersOf(prompt.buttons).back();
}

}  // namespace vexa
