/*
 * Makes copies of the source objects in a grid or around a centre and returns them as one change
 * for the caller to apply. Both public operations only work out a count and a matrix for each copy
 * number; the shared helper clones, transforms, names and optionally groups. Copy 0 gets the
 * identity placement and stands in for the originals, so the count includes them. Nothing is
 * changed in the sources themselves, so cancelling or refusing halfway leaves no trace.
 */
#include "editing/operations/duplicate.h"

#include "document/objects/group.h"
#include "document/paths/path_polygons.h"
#include "geometry/units.h"

namespace {

OperationResult Duplicate(Sources sources, double count, bool bGroup, const Cancel& cancel,
                          const std::function<Matrix3x3(int64_t copy)>& getPlace) {
  if (sources.empty() || count < 2) return {};  // the first copy lies on its source
  // Must come before the loop: it also keeps the count small enough for the conversion to int64_t.
  if (AreTooManyCopies(sources, count)) return OperationResult::Refuse(kRefusalTooManyCopies);
  ObjectChange change;
  ObjectChange::Objects copies;
  // Copies are the outer loop, so each copy's objects stay together and keep the order of their
  // sources.
  for (int64_t i = 0; i < int64_t(count); ++i) {
    if (cancel.IsCancelled()) return {};
    for (const JOV_VektObject* source : sources) {
      ObjectPointer copy = source->Clone();
      if (!copy->TransformPaths(getPlace(i))) return OperationResult::Refuse(kRefusalBadNumbers);
      copy->SetName(source->GetName().Std() + " <dup>");
      // Ungrouped, the first round replaces each original where it is in the stacking. Grouped, it
      // joins the other copies and the originals are deleted below.
      if (i == 0 && !bGroup)
        change.Replace(*source, std::move(copy));
      else
        copies.push_back(std::move(copy));
    }
  }
  if (bGroup) {
    for (const JOV_VektObject* source : sources) change.Delete(*source);
    auto group = std::make_unique<JOV_VektObjectGroup>();
    group->SetName("<duplicate>");
    // The exchange leaves `copies` empty, so that it can carry the group alone into the Add below.
    for (ObjectPointer& copy : std::exchange(copies, {})) group->AddChild(std::move(copy));
    group->SetLayerColorRecursive(sources[0]->GetLayerColor());
    copies.push_back(std::move(group));
  }
  change.Add(ObjectChange::kAboveSource, sources.back(), std::move(copies));
  return change;
}

}  // namespace

// Counts groups as well as what is in them. It calculates in double, where huge counts can't wrap
// around, and the negated test also refuses a result that isn't a number. 500 objects may have 200
// copies, but not 201.
bool AreTooManyCopies(Sources sources, double count) {
  constexpr double kMostObjects = 100'000, kMostNodes = 10'000'000;
  double objects = 0, nodes = 0;
  for (const JOV_VektObject* source : sources) {
    source->VisitTree([&objects](const JOV_VektObject&) { ++objects; });
    nodes += double(source->GetNodeCount());
  }
  return !(objects * count <= kMostObjects && nodes * count <= kMostNodes);
}

void ROTATED_DUPLICATE_SETTINGS::SetCustomAngle(bool bCustom) {
  bCustomAngle = bCustom;
  // 8 copies give 45 degrees. With none the old step stays, which avoids a division by zero.
  if (!bCustom && nCopies > 0) dAngleStep = 360 / double(nCopies);
}

OperationResult GridDuplicate(Sources sources, const DUPLICATE_SETTINGS& settings,
                              const Cancel& cancel) {
  // Stones and a frame that is cut reach beyond the box, and would cut into the next copy.
  const JOV_Rect<double> box = Unite(ComputeBounds(sources), GetArtworkBounds(sources));
  // The step from one copy to the next is the box plus the gap: 2 inches wide with 0.5 between
  // makes 2.5.
  const double dx = box.Width() + settings.dSpacingH * kDocumentUnitsPerInch;
  const double dy = box.Height() + settings.dSpacingV * kDocumentUnitsPerInch;
  // Two negative numbers would multiply to a valid count. With 0 columns the count is 0, and
  // Duplicate returns before the lambda could divide by it.
  const int64_t columns = std::max<int64_t>(settings.nCopyColumns, 0);
  return Duplicate(sources, double(settings.nCopyRows) * double(columns), settings.bGroup, cancel,
                   [&](int64_t copy) {
                     // Fills row by row: with 3 columns, copy 4 lies in column 1 of row 1, counted
                     // from 0.
                     return Matrix3x3::Translation(dx * double(copy % columns),
                                                   dy * double(copy / columns));
                   });
}

OperationResult RotatedDuplicate(Sources sources, const ROTATED_DUPLICATE_SETTINGS& settings,
                                 const Cancel& cancel) {
  const JOV_Rect<double> box = ComputeBounds(sources);
  // 0, 1 and 2 stand for the near edge, the middle and the far edge: on a box from 0 to 4 they
  // give 0, 2 and 4 before the offset.
  const JOV_Point<double> centre{std::lerp(box.left, box.right, settings.nCentreH / 2.0) +
                                     settings.dOffsetH * kDocumentUnitsPerInch,
                                 std::lerp(box.top, box.bottom, settings.nCentreV / 2.0) +
                                     settings.dOffsetV * kDocumentUnitsPerInch};
  const double count = double(settings.nCopies);
  // Six copies are 60 degrees apart and the last is at 300, so none falls on the first. A count of
  // 0 gives an infinite step, but Duplicate returns before using it.
  const double step =
      (settings.bCustomAngle ? settings.dAngleStep : 360 / count) * (settings.bPositive ? 1 : -1);
  return Duplicate(sources, count, settings.bGroup, cancel,
                   [&](int64_t copy) { return GetTurnMatrix(step * double(copy)).About(centre); });
}
