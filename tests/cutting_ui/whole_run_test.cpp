// Whole runs, with all that the cut window offers mixed by chance, and read back from the bytes.
// MARLUNE_RANDOM_SEED gives other pages and choices.

#include <algorithm>
#include <filesystem>
#include <numbers>
#include <numeric>
#include <random>
#include <set>

#include "cutting/models/catalogue.h"
#include "cutting/plotter/dialect.h"
#include "cutting/ui/window/cut_dialog.h"
#include "cutting/ui/window/job_dialog.h"
#include "cutting/ui/window/save_dialog.h"
#include "cutting_ui/cut_test.h"
#include "formats/format_table.h"
#include "geometry/plane.h"
#include "imaging/gradient.h"

namespace {

using Box = JOV_Rect<double>;
using Material = JOV_VektCutMaterialPreset;
using Settings = JOV_VektCutterSettings;
using Tool = Settings::Tool;

// What one test runs with: a brand, the place of one of its models and a command language.
// ListModels finds these, the fixture's constructor applies them and the last argument of the
// suite names the test after them.
struct Model {
  const char* identifier;
  int index;
  CommandLanguage language;
};

/// The first model of each driver that has a dialect, holders or a way with materials of its own.
std::vector<Model> ListModels() {
  std::vector<Model> models;
  std::set<std::tuple<Driver, CommandLanguage, std::string, size_t, bool>> seen;
  for (const BrandRow& brand : GetAllBrands()) {
    JOV_VektCutter cutter(brand);
    // SetModelIndex answers false past the brand's last model, which ends the loop. A brand that
    // isn't offered gets no turn.
    for (int i = 0; brand.offered && cutter.SetModelIndex(i); ++i) {
      const Profile& profile = cutter.GetProfile();
      // A set, so that the model's own language isn't tried twice when it is among the choices
      // too.
      std::set<CommandLanguage> languages{profile.language};
      for (const Choice& choice : profile.languages)
        languages.insert(CommandLanguage(choice.value));
      for (const CommandLanguage language : languages) {
        cutter.GetSettings().m_nCommandLanguage = language;
        // Only for Graphtec does the language itself make a new entry. Elsewhere the key holds
        // kCustom, so two languages with the same header, number of holders and way of merging are
        // tested once, with the first of them.
        const auto own = profile.driver == Driver::kGraphtec ? language : CommandLanguage::kCustom;
        if (profile.driver != Driver::kNone &&
            seen.emplace(profile.driver, own, GetDialect(cutter).header, profile.holders.size(),
                         profile.mergeJobsByTool)
                .second)
          models.push_back({brand.identifier, i, language});
      }
    }
  }
  return models;
}

/// A rectangle, known by how much wider than high it is, wherever and with whatever it is cut.
struct Shape {
  // Shape i is 0.2 + 0.03 * (i + 1) wide: the first 0.23, the last 0.56. A blade's offset adds the
  // same to both sides, so their difference still tells i when the bytes are read back.
  static constexpr double kHeight = 0.2, kWider = 0.03;  // inches

  JOV_VektObject* object;
  int fill;  // three colours, then two gradients
  int pen;
  int holder;
  CutDrawType type;
  // Without one, GetDueTool expects the holder's own tool.
  std::optional<Material> material;
};

// MakeChoices fills these by position, so a change in their order up to nMode must be made there
// too. In the run's copy, AnswerCutWindow corrects bToMarks and bSave to what the window offers,
// so that the checks go by what was done.
struct Choices {
  unsigned seed;  // for the tools, and for what is done in the lists and the job windows
  bool bByColor, bByMaterial, bOneJob, bAsTheyLie, bSelection, bMirrorH, bMirrorV, bCopies, bTiles;
  bool bSettings, bSave, bSkips;
  int nMode;
  bool bTwoBlades = false;
  bool bLongRoll = false;  // more than some machines can count
  bool bToMarks = false;
};

/// What happens between two windows, or is in one file.
struct Step {
  std::string bytes;
  // Empty when no job window came up; CheckStep then compares with the preview of the cut window.
  std::optional<std::multimap<int, Point>> shown;  // by its job window: the shapes' middles
  bool bSkipped = false;
};

// RunWith sets the tools and opens the cut window, and the handlers from the constructor play the
// user. They gather the bytes and previews as steps. CheckRun then reads each step back, knows the
// shapes by their size and compares their values, track, place and number with what is due. The
// page is laid out once and serves the runs of a test.
class WholeRun : public CutTest, public testing::WithParamInterface<Model> {
 protected:
  static constexpr int kShapes = 12, kFills = 5;

