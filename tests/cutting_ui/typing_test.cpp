// A user who types into one field after the other without looking where the keys are.

#include <QLineEdit>

#include "cutting/ui/tools/edit_preset_dialog.h"
#include "cutting_ui/wizard_test.h"
#include "foundation/number_text.h"

namespace {

// Types numbers into dialogs through simulated keys and clicks, then reads every filled field
// back, so a digit that lands in the wrong place shows up as a wrong value. FillIn does this for
// the window in front, and the first test repeats it over several dialogs. The second test checks
// where typing goes after a number is refused.
class TypingTest : public WizardTest {
 protected:
  TypingTest() { AddBox(2, 2, 1, 1); }

  static QString GetText(const QWidget* view) {
    const auto* field = qobject_cast<const QLineEdit*>(view);
    return field ? field->text() : view->property("currentText").toString();
  }

  /// Types successive numbers into the fields of the window in front and its list of passes, and
  /// expects them there at the end.
  void FillIn(int first, bool bWithMouse) {
    QList<QWidget*> fields = GetTabStops(Front());
    fields.removeIf(
        [](QWidget* view) { return !qobject_cast<QLineEdit*>(view) && GetViewId(view) != 'mMul'; });
    // A failed assertion leaves only FillIn; the caller carries on.
    ASSERT_GE(fields.size(), 3);
    // The Tab reason makes a line edit select its text, so the first number replaces the old one.
    fields[0]->setFocus(Qt::TabFocusReason);
    for (int i = 0; i < fields.size(); ++i) {
      // Stops at whichever listed field Tab reaches first, even a wrong one; the number is then
      // typed there and the check at the end fails.
      while (!bWithMouse && QApplication::focusWidget() != fields[i] &&
             !fields.contains(QApplication::focusWidget()))
        Press(Qt::Key_Tab);
      const bool bField = qobject_cast<QLineEdit*>(fields[i]);
      if (bWithMouse && !bField) fields[i]->setFocus();  // a click would open the list
      if (bWithMouse && bField) {
        QTest::mouseClick(fields[i], Qt::LeftButton);
        Press(Qt::Key_A, Qt::ControlModifier);
      }
      TypeText(std::to_string(first + i).c_str());
      // Two steps up and two down must cancel out and leave the typed number.
      if (bField)
        for (const Qt::Key key : {Qt::Key_Up, Qt::Key_Up, Qt::Key_Down, Qt::Key_Down}) Press(key);
      if (!bWithMouse) Press(Qt::Key_Tab);
    }
    // Checked only after all typing, so an entry that alters an earlier field is caught too. With
    // first = 30 the third field must read 32.
    for (int i = 0; i < fields.size(); ++i)
      EXPECT_EQ(TextToDouble(GetText(fields[i]).toUtf8()), first + i)
          << ToTag(GetViewId(fields[i])) << (bWithMouse ? " clicked" : " by Tab");
  }
  // Takes the bytes from the highest down, so 0x6D4D756C becomes "mMul".
  static std::string ToTag(long id) {
    return {char(id >> 24), char(id >> 16), char(id >> 8), char(id)};
  }
  void FillInBothWays(int first = 1) {
    for (const bool bWithMouse : {false, true}) FillIn(first, bWithMouse);
  }
};

TEST_F(TypingTest, EachNumberGoesWhereItBelongs) {
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  Expect("Cut", [&] {
    for (int tab = 0; tab < Front()->findChild<QTabWidget*>()->count(); ++tab) {
      SCOPED_TRACE(tab);
      OpenTab(tab);
      if (Shown('cCop')) ClickOn('cCop');
      if (Shown('eBof')) FillInBothWays();
      if (Shown('cCop')) FillInBothWays(30);
    }
    ClickOn('not!');
  });
  Run('mCut');

  Expect("Print and Cut", [&] {
    FillInBothWays();
    ClickOn('not!');
  });
  Show(MachineWindow::kPrintAndCut, cutter);

  Select({Page().GetRoot().GetChildren()[0].get()});
  Expect("Material", [&] {
    FillInBothWays();
    ClickOn('not!');
  });
  EditMaterialOfSelection(workspace);
}

TEST_F(TypingTest, ARefusedNumberIsTypedAgainWhereItWas) {
  Use(Driver::kPlotterGeneric);
  Expect("Cut", [&] {
    const std::function<void()> ways[] = {
        [&] { Press(Qt::Key_Tab); },
        [&] { QTest::mouseClick(Shown('eBof'), Qt::LeftButton); },
        [&] { OpenTab(1); },
        [&] { QTest::mouseClick(Shown('mMul'), Qt::LeftButton); },
    };
    for (const auto& leave : ways) {
      TypeInto('eOvr', "70");
      ExpectMessage("between 0 and 5");
      leave();
      Settle();
      // Typed without setting the focus: "2.00 mm" below proves that the field got the focus back
      // and that 70 was replaced, not extended.
      TypeText("2");
      Press(Qt::Key_Tab);
      EXPECT_EQ(GetText(Shown('eOvr')), "2.00 mm");
      EXPECT_EQ(GetText(Shown('mMul')), "1 pass");
    }
    ClickOn('not!');
  });
  Run('mCut');
}

}  // namespace
