// Any RefLine.dat and any file of weights load, adjust bars and give a tip; a save keeps what
// loads. The input serves as both files.
#include "chart/kline/model/ex_rights.h"
#include "chart/kline/model/ref_line_file.h"
#include "core/process_values.h"
#include "support/marketdata/history_aids.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

// A save for one instrument must leave the lines of every other as they were. So the lines for
// copper are loaded before the save for share and compared after it, whatever the input made of
// them.
void CheckRefLines(ByteView file) {
  const STKPTR copper = TestStore::Stock("010101");
  const STKPTR share = TestStore::Stock("600000");
  WriteBytes(UserFolder() + "RefLine.dat", file);
  const std::vector<IndexRefLine> kept = LoadRefLines(copper);
  const std::vector<IndexRefLine> added{{1.5, 1}};
  if (!SaveRefLines(share, added) || LoadRefLines(share) != added || LoadRefLines(copper) != kept) {
    std::abort();
  }
}

void CheckWeights(ByteView file) {
  const STKPTR share = TestStore::Stock("600000");
  // The store outlives a single input, so the size check below holds only if nothing is left of a
  // longer file written earlier.
  if (!FileOf(share, HistoryFileKind::kWeights).WriteFrom(0, file)) std::abort();
  const WeightTable weights = WeightTable::LoadWeights(share, RequestId::kNone);
  // Any file with room for one whole record must give a weight, and a shorter one must give none.
  if (weights.empty() != (file.size() < sizeof(WeightRecord))) std::abort();

  const std::vector<PackedDateTime> axis{{1990, 12, 19}, {2020, 6, 10}, {4095, 12, 31}};
  for (size_t i = 0; i < axis.size(); ++i) {
    for (const ExRights mode : {ExRights::kForward, ExRights::kBackward}) {
      // The prices include both ends of int32_t. After either adjustment the close must still lie
      // between the low and the high.
      KLineBar bar{axis[i], 1000, 0, INT32_MAX, INT32_MIN};
      weights.Adjust({&bar, 1}, mode);
      if (bar.low > bar.close || bar.close > bar.high) std::abort();
    }
    const TimeRange range = RangeOfPositions(axis, i, i, true);
    const QString tip = weights.FormatWeightText(range, TestStore::Record("600000"));
    // The range covers bar i alone, and the tip must have text exactly when a weight falls in it.
    if (tip.isEmpty() == weights.HasWeightInRange(range)) std::abort();
  }
}

}  // namespace
}  // namespace vexa

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const vexa::TestStore store;
  vexa::CheckRefLines({data, size});
  vexa::CheckWeights({data, size});
  return 0;
}
