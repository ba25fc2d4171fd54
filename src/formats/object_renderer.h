#pragma once

#include <array>
#include <optional>

#include "document/operations/operation.h"
#include "formats/exporter.h"

class JOV_GfxContext2d;

/// Draws the children of a container as they are printed, welded where they are marked for it, or
/// the lines of one that is only cut, unless marks tell that it will be cut where it was printed.
/// Of the options it takes page, selection, marks and the picture's settings.
class JOV_VektObjectRenderer {
 public:
  /// The options have to stay while the renderer does.
  JOV_VektObjectRenderer(const JOV_VektObject& parent, const JOV_VektExportOptions& options);

  /// In pixels, at least 1 x 1.
  JOV_Point<double> GetSize() const { return m_size; }
  /// No picture can have so many pixels.
  bool IsTooLarge() const;
  /// Makes the context's surface and draws. False when it is too large.
  bool Render(JOV_GfxContext2d& context) const;

  /// The widths of three box blurs that together come close to a Gaussian one.
  static std::array<int, 3> BoxesForGauss(double sigma);
  static void BlurShadow(JOV_GfxContext2d& context, double sigma);

 private:
  void Draw(JOV_GfxContext2d& context, const ObjectList& objects,
            JOV_Point<double> shift = {}) const;
  bool DrawShadow(JOV_GfxContext2d& context, const ObjectList& objects) const;

  const JOV_VektExportOptions& m_options;
  std::unique_ptr<JOV_VektObject> m_pTree;  // welded when it is drawn
  JOV_Point<double> m_corner;               // of the picture on the page, in inches
  JOV_Point<double> m_size;
};
