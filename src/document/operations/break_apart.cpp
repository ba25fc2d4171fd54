/*
 * Splits shapes into one shape for each outline, and joins shapes into as few as their ways of
 * being cut allow. Breaking either gathers the pieces of a whole source in one holder or walks
 * down its groups and replaces shapes where they stand; what is split goes through AddPieces both
 * ways. Merging flattens the sources to leaves, unites overlapping letters, copies the outlines
 * into one shape for each way of cutting, and last turns outlines so that holes stay holes. What
 * should happen to the page is handed back as a result.
 */
#include "document/operations/break_apart.h"

#include <cmath>
#include <ranges>
#include <string>
#include <unordered_map>

#include "document/objects/artwork.h"
#include "document/objects/group.h"
#include "document/operations/common_place.h"
#include "document/operations/results.h"
#include "document/operations/shape_clipper.h"
#include "document/paths/path_interior.h"
#include "document/paths/path_polygons.h"

namespace {

using Object = JOV_VektObject;

bool CanBreakApart(const Object& object) {
  return object.GetKind() != Object::kAttachment && !GetLeaves(object).empty();
}

// The count starts again at 1 with each call: a leaf passed with the name Ring and two outlines
// gives "Ring (1)" and "Ring (2)". A leaf without outlines adds nothing.
void AddPieces(Object& holder, const Object& leaf, const JOV_String& name) {
  int number = 0;
  for (const JOV_VektPath* path : GetOperandPaths(leaf)) {
    ObjectPointer piece = MakeShapeLike(leaf);
    AddCopy(piece->GetOwnPaths(), *path);
    KeepPattern(*piece, leaf);
    // Welded to the piece around it, a hole would no longer be cut.
    if (piece->GetAppearance().weld) {
      // The place of a path depends on the others in its list, so the whole list is classified
      // before the place is read.
      path->GetList()->ClassifyPaths();
      piece->SetWeld(path->GetPlace() != JOV_VektPath::kInner);
    }
    piece->SetName(name.Std() + " (" + std::to_string(++number) + ")");
    holder.AddChild(std::move(piece));
  }
}

// The flag is true only for the object that was chosen and for its copy as seen. Only there is a
// clip path resolved into what shows of it; a clipped object further down is taken over whole.
void BreakInto(Object& holder, const Object& object, bool bIsSource) {
  if (bIsSource && object.IsContainer() && object.GetClipType() == Object::kClipPath) {
    if (const ObjectPointer seen = CopyAsSeen(object)) BreakInto(holder, *seen, true);
  } else if (!CanBreakApart(object) || GetClipFrame(object)) {
    // The holder replaces the entire source, so a part that can't be split is cloned into it, or
    // it would vanish from the page.
    if (object.GetNodeCount() > 0) holder.AddChild(object.Clone());
  } else if (object.IsGroupKind()) {
    for (const auto& child : object.GetChildren()) BreakInto(holder, *child, false);
  } else {
    for (const Object* leaf : GetLeaves(object, kCollectAll))
      AddPieces(holder, *leaf, leaf->GetName().IsEmpty() ? object.GetName() : leaf->GetName());
  }
}

ObjectPointer MakeBrokenHolder(const Object& source) {
  ObjectPointer holder = MakeHolder(source, true);
  holder->SetName(source.GetName().Std() + " <break>");
  return holder;
}

// A glyph with one outline lies directly in the holder. Others get a holder of their own that
// keeps their pieces together, as an i with its dot.
ObjectPointer BreakText(const Object& text) {
  ObjectPointer holder = MakeBrokenHolder(text);
  for (const Object* glyph : GetLeaves(text, kCollectAll)) {
    const bool isSingle = GetOperandPaths(*glyph).size() == 1;
    AddPieces(isSingle ? *holder : *holder->AddChild(MakeBrokenHolder(text)), *glyph,
              text.GetName());
  }
  return holder;
}

ObjectPointer BreakLeaf(const Object& leaf) {
  ObjectPointer holder = MakeBrokenHolder(leaf);
  AddPieces(*holder, leaf, leaf.GetName());
  return holder;
}

// Text and lettering are tested before containers because they are replaced as one, while a
// container stays and only its children are visited. A shape with a single outline gets no
// replacement and so remains as it is.
void BreakInPlace(const Object& object, ObjectChange& change) {
  if (!CanBreakApart(object)) return;
  if (object.IsTextGroup()) {
    change.Replace(object, BreakText(object));
  } else if (IsLettering(object)) {
    ObjectPointer holder = MakeHolder(object, true);
    for (const auto& child : object.GetChildren())
      holder->AddChild(child->IsTextGroup() ? BreakText(*child) : BreakLeaf(*child));
    change.Replace(object, std::move(holder));
  } else if (object.IsContainer()) {
    for (const auto& child : object.GetChildren())
      if (!OnlyServes(*child)) BreakInPlace(*child, change);
  } else if (GetOperandPaths(object).size() > 1) {
    change.Replace(object, BreakLeaf(object));
  }
}

// The sign of an area tells which way an outline runs, so only its size can be added up and
// compared.
double GetCoveredArea(const Object& leaf) {
  return std::abs(polygons::GetArea(JOV_VektShapeClipper::ObjectToPolygons(leaf).area));
}

/// Letters that overlap become one outline in the place of the leaves that they are. As holes, or
/// by the odd-even rule of a shape behind them, they would be cut through each other.
std::vector<ObjectPointer> UniteLetters(ObjectList& leaves) {
  const auto getText = [](const Object* leaf) {
    const Object* parent = leaf->GetParent();
    return parent && parent->IsTextGroup() && !leaf->GetAttachment() ? parent : nullptr;
  };
  // Owns the united outlines, while the list of leaves only points to them. The caller has to keep
  // it for as long as it uses the list.
  std::vector<ObjectPointer> words;
  if (std::ranges::all_of(leaves, getText)) return words;
  ObjectList merged;
  for (auto first = leaves.begin(); first != leaves.end();) {
    const Object* text = getText(*first);
    // A run ends at another text or another way of cutting, so letters unite only with neighbours
    // in the list. Leaves outside a text form runs too, but get no word and pass through
    // unchanged.
    const auto end = std::find_if(first, leaves.end(), [&](const Object* leaf) {
      return getText(leaf) != text || !AreCutAlike(*leaf, **first);
    });
    const ObjectList letters(first, end);
    first = end;
    double area = 0;
    ObjectPointer word = text ? JOV_VektShapeClipper::UnionShapes(letters, {}) : nullptr;
    if (word)
      for (const Object* letter : letters) area += GetCoveredArea(*letter);
    // Letters that overlap cover less together than the sum of their areas. Two of 100 that share
    // 5 give 195, which is below 199, and are united; sharing 0.5 they give 199.5 and stay
    // separate.
    if (word && GetCoveredArea(*word) < area - 1)
      merged.push_back(words.emplace_back(std::move(word)).get());
    else
      merged.insert(merged.end(), letters.begin(), letters.end());
  }
  leaves = std::move(merged);
  return words;
}

/// What the outlines of a merged shape were outlines of.
using Parts = std::unordered_map<const JOV_VektPath*, const void*>;

/// A part that lies in another one is cut out of it. By the winding rule it is a hole only if it
/// runs against the outline around it.
void TurnHoles(const Object& shape, const Parts& parts) {
  if (shape.GetAppearance().fillRule != ObjectFillRule::kWinding) return;
  std::vector<JOV_VektPath*> paths;
  std::vector<bool> isClockwise;
  for (const auto& path : shape.GetOwnPaths().GetPaths())
    if (path->IsClosed()) {
      paths.push_back(path.get());
      isClockwise.push_back(polygons::GetArea({PathToPolyline(*path)}) > 0);
    }
  const std::vector<std::vector<size_t>> outers = FindOuterPaths(paths, 1);
  std::vector<bool> isSeen(paths.size()), isTurned(paths.size());
  for (size_t i = 0; i < paths.size(); ++i) {
    std::vector<size_t> outwards;
    // Walks outwards until it meets an outline with nothing around it or one settled by an earlier
    // walk. The outermost is never turned.
    for (size_t path = i; !isSeen[path] && !outers[path].empty(); path = outers[path][0]) {
      isSeen[path] = true;
      outwards.push_back(path);
    }
    // Outermost first, because each decision needs the final direction of the outline around it.
    for (const size_t path : outwards | std::views::reverse) {
      const size_t outer = outers[path][0];
      // Within a part an outline turns along with the one around it, which keeps the part's own
      // holes. Say a ring lies in a clockwise square, its outer edge clockwise and its hole not:
      // the edge is turned to cut the square, and the hole turns too, so that the middle is filled
      // again.
      isTurned[path] = parts.at(paths[path]) == parts.at(paths[outer])
                           ? isTurned[outer]
                           : isClockwise[path] == isClockwise[outer];
      if (!isTurned[path]) continue;
      paths[path]->Reverse();
      isClockwise[path].flip();
    }
  }
}

}  // namespace

