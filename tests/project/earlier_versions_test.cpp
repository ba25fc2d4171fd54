/*
 * Checks that designs in the older project formats can be read, written and inserted without
 * changing what they show. Most tests go through the fixture: SaveAndOpen writes a document under
 * a name whose ending picks the format, keeps the raw text in a member and hands it to Open, which
 * parses it into a new document. ExpectSameTree then compares the result with its source, object
 * by object. The reads of a test share one reader, so its counts are checked right after the read
 * they belong to.
 */
#include <gmock/gmock.h>

#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "project/earlier/exchange_file.h"
#include "project/earlier/losses.h"
#include "project/earlier/versions.h"
#include "project/project_file.h"
#include "project/sample_project.h"
#include "support/full_disk.h"
#include "support/fuzzer.h"
#include "support/test_home.h"

using testing::HasSubstr;

namespace {

using Box = JOV_Rect<double>;
using Object = JOV_VektObject;

constexpr const char* kByHand[] = {"by_hand.mlu4", "by_hand.dravo3", "by_hand_first_layout.dravo3",
                                   "by_hand.dravo2"};

JOV_Path ByHand(const std::string& name) { return InSourceTree("tests/project/data/" + name); }

void ExpectBox(const Object* object, const Box& box, double tolerance = 1e-6) {
  // The ASSERT leaves just this helper, so a missing object is reported without being dereferenced
  // and the calling test goes on.
  ASSERT_TRUE(object);
  const Box found = object->GetBounds();
  EXPECT_THAT((std::array{found.left, found.top, found.right, found.bottom}),
              testing::Pointwise(testing::DoubleNear(tolerance),
                                 {box.left, box.top, box.right, box.bottom}));
}

void ExpectSameTree(const Object& read, const Object& saved) {
  SCOPED_TRACE(saved.GetName().Std().substr(0, 20));
  // Checked first and fatally, because the loop below indexes the children of both by the count of
  // the saved one.
  ASSERT_EQ(read.GetChildren().size(), saved.GetChildren().size());
  EXPECT_EQ(read.GetKind(), saved.GetKind());
  EXPECT_EQ(read.GetName(), saved.GetName());
  EXPECT_EQ(read.IsVisible(), saved.IsVisible());
  EXPECT_EQ(read.IsLocked(), saved.IsLocked());
  EXPECT_EQ(read.GetZList(), saved.GetZList());
  EXPECT_EQ(read.GetNodeCount(), saved.GetNodeCount());
  EXPECT_DOUBLE_EQ(read.GetAppearance().shadowSize, saved.GetAppearance().shadowSize);
  ExpectBox(&read, saved.GetBounds(), 1e-3);
  for (size_t i = 0; i < saved.GetChildren().size(); ++i)
    ExpectSameTree(*read.GetChild(i), *saved.GetChild(i));
}

struct EarlierVersions : testing::Test {
  /// Saves under the name, and reads that into a new document.
  std::unique_ptr<JOV_VektData> SaveAndOpen(const JOV_VektData& data, const std::string& name) {
    const JOV_Path file = folder + "/" + name;
    EXPECT_TRUE(JOV_VektDravoWriter().Write(file, data, kWriteNoPreview | kWriteLinkedImages));
    text = file.ReadFile().value_or("");
    return Open(text, name);
  }
  std::unique_ptr<JOV_VektData> Open(const std::string& content, const std::string& name) {
    auto data = std::make_unique<JOV_VektData>();
    EXPECT_TRUE(reader.ReadMemory(content, folder + "/" + name, *data));
    // Tests go straight to page 0 or the current page, so a failed or empty read still has to
    // yield a page to look at.
    if (data->GetPageCount() == 0) data->AppendNewPage();
    return data;
  }

