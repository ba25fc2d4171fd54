#pragma once

#include <string>
#include <vector>

#include "document/paths/path.h"
#include "foundation/string.h"

/// A design as the cutting machines that read ".fcm" files know it: pieces that the user can move
/// about on the machine's screen, each with its outlines. Document units.
struct JOV_FileBrotherFcm {
  struct Outline {
    enum Use : uint32_t { kCut = 2, kDraw = 4, kPrintAndCut = 6 };

    JOV_VektPath path;
    Use nUse = kCut;
    bool bCircle = false;  // the one within the path's box
  };
  using Piece = std::vector<Outline>;

  /// A longer page needs the long mat; inches.
  static constexpr double kShortPage = 12.5;

  JOV_String sName;
  bool bLongMat = false;
  std::vector<Piece> vPieces;

  /// Chooses the mat for a page of so many inches. Mats go in by their short side, so the pieces of
  /// a wide page are turned. False when some lie beyond the mat all the same.
  bool LayOnMat(double pageWidth, double pageHeight);
  /// The whole file, with a small picture of the outlines.
  std::string Write() const;
};