  WholeRun() {
    m_pCutter = GetCutterCatalogue().FindByCompany(GetParam().identifier);
    AddUserCutter(*m_pCutter, GetParam().index);
    PlugIn(*m_pCutter, ConnectionType::kFile, InFolder("machine"));
    m_pCutter->GetMachineState() = {.bMatLoaded = true};
    Settings& settings = GetSettings();
    settings.m_nCommandLanguage = GetParam().language;
    // CheckPlace lets most strokes lie at most 1.5 mm from where the preview has them, so a user's
    // own offsets are kept out.
    settings.m_nOriginOffsetX = settings.m_nOriginOffsetY = 0;
    settings.m_nRToolOffsetX = settings.m_nRToolOffsetY = 0;
    settings.m_nLaserOffsetX = settings.m_nLaserOffsetY = 0;
    settings.m_nAfterCut = AfterCut::kRewind;
    settings.m_bUseCarrier = false;
    settings.m_bUseSoftwareSpeedForce = true;
    Data().SetMatSize(12, 12);
    Data().SetUnits(DocumentUnits::kInch);

    Whenever("Cut", [this] { AnswerCutWindow(); });
    Whenever("Next Job", [this] { AnswerJobWindow(); });
    Whenever(m_pCutter->GetCompanyName().Std() + " " + m_pCutter->GetModelName().Std(),
             [this] { ClickOn('ok  '); });
    Whenever("Save Cut to a File", [this] {
      if (Shown('cReg')) Tick('cReg', false);
      ClickOn('ok  ');
    });
    // It presses on until some message has been noted in m_sTold, and then gives up. Otherwise a
    // refused start would be tried again and again.
    Whenever("Print and Cut", [this] {
      if (Front() && Shown('bNxt') && Shown('bNxt')->isEnabled())
        ClickOn(m_sTold.empty() ? 'bNxt' : 'not!');
    });
    Whenever("Finding the Marks", [this] {
      if (Front() && Shown('bDon') && Shown('bDon')->isEnabled()) ClickOn('bDon');
    });
    Whenever("Cut Sent", [this] { ClickOn('ok  '); });
    // Four kinds of message are just closed. Other text is gathered in m_sTold, which CheckRun
    // takes for a refusal and accepts only where a run may be refused.
    Whenever(kMessage, [this] {
      const QString text = ReadFront();
      if (!text.contains("has been saved") && !text.contains("makes no copies") &&
          !text.contains("own materials") && !text.contains("FlexCut"))
        m_sTold += text.toStdString();
      ClickOn('ok  ');
    });
  }

  Settings& GetSettings() const { return m_pCutter->GetSettings(); }
  const Profile& GetProfile() const { return m_pCutter->GetProfile(); }
  // The count must be above 0. The remainder gives the same choices with any standard library, as
  // the standard fixes the numbers of mt19937 but not those of its distributions.
  int Below(size_t count) { return int(m_Random() % count); }
  bool OneIn(int count) { return Below(count) == 0; }

  // The page and the cutter.

  void SetByHand(Tool& tool) {
    // Both ends can come up: for a scale from 1 to 33, Below(33) gives 0 to 32, so the value is 1
    // to 33.
    const auto any = [&](const ValueScale& scale) {
      return scale.min + Below(scale.max - scale.min + 1);
    };
    const Settings& settings = GetSettings();
    if (settings.Has(CAP_SPEED)) tool.m_nSpeed = any(GetProfile().speed);
    if (settings.Has(CAP_PRESSURE)) tool.m_nPressure = any(GetProfile().force);
    if (settings.Has(CAP_PASSES)) tool.m_nPasses = 1 + Below(2);
    // In whole machine units: at 1016 to the inch, 0.01 gives 10.16 and so 10. Both values lie
    // well above the 0.004 inch from which CheckTrack takes a blade to swivel.
    if (settings.Has(CAP_BLADE_OFFSET_VALUE) && tool.m_nKind == kCutTool)
      tool.m_fBladeOffset = std::round(settings.m_nUnitsPerInch * (OneIn(2) ? 0.01 : 0.02));
    // An overcut would lengthen the strokes, and CheckTrack tells the number of passes from their
    // length.
    tool.m_fOvercut = tool.m_nOvercutIndex = 0;
  }

  Material MakeMaterial(int holder, ToolKind kind) {
    auto listed = GetSettings().GetMaterialPresets(holder).GetShown();
    std::erase_if(listed, [&](auto* one) { return one->m_nKind != kind || one->m_bCustom; });
    // The list must be known to have entries before Below is asked, which can't divide by 0.
    if (OneIn(3) && !listed.empty()) return *listed[Below(listed.size())];
    Material material = GetSettings().GetMaterialPresets(holder).GetCustomEntry(kind);
    Tool tool = kind == kCutTool ? GetSettings().GetCutTool(0) : GetSettings().GetDrawTool(0);
    SetByHand(tool);
    tool.StoreToMaterialPreset(material, true);
    material.m_bCustom = false;                                     // as a project has it
    // GetDueTool looks for this 5000 and expects the general tool's value in its place.
    if (OneIn(4)) material.m_nSpeed = material.m_nPressure = 5000;  // for another machine
    // No preset is found by this name, so GetDueTool expects the tool as it was without a
    // material.
    if (OneIn(6)) material.m_sName = "One that this cutter doesn't have";
    return material;
  }

