/*
 * Checks that what a user sets on a cutter, its tools, materials and blades comes back from XML,
 * and that faulty input leaves the defaults. The fixture gives each test two new folders and a
 * clean list of cutters; tests add cutters, change them, save, start anew and look them up again.
 * Others stay in memory and check how tools follow presets, filters, resets and the presets that
 * objects carry.
 */
#include <clocale>

#include <gmock/gmock.h>

#include "cutting/models/catalogue.h"
#include "cutting/models/user_cutters.h"
#include "document/current_cutter.h"
#include "document/objects/shape.h"
#include "foundation/files/path_list.h"
#include "foundation/localized_text.h"
#include "foundation/settings.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "support/full_disk.h"
#include "support/test_home.h"

namespace {

using Settings = JOV_VektCutterSettings;
using Material = JOV_VektCutMaterialPreset;
using Blade = JOV_VektBladePreset;
using Materials = JOV_VektCutMaterialPresetManager;
using testing::HasSubstr;

std::string ToXml(const Settings& settings) {
  JOV_XmlWriterMemory writer;
  writer.Open();
  settings.WriteXml(writer);
  writer.Close();
  return writer.GetText();
}

// The text needs a root element with a model element in it. The assertion ends only this helper,
// so the test itself runs on.
void Read(Settings& settings, const std::string& xml) {
  JOV_XmlReader reader;
  ASSERT_TRUE(reader.OpenMemory(xml));
  settings.ReadXml(reader.GetRootNode().GetChild("model"));
}

class UserCutters : public testing::Test {
 protected:
  void SetUp() override {
    LoadEnglishBundle();
    SetCutterFolders({MakeTestFolder(), MakeTestFolder()});
    Forget();
  }
  void TearDown() override { Forget(); }

