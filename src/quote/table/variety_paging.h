// Paging through a table of futures by variety: from main contract to main contract.
#pragma once

namespace vexa {

class ReportRows;

// Adjacent rows of one variety, by their indexes.
struct VarietyGroup {
  int first;
  int last;
  // The most held and traded one.
  int main_contract;
};

// The group after (`step` +1) or before (-1) that of the row; past either end, that at the other.
VarietyGroup NextVariety(const ReportRows& rows, int index, int step);

}  // namespace vexa
