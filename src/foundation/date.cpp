#include "foundation/date.h"

#include <chrono>

namespace {

std::chrono::sys_days Day(int year, int month, int day) {
  return std::chrono::sys_days(std::chrono::year(year) / month / 1) + std::chrono::days(day - 1);
}

}  // namespace

void JOV_Date::SetDate(int month, int day, int year) {
  m_nMonth = month;
  m_nDay = day;
  m_nYear = year;
}

void JOV_Date::SetTime(int hour, int minute, int second) {
  m_nHour = hour;
  m_nMinute = minute;
  m_nSecond = second;
}

std::time_t JOV_Date::ToTimeT() const {
  std::tm fields = {};
  fields.tm_year = m_nYear - 1900;
  fields.tm_mon = m_nMonth - 1;
  fields.tm_mday = m_nDay;
  fields.tm_hour = m_nHour;
  fields.tm_min = m_nMinute;
  fields.tm_sec = m_nSecond;
  fields.tm_isdst = -1;  // the time zone's rules know
  return std::mktime(&fields);
}

bool JOV_Date::SetFromTimeT(std::time_t time) {
  std::tm fields = {};
  if (!localtime_r(&time, &fields)) return false;
  SetDate(fields.tm_mon + 1, fields.tm_mday, fields.tm_year + 1900);
  SetTime(fields.tm_hour, fields.tm_min, fields.tm_sec);
  return true;
}

void JOV_Date::AddDays(int count) {
  const std::chrono::year_month_day day = Day(m_nYear, m_nMonth, m_nDay) + std::chrono::days(count);
  SetDate(static_cast<int>(static_cast<unsigned>(day.month())),
          static_cast<int>(static_cast<unsigned>(day.day())), static_cast<int>(day.year()));
}

void JOV_Date::AddMonths(int count) {
  const int months = m_nYear * 12 + m_nMonth - 1 + count;
  m_nYear = months / 12;
  m_nMonth = months % 12 + 1;
}

std::string_view JOV_Date::GetMonthName() const {
  static constexpr std::string_view kNames[] = {"January",   "February", "March",    "April",
                                                "May",       "June",     "July",     "August",
                                                "September", "October",  "November", "December"};
  return m_nMonth >= 1 && m_nMonth <= 12 ? kNames[m_nMonth - 1] : std::string_view();
}

int JOV_Date::GetWeekday() const {
  const std::chrono::weekday day(Day(m_nYear, m_nMonth, m_nDay));
  return static_cast<int>(day.c_encoding());
}

std::string_view JOV_Date::GetWeekdayName() const {
  static constexpr std::string_view kNames[] = {"Sunday",   "Monday", "Tuesday", "Wednesday",
                                                "Thursday", "Friday", "Saturday"};
  return kNames[GetWeekday()];
}
