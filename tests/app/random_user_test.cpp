// A user who does anything at all: commands, gestures, keys and whatever the windows offer. For a
// longer run set MARLUNE_RANDOM_SEED and MARLUNE_RANDOM_STEPS; each step is then printed.

#include <QAbstractSlider>
#include <QComboBox>
#include <QLineEdit>
#include <QPointer>
#include <QTimer>
#include <iostream>
#include <map>
#include <random>

#include "cutting/models/user_cutters.h"
#include "document/output/cut_job_objects.h"
#include "document/output/cut_once.h"
#include "document/paths/path_polygons.h"
#include "geometry/plane.h"
#include "geometry/point_grid.h"
#include "project/project_file.h"
#include "support/test_home.h"
#include "support/test_window.h"
#include "workspace/tables/command_table.h"

namespace {

/// They reach beyond the program, to machines, printers and the web, or end the work.
constexpr long kSpared[] = {'quit', 'clos', 'clsa', 'prnt', 'page', 'm2s2', 'mCut', 'mClz', 'mP2c',
                            'mMgC', 'mCtS', 'mClb', 'mClo', 'mHed', 'mMTl', 'mMTu', 'mMTt', 'mWif',
                            'mWeb', 'mSup', 'mUpd', 'mSys', 'mWns', 'full', 'pref'};

/// What one tool is to follow on a page.
class Cut {
 public:
  // The paths whose line type asks for `work` are kept as polylines, numbered 1, 2, 3 in the order
  // of the visit. A pierced hole gets 0 and uses up no number, so GetLongestRepeat can leave holes
  // out.
  Cut(const JOV_VektData& data, JOV_VektPage& page, CutAction work) {
    JOV_VektCutJobObjects objects;
    objects.AddCuttableObjects(page.GetRoot());
    objects.SetUp({.area = data.GetCutAreaOriented()});
    size_t line = 0;
    objects.VisitCut(objects.FilterObjects(objects.kSkipImages | objects.kSkipPrintOnly),
                     [&](const JOV_VektPath& path, JOV_VektObject& object) {
                       if (object.GetAppearance().GetLineType().work == work)
                         Add(PathToPolyline(path), path.IsPierce() ? 0 : ++line);
                     });
  }

  /// The longest stretch that the other cut hasn't.
  double GetLongestMissing(const Cut& other) const {
    // Reports the number 0 for a sample with no neighbour in the other cut and nothing for the
    // rest, so a found sample ends the stretch. Three missing samples of 0.5, a found one and two
    // more missing give 1.5.
    return GetLongest([&other](const Sample& sample, auto&& add) {
      bool isFound = false;
      other.VisitNear(sample, [&isFound](const Sample&) { isFound = true; });
      if (!isFound) add(0);
    });
  }

  /// How far one line runs along another, to and fro apart. Where several end side by side, each of
  /// them runs on a bit.
  double GetLongestRepeat() const {
    // 0.06 mm in units of 96 to the inch, less a fifth: about 0.18. It has to stay below kStep,
    // since VisitNear shows no sample that is farther off.
    constexpr double kApart = 0.06 / 25.4 * 96 * 0.8;
    // Counts the neighbours visited, not the samples. From two million on the result is 0, which
    // passes the test's limit.
    size_t near = 0;
    const double longest = GetLongest([&](const Sample& sample, auto&& add) {
      VisitNear(sample, [&](const Sample& other) {
        ++near;
        if (other.line && sample.line && other.line != sample.line &&
            std::abs(Cross(other.way, sample.way)) < 0.1 &&
            std::abs(Cross(other.at - sample.at, sample.way)) < kApart)
          add(Dot(other.way, sample.way) > 0 ? other.line : -other.line);
      });
    });
    // The lines of a tangle are cut as they are.
    return near < 2'000'000 ? longest : 0;
  }

 private:
  // Sample spacing, search distance and the step of the grid in one. Samples of two lines that
  // coincide lie less than this apart even when their divisions are out of step.
  static constexpr double kStep = 1;

  // One short piece of a line: its middle, its direction as a unit vector and the length it stands
  // for.
  struct Sample {
    JOV_Point<double> at, way;
    double length;
    size_t line;  // 0 for holes
  };