ObjectPointer JOV_VektObjectUtilsBreakApart::BreakSingleToFolder(const Object& source) {
  ObjectPointer holder = MakeHolder(source, true);
  BreakInto(*holder, source, true);
  return holder;
}

OperationResult JOV_VektObjectUtilsBreakApart::BreakApart(Sources sources, Mode mode) {
  ObjectChange change;
  for (const Object* source : sources) {
    // A source with a clip mask is worked in place even in the plain mode, so that the container
    // itself stays.
    if (mode == kNested || source->GetClipType() == Object::kClipMask)
      BreakInPlace(*source, change);
    else if (CanBreakApart(*source))
      change.Replace(*source, BreakSingleToFolder(*source));
  }
  return change;
}

OperationResult JOV_VektObjectUtilsMerge::Merge(Sources sources) {
  const auto lowest = std::ranges::find_if(
      sources, [](const Object* source) { return !GetLeaves(*source).empty(); });
  if (lowest == sources.end()) return {};
  const Object& place = FindCommonPlace(sources, **lowest);
  // A shape is worked one way as a whole, so there is one for each way.
  ObjectPointer merged = std::make_unique<JOV_VektObjectGroup>();
  // Has to list every closed outline of the merged shapes, since TurnHoles looks them up with
  // at(), which throws for a missing one. The values are only compared, never followed.
  Parts parts;
  const SeenLeaves seen = GetSeenLeaves(sources);
  ObjectList leaves(seen.begin(), seen.end());
  const std::vector<ObjectPointer> words = UniteLetters(leaves);
  for (const Object* leaf : leaves) {
    const auto& shapes = merged->GetChildren();
    const auto alike = std::ranges::find_if(
        shapes, [leaf](const ObjectPointer& shape) { return AreCutAlike(*shape, *leaf); });
    Object& shape =
        alike != shapes.end() ? **alike : *merged->AddChild(MakeShapeLike(*leaf, false));
    shape.MergeZList(*leaf);
    const bool isWound = leaf->GetAppearance().fillRule == ObjectFillRule::kWinding;
    for (const JOV_VektPath* path : GetOperandPaths(*leaf)) {
      const JOV_VektPath* own = shape.GetOwnPaths().AddPath(std::make_unique<JOV_VektPath>(*path));
      // By the odd-even rule the holes of a part may run either way.
      parts[own] = isWound ? static_cast<const void*>(leaf) : own;
    }
  }
  // Comes after all leaves are in, as a later part may lie around an earlier one, and before a
  // lone shape leaves its group, while the children are still the shapes.
  for (const ObjectPointer& shape : merged->GetChildren()) TurnHoles(*shape, parts);
  if (merged->GetChildren().size() == 1) merged = merged->RemoveChild(merged->GetChild(0));
  merged->SetName("<Merge>");
  if (merged->GetPathCount() == 0) return {};
  return ReplaceLeaves(sources, place, std::move(merged));
}
