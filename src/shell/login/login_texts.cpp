/*
 * Words the status line for each step of a login. The type of the step picks the overload of
 * ProgressText, so a template such as ShowProgressOf can treat the step types alike. Downloads,
 * market syncing and data loading share the prefix that LoggingIn adds, while connecting, the
 * version check and failures have wordings of their own.
 */
#include "shell/login/login_texts.h"

#include "calc/data_center.h"
#include "marketdata/loading/market_loader.h"
#include "net/login/login_events.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

// The texts have a place for the server's name, but users are not told which server is theirs.
constexpr const char* kServerLabel = "";

// The code of a download step is the index here, so the order has to match the codes. One text too
// many does not compile; one too few leaves a null pointer at the end.
constexpr const char* kDownloadSteps[LoginDownloadStep::kListedFiles] = {
    "更新市场设置",        "更新市场元数据",       "更新配置文件列表", "更新夏令时设置",
    "更新节假日设置",      "更新非默认工作日设置", "更新国外期货设置", "更新外汇汇率",
    "更新沪深300指标权重", "更新市场显示列表",     "更新市场扩展设置", "更新夜盘周末设置",
    "更新板块设置",        "更新债券信息",
};

constexpr std::pair<DataCenterType, const char*> kDataCenterSteps[] = {
    {DataCenterType::kOptions, "初始化期权数据"},
    {DataCenterType::kStatusBar, "初始化状态栏品种"},
    {DataCenterType::kBonds, "初始化国债数据"},
};

QString LoggingIn(const QString& step) { return Format("%s 登录中: %s", kServerLabel, step); }

}  // namespace

QString ConnectingText() { return Format("尝试连接 %s", kServerLabel); }

QString HandshakeText() { return Format("尝试连接 %s: 通讯握手中", kServerLabel); }

QString ProgressText(const LoginVersionStep& step) {
  const bool checking = step.stage == LoginVersionStep::Stage::kChecking;
  return Format("%s 连接中: %s", kServerLabel, checking ? "检查版本信息" : "客户端版本需要升级");
}

QString ProgressText(const LoginDownloadStep& step) {
  if (static_cast<size_t>(step.code) < std::size(kDownloadSteps)) {
    return LoggingIn(kDownloadSteps[step.code]);
  }
  // Codes past the table are counted from its end: kListedFiles + 2 is shown as file 2.
  return LoggingIn(Format("更新配置文件 %d", step.code - LoginDownloadStep::kListedFiles));
}

QString ProgressText(const SyncingMarket& step) {
  return LoggingIn(Format("同步 %s 信息", step.market_name));
}

QString ProgressText(const DataCenterLoading& step) {
  if (!step.center) return LoggingIn("开始数据初始化");
  for (const auto& [center, text] : kDataCenterSteps) {
    if (center == step.center) return LoggingIn(text);
  }
  // A center missing from the table gives no text, and the window then keeps the line it shows.
  return {};
}

QString FailureText(const QString& reason) {
  QString text = reason.isEmpty() ? Format("登录 %s 出错", kServerLabel)
                                  : Format("登录 %s 出错: %s", kServerLabel, reason);
  return text.replace("登陆", "登录");  // A misspelling that servers send.
}

}  // namespace vexa
