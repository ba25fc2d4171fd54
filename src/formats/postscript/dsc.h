#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/rect.h"

/// Bytes of a file, counted from its start.
struct DscRange {
  size_t begin = 0, end = 0;

  bool IsEmpty() const { return end <= begin; }
  /// As much of it as the file has.
  std::string_view In(std::string_view file) const {
    return IsEmpty() || begin > file.size() ? "" : file.substr(begin, end - begin);
  }
};

/// What old systems and printers put around a program.
struct DscWrapper {
  enum Kind { kNone, kDosEps, kMacBinary };

  /// By the first bytes of a file.
  static DscWrapper Find(std::string_view head);

  Kind kind = kNone;
  DscRange program{0, std::string_view::npos};
  DscRange metafile, tiff, resources;  // with previews
  bool hasPjl = false;
  bool hasCtrlD = false;
};

/// What the structuring comments of a PostScript file say about it; DscScanner reads them.
struct DscParser {
  /// In points; `top` is the smaller y.
  using Box = JOV_Rect<double>;

  struct DscPage {
    std::string label;
    long ordinal = 0;
    DscRange range;  // with its own comment
    std::string media, orientation;
    std::optional<Box> boundingBox, cropBox;
    std::vector<double> viewingOrientation;
  };
  struct DscMedia {
    std::string name;
    double width = 595, height = 842, weight = 80;
    std::string colour, type;
  };
  struct DscColour {
    std::string name;
    std::vector<double> components;  // RGB or CMYK; none where the file only names it
  };
  /// The separation of one ink: a part of this file, or another one.
  struct DscPlate {
    std::string colour, type, location, fileName;
    DscRange range;
  };
  enum Section { kComments, kPreview, kDefaults, kProlog, kSetup, kPages, kTrailer, kSections };
  static constexpr const char* kSectionNames[] = {"Comments", "Preview", "Defaults", "Prolog",
                                                  "Setup",    "Page",    "Trailer"};

  bool isDsc = false;
  bool isEps = false;
  bool isPdf = false;
  DscWrapper wrapper;
  std::string version, title, creator, creationDate, forWhom, orientation, pageOrder, documentData;
  int languageLevel = 0;  // 1 to 3, where it is given
  long pageCount = 0;     // as announced
  std::optional<Box> boundingBox, hiResBoundingBox, cropBox;
  std::vector<DscMedia> media;
  std::vector<DscColour> colours;
  std::vector<DscPlate> plates;

  std::array<DscRange, kSections> sections;
  DscPage defaults;  // for what pages don't say themselves
  std::vector<DscPage> pages;
};

/// The program within a file.
std::string_view FindPostScript(std::string_view file);

/// Both make the best of doubtful comments.
DscParser ReadDsc(std::string_view file);
/// Only the comments at its start.
DscParser ReadEpsHeaderComments(std::string_view file);

/// One page, counted from 1, as a file of its own. Empty when there is no such page.
std::string DscExtractPage(const DscParser& dsc, std::string_view file, size_t ordinal);
/// All of it, for people to read.
std::string DscWriteReport(const DscParser& dsc);
