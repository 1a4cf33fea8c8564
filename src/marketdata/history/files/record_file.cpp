/*
 * Does the file access behind RecordFile: each call opens the file afresh, and failures come back
 * as a size of -1, empty bytes or false.
 */
#include "marketdata/history/files/record_file.h"

#include "core/files.h"

namespace vexa {

int64_t RecordFile::Size() const {
  const auto status = StatusOf(path_);
  return status && !status->is_folder ? status->size : -1;
}

size_t RecordFile::Count() const {
  // Clamped at 0 for a missing file or a cut header. With a header of 49 bytes and records of 56,
  // 200 bytes hold 151 / 56 = 2 whole records.
  return static_cast<size_t>(std::max<int64_t>(Size() - OffsetOf(0), 0)) / record_size_;
}

Bytes RecordFile::ReadBytes(int64_t offset, size_t max_size) const {
  auto file = File::Open(path_);
  return file && file->Seek(offset) == offset ? file->ReadUpTo(max_size) : Bytes();
}

std::optional<File> RecordFile::OpenForWriting() const {
  return !path_.empty() && MakeDirs(path_.Folder()) ? FileOpen(path_, "wb") : std::nullopt;
}

bool RecordFile::WriteHeader(ByteView header) const {
  auto file = OpenForWriting();
  return file && file->Write(header);
}

bool RecordFile::WriteFrom(size_t first, ByteView records) const {
  auto file = OpenForWriting();
  return file && file->Resize(OffsetOf(first)) && file->Seek(0, File::Origin::kEnd) >= 0 &&
         file->Write(records);
}

}  // namespace vexa
