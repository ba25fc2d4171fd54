/*
 * Drives the application through synthetic mouse and key events and checks where the keyboard
 * focus ends up. The fixture sends events to window handles, so that Qt's own routing picks the
 * receiver, while a repeating timer closes menus and modal windows that nobody would otherwise
 * answer. Tests bring controls into sight, use them, and then call ExpectKeysAtCanvas, which takes
 * working shortcuts as proof that the canvas has the keys. Commands that open a modal window are
 * recognised by the timer's count of such windows, so tests that need a menu or window to stay
 * open stop the timer first.
 */
#include <QComboBox>
#include <QLineEdit>
#include <QScreen>
#include <QToolButton>
#include <set>

#include "app/sidebar/side_bar.h"
#include "document/text/text_object.h"
#include "editing/text/text_defaults.h"
#include "foundation/clipboard.h"
#include "support/test_window.h"
#include "ui/native/stepper.h"
#include "workspace/tools/footer_section.h"
#include "workspace/tools/tool_table.h"

namespace {

/// Here mouse and keys come in where the desktop's do, so that Qt moves the focus as it would.
class KeysTest : public testing::Test, public TestWindow {
 protected:
  // The fixed window size is set before the first settling, so that layout is done when a test
  // looks for controls. The timer starts after that and runs beside the whole test, also inside
  // the nested event loops of menus and modal windows.
  KeysTest() {
    Native()->resize(1280, 900);
    Settle();
    // Whatever menu or question comes up is cancelled.
    m_Cancel.Start(10, [this] {
      // The cast lets popups that are not a QMenu live. The list of a combo box is such a popup,
      // and Use() depends on it staying open until an entry is chosen.
      if (auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget())) {
        menu->close();
        if (m_pClicked) m_pClicked->activateWindow();  // on a desktop a menu never takes that away
      }
      if (QWidget* question = QApplication::activeModalWidget()) {
        // The count is the evidence that a command was heard: a test notes it, presses the keys
        // and expects it to have grown.
        ++m_nQuestions;
        question->close();
        Native()->activateWindow();
      }
    });
  }

