/*
 * Checks the memory helpers: guarded heap blocks, the growing array EArray, the hash map EMap and
 * the buffer pool EBufferPool. Small fixed cases pin down limits and growth, while two long random
 * runs compare the map with std::map and watch the pool for overlapping buffers. The random
 * generators have fixed seeds, so a failure repeats on the next run.
 */
#include <gmock/gmock.h>

#include <random>

#include "core/memory/buffer_pool.h"
#include "core/memory/earray.h"
#include "core/memory/emap.h"
#include "support/platform/allocations.h"

namespace vexa {
namespace {

using testing::ElementsAre;

uintptr_t AddressOf(const void* pointer) { return reinterpret_cast<uintptr_t>(pointer); }

std::vector<int> ElementsOf(const EArray<int>& array) { return {array.begin(), array.end()}; }

TEST(GuardedHeap, BlocksAreZeroedAlignedAndFenced) {
  for (size_t size : {0, 1, 21}) {
    const GuardedPtr<char> block = MakeGuarded<char>(size);
    EXPECT_EQ(AddressOf(block.get()) % 16, 0u);
    EXPECT_EQ(HeapSizeGuarded(block.get()), size);
    // The string starts four bytes before the block and runs four past its end, so it takes in
    // both fences: for 21 bytes it is 29 long. A block of size 0 still has its fences.
    EXPECT_EQ(std::string(block.get() - 4, size + 8), "$$$$" + std::string(size, '\0') + "$$$$");
  }
  // The two fences need 8 more bytes, which would wrap the total around to 3. The request has to
  // fail instead of giving a tiny block.
  EXPECT_EQ(HeapAllocGuarded(SIZE_MAX - 4), nullptr);
}

TEST(EArray, DoublesAndMayBeGivenItsOwnElement) {
  EArray<int> array(16);
  array.Add(7);
  std::set<int> capacities;
  for (int index = 1; index < 100; ++index) {
    // The argument refers into the array's own storage. When Add has to grow, the value must be
    // taken before the old storage goes away.
    ASSERT_EQ(array.Add(array[0]), index);
    capacities.insert(array.capacity());
  }
  EXPECT_THAT(capacities, ElementsAre(16, 32, 64, 128));
  EXPECT_EQ(ElementsOf(array), std::vector(100, 7));
  EXPECT_EQ(EArray<int>(0).capacity(), 128);
}

TEST(EArray, RemovesOnlyWhatIsThere) {
  const struct {
    // The count is cut to what lies behind the index, and adding INT_MAX to index 2 must not
    // overflow. An index outside the array removes nothing.
    int index, count;
    std::vector<int> left;
  } cases[] = {{1, 2, {0, 3}},
               {1, 0, {0, 1, 2, 3}},
               {4, 1, {0, 1, 2, 3}},
               {2, INT_MAX, {0, 1}},
               {-1, 1, {0, 1, 2, 3}}};
  for (const auto& [index, count, left] : cases) {
    EArray<int> array;
    for (int value : {0, 1, 2, 3}) array.Add(value);
    array.RemoveAt(index, count);
    EXPECT_EQ(ElementsOf(array), left);
  }
}

TEST(EArray, LengthExposesOldSlotsAsTheyWereAndNewOnesAsZero) {
  EArray<int> array(2);
  array.Add(5);
  array.Add(6);
  // Trimming more than there is empties the array but leaves 5 and 6 in their slots, which is why
  // SetLength(2) brings them back.
  array.TrimEnd(3);
  EXPECT_TRUE(array.IsEmpty());
  EXPECT_EQ(array.SetLength(2), 2);
  EXPECT_EQ(array.SetLength(3), 3);
  EXPECT_THAT(ElementsOf(array), ElementsAre(5, 6, 0));
  // The return value is the length that was reached, here the capacity and not the length asked
  // for.
  EXPECT_EQ(array.SetLength(INT_MAX), array.capacity());
}

TEST(EMap, AgreesWithAStandardMap) {
  // So close together that many keys share a bucket.
  const char keys[400] = {};
  EMap<const char*, int> map;
  std::map<const char*, int> expected;
  std::mt19937 random(1);
  for (int step = 0; step < 20000; ++step) {
    // The keys are addresses that are compared and never read through. The first 1000 steps use
    // three of them, so that inserting, finding and removing hit the same key often.
    const char* const key = keys + random() % (step < 1000 ? 3 : sizeof keys);
    if (random() % 2) {
      ASSERT_EQ(map.GetOrInsert(key)++, expected[key]++);
    } else {
      int value = 0;
      ASSERT_EQ(map.Lookup(key, value), expected.contains(key));
      // A failed lookup must leave the value at 0. The test for the key comes first because
      // expected[key] would insert it and spoil the count.
      ASSERT_EQ(value, expected.contains(key) ? expected[key] : 0);
      ASSERT_EQ(map.RemoveKey(key), expected.erase(key) == 1);
    }
    ASSERT_EQ(map.GetCount(), std::ssize(expected));
  }
}

TEST(EBufferPool, AlternatesLanesAndGrowsAsABlockRunsEmpty) {
  EBufferPool pool(576, 1024, 5);
  void* const first = pool.Get();
  pool.Release(first);
  EXPECT_NE(pool.Get(), first);
  EXPECT_EQ(pool.Get(), first);
  const auto take = [&] {
    // Two buffers are out already, so this brings the total to 2046 of the 2048 in two blocks of
    // 1024.
    for (int taken = 2; taken < 2046; ++taken) std::ignore = pool.Get();
  };
  EXPECT_EQ(CountAllocations(take), 0u);
  // One buffer is left in each lane's block. Taking it adds a block at once, not at the next
  // request, so the count goes from 2 to 3 to 4.
  for (size_t blocks : {2, 3, 4}) {
    EXPECT_EQ(pool.block_count(), blocks);
    EXPECT_NE(pool.Get(), nullptr);
  }
}

TEST(EBufferPool, NeverHandsOutABufferTwiceAndReusesItsBlocks) {
  constexpr size_t kSize = 13, kMostOut = 40;
  EBufferPool pool(kSize, 4);
  std::vector<std::pair<char*, char>> out;
  std::mt19937 random(1);
  for (int step = 0; step < 20000; ++step) {
    if (out.empty() || (out.size() < kMostOut && random() % 2)) {
      const auto [buffer, mark] = out.emplace_back(static_cast<char*>(pool.Get()), step);
      // Each buffer is filled to its full size with its own mark. If the pool handed out
      // overlapping memory, a later fill would damage the mark that is checked before the release.
      std::fill_n(buffer, kSize, mark);
    } else {
      const auto chosen = out.begin() + random() % out.size();
      ASSERT_EQ(std::string(chosen->first, kSize), std::string(kSize, chosen->second));
      pool.Release(chosen->first);
      out.erase(chosen);
    }
  }
  // Forty buffers fit into 10 blocks of 4, and two more blocks are allowed. A pool that did not
  // reuse released buffers would go far beyond 12.
  EXPECT_LE(pool.block_count(), kMostOut / 4 + 2);
}

TEST(EBufferPool, PageAlignedSlotsFillWholePages) {
  EXPECT_EQ(EBufferPool(0, 1).buffer_size(), 4088u);
  EBufferPool pool(5000, 2, 1, true);
  // 5000 bytes need two pages of 4096, and the 8 bytes in front of the buffer come off: 8192 - 8 =
  // 8184.
  EXPECT_EQ(pool.buffer_size(), 8184u);
  for (int i = 0; i < 3; ++i) EXPECT_EQ(AddressOf(pool.Get()) % EBufferPool::kPageSize, 8u);
}

TEST(EBufferPool, GivesNullWhenNoBlockCanBeMade) {
  EBufferPool pool(UINT32_MAX, 2);
  EXPECT_EQ(pool.Get(), nullptr);
  pool.Release(nullptr);
}

}  // namespace
}  // namespace vexa
