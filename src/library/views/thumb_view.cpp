/*
 * Draws library entries as a grid of tiles or as a list, and turns mouse actions into selecting,
 * using, dragging or a menu. The base class asks for the item sizes and calls DrawItem, which sets
 * the text and leaves the tile to DrawPicture. A press is remembered in m_Press until it ends
 * either as a drag or, on release, as a use of the selected entry. Whichever comes first clears
 * it, so one press can't do both.
 */
#include "library/views/thumb_view.h"

#include <cmath>
#include <numbers>

#include "foundation/localized_text.h"
#include "graphics/gfx_context2d.h"
#include "graphics/shortened_text.h"
#include "ui/file_drag.h"
#include "workspace/settings/app_folders.h"

namespace {

using View = JOV_VektControlMyLibraryThumbView;

constexpr long kCellWidth = 92;
constexpr long kCellHeight = 108;
constexpr long kRowHeight = 40;
// Designs are mostly dark and made for light material, so the tiles stay light on a dark desktop.
constexpr uint32_t kTileColor = 0xF7F5F4;
constexpr uint32_t kPlaceholderColor = 0xB0AAA6;
constexpr uint32_t kStarColor = 0x1FB5F5;

// Ten corners, 36 degrees apart, alternate between the full radius and half of it, which gives
// five points. Corner 0 lies straight above the center.
void DrawStar(JOV_GfxContext2d& context, JOV_Point<double> center, double radius) {
  for (int corner = 0; corner < 10; ++corner) {
    const double angle = corner * std::numbers::pi / 5, reach = corner % 2 ? radius / 2 : radius;
    const double x = center.x + reach * std::sin(angle), y = center.y - reach * std::cos(angle);
    corner ? context.LineTo(x, y) : context.MoveTo(x, y);
  }
  context.ClosePath();
  context.SetColor(kStarColor);
  // The white outline below is drawn along the same path, so the fill has to keep it.
  context.Fill(true);
  context.SetColor(0xFFFFFF);
  context.SetLineWidth(1);
  context.Stroke();
}

}  // namespace

void View::SetEntries(JOV_VektMyLibraryManager::Entries entries, const JOV_String& advice) {
  // Held as a copy, because the vector it comes from is replaced in the next line.
  const Entry selected = GetSelectedEntry();
  m_vEntries = std::move(entries);
  m_sAdvice = advice;
  ItemsChanged();
  if (!selected || selected == GetSelectedEntry()) return;
  // The new list may hold other objects for the same files, so the former selection is found again
  // by its key.
  const auto found = std::ranges::find(m_vEntries, selected->GetKey(), &JOV_VektFileEntry::GetKey);
  SelectItem(found - m_vEntries.begin());
}

View::Entry View::GetSelectedEntry() const {
  return GetSelectedItem() < 0 ? nullptr : m_vEntries[size_t(GetSelectedItem())];
}

void View::SelectFile(const JOV_Path& file) {
  SelectItem(std::ranges::find(m_vEntries, file.GetPathText(), &JOV_VektFileEntry::path) -
             m_vEntries.begin());
}

void View::ShowAsList(bool bList) {
  m_bList = bList;
  ItemsChanged();
  SelectItem(GetSelectedItem());
}

long View::GetItemHeight() const { return m_bList ? kRowHeight : kCellHeight; }

// At a width of 300 there is room for 300 / 92 = 3 columns, each 100 wide. A view narrower than
// one cell still counts one column, and the cell keeps its 92.
long View::GetItemWidth() const {
  // The cells share what is left over at the right.
  return m_bList ? 0 : std::max(GetWidth() / std::max(GetWidth() / kCellWidth, 1L), kCellWidth);
}

void View::Render(JOV_GfxContext2d& context) {
  // Wishes left from the last drawing are dropped first; DrawPicture then asks again for the
  // entries that are drawn now.
  m_Library.GetThumbnails().ForgetWishes();
  JOV_ControlItemView::Render(context);
}

