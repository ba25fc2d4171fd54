// The lists that the kit and the objects keep for the whole program. They lie below the workspace,
// so their rows stand here.
#include "document/appearance/line_styles.h"
#include "document/appearance/pen_set.h"
#include "document/attachments/stone_list.h"
#include "formats/format_table.h"
#include "ui/color/color_palette.h"
#include "ui/color/custom_colors.h"
#include "workspace/settings/app_folders.h"
#include "workspace/start_up_steps.h"

namespace {

using Folders = JOV_VektAppFolders;

enum Texts : unsigned { kLoadingLineStyles = 1064, kLoadingStones = 1065, kLoadingPens = 1067 };

// Both the loading row and the quitting row take the path from here, so the colors are read back
// from the same file they were saved to.
JOV_Path GetCustomColorsFile() { return Folders::GetFile(Folders::kPrefs, "ColorPicker.dat"); }

void LoadLineStyles() { GetLineStyles().Load(Folders::Get(Folders::kLineStyles)); }

void LoadStones() {
  JOV_Path folder;
  // A list that already has stones is left alone, so a second call doesn't load them twice.
  // Without the resource folder the list stays empty.
  if (JOV_VektRhinestoneStoneList::Get().GetCount() == 0 && folder.SetResourcePath("Rhinestones"))
    JOV_VektRhinestoneStoneList::Get().LoadFile(
        folder, [](const JOV_Path& file) { return ImportFile(file).object; });
}

void LoadPalettes(Workspace&) {
  if (JOV_Path delivered; delivered.SetResourcePath("palettes"))
    JOV_ColorPickerPaletteList::Get().LoadFolder(delivered);
  // The user's own folder comes second, after the delivered palettes, and goes into the same list.
  JOV_ColorPickerPaletteList::Get().LoadFolder(Folders::Get(Folders::kPalettes));
}

// Nothing in this file calls the loaders by name: a row carries its function together with the
// name of the step.
const StartUpLoadRow kLineStyles({"Strokes", kLoadingLineStyles, LoadLineStyles});
const StartUpLoadRow kStones({"Rhinestones", kLoadingStones, LoadStones});
const StartUpLoadRow kPens({"Import Pens", kLoadingPens,
                            [] { LoadPenSets(Folders::Get(Folders::kPens)); }});
const StartUpLoadRow kCustomColors({"Presets", 0, [] { LoadCustomColors(GetCustomColorsFile()); }});
// This row belongs to the running phase, and its function takes the workspace, which the loaders
// above do without.
const StartUpStepRow kPalettes({StartUpPhase::kRunning, "Palettes", LoadPalettes});
const StartUpStepRow kSaveColors({StartUpPhase::kQuit, "Colors",
                                  [](Workspace&) { SaveCustomColors(GetCustomColorsFile()); }});

}  // namespace
