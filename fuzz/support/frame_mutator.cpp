// Mutates a byte that is followed by frames. Left to itself, libFuzzer could hardly lengthen a body
// or repeat a frame without putting all that follows out of step.
#include <algorithm>
#include <random>

#include "net/wire/packet.h"

extern "C" size_t LLVMFuzzerMutate(uint8_t* data, size_t size, size_t max_size);

namespace vexa {
namespace {

// Often enough a mutation ignores the frames, so that broken ones are tried too.
enum class Mutation { kAnyBytes, kBody, kRepeat, kDrop, kSwap, kAddFragment };
constexpr double kWeights[] = {8, 16, 1, 1, 1, 1};
constexpr size_t kMaxGrowth = 256;

struct WireFrame {
  PacketHead head;
  Bytes body;
};

std::vector<WireFrame> ReadFrames(ByteView stream) {
  std::vector<WireFrame> frames;
  while (const auto head = stream.Read<PacketHead>()) {
    frames.push_back({*head, stream.TakeUpTo(head->length).ToBytes()});
  }
  return frames;
}

void MutateBody(Bytes& body) {
  const size_t size = body.size();
  body.resize(size + kMaxGrowth);
  body.resize(LLVMFuzzerMutate(body.data(), size, body.size()));
}

void Mutate(std::vector<WireFrame>& frames, Mutation mutation, std::minstd_rand& dice) {
  const auto any = [&] { return frames.begin() + dice() % frames.size(); };
  const auto frame = any();
  WireFrame copy = *frame;
  if (mutation == Mutation::kBody) MutateBody(frame->body);
  if (mutation == Mutation::kRepeat) frames.insert(any(), copy);
  if (mutation == Mutation::kDrop) frames.erase(frame);
  if (mutation == Mutation::kSwap) std::iter_swap(frame, any());
  if (mutation == Mutation::kAddFragment) {
    copy.head.fragment_count = ++frame->head.fragment_count;
    ++copy.head.fragment_index;
    frames.insert(frame + 1, copy);
  }
}

}  // namespace
}  // namespace vexa

extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t max_size,
                                          unsigned seed) {
  using namespace vexa;
  std::minstd_rand dice(seed);
  std::discrete_distribution choose(std::begin(kWeights), std::end(kWeights));
  const Mutation mutation{choose(dice)};
  ByteView input(data, size);
  Bytes mutated = input.TakeUpTo(1).ToBytes();
  std::vector<WireFrame> frames = ReadFrames(input);
  if (frames.empty() || mutation == Mutation::kAnyBytes) {
    return LLVMFuzzerMutate(data, size, max_size);
  }

  Mutate(frames, mutation, dice);
  for (auto& [head, body] : frames) {
    head.length = static_cast<uint16_t>(body.size());
    AppendRecord(mutated, head);
    Append(mutated, body);
  }
  mutated.resize(std::min(mutated.size(), max_size));
  std::ranges::copy(mutated, data);
  return mutated.size();
}
