/*
 * Bends the artwork onto the side of a cup, unrolled into a sector of a ring, and can add the
 * outline of that side. RunWrapper refuses sizes that make no cone, then hands the mapping and its
 * outline to WarpIntoGroup, which moves both from the origin to where the sources were. The window
 * keeps the cup as two diameters and a slanted side but shows each in the measure chosen,
 * converting both ways. A commit stores the settings in the preferences, from which the next
 * window starts.
 */
#include <numbers>

#include "document/paths/path_polygons.h"
#include "effects/warps/translate_curve.h"
#include "effects/warps/warps.h"
#include "effects/window/fx_dialog.h"
#include "geometry/units.h"
#include "workspace/settings/app_settings.h"
#include "workspace/workspace.h"

namespace {

enum WrapperTexts {
  kTopDiameter = 1272,
  kTopRadius = 1273,
  kTopCircumference = 1274,
  kBottomDiameter = 1275,
  kBottomRadius = 1276,
  kBottomCircumference = 1277,
  kSideLength = 1278,
  kVerticalHeight = 1279,
  kWrapper = 114112,
  kNoSuchCone = 114016,
  kPastTheTip = 114017,
};
using Settings = JOV_VektFxWrapperSettings;
using std::numbers::pi;

/// Lays the artwork's middle on the middle of the unrolled side, which lies at the origin.
class JOV_VektTranslateCurve_Wrapper : public JOV_VektTranslateCurve {
 public:
  JOV_VektTranslateCurve_Wrapper(const JOV_Rect<double>& box, const Settings& settings)
      : JOV_VektTranslateCurve(box), m_Settings(settings) {
    m_nNoImageText = kPastTheTip;
    const double taper = settings.fTopDiameter - settings.fBottomDiameter;
    const double sum = settings.fTopDiameter + settings.fBottomDiameter;
    // The middle arc's radius is 1 / m_fCurvature: diameters of 2.25 and 1.5 inches with a side of
    // 2.25 give 2.25 * 3.75 / (2 * 0.75) = 5.625 inches. Equal diameters give a curvature of 0 and
    // a side that is a rectangle.
    m_fCurvature = 2 * taper / (sum * settings.fSideHeight * kDocumentUnitsPerInch);
    m_Half = Point(pi * sum / 4, settings.fSideHeight / 2) * kDocumentUnitsPerInch;
  }

  Point TranslatePoint(Point p) const override {
    const Point offset = Point(m_Settings.fXOffset, m_Settings.fYOffset) * kDocumentUnitsPerInch;
    // The scales are percentages about the artwork's centre, and the offset is added unscaled. The
    // outline goes through Bend alone, so neither changes it.
    const Point d = (p - m_ptCentre) * 0.01;
    return Bend(offset + Point(d.x * m_Settings.fXScale, d.y * m_Settings.fYScale));
  }

  JOV_VektPath BuildOutline() const {
    constexpr int kArcs = 8;
    JOV_VektPath outline;
    // The first round draws the upper edge from left to right, the second the lower edge back. The
    // LineTo between them makes one end of the side, and Close the other.
    for (const double way : {1, -1}) {
      const auto getPoint = [&](int i) {
        return Point(m_Half.x * (2.0 * i / kArcs - 1), -m_Half.y) * way;
      };
      outline.LineTo(Bend(getPoint(0)).x, Bend(getPoint(0)).y);
      for (int i = m_fCurvature == 0 ? kArcs : 1; i <= kArcs; ++i)
        AppendSegment(outline, GetArc(getPoint(i - 1), getPoint(i)));
    }
    outline.Close();
    return outline;
  }

