// The load under which the terminal as a whole is measured.
#pragma once

#include <cstddef>

namespace vexa {

constexpr size_t kLoadInstruments = 20'000;
constexpr double kFloodQuotesPerSecond = 100'000;
// The shipped page with a table for each of four exchanges.
constexpr int kFourTablesPage = 1;

}  // namespace vexa
