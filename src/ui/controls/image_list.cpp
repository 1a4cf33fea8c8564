/*
 * Keeps images by index and cuts them from a strip, from left to right. Access by index goes
 * through Has, so a wrong index does no harm.
 */
#include "ui/controls/image_list.h"

#include "platform/gui/paint/canvas.h"
#include "platform/gui/paint/image.h"

namespace vexa {

ImageList ImageList::FromStrip(const QImage& strip, QSize image_size, Color mask) {
  ImageList list;
  // A width of 0 would keep the loop below from ending.
  if (image_size.isEmpty()) return list;
  const QImage masked = Masked(strip, mask);
  const int width = image_size.width();
  // A remainder narrower than an image is dropped: 50 pixels at a width of 16 give three.
  for (int x = 0; x + width <= ImageSize(strip).width(); x += width) {
    list.Add(ImagePart(masked, {QPoint(x, 0), image_size}));
  }
  return list;
}

QSize ImageList::Size() const { return ImageSize(Image(0)); }

int ImageList::Add(QImage image) {
  images_.push_back(std::move(image));
  return Count() - 1;
}

QImage ImageList::Image(int index) const { return Has(index) ? images_[index] : QImage(); }

void ImageList::Replace(int index, QImage image) {
  if (Has(index)) images_[index] = std::move(image);
}

void ImageList::Draw(Canvas& canvas, QPoint top_left, int index) const {
  canvas.Image(top_left, Image(index));
}

}  // namespace vexa
