/*
 * Fills the factory from which the page makes its views; TReport, for kReport, is its one entry.
 */
#include "shell/frame/view_kinds.h"

#include "quote/table/quote_table.h"

namespace vexa {

ViewFactory AllViewKinds() {
  ViewFactory kinds;
  kinds.Register<TReport>(ViewType::kReport);
  return kinds;
}

}  // namespace vexa
