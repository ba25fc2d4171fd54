/*
 * Types, clicks and drags in a real workspace window and checks the text objects, the caret and
 * the undo steps that come of it. The fixture opens the window with the text tool chosen; its
 * helpers send Qt events to the canvas or run commands by their codes, and then let notifications
 * and events settle before the next check. Clicks are given in inches while objects are measured
 * in 96 units to the inch, hence the factors of 96. text() looks the selected text up anew at each
 * call and so follows the selection. Modal dialogs block, so their answers are armed first with
 * Later.
 */
#include <QAbstractButton>
#include <QComboBox>
#include <QInputMethodEvent>
#include <QMimeData>

#include "app/main/main_window.h"
#include "cutting/models/user_cutters.h"
#include "document/objects/folder.h"
#include "document/text/arch_text.h"
#include "document/text/text_on_path.h"
#include "document/text/text_selection.h"
#include "editing/text/font_commands.h"
#include "editing/text/ground.h"
#include "editing/text/text_defaults.h"
#include "editing/text/text_dialogs.h"
#include "foundation/clipboard.h"
#include "foundation/files/path_list.h"
#include "foundation/localized_text.h"
#include "graphics/installed_fonts.h"
#include "support/test_home.h"
#include "support/test_workspace.h"
#include "ui/native/form_loader.h"
#include "ui/user.h"
#include "workspace/settings/app_folders.h"
#include "workspace/tables/command_table.h"
#include "workspace/tables/section_table.h"

namespace {

using Point = JOV_Point<double>;

// Needs an open modal window. Returns null when no view in it has the id, and ClickInModal passes
// that on unchecked.
QWidget* FindInModal(long id) {
  for (QWidget* view : QApplication::activeModalWidget()->findChildren<QWidget*>())
    if (GetViewId(view) == id) return view;
  return nullptr;
}

void ClickInModal(long id) { ClickView(FindInModal(id)); }

class TextEditing : public testing::Test {
 protected:
  // The window is made the active one because typed keys and the input method need it; the fields
  // of a pane can take that away later.
  TextEditing() {
    workspace.GetSettings().SetDefaults();
    if (!workspace.GetCurrentData()) workspace.NewDocument();
    window.Open();
    QApplication::setActiveWindow(view()->window());
    canvas().SetTool(ToolId::kText);
    Settle();
  }

  QWidget* view() { return ViewOf(window, 'uPgv'); }
  ToolCanvas& canvas() { return *workspace.GetCanvas(); }
  JOV_VektObject& root() { return workspace.GetCurrentPage()->GetRoot(); }
  // May be called only while a text is selected. Where none is expected, the tests ask
  // GetSelectedText itself.
  JOV_VektObjectGroupText& text() { return *GetSelectedText(workspace); }

  // Notifications go first, since they can cause repaints and other events, which the second line
  // then handles.
  void Settle() {
    workspace.DeliverNotifications();
    QApplication::processEvents();
  }
  QPoint At(Point inches) {
    const Point point = canvas().DocumentToView(inches);
    return {int(std::round(point.x)), int(std::round(point.y))};
  }
  // The delay of 500 ms keeps two clicks in a row from counting as a double click.
  void ClickAt(Point inches) {
    QTest::mouseClick(view(), Qt::LeftButton, {}, At(inches), 500);
    Settle();
  }
  void Keys(const char* typed) {
    QTest::keyClicks(view(), typed);
    Settle();
  }
  void Key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
    QTest::keyClick(view(), key, modifiers);
    Settle();
  }
  // Fails the test, too, if the command is not taken.
  void Run(long code) {
    EXPECT_TRUE(workspace.Run(code));
    Settle();
  }
  void Align(TextJustify justify) {
    GetTextDefaults(workspace).SetStyle({.justify = justify}, JOV_VektTextStyle::kJustify, 4076);
    Settle();
  }

  // The window has to be declared before the reference, which is bound to the workspace that the
  // window owns.
  JOV_VektWorkspaceUI window;
  Workspace& workspace = window.GetWorkspace();
};

TEST_F(TextEditing, TypesSelectsCopiesAndUndoesAsAnyEditor) {
  ClickAt({2, 3});
  // A click sets the caret only; the object comes with the first letter.
  EXPECT_TRUE(root().GetChildren().empty());
  Keys("Hello hat");
  QInputMethodEvent composed;
  composed.setCommitString("é日😀");
  // The input method hands over several letters at once. Backspace must remove the last of them
  // whole, although it takes more than one unit in UTF-8 and in UTF-16, and F5 must type nothing.
  QApplication::sendEvent(view(), &composed);
  Key(Qt::Key_Backspace);
  Key(Qt::Key_F5);
  ASSERT_EQ(text().GetText(), "Hello haté日");
  // The clicked point is on the base line: the letters end at 3 inches, which is 288 units.
  EXPECT_NEAR(text().GetChild(0)->GetBounds().bottom, 3 * 96, 3);

  Key(Qt::Key_Home);
  // Selecting by word takes the space behind it along, so "Hello " is what is cut and pasted.
  Key(Qt::Key_Right, Qt::ControlModifier | Qt::ShiftModifier);
  Run('cut ');
  Key(Qt::Key_End);
  Key(Qt::Key_Return);
  Run('past');
  EXPECT_EQ(text().GetText(), "haté日\nHello ");

  // Takes back the paste, the line break and the cut. The last of these also brings back what was
  // selected before it.
  for (int i = 0; i < 3; ++i) Run('undV');
  EXPECT_EQ(text().GetText(), "Hello haté日");
  EXPECT_EQ(text().GetSelectedText(), "Hello ");
  Key(Qt::Key_End);
  Keys("!");
  EXPECT_EQ(text().GetText(), "Hello haté日!");
  Key(Qt::Key_Escape);
  EXPECT_EQ(canvas().GetToolType(), ToolId::kArrow);
}

TEST_F(TextEditing, TabTypesASpaceOnlyInATextAndKeepsTheKeys) {
  ClickAt({2, 3});
  // Before the first letter Tab makes no text. Inside one it types a space, Shift+Tab types
  // nothing and neither moves the keys to another view. Over a selection it must not replace the
  // letters.
  Key(Qt::Key_Tab);
  EXPECT_TRUE(root().GetChildren().empty());
  Keys("Bruschetta");
  Key(Qt::Key_Tab);
  Key(Qt::Key_Backtab, Qt::ShiftModifier);
  Keys("6.50");
  Run('sall');
  Key(Qt::Key_Tab);
  EXPECT_EQ(text().GetText(), "Bruschetta 6.50");
}

TEST_F(TextEditing, WhatIsBeingComposedStaysBesideTheDesignUntilItIsFinishedWhereItWas) {
  // Sends letters that are still being composed and have not been committed.
  const auto compose = [&](const char* composed) {
    QInputMethodEvent event(composed, {});
    QApplication::sendEvent(view(), &event);
    Settle();
  };
  const auto getCaret = [&] { return view()->inputMethodQuery(Qt::ImCursorRectangle).toRect(); };
  EXPECT_TRUE(view()->testAttribute(Qt::WA_InputMethodEnabled)) << "before there is a caret";
  compose("one");
  // While composing, the document has neither an object nor a change, but the caret already has a
  // place where the input method can show its list.
  EXPECT_TRUE(root().GetChildren().empty());
  EXPECT_FALSE(workspace.GetUndoManager()->IsModified());
  EXPECT_FALSE(getCaret().isEmpty());

  // A click elsewhere finishes the word at its old place: it ends left of the new click at 5
  // inches.
  ClickAt({5, 5});
  ASSERT_EQ(root().GetChildren().size(), 1);
  EXPECT_LT(root().GetBounds().right, 5 * 96);
  const QPoint there = getCaret().center();
  // The place reported to the input method has to move along when the view is scrolled by 20 and
  // 10 pixels.
  canvas().ScrollBy(20, 10);
  Settle();
  EXPECT_EQ(getCaret().center(), there - QPoint(20, 10));

  compose("two");
  // Changing the tool finishes the word as well, and the arrow tool takes no input method.
  canvas().SetTool(ToolId::kArrow);
  Settle();
  EXPECT_FALSE(view()->testAttribute(Qt::WA_InputMethodEnabled));
  ASSERT_EQ(root().GetChildren().size(), 2);

  canvas().SetTool(ToolId::kText);
  ClickAt({2, 8});
  compose("three");
  // Adding a document moves the view to it. The word that was being composed belongs to the first
  // document, so the new page stays empty.
  workspace.AddDocument(std::make_unique<JOV_VektData>());
  Settle();
  EXPECT_TRUE(root().GetChildren().empty());
  workspace.SelectDocument(0);
  Settle();
  std::vector<std::string> typed;
  for (const auto& text : root().GetChildren())
    typed.push_back(AsText(text.get())->GetText().Std());
  // Sorted because the order of the texts on the page does not matter here.
  std::ranges::sort(typed);
  EXPECT_EQ(typed, (std::vector<std::string>{"one", "three", "two"}));
}

