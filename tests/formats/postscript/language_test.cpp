/*
 * Runs small PostScript programs, calculator functions and structured documents through the code
 * under test and compares what comes out. Interpreter programs run twice, once in a fresh machine
 * here and once in Ghostscript, and the two stacks are compared as text, so the first test needs a
 * gs command on the computer. The document tests build a file as a string, scan it whole or in
 * pieces, and check the pages, values and messages found. Those tests depend on byte positions in
 * their strings, so changing one character can shift what they expect.
 */
#include "formats/outside_renderer.h"
#include "formats/postscript/calculator.h"
#include "formats/postscript/dsc_scanner.h"
#include "formats/postscript/vm.h"
#include "support/fuzzer.h"

namespace {

// Turns all that is on the stack into one line of text, in any interpreter.
constexpr char kDescribe[] = R"ps(
/join { 2 copy length exch length add string dup 0 4 index putinterval
        dup 4 -1 roll length 4 -1 roll putinterval } bind def
/text { dup type /arraytype eq { ([) exch { text join ( ) join } forall (]) join }
      { dup type /realtype eq { 100 mul round cvi 20 string cvs (%) join }
      { dup type /stringtype eq { (<) exch { 16 2 string cvrs join } forall (>) join }
                                { 40 string cvs } ifelse } ifelse } ifelse } bind def
/describe { count array astore text } bind def
)ps";

// Each entry is a whole program and gives one line of output. Neighbouring strings without a comma
// between them are joined, so a lost comma would merge two programs into one.
constexpr const char* kPrograms[] = {
    "1 2 3 3 1 roll 3 -1 roll 2 copy 4 index exch count mark 7 8 counttomark 4 1 roll cleartomark",
    "3 4 add 3 4.0 add 7 2 div -7 2 idiv -7 2 mod -2.5 round 3.2 ceiling -2.5 truncate -3 abs",
    "90 sin 180 cos 0 -1 atan -1 0 atan 2 10 exp 100 log 2 sqrt 16#FF 1.5e2 -.5 +3",
    "0.1 -0.25 5. .5 007 -0 1.2 3e1 16#10 2.5[1]pop 12345.678901234567 (1.2.3) token",
    "1 1.0 eq (abc) /abc eq (abc) (abd) lt [1] [1] eq [1] dup eq 12 not 5 3 xor 1 3 bitshift",
    "(a\\(b\\\\\\101\\n(c)) <41 4> <~87cURz~> (abcdef) (cd) search (abc) (b) anchorsearch",
    "[1 2 3] dup 1 2 getinterval 0 9 put (abc) dup 1 (XY) putinterval (ab) 5 string copy /abc "
    "length",
    "1 2 2 packedarray aload pop 4 5 2 array astore (ab) {} forall << /k 6 >> {} forall",
    "5 dict begin 1 (a) def 2 (b) def (s) 3 def 1 load 2.0 load s currentdict /s undef /s where "
    "end",
    "/x 1 def 2 dict begin /x 2 store end x /p { add } bind def 1 dict begin /add {} def 1 2 p end",
    "0 1 3 {} for 1 -0.5 0 {} for 0 .1 .3 {} for 2 { { 1 exit 2 } loop 5 } repeat [1 2] { exit } "
    "forall",
    "{ 1 stop 2 } stopped { 1 } stopped { { stop } exec } stopped { 1 (a) add } stopped",
    "{ nowhere } stopped { 1 dict /k get } stopped 3 1 roll pop pop $error /errorname get",
    "(1 2 add) cvx exec (12 {a} b) token pop exch token 3 1 roll pop pop",
    "(42) cvi (2.5) cvr 123 9 string cvs 255 2 9 string cvrs {1} dup cvlit xcheck exch xcheck 1 "
    "type",
    "currentfile 3 string readstring xyz currentfile 2 string readhexstring 4 1 42 currentfile "
    "read !",
    "(87cUR~>) /ASCII85Decode filter 9 string readstring <02616263FE7880> /RunLengthDecode filter "
    "9 string readstring",
    "<800B6050220C0C8501> /LZWDecode filter 20 string readstring "
    "<789C4B4C4A0600024D0127> /FlateDecode filter 9 string readstring",
    "currentfile 0 (END) /SubFileDecode filter cvx exec 1 2 END 3",
    "1 2 matrix translate 2 3 [9 9 9 9 9 9] scale matrix concatmatrix dup matrix invertmatrix "
    "1 1 0.05 0.05 matrix scale itransform 1 0 90 matrix rotate dtransform",
    "newpath 1 1 moveto 2 2 scale 1 0 rlineto currentpoint 5 5 lineto closepath currentpoint "
    "pathbbox",
    "newpath 0 0 moveto 10 0 10 10 2 arcto 0 0 4 0 90 arc currentpoint 0 0 4 90 -90 arcn "
    "currentpoint",
    "newpath 0 0 moveto 4 0 lineto 1 2 3 4 5 6 curveto reversepath {/m} {/l} {/c} {/h} pathforall",
    "2 2 scale 1 1 moveto 2 3 lineto 1 2 3 4 5 6 curveto closepath false upath newpath dup xcheck "
    "exch uappend {2} {2} {6} {0} pathforall",
    "/Perceptual findcolorrendering exch pop /DefaultColorRendering /ColorRendering findresource "
    "type",
    "gsave 3 setlinewidth [1 2] 1 setdash currentlinewidth grestore 2 setlinecap currentlinecap",
    "4 setlinewidth save 2 setlinewidth gsave gsave restore currentlinewidth",
    "0.5 1 1 sethsbcolor currentrgbcolor 0.1 0.2 0.3 0.4 setcmykcolor currentcolor "
    "[/Indexed /DeviceRGB 1 <000000FF0000>] setcolorspace 1 setcolor currentcolor",
    "/x 1 def save /x 2 def /y 3 def currentdict /z known exch restore x /y where",
    "/d 1 dict def save d /k 1 put save d /k 2 put pop restore d /k known",
    "1 2\x92\x01 \x88\xFF\x86\x01\x02\x87\x01\x02 \x89\x21\x01\x03\x8E\x02"
    "ab \x8D\x01\x8A\x3F\x80\x01\x01 /ab\x92\x38",
    "/P 5 dict /ProcSet defineresource /P /ProcSet findresource eq /Q /ProcSet resourcestatus",
    "/Generic /Category findresource dup /Category get exch /ResourceForAll known",
    "1 /Courier findfont 10 scalefont setfont 0 0 moveto (a) show currentscreen setscreen 2",
};

