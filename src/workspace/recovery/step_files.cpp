#include "workspace/recovery/step_files.h"

#include <algorithm>

#include "document/objects/object.h"
#include "project/object_xml.h"
#include "workspace/recovery/background_writer.h"
#include "workspace/undo/undo_action.h"

namespace {

using Copy = std::shared_ptr<const JOV_VektObject>;

/// Fewer aren't worth a file.
constexpr size_t kLeastNodes = 500;

bool IsWrittenExactly(const JOV_Color& color) { return color == JOV_Color(color.GetPacked()); }

/// Undo brings back every bit. So what a file would round, or work out anew as it does the layout
/// of a text, stays in memory.
bool IsWrittenExactly(const JOV_VektObject& object) {
  const JOV_VektAppearance& look = object.GetAppearance();
  return object.GetKind() == JOV_VektObject::kShape && !look.gradient && !look.pen &&
         !look.materialPreset && IsWrittenExactly(look.fillColor) &&
         IsWrittenExactly(look.strokeColor) && IsWrittenExactly(object.GetLayerColor());
}

}  // namespace

struct UndoStepFiles::File {
  JOV_Path path;
  std::weak_ptr<JOV_UndoAction_Vekt> step;
  std::vector<Copy*> places;  // in the step, which doesn't change any more
  std::shared_ptr<PictureTable> pictures = std::make_shared<PictureTable>();
  bool dropped = false;

  ~File() { path.DeleteFile(); }
};

UndoStepFiles::UndoStepFiles(JOV_Path folder, std::weak_ptr<BackgroundWriter> writer)
    : m_Folder(std::move(folder)), m_pWriter(std::move(writer)) {}

UndoStepFiles::~UndoStepFiles() = default;

void UndoStepFiles::Keep(const std::shared_ptr<JOV_UndoAction_Vekt>& step) {
  std::erase_if(m_mapFiles, [](const auto& entry) { return entry.second->step.expired(); });
  m_vRecent.push_back(step);
  if (m_vRecent.size() <= kRecentSteps) return;
  if (const auto oldest = m_vRecent.front().lock()) Write(oldest);
  m_vRecent.pop_front();
}

void UndoStepFiles::Write(const std::shared_ptr<JOV_UndoAction_Vekt>& step) {
  std::vector<Copy*> places;
  std::vector<Copy> copies;
  size_t nodes = 0;
  for (DocumentEdit& edit : step->edits)
    for (PageEdit& page : edit.pages)
      for (PageEdit::ObjectItem& item : page.objects)
        for (Copy* copy : {&item.state.before.copy, &item.state.after.copy}) {
          if (!*copy || !IsWrittenExactly(**copy)) continue;
          places.push_back(copy);
          copies.push_back(*copy);
          nodes += (*copy)->GetOwnPaths().TotalNodeCount();
        }
  const auto writer = m_pWriter.lock();
  if (!writer || nodes < kLeastNodes || m_mapFiles.contains(step.get())) return;

  const auto file = m_mapFiles[step.get()] = std::make_shared<File>();
  file->path.SetFolderAndFileName("_undo_" + std::to_string(++m_nLastFile), m_Folder);
  file->step = step;
  file->places = std::move(places);
  writer->Add(
      [folder = m_Folder, path = file->path, pictures = file->pictures,
       copies = std::move(copies)] {
        std::vector<const JOV_VektObject*> objects;
        for (const Copy& copy : copies) objects.push_back(copy.get());
        return folder.CreateFolder() &&
               path.WriteFile(WriteObjectsToXml(objects, pictures.get()), true);
      },
      [weak = std::weak_ptr(file), path = file->path](bool written) {
        const auto file = weak.lock();
        if (!file) path.DeleteFile();  // the step was used meanwhile
        if (!file || !written || file->step.expired()) return;
        for (Copy* place : file->places) place->reset();
        file->dropped = true;
      });
}

bool UndoStepFiles::Fetch(JOV_UndoAction_Vekt& step) {
  const auto entry = m_mapFiles.find(&step);
  if (entry == m_mapFiles.end()) return true;
  if (const File& file = *entry->second; file.dropped && !file.step.expired()) {
    auto objects = ReadObjectsFromXml(file.path.ReadFile().value_or(""), ObjectIds::kAsWritten,
                                      file.pictures.get());
    if (objects.size() != file.places.size()) return false;
    for (size_t i = 0; i < objects.size(); ++i) *file.places[i] = std::move(objects[i]);
  }
  m_mapFiles.erase(entry);
  return true;
}
