#include "document/document_id.h"

#include <algorithm>
#include <limits>

namespace {
int64_t s_nLastId = 0;
}

int64_t NewDocumentId() { return ++s_nLastId; }

bool ReuseDocumentId(int64_t id) {
  if (id <= 0 || id > std::numeric_limits<int64_t>::max() / 2) return false;
  s_nLastId = std::max(s_nLastId, id);
  return true;
}
