/*
 * Turns the steps of a cutting session into drawable parts and paints them over the material and
 * the machine, with rulers along the top and left. Data::Of does the costly work once: it gathers
 * outlines by step, with the matrices of their copies, and the bounds of it all. SetData takes
 * that result, sets the area that can be scrolled and writes the size text. Each repaint then goes
 * through DrawOverlay, which draws either the outlines or, while a position is set by ShowHead,
 * the head in their place.
 */
#include "cutting/ui/preview/cut_preview.h"

#include <cmath>

#include "cutting/job/cut_sequence.h"
#include "cutting/ui/form_rows.h"
#include "cutting/ui/run/cut_session.h"
#include "document/data.h"
#include "document/drawing/drawing_patience.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "ui/theme.h"

namespace {

// Ids of texts. The design text takes the formatted size; the one for several jobs takes that
// finished text and then the number of jobs, so the placeholders must keep this order.
enum Texts : unsigned { kNothingToCut = 111011, kDesignSize = 111012, kSeveralJobs = 111013 };

using Preview = JOV_VektControlCutPreview;
using Data = JOV_VektControlCutPreviewData;
using Box = JOV_Rect<double>;
using Point = JOV_Point<double>;

// In pixels of the view, as the rulers are drawn without the document's zoom.
constexpr double kRuler = 24;
constexpr uint32_t kCutColor = 0x2020E0, kDrawColor = 0xD06010, kScoreColor = 0x30A030;
constexpr uint32_t kFaintColor = 0xC4C4C4;
/// Beyond so many outlines in all, further copies are shown by their boxes, and then not at all.
constexpr size_t kMostOutlines = 100'000;

// Only two opposite corners are mapped, so the result encloses the box only for matrices that keep
// its sides parallel to the axes.
Box Map(const Matrix3x3& matrix, const Box& box) {
  const Point a = matrix.Map({box.left, box.top}), b = matrix.Map({box.right, box.bottom});
  return BoxBetween(a, b);
}

Box GetBounds(const std::vector<CutOutline>& outlines) {
  Box box;
  for (const CutOutline& outline : outlines) box = Unite(box, outline.path.GetCurveBounds());
  return box;
}

uint32_t GetColor(CutAction action) {
  if (action == CutAction::kDraw) return kDrawColor;
  return IsFold(action) ? kScoreColor : kCutColor;
}

/// A square with rays around it.
void DrawHead(JOV_GfxContext2d& context, Point head, double pixel) {
  context.FillRect(Grown({head.x, head.y, head.x, head.y}, 3 * pixel), kCutColor);
  for (const double x : {-1, 0, 1})
    for (const double y : {-1, 0, 1}) {
      // Straight rays run from 7 to 21 pixels off the head, diagonal ones from 7 to 14 along both
      // axes, which looks about as long. The middle pair, 0 and 0, gives a line without length
      // under the square. As pixel is the size of a view pixel in document units, the head looks
      // the same at every zoom.
      const Point from = head + Point(x, y) * 7 * pixel;
      const Point to = head + Point(x, y) * (x * y == 0 ? 21 : 14) * pixel;
      context.MoveTo(from.x, from.y);
      context.LineTo(to.x, to.y);
    }
  context.SetColor(kCutColor);
  context.SetLineWidth(2 * pixel);
  context.Stroke();
}

}  // namespace

// With a holder given, outlines of tools in other holders go to a faint part; without one, nothing
// is faint. Parts without outlines are left out, so an empty vParts means that there is nothing to
// cut, which the size text, the zoom and the message in DrawOverlay rely on.
Data Data::Of(const CutSession& session, const std::vector<size_t>& steps,
              std::optional<int> holder) {
  const CutLayout layout = CutLayout::Of(session.document);
  Data data;
  data.units = session.document.GetUnits();
  data.origin = JobPlacement(session.cutter, layout).ToPage({});
  data.rcMaterial = session.jobs.GetMaterialRect(session.cutter);
  data.machine.emplace(session.cutter.GetProfile(), data.rcMaterial, layout.bVertical, data.origin);
  for (const size_t step : steps) {
    const CutTask task = session.MakeTask(step);
    const std::vector<Matrix3x3> places =
        JobPlacement(task.cutter, task.layout).GetPreviewMatrices();
    // The test below serves as the index: false picks the faint part, true the other. The faint
    // one comes first so that it is drawn beneath.
    Part parts[] = {{{}, places, true}, {{}, places, false}};
    const CutSequence sequence(task);
    for (const auto& [outline, bInner] : sequence.vSteps) {
      const JOV_VektCutterSettingsToolData& tool = task.vTools[outline->nTool];
      auto& shown = parts[!holder || tool.m_nToolIndex == holder].vOutlines;
      shown.push_back(*outline);
      // The copy gets the action that the tool really performs, since the colour is chosen by it.
      shown.back().nAction = GetWork(tool, outline->nAction, task.cutter.GetSettings());
    }
    for (Part& part : parts) {
      if (part.vOutlines.empty()) continue;
      const Box box = GetBounds(part.vOutlines);
      for (const Matrix3x3& place : places) data.rcDesign = Unite(data.rcDesign, Map(place, box));
      data.vParts.push_back(std::move(part));
    }
  }
  return data;
}

