// Whatever an alarm file decodes to is within bounds, and survives being saved and loaded.
#include "dialogs/alarms/alarm_file.h"
#include "support/marketdata/test_store.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace vexa;
  static const TestStore store;
  const auto loaded = DecodeAlarms({data, size});
  if (!loaded) return 0;
  const Bytes saved = EncodeAlarms(*loaded);
  if (loaded->alarms.size() > kMaxAlarms || EncodeAlarms(DecodeAlarms(saved).value()) != saved) {
    std::abort();
  }
  return 0;
}