// As some input methods hand it over once more, when a click has long ended it.
TEST_F(TextEditing, WhatWasFinishedByAClickIsNotWrittenTwice) {
  // One event carries both what is still being composed and what is committed; either may be
  // empty.
  const auto compose = [&](const char* composed, const char* done) {
    QInputMethodEvent event(composed, {});
    event.setCommitString(done);
    QApplication::sendEvent(view(), &event);
    Settle();
  };
  ClickAt({2, 2});
  compose("한", "");
  ClickAt({5, 5});
  // The click has already written the letter, so the same letter committed late is dropped and no
  // second text appears.
  compose("", "한");
  ASSERT_EQ(root().GetChildren().size(), 1);

  // Here the first commit ends a composition and the second comes with no click before it. Both
  // are real input, so both are written.
  compose("한", "");
  compose("", "한");
  compose("", "한");
  EXPECT_EQ(text().GetText(), "한한");
}

TEST_F(TextEditing, TextBesidePenLetteringIsDrawnToo) {
  // Looks at the first letter, as it is the letters that carry the kind of work and the tool.
  const auto isDrawn = [&] {
    const JOV_VektAppearance& look = text().GetChild(0)->GetAppearance();
    return look.cutDrawType == CutDrawType::kDraw && look.tool == 1;
  };
  const auto set = [&](CutDrawType type) {
    text().SetCutDrawType(type);
    text().SetTool(1);
    workspace.Notify(Workspace::kObjects);
    Settle();
  };
  ClickAt({2, 3});
  Keys("pen");
  EXPECT_FALSE(isDrawn());
  set(CutDrawType::kDraw);
  // A new text takes the kind of work from the one that was selected last, here the drawn one.
  ClickAt({2, 4});
  Keys("more");
  EXPECT_TRUE(isDrawn());

  // A text that is typed anew keeps its own.
  set(CutDrawType::kCut);
  // The id shows further down that it is the same text that was opened again, not a new one at the
  // same place.
  const int64_t cut = text().GetObjectId();
  ClickAt({2, 3});
  text().SetCursor(SIZE_MAX);
  ClickAt({2, 4});
  ASSERT_EQ(text().GetObjectId(), cut);
  Run('sall');
  Key(Qt::Key_Delete);
  Keys("new");
  EXPECT_FALSE(isDrawn());

  // Whoever has moved both together goes on with the work of the last one.
  JOV_VektPage& page = *workspace.GetCurrentPage();
  page.GetSelection().Select({page.GetRoot().GetChild(0), page.GetRoot().GetChild(1)});
  workspace.Notify(Workspace::kSelection);
  Settle();
  ClickAt({2, 5});
  Keys("third");
  EXPECT_FALSE(isDrawn());

  // The drawn text is selected last before the page changes. The new page has no text of its own
  // to go by, so that choice is carried over to it.
  ClickAt({2, 3});
  workspace.GetCurrentData()->AppendNewPage();
  workspace.SelectPage(1);
  Settle();
  ClickAt({2, 3});
  Keys("back");
  EXPECT_TRUE(isDrawn());

  // In a project that was opened again none has been selected yet.
  const std::unique_ptr<JOV_VektObject> pen = text().Clone();
  // Without an earlier selection the texts on the page decide: if they are all drawn, the new one
  // is drawn; if one is cut, it is cut.
  for (const bool isMixed : {false, true}) {
    workspace.NewDocument();
    workspace.GetCurrentPage()->AddObject(pen->Clone());
    if (isMixed)
      workspace.GetCurrentPage()->AddObject(pen->Clone())->SetCutDrawType(CutDrawType::kCut);
    Settle();
    canvas().SetTool(ToolId::kText);
    ClickAt({2, 6});
    Keys("more");
    EXPECT_EQ(isDrawn(), !isMixed);
  }

  // An empty new project starts with cutting, whatever was done in the project before.
  workspace.NewDocument();
  Settle();
  canvas().SetTool(ToolId::kText);
  ClickAt({2, 3});
  Keys("sign");
  EXPECT_FALSE(isDrawn());
}

TEST_F(TextEditing, OnlyLettersTypedInARowAreUndoneTogether) {
  ClickAt({2, 3});
  Keys("Anna");
  Run('sall');
  Keys("Bea");
  // Moving the caret ends a row of letters. "Bea" becomes "Betta", then the selected t is replaced
  // for "Betha", and "ny" at the end makes "Bethany": each of these is one step back in the loop
  // below.
  Key(Qt::Key_Left);
  Keys("tt");
  Key(Qt::Key_Left, Qt::ShiftModifier);
  Keys("h");
  Key(Qt::Key_End);
  Keys("ny");
  EXPECT_EQ(text().GetText(), "Bethany");
  for (const char* before : {"Betha", "Betta", "Bea", "Anna"}) {
    Run('undV');
    EXPECT_EQ(text().GetText(), before);
  }
  Run('undV');
  EXPECT_TRUE(root().GetChildren().empty());

  // With the space behind them, and without an empty text that nobody sees.
  Keys(" one two");
  Run('undV');
  EXPECT_EQ(text().GetText(), " one ");
  Run('redV');
  Keys(" three");
  for (const char* before : {" one two ", " one two", " one "}) {
    Run('undV');
    EXPECT_EQ(text().GetText(), before);
  }
  Run('undV');
  EXPECT_TRUE(root().GetChildren().empty());
}

TEST_F(TextEditing, TheCaretOfANewTextIsAsHighAsItWillBe) {
  // Reads a pixel from a picture of the view, which is larger than the view by the device pixel
  // ratio. The caret is the dark thing there.
  const auto isLitAt = [&](Point point) {
    const QImage image = view()->grab().toImage();
    return image.pixelColor(At(point) * image.devicePixelRatio()).lightness() < 60;
  };
  ClickAt({2, 3});
  // The line stands at 3 inches. A caret for letters of one inch covers the point 0.6 above it but
  // not the one 1.6 above; with size 2 it reaches that one, too.
  EXPECT_TRUE(isLitAt({2, 2.4}));
  EXPECT_FALSE(isLitAt({2, 1.4}));
  Run('mTs2');
  EXPECT_TRUE(isLitAt({2, 1.4}));
}

TEST_F(TextEditing, TypingGoesOnWhereAStepWasTakenBackOrDoneAgain) {
  ClickAt({2, 3});
  Keys("Happy Birthday");
  text().SetCursor(2);
  Keys("X");
  // Undo puts the caret back before the X, to 2, and redo puts it behind the X, to 3, although it
  // was moved to 9 in between.
  Run('undV');
  EXPECT_EQ(text().GetCursor(), 2);
  text().SetCursor(9);
  Run('redV');
  EXPECT_EQ(text().GetCursor(), 3);
  Run('undV');
  Keys("Y");
  EXPECT_EQ(text().GetText(), "HaYppy Birthday");

  // Other commands have no say in it.
  workspace.GetSelection()->SetTextCursor(false);
  UndoScope step(workspace, "Move");
  text().Move(1, 0);
  step.Commit();
  text().SetCursor(5);
  Run('undV');
  EXPECT_EQ(text().GetCursor(), 5);
}

