/*
 * Counts ids up in one atomic counter, which ids read from files can push forward.
 */
#include "document/document_id.h"

#include <atomic>
#include <limits>

namespace {
std::atomic<int64_t> s_nLastId = 0;
}

int64_t NewDocumentId() { return ++s_nLastId; }

bool ReuseDocumentId(int64_t id) {
  if (id <= 0 || id > std::numeric_limits<int64_t>::max() / 2) return false;
  int64_t last = s_nLastId;
  // A failed exchange reloads last, so a higher id from another thread ends the loop.
  while (last < id && !s_nLastId.compare_exchange_weak(last, id)) {
  }
  return true;
}