  const std::string folder = MakeTestFolder();
  JOV_VektDravoReader reader;
  std::string text;
};

TEST_F(EarlierVersions, OneDesignOpensFromEveryVersionAndLayout) {
  for (const std::string name : kByHand) {
    SCOPED_TRACE(name);
    const auto data = Open(*ByHand(name).ReadFile(), name);
    EXPECT_EQ(reader.GetContext().damagedObjects, 0u);
    EXPECT_TRUE(reader.GetContext().missingImages.contains("/nowhere/gone.jpg"));
    EXPECT_EQ(data->GetMatSizeOriented(), JOV_Point<double>(24, 12));
    EXPECT_EQ(data->GetUnits(), DocumentUnits::kCentimeter);
    EXPECT_EQ(data->GetProjectInfo().author, "Ann");
    ASSERT_EQ(data->GetPageCount(), 2);
    const JOV_VektPage& page = *data->GetCurrentPage();
    EXPECT_EQ(page.GetName(), "Front");
    EXPECT_THAT(page.GetSelection().GetIds(), testing::ElementsAre(7));
    ASSERT_EQ(page.GetRoot().GetChildren().size(), 4u);

    const Object &layer = *page.GetRoot().GetChild(0), *square = page.FindObjectById(4);
    ASSERT_TRUE(layer.IsLayer() && layer.GetChildren().size() == 2);
    ExpectBox(square, {106, 20, 202, 116});
    EXPECT_EQ(square->GetParent(), layer.GetChild(0));
    EXPECT_TRUE(square->GetOwnPaths().GetPaths()[0]->IsClosed() && square->GetLatticeSettings());
    EXPECT_EQ(square->GetAppearance().fillColor, JOV_Color(0xFFu));
    EXPECT_EQ(square->GetAppearance().shadowSize, 0.25);
    EXPECT_EQ(square->GetDashSettings() == nullptr, name.ends_with('3')) << "a score line";
    ExpectBox(page.FindObjectById(5), {10, 116, 106, 212});
    EXPECT_EQ(page.FindObjectById(5)->GetAppearance().pattern->m_pPicture->GetWidth(), 2);
    EXPECT_EQ(AsText(layer.GetChild(1))->GetText(), "I");
    ExpectBox(layer.GetChild(1), {276, 24, 372, 72});  // the letter is turned about its middle
    ExpectBox(page.FindObjectById(7), {0, 400, 96, 448});
    ExpectBox(page.FindObjectById(12), {600, 30, 696, 78});  // and this one lies along its path

    // The reopened document is a temporary that lives to the end of this statement, long enough
    // for its root to be compared.
    ExpectSameTree(SaveAndOpen(*data, "again.mlu5")->GetPage(0)->GetRoot(), page.GetRoot());
    // The two pages in the document are not empty, so those of the file go behind them and its
    // first lands at index 2. Number 4 is already taken, so the copy gets another. The page
    // reference from above is used again afterwards, so inserting must leave the existing pages
    // where they are in memory.
    ASSERT_TRUE(reader.Read(ByHand(name), *data, kReadInsert | kReadReplaceEmptyPage));
    EXPECT_FALSE(data->GetPage(2)->FindObjectById(4));
    ExpectSameTree(data->GetPage(2)->GetRoot(), page.GetRoot());
  }
}

TEST_F(EarlierVersions, VersionOneBecomesPlainShapes) {
  // Comes to about 96.055 units, slightly more than the 96 of the later formats, so 2 inches lie
  // at 192.11 and not at 192.
  constexpr double kInch = 56 * 1.71526586620926;
  const auto inches = [](Box box) {
    return Box(box.left * kInch, box.top * kInch, box.right * kInch, box.bottom * kInch);
  };
  const auto data = Open(*ByHand("by_hand.dravo").ReadFile(), "a.dravo");
  EXPECT_EQ(reader.GetContext().damagedObjects, 0u);
  EXPECT_EQ(data->GetMatSizeOriented(), JOV_Point<double>(24, 12));
  const Object& root = data->GetPage(0)->GetRoot();
  ASSERT_EQ(root.GetChildren().size(), 2u);
  const Object *letter = root.GetChild(0)->GetChild(0), *ring = root.GetChild(0)->GetChild(1);
  ExpectBox(letter, inches({1.75, 2, 2 - 3.2 / 512, 4}));
  EXPECT_TRUE(letter->GetAppearance().weld && letter->GetOwnPaths().GetPaths()[0]->IsClosed());
  ExpectBox(ring, inches({3.5, 1.5, 4.5, 3.5}));
  EXPECT_EQ(ring->GetPathCount(), 1u);
  ExpectBox(root.GetChild(1), inches({6.899, 4.899, 8.101, 6.101}), 0.05);
  ExpectSameTree(SaveAndOpen(*data, "again.mlu5")->GetPage(0)->GetRoot(), root);

  JOV_VektDravoWriter writer;
  // The ending asks for version one, which can be read but not written.
  EXPECT_FALSE(writer.Write(folder + "/a.dravo", *data));
  EXPECT_EQ(writer.GetError(), kProjectNoWriter);
}

TEST_F(EarlierVersions, TheBodyTellsTheVersionWhateverTheFileIsCalled) {
  for (const char* name : kByHand) {
    const auto data = Open(*ByHand(name).ReadFile(), "renamed.mlu5");
    EXPECT_EQ(data->GetCurrentPage()->FindObjectById(4)->GetAppearance().shadowSize, 0.25) << name;
  }
}

TEST_F(EarlierVersions, TheirPagesAreInsertedAsPagesBeforeVersionFour) {
  for (const std::string name : kByHand) {
    JOV_VektData data;
    AddOval(data.AppendNewPage().GetRoot(), 0, 0);
    ASSERT_TRUE(reader.Read(ByHand(name), data, kReadInsert));
    // One page is there already and the files hold two. Before version four both are added, 1 + 2
    // = 3; with version four the count grows by one.
    EXPECT_EQ(data.GetPageCount(), name.ends_with('4') ? 2 : 3) << name;
  }
}

TEST_F(EarlierVersions, TypingGoesOnInTextsWhoseAlignmentTheyDidNotKnow) {
  JOV_VektTextStyle style;
  style.font.SetDefaultSystemFont();
  for (const TextJustify justify :
       {TextJustify::kLeft, TextJustify::kCenter, TextJustify::kRight}) {
    JOV_VektData data;
    auto text = std::make_unique<JOV_VektObjectGroupText>();
    text->InsertText("I\nwide line\nmid", style);
    text->SetJustify(justify);
    text->Move(2, 2);
    JOV_VektObjectGroupText& saved = *AsText(data.AppendNewPage().AddObject(std::move(text)));
    // This format has no word for the alignment, so the reader has to find it by other means.
    const auto opened = SaveAndOpen(data, "centred.dravo3");
    Object* read = opened->GetCurrentPage()->GetRoot().GetChild(0);
    ExpectSameTree(*read, saved);
    // The same letters go into both texts, turning the first line into "Illo". A wrong alignment
    // would shift the widened line to another place than in the saved text, which the second
    // comparison shows.
    for (JOV_VektObjectGroupText* each : {AsText(read), &saved}) {
      each->SetCursor(1);
      each->InsertText("llo", style);
    }
    ExpectSameTree(*read, saved);
  }
}

TEST_F(EarlierVersions, VersionThreeClosesOnlyEndsThatMeet) {
  // The first and last node are three numbers apart, so their x of 1 and 4 come out equal and the
  // gap between the ends is just the last y. In version three 0.3 is closed and 0.7 is not;
  // version four closes 0.7 as well.
  for (const auto& [version, end, isClosed] :
       {std::tuple('3', "0.3", true), {'3', "0.7", false}, {'4', "0.7", true}}) {
    const std::string body = std::string("vekt") + version + "_data>";
    // With keys of 0 a node's number is added to its x.
    const auto data =
        Open("<xml><kelvo><" + body + "<pages><page><objects><shape><path_list>" +
                 "<path pts='Mp:1,0 Lp:12,0 Lp:13,10 Lp:4," + end + " Z;'/>" +
                 "</path_list></shape></objects></page></pages></" + body + "</kelvo></xml>",
             "a");
    EXPECT_EQ(data->GetPage(0)->GetRoot().GetChild(0)->GetOwnPaths().GetPath(0)->IsClosed(),
              isClosed);
  }
}

TEST_F(EarlierVersions, AGroupOfVersionTwoNamesItsMembersOrHoldsThem) {
  JOV_VektObjectGroup group;
  const std::string id = std::to_string(AddOval(group, 0, 0)->GetObjectId());
  for (const bool isInFull : {false, true}) {
    JOV_VektDravoV2 format;
    // Switches between the member itself, written as a shape, and a mere reference to it by
    // number.
    format.context.membersInFull = isInFull;
    JOV_XmlWriterMemory writer;
    writer.Open();
    format.WriteObject(group, writer);
    EXPECT_THAT(writer.GetText(), HasSubstr((isInFull ? "<shape  id=\"" : "<obj id=\"") + id));
  }
}

TEST_F(EarlierVersions, WhatIsWrittenComesBackWithoutWhatCameLater) {
  JOV_VektData data;
  FillSampleProject(data);
  data.GetProjectInfo().id = 42;
  auto* turned = data.GetPage(1)->GetRoot().AddChild(std::make_unique<JOV_VektObjectGroupText>());
  turned->InsertText("Ab", {.width = 2, .rotate = 30, .skew = 30});
  // Words that none of the three versions may contain. The loop below adds to this list, so the
  // versions have to go back in time: what version three lacks is looked for in version two as
  // well.
  std::vector<const char*> absent = {"<pth", "<guide", "canvas", "cmpreset",          " clip=",
                                     " aa=", "fixsm",  " rel=",  "id=\"42\" category"};
  const struct {
    const char* name;
    const char* body;
    std::vector<const char*> alsoAbsent;
    size_t losses;
  } versions[] = {{"a.OSS4", "product=\"\">\n<project_notes", {}, 4},
                  {"a.dravo3",
                   "<vekt3_data ",
                   {"regmark", "linefill", "<pierce", "_arch", "_alpha", "stroke_width",
                    " tool=", "justify", "justx", "rx1a", "transform_pathr"},
                   6},
                  {"a.dravo2",
                   "<vekt2_data ",
                   {"<tiles", "gradient", "layer_color", "path_list", "category"},
                   9}};
  // The version of the current row: 4, 3, then 2. It is lowered in the second FindLosses call, so
  // that both calls of a round see the same number.
  int number = 4;
  for (const auto& [name, body, alsoAbsent, losses] : versions) {
    SCOPED_TRACE(name);
    const auto read = SaveAndOpen(data, name);
    EXPECT_EQ(reader.GetContext().damagedObjects, 0u);
    EXPECT_NE(text.find(body), text.npos);
    absent.insert(absent.end(), alsoAbsent.begin(), alsoAbsent.end());
    for (const char* word : absent) EXPECT_EQ(text.find(word), text.npos) << word;
    EXPECT_EQ(read->GetMat(), data.GetMat());
    ASSERT_EQ(read->GetPageCount(), 2);
    for (const int page : {0, 1})
      ExpectSameTree(read->GetPage(page)->GetRoot(), data.GetPage(page)->GetRoot());
    EXPECT_EQ(read->GetPage(0)->GetSelection().GetIds(), data.GetPage(0)->GetSelection().GetIds());
    EXPECT_EQ(FindLosses(data, number).size(), losses);
    // What was read from the older format has nothing left to lose in it.
    EXPECT_THAT(FindLosses(*read, number--), testing::IsEmpty());
    // Under another version's name it is the same.
    ExpectSameTree(Open(text, "a.mlu5")->GetPage(0)->GetRoot(), data.GetPage(0)->GetRoot());
  }
}

TEST_F(EarlierVersions, ShowWhatIsSeenInClipsAndHiddenLayers) {
  JOV_VektData data;
  Object& root = data.AppendNewPage().GetRoot();
  Object& clip = *root.AddChild(std::make_unique<JOV_VektObjectGroup>());
  Object& layer = *root.AddChild(std::make_unique<JOV_VektObjectGroupFolder>());
  for (Object* parent : {&clip, &clip, &layer, &layer})
    AddOval(*parent, 0, 0)->SetFillType(FillType::kColor);
  clip.SetClipType(Object::kClipPath);
  layer.SetVisible(false);
  // Toggled after the layer was hidden: this oval comes back visible and its neighbour hidden.
  layer.GetChild(0)->ToggleVisible();
  for (const char* name : {"a.OSS4", "a.dravo3", "a.dravo2"}) {
    SCOPED_TRACE(name);
    const auto read = SaveAndOpen(data, name);
    const Object& page = read->GetPage(0)->GetRoot();
    EXPECT_EQ(page.GetChild(0)->GetChild(0)->GetAppearance().fillType, FillType::kColor);
    // These formats have no clip attribute, so the second oval of the clip group gives up its fill
    // while the first keeps it.
    EXPECT_EQ(page.GetChild(0)->GetChild(1)->GetAppearance().fillType, FillType::kNone);
    EXPECT_TRUE(page.GetChild(1)->GetChild(0)->IsVisible());
    EXPECT_FALSE(page.GetChild(1)->GetChild(1)->IsVisible());
  }
}

TEST_F(EarlierVersions, GroupsNameTheirMembersButNeverThemselves) {
  const auto open = [this](const std::string& page) {
    return Open(
        "<xml><kelvo><vekt_data><pages><page>" + page + "</page></pages></vekt_data></kelvo></xml>",
        "a.dravo2");
  };
  const std::string layers = R"(<layers><layer_folder><layers><layer visible="false"><objects>
      <shape id="1"/></objects></layer></layers></layer_folder>
      <layer><objects><shape id="2"/><group_path/><shape id="3"/></objects></layer></layers>)";
  // The groups come before the layers that hold their shapes, so the numbers can be looked up only
  // after both are read. Number 77 belongs to nothing and is left out. The order is that of the
  // group, 3 and then 1, and shape 1 stays hidden as its layer was.
  auto data =
      open(R"(<groups><group><obj id="3"/><obj id="77"/><obj id="1"/></group></groups>)" + layers);
  const Object& group = *data->GetPage(0)->GetRoot().GetChildren().back();
  ASSERT_EQ(group.GetChildren().size(), 2u);
  EXPECT_EQ(group.GetChild(0)->GetObjectId(), 3);
  EXPECT_FALSE(group.GetChild(1)->IsVisible());

