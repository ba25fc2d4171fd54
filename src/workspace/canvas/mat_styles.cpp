#include "workspace/canvas/mat_styles.h"

#include <algorithm>

namespace {

using Style = JOV_VektMatStyle;
using enum Style::Arrow;
using enum Style::Corner;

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

constexpr Style::Colors Ruled(uint32_t body) {
  return {body, kCoolPaper, kLilac, kPlum, kBlack, kBlack, kBlack};
}
constexpr Style::Colors Petrol(uint32_t body) {
  return {body, kWhite, kSky, kPetrol, kSky, kPetrol, kPetrol};
}

const Style kPlain{{kPaleBlue, kWhite, kPaleBlue, kBlue, kPaleBlue, kBlue, kBlue},
                   kTriangle,
                   kBlue,
                   kBottomLeft,
                   48,
                   kBlue};
const Style kSteel{Petrol(Rgb(191, 211, 221)), kTriangle, kPetrol, kBottomLeft, 48, kPetrol};
const Style kChalk{Petrol(Grey(240)), kTriangle, kPetrol, kBottomLeft, 48, kPetrol};
const Style kOrange{{Rgb(232, 71, 16), kCoolPaper, kLilac, kPlum, kWine, kRust, kWine},
                    kTriangle,
                    kRust,
                    kBottomRight,
                    15,
                    kWine};
const Style kPink{
    {Rgb(205, 66, 97), kWarmPaper, Rgb(185, 155, 163), kWine, kWine, kWarmPaper, kWine},
    kTriangle,
    kWarmPaper,
    kBottomRight,
    15,
    kWine};
const Style kLightBlue{Ruled(Rgb(122, 193, 248)), kTriangle, kInk};
const Style kTeal{Ruled(Rgb(27, 148, 198)), kTriangle, kBlack};
const Style kPlotter{
    {Grey(100), kCoolPaper, Grey(120), kBlack, kInk, kInk, kBlack}, kTriangle, kInk};
const Style kBlueSheet{{kPaleBlue, kWarmPaper, Grey(120), kBlack, Grey(120), kBlack, kBlack},
                       kBlock,
                       kBlack,
                       kArrowheads};
const Style kGreySheet{{Grey(220), kWhite, Grey(120), kBlack, Grey(80), Grey(80), Grey(80)},
                       kBlock,
                       Grey(80),
                       kArrowheads,
                       0,
                       Grey(80)};
const Style kIcy{
    {Grey(230), kWhite, kIce, kBlue, kIce, kIce, kIce}, kTwoSmall, kIce, kTopRight, 12, kIce};
const Style kRounded{{Rgb(158, 187, 231), kWarmPaper, Grey(225), Grey(164), kNavy, kNavy, kBlack},
                     kTwoWide,
                     kNavy,
                     kTopLeft,
                     25,
                     kNavy,
                     45,
                     true};

struct OwnMat {
  int id;
  const Style& style;
  const char* brand;
};
const OwnMat kOwnMats[] = {{9, kOrange, "Black Cat"},
                           {12, kLightBlue, "Brother"},
                           {18, kLightBlue, "Cricut"},
                           {19, kBlueSheet, "CraftROBO"},
                           {26, kPlain, "eCraft"},
                           {30, kSteel, "Brenmoor"},
                           {32, kPink, "Gazelle"},
                           {37, kLightBlue, "TOVAK Wolvit"},
                           {55, kSteel, "WEMBRY"},
                           {64, kChalk, "MyDigiDi"},
                           {66, kIcy, "Pazzles"},
                           {67, kIcy, "Pazzles Vue"},
                           {87, kGreySheet, "Silhouette"},
                           {88, kGreySheet, "Silhouette CAMEO 3"},
                           {89, kGreySheet, "Silhouette CAMEO 4"},
                           {90, kGreySheet, "Silhouette Curio"},
                           {91, kRounded, "Sizzix eclips"},
                           {92, kRounded, "Sizzix eclips 2"},
                           {93, kTeal, "Silver Bullet"},
                           {100, kPlotter, "Vossel"}};

/// The plotters share one mat.
struct NamedMat {
  int id;
  const char* brand;
};
constexpr NamedMat kNamedMats[] = {{1, "Quorbe"},
                                   {2, "ANAgraph Express"},
                                   {3, "APD"},
                                   {4, "ArtSign"},
                                   {5, "Arthur"},
                                   {6, "ASC365"},
                                   {7, "Bascocut"},
                                   {8, "BDF"},
                                   {10, "Blacksail"},
                                   {11, "Bridge"},
                                   {13, "Calortrans"},
                                   {14, "Copam"},
                                   {15, "Cotek"},
                                   {16, "CutOK"},
                                   {20, "Croc-Cut"},
                                   {21, "CUYI"},
                                   {22, "DGI"},
                                   {23, "Dika"},
                                   {24, "Dragon"},
                                   {25, "EasySign"},
                                   {27, "Drellis"},
                                   {28, "FlyCut"},
                                   {29, "Focusbinding"},
                                   {31, "Galaxy"},
                                   {33, ""},
                                   {34, "Graphtec/CraftROBO"},
                                   {35, "TOVAK"},
                                   {36, "TOVAK Laser"},
                                   {38, "TOVAK ZQVII"},
                                   {39, "TOVAK ZQVII-CR"},
                                   {40, "Gerber"},
                                   {41, "Gercutter"},
                                   {42, "Goldcut"},
                                   {43, "Gota de Tinta"},
                                   {44, "HefeiKaxing"},
                                   {45, "Helo"},
                                   {46, "HighLight"},
                                   {47, "Ambrey"},
                                   {48, "Ioline"},
                                   {49, "Janome"},
                                   {50, "Jinka"},
                                   {51, "KASA"},
                                   {52, "Katana"},
                                   {53, "KingCut"},
                                   {54, "KNK"},
                                   {56, "LIYU"},
                                   {57, "Marsh"},
                                   {59, "MOMO"},
                                   {60, "Moriah"},
                                   {61, "MUSE"},
                                   {62, "Mutoh"},
                                   {63, "MyCut"},
                                   {65, "OmniSign Plus"},
                                   {68, "Creation PCut"},
                                   {69, "PixMax"},
                                   {70, "Polaris"},
                                   {71, "PowerCut"},
                                   {72, "HalcyraCut"},
                                   {73, ""},
                                   {74, "ProCut Creation"},
                                   {75, "Rabbit"},
                                   {76, "Ramtin"},
                                   {77, "Redsail"},
                                   {78, "Refine"},
                                   {79, "Rheinstern"},
                                   {80, "ROHS"},
                                   {81, "Roland"},
                                   {82, "Saga"},
                                   {83, "Secabo"},
                                   {84, "SignKey"},
                                   {85, "SignMax"},
                                   {86, "SignWarehouse"},
                                   {94, "SkyCut"},
                                   {95, "SSK"},
                                   {96, "STM Robotics"},
                                   {97, "Summa"},
                                   {98, "Ulgrove"},
                                   {99, "UKCutter"},
                                   {101, "VEVOR"},
                                   {102, "VicSign"},
                                   {103, "VinylExpress"},
                                   {104, "VinylExpress Panther"},
                                   {105, "VinylExpress Rogue"},
                                   {106, "Vinyl Systems"}};

constexpr int kWithoutArrow = 35;
constexpr int kLaser = 36;
constexpr int kSeveralSilhouettes = 87;

Style::Corner GetCornerOf(int originConvention) {
  constexpr Style::Corner kCorners[] = {kTopLeft, kTopRight, kBottomLeft};
  return originConvention >= 0 && originConvention < 3 ? kCorners[originConvention] : kBottomRight;
}

}  // namespace

JOV_VektMatStyle GetMatStyle(int projectCutterId, int originConvention,
                             std::string_view cutterName) {
  if (const auto* own = std::ranges::find(kOwnMats, projectCutterId, &OwnMat::id);
      own != std::end(kOwnMats)) {
    Style style = own->style;
    style.sBrand = own->brand;
    if (projectCutterId == kSeveralSilhouettes)
      for (const char* model : {" SD", " CAMEO", " Portrait"})
        if (cutterName.find(model) != cutterName.npos) style.sBrand += model;
    return style;
  }
  const auto* named = std::ranges::find(kNamedMats, projectCutterId, &NamedMat::id);
  if (named == std::end(kNamedMats)) return kPlain;
  Style style = kPlotter;
  style.sBrand = named->brand;
  style.nCorner = GetCornerOf(projectCutterId == kLaser ? 0 : originConvention);
  if (projectCutterId == kWithoutArrow) style.nArrow = kNoArrow;
  return style;
}
