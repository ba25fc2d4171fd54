#include "effects/nest/nest.h"

#include <algorithm>

#include "document/objects/artwork.h"
#include "document/objects/group.h"
#include "document/objects/shown_name.h"
#include "document/operations/results.h"
#include "document/operations/sources.h"
#include "document/paths/path_polygons.h"
#include "effects/nest/cut_lines.h"
#include "effects/nest/placer.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

enum NestTexts { kTooManyParts = 119001, kNothingToNest = 119002 };
constexpr size_t kMostParts = 2000;
using Object = JOV_VektObject;

enum class Way {
  kStays,
  kFollows,  // not chosen itself: a print goes with its cut line, and that with its print
  kMoves,
  kLeaves,  // weeding lines that free nothing: the material is no place for them
};

struct Part {
  const Object* object = nullptr;
  Object* made = nullptr;  // the same, when it is new and lies in the change
  Way way = Way::kStays;
  size_t shape = 0;
  JOV_Point<double> origin;  // of the shape, on the page
  std::vector<Part> along;   // keeps its place in it

  bool Moves() const { return way == Way::kMoves; }
};

bool MayMove(const Object& object) {
  bool isLocked = false;
  object.VisitLeaves([&isLocked](const Object& leaf) { isLocked |= leaf.IsLocked(); });
  return !isLocked && !object.IsHiddenWithChildren();
}

bool CanDissolve(const Object& object) {
  const auto serves = [](const ObjectPointer& child) { return OnlyServes(*child); };
  return object.IsContainer() && !object.IsHiddenWithChildren() && !object.IsLocked() &&
         !object.IsPermGroup() &&
         (IsLettering(object) || std::ranges::none_of(object.GetChildren(), serves));
}

void Dissolve(const Object& object, ObjectChange::Objects& pieces) {
  if (!CanDissolve(object)) return pieces.push_back(object.Clone());
  if (!IsLettering(object)) {
    for (const auto& child : object.GetChildren()) Dissolve(*child, pieces);
    return;
  }
  for (const Object* glyph : GetLeaves(object, kCollectAll))
    pieces.push_back(MakeLoneLetter(*glyph));
}

bool IsCut(const Object& object) {
  bool isCut = false;
  object.VisitLeaves([&isCut](const Object& leaf) {
    isCut |= leaf.GetKind() != Object::kImage && leaf.CanBeCut();
  });
  return isCut;
}

/// Not by a pen or a folding tool.
bool IsCutByBlade(const Object& object) {
  bool isCut = false;
  object.VisitLeaves([&isCut](const Object& leaf) {
    const CutAction work = leaf.GetAppearance().GetLineType().work;
    isCut |= work != CutAction::kDraw && !IsFold(work) && IsCut(leaf);
  });
  return isCut;
}

bool IsFilled(const Object& object) {
  bool isFilled = false;
  object.VisitLeaves([&isFilled](const Object& leaf) { isFilled |= leaf.HasFill(); });
  return isFilled;
}

bool IsCutLine(const Object& object) {
  bool isLine = false;
  object.VisitLeaves([&isLine](const Object& leaf) {
    isLine |= leaf.GetAppearance().cutDrawType == CutDrawType::kPrintCutCut && leaf.CanBeCut();
  });
  return isLine;
}

/// What stays and is cut takes room from the others.
void CollectFixed(const Object& object, std::vector<Part>& parts) {
  if (object.IsHiddenWithChildren()) return;
  if (object.IsGroupKind() && !GetClipFrame(object)) {
    for (const auto& child : object.GetChildren()) CollectFixed(*child, parts);
    return;
  }
  if (IsCut(object)) parts.push_back({&object});
}

void AddPart(const Object& object, Object* made, Way way, std::vector<Part>& parts) {
  MayMove(object) ? parts.push_back({&object, made, way}) : CollectFixed(object, parts);
}

