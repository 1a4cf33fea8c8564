// The pages that the frame offers, in the order of its buttons and menus.
#pragma once

#include <optional>
#include <vector>

#include "views/pages/page_file.h"

namespace vexa {

inline constexpr size_t kMaxPages = 128;

struct CPageData {
  PageName name;
  Path path;
};

std::vector<CPageData>& PageTable();
// Positions in the table, counting from 0.
std::optional<int> FindPageByName(GbkView name);
std::optional<int> FindPageByPath(const Path& path);

// Those of the user's index first, then any other page on the disk.
void LoadPageList();
[[nodiscard]] bool SavePageList();

}  // namespace vexa
