/*
 * Derives the version number from the version text, so the two agree: "2.13.405" gives 20130405.
 */
#include "core/version.h"

namespace vexa {

GbkView ProgramVersionText() { return VEXA_VERSION; }

uint32_t ProgramVersionNumber() {
  constexpr uint32_t kMajorUnit = 10'000'000;
  constexpr uint32_t kMinorUnit = 10'000;
  const auto numbers = ProgramVersionText().Split('.');
  return numbers[0].ToInt() * kMajorUnit + numbers[1].ToInt() * kMinorUnit + numbers[2].ToInt();
}

}  // namespace vexa