void CollectParts(const Object& object, bool bChosen, const JOV_VektNestSettings& settings,
                  ObjectChange& change, std::vector<Part>& parts) {
  const auto isPicked = [&settings](const Object& picked) {
    return std::ranges::binary_search(settings.selectedIds, picked.GetObjectId());
  };
  bool holdsPicked = false;
  object.VisitTree([&](const Object& inner) { holdsPicked |= isPicked(inner); });
  // Moved away from its frame, a member would be neither seen nor cut.
  bChosen |= GetClipFrame(object) ? holdsPicked : isPicked(object);
  const bool isWhole =
      !object.IsGroupKind() || object.IsHiddenWithChildren() || GetClipFrame(object);
  if (!isWhole &&
      (bChosen ? settings.bUngroup && object.IsLayer() : holdsPicked || object.IsLayer())) {
    for (const auto& child : object.GetChildren())
      CollectParts(*child, bChosen, settings, change, parts);
  } else if (bChosen && settings.bUngroup && CanDissolve(object)) {
    ObjectChange::Objects pieces;
    Dissolve(object, pieces);
    change.Replace(object, std::move(pieces));
    for (const ObjectPointer& piece : change.replacements.back().objects)
      AddPart(*piece, piece.get(), Way::kMoves, parts);
  } else {
    AddPart(object, nullptr, bChosen ? Way::kMoves : Way::kFollows, parts);
  }
}

/// What is held keeps its place in the part that holds it, where there is one.
void JoinParts(std::vector<Part>& parts, const std::function<bool(const Part&)>& isHolder,
               const std::function<bool(const Part&)>& isHeld, HeldBy by, const Cancel& cancel) {
  constexpr double kBleed = 0.25 * kDocumentUnitsPerInch;
  std::vector<Part*> joined;
  std::vector<PrintAndCutPart> boxes;
  for (Part& part : parts) {
    const bool isLine = isHolder(part);
    if (!isLine && (part.way == Way::kStays || !isHeld(part))) continue;
    joined.push_back(&part);
    boxes.push_back({part.object->GetBounds(), isLine, IsFilled(*part.object)});
  }
  FindCutLines(boxes, by, cancel);
  for (size_t i = 0; i < boxes.size(); ++i) {
    if (!boxes[i].cutLine) continue;
    Part &print = *joined[i], &line = *joined[*boxes[i].cutLine];
    // A background for the whole sheet follows none of its stickers.
    const JOV_Rect<double> room = Grown(boxes[*boxes[i].cutLine].box, kBleed);
    if (print.way == Way::kFollows && !room.Contains(boxes[i].box)) continue;
    // A new photo may lie on anything, and takes nothing along but its cut line.
    if (by == HeldBy::kWhole && !line.Moves()) continue;
    if (line.way == Way::kFollows) line.way = print.way;
    line.along.push_back(std::exchange(print, {}));
  }
  std::erase_if(parts, [](const Part& part) { return !part.object; });
}

/// For print and cut: what is only printed keeps its place in the line by which it is cut out.
void PutIntoCutLines(std::vector<Part>& parts, const Cancel& cancel) {
  JoinParts(
      parts, [](const Part& part) { return IsCutLine(*part.object) && !IsWeeding(*part.object); },
      [](const Part& part) { return !IsCut(*part.object); }, HeldBy::kMiddle, cancel);
}

/// What is still loose then and no blade cuts, as pen lettering, keeps its place on its card.
void PutOntoCards(std::vector<Part>& parts, const Cancel& cancel) {
  JoinParts(
      parts,
      [](const Part& part) { return IsCutByBlade(*part.object) && !IsWeeding(*part.object); },
      [](const Part& part) { return !IsCutByBlade(*part.object); }, HeldBy::kWhole, cancel);
}

constexpr size_t kNone = SIZE_MAX;