  // A start without loading followed by a save stores a list without cutters, so nothing from an
  // earlier test is found by the next one. It runs before and after each test.
  static void Forget() {
    StartCutters(0);
    SaveUserCutters();
  }
  static JOV_VektCutter& Find(const char* brand) {
    return *GetCutterCatalogue().FindByCompany(brand);
  }
  // Fetches the settings only after adding, since adding reads the stored file and selects the
  // model, and so decides which settings are current.
  static Settings& Add(const char* brand, std::optional<int> model = {}) {
    AddUserCutter(Find(brand), model);
    return Find(brand).GetSettings();
  }
  // Does not save first, so unsaved changes are lost, as after a crash.
  static void Start() {
    StartCutters(0);
    LoadUserCutters(JOV_Settings());
  }
  static void Restart() {
    SaveUserCutters();
    Start();
  }
  static std::map<std::string, std::string> ReadFiles() {
    JOV_PathList files;
    GetCutterFolders().prefs.GetChildPaths(files);
    GetCutterFolders().presets.GetChildPaths(files);
    std::map<std::string, std::string> texts;
    for (const JOV_Path& file : files) texts[file.GetFileName()] = file.ReadFile().value_or("");
    return texts;
  }
};

TEST_F(UserCutters, TwoChangedCuttersSurviveThreeRestarts) {
  Settings& summa = Add("summa", 2);
  summa.m_fAfterCutAdvance = 2.5;
  summa.GetRegMarks()->SetSize(4.5);
  // Each layout has a size of its own: 4.5 stays with the layout left here and 6.5 goes to
  // kOposXY. The end of the test switches back to find the 4.5 again.
  summa.SetPrintCutRegMarks(MarkLayout::kOposXY);
  summa.GetRegMarks()->SetSize(6.5);
  summa.m_nConnectionType = ConnectionType::kSerial;
  const JOV_VektDevicePort port = {ConnectionType::kSerial, 3, "/dev/ttyS3", "Série"};
  summa.SetConnectionPort(&port);

  Settings& bullet = Add("silverbullet", 1);
  bullet.SetToolKind(1, kCutTool);
  Settings::Tool& tool = bullet.GetCutTool(1);
  Material felt("Feutre épais", 40, 99, kCutTool);
  felt.SetHolder(
      bullet.GetBladePresetsInUse().AddUserPreset({"Lame é", 30, 50, 3, kCutTool}).m_sName, false);
  tool.SetMaterialPreset(bullet.GetMaterialPresetsInUse().AddUserPreset(felt),
                         bullet.GetBladePresetsInUse());
  // Choosing the material brought in the blade it names, with its offset of 30. The offset and
  // passes changed next make the tool differ from both presets, so the file has to keep the tool's
  // own values.
  EXPECT_EQ(tool.m_fBladeOffset, 30);
  bullet.SetBladeOffsetMm(tool, 0.33);
  tool.m_nPasses = 3;
  const Settings::Tool set = tool;

  Restart();
  const auto files = ReadFiles();
  EXPECT_EQ(files.size(), 4u);
  // German writes a comma in decimal numbers, but the files must not change with the user's
  // language. If the locale is not installed, setlocale changes nothing and the rounds run as
  // before.
  std::setlocale(LC_NUMERIC, "de_DE.UTF-8");
  for (int i = 0; i < 3; ++i) {
    Restart();
    EXPECT_EQ(ReadFiles(), files);
  }
  std::setlocale(LC_NUMERIC, "C");

  ASSERT_EQ(GetUserCutters().GetCurrent(), &Find("silverbullet"));
  EXPECT_EQ(GetCurrentCutter()->GetModelName(), "Platinum Pro");
  Settings& again = Find("silverbullet").GetSettings();
  EXPECT_EQ(again.GetToolData(1), set);
  EXPECT_EQ(again.GetMaterialPresets(1).GetCurrent().m_sName, "Feutre épais");
  EXPECT_EQ(again.GetMaterialPresets(0).GetCurrent().m_sName, "Copy Paper");
  EXPECT_TRUE(again.GetBladePresets(0).FindUserByName("Lame é"));
  Settings& other = Find("summa").GetSettings();
  EXPECT_EQ(other.GetConnectionPort().sName, "Série");
  EXPECT_EQ(other.GetRegMarks()->GetSettings().size, 6.5);
  other.SetPrintCutRegMarks(MarkLayout::kFour);
  EXPECT_EQ(other.GetRegMarks()->GetSettings().size, 4.5);
}

TEST_F(UserCutters, EveryModelComesBackAsItWasLeft) {
  for (const BrandRow& row : GetAllBrands()) {
    JOV_VektCutter before(row);
    before.Load(GetCutterFolders());
    for (int model = 0; before.SetModelIndex(model); ++model) {
      SCOPED_TRACE(row.identifier + (' ' + before.GetModelName().Std()));
      Settings& settings = before.GetSettings();
      settings.m_nJogFast = 7 + model;
      settings.m_nFirmware = Settings::kFirstFirmware;
      if (!settings.GetProfile().marks.empty())
        settings.SetPrintCutRegMarks(settings.GetProfile().marks.back().layout);
      Settings fresh(settings.GetProfile(), settings.GetName(), "");
      Read(fresh, ToXml(settings));
      // Comparing the texts covers each value that is written: one that the reader passes over
      // keeps its default and differs, unless it was the default already.
      EXPECT_EQ(ToXml(fresh), ToXml(settings));
    }
    ASSERT_TRUE(before.SelectModelByName(before.GetModelNames().back()));
    ASSERT_TRUE(before.Save(GetCutterFolders()));
    JOV_VektCutter after(row);
    after.Load(GetCutterFolders());
    EXPECT_EQ(after.GetModelIndex(), before.GetModelIndex()) << row.identifier;
    EXPECT_EQ(after.GetSettings().m_nJogFast, before.GetSettings().m_nJogFast);
    if (row.profile.extras & Profile::kEcraftModes) {
      EXPECT_EQ(after.GetSettings().m_nFirmware, Settings::kFirstFirmware);
    }
  }
}

TEST_F(UserCutters, APenIsNotLeftInAHolderWhereNoneCanBeChosen) {
  for (const auto& [brand, kind] : {std::pair("craftwell", kCutTool), {"summa", kDrawTool}}) {
    Add(brand).SetToolKind(0, kDrawTool);
    Restart();
    EXPECT_EQ(Find(brand).GetSettings().GetToolKind(0), kind);
  }
}

TEST_F(UserCutters, AKeyInTheFileCountsWhenItIsWhole) {
  Settings& settings = Add("test");
  CommandKeys expected = settings.m_vCommandKeys;
  Read(settings, R"(<xml><model><settings>
      <command_key i="0" w0="1" w1="2" w2="3" />
      <command_key i="1" w0="0xffffffff" w1="2" w2="010" w3="4" />
      <command_key i="2" w0="1" w1="2" w2="3" w3="-4" />
      <command_key i="3" w0="1" w1="2" w2="3" w3="4" /></settings></model></xml>)");
  // Only entry 1 counts. The prefix sets the base, so 010 is octal 8 and 0xffffffff fills a 32-bit
  // word. Entry 0 has three words, entry 2 a negative one, and entry 3 changes nothing although
  // its words are whole.
  expected[1] = {0xffffffff, 2, 8, 4};
  Restart();
  EXPECT_EQ(Find("test").GetSettings().m_vCommandKeys, expected);
}

TEST_F(UserCutters, AddingReadsTheFileBeforeChoosingTheModel) {
  Add("liyu", 3).m_nJogFast = 77;
  Add("summa");
  GetUserCutters().Remove(&Find("liyu"));
  EXPECT_EQ(GetUserCutters().GetCurrent(), &Find("summa"));
  Restart();
  EXPECT_FALSE(Find("liyu").IsLoaded());
  // The file remembers the former choice of model. Reading it after selecting model 5 would put
  // that choice back; reading it first lets 5 win and still returns the 77 stored for HF.
  Add("liyu", 5);
  EXPECT_EQ(Find("liyu").GetModelIndex(), 5);
  EXPECT_EQ(Find("liyu").FindSettingsByName("HF")->m_nJogFast, 77);
  GetUserCutters().Clear();
  EXPECT_EQ(GetCurrentCutter(), nullptr);
}

TEST_F(UserCutters, TheInstallersCuttersAreAddedOnce) {
  JOV_Path file = MakeTestFolder() + "/Init_Cutter.xml";
  file.WriteFile(R"(<xml><cutters><cutter company="vossel"/><cutter company="none"/>
                    <cutter company="apd"/></cutters></xml>)",
                 true);
  EXPECT_TRUE(LoadInitFile(file));
  // Deleting the file keeps the cutters from being added again at a later start. Start does not
  // save, so LoadInitFile has to have stored them itself; the unknown company none is passed over.
  EXPECT_FALSE(file.FileExists());
  Start();
  EXPECT_THAT(GetUserCutters().GetCutters(), testing::ElementsAre(&Find("apd"), &Find("vossel")));
  EXPECT_EQ(GetUserCutters().GetCurrent(), &Find("apd"));
}

