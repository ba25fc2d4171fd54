/*
 * Drawings are written as short lines of group codes and values, turned into DXF text by MakeDxf
 * and read by Read. The tests then measure what came in: cut length, boxes, closed paths, and the
 * flags for gaps and notes. Coordinates are in millimetres with y up, while the objects have
 * document units with y down, so expected heights are negative. A code that is left out counts as
 * zero, which keeps the entities short.
 */
#include "formats/drawings.h"
#include "formats/dxf/dxf_importer.h"
#include "formats/dxf/dxf_reader.h"
#include "geometry/plane.h"
#include "support/fuzzer.h"

namespace {

using namespace std::string_literals;

/// Codes and values, with blanks for line ends.
std::string MakeDxf(const std::string& entities, const std::string& blocks = "", int units = 4) {
  // Blanks become line ends, so no value may hold one, and two in a row make an empty line. The
  // blocks need a blank at their end, as the next section follows at once; the entities need none.
  // Layers are passed in with the blocks.
  std::string text = "0 SECTION 2 HEADER 9 $INSUNITS 70 " + std::to_string(units) +
                     " 0 ENDSEC 0 SECTION 2 BLOCKS " + blocks + "0 ENDSEC 0 SECTION 2 ENTITIES " +
                     entities + " 0 ENDSEC 0 EOF ";
  std::ranges::replace(text, ' ', '\n');
  return text;
}

ImportResult Read(const std::string& bytes) {
  return JOV_VektObjectImporterDxf().ImportBuffer(bytes, {.flags = kKeepCoordinates});
}

// Layer Off has a negative colour and layer Ice is frozen. Hidden objects are kept, so nothing
// counts as missing.
TEST(DxfImport, LayersThatAreOffOrFrozenComeInHidden) {
  const ImportResult result =
      Read(MakeDxf("0 LINE 8 On 11 1 0 LINE 8 OFF 10 1 11 3 0 LINE 8 Off 10 3 11 3 21 3 "
                   "0 INSERT 8 Off 2 A 20 9 0 INSERT 8 Ice 2 A 20 19",
                   "0 LAYER 2 Off 62 -7 0 LAYER 2 Ice 70 1 "
                   "0 BLOCK 2 A 0 LINE 8 0 21 4 0 LINE 8 On 11 8 0 ENDBLK "));
  EXPECT_TRUE(result.IsWhole());
  // The first line gives 1. Of the block inserted on Off, the line on layer 0 goes by the insert's
  // layer and is hidden, while the one on layer On gives 8. The same block inserted on the frozen
  // layer gives nothing, or the sum would be 17.
  EXPECT_NEAR(GetCutLength(result), (1 + 8) * kMillimeter, 1e-6);
  // The lines on OFF and Off meet at (3, 0) and become one path, so case doesn't part layers. The
  // name is spelled as the first line has it.
  const JOV_VektObject& off = *result.object->GetChildren().back();
  EXPECT_EQ(off.GetName(), "OFF");
  EXPECT_EQ(off.GetPathCount(), 1u);
}

// Code 290 with 0 marks a layer that isn't plotted. Beside a plotted line of 1 mm the guide of 9
// mm is hidden; alone it is shown, as the drawing would be empty otherwise.
TEST(DxfImport, LayersThatAreNeverPlottedComeInHiddenUnlessTheyAreAll) {
  const std::string guides = "0 LAYER 2 Guides 290 0 0 LAYER 2 Cut 290 1 ";
  const std::string line = "0 LINE 8 Guides 11 9";
  EXPECT_NEAR(GetCutLength(Read(MakeDxf(line + " 0 LINE 8 Cut 11 1", guides))), kMillimeter, 1e-6);
  EXPECT_NEAR(GetCutLength(Read(MakeDxf(line, guides))), 9 * kMillimeter, 1e-6);
}

// A has its base at (1, 0), so its line runs from 0 to 2 when inserted. B inserts A at x = 10 with
// double width, from 10 to 14, and then itself, which must end without endless recursion.
const std::string kBlocks =
    "0 BLOCK 2 A 10 1 20 0 0 LINE 10 1 20 0 11 3 21 0 0 ENDBLK "
    "0 BLOCK 2 B 0 INSERT 2 A 10 10 20 0 41 2 0 INSERT 2 B 0 ENDBLK ";
// A quarter of a circle of radius 500 around the origin, as a spline of degree 2. The middle
// weight, the cosine of 45 degrees, makes it exact; without weights it would bulge outwards.
const std::string kQuarter =
    "0 SPLINE 71 2 40 0 40 0 40 0 40 1 40 1 40 1 41 1 41 0.70710678119 41 1 "
    "10 500 20 0 10 500 20 500 10 0 20 500";

// Some of the boxes, worked out. A bulge of 1 is a half circle, so ends 4 apart reach 2 further,
// from 9 to 11. The arc with 230 -1 is mirrored, and its centre moves from 5 to -5. B turned by 90
// degrees and moved up by 5 spans 10 + 5 to 14 + 5. Three columns 10 apart of a line of 2 reach
// 22.
TEST(DxfImport, DrawsEntitiesWhereTheyBelong) {
  struct {
    std::string entities;
    JOV_Rect<double> box;  // millimetres, y up: left, bottom, right, top
    bool isClosed;
  } cases[] = {
      {"0 CIRCLE 10 5 20 1 40 2", {3, -1, 7, 3}, true},
      {"0 ARC 10 5 20 0 40 2 50 270 51 90 230 -1", {-7, -2, -5, 2}, false},
      {"0 ARC 40 2 50 0 51 0", {-2, -2, 2, 2}, true},
      {"0 ELLIPSE 11 0 21 4 40 0.5 41 0 42 3.14159265", {-2, -4, 0, 4}, false},
      {"0 LWPOLYLINE 70 129 10 0 20 0 10 9 20 0 42 1 10 9 20 4 10 0 20 4 42 1",
       {-2, 0, 11, 4},
       true},
      {"0 POLYLINE 70 0 0 VERTEX 10 0 20 0 42 -1 0 VERTEX 10 4 20 0 0 SEQEND", {0, 0, 4, 2}, false},
      {"0 LINE 11 9 0 LINE 11 9 21 9 0 LINE 10 9 11 9 21 9", {0, 0, 9, 9}, true},
      {"0 INSERT 2 B 10 0 20 5 50 90", {0, 15, 0, 19}, false},
      {"0 INSERT 2 A 70 3 71 2 44 10 45 5", {0, 0, 22, 5}, false},
      {"0 SPLINE 71 3 11 0 21 0 11 5 21 5 11 10 21 0", {0, 0, 10, 5}, false},
      {"0 SPLINE 70 1 71 3 11 8 21 8 11 -8 21 8 11 -8 21 -8 11 8 21 -8", {-11, -11, 11, 11}, true},
      {"0 SPLINE 70 1 71 3 11 8 21 8 11 -8 21 8 11 -8 21 -8 11 8 21 -8 11 8 21 7.9999999",
       {-11, -11, 11, 11},
       true},
  };
  for (const auto& [entities, box, isClosed] : cases) {
    SCOPED_TRACE(entities);
    const ImportResult result = Read(MakeDxf(entities, kBlocks));
    ASSERT_TRUE(result.object);
    // Block B holds itself.
    EXPECT_EQ(result.gaps, entities.find("INSERT 2 B") == entities.npos ? 0u : kGapParts);
    constexpr double k = kMillimeter;
    // The second number of a case is the lower edge but sits in the field called top. Turning y
    // over swaps the two: 15 to 19 become -19 to -15.
    ExpectBox(result.object.get(), {box.left * k, -box.bottom * k, box.right * k, -box.top * k});
    EXPECT_EQ(GetLeaves(result).at(0)->GetOwnPaths().GetPath(0)->IsClosed(), isClosed);
  }
}

// Widths at the start and end of a stretch count as a line width if they are the same everywhere.
// One stretch that tapers or has no width is enough to fall back to the plain stroke of 1, without
// a note.
TEST(DxfImport, PolylinesHaveTheirWidthUnlessTheyTaper) {
  const std::pair<std::string, double> cases[] = {
      {"0 LWPOLYLINE 43 5 10 0 20 0 10 9 20 0", 5},
      {"0 LWPOLYLINE 10 0 20 0 40 5 41 5 10 9 20 0", 5},
      {"0 LWPOLYLINE 10 0 20 0 40 5 41 0 10 9 20 0", 0},
      {"0 LWPOLYLINE 10 0 20 0 40 5 41 5 10 9 20 0 10 9 20 9", 0},
      {"0 POLYLINE 40 5 41 5 0 VERTEX 0 VERTEX 10 9 0 SEQEND", 5},
      {"0 POLYLINE 0 VERTEX 40 5 41 0 0 VERTEX 10 9 0 SEQEND", 0},
  };
  for (const auto& [entity, width] : cases) {
    SCOPED_TRACE(entity);
    const ImportResult result = Read(MakeDxf(entity));
    EXPECT_NEAR(GetLeaves(result).at(0)->GetAppearance().strokeWidth,
                width > 0 ? width * kMillimeter : 1, 1e-6);
    EXPECT_EQ(result.notes, width > 0 ? kNoteThickLines : 0u);
  }
}

// The number of open paths tells what was joined: none if the corners closed, one for each line if
// nothing did.
TEST(DxfImport, JoinsLooseCornersButNoSlits) {
  const auto countOpen = [](const std::string& entities) {
    const ImportResult result = Read(MakeDxf(entities));
    size_t open = 0;
    for (const JOV_VektObject* leaf : GetLeaves(result))
      for (const auto& path : leaf->GetOwnPaths().GetPaths()) open += !path->IsClosed();
    return open;
  };
  const std::string corner = "0 LINE 11 100 0 LINE 10 100 20 0.1 11 100 21 100 ";
  // Both loose corners are 0.1 mm apart, little beside lines of 100 mm, so the triangle closes.
  EXPECT_EQ(countOpen(corner + "0 LINE 10 0 20 0 11 99.9 21 100"), 0u);
  // Now two ends lie 0.1 mm from the corner at (100, 0), one above and one below. It isn't clear
  // which belongs to it, so all three lines stay open.
  EXPECT_EQ(countOpen(corner + "0 LINE 10 100 20 -0.1 11 100 21 -50"), 3u);
  std::string slits = "0 LINE 21 200";
  for (int i = 1; i < 20; ++i) {
    const std::string x = std::to_string(i * 0.15);
    slits += " 0 LINE 10 " + x + " 11 " + x + " 21 200";
  }
  EXPECT_EQ(countOpen(slits), 20u);
  // The same gap of 0.1 mm is too much for lines of 2 mm, so the length of the lines counts, too.
  EXPECT_EQ(countOpen("0 LINE 11 2 0 LINE 10 2 20 0.1 11 2 21 2"), 2u);
}

// Four lines on one layer, spelled in three ways, make a closed square. The fold is its diagonal
// and ends at two of its corners, yet stays a line of two nodes.
TEST(DxfImport, CutsAndFoldsStayApartWhereTheyMeet) {
  const ImportResult card =
      Read(MakeDxf("0 LINE 8 Cut 11 9 0 LINE 8 CUT 10 9 11 9 21 9 0 LINE 8 Fold 11 9 21 9 "
                   "0 LINE 8 cut 10 9 20 9 11 0 21 9 0 LINE 8 Cut 20 9"));
  const std::vector<JOV_VektObject*> lines = GetLeaves(card);
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_TRUE(lines[0]->GetOwnPaths().GetPath(0)->IsClosed());
  EXPECT_EQ(lines[1]->GetNodeCount(), 2u);
}

TEST(DxfImport, ASquareWithEveryLineTwiceIsOneOutline) {
  std::string square;
  for (const char* line : {"11 3", "10 3 11 3 21 3", "10 3 20 3 21 3", "20 3"})
    square += " 0 LINE "s + line + " 0 LINE " + line;
  // Each piece was added with a blank in front. The first one has to go, or the entities would
  // start with an empty line.
  const ImportResult result = Read(MakeDxf(square.substr(1)));
  // Four sides of 3 mm, where cutting the doubled lines would give 24.
  EXPECT_NEAR(GetCutLength(result), 12 * kMillimeter, 1e-6);
  ASSERT_EQ(GetLeaves(result).size(), 1u);
  EXPECT_TRUE(GetLeaves(result)[0]->GetOwnPaths().GetPath(0)->IsClosed());
}

TEST(DxfImport, LargeArcsAndWeightedSplinesStayOnTheirCircle) {
  for (const std::string& entity : {kQuarter, "0 ARC 40 500 50 0 51 90"s}) {
    const ImportResult result = Read(MakeDxf(entity));
    ExpectBox(result.object.get(), {0, -500 * kMillimeter, 500 * kMillimeter, 0});
    // The centre is the origin, so the length of a point is its distance from the centre. The box
    // alone would not notice a curve that is flat between its ends.
    for (const auto point : result.object->GetOwnPaths().GetPath(0)->BuildFlattenedNodes(20))
      ASSERT_NEAR(Length(point) / kMillimeter, 500, 0.01) << entity;
  }
}

TEST(DxfImport, KnowsUnitsAndBinaryFiles) {
  // Units that are not given (0) or not known (99) count as millimetres.
  for (const auto& [code, millimetres] :
       {std::pair{0, 1.0}, {1, 25.4}, {6, 1000}, {14, 100}, {99, 1}})
    ExpectBox(Read(MakeDxf("0 LINE 11 1", "", code)).object.get(),
              {0, 0, millimetres * kMillimeter, 0});
  // Declared metres are meant only in drawings of up to 10 m.
  for (const auto& [length, millimetres] : {std::pair(10, 10'000), {11, 11}}) {
    const ImportResult result = Read(MakeDxf("0 LINE 11 " + std::to_string(length), "", 6));
    ExpectBox(result.object.get(), {0, 0, millimetres * kMillimeter, 0});
    EXPECT_EQ(result.notes, length > 10 ? kNoteMillimeters : 0u);
  }
  // The hidden line is 99 m long. If it counted for the size, the metres would be doubted and a
  // note given.
  const std::string frame = " 0 LINE 8 Off 21 99", off = "0 LAYER 2 Off 62 -7 ";
  EXPECT_EQ(Read(MakeDxf("0 LINE 11 1" + frame, off, 6)).notes, 0u) << "a frame that isn't seen";
  // Nor are inches in one that no material holds.
  for (const double height : {63, 65}) {
    const ImportResult result = Read(MakeDxf("0 LINE 11 184 21 " + std::to_string(height), "", 1));
    EXPECT_EQ(result.notes, height > 64 ? kNoteMillimeters : 0u);
    EXPECT_NEAR(result.object->GetBounds().Width(), 184 * (height > 64 ? kMillimeter : 96), 0.01);
  }
  ExpectBox(Read("\r\n" + MakeDxf("0 LINE 11 1")).object.get(), {0, 0, kMillimeter, 0});
  // Whichever line ends a program writes, the drawing has to be the same, even with a doubled
  // carriage return.
  for (const char* end : {"\r", "\r\n", "\r\r\n"}) {
    std::string text;
    for (const char c : MakeDxf("0 LINE 11 1")) text += c == '\n' ? end : std::string(1, c);
    ExpectBox(Read(text).object.get(), {0, 0, kMillimeter, 0});
  }
  // The suffix s keeps the zero bytes; a plain literal would end at the first one.
  const std::string binary =
      "AutoCAD Binary DXF\r\n\x1a\0\0\0SECTION\0\0\0LAYER\0\2\0Off\0\x3e\0\xf9\xff"
      "\0\0SECTION\0\2\0ENTITIES\0\0\0LINE\0\x0b\0\0\0\0\0\0\0\0\x40"
      "\0\0ENDSEC\0\0\0EOF\0"s;
  ExpectBox(Read(binary).object.get(), {0, 0, 2 * kMillimeter, 0});
  // No line lies on that layer, so the drawing can't tell whether its negative colour was read.
  // The reader is asked directly.
  JOV_DxfReader reader;
  reader.Read(binary);
  EXPECT_EQ(reader.GetEntities()[1].GetInt(62), -7) << "the layer is off";
}

TEST(DxfImport, SaysWhatIsMissing) {
  EXPECT_EQ(Read(MakeDxf("0 LINE 11 1 0 INSERT 2 gone 0 POINT")).gaps, kGapParts);
  // The block is found although its name is spelled in capitals, and an empty one is no gap.
  EXPECT_EQ(Read(MakeDxf("0 LINE 11 1 0 INSERT 2 hole", "0 BLOCK 2 HOLE 0 ENDBLK ")).gaps, 0u);
  // Names that differ just in case are two blocks if both exist. The exact spelling wins, which
  // gives 2 + 3 mm; taking one block twice would give 4 or 6.
  const std::string two = "0 BLOCK 2 a 0 LINE 11 2 0 ENDBLK 0 BLOCK 2 A 0 LINE 11 3 0 ENDBLK ";
  EXPECT_NEAR(GetCutLength(Read(MakeDxf("0 INSERT 2 a 0 INSERT 2 A 20 5", two))), 5 * kMillimeter,
              0.01);
  EXPECT_EQ(Read(MakeDxf("0 LINE 11 1 0 POINT 8 4")).gaps, kGapParts) << "a notch";
  EXPECT_EQ(Read(MakeDxf("0 LINE 11 1", "0 SPATIAL_FILTER 71 1 ")).notes, kNoteMasks);
  EXPECT_EQ(Read(MakeDxf("0 LINE 11 1 0 HELIX")).gaps, kGapAnnotations);
  EXPECT_EQ(Read(MakeDxf("0 LINE 11 1 0 MTEXT 0 HATCH")).gaps, kGapText | kGapAnnotations);
  const std::string square = "0 LWPOLYLINE 70 1 10 0 20 0 10 4 20 0 10 4 20 4 10 0 20 4 ";
  const std::string circle = "0 CIRCLE 10 2 20 2 40 1 ";
  // Two borders, a square with sides of 4 and a circle of radius 1 around (2, 2), the same
  // outlines as in the two strings above.
  const std::string hatch =
      "0 HATCH 10 0 20 0 91 2 92 3 72 0 73 1 93 4 10 0 20 0 10 4 20 0 10 4 20 4 10 0 20 4 97 0 "
      "92 16 93 1 72 2 10 2 20 2 40 1 50 0 51 360 73 0 97 0 75 0 98 1 10 9 20 9";
  // A hatch whose borders are all drawn anyway loses nothing. If one of them isn't, a gap is told,
  // and if there is nothing else, the borders themselves are cut: 16 mm and 2 * pi.
  EXPECT_EQ(Read(MakeDxf(square + circle + hatch)).gaps, 0u);
  EXPECT_EQ(Read(MakeDxf(square + hatch)).gaps, kGapAnnotations);
  const ImportResult onlyHatch = Read(MakeDxf(hatch));
  EXPECT_EQ(onlyHatch.gaps, 0u);
  EXPECT_NEAR(GetCutLength(onlyHatch) / kMillimeter, 16 + 6.283, 0.01);
  // What is hidden must not change how the visible hatch is treated, so the length stays that of
  // the hatch alone.
  const std::string hidden = " 0 LINE 8 Off 11 9 " + hatch + " 8 Off";
  EXPECT_EQ(GetCutLength(Read(MakeDxf(hatch + hidden, "0 LAYER 2 Off 62 -7 "))),
            GetCutLength(onlyHatch));
  const std::string spline =
      "40 0 40 0 40 0 40 0 40 1 40 1 40 1 40 1 10 0 20 0 10 0 20 9 10 9 20 9 10 0 20 0 ";
  EXPECT_EQ(Read(MakeDxf("0 SPLINE 71 3 " + spline + "0 HATCH 92 1 93 1 72 4 94 3 " + spline +
                         "97 0 97 0"))
                .gaps,
            0u);
  const std::string circles = MakeDxf("0 CIRCLE 40 1 0 CIRCLE 40 25");
  // The text ends after the 2 of 25. A circle of radius 2 would be wrong, so the broken entity is
  // dropped and the damage told, while the whole circle before it stays.
  const ImportResult cutOff = Read(circles.substr(0, circles.find("25") + 1));
  EXPECT_EQ(cutOff.gaps, kGapDamaged);
  EXPECT_EQ(GetLeaves(cutOff).size(), 1u);
  EXPECT_EQ(Read(MakeDxf("0 XLINE 11 1")).failure, ImportFailure::kEmpty);
  EXPECT_EQ(Read("rubbish").failure, ImportFailure::kOtherFormat);
  EXPECT_EQ(Read("AC1015\0\0\0"s).failure, ImportFailure::kDwg);
}

TEST(DxfImport, SurvivesDamage) {
  const std::string valid = MakeDxf(kQuarter +
                                        " 0 INSERT 2 B 70 2 44 1e1 0 LWPOLYLINE 70 1 10 0 20 0 42 "
                                        "2 10 9 20 0 0 ELLIPSE 11 1 210 1",
                                    kBlocks);
  Fuzzer fuzzer;
  // Whatever the damage, reading has to come to an end and keep one rule: there is an object
  // exactly if no failure is given.
  for (int i = 0; i < 1500; ++i) {
    const ImportResult result = Read(fuzzer.Next(valid));
    EXPECT_EQ(!result.object, result.failure != ImportFailure::kNone);
  }
}

}  // namespace
