#include <algorithm>
#include <cmath>
#include <numeric>

#include "document/appearance/pen_set.h"
#include "document/attachments/attachment.h"
#include "document/attachments/rhinestones.h"
#include "document/drawing/draw_flags.h"
#include "document/drawing/drawing_patience.h"
#include "document/drawing/node_handles.h"
#include "document/drawing/painting.h"
#include "document/objects/artwork.h"
#include "document/objects/object.h"
#include "document/objects/object_defaults.h"
#include "document/pictures/pattern_fill.h"
#include "foundation/limits.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"

namespace {

constexpr unsigned kWholeOutlines = kDrawUnstroked | kDrawLayerColor | kDrawCutTypes;

const JOV_Color kGrey(136, 136, 136);

JOV_Color GetColorOf(CutDrawType type) {
  switch (type) {
    case CutDrawType::kCut:
    case CutDrawType::kPrintCutCut:
      return {255, 0, 0};
    case CutDrawType::kDraw:
      return {0, 0, 255};
    case CutDrawType::kPrintCutPrint:
      return {0, 0, 0};
    case CutDrawType::kColorLayerCut:
      return {99, 0, 210};
    case CutDrawType::kFlexCut:
    case CutDrawType::kFlexCutToVak:
      return {160, 0, 0};
    default:
      return {0, 255, 0};
  }
}

/// A colour as it is seen, or as a mask sees it.
void SetColor(JOV_GfxContext2d& context, const JOV_Color& color, double alpha, unsigned flags) {
  if (!(flags & kDrawLuminance)) return context.SetColorRGBA(color, alpha);
  context.SetReplacing(alpha >= 1);  // black on white makes a hole
  context.SetColorRGBA(JOV_Color::kBlack, alpha * color.GetLuminance());
}

void Fill(JOV_GfxContext2d& context, const JOV_VektObject& object, FillType type, unsigned flags,
          const JOV_Color* color, bool keepPath) {
  const JOV_VektAppearance& look = object.GetAppearance();
  const bool faded = (flags & kDrawFaded) && !(flags & kDrawLuminance);
  const double alpha = look.fillAlpha * (faded ? GetObjectDefaults().workspaceFillAlpha : 1);
  context.SetFillRule(look.fillRule == ObjectFillRule::kWinding ? 0 : 1);
  if (type == FillType::kGradient && !(flags & kDrawFillColor)) {
    int gradientFlags = keepPath ? JOV_GfxContext2d::kKeepPath : 0;
    if (flags & kDrawLuminance) {
      gradientFlags |= JOV_GfxContext2d::kLuminanceAsAlpha;
      context.SetReplacing(alpha >= 1);
    }
    context.SetGradient(*look.gradient, gradientFlags, alpha);
    return;
  }
  if (type == FillType::kPattern && look.pattern && !(flags & kDrawFillColor)) {
    context.SaveAndClip(keepPath);
    look.pattern->Render(context, object.GetBounds(), alpha);
    context.RestoreClip();
    return;
  }
  if (flags & kDrawFillColor)
    SetColor(context, color ? *color : JOV_Color(JOV_Color::kBlack), alpha, flags);
  else
    SetColor(context, look.fillColor, alpha, flags);
  context.Fill(keepPath);
}

/// Dashes of an outline that runs far off the page, as damaged ones do, would take forever.
void SetDash(JOV_GfxContext2d& context, const JOV_VektStrokeDash& dash,
             const JOV_Rect<double>& box) {
  constexpr double kMostAlongAnEdge = 100'000;
  const auto& lengths = dash.m_fLengths;
  const double period = std::accumulate(lengths.begin(), lengths.begin() + dash.m_nCount, 0.0);
  if (std::max(box.Width(), box.Height()) < period * kMostAlongAnEdge)
    context.SetDash(lengths.data(), dash.m_nCount);
}

/// A stroke as wide as a closed path leaves no hole in it, but cairo does, unless it is dashed.
void SetDashAgainstHoles(JOV_GfxContext2d& context, const JOV_VektPathList& list, double width) {
  constexpr double kEndless = 1e9;
  const bool isFilledUp = std::ranges::any_of(list.GetPaths(), [width](const auto& path) {
    const JOV_Rect<double>& box = path->GetCurveBounds();
    return path->IsClosed() && std::min(box.Width(), box.Height()) <= width;
  });
  if (isFilledUp) context.SetDash(&kEndless, 1);
}

/// The broad line in the pen's colour that lies under the outline of a drawn object, and leaves
/// small letters legible.
void StrokePen(JOV_GfxContext2d& context, const JOV_VektObject& leaf, double pixel) {
  double longest = 0;
  for (const auto& path : leaf.GetOutputPathList().GetPaths()) {
    const JOV_Rect<double>& box = path->GetCurveBounds();
    longest = std::max({longest, box.Width(), box.Height()});
  }
  context.SetLineJoin(int(StrokeJoin::kRound));
  context.SetLineWidth(std::clamp(longest / 10, 3 * pixel, 10 * pixel));
  context.SetColorRGBA(GetPenColor(leaf), 0.6);
  context.Stroke(true);
}

/// Clips to where an object is drawn. Masks are painted on surfaces as large as the clip.
void ClipToDrawnBox(JOV_GfxContext2d& context, const JOV_VektObject& object) {
  double margin = 0;
  object.VisitLeaves([&margin](const JOV_VektObject& leaf) {
    double width = 0, miterLimit = 0;
    leaf.GetStrokeWidth(width);
    leaf.GetMiterLimit(miterLimit);
    margin = std::max(margin, width / 2 * std::max(miterLimit, 2.0));
  });
  const JOV_Rect<double> reach = context.GetReach(), box = object.GetBounds();
  const double left = std::max(box.left - margin, reach.left);
  const double top = std::max(box.top - margin, reach.top);
  const double right = std::min(box.right + margin, reach.right);
  const double bottom = std::min(box.bottom + margin, reach.bottom);
  context.ClipRect(left, top, std::max(right - left, 0.0), std::max(bottom - top, 0.0));
}

/// cairo would intersect each piece of its outline with a clip. A mask costs the same whatever lies
/// in it, but it is made of pixels: files and prints keep their outlines and take no more memory.
bool HasLargeShape(const JOV_VektObject& group) {
  constexpr size_t kLarge = 10'000;  // nodes
  bool isLarge = false;
  group.VisitLeaves([&isLarge](const JOV_VektObject& leaf) {
    isLarge = isLarge || leaf.GetNodeCount() > kLarge;
  });
  return isLarge;
}

/// Paints what lies inside any outline of an object, as a mask.
void FillOutlines(JOV_GfxContext2d& context, const JOV_VektObject& object, unsigned flags) {
  context.SetColor(0);
  object.VisitLeaves([&](const JOV_VektObject& leaf) {
    ObjectFillRule rule = ObjectFillRule::kEvenOdd;
    leaf.GetFillRule(rule);
    context.SetFillRule(rule == ObjectFillRule::kWinding ? 0 : 1);
    leaf.Draw(context, (flags & kDrawHidden) | kDrawOutlineOnly);
    context.Fill();
  });
}

/// Without tips, which would reach beyond where the cutter goes.
void SetThinLine(JOV_GfxContext2d& context, const JOV_Color& color, double pixel) {
  context.SetMiterLimit(1);
  context.SetLineWidth(pixel);
  context.SetColorValue(color);
}

/// cairo can't be stopped while it paints a shape. It takes its time for each piece of a line, and
/// for each crossing: of those there are about as many as the outline goes across its box times as
/// often as it goes up and down. Both sides of a stroke cross both of every other.
double EstimateSeconds(const JOV_VektObject& leaf, double zoom, unsigned flags) {
  constexpr size_t kFewNodes = 100;
  constexpr double kOfAPiece = 2e-7, kOfACrossing = 1.2e-8, kOfAStrokesCrossing = 7e-8;
  const JOV_VektPathList& paths = leaf.GetOutputPathList();
  if (paths.GetPathCount() == 1 && paths.GetPaths()[0]->GetNodeCount() < kFewNodes) return 0;
  const double width = leaf.HasStroke() ? leaf.GetAppearance().strokeWidth : 0;
  const JOV_Rect<double> box = paths.GetCurveBounds();
  double across = 0, down = 0, pieces = 0;
  for (const auto& path : paths.GetPaths()) {
    const auto& nodes = path->GetNodes();
    for (size_t i = 1; i < nodes.size(); ++i) {
      across += std::abs(nodes[i].m_dX - nodes[i - 1].m_dX);
      down += std::abs(nodes[i].m_dY - nodes[i - 1].m_dY);
    }
    pieces += double(nodes.size());
  }
  const double crossings = across / (box.Width() + 1) * down / (box.Height() + 1);
  const bool isStroked = leaf.HasStroke() || !leaf.HasFill() || (flags & kWholeOutlines);
  // A wide stroke goes round each corner.
  return pieces * (1 + std::sqrt(width * zoom)) * kOfAPiece +
         crossings * (isStroked ? kOfAStrokesCrossing : kOfACrossing);
}

bool DrawBox(JOV_GfxContext2d& context, const JOV_Rect<double>& box) {
  context.Save();
  context.SetLineWidth(1 / context.GetZoomFactor());
  context.FrameRect(Intersect(box, context.GetReach()), kGrey);
  context.Restore();
  return true;
}

}  // namespace

