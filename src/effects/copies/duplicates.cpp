/*
 * Copies the selected objects in rows and columns, or turned step by step, through two dialogs. A
 * command widens the selection to whole objects and opens a dialog, whose settings go to
 * GridDuplicate or RotatedDuplicate. On commit the change is adjusted before the base class gets
 * it: ungrouped grid copies of an import go into layers, and additions are kept out of clips
 * around the front source. The grid dialog starts from the settings last committed, held by the
 * workspace.
 */
#include "document/drawing/ground.h"
#include "document/objects/artwork.h"
#include "document/operations/results.h"
#include "document/pages/selection.h"
#include "editing/operations/duplicate.h"
#include "effects/window/fx_dialog.h"
#include "geometry/units.h"
#include "workspace/workspace.h"

namespace {

enum DuplicateTexts {
  kByAngle = 117020,
  kFullCircle = 1209,
  kClockwise = 1210,
  kAnticlockwise = 1211,
  kNeedsColumns = 3066,
  kNeedsRows = 3067,
  kDuplicate = 4082,
  kRotatedDuplicate = 114124,
};
constexpr double kMostCopies = 1e9;  // far more than are made: that is said in other words
constexpr FxField::Range kWays{-100, 100, 0.2, 5, 1};

/// The imported drawing, or the shape of the library, that is copied whole with a source in it.
const JOV_VektObject* FindCopiedImport(const JOV_VektObject& source) {
  const JOV_VektObject* import = nullptr;
  // The walk starts at the parent and does not stop at a match, so the outermost labelled layer
  // whose leaves are all selected wins. Without such an ancestor the answer is null.
  for (const JOV_VektObject* around = &source; (around = around->GetParent());)
    if (around->IsLayer() && !around->GetLabel().IsEmpty() &&
        std::ranges::all_of(GetLeaves(*around, kCollectEditable | kWithPictures),
                            &JOV_VektObject::IsSelected))
      import = around;
  return import;
}

/// Each copy of an import is one thing, and gets a layer of its own as the import has. Answers the
/// import that the front source lies in.
const JOV_VektObject* PutIntoLayers(ObjectChange::Objects& objects, Sources sources) {
  // Runs parallel to sources. Neighbours with the same parent have the same ancestors, so the
  // search is not repeated for them. Sources must not be empty, as back() is read at the end.
  ObjectList imports;
  for (size_t i = 0; i < sources.size(); ++i)
    imports.push_back(i > 0 && sources[i]->GetParent() == sources[i - 1]->GetParent()
                          ? imports.back()
                          : FindCopiedImport(*sources[i]));
  ObjectChange::Objects copies = std::exchange(objects, {});
  for (size_t i = 0; i < copies.size(); ++i) {
    // Copies are taken to come in rounds, one per source in source order. With two sources in one
    // import, four copies belong to sources 0, 1, 0, 1: a holder opens at each 0, which gives two
    // layers of two objects.
    const size_t source = i % sources.size();
    const JOV_VektObject* import = imports[source];
    if (import && (source == 0 || import != imports[source - 1]))
      objects.push_back(MakeHolder(*import, true));
    // The holder was opened for this copy or for an earlier one of the same run, so it is the last
    // object.
    if (import)
      objects.back()->AddChild(std::move(copies[i]));
    else
      objects.push_back(std::move(copies[i]));
  }
  return imports.back();
}

/// In a clip that lies around the front source the copies would be neither seen nor cut, and in
/// its import they would be one thing again.
ObjectChange KeepOut(ObjectChange change, Sources sources, const JOV_VektObject* import = nullptr) {
  // Climbs to the top without stopping, so the clip or import that lies farthest out gives the id.
  // With neither around the source, sourceId stays as it came.
  for (ObjectChange::Addition& copies : change.additions)
    for (const JOV_VektObject* around = sources.back(); (around = around->GetParent());)
      if (GetClipFrame(*around) || around == import) copies.sourceId = around->GetObjectId();
  return change;
}

/// White copies could hardly be seen on the usual ground.
void DarkenGround(JOV_VektControlObjectPreview& preview, Sources sources) {
  const uint32_t ground = GetGround(sources);
  if (ground == 0xFFFFFF) return;
  preview.SetLook({.drawFlags = kDrawStroke | kDrawFill | kDrawThinLines | kDrawBareCuts,
                   .background = ground,
                   .grid = JOV_VektControlObjectPreview::kNoGrid});
}

/// What the window was last confirmed with, until the program ends.
struct LastDuplicate {
  DUPLICATE_SETTINGS settings;
};

class JOV_VektDuplicateDialog : public FxDialog<DUPLICATE_SETTINGS> {
 public:
  explicit JOV_VektDuplicateDialog(Workspace& workspace)
      : FxDialog(workspace,
                 {"JOVNS_VektDuplicateWindowController", kDuplicate, kDuplicate, FxWindow::kAlways},
                 GridDuplicate, workspace.Get<LastDuplicate>().settings) {
    AddCount('eCol', m_Settings.nCopyColumns, {1, 1000})
        .Accepts(1, kMostCopies)
        .Needed()
        .RefusedWith(kNeedsColumns);
    AddCount('eRow', m_Settings.nCopyRows, {1, 1000})
        .Accepts(1, kMostCopies)
        .Needed()
        .RefusedWith(kNeedsRows);
    AddLength('eHsp', m_Settings.dSpacingH, kWays);
    AddLength('eVsp', m_Settings.dSpacingV, kWays);
    AddFlag('cGrp', m_Settings.bGroup);
  }

