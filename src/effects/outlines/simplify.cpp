/*
 * Simplifies the selected shapes in a window that shows them before and after, each with its
 * number of nodes. The input side is filled once by InitControls, and the output side is renewed
 * by ShowResult whenever a result arrives. Threshold and node display are kept in the workspace's
 * SimplifyChoices, where the next window finds them.
 */
#include "document/operations/refit.h"
#include "effects/window/fx_dialog.h"
#include "workspace/workspace.h"

namespace {

enum SimplifyTexts { kBadThreshold = 3043, kSimplify = 114123, kBefore = 114020, kAfter = 114021 };

/// What the window showed last, until the program ends.
struct SimplifyChoices {
  int64_t threshold = 0;
  bool showNodes = false;
};

OperationResult RunSimplify(Sources sources, const int64_t& threshold, const Cancel& cancel) {
  // The field holds whole hundredths: 25 is passed on as 0.25.
  return JOV_VektPathCollector::Collect(sources, double(threshold) / 100, cancel);
}

class JOV_VektSimplifyDialog : public FxDialog<int64_t> {
 public:
  explicit JOV_VektSimplifyDialog(Workspace& workspace)
      : FxDialog(workspace,
                 {"JOVNS_VektSimplifyWindowController", kSimplify, kSimplify, FxWindow::kAutomatic},
                 RunSimplify, workspace.Get<SimplifyChoices>().threshold),
        m_Choices(workspace.Get<SimplifyChoices>()),
        m_Input(UseInputPreview()) {
    AddCount('eSth', m_Settings, {0, 100}).WithSlider('slTh').RefusedWith(kBadThreshold);
    AddFlag('cSnd', m_Choices.showNodes).OnChange([this] { ShowNodes(); });
  }

 private:
  void InitControls() override {
    FxDialog::InitControls();
    ShowNodes();
    ShowCount(m_InputTitle, kBefore, m_Input);
  }

  void ShowResult(ObjectChange::Objects scene, const OperationResult& result) override {
    // The base class has to go first, as the count below is read from the output preview that it
    // fills.
    FxDialog::ShowResult(std::move(scene), result);
    ShowCount(m_OutputTitle, kAfter, GetOutputPreview());
    m_Choices.threshold = m_Settings;
  }

  void ShowNodes() {
    // Both previews get the same look, so that their nodes can be compared.
    Preview::Look look = Preview::Look::Outlines(m_Choices.showNodes);
    look.grid = Preview::kNoGrid;
    m_Input.SetLook(look);
    GetOutputPreview().SetLook(look);
  }

  static void ShowCount(JOV_ControlStaticText& title, unsigned textId, const Preview& preview) {
    size_t count = 0;
    for (const ObjectPointer& object : preview.GetObjects())
      count += JOV_VektPathCollector::CountNodes(*object);
    title.FormatText(JOV_String(textId).GetString(), int(count));
  }

  SimplifyChoices& m_Choices;
  Preview& m_Input;
};

const CommandRows kCommands{{'mNsm', ShowFx<JOV_VektSimplifyDialog>, HasShapesSelected}};

}  // namespace
