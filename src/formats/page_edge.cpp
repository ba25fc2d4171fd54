/*
 * Cuts artwork down to a page in two passes. First, plain rectangles of one colour that cover the
 * page are resized to its edge, however deep they lie. Then Clip goes down the tree, drops what
 * misses the page, keeps what fits and gathers runs of the rest in groups that are clipped by a
 * frame of the page's size. Both passes work with a slightly grown page.
 */
#include "formats/page_edge.h"

#include <ranges>

#include "document/objects/clip_area.h"
#include "document/objects/group.h"
#include "document/objects/shape.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Object = JOV_VektObject;
using Rect = JOV_Rect<double>;

/// Gives a plain area the edge of the page, by which a background is known.
bool Shorten(Object& shape, const Rect& page) {
  const Rect box = shape.GetBounds(), seen = Intersect(box, page);
  // A stroke or a gradient would be squeezed along with the shape, so only a rectangle in one
  // colour may be resized instead of clipped.
  const bool isPlain =
      shape.GetKind() == Object::kShape && shape.GetAppearance().fillType == FillType::kColor &&
      !shape.HasStroke() && shape.GetPathCount() == 1 &&
      AreCornersOf(box,
                   std::views::transform(shape.GetOwnPaths().GetPaths()[0]->GetNodes(),
                                         &JOV_VektPoint::Position),
                   0.01);
  return isPlain && !seen.IsEmpty() &&
         shape.TransformPaths(
             Matrix3x3::Translation(-box.left, -box.top) *
             Matrix3x3::Scale(seen.Width() / box.Width(), seen.Height() / box.Height()) *
             Matrix3x3::Translation(seen.left, seen.top));
}

std::unique_ptr<Object> MakeFrame(const Rect& page) {
  auto frame = std::make_unique<JOV_VektObjectShape>();
  frame->GetOwnPaths().AddRect(page);
  frame->SetFillType(FillType::kColor);
  frame->SetStrokeType(StrokeType::kNone);
  frame->SetCutDrawType(CutDrawType::kPrintCutPrint);
  return frame;
}

void Clip(Object& artwork, const Rect& page, const Rect& reach) {
  if (reach.Contains(artwork.GetBounds())) return;
  // The pointers are copied first, since removing the children changes the list being walked.
  std::vector<Object*> children;
  for (const auto& child : artwork.GetChildren()) children.push_back(child.get());
  Object* clipped = nullptr;  // neighbours share a clip
  const auto endClip = [&] {
    if (!clipped) return;
    clipped->AddChild(MakeFrame(page));
    clipped->SetClipType(Object::kClipPath);
    clipped->SetName("<clipped>");
    if (ClipArea().GetBounds(*clipped) == Rect{}) artwork.DeleteChild(clipped);
    clipped = nullptr;
  };
  for (std::unique_ptr<Object>& child : Object::RemoveFromParents(children)) {
    // Clipping the inside first may leave a group that is empty or fits, and then needs no clip
    // itself.
    if (child->IsContainer() && child->GetClipType() == Object::kNoClip) Clip(*child, page, reach);
    if (IsEmptied(*child) || !reach.Touches(child->GetBounds())) continue;
    if (reach.Contains(child->GetBounds()) || Shorten(*child, page)) {
      // The open clip ends before a whole child is added, so the stacking order stays as it was.
      endClip();
      artwork.AddChild(std::move(child));
      continue;
    }
    if (!clipped) clipped = artwork.AddChild(std::make_unique<JOV_VektObjectGroup>());
    clipped->AddChild(std::move(child));
  }
  endClip();
}

}  // namespace

void ClipToPage(Object& artwork, const Rect& page) {
  constexpr double kMillimeter = kDocumentUnitsPerInch / 25.4;  // less than any bleed
  // A page 50 mm long allows 0.5 mm; from 100 mm on it is 1 mm.
  const double hair = 0.01 * std::max(page.Width(), page.Height());
  const Rect reach = Grown(page, std::min(kMillimeter, hair));
  // Backgrounds also lie in clips that have the size of the page.
  artwork.VisitLeaves([&](Object& leaf) {
    const Rect box = leaf.GetBounds();
    if (box.Contains(page) && !reach.Contains(box) && !IsInClipFrame(leaf) &&
        ClipArea::Around(leaf).Judge(Grown(page, -hair)) == ClipArea::kSeen)
      Shorten(leaf, page);
  });
  Clip(artwork, page, reach);
}