TEST_F(TextEditing, WhatIsDrawnAfterEachKeyIsWhatAWholeRedrawGives) {
  ClickAt({1, 2});
  Keys("Wave on");
  Key(Qt::Key_Return);
  Keys("and on");
  Key(Qt::Key_Up);
  for (int i = 0; i < 2; ++i) {
    Keys("gj");
    Key(Qt::Key_Backspace);
    Key(Qt::Key_Delete);
  }
  // Grabs the view as the single keys have left it, has everything drawn anew and compares the two
  // pictures byte by byte. The caret is hidden before both grabs, or it would make a difference by
  // itself.
  const auto compare = [this] {
    canvas().HideTextCursor();
    const QImage patched = view()->grab().toImage();
    workspace.Notify(Workspace::kMat);
    Settle();
    canvas().HideTextCursor();
    const QImage whole = view()->grab().toImage();
    // Where a clip cuts a curve, its edge is smoothed a little differently.
    int worst = 0;
    for (qsizetype i = 0; i < whole.sizeInBytes(); ++i)
      worst = std::max(worst, std::abs(whole.constBits()[i] - patched.constBits()[i]));
    EXPECT_LT(worst, 24);
  };
  compare();

  // All letters of a centred one move.
  Key(Qt::Key_Escape);
  text().SetJustify(TextJustify::kCenter);
  canvas().SetTool(ToolId::kText);
  ClickAt(text().GetCenter());
  // Has the canvas drawn once before the keys, so that what they change is patched into a finished
  // picture.
  view()->grab();
  Keys("mg");
  compare();

  // Registration marks lie around the whole text.
  StartCutters(0);
  AddUserCutter(*GetCutterCatalogue().FindByCompany("silhouette_cameo"));
  workspace.GetSettings().m_bShowRegMarks = true;
  workspace.Notify(Workspace::kMat);
  Settle();
  // The marks move when the text grows, far from the letters just typed, and must not be left
  // behind at their old places.
  view()->grab();
  Keys("with marks");
  compare();
  StartCutters(0);
}

TEST_F(TextEditing, WhatReplacesAnAlignedTextStandsWhereThatStood) {
  // Replaces the whole text either by typing over the selection or, with bEmpty, after deleting it
  // first. The empty moment in between must not lose the place.
  const auto retype = [&](const char* name, bool bEmpty) {
    canvas().SetTool(ToolId::kText);
    ClickAt(text().GetCenter());
    Run('sall');
    if (bEmpty) Key(Qt::Key_Delete);
    Keys(name);
    Key(Qt::Key_Escape);
  };
  const std::function<void()> changes[] = {
      [&] { retype("Bo and Jo ", false); },
      [&] { retype(" Jim", true); },
      [&] { Run('mTs2'); },
      [&] { ApplyFont(workspace, GetFontList().GetList().back()); },
      [&] { PasteTextAsObject(workspace, "Al\nand Bo"); },
  };
  for (const TextJustify justify :
       {TextJustify::kLeft, TextJustify::kCenter, TextJustify::kRight}) {
    canvas().SetTool(ToolId::kText);
    // Gives the three alignments clicks at 2, 4.5 and 7 inches, so that the texts do not meet.
    ClickAt({2 + 2.5 * int(justify), 4});
    Keys("Anna");
    Key(Qt::Key_Escape);
    text().SetJustify(justify);
    text().Rotate(90, 90, text().GetCenter());  // its line goes up
    // After the quarter turn the line runs upwards, so its place is a height: the origin when
    // aligned left, the middle when centred, the top, where the line ends, when aligned right.
    const auto getPlace = [&] {
      const JOV_Rect<double> box = text().GetBounds();
      return justify == TextJustify::kLeft     ? text().GetMatrix().m32
             : justify == TextJustify::kCenter ? box.Center().y
                                               : box.top;
    };
    const double place = getPlace();
    // The changes build on one another and are not undone in between, so a small drift in one
    // would still show in those that follow.
    for (size_t i = 0; i < std::size(changes); ++i) {
      changes[i]();
      EXPECT_NEAR(getPlace(), place, 1e-6) << int(justify) << " after change " << i;
    }
    while (text().GetText() != "Anna") Run('undV');
    // The place has to be right on the way back as well, not just after the changes.
    EXPECT_NEAR(getPlace(), place, 1e-6);
  }
}

TEST_F(TextEditing, ANewTextWithoutAClickGoesOnFromWhereItWasBegunUntilItIsLeft) {
  Align(TextJustify::kCenter);
  Keys("Anna");
  // Without a click there is no point to centre on: the line keeps its origin and grows from
  // there, although the alignment is centred.
  const double start = text().GetMatrix().m31;
  Run('sall');
  Run('mTs2');
  ClickAt(text().GetCenter());  // to correct it
  Key(Qt::Key_End);
  Keys("!");
  EXPECT_EQ(text().GetMatrix().m31, start);
  while (!root().GetChildren().empty()) Run('undV');
  // The text was undone completely, yet a new one begins at the same point, since the place has
  // not been left.
  Keys("Eva");
  EXPECT_EQ(text().GetMatrix().m31, start);
  // Escape leaves the text. Opened again, it is an ordinary centred one, and its middle stays when
  // it is typed anew.
  Key(Qt::Key_Escape);
  canvas().SetTool(ToolId::kText);
  ClickAt(text().GetCenter());
  const double middle = text().GetCenter().x;
  Keys("Maria");
  EXPECT_NEAR(text().GetCenter().x, middle, 1e-6);
}

TEST_F(TextEditing, ATextWithoutAClickKeepsItsDistanceFromOneThatEndsThere) {
  Align(TextJustify::kRight);
  ClickAt({4, 3});
  Keys("7.50");
  const double end = text().GetBounds().right;
  // The first text ends at its click, so the next one, typed or pasted, has to begin a clear
  // distance behind it, more than 40 units, instead of growing back over it.
  for (const bool isPasted : {false, true}) {
    workspace.GetCurrentPage()->ClearSelection();
    isPasted ? void(PasteTextAsObject(workspace, "Jo")) : Keys("Jo");
    ASSERT_EQ(root().GetChildren().size(), 2u);
    EXPECT_GT(text().GetBounds().left, end + 40);
    while (root().GetChildren().size() > 1) Run('undV');
  }
}

TEST_F(TextEditing, ATextIsAlignedToTheClickedPointFromItsFirstLetterOn) {
  for (const TextJustify justify :
       {TextJustify::kLeft, TextJustify::kCenter, TextJustify::kRight}) {
    canvas().SetTool(ToolId::kText);
    const double y = 2 + 3 * int(justify);
    Align(justify);
    ClickAt({5, y});
    // The click was rounded to a whole pixel, so the point in use is read from the document's
    // origin instead of taken as 5 inches.
    const Point click = workspace.GetCurrentData()->GetOrigin() * 96;
    const auto expectAtClick = [&](const char* when) {
      const JOV_Rect<double> box = text().GetBounds();
      const double place = justify == TextJustify::kLeft     ? text().GetMatrix().m31
                           : justify == TextJustify::kCenter ? box.Center().x
                                                             : box.right;
      EXPECT_NEAR(place, click.x, 1e-6) << int(justify) << ' ' << when;
      EXPECT_NEAR(text().GetMatrix().m32, click.y, 1e-6);
    };
    // A leading space must not shift the first visible letter, so the place is checked after each
    // letter but not after a space.
    for (const char* letter : {" ", "J", "o", " ", "W"}) {
      Keys(letter);
      if (*letter != ' ') expectAtClick(letter);
    }
    // Two steps, the last word and what was before it, leave no text. The letters typed next still
    // belong to the same click.
    Run('undV');
    Run('undV');
    EXPECT_FALSE(GetSelectedText(workspace));
    Keys("Eva");
    expectAtClick("after undo");
    for (int i = 0; i < 3; ++i) Key(Qt::Key_Backspace);
    Keys("Ada");
    expectAtClick("after it was empty");
    Key(Qt::Key_Escape);
    // After Escape a change of size still keeps the text at its click. The size is set back below
    // for the next alignment.
    Run('mTs2');
    expectAtClick("left");
    Run('mTs1');
  }
}

