#include "app/sidebar/layers/layer_list.h"

#include <algorithm>
#include <array>

#include "app/frame/command_menus.h"
#include "app/sidebar/appearance/swatches.h"
#include "app/sidebar/layers/layer_commands.h"
#include "app/sidebar/side_bar.h"
#include "document/drawing/draw_flags.h"
#include "document/drawing/ground.h"
#include "document/objects/shown_name.h"
#include "document/pages/page.h"
#include "graphics/shortened_text.h"
#include "imaging/icon.h"
#include "ui/theme.h"
#include "workspace/undo/undo_manager.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

namespace {

enum Texts : unsigned {
  kNameColumn = 1239,
  kMoveStep = 4064,
  kLayerColorStep = 112023,
  kNothingYet = 112024,
};

using LayerList = JOV_VektControlLayers;
using Object = JOV_VektObject;

// The columns, from the left. What follows the colour is indented.
constexpr long kLockLeft = 24;
constexpr long kColorLeft = 46;
constexpr long kTreeLeft = 58;
constexpr long kIndent = 16;
constexpr long kArrowWidth = 16;
constexpr long kThumbnailSize = 26;
constexpr long kIconSize = 16;

constexpr long kDragThreshold = 6;
constexpr int kScrollMilliseconds = 80;
constexpr int kRenewMilliseconds = 200;
constexpr size_t kMostThumbnails = 500;

JOV_FontDescription GetFont() { return {.dSize = GetLetterSize(13, 17)}; }

void DrawPicture(JOV_GfxContext2d& context, const char* name, double x, double middle) {
  JOV_Icon icon;
  icon.LoadFile(name);
  context.DrawIcon(icon,
                   JOV_Rect<double>(0, -kIconSize / 2, kIconSize, kIconSize / 2).Moved(x, middle));
}

const char* GetKindPicture(const Object& object) {
  if (object.IsLayer()) return object.IsExpanded() ? "layer_folder_open" : "layer_folder";
  if (object.IsGroupKind()) return "layer_folderG";
  if (object.GetKind() == Object::kGroupPath) return "layer_textpath";
  if (object.IsTextGroup()) return "layer_text";
  return object.GetKind() == Object::kImage ? "layer_image" : "layer_shape";
}

bool HoldsSelected(const Object& group, const JOV_VektSelection& selection) {
  return std::ranges::any_of(selection.GetObjects(), [&](const Object* object) {
    while (object && object != &group) object = object->GetParent();
    return object;
  });
}

void DrawArrow(JOV_GfxContext2d& context, double x, double y, bool expanded) {
  context.Save();
  context.Translate(x, y);
  if (expanded) context.Rotate(90);
  context.SetLineWidth(1.5);
  context.MoveTo(-2, -4);
  context.LineTo(2, 0);
  context.LineTo(-2, 4);
  context.Stroke();
  context.Restore();
}

bool IsEmptyLayer(const Object& object) { return object.IsLayer() && object.GetChildren().empty(); }

bool Extends(unsigned modifiers) { return modifiers & (kModifierShift | kModifierControl); }

/// Who works in the list doesn't want another section to open above it.
void ClearSelection(Workspace& workspace) {
  workspace.GetSelection()->Clear();
  if (auto* bar = JOV_VektPropSideBarUI::Find(workspace)) bar->KeepOpenSections();
  workspace.Notify(Workspace::kSelection);
}

}  // namespace

void JOV_VektControlLayerHeader::Render(JOV_GfxContext2d& context) {
  const double middle = double(context.GetHeight() / 2);
  DrawPicture(context, "layer_eye3", 5, middle);
  DrawPicture(context, "layer_lock2", kLockLeft + 3, middle);
  context.SetFont(GetFont());
  context.SetColorAlpha(GetThemeColors().text, 0.75);
  context.TextOut(JOV_String(kNameColumn), kTreeLeft + kArrowWidth, middle + 5);
}

