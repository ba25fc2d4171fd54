/*
 * Shows the position and size of the selection and applies what is typed or pressed: moving,
 * resizing, turning, flipping, nudging and aligning. UpdateControls fills the fields from the
 * selection and the settings. OnUse goes the other way, mostly through Change, which hands over
 * the selection inside an undo step. The chosen one of nine reference points is kept in the
 * settings, and both directions read it there, so the position shown and the position typed refer
 * to the same point of the box.
 */
#include <algorithm>

#include "app/sidebar/section.h"
#include "document/data.h"
#include "document/objects/seen.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/drawn_control.h"
#include "ui/theme.h"
#include "workspace/length_fields.h"
#include "workspace/settings/app_settings.h"

namespace {

enum Texts : unsigned { kTitle = 1234, kMoveStep = 4057, kSizeStep = 4059, kRotateStep = 4060 };

constexpr double kSmallestSize = 0.01;
constexpr double kSpinLimit = 99999;
constexpr double kTurn = 45;

// A button and its direction. OnUse multiplies x and y by the nudge increment: with 0.5, 'bNdu'
// moves by 0 and -0.5, as y grows downwards.
struct Nudge {
  long id;
  double x, y;
};
constexpr Nudge kNudges[] = {{'bNdl', -1, 0}, {'bNdr', 1, 0}, {'bNdu', 0, -1}, {'bNdd', 0, 1}};

struct Alignment {
  long id;
  JOV_VektSelection::Axis axis;
  JOV_VektSelection::Edge edge;
  long command;  // aligns the selection to itself
};
using enum JOV_VektSelection::Axis;
using enum JOV_VektSelection::Edge;
constexpr Alignment kAlignments[] = {
    {'sHLf', kHorizontal, kStart, 'mOlL'}, {'sHCn', kHorizontal, kCenter, 'mOlH'},
    {'sHRt', kHorizontal, kEnd, 'mOlR'},   {'sVTp', kVertical, kStart, 'mOlT'},
    {'sVCn', kVertical, kCenter, 'mOlV'},  {'sVBt', kVertical, kEnd, 'mOlB'}};

/// Nine points of a box, counted row by row, of which one is chosen.
class JOV_VektControlPropertiesPosition : public JOV_DrawnControl {
 public:
  using JOV_DrawnControl::JOV_DrawnControl;

  int GetPoint() const { return m_nPoint; }
  void SetPoint(int point) {
    // The new point is stored in either case; the comparison with the old one just saves a redraw.
    if (point != std::exchange(m_nPoint, point)) Redraw();
  }

 private:
  void Render(JOV_GfxContext2d& context) override {
    const ThemeColors theme = GetThemeColors();
    const double dx = double(context.GetWidth() / 3), dy = double(context.GetHeight() / 3);
    // The centre of a point's cell. With cells of 20 by 20, point 5 is in column 2 and row 1,
    // which gives 50 and 30.
    const auto at = [&](int point) {
      return JOV_Point<double>(std::floor(dx * (point % 3 + 0.5)),
                               std::floor(dy * (point / 3 + 0.5)));
    };
    context.SetColorAlpha(theme.text, 0.45);
    context.SetLineWidth(1);
    // Runs through the centres of the eight outer points: with cells 20 wide it starts at 10 and
    // is 40 wide, ending at 50, where the last column lies.
    context.AddRect(at(0).x + 0.5, at(0).y + 0.5, 2 * dx, 2 * dy);
    context.Stroke();
    for (int point = 0; point < 9; ++point) {
      const bool chosen = point == m_nPoint;
      context.AddCircle(at(point).x + 0.5, at(point).y + 0.5, chosen ? 5 : 3);
      context.SetColor(chosen ? theme.accent : theme.field);
      context.Fill(true);
      context.SetColorAlpha(theme.text, 0.6);
      context.Stroke();
    }
  }

  void OnMouseDown(const JOV_MouseEvent& event) override {
    // Finds the third that was hit: in a width of 90, x = 65 gives 195 / 90 = 2, the last column.
    // The lower bound of 1 keeps a control without any size from dividing by zero.
    Choose(event.x * 3 / std::max(GetWidth(), 1L), event.y * 3 / std::max(GetHeight(), 1L));
  }

  bool OnKeyDown(const JOV_KeyEvent& event) override {
    const auto [dx, dy] = event.GetArrow();
    // Column and row are moved apart, so Right at the end of a row stays there and doesn't run on
    // into the next. Keys other than arrows are left to others by returning false.
    if (dx || dy) Choose(m_nPoint % 3 + dx, m_nPoint / 3 + dy);
    return dx || dy;
  }