  // Settles three times in a row, so that what one pass sets off, such as a focus change that is
  // handed on, is served by the next before anything is checked.
  void Rest() {
    for (int turn = 0; turn < 3; ++turn) Settle();
  }
  void Activate(QWidget* view) {
    view->activateWindow();
    Rest();
  }
  // Clicks at `at`, in the view's own coordinates, or at the place that PlaceToPress names. The
  // event goes to the window's handle and not to the view, so Qt finds the widget under the point
  // and applies its focus policy. A popup is not activated first, since that could take it out of
  // its role as the open popup.
  void RealClick(QWidget* view, std::optional<QPoint> at = {}) {
    if (view->window()->windowType() != Qt::Popup) Activate(view);
    // Noted before the click, because the timer may already close a menu while the click is being
    // handled, and it then reactivates this window.
    m_pClicked = view->window();
    QTest::mouseClick(view->window()->windowHandle(), Qt::LeftButton, {},
                      view->mapTo(view->window(), at.value_or(PlaceToPress(view))));
    Rest();
  }
  void Key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
    // The assertion leaves only this helper. A test goes on after it, with the key not sent.
    ASSERT_TRUE(QGuiApplication::focusWindow());
    QTest::keyClick(QGuiApplication::focusWindow(), key, modifiers);
    Rest();
  }
  void Keys(std::string_view text) {
    for (const char c : text) QTest::keyClick(QGuiApplication::focusWindow(), c);
    Rest();
  }

  // Works a control in the way its type asks for: a list takes its next entry, a field gets a
  // number and Return, a stepper gets Return after its click. Other controls are just clicked.
  // Afterwards the keys are expected to be back at the canvas, which UseAll checks.
  void Use(QWidget* view) {
    RealClick(view);
    // A desktop gives the keys back to the window whose menu has closed.
    if (!QApplication::activeWindow() && !QApplication::activePopupWidget()) Activate(view);
    const auto* list = qobject_cast<QComboBox*>(view);
    // A list whose popup is open is answered with Down and Return. An editable list whose popup
    // did not open falls through to the next branch and is treated as a field.
    if (QApplication::activePopupWidget() && list) {
      Key(Qt::Key_Down);
      Key(Qt::Key_Return);
    } else if (qobject_cast<QLineEdit*>(view) || (list && list->isEditable())) {
      EXPECT_TRUE(view->hasFocus());
      // Selecting everything first makes the 2 replace the old number instead of being added to
      // it.
      Key(Qt::Key_A, Qt::ControlModifier);
      Keys("2");
      Key(Qt::Key_Return);
    } else if (qobject_cast<JOVNS_EditNSStepper*>(view)) {
      EXPECT_TRUE(view->parentWidget()->hasFocus()) << "what is typed next is for its field";
      Key(Qt::Key_Return);
    }
  }

  /// An arrow, Delete, Undo, Save and a tool's key.
  void ExpectKeysAtCanvas() {
    // Everything below presses real keys, so without the focus at the canvas they would go to
    // another control and the failures would mislead.
    ASSERT_EQ(QApplication::focusWidget(), CanvasView());
    ChooseTool(ToolId::kArrow);
    // The helper brings its own box, so it doesn't depend on what the test had selected. The count
    // is taken with the box in it, hence one less after Delete. It ends with that box gone and the
    // hand tool chosen, which callers must allow for.
    JOV_VektObject* box = AddBox(3, 3, 1, 1);
    const size_t count = Page().GetRoot().GetChildren().size();
    Select({box});
    const double top = Selection().GetBoundsInUnits().top;
    Key(Qt::Key_Down);
    EXPECT_GT(Selection().GetBoundsInUnits().top, top);
    Key(Qt::Key_Z, Qt::ControlModifier);
    // Compared exactly and not nearly, because undo has to restore the old position and not
    // compute it again.
    EXPECT_EQ(Selection().GetBoundsInUnits().top, top);
    Key(Qt::Key_Delete);
    EXPECT_EQ(Page().GetRoot().GetChildren().size(), count - 1);
    const int questions = m_nQuestions;
    Key(Qt::Key_S, Qt::ControlModifier);
    // Ctrl+S counts as heard when a modal window came up. The timer closes it, and the main window
    // is then activated again for the letter that follows.
    EXPECT_GT(m_nQuestions, questions);
    Activate(Native());
    Keys("h");
    EXPECT_EQ(workspace.GetTool(), int(ToolId::kHand));
  }

  /// Every control that `show` brings into sight.
  void UseAll(const std::function<QWidget*()>& show) {
    // Guarded pointers are kept because using one control can rebuild the place and delete others
    // in the list. Such entries turn null and are skipped below.
    for (const QPointer<QWidget>& view : FindControls(show())) {
      // Shown again before each control, since the one before may have closed the place, changed
      // the tool or, through ExpectKeysAtCanvas, deleted the selection.
      show();
      if (!view || !view->isVisible() || !view->isEnabled()) continue;
      SCOPED_TRACE(view->property("tag").toString().toStdString() + " " +
                   view->metaObject()->className());
      Use(view);
      EXPECT_EQ(QApplication::focusWidget(), CanvasView());
      // The long check runs once per widget class, as `second` is true only for a class not seen
      // before in this test. The focus check above it is made for every control used.
      if (m_Kinds.insert(view->metaObject()).second) ExpectKeysAtCanvas();
      ++m_nUsed;
    }
  }
  // Collects what can be used by hand: visible steppers, and visible views that have an id and
  // accept focus. Steppers are taken even without either. Text editors and the 'not!' button are
  // left out.
  static QList<QPointer<QWidget>> FindControls(const QWidget* place) {
    QList<QPointer<QWidget>> controls;
    for (QWidget* view : place->findChildren<QWidget*>())
      if (view->isVisible() && !view->inherits("QTextEdit") && GetViewId(view) != 'not!' &&
          (qobject_cast<JOVNS_EditNSStepper*>(view) ||
           (GetViewId(view) && view->focusPolicy() != Qt::NoFocus)))
        controls.append(view);
    return controls;
  }

  void SelectNewBox() {
    ChooseTool(ToolId::kArrow);
    Select({AddBox(1, 1, 1, 1)});
  }
  JOV_VektPropSideBarUI& Bar() { return *JOV_VektPropSideBarUI::Find(workspace); }
  // Loads the form once more just to learn its object name, then looks through all widgets of the
  // application, because a floating pane lies in a window of its own. The sample has the same name
  // but is never shown, so the visibility test passes over it. Null if no such pane is visible.
  QWidget* FindPane(const char* form) {
    const std::unique_ptr<QWidget> sample(LoadForm(form));
    for (QWidget* view : QApplication::allWidgets())
      if (view->objectName() == sample->objectName() && view->isVisible()) return view;
    return nullptr;
  }

  // Meta objects stand for classes here: there is one per widget class, so its address serves as
  // the key.
  std::set<const QMetaObject*> m_Kinds;
  // Guarded, because the clicked window may be gone by the time the timer wants to activate it.
  QPointer<QWidget> m_pClicked;
  int m_nUsed = 0;
  int m_nQuestions = 0;
  // Declared last and therefore destroyed first, before the members that its callback uses.
  platform::Timer m_Cancel;
};

