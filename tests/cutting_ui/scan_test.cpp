/*
 * Feeds generated photos of a mat or a sheet to the reader and to the two scan windows, then
 * measures where a known dot ends up on the page. MatPhoto draws the picture and knows the dot's
 * place in millimetres, and FindDot looks for it again in the image object that came out. The
 * window tests queue their clicks with Later before DoModal, since DoModal returns only after the
 * window has closed.
 */
#include <QLabel>

#include "cutting/printcut/sheet_reader.h"
#include "cutting/ui/scan/mat_photo_dialog.h"
#include "cutting/ui/scan/scan_cut_dialog.h"
#include "document/objects/group.h"
#include "document/pictures/image_object.h"
#include "support/mat_photo.h"
#include "support/test_window.h"
#include "workspace/undo_scope.h"

namespace {

using Point = JOV_Point<double>;

/// On the page, in mm.
Point FindDot(const JOV_VektObject& object) {
  // The dot comes as a fraction of the picture, so the object's size scales it and its position
  // shifts it. Both are in inches until the last step: a dot halfway across an object 4 in wide
  // that begins at 1 in lies at 3 in, or 76.2 mm.
  const Point part = MatPhoto::FindDot(AsImage(object)->GetPicture()->Decode());
  const Point size = object.GetSize();
  return (object.GetPosition() + Point(part.x * size.x, part.y * size.y)) * 25.4;
}

TEST(SheetReader, FindsWhatLiesOnTheMatWithinAMillimetre) {
  const MatPhoto photos[] = {
      {},
      {.height = 1000, .dot = {280, 80}},
      {.sight = {Point(-30, -90), Point(370, -60), Point(340, 460), Point(-60, 430)}, .noise = 8},
      {.height = 2400,
       .sight = {Point(-90, -100), Point(390, -90), Point(345, 420), Point(-35, 425)},
       .dot = {30, 320},
       .noise = 5}};
  for (const MatPhoto& photo : photos) {
    SCOPED_TRACE(&photo - photos);
    JOV_VektTovakPorvishReader reader;
    ASSERT_TRUE(reader.ReadScan(photo.Take()));
    // The frame begins 10 mm from the page's corner.
    const Point found = FindDot(*reader.m_pResult->GetChildren()[0]);
    // The dot and the frame are measured from the same origin, so the frame's edge is taken off
    // before the 10 mm are added.
    EXPECT_NEAR(found.x, photo.dot.x - MatPhoto::kFrameLeft + 10, 1);
    EXPECT_NEAR(found.y, photo.dot.y - MatPhoto::kFrameTop + 10, 1);
  }
}

TEST(SheetReader, RefusesWhatIsNoWholeMat) {
  JOV_Image blank, strip;
  blank.Create(300, 400, 24), blank.Fill(0x808080);
  // A single row of pixels is an image that can be created and yet has no height in which a mat
  // could be found.
  strip.Create(3000, 1, 32), strip.Fill(0);
  for (const JOV_Image& photo : {JOV_Image(), blank, strip, MatPhoto{.lacksMark = true}.Take(),
                                 MatPhoto{.lacksFrame = true}.Take()}) {
    JOV_VektTovakPorvishReader reader;
    EXPECT_FALSE(reader.ReadScan(photo));
    EXPECT_FALSE(reader.m_pResult);
  }
}

class ScanTest : public testing::Test, public TestWindow {};

TEST_F(ScanTest, ThePhotoOfAMatChangesThePageOnlyWithOk) {
  const auto run = [&](std::function<void(JOV_VektTovakPorvishDialog&)> action, long button) {
    JOV_VektTovakPorvishDialog dialog(Page());
    Later([&] { action(dialog), Click(dialog, button); });
    dialog.DoModal(dialog.kForm, &window);
    return Page().GetScanImage() != nullptr;
  };
  const auto load = [](auto& dialog) { dialog.LoadPhoto("mat", MatPhoto{.height = 800}.Take()); };
  const auto remove = [](auto& dialog) { Click(dialog, 'bRem'); };
  // The four runs share one page, so their order matters: a cancelled load leaves it empty, a
  // confirmed one fills it, and only a confirmed removal empties it again.
  EXPECT_FALSE(run(load, 'not!'));
  EXPECT_TRUE(run(load, 'ok  '));
  EXPECT_TRUE(run(remove, 'not!'));
  EXPECT_FALSE(run(remove, 'ok  '));

  // It belongs to the mat, however that lay when it was loaded.
  Data().SetOrientation(JOV_VektData::kHorizontal, false);
  ASSERT_TRUE(run(load, 'ok  '));
  Data().SetOrientation(JOV_VektData::kVertical, false);
  const Point found = FindDot(*Page().GetScanImage()->GetChildren()[0]);
  EXPECT_NEAR(found.x, MatPhoto().dot.x - MatPhoto::kFrameLeft + 10, 1);
  EXPECT_NEAR(found.y, MatPhoto().dot.y - MatPhoto::kFrameTop + 10, 1);
}

TEST_F(ScanTest, ThePhotoOfAMatTurnsWithTheDesignAndIsUndone) {
  const JOV_VektObject* box = AddBox(1, 2, 3, 1);
  const Point place = box->GetPosition();
  const auto inOneStep = [&](std::function<void()> change) {
    UndoScope step(workspace, 117012);
    change();
    step.Commit();
  };
  // A clone of the box serves as the scan, so both start at the same place and can be compared
  // after the turn.
  inOneStep([&] { Page().SetScanImage(box->Clone()); });
  inOneStep(
      [&] { Data().SetOrientation(JOV_VektData::Orientation(!Data().GetOrientation()), true); });
  EXPECT_NE(box->GetPosition(), place);
  EXPECT_EQ(Page().GetScanImage()->GetPosition(), box->GetPosition());
  workspace.Run('undV');
  // The first undo takes back only the turn, so the scan is still there, at the place noted before
  // it.
  EXPECT_EQ(Page().GetScanImage()->GetPosition(), place);
  workspace.Run('undV');
  EXPECT_FALSE(Page().GetScanImage());
}

TEST_F(ScanTest, PlacesASheetInItsTrueSizeWithItsMarksInOneStep) {
  // A third of a millimetre for each pixel.
  const auto pixel = [](double x, double y) { return Point(x + 40, y + 70) * 3; };
  JOV_VektScanCutDialog dialog(workspace);
  Later([&] {
    EXPECT_FALSE(ViewOf(dialog, 'ok  ')->isEnabled());
    dialog.SetPhoto("sheet", MatPhoto{.height = 1560}.Take());
    Type(dialog, 'eMtw', "210mm");
    Type(dialog, 'eMth', "297mm");
    auto& preview = dialog.GetPreview();
    // The second and third corners are swapped, so the outline crosses itself and OK must not go
    // through. The answer to the message is queued before the click that brings it up.
    preview.SetPoints({pixel(0, 0), pixel(210, 297), pixel(210, 0), pixel(0, 297)});
    Answer('ok  ');
    Click(dialog, 'ok  ');
    EXPECT_FALSE(ViewOf(dialog, 'bPrv')->isEnabled()) << "crossed corners";

    preview.SetPoints({pixel(0, 0), pixel(210, 0), pixel(210, 297), pixel(0, 297)});
    Click(dialog, 'ok  ');
    // The first mark is dragged out of the picture and stays on its corner.
    QWidget* view = ViewOf(dialog, 'uStv');
    const Point handle = preview.GetView().DocumentToView(preview.GetPoints()[0]);
    QTest::mousePress(view, Qt::LeftButton, {}, QPoint(int(handle.x) + 5, int(handle.y)));
    preview.OnMouseMove({-50, -50, JOV_MouseEvent::kLeft, 0});
    QTest::mouseRelease(view, Qt::LeftButton);
    Click(dialog, 'ok  ');
  });
  ASSERT_EQ(dialog.DoModal(dialog.kForm, &window), 'ok  ');

  const Point found = FindDot(*Page().GetRoot().GetChildren().at(0));
  EXPECT_NEAR(found.x, 100, 0.3);
  EXPECT_NEAR(found.y, 200, 0.3);
  const JOV_VektRegistrationArea& area = Page().GetRegistration();
  EXPECT_EQ(area.mode, area.kCorners);
  EXPECT_EQ(area.topLeft, Point());
  // A quarter of the sheet's width is taken off, so 210 mm gives 157.5 mm, once the area's inches
  // are turned into millimetres.
  EXPECT_NEAR(area.bottomRight.x * 25.4, 210 - 210 / 4.0, 0.5);

  workspace.Run('undV');
  EXPECT_TRUE(Page().IsEmpty());
  // The area is held by reference, so it shows the page's state after the undo.
  EXPECT_EQ(area.mode, area.kNone);
}

TEST_F(ScanTest, AFurtherPhotoLiesOnTheFirstAndUnderTheLinesThatWereDrawn) {
  const auto addPhoto = [this] {
    JOV_VektScanCutDialog dialog(workspace);
    Later([&] {
      dialog.SetPhoto("sheet", MatPhoto{.height = 3200}.Take());
      for (const auto& [field, size] : {std::pair('eMtw', "105mm"), {'eMth', "148mm"}})
        Type(dialog, field, size);
      Click(dialog, 'cMrk');
      Click(dialog, 'ok  ');
    });
    EXPECT_EQ(dialog.DoModal(dialog.kForm, &window), 'ok  ');
  };
  const JOV_VektObject* line = AddBox(1, 1, 1, 1);
  addPhoto();
  const auto& children = Page().GetRoot().GetChildren();
  ASSERT_EQ(children.size(), 2u);
  const JOV_VektObject* first = children[0].get();
  EXPECT_EQ(children[1].get(), line);
  addPhoto();
  ASSERT_EQ(children.size(), 3u);
  // The second photo goes in at index 1, above the first and below the box, which moves from index
  // 1 to 2.
  EXPECT_EQ(children[0].get(), first);
  EXPECT_EQ(children[2].get(), line);

  // As sharp as the photo, within reason.
  const JOV_VektPicture& picture = *AsImage(*first)->GetPicture();
  EXPECT_EQ(picture.GetDataType(), picture.kJpeg);
  EXPECT_EQ(picture.GetResolution(), JOV_Point<long>(300, 300));
  EXPECT_NEAR(first->GetSize().x, 105 / 25.4, 1e-6);
}

}  // namespace
