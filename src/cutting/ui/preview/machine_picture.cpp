/*
 * Draws a simple machine with arrows at one edge of the material. The constructor picks the look
 * and reduces the material to three things: the middle of that edge, the direction away from it
 * and a unit of one twelfth of the edge's length. GetBounds and Draw work from these alone, so a
 * change to the measures in one has to be made in the other. Nothing is changed after
 * construction.
 */
#include "cutting/ui/preview/machine_picture.h"

#include "cutting/settings/profile.h"
#include "geometry/plane.h"
#include "graphics/gfx_context2d.h"

namespace {

using Picture = JOV_VektControlCutPreview_Cutter;
using Box = JOV_Rect<double>;

// In units like the look. The arrows end at 0.46, so they stay clear of the machine, which begins
// at 0.65.
constexpr double kGap = 0.65;  // between material and machine, for the arrows

}  // namespace

/// Lengths are twelfths of the material's width.
struct Picture::Look {
  // `ends` colours the two end pieces and the buttons. `depth` runs away from the material,
  // `endWidth` along its edge.
  uint32_t body, ends;
  double depth, endWidth, rounding;
  int buttons;
};

// The result refers to static tables, so a picture can keep its address for good. An orientation
// that isn't listed gets the roll cutter.
const Picture::Look& Picture::FindLook(const Profile& profile) {
  static constexpr Look kRollCutter{0xD8D4D0, 0x5A524C, 1.5, 0.9, 0.1, 4};
  static constexpr std::pair<Orientation, Look> kOthers[] = {
      {Orientation::kSilhouette, {0xF6F4F2, 0xDCD8D2, 1.4, 1.0, 0.35, 2}},
      {Orientation::kEclips, {0xF4F4F4, 0x7A6A60, 1.7, 1.1, 0.5, 0}},
      {Orientation::kEclips2, {0xF4F4F4, 0x9A8A58, 1.7, 1.1, 0.5, 2}},
      {Orientation::kGraphtec, {0xE0DEDC, 0x8A7058, 1.5, 1.0, 0.15, 4}},
      {Orientation::kRoland, {0x686460, 0x403C3A, 1.5, 0.9, 0.2, 4}},
      {Orientation::kInspiration, {0xF2F0F4, 0x9880B8, 1.5, 1.0, 0.4, 4}},
      {Orientation::kVue, {0xF2F0F4, 0xA89878, 1.4, 1.0, 0.4, 2}},
      {Orientation::kEcraft, {0xF4F4F4, 0x70A880, 1.8, 1.0, 0.45, 2}},
  };
  for (const auto& [orientation, look] : kOthers)
    if (orientation == profile.orientation) return look;
  return kRollCutter;
}

Picture::JOV_VektControlCutPreview_Cutter(const Profile& profile, const Box& material,
                                          bool bVertical, JOV_Point<double> origin)
    : m_pLook(&FindLook(profile)), m_Middle(material.Center()) {
  // The side is judged from the centre of the material, so this must come before m_Middle moves to
  // the edge. An origin level with the centre counts as the lower side.
  m_Away = bVertical ? JOV_Point<double>(0, origin.y > m_Middle.y ? 1 : -1)
                     : JOV_Point<double>(origin.x > m_Middle.x ? 1 : -1, 0);
  // For a vertical mat from (0, 0) to (12, 24) with its origin at (0, 0), the centre (6, 12) moves
  // by (0, -12) to (6, 0). The opening is then 6 and the unit 1.
  m_Middle = m_Middle + m_Away * ((bVertical ? material.Height() : material.Width()) / 2);
  m_dOpening = (bVertical ? material.Width() : material.Height()) / 2;
  m_dUnit = m_dOpening / 6;
}

Box Picture::GetBounds() const {
  // Swapping x and y turns the direction away into one along the edge. The 0.2 matches Draw, whose
  // opening is 6.2 units and not 6.
  const JOV_Point<double> side =
      JOV_Point<double>(m_Away.y, m_Away.x) * (m_dOpening + (m_pLook->endWidth + 0.2) * m_dUnit);
  const JOV_Point<double> a = m_Middle - side;
  const JOV_Point<double> b = m_Middle + side + m_Away * ((kGap + m_pLook->depth) * m_dUnit);
  return BoxBetween(a, b);
}

void Picture::Draw(JOV_GfxContext2d& context) const {
  const Look& look = *m_pLook;
  context.Save();
  // From here on the material lies above, and is twelve wide.
  context.Translate(m_Middle.x, m_Middle.y);
  // Turns the y axis to point along m_Away, so that one drawing serves all four sides.
  context.Rotate(m_Away.y > 0 ? 0 : m_Away.y < 0 ? 180 : -90 * m_Away.x);
  context.Zoom(m_dUnit, m_dUnit);
  context.SetLineWidth(0.025);
  for (double x = -5; x <= 5; x += 1) {
    context.MoveTo(x - 0.16, 0.18);
    context.LineTo(x + 0.16, 0.18);
    context.LineTo(x, 0.46);
    context.ClosePath();
  }
  context.SetColor(0xD8882A);
  context.Fill();

  const double opening = 6.2, end = opening + look.endWidth, bottom = kGap + look.depth;
  const auto piece = [&](const Box& box, uint32_t color, double rounding) {
    context.AddRoundRect(box, rounding);
    context.SetColor(color);
    context.Fill(true);
    context.SetColorAlpha(0, 0.35);
    context.Stroke();
  };
  // The body reaches 0.3 short of the outer edges. The end pieces come later, to cover its sides.
  piece({-end + 0.3, kGap + 0.1, end - 0.3, bottom - 0.1}, look.body, 0);
  piece({-opening, kGap + 0.1, opening, kGap + 0.42}, 0x484442, 0);
  for (const double x : {-5.3, -1.8, 1.8, 5.3})
    piece({x - 0.25, kGap + 0.14, x + 0.25, kGap + 0.38}, 0xB8B4B0, 0.05);
  piece({-end, kGap, -opening, bottom}, look.ends, look.rounding);
  piece({opening, kGap, end, bottom}, look.ends, look.rounding);
  for (int i = 0; i < look.buttons; ++i) {
    // Halfway between the lower edge of the slot, at 0.42, and that of the body, at depth - 0.1.
    const double x = 5.5 - 0.5 * i, y = kGap + (look.depth + 0.32) / 2;
    piece({x - 0.15, y - 0.15, x + 0.15, y + 0.15}, look.ends, 0.15);
  }
  context.Restore();
}
