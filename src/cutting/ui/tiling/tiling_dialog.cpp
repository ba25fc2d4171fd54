#include "cutting/ui/tiling/tiling_dialog.h"

#include <cmath>

#include "cutting/ui/form_rows.h"
#include "document/data.h"
#include "document/objects/clip_area.h"
#include "document/objects/group.h"
#include "document/operations/crop.h"
#include "document/operations/results.h"
#include "document/pages/page.h"
#include "document/pages/page_tiles.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "ui/dialogs/message_box.h"
#include "workspace/length_fields.h"
#include "workspace/tables/command_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kEven = 1149,
  kFixedWidth = 1150,
  kFixedHeight = 1151,
  kProgram = 10000,
  kTile = 111014,
  kTilesToPages = 111035,
  kNothingToDivide = 111038,
  kCustom = 111046,
  kSizes = 126206,
};

using Dialog = JOV_VektTilingDialog;
using Preview = JOV_VektControlTilePreview;
using Type = JOV_VektTilingData::Type;
using Box = JOV_Rect<double>;

constexpr double kSmallestTile = 0.1, kLargestTile = 500, kLargestOverlap = 100;  // inches

/// A frame would leave out the stones on its edge, and an outline open whose piece wouldn't come
/// off the sheet then.
bool HasToBeCropped(const JOV_VektObject& leaf, bool isWhole) {
  if (leaf.GetRhinestoneSettings()) return true;
  const CutAction work = leaf.GetAppearance().GetLineType().work;
  const bool isLine = work == CutAction::kDraw || IsFold(work) || leaf.GetDashSettings() ||
                      (leaf.GetAttachment() && !leaf.GetLatticeSettings());
  return isWhole && !isLine && leaf.GetAppearance().fillType == FillType::kNone;
}

/// A copy of what lies in a tile; null for nothing.
ObjectPointer CopyTile(const JOV_VektObject& object, const Box& area) {
  const Box box = Unite(object.GetBounds(), object.GetOutputBounds());
  const bool isGroup = object.IsContainer() && !IsLettering(object);
  const std::optional<Box> room = isGroup ? std::optional(area) : GetRoomInTile(area, box);
  if (!room || !area.Touches(box)) return nullptr;
  if (room->Contains(box)) return object.Clone();
  ObjectPointer part;
  if (isGroup) {
    part = MakeHolder(object, object.IsLayer());
    for (const auto& child : object.GetChildren())
      if (ObjectPointer copy = IsClipFrame(*child) ? child->Clone() : CopyTile(*child, area))
        part->AddChild(std::move(copy));
    if (part->GetChildren().empty()) return nullptr;
    if (!GetClipFrame(object)) return part;
    part->SetClipType(object.GetClipType());
    // The frame may be cut where nothing is seen in it.
    if (part->GetChildren().size() == 1) part = object.Clone();
  } else if (const bool isWhole = ClipArea::Around(object).Judge(box) == ClipArea::kSeen;
             std::ranges::any_of(GetLeaves(object, kCollectAll), [isWhole](const auto* leaf) {
               return HasToBeCropped(*leaf, isWhole);
             })) {
    return JOV_VektObjectUtilsCrop::CropToRect(object, JOV_VektObjectUtilsCrop::kPieces, *room);
  } else {
    part = object.Clone();
  }
  JOV_VektPathList frame;
  part = PutIntoFrame(std::move(part), {*frame.AddRect(*room)});
  return part->GetOutputBounds() != Box{} ? std::move(part) : nullptr;
}

/// By which the user sees how many tiles it takes. The overlap counts only where there is a seam.
JOV_String CompareWithMat(const JOV_VektTilingData& tiling, const JOV_VektData& document) {
  JOV_Point<double> largest;
  for (const JOV_VektTilingData::Tile& tile : tiling.GetTiles()) {
    const Box box = tiling.GetDrawnPart(tiling.GetTileCutRect(tile));
    largest = {std::max(largest.x, box.Width()), std::max(largest.y, box.Height())};
  }
  const auto format = [&](JOV_Point<double> inches) {
    return FormatSize(inches.x, inches.y, document.GetUnits(), "×");
  };
  return FormatString(kSizes, format(largest * (1 / kDocumentUnitsPerInch)).GetString(),
                      format(document.GetMatSizeOriented()).GetString());
}

const CommandRows kCommands{{.code = 'mOTl', .run = [](Workspace& workspace) {
                               Dialog(workspace).Run(workspace.GetOwner());
                             }}};

}  // namespace

