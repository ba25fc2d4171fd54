#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/string.h"

/// The formats that a file dialog offers, in the order in which it lists them.
///
///     filter.AddFilter("All pictures", {"*.jpg", "*.png"});
///     filter.AddFilterFromString("*.jpg");
///     filter.AddFilterFromString("*.png");
///     filter.AddAllFilesFilter();
class JOV_FileFilter {
 public:
  struct FILTER_TYPE {
    JOV_String strTitle;
    std::vector<std::string> vExtensions;  // without the dot; "*" for every file

    /// Whatever the case of its letters.
    bool AcceptsExtension(std::string_view extension) const;
    /// The one that a new file gets; empty when any will do.
    std::string GetDefaultExtension() const;
  };

  /// A pattern stands for every spelling of its extension: "*.jpg" accepts jpeg too. A filter goes
  /// in front of the one at the index, or to the end.
  void AddFilter(const JOV_String& title, const std::vector<std::string_view>& patterns,
                 size_t index = kEnd);
  /// The format of one pattern, with its usual title: "JPEG (*.jpg)".
  void AddFilterFromString(std::string_view pattern, size_t index = kEnd);
  void AddAllFilesFilter(size_t index = kEnd);

  /// Null outside the list.
  const FILTER_TYPE* GetFilter(long index) const;
  size_t GetCount() const { return m_vFilters.size(); }
  /// The first filter that accepts the extension by name, -1 for none.
  long FindFilter(std::string_view extension) const;

 private:
  static constexpr size_t kEnd = size_t(-1);

  std::vector<FILTER_TYPE> m_vFilters;
};
