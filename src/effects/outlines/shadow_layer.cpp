/*
 * Builds one or more contours around or inside artwork, as coloured layers or as a cut line for a
 * print. Run checks the settings, collects once what the sources show and then treats them
 * together or in groups, with RunOnce for each group. RunOnce offsets the silhouette from
 * GetSilhouette layer by layer and places the result. What was collected and the silhouettes stay
 * in the maker, so that a new distance or colour needs no new tracing or blurring. Both are keyed
 * by object addresses.
 */
#include "document/objects/artwork.h"
#include "document/objects/group.h"
#include "document/objects/seen.h"
#include "document/objects/shown_name.h"
#include "document/operations/offset.h"
#include "document/operations/results.h"
#include "document/output/output_tree.h"
#include "document/pages/selection.h"
#include "document/pictures/image_object.h"
#include "effects/outlines/offset_fields.h"
#include "effects/outlines/shadows.h"
#include "geometry/plane.h"
#include "trace/object_outlines.h"
#include "workspace/settings/app_settings.h"
#include "workspace/workspace.h"

using namespace JOV_VektShapeClipper;

namespace {

enum ShadowLayerTexts { kMiter = 1010, kRound = 1175, kSquare = 1176, kShadowLayer = 114120 };
constexpr char kName[] = "Shadow Layer";
using Settings = JOV_VektShadowLayerSettings;

/// The cut line of an earlier run. A new one takes its place, and keeps its own distance.
bool IsMadeHere(const JOV_VektObject& leaf) {
  // Only the start of the name is compared, so "Shadow Layer 2" counts as well.
  return !leaf.IsPrinted() && !IsClipFrame(leaf) && leaf.GetName().Std().starts_with(kName);
}

/// Artwork on paper that ends before the picture does.
bool IsWithin(const JOV_VektObject& outline, const JOV_VektObjectImage& picture) {
  // A copy of the outline is brought back into the picture's pixels, where its bounds must stay
  // one pixel away from each edge. In a picture of 600 by 400 that is 1 to 599 and 1 to 399. If
  // the transform fails, the answer is no.
  const ObjectPointer traced = outline.Clone();
  const JOV_Point<long> size = picture.GetSource().size;
  return traced->TransformPathsInPlace(picture.GetImageMatrix().Inverse()) &&
         JOV_Rect<double>(1, 1, double(size.x - 1), double(size.y - 1))
             .Contains(traced->GetBounds());
}

/// What is cut of a PNG picture without clear parts when it is imported.
bool IsFrameOf(const JOV_VektObject& leaf, const JOV_VektObjectImage& picture) {
  // The bounds are compared first, as that is cheap and rules out most leaves before polygons are
  // made.
  if (leaf.IsPrinted() || !AreEdgesNear(leaf.GetBounds(), picture.GetBounds(), 1)) return false;
  const Polygons line = ObjectToPolygons(leaf).area, frame = ObjectToPolygons(picture).area;
  constexpr auto kDifferent = polygons::Operation::kExclusiveOr;
  // The two areas may differ by less than a thousandth of the frame: by 0.02 for a frame of 20. A
  // frame without area matches nothing, since the comparison is strict.
  return polygons::GetArea(polygons::Combine(line, frame, kDifferent)) <
         0.001 * polygons::GetArea(frame);
}

/// The blur loses what is thin, and no cut line may run across that.
Polygons AddHairlines(const Polygons& soft, const Polygons& sharp) {
  using enum polygons::Operation;
  constexpr double kRounding = 4;  // so much of a corner may go
  // Lost is what sticks out of the blurred outline by more than 4. It is grown by 8, so that it
  // reaches back across those 4 and into the blurred outline. Of a hair 20 long, the part from 4
  // to 20 is lost, and growing it covers the root as well. With a growth below 4 the hair would
  // stay apart from the rest after the union.
  const Polygons lost = polygons::Combine(sharp, polygons::Offset(soft, kRounding), kDifference);
  const Polygons thin =
      polygons::Combine(sharp, polygons::Offset(lost, 2 * kRounding), kIntersection);
  return polygons::Combine(soft, thin, kUnion);
}

/// The outlines of pictures. A sheet of which many parts are on the page is traced once.
class PictureOutlines {
 public:
  explicit PictureOutlines(const Cancel& cancel) : m_Cancel(cancel) {}