  void LayOutPage() {
    Data().SetOrientation(JOV_VektData::Orientation(Below(2)), false);
    std::vector<JOV_VektObject*> selected;
    for (int i = 0; i < kShapes; ++i) {
      // The middles lie 0.8 apart, more than the widest shape, so none overlap. Shape 5 is in
      // column 1 of row 1: its middle is at 5.0 and it is 0.38 wide, so it begins at 4.81. The row
      // relies on i / 4 dropping the remainder.
      const double width = Shape::kHeight + Shape::kWider * (i + 1);
      // The first five shapes take one fill each, so that no row of the colour list is without a
      // shape; the others draw theirs.
      Shape shape{AddBox(4.2 + i % 4 * 0.8 - width / 2, 4.2 + i / 4 * 0.8, width, Shape::kHeight),
                  i < kFills ? i : Below(kFills), Below(2), Below(2), CutDrawType::kCut};
      // The first of each holder are plain, so that there is always something for both.
      if (i < 2) shape.holder = i;
      if (i >= 2 && OneIn(2))
        shape.type = GetProfile().cutTypes[Below(GetProfile().cutTypes.size())];
      if (i >= 2 && (OneIn(4) || shape.type == CutDrawType::kColorLayerCut))
        shape.type = CutDrawType::kDraw;
      // IsDue never expects a cut of kPrintCutPrint, so one of the first five could leave its
      // colour with nothing to cut.
      if (i < kFills && shape.type == CutDrawType::kPrintCutPrint) shape.type = CutDrawType::kCut;
      JOV_VektObject& object = *shape.object;
      object.SetTool(shape.holder);
      // The object keeps the 0 or 1 it was given, but the checks expect the holder that the
      // machine has: with a single one, 1 % 1 makes it 0.
      shape.holder %= GetSettings().GetToolCount();
      if (i >= 2 && !OneIn(3)) {
        shape.material =
            MakeMaterial(shape.holder, shape.type == CutDrawType::kDraw ? kDrawTool : kCutTool);
        object.SetCutMaterialPreset(&*shape.material);
      }
      object.SetCutDrawType(shape.type);
      object.SetPen(&m_Pens[shape.pen]);
      // The digit moves one place for each fill, 0x40, 0x400 and so on up to 0x400000, so the five
      // colours differ.
      const JOV_Color color(0x40u << shape.fill * 4);
      object.SetFillColor(color);
      JOV_VektGradient gradient;
      gradient.SetTwoStops(color, JOV_Color::kWhite);
      // A gradient lies on its shape, so no two are the same.
      if (shape.fill >= 3 && i >= kFills)
        object.SetFillColor(JOV_Color(0x40u << (shape.fill %= 3) * 4));
      // Only shapes 3 and 4 get here with a fill of 3 or more. For a later one the line above has
      // made 3 into 0 or 4 into 1, with that colour.
      if (shape.fill >= 3) object.SetGradient(&gradient);
      object.SetFillType(shape.fill >= 3 ? FillType::kGradient : FillType::kColor);
      if (i < 2 || !OneIn(3)) selected.push_back(&object);
      m_vShapes.push_back(shape);
      // Once, after the fifth shape, the box below adds a sixth colour, for which m_vFills has a
      // place. It isn't in m_vShapes, so no cut is expected of it.
      if (i != kFills - 1) continue;
      // A colour with nothing to cut in it.
      selected.push_back(AddBox(5, 5, 0, 0));
      selected.back()->SetFillColor(JOV_Color(0x123456u));
      selected.back()->SetFillType(FillType::kColor);
    }
    Select(selected);
    Page().GetTilingData().SetColumns({.nEven = 2});
  }

  /// As the General tab has been left.
  void SetTools() {
    Settings& settings = GetSettings();
    // Going from one way of placing to another moves the head of these.
    if (GetProfile().placedByPad) settings.m_nCutMode = CutMode::kWysiwyg;
    settings.m_bPenJobs = !OneIn(4);
    // Holder 0 always gets a cutting tool. A higher one gets a drawing tool in half the cases,
    // unless the run wants two blades.
    for (int holder = settings.GetToolCount() - 1; holder >= 0; --holder) {
      settings.SetToolKind(holder,
                           holder > 0 && !m_Choices.bTwoBlades && OneIn(2) ? kDrawTool : kCutTool);
      // Both tools are set, whichever is in the holder, since by material GetDueTool picks one by
      // the shape's type.
      for (Tool* tool : {&settings.GetDrawTool(holder), &settings.GetCutTool(holder)}) {
        SetByHand(*tool);
        tool->m_bForceCutDraw = OneIn(3);
        tool->m_MaterialPreset = {kCustomPresetNames[tool->m_nKind]};
      }
    }
    settings.FollowUserPresets();
  }

  // In the order of the fields. Values in braces are worked out from left to right, so a seed
  // always gives the same choices.
  Choices MakeChoices() {
    return {unsigned(m_Random()),
            OneIn(2),
            OneIn(2),
            OneIn(2),
            OneIn(2),
            OneIn(3),
            OneIn(3),
            OneIn(3),
            OneIn(3),
            OneIn(3),
            OneIn(4),
            OneIn(4),
            OneIn(2),
            Below(3)};
  }

  // The user.

