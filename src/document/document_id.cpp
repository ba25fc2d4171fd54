#include "document/document_id.h"

#include <algorithm>

namespace {
int64_t s_nLastId = 0;
}

int64_t NewDocumentId() { return ++s_nLastId; }

void KeepDocumentIdsAbove(int64_t id) { s_nLastId = std::max(s_nLastId, id); }
