/*
 * Runs programs on a private X server and watches them through its screen, its keyboard and the
 * system's process figures. The server keeps its screen in a file that is mapped into memory, so
 * looking for a colour reads the live pixels without asking the server. Keys and focus go through
 * short runs of xdotool, whose output is the answer. The server has to report its display before
 * the file is mapped or another program starts, since they all share the environment that names
 * that display.
 */
#include "benchmarks/shell/virtual_desktop.h"

#include <algorithm>
#include <span>

#include "support/platform/waiting.h"

namespace vexa {
namespace {

// A patch is at least this wide and this high.
constexpr int kPatchWidth = 30;
// Shows looks at each eighth line only, and a patch of this height is sure to cross one of them.
constexpr int kPatchHeight = 8;
constexpr double kKilobytesPerMegabyte = 1024;
// In milliseconds, for each wait for output in ReadLine.
constexpr int kPatience = 120'000;

// It keeps its screen in a file there, and writes the number of its display when it is ready.
QStringList ServerArguments(QSize size, const QString& folder) {
  // The default size gives 1366x768x24. Descriptor 1 for the display number is the output that
  // ReadLine reads, and -noreset keeps the server going when its last client leaves.
  const QString screen = QString("%1x%2x24").arg(size.width()).arg(size.height());
  return {"-displayfd", "1",    "-screen",   "0",   screen,
          "-fbdir",     folder, "-nolisten", "tcp", "-noreset"};
}

}  // namespace

Program::Program(const QString& file, const QStringList& arguments,
                 const QProcessEnvironment& setting) {
  process_.setProcessEnvironment(setting);
  process_.setStandardErrorFile(QProcess::nullDevice());
  process_.start(file, arguments);
  if (!process_.waitForStarted()) qFatal("%s did not start.", qPrintable(file));
}

// Asks the program to end and waits; if it is still running after that, the destructor of QProcess
// kills it.
Program::~Program() {
  process_.terminate();
  process_.waitForFinished();
}

QByteArray Program::ReadLine() {
  while (!process_.canReadLine()) {
    if (!process_.waitForReadyRead(kPatience))
      qFatal("%s is silent.", qPrintable(process_.program()));
  }
  return process_.readLine().trimmed();
}

QByteArray Program::AwaitEnd() {
  process_.waitForFinished();
  // The state is asked because waitForFinished also returns false for a program that had ended
  // before the call.
  if (process_.state() != QProcess::NotRunning) {
    qFatal("%s did not end.", qPrintable(process_.program()));
  }
  return process_.readAll().trimmed();
}

// Finds the word after the field's name: with "VmRSS: 51200 kB" the result is 50. A program that
// has ended has no such field, which is fatal here.
double Program::Megabytes(const QByteArray& field) const {
  QFile status(QString("/proc/%1/status").arg(process_.processId()));
  const QByteArrayList words =
      status.open(QFile::ReadOnly) ? status.readAll().simplified().split(' ') : QByteArrayList();
  if (!words.contains(field)) qFatal("%s has ended.", qPrintable(process_.program()));
  return words[words.indexOf(field) + 1].toDouble() / kKilobytesPerMegabyte;
}

// The server starts from the members above it, so folder_ and setting_ must stay declared before
// server_. On the way down the window manager ends first, then the server, and the folder is
// removed last.
VirtualDesktop::VirtualDesktop(QSize size)
    : size_(size),
      server_("Xvfb", ServerArguments(size, folder_.path()), setting_),
      screen_file_(folder_.filePath("Xvfb_screen0")) {
  // Blocks until the server is ready; an answer of 5 becomes ":5".
  setting_.insert("DISPLAY", ":" + server_.ReadLine());
  setting_.insert("QT_QPA_PLATFORM", "xcb");
  setting_.insert("TZ", "Asia/Shanghai");
  setting_.insert("HOME", folder_.path());

  // The pixels come last, after a header and a palette.
  const qint64 bytes = qint64{sizeof(QRgb)} * size.width() * size.height();
  if (screen_file_.open(QFile::ReadOnly)) {
    // Counting back from the end avoids reading the header. The default size takes 4 * 1366 * 768
    // = 4196352 bytes.
    pixels_ = reinterpret_cast<const QRgb*>(screen_file_.map(screen_file_.size() - bytes, bytes));
  }
  if (!pixels_) qFatal("The screen cannot be read.");

  window_manager_.emplace("openbox", QStringList("--sm-disable"), setting_);
  // Without a window manager this question gets no answer, so the first output shows that it is at
  // work.
  if (!WaitUntil([&] { return !Xdotool({"get_num_desktops"}).isEmpty(); })) {
    qFatal("The window manager did not start.");
  }
}

Program VirtualDesktop::Start(const QString& file, const QStringList& arguments) const {
  return {file, arguments, setting_};
}

void VirtualDesktop::PressKeys(const QStringList& keys) const {
  Xdotool(QStringList{"key", "--delay", "1"} + keys);
}

void VirtualDesktop::AwaitFocus(const QString& window_title) const {
  const auto has_focus = [&] {
    return QString::fromUtf8(Xdotool({"getwindowfocus", "getwindowname"})) == window_title;
  };
  if (!WaitUntil(has_focus)) qFatal("%s did not get the keyboard.", qUtf8Printable(window_title));
}

void VirtualDesktop::AwaitColor(const QColor& color, bool shown) const {
  if (WaitUntil([&] { return Shows(color) == shown; })) return;
  qFatal("The colour %s did not %s.", qPrintable(color.name()), shown ? "show" : "vanish");
}

QByteArray VirtualDesktop::Xdotool(const QStringList& arguments) const {
  return Start("xdotool", arguments).AwaitEnd();
}

// Looks for kPatchWidth pixels of the colour side by side. The top byte of each is masked off on
// both sides, since it holds no colour.
bool VirtualDesktop::Shows(const QColor& color) const {
  const QRgb wanted = color.rgb() & RGB_MASK;
  const auto without_padding = [](QRgb pixel) { return pixel & RGB_MASK; };
  for (int y = 0; y < size_.height(); y += kPatchHeight) {
    const std::span line(pixels_ + y * size_.width(), size_.width());
    if (!std::ranges::search_n(line, kPatchWidth, wanted, {}, without_padding).empty()) return true;
  }
  return false;
}

}  // namespace vexa
