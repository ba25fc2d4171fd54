// For every model: a control of the Cut and Settings windows changes what the machine gets, or it
// is greyed.

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QSlider>
#include <QTimer>
#include <set>
#include <sstream>

#include "cutting/models/catalogue.h"
#include "cutting/road/stand_ins.h"
#include "cutting/ui/machine/settings_dialog.h"
#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/window/general_pane.h"
#include "support/test_home.h"
#include "support/test_window.h"

namespace {

using Settings = JOV_VektCutterSettings;

/// These choose a machine, a set of values, what is cut or how something is shown.
const std::set<std::string> kNotValues = {"mMod", "mCnT", "mPrt", "ePrt", "mTol", "mClt", "mAut",
                                          "mMat", "mHol", "cPpx", "cSel", "mUni", "cSPs", "ePag"};
// The kins of models are dealt out over this many test parameters. A kin belongs to the share that
// equals the number of kins seen so far modulo 6, so the eighth one is run by parameter 2.
constexpr int kShares = 6;

/// The brand with one of its models.
BrandRow Narrow(BrandRow row, size_t index) {
  ModelRow model = row.models[index];
  // Where a model has no number of its own, its place in the full list stands in. It has to be
  // pinned before the list is cut down to one entry: the third model keeps 2, though it then
  // stands at 0.
  model.driverModel = model.driverModel.value_or(index);
  model.listed = true;
  row.models = {model};
  row.firstModel = 0;
  return row;
}

/// Models that agree in this have the same controls and the same use for them.
std::string GetKin(const JOV_VektCutter& cutter) {
  const Profile& p = cutter.GetProfile();
  std::ostringstream kin;
  // The driver's model number counts for these three drivers alone. For the rest the product below
  // is 0, so models that differ in nothing but that number fall into one kin and are tried once. A
  // new profile value that decides what a control does has to be added to the columns, or models
  // that differ in it are skipped.
  const bool bByModel =
      p.driver == Driver::kKnk || p.driver == Driver::kSaga || p.driver == Driver::kBrenmoorPrinter;
  for (const uint64_t column :
       {uint64_t(p.driver), uint64_t(bByModel * cutter.GetDriverModel()), uint64_t(p.language),
        uint64_t(p.compensatesBladeItself), p.capabilities, p.capabilities2, p.deviceFlags,
        uint64_t(p.unheeded), uint64_t(p.holders.size())})
    kin << column << ' ';
  for (const MarkOffer& offer : p.marks) kin << int(offer.style) << ' ';
  return kin.str();
}

/// So that nothing is greyed only because something else is off.
void SwitchAllOn(Settings& settings) {
  settings.m_bUseSoftwareSpeedForce = settings.m_bUseMoveSpeed = true;
  if (settings.Has(CAP_AFTER_CUT)) settings.m_nAfterCut = AfterCut::kAdvance;
  if (settings.GetProfile().extras & Profile::kOrbit)
    settings.m_nOrbitMode = settings.kCircularOrbit;
  settings.m_fOrbitDiameter = 3;
  settings.SetToolKind(0, kCutTool);
  settings.GetCutTool(0).m_nPasses = 2;
  settings.GetCutTool(0).m_bAutoBlade = true;
  // The pointer is null where the settings have no marks.
  if (JOV_VektRegMarks* marks = settings.GetRegMarks()) {
    marks->SetSegMarks(true);
    marks->SetSegMarks2(true);
    marks->SetSegX(100);
    marks->SetSegY(100);
  }
}

/// All that leaves the computer with these settings: a job, a trace, moves by hand, the printed
/// marks and a search for them.
std::string GetAllOutput(JOV_VektCutter& cutter) {
  Settings& settings = cutter.GetSettings();
  std::ostringstream output;
  // Each recording starts with a new device and a reset machine state, so nothing carries over
  // from the one before and two outputs differ through the settings alone.
  const auto record = [&](bool bSpooled, const std::function<void(JOV_VektDevice&)>& work) {
    cutter.GetMachineState() = {.bMatLoaded = true};
    ScriptedMachine machine{.bSpooled = bSpooled, .nUnplugAfter = bSpooled ? SIZE_MAX : 300};
    const std::unique_ptr<JOV_VektDevice> device = CreateDevice(cutter);
    machine.PlugInto(*device);
    work(*device);
    // The baud rate belongs to the line and not to the bytes, so without it here a control for the
    // speed would look dead.
    output << machine.sReceived << machine.line.nBaudRate << '\n';
  };
  CutTask task = MakeTask(
      cutter, {MakeF(), MakeCircle({5, 5}, 0.4), MakePolygon({{6, 2}, {7, 2}}, false),
               MakePolygon({{6, 3}, {7, 3}}, false), MakePolygon({{6, 4}, {7, 4}}, false)});
  // Objects 2, 3 and 4 are the three short lines: one is scored, one drawn, and one cut with the
  // second tool if there is one.
  task.vParts[0][2].nAction = CutAction::kScore;
  task.vParts[0][3].nAction = CutAction::kDraw;
  task.vTools.push_back(settings.GetCutTool(1));
  // The comparison is itself the tool's index, 1 or 0.
  task.vParts[0][4].nTool = settings.GetToolCount() > 1;
  for (const bool bTrace : {false, true})
    record(true, [&](JOV_VektDevice& device) {
      device.SetLaserMode(bTrace);
      device.Open(task, nullptr);
    });
  record(true, [&](JOV_VektDevice& device) {
    device.BeginJob();
    for (const int step : {2, 3}) device.Jog(device.kUp, step);
    device.Close();
  });
  if (JOV_VektRegMarks* marks = settings.GetRegMarks()) {
    // Design, paper, material and mat all differ in size, so a setting that goes by another of
    // them moves the marks.
    marks->CreateMarks({.design = JOV_Rect<double>{4, 4, 24, 34},
                        .mat = {30, 40},
                        .material = {28, 38},
                        .paper = {{26, 36}, {1, 1, 1, 1}}});
    output << int(marks->GetKind());
    for (const auto& mark : marks->CreateObjects()) {
      const JOV_Rect<double> box = mark->GetBounds();
      output << box.left << box.top << box.right << box.bottom << mark->GetAppearance().strokeWidth;
      mark->VisitOutputPaths([&](const JOV_VektPath& path) {
        for (const JOV_VektPoint& node : path.GetNodes()) output << node.Position().x;
      });
    }
    // This changes the caller's cutter and isn't undone. The test therefore passes a probe whose
    // settings are copied anew before each call, and not the cutter that the controls show.
    settings.m_nConnectionType = ConnectionType::kSerial;
    record(false, [&](JOV_VektDevice& device) {
      if (device.BeginJob()) device.ReadRegMarkCommand(*marks);
    });
  }
  return output.str();
}

// Goes through the controls of a form as a user would and compares the complete output before and
// after. A control that is disabled or hidden is passed over, so being greyed is the one accepted
// way to have no effect.
class ControlsTest : public testing::TestWithParam<int>, public TestWindow {
 protected:
  ControlsTest() {
    // A value that is refused can open a modal box, which would hold up the handler for good. The
    // timer still fires inside the box's own event loop and closes it.
    m_Refusals.callOnTimeout([] {
      if (QWidget* message = QApplication::activeModalWidget()) message->close();
    });
    m_Refusals.start(1);
  }

