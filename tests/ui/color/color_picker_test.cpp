/*
 * Works the colour picker with keys and mouse as a user would and checks the colour that the
 * caller would get. The fixture's Open() puts a colour into the dialog data and shows the window,
 * the helpers act on controls found by their id, and Chosen() brings the window's state back into
 * the data. Palettes and custom colours live in shared lists outside the dialog, so tests fill
 * them before opening. The last test goes through a colour button, which runs the picker as a
 * modal window.
 */
#include "ui/color/color_picker.h"

#include <QLabel>
#include <QLineEdit>
#include <QSlider>

#include <gmock/gmock.h>

#include "foundation/files/path.h"
#include "foundation/localized_text.h"
#include "support/source_folder.h"
#include "support/test_home.h"
#include "ui/color/color_button.h"
#include "ui/color/custom_colors.h"
#include "ui/native/form_loader.h"
#include "ui/user.h"

using testing::ElementsAre;

namespace {

using Model = JOV_ColorPickerModel;

/// The picker, opened on a colour, as its user sees it.
class PickerTest : public testing::Test {
 protected:
  // The English texts are needed for labels that are compared, such as "H:".
  PickerTest() { LoadEnglishBundle(); }
  // The palette list is shared by the whole process, and what one test loads would otherwise show
  // up in the next.
  ~PickerTest() override { JOV_ColorPickerPaletteList::Get().Clear(); }

  void Open(const JOV_Color& color, Model model = Model::kRgb,
            JOV_ColorPickerDialog::Tab page = JOV_ColorPickerDialog::kModels) {
    // A test may open the picker several times, and each call replaces the window before.
    picker = std::make_unique<JOV_ColorPickerDialog>(page);
    // The data has to be in place before the window is made, as the window starts out from it.
    picker->GetDialogData() = {color, model};
    ASSERT_TRUE(picker->CreateModeless("JOVNS_ColorPickerWindowController"));
    picker->Show(true);
    picker->BringToFront();
    // Keys and focus work reliably only in an active window, so the test waits for it.
    ASSERT_TRUE(QTest::qWaitForWindowActive(picker->GetImpl()->View()));
  }

  /// On any page.
  QWidget* View(long id) const {
    // Searches the whole window, hidden pages included, and gives null for an unknown id.
    for (auto* view : picker->GetImpl()->View()->findChildren<QWidget*>())
      if (GetViewId(view) == id) return view;
    return nullptr;
  }
  std::string Text(long id) const {
    // The id must belong to an entry field or a label, since anything that is not a field is read
    // as a label.
    const auto* field = qobject_cast<QLineEdit*>(View(id));
    return (field ? field->text() : qobject_cast<QLabel*>(View(id))->text()).toStdString();
  }
  std::vector<std::string> Numbers() const {
    std::vector<std::string> numbers;
    // The fourth field is hidden in models with three numbers, so the length of the result tells
    // which kind is shown.
    for (const long id : {'eCoC', 'eCoM', 'eCoY', 'eCoK'})
      if (!View(id)->isHidden()) numbers.push_back(Text(id));
    return numbers;
  }
  void Enter(long id, const char* text) const {
    Type(*picker, id, text);
    // Typing an empty text presses no key, so the old content has to be deleted separately.
    if (!*text) QTest::keyClick(View(id), Qt::Key_Delete);
    // Leaving the field makes the picker take the number.
    QTest::keyClick(View(id), Qt::Key_Tab);
  }
  void ClickAt(long id, int x, int y) const {
    QTest::mouseClick(View(id), Qt::LeftButton, {}, {x, y});
  }
  void Press(long id, Qt::Key key, Qt::KeyboardModifiers modifiers = {}) const {
    QTest::keyClick(View(id), key, modifiers);
  }

  /// What the caller gets with OK.
  JOV_Color Chosen() const {
    // Without this the data would still hold the colour from before the last input.
    static_cast<JOV_Dialog&>(*picker).UpdateData();
    return picker->GetDialogData().color;
  }
  std::string ChosenHex() const { return FormatColorHex(Chosen().GetPacked()); }

