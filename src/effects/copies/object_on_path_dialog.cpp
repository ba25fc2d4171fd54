/*
 * Places copies of the selected objects along a path through a dialog. The dialog's settings and
 * the sources go to Place, which splits off the path and calls PlaceOnPath. The guides in the
 * resulting change are counted as the objects left out, which the dialog tells in a note while
 * previewing and in a notice after the commit.
 */
#include "editing/operations/object_on_path.h"
#include "effects/window/fx_dialog.h"
#include "ui/dialogs/message_box.h"
#include "workspace/workspace.h"

namespace {

enum ObjectOnPathTexts {
  kNoCrop = 1131,
  kKeepInside = 1362,
  kKeepOutside = 1363,
  kAbove = 1364,
  kCentred = 1365,
  kBelow = 1366,
  kGivenNumber = 1367,
  kAsManyAsFit = 1368,
  kNeedsOnePath = 102005,
  kObjectOnPath = 114125,
  kLeftOut = 135050,
};
using Settings = OBJECT_ON_PATH_OPTIONS;

/// The object farthest back is the path.
OperationResult Place(Sources sources, const Settings& settings, const Cancel& cancel) {
  // At least a path and one object are needed; the check also keeps sources[0] and subspan(1)
  // within range.
  if (sources.size() < 2) return OperationResult::Refuse(kNeedsOnePath);
  return JOV_VektObjectUtilsObjectOnPath::PlaceOnPath(*sources[0], sources.subspan(1), settings,
                                                      cancel);
}

class JOV_VektObjectOnPathDialog : public FxDialog<Settings> {
 public:
  explicit JOV_VektObjectOnPathDialog(Workspace& workspace)
      : FxDialog(workspace, {"JOVNS_VektObjectOnPathWindowController", kObjectOnPath}, Place,
                 {.bFollowPath = true, .bRemoveOriginal = true}) {
    // The qualifier matters: Settings::kGivenNumber is a repeat mode, while the bare kGivenNumber
    // is the text number 1367.
    const auto isCounted = [this] { return m_Settings.nRepeatMode == Settings::kGivenNumber; };
    AddChoice('mRpt', m_Settings.nRepeatMode, {kGivenNumber, kAsManyAsFit});
    AddCount('eRpt', m_Settings.nRepeat, {0, 100})
        .Accepts(0, 100'000)
        .WithLabel('sRpt')
        .EnabledIf(isCounted);
    AddLength('eStr', m_Settings.fStartOffset, {-99, 99, 0.05});
    AddLength('eSpc', m_Settings.fCopySpacing, {-99, 99, 0.05});
    AddChoice('mAln', m_Settings.nAlignment, {kBelow, kCentred, kAbove});
    AddLength('eOff', m_Settings.fOffset, {-99, 99, 0.05});
    AddChoice('mCrp', m_Settings.nCrop, {kNoCrop, kKeepInside, kKeepOutside});
    AddFlag('cFol', m_Settings.bFollowPath);
    AddFlag('cRev', m_Settings.bReversePath);
    AddFlag('cWrp', m_Settings.bWarpToPath);
    AddFlag('cStr', m_Settings.bStretchToPath).EnabledIf(isCounted);
    AddFlag('cWld', m_Settings.bWeld);
    AddFlag('cRmp', m_Settings.bRemovePath);
    AddFlag('cRms', m_Settings.bRemoveOriginal);
  }

 private:
  void ShowResult(ObjectChange::Objects scene, const OperationResult& result) override {
    const size_t left = result.change.guides.size();
    // An empty note is set when nothing is left out, so that the note of an earlier result does
    // not linger.
    SetNote(left ? FormatString(kLeftOut, int(left)) : JOV_String());
    FxDialog::ShowResult(std::move(scene), result);
  }

  bool Commit(ObjectChange change) override {
    // Counted before change is moved away. The notice comes after the commit and has no influence
    // on the answer.
    const size_t left = change.guides.size();
    const bool changed = FxDialog::Commit(std::move(change));
    if (left) ShowNotice(m_Workspace.GetOwner(), kObjectOnPath, kLeftOut, int(left));
    return changed;
  }
};

const CommandRows kCommands{{'mOOp', ShowFx<JOV_VektObjectOnPathDialog>, HasMultipleSelected}};

}  // namespace
