/*
 * Puts the work that all formats share around their Read. Import and ImportPage end in
 * ImportBuffer, which completes the options, runs Read and the builder within a budget, turns
 * cancelling and overrun into failures, and then unwraps and names the result. GetPageCount has a
 * budget of its own, and MergeNested works on objects that exist already.
 */
#include "formats/importer.h"

#include "formats/object_builder.h"
#include "foundation/limits.h"

ImportResult JOV_VektObjectImporter::Import(const JOV_Path& path, ImportOptions options) {
  const std::optional<std::string> bytes = path.ReadFile();
  if (!bytes) return {.failure = ImportFailure::kUnreadable};
  return ImportBuffer(*bytes, std::move(options), path);
}

ImportResult JOV_VektObjectImporter::ImportPage(const JOV_Path& path, int page,
                                                ImportOptions options) {
  options.page = page;
  return Import(path, std::move(options));
}

ImportResult JOV_VektObjectImporter::ImportBuffer(std::string_view bytes, ImportOptions options,
                                                  const JOV_Path& path) {
  if (!path.IsEmpty() && options.folder.IsEmpty()) {
    const std::string folder = path.GetDirectory();
    // A bare name such as a.svg has no directory. An empty folder would keep links from being
    // followed, so the current one is named.
    options.folder = folder.empty() ? "." : folder;
  }
  options.file = path;
  limits::Budget budget = limits::Budget::ForFile(
      std::max<uint64_t>(bytes.size(), m_nHabits & kIsPicture ? limits::kPixels : 0));
  budget.cancel = options.cancel;
  ImportResult result;
  const limits::Outcome outcome = limits::Run(budget, [&] {
    ObjectBuilder builder(bytes.size());
    result.failure = Read(bytes, options, builder);
    // If the builder has stopped, what it holds is kept even though Read failed: Finish then
    // replaces the failure with its own result.
    if (result.failure != ImportFailure::kNone && !builder.IsStopped()) return;
    if (m_nHabits & kIsArtwork) builder.ReviewCuts();
    result = builder.Finish(!(m_nHabits & kStaysInPlace) && !(options.flags & kKeepCoordinates));
    // Whatever is done with the result begins with a copy of it.
    limits::CheckRoom(limits::Budget().bytes / 2);
  });
  // Asked before the outcome, since a cancelled run would otherwise be reported as too large.
  if (options.cancel.IsCancelled()) return {.failure = ImportFailure::kCancelled};
  if (outcome != limits::Outcome::kDone) return {.failure = ImportFailure::kTooLarge};
  if (!result.object) return result;
  if ((m_nHabits & kSingleAlone) && result.object->GetChildren().size() == 1)
    result.object = result.object->GetChild(0)->RemoveFromParent();
  if (!path.IsEmpty()) {
    JOV_String name = m_nHabits & kOwnName ? result.object->GetName() : JOV_String();
    if (name.IsEmpty())
      name = m_nHabits & kShortName ? path.GetFileName(JOV_Path::kWithoutExtension)
                                    : path.GetFileName();
    result.object->SetName(name);
    result.object->SetLabel(name);
    result.object->SetSourcePath(path);
  }
  return result;
}

int JOV_VektObjectImporter::GetPageCount(std::string_view bytes, const Cancel& cancel) {
  limits::Budget budget = limits::Budget::ForFile(bytes.size());
  budget.cancel = cancel;
  int count = 0;
  return limits::Run(budget, [&] { count = CountPages(bytes); }) == limits::Outcome::kDone ? count
                                                                                           : 0;
}

bool JOV_VektObjectImporter::Probe(const JOV_Path& path) {
  const ImportResult result = Import(path);
  // An empty file still passes, and so does one with missing text or fonts; only damage and unread
  // parts count against it.
  return (result.object || result.failure == ImportFailure::kEmpty) && !result.IsDamaged();
}

bool JOV_VektObjectImporter::MergeNested(JOV_VektObject* group) {
  if (!group) return false;
  struct Entry {
    JOV_Rect<double> box;
    JOV_VektObject* object;
  };
  std::vector<Entry> entries;
  for (const auto& child : group->GetChildren())
    if (!child->IsContainer() && child->GetKind() != JOV_VektObject::kImage)
      entries.push_back({child->GetBounds(), child.get()});
  // From the left, and whatever can hold a box before it.
  std::ranges::stable_sort(entries, {}, [](const Entry& entry) {
    // Among boxes with the same left edge the wider comes first, so a holder precedes what it
    // holds. The stable sort keeps equal boxes in the order of the children.
    return std::array{entry.box.left, -entry.box.right, entry.box.top, -entry.box.bottom};
  });
  std::vector<Entry> holders;
  std::vector<JOV_VektObject*> merged;
  for (const Entry& entry : entries) {
    limits::Check();
    // The boxes come from left to right, so a holder that ends before this one can't hold any
    // later one either.
    std::erase_if(holders, [&](const Entry& holder) { return holder.box.right < entry.box.left; });
    const auto holder = std::ranges::find_if(
        holders, [&](const Entry& holder) { return holder.box.Contains(entry.box); });
    if (holder == holders.end()) {
      holders.push_back(entry);
      continue;
    }
    // What is merged never becomes a holder, as whatever lies in it lies in its holder too: of
    // three nested rings, both inner ones join the outermost.
    holder->object->GetOwnPaths().AppendCopies(entry.object->GetOwnPaths());
    merged.push_back(entry.object);
  }
  JOV_VektObject::RemoveFromParents(merged);
  return true;
}