  std::unique_ptr<JOV_ColorPickerDialog> picker;
};

}  // namespace

TEST_F(PickerTest, ShowsAColorInEveryModel) {
  JOV_Color ink;
  ink.SetColorMode(JOV_Color::kCmyk);
  ink.SetCMYK(0.2, 0.4, 0, 0);
  Open(ink, Model::kCmyk);
  EXPECT_THAT(Numbers(), ElementsAre("20", "40", "0", "0"));
  EXPECT_TRUE(View('eHex')->isHidden());

  // The arrow key steps through the models from CMYK to HSV and then to RGB.
  Press('mMod', Qt::Key_Down);
  EXPECT_EQ(Numbers().size(), 3u);
  EXPECT_EQ(Text('sCoC'), "H:");
  Press('mMod', Qt::Key_Down);
  EXPECT_EQ("#" + Text('eHex'), QString::fromStdString(ChosenHex()).toUpper().toStdString());
  EXPECT_EQ(Chosen(), ink) << "only looking changes nothing";
  // Chosen() above has also stored the model, which follows the menu even though the colour keeps
  // its inks.
  EXPECT_EQ(picker->GetDialogData().model, Model::kRgb);

  JOV_Color color;
  // Display rounds to whole numbers: 359.6 becomes 360 and 0.996 becomes 100.
  color.SetHSV(359.6, 0.996, 1);
  Open(color, Model::kHsv);
  EXPECT_THAT(Numbers(), ElementsAre("360", "100", "100"));
}

TEST_F(PickerTest, TakesTypedNumbers) {
  Open(JOV_Color::kWhite);
  // Too large a number is cut to 255, and an empty field counts as 0.
  Enter('eCoC', "300");
  Enter('eCoM', "128");
  Enter('eCoY', "");
  EXPECT_THAT(Numbers(), ElementsAre("255", "128", "0"));
  EXPECT_EQ(Text('eHex'), "FF8000");
  EXPECT_EQ(Chosen(), JOV_Color(255, 128, 0));

  // A # or 0x in front is allowed, and reading ends at the first character that is no hex digit.
  // "FF" is the plain number 0x0000FF and so gives blue.
  const std::pair<const char*, const char*> hex[] = {{"336699", "#336699"},
                                                     {"FF", "#0000ff"},
                                                     {"#a0b0c0", "#a0b0c0"},
                                                     {"0x112233zz", "#112233"},
                                                     {"", "#000000"}};
  for (const auto& [text, color] : hex) {
    Enter('eHex', text);
    EXPECT_EQ(ChosenHex(), color) << text;
  }

  Open(JOV_Color::kWhite, Model::kCmyk);
  Enter('eCoM', "50");
  // The colour was opened as RGB. Typing an ink turns it into a CMYK colour.
  EXPECT_EQ(Chosen().nColorMode, JOV_Color::kCmyk);
  EXPECT_EQ(Chosen().fMagenta, 0.5);
}

// White, grey and black have no hue of their own.
TEST_F(PickerTest, KeepsTheHueThatIsEnteredBeforeTheSaturation) {
  Open(JOV_Color::kWhite, Model::kHsv);
  Enter('eCoC', "200");
  // At a saturation of 0 the colour is still white, so the hue has to be remembered apart from the
  // RGB values. Worked out from white, it would be lost before the saturation is typed.
  EXPECT_THAT(Numbers(), ElementsAre("200", "0", "100"));
  Enter('eCoM', "50");
  JOV_Color blue;
  blue.SetHSV(200, 0.5, 1);
  EXPECT_EQ(ChosenHex(), FormatColorHex(blue.GetPacked()));
  EXPECT_EQ(Chosen().nColorMode, JOV_Color::kHsv);

  auto* value = qobject_cast<QSlider*>(View('lCoY'));
  value->setFocus();
  Press('lCoY', Qt::Key_Home);
  EXPECT_EQ(ChosenHex(), "#000000");
  Press('lCoY', Qt::Key_End);
  // The slider went down to black and back up, and both hue and saturation must have survived.
  EXPECT_EQ(ChosenHex(), FormatColorHex(blue.GetPacked()));
}