// The count runs over all parts and is checked before each copy. With 60,000 outlines in sight and
// five copies, the first two are drawn in full, which makes 120,000, and the other three as boxes.
// Beyond 200,000 even a part's first copy is skipped.
void DrawCutOutlines(JOV_GfxContext2d& context, const Data& data, const Box& sight) {
  const DrawingPatience patience(DrawingPatience::kForView);
  size_t nDrawn = 0;
  for (const Data::Part& part : data.vParts) {
    const Box all = GetBounds(part.vOutlines);
    for (const Matrix3x3& place : part.vPlaces) {
      // The visible box is taken back into the part's own coordinates once, so that outlines can
      // be tested without mapping each of them.
      const Box seen = Map(place.Inverse(), sight);
      if (!seen.Touches(all) || nDrawn > 2 * kMostOutlines) continue;
      // Two mapped points give shift and scale: if (0, 0) goes to (10, 20) and (1, 1) to (12, 18),
      // the shift is (10, 20) and the zoom 2 and -2. This needs places that do not turn or skew.
      const Point zero = place.Map({}), one = place.Map({1, 1});
      context.Save();
      context.Translate(zero.x, zero.y);
      context.Zoom(one.x - zero.x, one.y - zero.y);
      if (nDrawn > kMostOutlines && &place != &part.vPlaces.front()) {
        context.FrameRect(all, kCutColor);
        ++nDrawn;
      } else {
        // Begins empty for each copy, so the first visible outline sets the colour; after that it
        // is set only when the action changes.
        std::optional<CutAction> action;
        for (const CutOutline& outline : part.vOutlines) {
          // When the time for drawing is used up, a box stands for the whole copy. Leaving only
          // the inner loop keeps Save and Restore paired.
          if (DrawingPatience::IsOver()) {
            context.FrameRect(all, kCutColor);
            break;
          }
          if (!seen.Touches(outline.path.GetNodeBounds())) continue;
          if (std::exchange(action, outline.nAction) != outline.nAction)
            context.SetColor(part.bFaint ? kFaintColor : GetColor(*action));
          outline.path.AddTo(context);
          context.Stroke();
          ++nDrawn;
        }
      }
      context.Restore();
    }
  }
}

Preview::JOV_VektControlCutPreview(JOV_Dialog* dialog)
    : JOV_VektControlObjectPreview(dialog, 'uPrv'),
      m_Scroll(dialog, 'uPrs'),
      m_Size(dialog, 'sSiz') {
  SetScrollView(&m_Scroll);
  SetLook({.grid = kNoGrid});
  EnableZoom(true);
}

// The data must hold a machine, as Data::Of provides. The material is compared before the old data
// is replaced, and the view is fitted only when it differs, so the user's zoom outlasts other
// changes.
void Preview::SetData(Data data, size_t nJobs) {
  const bool bOtherMaterial = data.rcMaterial != m_Data.rcMaterial;
  m_Data = std::move(data);
  const Box all = Unite(Unite(m_Data.rcMaterial, m_Data.rcDesign), m_Data.machine->GetBounds());
  Box area = Grown(all, std::max(all.Width(), all.Height()) * 0.025);
  // Room for the rulers.
  area.left -= std::max(all.Width(), all.Height()) * 0.06;
  // If everything measures 100 by 50, the margin is 2.5 on each side and another 6 at the left and
  // top.
  area.top -= std::max(all.Width(), all.Height()) * 0.06;
  SetArea(area);
  if (bOtherMaterial) Zoom(kFit);

  const Box& design = m_Data.rcDesign;
  const JOV_String size = FormatSize(design.Width() / kDocumentUnitsPerInch,
                                     design.Height() / kDocumentUnitsPerInch, m_Data.units);
  const JOV_String text = FormatString(kDesignSize, size.GetString());
  m_Size.SetText(m_Data.vParts.empty() ? JOV_String()
                 : nJobs > 1           ? FormatString(kSeveralJobs, text.GetString(), int(nJobs))
                                       : text);
}

bool Preview::OnZoomCommand(long id) {
  const Box& design = m_Data.rcDesign;
  // Without a design, zooming to it falls through to fitting everything. The least size of 1.0
  // keeps a margin around a design that has no extent.
  if (id == 'bZmi' || id == 'bZmo')
    Zoom(id == 'bZmi' ? kZoomIn : kZoomOut);
  else if (id == 'bZms' && !m_Data.vParts.empty())
    ZoomToBox(Grown(design, std::max({design.Width(), design.Height(), 1.0}) * 0.08));
  else if (id == 'bZms' || id == 'bZmf')
    Zoom(kFit);
  else
    return false;
  return true;
}

