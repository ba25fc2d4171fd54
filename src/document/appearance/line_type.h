#pragma once

/// What is done with an outline, as project files number it; "mixed" is only ever an answer, for
/// objects that differ. What one of them means is told by LineType alone.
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

  constexpr explicit LineType(CutDrawType type) {
    switch (type) {
      case CutDrawType::kDraw:
        work = CutAction::kDraw;
        break;
      case CutDrawType::kScore:
        work = CutAction::kScore;
        break;
      case CutDrawType::kPrintCutPrint:
        work = CutAction::kNone;
        break;
      case CutDrawType::kFlexCut:
        work = CutAction::kFlexCut;
        break;
      case CutDrawType::kFlexCutToVak:
        work = CutAction::kFlexCutTovak;
        break;
      case CutDrawType::kCreasing:
        work = CutAction::kCreasing;
        break;
      default:
        isKey = type == CutDrawType::kColorLayerCut;
        isPrinted = !isKey && type != CutDrawType::kPrintCutCut;
    }
  }

  /// Or drawn, or folded.
  constexpr bool IsCut() const { return work != CutAction::kNone; }
};
