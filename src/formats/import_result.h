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
  kGapParts = 0x10,       // amid the file: damaged, or of a kind that we can't read
  kGapLooks = 0x20,       // fills and effects that objects can't carry
  kGapFonts = 0x40,
};

/// What the user has to know about a file, even if nothing of it is missing.
enum ImportNotes : unsigned {
  kNoteUnseenCuts = 0x1,
  kNoteMasks = 0x2,
  kNotePlainStrokes = 0x4,  // which the cut doesn't show
  kNoteWhitePage = 0x8,
  kNoteThickLines = 0x10,
  kNoteThinBars = 0x20,
  kNoteMillimeters = 0x40,  // in place of the unit that the file declares
};

struct ImportResult {
  /// A layer named after the file, or its only object. Null with a failure.
  std::unique_ptr<JOV_VektObject> object;
  ImportFailure failure = ImportFailure::kNone;
  const char* foreignFormat = nullptr;  // of a picture that isn't read
  unsigned gaps = 0;
  unsigned notes = 0;
  /// Where the file wants registration marks: inches beyond each side of the object's box.
  std::optional<JOV_Rect<double>> markMargins;

  bool IsWhole() const { return object && gaps == 0; }
  bool IsDamaged() const { return gaps & (kGapDamaged | kGapParts); }
  /// What to tell the user about the file; empty when there is nothing to, or it was cancelled.
  JOV_String GetMessage() const;
};
