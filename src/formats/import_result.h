#pragma once

#include <memory>
#include <optional>

#include "document/objects/object.h"

/// Why a file gave nothing.
enum class ImportFailure {
  kNone,
  kUnreadable,  // it isn't there, or may not be read
  kOtherFormat,
  kDamaged,
  kLocked,
  kTooLarge,
  kEmpty,
  kDwg,  // known, but read only as DXF
  kCancelled,
};

/// What is missing of a file that came in.
enum ImportGaps : unsigned {
  kGapDamaged = 0x1,  // all that follows some damage
  kGapText = 0x2,
  kGapPictures = 0x4,
  kGapAnnotations = 0x8,  // hatches, dimensions and their like
};

struct ImportResult {
  /// A layer named after the file, or its only object. Null with a failure.
  std::unique_ptr<JOV_VektObject> object;
  ImportFailure failure = ImportFailure::kNone;
  unsigned gaps = 0;
  /// Where the file wants registration marks: inches beyond each side of the object's box.
  std::optional<JOV_Rect<double>> markMargins;

  bool IsWhole() const { return object && gaps == 0; }
  /// What to tell the user about the file; empty when it came in whole or was cancelled.
  JOV_String GetMessage() const;
};
