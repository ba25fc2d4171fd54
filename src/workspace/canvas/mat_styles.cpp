/*
 * Chooses the colours, arrow and origin marker with which a cutter's mat is drawn. The looks are
 * constant styles, reached through a table that is indexed by MatLook. GetMatStyle copies one of
 * them and fills in what depends on the cutter, so the shared constants stay as they are.
 */
#include "workspace/canvas/mat_styles.h"

#include <iterator>

#include "document/current_cutter.h"

namespace {

using Style = JOV_VektMatStyle;
using enum Style::Arrow;

// Red is the lowest byte: Rgb(22, 153, 211) gives 0xD39916. Parts above 255 would spill into the
// next colour.
constexpr uint32_t Rgb(uint32_t red, uint32_t green, uint32_t blue) {
  return blue << 16 | green << 8 | red;
}
constexpr uint32_t Grey(uint32_t level) { return Rgb(level, level, level); }

constexpr uint32_t kBlack = Grey(0), kInk = Grey(30), kWhite = Grey(255);
constexpr uint32_t kPaleBlue = Rgb(195, 218, 234), kBlue = Rgb(114, 162, 197);
constexpr uint32_t kSky = Rgb(22, 153, 211), kPetrol = Rgb(18, 113, 155);
constexpr uint32_t kIce = Rgb(153, 207, 219), kNavy = Rgb(64, 104, 163);
constexpr uint32_t kCoolPaper = Rgb(243, 246, 251), kWarmPaper = Rgb(242, 245, 241);
constexpr uint32_t kLilac = Rgb(207, 207, 219), kPlum = Rgb(109, 95, 118);
constexpr uint32_t kWine = Rgb(120, 0, 0), kRust = Rgb(179, 51, 16);

// The values follow the order of the fields in Colors, and all have the same type, so a swap would
// compile unnoticed.
constexpr Style::Colors Ruled(uint32_t body) {
  return {body, kCoolPaper, kLilac, kPlum, kBlack, kBlack, kBlack};
}
constexpr Style::Colors Petrol(uint32_t body) {
  return {body, kWhite, kSky, kPetrol, kSky, kPetrol, kPetrol};
}

const Style kPlain{
    {kPaleBlue, kWhite, kPaleBlue, kBlue, kPaleBlue, kBlue, kBlue}, kTriangle, kBlue, 48, kBlue};
const Style kSteel{Petrol(Rgb(191, 211, 221)), kTriangle, kPetrol, 48, kPetrol};
const Style kChalk{Petrol(Grey(240)), kTriangle, kPetrol, 48, kPetrol};
const Style kOrange{{Rgb(232, 71, 16), kCoolPaper, kLilac, kPlum, kWine, kRust, kWine},
                    kTriangle,
                    kRust,
                    15,
                    kWine};
const Style kPink{
    {Rgb(205, 66, 97), kWarmPaper, Rgb(185, 155, 163), kWine, kWine, kWarmPaper, kWine},
    kTriangle,
    kWarmPaper,
    15,
    kWine};
// Fields left out at the end keep their defaults: a black marker of 15 pixels and a radius of 10.
const Style kLightBlue{Ruled(Rgb(122, 193, 248)), kTriangle, kInk};
const Style kTeal{Ruled(Rgb(27, 148, 198)), kTriangle, kBlack};
const Style kPlotter{
    {Grey(100), kCoolPaper, Grey(120), kBlack, kInk, kInk, kCoolPaper}, kTriangle, kInk};
// The marker size of 0 selects arrowheads at the origin instead of a triangle.
const Style kGreySheet{{Grey(220), kWhite, Grey(120), kBlack, Grey(80), Grey(80), Grey(80)},
                       kBlock,
                       Grey(80),
                       0,
                       Grey(80)};
const Style kIcy{{Grey(230), kWhite, kIce, kBlue, kIce, kIce, kIce}, kTwoSmall, kIce, 12, kIce};
const Style kRounded{{Rgb(158, 187, 231), kWarmPaper, Grey(225), Grey(164), kNavy, kNavy, kBlack},
                     kTwoWide,
                     kNavy,
                     25,
                     kNavy,
                     45,
                     true};

/// By MatLook.
const Style* const kLooks[] = {&kPlain,     &kPlotter, &kPlotter, &kChalk,   &kGreySheet, &kIcy,
                               &kLightBlue, &kOrange,  &kPink,    &kRounded, &kSteel,     &kTeal};
// Catches a missing or surplus entry, but not a wrong order; it relies on kTeal being the last
// look.
static_assert(std::size(kLooks) == size_t(MatLook::kTeal) + 1);

}  // namespace

JOV_VektMatStyle GetMatStyle(const CurrentCutter* cutter) {
  // The plain style has no brand, so no text is drawn on the mat.
  if (!cutter) return kPlain;
  Style style = *kLooks[size_t(cutter->GetMatLook())];
  style.sBrand = cutter->GetMatName().Std();
  // This look shares its table entry with the other plotter, so the arrow is taken away here.
  if (cutter->GetMatLook() == MatLook::kPlotterWithoutArrow) style.nArrow = kNoArrow;
  return style;
}