  ObjectPointer Make(const JOV_VektObjectImage& picture, bool isCropped) {
    // An entry whose first picture is null has not been traced yet. A trace that gave nothing is
    // kept as null too, with its picture set, and so is not tried again. Cropped and whole
    // pictures have separate entries.
    auto& [first, outline] = m_Traced[{picture.GetPicture(), isCropped}];
    if (!first) outline = TraceImageObject(*(first = &picture), isCropped, m_Cancel);
    ObjectPointer made = outline ? outline->Clone() : nullptr;
    // The kept outline lies where the first picture lies. The inverse matrix takes it back to
    // pixels and the second one puts it where this picture is. For the first picture itself the
    // two cancel out.
    if (made)
      made->TransformPathsInPlace(first->GetImageMatrix().Inverse() * picture.GetImageMatrix());
    return made;
  }

 private:
  const Cancel& m_Cancel;
  std::map<std::pair<JOV_VektPicture::Ptr, bool>,
           std::pair<const JOV_VektObjectImage*, ObjectPointer>>
      m_Traced;
};

Polygons FillHoles(Polygons area) {
  // Holes are the outlines with negative area. Once they are gone, an island that lay in a hole
  // overlaps the outline around it, and Clean resolves that. Without holes there is nothing to
  // clean.
  if (!std::erase_if(area, [](const Polygon& p) { return polygons::GetArea({p}) < 0; }))
    return area;
  return polygons::Clean(area);
}

JOV_Color Blend(const JOV_Color& from, const JOV_Color& to, double share) {
  // The first layer gets its colour as it is, not rebuilt from three components.
  if (share == 0) return from;
  return {std::lerp(from.fRed, to.fRed, share), std::lerp(from.fGreen, to.fGreen, share),
          std::lerp(from.fBlue, to.fBlue, share)};
}

// Leaves the knife nothing but the contour, a grey line without fill. The sources themselves are
// not touched: a copy of each that is only printed goes into the change as its replacement.
void MakePrintAndCut(Sources sources, JOV_VektObject& contour, ObjectChange& change) {
  contour.SetCutDrawType(CutDrawType::kPrintCutCut);
  contour.SetFillType(FillType::kNone);
  contour.SetStrokeColor(JOV_Color(0x888888u));
  for (const JOV_VektObject* source : sources) {
    ObjectPointer printed = source->Clone(true);
    // The contour takes the place of an earlier cut line, which must not turn up in the print.
    VisitSeen(*printed, kWithPictures, [](const auto& seen) {
      if (!seen.leaf.IsPrinted()) seen.leaf.SetVisible(false);
    });
    // Also what is locked, or the knife would go around it.
    VisitLooks(*printed,
               [](JOV_VektObject& leaf) { leaf.SetCutDrawType(CutDrawType::kPrintCutPrint); });
    change.Replace(*source, std::move(printed));
  }
}

/// An outline without an area, as drawings are full of, or a dot. A slit or fold is an open line.
bool IsSpeck(const JOV_VektObject& leaf) {
  constexpr double kLargest = 0.1;
  return polygons::GetArea(GetShownArea(leaf)) < kLargest &&
         std::ranges::all_of(leaf.GetPathList().GetPaths(), [](const auto& path) {
           return path->IsClosed() || path->GetLength() < kLargest;
         });
}

/// No cut line goes around specks, and the knife would follow them through the print.
void PrintSpecks(Sources sources, ObjectChange& change) {
  // Sources that MakePrintAndCut has replaced are skipped, as their copies are printed already and
  // a second replacement would compete with the first. What remains are sources whose group got no
  // contour.
  std::set<int64_t> printed;
  for (const auto& replacement : change.replacements) printed.insert(replacement.sourceId);
  for (const JOV_VektObject* source : sources) {
    if (printed.contains(source->GetObjectId())) continue;
    ObjectPointer copy = source->Clone(true);
    bool hasSpecks = false;
    VisitSeen(*copy, kCollectVisible, [&hasSpecks](const auto& seen) {
      if (!seen.leaf.CanBeCut() || !IsPrinted(seen.leaf) || !IsSpeck(seen.leaf)) return;
      seen.leaf.SetCutDrawType(CutDrawType::kPrintCutPrint);
      hasSpecks = true;
    });
    // The copy is dropped if nothing in it was changed, so the source stays out of the change.
    if (hasSpecks) change.Replace(*source, std::move(copy));
  }
}

class JOV_VektShadowLayerDialog : public FxDialog<Settings> {
 public:
  // The maker sits in a shared pointer, so copies of the bound function work with the same caches
  // from run to run. Whether other artwork lies between the sources is found out once, when the
  // window opens.
  explicit JOV_VektShadowLayerDialog(Workspace& workspace)
      : FxDialog(workspace,
                 {"JOVNS_VektShadowLayerWindowController", kShadowLayer, kShadowLayer,
                  FxWindow::kAlways},
                 std::bind_front(
                     &JOV_VektShadowLayerMaker::Run,
                     std::make_shared<JOV_VektShadowLayerMaker>(HasOthersBetween(workspace)))) {
    m_Settings.fSize = workspace.GetSettings().default_shadow_size;
    ChooseColors(*workspace.GetSelection());
    const auto [corner, miterLimit] = AddOffsetFields(*this, m_Settings, {kMiter, kRound, kSquare});
    // A softened outline is joined round whatever the corner list says, so the list and the miter
    // limit are of no use then.
    const auto hasCorners = [this] { return !m_Settings.bSoftened; };
    corner.EnabledIf(hasCorners);
    miterLimit.EnabledIf(
        [=, this] { return hasCorners() && m_Settings.nCorner == Settings::kMiter; });
    AddFlag('cBlk', m_Settings.bBlackout);
    AddFlag('cFab', m_Settings.bSoftened);
    AddFlag('cOut', m_Settings.bOutlineOnly);
    AddFlag('cPnc', m_Settings.bPrintCut);
    AddColor('bCo1', m_Settings.color);
    AddCount('eCnt', m_Settings.nLayers, {1, 10}).Accepts(1, 50).Needed();
    // With a single layer the growth is never applied and the blend stays at share 0, so neither
    // field would change the result.
    const auto hasSteps = [this] { return m_Settings.nLayers > 1; };
    AddNumber('eGap', m_Settings.fGrowth, {0.1, 3, 0.1}, 1).Clamped().EnabledIf(hasSteps);
    AddColor('bCo2', m_Settings.endColor).EnabledIf(hasSteps);
  }