  void Tick(long tag, bool bOn) {
    // A click toggles, so it is made only if the state differs. A box that the window doesn't have
    // is passed over.
    if (auto* box = Shown<QAbstractButton>(tag); box && box->isChecked() != bOn) box->click();
  }
  // The index wraps around the length of the list: 2 in a list of two picks row 0.
  void Pick(long tag, int index) {
    const auto* list = Shown<QComboBox>(tag);
    if (list && list->currentIndex() != index % list->count()) Choose(tag, index % list->count());
  }
  // Rows count from 0. Home comes first, so that it doesn't matter where an earlier press left the
  // list.
  void PressOnRow(long list, int row, Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
    QTest::keyClick(Shown(list), Qt::Key_Home);
    for (int i = 0; i < row; ++i) QTest::keyClick(Shown(list), Qt::Key_Down);
    QTest::keyClick(Shown(list), key, modifiers);
  }

  template <class Dialog = JOV_VektCutSettings2Dialog>
  std::multimap<int, Point> ReadPreview() {
    // A shape has an entry for each place of its outline, so copies give it several. Outlines of
    // other objects, such as the empty box, are left out.
    std::multimap<int, Point> shown;
    for (const auto& part : FrontDialog<Dialog>().GetPreview().GetData().vParts)
      for (const CutOutline& outline : part.vOutlines)
        for (int i = 0; i < kShapes; ++i)
          if (m_vShapes[i].object->GetObjectId() == outline.nObjectId)
            for (const Matrix3x3& place : part.vPlaces)
              shown.emplace(i, place.Map(outline.path.GetCurveBounds().Center()));
    return shown;
  }

  void ChooseGroups() {
    OpenTab(3);
    // Tiles stay off until ChooseAll sets them. The window shows one tile, so a shape outside it
    // would be missing both before and after a row is unticked below, and m_Unticked wouldn't get
    // it.
    Tick('cTil', false);
    OpenTab(1);
    Tick('cLps', m_Choices.bByMaterial);
    if (m_Choices.bByMaterial) {
      Pick('mLlv', m_Choices.bOneJob);
      Pick('mLlo', !m_Choices.bAsTheyLie);
      PressOnRow('uLlv', 1 + Below(3), Qt::Key_Up, Qt::ControlModifier);
    }
    if (m_Choices.bByMaterial && !m_Choices.bTwoBlades) {
      // Which shapes belong to a material's row isn't known here, so they are told by what the
      // preview loses when the row is unticked.
      const auto before = ReadPreview();
      PressOnRow('uLlv', Below(4), Qt::Key_Space);
      const auto after = ReadPreview();
      for (const auto& [shape, place] : before)
        if (!after.contains(shape)) m_Unticked.insert(shape);
    }

    OpenTab(2);
    Pick('mCtC', !m_Choices.bByColor);
    // The row to untick is 2, 3 or 4, so the colours of the two plain shapes keep their ticks. The
    // row to move is 1 to 5, as row 0 has nothing above it.
    const int off = 2 + Below(kFills - 2), moved = 1 + Below(kFills);
    // This must come before the moves below: only until then does row n hold fill n.
    PressOnRow('uClv', off, Qt::Key_Space);
    for (int i = 0; i < kShapes; ++i)
      if (m_vShapes[i].fill == off) m_Unticked.insert(i);
    m_vFills.resize(kFills + 1);
    std::iota(m_vFills.begin(), m_vFills.end(), 0);
    // The row goes up by three places, or to the top if that is nearer. With moved = 5 it passes
    // rows 4, 3 and 2, and m_vFills becomes 0 1 5 2 3 4; with moved = 2 it makes two steps.
    for (int row = moved; row > std::max(moved - 3, 0); --row) {
      PressOnRow('uClv', row, Qt::Key_Up, Qt::ControlModifier);
      std::swap(m_vFills[row], m_vFills[row - 1]);
    }
  }

  void ChooseAll() {
    Tick('cSel', m_Choices.bSelection);
    Tick('cMrh', m_Choices.bMirrorH);
    Tick('cMrv', m_Choices.bMirrorV);
    Pick('mCmd', m_Choices.nMode);
    ChooseGroups();
    // Both make the groups anew, which must keep their ticks and their order.
    OpenTab(3);
    Tick('cTil', m_Choices.bTiles);
    OpenTab(0);
    if (Shown('mMul') && OneIn(2)) Pick('mMul', 2);
    if (!m_Choices.bCopies) return;
    OpenTab(4);
    Tick('cCop', true);
    if (m_Choices.bLongRoll)
      for (const long side : {'eMtw', 'eMth'}) TypeInto(side, "400");
    if (m_Choices.bLongRoll) TypeInto('eVsp', "150");
    // Two rows or two columns give two of each shape, which CheckRun counts as due. The long roll
    // always takes rows.
    TypeInto(m_Choices.bLongRoll || OneIn(2) ? 'eRow' : 'eCol', "2");
    Press(Qt::Key_Return);
    OpenTab(0);
  }

