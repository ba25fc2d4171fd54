/*
 * Turns outlines into rhinestone holes, and later finds the stones again in those paths to count,
 * move or draw them. LayStones collects centres in a Stones object, along the lines or in rows,
 * and only then adds one circle or two half circles for each centre to the path list. The centres
 * aren't kept: what comes after reads them back from the bounds of the paths, so GetStoneBoxes and
 * MoveStones depend on the order in which AddStoneOutline adds halves. Letters are laid one after
 * another, each clear of the stones before it.
 */
#include "document/attachments/rhinestones.h"

#include <cmath>
#include <map>

#include "document/attachments/attachment.h"
#include "document/attachments/stone_list.h"
#include "document/drawing/draw_flags.h"
#include "document/drawing/painting.h"
#include "document/drawing/pixel_grid.h"
#include "document/objects/artwork.h"
#include "document/operations/results.h"
#include "document/paths/path_polygons.h"
#include "geometry/lines.h"
#include "geometry/plane.h"
#include "geometry/point_grid.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"

namespace {

using Point = JOV_Point<double>;

constexpr double kUnitsPerMillimetre = kDocumentUnitsPerInch / 25.4;

/// Centres of stones, of which no two are nearer than the pitch.
class Stones {
 public:
  /// They also keep clear of stones that were laid before.
  explicit Stones(double pitch, const Stones* earlier = nullptr)
      : m_pitch(pitch), m_grid(pitch), m_pEarlier(earlier) {}

  const std::vector<Point>& GetCenters() const { return m_centers; }

  /// However near others are.
  void Put(Point center) {
    // The grid comes first, because the size of the list is then still the index of the new stone,
    // by which GetOverlap looks up its centre.
    m_grid.Add(center, m_centers.size());
    m_centers.push_back(center);
  }

  /// Answers 0, or how much too near another stone is. It may come nearer by the leeway.
  double Add(Point center, double leeway = 0) {
    const double overlap = GetOverlap(center) - leeway;
    if (overlap > kSlack) return overlap;
    Put(center);
    return 0;
  }

  /// Lays stones at steps along a line; one that doesn't fit slides on until it does. Answers the
  /// way left after the last. Squeezed, a step below the pitch takes the pitch's place.
  double AddAlong(const PolylineWalk& walk, double step, bool bSqueeze) {
    constexpr double kSlide = 0.1;
    // With a pitch of 10 and a step of 8 the leeway is 2, so that neighbours 8 apart still pass.
    const double leeway = bSqueeze ? m_pitch - step : 0;
    double last = 0;
    Add(walk.GetPlace(0).point, leeway);
    for (double way = std::max(step, kSlide); way <= walk.GetLength() + kSizeSlack;) {
      const double overlap = Add(walk.GetPlace(way).point, leeway);
      if (overlap == 0) last = way;
      // Moving along the line by some way changes the distance to a stone by no more than that
      // way, so places that can't fit yet are skipped in one go. A stone 0.55 too near moves (0.55
      // - 0.01) / 0.1, rounded down to 5 slides, or 0.5. At least one slide is taken each time, or
      // the loop could stand still.
      way +=
          std::max(overlap == 0 ? step : std::floor((overlap - kSlack) / kSlide) * kSlide, kSlide);
    }
    return walk.GetLength() - last;
  }

 private:
  static constexpr double kSlack = 0.01;

  double GetOverlap(Point center) const {
    // The earlier set measures with its own pitch, which may be wider than this one. It isn't
    // owned and has to outlive this set.
    double overlap = m_pEarlier ? m_pEarlier->GetOverlap(center) : 0;
    m_grid.VisitNear(center, [&](size_t stone) {
      overlap = std::max(overlap, m_pitch - GetPointDistance(center, m_centers[stone]));
    });
    return overlap;
  }

