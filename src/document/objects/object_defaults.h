#pragma once

#include "foundation/color.h"

/// What new objects start with, and what the program's settings say about showing objects. One set
/// for the whole program.
struct JOV_VektObjectDefaults {
  JOV_Color color{0x88, 0x88, 0x88};  // of fill and stroke
  double shadowSize = 0.05;           // inches
  bool keepAspectRatio = false;
  double workspaceFillAlpha = 0.8;  // 0 to 1: how strong fills are while the user works
  bool fillOpenPaths = false;
};

JOV_VektObjectDefaults& GetObjectDefaults();

/// Puts the defaults back at its end: for reading a project that nobody opens, such as for its
/// preview.
class JOV_VektObjectDefaultsScope {
 public:
  JOV_VektObjectDefaultsScope() : m_saved(GetObjectDefaults()) {}
  ~JOV_VektObjectDefaultsScope() { GetObjectDefaults() = m_saved; }
  JOV_VektObjectDefaultsScope(const JOV_VektObjectDefaultsScope&) = delete;
  JOV_VektObjectDefaultsScope& operator=(const JOV_VektObjectDefaultsScope&) = delete;

 private:
  JOV_VektObjectDefaults m_saved;
};