 private:
  /// From the way along the middle arc and the depth below it.
  Point Bend(Point p) const {
    if (m_fCurvature == 0) return p;
    const double turn = p.x * m_fCurvature, radius = 1 / m_fCurvature - p.y;
    // The radius has the sign of m_fCurvature up to the cone's tip. At the tip and past it there
    // is no image.
    if (radius * m_fCurvature <= 0) return kNoImage;
    // Twice the squared sine of half the turn is 1 - cos(turn), without the digits that the
    // subtraction would lose when the cone is almost a cylinder.
    return {radius * std::sin(turn), p.y + radius * 2 * std::pow(std::sin(turn / 2), 2)};
  }

  OutlineSegment GetArc(Point from, Point to) const {
    const Point start = Bend(from), end = Bend(to);
    if (m_fCurvature == 0) return {{start, start, end, end}, true};
    // A cubic follows an arc with handles of 4/3 * tan(angle / 4) radii. Their sign comes from the
    // direction of travel, so the lower edge, drawn backwards, works as well.
    const double handle =
        4.0 / 3 * std::tan((to.x - from.x) * m_fCurvature / 4) * (1 / m_fCurvature - from.y);
    const auto getHandle = [&](Point at) {
      return Point(std::cos(at.x * m_fCurvature), std::sin(at.x * m_fCurvature)) * handle;
    };
    return {{start, start + getHandle(from), end - getHandle(to), end}};
  }

  Settings m_Settings;
  double m_fCurvature;  // of the middle arc; negative where the cone's tip is above it
  Point m_Half;         // of that arc's length, and of the side's
};

// The same cup is wrapped again on another day. The preferences have the scales as factors.
Settings Recall(const JOV_VektAppSettings& kept) {
  return {.fTopDiameter = kept.fx_wrapper_td,
          .fBottomDiameter = kept.fx_wrapper_bd,
          .fSideHeight = kept.fx_wrapper_sh,
          .bAddTemplate = kept.fx_wrapper_at,
          .fXOffset = kept.fx_wrapper_x,
          .fYOffset = kept.fx_wrapper_y,
          .fXScale = kept.fx_wrapper_w * 100,
          .fYScale = kept.fx_wrapper_h * 100,
          .bKeepProportions = kept.fx_wrapper_kp};
}

// Has to stay the inverse of Recall, with the same fields and the same factor of 100, or a cup
// would come back changed.
void Remember(const Settings& settings, JOV_VektAppSettings& kept) {
  kept.fx_wrapper_td = settings.fTopDiameter;
  kept.fx_wrapper_bd = settings.fBottomDiameter;
  kept.fx_wrapper_sh = settings.fSideHeight;
  kept.fx_wrapper_at = settings.bAddTemplate;
  kept.fx_wrapper_x = settings.fXOffset;
  kept.fx_wrapper_y = settings.fYOffset;
  kept.fx_wrapper_w = settings.fXScale / 100;
  kept.fx_wrapper_h = settings.fYScale / 100;
  kept.fx_wrapper_kp = settings.bKeepProportions;
}

class JOV_VektFxDialog_Wrapper : public FxDialog<Settings> {
 public:
  explicit JOV_VektFxDialog_Wrapper(Workspace& workspace)
      : FxDialog(workspace, {"JOVNS_VektFxWrapperWindowController", kWrapper}, RunWrapper,
                 Recall(workspace.GetSettings())) {
    // Fills the shown numbers from the recalled settings before the fields are bound to them.
    ShowMeasures();
    AddMeasure('eDit', 'mDit', m_Top, {kTopDiameter, kTopRadius, kTopCircumference});
    AddMeasure('eDib', 'mDib', m_Bottom, {kBottomDiameter, kBottomRadius, kBottomCircumference});
    AddMeasure('eHei', 'mHei', m_Height, {kSideLength, kVerticalHeight});
    AddFlag('cBor', m_Settings.bAddTemplate);
    AddLength('eBrh', m_Settings.fXOffset, {-100, 100, 0.1});
    AddLength('eBrv', m_Settings.fYOffset, {-100, 100, 0.1});
    AddScale('eScx', m_Settings.fXScale, m_Settings.fYScale);
    AddScale('eScy', m_Settings.fYScale, m_Settings.fXScale);
    AddFlag('cRat', m_Settings.bKeepProportions).OnChange([this] {
      if (m_Settings.bKeepProportions) m_Settings.fXScale = m_Settings.fYScale;
    });
  }