  double m_pitch;
  PointGrid m_grid;
  const Stones* m_pEarlier;
  std::vector<Point> m_centers;
};

/// Stones come nearer than their pitch only for one who asks for just that.
bool IsSqueezed(const JOV_VektRhinestoneSettings& settings) {
  return settings.bAutoAdjustSpacing && settings.nAutoAdjustSpacing == settings.kDecrease;
}

/// The step that leaves the gap after the last stone most like the others. A line ends with a
/// stone, as near to the end as can be.
double AutoAdjustSpacing(const PolylineWalk& walk, bool bClosed,
                         const JOV_VektRhinestoneSettings& settings, const Stones& earlier) {
  constexpr double kGoodEnough = 1, kMostTrials = 200;
  const double pitch = settings.GetPitch();
  // About two trials for each unit of the pitch. A pitch of 10 with a threshold of 30 percent may
  // change by 3, which makes 20 trials 0.15 apart, from 10 down to 7.15.
  const double trials = std::clamp(std::trunc(pitch * 2), 1.0, kMostTrials);
  const double most = pitch * double(settings.nAutoAdjustSpacingThreshold) / 100;
  const double change = most / trials;
  std::vector<double> steps;
  const int way = settings.nAutoAdjustSpacing;
  for (double i = 0; i < trials && (way == settings.kEitherWay || way == settings.kDecrease); ++i)
    steps.push_back(pitch - i * change);
  // Going both ways, the larger steps start one change above the pitch, which the list holds
  // already.
  for (double i = 0; i < trials && (way == settings.kEitherWay || way == settings.kIncrease); ++i)
    steps.push_back(pitch + (i + (way == settings.kEitherWay)) * change);

  // Half of the material between two holes always stays.
  const double least = pitch - std::max(settings.fStoneSpacing, 0.0) * kUnitsPerMillimetre / 2;
  const bool isSqueezed = IsSqueezed(settings);
  // Turns a trial into a step that divides an open line evenly. Squeezed, the number of steps is
  // rounded up, which shortens them: a length of 100 with a trial of 30 gives 4 steps of 25. The
  // slack keeps a line that is longer than 4 steps by a rounding error from getting a fifth. The
  // clamp holds the result within the threshold, even where the division then no longer comes out
  // even.
  const auto divide = [&](double step) {
    const double length = walk.GetLength();
    const double count =
        isSqueezed ? std::ceil((length - kSizeSlack) / step) : CountSteps(length, step);
    return std::clamp(length / std::max(count, 1.0), pitch - most, pitch + most);
  };
  double best = pitch, leastMisfit = HUGE_VAL;
  for (const double trial : steps) {
    const double step = bClosed ? trial : divide(trial);
    // Squeezed trials only get smaller, so those that follow would leave even less material.
    if (isSqueezed && step < least) break;
    // Each trial is laid in a set of its own that is thrown away; the stones that are there
    // already are kept clear of but not changed.
    const double gap = Stones(pitch, &earlier).AddAlong(walk, step, isSqueezed);
    // On a closed outline the last gap leads back to the first stone and should be as long as a
    // step. On an open one nothing should be left over.
    const double misfit = bClosed ? std::abs(gap - step) : gap;
    if (misfit < kGoodEnough) return step;
    if (misfit < leastMisfit) std::tie(best, leastMisfit) = std::pair(step, misfit);
  }
  return best;
}

bool LayAlongOutlines(const JOV_VektObject& object, const JOV_VektRhinestoneSettings& settings,
                      Stones& stones) {
  const double pitch = settings.GetPitch();
  double places = 0;
  object.VisitShownPaths([&](const JOV_VektPath& path) {
    if (path.GetNodeCount() < 2) return;
    const PolylineWalk walk(PathToPolyline(path));
    // Checked before the trials, which may walk the line hundreds of times. The sum only grows, so
    // once it is over the limit the outlines that follow are passed over too.
    if ((places += 1 + walk.GetLength() / pitch) > kMostAttachmentPieces) return;
    const double step = settings.bAutoAdjustSpacing
                            ? AutoAdjustSpacing(walk, path.IsClosed(), settings, stones)
                            : pitch;
    stones.AddAlong(walk, step, IsSqueezed(settings));
  });
  return places <= kMostAttachmentPieces;
}

bool LayInRows(const JOV_Rect<double>& box, const Polygons& area, double pitch, Stones& stones) {
  constexpr double kInset = 2;
  // A row at the very top of a round shape would meet it in no more than a point. A box 3 units
  // high gets an inset of 1.5, which leaves a height of 0 and puts the row in its middle.
  const double inset = std::min(kInset, box.Height() / 2), height = box.Height() - 2 * inset;
  const double rows = CountSteps(height, pitch);
  // What fits but for rounding keeps the full pitch, or one would push the other out.
  const auto getStep = [pitch](double length, double steps) {
    return steps > 0 ? std::max(length / steps, pitch) : 0;
  };
  if (rows > kMostAttachmentPieces) return false;
  const PolygonRegion region(area);
  double places = 0;
  for (double row = 0; row <= rows; ++row) {
    const double y = box.top + inset + row * getStep(height, rows);
    for (const auto& [left, right] : region.GetSpans(y)) {
      // Stones stand on both ends of a span and share out what is left between them: a span of 100
      // with 3 gaps gets 4 stones, 33.3 apart. Add drops those that come too near to the stones of
      // a neighbouring span or of an earlier letter.
      const double gaps = CountSteps(right - left, pitch), step = getStep(right - left, gaps);
      if ((places += gaps + 1) > kMostAttachmentPieces) return false;
      for (double i = 0; i <= gaps; ++i) stones.Add({left + i * step, y});
    }
  }
  return true;
}

void AddStoneOutline(JOV_VektPathList& paths, Point center, double radius, bool bSplit) {
  constexpr double kHandle = 0.5522847175598145;
  const auto getQuarter = [&](Point from, Point to) {
    return JOV_BezierCurve{center + from * radius, center + (from + to * kHandle) * radius,
                           center + (to + from * kHandle) * radius, center + to * radius};
  };
  constexpr Point kLeft{-1, 0}, kTop{0, -1}, kRight{1, 0}, kBottom{0, 1};
  if (!bSplit) {
    AddSegments(paths,
                {{getQuarter(kLeft, kTop)},
                 {getQuarter(kTop, kRight)},
                 {getQuarter(kRight, kBottom)},
                 {getQuarter(kBottom, kLeft)}},
                true);
    return;
  }
  // Each half is an open path of 9 points from right to left: the start, and four on each of its
  // two curves. The halves of a stone have to follow each other in the list, since they are read
  // back in pairs.
  for (const Point over : {kTop, kBottom}) {
    Polygon half{center + kRight * radius};
    for (const JOV_BezierCurve& quarter : {getQuarter(kRight, over), getQuarter(over, kLeft)})
      for (const double t : {0.25, 0.5, 0.75, 1.0}) half.push_back(quarter.GetPointAtTFrom(t));
    AddPolygon(paths, half, false);
  }
}

bool LayStones(const JOV_VektObject& object, const JOV_VektRhinestoneSettings& settings,
               const Stones* earlier, JOV_VektPathList& paths) {
  Stones stones(settings.GetPitch(), earlier);
  // A line has nothing to fill, and gets its stones all the same.
  const Polygons area = settings.bFillShape ? GetShownArea(object) : Polygons();
  // A shape without any area falls back to its outlines even when it is to be filled. On failure
  // nothing has been added to the paths yet.
  if (!(area.empty() ? LayAlongOutlines(object, settings, stones)
                     : LayInRows(object.GetBounds(), area, settings.GetPitch(), stones)))
    return false;
  for (const Point center : stones.GetCenters())
    AddStoneOutline(paths, center, settings.fStoneSize * kUnitsPerMillimetre / 2,
                    settings.bSplitCircles);
  return true;
}

/// A facet still shows on white paper when the stones are white.
JOV_Color Tint(const JOV_Color& facet, const JOV_Color& tint) {
  // A black facet with a white tint comes out halfway between, as grey.
  return {(facet.fRed + tint.fRed) / 2, (facet.fGreen + tint.fGreen) / 2,
          (facet.fBlue + tint.fBlue) / 2};
}

/// A copy of a stone's picture in a colour; its highlights stay white.
std::unique_ptr<JOV_VektObject> Tint(const JOV_VektObject& picture, const JOV_Color& tint) {
  // The pictures in the stone list are shared by all objects, so the colour goes into a copy.
  std::unique_ptr<JOV_VektObject> copy = picture.Clone();
  copy->VisitLeaves([&](JOV_VektObject& facet) {
    JOV_Color color;
    facet.GetFillColor(color);
    // The mask leaves out the bits above the lower 24, so that they don't keep a white facet from
    // being recognised.
    if ((color.GetPacked() & 0xFFFFFF) == 0xFFFFFF) return;
    facet.SetFillColor(Tint(color, tint));
  });
  return copy;
}

}  // namespace