 private:
  /// Darker shades of the artwork's own.
  void ChooseColors(const JOV_VektSelection& selection) {
    JOV_Color fill;
    if (selection.GetCommon(&JOV_VektObject::GetFillColor, fill) != Common::kSame) return;
    // Without a common fill the default colours stay. Black has no darker shades, so a middle grey
    // takes its place: 0x80 is 128, which gives 96 for the first layer and, cut down from 12.8, 12
    // for the end colour.
    const uint32_t packed = (fill.GetPacked() & 0xFFFFFF) ? fill.GetPacked() : 0x808080;
    const auto darken = [packed](double share) {
      const auto getByte = [&](int shift) { return int((packed >> shift & 0xFF) * share); };
      return JOV_Color(getByte(0), getByte(8), getByte(16));
    };
    m_Settings.color = darken(0.75);
    m_Settings.endColor = darken(0.1);
  }
};

const CommandRows kCommands{{'mOsh', ShowFx<JOV_VektShadowLayerDialog>, HasSelection}};

}  // namespace

void JOV_VektShadowLayerMaker::Collect(Sources sources, const Cancel& cancel) {
  PictureOutlines outlines(cancel);
  std::vector<const JOV_VektObjectImage*> papers;
  for (const JOV_VektObject* source : sources) {
    SeenLeaves& seen = m_Seen[source];
    const auto add = [&](const SeenLeaf<const JOV_VektObject>& found) {
      const auto* picture = AsImage(found.leaf);
      if (!picture) return seen.Add(found.leaf, found.area);
      // A picture that is cut by what clips it is traced as cropped, under its own key. If the
      // trace gives nothing, the picture is left out.
      const bool isCropped = MakeSeenPart(*picture, found.area).has_value();
      ObjectPointer outline = outlines.Make(*picture, isCropped);
      if (!outline) return;
      if (IsWithin(*outline, *picture)) papers.push_back(picture);
      // The traced outline stands in the list for its picture. It is owned by m_vTraced, which has
      // to live as long as m_Seen points into it.
      seen.Add(*m_vTraced.emplace_back(std::move(outline)), found.area);
    };
    VisitSeen(*source, kCollectVisible | kWithPictures | kMasksForPictures | kFramesForPaint, add);
  }
  // This waits until the sources have all been visited, because a frame may belong to another
  // source than its picture.
  for (const auto& [source, seen] : m_Seen)
    for (const JOV_VektObject* leaf : seen)
      if (IsMadeHere(*leaf) || std::ranges::any_of(papers, [leaf](const auto* picture) {
            return IsFrameOf(*leaf, *picture);
          }))
        m_FormerLines.insert(leaf);
  // Run takes an empty map as the sign that nothing has been collected. A list cut short must not
  // pass for a full one.
  if (cancel.IsCancelled()) m_Seen.clear();
}

