/*
 * Collects timestamps from several threads in one list per pipeline and writes each list as a CSV
 * file. Record appends, Tag names the newest entry, and WriteFiles turns the lists into text; one
 * mutex guards them all.
 */
#include "core/time/time_recorder.h"

#include "core/files.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

// The marks in brackets are those that ToCsv writes: S for the tag, a number for the node.
constexpr char kQuoteLegend[] =
    "节点说明:\r\n"
    "(S)数据所属品种。\r\n"
    "(0)发生时间: 本机收到此笔数据的时间。表现形式为距离上次启动的时间，供参考。\r\n"
    "(1)网络层处理: "
    "从能判断出接收到的数据属于实时行情数据开始，将数据放入内存后通知界面开始处理为止。\r\n"
    "(2)报价界面显示: 在报价界面上显示出此笔数据的变化。\r\n"
    "(3)止损止盈计算: 完成止损止盈的相关判断，不包括触发后的下单时间。\r\n"
    "(4)飒翼最新价更新: 更新飒翼中的下单按钮上的价格，以及重新计算持仓的浮动盈亏等等。\r\n"
    "(5)预警检测: 遍历所有预警条件，确定是否报警，以及完成报警。\r\n"
    "(6)走势/闪电/K线界面显示: 完成个股走势/闪电/K线界面上的所有信息更新操作。\r\n"
    "(7)状态栏/报价排刷新: 主界面底部三个指标，以及报价排窗口的所有信息更新操作。\r\n"
    "\r\n";

}  // namespace

TimeRecorder& TimeRecorder::GetInstance() {
  // Never deleted, so a call made during static destruction still finds it.
  static auto* const instance = new TimeRecorder;
  return *instance;
}

void TimeRecorder::Start() {
  // Clearing before the flag is set keeps what other threads record right after it.
  Clear();
  enabled_ = true;
}

void TimeRecorder::Clear() {
  const std::scoped_lock lock(mutex_);
  sequences_.clear();
}

void TimeRecorder::Record(Pipeline pipeline, bool new_sequence, uint32_t node) {
  if (!enabled_) return;
  const std::scoped_lock lock(mutex_);
  Timestamps& timestamps = sequences_[pipeline];
  // The first timestamp gets sequence 0 whatever the flag says; later the flag adds 1 or 0. The
  // time is read under the lock, so list order is the order of reading.
  const uint32_t sequence = timestamps.empty() ? 0 : timestamps.back().sequence + new_sequence;
  timestamps.push_back({sequence, node, {}, GetMicroTime(true)});
}

void TimeRecorder::Tag(Pipeline pipeline, GbkView code) {
  if (!enabled_) return;
  const std::scoped_lock lock(mutex_);
  const auto found = sequences_.find(pipeline);
  // Record adds an entry as it creates a list, so back() always has one.
  if (found != sequences_.end()) found->second.back().code = code;
}

bool TimeRecorder::WriteFiles(const Path& folder) const {
  const std::scoped_lock lock(mutex_);
  bool all_written = MakeDirs(folder);
  for (const auto& [pipeline, timestamps] : sequences_) {
    const Gbk text = Gbk(pipeline == Pipeline::kQuote ? kQuoteLegend : "") + ToCsv(timestamps);
    const Path file = folder / Format("Data_%d.csv", static_cast<uint32_t>(pipeline));
    // A failed file does not stop the loop; the others are still tried.
    all_written &= SaveFile(file, ByteView(text));
  }
  return all_written;
}

// A line's first cell holds a time; the others, the microseconds since the cell before.
Gbk TimeRecorder::ToCsv(const Timestamps& timestamps) {
  Gbk text;
  const NodeTimestamp* previous = nullptr;
  for (const NodeTimestamp& stamp : timestamps) {
    if (previous && previous->sequence == stamp.sequence) {
      // Node 1 at 3 s and node 2 250 microseconds later give "(1)00:00:03, (2)250".
      text += FormatGbk(", (%u)%d", stamp.node, (stamp.time - previous->time).count());
    } else {
      if (previous) text += "\r\n";
      if (!stamp.code.empty()) text += FormatGbk("(S)%s, ", stamp.code);
      text += FormatGbk("(%u)%s", stamp.node, FormatDuration(stamp.time));
    }
    previous = &stamp;
  }
  return text;
}

}  // namespace vexa
