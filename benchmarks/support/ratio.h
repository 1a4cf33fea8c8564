// A speed target: our cost divided by that of a reference measured in the same run.
//
//   const Ratio kCodeLookup("code-lookup", 1.5, Timed(LookUpCodes), Timed(LookUpInHashMap));
#pragma once

#include <benchmark/benchmark.h>

#include <functional>

namespace vexa {

// Yields a cost, in any unit that both sides of a ratio share.
using Measurement = std::function<double()>;

// The best time per iteration of a few runs of `body`, in nanoseconds.
Measurement Timed(std::function<void(benchmark::State&)> body);

// Defining one at namespace scope adds it to the program's list.
struct Ratio {
  enum class Runs { kAlways, kWhenNamed };

  Ratio(const char* name, double target, Measurement ours, Measurement reference);
  // For two sides that are measured together: `quotient` yields the ratio itself.
  Ratio(const char* name, double target, Measurement quotient, Runs runs = Runs::kAlways);

  const char* name;
  double target;
  Measurement quotient;
  Runs runs;
};

}  // namespace vexa