// The parameter is whether the sections float in windows of their own (true) or stay docked
// (false).
class SectionKeysTest : public KeysTest, public testing::WithParamInterface<bool> {};

TEST_P(SectionKeysTest, ComeBackFromEveryControl) {
  for (const Section& section : SectionRow::GetAll()) {
    SCOPED_TRACE(section.form);
    Bar().SetFloating(section.type, GetParam());
    UseAll([&] {
      // A box is needed for the controls to have something to act on, and the long check deletes
      // the selection, so it is replaced whenever none is left.
      if (Selection().IsEmpty()) SelectNewBox();
      Bar().OpenEntry(section.type);
      Rest();
      QWidget* pane = FindPane(section.form);
      if (GetParam()) pane->window()->resize(320, 700);
      return pane;
    });
    Bar().SetFloating(section.type, false);
  }
  // A lower bound over all sections together. Without it the test would also pass if no control
  // were found at all.
  EXPECT_GT(m_nUsed, 60);
}

INSTANTIATE_TEST_SUITE_P(DockedAndFloating, SectionKeysTest, testing::Bool());

TEST_F(KeysTest, ComeBackFromEveryFooterAndTheStatusBar) {
  // Tools without a footer are passed over. The comma expression chooses the tool anew on every
  // call, as using a control may have led to another tool, and then yields the footer that is
  // shown now.
  for (const ToolInfo& tool : ToolRow::GetAll())
    if (FooterSectionRow::Find(tool.id)) UseAll([&] { return ChooseTool(tool.id), Find('vFtr'); });
  UseAll([&] { return Find('vSts'); });
  EXPECT_GT(m_nUsed, 20);
}

TEST_F(KeysTest, ComeBackFromTheLibraryAndTheGlyphTable) {
  Key(Qt::Key_L, Qt::ControlModifier);
  // The window is remembered while it is active, because the next Ctrl+L hides it and it could not
  // be found that way afterwards. The same pointer serves again once the third Ctrl+L has brought
  // it back.
  QWidget* library = QApplication::activeWindow();
  ASSERT_NE(library, Native());
  Key(Qt::Key_L, Qt::ControlModifier);
  EXPECT_FALSE(library->isVisible());
  Activate(Native());
  Key(Qt::Key_L, Qt::ControlModifier);
  for (const long tag : {'uTre', 'uThm'}) {
    RealClick(Find(tag, library), QPoint(40, 12));
    ExpectKeysAtCanvas();
  }
  Key(Qt::Key_L, Qt::ControlModifier);

  // The t chooses the text tool and the a is already written, so a text is being edited when the
  // glyph table is opened.
  Keys("ta");
  for (QAction* item : Native()->findChildren<QAction*>())
    if (item->text().remove(u'&').startsWith(u"Glyph Table")) item->trigger();
  Rest();
  RealClick(Find('uStv', QApplication::activeWindow()), QPoint(60, 60));
  EXPECT_EQ(QApplication::focusWidget(), CanvasView());
}