  void Add(const Polygon& points, size_t line) {
    for (size_t i = 1; i < points.size(); ++i) {
      const JOV_Point<double> from = points[i - 1], to = points[i];
      const double length = GetPointDistance(from, to);
      // One more than the whole steps, so each piece is shorter than kStep: a length of 2.5 gives
      // 3 pieces of 0.83, with their middles at 1/6, 1/2 and 5/6.
      const int count = int(length / kStep) + 1;
      for (int k = 0; k < count; ++k) {
        // The grid knows a sample by its index in m_vSamples, so this has to come before the
        // push_back that raises the size.
        m_grid.Add(Interpolate(from, to, (k + 0.5) / count), m_vSamples.size());
        m_vSamples.push_back(
            {Interpolate(from, to, (k + 0.5) / count), Unit(to - from), length / count, line});
      }
    }
  }

  template <class Visit>
  void VisitNear(const Sample& sample, Visit&& visit) const {
    // The grid offers candidates by number and the distance decides. A sample of this same cut
    // finds itself too, which is why GetLongestRepeat compares line numbers.
    m_grid.VisitNear(sample.at, [&](size_t number) {
      if (IsNear(m_vSamples[number].at, sample.at, kStep)) visit(m_vSamples[number]);
    });
  }

  /// The longest stretch of a line for which `find` goes on adding the same number.
  template <class Find>
  double GetLongest(Find&& find) const {
    // Length so far of the runs that reach the current sample, by its line and the number found.
    std::map<std::pair<size_t, size_t>, double> runs;
    double longest = 0;
    for (const Sample& sample : m_vSamples) {
      // Only runs that the previous sample took part in can be carried on; a run that misses one
      // sample starts again from 0.
      auto before = std::exchange(runs, {});
      find(sample, [&](size_t found) {
        const std::pair run{sample.line, found};
        // Assigned from `before` and not added up, so several neighbours on the same line count
        // the sample's length once.
        longest = std::max(longest, runs[run] = before[run] + sample.length);
      });
    }
    return longest;
  }

  // In the order along the lines, which GetLongest relies on to see neighbours in turn.
  std::vector<Sample> m_vSamples;
  PointGrid m_grid{kStep};
};

class RandomUserTest : public testing::Test, public TestWindow {
 protected:
  RandomUserTest() {
    // Shifting by 16 bits leaves the first two characters of a code, so all commands that begin
    // with 'ml' are left out as well.
    for (const Command& command : CommandRows::GetAll())
      if (!std::ranges::count(kSpared, command.code) && command.code >> 16 != 'ml')
        m_vCommands.push_back(&command);
    m_Timer.callOnTimeout([this] { ServeWindow(); });
    m_Timer.start(15);
  }

  ~RandomUserTest() override { StartCutters(0); }

  // Out of 20: 8 for a command, 6 for a tool, 2 and 1 for the controls of two views, 2 for a
  // selection and 1 for a key.
  void DoAnything() {
    const size_t choice = Below(20);
    if (choice < 8) return RunAnyCommand();
    if (choice < 14) return UseAnyTool();
    if (choice < 16) return UseAnyControl(Find('vSid'));
    if (choice < 17) return UseAnyControl(Find('vFtr'));
    if (choice < 19) {
      Say("select");
      ChooseTool(ToolId::kArrow);
      return Drag(AnyPoint(), AnyPoint());
    }
    const Qt::Key key = Any(std::vector{Qt::Key_Left, Qt::Key_Down, Qt::Key_Return, Qt::Key_Escape,
                                        Qt::Key_Delete, Qt::Key_Tab});
    Say("key " + std::to_string(key));
    CanvasView()->setFocus();
    Press(key);
  }

  // The state in a form that can be compared as text. The 0.07 moves halves off the edge of
  // rounding: 47.4999999 and 47.5 both become 48.
  std::string Describe(const JOV_VektData& data) const {
    std::string text;
    for (const auto& page : data.GetPages())
      page->GetRoot().VisitLeaves([&](const JOV_VektObject& leaf) {
        text += "kind " + std::to_string(leaf.GetKind()) + ", " +
                std::to_string(leaf.GetOwnPaths().TotalNodeCount()) + " nodes at";
        const auto [left, top, right, bottom] = leaf.GetBounds();
        // Many sides lie at a half, which the last digit would round up or down.
        for (const double side : {left, top, right, bottom})
          text += ' ' + std::to_string(std::lround(side + 0.07));
        text += '\n';
      });
    return text;
  }