TEST_F(TextEditing, AnotherAlignmentLaysOnlyTheLineThatIsBeingTypedToItsClickAnew) {
  // Start, middle and end of the line in the order of TextJustify, so that the value of an
  // alignment is the index of the place it holds to the click.
  const auto getPlaces = [&] {
    const JOV_Rect<double> box = text().GetBounds();
    return std::array{text().GetMatrix().m31, box.Center().x, box.right};
  };
  // Tries all three alignments and expects the matrix to stay exactly the same, that is, the text
  // does not jump.
  const auto expectStays = [&](const char* why) {
    for (const TextJustify justify :
         {TextJustify::kRight, TextJustify::kLeft, TextJustify::kCenter}) {
      const Matrix3x3 before = text().GetMatrix();
      Align(justify);
      EXPECT_EQ(text().GetMatrix(), before) << why;
    }
  };
  Align(TextJustify::kCenter);
  ClickAt({5, 3});
  Keys("Place Bellecour");
  const double click = workspace.GetCurrentData()->GetOrigin().x * 96;
  for (const TextJustify justify :
       {TextJustify::kLeft, TextJustify::kRight, TextJustify::kCenter, TextJustify::kLeft}) {
    Align(justify);
    EXPECT_NEAR(getPlaces()[int(justify)], click, 1e-6) << int(justify);
  }
  // The last alignment was left and the one before it centred, so one step back has to bring the
  // middle to the click again.
  Run('undV');
  EXPECT_NEAR(getPlaces()[1], click, 1e-6);

  text().Move(0.5, 0);
  expectStays("it was moved");
  // Moved back to its old place, so that the next case tests the finished text and not the move.
  text().Move(-0.5, 0);
  Key(Qt::Key_Escape);
  expectStays("it is only selected");
  canvas().SetTool(ToolId::kText);
  ClickAt(text().GetCenter());
  expectStays("it was opened again");

  // The centres are kept to click on later: opening the other text and coming back ends the tie to
  // the click, even though nothing was typed.
  const Point first = text().GetCenter();
  ClickAt({5, 4.5});
  Keys("Paris");
  const Point second = text().GetCenter();
  ClickAt(first);
  ClickAt(second);
  expectStays("another was opened in between");

  ClickAt({5, 6});
  Keys("Lyon");
  Key(Qt::Key_Return);
  Keys("Lyons");  // the longest line, which stays
  expectStays("it has two lines");
}

TEST_F(TextEditing, ADragSelectsLettersWhichAloneTakeAStyle) {
  ClickAt({2, 3});
  Keys("HHHH");
  QTest::mousePress(view(), Qt::LeftButton, {}, At({2.75, 2.7}), 500);
  QTest::mouseMove(view(), At({4.1, 3.5}));
  QTest::mouseRelease(view(), Qt::LeftButton, {}, At({4.1, 3.5}));
  // The range ends before its second number: letters 1 and 2 are selected. Letter 2 takes the new
  // size and letter 3 keeps its own.
  EXPECT_EQ(text().GetSelectionRange(), std::pair(size_t(1), size_t(3)));
  Run('mTs2');
  EXPECT_EQ(text().GetGlyphs()[2]->GetRecord().font_size, 2);
  EXPECT_EQ(text().GetGlyphs()[3]->GetRecord().font_size, 1);

  // With nothing selected it is for what is typed next.
  Key(Qt::Key_End);
  Run('mTs3');
  Keys("x");
  EXPECT_EQ(text().GetGlyphs()[3]->GetRecord().font_size, 1);
  EXPECT_EQ(text().GetGlyphs()[4]->GetRecord().font_size, 3);

  // The size comes from a length in millimetres; the menu still has to tick the entry for 3 and
  // clear the one for 2.
  GetTextDefaults(workspace).SetStyle({.size = 76.2 / 25.4}, JOV_VektTextStyle::kSize, 4051);
  EXPECT_TRUE(CommandRows::Find('mTs3')->IsChecked(workspace));
  EXPECT_FALSE(CommandRows::Find('mTs2')->IsChecked(workspace));
}

TEST_F(TextEditing, ATextTakesAStyleAsAWholeAfterItsPageWasLeftWhileTyping) {
  ClickAt({2, 3});
  Keys("HH");
  workspace.GetCurrentData()->AppendNewPage();
  // Leaving the page ends the typing. Back on it the text is selected as a whole, so the size goes
  // to its letters and is not kept for the next ones typed.
  for (const int page : {1, 0}) {
    workspace.SelectPage(page);
    Settle();
    Key(Qt::Key_F5);
  }
  Run('mTs2');
  for (const auto* glyph : text().GetGlyphs()) EXPECT_EQ(glyph->GetRecord().font_size, 2);
}

TEST_F(TextEditing, ATextBringsItsOwnToolAndAnEmptyOneGoes) {
  canvas().SetTool(ToolId::kTextVert);
  ClickAt({3, 1});
  Keys("ab");
  canvas().SetTool(ToolId::kText);
  ClickAt({3, 1.8});
  // Clicking into a vertical text with the plain tool changes the tool to the one that fits the
  // text.
  EXPECT_EQ(canvas().GetToolType(), ToolId::kTextVert);
  Run('sall');
  Key(Qt::Key_Delete);
  ClickAt({8, 8});
  EXPECT_TRUE(root().GetChildren().empty());
}

TEST_F(TextEditing, AnEmptiedTextComesBackWithItsLettersAndLineBreaksAloneGo) {
  ASSERT_TRUE(LoadEnglishBundle());  // steps of one name are joined
  ClickAt({2, 3});
  Keys("ab");
  Key(Qt::Key_Backspace);
  Key(Qt::Key_Backspace);
  Key(Qt::Key_Escape);
  EXPECT_TRUE(root().GetChildren().empty());
  // One step brings the whole text back as it was before it was emptied, not the single letter or
  // the empty text in between.
  Run('undV');
  ASSERT_EQ(root().GetChildren().size(), 1u);
  EXPECT_EQ(AsText(root().GetChild(0))->GetText(), "ab");
  Run('redV');
  EXPECT_TRUE(root().GetChildren().empty());

  canvas().SetTool(ToolId::kText);
  ClickAt({2, 3});
  Key(Qt::Key_Return);
  // A line break makes an object while one is typing, but with nothing visible in it the text goes
  // as soon as it is left.
  EXPECT_EQ(root().GetChildren().size(), 1u);
  ClickAt({5, 3});
  EXPECT_TRUE(root().GetChildren().empty());
  Keys("   ");
  const JOV_VektObjectHiliteBox cell = text().GetGlyphs()[1]->GetHiliteBox();
  // The cell is in the letter's own coordinates. Its matrix maps the centre to the page, and the
  // factor turns units into the inches that ClickAt wants.
  ClickAt(cell.matrix.Map(cell.rect.Center()) * (1 / 96.0));
  EXPECT_TRUE(root().GetChildren().empty()) << "clicked itself, too";
  Keys("a");
  EXPECT_EQ(text().GetText(), "a");
  ClickAt({2, 6});
  Key(Qt::Key_Return);
  Key(Qt::Key_Return);
  Key(Qt::Key_Escape);
  Run('undV');
  EXPECT_EQ(root().GetChildren().size(), 1u);
}