  // Group 8 names group 9, which names 8 and itself. Following such names blindly would not end;
  // the circle is counted as damage, and shape 2 is still there.
  data = open(layers + R"(<groups><group id="8"><obj_group id="9"/><obj id="2"/></group>
      <group id="9"><obj_group id="8"/><obj_group id="9"/></group></groups>)");
  EXPECT_GT(reader.GetContext().damagedObjects, 0u);
  EXPECT_TRUE(data->GetPage(0)->FindObjectById(2));

  std::string chain;
  // A chain of 4999 groups that each name the next; the last names 5000, which does not exist.
  // Nested in full it would be thousands deep, too much for functions that recurse through the
  // tree, so the depth stays below 256 while group 4999 can still be found.
  for (int id = 1; id < 5000; ++id)
    chain += "<group id='" + std::to_string(id) + "'><obj_group id='" + std::to_string(id + 1) +
             "'/></group>";
  data = open("<groups>" + chain + "</groups>");
  EXPECT_GT(reader.GetContext().damagedObjects, 0u);
  EXPECT_LT(data->GetPage(0)->FindObjectById(4999)->GetDepth(), 256);
}

TEST_F(EarlierVersions, SurviveDamagedValues) {
  constexpr const char* kValues[] = {"",       "-1",  "0", "1e300", "-1e300",
                                     "1e-300", "nan", "9", "10",    "99999999999"};
  Fuzzer fuzzer;
  for (const char* name : {kByHand[0], kByHand[1], kByHand[2], kByHand[3], "by_hand.dravo"}) {
    const std::string valid = *ByHand(name).ReadFile();
    for (int run = 0; run < 150; ++run) {
      // Every fifth run takes its text from the fuzzer; the others have 2, 4, 6 or 8 values
      // replaced. The search starts at a random place, and a value reaches from behind the opening
      // quote to the next one.
      std::string damaged = run % 5 == 0 ? fuzzer.Next(valid) : valid;
      for (int changes = run % 5 * 2; changes > 0; --changes)
        if (const size_t at = damaged.find("=\"", fuzzer.Below(damaged.size())); at != damaged.npos)
          damaged.replace(at + 2, damaged.find('"', at + 2) - at - 2,
                          kValues[fuzzer.Below(std::size(kValues))]);
      JOV_VektData data;
      const bool isRead = reader.ReadMemory(damaged, name, data);
      // Damaged text may be refused or read, but success has to go with at least one page.
      EXPECT_EQ(isRead, data.GetPageCount() > 0);
    }
  }
}

