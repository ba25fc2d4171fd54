/*
 * Registers a page that pastes lettering into a fresh workspace, colours it and runs an effect's
 * command on it; the workspace lives only until that command returns.
 */
#include "document/pages/page.h"
#include "document/text/text_object.h"
#include "editing/text/text_defaults.h"
#include "gallery.h"
#include "workspace/workspace.h"

namespace {

/// An effect's window, on a line of lettering.
GalleryPage OnLettering(const char* name, long command) {
  return GalleryPage(name, [command] {
    Workspace workspace;
    workspace.NewDocument();
    PasteTextAsObject(workspace, "Happy Birthday");
    workspace.GetSelection()->Set(&JOV_VektObject::SetFillColor, JOV_Color(226, 84, 120));
    workspace.Run(command);
  });
}

const GalleryPage s_pages[] = {
    OnLettering("fx_wave", 'mOWv'),
};

}  // namespace
