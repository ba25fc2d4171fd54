#pragma once

#include <cstdint>

#include "document/data.h"

class JOV_VektAppSettings;

inline constexpr int kVersionMajor = 5;
inline constexpr int kVersionMinor = 8;

/// What the file "Installer.xml" beside the program says about this edition of it.
struct Edition {
  enum Number : unsigned {
    kNone,
    kTovak,
    kDrellis,
    kBrenmoor,
    kAmbrey,
    kVossel,
    kMarlune,
    kUlgrove
  };

  Number nNumber = kNone;
  DocumentUnits nUnits = DocumentUnits::kInch;
  JOV_Point<int64_t> defaultMat;  // thousandths of an inch; zeros for none
  // Addresses of the web; what is empty has no menu item.
  JOV_String sSite;
  JOV_String sForum;
  JOV_String sMakerSite;
  JOV_String sStore;
  JOV_String sUpdates;

  /// False, leaving the defaults, for a file that is missing or damaged.
  bool Read(const JOV_Path& file);
  void ApplyFirstRunDefaults(JOV_VektAppSettings& settings) const;
  /// Across the cutter and along the feed, in thousandths of an inch.
  JOV_Point<int64_t> GetLargestMat() const;
  /// By which the update server knows it.
  std::string GetProductCode() const;
  bool ExportsFcmBatch() const { return nNumber != kTovak && nNumber != kUlgrove; }
};

/// The program's own.
Edition& GetEdition();
