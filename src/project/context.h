#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "document/attachments/settings.h"
#include "foundation/files/path.h"
#include "foundation/point.h"
#include "foundation/string.h"

class JOV_VektPicture;

/// Pictures by their numbers, for XML that names them instead of holding them.
using PictureTable = std::map<uint64_t, std::shared_ptr<const JOV_VektPicture>>;

/// The machine that a project was saved for.
struct CutterNames {
  JOV_String company;
  JOV_String model;
  bool hasMarks = false;
};

/// What the elements share while one file is written or read.
struct JOV_VektDravoContext {
  JOV_Path path;  // of the file, where there is one
  std::optional<CutterNames> cutter;

  /// With a table, writing puts the pictures there and reading takes them from there.
  PictureTable* pictures = nullptr;
  /// A picture that its file still holds is written as the way to that file.
  bool linkPictures = false;
  /// The body is marked as a snapshot, to be read with kReadUndoSnapshot.
  bool isSnapshot = false;
  bool currentPageOnly = false;
  /// The document's, to fit the tiles of its pages to.
  std::optional<JOV_Point<double>> matSize;
  /// A group of version 2 that is written on its own holds its members instead of naming them.
  bool membersInFull = false;
  /// Objects and pages get new ids instead of those in the file.
  bool freshIds = false;
  /// Score lines are read as dashed cuts.
  bool convertScores = false;
  /// What a line fill's element leaves out is taken from here.
  JOV_VektLineFillSettings lineFill;

  // What reading has found.

  int currentPageIndex = 0;  // among all pages, of which a snapshot may hold only one
  std::set<JOV_String> fontNames;
  /// By the path of the file that wasn't found, the ids of the objects that want it.
  std::map<JOV_String, std::vector<int64_t>> missingImages;
  /// Objects that were left out or have lost a part: saving the document makes that final.
  size_t damagedObjects = 0;
  size_t damagedPictures = 0;  // among those
  size_t convertedScores = 0;
  bool tellsNoRepeats = false;  // earlier files don't, of what is only printed

  /// By their text in the file, while it is being read: copies share one picture again.
  std::unordered_map<std::string_view, std::shared_ptr<const JOV_VektPicture>> embeddedPictures;
};