TEST_F(TextEditing, AClickJustBesideALetterOrBetweenTwoIsTheTexts) {
  for (const ToolId tool : {ToolId::kText, ToolId::kTextVert, ToolId::kTextArch}) {
    canvas().SetTool(tool);
    ClickAt({5, 5});
    Keys("WW");
    // Four pixels on the screen, turned into page units, so that the distance is the same at any
    // zoom.
    const double beside = 4 / canvas().GetZoom();
    const auto [cell, matrix] = text().GetGlyphs()[1]->GetHiliteBox();
    // A vertical text goes on downwards, so there the point lies below the last letter, in the
    // others to its right.
    const Point behind = tool == ToolId::kTextVert ? Point(cell.Center().x, cell.bottom + beside)
                                                   : Point(cell.right + beside, cell.Center().y);
    // The second point is just before the second letter and so between the two. A vertical text is
    // tried with the first point alone.
    for (const Point& point : {behind, Point(cell.left - 1, cell.top + 1)}) {
      ClickAt(matrix.Map(point) * (1 / 96.0));
      ASSERT_TRUE(GetSelectedText(workspace)) << int(tool);
      if (tool == ToolId::kTextVert) break;
    }
    workspace.GetCurrentPage()->DeleteObjects(workspace.GetSelection()->GetObjects());
  }
  canvas().SetTool(ToolId::kText);
  ClickAt({2, 3});
  Keys("W");
  const double pixel = 1 / canvas().GetZoom(), end = text().GetBounds().right;
  // Ten pixels beside the W are far enough for a new text. Three are not, and that click goes back
  // to the W although the V is selected by then.
  ClickAt({(end + 10 * pixel) / 96, 3});
  Keys("V");
  ClickAt({(end + 3 * pixel) / 96, 2.8});
  EXPECT_EQ(text().GetText(), "W") << "the nearer one, though the other was selected";
}

TEST_F(TextEditing, AThirdClickLeavesTheTextSelected) {
  ClickAt({2, 3});
  Keys("Hello");
  const QPoint middle = At(text().GetBounds().Center() * (1 / 96.0));
  QTest::mouseClick(view(), Qt::LeftButton, {}, middle, 500);
  // Comes without a delay, as does the click after it, so the three count as one triple click. The
  // x then replaces the whole text.
  QTest::mouseDClick(view(), Qt::LeftButton, {}, middle);
  QTest::mouseClick(view(), Qt::LeftButton, {}, middle);
  Keys("x");
  EXPECT_EQ(text().GetText(), "x");
}

TEST_F(TextEditing, ANewTextStartsBesideTheOneThatWasBegunAtTheClick) {
  JOV_VektObject* other = workspace.AddObjectToPage(TestWorkspace::MakeBox(8, 8, 1, 1), false);
  ClickAt({2, 3});
  Keys("ab");
  const JOV_Rect<double> first = text().GetBounds();
  // Selecting something else ends the typing without a new click, so the old click still tells
  // where the next text goes. As "ab" lies there, "c" has to go beside it.
  workspace.GetSelection()->Select({other});  // in the layers
  workspace.Notify(Workspace::kSelection);
  Settle();
  Keys("c");
  EXPECT_TRUE(Intersect(first, text().GetBounds()).IsEmpty());
  // Takes back both texts, so the clicked place is free again and is used from its beginning.
  for (int i = 0; i < 2; ++i) Run('undV');
  ClickAt({2, 3});
  Keys("x");
  Run('undV');
  Keys("y");
  EXPECT_NEAR(text().GetBounds().left, 2 * 96, 12) << "its text has gone";
}

TEST_F(TextEditing, TheViewFollowsTheCaretAndNotTheSelection) {
  // Both ends of the caret must lie inside the view, so a caret that is half cut off counts as out
  // of sight.
  const auto isInSight = [&] {
    const JOV_VektObjectGroupText::Caret caret = text().GetCaret();
    const JOV_Rect<double> view = canvas().GetViewRect();
    return view.Contains(canvas().DocumentToView(caret.from * (1 / 96.0))) &&
           view.Contains(canvas().DocumentToView(caret.to * (1 / 96.0)));
  };
  canvas().ZoomAt(1, {4, 3});
  ClickAt({2, 3});
  Keys("A long line that leaves the window");
  EXPECT_TRUE(isInSight());
  Key(Qt::Key_Home);
  EXPECT_TRUE(isInSight());
  for (int i = 0; i < 6; ++i) Key(Qt::Key_Return);
  EXPECT_TRUE(isInSight());
  // After the user has scrolled away, a notification alone must not pull the view back to the
  // caret.
  canvas().ScrollBy(0, -2000);
  workspace.Notify(Workspace::kObjects | Workspace::kSelection);
  Settle();
  EXPECT_FALSE(isInSight()) << "the user looks elsewhere";
}

TEST_F(TextEditing, LettersOnAShapeOfTheirColourAreSetOffFromIt) {
  JOV_VektAppearance& next = workspace.GetDefaultAppearance();
  // Types a new text with the chosen colour as the default one and returns what its second letter
  // really got.
  const auto typeAt = [&](Point point, const JOV_Color& chosen) {
    workspace.GetCurrentPage()->ClearSelection();
    next.fillColor = chosen;
    ClickAt(point);
    Keys("Hi");
    return text().GetGlyphs()[1]->GetAppearance().fillColor;
  };
  const JOV_Color red(200, 0, 0), white(JOV_Color::kWhite), black(JOV_Color::kBlack);
  double x = 0;
  for (const JOV_Color& ground : {red, white, black}) {
    JOV_VektObject* card = workspace.AddObjectToPage(TestWorkspace::MakeBox(x, 1, 3, 2), false);
    card->SetFillColor(ground);
    card->SetStrokeType(StrokeType::kNone);
    for (const JOV_Color& chosen : {red, white, black})
      for (const StrokeType stroke : {StrokeType::kNone, StrokeType::kColor}) {
        next.strokeType = stroke;  // a thin one, which leaves the letters hollow
        // A colour that differs from the ground stays. The same colour becomes white on black and
        // black on anything else, so red on red gives black.
        const JOV_Color seen = !(chosen == ground) ? chosen : ground == black ? white : black;
        EXPECT_EQ(typeAt({x + 0.5, 2.5}, chosen), seen);
        EXPECT_EQ(next.fillColor, chosen) << "for what is drawn elsewhere";
        Run('undV');
      }
    // Once the card is hidden, the letters lie on the mat. There a white that nobody has chosen
    // turns black, while a chosen white and the other colours stay.
    card->SetVisible(false);
    for (const bool isChosen : {false, true}) {
      IsNewLookChosen(workspace) = isChosen;
      EXPECT_EQ(typeAt({x + 0.5, 2.5}, ground), ground == white && !isChosen ? black : ground);
      Run('undV');
    }
    IsNewLookChosen(workspace) = false;
    x += 3;
  }
}

TEST_F(TextEditing, SmallLettersKeepTheColourOfTheirCardOnlyWhereOthersHaveIt) {
  const JOV_Color yellow(255, 255, 0), black(JOV_Color::kBlack);
  JOV_VektObject* card = workspace.AddObjectToPage(TestWorkspace::MakeBox(1, 1, 4, 3), false);
  card->SetFillColor(yellow);
  card->SetStrokeColor(black);
  // New texts begin with the very look of the card, yellow with a black outline, which would make
  // them hard to read on it.
  workspace.GetDefaultAppearance() = card->GetAppearance();
  GetTextDefaults(workspace).SetStyle({.size = 0.2}, JOV_VektTextStyle::kSize, 4076);
  const auto typeAt = [&](Point point) {
    ClickAt(point);
    Keys("Hi");
    return text().GetChild(0)->GetAppearance().fillColor;
  };
  EXPECT_EQ(typeAt({1.5, 1.5}), black);
  EXPECT_EQ(typeAt({1.5, 2}), black);
  text().SetFillColor(yellow);  // outlined on purpose
  // The yellow text on the card shows that letters of its colour are wanted there, so the next one
  // keeps it.
  EXPECT_EQ(typeAt({1.5, 2.5}), yellow);
}

