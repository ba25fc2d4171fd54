/*
 * Types, pastes and steps in plain edit boxes and in measure boxes, then checks the shown text,
 * the number read back and how often the end of an edit is reported. A window template holds one
 * field of either class and counts those reports. Most tests let the program set a value, type
 * over it, and then press Return or read the field. The text and the exact number behind it are
 * separate: the number keeps decimals that are not shown until the user types something. The
 * measure box adds units, so a number may be typed in one unit and read in another.
 */
#include "ui/controls/edit_box.h"

#include <QClipboard>
#include <QLineEdit>
#include <QToolButton>
#include <QToolTip>

#include "foundation/localized_text.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/edit_command.h"
#include "ui/native/stepper.h"
#include "ui/user.h"

namespace {

using Box = JOV_ControlEditBox;
using Measure = JOV_ControlEditBoxMeasure;

/// A window with one field, and what it reports.
template <class Field>
struct Window : JOV_Dialog {
  Window() {
    CreateWindow({0, 0, 300, 100}, kShown);
    field.Create(*this, 'fiel', {10, 10, 200, 40});
    // Typing, selection and focus depend on an active window, so every test waits for it here.
    EXPECT_TRUE(QTest::qWaitForWindowActive(GetImpl()->View()));
  }
  void OnEditEnd(long id) override {
    EXPECT_EQ(id, 'fiel');
    ++edits;
  }
  std::string Text() const { return field.GetText().Std(); }

  Field field;
  int edits = 0;
};

}  // namespace

TEST(EditBox, TakesOnlyWhatItsFilterAllows) {
  // Characters are judged one by one, so "-1.5a" leaves "15" in an integer field. A typed comma
  // becomes a point, and full-width digits, points and several dash-like signs become their ASCII
  // forms before the filter sees them.
  const struct {
    int filter;
    const char* typed;
    const char* kept;
  } cases[] = {
      {Box::kAnything, "a-1.é", "a-1.é"},     {Box::kLetters, "a-1.é", "aé"},
      {Box::kSignedInteger, "-1.5a", "-15"},  {Box::kInteger, "-1.5a", "15"},
      {Box::kSignedDecimal, "-1.5a", "-1.5"}, {Box::kDecimal, "-1,5a", "1.5"},
      {Box::kName, "a_1-é", "a_1é"},          {Box::kSignedDecimal, "－１２．５", "-12.5"},
      {Box::kSignedInteger, "−１２", "-12"},  {Box::kSignedDecimal, "ー１２。５", "-12.5"},
  };
  Window<Box> window;
  for (const auto& c : cases) {
    window.field.SetFilter(c.filter);
    window.field.ClearText();
    Type(window, 'fiel', c.typed);
    EXPECT_EQ(window.Text(), c.kept) << c.filter;
  }
}

TEST(EditBox, RefusesAPasteAsAWholeAndKeepsWhatTheProgramShows) {
  Window<Box> window;
  auto* field = qobject_cast<QLineEdit*>(ViewOf(window, 'fiel'));
  window.field.SetFilter(Box::kInteger);
  // The filter holds for input only; the program may show any text, and later typing must not
  // strip it.
  window.field.SetText("about 7");
  QTest::keyClick(field, Qt::Key_Home);
  QTest::keyClicks(field, "x5");
  EXPECT_EQ(window.Text(), "5about 7");
  // One bad character refuses the whole paste. Inserting just the "12" would give a number nobody
  // copied.
  QGuiApplication::clipboard()->setText("12a");
  field->paste();
  EXPECT_EQ(window.Text(), "5about 7");
  QGuiApplication::clipboard()->setText("123");
  field->paste();
  EXPECT_EQ(window.Text(), "5123about 7");
}