TEST_F(UserCutters, AbsurdValuesLeaveTheDefaults) {
  Settings& settings = Find("apd").GetSettings();
  const std::string defaults = ToXml(settings);
  // Zero and negative resolutions, overflowing numbers, nan, a tool index of 7 and unknown words
  // are mixed in one text. Comparing the whole output shows that none got through and no neighbour
  // was disturbed.
  Read(settings, R"(<xml><model><settings uix="0" uiy="-4" lx="99999999999" cutmode="Center"
      aftercut_adv="1e300"><tool i="7" multic="1000000000" prs="256" bl_off="-1" spc="201"/>
      <regmarks thick="7" size="nan" segx="-1" sens="25"/>
      <connection baud="0" last="pigeon" p2c_regmark="99" jog_n="0"/></settings></model></xml>)");
  EXPECT_EQ(ToXml(settings), defaults);
  Read(settings, R"(<xml><model><settings><tool i="0" spc="0"/></settings></model></xml>)");
  EXPECT_EQ(settings.GetCutTool(0).m_nSpeed, 0) << "its slider has that step";
}

TEST_F(UserCutters, StepsAreTheMachinesAndTheirMeasureTheUsers) {
  Settings& settings = Find("summa").GetSettings();
  // uid is the resolution that the file was written for. uix equals it, so nothing was measured
  // there and it follows the machine to 1016; uiy differs, counts as measured and stays 1010.
  Read(settings, R"(<xml><model><settings uid="1000" uix="1000" uiy="1010"/></model></xml>)");
  EXPECT_EQ(settings.m_nUnitsPerInch, 1016);
  EXPECT_EQ(settings.m_nUnitsPerInchX, 1016);
  EXPECT_EQ(settings.m_nUnitsPerInchY, 1010);
}

