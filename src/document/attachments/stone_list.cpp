/*
 * Loads the pictures of stones from a folder once and hands them out by position or name. The list
 * owns them and answers plain pointers, which stay good while more are added, but not after Clear.
 */
#include "document/attachments/stone_list.h"

#include <algorithm>

#include "document/drawing/draw_flags.h"
#include "foundation/files/path_list.h"

JOV_VektRhinestoneStoneList& JOV_VektRhinestoneStoneList::Get() {
  static JOV_VektRhinestoneStoneList list;
  return list;
}

void JOV_VektRhinestoneStoneList::LoadFile(const JOV_Path& folder, const Importer& import) {
  JOV_PathList files;
  folder.GetChildPaths(files);
  // Only the new stones are sorted, so those from an earlier folder keep their positions and the
  // first one stays the fallback.
  const size_t before = m_vStones.size();
  for (const JOV_Path& file : files) {
    if (StringCompareNoCase(file.GetExtension(), "svg") != 0) continue;
    std::unique_ptr<JOV_VektObject> stone = import(file);
    if (!stone) continue;
    // A group around a single child is dropped, so that the child itself becomes the stone and
    // takes the file's name.
    if (stone->GetChildren().size() == 1) stone = stone->RemoveChild(stone->GetChild(0));
    stone->SetName(file.GetFileName());
    stone->GetBounds();  // worked out now, so that no reader has to
    m_vStones.push_back(std::move(stone));
  }
  std::sort(m_vStones.begin() + before, m_vStones.end(),
            [](const auto& a, const auto& b) { return a->GetName() < b->GetName(); });
}

const JOV_VektObject* JOV_VektRhinestoneStoneList::GetStone(size_t index) const {
  return index < m_vStones.size() ? m_vStones[index].get() : nullptr;
}

const JOV_VektObject* JOV_VektRhinestoneStoneList::FindByName(const JOV_String& name) const {
  const auto found = std::ranges::find(m_vStones, name, &JOV_VektObject::GetName);
  return found == m_vStones.end() ? nullptr : found->get();
}

void JOV_VektRhinestoneStoneList::DrawStone(const JOV_VektObject& stone, JOV_GfxContext2d& context,
                                            const JOV_Rect<double>& rect) {
  stone.DrawScaled(context, rect, kDrawFill);
}
