// The check box: the XP box with its green tick, or a picture for each state.
#pragma once

#include <array>

#include <QCheckBox>

#include "ui/controls/image_list.h"
#include "ui/style/look.h"

namespace vexa {

class TXPCheckBox : public QCheckBox {
  Q_OBJECT

 public:
  explicit TXPCheckBox(QWidget* parent = nullptr);

  // None: the built-in look.
  void SetImages(ImageList images);
  void SetImageNormal(int index) { SetImage(false, Look::kNormal, index); }
  void SetImageHover(int index) { SetImage(false, Look::kHot, index); }
  void SetImageDown(int index) { SetImage(false, Look::kPressed, index); }
  void SetImageDisable(int index) { SetImage(false, Look::kDisabled, index); }
  void SetImageChecked(int index) { SetImage(true, Look::kNormal, index); }
  void SetImageCheckedHover(int index) { SetImage(true, Look::kHot, index); }
  void SetImageCheckedDown(int index) { SetImage(true, Look::kPressed, index); }
  void SetImageCheckedDisable(int index) { SetImage(true, Look::kDisabled, index); }

 Q_SIGNALS:
  // The check has changed, whether by the user or from code. `clicked` is the user alone.
  void OnClick();
  void OnEnter();
  void OnExit();

 protected:
  void paintEvent(QPaintEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  int& ImageOf(bool checked, Look look) { return indexes_[checked][static_cast<size_t>(look)]; }
  void SetImage(bool checked, Look look, int index);

  ImageList images_;
  std::array<std::array<int, kLookCount>, 2> indexes_ = {};
};

}  // namespace vexa
