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

  JOV_String sName;
  double dMatLength = 12;  // inches; there is a short mat and a long one
  std::vector<Piece> vPieces;

  /// The whole file, with a small picture of the outlines.
  std::string Write() const;
};