TEST(EditBox, ReadsNumbers) {
  Window<Box> window;
  long whole = -1;
  double number = -1;
  // Without a number the checked getters return false and leave their argument alone, which is why
  // both still hold -1 after the loop, while GetInt answers 0.
  for (const char* none : {"", "abc", "-"}) {
    window.field.SetText(none);
    EXPECT_FALSE(window.field.GetIntChecked(whole)) << none;
    EXPECT_FALSE(window.field.GetDoubleChecked(number)) << none;
    EXPECT_EQ(window.field.GetInt(), 0);
  }
  EXPECT_EQ(whole, -1);
  EXPECT_EQ(number, -1);
  // Leading blanks and trailing words are skipped, and GetInt cuts the decimals off instead of
  // rounding.
  window.field.SetText(" 42.9 pieces");
  EXPECT_EQ(window.field.GetInt(), 42);
  EXPECT_EQ(window.field.GetDouble(), 42.9);
  // Far beyond the range of a long; the result has to stay large and must not wrap to zero or a
  // negative number.
  window.field.SetText("1e300");
  EXPECT_GT(window.field.GetInt(), 1000000);
  // No decimals and a width of 8: 3.7 is rounded to "4" and padded with seven blanks.
  window.field.SetDouble(3.7, 0, 8);
  EXPECT_EQ(window.Text(), "       4");
}

TEST(EditBox, AnUntouchedNumberKeepsTheDecimalsThatAreNotShown) {
  Window<Box> window;
  window.field.SetDouble(1.0 / 3, 2);
  EXPECT_EQ(window.Text(), "0.33");
  EXPECT_EQ(window.field.GetDouble(), 1.0 / 3);
  // The same digits as shown, but typed: now they are the value, and the hidden third is gone.
  Type(window, 'fiel', "0.33");
  EXPECT_EQ(window.field.GetDouble(), 0.33);
  // GetInt follows the shown "3"; cutting 2.7 off would give 2.
  window.field.SetDouble(2.7, 0);
  EXPECT_EQ(window.field.GetInt(), 3) << "as it is shown";
}

TEST(EditBox, AWideNumberIsAppliedAndForgottenAsAnyOther) {
  Window<JOV_ControlEditBoxMeasure> window;
  auto* field = qobject_cast<QLineEdit*>(ViewOf(window, 'fiel'));
  window.field.SetUnit(JOV_ControlEditBoxMeasure::kMillimetres, false);
  window.field.SetDouble(7, 2);
  Type(window, 'fiel', "１．５　ｃｍ");
  // Undoing step by step has to lead back to the program's text, so turning wide characters into
  // plain ones must not break the undo history.
  field->undo();
  while (field->isUndoAvailable()) field->undo();
  EXPECT_EQ(window.Text(), "7.00 mm");
  Type(window, 'fiel', "１．５　ｃｍ");
  // The typed text keeps its own unit, in plain characters, while the value is read in the field's
  // unit: 1.5 cm is 15 mm.
  QTest::keyClick(field, Qt::Key_Return);
  EXPECT_EQ(window.edits, 1);
  EXPECT_DOUBLE_EQ(window.field.GetDouble(), 15);
  EXPECT_EQ(field->text(), "1.5 cm");
}