  // The window can come up several times in a run. The first time the choices are made, and the
  // settings window may be opened; then, or at the next time, the run is started; after that the
  // window is cancelled.
  void AnswerCutWindow() {
    const bool bFirst = !std::exchange(m_bChosen, true);
    if (bFirst) ChooseAll();
    if (bFirst && m_Choices.bSettings && Shown('bSet')) return ClickOn('bSet');
    if (std::exchange(m_bStarted, true)) return ClickOn('not!');
    // The preview and a copy of the settings are kept just before the start, so the checks don't
    // depend on what the run itself changes.
    m_Shown = ReadPreview();
    m_Chosen = GetSettings();
    m_Choices.bToMarks &= Shown('bPct') != nullptr;
    // Marks go before saving. Without a button to cut, the run is saved even if that wasn't
    // chosen.
    m_Choices.bSave = !m_Choices.bToMarks && Shown('bSav') && (m_Choices.bSave || !Shown('bCut'));
    ClickOn(m_Choices.bToMarks ? 'bPct' : m_Choices.bSave ? 'bSav' : 'bCut');
  }

  void AnswerJobWindow() {
    // What has been sent up to now belongs to the step before, so it must be taken before a new
    // one is added.
    m_vSteps.back().bytes += TakeSent();
    const bool bSkips = m_Choices.bSkips && OneIn(3);
    m_vSteps.push_back({"", ReadPreview<JOV_VektCutColorJobDialog4>(), bSkips});
    ClickOn(bSkips ? 'bSkp' : 'bCut');
  }

  /// Answers all that was sent or saved.
  std::string RunWith(const Choices& choices) {
    m_Choices = choices;
    // A seed of the run's own makes its clicks independent of what earlier runs have drawn. The
    // test relies on this when it repeats the first run.
    m_Random.seed(choices.seed);
    m_bChosen = m_bStarted = false;
    m_sTold.clear();
    m_Unticked.clear();
    // As for a project just opened, in which nobody has moved a material yet.
    workspace.Get<std::map<int64_t, GroupChoices>>().clear();
    Page().GetMaterialPlaces().clear();
    // One empty step stands ready, as AnswerJobWindow and the line after Run add bytes to the last
    // one.
    m_vSteps = {{}};
    const JOV_Path& folder = JOV_VektCutterSaveCutDialog::s_Folder = std::string(MakeTestFolder());
    SetTools();
    Run('mCut');
    m_vSteps.back().bytes += TakeSent();
    // A directory is read in no set order, so the number after "_J" sorts the files, with 10 after
    // 2. A file without one counts as 0.
    std::map<int, std::string> files;
    for (const auto& file : std::filesystem::directory_iterator(folder.GetPathText())) {
      const std::string name = file.path().filename();
      const size_t number = name.find("_J");
      files[number == name.npos ? 0 : std::atoi(&name[number + 2])] = file.path();
    }
    for (const auto& [number, file] : files) m_vSteps.push_back({*JOV_Path(file).ReadFile()});

    const Choices& c = m_Choices;
    SCOPED_TRACE(testing::Message()
                 << "colour " << c.bByColor << ", material " << c.bByMaterial << c.bOneJob
                 << c.bAsTheyLie << ", selection " << c.bSelection << ", mirror " << c.bMirrorH
                 << c.bMirrorV << ", copies " << c.bCopies << c.bLongRoll << ", tiles " << c.bTiles
                 << ", settings " << c.bSettings << ", save " << c.bSave << ", mode " << c.nMode
                 << ", marks " << c.bToMarks);
    CheckRun();
    std::string all;
    for (const Step& step : m_vSteps) all += step.bytes + '\n';
    return all;
  }

  // What must have happened.

  bool IsByMaterial() const { return m_Choices.bByMaterial && !m_Choices.bToMarks; }

  Tool GetDueTool(const Shape& shape) const {
    const Settings& settings = *m_Chosen;
    // Unless the cut is by material, the holder alone decides, whatever type or material the shape
    // has.
    if (!IsByMaterial()) return settings.GetToolData(shape.holder);
    Tool tool = shape.type == CutDrawType::kDraw ? settings.GetDrawTool(shape.holder)
                                                 : settings.GetCutTool(shape.holder);
    if (!shape.material ||
        !settings.GetMaterialPresets(0).FindByName(shape.material->m_sName, true))
      return tool;
    const Tool general = tool;
    tool.ApplyMaterialPreset(*shape.material, settings.GetBladePresets(shape.holder));
    // A 5000 that is still there came from MakeMaterial and is out of this machine's range, so the
    // value from before the material is due.
    if (tool.m_nSpeed == 5000) tool.m_nSpeed = general.m_nSpeed;
    if (tool.m_nPressure == 5000) tool.m_nPressure = general.m_nPressure;
    return tool;
  }

