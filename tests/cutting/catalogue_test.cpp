/*
 * Holds the cutter catalogue to rules that every model must keep, and pins figures, texts and
 * commands of chosen machines. ForEveryModel builds a cutter from each brand row, selects one
 * model after another and hands it to the check of a test; Make takes a single entry for tests
 * with worked figures. Some checks change the settings first, since ranges, units and joins depend
 * on switches kept there.
 */
#include "cutting/models/catalogue.h"

#include <set>

#include <gmock/gmock.h>

#include "cutting/models/user_cutters.h"
#include "foundation/localized_text.h"
#include "geometry/plane.h"

namespace {

using Point = JOV_Point<double>;
using Material = JOV_VektCutMaterialPreset;

// Gives a copy of the entry. The search result is dereferenced at once, so the identifier has to
// be one that the catalogue knows.
JOV_VektCutter Make(const char* identifier, const char* model = nullptr) {
  JOV_VektCutter cutter = *GetCutterCatalogue().FindByCompany(identifier);
  if (model) {
    EXPECT_TRUE(cutter.SelectModelByName(model)) << model;
  }
  return cutter;
}

// SetModelIndex returns false past the last model, which ends the walk over a brand. The loop
// counts for itself, so a check may select another model on the way. The English texts are loaded
// first because names are compared.
void ForEveryModel(const std::function<void(JOV_VektCutter&)>& check) {
  LoadEnglishBundle();
  for (const BrandRow& row : GetAllBrands()) {
    JOV_VektCutter cutter(row);
    for (int model = 0; cutter.SetModelIndex(model); ++model) {
      SCOPED_TRACE(row.identifier + (' ' + cutter.GetModelName().Std()));
      check(cutter);
    }
  }
}

TEST(Catalogue, NamesAndFilesAreUnique) {
  std::set<std::string> names;
  // One set takes identifiers, settings files and preset files together, so a name may not return
  // in another role either: files of all cutters can be told apart by name alone.
  const auto isNew = [&](const JOV_String& name) { return names.insert(name.Std()).second; };
  int models = 0, offered = 0;
  ForEveryModel([&](JOV_VektCutter& cutter) {
    // An index can be valid without an entry in the list of names. SelectModelByName has to refuse
    // such a model below.
    const bool listed = cutter.GetModelIndex() < std::ssize(cutter.GetModelNames());
    ++models;
    offered += cutter.IsOffered() && listed;
    // Identifier and settings file belong to the brand; inserting them again with its next model
    // would count as a duplicate.
    if (cutter.GetModelIndex() == 0) {
      EXPECT_TRUE(isNew(cutter.GetIdentifier()) && isNew(cutter.GetSettingsFile()));
      EXPECT_EQ(cutter.GetSettingsFile().Std().find('/'), std::string::npos);
    }
    EXPECT_TRUE(isNew(cutter.GetSettings().GetMaterialPresetFile()));
    const int index = cutter.GetModelIndex();
    for (const JOV_String& name : {cutter.GetModelName(), cutter.GetSettings().GetName()})
      EXPECT_EQ(cutter.SelectModelByName(name), listed);
    EXPECT_EQ(cutter.GetModelIndex(), index);
  });
  EXPECT_EQ(GetAllBrands().size(), 94u);
  EXPECT_EQ(models, 281);
  EXPECT_EQ(offered, 274);
}

TEST(Catalogue, ABuiltInMaterialIsTheSameWhateverWasChosenBefore) {
  ForEveryModel([](JOV_VektCutter& cutter) {
    const JOV_VektCutterSettings& settings = cutter.GetSettings();
    const auto& materials = settings.GetMaterialPresets(0);
    const Material& usual = materials.GetLastOfKind(kCutTool);
    if (usual.m_bCustom) return;
    // The tool comes in by value, so each call returns a changed copy and the tool in the settings
    // stays as it was. Nested calls therefore play a user choosing one material after another.
    const auto choose = [&](auto tool, const Material& material) {
      tool.SetMaterialPreset(material, settings.GetBladePresets(0));
      return tool;
    };
    const auto first = choose(settings.GetToolData(0), usual);
    for (const Material* other : materials.GetShown()) {
      if (other->m_bCustom || other->m_nKind != kCutTool) continue;
      EXPECT_TRUE(choose(choose(first, *other), usual) == first) << other->m_sName.Std();
    }
    // The hand entry without its two flags passes for an ordinary material, one that sets fields
    // which built-in ones may leave alone. A 7 that survives the return to the usual material
    // breaks the equality at the end.
    Material own = materials.GetCustomEntry(kCutTool);
    own.m_bLocked = own.m_bCustom = false;
    own.m_nPasses = own.m_nBladeDepth = own.m_nQualityIndex = 7;
    own.m_nStartDepth = own.m_nEndDepth = own.m_nPlungeSpeed = own.m_nLiftSpeed = 7;
    own.m_nBladeOffset = own.m_nOvercut = own.m_nBladeOffsetIndex = own.m_nOvercutIndex = 7;
    EXPECT_EQ(choose(first, own).m_nPasses, 7);
    EXPECT_TRUE(choose(choose(first, own), usual) == first);
  });
}

TEST(Catalogue, EveryEditionHasItsMachines) {
  const size_t counts[] = {94, 4, 1, 94, 1, 94, 94, 1, 94};
  for (int edition = 0; edition < 9; ++edition)
    EXPECT_EQ(GetBrandsOfEdition(edition).size(), counts[edition]) << edition;
}

TEST(Catalogue, DefaultsAreAmongWhatIsOffered) {
  ForEveryModel([](JOV_VektCutter& cutter) {
    JOV_VektCutterSettings& settings = cutter.GetSettings();
    const Profile& profile = cutter.GetProfile();
    // The count is compared with a bool, so it must be exactly 1, or 0 for a cutter with
    // CAP2_NO_CUT.
    for (const ConnectionType type : {settings.m_nConnectionType, ConnectionType::kLocalNetwork})
      EXPECT_EQ(std::ranges::count(settings.GetTransports(), type, &TransportRow::type),
                !settings.Has2(CAP2_NO_CUT));
    if (settings.Has(CAP_PRINT_AND_CUT)) {
      EXPECT_NE(settings.GetPrintCutKind(), PrintCutKind::kNone);
    }
    if (!profile.marks.empty()) {
      EXPECT_EQ(settings.GetRegMarks()->GetKind(), settings.GetPrintCutRegMarks());
    }

    for (int holder = 0; holder < settings.GetToolCount(); ++holder) {
      std::set<JOV_String> names;
      for (const Material* preset : settings.GetMaterialPresets(holder).GetShown()) {
        SCOPED_TRACE(preset->m_sName.Std());
        EXPECT_TRUE(!preset->m_sName.IsEmpty() && names.insert(preset->m_sName).second);
        if (settings.Has(CAP_SPEED) || settings.Has2(CAP2_SPEED_LIST)) {
          EXPECT_TRUE(profile.speed.Contains(preset->m_nSpeed) &&
                      profile.speed.Contains(preset->m_nMoveSpeed));
        }
        if (settings.Has(CAP_PRESSURE)) {
          EXPECT_TRUE(profile.force.Contains(preset->m_nPressure));
        }
      }
      const auto& pen = settings.GetDrawTool(holder);
      EXPECT_EQ(pen.m_nKind, kDrawTool);
      EXPECT_EQ(settings.GetBladeOffsetMm(pen) + settings.GetOvercutMm(pen), 0);
      EXPECT_GT(settings.GetCutTool(holder).m_nPressure, 0);
      EXPECT_EQ(settings.GetMaterialPresets(holder).GetCurrent().m_nKind,
                settings.GetToolKind(holder));
    }
  });
}

TEST(Catalogue, SkyCutScoresAsHardByHandAsWithItsPreset) {
  const JOV_VektCutter cutter = Make("skycut");
  const JOV_VektCutterSettings& settings = cutter.GetSettings();
  EXPECT_EQ(settings.GetCutTool(0).m_nScoringPressure, 30);
  EXPECT_EQ(settings.GetMaterialPresets(0).GetCustomEntry(kCutTool).m_nScoringPressure, 30);
}

TEST(Catalogue, MaterialsShareAJobOnlyWhereEachCanHaveItsOwnValues) {
  JOV_VektCutter cutter = Make("skycut");
  EXPECT_FALSE(cutter.GetSettings().JoinsMaterials());
  cutter.GetSettings().m_bUseSoftwareSpeedForce = true;
  EXPECT_TRUE(cutter.GetSettings().JoinsMaterials());
  cutter = Make("knk");
  EXPECT_TRUE(cutter.GetSettings().JoinsMaterials());
  ASSERT_TRUE(cutter.SelectModelByName("XL"));
  EXPECT_FALSE(cutter.GetSettings().JoinsMaterials()) << "it takes no values";
}

TEST(Catalogue, APointerThatCannotBeMeasuredHasItsOffsetTyped) {
  EXPECT_EQ(Make("Rabbit").GetSettings().GetCalibration().measuring, Measuring::kNotMeasured);
  EXPECT_TRUE(Make("Rabbit").GetSettings().GetCalibration().IsOffered());
  EXPECT_NE(Make("liyu").GetSettings().GetCalibration().measuring, Measuring::kNotMeasured);
}

TEST(Catalogue, ShownValuesLeadBackToTheirSteps) {
  ForEveryModel([](JOV_VektCutter& cutter) {
    for (const bool simple : {false, true}) {
      cutter.GetSettings().m_bUseSimpleSpeedForce = simple;
      const auto [min, max] = cutter.GetSpeedRange();
      // The stride keeps this to at most twenty values: a range of 0 to 200 is walked by 11, from
      // 0 to 198, and one narrower than 20 is walked step by step.
      for (int64_t at = min; at <= max; at += 1 + (max - min) / 20)
        ASSERT_EQ(cutter.SpeedFromMmPerSec(cutter.SpeedToMmPerSec(at)), at);
      EXPECT_EQ(cutter.SpeedFromMmPerSec(1'000'000), max);
      EXPECT_EQ(cutter.ForceFromGrams(-5), cutter.GetForceRange().min);
    }
  });
}

TEST(Catalogue, SpeedsAndForcesAreShownInTheMachinesUnits) {
  // No single factor serves the whole catalogue: tovak has 3 cm/s and 5 g to a step, Zing shows
  // the bare step, and MaxxAir gives 9mm/s for 9 but 800mm/s for 168.
  const struct {
    const char *brand, *model;
    int speed, force;
    const char *speedText, *forceText;
  } cases[] = {{"tovak", "Varden 24", 13, 50, "39 cm/s", "250 g"},
               {"brenmoor", "Voska Series", 19, 7, "950mm/s", "7"},
               {"knk", "MaxxAir", 168, 1, "800mm/s", "1"},
               {"knk", "MaxxAir", 9, 1, "9mm/s", "1"},
               {"knk", "Zing", 20, 1, "20", "1"},
               {"summa", "D", 2, 16, "100mm/s", "80g"},
               {"silverbullet", "Professional", 10, 1, "15mm/s", "1"},
               {"sizzixeclips", "eclips", 120, 64, "120 v", "64 f"},
               {"eclips2", "eclips 2", 14, 1, "260.0mm/s (14)", "50g (1)"}};
  for (const auto& c : cases) {
    JOV_VektCutter cutter = Make(c.brand, c.model);
    cutter.GetSettings().m_bUseSimpleSpeedForce = false;
    EXPECT_EQ(cutter.FormatSpeed(c.speed).Std(), c.speedText);
    EXPECT_EQ(cutter.FormatForce(c.force).Std(), c.forceText);
  }
  // With 50 mm/s to a step, as in 950mm/s for 19 above, 99 falls just short of two steps and gives
  // 1, so the speed is rounded down.
  EXPECT_EQ(Make("brenmoor").SpeedFromMmPerSec(99), 1);
  EXPECT_EQ(Make("silverbullet").SpeedFromMmPerSec(12), 9);
  EXPECT_EQ(Make("summa").SpeedFromMmPerSec(150), 2);
}

TEST(Catalogue, SimpleLevelsStandForSteps) {
  JOV_VektCutter eclips = Make("sizzixeclips");
  EXPECT_EQ(eclips.GetSpeedRange().max, 9);
  EXPECT_EQ(eclips.SliderToSpeed(1), 12);
  EXPECT_EQ(eclips.SpeedToSlider(250), 9);
  // A step that is no level does not go to the nearest one: 250 is level 9, but 300 falls back to
  // level 1.
  EXPECT_EQ(eclips.SpeedToSlider(300), 1);
  EXPECT_EQ(eclips.SliderToForce(6), 160);
  // The force levels depend on the kind being shown: level 6 is 160 before the filter and 50 once
  // only drawing presets are in view.
  eclips.GetSettings().GetMaterialPresetsInUse().SetKindFilter(
      JOV_VektCutMaterialPresetManager::kDrawOnly);
  EXPECT_EQ(eclips.SliderToForce(6), 50);
  EXPECT_EQ(eclips.ForceToSlider(50), 6);

  JOV_VektCutter second = Make("eclips2");
  EXPECT_EQ(second.ForceToGrams(1), 65);
  EXPECT_EQ(second.SpeedToMmPerSec(9), 42500);
  second.GetSettings().m_bUseSimpleSpeedForce = false;
  // Steps from here on. Step 1 is 50 g in the table of the test before, so 51 g no longer fits it
  // and goes up to 2.
  EXPECT_EQ(second.ForceFromGrams(51), 2);
  EXPECT_EQ(second.ForceFromGrams(60), 9);
  EXPECT_EQ(second.SpeedFromMmPerSec(41001), 19);
}

TEST(Catalogue, PointsAreTurnedIntoTheMachinesAxes) {
  const struct {
    const char *brand, *model;
    int units;
    JobFrame frame;
    Point from, to;
  } cases[] = {{"brother", nullptr, 100, {12, 12, false}, {10, 20}, {1180, 10}},
               {"craftwell", nullptr, 100, {12, 12, true}, {10, 20}, {-1180, -10}},
               {"tovakwolvit", nullptr, 1016, {12, 12, false}, {100, 200}, {100, 11992}},
               {"graphtec", nullptr, 1016, {12, 6, false}, {1000, 2000}, {2000, 11192}},
               {"vinylexpress", "QE", 1016, {12, 6, false}, {1000, 2000}, {2000, 11192}},
               {"pazzles", nullptr, 1000, {24, 24, false}, {100, 50}, {11900, 50}},
               {"pazzlesvue", nullptr, 1000, {12, 24, false}, {100, 50}, {23900, 50}},
               {"Roland", "GX", 1000, {24, 12, false}, {100, 50}, {11950, 23900}},
               {"Roland", "GX", 1000, {24, 12, true}, {100, 50}, {100, 23950}},
               {"Roland", "STIKA", 1000, {24, 12, false}, {100, 50}, {11950, 100}},
               {"liyu", nullptr, 1000, {24, 12, true}, {100, 50}, {23950, 11900}}};
  for (const auto& c : cases) {
    JOV_VektCutter cutter = Make(c.brand, c.model);
    // Points are in machine units, the frame in inches. For brother 12 inches are 1200 units, and
    // {10, 20} becomes {1200 - 20, 10}; for graphtec {1000, 2000} becomes {2000, 12192 - 1000}.
    cutter.GetSettings().m_nUnitsPerInchX = cutter.GetSettings().m_nUnitsPerInchY = c.units;
    EXPECT_EQ(cutter.OrientPoint(c.from, c.frame), c.to) << c.brand;
  }
  EXPECT_EQ(Make("craftwell").PixelsToDeviceX(96), -96);
}

TEST(Catalogue, TurningTheMatNeverMirrorsACut) {
  ForEveryModel([](JOV_VektCutter& cutter) {
    const auto area = [&](bool vertical) {
      const auto map = [&](Point p) {
        return cutter.OrientPoint(cutter.PageToMachine(p), cutter.GetJobFrame(24, 12, vertical));
      };
      // The cross product of the two turned edges is a signed area. A turn keeps the sign and a
      // mirror image flips it, so the ratio would be -1 for a mirrored cut; taking away the image
      // of the origin removes the shift.
      return Cross(map({96, 0}) - map({0, 0}), map({0, 96}) - map({0, 0}));
    };
    EXPECT_NEAR(area(true) / area(false), 1, 1e-9);
  });
}

TEST(Catalogue, ASizeCorrectionStaysWithItsAxisWhenTheMatIsTurned) {
  ForEveryModel([](JOV_VektCutter& cutter) {
    // Only one axis is made longer. If both had the same correction, an exchange of the axes on
    // turning would not show.
    cutter.GetSettings().m_nUnitsPerInchX += 20;
    const auto squareInch = [&](bool vertical) {
      const auto map = [&](Point p) {
        return cutter.OrientPoint(cutter.PageToMachine(p), cutter.GetJobFrame(24, 12, vertical));
      };
      const Point way = map({96, 96}) - map({0, 0});
      return Point(std::abs(way.x), std::abs(way.y));
    };
    EXPECT_NEAR(squareInch(true).x, squareInch(false).x, 1e-6);
    EXPECT_NEAR(squareInch(true).y, squareInch(false).y, 1e-6);
  });
}

TEST(Catalogue, ListedValuesBecomeCommands) {
  JOV_VektCutter cutter = Make("tovak", "Freyn III");
  JOV_VektCutterSettings& settings = cutter.GetSettings();
  auto& tool = settings.GetCutTool(0);
  EXPECT_STREQ(settings.GetBladeOffsetCommand(tool), "TO0.250;");
  EXPECT_FALSE(settings.HasOvercut(tool));
  tool.m_nQualityIndex = 2;
  tool.m_nOvercutIndex = 4;
  // A negative index stands for nothing chosen and still yields a command, one with zero, instead
  // of an empty text.
  tool.m_nBladeOffsetIndex = -1;
  EXPECT_STREQ(settings.GetQualityCommand(tool), "AS1.4;");
  EXPECT_EQ(settings.GetOvercutUnits(tool), 40);
  EXPECT_STREQ(settings.GetBladeOffsetCommand(tool), "TO0.000;");

  settings.GetDrawTool(0).m_nBladeOffsetIndex = 2;  // stored for a pen
  EXPECT_STREQ(settings.GetBladeOffsetCommand(settings.GetDrawTool(0)), "TO0.000;");

  JOV_VektCutter creaser = Make("tovakzqviicr");
  EXPECT_EQ(creaser.GetSettings().GetMaterialPresets(1).GetCurrent().m_sName, "Creasing");
  EXPECT_FALSE(Make("liyu").GetSettings().SendsSpeed());
  EXPECT_TRUE(Make("silhouette").GetSettings().SendsForce());
}

}  // namespace
