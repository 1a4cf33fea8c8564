#include "views/pages/page_file.h"

#include <cmath>

#include "core/process_values.h"
#include "core/saving.h"
#include "platform/os/files/file.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr int kVersions[] = {5, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, kPageVersion};
constexpr int kMaxNodes = 511;
constexpr float kRatioTolerance = 0.01f;

using Magic = std::array<char, 8>;

#pragma pack(push, 1)

struct PageHead {
  Magic magic;
  PageName name;
  uint32_t payload_size;
};
static_assert(sizeof(PageHead) == 76);

struct NodeHead {
  // From the start of the payload; 0 in a leaf.
  uint32_t child_offsets[2];
  uint32_t is_leaf;
  Side side;
  float ratio;
};
static_assert(sizeof(NodeHead) == 20);

#pragma pack(pop)

Magic MagicOf(int version) {
  Magic magic;
  FormatGbk("vxpage%02d", version).bytes().copy(magic.data(), magic.size());
  return magic;
}

// Leaves the payload in `file`.
std::optional<int> ReadVersion(ByteView& file) {
  const auto head = file.Read<PageHead>();
  if (!head || file.empty() || head->payload_size != file.size()) return std::nullopt;
  const auto* version = std::ranges::find(kVersions, head->magic, MagicOf);
  return version == std::end(kVersions) ? std::nullopt : std::optional(*version);
}

void WriteNodeTree(Bytes& payload, const PageNode& node) {
  const size_t start = payload.size();
  NodeHead head{{}, node.pane.has_value(), node.side, node.ratio};
  payload.resize(start + sizeof head);
  if (node.pane) AppendPaneRecords(payload, *node.pane);
  for (size_t i = 0; i < node.children.size(); ++i) {
    head.child_offsets[i] = payload.size();
    WriteNodeTree(payload, node.children[i]);
  }
  std::ranges::copy(ByteView::Of(head), payload.begin() + start);
}

bool FillTheirParent(const PageNode& first, const PageNode& second) {
  return IsFirst(first.side) && second.side == Opposite(first.side) && first.ratio >= 0 &&
         second.ratio >= 0 && std::abs(first.ratio + second.ratio - 1) <= kRatioTolerance;
}

// Nodes are stored in the order in which they are read, so it never steps back: a file cannot lead
// it in a circle.
class NodeReader {
 public:
  NodeReader(ByteView payload, int version)
      : rest_(payload), size_(payload.size()), version_(version) {}

  std::optional<PageNode> ReadNodeTree(uint32_t offset) {
    const size_t position = size_ - rest_.size();
    if (++nodes_ > kMaxNodes || offset < position || !rest_.Skip(offset - position)) return {};
    const auto head = rest_.Read<NodeHead>();
    if (!head) return {};
    PageNode node{head->side, head->ratio};
    if (!(head->is_leaf ? ReadPane(node) : ReadChildren(node, *head))) return {};
    return node;
  }

 private:
  bool ReadPane(PageNode& node) {
    node.pane = ReadPaneRecords(rest_, version_);
    return node.pane.has_value();
  }

  bool ReadChildren(PageNode& node, const NodeHead& head) {
    for (uint32_t offset : head.child_offsets) {
      auto child = ReadNodeTree(offset);
      if (!child) return false;
      node.children.push_back(std::move(*child));
    }
    return FillTheirParent(node.children[0], node.children[1]);
  }

  ByteView rest_;
  size_t size_;
  int version_;
  int nodes_ = 0;
};

// The index and the last-page file can name any file at all; only these are ours to rename.
bool IsUserPageFile(const Path& path) {
  const QString name = path.FileName().toLower();
  return path.Folder() == UserFolder() && name.startsWith("vxpage") && name.endsWith(".vpg");
}

Bytes ReadOrSetAside(const Path& path) {
  auto file = ReadWholeFile(path);
  if (file && !DecodePageName(*file) && IsUserPageFile(path)) SetAside(path);
  return std::move(file).value_or(Bytes());
}

}  // namespace

Bytes EncodePage(const PageName& name, const PageNode& top) {
  Bytes payload;
  WriteNodeTree(payload, top);
  Bytes file;
  AppendRecord(file, PageHead{MagicOf(kPageVersion), name, static_cast<uint32_t>(payload.size())});
  Append(file, payload);
  return file;
}

std::optional<PageName> DecodePageName(ByteView file) {
  const auto head = file.Peek<PageHead>();
  return ReadVersion(file) ? std::optional(head->name) : std::nullopt;
}

std::optional<PageNode> DecodePage(ByteView file) {
  const std::optional<int> version = ReadVersion(file);
  return version ? NodeReader(file, *version).ReadNodeTree(0) : std::nullopt;
}

std::optional<PageName> ReadPageName(const Path& path) {
  return DecodePageName(ReadOrSetAside(path));
}

std::optional<PageNode> ReadPage(const Path& path) { return DecodePage(ReadOrSetAside(path)); }

Path SystemPagePath(int number) { return Format("..\\cfg\\vxpage%d.vpg", number); }

Path UserPagePath(int number) { return UserFolder() + Format("vxpage%d.vpg", number); }

bool IsSystemPage(const Path& path) { return path.text().contains("..\\cfg\\vxpage"); }

bool IsDefaultPage(const Path& path) {
  return path == kDefaultPagePath || path == kFallbackPageFile;
}

}  // namespace vexa
