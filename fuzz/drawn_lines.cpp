// Whatever a drawn-line file holds can be loaded, painted, pointed at, listed and saved again.
#include "drawing/store/line_listing.h"
#include "support/drawing/line_board.h"
#include "support/marketdata/test_store.h"
#include "support/offscreen.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace vexa;
  StartOffscreen();
  static const TestStore store;

  auto records = DecodeLineRecords({data, size});
  if (!records) return 0;
  for (LKEEPER_VSL7& record : *records) {
    DescribeLineRecord(record);
    // A font lasts as long as the process, so a long run must not ask for ever new ones.
    record.font_face = GbkView("Tahoma");
    record.font_size %= 64;
  }
  if (!WriteLineRecords(*records)) return 0;
  std::erase_if(*records, std::not_fn(IsPossibleLine));
  if (records->empty()) return 0;

  LineBoard board;
  board.owner = records->front().owner();
  board.Picture();
  board.Click({56, 170});
  board.Click({300, 60});
  board.lines.ShowAllLines();
  board.Picture();
  if (!board.owner.empty() && board.lines.lines().size() < LoadStoredLines(board.owner)->size()) {
    std::abort();
  }
  return 0;
}
