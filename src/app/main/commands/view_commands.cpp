/*
 * Supplies the commands for zoom, display and snapping, units, guides and full screen. Small
 * factories build rows that differ only in a setting or a value, so that what a row changes and
 * what its check mark reads stay in step. Zoom needs a canvas as well as a document; toggles flip
 * a setting and then apply the preferences; units and guides also touch the document or its
 * current page.
 */
#include <algorithm>

#include "document/data.h"
#include "document/pages/page.h"
#include "geometry/plane.h"
#include "ui/dialog.h"
#include "ui/native/dialog_impl.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/tools/tool_canvas.h"
#include "workspace/workspace.h"

namespace {

using Settings = JOV_VektAppSettings;

// Added to the zoom, not multiplied: from 1 the next step in is 1.1, and from 2 it is 2.1.
constexpr double kZoomStep = 0.1;

bool HasView(Workspace& workspace) { return workspace.GetCanvas() && workspace.GetCurrentData(); }

void ZoomTo(Workspace& workspace, double zoom) {
  workspace.GetCanvas()->ZoomAt(zoom, workspace.GetCanvas()->GetViewCentre());
}

void OnZoomIn(Workspace& workspace) {
  ZoomTo(workspace, workspace.GetCanvas()->GetZoom() + kZoomStep);
}

// A long roll that fits is smaller than the last step already.
void OnZoomOut(Workspace& workspace) {
  const double zoom = workspace.GetCanvas()->GetZoom();
  // Stops at 0.1 without ever zooming in: 0.5 gives 0.4, 0.15 gives 0.1 and not 0.05, and 0.04
  // stays 0.04.
  ZoomTo(workspace, std::max(zoom - kZoomStep, std::min(zoom, kZoomStep)));
}

void OnZoomToFit(Workspace& workspace) { workspace.GetCanvas()->ZoomToFit(); }

void OnZoomToSelection(Workspace& workspace) {
  constexpr double kAround = 0.5, kHandles = 30;  // inches and pixels
  const JOV_Rect<double> box = workspace.GetSelection()->GetBoundsInUnits();
  // Without a box there is nothing to fit, and the scale below would be meaningless.
  if (box.IsEmpty()) return OnZoomToFit(workspace);
  ToolCanvas& canvas = *workspace.GetCanvas();
  const JOV_Rect<double> room = Grown(canvas.GetViewRect(), -kHandles);
  // Inches per pixel at the zoom where the box just fills the room; the larger ratio is that of
  // the side that runs out of space first.
  const double pixel = std::max(box.Width() / room.Width(), box.Height() / room.Height());
  // The margin is half an inch or 30 pixels' worth, whichever is more. In a room of 1000 x 600
  // pixels a box of 10 x 4 inches gives 0.01 inches per pixel, so 0.3, and half an inch wins; a
  // box of 40 x 4 gives 0.04 and a margin of 1.2 inches.
  canvas.ZoomToRect(Grown(box, std::max(kAround, kHandles * pixel)));
}

Command Toggle(long code, bool Settings::*setting, Command::Condition enabled = HasDocument) {
  return {.code = code,
          .run =
              [setting](Workspace& workspace) {
                workspace.GetSettings().*setting ^= true;
                workspace.ApplyPreferences();
              },
          .enabled = std::move(enabled),
          .checked = [setting](Workspace& workspace) { return workspace.GetSettings().*setting; }};
}

// Guards the two finer object snaps, which keep their own values while snap_obj is off and they
// are disabled.
bool SnapsToObjects(Workspace& workspace) {
  return HasDocument(workspace) && workspace.GetSettings().snap_obj;
}

Command Units(long code, DocumentUnits units) {
  return {.code = code,
          .run =
              [units](Workspace& workspace) {
                workspace.GetCurrentData()->SetUnits(units);
                // Stored in the settings besides the document, so the choice outlasts this
                // document.
                workspace.GetSettings().last_mat_units = int(units);
                workspace.Notify(Workspace::kMat);
              },
          .checked =
              [units](Workspace& workspace) {
                return HasDocument(workspace) && workspace.GetCurrentData()->GetUnits() == units;
              }};
}

// Used for a pair of rows, one to show and one to hide. The check mark reads the page and not the
// setting, so with a document open exactly one of the two is checked, even if the page differs
// from the setting.
Command ShowGuides(long code, bool show) {
  return {.code = code,
          .run =
              [show](Workspace& workspace) {
                workspace.GetSettings().show_guidelines = show;
                workspace.GetCurrentPage()->SetGuidesVisible(show);
                workspace.ApplyPreferences();
              },
          .checked =
              [show](Workspace& workspace) {
                return HasDocument(workspace) &&
                       workspace.GetCurrentPage()->AreGuidesVisible() == show;
              }};
}

// Takes a plain function pointer, so a lambda passed here can't capture anything. The row is
// enabled only if the current page has guides.
Command ChangeGuides(long code, void (*change)(JOV_VektGuidelineList&)) {
  return {.code = code,
          .run =
              [change](Workspace& workspace) {
                change(workspace.GetCurrentPage()->GetGuides());
                workspace.MarkChanged(Workspace::kView);
              },
          .enabled =
              [](Workspace& workspace) {
                return HasDocument(workspace) && !workspace.GetCurrentPage()->GetGuides().IsEmpty();
              }};
}

// Null without an owner window; used as a condition, the pointer itself says whether the command
// is enabled.
QWidget* GetWindow(Workspace& workspace) {
  return workspace.GetOwner() ? NativeView<QWidget>(*workspace.GetOwner()) : nullptr;
}

const CommandRows kCommands{
    {.code = 'mZmi', .run = OnZoomIn, .enabled = HasView},
    {.code = 'mZmo', .run = OnZoomOut, .enabled = HasView},
    {.code = 'mZma', .run = [](Workspace& workspace) { ZoomTo(workspace, 1); }, .enabled = HasView},
    {.code = 'mZmf', .run = OnZoomToFit, .enabled = HasView},
    {.code = 'mZms', .run = OnZoomToSelection, .enabled = HasView},
    Toggle('mGrd', &Settings::show_grid),
    Toggle('mSrl', &Settings::show_rulers),
    Toggle('mDou', &Settings::outlines_only),
    Toggle('mScc', &Settings::show_mat_cake_circles),
    Toggle('mVSg', &Settings::snap_grid),
    Toggle('mVSd', &Settings::snap_guide),
    Toggle('mVSb', &Settings::snap_obj),
    Toggle('mVSc', &Settings::snap_objc, SnapsToObjects),
    Toggle('mVSl', &Settings::snap_objl, SnapsToObjects),
    Toggle('mVSt', &Settings::show_toolbar, Always),
    Toggle('mVSs', &Settings::show_statusbar, Always),
    Units('mRu1', DocumentUnits::kInch),
    Units('mRu2', DocumentUnits::kCentimeter),
    Units('mRu3', DocumentUnits::kMillimeter),
    ShowGuides('mVGs', true),
    ShowGuides('mVGh', false),
    ChangeGuides('mVGl', [](JOV_VektGuidelineList& guides) { guides.SetAllLocked(true); }),
    ChangeGuides('mVGu', [](JOV_VektGuidelineList& guides) { guides.SetAllLocked(false); }),
    ChangeGuides('mVGx', [](JOV_VektGuidelineList& guides) { guides.Clear(); }),
    {.code = 'full',
     .run =
         [](Workspace& workspace) {
           // Flips the full-screen bit alone, so a maximized window is still maximized after
           // leaving full screen.
           GetWindow(workspace)->setWindowState(GetWindow(workspace)->windowState() ^
                                                Qt::WindowFullScreen);
         },
     .enabled = GetWindow,
     .checked =
         [](Workspace& workspace) {
           return GetWindow(workspace) && GetWindow(workspace)->isFullScreen();
         }},
};

}  // namespace
