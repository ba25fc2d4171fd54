/*
 * Lists the color groups that the session's jobs keep, and changes them there: the pane has no
 * copy, so a row is an index into the current groups. OnCommand writes a choice, calls Changed and
 * then looks for the selected group again, since its row may be another by then. Moving a row
 * takes account of groups that go along with their neighbors.
 */
#include "cutting/ui/window/colors_pane.h"

#include "cutting/ui/form_rows.h"
#include "cutting/ui/run/cut_session.h"
#include "document/drawing/thumbnails.h"
#include "document/objects/shape.h"
#include "workspace/settings/app_settings.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kOneJob = 1296,
  kJobForEach = 1297,
  kStrokeColors = 4027,
  kFillColors = 4028,
  kNoColor = 111019,
  kPattern = 111020,
  kGradient = 111021,
  kPictures = 111022,
  kOneObject = 111023,
  kObjects = 111024,
};

using Pane = JOV_VektCutSettings2Pane_CutByColor;
using Group = JOV_VektCutByColor::CUT_COLOR;
using Box = JOV_Rect<double>;

}  // namespace

JOV_String GetColorName(const Group& group) {
  switch (group.nKind) {
    case Group::kColor:
      return FormatColorHex(group.Color.GetPacked());
    case Group::kNoColor:
      return JOV_String(kNoColor);
    case Group::kPattern:
      return JOV_String(kPattern);
    case Group::kGradient:
      return JOV_String(kGradient);
    default:
      return JOV_String(kPictures);
  }
}

void DrawColorSwatch(const Group& group, JOV_GfxContext2d& context, const Box& cell) {
  if (group.nKind == Group::kColor) return context.FillRect(cell, group.Color);
  // A group without objects has nothing to take a sample from and ends in the diagonal line, like
  // one without a color.
  if (group.nKind != Group::kNoColor && !group.vObjects.empty()) {
    // The middle of a picture, or what the gradient or the pattern makes of a square.
    JOV_VektObject& object = *group.vObjects[0];
    const Box box = object.GetBounds();
    // A quarter of the shorter side each way from the center: a box of 40 by 20 gives 5, so a
    // square of 10 by 10.
    const double half = std::min(box.Width(), box.Height()) / 4;
    const auto [x, y] = box.Center();
    const Box square(x - half, y - half, x + half, y + half);
    JOV_VektObjectShape filled;
    filled.GetOwnPaths().AddRect(square);
    filled.SetStrokeType(StrokeType::kNone);
    object.GetAppearance().ApplyFillTo(filled);
    return DrawTileInRect({group.nKind == Group::kImages ? &object : &filled}, square, context,
                          cell, 0);
  }
  context.MoveTo(cell.left, cell.top);
  context.LineTo(cell.right, cell.bottom);
  context.SetColor(0x0000FF);
  context.Stroke();
}

void Pane::InitControls() {
  // The order matters: OnCommand takes place 0 as a job for each color, and stores the place in
  // the second list as the color source itself.
  FillList(m_Jobs, {kJobForEach, kOneJob});
  FillList(m_ColorSource, {kFillColors, kStrokeColors});
}

void Pane::UpdateControls() {
  const auto& colors = m_Session.jobs.GetColorGroups();
  const bool bEach = m_Session.workspace.GetSettings().cutcolor_j == 1;
  m_Jobs.SetCurSel(bEach ? 0 : 1);
  ShowView(*this, 'lOrd', bEach);  // in one job they have no order
  ShowView(*this, 'lUnt', !bEach);
  m_ColorSource.SetCurSel(colors.UsesStrokeColors());
  m_All.SetCheck(colors.CountEnabled() == colors.GetGroups().size());
  m_List.ItemsChanged();
}

bool Pane::OnCommand(long id) {
  JOV_VektAppSettings& choices = m_Session.workspace.GetSettings();
  auto& colors = m_Session.jobs.GetColorGroups();
  if (id == 'mCtC') choices.cutcolor_j = m_Jobs.GetCurSel() == 0;
  if (id == 'mCtU') choices.cutcolor_c = int(m_ColorSource.GetCurSel());
  if (id == 'cCha')
    for (Group& group : colors.GetGroups()) group.bEnabled = m_All.GetCheck();
  // The rows follow the order of the jobs, and the chosen one with them.
  const auto identify = [this](const Group& group) {
    // The source of the first object and the color tell a group from others, so it must have an
    // object.
    return std::pair(m_Session.jobs.GetSource(group.vObjects[0]), group.Color.GetPacked());
  };
  const long row = m_List.GetSelectedItem();
  if (row < 0) return Changed();
  // Kept as a key, because a reference to the group might not survive Changed.
  const auto chosen = identify(colors.GetGroups()[row]);
  Changed();
  m_List.SelectItem(std::ranges::find(colors.GetGroups(), chosen, identify) -
                    colors.GetGroups().begin());
  return true;
}

long Pane::CountRows() const { return std::ssize(m_Session.jobs.GetColorGroups().GetGroups()); }

CutGroupList::Row Pane::GetRow(long row) const {
  // The callbacks below hold a reference to this group, so the row may be drawn only until the
  // groups are rebuilt.
  const Group& group = m_Session.jobs.GetColorGroups().GetGroups()[row];
  const int count = int(group.vObjects.size());
  return {group.bEnabled, GetColorName(group),
          FormatString(count == 1 ? kOneObject : kObjects, count),
          [&group](JOV_GfxContext2d& context, const Box& cell) {
            DrawObjectsInRect(group.vObjects, context, cell);
          },
          [&group](JOV_GfxContext2d& context, const Box& cell) {
            DrawColorSwatch(group, context, cell);
          }};
}

void Pane::ToggleRow(long row) {
  m_Session.jobs.GetColorGroups().GetGroups()[row].bEnabled ^= true;
}

long Pane::MoveRow(long from, long to) {
  auto& colors = m_Session.jobs.GetColorGroups();
  const auto goesAlong = [&groups = colors.GetGroups()](long row) {
    // Places before the first and after the last row count as not going along, which ends the
    // search below.
    return row >= 0 && row < std::ssize(groups) && groups[row].bGoesAlong;
  };
  // A card that is moved past lines which go along with it, or with the next, passes a card, too.
  if (!goesAlong(from) && to != from && to != from + 1) {
    // With a card at 0, a line that goes along at 1 and a card at 2, moving 2 to 1 goes on to 0,
    // past the other card. Downwards the card is put in front of the given place, hence card + 1.
    const long step = to < from ? -1 : 1;
    long card = from + step;
    while (goesAlong(card)) card += step;
    to = to < from ? std::min(to, std::max(card, 0L))
                   : std::max(to, std::min(card + 1, CountRows()));
  }
  return colors.MoveGroup(from, to) ? GetPlaceAfterMove(from, to) : from;
}
