#include "platform/gui/print_job.h"

#include <QLineEdit>
#include <QPrintDialog>
#include <QPrinter>
#include <QSemaphore>
#include <QThreadPool>

#include "platform/gui/file_dialog.h"
#include "platform/gui/modal.h"

namespace vexa {
namespace {

constexpr int kPointsPerInch = 72;

// Its one thread stays, as the fonts do that it draws with.
QThreadPool& PrintThread() {
  static auto* const thread = [] {
    auto* pool = new QThreadPool;
    pool->setMaxThreadCount(1);
    pool->setExpiryTimeout(-1);
    return pool;
  }();
  return *thread;
}

}  // namespace

std::unique_ptr<PrintJob> PrintJob::Ask(QWidget* owner) {
  auto printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
  auto* dialog = new QPrintDialog(printer.get(), owner);
  // Naming the file through the printer would also choose a PDF over the default printer.
  if (auto* file = dialog->findChild<QLineEdit*>("filename")) {
    file->setText(DocumentsFolder() + "/print.pdf");
  }
  if (RunModal(dialog) != QDialog::Accepted) return nullptr;
  return std::make_unique<PrintJob>(std::move(printer));
}

void PrintJob::Start(std::unique_ptr<PrintJob> job, std::function<void(PrintJob&)> draw) {
  PrintThread().start(
      [job = std::shared_ptr(std::move(job)), draw = std::move(draw)] { draw(*job); });
}

void PrintJob::AwaitAll() {
  constexpr int kPatience = 60'000;  // A printer may have gone.
  const auto last = std::make_shared<QSemaphore>();
  PrintThread().start([last] { last->release(); });
  last->tryAcquire(1, kPatience);
}

Font PrintJob::PointFont(QStringView face, int points, int flags) {
  return {face, -points * kUnitsPerInch / kPointsPerInch, flags};
}

PrintJob::PrintJob(std::unique_ptr<QPrinter> printer) : printer_(std::move(printer)) {
  printer_->setResolution(kUnitsPerInch);
}

PrintJob::~PrintJob() = default;

bool PrintJob::BeginDoc() {
  canvas_ = std::make_unique<Canvas>(printer_.get());
  return canvas_->painter().isActive();
}

bool PrintJob::NewPage() { return printer_->newPage(); }

bool PrintJob::EndDoc() {
  const bool ended = canvas_ && canvas_->painter().isActive() && canvas_->painter().end();
  canvas_.reset();
  return ended && printer_->printerState() != QPrinter::Error;
}

QSize PrintJob::PageSize() const { return {printer_->width(), printer_->height()}; }

}  // namespace vexa