TEST_F(PickerTest, FollowsTheMouseOnBarAndMap) {
  Open(JOV_Color::kWhite);
  const QWidget* bar = View('uCbr');
  const QWidget* map = View('uCmp');
  // The bar runs from hue 360 at the top to 0 at the bottom, so a third of the way down is 240,
  // blue. White has no saturation and stays white.
  ClickAt('uCbr', 5, bar->height() / 3);
  EXPECT_EQ(ChosenHex(), "#ffffff");
  QTest::mousePress(View('uCmp'), Qt::LeftButton, {}, {10, 10});
  // A drag beyond the map is held at its edge. Above and to the right means full saturation and
  // full value.
  QTest::mouseMove(View('uCmp'), {map->width() + 50, -50});
  const auto blue = Chosen();
  EXPECT_NEAR(blue.fRed + blue.fGreen, 0, 0.03) << "the map had kept the hue";
  EXPECT_EQ(blue.fBlue, 1);
  QTest::mouseRelease(View('uCmp'), Qt::LeftButton, {}, {map->width() + 50, -50});
  // A move after the release, and a release on the bar without a press there, must both change
  // nothing.
  QTest::mouseMove(View('uCmp'), {10, 100});
  QTest::mouseRelease(View('uCbr'), Qt::LeftButton, {}, {5, 10});
  EXPECT_EQ(Chosen(), blue);

  ClickAt('uCbr', 5, 0);
  EXPECT_EQ(ChosenHex(), "#ff0000");
}

TEST_F(PickerTest, AColorOfInksStaysOneColorOnBarAndMap) {
  Open(JOV_Color(255, 0, 0), Model::kCmyk);
  Enter('eCoC', "1");
  ClickAt('uCbr', 5, View('uCbr')->height() / 3);
  // The third byte of the packed value is blue. It has to agree with the RGB part, or inks and RGB
  // would describe two different colours.
  EXPECT_NEAR(Chosen().fBlue * 255, Chosen().GetPacked() >> 16 & 0xFF, 1);
  EXPECT_EQ(Chosen().nColorMode, JOV_Color::kCmyk);

  for (const Model model : {Model::kHsv, Model::kRgb}) {
    JOV_Color ink;
    ink.SetColorMode(JOV_Color::kCmyk);
    ink.SetCMYK(0, 1, 1, 0);
    Open(ink, model);
    ClickAt('uCbr', 5, 0);
    // The top right corner of the map is full saturation and value, and the top of the bar is red.
    ClickAt('uCmp', View('uCmp')->width() - 1, 0);
    EXPECT_NEAR(Chosen().fRed, 1, 0.01) << "no inks where none are shown";
    EXPECT_NEAR(Chosen().fGreen, 0, 0.01);
  }
}

TEST_F(PickerTest, FollowsTheKeyboardOnBarAndMap) {
  Open(JOV_Color::kRed, Model::kHsv);
  // With Shift a step is 10, otherwise 1. The hue goes from 0 to 10 and back to 9, the saturation
  // from 100 to 99 and the value from 100 to 90.
  Press('uCbr', Qt::Key_Up, Qt::ShiftModifier);
  Press('uCbr', Qt::Key_Down);
  Press('uCmp', Qt::Key_Left);
  Press('uCmp', Qt::Key_Down, Qt::ShiftModifier);
  EXPECT_THAT(Numbers(), ElementsAre("9", "99", "90"));
  EXPECT_EQ(Chosen().nColorMode, JOV_Color::kRgb) << "the map leaves the model";
}