TEST_F(EarlierVersions, TheExchangeFileHasALayerForAllThatIsCut) {
  JOV_VektData data;
  data.SetMatSize(12, 24);
  JOV_VektPage& page = data.AppendNewPage();
  const Object* oval = AddOval(page.GetRoot(), 2000, 100);
  page.GetRoot()
      .AddChild(std::make_unique<JOV_VektObjectImage>())
      ->LoadFromFile(SamplePicture("plain.bmp"));
  page.GetRoot().AddChild(std::make_unique<JOV_VektObjectGroupText>())->InsertText("a b", {});
  const JOV_Path file = folder + "/vekt2.dravo2";
  ASSERT_TRUE(WriteExchangeFile(page, file));
  text = *file.ReadFile();
  EXPECT_THAT(
      text, HasSubstr("<kelvo version_major=\"2\" version_minor=\"44\">\n<vekt2_data mat_w=\"12\" "
                      "mat_h=\"24\" mat_orientation=\"vertical\" mat_units=\"in\" "));
  // The oval and the letters a and b make three layers, b the third. The picture and the space
  // have none.
  EXPECT_THAT(text, HasSubstr("<layer id=\"3\" stype=\"shape\" name=\"b\" "));
  const auto read = Open(text, "vekt2.dravo2");
  EXPECT_EQ(read->GetPage(0)->GetRoot().GetChildren().size(), 3u);
  ExpectBox(read->GetPage(0)->GetRoot().GetChild(0), oval->GetBounds());
  // Set up after the first write has succeeded. The second one fails and has to leave the earlier
  // file whole.
  const FullDisk full(100);
  EXPECT_FALSE(WriteExchangeFile(page, file));
  EXPECT_EQ(file.ReadFile(), text);
}

}  // namespace