TEST(PostScript, LeavesTheStackThatGhostscriptLeaves) {
  std::string all = kDescribe, ours;
  // The copy into a std::string lets the program be joined to the texts around it with plus signs.
  for (const std::string program : kPrograms) {
    // In Ghostscript all programs share one process, so save and restore keep the definitions of
    // one from reaching the next. The helpers are defined before the first save and therefore
    // outlast each restore. Describing packs the stack into one string and = prints it, which
    // leaves nothing on the stack that could make restore fail.
    all += "save /before exch def\n" + program + " describe = before restore\n";
    ObjectBuilder builder;
    JOV_PostscriptVM vm(builder);
    // Reals are described in rounded hundredths, so small differences in how two interpreters
    // print numbers don't count: 7 2 div leaves 3.5 and gives 350%.
    const std::string text = kDescribe + program + " describe";
    // The program runs as a file, not as a string, because entries with currentfile read their
    // data out of the text that follows them.
    EXPECT_NO_THROW(vm.Execute(vm.NewFile({.rest = text}).Executable())) << program;
    // An empty stack still adds a line. Otherwise one failing program would shift those after it
    // against the lines of Ghostscript.
    ours.append(vm.m_OperandStack.empty() ? "" : vm.Peek().GetText()) += "\n";
  }
  const JOV_Path file(MakeTestFolder() + "/programs.ps");
  ASSERT_TRUE(file.WriteFile(all, true));
  // With -q no banner gets into the compared text, -dBATCH ends the process after the file, and
  // -dNODISPLAY spares it an output device.
  EXPECT_EQ(ours, RunOutside("gs -q -dBATCH -dNODISPLAY " + file.GetPathText()));
}

TEST(PostScript, CalculatesForEachInputAndSurvivesBadPrograms) {
  // For 0.25 the doubled value 0.5 stays below on the stack, then 0.25 is not greater than 0.5 and
  // the second branch adds 0. For 1 the results are 2 and 1.
  const paint::Procedure tint = ps::MakeCalculator("{ dup 2 mul exch 0.5 gt {1} {0} ifelse }\n");
  EXPECT_EQ(tint(paint::Numbers{0.25}), (paint::Numbers{0.5, 0}));
  EXPECT_EQ(tint(paint::Numbers{1}), (paint::Numbers{2, 1}));
  // An unclosed procedure gives no function at all. One that parses but fails while running, as
  // add does with a single operand, gives a function with an empty result.
  EXPECT_FALSE(ps::MakeCalculator("{ never closed"));
  EXPECT_TRUE(ps::MakeCalculator("{ add }")(paint::Numbers{1}).empty());
}

