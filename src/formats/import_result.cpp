/*
 * Turns the outcome of an import into the message for the user. Three tables pair failures, gaps
 * and notes with the numbers of their texts, and GetMessage walks them one after the other, so the
 * lines come in table order, whatever the values of the bits. The name of a foreign format
 * replaces all of that.
 */
#include "formats/import_result.h"

#include "imaging/media_importer.h"

namespace {

enum ImportTexts : unsigned {
  kNothingText = 3096,
  kUnreadableText = 108000,
  kOtherFormatText = 108001,
  kDamagedText = 108002,
  kLockedText = 108003,
  kTooLargeText = 108004,
  kDwgText = 108005,
  kCutShortText = 108006,
  kWithoutTextText = 108007,
  kWithoutPicturesText = 108008,
  kWithoutAnnotationsText = 108009,
  kMasksText = 130000,
  kPlainStrokesText = 130606,
  kWithoutPartsText = 130600,
  kSimplifiedText = 130601,
  kUnseenCutsText = 130602,
  kOtherFontsText = 130604,
  kWhitePageText = 137400,
  kThickLinesText = 135010,
  kThinBarsText = 142140,
  kMillimetersText = 143350,
};

// kNone and kCancelled have no entry, so neither adds a line.
constexpr std::pair<ImportFailure, unsigned> kFailureTexts[] = {
    {ImportFailure::kUnreadable, kUnreadableText},
    {ImportFailure::kOtherFormat, kOtherFormatText},
    {ImportFailure::kDamaged, kDamagedText},
    {ImportFailure::kLocked, kLockedText},
    {ImportFailure::kTooLarge, kTooLargeText},
    {ImportFailure::kEmpty, kNothingText},
    {ImportFailure::kDwg, kDwgText}};

// The bits are tested one by one: with kGapText and kGapFonts both set, two lines come out, the
// missing text first.
constexpr std::pair<unsigned, unsigned> kGapTexts[] = {{kGapDamaged, kCutShortText},
                                                       {kGapParts, kWithoutPartsText},
                                                       {kGapText, kWithoutTextText},
                                                       {kGapPictures, kWithoutPicturesText},
                                                       {kGapLooks, kSimplifiedText},
                                                       {kGapFonts, kOtherFontsText},
                                                       {kGapAnnotations, kWithoutAnnotationsText}};

// kNoteMillimeters has the highest bit but is told first.
constexpr std::pair<unsigned, unsigned> kNoteTexts[] = {
    {kNoteMillimeters, kMillimetersText},  {kNoteUnseenCuts, kUnseenCutsText},
    {kNoteThickLines, kThickLinesText},    {kNoteThinBars, kThinBarsText},
    {kNoteWhitePage, kWhitePageText},      {kNoteMasks, kMasksText},
    {kNotePlainStrokes, kPlainStrokesText}};

}  // namespace

JOV_String ImportResult::GetMessage() const {
  if (foreignFormat) return FormatString(kForeignFormatText, foreignFormat);
  JOV_String message;
  const auto add = [&message](unsigned text) {
    // Breaks stand only between texts, so a single one comes without any.
    if (!message.IsEmpty()) message.Append("\n");
    message.AppendString(JOV_String(text));
  };
  for (const auto& [reason, text] : kFailureTexts)
    if (failure == reason) add(text);
  // A file of nothing but text is empty, and the user wants to know why.
  if (object || failure == ImportFailure::kEmpty)
    for (const auto& [gap, text] : kGapTexts)
      if (gaps & gap) add(text);
  // Notes don't depend on the object or the failure, as the gaps above do.
  for (const auto& [note, text] : kNoteTexts)
    if (notes & note) add(text);
  return message;
}