// The second Tab goes on to the next number and must select it. If it didn't, "2" and "3 in" would
// be added to the digits already there and the width would not come out as 3.
TEST_F(KeysTest, WhatIsTypedAfterTabReplacesTheNextNumber) {
  SelectNewBox();
  for (const Qt::Key key : {Qt::Key_F6, Qt::Key_Down, Qt::Key_Tab, Qt::Key_Tab}) Key(key);
  Keys("2");
  Key(Qt::Key_Tab);
  Keys("3 in");
  Key(Qt::Key_Return);
  EXPECT_NEAR(Selection().GetSize().x, 3, 1e-6);
}

TEST_F(KeysTest, ASizeIsTypedAndUndoneWithoutTheMouse) {
  SelectNewBox();
  for (const Qt::Key key : {Qt::Key_F6, Qt::Key_Down, Qt::Key_Tab}) Key(key);
  EXPECT_EQ(QApplication::focusWidget(), Find('ePsx'));
  Key(Qt::Key_Tab);
  Key(Qt::Key_Tab);
  Keys("3 in");
  // Tab both applies the number and moves on, so the width is 3 while the focus is already in the
  // following field.
  Key(Qt::Key_Tab);
  EXPECT_NEAR(Selection().GetSize().x, 3, 1e-6);
  // The next field has nothing to undo, until something is typed into it.
  Key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_NEAR(Selection().GetSize().x, 1, 1e-6);
  Key(Qt::Key_Y, Qt::ControlModifier);
  // With a 7 typed, the field has something of its own to undo. Ctrl+Z now takes back that 7 and
  // leaves the width at the 3 that Ctrl+Y restored. Before, in the untouched field, the same keys
  // undid the design from 3 to 1.
  Keys("7");
  Key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_NEAR(Selection().GetSize().x, 3, 1e-6);

  const auto size = Selection().GetSize();
  // Escape drops a number that was begun: the 9 must not reach the size, and the canvas gets the
  // keys back.
  Keys("9");
  Key(Qt::Key_Escape);
  EXPECT_EQ(Selection().GetSize(), size);
  ExpectKeysAtCanvas();
}

// A click on the arrows puts the focus into the number's field, yet copy and paste still mean the
// boxes until something is typed. The count goes from 1 to 2 by key and to 3 by the command.
TEST_F(KeysTest, TheClipboardIsTheDesignsAfterAClickOnTheArrowsOfANumber) {
  SelectNewBox();
  Bar().OpenEntry(SectionType::kPosition);
  Rest();
  QWidget* width = Find('ePsw');
  auto* arrows = width->findChild<JOVNS_EditNSStepper*>();
  ASSERT_TRUE(arrows);
  const auto countBoxes = [&] { return Page().GetRoot().GetChildren().size(); };
  RealClick(arrows);
  Key(Qt::Key_C, Qt::ControlModifier);
  RealClick(arrows);
  Key(Qt::Key_V, Qt::ControlModifier);
  EXPECT_EQ(countBoxes(), 2u);
  RealClick(arrows);
  workspace.Run('past');
  EXPECT_EQ(countBoxes(), 3u) << "nor does the menu offer them to the number";

  // Here the field is edited, so the same Ctrl+V belongs to it: the count stays at 3, and Return
  // still applies a width of 2.
  RealClick(arrows);
  Key(Qt::Key_A, Qt::ControlModifier);
  Keys("2 in");
  Key(Qt::Key_V, Qt::ControlModifier);
  EXPECT_EQ(countBoxes(), 3u) << "what is typed is a text";
  Key(Qt::Key_Return);
  EXPECT_NEAR(Selection().GetSize().x, 2, 1e-6);

  // After the arrows the button again acts on the selected box and not on the number, which brings
  // the count from 3 down to 2.
  RealClick(arrows);
  RealClick(Find('bLtr'));
  EXPECT_EQ(countBoxes(), 2u);
}

