/*
 * Tests reading, writing and batch conversion of FCM files. The import tests lay out a file byte
 * by byte, or export an SVG drawing and read it back, and compare the outlines node by node. The
 * export test checks where a wide page ends up. The batch tests share a fixture that sets up
 * input, output and scratch folders under one root, draws the inputs, runs one converter and
 * measures the files it wrote.
 */
#include "formats/other/fcm/fcm_batch.h"
#include "formats/other/fcm/fcm_exporter.h"
#include "formats/other/hand_laid.h"
#include "foundation/files/zip_archive.h"
#include "support/test_home.h"

namespace {

TEST(FcmImport, PiecesHaveTheirOutlinesAboutTheirCentres) {
  Laid file;
  file.Raw("#VCM0100").Unused(16).Bytes({2}).Unused(4).Bytes({1, 32, 0, 1, 32, 0, 3, 4});
  file.Words({3}).Unused(3).Raw("1WEB").UnusedWords(6).Words({1, 0, 0, 1}).Shorts({0});
  file.UnusedWords(9).Floats({1000, 2000}).UnusedWords(5).Words({3});
  file.Words({0, 4, 2, 1, 0, 63 << 24, -100, 0, 0, 2, 100, 0, 0, -100});
  file.Words({0, 4, 3, 1, 0, 0, 0, 0, 1, 1, 0, 100, 100, 100, 100, 0});
  file.Words({0, 4, 0x12, 0, 1, 500, 0, 100});
  const ImportResult result = ReadAs("fcm", file);
  ASSERT_EQ(GetLeaves(result).size(), 1);
  // The numbers are hundredths of a millimetre, counted from the piece's centre at 1000, 2000,
  // which is 10,20 mm. So -100,0 in the first outline becomes 9,20, and the last one, with its
  // centre at 0,100 and a radius of 500, becomes four curves round 10,21 that start at 5,21.
  EXPECT_EQ(Describe(GetLeaves(result)[0], kMillimeter),
            "9,20 11,20 10,19 9,20 z | 10,20 C11,20 | 5,21 C10,16 C15,21 C10,26 C5,21 z");
  ExpectNoPartToPass("fcm", file);
  ExpectToSurviveDamage("fcm", file);
}

TEST(FcmImport, WhatWasWrittenComesBack) {
  const ImportResult design = ReadSvg(
      "<path d='M10.3 20.7C40 0 90.1 33.3 60 80.9L11 70z M30 40h9.9v9.9z'/>"
      "<path d='M100.1 5l7.7 90' stroke='red' fill='none'/>"
      "<path d='M60 80.9L11 70v40z'/>");  // beside the first, and may be moved away from it
  const ImportResult back =
      ReadAs("fcm", *JOV_VektObjectExporterFcm().ExportToMemory(*design.object, {}));
  const auto before = GetLeaves(design), after = GetLeaves(back);
  ASSERT_EQ(after.size(), 3);
  EXPECT_FALSE(after[0]->HasFill()) << "it would hide what is drawn there";
  for (size_t i = 0; i < 3; ++i)
    EXPECT_TRUE(std::ranges::equal(
        before[i]->GetOwnPaths().GetPaths(), after[i]->GetOwnPaths().GetPaths(),
        [](const auto& a, const auto& b) {
          return a->IsClosed() == b->IsClosed() &&
                 std::ranges::equal(a->GetNodes(), b->GetNodes(), [](auto& p, auto& q) {
                   const auto gap = p.Position() - q.Position();
                   // 0.01 mm is one step of the format. Rounding x and y to the nearest step moves
                   // a node by at most 0.0071 mm, so a larger gap means that something was
                   // misplaced.
                   return std::hypot(gap.x, gap.y) < 0.01 * kMillimeter;
                 });
        }));
}

TEST(FcmExport, AWidePageIsTurnedOntoTheLongMat) {
  const auto write = [](const std::string& content, unsigned& warning) {
    return ReadAs("fcm", *JOV_VektObjectExporterFcm().ExportToMemory(
                             *ReadSvg(content).object,
                             {.fPageWidth = 24, .fPageHeight = 12, .pWarning = &warning}));
  };
  unsigned warning = 0;
  const ImportResult back = write("<path d='M1800 10h200v100z'/>", warning);
  // Turning the page sends x, y to edge - y, x: the top at 10 lands on the right at edge - 10, and
  // 1800 to 2000 across becomes 1800 to 2000 down.
  const double edge = 296.67 * kMillimeter;
  ExpectBox(back.object.get(), {edge - 110, 1800, edge - 10, 2000}, 0.1);
  EXPECT_FALSE(warning);
  // This reaches down to 1140, which is still on the 12 inch page of 1152 units but beyond the
  // edge at about 1121, so the caller has to be warned.
  write("<path d='M1800 10h200v1130z'/>", warning);
  EXPECT_TRUE(warning);
}

class FcmBatch : public testing::Test {
 public:
  FcmBatch() {
    for (const char* folder : {"/in", "/in/x", "/in/x/y", "/out", "/scratch"})
      JOV_Path(root + folder).CreateFolder();
  }
  JOV_Path Draw(const std::string& name, int inches) {
    const std::string side = std::to_string(72 * inches);
    const JOV_Path file = root + "/in/" + name;
    file.WriteFile(
        "<svg><rect x='9' width='" + side + "' height='9'/><circle cx='20' cy='4' r='2'/></svg>",
        true);
    return file;
  }
  // Gives the longer side, so it does not matter which way the shape lies. It gives 0 unless there
  // is exactly one leaf, so a circle that is written as a shape of its own fails the test.
  double GetLength(const std::string& name) {
    const ImportResult result = ImportFile(root + "/out/" + name);
    if (GetLeaves(result).size() != 1) return 0;
    const JOV_Point<double> size = result.object->GetSize();
    return std::round(std::max(size.x, size.y) * 100) / 100;
  }
  JOV_VektBatchFcmConverter::Report Convert(const std::string& name) {
    return converter.Convert(root + "/in" + name, options);
  }

