#pragma once

#include "document/data.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "geometry/units.h"
#include "workspace/settings/app_settings.h"
#include "workspace/undo/undo_manager.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

/// A workspace with the default settings and one empty document, without a window. A fixture
/// derives from it, or a test makes one:
///
///     TestWorkspace test;
///     test.Selection().Add(test.AddBox(1, 1, 2, 2));
///     EXPECT_TRUE(test.Run('mOth'));
class TestWorkspace {
 public:
  TestWorkspace() {
    workspace.GetSettings().SetDefaults();
    workspace.NewDocument();
    workspace.DeliverNotifications();
  }

  JOV_VektData& Data() { return *workspace.GetCurrentData(); }
  JOV_VektPage& Page() { return *workspace.GetCurrentPage(); }
  JOV_VektSelection& Selection() { return *workspace.GetSelection(); }
  JOV_UndoManager_Vekt& History() { return *workspace.GetUndoManager(); }

  /// A rectangle, in inches.
  static std::unique_ptr<JOV_VektObject> MakeBox(double x, double y, double width, double height) {
    auto shape = std::make_unique<JOV_VektObjectShape>();
    constexpr double k = kDocumentUnitsPerInch;
    shape->GetOwnPaths().AddRect({x * k, y * k, (x + width) * k, (y + height) * k});
    return shape;
  }
  /// On top of the page, in no undo step of its own and not selected.
  JOV_VektObject* AddBox(double x, double y, double width, double height) {
    return Page().AddObject(MakeBox(x, y, width, height));
  }

  /// Runs a command on the selection as it is now, and delivers what it notifies.
  bool Run(long code) {
    workspace.Notify(Workspace::kSelection);
    const bool done = workspace.Run(code);
    workspace.DeliverNotifications();
    return done;
  }
  bool Undo() { return Run('undV'); }
  bool Redo() { return Run('redV'); }

  Workspace workspace;
};