TEST_F(KeysTest, TheToolbarsButtonsAreForTheDesignWhileANumberIsTyped) {
  SelectNewBox();
  Bar().OpenEntry(SectionType::kPosition);
  Rest();
  // Leaves the number typed but not confirmed. Whatever comes next, a Tab or a click on a button,
  // has to apply it.
  const auto type = [this](long field, std::string_view text) {
    RealClick(Find(field));
    Key(Qt::Key_A, Qt::ControlModifier);
    Keys(text);
  };
  type('ePsy', "2 in");
  Key(Qt::Key_Tab);
  RealClick(Find('copy'));
  RealClick(Find('past'));
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), 2u);
  EXPECT_NEAR(Page().GetRoot().GetChild(0)->GetPosition().y, 2, 1e-6);

  // No Tab this time: the click on the button itself must apply the 3. The undo that follows leads
  // straight back to 1, so copying made no step of its own.
  type('ePsw', "3 in");
  RealClick(Find('copy'));
  EXPECT_NEAR(Selection().GetSize().x, 3, 1e-6);
  RealClick(Find('undV'));
  EXPECT_NEAR(Selection().GetSize().x, 1, 1e-6);
}

TEST_F(KeysTest, CommandsAreHeardWhileAFieldHasThem) {
  SelectNewBox();
  for (const Qt::Key key : {Qt::Key_F6, Qt::Key_Down, Qt::Key_Tab}) Key(key);
  auto* field = qobject_cast<QLineEdit*>(QApplication::focusWidget());
  ASSERT_TRUE(field);
  const QString text = field->text();
  const int questions = m_nQuestions;
  Key(Qt::Key_E, Qt::ControlModifier);
  EXPECT_GT(m_nQuestions, questions) << "Export asks for a file";
  Activate(Native());
  field->setFocus();
  // On X11 a Qt line edit takes Ctrl+U and Ctrl+K for deleting text. The unchanged text shows that
  // the field did not use them so.
  for (const Qt::Key key : {Qt::Key_U, Qt::Key_K}) Key(key, Qt::ControlModifier);
  EXPECT_EQ(field->text(), text);
}

TEST_F(KeysTest, AListThatWasReachedByKeysKeepsThemUntilEscapeOrItsEnd) {
  Key(Qt::Key_F6);
  Key(Qt::Key_Tab);
  auto* sizes = qobject_cast<QComboBox*>(Find('mDsz'));
  const int before = sizes->currentIndex();
  // Up goes to the entry before, so this needs a list that doesn't stand at its first entry.
  // Unlike a list used by mouse, it keeps the focus after the change.
  Key(Qt::Key_Up);
  EXPECT_TRUE(sizes->hasFocus() && sizes->currentIndex() == before - 1);
  Key(Qt::Key_Escape);
  EXPECT_TRUE(CanvasView()->hasFocus());

  // From the canvas F6 goes round in a fixed order: a first stop, then 'mHnd', then 'bArw', then
  // the canvas again. Four presses make the circle.
  Key(Qt::Key_F6);
  Key(Qt::Key_F6);
  EXPECT_TRUE(Find('mHnd')->hasFocus());
  Key(Qt::Key_F6);
  EXPECT_TRUE(Find('bArw')->hasFocus()) << "the tools";
  Key(Qt::Key_F6);
  EXPECT_TRUE(CanvasView()->hasFocus());

  // The list has the keys once more, and opening a section must take them from it without Escape.
  Key(Qt::Key_F6);
  Key(Qt::Key_Tab);
  Bar().OpenEntry(SectionType::kStyle);
  Rest();
  ExpectKeysAtCanvas();
}

