// Windows that only open in the middle of other work, as their forms have them.

#include "gallery.h"
#include "ui/dialog.h"

namespace {

GalleryPage FormPage(const char* name, const char* form) {
  return {name, [form] { JOV_Dialog().DoModal(form); }};
}

const GalleryPage s_pages[] = {
    FormPage("folder_name", "JOVNS_FolderNameWindowController"),
    FormPage("library_instructions", "JOVNS_VektInstructionsWindowController"),
    FormPage("preferences_cutter", "JOVNS_VektOptionsCutterViewController"),
    FormPage("wizard_searching", "JOVNS_VektProgressScanMarksWindowController"),
};

}  // namespace