 private:
  /// A length of the cup, in the way that the user has measured it.
  struct Measure {
    int mode = 0;
    double shown = 0;
  };
  // By mode: diameter, radius, circumference, in the order of the texts that AddMeasure gets.
  static constexpr double kPerDiameter[] = {1, 0.5, pi};

  void AddMeasure(long tag, long modeTag, Measure& measure, std::vector<unsigned> modes) {
    // A new number changes the cup; a new way of measuring changes just the number shown.
    AddLength(tag, measure.shown, {0.01, 1000, 0.25}).Needed().OnChange([this] { ReadMeasures(); });
    AddChoice(modeTag, measure.mode, std::move(modes)).OnChange([this] { ShowMeasures(); });
  }
  void AddScale(long tag, double& scale, double& other) {
    AddNumber(tag, scale, {5, 300, 5}).Accepts(1, 10000).OnChange([this, &scale, &other] {
      if (m_Settings.bKeepProportions) other = scale;
    });
  }

  double GetOverhang() const { return (m_Settings.fTopDiameter - m_Settings.fBottomDiameter) / 2; }
  void ShowMeasures() {
    const double side = m_Settings.fSideHeight, overhang = GetOverhang();
    m_Top.shown = m_Settings.fTopDiameter * kPerDiameter[m_Top.mode];
    m_Bottom.shown = m_Settings.fBottomDiameter * kPerDiameter[m_Bottom.mode];
    // The slanted side is the long side of a right triangle: 2.25 with an overhang of 0.375 stands
    // about 2.22 high. A side shorter than the overhang shows as 0.
    m_Height.shown =
        m_Height.mode ? std::sqrt(std::max(side * side - overhang * overhang, 0.0)) : side;
  }
  void ReadMeasures() {
    m_Settings.fTopDiameter = m_Top.shown / kPerDiameter[m_Top.mode];
    m_Settings.fBottomDiameter = m_Bottom.shown / kPerDiameter[m_Bottom.mode];
    // Comes last, since GetOverhang needs the new diameters. While the vertical height is chosen,
    // a new diameter therefore changes the slanted side.
    m_Settings.fSideHeight = std::hypot(m_Height.shown, m_Height.mode ? GetOverhang() : 0);
  }

  bool Commit(ObjectChange change) override {
    // Done on commit alone, so that trying out values leaves the preferences as they were.
    Remember(m_Settings, m_Workspace.GetSettings());
    return FxDialog::Commit(std::move(change));
  }

  Measure m_Top, m_Bottom, m_Height;
};

const CommandRows kCommands{{'mOWr', ShowFx<JOV_VektFxDialog_Wrapper>, HasShapesSelected}};

}  // namespace

OperationResult RunWrapper(Sources sources, const Settings& settings, const Cancel& cancel) {
  if (!(settings.fTopDiameter > 0 && settings.fBottomDiameter > 0 && settings.fXScale > 0 &&
        settings.fYScale > 0))
    return OperationResult::Refuse(kRefusalBadNumbers);
  // The unrolled sector's angle is pi * difference / side, so this keeps it below a full circle.
  // At equality the cone would be flat.
  if (!(settings.fSideHeight > std::abs(settings.fTopDiameter - settings.fBottomDiameter) / 2))
    return OperationResult::Refuse(kNoSuchCone);
  JOV_VektTranslateCurve_Wrapper mapping(JOV_VektFx::GetBounds(sources), settings);
  return JOV_VektFx::WarpIntoGroup(
      sources, mapping, {"<wrapper>", {mapping.BuildOutline()}, settings.bAddTemplate}, cancel);
}