  /// Uses each control of a form and puts it back. Answers those that made no difference.
  std::string FindDead(JOV_Dialog& form, const std::function<std::string()>& getOutput) {
    QWidget* root = NativeView<QWidget>(form);
    std::string dead;
    for (QWidget* view : root->findChildren<QWidget*>()) {
      const std::string tag = view->property("tag").toString().toStdString();
      if (tag.size() != 4 || kNotValues.contains(tag) || !view->isVisibleTo(root) ||
          !view->isEnabled())
        continue;
      // The control may sit in a pane within the form, so its handler is called on the dialog
      // directly around it.
      JOV_Dialog& owner = JOVNS_Dialog_Impl::Around(view)->Dialog();
      // Packs the tag as a four-character literal is packed, first character highest: "mMat" gives
      // 'mMat'.
      const long id = tag[0] << 24 | tag[1] << 16 | tag[2] << 8 | tag[3];
      // The untouched output is already in the set, so a second, different one proves that the
      // control does something.
      std::set<std::string> outputs = {getOutput()};
      size_t wanted = 2;
      // The last of the values is the one that it had.
      const auto walk = [&](const auto& values, const auto& set) {
        for (const auto& value : values) {
          // Once enough outputs are known the other values are skipped, but the last is still set,
          // to restore the control. Addresses are compared because an earlier value may equal the
          // last one.
          if (outputs.size() >= wanted && &value != &values.back()) continue;
          // Check boxes, sliders and lists are set silently, so that their handler runs once,
          // through the call below. A text field keeps its signals, as typing has to be noticed.
          view->blockSignals(!qobject_cast<QLineEdit*>(view));
          set(value);
          view->blockSignals(false);
          qobject_cast<QLineEdit*>(view) ? owner.OnEditEnd(id) : void(owner.OnCommand(id));
          if (outputs.size() < wanted) outputs.insert(getOutput());
        }
      };
      if (auto* box = qobject_cast<QCheckBox*>(view)) {
        walk(std::array{!box->isChecked(), box->isChecked()},
             [&](bool on) { box->setChecked(on); });
      } else if (auto* slider = qobject_cast<QSlider*>(view)) {
        walk(std::array{slider->minimum(), slider->maximum(), slider->value()},
             [&](int value) { slider->setValue(value); });
      } else if (auto* list = qobject_cast<QComboBox*>(view)) {
        std::vector<int> entries;
        for (int i = 0; i < std::min(list->count(), 3); ++i) entries.push_back(i);
        // Up to three entries must all give different outputs. A list with a single entry wants 1,
        // which the untouched output already meets, so it never counts as dead.
        wanted = entries.size();
        entries.push_back(list->currentIndex());
        walk(entries, [&](int entry) { list->setCurrentIndex(entry); });
      } else if (auto* field = qobject_cast<QLineEdit*>(view)) {
        const double value = field->text().section(u' ', 0, 0).toDouble();
        const auto toText = [](double number) { return QString::number(number); };
        const QString before = field->text();
        // Three attempts, since one may be rounded or limited back to the old value: 10 gives
        // 11.1, 8 and 21, while 0 gives 0.1, 0 and 1.
        walk(std::array{toText(value * 1.1 + 0.1), toText(value * 0.8), toText(value * 2 + 1),
                        before},
             [&](const QString& text) { field->selectAll(), field->insert(text); });
        // The form must accept the text that it showed itself, and show it in the same way again.
        EXPECT_EQ(field->text(), before) << tag << " can't be typed again";
      } else {
        continue;
      }
      ++m_nUsed;
      if (outputs.size() < wanted) dead += " " + tag;
    }
    return dead;
  }

