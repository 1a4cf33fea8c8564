// The client of the information server. A login thread logs it in and downloads through it, waiting
// for each answer; once it is armed, requests go through the queue and replies come as events.
#pragma once

#include "core/codec/lzw.h"
#include "marketdata/history/history_requester.h"
#include "marketdata/loading/market_downloader.h"
#include "net/info/file_update.h"
#include "net/info/info_request.h"
#include "net/info/ranking.h"
#include "net/info/replies/history_replies.h"
#include "net/info/replies/market_list.h"
#include "net/info/replies/table_replies.h"
#include "net/info/replies/whole_reply.h"
#include "net/link/clients.h"
#include "net/link/frame_link.h"
#include "platform/os/files/path.h"

namespace vexa {

enum class BlockId : uint16_t;
enum class ColumnId : int;
struct LoginAnswer;
class TMarketData;

enum class VersionCheck { kLinkFailed = -1, kCurrent = 0, kUpdaterStarted = 1, kUpdaterFailed = 2 };

class TNormalClnt : public FrameLink, public MarketDownloader, public HistoryRequester {
 public:
  TNormalClnt();

  // To the selected server, or where that redirects. After a failure, see error_text().
  [[nodiscard]] ConnectResult ConnectAndLogin(Handle window = Handle::kNone);
  // False when its frame cannot be built, queued or sent.
  [[nodiscard]] bool SendRequest(const InfoRequest& request);

  // The downloads of a login. When the link fails they close it, so that the rest fail at once, and
  // leave the local files as they were.
  VersionCheck CheckClientVersion();
  [[nodiscard]] ConnectResult DownloadConfigFiles(Handle window = Handle::kNone);
  [[nodiscard]] MarketListUpdate DownloadMarketInfo();
  // The number of files asked for.
  int DownloadListedFiles(Handle window, const Path& list, int progress_base, bool common);
  // Also true when the server has nothing newer.
  bool DownloadCfgFile(GbkView name, bool common);
  // The number of states. Unless the caller is `loading` the markets, the views are using them, so
  // the states are applied on the UI thread.
  [[nodiscard]] std::optional<int> QueryMarketStates(bool loading);
  void QueryMarketStates() override;
  bool DownloadNameTable(uint8_t market_index, ServedTables& tables) override;
  bool DownloadFinanceData(uint8_t market_index, ServedTables& tables) override;
  void DownloadBondValues(uint16_t market_code) override;

  // Queued requests; info_events.h has what their replies lead to.
  void CheckMarketInfo();  // Does nothing while the last check awaits its answer.
  // Fetches the configuration files again.
  void UpdateConfigFiles();
  void RequestCodeUpdate(uint8_t market_index, std::optional<ReplyHeadNameTable> last_head = {});
  void RequestNameTableEx(uint8_t market_index);
  void RequestBondValues(uint8_t market_index);
  void RequestNotices();
  void RequestPopupMessages(bool all);
  void RequestSlowNetworkNotice();
  // A ranking of a market's or a group's block, or of a list that is not empty, to go to `target`.
  // False when the server has no such ranking, or the queue does not take the request.
  bool RequestSortData(uint32_t caller_value, ColumnId column, BlockId block, Handle target);
  bool RequestSortData(uint32_t caller_value, ColumnId column, const std::vector<STKPTR>& stocks,
                       Handle target, SortDelivery delivery = SortDelivery::kReply);

  // HistoryArrived, DayTrendArrived and WeightsArrived tell of the replies.
  void RequestKLineHistory(STKPTR stock, BarCycle cycle, BarsWanted wanted,
                           RequestId asker) override;
  void RequestTicks(STKPTR stock, RequestId asker) override;
  void RequestTickHistory(STKPTR stock, uint32_t count, RequestId asker) override;
  bool RequestTrend(STKPTR stock, RequestId asker) override;
  bool RequestDayTrend(STKPTR stock, PackedDateTime day, RequestId asker) override;
  void RequestWeights(STKPTR stock, RequestId asker);

 private:
  struct Frame {
    PacketHead head;
    ByteView body;  // Lasts until the next frame.
  };
  struct NameTable;

  void OnArmed() override;
  bool AcceptHead(const PacketHead& head, HeadPlace place) override;
  bool OnFrame(const PacketHead& head, ByteView body) override;
  std::optional<ByteView> Expand(const PacketHead& head, ByteView body);

  // False closes the link.
  bool DispatchReply(const PacketHead& head, ByteView body);
  bool HandleReply(const PacketHead& head, ByteView body, const InfoRequest* request);
  void OnServerText(ByteView body);
  void ShowText(GbkView text);
  void OnMessages(const PacketHead& head, ByteView body);
  void OnMarketList(const PacketHead& head, ByteView body);

  std::optional<PacketHead> RecvHead();
  std::optional<ByteView> RecvBody(const PacketHead& head);
  std::optional<Frame> RecvFrame();
  // Sends the request and reads its reply to the end, whatever that turns out to be.
  WholeReply Exchange(const InfoRequest& request);

  ConnectResult LoginWithRedirect(Handle window);
  ConnectResult ConnectTo(GbkView host, Handle window, Msg progress);
  LoginAnswer Login();

  int DownloadFileList(Handle window, int list_code, int progress_base, bool common);
  bool DownloadCfgStep(Handle window, GbkView name, int progress_code, bool common);
  std::optional<NameTable> FetchNames(const TMarketData& market);
  void QueueMessageRequest(const MessagesHead& request);

  uint16_t next_serial_ = 0;
  LCompressLite decoder_;
  std::array<uint8_t, kMaxExpandedBodySize + lzw::kSpareRoom> expanded_;
  HistoryReplies history_replies_{*this};
  TableReplies table_replies_;
  RankingReplies ranking_replies_;
  FileUpdate files_;
  ReplyCollector messages_{FrameType::kMessages};
  ReplyCollector market_lists_{FrameType::kMarketList};  // The answers to CheckMarketInfo.
};

}  // namespace vexa
