/*
 * Samples the look under the pointer on the press and on every move, and gives it to the selection
 * and to the defaults at the release. Track searches the page's tree for the topmost leaf that is
 * hit and stores its appearance, its dashes and whether it is a picture. The overlay and Finish
 * work from that stored sample, and TakesFill and TakesStroke decide for both which half of it
 * counts.
 */
#include <cstring>
#include <ranges>

#include "document/drawing/draw_flags.h"
#include "document/drawing/painting.h"
#include "document/objects/clip_area.h"
#include "document/objects/looks_in_reach.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "editing/text/ground.h"
#include "editing/tools/drag_tool.h"
#include "geometry/units.h"
#include "workspace/tools/footer_section.h"
#include "workspace/tools/tool_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

using Point = JOV_Point<double>;

enum Texts : unsigned { kName = 1470, kTip = 2177, kStep = 4091, kStatus = 109017 };
enum Sample { kBoth = 0, kFill = 1, kStroke = 2 };

/// Also in groups, and also what is locked: nothing is done to it. Lines are hit within `reach`,
/// and the edge of a fill without a stroke within `fillReach`.
const JOV_VektObject* FindLeafAt(const JOV_VektObject& object, Point point, double reach,
                                 double fillReach) {
  // Fails early for the whole branch: if an object is hidden, out of reach or clipped away at this
  // point, its children aren't looked at.
  if (object.IsHiddenWithChildren() || !object.HitTestControlBox(point, reach) ||
      !ClipArea().Within(object).Shows(point))
    return nullptr;
  // Back to front reversed, so the child on top is found first, and a child comes before the
  // object's own paths.
  for (const auto& child : object.GetChildren() | std::views::reverse)
    if (const auto* found =
            OnlyServes(*child) ? nullptr : FindLeafAt(*child, point, reach, fillReach))
      return found;
  const JOV_VektPathList& paths = object.GetPathList();
  const bool covers = HasSeenArea(object) || object.GetKind() == JOV_VektObject::kImage;
  // The inside counts only for what has a visible area or is a picture, so a click within a bare
  // outline goes through to what lies below. The narrower fillReach applies when there is an area
  // but no stroke.
  const bool isHit =
      paths.HitTestOutline(point, covers && !object.HasStroke() ? fillReach : reach) ||
      (covers && paths.HitTest(point, 0));
  return isHit ? &object : nullptr;
}

// Draws the picture into a single pixel at the zoom of the view, moved so that the point lies at
// the origin. White is laid down first, so what is transparent there is read as mixed with white.
JOV_Color GetColorAt(const JOV_VektObject& picture, Point point, double zoom) {
  JOV_GfxContext2d pixel;
  pixel.Create(1, 1, JOV_GfxContext2d::kRgb24);
  pixel.Erase(0xFFFFFF);
  pixel.Zoom(zoom, zoom);
  pixel.Translate(-point.x, -point.y);
  picture.Draw(pixel, kDrawFill);
  pixel.Flush();
  uint32_t word = 0;
  std::memcpy(&word, pixel.GetData(), sizeof word);
  // Red is in the third byte, blue in the lowest: 0x336699 gives 51, 102, 153.
  return {int(word >> 16 & 0xFF), int(word >> 8 & 0xFF), int(word & 0xFF)};
}

/// Gives the selection the fill and the stroke that lie under the pointer; of a picture, the colour
/// there. What is drawn next gets them too.
class JOV_VektToolUI_EyeDropper : public DragTool {
 public:
  using DragTool::DragTool;

 private:
  void Track(ToolDrag& drag, const ToolMouse& mouse) override;
  void Finish(const ToolDrag&) override;
  // Leaves the drag running. The release finishes it all the same, as the base's OnMouseUp doesn't
  // go through this override.
  bool OnKeyEscape() override { return false; }
  void DrawOverlay(JOV_GfxContext2d& context) override;

  int GetMode() const { return m_Workspace.GetSettings().dropper_sample; }
  bool TakesFill() const { return GetMode() != kStroke; }
  // A picture yields one colour, which in kBoth goes to the fill alone; it becomes a stroke colour
  // only in kStroke.
  bool TakesStroke() const {
    return GetMode() == kStroke || (GetMode() == kBoth && !m_bFromPicture);
  }

  std::optional<JOV_VektAppearance> m_Sample;
  Boxed<JOV_VektStrokeDash> m_Dashes;  // of its stroke
  bool m_bFromPicture = false;
};

