#include "views/picture_printing.h"

#include <algorithm>

#include <QWidget>

#include "platform/gui/paint/canvas.h"
#include "platform/gui/paint/image.h"

namespace vexa {
namespace {

constexpr int kMarginDivisor = 20;
constexpr int kQuarterTurn = 90;

}  // namespace

PicturePlace PlacePicture(QSize page, QSize window) {
  const QPoint margin(page.width() / kMarginDivisor, page.height() / kMarginDivisor);
  const QSize room = page - 2 * QSize(margin.x(), margin.y());
  const auto leaning = [](QSize size) { return qint64{size.width()} - size.height(); };
  const bool rotated = leaning(room) * leaning(window) < 0;
  const QSize size = (rotated ? window.transposed() : window).scaled(room, Qt::KeepAspectRatio);
  const int density = (rotated ? size.height() : size.width()) / std::max(window.width(), 1);
  return {rotated, Rect(margin, size - QSize(1, 1)), std::clamp(density, 1, kPictureDensity)};
}

PaperPicture::PaperPicture(QWidget& view, QImage sheet, std::vector<Color> paper, bool rotated,
                           const QRect& left_out)
    : picture_(std::move(sheet)), paper_(std::move(paper)), rotated_(rotated) {
  if (picture_.isNull()) return;
  picture_.fill(ToQColor(paper_.front()));
  view.render(&picture_, {}, QRegion(view.rect()) - left_out);
}

QImage PaperPicture::InBlackAndWhite() const {
  QImage picture = picture_;
  picture.setDevicePixelRatio(1);
  std::vector<QRgb> blanks;
  for (const Color color : paper_) blanks.push_back(ToQColor(color).rgb());
  const QRgb white = ToQColor(Color::kWhite).rgb();
  const QRgb black = ToQColor(Color::kBlack).rgb();
  for (int y = 0; y < picture.height(); ++y) {
    for (QRgb& pixel : std::span(reinterpret_cast<QRgb*>(picture.scanLine(y)), picture.width())) {
      pixel = std::ranges::find(blanks, pixel) != blanks.end() ? white : black;
    }
  }
  if (rotated_) picture = picture.transformed(QTransform().rotate(kQuarterTurn));
  return picture.convertToFormat(QImage::Format_Mono, Qt::ThresholdDither);
}

}  // namespace vexa