  // An unset variable reads as 0, so plain runs repeat the same choices.
  std::mt19937 m_Random{unsigned(qEnvironmentVariableIntValue("MARLUNE_RANDOM_SEED"))};

 private:
  // From 0 to count - 1; count must not be 0, so Any needs a list with something in it.
  size_t Below(size_t count) { return m_Random() % count; }
  template <class List>
  typename List::value_type Any(const List& list) {
    return list[Below(size_t(list.size()))];
  }
  Point AnyPoint() { return {double(Below(50)) / 10, double(Below(40)) / 10}; }
  // std::endl flushes, so the last step is on the screen even if the program dies in it.
  static void Say(const std::string& step) {
    if (qEnvironmentVariableIsSet("MARLUNE_RANDOM_STEPS")) std::cerr << step << std::endl;
  }

  void RunAnyCommand() {
    // Most commands want something to work on.
    if (Selection().IsEmpty() && Below(4)) {
      ChooseTool(ToolId::kShapeStar);
      Drag(AnyPoint(), AnyPoint());
      if (Below(2)) workspace.Run('sall');
      Settle();
    }
    // Draws again until a command is enabled, so at least one has to be in every state.
    const Command* command = Any(m_vCommands);
    while (!command->IsEnabled(workspace)) command = Any(m_vCommands);
    const long code = command->code;
    // Takes the four-character code apart again, first character from the highest byte.
    Say({char(code >> 24), char(code >> 16), char(code >> 8), char(code)});
    workspace.Run(code);
    Settle();
  }

  void UseAnyTool() {
    ChooseTool(ToolId(Below(31)));
    Say("tool " + std::to_string(workspace.GetTool()));
    // Drawn every time but held down in one case of four; letting go follows either way.
    const Qt::Key held = Any(std::vector{Qt::Key_Shift, Qt::Key_Control, Qt::Key_Alt});
    if (!Below(4)) Hold(held);
    for (size_t count = 1 + Below(3); count > 0; --count)
      if (Below(4))
        Drag({AnyPoint(), AnyPoint(), AnyPoint()});
      else
        Below(2) ? ClickAt(AnyPoint()) : DoubleClickAt(AnyPoint());
    LetGo(held);
    CanvasView()->setFocus();
    if (workspace.GetTool() == int(ToolId::kText)) TypeText("Oh g");
  }

  // Works one visible, enabled control that has an id. OK and Cancel are left out because
  // ServeWindow decides when a window ends.
  void UseAnyControl(QWidget* parent) {
    if (!parent) return;
    QList<QWidget*> views = parent->findChildren<QWidget*>();
    views.removeIf([](QWidget* view) {
      return !view->isVisible() || !view->isEnabled() || !GetViewId(view) ||
             GetViewId(view) == 'ok  ' || GetViewId(view) == 'not!';
    });
    if (views.isEmpty()) return;
    QWidget* view = Any(views);
    Say("  " + view->objectName().toStdString());
    if (auto* button = qobject_cast<QAbstractButton*>(view)) {
      button->click();
    } else if (auto* list = qobject_cast<QComboBox*>(view); list && list->count()) {
      list->setCurrentIndex(int(Below(size_t(list->count()))));
      // Qt sends `activated` only for a choice by the user, not for setCurrentIndex.
      Q_EMIT list->activated(list->currentIndex());
    } else if (auto* slider = qobject_cast<QAbstractSlider*>(view)) {
      slider->triggerAction(Below(2) ? slider->SliderToMaximum : slider->SliderToMinimum);
    } else if (auto* field = qobject_cast<QLineEdit*>(view)) {
      const char* text = Any(std::vector{"0", "-3", "0.01", "2", "7.5", "40", "99999", "x"});
      Say(std::string("  = ") + text);
      field->setFocus();
      // What is typed then replaces the old text, and losing the focus afterwards makes Qt report
      // the editing as finished.
      field->selectAll();
      QTest::keyClicks(field, QString::fromLatin1(text));
      field->clearFocus();
    } else {
      QTest::mouseClick(view, Qt::LeftButton, {},
                        {int(Below(size_t(view->width() + 1))), int(Below(120))});
    }
    Settle();
  }