  // Has to stay above the options, whose initializers build their paths from it.
  const std::string root = MakeTestFolder();
  JOV_VektBatchFcmOptions options{.pathOutput = root + "/out", .pathScratch = root + "/scratch"};
  JOV_VektBatchFcmConverter converter;
};

TEST_F(FcmBatch, FoldersAreMirroredOrTheirNamesNumbered) {
  Draw("a.SVG", 1);
  Draw("x/y/a.svg", 20);
  Draw("c.svg.txt", 3);
  EXPECT_EQ(Convert("").nWritten, 1);
  EXPECT_EQ(GetLength("a.fcm"), 1);
  options.bIncludeSubfolders = true;
  EXPECT_EQ(Convert("").nWritten, 2);
  EXPECT_EQ(GetLength("x/y/a.fcm"), 20);
  // Now both designs want the name a.fcm in one folder. The second gets a number, while the a.fcm
  // left by the earlier runs is replaced and does not count as taken.
  options.bMirrorFolders = false;
  EXPECT_TRUE(Convert("").vProblems.empty());
  EXPECT_EQ(GetLength("a.fcm"), 1);
  EXPECT_EQ(GetLength("a 2.fcm"), 20);
}

TEST_F(FcmBatch, EachArchiveGivesItsOwnDesigns) {
  for (const int inches : {1, 2}) {
    JOV_PathList files;
    files.Add(Draw("x/a.svg", inches));
    const std::string name = "/SVGCuts " + std::to_string(inches) + ".zip";
    ASSERT_TRUE(ZipFiles(files, root + "/in" + name));
    EXPECT_EQ(Convert(name).nWritten, 1);
    EXPECT_EQ(GetLength(inches == 1 ? "a.fcm" : "a 2.fcm"), inches);
  }
  EXPECT_TRUE(options.pathScratch.DeleteFolder()) << "it is empty again";
}

TEST_F(FcmBatch, ArchivesInArchivesGiveTheirDesignsToo) {
  const auto zip = [this](const std::string& name, std::initializer_list<JOV_Path> content) {
    JOV_PathList files;
    for (const JOV_Path& file : content) files.Add(file);
    EXPECT_TRUE(ZipFiles(files, root + "/in/" + name));
    return JOV_Path(root + "/in/" + name);
  };
  // Each archive has to be packed before the next Draw, which writes over the same a.svg.
  const JOV_Path rose = zip("rose.zip", {Draw("a.svg", 1)});
  const JOV_Path tulip = zip("tulip.ZIP", {Draw("a.svg", 2)});
  JOV_Path broken(root + "/in/broken.zip");
  // 100 bytes cannot reach the end record that a ZIP file needs.
  broken.WriteFile(rose.ReadFile()->substr(0, 100), true);
  zip("SVGCuts.zip", {rose, tulip, broken, Draw("a.svg", 3)});
  for (int run = 0; run < 2; ++run) {
    const auto report = Convert("/SVGCuts.zip");
    EXPECT_EQ(report.nWritten, 3);
    ASSERT_EQ(report.vProblems.size(), 1);
    EXPECT_EQ(report.vProblems[0].name, "broken.zip");
  }
  EXPECT_THAT((std::array{GetLength("a.fcm"), GetLength("a 2.fcm"), GetLength("a 3.fcm")}),
              testing::UnorderedElementsAre(1, 2, 3));
  EXPECT_FALSE(JOV_Path(root + "/out/a 4.fcm").FileExists()) << "the second run replaced them";

  JOV_Path nested = rose;
  // The last but one is the outermost of five archives with rose.zip at the core, and is still
  // unpacked to the end. One more layer makes six, and then the innermost is reported instead of
  // opened.
  for (const char* name : {"2.zip", "3.zip", "4.zip", "SVGCuts 5.zip", "SVGCuts 6.zip"})
    nested = zip(name, {nested});
  EXPECT_EQ(Convert("/SVGCuts 5.zip").nWritten, 1);
  const auto report = Convert("/SVGCuts 6.zip");
  EXPECT_EQ(report.nWritten, 0);
  ASSERT_EQ(report.vProblems.size(), 1);
  EXPECT_EQ(report.vProblems[0].name, "rose.zip") << "too deep";
  EXPECT_TRUE(options.pathScratch.DeleteFolder()) << "it is empty again";
}

TEST_F(FcmBatch, WhatFailsIsListed) {
  JOV_PathList files;
  files.Add(Draw("blocked.svg", 1));
  ZipFiles(files, root + "/in/other.zip");
  // A folder stands where the file should go, so the drawing can be read and only writing it
  // fails.
  JOV_Path(root + "/out/blocked.fcm").CreateFolder();
  JOV_Path(root + "/in/bad.svg").WriteFile("rubbish", true);
  Draw("good.svg", 1);
  const auto report = Convert("");
  EXPECT_EQ(report.nWritten, 1);
  std::vector<std::string> names;
  for (const auto& problem : report.vProblems) names.push_back(problem.name.Std());
  EXPECT_THAT(names, testing::UnorderedElementsAre("other.zip", "blocked.svg", "bad.svg"));
}

}  // namespace
