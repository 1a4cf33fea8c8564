// A text field whose face is a picture for each state, as on the login window.
#pragma once

#include "platform/os/color.h"
#include "ui/controls/edits/xp_edit.h"
#include "ui/controls/image_list.h"

namespace vexa {

class TXPImgEdit : public TXPEdit {
  Q_OBJECT

 public:
  explicit TXPImgEdit(QWidget* parent = nullptr);

  // Without pictures the field shows nothing at all.
  void SetImages(ImageList images);
  void SetImageNormal(int index) { SetImage(normal_image_, index); }
  void SetImageHover(int index) { SetImage(hover_image_, index); }
  void SetImageDisable(int index) { SetImage(disable_image_, index); }
  void SetImageEditting(int index) { SetImage(editing_image_, index); }

  // Where on the picture the text begins.
  void SetClientRectLeft(int left) { setTextMargins(left, textMargins().top(), 0, 0); }
  void SetClientRectTop(int top);

  void SetHighlightTextColor(Color color) { SetColor(QPalette::HighlightedText, color); }
  void SetHighlightBKColor(Color color) { SetColor(QPalette::Highlight, color); }

  QSize sizeHint() const override { return images_.Size(); }

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  void SetImage(int& slot, int index);
  void SetColor(QPalette::ColorRole role, Color color);
  int CurrentImage() const;

  ImageList images_;
  int normal_image_ = 0;
  int hover_image_ = 0;
  int disable_image_ = 0;
  int editing_image_ = 0;
};

}  // namespace vexa