TEST_F(KeysTest, TheMenuBarDoesNotKeepThemWhenItsWindowHadLostThemMeanwhile) {
  Native()->menuBar()->setFocus(Qt::MenuBarFocusReason);
  // Without an active window the menu bar loses its focus in the middle of its keyboard mode. When
  // the window comes back, the canvas has to get the keys and not the bar.
  QApplication::setActiveWindow(nullptr);
  QApplication::setActiveWindow(Native());
  Rest();
  ExpectKeysAtCanvas();
}

TEST_F(KeysTest, AMenuThatEscapeClosesGivesThemBack) {
  // The timer would close the menus that this test opens and wants to close by Escape.
  m_Cancel.Stop();
  SelectNewBox();
  Bar().OpenEntry(SectionType::kPosition);
  Rest();
  const auto openMenu = [this] {
    QMenuBar& bar = *Native()->menuBar();
    bar.setActiveAction(bar.actions()[2]);
    Rest();
  };
  const auto press = [this](Qt::Key key) {
    ASSERT_TRUE(QApplication::activePopupWidget());
    // Sent to the popup itself and not to the focus window, which need not be the menu.
    QTest::keyClick(QApplication::activePopupWidget(), key);
    Rest();
  };
  RealClick(Find('ePsw'));
  openMenu();
  // Down and Right open a submenu, so the first Escape closes that one and a second is needed for
  // the outer menu.
  for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Right, Qt::Key_Escape}) press(key);
  EXPECT_TRUE(QApplication::activePopupWidget()) << "it was the inner one";
  press(Qt::Key_Escape);
  // Asks the window for its focus widget, which it remembers even while it isn't active. The
  // application's focus widget would be null then.
  EXPECT_EQ(Native()->focusWidget(), Find('ePsw'));

  // A desktop gives the keys back to the window whose menu has closed.
  Activate(Native());
  Key(Qt::Key_Escape);
  openMenu();
  press(Qt::Key_Escape);
  Activate(Native());
  Keys("h");
  EXPECT_EQ(workspace.GetTool(), int(ToolId::kHand));
}

// Delete, Down and Ctrl+W would each change or close the design if they got through. One selected
// object still at y 1 after each round shows that none did.
TEST_F(KeysTest, WhoReadsTheHelpChangesNothingBehindIt) {
  SelectNewBox();
  workspace.Run('help');
  Rest();
  QWidget* help = QApplication::activeWindow();
  ASSERT_NE(help, Native());
  for (QWidget* view : {Find('page', help), Find('home', help)}) {
    RealClick(view);
    Key(Qt::Key_Delete);
    Key(Qt::Key_Down);
    Key(Qt::Key_W, Qt::ControlModifier);
    ASSERT_EQ(Selection().GetCount(), 1);
    EXPECT_EQ(Selection().GetPosition().y, 1);
  }
  Key(Qt::Key_F6);
  EXPECT_EQ(QApplication::activeWindow(), Native());
  ExpectKeysAtCanvas();
}

TEST_F(KeysTest, AFloatingSectionThatIsTakenByItsTitleHandsThemOn) {
  SelectNewBox();
  Bar().SetFloating(SectionType::kStyle, true);
  // Activated without a click into it, as happens when a window is taken by its title. No control
  // inside has asked for the keys, so they are passed on to the design.
  Activate(FindPane(SectionRow::Find(SectionType::kStyle)->form));
  Key(Qt::Key_Down);
  EXPECT_GT(Selection().GetBoundsInUnits().top, 1);
  Keys("h");
  EXPECT_EQ(workspace.GetTool(), int(ToolId::kHand));
  Key(Qt::Key_Escape);
  EXPECT_TRUE(FindPane(SectionRow::Find(SectionType::kStyle)->form)) << "Escape is the tool's";

  // While a text is written, Escape ends the writing and returns to the arrow tool. The floating
  // section must not take it as a sign to close.
  ChooseTool(ToolId::kText);
  Activate(FindPane(SectionRow::Find(SectionType::kStyle)->form));
  Compose("日本");
  Key(Qt::Key_Escape);
  EXPECT_TRUE(FindPane(SectionRow::Find(SectionType::kStyle)->form)) << "nor the text's";
  EXPECT_EQ(workspace.GetTool(), int(ToolId::kArrow));
}

