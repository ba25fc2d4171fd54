// Small files that are made to take the program's stack, time or memory.

#include <algorithm>
#include <ctime>
#include <random>

#include <gtest/gtest.h>
#include <zlib.h>

#include "document/data.h"
#include "document/objects/root.h"
#include "document/pages/page.h"
#include "formats/format_table.h"
#include "formats/gzip.h"
#include "formats/object_builder.h"
#include "formats/pdf/made_pdf.h"
#include "foundation/binary/base64.h"
#include "foundation/limits.h"
#include "geometry/units.h"
#include "project/project_file.h"

namespace {

using std::string, std::to_string;

string Repeat(const string& piece, size_t count) {
  string all = piece;
  while (all.size() < piece.size() * count) all += all;
  return all.substr(0, piece.size() * count);
}

string BigEndian(uint32_t n) { return {char(n >> 24), char(n >> 16), char(n >> 8), char(n)}; }

/// Of two colours, and all in the first.
string Png(uint32_t side) {
  const auto chunk = [](const string& body) {
    const auto* bytes = reinterpret_cast<const Bytef*>(body.data());
    return BigEndian(body.size() - 4) + body + BigEndian(crc32(0, bytes, body.size()));
  };
  return "\x89PNG\r\n\x1A\n" +
         chunk("IHDR" + BigEndian(side) + BigEndian(side) + string{1, 3, 0, 0, 0}) +
         chunk("PLTE123456") + chunk("IDAT" + Deflate(string((1 + (side + 7) / 8) * side, 0))) +
         chunk("IEND");
}

/// 128 bytes for every two, and that twice over.
string Bomb(const string& keys) {
  return Stream(keys + "/Filter[/FlateDecode/RunLengthDecode/RunLengthDecode]",
                Deflate(string(1 << 20, '\x81')));
}

/// The first stream holds the catalogue, and is found through a stream of references.
string PackedPdf(const string& objects, const string& references = "") {
  const string file = "%PDF-1.5\n1 0 obj\n" + objects + "\nendobj\n";
  const string table = string(5, 0) + '\1' + BigEndian(9) + '\2' + BigEndian(1);
  return file + "3 0 obj\n" +
         (references.empty() ? Stream("/Type/XRef/Root 2 0 R/Size 3/W[1 4 0]", table)
                             : references) +
         "\nendobj\nstartxref\n" + to_string(file.size()) + "\n%%EOF\n";
}
const string kPacked = "/Type/ObjStm/N 1/First 4";

string PdfOfFormsInForms() {
  std::vector<string> forms;
  for (int next = 6; next < 20; ++next)
    forms.push_back(Stream("/Subtype/Form/Resources<</XObject<</F " + to_string(next) + " 0 R>>>>",
                           Repeat("/F Do ", 10)));
  return MakePdf("/F Do", "/XObject<</F 5 0 R>>", forms);
}

string PdfOfCalculators() {
  string content, spaces;
  for (int i = 0; i < 100; ++i) {
    content += "/C" + to_string(i) + " cs 1 sc 0 0 9 9 re f ";
    spaces += "/C" + to_string(i) + "[/Separation/a/DeviceGray 5 0 R]";
  }
  return MakePdf(content, "/ColorSpace<<" + spaces + ">>",
                 {Stream("/FunctionType 4/Domain[0 1]/Range[0 1]", "{50000000 string pop}")});
}

/// Of noise, which no project can pack, and stored there each time.
string PdfOfOnePicture() {
  string noise(300 * 300 * 3, 0);
  std::ranges::generate(noise,
                        [random = std::minstd_rand()]() mutable { return char(random() >> 8); });
  return MakePdf(
      Repeat("/P Do ", 10'000), "/XObject<</P 5 0 R>>",
      {Stream("/Subtype/Image/Width 300/Height 300/BitsPerComponent 8/ColorSpace/DeviceRGB",
              noise)});
}

string Eps(const string& program) { return "%!PS-Adobe-3.0 EPSF-3.0\n" + program + "\n"; }
string Svg(const string& body) { return "<svg>" + body + "</svg>"; }

/// Ten to the power of `levels` times.
string Used(const string& element, int levels) {
  string groups = "<g id='a0'>" + element + "</g>";
  for (int i = 0; i < levels; ++i)
    groups += "<g id='a" + to_string(i + 1) + "'>" +
              Repeat("<use href='#a" + to_string(i) + "'/>", 10) + "</g>";
  return "<defs>" + groups + "</defs><use href='#a" + to_string(levels) + "'/>";
}

string Project(const string& objects) {
  return "<xml version='1.0'><kelvo version_major='5' version_minor='8'><vekt5_data><pages>"
         "<page id='3'><objects>" +
         objects + "</objects></page></pages></vekt5_data></kelvo></xml>";
}

/// A square, or with more corners a tangle.
string Shape(const string& attributes, const string& attachment = "", int moreCorners = 0) {
  string points = "Mp:0,0 Lp:2000,0 Lp:2000,2000 Lp:0,2000";
  for (int i = 0; i < moreCorners; ++i)
    points += " Lp:" + to_string(i * 7919 % 1999) + ',' + to_string(i * 1009 % 1997);
  return "<shape " + attributes + "><path_list><pth i='1' t='u' s='1' pts='" + points +
         " Lp:0,0 Z;'/></path_list>" + attachment + "</shape>";
}

string ProjectOfPictures() {
  string pictures;
  for (int i = 0; i < 100; ++i)
    pictures += "<image img_data='" + Base64Encode(Png(2000 + i)) + "'/>";
  return Project(pictures);
}

enum End {
  kRefused,  // by a limit that it soon reaches
  kStopped,  // by a budget that is smaller than the program's, to keep the test short
  kDone,
};

struct Kind {
  const char* name;
  const char* ending;
  string (*make)();
  End end;
  const char* exportedAs = nullptr;
};

// clang-format off
const Kind kKinds[] = {
    {"NestedDictionaries", "pdf", [] { return MakePdf("", Repeat("/a<<", 100'000)); }, kRefused},
    {"PackedBesideThePage", "pdf", [] {
       return MakePdf("", "", {Stream("", "%AI12_CompressedData" + Deflate(string(300 << 20, ' ')))},
                      "/PieceInfo<</Illustrator<</Private<</AIPrivateData1 5 0 R>>>>>>"); }, kRefused},
    {"NestedInContents", "pdf", [] { return MakePdf(Repeat("<</a", 100'000)); }, kRefused},
    {"NestedInPackedObjects", "pdf",
     [] { return PackedPdf(Stream(kPacked, "2 0 " + Repeat("<</a", 100'000))); }, kRefused},
    {"PackedObjectsBomb", "pdf", [] { return PackedPdf(Bomb(kPacked)); }, kStopped},
    {"ReferencesBomb", "pdf",
     [] { return PackedPdf("1", Bomb("/Type/XRef/Root 2 0 R/Size 2/W[1 2 1]")); }, kStopped},
    {"HugeArray", "pdf", [] { return MakePdf('[' + Repeat("/a", 5'000'000)); }, kStopped},
    {"FormsInForms", "pdf", PdfOfFormsInForms, kStopped},
    {"Calculators", "pdf", PdfOfCalculators, kStopped},
    {"OnePictureOften", "pdf", PdfOfOnePicture, kRefused},
    {"Scanning", "eps", [] { return Eps("/f 9000000 string /ReusableStreamDecode filter def "
                                        "{f 0 setfileposition f (a) readhexstring clear} loop"); },
     kStopped},
    {"FailedSearches", "eps", [] { return Eps("90000 {1} repeat {{counttomark} stopped pop} loop"); },
     kStopped},
    {"Rolling", "eps", [] { return Eps("90000 {1} repeat {90000 1 roll} loop"); }, kStopped},
    {"Dashes", "eps",
     [] { return Eps("[0.02] 0 setdash 20000 {0 0 moveto 500 500 lineto stroke} repeat"); }, kRefused},
    {"Selectors", "svgz", [] { return Gzip(Svg("<style>" + Repeat("a,", 5'000'000) + "a{}</style>")); },
     kStopped},
    {"LongNameUsedOften", "svg",
     [] { return Svg(Used("<rect width='1' height='1' id='" + string(50'000, 'n') + "'/>", 5)); },
     kStopped},
    {"BlockInEveryCell", "dxf", [] {
       const string name = string(20'000, 'A') + '\n';
       return "0\nSECTION\n2\nBLOCKS\n0\nBLOCK\n2\n" + name + "0\nLINE\n11\n5\n0\nENDBLK\n0\nENDSEC\n"
              "0\nSECTION\n2\nENTITIES\n0\nINSERT\n2\n" + name + "70\n999\n71\n999\n44\n9\n45\n9\n"
              "0\nENDSEC\n0\nEOF\n"; }, kStopped},
    {"EndsInAHeap", "dxf", []() -> string {
       return "0\nSECTION\n2\nBLOCKS\n0\nBLOCK\n2\nA\n0\nLINE\n11\n5\n0\nENDBLK\n0\nENDSEC\n"
              "0\nSECTION\n2\nENTITIES\n0\nINSERT\n2\nA\n70\n70\n71\n70\n44\n1e-9\n45\n1e-9\n"
              "0\nENDSEC\n0\nEOF\n"; }, kRefused},
    {"Pixels", "png", [] { return Png(16384); }, kRefused},
    {"ManyPictures", "mlu5", ProjectOfPictures, kStopped},
    {"WideShadow", "mlu5", [] { return Project(Shape("style='shadow' shadow_size='1e9'")); }, kDone},
    {"ShadowOfATangle", "mlu5",
     [] { return Project(Shape("style='shadow' shadow_size='1'", "", 9000)); }, kStopped},
    {"LinesInATangle", "mlu5", [] { return Project(Shape("", "<linefill s='0.1'/>", 9000)); },
     kDone},
    {"WidePage", "svg", [] { return Svg("<clipPath id='c'><rect width='9e7' height='5'/></clipPath>"
                                        "<rect clip-path='url(#c)' width='1e8' height='9'/>"); },
     kRefused, "eps"},
    {"MasksInMasks", "svg", [] {
       return Svg("<mask id='m'><rect width='3000' height='3000' fill='#eee' stroke='red'/></mask>" +
                  Repeat("<g mask='url(#m)'>", 60) + "<rect width='3000' height='3000'/>" +
                  Repeat("</g>", 60)); }, kRefused, "png"},
    {"PaintedOver", "svg", [] { return Svg(Used("<rect width='3000' height='3000' opacity='.5'/>", 3)); },
     kStopped, "png"},
    {"OneTangledOutline", "eps",
     [] { return Eps("0 0 moveto 200000 {rand 500 mod rand 500 mod lineto} repeat fill"); },
     kRefused, "png"},
    {"OneTangledStroke", "eps",
     [] { return Eps("0 0 moveto 50000 {rand 500 mod rand 500 mod lineto} repeat stroke"); },
     kRefused, "png"},
    {"TangleInAThumbnail", "eps",
     [] { return Eps("0 0 moveto 50000 {rand 500 mod rand 500 mod lineto} repeat stroke"); },
     kDone, "fcm"},
    {"FarCurves", "svg", [] { return Svg("<path d='M0 0" + Repeat("C1e8 0 0 1e8 0 0", 2000) + "'/>"); },
     kStopped, "plt"},
    {"FarStrokes", "svg", [] {
       return Svg("<path stroke='#000' d='M0 0" + Repeat("C1e8 0 0 1e8 0 0", 50'000) + "'/>"); },
     kRefused, "png"},
    {"HugeRings", "svg", [] {
       string rings;
       for (int i = 0; i < 20; ++i) {
         const string r = to_string(1'000'000 - 100 * i), arc = 'A' + r + ' ' + r + " 0 1 0 ";
         rings += 'M' + r + " 0" + arc + '-' + r + " 0" + arc + r + " 0z";
       }
       return Svg("<path d='" + rings + "'/>"); }, kDone, "mlu5"},
};
// clang-format on

class HostileFile : public testing::TestWithParam<Kind> {};

TEST_P(HostileFile, Ends) {
  const Kind& kind = GetParam();
  const string bytes = kind.make();
  const JOV_Path path(string("file.") + kind.ending);
  ImportResult result;
  bool isWritten = false;
  const auto convert = [&] {
    result = FindImportFormat(path, bytes)->makeImporter()->ImportBuffer(bytes, {}, path);
    if (result.failure == ImportFailure::kTooLarge) return limits::Refuse();
    ASSERT_TRUE(result.object) << result.GetMessage().GetString();
    if (!kind.exportedAs) return;
    JOV_VektObjectRoot page;
    const JOV_Rect<double> box = page.AddChild(std::move(result.object))->GetBounds();
    JOV_VektExportOptions options{.fPageWidth = box.right / kDocumentUnitsPerInch,
                                  .fPageHeight = box.bottom / kDocumentUnitsPerInch};
    options.picture = {.resolution = 96, .crop = true};
    isWritten = FindExportFormat(JOV_Path(string("file.") + kind.exportedAs))
                    ->makeExporter()
                    ->ExportToMemory(page, options)
                    .has_value();
  };
  // In the processor's time, of which a busy machine takes no more.
  const std::clock_t start = std::clock();
  const limits::Outcome outcome =
      limits::Run(kind.end == kStopped ? limits::Budget{.seconds = 0.3, .bytes = 100 << 20}
                                       : limits::Budget{.bytes = UINT64_MAX},
                  convert);
  EXPECT_LT(double(std::clock() - start) / CLOCKS_PER_SEC, 20);
  EXPECT_EQ(outcome, kind.end == kDone ? limits::Outcome::kDone : limits::Outcome::kExceeded);
  EXPECT_EQ(isWritten, kind.end == kDone && kind.exportedAs);
}

INSTANTIATE_TEST_SUITE_P(, HostileFile, testing::ValuesIn(kKinds),
                         [](const auto& info) { return info.param.name; });

TEST(HostileProject, OpensWithoutWhatWouldMultiplyBeyondMeasure) {
  const string file = Project(Repeat(Shape("stroke_sz='2' stroke_d1='0.1' stroke_g1='0.1'"), 30));
  JOV_VektData data;
  JOV_VektDravoReader reader;
  ASSERT_TRUE(reader.ReadMemory(file, {}, data));
  const auto& shapes = data.GetPage(0)->GetRoot().GetChildren();
  ASSERT_EQ(shapes.size(), 30u);
  EXPECT_TRUE(shapes.front()->GetDashSettings());
  EXPECT_FALSE(shapes.back()->GetDashSettings());
  EXPECT_GT(reader.GetContext().damagedObjects, 0);
}

TEST(HostileDrawing, IsRefusedAsSoonAsItsOutlinesWeighTooMuch) {
  ObjectBuilder builder;
  for (int i = 0; i < 1'100'000 && !builder.IsStopped(); ++i) builder.MoveTo({});
  EXPECT_TRUE(builder.IsStopped());
}

TEST(Budget, MeasuresMemoryAndHearsCancelFromTheRunAround) {
  std::vector<string> hoard;
  EXPECT_EQ(limits::Run({.bytes = 64 << 20},
                        [&] {
                          for (; hoard.size() < 2000; limits::Check())
                            hoard.emplace_back(1 << 20, 'x');
                        }),
            limits::Outcome::kExceeded);
  EXPECT_TRUE(limits::Step(UINT32_MAX)) << "outside a run";

  limits::Outcome inner = limits::Outcome::kDone;
  limits::Run({.cancel = Cancel([] { return true; })},
              [&] { inner = limits::Run({}, [] { limits::Check(); }); });
  EXPECT_EQ(inner, limits::Outcome::kCancelled);
}

TEST(Budget, IsntSpentOnWhatIsDoneBesideTheRun) {
  const auto work = [] {
    EXPECT_TRUE(limits::RunBeside({}, [] { limits::Check(); }));
    EXPECT_FALSE(limits::RunBeside({.seconds = 0.2}, [] {
      while (true) limits::Check();
    }));
    limits::CheckRoom(1 << 20);
  };
  EXPECT_EQ(limits::Run({.seconds = 0.1}, work), limits::Outcome::kDone);
}

}  // namespace