  bool IsDue(int index) const {
    const Shape& shape = m_vShapes[index];
    const Tool tool = GetDueTool(shape);
    // Creasing goes with either kind of tool. Otherwise drawing needs a drawing tool and the other
    // types a cutting tool, unless the tool is forced or the machine does both in one job.
    const bool bFits = shape.type == CutDrawType::kCreasing ||
                       (shape.type == CutDrawType::kDraw) == (tool.m_nKind == kDrawTool);
    return !m_Unticked.contains(index) && shape.type != CutDrawType::kPrintCutPrint &&
           (bFits || tool.m_bForceCutDraw || m_Chosen->DrawsAndCutsInOneJob()) &&
           (shape.object->IsSelected() || !m_Chosen->m_bCutSelection);
  }

  Plot ReadBack(const std::string& bytes) {
    const Driver driver = GetProfile().driver;
    return driver == Driver::kBrother ? ReadFile(bytes) : DecodeInMachine(bytes, driver);
  }

  /// It has the shapes as the mat goes in, which it takes for 8 mm narrower. Only tiles lie as on
  /// the page.
  Plot ReadFile(const std::string& bytes) {
    Plot plot;
    const CutLayout layout = CutLayout::Of(Data());
    const JobPlacement mat(*m_pCutter, layout);
    const bool bKeepsPlace = m_Chosen->m_nCutMode == CutMode::kWysiwyg && !layout.bVertical;
    // The 8.13 mm in machine units: at 1000 to the inch, about 320.
    const Point narrower{bKeepsPlace ? 8.13 / 25.4 * double(m_Chosen->m_nUnitsPerInch) : 0, 0};
    const auto toMachine = [&](Point page) {
      const Point point = m_pCutter->PageToMachine(page);
      return m_Choices.bTiles ? mat.Orient(point) : point + narrower;
    };
    const ImportResult read =
        FindImportFormat("job.fcm")->makeImporter()->ImportBuffer(bytes, {kKeepCoordinates});
    read.object->VisitLeaves([&](const JOV_VektObject& leaf) {
      leaf.VisitOutputPaths([&](const JOV_VektPath& path) {
        Polyline& stroke = plot.vStrokes.emplace_back();
        for (const JOV_VektPoint& node : path.GetNodes())
          stroke.push_back(toMachine(node.Position()));
      });
    });
    // CheckStep looks up values for each stroke, so there must be as many. These are empty, and
    // CheckValues passes over a speed or force that isn't there.
    plot.vValues.resize(plot.vStrokes.size());
    return plot;
  }

  void CheckValues(const Shape& shape, const Plot::Values& sent) const {
    const Tool tool = GetDueTool(shape);
    const Driver driver = GetProfile().driver;
    if (sent.speed && m_Chosen->SendsSpeed()) {
      EXPECT_EQ(*sent.speed, tool.m_nSpeed);
    }
    if (sent.force && m_Chosen->SendsForce()) {
      EXPECT_TRUE(GetProfile().force.Contains(*sent.force)) << *sent.force;
      // A score may be sent with another force than the tool's, but still one within the machine's
      // scale.
      EXPECT_TRUE(*sent.force == tool.m_nPressure || shape.type == CutDrawType::kScore)
          << *sent.force << " for " << tool.m_nPressure;
    }
    if (m_Chosen->GetToolCount() > 1) {
      const bool bFromZero =
          driver == Driver::kSkyCut || driver == Driver::kKnkForce || driver == Driver::kTovak;
      // Shapes count holders from 0. The three drivers above do so too, while for the others
      // holder 0 is sent as 1.
      EXPECT_EQ(sent.holder, shape.holder + !bFromZero);
    }
  }

  /// The holder runs around the outline by the blade's offset.
  void CheckTrack(int index, const Polyline& stroke, bool bNewBlade) const {
    const Tool tool = GetDueTool(m_vShapes[index]);
    const Box box = Plot{{stroke}}.GetBounds();
    const double inch = double(m_Chosen->m_nUnitsPerInch);
    // The shorter side is the height, even if the page was turned. A box 0.22 inches high is 0.02
    // over the shape's 0.2, half of it on either side, so the offset is 0.01.
    const double offset = (std::min(box.Width(), box.Height()) - Shape::kHeight * inch) / 2;
    const bool bSwivels = offset > 0.004 * inch;
    if (bSwivels) {
      EXPECT_NEAR(offset / inch * 25.4, m_Chosen->GetBladeOffsetMm(tool), 0.08);
    }
    double length = 0;
    for (size_t i = 1; i < stroke.size(); ++i) length += GetPointDistance(stroke[i - 1], stroke[i]);
    // The four sides and, at the corners, quarter circles that make one whole circle. Shape 2 with
    // an offset of 0.01 inches has 0.8 + 0.18 + 0.063, about 1.043 inches.
    const double lap = (4 * Shape::kHeight + 2 * Shape::kWider * (index + 1)) * inch +
                       2 * std::numbers::pi * offset;
    // The 0.1 forgives strokes that are a little short: 1.95 laps give 2 passes, 1.5 give 1.
    EXPECT_EQ(int(length / lap + 0.1), tool.m_nPasses);
    // Round corners are cut as short lines, which each pass makes a little shorter.
    if (bSwivels && bNewBlade) {
      EXPECT_GT(length - lap * tool.m_nPasses, tool.m_fBladeOffset / 2)
          << "a blade that may point anywhere cuts its start again";
    }
  }