bool BuildAttachment(const JOV_VektObject& object, const JOV_VektRhinestoneSettings& settings,
                     JOV_VektPathList& paths) {
  // A stone on its own is already the hole: its size comes from its box, not from the settings,
  // and no others are laid around it.
  if (object.GetKind() == JOV_VektObject::kAttachment) {
    const JOV_Rect<double> box = object.GetBounds();
    AddStoneOutline(paths, box.Center(), box.Width() / 2, settings.bSplitCircles);
    return true;
  }
  return LayStones(object, settings, nullptr, paths);
}

const JOV_VektObject* GetHolderOfStones(const JOV_VektObject& leaf) {
  const JOV_VektObject* text =
      leaf.GetKind() == JOV_VektObject::kGlyph ? leaf.GetParent() : nullptr;
  if (!text || !text->IsTextGroup()) return nullptr;
  const JOV_VektObject* around = text->GetParent();
  // GetLettersWithStones looks through a text of one letter in the same way, so both have to agree
  // on what counts as one. A holder with a clip frame doesn't join its letters.
  const bool isOneLetter = text->GetChildren().size() == 1 && around && !GetClipFrame(*around);
  return isOneLetter ? around : text;
}

std::vector<const JOV_VektObject*> GetLettersWithStones(const JOV_VektObject& holder) {
  std::vector<const JOV_VektObject*> letters;
  for (const auto& child : holder.GetChildren()) {
    const bool isOneLetter = child->IsTextGroup() && child->GetChildren().size() == 1;
    const JOV_VektObject& letter = isOneLetter ? *child->GetChild(0) : *child;
    if (letter.GetKind() == JOV_VektObject::kGlyph && letter.GetRhinestoneSettings())
      letters.push_back(&letter);
  }
  return letters;
}

