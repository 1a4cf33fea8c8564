#include "shell/commands/outside_programs.h"

#include <QFileInfo>
#include <QWidget>

#include "core/settings/configure_mgr.h"
#include "core/settings/theme.h"
#include "platform/os/format.h"
#include "platform/os/messages.h"
#include "platform/os/process.h"
#include "platform/os/prompt.h"

namespace vexa {
namespace {

constexpr size_t kLongestProgramPath = 259;

QString TradingSetting(const char* key, int number) {
  return ConfigureMgr::GetInstance()
      .GetString(ConfigFile::kTrading, "CONSIGN", FormatGbk(key, number), {}, true)
      .ToQString();
}

}  // namespace

void StartCalculator() {
  if (StartProgram(".\\profcal.exe") || StartProgram("profcal.exe")) return;
  ShowError("无法启动计算器。   ");
}

void StartNetworkDiagnosis() {
  if (!StartProgram(".\\NetDiagtool.exe")) ShowError("无法启动网络诊断工具。   ");
}

void StartColorProgram(QWidget& window) {
  const QStringList arguments = {Format("HWND:%d", window.winId()),
                                 Format("MSG:%d", static_cast<int>(Msg::kStyleChanged)),
                                 Format("THEME:%d", CurrentTheme())};
  const auto reload = [to = FrameHandle()] { Post(to, Msg::kStyleChanged); };
  if (!WatchProgram(".\\usertool.exe", arguments, reload)) ShowError("启动配置程序失败。  ");
}

QString TradingProgramName(int number) { return TradingSetting("Name%d", number); }

void StartTradingProgram(int number) {
  const Path program = TradingSetting("Exe%d", number);
  if (program.empty()) return;
  const Path full_path = QFileInfo(program.Resolve()).absoluteFilePath();
  if (full_path.ToGbk().size() > kLongestProgramPath) {
    ShowError(Format("无法运行下单程序 %s ，安装路径太深。  ", TradingProgramName(number)));
  } else if (!StartProgram(full_path, {}, full_path.Folder())) {
    ShowError(Format("无法运行下单程序 %s 。  ", TradingProgramName(number)));
  }
}

}  // namespace vexa
