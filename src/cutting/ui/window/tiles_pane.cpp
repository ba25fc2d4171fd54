/*
 * Lets the user switch tiling on, choose which tiles are cut and change their order. The tiling
 * data of the page is the one state behind the preview and the list: a click in either flips a
 * tile there, and UpdateControls fills both from it. Reading goes through GetTiling; EditTiling
 * also marks the workspace as changed.
 */
#include "cutting/ui/window/tiles_pane.h"

#include "cutting/ui/form_rows.h"
#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/tiling/tiling_dialog.h"
#include "document/data.h"
#include "document/drawing/thumbnails.h"
#include "document/pages/page.h"
#include "geometry/units.h"
#include "workspace/settings/app_settings.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kTile = 111014 };

using Pane = JOV_VektCutSettings2Pane_Tiles;
using Tile = JOV_VektTilingData::Tile;

}  // namespace

void JOV_VektControlCutTilePreview::OnMouseDown(const JOV_MouseEvent& event) {
  m_EventClicked.Fire(GetView().ViewToDocument({double(event.x), double(event.y)}) *
                      (1 / kDocumentUnitsPerInch));
}

const JOV_VektTilingData& Pane::GetTiling() const { return m_Session.page.GetTilingData(); }

JOV_VektTilingData& Pane::EditTiling() {
  m_Session.workspace.MarkChanged(Workspace::kView);
  return m_Session.page.GetTilingData();
}

void Pane::InitControls() {
  m_Preview.m_EventClicked.Attach([this](JOV_Point<double> point) {
    const Tile* tile = m_Session.page.GetTilingData().TileAt(point.x, point.y);
    if (!tile) return;
    // TileAt points into the array of tiles, so the distance from its start is the row in the
    // list.
    const long row = tile - GetTiling().GetTiles().data();
    ToggleRow(row);
    m_List.SelectItem(row);
    Changed();
  });
}

void Pane::UpdateControls() {
  const bool bTiles = m_Session.workspace.GetSettings().cuttiles;
  m_Use.SetCheck(bTiles);
  ShowView(*this, 'vTil', bTiles);
  if (!bTiles) return;
  // Gathered once and kept as plain pointers, so the page's objects must live as long as they are
  // drawn here.
  if (m_vObjects.empty()) {
    for (const auto& object : m_Session.page.GetRoot().GetChildren())
      m_vObjects.push_back(object.get());
    m_Preview.SetLook(JOV_VektControlCutTilePreview::Look::Artwork(m_vObjects));
    m_Preview.SetObjects(m_vObjects);
  }
  m_All.SetCheck(std::ranges::all_of(GetTiling().GetTiles(), &Tile::bActive));
  m_List.ItemsChanged();
  m_Preview.SetTilingData(&GetTiling(), m_List.GetSelectedItem());
}

std::optional<JOV_Rect<int64_t>> Pane::GetChosenTile() const {
  const long row = m_List.GetSelectedItem();
  // No row may be selected, or the selected one may be gone since the tiles were changed.
  if (row < 0 || row >= CountRows()) return {};
  return GetTiling().GetTileCutRect(GetTiling().GetTiles()[row]);
}

bool Pane::OnCommand(long id) {
  if (id == 'cTil') m_Session.workspace.GetSettings().cuttiles = m_Use.GetCheck();
  if (id == 'cCha') EditTiling().SetAllActive(m_All.GetCheck());
  if (id == 'bEdt') JOV_VektTilingDialog(m_Session.workspace).Run(this);
  return Changed();
}

long Pane::CountRows() const { return std::ssize(GetTiling().GetTiles()); }

CutGroupList::Row Pane::GetRow(long row) const {
  const Tile& tile = GetTiling().GetTiles()[row];
  // Copied for the drawing function, which runs later, when a reference to the tile may no longer
  // hold.
  const JOV_Rect<double> box = tile.rect;
  const JOV_Rect<double> drawn = GetTiling().GetDrawnPart(tile.rect) / kDocumentUnitsPerInch;
  // The number comes from the row, not from the tile: the first row is tile 1, and a move
  // renumbers.
  return {tile.bActive, FormatString(kTile, int(row + 1)),
          FormatSize(drawn.Width(), drawn.Height(), m_Session.document.GetUnits()),
          [this, box](JOV_GfxContext2d& context, const JOV_Rect<double>& cell) {
            DrawTileInRect(m_vObjects, box, context, cell);
          }};
}

void Pane::ToggleRow(long row) { EditTiling().GetTile(row)->bActive ^= true; }

// A refused move returns the old row, so the tile is still found where it was.
long Pane::MoveRow(long from, long to) {
  return EditTiling().MoveTile(from, to) ? GetPlaceAfterMove(from, to) : from;
}
