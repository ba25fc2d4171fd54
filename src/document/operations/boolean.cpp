/*
 * Welds, intersects, subtracts and excludes outlines, and returns the outcome as replacements,
 * leaving the sources as they are. Leaves become operands of areas and lines, these are combined,
 * and new pieces are made in the look of a leaf. Union and Exclude make one result from many
 * leaves and end in Finish, which also trims frames. The operations on a back and a front object
 * go through ClipPair to ClipLeaves, which decides leaf by leaf, as CutWithFirst does with its
 * blade.
 */
#include "document/operations/boolean.h"

#include <functional>
#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "document/drawing/painting.h"
#include "document/objects/artwork.h"
#include "document/objects/group.h"
#include "document/objects/shown_name.h"
#include "document/operations/repeated_cuts.h"
#include "document/operations/results.h"
#include "document/operations/shape_clipper.h"
#include "document/operations/split.h"
#include "document/text/guide_path.h"
#include "geometry/plane.h"

namespace JOV_VektObjectUtilsBoolOp {
namespace {

using namespace JOV_VektShapeClipper;

enum BooleanTexts { kNeedsTwo = 102002 };

ObjectPointer MakePiece(const JOV_VektObject& look, const ClipOperand& operand,
                        const BooleanSettings& settings, bool bWithName = false) {
  return MakePart(look, operand, {.fTolerance = settings.fTolerance}, bWithName);
}

// Goes by the boxes and not by the outlines: the stroke must be uncut and without a fill, and the
// edges of its box near those of the fill's.
bool IsStrokeBehind(const JOV_VektObject& leaf, const JOV_VektObject& fill) {
  return leaf.GetAppearance().typeAlone && !leaf.CanBeCut() && !leaf.HasFill() &&
         AreEdgesNear(leaf.GetBounds(), fill.GetBounds(), kRounding);
}

/// Of leaves that become one. If the one whose look that gets has its stroke printed somewhere
/// behind it, so has the result.
ObjectPointer MakeWhole(const SeenLeaves& leaves, const ClipOperand& operand,
                        const BooleanSettings& settings) {
  const JOV_VektObject& look = ChooseLook(leaves);
  ObjectPointer shape = MakePiece(look, operand, settings);
  for (const JOV_VektObject* leaf : leaves) shape->MergeZList(*leaf);
  // The leaves run from back to front, so the search for a stroke ends at the leaf that gives the
  // look. Reaching it means that there is no stroke behind.
  const auto fill = std::ranges::find(leaves, &look);
  const auto stroke = std::find_if(leaves.begin(), fill, [&look](const JOV_VektObject* leaf) {
    return IsStrokeBehind(*leaf, look);
  });
  if (stroke == fill) return shape;
  ObjectPointer group = std::make_unique<JOV_VektObjectGroup>();
  // Both get the same combined outline. The stroke is added first, so it lies behind the fill as
  // before.
  group->AddChild(MakePiece(**stroke, operand, settings));
  group->AddChild(std::move(shape));
  return group;
}

/// A pattern is the paint of the shape around it.
constexpr unsigned kShapes = kCollectEditable | kFramesForPaint;

/// What is only printed adds nothing to what is cut.
ObjectList PreferCut(const SeenLeaves& leaves) {
  ObjectList cut;
  std::ranges::copy_if(leaves, std::back_inserter(cut), &JOV_VektObject::CanBeCut);
  // With no cut leaf at all, the printed ones are combined among themselves.
  return cut.empty() ? ObjectList(leaves.begin(), leaves.end()) : cut;
}

/// Back and front, or none.
ObjectList GetPair(Sources sources) {
  // Empty unless there are exactly two members and each has an outline. Callers take that as a
  // refusal.
  ObjectList pair = CollectMembers(sources);
  const auto hasOutline = [](const JOV_VektObject* object) { return !GetLeaves(*object).empty(); };
  if (pair.size() != 2 || !std::ranges::all_of(pair, hasOutline)) pair.clear();
  return pair;
}

Code GetCode(bool bInside) { return bInside ? kIntersection : kFirstMinusSecond; }

/// What something is taken from has less of it.
double GetSize(const ClipOperand& operand) {
  // Area and length are simply added, which is enough to compare one leaf before and after a cut.
  double size = polygons::GetArea(operand.area);
  for (const JOV_VektPath& line : operand.lines) size += line.GetLength();
  return size;
}

bool Covers(const Polygons& area, const Polygon& points) {
  // Tests the given points, not the lines between them.
  const PolygonRegion region(area);
  return std::ranges::all_of(points, [&region](auto point) { return region.Contains(point); });
}

ClipOperand GetKept(const JOV_VektObject& leaf, const BooleanSettings& settings) {
  return settings.bLinesOnly ? ObjectToLines(leaf) : ObjectToPolygons(leaf);
}

/// The frames that were cut are trimmed, or they would be cut through the result or without it.
OperationResult Finish(Sources used, const JOV_VektObject& anchor, ObjectPointer result,
                       const JOV_String& name, const TrimLine& trim, const Cancel& cancel) {
  // Asked first, so that cancelling gives an empty result and no refusal.
  if (cancel.IsCancelled()) return {};
  if (result->GetPathCount() == 0) return OperationResult::Refuse(kRefusalNothingLeft);
  result->SetName(name);
  return ReplaceLeaves(used, anchor, std::move(result), trim);
}

/// Few have a frame to trim, so the result, which lives until then, is read only for those.
TrimLine KeepOutside(const JOV_VektObject& result) {
  return [&result, region = std::optional<PolygonRegion>()](const JOV_VektObject&,
                                                            JOV_VektObject& line) mutable {
    // Made at the first frame and kept for the next ones.
    if (!region) region.emplace(ObjectToPolygons(result).area);
    // Has to be read before the paths are cleared, as the rest is built from it.
    const ClipOperand whole = ObjectToLines(line);
    line.GetOwnPaths().Clear();
    for (const JOV_VektPath& path : whole.lines)
      for (const JOV_VektPath& rest : ClipBeside(path, *region, line.GetAppearance().strokeWidth))
        AddCopy(line.GetOwnPaths(), rest);
  };
}

/// An outline that is laid around a coloured design crops it. As the cut line of a photo it stays.
bool IsCropOf(const JOV_VektObject& outline, const JOV_VektObject& design) {
  constexpr unsigned kArtwork = kCollectEditable | kWithPictures;
  const ObjectList back = GetLeaves(outline, kArtwork);
  // A crop is a single closed path without a fill. More leaves, or an open line, make it artwork
  // like any other.
  if (back.size() != 1 || back[0]->HasFill() || !HasSinglePath(*back[0]) || IsOpenLine(*back[0]))
    return false;
  return std::ranges::all_of(GetLeaves(design, kArtwork), [&back](const JOV_VektObject* leaf) {
    const JOV_VektAppearance& look = leaf->GetAppearance();
    const bool isWhite = look.fillType == FillType::kColor && IsPaperWhite(look.fillColor);
    return HasSeenArea(*leaf) && !isWhite && AreCutAlike(*leaf, *back[0]);
  });
}

/// Some of a picture, locked or not, is seen in an area, and a frame is cut around it.
bool IsAroundAPicture(const JOV_VektObject& object, const ClipOperand& area) {
  SeenLeaves pictures;
  VisitSeen(object, kCollectVisible | kWithPictures, [&pictures](const auto& seen) {
    if (seen.leaf.GetKind() != JOV_VektObject::kImage) return;
    // Climbs from the picture to the nearest group whose frame is cut. A picture without one
    // doesn't count.
    const JOV_VektObject* around = &seen.leaf;
    while (around && !(GetClipFrame(*around) && IsCutFrame(*GetClipFrame(*around))))
      around = around->GetParent();
    if (around) pictures.Add(seen.leaf, seen.area);
  });
  return std::ranges::any_of(pictures, [&area](const JOV_VektObject* picture) {
    // The part of the picture that its clips show has to overlap the area, so touching boxes
    // aren't enough.
    return !CombineOperands(ObjectToPolygons(*picture), area, kIntersection).IsEmpty();
  });
}

OperationResult ClipPair(Sources sources, size_t kept, bool bInside, const char* name,
                         const BooleanSettings& settings, const Cancel& cancel) {
  // The parameter kept is the place in the pair of the object that survives, 0 for the back and 1
  // for the front. The other one clips it and is then removed.
  const ObjectList pair = GetPair(sources);
  if (pair.empty()) return OperationResult::Refuse(kNeedsTwo);
  // The roles are swapped, so the design in front is kept and the outline behind it clips.
  if (bInside && IsCropOf(*pair[0], *pair[1])) kept = 1;
  const JOV_VektObject &object = *pair[kept], &clip = *pair[1 - kept];
  OperationResult result = ClipLeaves(object, clip, bInside, settings, cancel);
  if (result.IsRefused() || cancel.IsCancelled()) return result;
  // Only a replacement of the object itself is named, not those of leaves within it. A name that
  // the user gave stays, while an empty one or one that starts with "<" gives way.
  for (const auto& [id, pieces] : result.change.replacements)
    for (const ObjectPointer& piece : pieces)
      if (const JOV_String own = piece->GetName();
          id == object.GetObjectId() && (own.IsEmpty() || own.GetString()[0] == '<'))
        piece->SetName(name);
  // Replacing the clip's leaves by nothing removes them within the same change.
  for (auto& removal : ReplaceLeaves(std::array{&clip}, object, nullptr).replacements)
    result.change.replacements.push_back(std::move(removal));
  return result;
}

}  // namespace

// Picks from the sources what can be combined with the leaf that ChooseLook prefers. Printed
// leaves fit with anything, but cut ones have to be worked alike and must not be a fold of it.
// Weeding frames are dropped, unless they are asked for or there is nothing else.
ObjectList GetWorkedAlike(Sources sources, bool bWithWeeding) {
  ObjectList alike, leaves = GetLeaves(sources, kShapes);
  const auto isWeeding = [](const JOV_VektObject* leaf) { return IsWeedingFrame(*leaf); };
  bWithWeeding |= std::ranges::all_of(leaves, isWeeding);
  if (!bWithWeeding) std::erase_if(leaves, isWeeding);
  // ChooseLook needs at least one leaf.
  if (leaves.empty()) return alike;
  const JOV_VektObject& look = ChooseLook(leaves);
  const std::function<void(const JOV_VektObject&)> add = [&](const JOV_VektObject& object) {
    // An object without leaves passes too, so Union sorts those out before it chooses an anchor.
    const bool isAlike =
        std::ranges::all_of(GetLeaves(object, kShapes), [&](const JOV_VektObject* leaf) {
          return (bWithWeeding || !isWeeding(leaf)) &&
                 (!leaf->CanBeCut() || (AreWorkedAlike(*leaf, look) && !IsFoldOf(*leaf, look)));
        });
    if (isAlike) return alike.push_back(&object);
    // A group that doesn't fit as a whole is searched for children that do. Lettering and clipping
    // groups aren't taken apart: they come whole or not at all.
    if (object.IsGroupKind() && !IsLettering(object) && !GetClipFrame(object))
      for (const auto& child : object.GetChildren()) add(*child);
  };
  for (const JOV_VektObject* source : sources) add(*source);
  return alike;
}

ClipOperand UniteShapes(Sources objects) {
  const SeenLeaves leaves = GetSeenLeaves(objects, kShapes);
  return UnionForOffset(PreferCut(leaves));
}

void TrimOutline(JOV_VektObject& line, const ClipOperand& area, bool bInside,
                 const BooleanSettings& settings) {
  // The part is computed from the line's own paths, so this has to precede the clearing.
  const ClipOperand part = CombineOperands(GetKept(line, settings), area, GetCode(bInside));
  line.GetOwnPaths().Clear();
  AddOperand(line, part, {.fTolerance = settings.fTolerance});
}

OperationResult ClipLeaves(const JOV_VektObject& object, const JOV_VektObject& clip, bool bInside,
                           const BooleanSettings& settings, const Cancel& cancel) {
  const SeenLeaves seen = GetSeenLeaves(clip, kShapes);
  const ObjectList clips = PreferCut(seen);
  const ClipOperand other = UnionForOffset(clips), area = other.WithoutLines();
  const JOV_Rect<double> reach = GetArtworkBounds(std::array{&clip});
  // Set once any leaf survives, whole or in part. The operation is refused only if none does.
  bool isLeft = false;
  // Nothing returned keeps the leaf as it is, a null pointer removes it, and a piece takes its
  // place.
  const auto cut = [&](const JOV_VektObject& leaf) -> Rewritten {
    const auto keep = [&isLeft] { return isLeft = true, std::nullopt; };
    // Out of the clip's reach, a leaf lies wholly outside: an intersection removes it, a
    // subtraction keeps it.
    if (!leaf.GetOutputBounds().Touches(reach)) return bInside ? Rewritten(nullptr) : keep();
    // The clip's lines come to the piece, and a fold or a pen line would be cut with it.
    const bool bWithLines =
        !other.lines.empty() && std::ranges::all_of(clips, [&leaf](const JOV_VektObject* line) {
          return AreWorkedAlike(leaf, *line);
        });
    ClipOperand own = GetKept(leaf, settings);
    if (own.IsEmpty()) own = ObjectToLines(leaf);  // closed, and too thin for an area
    const ClipOperand part = CombineOperands(own, bWithLines ? other : area, GetCode(bInside));
    // If a leaf of size 100 still has 100 after the cut, nothing was taken, and it stays the same
    // object instead of being rebuilt.
    if (std::abs(GetSize(part) - GetSize(own)) < kRounding) return keep();
    ObjectPointer piece = MakePiece(leaf, part, settings, true);
    if (piece->GetPathCount() == 0) return nullptr;
    piece->MergeZList(clip);
    isLeft = true;
    return piece;
  };
  ObjectChange change = RewriteLeaves(std::array{&object}, cut, cancel);
  // A cancelled run may have stopped before it met a surviving leaf, so it isn't taken for an
  // empty result.
  if (!isLeft && !cancel.IsCancelled()) return OperationResult::Refuse(kRefusalNothingLeft);
  return change;
}

OperationResult Union(Sources all, const BooleanSettings& settings, const Cancel& cancel) {
  // Sources that aren't worked alike are neither welded nor replaced.
  const ObjectList sources = GetWorkedAlike(all);
  const SeenLeaves leaves = GetSeenLeaves(sources, kShapes);
  // A single leaf has nothing to be welded with, which gives an empty result and no refusal.
  if (leaves.size() < 2) return {};
  ObjectPointer shape = MakeWhole(leaves, UnionForOffset(PreferCut(leaves)), settings);
  ObjectList places = sources;
  std::erase_if(places, [](const JOV_VektObject* source) { return GetLeaves(*source).empty(); });
  // The result takes the place of the source that the settings name, or of the first one with
  // leaves if that isn't among them.
  const auto chosen = std::ranges::find(places, settings.nAnchorId, &JOV_VektObject::GetObjectId);
  const JOV_VektObject& anchor = chosen != places.end() ? **chosen : *places[0];
  // The trim refers to the shape itself. Moving the pointer into Finish leaves the shape where it
  // is, so the reference holds.
  const TrimLine trim = KeepOutside(*shape);
  return Finish(sources, anchor, std::move(shape),
                settings.bKeepName ? anchor.GetName() : "<Union>", trim, cancel);
}

OperationResult Intersection(Sources sources, const BooleanSettings& settings,
                             const Cancel& cancel) {
  return ClipPair(sources, 0, true, "<Intersection>", settings, cancel);
}

OperationResult FrontMinusBack(Sources sources, const BooleanSettings& settings,
                               const Cancel& cancel) {
  // The front is kept, and what the back covers is taken from it.
  return ClipPair(sources, 1, false, "<F-B>", settings, cancel);
}

OperationResult BackMinusFront(Sources sources, const BooleanSettings& settings,
                               const Cancel& cancel) {
  return ClipPair(sources, 0, false, "<B-F>", settings, cancel);
}

OperationResult Exclude(Sources sources, const BooleanSettings& settings, const Cancel& cancel) {
  // Weeding frames are let in here, unlike in a weld.
  const ObjectList pair = GetPair(GetWorkedAlike(sources, true));
  const auto isCut = [](const JOV_VektObject* object) {
    return std::ranges::any_of(GetLeaves(*object, kShapes), &JOV_VektObject::CanBeCut);
  };
  // Both have to be cut or both only printed, or one of them would drop out in PreferCut's manner.
  if (pair.empty() || isCut(pair[0]) != isCut(pair[1])) return OperationResult::Refuse(kNeedsTwo);
  // Keeps what lies in just one of the two: areas of 100 each that share 30 leave 140. The look
  // comes from the front object.
  ObjectPointer shape =
      MakeWhole(GetSeenLeaves(*pair[1], kShapes),
                CombineOperands(UniteShapes(*pair[1]), UniteShapes(*pair[0]), kExclude), settings);
  // MakeWhole has merged only the front's leaves, so the back is added here.
  shape->MergeZList(*pair[0]);
  const TrimLine trim = KeepOutside(*shape);
  return Finish(pair, *pair[1], std::move(shape), "<Exclude>", trim, cancel);
}

// Takes the cutter's area from each leaf it meets, or adds it where the leaf covers the held
// points. An outline whose line the blade doesn't touch is passed over at first, in favour of what
// lies in it, and is cut only if nothing else changed.
OperationResult CutWithFirst(const JOV_VektObject& cutter, Sources sources,
                             const BooleanSettings& settings, const Cancel& cancel) {
  const ClipOperand blade = ObjectToPolygons(cutter).WithoutLines();
  // Tells the leaves that are artwork from the frames that the rewriting also comes by.
  std::unordered_set<int64_t> artwork;
  ObjectList fills;
  for (const JOV_VektObject* leaf : GetLeaves(sources)) {
    artwork.insert(leaf->GetObjectId());
    if (HasSeenArea(*leaf)) fills.push_back(leaf);
  }
  const auto isCutArtwork = [&artwork](const JOV_VektObject* leaf) {
    return leaf->CanBeCut() && artwork.contains(leaf->GetObjectId());
  };
  const auto isOutline = [&](const JOV_VektObject& leaf) {
    if (HasSeenArea(leaf)) return false;
    // The frame of a clip that is a plain group now loses what is only printed in it.
    if (!artwork.contains(leaf.GetObjectId()))
      return std::ranges::any_of(GetLeaves(*leaf.GetParent()), isCutArtwork);
    // A stroke that is printed with a fill loses what that does.
    return std::ranges::none_of(
        fills, [&leaf](const JOV_VektObject* fill) { return IsStrokeBehind(leaf, *fill); });
  };
  bool isWithinOutline = false, bCutsAround = false;
  const auto cut = [&](const JOV_VektObject& leaf) -> Rewritten {
    // Boxes are compared first, which spares the costly clipping for leaves far away.
    if (!leaf.GetOutputBounds().Touches(cutter.GetBounds())) return std::nullopt;
    ClipOperand own = GetKept(leaf, settings);
    // The others stay as they are. No hole is met without the outline around it.
    const auto others = std::ranges::partition(own.area, [&](const Polygon& polygon) {
      return polygons::GetBounds({polygon}).Touches(cutter.GetBounds());
    });
    // Polygons that the blade can't reach are set aside before the clipping and appended to the
    // rest unchanged.
    Polygons apart(std::move_iterator(others.begin()), std::move_iterator(others.end()));
    own.area.erase(others.begin(), others.end());
    if (CombineOperands(own, blade, kIntersection).IsEmpty()) return std::nullopt;
    // The blade overlaps the area but not the line, so it lies wholly within the outline. That is
    // noted for a second pass.
    if (!bCutsAround && isOutline(leaf) &&
        CombineOperands(ObjectToLines(leaf), blade, kIntersection).IsEmpty()) {
      isWithinOutline = true;
      return std::nullopt;
    }
    const bool isHeld = !settings.held.empty() && Covers(own.area, settings.held);
    // The blade lies wholly in the leaf, so adding it would change nothing.
    if (isHeld && CombineOperands(blade, own, kFirstMinusSecond).IsEmpty()) return std::nullopt;
    ClipOperand rest = CombineOperands(own, blade, isHeld ? kUnion : kFirstMinusSecond);
    polygons::Append(rest.area, std::move(apart));
    return MakePiece(leaf, rest, settings, true);
  };
  // What a clip hides of a leaf is left out first, or lines would be left where nothing was seen.
  const auto cutWithin = [&](const JOV_VektObject& source) {
    const SeenLeaves seen = GetSeenLeaves(source);
    std::unordered_map<int64_t, const JOV_VektObject*> parts;
    for (const JOV_VektObject* part : seen) parts.emplace(part->GetObjectId(), part);
    // The rewriting hands over the whole leaf, but the cut works on its visible part, found by id.
    // A leaf with no visible part stays as it is.
    const auto cutPart = [&](const JOV_VektObject& leaf) -> Rewritten {
      const auto part = parts.find(leaf.GetObjectId());
      return part == parts.end() ? std::nullopt : cut(*part->second);
    };
    return RewriteLeaves(std::array{&source}, cutPart, cancel, Clipped::kInPlace);
  };
  const auto cutAll = [&] {
    ObjectChange change;
    for (const JOV_VektObject* source : sources) {
      // A picture stays whole, and so does the frame that is cut around it.
      ObjectChange own = IsAroundAPicture(*source, blade)
                             ? cutWithin(*source)
                             : RewriteLeaves(std::array{source}, cut, cancel);
      std::ranges::move(own.replacements, std::back_inserter(change.replacements));
    }
    // A change that covers just some of the sources is dropped when the run is cancelled.
    return cancel.IsCancelled() ? ObjectChange{} : std::move(change);
  };
  ObjectChange change = cutAll();
  // A second pass is needed only if the first changed nothing and came across an outline around
  // the blade. With bCutsAround set, that outline is cut as well.
  if (!change.IsEmpty() || !isWithinOutline) return change;
  bCutsAround = true;
  return cutAll();
}

}  // namespace JOV_VektObjectUtilsBoolOp