  /// From where the stroke should be. That is the same for all: room for the blade, or the marks.
  void CheckPlace(int index, Point middle, std::multimap<int, Point>& shown) {
    // A copy, so that turning the mirroring off for the comparison doesn't touch the cutter under
    // test.
    JOV_VektCutter unmirrored = *m_pCutter;
    unmirrored.GetSettings().m_bCutMirrorH = unmirrored.GetSettings().m_bCutMirrorV = false;
    const CutLayout mat = CutLayout::Of(Data());
    const JobPlacement placement(unmirrored, mat);
    // In this mode the strokes are counted from the middle of the mat, so it is added before they
    // are compared.
    if (m_Chosen->m_nCutMode == CutMode::kCenter && !m_Choices.bToMarks)
      middle = middle + placement.ToMachine(mat.GetMatRect().Center());
    const auto getMiss = [&](const auto& place) {
      return (middle - placement.ToMachine(place.second)) * (25.4 / m_Chosen->m_nUnitsPerInch);
    };
    const auto [first, end] = shown.equal_range(index);
    ASSERT_NE(first, end) << "the preview hasn't shown it";
    const auto nearest = std::ranges::min_element(
        first, end, {}, [&](const auto& place) { return Length(getMiss(place)); });
    const Point miss = getMiss(*nearest);
    // Each place can be used once. Two copies must lie on two places, and a cut too many finds
    // none left. The miss has to be worked out before its entry goes.
    shown.erase(nearest);
    // The first shape checked in a run sets the shift, and the others must agree with it within
    // 0.15 mm.
    if (!m_Shift) m_Shift = miss;
    EXPECT_LT(GetPointDistance(miss, *m_Shift), 0.15) << miss.x << ", " << miss.y << " mm";
    // How far a tile's file has moved depends on what else is on its sheet.
    const bool bMoved = GetProfile().driver == Driver::kBrother && m_Choices.bTiles;
    EXPECT_TRUE(m_Choices.bToMarks || bMoved || Length(miss) < 1.5)
        << miss.x << ", " << miss.y << " mm";
  }

  /// Answers the shapes in it, as often as they were cut.
  std::vector<int> CheckStep(const Step& step) {
    const Plot plot = step.bytes.empty() ? Plot() : ReadBack(step.bytes);
    EXPECT_FALSE(plot.bToolDown);
    // A copy for each step, as CheckPlace takes out what it has found.
    std::multimap<int, Point> shown = step.shown.value_or(m_Shown);
    if (m_Choices.bToMarks) shown.clear();
    for (int i = 0; m_Choices.bToMarks && i < kShapes; ++i)
      shown.emplace(i, m_vShapes[i].object->GetBounds().Center());
    std::vector<int> cut;
    std::set<int> holders;
    for (size_t i = 0; i < plot.vStrokes.size(); ++i) {
      const Box box = Plot{{plot.vStrokes[i]}}.GetBounds();
      // A stroke without any size tells no shape, so it is neither counted nor checked.
      if (box.Width() + box.Height() == 0) continue;
      // A box of 0.37 by 0.22 inches differs by 0.15, which is 5 times 0.03, so it is shape 4.
      // Rounding allows half a step, 0.015 inches, either way, and abs allows for a turned page.
      const int index = int(std::lround(std::abs(box.Width() - box.Height()) /
                                        m_Chosen->m_nUnitsPerInch / Shape::kWider)) -
                        1;
      EXPECT_TRUE(index >= 0 && index < kShapes) << box.Width() << " by " << box.Height();
      if (index < 0 || index >= kShapes) continue;
      SCOPED_TRACE("shape " + std::to_string(index));
      cut.push_back(index);
      CheckValues(m_vShapes[index], plot.vValues[i]);
      // The insert is true only for the first stroke of a holder in this step, when its blade may
      // point anywhere.
      CheckTrack(index, plot.vStrokes[i], holders.insert(m_vShapes[index].holder).second);
      // The cut window shows one tile.
      if (step.shown || !m_Choices.bTiles || shown.contains(index))
        CheckPlace(index, box.Center(), shown);
    }
    return cut;
  }

  /// Nothing is in one step for which the user would have to change the sheet or a tool.
  void CheckCompany(const std::vector<int>& cut) const {
    for (const int one : cut)
      for (const int other : cut) {
        // Each pair is met both ways around, so a rule that looks at the pen of one shape holds
        // for the other too.
        const Shape &a = m_vShapes[one], &b = m_vShapes[other];
        ASSERT_TRUE(!m_Choices.bByColor || m_Choices.bToMarks || a.fill == b.fill)
            << one << " with " << other;
        if (a.holder != b.holder || m_Chosen->DrawsAndCutsInOneJob()) continue;
        ASSERT_EQ(GetDueTool(a).m_nKind, GetDueTool(b).m_nKind) << one << " with " << other;
        const auto isDrawn = [&](const Shape& shape) {
          const Tool tool = GetDueTool(shape);
          return tool.m_nKind == kDrawTool &&
                 (shape.type == CutDrawType::kDraw || tool.m_bForceCutDraw);
        };
        // With a job for each pen, whatever is drawn shares its holder only with shapes of the
        // same pen. The second holder is exempt on machines where it creases.
        const bool bByPen = m_Chosen->m_bPenJobs && isDrawn(a) &&
                            !(a.holder == 1 && GetProfile().secondHolderCreases);
        ASSERT_TRUE(!bByPen || (isDrawn(b) && b.pen == a.pen)) << one << " with " << other;
      }
  }

