/*
 * Checks JOV_Date in a zone with summer time: sums on the calendar, conversion to and from time_t,
 * names, and the dates JOV_FileInfo fills in. The fixture sets the zone for the whole process
 * before each test and leaves UTC behind.
 */
#include "foundation/date.h"

#include <cstdlib>

#include <gtest/gtest.h>

#include "foundation/files/file_info.h"
#include "support/test_home.h"

namespace {

/// Berlin, where the clocks change on 31 March 2024.
class Date : public testing::Test {
 protected:
  // In this notation the sign is reversed: CET-1 lies one hour east of UTC.
  void SetUp() override { Use("CET-1CEST,M3.5.0,M10.5.0/3"); }
  void TearDown() override { Use("UTC0"); }
  static void Use(const char* zone) {
    setenv("TZ", zone, 1);
    // The C library takes up a changed TZ reliably only after this call.
    tzset();
  }
  static JOV_Date Make(int year, int month, int day, int hour = 0, int minute = 0) {
    JOV_Date date;
    // SetDate takes the month first, unlike Make.
    date.SetDate(month, day, year);
    date.SetTime(hour, minute, 0);
    return date;
  }
  static std::vector<int> Fields(const JOV_Date& date) {
    return {date.GetYear(), date.GetMonth(), date.GetDay(), date.GetHour(), date.GetMinute()};
  }
};

using Fields5 = std::vector<int>;

}  // namespace

TEST_F(Date, AddsOnTheCalendar) {
  JOV_Date date = Make(2024, 7, 15, 23, 30);
  // July has summer time: a sum done in winter time would end at 0:30 on the 17th.
  date.AddDays(1);
  // The extra parentheses keep the macro from splitting its arguments at the commas inside the
  // braces.
  EXPECT_EQ(Fields(date), (Fields5{2024, 7, 16, 23, 30}));
  date = Make(2024, 2, 28);
  date.AddDays(1);
  EXPECT_EQ(Fields(date), (Fields5{2024, 2, 29, 0, 0}));
  date.AddDays(-366);
  EXPECT_EQ(Fields(date), (Fields5{2023, 2, 28, 0, 0}));

  const struct {
    int month, count, newYear, newMonth;
  } cases[] = {{11, 1, 2023, 12}, {12, 1, 2024, 1}, {1, -1, 2022, 12}, {3, -15, 2021, 12}};
  for (const auto& c : cases) {
    date = Make(2023, c.month, 15);
    // March 2023 less 15 months passes two year ends and lands in December 2021.
    date.AddMonths(c.count);
    EXPECT_EQ(Fields(date), (Fields5{c.newYear, c.newMonth, 15, 0, 0}));
  }
}

TEST_F(Date, LetsTheTimeZoneDecideOnSummerTime) {
  for (const int month : {1, 7}) {
    JOV_Date date = Make(2024, month, 15, 12, 0);
    const std::time_t time = date.ToTimeT();
    // Noon in this zone is 11:00 UTC in January and 10:00 in July.
    EXPECT_EQ(time % 86400, (month == 1 ? 11 : 10) * 3600);
    // Overwrites the fields, so the check below cannot pass on values left from Make.
    date.SetNow();
    EXPECT_TRUE(date.SetFromTimeT(time));
    EXPECT_EQ(Fields(date), (Fields5{2024, month, 15, 12, 0}));
  }
}

TEST_F(Date, KnowsItsNames) {
  JOV_Date date = Make(2024, 1, 1);
  EXPECT_EQ(date.GetWeekday(), 1);
  EXPECT_EQ(date.GetWeekdayName(), "Monday");
  EXPECT_EQ(date.GetWeekdayShortName(), "Mon");
  EXPECT_EQ(date.GetMonthName(), "January");
  // Month 13 has no name and gives an empty text.
  date.SetDate(13, 1, 2024);
  EXPECT_EQ(date.GetMonthShortName(), "");
}

TEST_F(Date, TellsWhenAFileWasMade) {
  const JOV_Path file(MakeTestFolder() + "/file");
  JOV_Date date = Make(1999, 1, 1);
  EXPECT_FALSE(JOV_FileInfo(file).GetModifiedDate(date));
  EXPECT_FALSE(JOV_FileInfo(file).GetCreateDate(date));
  // Failed calls leave the date as it was.
  EXPECT_EQ(date.GetYear(), 1999);

  const std::time_t before = std::time(nullptr);
  ASSERT_TRUE(file.WriteFile("x", false));
  ASSERT_TRUE(JOV_FileInfo(file).GetModifiedDate(date));
  EXPECT_NEAR(date.ToTimeT(), before, 2);
  // If this call fails, date keeps the modification time set above, so the next check holds either
  // way.
  JOV_FileInfo(file).GetCreateDate(date);  // not every disk knows it
  EXPECT_NEAR(date.ToTimeT(), before, 2);
}
