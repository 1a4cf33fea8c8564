#include "platform/gui/sound.h"

#include <gmock/gmock.h>

#include "support/platform/temp_home.h"

namespace vexa {
namespace {

TEST(Sound, AWaveFileCutAnywhereGivesItsWholeSamplesOrNothing) {
  const Bytes file =
      Hex("52494646 00000000 57415645 4c495354 01000000 0000"
          "666d7420 10000000 0100 0100 22560000 00000000 0300 1800"
          "64617461 06000000 ff3412 000080");
  EXPECT_THAT(DecodeWave(file).value().samples, testing::ElementsAre(0x1234, -0x8000));
  for (size_t size = 0; size < file.size(); ++size) {
    const auto sound = DecodeWave({file.data(), size});
    EXPECT_EQ(sound.has_value(), size >= file.size() - 6) << size;
  }
}

TEST(Sound, TheShippedAlarmIsPlayable) {
  const TempHome home(TempHome::Content::kShipped);
  EXPECT_GT(DecodeWave(ReadBytes("Alarm.wav")).value().samples.size(), 10'000u);
}

}  // namespace
}  // namespace vexa
