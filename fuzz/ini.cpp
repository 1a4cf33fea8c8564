// Reads the input as an INI file in every way that settings are read, and then changes it.
#include <array>
#include <cstdlib>
#include <tuple>

#include "core/text.h"
#include "platform/os/files/profile.h"

namespace vexa {
namespace {

void ReadAsLists(GbkView value) {
  std::array<int, 4> numbers{};
  ParseIntList(numbers, value);
  std::ignore = ParseDoubleList(value);
  std::ignore = SplitQuoted(value, ",|");
  while (!value.empty()) ReadTrimmedField(value, ',', numbers.size());
}

}  // namespace
}  // namespace vexa

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace vexa;
  Profile profile(ByteView(data, size));
  for (GbkView section : profile.Sections()) {
    for (const auto& [key, value] : profile.Entries(section)) {
      profile.GetInt(section, key, 0);
      ReadAsLists(value);
    }
  }

  profile.Set("Parameter", "Key", "7");
  if (Profile(profile.ToBytes()).GetInt("Parameter", "Key", 0) != 7) std::abort();
  profile.RemoveKey("Parameter", "Key");
  return 0;
}
