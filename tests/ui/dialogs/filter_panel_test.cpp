/*
 * Checks that an edit field, its slider and the filter's parameter agree whether the user types or
 * moves the slider, and that the panel stops answering for controls once they are destroyed.
 */
#include "ui/dialogs/filter_panel.h"

#include "imaging/filters/tone.h"
#include "ui/user.h"

namespace {

struct FilterDialog : JOV_Dialog {
  bool OnCommand(long id) override { return panel.OnCommand(id); }
  void OnEditEnd(long id) override { panel.OnCommand(id); }

  JOV_ImageFilterBrightness filter;
  JOV_ImageFilterPanel panel{filter};
};

TEST(FilterPanel, KeepsFieldSliderAndParameterTogether) {
  FilterDialog dialog;
  ASSERT_TRUE(dialog.CreateWindow({0, 0, 300, 200}, dialog.kShown));
  dialog.panel.CreateControls(dialog);
  int changes = 0;
  dialog.filter.m_evChanged.Attach([&](JOV_ImageFilter*) { ++changes; });

  // -250 is out of range and becomes -100 in all three places. That is one change in all, and the
  // End key below makes the second.
  Type(dialog, 1005, "-250");
  QTest::keyClick(ViewOf(dialog, 1005), Qt::Key_Return);
  EXPECT_EQ(dialog.filter.m_nContrast, -100);
  EXPECT_EQ(ViewOf(dialog, 1005)->property("text").toInt(), -100);
  EXPECT_EQ(ViewOf(dialog, 1004)->property("value").toInt(), -100);

  QTest::keyClick(ViewOf(dialog, 1001), Qt::Key_End);
  EXPECT_EQ(dialog.filter.m_nBrightness, 100);
  EXPECT_EQ(ViewOf(dialog, 1002)->property("text").toInt(), 100);
  EXPECT_EQ(changes, 2);

  EXPECT_FALSE(dialog.panel.OnCommand(1003));
  dialog.panel.DestroyControls();
  EXPECT_FALSE(dialog.panel.OnCommand(1001));
}

}  // namespace
