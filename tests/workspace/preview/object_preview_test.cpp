/*
 * Feeds the object preview with objects, tiles and pictures, and reads back the scale and origin
 * of its view, the pixels that it paints and the corners that a drag leaves. The fixture sets up a
 * preview of 200 by 100 pixels in a window and a blue box in document units. Expected positions
 * follow from the fit: objects and tiles get a margin of ten pixels, the tighter side sets the
 * scale, and the rest is centred. Scroll views and pictures are fitted by rules of their own.
 */
#include "workspace/preview/object_preview.h"

#include "document/objects/shape.h"
#include "document/operations/results.h"
#include "ui/user.h"
#include "workspace/preview/perspective_preview.h"

namespace {

using Point = JOV_Point<double>;
using Preview = JOV_VektControlObjectPreview;

struct ObjectPreview : testing::Test {
  ObjectPreview() {
    window.CreateWindow({0, 0, 700, 400}, JOV_Dialog::kShown);
    preview.Create(window, 'uPrv', {0, 0, 200, 100});
    box.GetOwnPaths().AddRect({96, 96, 288, 192});
    box.SetFillColor(JOV_Color::kBlue);
  }
  // Paints the view afresh for this call and drops the alpha byte, so that the result compares
  // with plain 0xRRGGBB values.
  uint32_t ColorAt(int x, int y) {
    return ViewOf(window, 'uPrv')->grab().toImage().pixel(x, y) & 0xFFFFFF;
  }
  void Drag(QPoint from, QPoint to) {
    QWidget* view = ViewOf(window, 'uPrv');
    QTest::mousePress(view, Qt::LeftButton, {}, from);
    QTest::mouseMove(view, to);
    QTest::mouseRelease(view, Qt::LeftButton, {}, to);
  }