TEST_F(UserCutters, OtherStepsKeepWhatTheUserHasMeasured) {
  Settings& settings = Find("graphtec").GetSettings();
  settings.SetResolution(1016);
  settings.m_nUnitsPerInchX = 1006;
  // Half the steps halve the measured value: 1006 * 508 / 1016 = 503. The unmeasured axis takes
  // the new resolution as it is.
  settings.SetResolution(508);
  EXPECT_EQ(settings.m_nUnitsPerInchX, 503);
  EXPECT_EQ(settings.m_nUnitsPerInchY, 508);
  settings.ResetDefaults(Settings::kDialogGroups);
  EXPECT_EQ(settings.m_nUnitsPerInchX, settings.m_nUnitsPerInch);
}

TEST_F(UserCutters, DamagedFilesAreKeptAside) {
  // Both texts break off before their closing tags. The 5 must not reach the settings, and the
  // texts must survive under another name when the next save writes the usual files.
  const std::string settings = R"(<xml><cutter_prefs c="dika"><model n="DK"><settings uix="5")";
  const std::string presets = R"(<xml><cut_material_presets><preset name="Felt")";
  JOV_Path(GetCutterFolders().prefs.GetPathText() + "/Dika.dat").WriteFile(settings, true);
  JOV_Path(GetCutterFolders().presets.GetPathText() + "/Cut_DK.xml").WriteFile(presets, true);
  EXPECT_EQ(Add("dika").m_nUnitsPerInchX, 1016);
  Find("dika").GetSettings().GetMaterialPresets(0).AddUserPreset({"Foil", 1, 2, kCutTool});
  Restart();
  EXPECT_EQ(ReadFiles()["Dika.dat.damaged"], settings);
  EXPECT_EQ(ReadFiles()["Cut_DK.xml.damaged"], presets);
}

TEST_F(UserCutters, AMaterialsNameStandsForWhatItHasNow) {
  Settings& settings = Add("apd");
  const Material& felt = settings.GetMaterialPresets(0).AddUserPreset({"Felt", 1, 2, kCutTool});
  settings.GetCutTool(0).SetMaterialPreset(felt, settings.GetBladePresets(0));
  SaveUserCutters();
  settings.GetMaterialPresets(0).ChangeUserPreset(&felt, {"Felt", 1, 3, kCutTool});
  // Only the presets are saved, so the settings file still has the tool with pressure 2 beside the
  // name Felt. On the next start the name wins and the tool takes the 3.
  settings.SavePresets(GetCutterFolders().presets);
  Start();  // after a crash
  EXPECT_EQ(Find("apd").GetSettings().GetCutTool(0).m_nPressure, 3);

  Settings& listed = Add("tovak");
  Settings::Tool& tool = listed.GetCutTool(0);
  tool.SetBladePreset(
      listed.GetBladePresets(0).AddUserPreset({"Thick", 7, 0, Blade::kBladeOffsetIndex, kCutTool}));
  tool.SetMaterialPreset(*listed.GetMaterialPresets(0).GetPresetAt(0), listed.GetBladePresets(0));
  const Settings::Tool before = tool;
  // Must not let the user's blade win back values from the material chosen after it.
  listed.FollowUserPresets();
  EXPECT_EQ(tool, before);
}

TEST_F(UserCutters, ValuesStoredBesideABuiltInMaterialStay) {
  Settings& settings = Find("apd").GetSettings();
  Read(settings, R"(<xml><model><settings><tool i="0" multic="3" preset_m="Cut" preset_m_lk="true"/>
                    </settings></model></xml>)");
  EXPECT_EQ(settings.GetCutTool(0).m_nPasses, 3);
  // With 3 passes the tool no longer matches the built-in Cut, so it counts as set by hand.
  EXPECT_TRUE(settings.GetMaterialPreset(settings.GetCutTool(0)).m_bCustom);
}

