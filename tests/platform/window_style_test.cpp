/*
 * Presses, drags and releases the mouse on a real QScrollBar and asks WindowStyle where the handle
 * lies, once in the normal and once in the inverted direction.
 */
#include "platform/window_style.h"

#include <QScrollBar>
#include <QStyleOptionSlider>
#include <QTest>

#include <gtest/gtest.h>

// Scroll bars have no arrows: the handle runs from end to end, and follows the mouse exactly.
TEST(WindowStyle, ScrollBarsUseTheirWholeLength) {
  platform::WindowStyle style;
  for (const bool upsideDown : {false, true}) {
    QScrollBar bar(Qt::Vertical);
    bar.setStyle(&style);
    bar.resize(12, 200);
    bar.setRange(0, 300);
    bar.setPageStep(100);
    bar.setInvertedAppearance(upsideDown);
    bar.show();
    const auto handle = [&] {
      QStyleOptionSlider option;
      option.initFrom(&bar);
      option.orientation = Qt::Vertical;
      option.maximum = bar.maximum();
      option.pageStep = bar.pageStep();
      option.sliderPosition = bar.value();
      option.upsideDown = upsideDown;
      return style.subControlRect(QStyle::CC_ScrollBar, &option, QStyle::SC_ScrollBarSlider, &bar);
    };
    // The range of 300 plus the page step of 100 stands for the 200 pixels, so the handle gets 200
    // * 100 / 400 = 50.
    EXPECT_EQ(handle().height(), 50);
    EXPECT_EQ(upsideDown ? 200 - handle().bottom() - 1 : handle().top(), 0);
    const QPoint grip = handle().center();
    const QPoint middle(grip.x(), 100);
    QTest::mousePress(&bar, Qt::LeftButton, {}, grip);
    QTest::mouseMove(&bar, middle);
    QTest::mouseRelease(&bar, Qt::LeftButton, {}, middle);
    // The handle has 150 pixels to travel for 300 values, 2 a pixel. Its middle starts at 24, so
    // 76 pixels give 152, or 148 when inverted.
    EXPECT_NEAR(bar.value(), 150, 2);
    bar.setValue(bar.maximum());
    EXPECT_EQ(upsideDown ? handle().top() : 200 - handle().bottom() - 1, 0);
  }
}