TEST(Dsc, FindsValuesSectionsAndPages) {
  // Lines end in a bare carriage return here. The embedded document has its own %%Page and %%EOF,
  // which must not count, so the file has two pages and the second is the one labelled ii.
  const std::string file =
      "%!PS-Adobe-3.0 EPSF-3.0\r%%Title: Sign\r%%BoundingBox: (atend)\r%%DocumentPaperSizes: a4\r"
      "%%CMYKCustomColor: 0 1 1 0 (Shop Red)\r%%+ 1 0 0 0 (Sky)\r%%EndComments\r/a 1 def\r"
      "%%BeginSetup\rsetup\r%%EndSetup\r%%Page: i 1\rone\r%%BeginDocument: x\r%%Page: 9 9\r%%EOF\r"
      "%%EndDocument\r%%Page: (ii) 2\rtwo\r%%Trailer\r%%Pages: 2\r%%BoundingBox: 0 0 612 "
      "792\r%%EOF\r";
  const DscParser dsc = ReadDsc(file);
  EXPECT_TRUE(dsc.isEps);
  // Lines that are written anew end in CR LF, copied ones keep their bare CR. The page becomes
  // number 1 of its own file, and the box announced with (atend) is filled in from the trailer.
  EXPECT_EQ(DscExtractPage(dsc, file, 2),
            "%!PS-Adobe-3.0 EPSF-3.0\r\n/a 1 def\r%%BeginSetup\rsetup\r%%EndSetup\r%%Page: ii 1\r\n"
            "two\r%%Trailer\r\n%%BoundingBox: 0 0 612 792\r\n%%EOF\r\n");
  EXPECT_EQ(DscExtractPage(dsc, file, 3), "");
  // Sky stands on a %%+ line, so finding it shows that the list of colours goes on there. The size
  // 595 by 842 comes from the name a4 alone.
  for (const char* line :
       {"title Sign\n", "boundingbox 0 0 612 792\n", "media 0   (a4) 595 842 80 () ()\n",
        "default page media a4\n", "pages 2\n", "colour Sky CMYK 1 0 0 0\n"})
    EXPECT_THAT(DscWriteReport(dsc), testing::HasSubstr(line));
}

TEST(Dsc, AsksWhatIsDoubtfulInPiecesOfAnySize) {
  using Scanner = DscScanner;
  // The data block announces 9 bytes, just the length of %%Trailer, so that first trailer is data
  // and must be skipped. The prolog and font are still open when page 1 begins.
  const std::string file =
      "%!PS-Adobe-3.0 EPSF-3.0\r\n%%BoundingBox: 0.5 0.5 100.2 100.2\r\n%%Title: (One)\r\n"
      "%%Title: Two\r\n%%Odd\r\n%%Pages: atend\r\n%%BeginProlog\r\n%%BeginFont: x\r\n"
      "%%BeginData: 9 Binary Bytes\r\n%%Trailer\r\n%%Page: 1 1\r\n%%PageMedia: Legal\r\n"
      "%%Trailer\r\n%%Page: 2 2\r\n%%Page: 9 9\r\n%%Trailer\r\n%%Pages: 3\r\n%%EOF\r\n";
  // Pieces of one byte part each CR from its LF and each keyword from its value. 1000 takes the
  // whole file at once. The outcome must be the same.
  for (const size_t size : {1, 7, 1000}) {
    Scanner scanner;
    std::vector<Scanner::Question> asked;
    std::string told;
    scanner.m_OnQuery = [&](auto question, auto) {
      return asked.push_back(question), Scanner::kOk;
    };
    scanner.m_OnMessage = [&](const std::string& message) { told += message; };
    int code = 0;
    for (size_t at = 0; at < file.size(); at += size) code = scanner.Feed(file.substr(at, size));
    EXPECT_EQ(code, 900);
    const DscParser dsc = scanner.Finish();
    // The order is that of the file: the doubts about single lines come first, and those about the
    // page count and the EPS claim follow once the last lines are known.
    EXPECT_THAT(asked, testing::ElementsAre(Scanner::kRealBoundingBox, Scanner::kSecondValue,
                                            Scanner::kBareAtEnd, Scanner::kUnbalancedBlock,
                                            Scanner::kPageInTrailer, Scanner::kPageOutOfSequence,
                                            Scanner::kWrongPageCount, Scanner::kEpsWithManyPages));
    // %%Odd is the fifth line only if CR LF counts as one line end, even when the two arrive in
    // different pieces.
    EXPECT_THAT(told,
                testing::StartsWith("Unknown in Comments section at line 5:\n  %%Odd\nIgnoring"));
    // Fractions are rounded outwards so that nothing drawn is lost: 0.5 goes down to 0 and 100.2
    // up to 101.
    EXPECT_EQ(dsc.boundingBox, DscParser::Box(0, 0, 101, 101));
    EXPECT_EQ(dsc.title, "One");
    ASSERT_EQ(dsc.pages.size(), 2);
    // Since the answer was to go on, the trailer before page 2 becomes part of page 1. Page 9 is
    // out of order and starts no page of its own.
    EXPECT_EQ(dsc.pages[0].range.In(file), "%%Page: 1 1\r\n%%PageMedia: Legal\r\n%%Trailer\r\n");
    EXPECT_EQ(dsc.media.at(0).height, 1008);
  }
  Scanner unasked, stopped;
  // Without a handler for questions, the box with fractions is not taken. With one that answers
  // kStop, scanning ends as if the file had no structure.
  unasked.Feed(file);
  EXPECT_FALSE(unasked.Finish().boundingBox);
  stopped.m_OnQuery = [](auto, auto) { return Scanner::kStop; };
  EXPECT_EQ(stopped.Feed(file), Scanner::kNotDsc);
  EXPECT_EQ(Scanner().Feed("%!\n"), Scanner::kNotDsc);

  Fuzzer fuzzer;
  for (int run = 0; run < 2000; ++run) {
    const std::string damaged = fuzzer.Next(file);
    const DscParser dsc = ReadDsc(damaged);
    // However damaged the file is, page 1 can be extracted exactly when the scanner lists at least
    // one page.
    ASSERT_EQ(DscExtractPage(dsc, damaged, 1).empty(), dsc.pages.empty()) << DscWriteReport(dsc);
  }
}