TEST_F(KeysTest, AFloatingSectionStepsAsideForThePreviewAndTheWelcomeScreen) {
  Bar().SetFloating(SectionType::kStyle, true);
  const QWidget* floating = FindPane(SectionRow::Find(SectionType::kStyle)->form)->window();
  for (const bool isPreview : {true, false}) {
    // The casts to void give both branches of the conditional the same type. The first round
    // enters the preview, and the same command leaves it below. The second closes the document and
    // then begins a new one.
    isPreview ? void(workspace.Run('mPrv')) : workspace.CloseDocument(Data());
    Rest();
    EXPECT_FALSE(floating->isVisible());
    isPreview ? void(workspace.Run('mPrv')) : void(workspace.NewDocument());
    Rest();
    EXPECT_TRUE(floating->isVisible());
  }
}

// A key that writes this, and has the Latin letter in the user's other layout.
void PressGreek(Qt::Key latin, const char* text) {
  // Key code and text are given separately, which is how a Greek layout reports a key whose Latin
  // letter is known. A plain key click would derive one from the other.
  QTest::sendKeyEvent(QTest::Click, QGuiApplication::focusWindow(), latin, QString::fromUtf8(text),
                      Qt::NoModifier);
  QCoreApplication::processEvents();
}

TEST_F(KeysTest, ToolsAreChosenByTheirLettersInEveryAlphabet) {
  PressGreek(Qt::Key_H, "η");
  EXPECT_EQ(workspace.GetTool(), int(ToolId::kHand));
  Bar().SetFloating(SectionType::kStyle, true);
  QWidget* floating = FindPane(SectionRow::Find(SectionType::kStyle)->form);
  Activate(floating);
  PressGreek(Qt::Key_V, "ω");
  EXPECT_EQ(workspace.GetTool(), int(ToolId::kArrow));

  ChooseTool(ToolId::kText);
  // One letter is typed in each window and both must arrive in the same text, hence two of them at
  // the end.
  for (QWidget* window : {floating, static_cast<QWidget*>(Native())}) {
    Activate(window);
    PressGreek(Qt::Key_H, "η");
  }
  ASSERT_TRUE(GetSelectedText(workspace)) << "where a text can be written they are letters";
  EXPECT_EQ(GetSelectedText(workspace)->GetText().Std(), "ηη");
}

// The first t chooses the tool and the rest is written. After a change of page the text is
// selected but not being edited, so Return and Space leave it alone and input methods are off.
// Only a t takes it up again, with the letters after it added at the end.
TEST_F(KeysTest, ATextIsNotGoneOnWithUnseenWhenItsPageComesBack) {
  const auto getText = [this] { return GetSelectedText(workspace)->GetText().Std(); };
  Keys("tLena");
  Data().AppendNewPage();
  workspace.SelectPage(1);
  Rest();
  Keys("new");
  EXPECT_EQ(getText(), "new");
  for (const int page : {0, 1}) {
    workspace.SelectPage(page);
    Rest();
    EXPECT_FALSE(CanvasView()->testAttribute(Qt::WA_InputMethodEnabled));
    Key(Qt::Key_Return);
    Key(Qt::Key_Space);
    EXPECT_EQ(getText(), page ? "new" : "Lena");
  }
  Keys("v");
  EXPECT_EQ(workspace.GetTool(), int(ToolId::kArrow));
  Keys("t!");
  EXPECT_EQ(getText(), "new!") << "the tool was chosen for it";

  workspace.SelectPage(0);
  Rest();
  // The first t chooses the tool for the text and the second is written into it, so "Lena" becomes
  // "Lenat".
  Keys("tt");
  EXPECT_EQ(getText(), "Lenat");

  for (const int page : {1, 0}) {
    workspace.SelectPage(page);
    Rest();
  }
  // With the text cut nothing is left to go on with, and the tool is still the text tool. The v
  // therefore is the first letter of a new text and not the arrow's key.
  Key(Qt::Key_X, Qt::ControlModifier);
  Keys("vat");
  EXPECT_EQ(getText(), "vat") << "another one is begun";
}