void Preview::ShowHead(std::optional<Point> position) {
  m_Head = position;
  Redraw();
}

void Preview::OnMouseDown(const JOV_MouseEvent& event) {
  // While the head is shown, clicks choose a point on the material and no longer reach the base
  // class; those beside the material are dropped.
  if (!m_Head) return JOV_VektControlObjectPreview::OnMouseDown(event);
  const Point point = GetView().ViewToDocument({double(event.x), double(event.y)});
  if (m_Data.rcMaterial.Contains(point)) m_EventPointClicked.Fire(point);
}

void Preview::DrawOverlay(JOV_GfxContext2d& context) {
  context.Erase(GetThemeColors().desk);
  // Before the first SetData there is no machine, and only the empty desk is painted.
  if (!m_Data.machine) return;
  const JOV_VektObjectPreview view = GetView();
  const Point from = view.ViewToDocument({});
  const Point to = view.ViewToDocument({double(context.GetWidth()), double(context.GetHeight())});
  const Box sight{from.x, from.y, to.x, to.y};
  const double pixel = 1 / view.scale;
  context.Save();
  view.ApplyTo(context);
  // Clipped to slightly more than the visible part, so the rectangle stays small at high zoom and
  // the frame along a clipped side falls outside the view.
  const Box material = Intersect(m_Data.rcMaterial, Grown(sight, 2 * pixel));
  context.FillRect(material, 0xFFFFFFu);
  context.FrameRect(material, 0x909090u);
  if (sight.Touches(m_Data.machine->GetBounds())) m_Data.machine->Draw(context);
  context.AddCircle(m_Data.origin.x, m_Data.origin.y, 4 * pixel);
  context.SetColor(0xD8882A);
  context.Fill();
  if (m_Head) {
    DrawHead(context, *m_Head, pixel);
  } else {
    DrawCutOutlines(context, m_Data, sight);
  }
  context.Restore();
  if (m_Data.vParts.empty() && !m_Head) {
    const Point middle = view.DocumentToView(m_Data.rcMaterial.Center());
    context.SetFont({.dSize = 15});
    context.SetColor(0x808080);
    context.DrawTextInRect(JOV_String(kNothingToCut),
                           Grown({middle.x, middle.y, middle.x, middle.y}, 150), 1);
  }
  // Comes after Restore, in view pixels, and last, so that the rulers cover what lies beneath
  // them.
  DrawRulers(context);
}

void Preview::DrawRulers(JOV_GfxContext2d& context) const {
  constexpr double kClosestLabels = 28;  // pixels
  const ThemeColors colors = GetThemeColors();
  const JOV_VektObjectPreview view = GetView();
  const Box all = context.GetRect(), &material = m_Data.rcMaterial;
  const Point zero = view.DocumentToView({material.left, material.top});
  const Point last = view.DocumentToView({material.right, material.bottom});
  const double pitch = kDocumentUnitsPerInch * view.scale / GetUnitsPerInch(m_Data.units);
  // Steps go 1, 2, 5, 10, 20, 50 and so on until labels are at least 28 pixels apart. At 3 pixels
  // per unit, 5 gives 15 and 10 gives 30, so every tenth unit is labelled.
  long step = 1;
  for (int i = 0; double(step) * pitch < kClosestLabels; ++i)
    step = i % 3 == 1 ? step / 2 * 5 : step * 2;

  context.FillRect({0, 0, all.right, kRuler}, colors.window);
  context.FillRect({0, 0, kRuler, all.bottom}, colors.window);
  context.SetFont({.dSize = 9});
  context.SetColorAlpha(colors.text, 0.75);
  for (const bool bTop : {true, false}) {
    const double start = bTop ? zero.x : zero.y;
    const double end = bTop ? std::min(last.x, all.right) : std::min(last.y, all.bottom);
    // Counts from the material's corner, never below 0, and starts at the last multiple of the
    // step before the view: a start of -100 with 3 pixels per unit and step 10 gives 33, cut down
    // to 30. The half pixel at the end keeps rounding from losing the last label.
    for (long n = std::max(long(-start / pitch) / step * step, 0L);
         start + double(n) * pitch <= end + 0.5; n += step) {
      // The middle of a pixel, where a thin line stays sharp.
      const double at = std::floor(start + double(n) * pitch) + 0.5;
      if (at < kRuler) continue;
      const std::string label = std::to_string(n);
      context.DrawText(
          label, bTop ? Box(at - 20, 0, at + 20, kRuler - 7) : Box(0, at - 5, kRuler - 4, at + 3),
          bTop ? 1 : 2);
      bTop ? context.MoveTo(at, kRuler - 4) : context.MoveTo(kRuler - 3, at);
      bTop ? context.LineTo(at, kRuler) : context.LineTo(kRuler, at);
      context.Stroke();
    }
  }
  context.FillRect({kRuler, kRuler, all.right, kRuler + 1}, colors.divider);
  context.FillRect({kRuler, kRuler, kRuler + 1, all.bottom}, colors.divider);
}
