// A file of equal records behind a header. It is a cache that may have been cut at any length, so
// only whole records count.
#pragma once

#include <span>
#include <vector>

#include "platform/os/files/file.h"

namespace vexa {

class RecordFile {
 public:
  RecordFile(Path path, size_t header_size, size_t record_size)
      : path_(std::move(path)), header_size_(header_size), record_size_(record_size) {}

  const Path& path() const { return path_; }
  bool HasHeader() const { return Size() >= static_cast<int64_t>(header_size_); }
  // Whether it has its header and ends with a whole record.
  bool IsWhole() const { return Size() == OffsetOf(Count()); }
  size_t Count() const;

  template <Record Header>
  std::optional<Header> ReadHeader() const {
    return ByteView(ReadBytes(0, sizeof(Header))).Read<Header>();
  }
  template <Record T>
  std::vector<T> Read(size_t first = 0, size_t max_count = UINT32_MAX) const {
    return ByteView(ReadBytes(OffsetOf(first), max_count * sizeof(T))).ReadUpTo<T>();
  }
  template <Record T>
  std::vector<T> ReadLast(size_t max_count) const {
    const size_t count = Count();
    return Read<T>(count - std::min(count, max_count), max_count);
  }

  // These two make the file and its folder.
  [[nodiscard]] bool WriteHeader(ByteView header) const;
  // The file then ends with these records.
  [[nodiscard]] bool WriteFrom(size_t first, ByteView records) const;

 private:
  // -1 when the file is missing.
  int64_t Size() const;
  int64_t OffsetOf(size_t record) const {
    return static_cast<int64_t>(header_size_ + record * record_size_);
  }
  Bytes ReadBytes(int64_t offset, size_t max_size) const;
  std::optional<File> OpenForWriting() const;

  Path path_;
  size_t header_size_;
  size_t record_size_;
};

}  // namespace vexa