bool JOV_VektObject::Draw(JOV_GfxContext2d& context, unsigned flags, const JOV_Color* fill,
                          const JOV_Color* stroke) const {
  if (IsHiddenWithChildren() && !(flags & kDrawHidden)) return true;
  const double seconds = IsContainer() ? 0 : EstimateSeconds(*this, context.GetZoomFactor(), flags);
  const bool isPlainGroup = IsContainer() && m_Properties.clipType == kNoClip;
  if (!isPlainGroup && DrawingPatience::IsOver(seconds))
    return (flags & kDrawOutlineOnly) || DrawBox(context, GetBounds());
  if (constexpr double kLongestCall = 3; seconds > kLongestCall) limits::Refuse();
  if (!limits::Step(0)) return false;
  if (IsContainer()) return DrawChildren(context, flags, fill, stroke);
  if (flags & (IsSelected() ? kDrawUnselected : kDrawSelected)) return true;
  if (flags & kDrawOutlineOnly) {
    VisitShownPaths([&](const JOV_VektPath& path) { path.AddTo(context); });
    return true;
  }
  context.Save();
  DrawOutline(context, flags, fill, stroke);
  context.Restore();
  if (flags & kDrawNodes)
    for (const bool selected : {false, true})
      DrawNodeHandles(context, *this, flags & kDrawSmallNodes, selected);
  return true;
}

