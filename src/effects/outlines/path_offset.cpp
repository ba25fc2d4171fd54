/*
 * Insets or outsets the selected shapes from a window with a live preview. While the window is
 * open, PreviewOffsets offsets them without curve fitting. Commit ignores the change it is handed
 * and runs the offset afresh as an operation, with curve fitting left as GetOffsetSettings has it.
 * The values come from the application settings when the window opens and go back there on commit.
 */
#include "effects/outlines/offset_fields.h"
#include "workspace/settings/app_settings.h"
#include "workspace/workspace.h"

namespace {

enum OffsetTexts { kMiter = 1306, kRound = 1307, kSquare = 1308, kOffset = 4098 };

struct PathOffsetSettings {
  double fSize;
  bool bInset;
  int nCorner;
  double fMiterLimit;
  bool operator==(const PathOffsetSettings&) const = default;
};

/// Its outlines are left as polygons, which look the same and follow the slider sooner.
OperationResult PreviewOffsets(Sources sources, const PathOffsetSettings& settings,
                               const Cancel& cancel) {
  JOV_VektOffsetSettings offset = GetOffsetSettings(settings);
  offset.bFitCurves = false;
  OperationResult result = JOV_VektObjectUtilsOffset::Run(sources, offset, cancel);
  for (const JOV_VektObject* leaf : GetSeenLeaves(sources))
    leaf->VisitShownPaths([&](const JOV_VektPath& path) { result.change.guides.push_back(path); });
  return result;
}

class JOV_VektPathOffsetDialog : public FxDialog<PathOffsetSettings> {
 public:
  explicit JOV_VektPathOffsetDialog(Workspace& workspace)
      : FxDialog(workspace,
                 {"JOVNS_VektPathOffsetWindowController", kOffset, kOffset, FxWindow::kAlways},
                 PreviewOffsets) {
    const JOV_VektAppSettings& last = workspace.GetSettings();
    // The stored corner type counts the other way round: a stored 2 is item 0 and a stored 0 is
    // item 2. The cast to unsigned makes a negative value huge, so whatever lies outside 0 to 2
    // becomes item 0.
    m_Settings = {last.path_offset_inch, last.path_offset_inset,
                  unsigned(last.path_offset_type) <= 2 ? 2 - last.path_offset_type : 0,
                  last.path_offset_miter};
    AddOffsetFields(*this, m_Settings, {kMiter, kRound, kSquare});
  }

 private:
  bool Commit(ObjectChange) override {
    JOV_VektAppSettings& last = m_Workspace.GetSettings();
    last.path_offset_inch = m_Settings.fSize;
    last.path_offset_inset = m_Settings.bInset;
    last.path_offset_type = 2 - m_Settings.nCorner;
    last.path_offset_miter = m_Settings.fMiterLimit;
    // The offset settings are copied into the lambda, so it doesn't refer to the window.
    return RunOperation(m_Workspace, kOffset, GetSources(),
                        [offset = GetOffsetSettings(m_Settings)](Sources sources, auto& cancel) {
                          return JOV_VektObjectUtilsOffset::Run(sources, offset, cancel);
                        });
  }
};

const CommandRows kCommands{{'mNof', ShowFx<JOV_VektPathOffsetDialog>, HasShapesSelected}};

}  // namespace