TEST_F(UserCutters, AFullDiskLeavesTheOldFilesAndSaysSo) {
  Settings& settings = Add("quorbe");
  ASSERT_TRUE(SaveUserCutters());
  const auto files = ReadFiles();
  settings.m_nJogFast = 1;
  settings.GetMaterialPresets(0).AddUserPreset({"Felt", 1, 2, kCutTool});
  {
    // Lives only in these braces, so the second save finds room again. That save must still write
    // the changes, so a failed one may not mark them as done.
    const FullDisk full(50);
    EXPECT_FALSE(SaveUserCutters());
  }
  EXPECT_EQ(ReadFiles(), files);
  EXPECT_TRUE(SaveUserCutters());
  EXPECT_THAT(ReadFiles()["Cut_Quorbe-Generic DMPL.xml"],
              HasSubstr(R"(<preset name="Felt" speed="1" pressure="2" type="cut" msp="1" />)"));
}

TEST_F(UserCutters, NamesMayHaveAReferenceForEachByte) {
  Settings& settings = Add("knk_force");
  Material felt("Doré É® 薄", 7, 8, kCutTool);
  felt.SetHolder(
      settings.GetBladePresetsInUse().AddUserPreset({"Lame é", 30, 50, 3, kCutTool}).m_sName,
      false);
  settings.GetCutTool(0).SetMaterialPreset(settings.GetMaterialPresetsInUse().AddUserPreset(felt),
                                           settings.GetBladePresetsInUse());
  ASSERT_TRUE(SaveUserCutters());
  Start();
  EXPECT_TRUE(Find("knk_force").GetSettings().GetMaterialPresets(0).FindUserByName("Doré É® 薄"));
  JOV_PathList files;
  GetCutterFolders().prefs.GetChildPaths(files);
  GetCutterFolders().presets.GetChildPaths(files);
  for (const JOV_Path& file : files) {
    const std::string written = file.ReadFile().value_or("");
    std::string text;
    // Writes each byte above 0x7F as a reference of its own: é is C3 A9 in UTF-8 and becomes two
    // references, which taken as two characters read Ã©. The mask 0xFF keeps a signed char from
    // being printed as ffffffc3.
    for (const char byte : written)
      text += byte & 0x80 ? FormatString("&#x%x;", byte & 0xFF).Std() : std::string(1, byte);
    file.WriteFile(text, true);
  }
  Start();
  Settings& again = Find("knk_force").GetSettings();
  const Material* read = again.GetMaterialPresets(0).FindUserByName("Doré É® 薄");
  ASSERT_TRUE(read);
  EXPECT_EQ(read->m_sHolder, "Lame é");
  EXPECT_TRUE(again.GetBladePresets(0).FindUserByName("Lame é"));
  EXPECT_TRUE(again.GetBladePresets(0).FindUserByName("Lame Ã©"));  // as it was once read
  EXPECT_EQ(&again.GetMaterialPreset(again.GetCutTool(0)), read);
}

