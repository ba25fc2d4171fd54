/*
 * Writes designs, patterns, fonts, bundles and instruction files to memory or to a test folder,
 * reads them back and compares what matters. MakeDesign and MakeOval supply the objects, and
 * ExpectSamePlace holds two of them against each other by name, kind, node count and bounds. Other
 * tests alter or cut the written bytes and expect a refusal. Since two saves of one design differ,
 * loaded values are compared and not the bytes.
 */
#include <gtest/gtest.h>

#include "document/fonts/font_ref.h"
#include "document/objects/group.h"
#include "document/objects/shape.h"
#include "document/pictures/fill_pattern.h"
#include "document/pictures/image_object.h"
#include "document/pictures/pattern_fill.h"
#include "formats/format_table.h"
#include "formats/other/content/content_file.h"
#include "formats/other/content/object_records.h"
#include "foundation/binary/bit_reader.h"
#include "foundation/binary/bit_stream.h"
#include "graphics/font_face.h"
#include "graphics/installed_fonts.h"
#include "library/data/entry.h"
#include "support/source_folder.h"
#include "support/test_home.h"

namespace {

using File = JOV_VektDigiFile;
constexpr auto kFine = ImportFailure::kNone;

const std::string kPicture = InSourceTree("resources/Patterns/Hearts.png");

std::unique_ptr<JOV_VektObject> MakeOval(const char* name) {
  auto shape = std::make_unique<JOV_VektObjectShape>();
  shape->GetOwnPaths().AddOval({10, 20, 200, 120});
  shape->SetName(name);
  return shape;
}

/// A turned group of a dashed shape, a patterned one and a picture.
std::unique_ptr<JOV_VektObject> MakeDesign() {
  auto group = std::make_unique<JOV_VektObjectGroup>();
  group->SetName("Rose");
  JOV_VektObject* dashed = group->AddChild(MakeOval("Petal"));
  JOV_VektStrokeDash dash;
  dash.Set({3, 5});
  dashed->SetDashSettings(&dash);
  dashed->SetFillColor(JOV_Color(200, 10, 30));
  dashed->SetCutDrawType(CutDrawType::kDraw);
  JOV_VektPatternFill pattern;
  pattern.SetImageFile(kPicture);
  JOV_VektObject* patterned = group->AddChild(MakeOval("Pieces"));
  patterned->SetPatternFill(&pattern);
  patterned->SetFillType(FillType::kPattern);
  group->AddChild(std::make_unique<JOV_VektObjectImage>())->LoadFromFile(kPicture);
  // The turn comes last, when the group has its three children, so that it reaches all of them and
  // their transforms are worth comparing.
  group->RotateAboutCenter(30);
  return group;
}

void ExpectSamePlace(const JOV_VektObject& a, const JOV_VektObject& b) {
  EXPECT_EQ(a.GetName(), b.GetName());
  EXPECT_EQ(a.GetKind(), b.GetKind());
  EXPECT_EQ(a.GetNodeCount(), b.GetNodeCount());
  EXPECT_NEAR(a.GetBounds().left, b.GetBounds().left, 1e-6);
  EXPECT_NEAR(a.GetBounds().bottom, b.GetBounds().bottom, 1e-6);
}

TEST(ContentFiles, ADesignComesBackAsItWasWritten) {
  File file{.nDesignId = 4711};
  file.header = {"Rose", "Ada", "Nature", "Two\nlines", {{"flower", "red"}}};
  file.contents.SetObject(MakeDesign());
  file.vExtras.emplace_back().AddObject(MakeOval("Leaf"));
  file.instructions.AddText("Weed <slowly>");
  EXPECT_NE(file.SaveMemory(), file.SaveMemory());

  File read;
  ASSERT_EQ(read.LoadMemory(*file.SaveMemory()), kFine);
  // The line break in the description comes back as a space.
  EXPECT_EQ(read.header.strDescription, JOV_String("Two lines"));
  EXPECT_EQ(read.header.keywords.vKeywords, file.header.keywords.vKeywords);
  EXPECT_EQ(read.header.created.GetMinute(), file.header.created.GetMinute());
  EXPECT_EQ(read.GetThumbnail().Load().GetWidth(), 100);
  // The < is escaped while > stays.
  EXPECT_EQ(read.instructions.vFiles.at(0).bytes, "<html><body>\nWeed &lt;slowly></body></html>");
  ExpectSamePlace(*read.vExtras.at(0).vItems.at(0).pObject, *MakeOval("Leaf"));
  const JOV_VektObject& design = *read.contents.pObject;
  ASSERT_EQ(design.GetChildren().size(), 3);
  for (size_t i = 0; i < 3; ++i)
    ExpectSamePlace(*design.GetChild(i), *file.contents.pObject->GetChild(i));
  const JOV_VektObject& petal = *design.GetChild(0);
  EXPECT_TRUE(petal.GetOwnPaths().GetPath(0)->IsClosed());
  EXPECT_EQ(petal.GetFullTransform(), file.contents.pObject->GetChild(0)->GetFullTransform());
  EXPECT_EQ(petal.GetAppearance().fillColor, JOV_Color(200, 10, 30));
  EXPECT_EQ(petal.GetAppearance().cutDrawType, CutDrawType::kDraw);
  EXPECT_EQ(petal.GetDashSettings()->m_fLengths[1], 5);
  // The piece carries the id of the design file it came from.
  EXPECT_EQ(petal.GetZList(), std::vector<uint32_t>{4711});
  EXPECT_EQ(design.GetChild(1)->GetAppearance().pattern->m_pPicture->GetWidth(), 300);
  EXPECT_EQ(AsImage(*design.GetChild(2))->GetPicture()->GetWidth(), 300);

  // With this type the patterned shape, child 1, comes back hidden.
  file.nContentType = File::kWithHiddenParts;
  ASSERT_EQ(read.LoadMemory(*file.SaveMemory()), kFine);
  EXPECT_FALSE(read.contents.pObject->GetChild(1)->IsVisible());
  // The design of the load before is still in read, so an empty object shows that loading
  // descriptions also clears old contents.
  ASSERT_EQ(read.LoadMemory(*file.SaveMemory(), File::kDescriptions), kFine);
  EXPECT_FALSE(read.contents.pObject);
}

TEST(ContentFiles, RecordsKeepInStepAndRefuseWhatTheyCannotHold) {
  auto group = std::make_unique<JOV_VektObjectGroup>();
  JOV_VektObject* oval = group->AddChild(MakeOval("Oval"));
  oval->SetFillType(FillType::kPattern);  // without a pattern
  oval->SetCutDrawType(CutDrawType::kScore);
  File file{.nKind = File::kCanvas}, read;
  file.contents.SetObject(std::move(group));
  ASSERT_EQ(read.LoadMemory(*file.SaveMemory()), kFine);
  // A canvas with a single child comes back as the child itself, without the group. The score line
  // has become a cut with a dash whose first length is 6.
  EXPECT_EQ(read.contents.pObject->GetKind(), JOV_VektObject::kShape);
  EXPECT_EQ(read.contents.pObject->GetAppearance().cutDrawType, CutDrawType::kCut);
  EXPECT_EQ(read.contents.pObject->GetDashSettings()->m_fLengths[0], 6);

  JOV_BitStream stream;
  JOV_BitReader reader;
  WriteBinaryShapePoints(*file.contents.pObject, stream, 77);
  reader.OpenMemory(stream.GetData());
  ExpectSamePlace(*ReadBinaryShapePoints(reader, 77)->GetChild(0), *oval);

  stream.Reset();
  // A record put together by hand, in the order in which ReadBinaryShape takes it: four doubles,
  // two counts, six floats. One field too few would shift all that follow.
  for (const double value : {1, 1, 0, 48}) stream.WriteDouble(value);
  for (const uint32_t count : {1, 2}) stream.WriteUInt32(count);
  for (const float value : {0, 0, 0, 48, 0, 0}) stream.WriteFloat(value);
  reader.OpenMemory(stream.GetData());
  EXPECT_EQ(ReadBinaryShape(reader)->GetSize().x, 1);

  // The pointer oval still leads into the group that file.contents now owns, as moving a
  // unique_ptr leaves the object in place. With the path it already has, 65535 more make 65536,
  // one above what 16 bits can count.
  for (int i = 0; i < UINT16_MAX; ++i) oval->GetOwnPaths().AddRect({0, 0, 1, 1});
  EXPECT_FALSE(file.SaveMemory());
}

TEST(ContentFiles, PatternsAndFontsReachFillsAndTexts) {
  const std::string folder = MakeTestFolder();
  File pattern{.nKind = File::kPattern}, font{.nKind = File::kFont, .nDesignId = 9};
  pattern.header.strTitle = "Hearts";
  ASSERT_TRUE(pattern.pattern.SetPatternFile(kPicture));
  ASSERT_TRUE(pattern.SaveFile(folder + "/a.vektpat"));
  EXPECT_EQ(pattern.GetThumbnail().Load().GetWidth(), 80);
  EXPECT_EQ(LoadPatternPicture(folder + "/a.vektpat")->GetWidth(), 300);
  // Cleared before the second save, so the entry has to come up with a picture although the
  // pattern was handed over without one.
  pattern.pattern.thumbnail = {};
  ASSERT_TRUE(pattern.SaveFile(folder + "/b.vektpat"));
  EXPECT_FALSE(JOV_VektFileEntry{.path = folder + "/b.vektpat"}.MakeThumbnail({}).empty());

  EXPECT_FALSE(font.font.SetFontFile(kPicture));
  // Needs DejaVu Sans on the machine, as the result of Find is dereferenced at once.
  ASSERT_TRUE(font.font.SetFontFile(installed_fonts::Find("DejaVu Sans")->file));
  ASSERT_TRUE(font.SaveFile(folder + "/a.vektfont"));
  JOV_VektFontRef reference;
  ASSERT_TRUE(reference.SetLibraryFile(folder + "/a.vektfont"));
  EXPECT_EQ(reference.GetContentId(), 9);
  EXPECT_EQ(reference.GetPreview()->GetHeight(), 96);
  EXPECT_TRUE(reference.GetFace()->HasCharacter('a'));
  std::string altered = *font.SaveMemory();
  // Another case of one letter keeps every length and position, so the structure still reads well
  // and it takes a check of the contents to notice.
  altered[altered.find("DejaVu")] = 'd';
  EXPECT_EQ(File().LoadMemory(altered), ImportFailure::kDamaged);
}

TEST(ContentFiles, BundlesHoldWholeFilesAndDeleteNone) {
  const std::string folder = MakeTestFolder();
  const JOV_Path single = folder + "/one.vekt", path = folder + "/all.vektb";
  File file;
  file.contents.SetObject(MakeOval("Oval"));
  ASSERT_TRUE(file.SaveFile(single));
  JOV_VektDigiBundle bundle, read;
  ASSERT_TRUE(bundle.Write(path));
  EXPECT_EQ(path.ReadFile()->size(), 30);
  // The file goes in twice, once by path and once from memory, which gives the two children
  // counted below.
  EXPECT_TRUE(bundle.AddPath(single) && bundle.AddFile(file) && bundle.Write(path));
  EXPECT_TRUE(single.FileExists());
  EXPECT_EQ(path.ReadFile()->substr(48, 5), "DVEKT");
  ASSERT_TRUE(read.Read(path));
  EXPECT_EQ(read.GetItems(), bundle.GetItems());
  EXPECT_EQ(ImportFile(path).object->GetChildren().size(), 2);
  EXPECT_FALSE(read.ReadMemory(path.ReadFile()->substr(0, 200)));
}

TEST(ContentFiles, InstructionsStayInTheirFolderAndReplaceNothing) {
  const std::string top = MakeTestFolder();
  const JOV_Path folder = top + "/in", kept = top + "/in/kept";
  ASSERT_TRUE(folder.CreateFolder() && kept.WriteFile("mine", false));
  // Three names, three fates: ../out loses its folder part and lands inside, .. names no file, and
  // kept is already there. The result is false although the first file has been written, so false
  // does not mean an untouched folder.
  const JOV_VektDigiFile_TagInstructions tag{{{"../out", "a"}, {"..", "b"}, {"kept", "c"}}};
  EXPECT_FALSE(tag.ExtractFiles(folder));
  EXPECT_EQ(JOV_Path(top + "/in/out").ReadFile(), "a");
  EXPECT_FALSE(JOV_Path(top + "/out").FileExists());
  EXPECT_EQ(kept.ReadFile(), "mine");
}

TEST(ContentFiles, DamagedAndForeignOnesAreRefused) {
  File file;
  auto group = std::make_unique<JOV_VektObjectGroup>();
  for (const char* name : {"a", "b"}) group->AddChild(MakeOval(name));
  file.contents.pObject = std::move(group);
  const std::string whole = *file.SaveMemory();
  // A copy of the file with one byte changed; the two ones are the length taken out and the number
  // of bytes put in.
  const auto changed = [&](size_t place, char byte) {
    return std::string(whole).replace(place, 1, 1, byte);
  };
  EXPECT_EQ(File().LoadMemory(changed(5, 2)), ImportFailure::kOtherFormat);
  EXPECT_EQ(File().LoadMemory(changed(8, 0x20)), ImportFailure::kLocked);
  for (size_t length = 0; length < whole.size(); length += 7)
    EXPECT_NE(File().LoadMemory(whole.substr(0, length)), kFine);
  // The result doesn't matter here: a changed byte may still load, but must not cause a crash or a
  // sanitizer report.
  for (size_t place = 0; place < whole.size(); ++place)  // the sanitizers watch
    for (const char byte : {'\x7f', '\xff'}) File().LoadMemory(changed(place, byte));
}

}  // namespace