const ClipOperand& JOV_VektShadowLayerMaker::GetSilhouette(Sources sources,
                                                           const Settings& settings, bool bSoftened,
                                                           const Cancel& cancel) {
  ObjectList seen;
  for (const JOV_VektObject* source : sources)
    seen.insert(seen.end(), m_Seen[source].begin(), m_Seen[source].end());
  // Earlier cut lines are left out as long as something else is there to go around. If they are
  // all there is, they are outlined themselves.
  if (settings.bPrintCut && !AreFormerLines(seen))
    std::erase_if(seen, [this](const auto* leaf) { return m_FormerLines.contains(leaf); });
  auto& made = m_Silhouettes[bSoftened][settings.bBlackout];
  // The entry is made before its content. References into a map stay valid when others are added,
  // so the result can be handed out by reference.
  const auto [place, isNew] = made.try_emplace(seen);
  ClipOperand& silhouette = place->second;
  if (!isNew) return silhouette;
  const JOV_VektClipSettings clip{.bOuterPathsOnly = settings.bBlackout};
  // The sharp union is needed for softened outlines too, as AddHairlines takes the thin parts from
  // it. If the blur gives no outline, the sharp one stays. Open lines are kept in both cases.
  silhouette = UnionForOffset(seen, clip);
  if (bSoftened)
    if (const ObjectPointer soft = JOV_VektObjectUtilsBlurTrace::Execute(seen, cancel))
      silhouette.area = AddHairlines(ObjectToPolygons(*soft, clip).area, silhouette.area);
  if (!cancel.IsCancelled()) return silhouette;
  // An unfinished entry must go, or the next run would take it for a complete one. The reference
  // then needs something else to refer to.
  static const ClipOperand kNone;
  made.erase(place);
  return kNone;
}

OperationResult JOV_VektShadowLayerMaker::Run(Sources sources, const Settings& settings,
                                              const Cancel& cancel) {
  const JOV_VektOffsetSettings offset = GetOffsetSettings(settings);
  // RunOnce offsets each layer from the one before, so the distances add up. With 0.1, a growth of
  // 2 and three layers the widest is 0.1 + 0.2 + 0.4 = 0.7. That sum has to pass the check, not
  // just the first distance, and the loop ends as soon as it is refused.
  JOV_VektOffsetSettings widest = offset;
  for (int64_t i = 1; i < settings.nLayers && !widest.GetRefusal(); ++i)
    widest.fDistance += offset.fDistance * std::pow(settings.fGrowth, i);
  if (const int refusal = widest.GetRefusal()) return OperationResult::Refuse(refusal);
  ObjectList artwork(sources.begin(), sources.end());
  // Weeding lines get no shadow unless nothing else is selected.
  std::erase_if(artwork, [](const JOV_VektObject* source) { return IsWeeding(*source); });
  if (!artwork.empty()) sources = artwork;
  if (sources.empty()) return {};
  if (m_Seen.empty()) Collect(sources, cancel);
  if (cancel.IsCancelled()) return {};
  const auto runOnce = [&](Sources some) { return RunOnce(some, settings, cancel); };
  // Stickers that don't touch can be moved and nested one by one, each with its line.
  if (!settings.bPrintCut && (!m_bApart || settings.bInset)) return runOnce(sources);
  constexpr double kSoft = 5;  // so far what is blurred closes gaps
  // The areas are made from the sharp silhouettes even for softened layers, and kSoft makes up for
  // the gaps that the blur closes. The maximum keeps a distance below kSamePoint, such as a
  // negative one, from shrinking the areas.
  const double reach = std::max(widest.fDistance, kSamePoint) + (settings.bSoftened ? kSoft : 0);
  const auto isFormer = [this](const JOV_VektObject* source) {
    return AreFormerLines(m_Seen[source]);
  };
  // Beside new artwork, a source made of earlier cut lines hardly grows, so that it doesn't pull
  // in neighbours by the full distance. It still joins what it surrounds, because GroupTouching
  // ignores holes.
  const bool isAnew = settings.bPrintCut && !std::ranges::all_of(sources, isFormer);
  std::vector<Polygons> areas;
  for (const JOV_VektObject* source : sources)
    areas.push_back(OffsetPolygons(GetSilhouette({&source, 1}, settings, false, cancel),
                                   {.nJoinType = settings.bSoftened ? 1 : offset.nJoinType,
                                    .fMiterLimit = offset.fMiterLimit,
                                    .fDelta = isAnew && isFormer(source) ? kSamePoint : reach}));
  if (cancel.IsCancelled()) return {};
  OperationResult result = RunApart(sources, areas, runOnce);
  if (settings.bPrintCut && !result.change.IsEmpty()) PrintSpecks(sources, result.change);
  return result;
}