void JOV_VektObject::DrawOutline(JOV_GfxContext2d& context, unsigned flags, const JOV_Color* fill,
                                 const JOV_Color* stroke) const {
  const JOV_VektAppearance& look = m_Properties.appearance;
  // An object whose stones or holes have come to nothing shows its outline, so that it can be
  // found.
  const bool isAttached = GetAttachment() && !(flags & kDrawOwnOutline) &&
                          (!GetOutputPathList().IsEmpty() || IsCrowdedOut(*this));
  const Painting painting = GetPainting(*this, isAttached);
  const bool showsStones =
      isAttached && GetRhinestoneSettings() && (flags & kDrawFill) && !(flags & kDrawFillColor);
  if (showsStones) DrawStones(context, *this, flags);
  if (showsStones && !(flags & kWholeOutlines)) return;

  const bool hasStroke = look.strokeType != StrokeType::kNone;
  // Dashes are cut without a stroke too, so the workspace shows them.
  const bool showsBareDashes = (flags & (kDrawBareCuts | kWholeOutlines)) && CanBeCut();
  const JOV_VektStrokeDash* dash = showsBareDashes ? GetLineDash(*this) : painting.dash;
  const bool isFilled = (flags & kDrawFill) && painting.fill != FillType::kNone && !showsStones;
  const bool isLines = painting.isLines || dash;
  const bool isStroked =
      (flags & kWholeOutlines) ||
      ((hasStroke || isLines) && (flags & (isLines ? kDrawStroke | kDrawFill : kDrawStroke)));
  // A path with neither a stroke nor a filled area is cut too, and the workspace shows it.
  const bool showsBare = !isStroked && !hasStroke && (flags & kDrawBareCuts) && CanBeCut();
  if (!isFilled && !isStroked && !showsBare) return;

  // An operator that the caller has set is for these objects only.
  if (look.blendMode != BlendMode::kMultiply) context.ResetOperator();
  const auto addPaths = [&](bool closed, bool open) {
    const auto add = [&](const JOV_VektPath& path) {
      const bool hasArea = path.IsClosed() && path.GetNodeCount() > 3;
      if (hasArea ? closed : open) path.AddTo(context);
    };
    if (isAttached)
      VisitWholeStones(*this, ClipArea::Around(*this), add);
    else
      VisitShownPaths(add);
  };
  // Small letters and stones would be as grey or black as a line a pixel wide, whatever their
  // colour.
  constexpr double kPale = 0.8, kSmall = 20;
  const bool isPale = painting.fillColor.GetLuminance() >= kPale;
  const double pixel = 1 / context.GetZoomFactor();
  if (isFilled) {
    addPaths(true, painting.fillsOpenPaths);
    const double side = std::min(GetBounds().Width(), GetBounds().Height());
    const bool isSmall = painting.fill == FillType::kColor && side < kSmall * pixel;
    const bool isUnderFill = (flags & kDrawUnstroked) && !isLines &&
                             (!hasStroke || (isSmall && look.strokeWidth < pixel)) && !isPale;
    // It would close slits and small holes.
    if (isUnderFill && !(flags & kDrawThinLines)) {
      SetThinLine(context, isSmall ? painting.fillColor : painting.strokeColor, pixel);
      context.Stroke(true);
    }
    Fill(context, *this, painting.fill, flags, fill, isStroked && !isUnderFill);
    if (!isStroked && !showsBare) return;
    if (!painting.fillsOpenPaths) addPaths(false, true);
  } else {
    addPaths(true, true);
  }

  const JOV_Color* given = flags & kDrawStrokeColor ? stroke : nullptr;
  if (dash) SetDash(context, *dash, GetBounds());
  if (flags & kDrawCutTypes) {
    if (look.cutDrawType == CutDrawType::kDraw && !given && !(flags & kDrawCutTypesOnly))
      StrokePen(context, *this, pixel);
    SetThinLine(context, given ? *given : GetColorOf(look.cutDrawType), pixel);
  } else if (flags & kDrawLayerColor) {
    SetThinLine(context, given ? *given : GetLayerColor(), pixel);
  } else if (showsBare) {
    SetThinLine(context, painting.strokeColor, pixel);
  } else {
    context.SetLineCap(int(look.strokeCap));
    context.SetLineJoin(int(look.strokeJoin));
    context.SetMiterLimit(look.miterLimit);
    // On the workspace a line without a fill mustn't fade into the grid as the view zooms out, nor
    // dashes into the fill.
    const bool isFaint =
        (flags & (kDrawFaded | kDrawThinLines)) && look.strokeWidth > 0 && look.strokeWidth < pixel;
    const bool isAdded = !hasStroke && !isLines;
    // All that is seen of a white piece.
    const bool isOnlyLine = (flags & kDrawUnstroked) && isPale;
    const bool isThin = (flags & kDrawHairline) || ((flags & kDrawThinLines) && isAdded) ||
                        (isFaint && (!isFilled || dash || isOnlyLine));
    context.SetLineWidth(isThin ? pixel : look.strokeWidth);
    if (!isThin && !dash) SetDashAgainstHoles(context, GetPathList(), look.strokeWidth);
    const JOV_Color& own = showsStones && !isPale ? painting.fillColor : painting.strokeColor;
    SetColor(context, given ? *given : own, look.strokeAlpha, flags);
    if (isFaint && !isThin && !painting.fillsOpenPaths) {
      context.Stroke();
      addPaths(false, true);
      context.SetLineWidth(pixel);
    }
  }
  context.Stroke();
}