 private:
  void InitControls() override {
    FxDialog::InitControls();
    DarkenGround(GetOutputPreview(), GetSources());
  }
  bool Commit(ObjectChange change) override {
    // Stored before the base commits, so the settings are kept whatever it answers. PutIntoLayers
    // then rewrites the first addition in place, which must happen before change is moved into
    // KeepOut. With grouping on, import is null and only clips count.
    m_Workspace.Get<LastDuplicate>().settings = m_Settings;
    const JOV_VektObject* import = m_Settings.bGroup || change.additions.empty()
                                       ? nullptr
                                       : PutIntoLayers(change.additions[0].objects, GetSources());
    return FxDialog::Commit(KeepOut(std::move(change), GetSources(), import));
  }
};

class JOV_VektRotatedDuplicateDialog : public FxDialog<ROTATED_DUPLICATE_SETTINGS> {
 public:
  explicit JOV_VektRotatedDuplicateDialog(Workspace& workspace)
      : FxDialog(workspace,
                 {"JOVNS_VektDuplicateRotatedWindowController", kRotatedDuplicate, kDuplicate,
                  FxWindow::kAlways},
                 RotatedDuplicate) {
    // The first offset is three quarters of the height of the sources, turned from document units
    // into inches: sources 4 inches high give 3.
    m_Settings.dOffsetV =
        0.75 * JOV_VektObject::GetBoundsOfObjects(GetSources()).Height() / kDocumentUnitsPerInch;
    // Hands the flag its own value, so the mode stays as chosen. The step of a full circle depends
    // on the number of copies, so a new count calls this as well as a new mode.
    const auto follow = [this] { m_Settings.SetCustomAngle(m_Settings.bCustomAngle); };
    AddCount('eDup', m_Settings.nCopies, {1, 1000})
        .Accepts(1, kMostCopies)
        .Needed()
        .RefusedWith(kNeedsColumns)
        .OnChange(follow);
    AddChoice('mDir', m_Settings.bPositive, {kClockwise, kAnticlockwise});
    AddChoice('mRot', m_Settings.bCustomAngle, {kFullCircle, kByAngle}).OnChange(follow);
    AddAngle('eDeg', m_Settings.dAngleStep, 1, 2).WithLabel('sDeg').EnabledIf([this] {
      return m_Settings.bCustomAngle;
    });
    AddLength('eHsp', m_Settings.dOffsetH, kWays);
    AddLength('eVsp', m_Settings.dOffsetV, kWays);
    AddFlag('cGrp', m_Settings.bGroup);
  }

 private:
  void InitControls() override {
    FxDialog::InitControls();
    DarkenGround(GetOutputPreview(), GetSources());
  }
  bool Commit(ObjectChange change) override {
    return FxDialog::Commit(KeepOut(std::move(change), GetSources()));
  }
};

template <class Dialog>
void ShowForWholes(Workspace& workspace) {
  JOV_VektSelection& selection = *workspace.GetSelection();
  // Must come before ShowFx, so that the dialog opens on whole objects. Nothing here restores the
  // former selection afterwards.
  selection.Select(GetWholes(selection.GetObjects()));
  workspace.Notify(Workspace::kSelection);
  ShowFx<Dialog>(workspace);
}

const CommandRows kCommands{
    {'mOdu', ShowForWholes<JOV_VektDuplicateDialog>, HasSelection},
    {'mOdr', ShowForWholes<JOV_VektRotatedDuplicateDialog>, HasSelection},
};

}  // namespace
