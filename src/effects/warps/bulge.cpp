/*
 * Swells or dents each side of the artwork's box by its own amount and carries the inside along.
 * The mapping scales each point from the centre, across by the swelling of the left or right side
 * and down by that of the top or bottom, whichever half it lies in. ApplyLinks copies one side to
 * its opposite when the dialog's fields change; RunBulge does not call it and takes the four sides
 * as they are.
 */
#include "effects/warps/translate_curve.h"
#include "effects/warps/warps.h"
#include "effects/window/fx_dialog.h"
#include "geometry/units.h"

namespace {

enum BulgeTexts {
  kIndependent = 1258,
  kOpposite = 1259,
  kSame = 1260,
  kBulge = 114103,
  kInsideOut = 114013,
};
using Settings = JOV_VektFxBulgeSettings;

/// How far a side has moved outwards at a share of its length. It is a cubic curve whose handles
/// reach so many percent along it.
double GetSwelling(const Settings::Side& side, double share) {
  if (side.fAmount == 0 || share <= 0 || share >= 1) return 0;
  const double reach = double(side.nPercent) / 100;
  // Halving steps search for the t at which the curve has come this far along the side. That needs
  // a curve that never turns back, which holds for 0 to 100 percent.
  double t = 0.5;
  for (double step = 0.25; step > 1e-9; step /= 2) {
    const double along = 3 * t * (1 - t) * ((1 - t) * reach + t * (1 - reach)) + t * t * t;
    t += along < share ? step : -step;
  }
  // Peaks at the full amount for t = 0.5, the middle of the side. A share of 0.25 gives about 0.88
  // of the amount at 0 percent, but 0.37 at 100 percent, where the bump is pointed.
  return 4 * t * (1 - t) * side.fAmount * kDocumentUnitsPerInch;
}

class JOV_VektTranslateCurve_Bulge : public JOV_VektTranslateCurve {
 public:
  JOV_VektTranslateCurve_Bulge(const JOV_Rect<double>& box, const Settings& settings)
      : JOV_VektTranslateCurve(box), m_Settings(settings) {
    m_nNoImageText = kInsideOut;
  }

  Point TranslatePoint(Point p) const override {
    const double width = m_rcSource.Width(), height = m_rcSource.Height();
    if (!(width > 0 && height > 0)) return p;
    const Point d = p - m_ptCentre;
    const double wider =
        GetSwelling(d.x < 0 ? m_Settings.left : m_Settings.right, d.y / height + 0.5);
    const double higher =
        GetSwelling(d.y < 0 ? m_Settings.top : m_Settings.bottom, d.x / width + 0.5);
    // Doubled because a side lies half the width from the centre: 10 wide and 1 wider gives 1.2,
    // which takes the side from 5 to 6. A dent of half the width or more brings the scale to 0 or
    // below, which has no image.
    const double scaleX = 1 + 2 * wider / width, scaleY = 1 + 2 * higher / height;
    return scaleX > 0 && scaleY > 0 ? m_ptCentre + Point(d.x * scaleX, d.y * scaleY) : kNoImage;
  }

 private:
  Settings m_Settings;
};

class JOV_VektFxDialog_Bulge : public FxDialog<Settings> {
 public:
  explicit JOV_VektFxDialog_Bulge(Workspace& workspace)
      : FxDialog(workspace, {"JOVNS_VektFxBulgeWindowController", kBulge}, RunBulge) {
    AddSide('eTof', 'eTan', m_Settings.top);
    AddSide('eBof', 'eBan', m_Settings.bottom, &m_Settings.nTopBottomMode);
    AddSide('eLof', 'eLan', m_Settings.left);
    AddSide('eRof', 'eRan', m_Settings.right, &m_Settings.nLeftRightMode);
    AddLink('mTop', m_Settings.nTopBottomMode);
    AddLink('mLef', m_Settings.nLeftRightMode);
  }

 private:
  void AddSide(long amountTag, long percentTag, Settings::Side& side, const int* link = nullptr) {
    // Top and left pass no link and stay editable, since the other sides follow them.
    const auto isFree = [link] { return !link || *link == Settings::kIndependent; };
    const auto follow = [this, &side] {
      // Clamps before the links copy it, so 250 percent becomes 100 on both linked sides.
      side.nPercent = std::clamp<int64_t>(side.nPercent, 0, 100);
      m_Settings.ApplyLinks();
    };
    AddLength(amountTag, side.fAmount, {-100, 100, 0.1}, 2).EnabledIf(isFree).OnChange(follow);
    AddCount(percentTag, side.nPercent, {0, 100, 5})
        .Accepts(-1e6, 1e6)
        .EnabledIf(isFree)
        .OnChange(follow);
  }
  void AddLink(long tag, int& mode) {
    AddChoice(tag, mode, {kIndependent, kOpposite, kSame}).OnChange([this] {
      m_Settings.ApplyLinks();
    });
  }
};

const CommandRows kCommands{{'mOBl', ShowFx<JOV_VektFxDialog_Bulge>, HasShapesSelected}};

}  // namespace

void JOV_VektFxBulgeSettings::ApplyLinks() {
  const auto follow = [](int mode, const Side& first, Side& second) {
    // Amounts count outwards, so opposite ones shift both sides the same way. Subtracting from 0
    // avoids a negative zero.
    if (mode != kIndependent)
      second = {mode == kSame ? first.fAmount : 0 - first.fAmount, first.nPercent};
  };
  follow(nTopBottomMode, top, bottom);
  follow(nLeftRightMode, left, right);
}

OperationResult RunBulge(Sources sources, const Settings& settings, const Cancel& cancel) {
  const bool isNeutral = settings.top.fAmount == 0 && settings.bottom.fAmount == 0 &&
                         settings.left.fAmount == 0 && settings.right.fAmount == 0;
  JOV_VektTranslateCurve_Bulge mapping(JOV_VektFx::GetBounds(sources), settings);
  OperationResult result;
  if (!isNeutral) result = JOV_VektFx::WarpInPlace(sources, mapping, cancel);
  result.change.guides = mapping.TranslateBox();
  return result;
}
