// A small hash map keyed by pointers, whose nodes come in blocks and never move.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

namespace vexa {

// Maps pointers to plain values through 17 buckets of chained nodes. Nodes are carved from blocks
// and recycled through a free list; one `next` field serves both, linking a node in use into its
// bucket and a spare one into the free list. A reference from GetOrInsert holds until its key is
// removed or the map is emptied, however many keys are added meanwhile.
template <typename Key, typename Value>
class EMap {
  static_assert(std::is_pointer_v<Key> && std::is_trivially_copyable_v<Value>);

 public:
  static constexpr int kDefaultNodesPerBlock = 10;

  explicit EMap(int nodes_per_block = kDefaultNodesPerBlock)
      : nodes_per_block_(std::max(nodes_per_block, 1)) {}
  EMap(const EMap&) = delete;
  EMap& operator=(const EMap&) = delete;

  int GetCount() const { return count_; }

  [[nodiscard]] bool Lookup(Key key, Value& value) const {
    const Node* const node = FindNode(key);
    // On a miss `value` keeps what the caller put there.
    if (node) value = node->value;
    return node != nullptr;
  }

  // A new value is zero.
  Value& GetOrInsert(Key key) {
    if (Node* const node = FindNode(key)) return node->value;
    Node*& head = buckets_[BucketOf(key)];
    Node* const node = NewNode();
    *node = {head, key, Value{}};
    head = node;
    return node->value;
  }

  // Removing the last key frees all the blocks.
  bool RemoveKey(Key key) {
    // `link` is the pointer that leads to the node, so the first of a bucket needs no special
    // case.
    for (Node** link = &buckets_[BucketOf(key)]; *link; link = &(*link)->next) {
      if ((*link)->key != key) continue;
      // Unlinked first, because FreeNode may free the very block that holds the node.
      FreeNode(std::exchange(*link, (*link)->next));
      return true;
    }
    return false;
  }

  void RemoveAll() {
    // Buckets and free list point into the blocks, so they are reset together.
    buckets_ = {};
    free_list_ = nullptr;
    blocks_.clear();
    count_ = 0;
  }

 private:
  static constexpr size_t kBucketCount = 17;
  // Heap addresses do not differ in these.
  static constexpr int kAlignmentBits = 4;

  struct Node {
    Node* next;
    Key key;
    Value value;
  };

  static size_t BucketOf(Key key) {
    // 0x1000 gives 256 % 17 = 1, and 0x1010 gives 2.
    return (reinterpret_cast<uintptr_t>(key) >> kAlignmentBits) % kBucketCount;
  }

  Node* FindNode(Key key) const {
    Node* node = buckets_[BucketOf(key)];
    while (node && node->key != key) node = node->next;
    return node;
  }

  Node* NewNode() {
    if (!free_list_) {
      Node* const block = blocks_.emplace_back(std::make_unique<Node[]>(nodes_per_block_)).get();
      // Counts down so that the list begins with the block's first node.
      for (int i = nodes_per_block_; i-- > 0;) block[i].next = std::exchange(free_list_, &block[i]);
    }
    ++count_;
    return std::exchange(free_list_, free_list_->next);
  }

  void FreeNode(Node* node) {
    node->next = std::exchange(free_list_, node);
    if (--count_ == 0) RemoveAll();
  }

  std::array<Node*, kBucketCount> buckets_{};
  int count_ = 0;
  Node* free_list_ = nullptr;
  std::vector<std::unique_ptr<Node[]>> blocks_;
  int nodes_per_block_;
};

}  // namespace vexa
