/*
 * Printing has two stages: the view is first captured as a picture together with the list of
 * colours that count as paper, and a print job then draws that picture on its page from a
 * callback. The placement worked out from the page and view sizes sets density, rotation and
 * target rectangle for both stages. Global theme colours are swapped during the capture and put
 * back when it returns.
 */
#include "quote/grid/table_printing.h"

#include <QScopedValueRollback>
#include <QWidget>

#include "core/settings/theme.h"
#include "platform/gui/paint/image.h"
#include "platform/gui/print_job.h"
#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "platform/os/prompt.h"
#include "quote/tabs/tab_strip_look.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

constexpr int kNoteHeight = 48;
constexpr int kNoteRise = 56;

bool PrintPage(PrintJob& job, const QImage& picture, const Rect& place, bool copyright_note) {
  if (!job.BeginDoc()) return false;
  Canvas& canvas = job.canvas();
  if (copyright_note) {
    canvas.SetFont(Font(u"宋体", kNoteHeight));
    canvas.Text(place.left, place.top - kNoteRise, Format("(C) %d", ChinaNow().year),
                Color::kBlack);
  }
  // The frame lies one unit outside the picture, so that the picture drawn next does not cover it.
  canvas.Frame(place.Inset(-1), Color::kBlack);
  canvas.StretchImage(place, picture);
  // EndDoc comes first, so that a begun document is also ended when the picture is null, which
  // still counts as a failure.
  return job.EndDoc() && !picture.isNull();
}

}  // namespace

void PrintTablePicture(QWidget& view, const TablePrintOptions& options) {
  const ModalScope modal;
  std::unique_ptr<PrintJob> job = PrintJob::Ask(&view);
  if (!job) return;
  const PicturePlace place = PlacePicture(job->PageSize(), view.size());
  QImage sheet = AwaitImage(view.size(), Color::kWhite, place.density);
  const PaperPicture picture =
      PictureOfTable(view, std::move(sheet), place.rotated, options.own_backgrounds);
  // Captured by value, since the picture and the place are locals of this function and the options
  // belong to the caller.
  PrintJob::Start(std::move(job), [=, note = options.copyright_note](PrintJob& job) {
    if (PrintPage(job, picture.InBlackAndWhite(), place.rect, note)) return;
    ShowError("资源不足，无法打印。  ", "提示");
  });
}

PaperPicture PictureOfTable(QWidget& view, QImage sheet, bool rotated,
                            const std::vector<Color>& own_backgrounds) {
  using enum ThemeColor;
  // The flash background needs no entry here, because below it becomes the table background, which
  // is listed.
  std::vector<Color> paper = {ThemeColors[kTableBackground], ThemeColors[kHeaderBackground],
                              ThemeColors[kEvenRowBackground], ThemeColors[kSelectedRowBackground]};
  paper.insert(paper.end(), own_backgrounds.begin(), own_backgrounds.end());
  if (rotated) paper.push_back(Color::kButtonFace);
  // A flash would print as a black block, over the very price that has just changed.
  const QScopedValueRollback fill(ThemeColors[kFlashBackground], ThemeColors[kTableBackground]);
  const QScopedValueRollback text(ThemeColors[kFlashText], ThemeColors[kLevel]);
  const TabStripsOnPaper plain_tabs;
  // The result is built before the guards above are destroyed, so it is made with the swapped
  // colours.
  return {view, std::move(sheet), std::move(paper), rotated};
}

}  // namespace vexa