// Each letter must have rhinestone settings and a parent, as those from GetLettersWithStones do.
// Their order decides who gives way: a later letter loses the stones that come too near to an
// earlier one's.
void LayStonesOfLetters(
    const std::vector<const JOV_VektObject*>& letters,
    const std::function<JOV_VektPathList*(const JOV_VektObject&)>& getNewPaths) {
  double widest = 0;
  for (const JOV_VektObject* letter : letters)
    widest = std::max(widest, letter->GetRhinestoneSettings()->GetPitch());
  // One set holds the stones of letters with different pitches but measures with a single one. The
  // widest serves them all: between letters with pitches of 10 and 14 the distance is 14.
  Stones earlier(widest);
  for (const JOV_VektObject* letter : letters) {
    if (JOV_VektPathList* paths = getNewPaths(*letter))
      LayStones(*letter, *letter->GetRhinestoneSettings(), &earlier, *paths);
    // A hidden letter may still get stones, but takes no room from those after it.
    if (!letter->IsVisible() || !letter->GetParent()->IsVisible()) continue;
    // Read back from the letter itself, so that one whose stones were there before takes its room
    // too. Put is used because these stones are already settled, however near they are to each
    // other.
    for (const JOV_Rect<double>& box : GetStoneBoxes(*letter)) earlier.Put(box.Center());
  }
}