// The pixels of bar and map, away from the markers.
TEST_F(PickerTest, DrawsWhatAClickWouldChoose) {
  Open(JOV_Color(0, 0, 0));
  // The picture is taken before the click, which would move the marker.
  const QImage bar = View('uCbr')->grab().toImage();
  // Half way down is hue 180, so the map is drawn in cyan when it is grabbed.
  ClickAt('uCbr', 5, View('uCbr')->height() / 2);
  const QImage map = View('uCmp')->grab().toImage();
  for (const int y : {20, 60, 200}) {
    // The points lie on a slanted line, (15, 20), (45, 60) and (150, 200), so that saturation and
    // value both change between them.
    ClickAt('uCmp', 3 * y / 4, y);
    const QColor seen = map.pixelColor(3 * y / 4, y);
    const QColor chosen(QString::fromStdString(ChosenHex()));
    EXPECT_NEAR(seen.red(), chosen.red(), 1) << y;
    EXPECT_NEAR(seen.green(), chosen.green(), 1) << y;
    EXPECT_NEAR(seen.blue(), chosen.blue(), 1) << y;
  }
  EXPECT_EQ(bar.pixelColor(14, 0), QColor(255, 0, 0));
}

TEST_F(PickerTest, OffersBasicAndCustomColorsAndTheOldOne) {
  // White marks a box as free, so all boxes start out empty.
  GetCustomColors().fill(JOV_Color::kWhite);
  Open(JOV_Color(1, 2, 3));
  Click(*picker, 'bCus');
  EXPECT_EQ(GetCustomColors()[0], JOV_Color(1, 2, 3)) << "the first box is the first target";

  ClickAt('uB12', 5, 5);
  Click(*picker, 'bCus');
  EXPECT_EQ(GetCustomColors()[0], JOV_Color(1, 2, 3)) << "the next colour goes into a free box";
  EXPECT_EQ(GetCustomColors()[1], JOV_Color(JOV_Color::kBlue));
  EXPECT_EQ(ChosenHex(), "#0000ff");
  // The arrow key moves the focus to the next box but chooses nothing. That takes the space bar.
  Press('uB12', Qt::Key_Left);
  PressKey(*picker, Qt::Key_Space);
  EXPECT_EQ(ChosenHex(), "#0080ff");
  PressKey(*picker, Qt::Key_Down);
  PressKey(*picker, Qt::Key_Space);
  EXPECT_EQ(ChosenHex(), "#444444");

  // A click on a custom box chooses its colour and makes it the target of the next addition, hence
  // index 9 below.
  ClickAt('uC10', 5, 5);
  EXPECT_EQ(ChosenHex(), "#ffffff");
  ClickAt('uBc2', 5, 5);
  Click(*picker, 'bCus');
  EXPECT_EQ(GetCustomColors()[9], JOV_Color(JOV_Color::kRed));
  ClickAt('uCol', 5, 5);
  EXPECT_EQ(Chosen(), JOV_Color(1, 2, 3));

  // A value unlike the window's shows whether Cancel writes to the data. Green must stay.
  picker->GetDialogData().color = JOV_Color::kGreen;
  Click(*picker, 'not!');
  EXPECT_EQ(picker->GetDialogData().color, JOV_Color(JOV_Color::kGreen));
  EXPECT_EQ(GetCustomColors()[9], JOV_Color(JOV_Color::kRed)) << "also after Cancel";

  // No box is white any more, so additions have to push out older colours.
  GetCustomColors().fill(JOV_Color::kGreen);
  Open(JOV_Color::kRed);
  for (int i = 0; i < 2; ++i) Click(*picker, 'bCus');
  EXPECT_EQ(GetCustomColors()[14], JOV_Color(JOV_Color::kRed)) << "the oldest make room";
}