OperationResult JOV_VektShadowLayerMaker::RunOnce(Sources sources, const Settings& settings,
                                                  const Cancel& cancel) {
  JOV_VektOffsetSettings offset = GetOffsetSettings(settings);
  if (settings.bSoftened) offset.nJoinType = 1;  // round: what was blurred has no corners
  const ClipOperand& silhouette = GetSilhouette(sources, settings, settings.bSoftened, cancel);
  ObjectPointer result = std::make_unique<JOV_VektObjectGroup>();
  ClipOperand layer;
  // The first layer is offset from the silhouette and later ones from the layer before, with a
  // distance that grows by the same factor each time.
  for (int64_t i = 0; i < settings.nLayers; ++i, offset.fDistance *= settings.fGrowth) {
    if (cancel.IsCancelled()) return {};
    layer.area = OffsetPolygons(i == 0 ? silhouette : layer, {.nJoinType = offset.nJoinType,
                                                              .fMiterLimit = offset.fMiterLimit,
                                                              .fDelta = offset.fDistance});
    if (settings.bBlackout) layer.area = FillHoles(std::move(layer.area));
    // Four layers get the shares 0, 0.25, 0.5 and 0.75, so the end colour itself is not reached.
    const double share = double(i) / double(settings.nLayers);
    ObjectPointer shape =
        MakeShadowShape(sources, layer, Blend(settings.color, settings.endColor, share));
    // Overrides what MakeShadowShape took from the sources: these layers are cut even if the
    // artwork is only printed.
    shape->SetStrokeType(StrokeType::kColor);
    shape->SetCutDrawType(CutDrawType::kCut);
    // Nothing is left to offset, as when an inset has used up the shape.
    if (shape->GetPathCount() == 0) break;
    result->InsertChild(std::move(shape), settings.bInset ? INT_MAX : 0);  // the widest at the back
    if (offset.fDistance == 0) break;  // further ones would lie on it
  }
  // A single layer needs no group around it.
  if (result->GetChildren().size() == 1) result = result->RemoveChild(result->GetChild(0));
  if (settings.bOutlineOnly) result->SetFillType(FillType::kNone);

  // Moving the pointer leaves the object where it is, so the reference holds. If AddBehind
  // refuses, the object is gone, and the return has to come before the reference is used.
  JOV_VektObject& shadow = *result;
  OperationResult added = AddBehind(sources, std::move(result), kName);
  if (added.IsRefused()) return added;
  // AddBehind puts the result behind the first source, where an inset or a cut line would be
  // covered. These go on top instead, with the last source as their reference.
  if (settings.bInset || settings.bPrintCut) {
    added.change.additions[0].place = ObjectChange::kOnTop;
    added.change.additions[0].sourceId = sources.back()->GetObjectId();
  }
  if (settings.bPrintCut) MakePrintAndCut(sources, shadow, added.change);
  return added;
}
