#pragma once

#include "cutting/settings/profile.h"

// For the tables of this folder: each file's list of brands, and what several of them start from.

using BrandRows = std::vector<BrandRow>;

BrandRows GetBrenmoorBrands();
BrandRows GetCraftCutterBrands();
BrandRows GetRollCutterBrands();
BrandRows GetKnkBrands();
BrandRows GetSignPlotterBrandsAToK();
BrandRows GetSignPlotterBrandsLToZ();
BrandRows GetSilhouetteBrands();
BrandRows GetSizzixBrands();
BrandRows GetSkyCutBrands();
BrandRows GetTovakBrands();
BrandRows GetUlgroveBrands();

Profile JOV_VektCutterSettings_Gazelle();
Profile JOV_VektCutterSettings_Jinka();
Profile JOV_VektCutterSettings_PlotterGeneric();
Profile JOV_VektCutterSettings_Redsail();
Profile JOV_VektCutterSettings_TovakTessin();
Profile JOV_VektCutterSettings_TovakVarden24();
Profile JOV_VektCutterSettings_WembryAutoMark();

inline constexpr uint64_t kNoHandshake = JOV_DeviceSettings::kNoHandshake;
inline constexpr uint64_t kRtsCts = JOV_DeviceSettings::kRtsCts;
inline constexpr uint64_t kRtsCts2 = JOV_DeviceSettings::kRtsCts2;
inline constexpr uint64_t kDtrDsr = JOV_DeviceSettings::kDtrDsr;
inline constexpr uint64_t kDtrDsr2 = JOV_DeviceSettings::kDtrDsr2;
inline constexpr uint64_t kXonXoff = JOV_DeviceSettings::kXonXoff;

inline JOV_DeviceSettings Line(uint64_t handshake, int baudRate, int tcpPort = 0) {
  return {.nHandshake = handshake, .nBaudRate = baudRate, .nTcpPort = tcpPort};
}

constexpr MarkOffer ByHand(MarkLayout layout, MarkStyle style = MarkStyle::kStandard) {
  return {layout, style, PrintCutKind::kByHand};
}
constexpr MarkOffer BySensor(MarkStyle style, MarkLayout layout = MarkLayout::kFour) {
  return {layout, style, PrintCutKind::kBySensor};
}
/// For a sensor that no known command starts: the user aims at the marks that are made for it.
constexpr MarkOffer InPlaceOfSensor(MarkStyle style, MarkLayout layout = MarkLayout::kFour) {
  return ByHand(layout, style);
}
/// Marks that can be printed, on a machine that has no way to find them.
inline constexpr MarkOffer kMarksOnly = {MarkLayout::kThreeTop, MarkStyle::kStandard,
                                         PrintCutKind::kNone};

/// Their offsets count against the machine's y.
inline constexpr Calibration kAbsolutePointer = {.measuring = Measuring::kAbsolute,
                                                 .signs = {1, -1}};
inline constexpr Calibration kDrivenPointer = {.measuring = Measuring::kAsDriven, .signs = {1, -1}};
/// The driver moves the job by its offset.
inline constexpr Calibration kTypedSensor = {.measuring = Measuring::kNotMeasured};

inline constexpr ValueScale kPlotterSpeeds = {0, 200};
inline constexpr ValueScale kByteForces = {1, 255};
inline constexpr ValueScale kFiftyStepSpeeds = {1, 19, "mm/s",
                                                [](int64_t step) { return step * 50; }};
/// In ones up to 10 mm/s, and in fives from there.
inline constexpr ValueScale kFineSpeeds = {
    1, 167, "mm/s", [](int64_t step) { return step < 10 ? step + 1 : 5 * step - 35; }};

inline constexpr unsigned kUsual = MaterialRow::kUsual;
inline constexpr unsigned kDraw = MaterialRow::kDraw;

// Changes that many brands and models make to the commonest sign plotter.

inline void WithPrinterPort(Profile& p) { p.transports |= VIA_PRINTER; }
inline void WithoutBladeValues(Profile& p) { p.bladeOffset = p.overcut = 0; }
inline void WithDrivenPointer(Profile& p) { p.pointer = kDrivenPointer; }
inline void WithCurveResolution(Profile& p) { p.deviceFlags |= DEVICE_CURVE_RESOLUTION; }
inline void WithoutPrintAndCut(Profile& p) {
  p.capabilities &= ~CAP_PRINT_AND_CUT;
  p.capabilities2 &= ~CAP2_CALIBRATE;
  p.deviceFlags &= ~DEVICE_MARKS;
  p.marks = {};
}

/// A profile with changes, made in their order.
template <class... Changes>
Profile Changed(Profile profile, Changes... changes) {
  (changes(profile), ...);
  return profile;
}