TEST_F(PickerTest, OffersThePalettes) {
  const std::string folder = MakeTestFolder();
  std::string palette = R"(<x><palette name="Many">)";
  // Red carries the number of the colour, so a chosen colour tells its place in the palette.
  for (int i = 0; i < 200; ++i)
    palette += R"(<c m="rgb" r=")" + std::to_string(i) + R"(" n="C)" + std::to_string(i) + R"("/>)";
  JOV_Path(folder + "/1.pal").WriteFile(palette + "</palette></x>", true);
  JOV_Path(folder + "/2.pal")
      .WriteFile(R"(<x><palette name="Few"><c m="rgb" b="255" n="Blue"/></palette></x>)", true);
  // Loaded before Open(), so that the picker finds the palettes when it is made. "Many" comes
  // first and is the one shown.
  JOV_ColorPickerPaletteList::Get().LoadFolder(folder);

  Open(JOV_Color::kWhite, Model::kRgb, JOV_ColorPickerDialog::kSwatches);
  // The number fields rest on the swatch page, but the hex field still takes input.
  EXPECT_FALSE(View('eCoC')->isEnabled());
  EXPECT_FALSE(View('lCoC')->isEnabled());
  EXPECT_TRUE(View('eHex')->isEnabled());

  // Swatches are 24 pixels wide and high. A click at (30, 30) is in the second column of the
  // second row, which is colour number columns + 1.
  const int columns = View('uCpl')->width() / 24;
  const int right = columns * 24;
  ClickAt('uCpl', 30, 30);
  EXPECT_EQ(Chosen(), JOV_Color(columns + 1, 0, 0));
  QTest::mouseMove(View('uCpl'), {5, 30});
  // The label names the swatch under the mouse, here the first of the second row, and not the
  // chosen one.
  EXPECT_EQ(Text('sCol'), "C" + std::to_string(columns));
  // The strip right of the last column exists unless the width is a multiple of 24.
  if (right < View('uCpl')->width()) {
    ClickAt('uCpl', right, 5);
    EXPECT_EQ(Chosen(), JOV_Color(columns + 1, 0, 0)) << "nothing lies right of the last column";
    QTest::mouseMove(View('uCpl'), {right, 5});
    EXPECT_EQ(Text('sCol'), "");
  }
  Press('uCpl', Qt::Key_Right);
  Press('uCpl', Qt::Key_Down);
  // One step right gives columns + 2, and one row down adds another columns.
  EXPECT_EQ(Chosen(), JOV_Color(2 * columns + 2, 0, 0));
  Press('uCpl', Qt::Key_End);
  EXPECT_EQ(Chosen(), JOV_Color(199, 0, 0));
  EXPECT_EQ(Text('sCol'), "C199");
  ClickAt('uCpl', 5, 5);
  EXPECT_NE(Chosen(), JOV_Color(0, 0, 0)) << "the grid has scrolled to the chosen colour";

  // Switches from the grid to the list. The label is hidden there, and y 30 falls on the second
  // row.
  Press('svPl', Qt::Key_Left);
  EXPECT_TRUE(View('uCll')->isVisible());
  EXPECT_TRUE(View('sCol')->isHidden());
  ClickAt('uCll', 100, 30);
  EXPECT_EQ(Chosen(), JOV_Color(1, 0, 0));
  Press('uCll', Qt::Key_Down);
  EXPECT_EQ(Chosen(), JOV_Color(2, 0, 0));

  Press('mPal', Qt::Key_Down);
  // The change of palette keeps the list view.
  EXPECT_TRUE(View('uCll')->isVisible());
  ClickAt('uCll', 100, 30);
  EXPECT_EQ(Chosen(), JOV_Color(2, 0, 0)) << "there is one colour only";
  ClickAt('uCll', 100, 5);
  EXPECT_EQ(Chosen(), JOV_Color(JOV_Color::kBlue));
}