void LayerList::RefreshRows() {
  const JOV_VektPage* page = m_Workspace.GetCurrentPage();
  m_List.RebuildRows(page);
  m_sAdvice = JOV_String(kNothingYet);
  if (page != std::exchange(m_pListedPage, page)) {
    m_Thumbnails.clear();
    SelectItem(0);
  }
  ItemsChanged();
}

void LayerList::OnCreate() {
  JOV_ControlItemView::OnCreate();
  HearLetter('l');
}

LayerList::Shown LayerList::GetShown() const {
  const JOV_VektPage* page = m_Workspace.GetCurrentPage();
  if (!page) return {};
  Shown shown{.selection = page->GetSelection().GetIds()};
  if (!shown.selection.empty())
    if (const Object* last = page->FindObjectById(shown.selection.back())) {
      shown.parent = last->GetParent()->GetObjectId();
      shown.place = last->GetParent()->IndexOfChild(last);
    }
  const auto& rows = page->GetRoot().GetChildren();
  if (!rows.empty() && IsEmptyLayer(*rows.back())) shown.newLayer = rows.back()->GetObjectId();
  return shown;
}

// An object in a closed group is at the group's row.
void LayerList::RevealSelection() {
  const Shown now = GetShown(), before = std::exchange(m_Shown, now);
  if (now.newLayer != before.newLayer && now.newLayer != 0) return SelectItem(0);
  if (now == before || now.selection.empty()) return;
  const JOV_VektPage* page = m_Workspace.GetCurrentPage();
  for (const Object* object = page->FindObjectById(now.selection.back()); object;
       object = object->GetParent()) {
    const auto& rows = m_List.GetRows();
    const auto row =
        std::ranges::find(rows, object->GetObjectId(), &JOV_VektControlLayersUI::Row::id);
    if (row != rows.end()) return SelectItem(row - rows.begin());
  }
}

Object* LayerList::GetRowObject(long row) const {
  return m_List.GetRowObject(m_Workspace.GetCurrentPage(), row);
}

LayerList::Part LayerList::GetPartAt(long row, long x) const {
  if (x < kLockLeft) return Part::kEye;
  if (x < kColorLeft) return Part::kLock;
  if (x < kTreeLeft) return GetRowObject(row)->IsLayer() ? Part::kName : Part::kColor;
  const long arrow = kTreeLeft + m_List.GetRows()[size_t(row)].depth * kIndent;
  const bool onArrow = x >= arrow && x < arrow + kArrowWidth && GetRowObject(row)->IsGroupKind();
  return onArrow ? Part::kArrow : Part::kName;
}

JOV_String LayerList::GetItemName(long row) const {
  Object* object = GetRowObject(row);
  return object ? GetShownName(*object) : JOV_String();
}

std::optional<bool> LayerList::IsItemTicked(long row) const {
  const Object* object = GetRowObject(row);
  return object && object->IsVisible();
}

JOV_DrawnRow LayerList::ReadRow(long row) const {
  JOV_DrawnRow read = JOV_ControlItemView::ReadRow(row);
  const Object* object = GetRowObject(row);
  read.bSelected = object && object->IsSelected();
  return read;
}

// Drawing.

void LayerList::Render(JOV_GfxContext2d& context) {
  if (m_Thumbnails.size() > kMostThumbnails) m_Thumbnails.clear();
  JOV_ControlItemView::Render(context);
  if (m_nTracking == Tracking::kDragging) DrawDropMarker(context);
}

