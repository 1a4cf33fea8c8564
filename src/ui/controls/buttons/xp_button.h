// The push button: drawn in the XP look, in one flat colour, or from a picture for each state.
#pragma once

#include <QPushButton>

#include "platform/gui/paint/canvas.h"
#include "ui/controls/image_list.h"
#include "ui/style/look.h"

namespace vexa {

// What a button answers its dialog with.
enum class ModalResult { kNone, kOk, kCancel };

// Whether it is an arrow, which a button leaves to what lies around it. Qt would lead the keyboard
// to the next one, where Enter presses what nobody has chosen. In a dialog that is its way.
bool LeavesArrow(const QWidget& button, QKeyEvent& key);

class TXPButton : public QPushButton {
  Q_OBJECT

 public:
  explicit TXPButton(QWidget* parent = nullptr);

  // Pictures as large as the button, in which white is transparent. None: the built-in look.
  void SetImages(const ImageList& images);
  void SetImageNormal(int index) { SetImage(normal_image_, index); }
  void SetImageHover(int index) { SetImage(hover_image_, index); }
  void SetImageDown(int index) { SetImage(down_image_, index); }
  void SetImageDisable(int index) { SetImage(disable_image_, index); }

  // Color::kButtonFace brings the shaded face back. For the caption see SetTextColor.
  void SetFaceColor(Color color);
  Color FaceColor() const { return face_color_; }

  void SetModalResult(ModalResult result) { modal_result_ = result; }
  // Esc clicks the cancel button of a Dialog, as Enter clicks the default one.
  void SetCancel(bool cancel) { cancel_ = cancel; }
  bool IsCancel() const { return cancel_; }

  QSize sizeHint() const override;

 Q_SIGNALS:
  // While connected, it draws the caption in place of the button.
  void OnDrawCaption(Canvas& canvas, const Rect& rect);
  void OnEnter();
  void OnExit();

 protected:
  void paintEvent(QPaintEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  bool HasImages() const { return images_.Count() > 0; }
  void SetImage(int& slot, int index);
  int ImageOf(Look look) const;
  Look CurrentLook() const;
  void DrawCaption(Canvas& canvas);
  void AnswerDialog();

  ImageList images_;
  int normal_image_ = 0;
  int hover_image_ = 0;
  int down_image_ = 0;
  int disable_image_ = 0;
  Color face_color_ = Color::kButtonFace;
  ModalResult modal_result_ = ModalResult::kNone;
  bool cancel_ = false;
};

}  // namespace vexa