TEST_F(TextEditing, LettersAreSetOffFromTheGroundOnWhichTheyEndUp) {
  JOV_VektObject* card = workspace.AddObjectToPage(TestWorkspace::MakeBox(1, 1, 4, 3), false);
  card->SetFillColor(JOV_Color::kBlack);
  card->SetStrokeType(StrokeType::kNone);
  const auto getColor = [&] { return text().GetGlyphs().back()->GetAppearance().fillColor; };
  workspace.GetDefaultAppearance().fillColor = JOV_Color::kBlack;
  Align(TextJustify::kRight);
  // The card reaches from 1 to 5 inches. A text aligned right grows to the left from here and ends
  // up on it, so its black turns white, also when it is emptied and typed anew.
  ClickAt({4.9, 2.5});
  Keys("7.50");
  EXPECT_EQ(getColor(), JOV_Color(JOV_Color::kWhite));
  Run('sall');
  Key(Qt::Key_Delete);
  Keys("8");
  EXPECT_EQ(getColor(), JOV_Color(JOV_Color::kWhite));
  // Away from the card the letters are black again: the default colour itself was not changed.
  ClickAt({4.9, 6});
  Keys("9");
  EXPECT_EQ(getColor(), JOV_Color(JOV_Color::kBlack));
}

TEST_F(TextEditing, ATextRunsAlongAShapeAndFollowsItOrGivesItBack) {
  JOV_VektObject* shape = workspace.AddObjectToPage(TestWorkspace::MakeBox(2, 2, 6, 4), false);
  canvas().SetTool(ToolId::kTextPath);
  ClickAt({4, 2});
  // The click wraps the shape in a group at once, but while there is no letter the shape can still
  // be cut, and Escape puts the same object back on the page.
  EXPECT_EQ(root().GetChild(0)->GetName(), "<Text Path>");
  EXPECT_TRUE(shape->CanBeCut());
  Key(Qt::Key_Escape);
  EXPECT_EQ(root().GetChild(0), shape);

  canvas().SetTool(ToolId::kTextPath);
  ClickAt({4, 2});
  Keys("H");
  // With the first letter the shape becomes a guide for the text and is no longer cut itself.
  EXPECT_FALSE(shape->CanBeCut());
  EXPECT_NEAR(text().GetBounds().left, 4 * 96, 12);
  UndoScope step(workspace, "Move");
  // One inch down takes the text from 2 to 3 inches, and undoing the move takes it back.
  shape->Move(0, 1);
  step.Commit();
  EXPECT_NEAR(text().GetBounds().bottom, 3 * 96, 1e-6);
  Run('undV');
  EXPECT_NEAR(text().GetBounds().bottom, 2 * 96, 1e-6);
}

TEST_F(TextEditing, WithoutTheMouseATextRunsAlongTheSelectedShape) {
  JOV_VektObject* shape = workspace.AddObjectToPage(TestWorkspace::MakeBox(2, 2, 6, 4), true);
  canvas().SetTool(ToolId::kTextPath);
  // The selected shape stands in for the click. Undo gives the plain shape back.
  Keys("Hi");
  ASSERT_EQ(text().GetText(), "Hi");
  EXPECT_EQ(text().GetTextKind(), TextKind::kOnPath);
  EXPECT_FALSE(shape->CanBeCut());
  Run('undV');
  EXPECT_EQ(root().GetChild(0)->GetKind(), JOV_VektObject::kShape);

  workspace.GetCurrentPage()->ClearSelection();
  // With nothing selected there is no shape to follow, so the letter makes no text.
  Keys("x");
  EXPECT_EQ(root().GetChildren().size(), 1u);
}

TEST_F(TextEditing, TextsWithoutAPlaceOfTheirOwnLieSideBySide) {
  // Clearing the selection first makes the pasted text an object of its own.
  const auto paste = [&](const char* pasted) {
    workspace.GetCurrentPage()->ClearSelection();
    PasteTextAsObject(workspace, pasted);
    return text().GetBounds();
  };
  for (const ToolId tool : {ToolId::kTextVert, ToolId::kTextArch}) {
    EXPECT_EQ(GetTextDefaults(workspace).GetStyle().justify, TextJustify::kLeft);
    canvas().SetTool(tool);
    Keys("Ab");
    const JOV_Rect<double> box = text().GetBounds();
    EXPECT_GE(box.left, 0) << "on the mat";
    // The pasted text must not be laid over the vertical or arched one, whose place differs from
    // that of a plain line.
    EXPECT_TRUE(Intersect(box, paste("Cut")).IsEmpty());
    for (int i = 0; i < 2; ++i) Run('undV');
  }
  // All lines of a list find room.
  canvas().SetTool(ToolId::kText);
  ClickAt({1, 7.5});
  const JOV_Rect<double> list = paste("A list of many\nlong\nlines\nto cut");
  EXPECT_NEAR(list.left, 96, 12);
  const JOV_Rect<double> next = paste("The next list\nof as many\nlong\nlines");
  EXPECT_TRUE(Intersect(list, next).IsEmpty());
  EXPECT_LT(next.bottom, 12 * 96) << "is on the mat";
  for (int i = 0; i < 2; ++i) Run('undV');

  ClickAt({2, 3});
  const JOV_Rect<double> first = paste("One");
  EXPECT_NEAR(first.left, 2 * 96, 12);
  const JOV_Rect<double> second = paste("Two");
  EXPECT_GT(second.left, first.right);
  EXPECT_NEAR(second.bottom, first.bottom, 3);
  // The same text pasted again after undo lands in exactly the same place: the search for room
  // depends on what is on the page.
  Run('undV');
  EXPECT_EQ(paste("Two"), second);
  // Too long for the rest of the row, the text goes below the first one instead of over the edge
  // of the mat.
  const JOV_Rect<double> broad = paste("As long as it");
  EXPECT_LT(broad.right, 12 * 96) << "is still on the mat";
  EXPECT_GT(broad.top, first.bottom);

  // With no more room below they go on from the top.
  ClickAt({2, 4.5});
  std::vector<JOV_Rect<double>> boxes;
  for (int i = 0; i < 6; ++i) boxes.push_back(paste("A line"));
  // Compares each pair once, so none of the six may lie on any other.
  for (size_t i = 0; i < boxes.size(); ++i)
    for (size_t k = 0; k < i; ++k) EXPECT_TRUE(Intersect(boxes[i], boxes[k]).IsEmpty()) << i;
}

TEST_F(TextEditing, ANarrowListFindsTheRoomThatIsLeftBesideOthers) {
  const auto paste = [&](const char* pasted) {
    workspace.GetCurrentPage()->ClearSelection();
    PasteTextAsObject(workspace, pasted);
    return text().GetBounds();
  };
  constexpr double kMat = 12 * 96;
  const char* broad = "A broad list that it is\nas\nlong\nas\nthe\nother\nmay\nbe";
  const char* list = "Ann\nBen\nEva\nIda\nJon\nKim\nLea\nMia";
  const JOV_Rect<double> first = paste(broad);
  // Makes sure that the broad list leaves less than 4 inches of the mat beside it; otherwise the
  // narrow one would prove little.
  ASSERT_GT(first.right, kMat - 4 * 96);
  const JOV_Rect<double> second = paste(list);
  EXPECT_GT(second.left, first.right);
  EXPECT_LT(second.right, kMat);
  EXPECT_LT(second.bottom, kMat);
  // On a card it stays where it was begun.
  for (int i = 0; i < 2; ++i) Run('undV');
  // The card is 9 inches wide, so the second list has to stay left of that edge, although there is
  // room on the mat beyond it.
  root().AddChild(TestWorkspace::MakeBox(0, 0, 9, 12));
  paste(broad);
  EXPECT_LT(paste(list).right, 9 * 96);
}

TEST_F(TextEditing, AFirstListBeginsWhereItFitsOnTheMat) {
  workspace.GetCurrentData()->SetMatSize(5, 8);  // it lies across
  // The mat is 8 inches wide and 5 high. From the origin at 7 the list would run over the edge, so
  // it is moved left until it ends at 7.5; from 1 it stays where it is.
  for (const auto& [x, y] : {std::pair(1, 1), {7, 1}, {1, 4}, {7, 4}}) {
    workspace.GetCurrentData()->SetOrigin(x, y);
    PasteTextAsObject(workspace, "A list\nof some\nlines");
    const JOV_Rect<double> box = text().GetBounds() / 96.0;
    EXPECT_TRUE(JOV_Rect(0.0, 0.0, 8.0, 5.0).Contains(box)) << x << ", " << y;
    EXPECT_NEAR(box.left, x == 1 ? 1 : 7.5 - box.Width(), 0.1);
    Run('undV');
  }
}

