/*
 * Stores the hidden codes of a block as one comma-separated entry under its identity, and reads
 * the file anew on each call, so nothing here has to be kept in step.
 */
#include "quote/table/hidden_codes.h"

#include "core/process_values.h"
#include "platform/os/files/profile_files.h"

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
    // Empty pieces are dropped, so a cleared entry gives an empty set.
    if (!code.empty()) codes.emplace(code);
  }
  return codes;
}

bool HideCode(const BLOCK& block, GbkView code) {
  // A code already listed is not written again, which keeps duplicates out.
  if (HiddenCodes(block).contains(code)) return true;
  Gbk codes = GetProfileString(HiddenCodesFile(), kSection, block.identity);
  if (!codes.empty()) codes += ",";
  return WriteProfileString(HiddenCodesFile(), kSection, block.identity, codes + code);
}

bool ClearHiddenCodes(const BLOCK& block) {
  return WriteProfileString(HiddenCodesFile(), kSection, block.identity, "");
}

}  // namespace vexa
