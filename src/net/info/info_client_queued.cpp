// The armed link: the small requests that it queues, and where each reply goes.
#include "core/settings/configure_mgr.h"
#include "marketdata/market/market_table.h"
#include "net/info/info_client.h"
#include "net/info/info_events.h"
#include "net/info/local_files.h"
#include "net/info/replies/market_list.h"
#include "net/info/replies/table_replies.h"
#include "net/info/request_queue.h"

namespace vexa {
namespace {

bool MessagesEnabled() {
  const ConfigureMgr& config = ConfigureMgr::GetInstance();
  return config.GetInt(ConfigFile::kSetting, "Parameter", "EnableWebMsg", 0) > 0;
}

}  // namespace

void TNormalClnt::CheckMarketInfo() { QueueInfoRequest(MarketListRequest{HeldMarketList()}); }

void TNormalClnt::UpdateConfigFiles() { files_.Start(); }

void TNormalClnt::RequestCodeUpdate(uint8_t market_index,
                                    std::optional<ReplyHeadNameTable> last_head) {
  const TMarketData* market = FindMarketByIndex(market_index);
  if (!market) return;
  ReplyHeadNameTable wanted;
  if (last_head) {
    wanted = *last_head;
    wanted.first += wanted.count;
    wanted.count = market->info().capacity;
  }
  wanted.market_code = market->code();
  if (wanted.first == 0) table_replies_.Restart(*market);
  QueueInfoRequest(wanted);
}

void TNormalClnt::RequestNameTableEx(uint8_t market_index) {
  QueueInfoRequest(ExtendedNamesHead{GetMarketCode(market_index)});
}

void TNormalClnt::RequestBondValues(uint8_t market_index) {
  if (!BondsEnabled()) return;
  QueueInfoRequest(BondValuesHead{.market_code = GetMarketCode(market_index)});
}

void TNormalClnt::RequestNotices() { QueueMessageRequest({.subtype = MessageSubtype::kNotices}); }

void TNormalClnt::RequestPopupMessages(bool all) {
  const uint32_t newest = all ? 0 : NewestPopupHeld();
  QueueMessageRequest({.subtype = MessageSubtype::kPopups,
                       .mode = newest == 0 ? MessageMode::kAll : MessageMode::kNewer,
                       .newest_held = newest});
}

void TNormalClnt::RequestSlowNetworkNotice() {
  QueueMessageRequest({.subtype = MessageSubtype::kSlowNetwork});
}

void TNormalClnt::QueueMessageRequest(const MessagesHead& request) {
  if (MessagesEnabled()) QueueInfoRequest(request);
}

bool TNormalClnt::RequestSortData(uint32_t caller_value, ColumnId column, BlockId block,
                                  Handle target) {
  auto body = BuildSortRequest(column, block);
  return body && QueueInfoRequest(RankingRequest{.body = std::move(*body),
                                                 .column = column,
                                                 .target = target,
                                                 .caller_value = caller_value});
}

bool TNormalClnt::RequestSortData(uint32_t caller_value, ColumnId column,
                                  const std::vector<STKPTR>& stocks, Handle target,
                                  SortDelivery delivery) {
  auto body = stocks.empty() ? std::nullopt : BuildSortRequest(column, stocks);
  return body &&
         QueueInfoRequest(RankingRequest{std::move(*body), column, delivery, target, caller_value});
}

bool TNormalClnt::DispatchReply(const PacketHead& head, ByteView body) {
  if (body.empty()) return true;
  const InfoRequest* request = AcceptReply(head, body);
  const bool is_wanted = request || !IsQueuedKind(head.type);
  if (is_wanted && !HandleReply(head, body, request)) return false;
  const auto answered = head.IsLastFragment() ? MatchQueuedReply(head, body) : std::nullopt;
  if (answered && head.type == FrameType::kServerText) {
    table_replies_.OnNoData(*answered);
    history_replies_.OnNoData(*answered);
    files_.OnNoData(*answered);
  }
  return true;
}

bool TNormalClnt::HandleReply(const PacketHead& head, ByteView body, const InfoRequest* request) {
  using enum FrameType;
  switch (head.type) {
    case kHeartbeat:
      break;
    case kKick:
      return !ReportKick(body);
    case kServerText:
      OnServerText(body);
      break;
    case kPasswordReset:
    case kPasswordChanged:
      ShowText("用户密码修改成功，下次登录时请使用新密码。  "_gbk);
      break;
    case kExtendedNames:
      table_replies_.OnExtendedNames(head, body);
      break;
    case kNameTable:
      table_replies_.OnNames(head, body);
      break;
    case kMarketList:
      OnMarketList(head, body);
      break;
    case kCfgFile:
      files_.OnReply(head, body, request);
      break;
    case kSort:
      ranking_replies_.Handle(head, body, request);
      break;
    case kMessages:
      OnMessages(head, body);
      break;
    case kBondInfo:
      OnBondInfoReply(head, body);
      break;
    case kBondValues:
      table_replies_.OnBondValues(head, body);
      break;
    default:
      return history_replies_.Handle(head, body, request);
  }
  return true;
}

void TNormalClnt::OnServerText(ByteView body) {
  const auto text = body.Read<ServerTextHead>();
  if (text && text->code >= ServerTextHead::kFirstShownCode) ShowText(body.ReadText());
}

void TNormalClnt::ShowText(GbkView text) {
  SetErrorText(text);
  Post(FrameHandle(), ServerTextArrived{error_text()});
}

void TNormalClnt::OnMessages(const PacketHead& head, ByteView body) {
  const auto reply = messages_.Add(head, body);
  if (!reply || !reply->complete()) return;
  MessageSubtype subtype{};
  Bytes records;
  for (ByteView part : reply->fragments()) {
    const auto own_head = part.Read<MessagesHead>();
    if (!own_head || part.size() != own_head->record_count * kMessageRecordSize) continue;
    subtype = own_head->subtype;
    Append(records, part);
  }
  if (!records.empty() && StoreMessages(subtype, records)) {
    Post(FrameHandle(), MessagesArrived{subtype});
  }
}

void TNormalClnt::OnMarketList(const PacketHead& head, ByteView body) {
  const auto list = market_lists_.Add(head, body);
  if (list && list->complete() && SaveMarketList(list->Joined()) == MarketListUpdate::kSaved) {
    Post(FrameHandle(), MarketListChanged{});
  }
}

}  // namespace vexa
