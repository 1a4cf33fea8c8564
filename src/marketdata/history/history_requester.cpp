/*
 * Keeps one process-wide lookup function in an atomic; each query loads it once, so the function
 * tested for null is the one called, even while another thread replaces it.
 */
#include "marketdata/history/history_requester.h"

#include <atomic>

namespace vexa {
namespace {

std::atomic<HistoryRequester* (*)()> requester_source = nullptr;

}  // namespace

void SetHistoryRequesterSource(HistoryRequester* (*source)()) { requester_source = source; }

HistoryRequester* RequesterFor(RequestId asker) {
  const auto source = requester_source.load();
  return source && asker != RequestId::kNone ? source() : nullptr;
}

bool HasHistoryRequester() {
  const auto source = requester_source.load();
  return source && source();
}

}  // namespace vexa