void LayerList::DrawItem(const QV_DRAWITEM& item) {
  Object* found = GetRowObject(item.nItem);
  if (!found) return;
  const Object& object = *found;
  JOV_GfxContext2d& context = item.context;
  const ThemeColors theme = GetThemeColors();
  const JOV_Rect<double> row = item.rcItem;
  constexpr double middle = kRowHeight / 2;
  context.SetFont(GetFont());
  context.FillRect(row, theme.field);
  if (object.IsSelected() || (object.IsGroupKind() && !object.IsExpanded() &&
                              HoldsSelected(object, *m_Workspace.GetSelection())))
    context.FillRect(row, theme.accent, object.IsSelected() ? 0.3 : 0.15);
  if (item.bSelected && HasFocus()) context.FillRect({0, 0, 3, row.bottom}, theme.accent);
  context.FillRect({0, row.bottom - 1, row.right, row.bottom}, theme.divider, 0.6);

  // A dot shows where to click for what is off.
  const auto drawSwitch = [&](bool on, const char* picture, double x) {
    if (on) return DrawPicture(context, picture, x, middle);
    context.SetColorAlpha(theme.text, 0.3);
    context.AddCircle(x + kIconSize / 2, middle, 1.5);
    context.Fill();
  };
  drawSwitch(object.IsVisible(), "layer_eye3", 5);
  drawSwitch(object.IsLocked(), "layer_lock2", kLockLeft + 3);
  if (!object.IsLayer())
    context.FillRoundRect({kColorLeft + 3, 5, kTreeLeft - 3, row.bottom - 6},
                          object.GetLayerColor(), 2);

  double x = double(kTreeLeft + m_List.GetRows()[size_t(item.nItem)].depth * kIndent);
  context.SetColor(theme.text);
  if (object.IsGroupKind()) DrawArrow(context, x + kArrowWidth / 2, middle, object.IsExpanded());
  DrawThumbnail(context, object, x += kArrowWidth, 2);
  DrawPicture(context, GetKindPicture(object), x += kThumbnailSize + 6, middle);
  context.SetColorAlpha(theme.text, object.IsVisible() ? 1 : 0.55);
  x += kIconSize + 5;
  context.TextOut(Shorten(context, GetShownName(*found), row.right - x - 2), x, middle + 4);
}

// A large group takes as long to draw here as on the canvas: while it keeps changing, as in a drag,
// its old picture stays.
void LayerList::DrawThumbnail(JOV_GfxContext2d& context, const Object& object, double x, double y) {
  Thumbnail& thumbnail = m_Thumbnails[object.GetObjectId()];
  const bool stale = thumbnail.changeNumber != object.GetChangeNumber();
  if (thumbnail.pixels.GetScale() != context.GetScale() || !thumbnail.pixels.IsValid() ||
      (stale && !object.IsContainer())) {
    thumbnail.changeNumber = object.GetChangeNumber();
    thumbnail.pixels.Create(kThumbnailSize, kThumbnailSize, JOV_GfxContext2d::kRgb24,
                            context.GetScale());
    const unsigned hidden = object.IsVisible() ? 0u : kDrawHidden;
    const uint32_t ground = GetGround(std::array{&object}, hidden);
    thumbnail.pixels.Erase(ground);
    // Outlines a whole pixel wide would run together and make a blot of any lettering.
    constexpr double kFine = 2.5, kNear = 3 * kFine, kFar = (kThumbnailSize - 3) * kFine;
    thumbnail.pixels.Save();
    thumbnail.pixels.Zoom(1 / kFine, 1 / kFine);
    object.DrawScaled(thumbnail.pixels, {kNear, kNear, kFar, kFar},
                      GetArtworkFlags(ground) | hidden, nullptr, &kLineOnGrey);
    thumbnail.pixels.Restore();
  } else if (stale) {
    m_ThumbnailRenewer.Start(kRenewMilliseconds, [this] {
      m_ThumbnailRenewer.Stop();
      const JOV_VektPage* page = m_Workspace.GetCurrentPage();
      std::erase_if(m_Thumbnails, [page](const auto& kept) {
        const Object* shown = page ? page->FindObjectById(kept.first) : nullptr;
        return !shown || shown->GetChangeNumber() != kept.second.changeNumber;
      });
      Redraw();
    });
  }
  thumbnail.pixels.BlitTo(context, x, y);
  FrameSwatch(context, {x, y, x + kThumbnailSize, y + kThumbnailSize});
}

void LayerList::DrawDropMarker(JOV_GfxContext2d& context) const {
  const auto target = FindDropTarget();
  if (!target) return;
  const double x = double(kTreeLeft + kArrowWidth + target->depth * kIndent);
  const double y = std::max(double(GetItemRect(m_nDropGap).top), 1.0);
  context.FillRect({x, y - 1, double(context.GetWidth()), y + 1}, GetThemeColors().accent);
  context.AddCircle(x, y, 4);
  context.Fill();
}