  // Declared before the preview, which gets its address, so that the preview is destroyed first.
  JOV_Dialog window;
  JOV_VektControlObjectPerspectivePreview preview{&window, 'uPrv'};
  JOV_VektObjectShape box;
};

TEST_F(ObjectPreview, FitsCopiesOfWhatIsVisible) {
  auto hidden = box.Clone();
  hidden->Move(20, 0);
  hidden->SetVisible(false);
  preview.SetObjects({&box, hidden.get()});
  // The preview must live on its own copies from here. The framed object further down is just as
  // short-lived: it dies with the statement that passes it.
  hidden.reset();
  // The box is 192 by 96. The height is tighter, (100 - 20) / 96 = 0.833, so the box becomes 160
  // wide and starts at (200 - 160) / 2 = 20. Counting the hidden clone would widen the bounds and
  // shift this point.
  EXPECT_EQ(preview.GetView().DocumentToView({96, 96}), Point(20, 10));
  EXPECT_EQ(ColorAt(100, 50), 0x0000FFu);
  auto large = box.Clone();
  large->SetSize(20, 10);
  preview.SetObjects({PutIntoFrame(std::move(large), {*box.GetOwnPaths().GetPath(0)}).get()});
  EXPECT_EQ(preview.GetObjectsBounds(), box.GetBounds());
  preview.SetSize(600, 20);  // less room than two margins
  EXPECT_GT(preview.GetView().scale, 0.05);
  preview.Clear();
  EXPECT_EQ(ColorAt(300, 10), 0xFFFFFFu);
}

TEST_F(ObjectPreview, ArtworkKeepsItsSlitsAndThinLinesAreSeen) {
  // Half a pixel wide.
  JOV_VektObjectShape sheet, cut, line;
  // The empty sheet sets the scale: 1800 by 800 goes into 180 by 80, which gives 0.1 and puts the
  // cut shape on columns 90 to 110.
  sheet.GetOwnPaths().AddRect({0, 0, 1800, 800});
  sheet.SetFillType(FillType::kNone);
  cut.GetOwnPaths().AddRect({800, 100, 1000, 700});
  for (const double x : {840, 900, 960}) cut.GetOwnPaths().AddRect({x, 120, x + 5, 680});
  cut.SetFillColor({0, 0, 0});
  line.GetOwnPaths().AddRect({300, 100, 500, 700});
  line.SetFillType(FillType::kNone);
  line.SetStrokeColor({0, 0, 0});
  line.SetStrokeWidth(0.5);
  for (const StrokeType stroke : {StrokeType::kNone, StrokeType::kColor}) {
    sheet.SetStrokeType(StrokeType::kNone);
    cut.SetStrokeType(stroke);
    cut.SetStrokeWidth(0.5);
    line.SetFillType(stroke == StrokeType::kNone ? FillType::kNone : FillType::kColor);
    line.SetFillColor({255, 255, 255});
    preview.SetLook(Preview::Look::Artwork(std::array<const JOV_VektObject*, 2>{&cut, &line}));
    preview.SetObjects({&sheet, &cut, &line});
    const auto getLightest = [&](double from, double to) {
      uint32_t lightest = 0;
      for (int x = int(preview.GetView().DocumentToView({from, 0}).x) + 1;
           x < int(preview.GetView().DocumentToView({to, 0}).x); ++x)
        lightest = std::max(lightest, ColorAt(x, 50) & 0xFF);
      return lightest;
    };
    EXPECT_GT(getLightest(820, 980), 60u) << int(stroke);
    const int edge = int(preview.GetView().DocumentToView({300, 0}).x);
    // Document x 300 falls on the border between columns 39 and 40, so the line may darken either
    // of them.
    EXPECT_LT(std::min(ColorAt(edge, 50) & 0xFF, ColorAt(edge - 1, 50) & 0xFF), 160u);
  }
}

TEST_F(ObjectPreview, NeverEnlargesAPicture) {
  JOV_Image picture;
  picture.Create(40, 20, 24);
  picture.Fill(0x00FF00u);
  preview.ShowPicture(picture);
  // Unscaled and centred, the picture has its first pixel at (200 - 40) / 2 = 80 and (100 - 20) /
  // 2 = 40.
  EXPECT_EQ(ColorAt(80, 40), 0x00FF00u);
  EXPECT_EQ(ColorAt(79, 40), 0xFFFFFFu);
  picture.Resize(4000, 1, false);
  preview.ShowPicture(picture);
  EXPECT_DOUBLE_EQ(preview.GetView().scale, 0.0495) << "with a pixel for the frame";
}

TEST_F(ObjectPreview, FitsTheTilesAndDarkensThoseThatAreLeftOut) {
  JOV_VektTilingData tiling;
  tiling.GetTiles() = {{{0, 0, 960, 960}}, {{960, 0, 1920, 960}, false}};
  preview.SetObjects({&box});
  preview.SetTilingData(&tiling);
  EXPECT_EQ(preview.GetView().DocumentToView({0, 0}), Point(20, 10));
  // The second tile covers columns 100 to 180, and the box ends far to the left of it, so this
  // pixel shows the tile alone. Below 0x300000 means a red part under 0x30.
  EXPECT_LT(ColorAt(140, 56), 0x300000u);
}

TEST_F(ObjectPreview, GoesOnZoomingAndPanningAfterAResize) {
  JOV_ControlScrollView scroll;
  scroll.Create(window, 'scro', {300, 0, 600, 200});
  preview.SetScrollView(&scroll);
  preview.EnableZoom(true);
  preview.SetObjects({&box});
  // The width takes in 240 units: the 192 of the box and 24 on either side.
  EXPECT_DOUBLE_EQ(preview.GetView().scale, double(preview.GetWidth()) / 240);
  scroll.SetSize(250, 150);
  const double fitted = preview.GetView().scale;
  preview.Zoom(Preview::kZoomIn, 2);
  preview.Zoom(Preview::kZoomIn);
  // Zooming adds to the scale instead of multiplying it: 2 from the first call and a default of
  // 0.1 from the second.
  EXPECT_DOUBLE_EQ(preview.GetView().scale, fitted + 2.1);

  const Point before = preview.GetView().origin;
  Drag({50, 50}, {70, 40});
  EXPECT_NEAR(preview.GetView().origin.x, before.x + 20, 1);
  scroll.ScrollToOrigin();
  // The scrolled area begins 24 units before the box, at 96 - 24 = 72.
  EXPECT_NEAR(preview.GetView().ViewToDocument({0, 0}).x, 72, 1e-6);
  preview.Zoom(Preview::kZoomOut, 10);
  EXPECT_DOUBLE_EQ(preview.GetView().scale, 0.1);
}

TEST_F(ObjectPreview, ADraggedCornerBendsTheObjectsButNeverCrossesTheFrame) {
  preview.ShowObjects({&box});
  EXPECT_EQ(ColorAt(100, 50), 0x0000FFu);
  const Point corner = preview.GetView().DocumentToView({288, 192});
  Drag(QPoint(int(corner.x), int(corner.y)), {170, 90});
  const Point moved = preview.GetView().ViewToDocument({170, 90});
  EXPECT_EQ(preview.GetCorners()[2], moved);
  // Starts where the last drag ended, to grab the same corner. The target lies beyond the opposite
  // sides, so the corner keeps its earlier place.
  Drag({170, 90}, {20, 5});
  EXPECT_EQ(preview.GetCorners()[2], moved);

  preview.ApplyPerspective({&box});
  EXPECT_NEAR(box.GetBounds().right, moved.x, 1e-6);
  EXPECT_NEAR(box.GetBounds().bottom, moved.y, 1e-6);
  EXPECT_NEAR(box.GetBounds().left, 96, 1e-6);
}

}  // namespace