TEST_F(UserCutters, RemovingPresetsThatAreInUseIsHarmless) {
  Settings& settings = Add("knk_force");
  // User presets are shared by the holders: what is added through one list can be current in the
  // other and be removed through it.
  Materials &first = settings.GetMaterialPresets(0), &second = settings.GetMaterialPresets(1);
  const Material& felt = first.AddUserPreset({"Paper", 7, 8, kCutTool});
  EXPECT_EQ(felt.m_sName, "Paper *");
  const Blade& blade = settings.GetBladePresets(1).AddUserPreset({"Old", 31, 32, 3, kCutTool});
  for (const int holder : {0, 1}) {
    settings.GetMaterialPresets(holder).SetCurrent(&felt);
    settings.GetBladePresets(holder).SetCurrent(&blade);
    settings.GetCutTool(holder).SetMaterialPreset(felt, settings.GetBladePresets(holder));
    settings.GetCutTool(holder).SetBladePreset(blade);
  }
  const Material carried = felt;
  // The state is saved while the presets exist and restored after they are gone, so the restored
  // holders must fall back to the custom entries instead of pointing to removed ones.
  settings.BeginSaveState();
  second.SetKindFilter(Materials::kDrawOnly);
  EXPECT_TRUE(second.RemoveUserPreset(&felt));
  EXPECT_TRUE(settings.GetBladePresets(0).RemoveUserPreset(&blade));
  EXPECT_EQ(settings.GetBladePresets(0).GetCurrent().m_nBladeOffset, 31);
  settings.GetCutTool(1).m_nSpeed = 1;
  settings.RestoreSaveState();

  for (const int holder : {0, 1}) {
    Settings::Tool tool = settings.GetCutTool(holder);
    EXPECT_TRUE(settings.GetMaterialPresets(holder).GetCurrent().m_bCustom);
    EXPECT_TRUE(settings.GetMaterialPreset(tool).m_bCustom);
    EXPECT_EQ(settings.GetBladePreset(tool).m_sName, kCustomPresetNames[kCutTool]);
    // A named preset that the cutter no longer has is refused; values set by hand are applied, as
    // a later test shows.
    EXPECT_FALSE(settings.ApplyObjectPreset(tool, carried));
  }
  Restart();
  EXPECT_EQ(Find("knk_force").GetSettings().GetCutTool(1).m_nSpeed, 7);
  EXPECT_EQ(Find("knk_force").GetSettings().GetCutTool(1).m_fBladeOffset, 31);
}

TEST_F(UserCutters, PositionsFollowTheFilter) {
  Materials& list = Find("apd").GetSettings().GetMaterialPresets(0);
  for (const char* name : {"a", "C", "b"})
    list.AddUserPreset({name, 1, 1, *name == 'b' ? kDrawTool : kCutTool});
  const auto names = [&] {
    std::string all;
    for (const Material* preset : list.GetShown())
      all += (preset->m_bCustom ? "*" : preset->m_sName.Std()) + ' ';
    return all;
  };
  // The user's presets come after the built-in and custom ones, in descending order without regard
  // to case, not in the order of adding.
  EXPECT_EQ(names(), "Cut Pen * * C b a ");
  EXPECT_EQ(list.SelectAt(6).m_sName, "a");
  list.SetKindFilter(Materials::kDrawOnly);
  EXPECT_EQ(names(), "Pen * * b ");
  EXPECT_EQ(list.GetCurrent().m_sName, "Pen");
  list.SetKindFilter(Materials::kCutOnly);
  // The choice made for cutting is remembered while only pens are shown. With pens hidden the list
  // is Cut, two custom entries, C and a, which puts a at 4.
  EXPECT_EQ(list.IndexOf(&list.GetCurrent()), 4);
  EXPECT_TRUE(list.SelectAt(50).m_bCustom);
  EXPECT_THAT(Find("apd").GetSettings().GetBladePresetTexts(),
              testing::ElementsAre("Blade (0.30 mm, 1.00 mm)", "Pen (0.00 mm, 0.00 mm)",
                                   TranslateName(kCustomPresetNames[kCutTool])));
}

TEST_F(UserCutters, ObjectsAreCutWithTheValuesSetByHandForThem) {
  Settings& settings = Find("apd").GetSettings();
  Material byHand = settings.GetMaterialPresets(0).GetCustomEntry(kCutTool);
  byHand.m_nPressure = 111;
  byHand.m_nBladeOffset = 25;
  JOV_VektObjectShape shape;
  // The kind of the preset overrules this: the clone reports kCut.
  shape.SetCutDrawType(CutDrawType::kDraw);
  shape.SetCutMaterialPreset(&byHand);
  const auto copy = shape.Clone();
  CutDrawType type;
  copy->GetCutDrawType(type);
  EXPECT_EQ(type, CutDrawType::kCut);

  Settings::Tool tool = settings.GetCutTool(0);
  ASSERT_TRUE(settings.ApplyObjectPreset(tool, *copy->GetCutMaterialPreset()));
  EXPECT_EQ(tool.m_nPressure, 111);
  EXPECT_EQ(tool.m_fBladeOffset, 25);
}