  SkippingClock m_Clock;
  QTimer m_Refusals;
  int m_nUsed = 0;
};

TEST_P(ControlsTest, EachChangesWhatIsSentOrIsGreyed) {
  const JOV_VektDevicePort file{ConnectionType::kFile, 0,
                                std::string(MakeTestFolder()) + "/machine"};
  std::set<std::string> seen;
  for (const BrandRow& brand : GetAllBrands())
    for (size_t model = 0; brand.offered && model < brand.models.size(); ++model) {
      JOV_VektCutter cutter(Narrow(brand, model));
      // The kin is inserted before the share is looked at, so every parameter counts the same kins
      // in the same order and no kin is run twice or left out.
      if (!seen.insert(GetKin(cutter)).second || int(seen.size() % kShares) != GetParam()) continue;
      Settings& settings = cutter.GetSettings();
      SwitchAllOn(settings);
      // For the machines that are moved as soon as the cut mode changes.
      const ConnectionType connection = std::exchange(settings.m_nConnectionType, file.nType);
      settings.SetConnectionPort(&file);
      cutter.GetMachineState().bMatLoaded = true;

      CutSession session(workspace, cutter);
      JOV_VektCutSettings2Pane_General4 general(session);
      general.CreateChild(general.kForm);
      JOV_VektCutter probe(Narrow(brand, model));
      const auto getOutput = [&] {
        general.GetPad().Pause();
        probe.GetSettings() = settings;
        // Has to follow the copy, which brings the file connection with it.
        probe.GetSettings().m_nConnectionType = connection;
        return GetAllOutput(probe);
      };
      std::string dead = FindDead(general, getOutput);

      JOV_VektCutterSettingsDialog window(session);
      JOV_Dialog& form = window;
      form.CreateModeless("JOVNS_VektCutterSettingsWindowController");
      dead += FindDead(form, [&] {
        Settle();
        // The window's values must be taken over before getOutput copies the settings, or each
        // control in it would seem dead.
        EXPECT_TRUE(form.UpdateData());
        return getOutput();
      });
      EXPECT_EQ(dead, "") << brand.identifier << " " << brand.models[model].name;
    }
  // Guards against a share that passes because it found hardly any controls to use.
  EXPECT_GT(m_nUsed, 50);
}

// The range ends before kShares, so the parameters are 0 to 5, the possible remainders.
INSTANTIATE_TEST_SUITE_P(AllModels, ControlsTest, testing::Range(0, kShares));

}  // namespace
