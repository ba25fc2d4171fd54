#pragma once

#include <optional>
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

  /// The length that can be used of the short mat, in hundredths of a millimetre.
  static constexpr uint32_t kShortMat = 29880;

  JOV_String sName;
  bool bLongMat = false;
  std::vector<Piece> vPieces;

  JOV_Rect<double> GetBounds() const;
  /// Whether the left edge of a page of so many inches goes into the machine first, and not the
  /// top: as the mat's arrow shows, unless no mat goes in that way. Tiles and drawings by
  /// themselves have no arrow and are turned only when they are wider than a mat.
  static bool IsTurned(JOV_Point<double> page, std::optional<bool> arrowAtLeft);
  /// Where a design finds room, in inches, from the corner at which the machine begins.
  static JOV_Rect<double> GetRoom(JOV_Point<double> page, bool arrowAtLeft);
  /// Chooses the mat for a page of so many inches, and turns the pieces with it. False when some of
  /// the design, which may have further files, lies beyond the mat all the same.
  bool LayOnMat(JOV_Point<double> page, const JOV_Rect<double>& design, bool isTurned);
  bool IsOnMat(const JOV_Rect<double>& box) const;
  /// The whole file, with a small picture of the outlines.
  std::string Write() const;
};