// The preview

JOV_Point<int64_t> Preview::ToPage(const JOV_MouseEvent& event) const {
  const JOV_Point<double> point = GetView().ViewToDocument({double(event.x), double(event.y)});
  return {std::llround(point.x), std::llround(point.y)};
}

std::optional<JOV_VektTilingSeam> Preview::FindSeam(const JOV_MouseEvent& event) const {
  constexpr double kReach = 4;  // pixels
  return FindSeamAt(m_Tiling, ToPage(event), TakesWholeLines(),
                    std::llround(kReach / GetView().scale));
}

void Preview::OnMouseDown(const JOV_MouseEvent& event) {
  if (event.nButton != JOV_MouseEvent::kLeft) return;
  m_Seam = FindSeam(event);
  m_bMoved = false;
  if (m_Seam || nTool != kRemove) {
    m_Pointer = m_Press = {double(event.x), double(event.y)};
    Redraw();
  } else if (DeleteTile(m_Tiling, ToPage(event))) {
    ReportCommand();
  }
}

void Preview::OnMouseMove(const JOV_MouseEvent& event) {
  if (m_Pointer) {
    m_Pointer = {double(event.x), double(event.y)};
    m_bMoved |= !IsNear(*m_Pointer, m_Press, 3);  // a click is never quite still
    JOV_VektTilingData dropped = m_Tiling;
    Drop(dropped, event);
    m_EventDragged.Fire(dropped);
    return Redraw();
  }
  const auto seam = FindSeam(event);
  SetCursor({!seam                  ? JOV_Cursor::kArrow
             : seam->IsHorizontal() ? JOV_Cursor::kResizeUpDown
                                    : JOV_Cursor::kResizeLeftRight});
}

void Preview::OnMouseUp(const JOV_MouseEvent& event) {
  if (!std::exchange(m_Pointer, {})) return;
  Drop(m_Tiling, event);
  ReportCommand();
}

void Preview::Drop(JOV_VektTilingData& tiling, const JOV_MouseEvent& event) const {
  if (!m_Seam)
    SplitTiles(tiling, ToPage(event), nTool < kDown, TakesWholeLines());
  else if (m_bMoved)
    MoveSeam(tiling, *m_Seam, ToPage(event));
}

void Preview::DrawOverlay(JOV_GfxContext2d& context) {
  if (!m_Pointer) return;
  const auto [x, y] = *m_Pointer;
  const Box all = context.GetRect();
  const bool bHorizontal = m_Seam ? m_Seam->IsHorizontal() : nTool < kDown;
  context.FillRect(bHorizontal ? Box(0, y, all.right, y + 1) : Box(x, 0, x + 1, all.bottom),
                   0xD06010u);
}

// The window

Dialog::JOV_VektTilingDialog(Workspace& workspace)
    : m_Workspace(workspace),
      m_Page(*workspace.GetCurrentPage()),
      m_Tiling(m_Page.GetTilingData()) {
  FitTilesToPage(m_Tiling, m_Page);
}

void Dialog::Run(JOV_Dialog* owner) {
  if (DoModal(kForm, owner) == 'bExp') m_Workspace.Run('mExT');
}

void Dialog::InitControls() {
  const double factor = GetUnitsPerInch(m_Page.GetData()->GetUnits());
  const double step = factor > 10 ? 1 : factor > 1 ? 0.5 : 0.1;
  for (Side& side : m_Sides) {
    FillList(side.type, {kEven, &side == m_Sides ? kFixedWidth : kFixedHeight, kCustom});
    side.count.SetFilter(JOV_ControlEditBox::kInteger);
    side.count.AttachSpinner(1, JOV_VektTilingData::kMostPerSide);
    side.size.AttachSpinner(kSmallestTile * factor, kLargestTile * factor, step);
    side.overlap.AttachSpinner(0, kLargestOverlap * factor, step);
  }
  std::vector<JOV_VektObject*> objects;
  for (const auto& object : m_Page.GetRoot().GetChildren()) objects.push_back(object.get());
  m_Preview.SetLook(Preview::Look::Artwork(objects));
  m_Preview.SetObjects(objects);
  m_Preview.m_EventDragged.Attach([this](const JOV_VektTilingData& dropped) {
    m_Sizes.SetText(CompareWithMat(dropped, *m_Page.GetData()));
  });
}