  // Takes columns and rows beyond the grid and brings them back to 0 to 2. The command is reported
  // even if the point stays the same.
  void Choose(long column, long row) {
    SetPoint(int(std::clamp(row, 0L, 2L) * 3 + std::clamp(column, 0L, 2L)));
    ReportCommand();
  }

  int m_nPoint = 0;
};

/// Where the selection lies and how large it is.
class JOV_VektPropertiesSectionUI4PosSize : public JOV_VektPropertiesSectionUI4 {
 public:
  // Settings are among the changes followed, because the reference point and the alignment target
  // shown here come from them.
  explicit JOV_VektPropertiesSectionUI4PosSize(Workspace& workspace)
      : JOV_VektPropertiesSectionUI4(
            workspace, Workspace::kObjects | Workspace::kSelection | Workspace::kSettings) {}

 private:
  void InitControls() override;
  void UpdateControls() override;
  void OnUse(long id) override;

  // Needs a current document. OnCommand checks for one before OnUse, and UpdateControls gets here
  // only with a selection.
  DocumentUnits GetUnits() const { return GetWorkspace().GetCurrentData()->GetUnits(); }
  JOV_Point<double> GetReferencePosition(const JOV_Rect<double>& box) const;
  void ApplyPosition(bool across);
  void ApplySize(bool across);

