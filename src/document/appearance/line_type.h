#pragma once

#include <iterator>

/// What is done with an outline, as project files number it; "mixed" is only ever an answer, for
/// objects that differ. What one of them means is told by GetLineType alone.
enum class CutDrawType : int {
  kCut = 0,
  kDraw = 1,
  kScore = 2,
  kPrintCutCut = 3,    // of a print-and-cut job: cut, not printed
  kPrintCutPrint = 4,  // of a print-and-cut job: printed, not cut
  kColorLayerCut = 5,  // the cut key of a colour-layer job
  kFlexCut = 6,
  kFlexCutToVak = 7,
  kCreasing = 8,
  kMixed = 10,
};

/// What a machine does along a path.
enum class CutAction { kCut, kDraw, kScore, kFlexCut, kFlexCutTovak, kCreasing, kNone };

constexpr bool IsFold(CutAction action) {
  return action == CutAction::kScore || action == CutAction::kCreasing;
}

struct LineType {
  CutAction work = CutAction::kCut;  // none for what is only printed
  bool isPrinted = true;
  bool isKey = false;  // cut with each colour layer

  /// Or drawn, or folded.
  constexpr bool IsCut() const { return work != CutAction::kNone; }
};

constexpr LineType GetLineType(CutDrawType type) {
  using enum CutAction;
  constexpr LineType kTypes[] = {{kCut},        {kDraw},         {kScore},
                                 {kCut, false}, {kNone},         {kCut, false, true},
                                 {kFlexCut},    {kFlexCutTovak}, {kCreasing}};
  return size_t(type) < std::size(kTypes) ? kTypes[size_t(type)] : LineType{};
}