/// For each box the innermost of the frames around it, which are some of the boxes, from the
/// largest to the smallest. Those of pasted copies overlap: then it is the next above it, and for a
/// frame the next at all.
std::vector<size_t> FindFramesAround(const std::vector<JOV_Rect<double>>& boxes,
                                     const std::vector<size_t>& frames) {
  std::vector<size_t> rank(boxes.size(), kNone);
  for (size_t i = 0; i < frames.size(); ++i) rank[frames[i]] = i;
  const auto isFrame = [&rank](size_t i) { return rank[i] != kNone; };
  // As an area: the plate of another copy separates more than the lettering on its own.
  std::vector<double> artworkBelow(boxes.size());
  for (size_t i = 1; i < boxes.size(); ++i) {
    const JOV_Rect<double>& last = boxes[i - 1];
    artworkBelow[i] = artworkBelow[i - 1] + (isFrame(i - 1) ? 0 : last.Width() * last.Height());
  }
  const auto isAround = [&](size_t frame, size_t i) {
    // Equal ones are of one label, unless they have come with artwork of their own.
    if (isFrame(i) && AreEdgesNear(boxes[frame], boxes[i], 1))
      return rank[frame] < rank[i] && artworkBelow[frame] == artworkBelow[i];
    return Grown(boxes[frame], kSamePoint).Contains(boxes[i]);
  };

  std::vector<size_t> around(boxes.size(), kNone);
  for (size_t i = 0; i < boxes.size(); ++i) {
    const auto rate = [&, &box = boxes[i]](size_t frame) {
      const JOV_Rect<double>& room = boxes[frame];
      const double gap = std::max({box.left - room.left, box.top - room.top, room.right - box.right,
                                   room.bottom - box.bottom});
      return std::tuple(!isFrame(i) && frame < i, std::abs(artworkBelow[frame] - artworkBelow[i]),
                        gap);
    };
    for (const size_t frame : frames)
      if (isAround(frame, i) &&
          (around[i] == kNone || isAround(around[i], frame) || rate(frame) < rate(around[i])))
        around[i] = frame;
  }
  return around;
}

/// Weeding lines are of use only around what they free. They go along if all of it is nested that
/// is cut, and leave the mat where even a bare sheet has no room for them, but for some of it.
void KeepWeeded(std::vector<Part>& parts, const std::function<bool(const Part&)>& hasRoom) {
  std::vector<size_t> frames;
  for (size_t i = 0; i < parts.size(); ++i)
    if (parts[i].way != Way::kStays && IsWeeding(*parts[i].object)) frames.push_back(i);
  if (frames.empty()) return;
  std::vector<JOV_Rect<double>> boxes;
  for (const Part& part : parts) boxes.push_back(GetArtworkBounds(std::array{part.object}));
  std::ranges::stable_sort(frames, std::greater(),
                           [&](size_t i) { return boxes[i].Width() + boxes[i].Height(); });
  const std::vector<size_t> around = FindFramesAround(boxes, frames);

  // Who has clicked on them means what is in them.
  for (size_t i = 0; i < parts.size(); ++i)
    for (size_t frame = around[i]; frame != kNone; frame = around[frame])
      if (parts[frame].Moves() && parts[i].way == Way::kFollows) parts[i].way = Way::kMoves;

  for (const size_t frame : frames) {
    Part& lines = parts[frame];
    if (!lines.object) continue;  // they go along with those around them
    std::vector<Part*> held, nested;
    bool isAll = true;
    for (size_t i = 0; i < parts.size(); ++i) {
      size_t outer = around[i];
      while (outer != kNone && outer != frame) outer = around[outer];
      if (outer == kNone) continue;
      Part& part = parts[i];
      if (part.way != Way::kStays) held.push_back(&part);
      if (IsWeeding(*part.object)) continue;
      if (part.Moves())
        nested.push_back(&part);
      else if (IsCut(*part.object))
        isAll = false;
    }
    // Unless they go along, they stay only around what stays.
    lines.way = isAll && (lines.Moves() || !nested.empty()) ? Way::kLeaves : Way::kFollows;
    if (!isAll || nested.empty()) continue;
    Part block = lines;
    block.way = Way::kMoves;
    for (const Part* part : held) block.along.push_back(*part);
    const auto fits = [&hasRoom](const Part* part) { return hasRoom(*part); };
    if (!hasRoom(block) && std::ranges::any_of(nested, fits)) continue;
    for (Part* part : held) *part = {};
    lines = std::move(block);
  }
  std::erase_if(parts, [](const Part& part) { return !part.object; });
}