void View::DrawPicture(JOV_GfxContext2d& context, const Entry& entry,
                       const JOV_Rect<double>& tile) {
  context.FillRoundRect(tile, kTileColor, 6);
  const JOV_Image* image = m_Library.GetThumbnails().Get(entry);
  const JOV_Point<double> middle = tile.Center();
  // No image at all leaves the tile bare, while an image that is there but empty gets the question
  // mark.
  if (image && image->IsEmpty()) {
    context.SetFont({.dSize = tile.Height() / 2, .bBold = true});
    context.SetColor(kPlaceholderColor);
    context.DrawTextInRect("?", tile, 1);
  } else if (image) {
    // The scale is for half the picture, as it is measured from the middle. In a tile of 80, a
    // picture of 200 by 100 gets dx 34.4 and dy 17.2, so its longer side fills 86 percent of the
    // tile. Smaller pictures are enlarged to the same extent.
    const double scale =
        tile.Width() * 0.43 / double(std::max(image->GetWidth(), image->GetHeight()));
    const double dx = double(image->GetWidth()) * scale, dy = double(image->GetHeight()) * scale;
    context.PaintImage(*image, {middle.x - dx, middle.y - dy, middle.x + dx, middle.y + dy});
  }
  if (!m_Library.GetMarks().Get(LibraryMarks::kFavorites, *entry).empty())
    DrawStar(context, {tile.right - 7, tile.top + 8}, 8);
}

void View::DrawItem(const QV_DRAWITEM& item) {
  JOV_GfxContext2d& context = item.context;
  const Entry& entry = m_vEntries[size_t(item.nItem)];
  const auto width = double(item.rcItem.Width());
  context.SetFont({.dSize = m_bList ? 13.0 : 11.0});
  if (m_bList) {
    constexpr double kTextLeft = 48, kDateWidth = 96, kBaseline = 25;
    // The title is shortened to end where the date's 96 begin: of a row 300 wide it gets 156.
    context.TextOut(Shorten(context, TranslateName(entry->title), width - kTextLeft - kDateWidth),
                    kTextLeft, kBaseline);
    context.DrawText(entry->GetDateText(), {0, 0, width - 8, kBaseline}, 2);
    DrawPicture(context, entry, {6, 3, 40, 37});
  } else {
    context.DrawText(Shorten(context, TranslateName(entry->title), width - 6),
                     {0, 0, width, kCellHeight - 8}, 1);
    // Rounded down so that the tile starts on a whole coordinate: a cell 101 wide gives 50 - 40 =
    // 10.
    const double left = std::floor(width / 2) - 40;
    DrawPicture(context, entry, {left, 6, left + 80, 86});
  }
}

void View::OnMouseDown(const JOV_MouseEvent& event) {
  const long item = HitTest(event.x, event.y);
  if (item < 0) return;
  // The second click of a double one would place the entry again.
  if (event.nButton == JOV_MouseEvent::kLeft && !event.bDoubleClick) m_Press = {event.x, event.y};
  // Follows the noting of the press, so that a click on the entry already selected still uses it
  // on release.
  if (item == GetSelectedItem()) return;
  SelectItem(item);
  ReportCommand();
}

void View::OnMouseMove(const JOV_MouseEvent& event) {
  if (!m_bDrags || !m_Press || !IsDragDistance(event.x - m_Press->x, event.y - m_Press->y)) return;
  // Cleared before the drag, or letting go of the button would also use the entry.
  m_Press.reset();
  const Entry entry = GetSelectedEntry();
  const JOV_Path file = entry ? entry->GetFile(JOV_VektAppFolders::GetWorkingFolder()) : JOV_Path();
  // An entry that yields no file can't be dragged, and its press has been used up all the same.
  if (!file.IsEmpty()) DragFile(*this, file, m_Library.GetThumbnails().Get(entry));
}

void View::OnMouseUp(const JOV_MouseEvent& event) {
  if (std::exchange(m_Press, {}) && GetSelectedItem() >= 0) UseItem(GetSelectedItem());
}

void View::OnContextMenu(long x, long y) {
  const long item = HitTest(x, y);
  if (item < 0) return;
  // The event carries just the point, so the selection has to tell which entry the menu is for.
  SelectItem(item);
  m_EventMenu.Fire({x, y});
}