TEST_F(TextEditing, EachLineOfACorrectedListKeepsItsLook) {
  // Writes one digit for each letter, four times its size, without the line breaks: letters of one
  // inch give 4 and those of half an inch give 2.
  const auto getSizes = [&] {
    std::string sizes;
    for (const auto* glyph : text().GetGlyphs())
      if (!glyph->IsLineBreak()) sizes += std::to_string(int(glyph->GetTextStyle().size * 4));
    return sizes;
  };
  ClickAt({1, 2});
  Keys("Ab");
  Key(Qt::Key_Return);
  Keys("cd");
  Key(Qt::Key_Home, Qt::ShiftModifier);
  GetTextDefaults(workspace).SetStyle({.size = 0.5}, JOV_VektTextStyle::kSize, 4043);
  ASSERT_EQ(getSizes(), "4422");
  JOV_Clipboard::SetText("Ab\ncde\nf");
  Run('sall');
  Run('past');
  EXPECT_EQ(text().GetText(), "Ab\ncde\nf");
  // The lines keep their looks by number: 44 for "Ab", 222 for the longer second line, and the
  // added third line takes the 2 of the last one.
  EXPECT_EQ(getSizes(), "442222");
  Run('undV');
  EXPECT_EQ(getSizes(), "4422");
  // Nothing is no list, and a part of one takes the look of its place.
  JOV_Clipboard::SetText("");
  Run('past');
  EXPECT_EQ(text().GetText(), "Ab\ncd");
  JOV_Clipboard::SetText("xy\nz");
  // Selects the first line alone. A list pasted over a part takes the look found there for all its
  // letters, so three 4s stand before the old 22.
  Key(Qt::Key_Home, Qt::ControlModifier);
  Key(Qt::Key_End, Qt::ShiftModifier);
  Run('past');
  EXPECT_EQ(getSizes(), "44422");
}

TEST_F(TextEditing, TheSizeForTheNextLettersOutlivesAnotherColour) {
  // Types and returns the size of the letter just before the caret, the one that was typed.
  const auto type = [&](const char* typed) {
    Keys(typed);
    return text().GetGlyphs()[text().GetCursor() - 1]->GetTextStyle().size;
  };
  ClickAt({1, 2});
  Keys("Ab");
  GetTextDefaults(workspace).SetStyle({.size = 0.5}, JOV_VektTextStyle::kSize, 4043);
  text().SetFillColor(JOV_Color::kRed);
  workspace.Notify(Workspace::kObjects);
  EXPECT_EQ(type("c"), 0.5);
  Key(Qt::Key_Left);
  EXPECT_EQ(type("d"), 1) << "as the letter before the caret";
  GetTextDefaults(workspace).SetStyle({.size = 0.5}, JOV_VektTextStyle::kSize, 4043);
  // Changes the letters themselves after a size was chosen for the next one. The newer change
  // wins, so the next letter is 2 and not 0.5.
  text().SetFontSize(2);
  EXPECT_EQ(type("e"), 2) << "that letter has changed since";
}

TEST_F(TextEditing, CellsOfASpreadsheetAreDroppedAsText) {
  // Spreadsheets offer copied cells as a picture and as text at once; hasPicture adds that
  // picture.
  const auto drop = [&](const char* words, bool hasPicture) {
    QMimeData cells;
    if (hasPicture) cells.setImageData(QImage(8, 8, QImage::Format_RGB32));
    cells.setText(words);
    const bool isTaken = DropOn(view(), At({2, 3}), cells).has_value();
    Settle();
    return isTaken;
  };
  PasteTextAsObject(workspace, "Hello");
  // Plain text without a picture is not taken by this drop, and nothing is added.
  EXPECT_FALSE(drop("Ann\nBen", false));
  EXPECT_TRUE(drop("Ann\nBen\n", true));
  ASSERT_EQ(root().GetChildren().size(), 2u);
  EXPECT_EQ(text().GetText(), "Ann\nBen\n");
  EXPECT_NEAR(text().GetBounds().left, 2 * 96, 12);
  EXPECT_NEAR(text().GetBounds().top, 3 * 96, 36);
  Run('undV');
  EXPECT_EQ(root().GetChildren().size(), 1u);
  // A lone web address beside a picture belongs to a dragged image, so here the picture is taken
  // and not the text.
  EXPECT_TRUE(drop("https://example.org/a.png", true));
  EXPECT_EQ(root().GetChild(1)->GetKind(), JOV_VektObject::kImage);
}

TEST_F(TextEditing, TheSectionShowsAndSetsTheSelectedTexts) {
  PasteTextAsObject(workspace, "Hello");
  PasteTextAsObject(workspace, "Goodbye");
  EXPECT_EQ(text().GetText(), "Goodbye");
  const Section& row = *SectionRow::Find(SectionType::kText);
  const auto pane = row.make(workspace);
  ASSERT_TRUE(pane->CreateChild(row.form));
  pane->Show(true);
  auto* fonts = qobject_cast<QComboBox*>(ViewOf(*pane, 'mTfn'));
  // The list of fonts is filled after the pane has been shown, so the test has to wait for it.
  ASSERT_TRUE(QTest::qWaitFor([&] { return fonts->count() > 1; }));

  fonts->setCurrentText("Liberation Serif");
  // Setting the text in code does not emit this signal, which Qt sends only for a choice made by
  // the user.
  Q_EMIT fonts->activated(fonts->currentIndex());
  Click(*pane, 'bTbl');
  Click(*pane, 'bTfv');
  // The fields take percent and lengths: 50 becomes 0.5, a size of 0 is raised to 0.05, -25.4 mm
  // is one inch down, and the negative width is refused, so that stays 1.
  for (const auto& [id, typed] :
       {std::pair('eTtk', "50"), {'eTsz', "0"}, {'eTvo', "-25.4 mm"}, {'eTwd', "-5"}}) {
    Type(*pane, id, typed);
    QTest::keyClick(ViewOf(*pane, id), Qt::Key_Return);
    Settle();
  }
  const JOV_VektTextStyle style = text().GetGlyphs()[6]->GetTextStyle();
  EXPECT_EQ(style.font.GetName(), "Liberation Serif");
  EXPECT_TRUE(style.font.IsBold());
  EXPECT_EQ(style.tracking, 0.5);
  EXPECT_EQ(style.size, 0.05);
  EXPECT_DOUBLE_EQ(style.vOffset, -1);
  EXPECT_EQ(style.width, 1);
  EXPECT_EQ(GetFonts(workspace, JOV_FontList::kFavorites).size(), 1u);
  // A font that is itself bold or italic lights the buttons, which lead away from it.
  fonts->setCurrentText("Liberation Sans Bold Italic");
  Q_EMIT fonts->activated(fonts->currentIndex());
  Settle();
  const auto isLit = [&](long id) {
    return qobject_cast<QAbstractButton*>(ViewOf(*pane, id))->isChecked();
  };
  EXPECT_TRUE(isLit('bTbl') && isLit('bTit'));
  Click(*pane, 'bTit');
  Settle();
  EXPECT_TRUE(isLit('bTbl') && !isLit('bTit'));
  EXPECT_EQ(text().GetGlyphs()[6]->GetTextStyle().font.GetName(), "Liberation Sans Bold");
  QApplication::setActiveWindow(view()->window());  // else the field takes them
  // Seven steps were made: the serif font, bold, three fields that changed something, the bold
  // italic font and the way out of italic. The refused width and the favourite are not among them.
  for (int i = 0; i < 7; ++i) Run('undV');
  EXPECT_EQ(fonts->currentText(), "Liberation Sans");

  EXPECT_TRUE(ViewOf(*pane, 'bJsc')->isEnabled());
  TypeInto(workspace, AddText(workspace, TextKind::kVertical, {1, 1}), "Down");
  Settle();
  EXPECT_FALSE(ViewOf(*pane, 'bJsc')->isEnabled()) << "it has no lines to align";

  Run('sall');
  Run('mObg');
  Click(*pane, 'bJsf');
  Settle();
  EXPECT_TRUE(ViewOf(*pane, 'bJsS')->isEnabled()) << "for the texts in a group too";
  // The box in the selection has no letters. The size still has to reach the texts, including
  // those inside the group.
  workspace.GetSelection()->Add(workspace.AddObjectToPage(TestWorkspace::MakeBox(8, 8, 1, 1)));
  Run('sall');
  Run('mTs2');
  for (const auto* lettering : CollectTexts(workspace.GetSelection()->GetObjects()))
    EXPECT_EQ(lettering->GetGlyphs()[0]->GetTextStyle().size, 2);
}