ObjectPointer CopyPart(const Part& part) {
  if (part.along.empty()) return part.object->Clone();
  ObjectPointer all = std::make_unique<JOV_VektObjectGroup>();
  all->AddChild(part.object->Clone());
  for (const Part& other : part.along) all->AddChild(CopyPart(other));
  return all;
}

void Move(const Part& part, const Matrix3x3& way, ObjectChange& change) {
  if (part.made)
    part.made->TransformPaths(way);
  else
    change.Transform(*part.object, way);
  for (const Part& other : part.along) Move(other, way, change);
}

/// The largest parts come first; then the best order so far is tried with some of them exchanged,
/// with all turned alike, and at last with equal ones in plain rows. Of many different parts that
/// would take too long, but for the rows.
JOV_VektNestPlacer::Arrangement FindBestOrder(std::vector<Part>& parts, JOV_VektNestPlacer& placer,
                                              const JOV_VektNestSettings& settings,
                                              const Cancel& cancel) {
  constexpr int64_t kPartsInAllOrders = 400;
  std::ranges::stable_sort(parts, std::greater(),
                           [&](const Part& part) { return placer.GetArea(part.shape); });
  const int64_t orders = std::min(settings.nPopulation, kPartsInAllOrders / int64_t(parts.size()));
  std::mt19937 random(settings.nSeed);
  JOV_VektNestPlacer::Arrangement best;
  const auto getShapes = [](const std::vector<Part>& order) {
    std::vector<size_t> shapes;
    for (const Part& part : order) shapes.push_back(part.shape);
    return shapes;
  };
  const auto tryOrder = [&](std::vector<Part> order, JOV_VektNestPlacer::Turn turn) {
    JOV_VektNestPlacer::Arrangement arrangement = placer.PlaceParts(getShapes(order), turn, cancel);
    if (!best.positions.empty() && !(arrangement.fitness < best.fitness)) return;
    best = std::move(arrangement);
    parts = std::move(order);
  };
  for (int64_t individual = 0; individual == 0 || individual < orders; ++individual) {
    std::vector<Part> order = parts;
    for (size_t i = 0; individual > 0 && i < order.size(); ++i)
      if (int64_t(random() % 100) < settings.nMutationRate)
        std::swap(order[i], order[random() % order.size()]);
    tryOrder(std::move(order), JOV_VektNestPlacer::kBest);
  }
  const bool areAlike = std::ranges::all_of(
      parts, [&parts](const Part& part) { return part.shape == parts[0].shape; });
  if (areAlike || orders > 2)
    for (const auto turn : {JOV_VektNestPlacer::kAcross, JOV_VektNestPlacer::kAlong})
      tryOrder(parts, turn);
  // Some are turned the other way only to find room for more.
  const auto inRows = placer.PlaceInRows(getShapes(parts), best.fitness.first > 0, cancel);
  // Where rows gain nothing that is seen, the usual order is the tidier one. Nor is a large part
  // left out for many small ones.
  constexpr double kGain = 2;
  const auto getLeftArea = [&](const JOV_VektNestPlacer::Arrangement& arrangement) {
    double area = 0;
    for (size_t i = 0; i < arrangement.positions.size(); ++i)
      if (!arrangement.positions[i]) area += placer.GetArea(parts[i].shape);
    return area;
  };
  const auto [left, size] = best.fitness;
  const bool isBetter = inRows && inRows->fitness < std::pair(left, size - kGain) &&
                        getLeftArea(*inRows) < getLeftArea(best) + 1;
  return isBetter ? *inRows : best;
}

bool FeedsFromEnd(const JOV_VektNestSettings& settings) {
  return (settings.bFeedsDown ? settings.origin.y : settings.origin.x) > 0;
}

/// How far parts, with half the gap around them, may go to one side.
double GetFarthest(double sheet, double mat, double reach, double halfGap) {
  // One that is clearly longer than the mat is planned for a longer mat.
  constexpr double kClearly = kDocumentUnitsPerInch;
  const double end = sheet > mat + kClearly ? sheet : mat;
  return std::min(sheet, end - (mat - reach) + halfGap);
}

