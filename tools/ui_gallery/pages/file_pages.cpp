/*
 * Shows the save, open and folder dialogs. The first two start in a temporary folder that
 * MakePictures fills with small painted signs, so their lists have the same contents wherever the
 * gallery runs.
 */
#include <filesystem>

#include "gallery.h"
#include "graphics/gfx_context2d.h"
#include "ui/dialogs/file_dialog.h"

namespace {

/// A folder with a few pictures in it.
std::string MakePictures() {
  namespace fs = std::filesystem;
  const fs::path folder = fs::temp_directory_path() / "marlune-gallery" / "Signs";
  // Creates the parents as well, so this one call makes both Signs and its subfolder. Folders left
  // from an earlier run are no error.
  fs::create_directories(folder / "Older ones");
  for (const char* name : {"Bakery", "Door", "Flower shop", "Open", "Sale"}) {
    JOV_GfxContext2d context;
    context.Create(600, 400);
    context.Erase(0xF4E9D8);
    context.FillRoundRect(JOV_Rect<double>{40, 40, 560, 360}, 0x997A2B, 40);
    context.SetFont({.dSize = 70, .bBold = true});
    context.SetColor(0xFFFFFF);
    context.DrawText(name, {0, 0, 600, 230}, 1);
    // The extension is added to the text of the path: "Door" becomes Signs/Door.png.
    context.SaveImage((folder / name).string() + ".png");
  }
  return folder;
}

void AddFormats(JOV_FileDialog& dialog) {
  for (const char* pattern : {"*.png", "*.svg", "*.jpg", "*.pdf"})
    dialog.settings.filters.AddFilterFromString(pattern);
}

const GalleryPage s_save("file_save", [] {
  JOV_FileSaveDialog dialog;
  AddFormats(dialog);
  dialog.settings.strTitle = "Export";
  // MakePictures draws no Untitled.png, so this name is new to the folder.
  dialog.settings.initialPath = MakePictures() + "/Untitled.png";
  dialog.DoModal();
});

const GalleryPage s_open("file_open", [] {
  JOV_FileOpenDialog dialog;
  AddFormats(dialog);
  dialog.settings.strTitle = "Import";
  dialog.settings.bMultiple = true;
  // Names one of the pictures just drawn, so the initial file exists.
  dialog.settings.initialPath = MakePictures() + "/Flower shop.png";
  dialog.DoModal();
});

const GalleryPage s_folder("file_folder", [] {
  JOV_FolderChooseDialog dialog;
  dialog.settings.strTitle = "Where to keep the library?";
  dialog.settings.strPrompt = "Keep it here";
  dialog.DoModal();
});

}  // namespace
