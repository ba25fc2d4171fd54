#pragma once

#include <optional>
#include <string>
#include <string_view>

class Wire;

/// An update for the machines that are greeted with "PGZINGA".
struct Firmware {
  std::string sHeader;  // to which the machine answers that it is ready
  std::string sBody;

  /// Nothing for any other file. The header ends in a run of semicolons: the body repeats all of
  /// them, or only the last two.
  static std::optional<Firmware> Parse(std::string_view file, bool bWholeRun);
  /// True when the machine has said that all of it is there.
  bool Upload(Wire& wire) const;
};
