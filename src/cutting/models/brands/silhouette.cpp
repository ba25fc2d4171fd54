// Silhouette, and the Xyron that its driver serves.

#include "cutting/models/brands/families.h"

namespace {

constexpr MaterialRow kFirstMaterials[] = {{"Copy Paper", 10, 10, 1, kUsual},
                                           {"Construction Paper", 10, 25, 1},
                                           {"Cardstock", 5, 30, 1},
                                           {"Vellum", 3, 14, 1},
                                           {"Vinyl", 8, 9, 1},
                                           {"Pen", 10, 10, 1, kDraw}};
constexpr MaterialRow kXyronMaterials[] = {{"Copy Paper", 10, 10, 0, kUsual},
                                           {"Construction Paper", 10, 25},
                                           {"Cardstock", 5, 30},
                                           {"Vellum", 3, 14},
                                           {"Vinyl", 8, 9},
                                           {"Pen", 10, 10, 0, kDraw}};

template <int passes>
constexpr MaterialRow kLaterMaterials[] = {{"Cardstock", 5, 30, passes},
                                           {"Chipboard", 1, 30, passes},
                                           {"Construction Paper", 10, 25, passes},
                                           {"Copy Paper", 10, 10, passes, kUsual},
                                           {"Fabric", 5, 30, passes},
                                           {"Foil", 5, 30, passes},
                                           {"Stencil", 2, 30, passes},
                                           {"Vellum", 3, 14, passes},
                                           {"Vinyl", 8, 9, passes},
                                           {"Pen", 10, 10, passes, kDraw | kUsual}};

constexpr BladeRow kLaterBlades[] = {
    {"Blade", kCutTool, 18},
    {.name = "Auto Blade", .offset = 18, .automatic = true, .usual = true},
    {"Pen", kDrawTool, 0, 0}};

Profile JOV_VektCutterSettings_Silhouette(Driver driver, MarkStyle marks = MarkStyle::kSilhouette) {
  return {.driver = driver,
          .originConvention = 0,
          .orientation = Orientation::kSilhouette,
          .force = {1, 33},
          .capabilities = kBasicCaps | kSliderCaps | CAP_OVERCUT_VALUE | CAP_PRINT_AND_CUT |
                          CAP_CUT_SELECTION | CAP_TEST_CUT_BUTTON | CAP_MIRROR,
          .deviceFlags = DEVICE_UNITS | DEVICE_MARKS,
          .unheeded = driver == Driver::kSilhouettePortrait ? 0u : Profile::kCarrier,
          .hasCarrier = true,
          .bladeValuesInMm = false,
          .listUserBladePresets = false,
          .unitsPerInch = 508,
          .bladeWidthCompensation = 0,
          .compensationMinAngle = 0,
          .cutMode = CutMode::kWysiwyg,
          .softwareSpeedForce = true,
          .line = Line(kNoHandshake, 9600),
          .usbIds = {usb_ids::kGraphtec},
          .logName = "Cameo",
          .marks = {BySensor(marks, MarkLayout::kThreeTop)},
          .bladeOffset = 18,
          .overcut = 0,
          .cut = {8, 10},
          .pen = {8, 10},
          .materials = kFirstMaterials};
}

void WithAutoBlade(Profile& p) {
  p.transports |= VIA_BLUETOOTH;
  p.logName = "Cameo3";
  p.blades = kLaterBlades;
  p.materials = kLaterMaterials<1>;
  p.capabilities2 |= CAP2_BLADE_DEPTH_LIST;
  p.bladeDepths = 10;
}
void WithTwoHolders(Profile& p) { p.holders = {"1 (red)", "2 (blue)"}; }

BrandRow JOV_VektCutter_Silhouette() {
  Profile p = JOV_VektCutterSettings_Silhouette(Driver::kSilhouette, MarkStyle::kSilhouetteSd);
  p.matMargins = {0.2, 0.8, 0.2, 0.2};
  return {.identifier = "silhouette",
          .key = "Silhouette SD",
          .typeId = 94,
          .projectId = 87,
          .mat = {.look = MatLook::kGreySheet},
          .profile = p,
          .models = {{"SD", "Silhouette", "Silhouette_SD"}}};
}

BrandRow JOV_VektCutter_SilhouetteCameo() {
  return {.identifier = "silhouette_cameo",
          .key = "Silhouette CAMEO (1/2)",
          .typeId = 94,
          .projectId = 87,
          .mat = {.look = MatLook::kGreySheet, .name = "Silhouette CAMEO"},
          .profile = JOV_VektCutterSettings_Silhouette(Driver::kSilhouetteCameo),
          .models = {{"CAMEO", "Silhouette", "Silhouette_CAMEO", 1}}};
}

BrandRow JOV_VektCutter_SilhouettePortrait() {
  return {.identifier = "silhouette_portrait",
          .key = "Silhouette Portrait",
          .typeId = 94,
          .projectId = 87,
          .mat = {.look = MatLook::kGreySheet},
          .profile = JOV_VektCutterSettings_Silhouette(Driver::kSilhouettePortrait),
          .models = {{"Portrait", "Silhouette", "Silhouette_Portrait", 2}}};
}

BrandRow JOV_VektCutter_SilhouetteCameo3() {
  Profile p = Changed(JOV_VektCutterSettings_Silhouette(Driver::kSilhouetteCameo3), WithAutoBlade,
                      WithTwoHolders);
  return {.identifier = "silhouette_cameo3",
          .key = "Silhouette CAMEO 3",
          .typeId = 95,
          .projectId = 89,
          .mat = {.look = MatLook::kGreySheet},
          .profile = p,
          .models = {{"CAMEO 3", "Silhouette CAMEO 3"}}};
}

BrandRow JOV_VektCutter_SilhouettePortrait2() {
  return {.identifier = "silhouette_portrait2",
          .key = "Silhouette Portrait 2",
          .typeId = 98,
          .projectId = 87,
          .mat = {.look = MatLook::kGreySheet},
          .profile = Changed(JOV_VektCutterSettings_Silhouette(Driver::kSilhouettePortrait2),
                             WithAutoBlade),
          .models = {{"Portrait 2", "Silhouette Portrait 2"}}};
}

BrandRow JOV_VektCutter_SilhouetteCurio() {
  Profile p = Changed(JOV_VektCutterSettings_Silhouette(Driver::kSilhouetteCurio), WithTwoHolders);
  p.materials = kLaterMaterials<0>;
  return {.identifier = "silhouette_curio",
          .key = "Silhouette Curio",
          .typeId = 97,
          .projectId = 88,
          .mat = {.look = MatLook::kGreySheet},
          .profile = p,
          .models = {{"Curio", "Silhouette Curio"}}};
}

BrandRow JOV_VektCutter_Xyron() {
  Profile p =
      Changed(JOV_VektCutterSettings_Silhouette(Driver::kSilhouette, MarkStyle::kSilhouetteSd),
              WithoutBladeValues);
  p.language = CommandLanguage::kGpgl;
  p.capabilities &= ~CAP_OVERCUT_VALUE;
  p.materials = kXyronMaterials;
  return {.identifier = "xyron",
          .key = "Xyron",
          .name = "Xyron Wishblade",
          .typeId = 119,
          .projectId = 0,
          .mat = {.look = MatLook::kPlain, .name = ""},
          .profile = p,
          .models = {{"Wishblade", "XyronWishblade"}}};
}

}  // namespace

BrandRows GetSilhouetteBrands() {
  return {JOV_VektCutter_Silhouette(),
          JOV_VektCutter_SilhouetteCameo(),
          JOV_VektCutter_SilhouettePortrait(),
          JOV_VektCutter_SilhouetteCameo3(),
          JOV_VektCutter_SilhouettePortrait2(),
          JOV_VektCutter_SilhouetteCurio(),
          JOV_VektCutter_Xyron()};
}