bool JOV_VektObject::DrawChildren(JOV_GfxContext2d& context, unsigned flags, const JOV_Color* fill,
                                  const JOV_Color* stroke) const {
  const auto drawUpTo = [&](size_t count, unsigned flags) {
    bool drawn = true;
    for (size_t i = 0; i < count; ++i) drawn &= m_vChildren[i]->Draw(context, flags, fill, stroke);
    return drawn;
  };

  const size_t count = m_vChildren.size();
  if (count == 0 || m_Properties.clipType == kNoClip || (flags & kDrawOutlineOnly))
    return drawUpTo(count, flags);
  const JOV_VektObject& top = *m_vChildren.back();
  bool drawn = true;
  size_t leaves = 0;
  top.VisitLeaves([&leaves](const JOV_VektObject&) { ++leaves; });
  if (m_Properties.clipType == kClipPath && leaves < 2 &&
      !(DrawingPatience::IsForScreen() && HasLargeShape(*this))) {
    top.ClipTo(context, flags);
    drawn = drawUpTo(count - 1, flags);
    context.RestoreClip();
  } else {
    constexpr unsigned kMask = kDrawStroke | kDrawFill | kDrawLuminance;
    const auto drawMask = [&] {
      // One clip of several outlines, as the letters of a text, would have holes where they
      // overlap.
      if (m_Properties.clipType == kClipPath)
        FillOutlines(context, top, flags);
      else
        top.Draw(context, (flags & kDrawHidden) | kMask);
    };
    context.Save();
    ClipToDrawnBox(context, top);
    context.DrawMasked(drawMask, [&] { drawn = drawUpTo(count - 1, flags); });
    context.Restore();
  }
  // Without fills, the edge of the clip is all that would be seen of an area that ends there.
  if (m_Properties.clipType == kClipPath &&
      (flags & (kDrawUnstroked | kDrawFill)) == kDrawUnstroked && !IsCutFrame(top)) {
    constexpr unsigned kWhere = kDrawHidden | kDrawSelected | kDrawUnselected;
    context.Save();
    ClipToDrawnBox(context, top);
    context.DrawMasked([&] { drawUpTo(count - 1, (flags & kWhere) | kDrawFill | kDrawFillColor); },
                       [&] {
                         top.Draw(context,
                                  (flags & kDrawHidden) | kDrawLayerColor | kDrawStrokeColor,
                                  nullptr, stroke ? stroke : &kGrey);
                       });
    context.Restore();
  }
  // A frame that is cut must be seen, as any other line without paint.
  if (flags & kDrawBareCuts)
    top.VisitLeaves([&](const JOV_VektObject& leaf) {
      const unsigned which = flags & (kDrawSelected | kDrawUnselected);
      if (leaf.CanBeCut())
        leaf.Draw(context, which | kDrawLayerColor | kDrawStrokeColor, nullptr, &kGrey);
    });
  return drawn;
}