  JOV_ControlEditBoxMeasure m_X{this, 'ePsx'};
  JOV_ControlEditBoxMeasure m_Y{this, 'ePsy'};
  JOV_ControlEditBoxMeasure m_Width{this, 'ePsw'};
  JOV_ControlEditBoxMeasure m_Height{this, 'ePsh'};
  JOV_ControlCheckBox m_KeepProportions{this, 'cRat'};
  JOV_ControlDropList m_AlignTo{this, 'mAlp'};
  JOV_VektControlPropertiesPosition m_Reference{this, 'uPsa'};
};

using PositionSection = JOV_VektPropertiesSectionUI4PosSize;

void PositionSection::InitControls() {
  for (JOV_ControlEditBoxMeasure* field : {&m_X, &m_Y}) {
    field->SetFilter(JOV_ControlEditBox::kSignedDecimal);
    field->AttachSpinner(-kSpinLimit, kSpinLimit, 0.25);
  }
  for (JOV_ControlEditBoxMeasure* field : {&m_Width, &m_Height})
    field->AttachSpinner(0.1, kSpinLimit, 0.25);
}

JOV_Point<double> PositionSection::GetReferencePosition(const JOV_Rect<double>& box) const {
  // Point 5 gives column 2 and row 1: the right edge, halfway down. Multiplying by the width
  // before halving matters, since 1 / 2 in whole numbers would be 0 and put the middle column on
  // the left edge.
  const int point = GetWorkspace().GetSettings().m_nReferencePoint;
  return {box.left + box.Width() * (point % 3) / 2, box.top + box.Height() * (point / 3) / 2};
}

void PositionSection::UpdateControls() {
  const JOV_VektAppSettings& settings = GetWorkspace().GetSettings();
  const JOV_VektSelection* selection = GetSelected();
  Enable(selection);
  // The reference point is a setting and not part of the selection, so it can be chosen with
  // nothing selected. This has to follow the Enable for the whole section.
  m_Reference.Enable(true);
  m_Reference.SetPoint(settings.m_nReferencePoint);
  // Entry 0 aligns to the page, entry 1 to the selection itself; OnUse reads the list by the same
  // order.
  m_AlignTo.SetCurSel(settings.m_bAlignToPage ? 0 : 1);
  if (!selection) {
    // No value empties the fields, where a 0 would look like a real position.
    for (JOV_ControlEditBox* field : {&m_X, &m_Y, &m_Width, &m_Height}) ShowNumber(*field, {}, 3);
    return;
  }

  const JOV_Rect<double> box = selection->GetBoundsInUnits();
  const JOV_Point<double> position = GetReferencePosition(box);
  ShowLength(m_X, GetUnits(), position.x, 3);
  ShowLength(m_Y, GetUnits(), position.y, 3);
  ShowLength(m_Width, GetUnits(), box.Width(), 3);
  ShowLength(m_Height, GetUnits(), box.Height(), 3);
  bool keep = false;
  const bool same =
      selection->GetCommon(&JOV_VektObject::GetKeepAspectRatio, keep) == Common::kSame;
  // Objects that differ show the mixed state, which ApplySize treats like a tick.
  ShowCheck(m_KeepProportions, same ? std::optional(keep) : std::nullopt);
}

void PositionSection::ApplyPosition(bool across) {
  Change(kMoveStep, [&](JOV_VektSelection& selection) {
    // Measured inside the callback, after Change has ended the tool's action, so that it is the
    // box as that left it.
    const JOV_Point<double> from = GetReferencePosition(selection.GetBoundsInUnits());
    // Only one coordinate is read from a field; the other keeps its start and adds no movement.
    // For a box from 10 to 50 with the middle column chosen, x starts at 30, and a 50 read from
    // the field moves it by 20.
    JOV_Point<double> to = from;
    ReadLength(across ? m_X : m_Y, GetUnits(), across ? to.x : to.y);
    if (to != from) selection.Move(to.x - from.x, to.y - from.y);
  });
}

void PositionSection::ApplySize(bool across) {
  Change(kSizeStep, [&](JOV_VektSelection& selection) {
    JOV_Point<double> size = selection.GetSize();
    double& side = across ? size.x : size.y;
    // Leaves the callback alone; Change still goes on to its Commit.
    if (!ReadLength(across ? m_Width : m_Height, GetUnits(), side)) return;
    // Zero and negative sizes both become 0.01, so a typed -5 doesn't mirror the objects or
    // flatten them to nothing.
    if (side <= 0) side = kSmallestSize;
    // Using a field without altering its value scales nothing.
    if (size != selection.GetSize())
      selection.SetSize(m_KeepProportions.GetCheckState() != JOV_ControlCheckBox::kOff,
                        GetWorkspace().GetSettings().scale_stroke, size.x, size.y);
  });
}

void PositionSection::OnUse(long id) {
  Workspace& workspace = GetWorkspace();
  JOV_VektAppSettings& settings = workspace.GetSettings();
  switch (id) {
    case 'ePsx':
    case 'ePsy':
      return ApplyPosition(id == 'ePsx');
    case 'ePsw':
    case 'ePsh':
      return ApplySize(id == 'ePsw');
    case 'bRcw':
    case 'bRcc':
      return Change(kRotateStep, [angle = id == 'bRcw' ? -kTurn : kTurn](JOV_VektSelection& all) {
        all.Rotate(angle, angle, all.GetCenter());
      });
    case 'bFlh':
    case 'bFlv':
      workspace.Run(id == 'bFlh' ? 'mOth' : 'mOtv');
      return;
    case 'cRat':
      // Set without Change, so this case opens no undo step of its own and has to announce the
      // change itself.
      workspace.GetSelection()->Set(&JOV_VektObject::SetKeepAspectRatio,
                                    m_KeepProportions.GetCheck());
      return workspace.MarkChanged(Workspace::kSelection);
    case 'uPsa':
      // Nothing moves. OnCommand calls UpdateControls afterwards, which shows X and Y for the new
      // point.
      settings.m_nReferencePoint = m_Reference.GetPoint();
      return;
    case 'mAlp':
      settings.m_bAlignToPage = m_AlignTo.GetCurSel() == 0;
      return;
  }
  // Ids that the switch didn't return for are looked up in the two tables; one found in neither
  // does nothing.
  for (const Nudge& nudge : kNudges)
    if (id == nudge.id)
      Change(kMoveStep, [&](JOV_VektSelection& all) {
        all.Move(nudge.x * settings.nudge_increment, nudge.y * settings.nudge_increment);
      });
  // Aligning to the selection itself is left to a workspace command, aligning to the page is done
  // here against the cut area. The else is also reached for ids that don't match, hence the second
  // comparison.
  for (const Alignment& alignment : kAlignments)
    if (id == alignment.id && !settings.m_bAlignToPage)
      workspace.Run(alignment.command);
    else if (id == alignment.id)
      Change(kMoveStep, [&](JOV_VektSelection& all) {
        all.Align(alignment.axis, alignment.edge, workspace.GetCurrentData()->GetCutAreaOriented());
      });
}

const SectionRow kRow({.type = SectionType::kPosition,
                       .icon = "prop_move",
                       .title = kTitle,
                       .form = "JOVNS_VektPropPosSizeViewController",
                       .make = Make<PositionSection>});

}  // namespace