TEST(EditBox, StepsWithinItsRange) {
  // A step ends at the limit: 9.8 + 0.5 gives 10.00, not 10.30. A value below the range moves by
  // one step, from 2 to 3, and does not jump to the minimum of 5. Text without a number counts as
  // 0, but an empty field stays empty and a field for letters does not step.
  const struct {
    int filter;
    double min, max, step;
    const char* text;
    int direction;
    const char* stepped;
  } cases[] = {
      {Box::kSignedDecimal, 0, 10, 0.5, "9.8", +1, "10.00"},
      {Box::kSignedDecimal, 0, 10, 0.5, "10", +1, "10.00"},
      {Box::kDecimal, 0, 10, 0.5, "0.2", -1, "0.00"},
      {Box::kInteger, 0, 100, 1, "100", +1, "100"},
      {Box::kInteger, 5, 100, 1, "2", +1, "3"},
      {Box::kInteger, 0, 100, 1, "abc", +1, "1"},
      {Box::kInteger, 0, 100, 1, "", +1, ""},
      {Box::kLetters, 0, 100, 1, "5", +1, "5"},
  };
  Window<Box> window;
  int changes = 0;
  window.field.m_EventChange.Attach([&](Box* field) { changes += field == &window.field; });
  for (const auto& c : cases) {
    window.field.SetFilter(c.filter);
    window.field.SetSpinRange(c.min, c.max, c.step);
    window.field.SetText(c.text);
    window.field.OnSpin(c.direction);
    EXPECT_EQ(window.Text(), c.stepped) << c.text;
  }
  // One change event per case, including those where the text stays the same. A direct OnSpin call
  // doesn't count as the end of an edit.
  EXPECT_EQ(changes, int(std::size(cases)));
  EXPECT_EQ(window.edits, 0);
}

TEST(EditBox, ArrowsAndKeysStepAndAreReportedOnce) {
  Window<Box> window;
  window.field.SetFilter(Box::kInteger);
  window.field.SetInt(5);
  window.field.AttachSpinner(0, 100, 2);
  auto* arrows = ViewOf(window, 'fiel')->findChild<JOVNS_EditNSStepper*>();
  ASSERT_TRUE(arrows && arrows->isVisible());
  // First the up arrow, then the down arrow.
  const auto children = arrows->findChildren<QWidget*>();
  QTest::mouseClick(children[0], Qt::LeftButton);
  EXPECT_EQ(window.Text(), "7");
  QTest::mouseClick(children[1], Qt::LeftButton);
  EXPECT_EQ(window.Text(), "5");
  QTest::keyClick(ViewOf(window, 'fiel'), Qt::Key_Up);
  EXPECT_EQ(window.Text(), "7");
  // Every step by arrow or key is a finished edit of its own. Return afterwards has nothing new to
  // report, so the count stays at three.
  EXPECT_EQ(window.edits, 3);
  QTest::keyClick(ViewOf(window, 'fiel'), Qt::Key_Return);
  EXPECT_EQ(window.edits, 3);
  window.field.Show(false);
  EXPECT_FALSE(arrows->isVisible());
}

TEST(EditBox, TheNextNumberTakesThePlaceOfTheOneThatWasEnteredOrStepped) {
  Window<Box> window;
  window.field.SetFilter(Box::kInteger);
  window.field.AttachSpinner(0, 100);
  auto* field = qobject_cast<QLineEdit*>(ViewOf(window, 'fiel'));
  Type(window, 'fiel', "3");
  PressKey(window, Qt::Key_Return);
  // After Return the next digit replaces the number; appending would give "35". The same holds
  // after a step with the arrow.
  QTest::keyClicks(field, "5");
  EXPECT_EQ(window.Text(), "5");
  QTest::mouseClick(field->findChild<QToolButton*>(), Qt::LeftButton);
  EXPECT_EQ(window.Text(), "6");
  QTest::keyClicks(field, "7");
  EXPECT_EQ(window.Text(), "7");
}

TEST(EditBox, ADoubleClickSelectsTheWholeNumberOrAWord) {
  Window<Box> name;
  name.field.SetText("Door sign");
  Window<Measure> length;
  length.field.SetDouble(8.781, 3);
  // The same gesture takes one word of a name, but a measure together with its decimals and unit.
  for (const auto& [window, selected] :
       {std::pair<JOV_Dialog*, const char*>(&name, "Door"), {&length, "8.781 in"}}) {
    auto* field = qobject_cast<QLineEdit*>(ViewOf(*window, 'fiel'));
    const QPoint point(12, field->height() / 2);
    QTest::mouseClick(field, Qt::LeftButton, {}, point);
    QTest::mouseDClick(field, Qt::LeftButton, {}, point);
    // A hand that shakes by a pixel during the double click must not shrink the selection.
    if (window == &length) QTest::mouseMove(field, point + QPoint(1, 0));
    QTest::mouseRelease(field, Qt::LeftButton, {}, point);
    EXPECT_EQ(field->selectedText().toStdString(), selected);
  }
}