bool IsCrowdedOut(const JOV_VektObject& leaf) {
  const JOV_VektRhinestoneSettings* settings = leaf.GetRhinestoneSettings();
  if (!settings || leaf.GetKind() != JOV_VektObject::kGlyph || GetStoneCount(leaf) > 0)
    return false;
  // Laid again without the others, to tell a letter that was crowded out from one that never gets
  // stones, such as a blank or one with too many of them.
  JOV_VektPathList alone;
  return LayStones(leaf, *settings, nullptr, alone) && !alone.IsEmpty();
}

size_t GetStoneCount(const JOV_VektObject& object) { return GetStoneBoxes(object).size(); }

void MoveStones(JOV_VektObject& shape, const JOV_VektRhinestoneSettings& settings,
                const std::function<Point(Point)>& map) {
  const auto& paths = shape.GetOwnPaths().GetPaths();
  const size_t parts = settings.bSplitCircles ? 2 : 1;
  // The settings have to be those that the outlines were made with, or halves of different stones
  // would be paired. Both halves move by the same way, so they stay together; a last path without
  // its partner stays where it is.
  for (size_t i = 0; i + parts <= paths.size(); i += parts) {
    const Point middle =
        Unite(paths[i]->GetCurveBounds(), paths[i + parts - 1]->GetCurveBounds()).Center();
    const Point way = map(middle) - middle;
    for (size_t part = i; part < i + parts; ++part)
      paths[part]->TransformAndBake(Matrix3x3::Translation(way.x, way.y));
  }
}

void VisitWholeStones(const JOV_VektObject& object, const ClipArea& area,
                      const std::function<void(const JOV_VektPath&)>& visit) {
  // There are three cases: no value means that nothing was rewritten and the object's own output
  // counts, a null in it means that nothing is left, and otherwise the rewritten object is
  // visited.
  const Rewritten whole =
      object.GetRhinestoneSettings() ? MakeSeenPart(object, area, true) : std::nullopt;
  if (!whole)
    object.VisitOutputPaths(visit);
  else if (*whole)
    (*whole)->VisitOutputPaths(visit);
}

std::vector<JOV_Rect<double>> GetStoneBoxes(const JOV_VektObject& object, const ClipArea& area) {
  std::vector<JOV_Rect<double>> boxes;
  const JOV_VektRhinestoneSettings* settings = object.GetRhinestoneSettings();
  if (!settings) return boxes;
  bool isOtherHalf = false;
  VisitWholeStones(object, area, [&](const JOV_VektPath& path) {
    if (isOtherHalf)
      boxes.back() = Unite(boxes.back(), path.GetCurveBounds());
    else
      boxes.push_back(path.GetCurveBounds());
    // Changes with each path when circles are split, so that the first half opens a box and the
    // second completes it. Otherwise it stays false and each path is a stone.
    isOtherHalf = settings->bSplitCircles && !isOtherHalf;
  });
  return boxes;
}