TEST_F(UserCutters, ABladeThatThisCutterDoesNotKnowLeavesTheChosenOne) {
  using Blade = JOV_VektBladePreset;
  Settings& settings = Find("apd").GetSettings();
  Settings::Tool tool = settings.GetCutTool(0);
  tool.SetBladePreset(settings.GetBladePresets(0).AddUserPreset(
      {"Mine", 12, 34, Blade::kBladeOffset | Blade::kOvercut, kCutTool}));
  JOV_VektCutMaterialPreset own = settings.GetMaterialPresets(0).GetCustomEntry(kCutTool);
  // This cutter has no blade of that name, so the 99 meant for it is left out and the pressure is
  // still taken. Once the holder is Mine, which it knows, the 99 applies.
  own.SetHolder("Fine blade", true);
  own.m_nPressure = 7;
  own.m_nBladeOffset = own.m_nOvercut = 99;
  EXPECT_TRUE(settings.ApplyObjectPreset(tool, own));
  EXPECT_EQ(tool.m_nPressure, 7);
  EXPECT_EQ(tool.m_fBladeOffset, 12);
  EXPECT_EQ(tool.m_fOvercut, 34);
  own.SetHolder("Mine", false);
  EXPECT_TRUE(settings.ApplyObjectPreset(tool, own));
  EXPECT_EQ(tool.m_fOvercut, 99);
}

TEST_F(UserCutters, ABladeOfTheSameNameOnAnotherCutterIsAnotherBlade) {
  Settings& settings = Find("silhouette_cameo3").GetSettings();
  // Returns the blade and depth that the tool ends up with. The name alone does not decide: a
  // Blade with offset 12 is not this cutter's Blade, whose offset is 18, so the chosen blade stays
  // with its depth of 6. Offset 18, or none given, matches and brings in the object's 2.
  const auto cut = [&](const char* chosen, std::optional<int64_t> offset) {
    Settings::Tool tool = settings.GetCutTool(0);
    tool.SetBladePreset(*settings.GetBladePresets(0).FindByName(chosen));
    tool.m_nBladeDepth = 6;
    JOV_VektCutMaterialPreset own = settings.GetMaterialPresets(0).GetCustomEntry(kCutTool);
    own.SetHolder("Blade", true);
    own.Set(own.kBladeOffset, offset.value_or(0), offset.has_value());
    own.m_nBladeDepth = 2;
    own.m_nPressure = 7;
    EXPECT_TRUE(settings.ApplyObjectPreset(tool, own));
    EXPECT_EQ(tool.m_nPressure, 7);
    EXPECT_EQ(tool.m_fBladeOffset, 18);
    return tool.m_BladePreset->name.Std() + " " + std::to_string(tool.m_nBladeDepth);
  };
  EXPECT_EQ(cut("Auto Blade", 12), "Auto Blade 6");
  EXPECT_EQ(cut("Auto Blade", 18), "Blade 2") << "chosen here";
  EXPECT_EQ(cut("Auto Blade", {}), "Blade 2") << "chosen here, in the side bar";
}

TEST_F(UserCutters, DefaultsResetOnlyTheirGroups) {
  Settings& settings = Find("tovak").GetSettings();
  const JOV_VektDevicePort port = {ConnectionType::kUsb, 0, "usb:1:2:3"};
  settings.SetConnectionPort(&port);
  settings.SetResolution(5);
  settings.m_nJogFast = 1;
  settings.m_nLaserOffsetX = 9;
  settings.ResetDefaults(Settings::kDialogGroups);
  EXPECT_EQ(settings.m_nUnitsPerInchY, 1016);
  EXPECT_EQ(settings.m_nJogFast, 300);
  EXPECT_EQ(settings.m_nLaserOffsetX, 9);
  EXPECT_EQ(settings.GetConnectionPort(), port);
  // Half a thousandth of an inch is 0.508 steps at 1016, rounded to the nearest on either side of
  // zero; truncation would lose both.
  settings.SetOriginOffset(Settings::Unit::kInches, {-0.0005, 0.0005});
  EXPECT_EQ(settings.GetOriginOffset(Settings::Unit::kMachine), JOV_Point<double>(-1, 1));
}

}  // namespace