TEST(EditBox, AHeldArrowStopsWhenAWindowOpens) {
  Window<Box> window;
  window.field.SetFilter(Box::kInteger);
  window.field.SetInt(5);
  window.field.AttachSpinner(0, 100);
  int steps = 0;
  window.field.m_EventChange.Attach([&](Box*) {
    // Runs the event loop while the arrow is still held, so auto-repeat would step again if it
    // were not stopped.
    if (++steps == 1) QTest::qWait(400);  // serves the desktop as a message box does
  });
  auto* arrow = ViewOf(window, 'fiel')->findChild<QToolButton*>();
  // Not released until the end; the second wait shows that stepping doesn't resume after the
  // handler returns.
  QTest::mousePress(arrow, Qt::LeftButton);
  EXPECT_TRUE(QTest::qWaitFor([&] { return steps > 0; }));
  QTest::qWait(400);
  EXPECT_EQ(steps, 1);
}

TEST(EditBox, KeysOfTheEditMenuGoToTheFieldFirst) {
  Window<Box> window;
  int menu = 0;
  // A menu action with the same shortcut on the same window competes with the field. Ctrl+Z has to
  // undo the typing and leave the action untriggered.
  QAction undo;
  undo.setShortcut(QKeySequence::Undo);
  window.GetImpl()->View()->addAction(&undo);
  QObject::connect(&undo, &QAction::triggered, [&] { ++menu; });
  window.field.SetText("before");
  Type(window, 'fiel', "x");
  QTest::keyClick(ViewOf(window, 'fiel'), Qt::Key_Z, Qt::ControlModifier);
  EXPECT_EQ(window.Text(), "before");
  EXPECT_EQ(menu, 0);

  Type(window, 'fiel', "word");
  EXPECT_TRUE(EditFocusedField(EditCommand::kSelectAll));
  EXPECT_TRUE(EditFocusedField(EditCommand::kCut));
  EXPECT_EQ(window.Text(), "");
  EXPECT_TRUE(EditFocusedField(EditCommand::kPaste));
  EXPECT_TRUE(EditFocusedField(EditCommand::kPaste));
  EXPECT_EQ(window.Text(), "wordword");
  // Takes back only the second of the two pastes.
  EXPECT_TRUE(EditFocusedField(EditCommand::kUndo));
  EXPECT_EQ(window.Text(), "word");
  EXPECT_TRUE(EditFocusedField(EditCommand::kSelectAll));
  EXPECT_TRUE(EditFocusedField(EditCommand::kDelete));
  EXPECT_EQ(window.Text(), "");

  ViewOf(window, 'fiel')->clearFocus();
  // False tells the caller that no field took the command.
  EXPECT_FALSE(EditFocusedField(EditCommand::kPaste));
}

TEST(MeasureBox, ReadsEveryUnitInEveryOther) {
  const struct {
    int unit;
    const char* suffix;
    double perInch;
  } units[] = {{Measure::kInches, "in", 1},         {Measure::kMillimetres, "mm", 25.4},
               {Measure::kCentimetres, "cm", 2.54}, {Measure::kPoints, "pt", 72},
               {Measure::kMetres, "m", 0.0254},     {Measure::kFeet, "ft", 1 / 12.0}};
  Window<Measure> window;
  for (const auto& shown : units) {
    window.field.SetUnit(shown.unit, false);
    for (const auto& typed : units) {
      // Types 12 inches in each unit, so a field in feet that gets "304.800000mm" has to read 1.
      // The tolerance is scaled by the shown unit and is equally strict for metres and points.
      Type(window, 'fiel', (std::to_string(12 * typed.perInch) + typed.suffix).c_str());
      EXPECT_NEAR(window.field.GetDouble(), 12 * shown.perInch, 1e-4 * shown.perInch)
          << typed.suffix << " as " << shown.suffix;
    }
  }
}

