#include "dialogs/capture/capture_dialog.h"

#include <QGuiApplication>
#include <QMouseEvent>
#include <QScreen>

#include "dialogs/capture/picture_file.h"
#include "platform/gui/paint/image.h"
#include "platform/os/prompt.h"
#include "ui/layout/dialog.h"

namespace vexa {
namespace {

constexpr QSize kPanelSize{247, 99};
constexpr int kPanelMargin = 4;
constexpr int kPanelFontHeight = -12;

}  // namespace

QImage TCaptureDlg::CaptureScreen(QWidget& window) {
  QScreen* screen = QGuiApplication::primaryScreen();
  // There the X server gives a picture, too, but a black one.
  const bool is_wayland = qEnvironmentVariableIsSet("WAYLAND_DISPLAY");
  QImage picture = is_wayland ? QImage() : screen->grabWindow().toImage();
  if (!picture.isNull()) return picture;
  picture = MakeImage(window, screen->size());
  Canvas(&picture).Image(window.geometry().topLeft() - screen->geometry().topLeft(),
                         window.grab().toImage());
  return picture;
}

TCaptureDlg::TCaptureDlg(QWidget* owner, QImage screen)
    : QDialog(owner, Qt::Dialog | Qt::FramelessWindowHint),
      screen_(std::move(screen)),
      status_panel_(Named("statPanel", new QWidget(this))),
      pointer_x_(Named("pX", MakeLabel(u"0"))),
      pointer_y_(Named("pY", MakeLabel(u"0"))) {
  Named("CaptureDlg", this);
  setAttribute(Qt::WA_OpaquePaintEvent);
  setMouseTracking(true);
  setCursor(Qt::CrossCursor);
  setGeometry(QGuiApplication::primaryScreen()->geometry());
  setWindowState(Qt::WindowFullScreen);
  MakeStatusPanel();
}

QPoint TCaptureDlg::Corner() const {
  return mapToGlobal(QPoint()) - QGuiApplication::primaryScreen()->geometry().topLeft();
}

void TCaptureDlg::MakeStatusPanel() {
  SetContent(status_panel_,
             Column({
                 u"按下鼠标左键并移动，可选择截图范围。",
                 Grow(MakeNote(u"截图框出现后，拖动边框可调整其大小。双击鼠标左键保存图片，按下 "
                               u"“ESC”键或鼠标右键放弃。")),
                 Row({u"当前鼠标位置：X=", pointer_x_, u"Y=", pointer_y_}),
             }),
             kPanelMargin);
  status_panel_->setFont(Font(u"宋体", kPanelFontHeight).ToQFont());
  SetBackground(*status_panel_, Color::kHighlight);
  SetTextColor(*status_panel_, Color::kWhite);
  status_panel_->setAttribute(Qt::WA_TransparentForMouseEvents);
  status_panel_->resize(
      kPanelSize.expandedTo({0, status_panel_->heightForWidth(kPanelSize.width())}));
}

void TCaptureDlg::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  canvas.Image(-Corner(), screen_);
  const Rect& outline = selection_.outline();
  if (outline.Size() != QSize(0, 0)) {
    canvas.Frame(outline.Adjusted(0, 0, 1, 1), Pen::Xor(Color::kWhite));
  }
}

void TCaptureDlg::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return;
  setCursor(selection_.PickEdge(event->pos()));
  ChangeSelection(&CaptureSelection::Press, event->pos());
}

void TCaptureDlg::mouseMoveEvent(QMouseEvent* event) {
  FollowPointer(event->pos());
  if (event->buttons() & Qt::LeftButton) {
    ChangeSelection(&CaptureSelection::Drag, event->pos());
  } else {
    setCursor(selection_.PickEdge(event->pos()));
  }
}

// Closing on the right button's press would hand its release to whatever lies beneath.
void TCaptureDlg::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() == Qt::RightButton) return reject();
  if (event->button() != Qt::LeftButton) return;
  ChangeSelection(&CaptureSelection::Release, event->pos());
  setCursor(Qt::CrossCursor);
}

void TCaptureDlg::mouseDoubleClickEvent(QMouseEvent* event) {
  mousePressEvent(event);
  if (event->button() == Qt::LeftButton && selection_.shown()) SaveSelection();
}

// The panel keeps out of the pointer's way.
void TCaptureDlg::FollowPointer(QPoint point) {
  pointer_x_->setNum(point.x());
  pointer_y_->setNum(point.y());
  const QPoint past_middle = point - Rect(rect()).Center();
  if (past_middle.x() < 0 && past_middle.y() < 0) {
    status_panel_->move(width() - status_panel_->width(), height() - status_panel_->height());
  } else if (past_middle.x() > 0 && past_middle.y() > 0) {
    status_panel_->move(0, 0);
  }
}

void TCaptureDlg::ChangeSelection(void (CaptureSelection::*change)(QPoint), QPoint point) {
  update(selection_.outline().Inset(-1));
  (selection_.*change)(point);
  update(selection_.outline().Inset(-1));
}

void TCaptureDlg::SaveSelection() {
  const Rect inside =
      QRect(selection_.Inside()).translated(Corner()) & QRect({}, ImageSize(screen_));
  const bool has_pixels = !selection_.Inside().IsEmpty() && !inside.IsEmpty();
  const QImage picture =
      has_pixels ? ImagePart(screen_, inside).convertToFormat(QImage::Format_RGB32) : QImage();
  if (picture.isNull()) return ShowError("内存不足，无法保存图片。  ");

  const QPointer<TCaptureDlg> alive(this);
  status_panel_->hide();
  const std::optional<PictureFile> file = AskForPictureFile(*this);
  if (file) SavePicture(picture, *file);
  if (alive) file ? accept() : status_panel_->show();
}

}  // namespace vexa
