/*
 * Owns the open documents, each with its undo history and the pens it came with, and keeps track
 * of the current one. AddData, Remove and Move change the list; the other methods look documents
 * up, name them or go through the objects of their pages. Documents are held by pointer, so a
 * JOV_VektData stays at its address when the list grows or is reordered, and m_pCurrent is valid
 * until its document is removed.
 */
#include "workspace/data_list.h"

#include <algorithm>
#include <set>

#include "document/appearance/material_preset.h"
#include "document/appearance/pen_set.h"
#include "document/data.h"
#include "document/pages/page.h"
#include "foundation/localized_text.h"
#include "foundation/move_before.h"
#include "workspace/undo/undo_manager.h"

namespace {

// Gathers each pen of the leaves once and appends those that no pen set has. Only this document's
// pens are compared with each other, so one that is already in pens is added again.
void AddForeignPens(const JOV_VektData& data, std::vector<JOV_VektPen>& pens) {
  std::vector<JOV_VektPen> used;
  for (const auto& page : data.GetPages())
    page->GetRoot().VisitLeaves([&used](const JOV_VektObject& leaf) {
      const Boxed<JOV_VektPen>& own = leaf.GetAppearance().pen;
      if (own && std::ranges::count(used, *own) == 0) used.push_back(*own);
    });
  std::ranges::remove_copy_if(used, std::back_inserter(pens),
                              [](const JOV_VektPen& pen) { return GetPenSets().HasPen(pen); });
}

}  // namespace

JOV_VektDataList::JOV_VektDataList() = default;
JOV_VektDataList::~JOV_VektDataList() = default;

JOV_VektData* JOV_VektDataList::GetAt(int index) const {
  return index >= 0 && index < GetCount() ? m_vDocuments[size_t(index)].data.get() : nullptr;
}

JOV_VektData* JOV_VektDataList::FindByPath(const JOV_Path& path) const {
  if (path.IsEmpty()) return nullptr;
  for (const Document& document : m_vDocuments) {
    const JOV_Path& own = document.data->GetFilePath();
    if (own.Equals(path) || own.IsSameFile(path)) return document.data.get();
  }
  return nullptr;
}

// Null is never in the list, so it gives -1, and GetUndoManager then gives null.
int JOV_VektDataList::IndexOf(const JOV_VektData* data) const {
  for (int i = 0; i < GetCount(); ++i)
    if (GetAt(i) == data) return i;
  return -1;
}

JOV_UndoManager_Vekt* JOV_VektDataList::GetUndoManager(const JOV_VektData* data) const {
  const int index = IndexOf(data);
  return index < 0 ? nullptr : m_vDocuments[size_t(index)].history.get();
}

JOV_String JOV_VektDataList::GetShownTitle(const JOV_VektData& data) const {
  const JOV_String& title = data.GetTitle();
  const JOV_Path folder = data.GetFolder();
  const bool isShared = std::ranges::any_of(m_vDocuments, [&](const Document& other) {
    return other.data.get() != &data && other.data->GetTitle() == title;
  });
  return isShared && !folder.IsEmpty() ? folder.GetFileName() + '/' + title.Std() : title.Std();
}

// With Untitled-1 and Untitled-3 open the loop stops at 2. The prefix counts wherever it stands in
// a title.
JOV_String JOV_VektDataList::SuggestUntitledName() const {
  const std::string prefix = TranslateName("Untitled") + '-';
  std::set<long> taken;
  for (const Document& document : m_vDocuments) {
    const std::string& title = document.data->GetTitle().Std();
    if (const size_t at = title.find(prefix); at != std::string::npos)
      taken.insert(TextToLong(title.c_str() + at + prefix.size()));
  }
  long number = 1;
  while (taken.contains(number)) ++number;
  return prefix + std::to_string(number);
}

void JOV_VektDataList::UpdateMaterialPreset(const JOV_VektCutMaterialPreset& preset) const {
  for (const Document& document : m_vDocuments)
    for (const auto& page : document.data->GetPages())
      UpdateMaterialPresetRecursive(page->GetRoot(), preset);
}

void JOV_VektDataList::UpdatePen(const JOV_VektPen& old, const JOV_VektPen& renamed) const {
  for (const Document& document : m_vDocuments)
    for (const auto& page : document.data->GetPages())
      page->GetRoot().VisitLeaves([&](JOV_VektObject& leaf) {
        const Boxed<JOV_VektPen>& own = leaf.GetAppearance().pen;
        if (own && *own == old) leaf.SetPen(&renamed);
      });
}

std::vector<JOV_VektPen> JOV_VektDataList::GetForeignPens() const {
  std::vector<JOV_VektPen> pens;
  for (const Document& document : m_vDocuments) {
    pens.insert(pens.end(), document.foreignPens.begin(), document.foreignPens.end());
    AddForeignPens(*document.data, pens);
  }
  return pens;
}

JOV_VektData& JOV_VektDataList::AddData(std::unique_ptr<JOV_VektData> data) {
  // The pointer is taken before data is moved away, and the history is made with the document
  // through it. The pens are noted now, as later edits may take them off the objects.
  m_pCurrent = data.get();
  m_vDocuments.push_back({std::move(data), std::make_shared<JOV_UndoManager_Vekt>(*m_pCurrent)});
  AddForeignPens(*m_pCurrent, m_vDocuments.back().foreignPens);
  return *m_pCurrent;
}

bool JOV_VektDataList::Remove(const JOV_VektData* data) {
  const int index = IndexOf(data);
  if (index < 0) return false;
  // The history goes before its document.
  const Document removed = std::move(m_vDocuments[size_t(index)]);
  // Erasing assigns each later document over the one before it, which would replace data ahead of
  // history. Moved out first, the document lives until the return, and its members are then
  // destroyed last to first.
  m_vDocuments.erase(m_vDocuments.begin() + index);
  // Closing the first one makes its successor current, which is now at 0; with an empty list
  // GetAt(0) gives null.
  if (data == m_pCurrent) m_pCurrent = GetAt(std::max(index - 1, 0));
  return true;
}

JOV_VektData* JOV_VektDataList::SelectAt(int index) {
  return GetAt(index) ? m_pCurrent = GetAt(index) : nullptr;
}

bool JOV_VektDataList::Move(int from, int to) { return MoveBefore(m_vDocuments, from, to); }
