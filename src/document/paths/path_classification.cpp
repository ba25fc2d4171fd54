/*
 * Marks each path of a list as alone, inner or outer, once until m_bClassified is cleared.
 */
#include "document/paths/path_interior.h"
#include "document/paths/path_list.h"

void JOV_VektPathList::ClassifyPaths() const {
  if (m_bClassified) return;
  if (m_vPaths.size() == 1) {
    m_vPaths[0]->SetPlace(JOV_VektPath::kOnly);
  } else {
    std::vector<const JOV_VektPath*> paths;
    for (const auto& path : m_vPaths) paths.push_back(path.get());
    const auto outers = FindOuterPaths(paths, 1);
    // A path is inner as soon as one path is found around it.
    for (size_t i = 0; i < paths.size(); ++i)
      m_vPaths[i]->SetPlace(outers[i].empty() ? JOV_VektPath::kOuter : JOV_VektPath::kInner);
  }
  m_bClassified = true;
}
