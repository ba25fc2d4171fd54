#include <algorithm>

#include "document/paths/path_interior.h"
#include "document/paths/path_list.h"

void JOV_VektPathList::ClassifyPaths() const {
  if (m_bClassified) return;
  m_bClassified = true;
  for (const auto& path : m_vPaths)
    path->SetPlace(m_vPaths.size() == 1 ? JOV_VektPath::kOnly : JOV_VektPath::kOuter);
  if (m_vPaths.size() < 2) return;

  // A sweep from left to right. Only paths that the sweep is within can contain the next one.
  struct Entry {
    JOV_VektPath* path;
    JOV_Rect<double> box;
    std::optional<PathInterior> interior;  // made when first asked
  };
  std::vector<Entry> entries;
  entries.reserve(m_vPaths.size());
  for (const auto& path : m_vPaths) {
    const auto& box = path->GetCurveBounds();
    const bool hasPlace = !path->IsEmpty() && box.left <= box.right;  // not for damaged numbers
    if (hasPlace) entries.push_back({path.get(), box, {}});
  }
  std::ranges::sort(entries, {}, [](const Entry& entry) { return entry.box.left; });

  std::vector<Entry*> around;
  auto next = entries.begin();
  for (Entry& inner : entries) {
    for (; next != entries.end() && next->box.left <= inner.box.left; ++next)
      if (next->path->IsClosed()) around.push_back(&*next);
    std::erase_if(around, [&](Entry* outer) { return outer->box.right < inner.box.left; });

    const bool isInside = std::ranges::any_of(around, [&](Entry* outer) {
      if (outer == &inner || !outer->box.Contains(inner.box)) return false;
      if (!outer->interior) outer->interior.emplace(*outer->path);
      return outer->interior->Contains(*inner.path);
    });
    if (isInside) inner.path->SetPlace(JOV_VektPath::kInner);
  }
}
