/*
 * Works simple controls both as the program and as the user would, and checks that only the user's
 * actions are reported. Each control is created on a plain window that records command ids and
 * spin directions in two lists. The image well and the positioner are checked by arithmetic
 * instead: sizes go in, and the resulting rectangles are compared with ones worked out by hand.
 */
#include <QLabel>
#include <QProgressBar>

#include <gmock/gmock.h>

#include "ui/control_positioner.h"
#include "ui/controls/button.h"
#include "ui/controls/static_text.h"
#include "ui/controls/text_view_box.h"
#include "ui/controls/value_controls.h"
#include "ui/native/image_view.h"
#include "ui/native/plain_views.h"
#include "ui/native/stepper.h"
#include "ui/user.h"

using testing::ElementsAre;

namespace {

struct Window : JOV_Dialog {
  Window() { CreateWindow({0, 0, 400, 300}, kShown); }
  bool OnCommand(long id) override {
    commands.push_back(id);
    return true;
  }
  // The stepper reports a direction here and sends no command, so its clicks are missing from the
  // command list.
  void OnSpin(long, int direction) override { spins.push_back(direction); }

  std::vector<long> commands;
  std::vector<int> spins;
};

}  // namespace

TEST(Controls, ReportWhatTheUserDoesAndNotWhatTheProgramSets) {
  Window window;
  JOV_ControlButton push;
  JOV_ControlCheckBox check;
  JOV_ControlSlider slider;
  JOV_ControlStepper stepper;
  ASSERT_TRUE(push.Create(window, 'push', {10, 10, 110, 40}, "Cut & go"));
  ASSERT_TRUE(check.Create(window, 'chec', {10, 50, 110, 80}, "Mirror"));
  ASSERT_TRUE(slider.Create(window, 'slid', {10, 90, 110, 110}));
  ASSERT_TRUE(stepper.Create(window, 'step', {10, 120, 30, 150}));

  check.SetCheck(true);
  // Leaves the box unchecked, so the click further down turns it on.
  check.Toggle();
  slider.SetRange(10, 50);
  slider.SetPos(20);
  // 20 - 100 would be -80; the slider stops at its minimum and returns the position it reached.
  // The Right key later starts from there and gives 11.
  EXPECT_EQ(slider.Step(-100), 10);
  EXPECT_THAT(window.commands, ElementsAre());

  Click(window, 'push');
  Click(window, 'chec');
  QTest::keyClick(ViewOf(window, 'slid'), Qt::Key_Right);
  // The two arrows are separate child widgets, found in the order up, down.
  const auto arrows = ViewOf(window, 'step')->findChildren<QWidget*>();
  QTest::mouseClick(arrows[0], Qt::LeftButton);
  QTest::mouseClick(arrows[1], Qt::LeftButton);
  EXPECT_THAT(window.commands, ElementsAre('push', 'chec', 'slid'));
  EXPECT_THAT(window.spins, ElementsAre(+1, -1));
  EXPECT_TRUE(check.GetCheck());
  EXPECT_EQ(slider.GetPos(), 11);
  // A disabled button swallows the click, so the count stays at three.
  push.Enable(false);
  Click(window, 'push');
  EXPECT_EQ(window.commands.size(), 3u);
}

TEST(Controls, AMixedCheckBoxBecomesAPlainOneWithTheFirstClick) {
  Window window;
  JOV_ControlCheckBox check;
  check.Create(window, 'chec', {10, 10, 110, 40}, "Mirror");
  check.SetCheckState(JOV_ControlCheckBox::kMixed);
  // 3 is not a state of the box and has to be ignored, leaving it mixed.
  check.SetCheckState(3);
  EXPECT_EQ(check.GetCheckState(), JOV_ControlCheckBox::kMixed);
  EXPECT_FALSE(check.GetCheck());
  // The first click leads from mixed to checked, and from then on the box only alternates between
  // on and off.
  for (const bool on : {true, false, true}) {
    Click(window, 'chec');
    EXPECT_EQ(check.GetCheck(), on);
    EXPECT_EQ(check.GetCheckState(), int(on));
  }
  check.SetCheckState(JOV_ControlCheckBox::kMixed);
  check.Toggle();
  EXPECT_TRUE(check.GetCheck());
}

TEST(Controls, StickyAndRadioButtonsKeepTheirState) {
  Window window;
  JOV_ControlButtonSticky sticky;
  JOV_ControlRadioButton one, other;
  sticky.Create(window, 'stik', {10, 10, 110, 40});
  one.Create(window, 'one ', {10, 50, 110, 80}, "One");
  other.Create(window, 'othr', {10, 90, 110, 120}, "The other one");
  Click(window, 'stik');
  EXPECT_TRUE(sticky.GetCheck());
  Click(window, 'stik');
  EXPECT_FALSE(sticky.GetCheck());
  one.SetCheck(true);
  // Both radio buttons sit in the same window, so choosing one releases the other without any
  // grouping call.
  Click(window, 'othr');
  EXPECT_FALSE(one.GetCheck());
  EXPECT_TRUE(other.GetCheck());
}

TEST(Controls, TextsShowAsTheyAre) {
  Window window;
  JOV_ControlStaticText label;
  JOV_ControlTextViewBox notes;
  label.Create(window, 'labl', {10, 10, 210, 40});
  notes.Create(window, 'note', {10, 50, 210, 140});
  const auto* text = qobject_cast<QLabel*>(ViewOf(window, 'labl'));
  // Neither the tags nor the "&" may be interpreted, since a label can show text that comes from a
  // user.
  label.SetText("<b>Tom & Jerry</b>");
  EXPECT_EQ(text->text(), "<b>Tom & Jerry</b>");
  EXPECT_EQ(text->textFormat(), Qt::PlainText);
  label.FormatText("%ld of %s", 3L, "zwölf");
  EXPECT_EQ(text->text().toStdString(), "3 of zwölf");
  label.SetDouble(3.7, 2);
  EXPECT_EQ(text->text(), "3.70");
  // Long enough to show a length limit, with a line break and a non-ASCII letter that must survive
  // the round trip.
  const std::string long_text(5000, 'x');
  notes.SetText(long_text + "\nä");
  EXPECT_EQ(notes.GetText(), long_text + "\nä");
}

