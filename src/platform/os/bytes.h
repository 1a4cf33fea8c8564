// Bytes of files and frames, and the checked view through which outside bytes are read.
//
// A record is a trivially copyable struct under "#pragma pack(push, 1)" with its size asserted.
#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <optional>
#include <span>
#include <type_traits>
#include <vector>

#include "platform/os/gbk.h"

namespace vexa {

static_assert(std::endian::native == std::endian::little, "Records are copied as they are stored.");

using Bytes = std::vector<uint8_t>;

template <typename T>
concept Record =
    std::is_trivially_copyable_v<T> && !std::is_pointer_v<T> && !std::is_same_v<T, GbkView>;

// Reading consumes from the front. A read that does not fit yields nothing and consumes nothing.
class ByteView {
 public:
  ByteView() = default;
  ByteView(const void* data, size_t size) : data_(static_cast<const uint8_t*>(data)), size_(size) {}
  ByteView(const Bytes& bytes) : ByteView(bytes.data(), bytes.size()) {}
  ByteView(std::span<const uint8_t> bytes) : ByteView(bytes.data(), bytes.size()) {}
  explicit ByteView(GbkView text) : ByteView(text.bytes().data(), text.size()) {}

  template <Record T>
  static ByteView Of(const T& record) {
    return {&record, sizeof record};
  }
  // The elements of a vector, array or span of records.
  template <typename Range>
  static ByteView OfAll(const Range& records) {
    static_assert(Record<std::remove_cvref_t<decltype(*std::data(records))>>);
    return {std::data(records), std::size(records) * sizeof(*std::data(records))};
  }

  const uint8_t* data() const { return data_; }
  const uint8_t* begin() const { return data_; }
  const uint8_t* end() const { return data_ + size_; }
  size_t size() const { return size_; }
  bool empty() const { return size_ == 0; }
  Bytes ToBytes() const { return {begin(), end()}; }
  // All the bytes as text, zeros included.
  GbkView AsText() const {
    return GbkView::FromBytes({reinterpret_cast<const char*>(data_), size_});
  }

  template <Record T>
  [[nodiscard]] std::optional<T> Peek() const {
    return ByteView(*this).Read<T>();
  }

  template <Record T>
  [[nodiscard]] std::optional<T> Read() {
    if (size_ < sizeof(T)) return std::nullopt;
    T record;
    std::memcpy(static_cast<void*>(&record), TakeUpTo(sizeof(T)).data_, sizeof(T));
    return record;
  }

  // As many whole records as there are, up to `max_count`.
  template <Record T>
  [[nodiscard]] std::vector<T> ReadUpTo(size_t max_count = SIZE_MAX) {
    std::vector<T> records(std::min(max_count, size_ / sizeof(T)));
    const ByteView stored = TakeUpTo(records.size() * sizeof(T));
    std::ranges::copy(stored, reinterpret_cast<uint8_t*>(records.data()));
    return records;
  }

  // The text up to the next zero, which is consumed too, or up to the end.
  GbkView ReadText() {
    const GbkView text = TakeUpTo(std::find(begin(), end(), 0) - begin()).AsText();
    TakeUpTo(1);
    return text;
  }

  [[nodiscard]] std::optional<ByteView> Take(size_t size) {
    if (size > size_) return std::nullopt;
    return TakeUpTo(size);
  }

  ByteView TakeUpTo(size_t max_size) {
    const ByteView front(data_, std::min(max_size, size_));
    data_ += front.size_;
    size_ -= front.size_;
    return front;
  }

  [[nodiscard]] bool Skip(size_t size) { return Take(size).has_value(); }

 private:
  const uint8_t* data_ = nullptr;
  size_t size_ = 0;
};

inline void Append(Bytes& bytes, ByteView more) {
  bytes.insert(bytes.end(), more.begin(), more.end());
}

template <Record T>
void AppendRecord(Bytes& bytes, const T& record) {
  Append(bytes, ByteView::Of(record));
}

}  // namespace vexa