TEST_F(TextEditing, JustificationIsKeptWithOkAndTakenBackWithCancel) {
  PasteTextAsObject(workspace, "a b\nlonger line");
  // Cancel goes first, so the second round begins with the old value again. In both, the text
  // already shows the new value while the dialog is open.
  for (const long button : {'not!', 'ok  '}) {
    Later([&] {
      QTest::keyClick(FindInModal('mAdj'), Qt::Key_Down);
      EXPECT_EQ(text().GetJustifySettings().nAdjust, 2);
      ClickInModal(button);
    });
    JOV_VektTextJustificationDialog(workspace).Run(&window);
    EXPECT_EQ(text().GetJustifySettings().nAdjust, button == 'ok  ' ? 2 : 1);
  }
}

TEST_F(TextEditing, FontPreviewAndGlyphTableGiveWhatIsClicked) {
  PasteTextAsObject(workspace, "Hi");
  Later([] {
    // The button stays disabled until a font has been clicked in the preview.
    EXPECT_FALSE(FindInModal('bChn')->isEnabled());
    QTest::mouseClick(FindInModal('uStv'), Qt::LeftButton, {}, {40, 40});
    ClickInModal('bChn');
  });
  // A layer stands for the only text in it.
  JOV_VektObject* layer = root().AddChild(std::make_unique<JOV_VektObjectGroupFolder>());
  // The text changes its owner here: what RemoveFromParent hands out is given to the layer. From
  // now on the selection holds just the layer, and the commands have to find the text in it.
  layer->AddChild(text().RemoveFromParent());
  workspace.GetSelection()->Select({layer});
  Run('mFPv');
  EXPECT_EQ(text().GetGlyphs()[0]->GetFont(), *GetFontList().GetFont(0));

  Run('mTgt');
  // The table of characters is looked up among all widgets by its accessible name. The clicked one
  // is added at the end of the text.
  for (QWidget* grid : QApplication::allWidgets())
    if (grid->accessibleName() == "Characters")
      QTest::mouseClick(grid, Qt::LeftButton, {}, {50, 10});
  EXPECT_EQ(text().GetText(), "Hi!");
}

TEST_F(TextEditing, TypingGoesOnAfterTheFontPreview) {
  ClickAt({1, 4});
  Keys("Hello");
  Later([] {
    QTest::mouseClick(FindInModal('uStv'), Qt::LeftButton, {}, {40, 40});
    ClickInModal('bChn');
  });
  Run('mFPv');
  EXPECT_EQ(text().GetGlyphs()[0]->GetFont(), *GetFontList().GetFont(0));
  // The caret has to survive the modal preview, or this letter would not join the text.
  Keys("!");
  EXPECT_EQ(text().GetText(), "Hello!");
}

TEST_F(TextEditing, AMissingFontIsAskedForOnce) {
  JOV_VektTextStyle style;
  style.font.SetSystemFont("No Such Face");
  // Two texts lack the same font. They count as one missing font and are both repaired by a single
  // answer.
  for (const double y : {1, 2})
    AddText(workspace, TextKind::kPlain, {1, y}).InsertText("ab", style);
  text().SetJustify(TextJustify::kCenter);
  const double middle = text().GetCenter().x;
  // Cancel leaves the font missing, so that the next call asks again.
  Later([] { ClickInModal('not!'); });
  AskForMissingFonts(workspace);
  EXPECT_EQ(CollectMissingFonts(root()).size(), 1u);
  Later([] { ClickInModal('bRep'); });
  AskForMissingFonts(workspace);
  EXPECT_TRUE(CollectMissingFonts(root()).empty());
  // The substitute has other widths, but a centred text keeps its middle.
  EXPECT_NEAR(text().GetCenter().x, middle, 1e-6);
}

TEST_F(TextEditing, AMissingFontIsUsedOnceItIsThere) {
  const JOV_Path installed = installed_fonts::Find("Liberation Sans")->file;
  std::string font = *installed.ReadFile();
  // Makes a font that is not installed by changing the first letter of its name in the file. The
  // name stands there as single bytes and as UTF-16, hence the search with zeros between the
  // letters; the length stays the same, so nothing in the file moves.
  for (const std::string_view name : {std::string_view("Liberation"), {"L\0i\0b\0e\0r", 9}})
    for (size_t at = 0; (at = font.find(name, at)) != std::string::npos;) font[at] = 'X';
  JOV_VektTextStyle style;
  style.font.SetSystemFont("Xiberation Sans");
  ASSERT_TRUE(style.font.IsMissing());
  JOV_VektObjectGroupText& saved = AddText(workspace, TextKind::kPlain, {1, 1});
  saved.InsertText("abc", style);
  saved.GetGlyphs()[2]->GetOwnPaths().AddRect({0, 0, 9, 9});  // which no substitute has drawn
  JOV_VektAppFolders::CreateFolders();
  const JOV_Path folder = JOV_VektAppFolders::Get(JOV_VektAppFolders::kMyFonts);
  const JOV_Path file = MakeTestFolder() + "/Regular.ttf";
  ASSERT_TRUE(file.WriteFile(font, true));
  // The same file is added twice and must be kept once, under the name that the font itself has
  // and not under that of the file.
  for (int time = 0; time < 2; ++time) {
    Later([] { ClickInModal('btn3'); });
    AddFontFiles(workspace, {file});
  }
  // With the given file gone, the font can only be loaded from the copy in the program's folder.
  ASSERT_TRUE(file.DeleteFile());
  JOV_PathList kept;
  folder.GetChildPaths(kept);
  ASSERT_EQ(kept.GetCount(), 1);
  EXPECT_EQ(kept.GetAt(0)->GetFileName(), "Xiberation Sans Regular.ttf");
  ReloadFonts(workspace);
  EXPECT_TRUE(CollectMissingFonts(root()).empty());
  for (const size_t letter : {0, 2})
    EXPECT_EQ(text().GetGlyphs()[letter]->GetFont().GetName(), "Xiberation Sans Regular");
  JOV_VektObjectGlyph own;
  own.BuildOutline("a", text().GetGlyphs()[0]->GetTextStyle());
  // The first letter had a substitute's outline and is drawn anew with the real font. The third
  // has a path of its own, so its two paths are kept and it takes just the font's name.
  EXPECT_TRUE(text().GetGlyphs()[0]->HasSameOutline(own));
  EXPECT_EQ(text().GetGlyphs()[2]->GetPathCount(), 2u);
  Run('undV');
  EXPECT_EQ(CollectMissingFonts(root()).size(), 1u);
}

TEST_F(TextEditing, AMissingFontStaysWithTheTextThatHasIt) {
  JOV_VektTextStyle style;
  style.font.SetSystemFont("No Such Face");
  JOV_VektObjectGroupText& old = AddText(workspace, TextKind::kPlain, {1, 1});
  old.InsertText("ab", style);
  // The style shown is that of the selected text, missing font included, and letters typed into
  // that text keep it. A new text must not inherit it and gets a font that is there.
  EXPECT_EQ(GetTextDefaults(workspace).GetStyle().font.GetName(), "No Such Face");
  TypeInto(workspace, old, "c");
  EXPECT_TRUE(old.GetGlyphs().back()->GetFont().IsMissing());
  TypeInto(workspace, AddText(workspace, TextKind::kPlain, {1, 2}), "new");
  EXPECT_EQ(text().GetGlyphs()[0]->GetFont().GetName(), "Liberation Sans");
}

}  // namespace
