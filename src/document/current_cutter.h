#pragma once

#include "document/mat_look.h"
#include "document/objects/object.h"
#include "foundation/rect.h"
#include "foundation/string.h"

class JOV_GfxContext2d;
class JOV_VektPage;

/// What documents, project files and the canvas need to know of the machine that the user has
/// chosen. The cutting code implements it; whoever changes the choice calls
/// `workspace.Notify(Workspace::kCutter)`.
///
///     if (const CurrentCutter* cutter = GetCurrentCutter()) cutter->DrawMarks(context, page);
class CurrentCutter {
 public:
  virtual ~CurrentCutter() = default;

  /// As the user knows it.
  virtual JOV_String GetName() const = 0;
  virtual JOV_String GetCompanyName() const { return {}; }
  virtual JOV_String GetModelName() const { return {}; }
  /// The mat that is drawn, and what stands in its corners.
  virtual MatLook GetMatLook() const { return MatLook::kPlain; }
  virtual JOV_String GetMatName() const { return {}; }
  /// How far the knife stays from each edge of the unturned mat, in inches.
  virtual JOV_Rect<double> GetMargins() const { return {}; }
  /// What a file for it holds of a mat as it is shown, in inches.
  virtual JOV_Rect<double> GetRoomInFile(JOV_Point<double> mat, bool isTurned) const {
    return {0, 0, mat.x, mat.y};
  }
  /// The corner of the unturned mat from which it counts: 0 bottom left, 1 top left, 2 bottom
  /// right, 3 top right.
  virtual int GetOriginConvention() const { return 0; }
  /// It has a tool for score lines; else projects open with dashed cuts in their place.
  virtual bool CanScore() const { return false; }
  /// It reads registration marks.
  virtual bool HasMarks() const { return false; }
  /// Draws those for a page, in document units.
  virtual void DrawMarks(JOV_GfxContext2d& context, const JOV_VektPage& page) const {}
  /// The same as a group of shapes, for exports; null without any.
  virtual std::unique_ptr<JOV_VektObject> MakeMarks(const JOV_VektPage& page) const {
    return nullptr;
  }
};

/// Null while the user has no machine. Main thread only.
const CurrentCutter* GetCurrentCutter();
/// The cutter stays the caller's, who takes it back with null before it goes.
void SetCurrentCutter(const CurrentCutter* cutter);
