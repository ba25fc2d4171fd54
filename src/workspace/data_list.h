#pragma once

#include <memory>
#include <vector>

#include "document/appearance/pen.h"
#include "foundation/string.h"

class JOV_Path;
class JOV_UndoManager_Vekt;
class JOV_VektData;
struct JOV_VektCutMaterialPreset;

/// The open documents in the order of their tabs, each with its undo history. They are opened,
/// chosen and closed through the workspace.
class JOV_VektDataList {
 public:
  JOV_VektDataList();
  ~JOV_VektDataList();

  int GetCount() const { return int(m_vDocuments.size()); }
  // Null, or -1, for one that isn't there.
  JOV_VektData* GetAt(int index) const;
  JOV_VektData* GetCurrent() const { return m_pCurrent; }
  JOV_VektData* FindByPath(const JOV_Path& path) const;
  int IndexOf(const JOV_VektData* data) const;
  JOV_UndoManager_Vekt* GetUndoManager(const JOV_VektData* data) const;
  /// With its folder, as "Rose/Logo", where another document has the same title.
  JOV_String GetShownTitle(const JOV_VektData& data) const;
  /// "Untitled-" and the smallest number that is free.
  JOV_String SuggestUntitledName() const;
  /// The objects of all documents whose preset has this name and kind take its values, in no undo
  /// step. The caller notifies.
  void UpdateMaterialPreset(const JOV_VektCutMaterialPreset& preset) const;
  /// The same for a pen that was renamed.
  void UpdatePen(const JOV_VektPen& old, const JOV_VektPen& renamed) const;
  /// What their objects have, or had when they were opened, and no set of the user's has.
  std::vector<JOV_VektPen> GetForeignPens() const;

  JOV_VektData& AddData(std::unique_ptr<JOV_VektData> data);
  /// In place of the current one, the one before it becomes current.
  bool Remove(const JOV_VektData* data);
  JOV_VektData* SelectAt(int index);
  bool Move(int from, int to);

 private:
  struct Document {
    std::unique_ptr<JOV_VektData> data;
    std::shared_ptr<JOV_UndoManager_Vekt> history;
    std::vector<JOV_VektPen> foreignPens;  // that it came with
  };

  std::vector<Document> m_vDocuments;
  JOV_VektData* m_pCurrent = nullptr;
};
