#include "net/info/incoming_file.h"

#include "core/xml_parser.h"
#include "net/info/download_rules.h"
#include "net/info/local_files.h"
#include "platform/os/files/folder.h"

namespace vexa {
namespace {

// Every list in XML has one document element, and a page about an error has another.
class ListReader : public CommonParser {
 public:
  void OnStartElement(std::string_view name, const XmlAttributes& attributes,
                      XmlPosition position) override {
    if (element_path().empty()) is_list_ = name == "Root";
    CommonParser::OnStartElement(name, attributes, position);
  }
  bool is_list() const { return is_list_; }

 private:
  bool is_list_ = false;
};

bool IsWholeList(const Path& file) {
  ListReader reader;
  return reader.Parse(file) && reader.is_list();
}

}  // namespace

IncomingFile::~IncomingFile() { RemoveFile(kPartialFile); }

bool IncomingFile::Start() { return SaveFile(kPartialFile, {}, {.flush = false}); }

IncomingFile::State IncomingFile::Add(const WholeReply& reply) {
  if (!reply.complete()) return State::kFailed;
  State state = State::kIncomplete;
  for (const Bytes& fragment : reply.fragments()) {
    if (state == State::kIncomplete) state = AddFragment(fragment);
  }
  return state;
}

IncomingFile::State IncomingFile::AddFragment(ByteView body) {
  const auto head = body.Read<CfgFileHead>();
  if (!head) return State::kFailed;
  const bool started = request_.received > 0;
  if (body.empty() || head->size == 0) return started ? State::kFailed : State::kNotOffered;
  if (started && head->size != request_.size) return State::kFailed;
  if (!started && head->size > SizeLimitOf(request_.file_name)) return State::kFailed;

  const ByteView data = body.TakeUpTo(head->size - request_.received);
  if (!AppendToFile(kPartialFile, data)) return State::kFailed;
  request_.size = head->size;
  request_.date = head->date;
  request_.time = head->time;
  request_.received += data.size();
  return request_.received < head->size ? State::kIncomplete : State::kComplete;
}

bool IncomingFile::CopyTo(const Path& target) const {
  const bool is_xml = target.FileName().endsWith(".xml", Qt::CaseInsensitive);
  return (!is_xml || IsWholeList(kPartialFile)) &&
         SetModifiedTime(kPartialFile, ModifiedTimeOf(request_)) &&
         CreateFolders(target.Folder()) && CopyFile(kPartialFile, target);
}

}  // namespace vexa
