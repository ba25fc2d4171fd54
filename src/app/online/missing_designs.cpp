/*
 * Finds out which store designs documents use and which the user has, and offers the store's page
 * when a project needs more. The ids are kept in std::set because the comparisons here and in the
 * callers need them sorted and without duplicates.
 */
#include "app/online/missing_designs.h"

#include <algorithm>

#include "app/main/edition.h"
#include "app/online/store.h"
#include "document/data.h"
#include "document/pages/page.h"
#include "editing/text/font_commands.h"
#include "library/views/libraries.h"
#include "platform/system.h"
#include "ui/dialogs/message_box.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kNoBrowser = 3031, kDesignsMissing = 3123, kProgram = 10000 };

// Lists every design of the project, not just the absent ones. Project 12 with designs 5 and 9
// gives "?p=12&d=2&d1=5&d2=9": first the count, then the ids numbered from 1.
std::string GetRequirementsPage(uint64_t project, const std::set<uint32_t>& designs) {
  std::string page = GetEdition().sStore.Std() +
                     "/projects/project_requirements.php?p=" + std::to_string(project) +
                     "&d=" + std::to_string(designs.size());
  for (int i = 1; const uint32_t id : designs)
    page += "&d" + std::to_string(i++) + "=" + std::to_string(id);
  return page;
}

}  // namespace

std::set<uint32_t> GetPresentDesigns(Workspace& workspace) {
  using enum LibraryKind;
  std::set<uint32_t> ids;
  for (const LibraryKind kind : {kDesigns, kProjects, kPatterns, kTemplates}) {
    JOV_VektMyLibraryManager& library = workspace.Get<Libraries>().Get(kind);
    // The libraries are read anew, so that files added or removed since the last look count.
    library.RefreshAndWait();
    for (const auto& entry : library.GetEntries()) ids.insert(entry->designId);
  }
  for (const JOV_VektFontRef& font : GetFonts(workspace, JOV_FontList::kAll))
    ids.insert(font.GetContentId());
  // Content without a store id reports 0, which must not pass for a design.
  ids.erase(0);
  return ids;
}

// Adds to `ids` without clearing it, so a caller can collect over several documents.
void CollectUsedDesigns(const JOV_VektData& data, std::set<uint32_t>& ids) {
  for (const auto& page : data.GetPages())
    page->GetRoot().VisitLeaves([&](const JOV_VektObject& leaf) {
      for (const auto list : {leaf.kZ, leaf.kZ2})
        ids.insert(leaf.GetZList(list).begin(), leaf.GetZList(list).end());
    });
}

void ShowProjectRequirements(Workspace& workspace) {
  const uint64_t project = workspace.GetCurrentData()->GetProjectInfo().id;
  if (!HasStore(workspace) || project == 0) return;
  std::set<uint32_t> designs;
  CollectUsedDesigns(*workspace.GetCurrentData(), designs);
  // The test for an empty set comes first and spares the wait for the disk. Used {3, 5} with
  // present {1, 3, 5} is complete and ends here; with present {1, 3} the user is asked.
  if (designs.empty() || std::ranges::includes(GetPresentDesigns(workspace), designs)) return;
  if (Ask(workspace.GetOwner(), kProgram, kDesignsMissing) &&
      !platform::OpenWithDefaultApp(GetRequirementsPage(project, designs)))
    JOV_MessageBox(workspace.GetOwner(), kProgram, kNoBrowser);
}
