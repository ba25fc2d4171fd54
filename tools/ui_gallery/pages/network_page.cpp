/*
 * Opens the wifi manager on a workspace without a document.
 */
#include "app/network/network_service.h"
#include "gallery.h"
#include "workspace/workspace.h"

namespace {

const GalleryPage s_page("wifi_manager", [] {
  Workspace workspace;
  OnWifiManager(workspace);
});

}  // namespace
