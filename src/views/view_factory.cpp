#include "views/view_factory.h"

namespace vexa {

TMultiViewChild* ViewFactory::Create(const ViewSetup& setup) const {
  const auto maker = makers_.find(setup.attr.type);
  return maker == makers_.end() ? new TMultiViewChild({setup.page}) : maker->second(setup);
}

}  // namespace vexa
