/*
 * Prints text lines under a short head with the year and a rule. The printer is asked for first;
 * the drawing is then handed to PrintJob::Start as a task that owns copies of the lines and the
 * page choice, so the caller's list need not outlive the call.
 */
#include "quote/news/list/news_printing.h"

#include "platform/gui/print_job.h"
#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "platform/os/prompt.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

constexpr int kPrintedMargin = 200;
constexpr int kFontPoints = 9;
constexpr int kRuleLength = 41;
constexpr double kPrintedLineSpacing = 1.2;

bool PrintLines(PrintJob& job, const QStringList& lines, PrintedPages pages) {
  Canvas& canvas = job.canvas();
  canvas.SetFont(PrintJob::PointFont(u"宋体", kFontPoints));
  const QSize page = job.PageSize();
  // At least 1, as the width is a divisor below.
  const int width = std::max(page.width() - kPrintedMargin, 1);
  int y = kPrintedMargin;
  for (const QString& line : lines) {
    // Estimates the wrapped height. Text 2500 wide in a width of 1000 has 2 breaks; with a text
    // height of 100 it gets (2 + 1.2) * 100 = 320.
    const int breaks = canvas.TextWidth(line) / width;
    const int height = static_cast<int>((breaks + kPrintedLineSpacing) * canvas.TextHeight());
    // Checked before drawing, so that a line moves to the next page as a whole. Stopping after the
    // first page still counts as success, and the document is ended normally.
    if (y + height > page.height() - kPrintedMargin) {
      if (pages == PrintedPages::kFirst) break;
      if (!job.NewPage()) return false;
      y = kPrintedMargin;
    }
    canvas.Text({kPrintedMargin, y, page.width(), y + height}, line, Color::kBlack,
                kTextWrap | kTextNoClip);
    y += height;
  }
  return true;
}

}  // namespace

void PrintNews(QWidget& owner, const QStringList& lines, PrintedPages pages) {
  const ModalScope modal;
  std::unique_ptr<PrintJob> job = PrintJob::Ask(&owner);
  if (!job) return;
  const QStringList head = {Format("(C) %u", ChinaNow().year), QString(kRuleLength, u'-')};
  PrintJob::Start(std::move(job), [all = head + lines, pages](PrintJob& job) {
    // The first step that fails skips the rest and leads to the message.
    if (job.BeginDoc() && PrintLines(job, all, pages) && job.EndDoc()) return;
    ShowError("资源不足，无法打印。  ", "提示");
  });
}

}  // namespace vexa
