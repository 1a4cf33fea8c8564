// A growable array of plain records in one buffer, which reports a lack of memory by its results.
#pragma once

#include <algorithm>
#include <climits>
#include <cstdint>
#include <type_traits>

#include "core/memory/guarded_heap.h"

namespace vexa {

template <typename T>
class EArray {
  static_assert(std::is_trivially_copyable_v<T>, "Elements are moved as bytes, never destroyed.");

 public:
  static constexpr int kDefaultStep = 128;

  // Starts with room for `step` elements. Growing adds `step` once, and doubles from then on.
  explicit EArray(int step = kDefaultStep) : step_(step > 0 ? step : kDefaultStep) {
    Reallocate(step_);
  }
  EArray(const EArray&) = delete;
  EArray& operator=(const EArray&) = delete;

  int GetCount() const { return count_; }
  bool IsEmpty() const { return count_ == 0; }
  int capacity() const { return capacity_; }

  T* GetData() { return buffer_.get(); }
  const T* GetData() const { return buffer_.get(); }
  T GetAt(int index) const { return buffer_[index]; }
  T& operator[](int index) { return buffer_[index]; }
  const T& operator[](int index) const { return buffer_[index]; }
  T* begin() { return GetData(); }
  T* end() { return begin() + count_; }
  const T* begin() const { return GetData(); }
  const T* end() const { return begin() + count_; }

  // The new element's index, or -1. By value, as it may be an element of the buffer that goes.
  int Add(T element) {
    if (count_ == capacity_) {
      if (!Reallocate(int64_t{capacity_} + step_)) return -1;
      step_ = capacity_;
    }
    buffer_[count_] = element;
    return count_++;
  }

  // Removes as many of the `count` elements as there are.
  void RemoveAt(int index, int count = 1) {
    if (index < 0 || index >= count_ || count <= 0) return;
    count = std::min(count, count_ - index);
    std::copy(begin() + index + count, end(), begin() + index);
    count_ -= count;
  }

  // Returns the new count, which is lower when memory ran out. A slot that comes back into use
  // holds what it held; a new one is zero.
  int SetLength(int length) {
    if (length > capacity_) Reallocate(int64_t{length} + step_);
    return count_ = std::clamp(length, 0, capacity_);
  }

  void TrimEnd(int count) { count_ -= std::clamp(count, 0, count_); }
  void Clear() { count_ = 0; }

 private:
  bool Reallocate(int64_t capacity) {
    if (capacity > INT_MAX) return false;
    GuardedPtr<T> buffer = MakeGuarded<T>(capacity);
    if (!buffer) return false;
    std::copy(begin(), end(), buffer.get());
    buffer_ = std::move(buffer);
    capacity_ = static_cast<int>(capacity);
    return true;
  }

  GuardedPtr<T> buffer_;
  int capacity_ = 0;
  int count_ = 0;
  int step_;
};

}  // namespace vexa
