/*
 * Moves the bulky parts of older undo steps into files and brings them back when a step is needed.
 * Keep lets the latest steps rest in memory and passes the one before them to Write, which queues
 * a copy for the background writer. Only when the answer reports success are the parts dropped
 * from the step, so it is whole until then. Fetch has to come before a step is used again. The
 * history owns the steps; here they are held weakly and found by address.
 */
#include "workspace/recovery/step_files.h"

#include <algorithm>

#include "document/pages/page.h"
#include "workspace/recovery/background_writer.h"
#include "workspace/recovery/step_xml.h"

namespace {

using Step = JOV_UndoAction_Vekt;

/// Less isn't worth a file. Two matrices take the room of some nodes.
constexpr size_t kLeastNodes = 500;
// So 167 transforms, counted as 501 nodes, are worth a file on their own, and 166 aren't.
constexpr size_t kNodesPerTransform = 3;

// The packed value has to give back an equal colour; one that carries more than that stays in
// memory.
bool IsWrittenExactly(const JOV_Color& color) { return color == JOV_Color(color.GetPacked()); }

/// Undo brings back every bit. So what a file would round, or work out anew as it does the layout
/// of a text, stays in memory.
bool IsWrittenExactly(const ObjectState& state) {
  if (!state.copy) return true;
  const JOV_VektAppearance& look = state.copy->GetAppearance();
  return state.copy->GetKind() == JOV_VektObject::kShape && !look.gradient && !look.pen &&
         !look.materialPreset && IsWrittenExactly(look.fillColor) &&
         IsWrittenExactly(look.strokeColor) && IsWrittenExactly(state.copy->GetLayerColor());
}

// Used both for copying and for dropping, and must answer alike each time, or an object would be
// lost or doubled.
bool CanLeave(const PageEdit::ObjectItem& item) {
  const auto& [before, after] = item.state;
  return (before.copy || after.copy) && IsWrittenExactly(before) && IsWrittenExactly(after);
}

std::vector<PageEdit*> GetPageEdits(Step& step) {
  std::vector<PageEdit*> edits;
  for (DocumentEdit& edit : step.edits)
    for (PageEdit& page : edit.pages) edits.push_back(&page);
  return edits;
}

StoredStep CopyWhatCanLeave(Step& step) {
  StoredStep stored{step.focus};
  // Each page edit gets an entry, even an empty one, because TakeBack pairs them by position.
  for (const PageEdit* edit : GetPageEdits(step)) {
    StoredStep::Edit& copy = stored.edits.emplace_back(edit->page->GetPageId());
    copy.transforms = edit->transforms;
    std::ranges::copy_if(edit->objects, std::back_inserter(copy.objects), CanLeave);
  }
  return stored;
}

size_t CountNodes(const StoredStep& stored) {
  size_t nodes = 0;
  for (const StoredStep::Edit& edit : stored.edits) {
    nodes += edit.transforms.size() * kNodesPerTransform;
    for (const PageEdit::ObjectItem& item : edit.objects)
      for (const ObjectState* state : {&item.state.before, &item.state.after})
        if (state->copy) nodes += state->copy->GetOwnPaths().TotalNodeCount();
  }
  return nodes;
}

void DropWhatHasLeft(Step& step) {
  step.focus = {};
  for (PageEdit* edit : GetPageEdits(step)) {
    // Assigning a new vector gives the memory back; clear() would keep the capacity.
    edit->transforms = std::vector<PageEdit::TransformItem>();
    std::erase_if(edit->objects, CanLeave);
    edit->objects.shrink_to_fit();
  }
}

void TakeBack(Step& step, StoredStep stored) {
  step.focus = std::move(stored.focus);
  for (size_t i = 0; PageEdit * edit : GetPageEdits(step)) {
    edit->transforms = std::move(stored.edits[i].transforms);
    // Returned objects go behind those that stayed: if B stayed from A, B, C, the order is now B,
    // A, C.
    std::ranges::move(stored.edits[i++].objects, std::back_inserter(edit->objects));
  }
}

}  // namespace

struct UndoStepFiles::File {
  JOV_Path path;
  std::weak_ptr<Step> step;
  size_t items = 0;
  std::shared_ptr<PictureTable> pictures = std::make_shared<PictureTable>();
  bool dropped = false;

  // Erasing the map's entry thus deletes the file as well, unless an answer is just holding it.
  ~File() { path.DeleteFile(); }
};

UndoStepFiles::UndoStepFiles(JOV_Path folder, std::weak_ptr<BackgroundWriter> writer)
    : m_Folder(std::move(folder)), m_pWriter(std::move(writer)) {}

UndoStepFiles::~UndoStepFiles() = default;

void UndoStepFiles::Keep(const std::shared_ptr<JOV_UndoAction_Vekt>& step) {
  // Must come first: a new step can get the address of one that is gone, and Write would take the
  // old entry for its own.
  std::erase_if(m_mapFiles, [](const auto& entry) { return entry.second->step.expired(); });
  m_vRecent.push_back(step);
  if (m_vRecent.size() <= kRecentSteps) return;
  if (const auto oldest = m_vRecent.front().lock()) Write(oldest);
  m_vRecent.pop_front();
}

void UndoStepFiles::Write(const std::shared_ptr<JOV_UndoAction_Vekt>& step) {
  const auto writer = m_pWriter.lock();
  if (!writer || m_mapFiles.contains(step.get())) return;
  StoredStep stored = CopyWhatCanLeave(*step);
  if (CountNodes(stored) < kLeastNodes) return;

  const auto file = m_mapFiles[step.get()] = std::make_shared<File>();
  file->path.SetFolderAndFileName("cp_" + std::to_string(++m_nLastFile), m_Folder);
  file->step = step;
  // Fetch compares this count with what it reads, to notice an incomplete file.
  file->items = stored.CountItems();
  writer->Add(
      [folder = m_Folder, path = file->path, pictures = file->pictures,
       stored = std::move(stored)] {
        return folder.CreateFolder() && path.WriteFile(WriteItems(stored, *pictures), true);
      },
      [weak = std::weak_ptr(file), path = file->path](bool written) {
        const auto file = weak.lock();
        // The entry's destructor may have run before the job wrote the file, so it is deleted here
        // once more.
        if (!file) path.DeleteFile();  // the step was used meanwhile
        // After a failed write the step simply stays in memory, as nothing has been dropped.
        if (!file || !written || file->step.expired()) return;
        DropWhatHasLeft(*file->step.lock());
        file->dropped = true;
      });
}

bool UndoStepFiles::Fetch(JOV_UndoAction_Vekt& step) {
  const auto entry = m_mapFiles.find(&step);
  if (entry == m_mapFiles.end()) return true;
  // A step that hasn't been dropped is still whole. Erasing its entry below also keeps a late
  // answer from dropping anything.
  if (const File& file = *entry->second; file.dropped && !file.step.expired()) {
    std::optional<StoredStep> stored =
        ReadItems(file.path.ReadFile().value_or(""), GetPageEdits(step).size(), *file.pictures);
    // The step and its entry are left untouched, but the step still lacks its parts and mustn't be
    // used.
    if (!stored || stored->CountItems() != file.items) return false;
    TakeBack(step, std::move(*stored));
  }
  m_mapFiles.erase(entry);
  return true;
}