TEST_F(KeysTest, LettersChooseToolsForWhoComesToADesignUntilTextIsExpected) {
  SelectNewBox();
  Data().AppendNewPage();
  // Leaves the page and returns with the text tool chosen, the state in which a letter is still
  // read as a command.
  const auto comeBack = [this] {
    ChooseTool(ToolId::kText);
    for (const int page : {1, 0}) {
      workspace.SelectPage(page);
      Rest();
    }
  };
  for (const bool isSelected : {true, false}) {
    comeBack();
    if (!isSelected) Select({});
    Rest();
    Keys("v");
    EXPECT_EQ(workspace.GetTool(), int(ToolId::kArrow));
    // The one child is the box, so the v began no text besides choosing the tool.
    EXPECT_EQ(Page().GetRoot().GetChildren().size(), 1u);
  }

  // "vat" begins with the arrow's letter on purpose: if letters were still commands, the v would
  // choose that tool and no such text would come about.
  const auto expectWritten = [this](std::string text) {
    Keys("vat");
    ASSERT_TRUE(GetSelectedText(workspace));
    EXPECT_EQ(GetSelectedText(workspace)->GetText().Std(), text + "vat");
    Select({});
  };
  // From here on something has happened each time that makes text expected: a paste, a change of
  // the text style, a click on the canvas, or coming to a page with nothing on it.
  comeBack();
  JOV_Clipboard::SetText("pri");
  Key(Qt::Key_V, Qt::ControlModifier);
  expectWritten("pri");
  comeBack();
  Select({});
  GetTextDefaults(workspace).SetStyle({.size = 0.5}, JOV_VektTextStyle::kSize, 0);
  Rest();
  expectWritten("");
  comeBack();
  ClickAt({4, 4});
  expectWritten("");

  workspace.SelectPage(1);
  Rest();
  expectWritten("");
}

TEST_F(KeysTest, TabLeavesThemInTheText) {
  Keys("tab");
  Key(Qt::Key_Tab);
  EXPECT_TRUE(CanvasView()->hasFocus());
}

TEST_F(KeysTest, ALargeWindowOpensWithItsButtonsOnTheScreen) {
  // Set up before the command, because Run() doesn't return until the window is closed. The check
  // runs while it is open.
  Later([] {
    const QWidget* opened = QApplication::activeModalWidget();
    EXPECT_TRUE(opened->screen()->availableGeometry().contains(opened->geometry()));
    QApplication::activeModalWidget()->close();
  });
  m_Cancel.Stop();
  EXPECT_TRUE(workspace.Run('mOQR'));
}

// Return must end the preview without changing the tool. In that round the expected tool is the
// one the "a" before it chose, so the order of the three letters matters. All of it is repeated
// with a click on the canvas first.
TEST_F(KeysTest, AToolsLetterEndsThePreviewAndReturnDoesToo) {
  SelectNewBox();
  for (const bool isClicked : {false, true})
    for (const char* letter : {"h", "a", ""}) {
      Activate(Native());
      Key(Qt::Key_P, Qt::ControlModifier | Qt::ShiftModifier);
      ASSERT_TRUE(Canvas().IsPreviewing());
      if (isClicked) RealClick(CanvasView());
      *letter ? Keys(letter) : Key(Qt::Key_Return);
      EXPECT_FALSE(Canvas().IsPreviewing()) << letter;
      EXPECT_EQ(workspace.GetTool(), int(*letter == 'h' ? ToolId::kHand : ToolId::kArrowNode));
    }
}

TEST_F(KeysTest, TheToolIsLitAgainAfterThePreview) {
  SelectNewBox();
  Key(Qt::Key_P, Qt::ControlModifier | Qt::ShiftModifier);
  ASSERT_TRUE(Canvas().IsPreviewing());
  Key(Qt::Key_Escape);
  EXPECT_TRUE(qobject_cast<QToolButton*>(Find('bArw'))->isChecked());
}

}  // namespace