TEST_F(PickerTest, IsReachedByTheTabKeyInReadingOrderFromItsFirstNumber) {
  Open(JOV_Color::kWhite);
  std::vector<std::string> order;
  const QWidget* window = picker->GetImpl()->View();
  // Tab is pressed until the focus is back where it began. The test for an empty order lets the
  // first round run, in which the two are still the same.
  for (const QWidget* tabs = window->focusWidget(); order.empty() || window->focusWidget() != tabs;
       PressKey(*picker, Qt::Key_Tab))
    order.push_back(window->focusWidget()->property("tag").toString().toStdString());
  // The custom and the basic colours have one stop each, uC01 and uBc1. The empty entry is a stop
  // without a tag.
  EXPECT_THAT(order, ElementsAre("eCoC", "eCoM", "eCoY", "eHex", "uC01", "bCus", "not!", "ok  ", "",
                                 "uCmp", "uCbr", "uBc1", "uCnw", "mMod", "lCoC", "lCoM", "lCoY"));
}

TEST_F(PickerTest, DoesWithoutPalettes) {
  // Relies on the fixture having cleared the shared palette list after the test before.
  Open(JOV_Color::kWhite, Model::kRgb, JOV_ColorPickerDialog::kSwatches);
  ClickAt('uCpl', 5, 5);
  Press('uCpl', Qt::Key_Down);
  EXPECT_EQ(Chosen(), JOV_Color(JOV_Color::kWhite));
}

TEST(ColorButton, OpensThePickerAndReportsTheChosenColor) {
  struct Window : JOV_Dialog {
    bool OnCommand(long id) override {
      commands.push_back(id);
      return true;
    }
    // The two buttons are tied by their ids to controls of the loaded window, and OnCommand()
    // records what they report.
    JOV_ControlColorButton color{this, 'colr'};
    JOV_ControlColorButton disabled{this, 'cdis'};
    std::vector<long> commands;
  } window;
  ASSERT_TRUE(window.CreateModeless(InSourceTree("tools/ui_gallery/color_buttons").c_str()));
  window.Show(true);
  window.color.SetColor(JOV_Color::kRed);

  // Opens the picker, types green and closes it with the given button. It returns whether a picker
  // came up at all.
  const auto choose = [&](long button) {
    QWidget* picker = nullptr;
    // Queued beforehand, because the click on the button does not return until the modal picker is
    // closed. The lambda refers to locals of choose(), so it must have run by then.
    Later([&] {
      picker = QApplication::activeModalWidget();
      ASSERT_TRUE(picker);
      // The button must wait for the release of the mouse, or the picker would open with a button
      // still held down.
      EXPECT_EQ(QApplication::mouseButtons(), Qt::NoButton);
      auto* hex = picker->findChild<QLineEdit*>(QStringLiteral("fieldHex"));
      // This holds in both rounds, as Cancel in the first one leaves red.
      EXPECT_EQ(hex->text(), QStringLiteral("FF0000"));
      hex->setFocus();
      hex->selectAll();
      QTest::keyClicks(hex, QStringLiteral("00FF00"));
      // The loop ends with the click, because that closes the window whose views it goes through.
      for (auto* view : picker->findChildren<QWidget*>())
        if (GetViewId(view) == button) return QTest::mouseClick(view, Qt::LeftButton);
    });
    Click(window, 'colr');
    return picker != nullptr;
  };
  EXPECT_TRUE(choose('not!'));
  EXPECT_EQ(window.color.GetColor(), JOV_Color(JOV_Color::kRed));
  EXPECT_THAT(window.commands, ElementsAre());
  EXPECT_TRUE(choose('ok  '));
  EXPECT_EQ(window.color.GetColor(), JOV_Color(JOV_Color::kGreen));
  EXPECT_THAT(window.commands, ElementsAre('colr'));

  // A locked button still reports the click but opens no picker, so the window can act on it. A
  // disabled one does neither, which leaves 'colr' twice and no 'cdis'.
  window.color.SetLocked(true);
  window.disabled.Enable(false);
  Click(window, 'colr');
  Click(window, 'cdis');
  EXPECT_FALSE(QApplication::activeModalWidget());
  EXPECT_THAT(window.commands, ElementsAre('colr', 'colr'));
}
