// One printed document.
#pragma once

#include <functional>
#include <memory>

#include <QSize>

#include "platform/gui/paint/canvas.h"

class QPrinter;
class QWidget;

namespace vexa {

class PrintJob {
 public:
  // Printer units are the same on every printer.
  static constexpr int kUnitsPerInch = 600;

  // Shows the print dialog; null when the user cancels it.
  static std::unique_ptr<PrintJob> Ask(QWidget* owner);

  // Draws the whole document on another thread, as the printer takes its time. One follows the
  // other.
  static void Start(std::unique_ptr<PrintJob> job, std::function<void(PrintJob&)> draw);
  // For the end of the process, which would cut them short.
  static void AwaitAll();

  // A font that is `points` high on paper.
  static Font PointFont(QStringView face, int points, int flags = 0);

  explicit PrintJob(std::unique_ptr<QPrinter> printer);
  ~PrintJob();

  // False when the document cannot be opened. Drawing is possible only between this and EndDoc.
  [[nodiscard]] bool BeginDoc();
  [[nodiscard]] bool NewPage();
  [[nodiscard]] bool EndDoc();

  // The printable area, in printer units.
  QSize PageSize() const;
  Canvas& canvas() { return *canvas_; }

 private:
  std::unique_ptr<QPrinter> printer_;
  std::unique_ptr<Canvas> canvas_;
};

}  // namespace vexa
