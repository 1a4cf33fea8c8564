#include "quote/grid/table_printing.h"

#include <algorithm>

#include <QScopedValueRollback>
#include <QWidget>

#include "core/settings/theme.h"
#include "platform/gui/paint/image.h"
#include "platform/gui/print_job.h"
#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "platform/os/prompt.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

constexpr int kMarginDivisor = 20;
constexpr int kNoteHeight = 48;
constexpr int kNoteRise = 56;
constexpr int kQuarterTurn = 90;
// The soft edges of text print black too. At the screen's density they would clog the characters.
constexpr int kPictureDensity = 4;

std::vector<QRgb> PaperColors(bool rotated) {
  using enum ThemeColor;
  std::vector<QRgb> colors;
  for (const ThemeColor role :
       {kTableBackground, kHeaderBackground, kEvenRowBackground, kSelectedRowBackground}) {
    colors.push_back(ToQColor(ThemeColors[role]).rgb());
  }
  if (rotated) colors.push_back(ToQColor(Color::kButtonFace).rgb());
  return colors;
}

// A flash would print as a black block, over the very price that has just changed.
void RenderWithoutFlashes(QWidget& view, QImage& picture) {
  using enum ThemeColor;
  const QScopedValueRollback fill(ThemeColors[kFlashBackground], ThemeColors[kTableBackground]);
  const QScopedValueRollback text(ThemeColors[kFlashText], ThemeColors[kLevel]);
  view.render(&picture);
}

bool PrintPage(PrintJob& job, QWidget& view) {
  if (!job.BeginDoc()) return false;
  const PicturePlace place = PlacePicture(job.PageSize(), view.size());
  const QImage picture = TwoColorPicture(view, place.rotated);
  Canvas& canvas = job.canvas();
  canvas.SetFont(Font(u"宋体", kNoteHeight));
  canvas.Text(place.rect.left, place.rect.top - kNoteRise, Format("(C) %d", ChinaNow().year),
              Color::kBlack);
  canvas.Frame(place.rect.Inset(-1), Color::kBlack);
  canvas.StretchImage(place.rect, picture);
  return job.EndDoc() && !picture.isNull();
}

}  // namespace

void PrintTablePicture(QWidget& view) {
  const ModalScope modal;
  const std::unique_ptr<PrintJob> job = PrintJob::Ask(&view);
  if (job && !PrintPage(*job, view)) ShowError("资源不足，无法打印。  ", "提示");
}

PicturePlace PlacePicture(QSize page, QSize window) {
  const QPoint margin(page.width() / kMarginDivisor, page.height() / kMarginDivisor);
  const QSize room = page - 2 * QSize(margin.x(), margin.y());
  const auto leaning = [](QSize size) { return qint64{size.width()} - size.height(); };
  const bool rotated = leaning(room) * leaning(window) < 0;
  const QSize size = (rotated ? window.transposed() : window).scaled(room, Qt::KeepAspectRatio);
  return {rotated, Rect(margin, size - QSize(1, 1))};
}

QImage TwoColorPicture(QWidget& view, bool rotated) {
  QImage picture = MakeImage(view.size(), Color::kBlack, kPictureDensity);
  if (picture.isNull()) return picture;
  RenderWithoutFlashes(view, picture);
  picture.setDevicePixelRatio(1);

  const std::vector<QRgb> paper = PaperColors(rotated);
  const QRgb white = ToQColor(Color::kWhite).rgb();
  const QRgb black = ToQColor(Color::kBlack).rgb();
  for (int y = 0; y < picture.height(); ++y) {
    for (QRgb& pixel : std::span(reinterpret_cast<QRgb*>(picture.scanLine(y)), picture.width())) {
      pixel = std::ranges::find(paper, pixel) != paper.end() ? white : black;
    }
  }
  if (rotated) picture = picture.transformed(QTransform().rotate(kQuarterTurn));
  return picture.convertToFormat(QImage::Format_Mono, Qt::ThresholdDither);
}

}  // namespace vexa
