/*
 * Checks a scroll view's range, position and redrawing. Lines states its size in GetContentSize,
 * which the scroll view takes up on UpdateContentSize, and notes at each Render which position it
 * was drawn at. Painting waits for the event loop, so tests process events before they read drawn,
 * while GetScrollPos answers at once.
 */
#include "ui/controls/scroll_view.h"

#include <QScrollBar>

#include "ui/native/scroll_area.h"
#include "ui/user.h"

namespace {

/// Paints the row or pixel line in sight as its colour.
class Lines : public JOV_ControlScrollViewContent {
 public:
  using JOV_ControlScrollViewContent::JOV_ControlScrollViewContent;

  void GetContentSize(long& w, long& h) const override {
    w = width;
    h = height;
  }
  void Render(JOV_GfxContext2d& context) override {
    GetScrollPos(drawn.x, drawn.y);
    ++drawings;
    context.Erase(0x00FF00);
  }
  void OnScrollPosChanged() override { ++moves; }

  long width = 100;
  long height = 0;
  JOV_Point<long> drawn;
  int drawings = 0;
  int moves = 0;
};

class ScrollDialog : public JOV_Dialog {
 public:
  ScrollDialog() {
    CreateModeless(TEST_FORM("lists"));
    lines.SetScrollView(&scroll);
    Show(true);
    QApplication::processEvents();
  }
  QScrollBar* Bar() const { return NativeView<JOVNS_NSScrollView>(scroll)->verticalScrollBar(); }
  // Measured, so that the expectations hold whatever height the form gives the view.
  long ViewHeight() const {
    JOV_Rect<long> view;
    scroll.GetViewRect(view);
    return view.Height();
  }

  JOV_ControlScrollView scroll{this, 'scro'};
  Lines lines{this, 'cont'};
};

}  // namespace

TEST(ScrollView, MovesWithinItsContent) {
  ScrollDialog dialog;
  long x = 0;
  long y = 0;
  EXPECT_FALSE(dialog.Bar()->isVisible()) << "everything is in sight";
  dialog.scroll.ScrollTo(10, 10);
  dialog.scroll.GetScrollPos(x, y);
  EXPECT_EQ(y, 0);

  dialog.lines.height = 3'000'000;
  dialog.scroll.UpdateContentSize();
  QApplication::processEvents();
  EXPECT_TRUE(dialog.Bar()->isVisible());
  dialog.scroll.ScrollTo(0, 2'000'000);
  QApplication::processEvents();
  EXPECT_EQ(dialog.lines.drawn.y, 2'000'000);
  // The earlier ScrollTo(10, 10) had nowhere to go and so was not reported as a move.
  EXPECT_EQ(dialog.lines.moves, 1);
  dialog.scroll.ScrollTo(0, 9'000'000);
  QApplication::processEvents();
  // A view of 200 pixels would stop at 2'999'800, with the content's last line at its bottom.
  EXPECT_EQ(dialog.lines.drawn.y, 3'000'000 - dialog.ViewHeight());
  EXPECT_EQ(dialog.lines.GetHeight(), dialog.ViewHeight()) << "the view is no larger than that";

  dialog.lines.height = 1000;
  dialog.scroll.UpdateContentSize();
  dialog.scroll.GetScrollPos(x, y);
  // Shrinking the content pulls the position back from far below its new end.
  EXPECT_EQ(y, 1000 - dialog.ViewHeight());
  dialog.scroll.ScrollToOrigin();
  dialog.lines.GetScrollPos(x, y);
  EXPECT_EQ(y, 0);
}

TEST(ScrollView, FollowsWheelBarAndKeys) {
  ScrollDialog dialog;
  dialog.lines.height = 5000;
  dialog.scroll.UpdateContentSize();
  QApplication::processEvents();
  QWidget* content = ViewOf(dialog, 'cont');
  TurnWheel(content);
  QApplication::processEvents();
  EXPECT_GT(dialog.lines.drawn.y, 0);
  dialog.Bar()->setValue(0);
  // This starts from the top again; had the bar not moved the content, it would end further down
  // than one view height.
  QTest::keyClick(content, Qt::Key_PageDown);
  QApplication::processEvents();
  EXPECT_EQ(dialog.lines.drawn.y, dialog.ViewHeight());
}

TEST(ScrollView, CountsInRows) {
  ScrollDialog dialog;
  dialog.lines.height = 100;
  dialog.scroll.SetVerticalUnit(20);
  long x = 0;
  long y = 0;
  const long height = dialog.ViewHeight();
  // A height of 200 gives 10 rows, while 210 gives 10 - 1 = 9, and the range is then 100 - 9 = 91
  // rows.
  const long rows = height / 20 - (height % 20 ? 1 : 0);
  EXPECT_EQ(dialog.scroll.GetScrollRange(x, y), rows);
  EXPECT_EQ(y, 100 - rows);
  // One key press moves by one row of 20 pixels, which counts as 1.
  QTest::keyClick(ViewOf(dialog, 'cont'), Qt::Key_Down);
  dialog.scroll.GetScrollPos(x, y);
  EXPECT_EQ(y, 1);
}