TEST(MeasureBox, ReadsWhatPeopleType) {
  // A bare number takes the field's unit. Capitals are accepted, "5 mx" is read as metres, and an
  // unknown unit as in "5 xm" is ignored. "1e308 m" is finite but overflows when converted to
  // millimetres. "1,234.5" and fractions are refused as a whole, not read in part.
  const struct {
    const char* typed;
    double read;  // in millimetres; negative for nothing
  } cases[] = {{"3", 3},         {"2 cm", 20},    {"0.5 m", 500},  {"12,5 mm", 12.5},
               {" 1IN", 25.4},   {"5 mx", 5000},  {"5 xm", 5},     {"50 %", 4},
               {"", -1},         {"mm", -1},      {"inf", -1},     {"nan mm", -1},
               {"1e999 mm", -1}, {"1e308 m", -1}, {"1,234.5", -1}, {"1 1/2 in", -1},
               {"3\"", 76.2},    {"8½ in", -1},   {"8 ½", -1}};
  Window<Measure> window;
  window.field.SetUnit(Measure::kMillimetres, false);
  for (const auto& c : cases) {
    // Also the base for percentages: 50 % of 8 gives the expected 4.
    window.field.SetDouble(8, 2);
    Type(window, 'fiel', c.typed);
    // Typing nothing leaves the old text in place, so it has to be deleted to get an empty field.
    if (!*c.typed) QTest::keyClick(ViewOf(window, 'fiel'), Qt::Key_Delete);
    double read = -1;
    EXPECT_EQ(window.field.GetDoubleChecked(read), c.read >= 0) << c.typed;
    EXPECT_NEAR(read, c.read, 1e-9) << c.typed;
  }
}

TEST(MeasureBox, TellsWhatItCannotRead) {
  // The expected message is a localized text.
  LoadEnglishBundle();
  Window<Measure> window;
  for (const char* typed : {"20+5", "20 mm"}) {
    Type(window, 'fiel', typed);
    PressKey(window, Qt::Key_Return);
    QApplication::processEvents();
    // The third character tells the two inputs apart: "+" in "20+5", a blank in "20 mm".
    EXPECT_EQ(QToolTip::text(), typed[2] == '+' ? "“20+5” can't be read as a number." : "");
    QToolTip::hideText();
    EXPECT_TRUE(QTest::qWaitFor([] { return QToolTip::text().isEmpty(); }));
  }

  // Whoever clicks elsewhere can still read it once the button is up.
  QWindow* view = ViewOf(window, 'fiel')->window()->windowHandle();
  Type(window, 'fiel', "20+5");
  // While the button is down the message is held back, since a press or release would close a
  // tooltip at once.
  QTest::mousePress(view, Qt::LeftButton, Qt::NoModifier, {1, 1});
  PressKey(window, Qt::Key_Return);
  QApplication::processEvents();
  EXPECT_EQ(QToolTip::text(), "");
  QTest::mouseRelease(view, Qt::LeftButton, Qt::NoModifier, {1, 1});
  EXPECT_TRUE(QTest::qWaitFor([] { return !QToolTip::text().isEmpty(); }));
  QToolTip::hideText();

  // A key that isn't taken doesn't make another number of the rest.
  Window<Box> plain;
  plain.field.SetFilter(Box::kSignedDecimal);
  plain.field.SetDouble(7, 2);
  // The filter refuses "+", but the remaining "205" must not pass for the entry, so Return brings
  // back the last value. A refused sign behind the number, as in "45°", does no harm.
  Type(plain, 'fiel', "20+5");
  PressKey(plain, Qt::Key_Return);
  EXPECT_EQ(plain.Text(), "7.00");
  Type(plain, 'fiel', "45°");
  PressKey(plain, Qt::Key_Return);
  EXPECT_EQ(plain.Text(), "45");

  // The next whole number isn't what is left of the one before.
  auto* field = qobject_cast<QLineEdit*>(ViewOf(plain, 'fiel'));
  // A refused paste leaves the old number standing and must not spoil the valid one typed next.
  for (const char* refused : {"4,500", "4.5 mm", "x"}) {
    plain.field.SetDouble(45, 2);
    field->selectAll();
    QGuiApplication::clipboard()->setText(refused);
    field->paste();
    EXPECT_EQ(plain.Text(), "45.00");
    Type(plain, 'fiel', "46");
    PressKey(plain, Qt::Key_Return);
    EXPECT_EQ(plain.Text(), "46") << refused;
  }
}

