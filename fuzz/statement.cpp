// Reads the input as a cache file, and as a statement: by the default layout, and by one of its
// own that ends at the first form feed.
#include "tradesession/statements/statement_cache.h"
#include "tradesession/statements/statement_parser.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace vexa;
  const ByteView input(data, size);
  if (UnpackStatementFile(input).size() > kLongestStatement) qFatal("A statement is too long.");
  if (UnpackStatementFile(*PackStatementFile(input.AsText())).view() != input.AsText()) {
    qFatal("The cache has changed a statement.");
  }

  ByteView text = input;
  const Profile own_layout(text.TakeUpTo(std::ranges::find(text, '\f') - text.begin()));
  for (const Profile& layout : {own_layout, Profile()}) {
    StatementQueryContext context{.start_date = GbkView("20260302")};
    StatisticsSeries series;
    StatementParser::ParseStatement(text.AsText(), layout, context, series);
    const size_t rows = series.fills.size() + series.closes.size() + series.positions.size();
    if (rows > 3 * text.size()) qFatal("There are more rows than words.");
  }
  return 0;
}