void DrawStones(JOV_GfxContext2d& context, const JOV_VektObject& object, unsigned flags) {
  const JOV_VektRhinestoneSettings* settings = object.GetRhinestoneSettings();
  if (!settings) return;
  const JOV_Color color = GetPainting(object).fillColor;
  const auto& list = JOV_VektRhinestoneStoneList::Get();
  const JOV_VektObject* kind = list.FindByName(settings->sStoneName);
  // An unknown name falls back to the first picture; with an empty list, plain discs are drawn.
  if (!kind) kind = list.GetStone(0);
  const std::unique_ptr<JOV_VektObject> picture = kind ? Tint(*kind, color) : nullptr;

  // The corners of a square stone have to fit into the round hole.
  const double share = kind && kind->GetName() == "Stone Sq.svg" ? std::sqrt(0.5) : 1;
  const auto drawOne = [&](JOV_GfxContext2d& target, const JOV_Rect<double>& hole) {
    constexpr double kFewestPixelsForFacets = 5;
    const auto [x, y] = hole.Center();
    const double radius = hole.Width() / 2, half = radius * share;
    // A stone of fewer than 5 pixels is too small for its facets to show, and becomes a disc in
    // one colour.
    if (picture && hole.Width() * target.GetZoomFactor() >= kFewestPixelsForFacets) {
      picture->DrawScaled(target, {x - half, y - half, x + half, y + half},
                          kDrawFill | (flags & kDrawLuminance));
    } else {
      target.AddCircle(x, y, radius);
      target.SetColorRGBA(Tint(JOV_Color::kMidGrey, color), 1);
      target.Fill();
    }
  };

  constexpr double kLargestCopy = 64;
  const JOV_Rect<double> reach = context.GetReach();
  const std::optional<PixelGrid> grid =
      flags & kDrawLuminance ? std::nullopt : PixelGrid::Of(context);
  std::map<std::array<double, 3>, JOV_GfxContext2d> copies;  // by size and part of a pixel
  for (const JOV_Rect<double>& box : GetStoneBoxes(object, ClipArea::Around(object))) {
    if (!box.Touches(reach)) continue;
    // Without a grid the size is infinite, so that the stone is drawn directly below and the grid
    // isn't touched after that.
    const double size = grid ? box.Width() * grid->GetZoom() : HUGE_VAL;
    if (size > kLargestCopy) {
      drawOne(context, box);
      continue;
    }
    const auto [pixel, part] = grid->Find({box.left, box.top});
    // Stones of the same size, to a quarter of a pixel, and at the same part of a pixel share one
    // copy. Sizes of 10.1 and 10.2 make 40 and 41, and so two copies.
    JOV_GfxContext2d& pixels = copies[{std::round(size * 4), part.x, part.y}];
    if (!pixels.IsValid()) {
      // The size is cut to a whole number, so the extra pixels make up for that and for the shift:
      // 10.6 gives 13.
      pixels.Create(long(size) + 3, long(size) + 3);
      // Within the copy one unit is one pixel of the grid. The zoom is divided by the same factor
      // that the size was multiplied by, so drawOne chooses between facets and disc as it would on
      // the context itself.
      pixels.SetZoomFactor(context.GetZoomFactor() / grid->GetZoom());
      drawOne(pixels, {part.x, part.y, part.x + size, part.y + size});
    }
    grid->Copy(pixels, pixel);
  }
}

JOV_VektRhinestoneSettings JOV_VektObjectRhinestone::GetStoneSettings() const {
  JOV_VektRhinestoneSettings settings;
  if (GetRhinestoneSettings()) settings = *GetRhinestoneSettings();
  // Scaling changes the outline but not the record, so the width is what counts.
  settings.fStoneSize = GetBounds().Width() / kUnitsPerMillimetre;
  return settings;
}

bool JOV_VektObjectRhinestone::UniformResize(double fx, double fy) {
  // Factors of 1.2 and 0.5 scale by 0.5, which is further from 1. When both are equally far, the
  // height decides.
  const double factor = std::abs(fy - 1) < std::abs(fx - 1) ? fx : fy;
  return ScaleBy(factor, factor);
}

bool JOV_VektObjectRhinestone::OnAttach(const JOV_VektAttachment* attachment) {
  const auto* settings = attachment ? attachment->Get<JOV_VektRhinestoneSettings>() : nullptr;
  if (!settings) return false;
  // Taken before the outline is cleared, as the new circle keeps the old top left corner.
  const JOV_Rect<double> box = GetBounds();
  const double radius = settings->fStoneSize * kUnitsPerMillimetre / 2;
  GetOwnPaths().Clear();
  AddStoneOutline(GetOwnPaths(), {box.left + radius, box.top + radius}, radius, false);
  return true;
}
