/*
 * Checks the ready-made sets of file filters, and filters built from several patterns, by their
 * count, order, titles and the extensions they match.
 */
#include "ui/dialogs/filter_sets.h"

#include <gtest/gtest.h>

#include "foundation/localized_text.h"

namespace {

TEST(FilterSets, ASetIsAllItsFormatsThenEachThenAnyFile) {
  ASSERT_TRUE(LoadEnglishBundle());
  JOV_VektChooseFileUI chooser;
  chooser.SetImageFilters();
  const JOV_FileFilter& filters = chooser.settings.filters;
  // Entry 0 takes all the image formats, 1 to 5 one format each and 6 any file, so svg matches at
  // 6 but not at 0.
  ASSERT_EQ(filters.GetCount(), 7);
  EXPECT_EQ(filters.GetFilter(3)->strTitle.Std(), "JPEG (*.jpg)");
  EXPECT_TRUE(chooser.FilterMatchesAt(0, "TIF"));
  EXPECT_FALSE(chooser.FilterMatchesAt(0, "svg"));
  EXPECT_TRUE(chooser.FilterMatchesAt(6, "svg"));
  EXPECT_FALSE(chooser.FilterMatchesAt(-1, "svg"));
  chooser.SetFontFilters();
  EXPECT_EQ(filters.GetCount(), 12);
}

TEST(FilterSets, AListOfPatternsIsOneFilter) {
  JOV_FileFilter filters;
  EXPECT_FALSE(AddFilterFromStringList(filters, "Nothing", {}));
  EXPECT_TRUE(AddFilterFromStringList(filters, "Drawings", {"*.svg", "*.dxf"}));
  // Position 0 puts this before Drawings, and the empty title is filled in from the format.
  EXPECT_TRUE(AddFilterFromStringList(filters, "", {"*.tga"}, 0));
  ASSERT_EQ(filters.GetCount(), 2);
  EXPECT_EQ(filters.GetFilter(0)->strTitle.Std(), "Targa (*.tga)");
  EXPECT_TRUE(AnyFilterMatches(filters, "targa"));
  EXPECT_FALSE(AnyFilterMatches(filters, "png"));
}

}  // namespace
