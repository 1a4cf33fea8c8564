// Pictures of one size that controls refer to by index: the faces of a button, tool-bar icons.
#pragma once

#include <vector>

#include <QImage>

#include "platform/os/color.h"

namespace vexa {

class Canvas;

class ImageList {
 public:
  ImageList() = default;
  explicit ImageList(std::vector<QImage> images) : images_(std::move(images)) {}

  // Cuts up a picture of images side by side, in which `mask` is transparent.
  static ImageList FromStrip(const QImage& strip, QSize image_size, Color mask);

  int Count() const { return static_cast<int>(images_.size()); }
  // In logical pixels.
  QSize Size() const;

  // Returns the new image's index.
  int Add(QImage image);

  // An index outside the list has a null image, replaces nothing and draws nothing.
  QImage Image(int index) const;
  void Replace(int index, QImage image);
  void Draw(Canvas& canvas, QPoint top_left, int index) const;

 private:
  bool Has(int index) const { return index >= 0 && index < Count(); }

  std::vector<QImage> images_;
};

}  // namespace vexa
