// The file that stores a page: its name, its tree of panes and the records of each.
#pragma once

#include <optional>
#include <vector>

#include "platform/os/files/path.h"
#include "views/panes/pane_tree.h"
#include "views/records/stored_view.h"

namespace vexa {

using PageName = FixedGbk<64>;

// A pane, or a split with its two children.
struct PageNode {
  Side side = Side::kLeft;
  float ratio = 1;
  std::optional<PaneRecords> pane;
  std::vector<PageNode> children;
};

Bytes EncodePage(const PageName& name, const PageNode& top);

// Nothing unless the file is a page of a known version and has the length that it states.
[[nodiscard]] std::optional<PageName> DecodePageName(ByteView file);
// Nothing also when any node or record makes no sense.
[[nodiscard]] std::optional<PageNode> DecodePage(ByteView file);

// A file of the user's own pages that is no page of ours is also renamed aside, and the user told.
[[nodiscard]] std::optional<PageName> ReadPageName(const Path& path);
[[nodiscard]] std::optional<PageNode> ReadPage(const Path& path);

inline constexpr int kPageFileNumbers = 64;
inline constexpr char kFallbackPageFile[] = "..\\CFG\\Default.vpg";
// The path of a page that came from no file of its own.
inline constexpr char kDefaultPagePath[] = "Default";

Path SystemPagePath(int number);
Path UserPagePath(int number);
bool IsSystemPage(const Path& path);
bool IsDefaultPage(const Path& path);

}  // namespace vexa
