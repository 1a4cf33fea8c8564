#include "quote/table/hidden_codes.h"

#include "core/util_data.h"
#include "platform/os/profile_files.h"

namespace vexa {
namespace {

constexpr GbkView kSection = "Hide";

Path HiddenCodesFile() { return UserFolder() / "HideCode.ini"; }

}  // namespace

std::set<Gbk> HiddenCodes(const BLOCK& block) {
  if (block.kind == BlockKind::kUser) return {};
  const auto file = LoadProfile(HiddenCodesFile());
  std::set<Gbk> codes;
  for (GbkView code : file->GetString(kSection, block.identity).Split(',')) {
    if (!code.empty()) codes.emplace(code);
  }
  return codes;
}

}  // namespace vexa