void JOV_VektToolUI_EyeDropper::Track(ToolDrag& drag, const ToolMouse& mouse) {
  drag.to = mouse.point;
  const Point point = mouse.point * kDocumentUnitsPerInch;
  // What is painted there comes before a shape that only ends nearby.
  const JOV_VektObject& root = GetPage().GetRoot();
  const double pixel = 1 / m_Canvas.GetZoom();
  // With a shape that has no stroke ending 2 pixels from the pointer and a painted one beneath the
  // pointer, this pass misses the first and finds the second. If nothing is painted there, the
  // next pass, with 3 pixels for both, finds the first.
  const JOV_VektObject* leaf = FindLeafAt(root, point, 3 * pixel, pixel);
  if (!leaf) leaf = FindLeafAt(root, point, 3 * pixel, 3 * pixel);
  m_Sample = leaf ? std::optional(leaf->GetAppearance()) : std::nullopt;
  const JOV_VektStrokeDash* dashes = leaf && leaf->HasStroke() ? GetLineDash(*leaf) : nullptr;
  // Holds the dashes of the latest leaf, or none, so that those from an earlier move don't linger.
  m_Dashes = dashes ? Boxed(*dashes) : nullptr;
  m_bFromPicture = leaf && leaf->GetKind() == JOV_VektObject::kImage;
  if (!m_bFromPicture) return;
  // Starts from a fresh appearance, as the picture's own says nothing of its pixels. Fill and
  // stroke get the same colour, so the mode can pick either.
  m_Sample.emplace();
  m_Sample->fillColor = m_Sample->strokeColor = GetColorAt(*leaf, point, m_Canvas.GetZoom());
}

void JOV_VektToolUI_EyeDropper::Finish(const ToolDrag&) {
  if (!m_Sample) return;
  UndoScope step(m_Workspace, kStep);
  for (JOV_VektObject* object : GetPage().GetSelection().GetObjects()) {
    if (TakesFill()) m_Sample->ApplyFillTo(*object);
    if (!TakesStroke()) continue;
    m_Sample->ApplyStrokeTo(*object);
    // Dashes would hide a fill of the shape's own.
    if (m_Dashes)
      VisitLooksInReach(*object, [this](JOV_VektObject& leaf) {
        // If the fill is taken too, the leaf's old one has already been replaced and the dashes
        // may go on. With the stroke alone, a leaf that has a fill keeps it and gets no dashes.
        if (TakesFill() || !leaf.HasFill()) leaf.SetDashSettings(m_Dashes.Get());
      });
  }
  step.Commit();

  // The defaults change after the commit and also with nothing selected, so the tool can be used
  // just to choose the look of the next shape.
  JOV_VektAppearance& defaults = m_Workspace.GetDefaultAppearance();
  if (TakesFill()) {
    defaults.fillType = m_Sample->fillType;
    defaults.fillColor = m_Sample->fillColor;
    defaults.gradient = m_Sample->gradient;
    defaults.pattern = m_Sample->pattern;
  }
  if (TakesStroke()) {
    defaults.strokeType = m_Sample->strokeType;
    defaults.strokeColor = m_Sample->strokeColor;
    defaults.pen = m_Sample->pen;
  }
  IsNewLookChosen(m_Workspace) = GetPage().GetSelection().IsEmpty();
  m_Workspace.Notify(Workspace::kSettings);
}

// A swatch beside the pointer, while the button is down.
void JOV_VektToolUI_EyeDropper::DrawOverlay(JOV_GfxContext2d& context) {
  if (!m_Drag || !m_Sample) return;
  const Point at = m_Canvas.DocumentToView(m_Drag->to);
  // Beside the pointer and not under it: at (100, 50) the swatch reaches from (114, 58) to (142,
  // 86).
  const JOV_Rect<double> box = JOV_Rect<double>(0, 0, 28, 28).Moved(at.x + 14, at.y + 8);
  JOV_VektObjectShape swatch;
  swatch.GetOwnPaths().AddRoundedRect(box, 4);
  // Both start as none, so the half that the mode leaves out isn't drawn.
  swatch.SetFillType(FillType::kNone);
  swatch.SetStrokeType(StrokeType::kNone);
  if (TakesFill()) m_Sample->ApplyFillTo(swatch);
  if (TakesStroke()) m_Sample->ApplyStrokeTo(swatch);
  // Comes after the stroke is applied, to replace the sampled width: a hairline would hardly show,
  // and a broad one would fill the swatch.
  swatch.SetStrokeWidth(3);
  context.Save();
  context.SetZoomFactor(1);
  context.FillRoundRect({box.left - 4, box.top - 4, box.right + 4, box.bottom + 4}, 0xE8E8E8, 7);
  swatch.Draw(context, kDrawFill | kDrawStroke);
  context.Restore();
}

const ToolRow s_tool({.id = ToolId::kEyeDropper,
                      .make = Make<JOV_VektToolUI_EyeDropper>,
                      .cursor = CursorKind::kDropper,
                      .statusText = kStatus,
                      .button = 'bDrp',
                      .icon = "tool_dropper32",
                      .nameText = kName,
                      .tipText = kTip});

const FooterSectionRow s_footer({ToolId::kEyeDropper,
                                 "JOVNS_VektFooterSectionEyeDropperViewController",
                                 MakeOptionsSection([](auto& fields, auto& settings) {
                                   fields.AddChoice('mSmp', settings.dropper_sample);
                                 })});

}  // namespace