  void CheckRun() {
    const Choices& c = m_Choices;
    m_Shift.reset();
    std::vector<int> counts(kShapes), due(kShapes), places;
    // Copies double what is due, except in a cut to the marks.
    for (int i = 0; i < kShapes; ++i) due[i] = !IsDue(i) ? 0 : c.bCopies && !c.bToMarks ? 2 : 1;
    for (const Step& step : m_vSteps) {
      const std::vector<int> cut = CheckStep(step);
      CheckCompany(cut);
      for (const int index : cut) ++counts[index];
      // The place in the list of the first shape's colour stands for the whole step, as
      // CheckCompany allows one colour in it.
      if (!cut.empty())
        places.push_back(std::ranges::find(m_vFills, m_vShapes[cut[0]].fill) - m_vFills.begin());
      if (step.bSkipped)
        for (const auto& [index, place] : *step.shown) due[index] = 0;
    }
    // These are refused before the first cut. A file doesn't tell where it has found marks.
    const bool bTooFar = m_sTold.find("can't reach") != m_sTold.npos ||
                         m_sTold.find("reaches beyond the area") != m_sTold.npos;
    const bool bMayRefuse =
        c.bToMarks || (c.bLongRoll && bTooFar) || std::ranges::count(due, 0) == kShapes;
    // A refusal that is allowed means that nothing at all may have been cut.
    if (bMayRefuse && !m_sTold.empty()) due.assign(kShapes, 0);
    EXPECT_TRUE(bMayRefuse || m_sTold.empty()) << m_sTold;
    EXPECT_EQ(counts, due) << m_sTold;
    // The steps must follow the colours as they were moved in the list. Equal places in a row are
    // fine, as one colour may need several steps.
    EXPECT_TRUE(!c.bByColor || c.bTiles || c.bToMarks || std::ranges::is_sorted(places));
  }

  // Seeded by the test for the page and the choices, and again by RunWith for each run.
  std::mt19937 m_Random;

 private:
  static JOV_VektPen MakePen(const char* name) {
    JOV_VektPen pen;
    pen.name = name;
    return pen;
  }

  JOV_VektCutter* m_pCutter;
  const JOV_VektPen m_Pens[2] = {MakePen("Red"), MakePen("Blue")};
  std::vector<Shape> m_vShapes;

  // Of one run.
  Choices m_Choices;
  bool m_bChosen, m_bStarted;
  std::optional<Settings> m_Chosen;  // when it was started
  std::multimap<int, Point> m_Shown;
  // Shapes that lost their tick with their material or colour, which IsDue leaves out.
  std::set<int> m_Unticked;
  std::vector<int> m_vFills;  // as they are listed
  std::vector<Step> m_vSteps;
  std::string m_sTold;
  std::optional<Point> m_Shift;
};

TEST_P(WholeRun, SendsWhatItsWindowShows) {
  const std::string name = testing::UnitTest::GetInstance()->current_test_info()->name();
  // The name differs for each model, so each gets a page of its own. Without the variable the sum
  // starts from 0, and it may wrap around, being unsigned.
  m_Random.seed(std::accumulate(name.begin(), name.end(),
                                unsigned(qEnvironmentVariableIntValue("MARLUNE_RANDOM_SEED")),
                                [](unsigned seed, char c) { return seed * 31 + c; }));
  LayOutPage();
  // The three sets are drawn before the first run, because RunWith seeds the generator anew.
  const Choices first = MakeChoices();
  Choices roll = MakeChoices(), print = MakeChoices();
  // A long roll with copies may go beyond the machine's reach, the one case besides marks or
  // nothing due in which CheckRun accepts a refusal.
  roll.bCopies = roll.bLongRoll = roll.bTwoBlades = true;
  roll.bByColor = roll.bSkips = roll.bTiles = false;
  print.bToMarks = true;

  const std::string bytes = RunWith(first);
  RunWith(roll);
  RunWith(print);
  // Settings, places in the lists or ticks left behind by the other two runs would show up as
  // different bytes.
  EXPECT_EQ(RunWith(first), bytes) << "the same choices, after other runs";
}

// GoogleTest takes only letters, digits and underscores in these names and wants no two alike, so
// the other characters go and the index and language are added.
INSTANTIATE_TEST_SUITE_P(Each, WholeRun, testing::ValuesIn(ListModels()), [](const auto& info) {
  std::string name = info.param.identifier;
  std::erase_if(name, [](char c) { return !std::isalnum(c); });
  return name + "_" + std::to_string(info.param.index) + "_" +
         std::to_string(int(info.param.language));
});

}  // namespace