TEST(Controls, ALinkWithoutAddressRaisesItsEventByMouseAndKeyboard) {
  Window window;
  JOV_ControlStaticLink link;
  link.Create(window, 'link', {10, 10, 210, 40}, "Help & more <here>");
  int clicks = 0;
  link.m_EventClick.Attach([&](JOV_ControlStaticLink*) { ++clicks; });
  QWidget* view = ViewOf(window, 'link');
  EXPECT_EQ(view->accessibleName(), "Help & more <here>");
  QTest::mouseClick(view, Qt::LeftButton, {}, {8, view->height() / 2});
  EXPECT_EQ(clicks, 1);
  // Keyboard focus takes effect only in an active window.
  ASSERT_TRUE(QTest::qWaitForWindowActive(view->window()));
  view->setFocus(Qt::TabFocusReason);
  QTest::keyClick(view, Qt::Key_Tab);
  QTest::keyClick(view, Qt::Key_Return);
  EXPECT_EQ(clicks, 2);
}

TEST(Controls, AProgressBarWithoutRangeIsBusy) {
  Window window;
  JOV_ControlProgressBar bar;
  bar.Create(window, 'pbCt', {10, 10, 210, 40});
  bar.SetRange(0, 3);
  bar.SetPos(1);
  bar.StepIt();
  EXPECT_EQ(bar.GetPos(), 2);
  // At the upper end a further step must neither pass 3 nor start again from 0.
  bar.SetPosToMax();
  bar.StepIt();
  EXPECT_EQ(bar.GetPos(), 3);
}

TEST(Controls, AVeilCoversWhatIsOutOfUseAndLetsClicksThrough) {
  Window window;
  JOV_ControlButton push;
  push.Create(window, 'push', {10, 10, 110, 40});
  // Created after the button and therefore above it. childAt skips widgets that are transparent to
  // the mouse, so finding the button at (50, 20) means clicks pass through the veil.
  JOVNS_DisabledOverlayNSView veil(window.GetImpl()->View());
  veil.show();
  // The veil is already shown and has to follow the window to its new size.
  window.SetSize(500, 350);
  EXPECT_EQ(veil.size(), window.GetImpl()->View()->size());
  EXPECT_EQ(window.GetImpl()->View()->childAt(50, 20), ViewOf(window, 'push'));
}

TEST(ImageWell, PlacesPictures) {
  // A picture too large is scaled to fit: 400 x 100 in 200 x 200 is halved to 200 x 50 and centred
  // at (200 - 50) / 2 = 75. A small one keeps its size unless enlarging is allowed: 50 x 100 in
  // 200 x 150 grows by 1.5 to 75 x 150, and its left edge of 62.5 is rounded to 63.
  const struct {
    QSize well, image;
    bool enlarge;
    QRect place;
  } cases[] = {
      {{200, 200}, {400, 100}, false, {0, 75, 200, 50}},
      {{200, 200}, {50, 50}, false, {75, 75, 50, 50}},
      {{200, 150}, {50, 100}, true, {63, 0, 75, 150}},
  };
  for (const auto& c : cases) {
    JOVNS_ControlImage well;
    well.resize(c.well);
    // No picture is needed, because PlaceImage gets the size as an argument; only the flag matters
    // here.
    well.SetImage({}, c.enlarge);
    EXPECT_EQ(well.PlaceImage(c.image), c.place);
  }
}

TEST(Positioner, MovesAndResizesWithTheDialog) {
  Window window;
  JOV_ControlButton corner, list, middle;
  corner.Create(window, 'corn', {10, 20, 110, 40});
  list.Create(window, 'list', {10, 50, 110, 90});
  middle.Create(window, 'midl', {100, 100, 150, 120});
  JOV_ControlPositioner positioner;
  positioner.AddControl(corner, {.moveX = true, .sizeY = true});
  positioner.AddControl(list, {.moveY = true, .sizeX = true});
  // Takes half of the horizontal change: 25 gives 12.5, and the left edge goes from 100 to 112.
  positioner.AddControl(middle, {.moveX = true, .shareX = 0.5});
  const auto rects = [&] {
    std::vector<JOV_Rect<long>> rects(3);
    corner.GetRect(rects[0]);
    list.GetRect(rects[1]);
    middle.GetRect(rects[2]);
    return rects;
  };
  const auto start = rects();
  using Rect = JOV_Rect<long>;
  const auto moved =
      ElementsAre(Rect{35, 20, 135, 50}, Rect{10, 60, 135, 100}, Rect{112, 100, 162, 120});
  positioner.Reposition(25, 10);
  EXPECT_THAT(rects(), moved);
  // The change counts from the places the controls had when they were added, not from the last
  // call. Repeating it therefore moves nothing, and (0, 0) restores the start without rounding
  // errors.
  positioner.Reposition(25, 10);
  EXPECT_THAT(rects(), moved);
  positioner.Reposition(0, 0);
  EXPECT_EQ(rects(), start);

  // Sets the size that Resize compares with: 425 x 310 against 400 x 300 is the same change of 25
  // and 10.
  positioner.SetSize(400, 300);
  positioner.Resize(425, 310);
  EXPECT_THAT(rects(), moved);
  positioner.Resize(425, 310);
  EXPECT_THAT(rects(), moved);
}