/// What the cutter reaches of the sheet, and at the far edges less than what is taken for lying off
/// the mat: parts that fill it exactly would find no room but for rounding.
JOV_Rect<double> GetRoom(const JOV_VektNestSettings& settings) {
  constexpr double kSpare = 0.5;
  JOV_Rect<double> room = settings.GetSheet();
  if (!settings.mat.IsEmpty()) {
    const JOV_Rect<double> mat = settings.mat * kDocumentUnitsPerInch;
    const JOV_Rect<double> reach = settings.reach * kDocumentUnitsPerInch;
    const double halfGap = settings.fSpacing * kDocumentUnitsPerInch / 2;
    room = {-GetFarthest(-room.left, -mat.left, -reach.left, halfGap),
            -GetFarthest(-room.top, -mat.top, -reach.top, halfGap),
            GetFarthest(room.right, mat.right, reach.right, halfGap),
            GetFarthest(room.bottom, mat.bottom, reach.bottom, halfGap)};
    // A narrow sheet may lie in a margin.
    room.right = std::max(room.left, room.right);
    room.bottom = std::max(room.top, room.bottom);
  }
  room.right += kSpare;
  room.bottom += kSpare;
  if (!FeedsFromEnd(settings)) return room;
  return settings.bFeedsDown ? room.Moved(0, -kSpare) : room.Moved(-kSpare, 0);
}

/// Places in columns beside a sheet and off the mat: to its right, unless the bare mat lies there.
class PlacesBeside {
 public:
  PlacesBeside(const JOV_Rect<double>& sheet, const JOV_Rect<double>& mat, double gap)
      : m_bToLeft(mat.right > sheet.right + 1),
        m_rcSheet(sheet),
        m_fEnd(FromMat(Unite(sheet, mat)).right),
        m_fGap(std::max(gap, 1.0)) {}  // what touches the mat would be cut

  void KeepClearOf(const JOV_Rect<double>& box) { m_fEnd = std::max(m_fEnd, FromMat(box).right); }
  JOV_Rect<double> Take(const JOV_Rect<double>& box) {
    if (m_Corner.y + box.Height() > m_rcSheet.bottom) m_Corner = {m_fEnd + m_fGap, m_rcSheet.top};
    const JOV_Rect<double> place =
        FromMat({m_Corner.x, m_Corner.y, m_Corner.x + box.Width(), m_Corner.y + box.Height()});
    m_Corner.y = place.bottom + m_fGap;
    KeepClearOf(place);
    return place;
  }

 private:
  /// With x away from the mat, and back.
  JOV_Rect<double> FromMat(const JOV_Rect<double>& box) const {
    return m_bToLeft ? JOV_Rect<double>{-box.right, box.top, -box.left, box.bottom} : box;
  }

  bool m_bToLeft;
  JOV_Rect<double> m_rcSheet;
  double m_fEnd;  // of all that lies there
  double m_fGap;
  JOV_Point<double> m_Corner{0, HUGE_VAL};  // so that the first one begins a column
};

}  // namespace

