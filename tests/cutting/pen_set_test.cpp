/*
 * Tests the lists of drawing pens: sets saved one by one come back from their folder, pens that a
 * project brings along stay apart from the user's own, and a colour leads to a fitting standard
 * pen. The first two tests build lists of their own. The last one loads the shared list behind
 * GetPenSets and empties it again at its end.
 */
#include "document/appearance/pen_set.h"

#include <gmock/gmock.h>

#include "support/test_home.h"

namespace {

JOV_VektPen Pen(uint32_t color, const char* name) {
  JOV_VektPen pen;
  pen.color = JOV_Color(color);
  pen.name = name;
  return pen;
}

TEST(PenSets, ComeBackFromTheirFolderWhateverTheirNames) {
  const JOV_Path folder = MakeTestFolder();
  JOV_VektPenSetList written;
  written.SetFolder(folder);
  // The first two names differ only in the slash, which a file name can't hold, so a plain
  // replacement could send both sets to one file.
  for (const char* name : {"../Gel & ink", "..-Gel & ink", "Standard"}) {
    JOV_VektPenSet& set = written.AddSet(JOV_VektPenSet(name));
    set.AddPen(Pen(*name == 'S' ? 0x000000 : 0x0102FF, "Rosé"));
    ASSERT_TRUE(written.SaveSet(set));
  }

  JOV_VektPenSetList read;
  read.LoadFolder(folder);
  ASSERT_EQ(read.GetSets().size(), 3u);
  EXPECT_TRUE(read.FindPenInSet(JOV_Color(0x0102FFu), "Rosé", "../Gel & ink"));
  int distance = 0;
  // The other two sets hold this very colour, yet the pen comes from Standard, so the search
  // doesn't span every set. The distance adds up the channel differences to black: 1 + 2 + 255 =
  // 258.
  EXPECT_EQ(read.FindClosestPen(JOV_Color(0x0102FFu), &distance)->setName, "Standard");
  EXPECT_EQ(distance, 258);
}

TEST(PenSets, ProjectsPensThatNoSetHasAreListedApart) {
  JOV_VektPenSetList list;
  EXPECT_FALSE(list.FindClosestPen(JOV_Color::kRed));
  JOV_VektPenSet& mine = list.AddSet(JOV_VektPenSet("Mine"));
  JOV_VektPen pen = mine.AddPen(Pen(0xFF, "Red"));
  // Names are compared without regard to case.
  EXPECT_FALSE(mine.IsPenNameFree("red"));
  list.AddPenToSet(pen);
  EXPECT_EQ(list.GetSets().size(), 1u);

  // Under the name of its own set, or the cutter would ask for it twice.
  pen.setName = "A friend's";
  list.AddPenToSet(pen);
  list.AddPenToSet(pen);
  // Adding the same foreign pen twice makes one locked set with one pen in it.
  ASSERT_EQ(list.GetSets().size(), 2u);
  EXPECT_TRUE(list.GetSetAt(1)->IsLocked());
  EXPECT_EQ(list.GetSetAt(1)->GetPens(), std::vector{pen});
  EXPECT_EQ(mine.GetPens().size(), 1u);

  list.RemoveProjectPens();
  EXPECT_EQ(list.GetSets().size(), 1u);
  EXPECT_TRUE(mine.RemovePen(pen.id));
  EXPECT_TRUE(list.RemoveSet(mine.GetId()));
  EXPECT_EQ(list.GetDefaultSet(), nullptr);
}

// The standard pens are fitted to each other: one more can take colours from its neighbours.
TEST(PenSets, EveryColourIsDrawnWithAStandardPenOfItsHue) {
  LoadPenSets(MakeTestFolder());
  const auto getPen = [](const JOV_Color& color) {
    return GetPenSets().FindClosestPen(color)->name.Std();
  };
  for (int level = 0; level < 256; ++level)
    EXPECT_THAT(getPen({level, level, level}),
                testing::AnyOf("Black", "Dark Grey", "Grey", "Light Grey", "White"))
        << level;
  const std::pair<JOV_Color, const char*> table[] = {
      {{35, 31, 32}, "Black"},  // as other programs write it
      {{34, 34, 34}, "Black"},
      {{0, 0, 128}, "Navy"},
      {{33, 37, 41}, "Dark Grey"},  // the black of many web pages
      {{24, 34, 42}, "Navy"},       // and of many icons
      {{0, 0, 255}, "Blue"},
      {{170, 110, 220}, "Lilac"},
      {{128, 0, 0}, "Dark Red"},
      {{0, 80, 0}, "Dark Green"},
      {{0, 255, 0}, "Green"},
      {{128, 128, 0}, "Olive"},
      {{245, 222, 179}, "Pale Yellow"},
      {{255, 0, 0}, "Red"},
  };
  for (const auto& [color, name] : table) EXPECT_EQ(getPen(color), name);
  // Each standard pen has to win for its own colour, so two pens of one colour would fail here.
  for (const JOV_VektPen& pen : GetPenSets().GetDefaultSet()->GetPens())
    EXPECT_EQ(getPen(pen.color), pen.name.Std());
  GetPenSets() = {};
}

}  // namespace