TEST(Dsc, TellsWhatLiesBetweenSections) {
  DscScanner scanner;
  std::string told;
  scanner.m_OnMessage = [&](const std::string& message) { told += message; };
  scanner.Feed(
      "%!PS-Adobe-3.0\n%%HiResBoundingBox: 0 0 1.5 2\n%%BeginSetup\n%%EndSetup\n%%Odd\n"
      "%%Page: 1 1\n%%PageBoundingBox: (atend)\n");
  const DscParser dsc = scanner.Finish();
  // The text is compared after Finish, so it holds what either call told. The warning about the
  // gap comes after the messages on single lines.
  EXPECT_EQ(told,
            "Unknown in pre-Page section at line 5:\n  %%Odd\n"
            "Unknown in Page section at line 7:\n  %%PageBoundingBox: (atend)\n"
            "Warning: code included between setup and first page\n");
  // The setup section is stretched up to the first page, so the stray line between them belongs to
  // a section.
  EXPECT_EQ(dsc.sections[dsc.kSetup].end, dsc.pages.at(0).range.begin);
  EXPECT_THAT(DscWriteReport(dsc),
              testing::HasSubstr("hiresboundingbox 0.000000 0.000000 1.500000 2.000000\n"));
}

TEST(Dsc, PlatesArePages) {
  std::string file =
      "%!PS-Adobe-3.0 EPSF-3.0\n%%PlateFile: (Shop Red) EPS #100 16\n%%CyanPlate: sign.c\nall "
      "inks\n";
  // The comment places the plate at offset 100 with 16 bytes. The spaces fill up to 100, and the
  // text added next is 16 bytes long.
  file.resize(100, ' ');
  file += "%!PS\n%%Page: 1 1";
  const DscParser dsc = ReadDsc(file);
  ASSERT_EQ(dsc.pages.size(), 3);
  // The composite comes first and the plates follow in the order of their comments, so plate 1 is
  // page 3. Its content lies in another file.
  EXPECT_EQ(dsc.pages[0].label + dsc.pages[1].label + dsc.pages[2].label, "CompositeShop RedCyan");
  EXPECT_EQ(DscExtractPage(dsc, file, 1), file.substr(0, 100));
  EXPECT_EQ(DscExtractPage(dsc, file, 2), file.substr(100));
  EXPECT_EQ(dsc.plates[1].fileName, "sign.c");
}

TEST(Dsc, FindsTheProgramInItsWrappers) {
  using namespace std::string_literals;
  // The header takes 12 bytes and 20 zeros follow, so the program starts at 32, the offset it
  // names. Its length is 4, which leaves the preview out. The s suffix keeps the zero bytes in the
  // string.
  const std::string dos =
      "\xC5\xD0\xD3\xC6\x20\0\0\0\4\0\0\0"s + std::string(20, '\0') + "%!PSpreview";
  std::string mac(128, '\0');
  // The 4 at position 86 is the last byte of the data fork's length, so what follows the four
  // bytes after the header is left out.
  mac.replace(65, 4, "EPSF")[86] = 4;
  for (const std::string& file : {dos, mac + "%!PSfork", "\x04%!PS"s, "\x1B%-12345X@PJL\n%!PS"s})
    EXPECT_EQ(FindPostScript(file), "%!PS");
  // Cut off at 20 bytes, the header points to a place beyond the end, which gives an empty result.
  EXPECT_EQ(FindPostScript(dos.substr(0, 20)), "");
}

}  // namespace
