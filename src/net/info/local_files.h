// The files that the information link keeps for others to read, and what it asks of them itself.
#pragma once

#include "net/wire/replies.h"
#include "platform/os/files/file.h"

namespace vexa {

inline constexpr char kDownloadFolder[] = "..\\cfg";
inline constexpr char kNoticeFile[] = ".\\SYSMSG.TMP";
inline constexpr char kPopupFile[] = ".\\RTMSG.TMP";
inline constexpr char kBondInfoPath[] = "..\\cfg\\BondsInfo.dat";
inline constexpr char kBondValuePath[] = "..\\cfg\\BondValue.dat";

template <Record T>
std::optional<T> ReadFileStart(const Path& path) {
  auto file = File::Open(path);
  return file ? file->Read<T>() : std::nullopt;
}

// Adds to the end of a file that is collected piece by piece.
[[nodiscard]] bool AppendToFile(const Path& path, ByteView bytes);

// Fills in the size and time of the file that the head names. False when there is none.
bool DescribeLocalCopy(CfgFileHead& head);
FileTime ModifiedTimeOf(const CfgFileHead& head);

// 0 when none is held.
uint32_t NewestPopupHeld();
// False when the records hold nothing to keep.
bool StoreMessages(MessageSubtype subtype, ByteView records);

// Each record takes the place of the one with its key, or else is added.
void StoreBondRecords(const Path& path, size_t record_size, ByteView records);

}  // namespace vexa
