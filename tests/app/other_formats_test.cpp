/*
 * Checks exchange with other programs' files: a plotter file written through its settings window,
 * a PNG imported to be printed and cut, and the batch that turns SVG drawings into FCM files on
 * the desktop. Outcomes are judged by the files on disk, the objects on the page or the list of
 * failures. The batch works in the background of a modeless dialog, so its tests let events run
 * until nothing is being converted before they look.
 */
#include <QPlainTextEdit>

#include "app/files/export_files.h"
#include "app/files/fcm_batch_dialog.h"
#include "app/files/import_files.h"
#include "document/pictures/picture.h"
#include "imaging/image.h"
#include "support/test_home.h"
#include "support/test_window.h"

namespace {

class OtherFormats : public testing::Test, public TestWindow {};

TEST_F(OtherFormats, ThePlotterWindowRefusesNoUnitsAndTakesOthers) {
  AddBox(1, 1, 1, 1);
  const JOV_Path file = MakeTestFolder() + "/a.plt";
  Later([&] {
    TypeInto('eUni', "0");
    Answer('ok  ');  // the message
    // Zero is refused with a message and the window stays open, so the same script can correct it.
    ClickOn('ok  ');
    TypeInto('eUni', "100");
    TypeInto('ePnv', "5");
    ClickOn('ok  ');
  });
  ASSERT_TRUE(ExportCurrentPage(workspace, file));
  // At 100 units to the inch, the edges at 1 and 2 inches become 100 and 200; the 5 typed into
  // ePnv appears in VS5.
  EXPECT_TRUE(file.ReadFile()->starts_with("IN;VS5,1;PW0.350,1;P0;PU100,1100;PD200,1100;"));
}

TEST_F(OtherFormats, AnImportedPngIsCutAroundWhatIsOpaque) {
  JOV_Image image;
  image.Create(144, 144, 32);
  image.Fill(0xFFFFFF);
  // Clears the left half by its alpha byte. The 72 x 144 pixels left measure 1 by 2 inches at 72
  // to the inch.
  for (long y = 0; y < 144; ++y)
    for (long x = 0; x < 72; ++x) image.GetPixelPtr(x, y)[3] = 0;
  const JOV_Path file = MakeTestFolder() + "/a.png";
  file.WriteFile(JOV_VektPicture::FromImage(image)->GetData(), true);
  ASSERT_TRUE(ImportChosenFile(workspace, file));
  std::vector<JOV_VektObject*> cut;
  Page().GetRoot().CollectCuttable(cut);
  ASSERT_EQ(cut.size(), 1);
  EXPECT_NEAR(cut[0]->GetSize().x, 1, 0.02);
  EXPECT_NEAR(cut[0]->GetSize().y, 2, 0.02);
  EXPECT_EQ(cut[0]->GetParent()->GetChild(0)->GetName().Std(), "Print");
}

TEST_F(OtherFormats, TheBatchEndsWithWhatFailed) {
  const std::string folder = MakeTestFolder();
  JOV_Path(folder + "/good.svg").WriteFile("<svg><rect width='9' height='9'/></svg>", true);
  JOV_Path(folder + "/bad.svg").WriteFile("rubbish", true);
  EXPECT_TRUE(MenuItem('mFCM'));
  JOV_VektBatchFcmDialog dialog;
  ASSERT_TRUE(dialog.CreateModeless(dialog.kForm));
  // The bad file goes first, so the good one also shows that a failure does not end the batch.
  for (const char* name : {"/bad.svg", "/good.svg"}) dialog.OnDropFile(folder + name);
  ASSERT_TRUE(QTest::qWaitFor([&] { return !dialog.IsConverting(); }, 60'000));
  JOV_Path written;
  written.SetSystemFolderFilePath("good.fcm", platform::Folder::kDesktop);
  EXPECT_TRUE(written.FileExists());
  EXPECT_TRUE(
      qobject_cast<QPlainTextEdit*>(ViewOf(dialog, 'eErr'))->toPlainText().startsWith("bad.svg: "));
  dialog.OnDropFile(folder);  // and the window goes while that runs
}

TEST_F(OtherFormats, TheBatchOpenedAgainReplacesNoOtherDrawingsFile) {
  // Three drawings called card.svg lie in different folders, so the later two have to find the
  // plain name already taken.
  for (const char* file : {"card.fcm", "card 2.fcm", "card 3.fcm"}) {
    const std::string folder = MakeTestFolder();
    JOV_Path(folder + "/card.svg").WriteFile("<svg><rect width='9' height='9'/></svg>", true);
    JOV_Path written;
    written.SetSystemFolderFilePath(file, platform::Folder::kDesktop);
    for (int time = 0; time < 2; ++time) {
      JOV_VektBatchFcmDialog dialog;
      ASSERT_TRUE(dialog.CreateModeless(dialog.kForm));
      dialog.OnDropFile(folder + "/card.svg");
      ASSERT_TRUE(QTest::qWaitFor([&] { return !dialog.IsConverting(); }, 60'000));
      EXPECT_TRUE(written.FileExists()) << file;
    }
  }
}

}  // namespace
