// A display of its own with a window manager, on which real programs are used from outside.
#pragma once

#include <optional>

#include <QColor>
#include <QFile>
#include <QProcess>
#include <QTemporaryDir>

namespace vexa {

// It is ended with its owner. Whatever fails here ends the benchmark.
class Program {
 public:
  Program(const QString& file, const QStringList& arguments, const QProcessEnvironment& setting);
  ~Program();

  QByteArray ReadLine();
  // All that it has written.
  QByteArray AwaitEnd();

  double ResidentMegabytes() const { return Megabytes("VmRSS:"); }
  double PeakResidentMegabytes() const { return Megabytes("VmHWM:"); }

 private:
  double Megabytes(const QByteArray& field) const;

  QProcess process_;
};

class VirtualDesktop {
 public:
  explicit VirtualDesktop(QSize size = {1366, 768});

  Program Start(const QString& file, const QStringList& arguments = {}) const;
  void PressKeys(const QStringList& keys) const;
  void AwaitFocus(const QString& window_title) const;
  // Until a patch of that colour is on the screen, or until none is.
  void AwaitColor(const QColor& color, bool shown = true) const;

 private:
  QByteArray Xdotool(const QStringList& arguments) const;
  bool Shows(const QColor& color) const;

  QSize size_;
  QTemporaryDir folder_;
  QProcessEnvironment setting_ = QProcessEnvironment::systemEnvironment();
  Program server_;
  QFile screen_file_;
  const QRgb* pixels_ = nullptr;
  std::optional<Program> window_manager_;
};

}  // namespace vexa
