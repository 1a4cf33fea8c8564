/*
 * Fetches files one at a time from a queue that starts with two lists, the common one and the
 * configured broker's. A finished list puts its permitted files at the front of the queue; any
 * other finished file is copied to its place and announced if its content differs. Each answer, or
 * word that there is no data, leads to the next request.
 */
#include "net/info/file_update.h"

#include <ranges>

#include "net/info/download_rules.h"
#include "net/info/info_events.h"
#include "net/info/login_exchange.h"
#include "net/info/request_queue.h"
#include "platform/os/files/file.h"

namespace vexa {

void FileUpdate::Start() {
  wanted_ = {{.file_name = kFileListName, .broker_id = kCommonFilesBroker},
             {.file_name = kFileListName, .broker_id = ConfiguredBrokerId()}};
  FetchNext();
}

void FileUpdate::FetchNext() {
  file_.reset();
  if (wanted_.empty()) return;
  file_.emplace(wanted_.front());
  wanted_.pop_front();
  if (file_->Start()) QueueInfoRequest(file_->request());
}

bool FileUpdate::Awaits(const InfoRequest& request) const {
  const auto* asked = std::get_if<CfgFileHead>(&request);
  // Compares the whole request byte for byte, so an answer to a file that a restart has dropped is
  // not added to the present one.
  return file_ && asked && std::ranges::equal(ByteView::Of(*asked), ByteView::Of(file_->request()));
}

void FileUpdate::OnReply(const PacketHead& head, ByteView body, const InfoRequest* request) {
  const auto reply = replies_.Add(head, body);
  if (!reply || !request || !Awaits(*request)) return;
  const IncomingFile::State state = file_->Add(*reply);
  if (state == IncomingFile::State::kIncomplete) {
    QueueInfoRequest(file_->request());
    return;
  }
  if (state == IncomingFile::State::kComplete) Keep();
  FetchNext();
}

void FileUpdate::OnNoData(const InfoRequest& request) {
  if (Awaits(request)) FetchNext();
}

void FileUpdate::Keep() {
  const CfgFileHead& fetched = file_->request();
  if (fetched.file_name.view() == kFileListName) {
    // Pushing to the front in reverse keeps the list's order: a list of a and b leaves a, b and
    // then the other broker's list. Files are asked for under the broker whose list named them.
    for (const Gbk& name : std::views::reverse(ListedDownloads(IncomingFile::kPartialFile))) {
      wanted_.push_front({.file_name = name.view(), .broker_id = fetched.broker_id});
    }
    return;
  }
  const Path place = PlaceOfDownload(fetched.file_name);
  // Has to be compared before the copy, after which both files would be equal.
  const bool is_new = ReadWholeFile(place) != ReadWholeFile(IncomingFile::kPartialFile);
  if (file_->CopyTo(place) && is_new) {
    Send(FrameHandle(), ServedFileChanged{fetched.file_name.view()});
  }
}

}  // namespace vexa