void JOV_VektObject::ClipTo(JOV_GfxContext2d& context, unsigned flags) const {
  ObjectFillRule rule = ObjectFillRule::kEvenOdd;
  GetFillRule(rule);
  Draw(context, (flags & kDrawHidden) | kDrawOutlineOnly);
  context.Save();
  context.SetFillRule(rule == ObjectFillRule::kWinding ? 0 : 1);
  context.Clip();
}

bool JOV_VektObject::DrawScaled(JOV_GfxContext2d& context, const JOV_Rect<double>& rect,
                                unsigned flags, const JOV_Color* fill,
                                const JOV_Color* stroke) const {
  const JOV_Rect<double> box = GetBounds();
  const auto getFactor = [](double room, double size) {
    return room / (size > 0 ? size : kDocumentUnitsPerInch);
  };
  const double factor =
      std::min(getFactor(rect.Width(), box.Width()), getFactor(rect.Height(), box.Height()));
  if (!(factor > 0)) return true;
  const DrawingPatience patience(DrawingPatience::kForThumbnail);
  const double zoom = context.GetZoomFactor();
  context.Save();
  context.Translate(rect.Center().x, rect.Center().y);
  context.Zoom(factor, factor);
  context.Translate(-box.Center().x, -box.Center().y);
  context.SetZoomFactor(factor);
  const bool drawn = Draw(context, flags, fill, stroke);
  context.SetZoomFactor(zoom);
  context.Restore();
  return drawn;
}