TEST(MeasureBox, ChangesItsUnitWithoutLosingAnything) {
  Window<Measure> window;
  window.field.SetDouble(2, 2);
  EXPECT_EQ(window.Text(), "2.00 in");
  // With true the value is converted and shown anew; with false, further down, the text stays as
  // it is and only the reading changes, so "50.80 mm" gives 2 inches.
  window.field.SetUnit(Measure::kMillimetres, true);
  EXPECT_EQ(window.Text(), "50.80 mm");

  window.field.SetDouble(0.1, 2);
  // At two decimals 0.1 mm is shown as 0.00 in inches, metres and feet. It comes back only because
  // each change converts the exact value, not the text.
  for (const int unit : {Measure::kInches, Measure::kMetres, Measure::kFeet, Measure::kMillimetres})
    window.field.SetUnit(unit, true);
  EXPECT_EQ(window.Text(), "0.10 mm");
  EXPECT_NEAR(window.field.GetDouble(), 0.1, 1e-15);

  window.field.SetDouble(50.8, 2);
  window.field.SetUnit(Measure::kInches, false);
  EXPECT_EQ(window.Text(), "50.80 mm");
  EXPECT_NEAR(window.field.GetDouble(), 2, 1e-12);
}

TEST(MeasureBox, ShowsItsLastValueAgain) {
  Window<Measure> window;
  window.field.SetDouble(2, 2);
  Type(window, 'fiel', "two");
  // "two" holds no number to convert, so the text stays. The last good value takes on the new unit
  // all the same and appears with Redisplay.
  window.field.SetUnit(Measure::kMillimetres, true);
  EXPECT_EQ(window.Text(), "two");
  window.field.Redisplay();
  EXPECT_EQ(window.Text(), "50.80 mm");

  window.field.SetInt(7);
  Type(window, 'fiel', "-");
  window.field.Redisplay();
  EXPECT_EQ(window.Text(), "7 mm");
}

TEST(MeasureBox, BehindATextIsNoNumber) {
  Window<Measure> window;
  window.field.SetDouble(2, 2);
  // Calls the base class to show a text with no number behind it. The earlier 2 no longer counts,
  // so "90%" has nothing to be a percentage of, and Return restores the empty text.
  window.field.Box::SetText({});  // several sizes
  for (const char* typed : {"90%", "two"}) {
    Type(window, 'fiel', typed);
    PressKey(window, Qt::Key_Return);
    EXPECT_EQ(window.Text(), "");
    double read = 0;
    EXPECT_FALSE(window.field.GetDoubleChecked(read)) << read;
  }
}

TEST(MeasureBox, APercentageIsNoLength) {
  Window<Measure> window;
  window.field.SetUnit(Measure::kPercent, false);
  window.field.SetInt(50);
  EXPECT_EQ(window.Text(), "50 %");
  // A length can't be turned into a percentage and is refused. "75%" is taken as it stands, not as
  // a share of the 50 set before, which would give 37.5.
  Type(window, 'fiel', "10 mm");
  double read = 0;
  EXPECT_FALSE(window.field.GetDoubleChecked(read));
  Type(window, 'fiel', "75%");
  EXPECT_EQ(window.field.GetDouble(), 75);
}
