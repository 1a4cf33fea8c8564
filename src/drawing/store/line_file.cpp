/*
 * Loads and edits the drawn lines of one owner in a file shared by all owners. An edit reads the
 * whole file, takes out the owner's records, lets the callback change them as lines, and writes
 * everything back. Stale records are dropped on reading, so the next write removes them from the
 * disk too.
 */
#include "drawing/store/line_file.h"

#include "core/process_values.h"
#include "core/saving.h"
#include "platform/os/files/file.h"

namespace vexa {
namespace {

bool IsLineOf(const LineOwner& owner, const LKEEPER_VSL7& record) {
  return IsPossibleLine(record) && record.owner() == owner;
}

std::vector<TLine> LinesOwnedBy(const LineOwner& owner, std::span<const LKEEPER_VSL7> records) {
  std::vector<TLine> lines;
  for (const LKEEPER_VSL7& record : records) {
    if (IsLineOf(owner, record) && lines.size() < kMaxDrawnLines) {
      lines.push_back(ToDrawnLine(record));
    }
  }
  return lines;
}

}  // namespace

Path DrawnLineFile() { return UserFolder() + "linerec.dat"; }

std::optional<std::vector<LKEEPER_VSL7>> ReadLineRecords() {
  if (!PathExists(DrawnLineFile())) return std::vector<LKEEPER_VSL7>();
  const std::optional<Bytes> file = ReadWholeFile(DrawnLineFile());
  if (!file) return std::nullopt;
  std::optional<std::vector<LKEEPER_VSL7>> records = DecodeLineRecords(*file);
  // If a file that cannot be decoded cannot be renamed either, the result stays without a value,
  // so that EditStoredLines gives up instead of overwriting it.
  if (records) {
    std::erase_if(*records, IsStaleLineRecord);
  } else if (SetAside(DrawnLineFile())) {
    records.emplace();
  }
  return records;
}

bool WriteLineRecords(std::span<const LKEEPER_VSL7> records) {
  return SaveFile(DrawnLineFile(), EncodeLineRecords(records));
}

std::optional<std::vector<TLine>> LoadStoredLines(const LineOwner& owner) {
  const auto records = ReadLineRecords();
  if (!records) return std::nullopt;
  return LinesOwnedBy(owner, *records);
}

bool EditStoredLines(const LineOwner& owner, const LineEdit& edit) {
  auto records = ReadLineRecords();
  if (!records) return false;
  std::vector<TLine> lines = LinesOwnedBy(owner, *records);
  edit(lines);
  // Impossible records of this owner stay, as `edit` never saw them.
  std::erase_if(*records, [&](const auto& record) { return IsLineOf(owner, record); });
  for (const TLine& line : lines) records->push_back(ToLineRecord(line, owner));
  return WriteLineRecords(*records);
}

}  // namespace vexa