OperationResult JOV_VektObjectUtilsNest::Run(Sources sources, const JOV_VektNestSettings& settings,
                                             const Cancel& cancel) {
  constexpr double k = kDocumentUnitsPerInch;
  if (!(settings.fSpacing >= 0 && settings.fSpacing <= 40 && settings.fSheetWidth > 0 &&
        settings.fSheetHeight > 0 && settings.fSheetWidth + settings.fSheetHeight < 1e5 &&
        settings.nRotations <= 360))
    return OperationResult::Refuse(kRefusalBadNumbers);
  ObjectChange change;
  std::vector<Part> found, parts, leaving;
  for (const Object* source : sources)
    CollectParts(*source, !settings.bSelectedOnly, settings, change, found);
  // Only prints join others.
  if (size_t(std::ranges::count_if(found, IsCut, [](const Part& part) -> const Object& {
        return *part.object;
      })) > kMostParts)
    return OperationResult::Refuse(kTooManyParts);
  const Polygon outline =
      settings.sheetOutline.empty() ? RectToPolygon(GetRoom(settings)) : settings.sheetOutline;
  const JOV_Rect<double> sheet =
      settings.sheetOutline.empty() ? settings.GetSheet() : polygons::GetBounds({outline});
  const JOV_Rect<double> mat = settings.mat * k;
  PlacesBeside beside(sheet, mat, settings.fSpacing * k);
  JOV_VektNestPlacer placer(outline, settings.bFeedsDown, FeedsFromEnd(settings),
                            settings.nRotations, settings.nSeed);
  const double concavity =
      settings.nQuality < 20 ? HUGE_VAL : std::clamp(120 - double(settings.nQuality), 20.0, 90.0);
  const double growth = settings.fSpacing * k / 2;
  PutIntoCutLines(found, cancel);
  KeepWeeded(found, [&](const Part& part) {
    if (cancel.IsCancelled()) return true;
    const auto shape = BuildPartShape(*CopyPart(part), concavity, growth);
    return shape && placer.HasRoomFor(*shape);
  });
  PutOntoCards(found, cancel);
  for (const Part& part : std::exchange(found, {}))
    part.way == Way::kFollows ? CollectFixed(*part.object, found) : found.push_back(part);
  if (found.size() > kMostParts) return OperationResult::Refuse(kTooManyParts);

  Polygon centers;
  for (const Part& part : found)
    if (part.Moves()) centers.push_back(part.object->GetBounds().Center());
  for (Part& part : found) {
    if (cancel.IsCancelled()) return {};
    // At the origin copies are alike.
    const ObjectPointer copy = CopyPart(part);
    part.origin = copy->GetBounds().Center();
    if (part.way == Way::kLeaves) {
      leaving.push_back(part);
      continue;
    }
    if (!part.Moves()) beside.KeepClearOf(copy->GetBounds());
    const bool isFrame = !part.Moves() && std::ranges::any_of(found, [&](const Part& other) {
      return other.Moves() && copy->GetBounds().Contains(other.object->GetBounds());
    });
    if (isFrame) {
      placer.Occupy(placer.AddShape(BuildFrameShape(*copy, growth, outline, centers)), {});
      continue;
    }
    copy->TransformPaths(Matrix3x3::Translation(-part.origin.x, -part.origin.y));
    std::optional<NestOutline> shape = BuildPartShape(*copy, concavity, growth);
    if (!shape) continue;
    part.shape = placer.AddShape(std::move(*shape));
    part.Moves() ? parts.push_back(part) : placer.Occupy(part.shape, part.origin);
  }
  if (parts.empty()) return OperationResult::Refuse(kNothingToNest);

  JOV_VektNestPlacer::Arrangement best = FindBestOrder(parts, placer, settings, cancel);
  if (cancel.IsCancelled()) return {};
  std::ranges::move(leaving, std::back_inserter(parts));
  best.positions.resize(parts.size());
  const auto staysBeside = [&](size_t i) {
    // On the sheet others may lie over it now, and on the bare mat it would be cut.
    return !best.positions[i] && !parts[i].object->GetBounds().Touches(Unite(sheet, mat));
  };
  for (size_t i = 0; i < parts.size(); ++i)
    if (staysBeside(i)) beside.KeepClearOf(parts[i].object->GetBounds());
  for (size_t i = 0; i < parts.size(); ++i) {
    const Part& part = parts[i];
    auto& position = best.positions[i];
    if (!position) {
      JOV_Rect<double> box = part.object->GetBounds();
      if (!staysBeside(i)) {
        box = beside.Take(box);
        position = {0, box.Center()};
      }
      JOV_VektPathList frame;
      if (part.Moves()) change.guides.push_back(*frame.AddRect(box));
      if (!position) continue;
    }
    const auto [anyAngle, place] = *position;
    const int angle = placer.GetFirstAngle(part.shape, anyAngle);
    if (angle == 0 && std::hypot(place.x - part.origin.x, place.y - part.origin.y) < kStraight)
      continue;
    const Matrix3x3 way = Matrix3x3::Translation(-part.origin.x, -part.origin.y) *
                          GetTurnMatrix(angle) * Matrix3x3::Translation(place.x, place.y);
    Move(part, way, change);
  }
  return change;
}
