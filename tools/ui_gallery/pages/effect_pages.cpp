/*
 * Shows the effect windows, each opened by its command code on the same pink lettering.
 * OnLettering builds a page that loads the rhinestones if there are none, makes a document, pastes
 * and styles the text, adds an oval behind it if asked, and runs the command last. The stone list
 * is shared between pages, while the workspace is new for each.
 */
#include "document/attachments/stone_list.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "document/text/text_object.h"
#include "editing/text/text_defaults.h"
#include "formats/format_table.h"
#include "gallery.h"
#include "workspace/workspace.h"

namespace {

/// An effect's window, on a line of lettering.
GalleryPage OnLettering(const char* name, long command, bool bOnOval = false) {
  return GalleryPage(name, [=] {
    // Stones are loaded only while the shared list is empty, so later pages reuse them. If the
    // resource folder can't be set, the page goes on without them.
    if (JOV_Path folder;
        JOV_VektRhinestoneStoneList::Get().GetCount() == 0 && folder.SetResourcePath("Rhinestones"))
      JOV_VektRhinestoneStoneList::Get().LoadFile(
          folder, [](const JOV_Path& file) { return ImportFile(file).object; });
    Workspace workspace;
    workspace.NewDocument();
    PasteTextAsObject(workspace, "Happy Birthday");
    // Without this font the text keeps the one it was pasted with. The lettering must be the first
    // selected object here.
    if (JOV_VektFontRef script; script.SetSystemFont("Dancing Script"))
      AsText(workspace.GetSelection()->GetObjects()[0])->SetFont(script);
    workspace.GetSelection()->Set(&JOV_VektObject::SetFillColor, JOV_Color(226, 84, 120));
    if (bOnOval) {
      auto oval = std::make_unique<JOV_VektObjectShape>();
      const JOV_Point<double> middle =
          workspace.GetSelection()->GetObjects()[0]->GetBounds().Center();
      // The oval is 480 by 300 units around the middle of the lettering: a middle of (600, 400)
      // gives 360, 250 to 840, 550.
      oval->GetOwnPaths().AddOval({middle.x - 240, middle.y - 150, middle.x + 240, middle.y + 150});
      oval->SetFillColor(JOV_Color(250, 214, 120));
      workspace.GetCurrentPage()->AddObject(std::move(oval))->SendToBack();
      // Runs once the oval is on the page and before the effect's command, so both commands meet
      // the oval and the lettering.
      workspace.Run('sall');
    }
    workspace.Run(command);
  });
}

// The last four entries pass true and so get the oval as a second object.
const GalleryPage s_pages[] = {
    OnLettering("fx_shadow_layer", 'mOsh'),
    OnLettering("fx_offset", 'mNof'),
    OnLettering("fx_simplify", 'mNsm'),
    OnLettering("fx_drop_shadow", 'mOds'),
    OnLettering("fx_extrude", 'mO3d'),
    OnLettering("fx_3d_rotate", 'mO3r'),
    OnLettering("fx_perspective", 'mOPr'),
    OnLettering("fx_barrel", 'mOBr'),
    OnLettering("fx_spherical_map", 'mOSm'),
    OnLettering("fx_bridge_warp", 'mObW'),
    OnLettering("fx_bulge", 'mOBl'),
    OnLettering("fx_title_crawl", 'mOTc'),
    OnLettering("fx_tuna_can", 'mOTu'),
    OnLettering("fx_wave", 'mOWv'),
    OnLettering("fx_wrapper", 'mOWr'),
    OnLettering("fx_arch", 'mOAr'),
    OnLettering("fx_random_edge", 'mORe'),
    OnLettering("fx_cast_shadow", 'mOcs'),
    OnLettering("fx_mirror", 'mOSy'),
    OnLettering("fx_duplicate", 'mOdu'),
    OnLettering("fx_rotated_duplicate", 'mOdr'),
    OnLettering("fx_rhinestones", 'mOrh'),
    OnLettering("fx_line_fill", 'mOlf'),
    OnLettering("fx_pierce", 'mOpc'),
    OnLettering("fx_weeding", 'mOWd'),
    OnLettering("fx_puzzle", 'mOPz'),
    OnLettering("fx_qr_code", 'mOQR'),
    OnLettering("fx_barcode", 'mOBc'),
    OnLettering("fx_lattice", 'mOLt', true),
    OnLettering("fx_nest", 'mONs', true),
    OnLettering("fx_knockout", 'mOKn', true),
    OnLettering("fx_object_on_path", 'mOOp', true),
};

}  // namespace