void Dialog::UpdateControls() {
  const DocumentUnits units = m_Page.GetData()->GetUnits();
  for (Side& side : m_Sides) {
    const JOV_VektTilingData::Division& division = (m_Tiling.*side.get)();
    side.type.SetCurSel(long(division.type));
    side.count.SetInt(division.nEven);
    side.count.Show(division.type != Type::kFixed);
    side.count.Enable(division.type == Type::kEven);
    ShowLength(side.size, units, division.dFixed, GetDecimals(units));
    ShowView(*this, side.size.GetId(), division.type == Type::kFixed);
    side.overlaps.SetCheck(division.bOverlap);
    ShowLength(side.overlap, units, division.dOverlap, GetDecimals(units));
    side.overlap.Enable(division.bOverlap);
  }
  for (int tool = 0; tool < std::ssize(m_Tools); ++tool)
    m_Tools[tool].SetCheck(tool == m_Preview.nTool);
  m_Preview.SetTilingData(&m_Tiling);
  m_Sizes.SetText(CompareWithMat(m_Tiling, *m_Page.GetData()));
}

void Dialog::OnEditEnd(long id) {
  const double perInch = GetUnitsPerInch(m_Page.GetData()->GetUnits());
  const auto read = [id](const JOV_ControlEditBox& field, auto& value, double min, double max,
                         double factor = 1) {
    if (id != field.GetId()) return;
    if (const auto typed = ReadWithin(field, min, max, factor)) value = *typed;
  };
  for (Side& side : m_Sides) {
    JOV_VektTilingData::Division division = (m_Tiling.*side.get)();
    read(side.size, division.dFixed, kSmallestTile, kLargestTile, perInch);
    read(side.overlap, division.dOverlap, 0, kLargestOverlap, perInch);
    read(side.count, division.nEven, 1, JOV_VektTilingData::kMostPerSide);
    (m_Tiling.*side.set)(division);
  }
  UpdateControls();
}

bool Dialog::OnCommand(long id) {
  if (id == 'ok  ' || id == 'not!') return false;
  if ((id == 'bExp' && UpdateData()) || (id == 'bPag' && MakePages())) {
    EndModal(id);
    return true;
  }
  for (int tool = 0; tool < std::ssize(m_Tools); ++tool)
    if (id == m_Tools[tool].GetId()) m_Preview.nTool = Preview::Tool(tool);
  for (Side& side : m_Sides) {
    JOV_VektTilingData::Division division = (m_Tiling.*side.get)();
    if (id == side.type.GetId()) division.type = Type(side.type.GetCurSel());
    if (id == side.overlaps.GetId()) division.bOverlap = side.overlaps.GetCheck();
    if (id == 'bRst') division.type = Type::kEven, division.nEven = 1;
    // Choosing to go on by hand keeps the tiles.
    if (division.type == Type::kCustom) m_Tiling.MarkCustom(&side == m_Sides, &side != m_Sides);
    (m_Tiling.*side.set)(division);
  }
  if (id == 'bRst') {
    m_Tiling.ClearTiles();
    FitTilesToPage(m_Tiling, m_Page);
  }
  UpdateControls();
  return true;
}

bool Dialog::UpdateData() {
  if (std::exchange(m_Page.GetTilingData(), m_Tiling) != m_Tiling)
    m_Workspace.MarkChanged(Workspace::kPages);
  return true;
}

bool Dialog::MakePages() {
  JOV_VektData& document = *m_Page.GetData();
  const Box room = document.GetCutAreaOriented() * kDocumentUnitsPerInch;
  UndoScope step(m_Workspace, kTilesToPages);
  int count = 0;
  for (const JOV_VektTilingData::Tile& tile : m_Tiling.GetTiles()) {
    const JOV_Rect<int64_t> cut = m_Tiling.GetTileCutRect(tile);
    const Box area = cut, drawn = m_Tiling.GetDrawnPart(cut);
    // One that reaches out of what can be cut goes to the corner of that.
    const auto way = room.Contains(drawn)
                         ? Matrix3x3()
                         : Matrix3x3::Translation(room.left - drawn.left, room.top - drawn.top);
    JOV_VektPage* page = nullptr;
    for (const auto& object : m_Page.GetRoot().GetChildren()) {
      ObjectPointer part = CopyTile(*object, area);
      if (!part) continue;
      part->TransformPaths(way);
      if (!page) {
        page = &document.AppendNewPage();
        page->SetName(FormatString(kTile, ++count));
      }
      page->AddObject(std::move(part));
    }
  }
  document.SetCurrentPage(&m_Page);
  step.Commit();
  if (count == 0) JOV_MessageBox(this, kProgram, kNothingToDivide);
  return count > 0;
}
