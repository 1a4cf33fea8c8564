/*
 * Answers requests for the newest client version, for a broker's files and for popup messages, out
 * of the content passed in. Files go out in chunks, and nothing is remembered between them because
 * each request says how much was received. Popup pages are numbered by their place in the content,
 * so new ones have to go at the end.
 */
#include "net/wire/popup_message.h"
#include "platform/os/clock.h"
#include "platform/os/files/profile.h"
#include "platform/os/format.h"
#include "sim/info/answers.h"
#include "sim/web/web_pages.h"

namespace vexa {
namespace {

constexpr GbkView kFileList = "sysdnlst.ini";

// Empty when the broker has no files.
Bytes ListFiles(const InfoContent& content, uint32_t broker_id) {
  Profile list;
  int count = 0;
  // The count rises for this broker's files alone, so the keys run File1, File2 and so on without
  // gaps.
  for (const auto& [name, file] : content.files) {
    if (file.broker_id == broker_id) list.Set("SYSCFG", FormatGbk("File%d", ++count), name);
  }
  return list.ToBytes();
}

Bytes FileContent(const InfoContent& content, GbkView name, uint32_t broker_id) {
  if (name == kFileList) return ListFiles(content, broker_id);
  const auto file = content.files.find(name);
  // Another broker's file is answered just as a missing one is, with a size of 0.
  const bool served = file != content.files.end() && file->second.broker_id == broker_id;
  return served ? file->second.content : Bytes();
}

void AddMessage(Reply& reply, uint32_t number, GbkView page) {
  AppendRecord(reply.records, PopupMessageRecord{.number = number, .page = page});
}

}  // namespace

Reply AnswerClientVersion(InfoContent& content, ByteView) {
  return {.head = BytesOf(ClientVersionBody{content.newest_client_version})};
}

// The terminal's copy is never taken to be current: two runs may date different files alike.
Reply AnswerCfgFile(InfoContent& content, ByteView request) {
  auto head = request.Read<CfgFileHead>();
  if (!head) return NoData();
  const Bytes file = FileContent(content, head->file_name, head->broker_id);
  const CalendarTime written = ToCalendar(content.started);
  // The size of the whole file, not of this chunk.
  head->size = static_cast<uint32_t>(file.size());
  head->date = Yyyymmdd(floor<std::chrono::days>(content.started));
  head->time = written.hour * 100 + written.minute;
  ByteView rest(file);
  // Drops what the terminal already has. If that is everything, the chunk is empty.
  rest.TakeUpTo(head->received);
  return {.head = BytesOf(*head), .records = rest.TakeUpTo(kCfgFileChunkSize).ToBytes()};
}

Reply AnswerMessages(InfoContent& content, ByteView request) {
  const auto head = request.Read<MessagesHead>();
  if (!head) return NoData();
  Reply reply{.head = BytesOf(*head),
              .record_size = kMessageRecordSize,
              .count_offset = offsetof(MessagesHead, record_count)};
  const auto newest = static_cast<uint32_t>(content.popup_pages.size());
  if (head->subtype == MessageSubtype::kPopups) {
    // With 3 held out of 5 pages, numbers 4 and 5 go out. Any other mode gets all 5.
    const uint32_t held = head->mode == MessageMode::kNewer ? head->newest_held : 0;
    for (uint32_t i = held; i < newest; ++i) AddMessage(reply, i + 1, content.popup_pages[i]);
  } else if (head->subtype == MessageSubtype::kSlowNetwork) {
    // Stored as well as sent, so that the page keeps its number. The count in newest was taken
    // before, which makes that number newest + 1.
    content.popup_pages.emplace_back(kSlowNetworkPage);
    AddMessage(reply, newest + 1, content.popup_pages.back());
  }
  return reply;
}

}  // namespace vexa