// What the user does.

void LayerList::SelectObject(Object* object, bool extend) {
  JOV_VektSelection& selection = *m_Workspace.GetSelection();
  if (!extend) selection.Clear();
  if (object) selection.Add(object, extend, true);
  m_Shown = GetShown();
  m_Workspace.Notify(Workspace::kSelection);
}

void LayerList::UsePart(Part part, Object& object) {
  if (part == Part::kArrow) {
    m_Workspace.GetUndoManager()->PassOver([&] { object.SetExpanded(!object.IsExpanded()); });
    RefreshRows();
  } else if (part == Part::kColor) {
    JOV_Color color = object.GetLayerColor();
    const int64_t id = object.GetObjectId();
    if (!PickColor(GetParentDialog(), color) || !m_Workspace.GetCurrentPage()) return;
    // All in a group share its colour; a layer's objects have their own.
    Object* owner = m_Workspace.GetCurrentPage()->FindObjectById(id);
    if (!owner) return;
    while (owner->GetParent()->GetParent() && !owner->GetParent()->IsLayer())
      owner = owner->GetParent();
    UndoScope step(m_Workspace, kLayerColorStep);
    owner->SetLayerColorRecursive(color);
    step.Commit();
  } else {
    part == Part::kEye ? object.SetVisible(!object.IsVisible())
                       : object.SetLocked(!object.IsLocked());
    if (part == Part::kEye ? !object.IsVisible() : object.IsLocked()) ClearSelection(m_Workspace);
    m_Workspace.MarkChanged(Workspace::kObjects | Workspace::kSelection);
  }
}

void LayerList::OnMouseDown(const JOV_MouseEvent& event) {
  if (!m_Workspace.GetCurrentPage() || event.nButton != JOV_MouseEvent::kLeft) return;
  m_Workspace.GetWindow().EndToolAction();
  const long row = HitTest(event.x, event.y);
  Object* object = GetRowObject(row);
  if (!object) return ClearSelection(m_Workspace);

  SelectItem(row);
  if (const Part part = GetPartAt(row, event.x); part != Part::kName) return UsePart(part, *object);
  if (event.bDoubleClick && !Extends(event.nModifiers))
    return ShowLayerProperties(m_Workspace, object);

  // One of several stays among them until the release, so that all can be dragged.
  m_bJustSelected = !m_Workspace.GetSelection()->Contains(object);
  if (m_bJustSelected) SelectObject(object, Extends(event.nModifiers));
  if (!m_Workspace.GetSelection()->Contains(object)) return;
  m_nTracking = Tracking::kPressed;
  m_Pointer = {event.x, event.y};
  m_nPressX = event.x;
  m_nPressedDepth = m_List.GetRows()[size_t(row)].depth;
}

void LayerList::OnMouseMove(const JOV_MouseEvent& event) {
  if (m_nTracking == Tracking::kPressed &&
      std::max(std::abs(event.x - m_Pointer.x), std::abs(event.y - m_Pointer.y)) >=
          kDragThreshold) {
    m_nTracking = Tracking::kDragging;
    m_DragScroller.Start(kScrollMilliseconds, [this] {
      if (ScrollTowards(m_Pointer.y)) FollowDrag();
    });
  }
  if (m_nTracking != Tracking::kDragging) return;
  m_Pointer = {event.x, event.y};
  FollowDrag();
}

void LayerList::FollowDrag() {
  const long y = std::clamp(m_Pointer.y, 0L, GetHeight());
  m_nDropGap = std::min((y - GetItemRect(0).top + kRowHeight / 2 - 1) / kRowHeight, GetItemCount());
  // Right below an open group it goes into that, and else stays as deep as it is, wherever it was
  // taken by, but in no closed group, where it would be out of sight. Drawn to the side it goes
  // further in or out; into what is closed only with two steps, as a hand isn't that steady.
  long depth = m_nPressedDepth, steps = (m_Pointer.x - m_nPressX) / kIndent;
  if (const Object* above = GetRowObject(m_nDropGap - 1); above && above->IsGroupKind()) {
    const long depthAbove = m_List.GetRows()[size_t(m_nDropGap - 1)].depth;
    if (above->IsExpanded())
      depth = depthAbove + 1;
    else if (!above->IsLayer())
      depth = std::min(depth, depthAbove);
    if (!above->IsExpanded() && depth <= depthAbove && steps > 0) --steps;
  }
  m_nDropDepth = depth + steps;
  Redraw();
}

