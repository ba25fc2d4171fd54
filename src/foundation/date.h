#pragma once

#include <ctime>
#include <string_view>

/// A date and time of day in the user's time zone. The fields are taken as they are set; what is no
/// date, 30 February say, becomes one when it is converted.
class JOV_Date {
 public:
  /// Now.
  JOV_Date() { SetNow(); }

  void SetNow() { SetFromTimeT(std::time(nullptr)); }
  void SetDate(int month, int day, int year);
  void SetTime(int hour, int minute, int second);

  int GetYear() const { return m_nYear; }
  int GetMonth() const { return m_nMonth; }  // 1 to 12
  int GetDay() const { return m_nDay; }
  int GetHour() const { return m_nHour; }
  int GetMinute() const { return m_nMinute; }
  int GetSecond() const { return m_nSecond; }

  std::time_t ToTimeT() const;
  bool SetFromTimeT(std::time_t time);

  /// On the calendar: the time of day stays, whatever the clocks do in between.
  void AddDays(int count);
  void AddMonths(int count);
  void AddYears(int count) { m_nYear += count; }

  /// In English; empty for a month that there is not.
  std::string_view GetMonthName() const;
  std::string_view GetMonthShortName() const { return GetMonthName().substr(0, 3); }
  /// 0 for Sunday.
  int GetWeekday() const;
  std::string_view GetWeekdayName() const;
  std::string_view GetWeekdayShortName() const { return GetWeekdayName().substr(0, 3); }

 private:
  int m_nYear = 1970;
  int m_nMonth = 1;
  int m_nDay = 1;
  int m_nHour = 0;
  int m_nMinute = 0;
  int m_nSecond = 0;
};
