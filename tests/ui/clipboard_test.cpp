/*
 * Puts texts, private data and pictures on the system clipboard and asks which kind is found
 * there. The clipboard outlives a single test, so each one sets its own content before it reads.
 */
#include "foundation/clipboard.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QImage>

#include <gtest/gtest.h>

#include "foundation/files/path.h"
#include "platform/clipboard.h"

namespace {

class Clipboard : public testing::Test {
 protected:
  JOV_Clipboard::Kind Kind(unsigned mask) {
    // Cleared first, so that an id from an earlier call cannot pass for a new one.
    m_nId = 0;
    return m_clipboard.HasFormat(mask, m_nId);
  }

  JOV_Clipboard m_clipboard;
  unsigned long m_nId = 0;
};

}  // namespace

TEST_F(Clipboard, CarriesTexts) {
  EXPECT_TRUE(JOV_Clipboard::SetText("Grüße 日本\n😀"));
  EXPECT_EQ(Kind(7), JOV_Clipboard::kText);
  // Mask 6 lacks the lowest bit, which stands for text.
  EXPECT_EQ(Kind(6), JOV_Clipboard::kNothing);
  // A lone 0xFF byte is not UTF-8. The text set before must survive the refusal.
  EXPECT_FALSE(JOV_Clipboard::SetText("\xff"));
  JOV_String text;
  EXPECT_TRUE(JOV_Clipboard::GetText(text));
  EXPECT_EQ(text, "Grüße 日本\n😀");
}

TEST_F(Clipboard, OffersItsOwnDataToThisProcessOnly) {
  // Data of a format that is not registered yet is refused.
  EXPECT_FALSE(m_clipboard.SetData("com.nimbra.vekt.obj", "marker"));
  m_clipboard.RegisterFormat("com.nimbra.vekt.obj", 1);
  m_clipboard.RegisterFormat("com.nimbra.other", 2);
  EXPECT_TRUE(m_clipboard.SetData("com.nimbra.vekt.obj", "marker"));
  EXPECT_EQ(Kind(7), JOV_Clipboard::kPrivate);
  EXPECT_EQ(m_nId, 1u);
  // The same from another run of the program.
  std::string type = platform::ClipboardTypes().at(0);
  // One changed character is enough to make the type foreign, and the swap between 1 and 2 ensures
  // that it does change.
  type.back() = type.back() == '1' ? '2' : '1';
  ASSERT_TRUE(platform::SetClipboard({{type, "marker"}}));
  EXPECT_EQ(Kind(7), JOV_Clipboard::kNothing);
}

TEST_F(Clipboard, SavesPicturesUnderNewNames) {
  QImage image(2, 1, QImage::Format_RGB32);
  image.fill(Qt::red);
  QGuiApplication::clipboard()->setImage(image);
  EXPECT_EQ(Kind(7), JOV_Clipboard::kImage);
  JOV_Path first, second;
  ASSERT_TRUE(JOV_Clipboard::GetImageFile(first));
  ASSERT_TRUE(JOV_Clipboard::GetImageFile(second));
  EXPECT_FALSE(first.Equals(second));
  EXPECT_EQ(QImage(QString::fromStdString(first.GetPathText())), image);
}