std::optional<JOV_VektControlLayersUI::DropTarget> LayerList::FindDropTarget() const {
  JOV_VektPage* page = m_Workspace.GetCurrentPage();
  const bool isBeside = m_Pointer.x < -kIndent || m_Pointer.x > GetWidth() + kIndent;
  return page && !isBeside ? m_List.FindDropTarget(*page, m_nDropGap, m_nDropDepth) : std::nullopt;
}

void LayerList::OnMouseUp(const JOV_MouseEvent& event) {
  m_DragScroller.Stop();
  const Tracking tracking = std::exchange(m_nTracking, Tracking::kIdle);
  if (tracking == Tracking::kDragging)
    DropSelection();
  else if (Object* object = GetRowObject(GetSelectedItem());
           tracking == Tracking::kPressed && object && !m_bJustSelected)
    SelectObject(object, Extends(event.nModifiers));
  Redraw();
}

void LayerList::DropSelection() {
  const auto target = FindDropTarget();
  if (!target) return;
  JOV_VektPage& page = *m_Workspace.GetCurrentPage();
  const std::vector<int64_t> ids = page.GetSelection().GetIds();
  UndoScope step(m_Workspace, kMoveStep);
  page.MoveSelectionInto(target->pContainer, target->pBelow);
  page.GetSelection().SelectIds(ids);
  step.Commit();
  m_Workspace.Notify(Workspace::kSelection);
}

void LayerList::OnContextMenu(long x, long y) {
  if (!m_Workspace.GetCurrentPage()) return;
  m_Workspace.GetWindow().EndToolAction();
  if (Object* object = GetRowObject(HitTest(x, y)); object && !object->IsSelected() && !HasFocus())
    SelectObject(object, false);
  ShowCommandMenu(m_Workspace, "IDR_MENU_LAYERS", *this, x, y);
}

void LayerList::MoveCursor(long row, bool extend) {
  SelectItem(std::clamp(row, 0L, GetItemCount() - 1));
  Object* object = GetRowObject(GetSelectedItem());
  if (!extend || (object && !object->IsSelected())) SelectObject(object, extend);
}

bool LayerList::OnKeyDown(const JOV_KeyEvent& event) {
  using enum JOV_KeyEvent::Key;
  if (event.nKey == kTab || event.nKey == kOther) return false;
  if (event.nKey == kEscape && m_nTracking == Tracking::kDragging) {
    m_nTracking = Tracking::kIdle;
    m_DragScroller.Stop();
    Redraw();
    return true;
  }
  m_Workspace.GetWindow().EndToolAction();
  const long row = std::max(GetSelectedItem(), 0L);
  Object* object = GetRowObject(row);
  if (!object) return false;
  const bool extend = event.nModifiers & kModifierShift;
  if (event.nKey == kUp || event.nKey == kDown)
    MoveCursor(row + (event.nKey == kUp ? -1 : 1), extend);
  else if (event.nKey == kHome || event.nKey == kEnd)
    MoveCursor(event.nKey == kHome ? 0 : GetItemCount(), extend);
  else if (event.nKey == (object->IsExpanded() ? kLeft : kRight) && object->IsGroupKind())
    UsePart(Part::kArrow, *object);
  else if (event.nKey == kSpace)
    UsePart(Part::kEye, *object);
  else if (event.nKey == kText && StringCompareNoCase(event.sText, "L") == 0)
    UsePart(Part::kLock, *object);
  else if (event.nKey == kReturn)
    ShowLayerProperties(m_Workspace, object);
  else
    return false;
  return true;
}