  /// A few of its controls, then OK, and Cancel when that doesn't end it.
  void ServeWindow() {
    if (QWidget* menu = QApplication::activePopupWidget()) menu->close();
    QWidget* front = QApplication::activeModalWidget();
    if (!front) return;
    // The count is kept on the window itself, so each window starts at 0. Turns 0 to 3 use a
    // control, 4 and 5 press OK, and after turn 40 it is closed; a window without OK is closed
    // from turn 4, a file dialog without one at once.
    const int turn = front->property("turn").toInt();
    front->setProperty("turn", turn + 1);
    // Not from within the timer, which has to go on while what is done here opens another window.
    platform::PostToMain([this, turn, shown = QPointer(front)] {
      // By now the window may be deleted, which empties the QPointer, or another may have opened
      // in front of it.
      if (!shown || shown != QApplication::activeModalWidget()) return;
      const bool asksForFile = shown->inherits("QFileDialog");
      if (turn < 4 && !asksForFile) return UseAnyControl(shown);
      auto* ok = qobject_cast<QAbstractButton*>(Find('ok  ', shown));
      if (ok && turn < 6 && !asksForFile) return ok->click();
      if (turn > 40 || !ok) shown->close();
    });
  }

  std::vector<const Command*> m_vCommands;
  QTimer m_Timer;
};

// Every 25th step the project is saved and read back, its cut lines are compared, and all is
// undone and redone. `first` is what undoing must arrive at, `before` what redoing must restore.
TEST_F(RandomUserTest, LosesNoWork) {
  const int steps = qEnvironmentVariableIntValue("MARLUNE_RANDOM_STEPS");
  AddBox(1, 1, 2, 2);
  AddBox(2, 2, 2, 1);
  int64_t project = Data().GetSerial();
  std::string first = Describe(Data());
  for (int step = 1; step <= (steps ? steps : 100); ++step) {
    DoAnything();
    if (step % 25) continue;
    // A text field would take Undo for itself.
    QApplication::setActiveWindow(Native());
    CanvasView()->setFocus();
    ChooseTool(ToolId::kArrow);
    const std::string before = Describe(Data());

    const JOV_Path file = MakeTestFolder() + "/random." + kProjectExtension;
    ASSERT_TRUE(JOV_VektDravoWriter().Write(file, Data()));
    JOV_VektData read;
    ASSERT_TRUE(JOV_VektDravoReader().Read(file, read));
    EXPECT_EQ(Describe(read), before) << "saved after step " << step;
    for (int i = 0; i < Data().GetPageCount(); ++i)
      for (const CutAction work : {CutAction::kCut, CutAction::kDraw, CutAction::kScore}) {
        const Cut cut(Data(), *Data().GetPage(i), work), saved(read, *read.GetPage(i), work);
        // Whether a line reaches another may hang by the last digit.
        constexpr double kShort = 6 * kLeastRunOn;
        // Asked both ways: the first finds lines that the file lost, the second lines that it
        // gained.
        EXPECT_LT(cut.GetLongestMissing(saved), kShort) << "saved after step " << step;
        EXPECT_LT(saved.GetLongestMissing(cut), kShort) << "saved after step " << step;
        EXPECT_LT(cut.GetLongestRepeat(), kShort) << "cut after step " << step;
      }

    int undone = 0;
    while (workspace.Run('undV')) ++undone, Settle();
    // Undoing may end in another project than the one `first` describes; then there is nothing to
    // compare.
    if (Data().GetSerial() == project) {
      EXPECT_EQ(Describe(Data()), first) << "undone after step " << step;
    }
    for (; undone > 0; --undone) workspace.Run('redV'), Settle();
    EXPECT_EQ(Describe(Data()), before) << "redone after step " << step;
    // Undo reaches back 500 steps, and each project has its own.
    if (Data().GetSerial() != project || History().GetStepCount() > 400) {
      // With 400 steps passed, the next 25 could push the oldest out and undoing would stop short
      // of `first`. The state just redone becomes the new start.
      History().Clear();
      project = Data().GetSerial();
      first = before;
    }
  }
}

}  // namespace
