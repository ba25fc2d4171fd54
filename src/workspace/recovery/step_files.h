#pragma once

#include <deque>
#include <map>

#include "foundation/files/path.h"
#include "workspace/undo/undo_manager.h"

class BackgroundWriter;

/// Moves the outlines and matrices of large, older undo steps out of memory, into a file for each
/// step. They leave only when that is written, so a full disk loses no step.
class UndoStepFiles : public UndoStepStore {
 public:
  UndoStepFiles(JOV_Path folder, std::weak_ptr<BackgroundWriter> writer);
  ~UndoStepFiles() override;

  void Keep(const std::shared_ptr<JOV_UndoAction_Vekt>& step) override;
  bool Fetch(JOV_UndoAction_Vekt& step) override;

  /// So many steps are at hand without reading.
  static constexpr size_t kRecentSteps = 8;

 private:
  struct File;
  void Write(const std::shared_ptr<JOV_UndoAction_Vekt>& step);

  JOV_Path m_Folder;
  std::weak_ptr<BackgroundWriter> m_pWriter;
  std::deque<std::weak_ptr<JOV_UndoAction_Vekt>> m_vRecent;
  std::map<const JOV_UndoAction_Vekt*, std::shared_ptr<File>> m_mapFiles;
  int64_t m_nLastFile = 0;
};
