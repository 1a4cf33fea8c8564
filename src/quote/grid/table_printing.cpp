#include "quote/grid/table_printing.h"

#include <QScopedValueRollback>
#include <QWidget>

#include "core/settings/theme.h"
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

bool PrintPage(PrintJob& job, QWidget& view, const TablePrintOptions& options) {
  if (!job.BeginDoc()) return false;
  const PicturePlace place = PlacePicture(job.PageSize(), view.size());
  const QImage picture = TwoColorPicture(view, place.rotated, options.own_backgrounds);
  Canvas& canvas = job.canvas();
  if (options.copyright_note) {
    canvas.SetFont(Font(u"宋体", kNoteHeight));
    canvas.Text(place.rect.left, place.rect.top - kNoteRise, Format("(C) %d", ChinaNow().year),
                Color::kBlack);
  }
  canvas.Frame(place.rect.Inset(-1), Color::kBlack);
  canvas.StretchImage(place.rect, picture);
  return job.EndDoc() && !picture.isNull();
}

}  // namespace

void PrintTablePicture(QWidget& view, const TablePrintOptions& options) {
  const ModalScope modal;
  const std::unique_ptr<PrintJob> job = PrintJob::Ask(&view);
  if (job && !PrintPage(*job, view, options)) ShowError("资源不足，无法打印。  ", "提示");
}

QImage TwoColorPicture(QWidget& view, bool rotated, std::span<const Color> own_backgrounds) {
  using enum ThemeColor;
  std::vector<Color> paper = {ThemeColors[kTableBackground], ThemeColors[kHeaderBackground],
                              ThemeColors[kEvenRowBackground], ThemeColors[kSelectedRowBackground]};
  paper.insert(paper.end(), own_backgrounds.begin(), own_backgrounds.end());
  if (rotated) paper.push_back(Color::kButtonFace);
  // A flash would print as a black block, over the very price that has just changed.
  const QScopedValueRollback fill(ThemeColors[kFlashBackground], ThemeColors[kTableBackground]);
  const QScopedValueRollback text(ThemeColors[kFlashText], ThemeColors[kLevel]);
  const TabStripsOnPaper plain_tabs;
  return PaperPicture(view, paper, rotated);
}

}  // namespace vexa
