/*
 * Turns typed text into a bar code with the Zint library and offers it in a generator window.
 * Generate checks the text, lets the library encode it, compares what was encoded with what was
 * typed, and passes the bars to AddCode as one shape. Errors of the library go through GetRefusal,
 * which picks the message to show. The window adds only its fields and a note about small letters.
 */
#include <zint.h>

#include "document/paths/path_polygons.h"
#include "effects/generators/generator_dialog.h"

namespace {

enum BarcodeTexts {
  kBarcode = 119101,
  kNoText = 119010,
  kTooLong = 119011,
  kInvalidData = 119012,
  kInvalidCheck = 119013,
  kInvalidOption = 119014,
  kEncodingProblem = 119015,
  kFailed = 119016,
  kNeedsIdentifiers = 119017,
  kInvalidValueCheck = 130801,
  kWrongLength = 131380,
  kCapitalsOnly = 141160,
};
using Settings = JOV_ZintBarcode::BARCODE_SETTINGS;

int GetRefusal(int error, std::string_view reason, const Settings& settings) {
  // For GS1, mere warnings are explained as faulty data too. Text that does not start with a
  // bracket lacks its identifiers; otherwise the library's own message tells a wrong check digit
  // from other bad data.
  if (settings.nType == Settings::kGs1 &&
      (error == ZINT_ERROR_INVALID_DATA || error < ZINT_ERROR)) {
    if (!settings.strText.Std().starts_with('[')) return kNeedsIdentifiers;
    return reason.find("checksum") != reason.npos ? kInvalidValueCheck : kInvalidData;
  }
  // The order follows the library's consecutive error codes from `ZINT_ERROR_TOO_LONG` on. Lower
  // codes wrap to a huge unsigned index and, like those beyond the table, end as `kFailed`.
  constexpr int kByError[] = {kTooLong, kInvalidData, kInvalidCheck, kInvalidOption,
                              kEncodingProblem};
  const auto index = unsigned(error - ZINT_ERROR_TOO_LONG);
  return index < std::size(kByError) ? kByError[index] : kFailed;
}

/// The library fills a number that lacks digits with zeros, and another one would be read. Its own
/// text is what was typed and the check digit, for UPC E perhaps with a 0 before it.
bool IsWhatWasTyped(std::string_view code, std::string_view number, int type) {
  constexpr size_t kShortest = 8;
  if (type != Settings::kEan && type != Settings::kUpcA && type != Settings::kUpcE) return true;
  code = code.substr(0, code.find('+'));
  // Twelve EAN digits come back as thirteen and pass. Ten are padded to thirteen, more than 10 +
  // 2, and fail. The length test also has to precede `substr(1)`, which needs a character to skip.
  return code.size() >= kShortest && code.size() <= number.size() + 2 &&
         (code.starts_with(number) ||
          (type == Settings::kUpcE && code.substr(1).starts_with(number)));
}

class JOV_VektBarCodeGeneratorDialog : public GeneratorDialog<Settings> {
 public:
  explicit JOV_VektBarCodeGeneratorDialog(Workspace& workspace)
      : GeneratorDialog(workspace, "JOVNS_VektBarCodeWindowController", kBarcode,
                        JOV_ZintBarcode::Generate) {
    AddChoice('mDat', m_Settings.nType);
    AddText('eVl1', m_Settings.strText);
    AddCodeBoxFields(*this, m_Settings.box, workspace);
  }

 private:
  void ShowResult(ObjectChange::Objects scene, const OperationResult& result) override {
    FxDialog::ShowResult(std::move(scene), result);
    const bool hasSmallLetters =
        std::ranges::any_of(m_Settings.strText.Std(), [](char c) { return c >= 'a' && c <= 'z'; });
    SetNote(m_Settings.nType == Settings::kCode39 && hasSmallLetters ? JOV_String(kCapitalsOnly)
                                                                     : JOV_String());
  }
};

const CommandRows kCommands{{'mOBc', ShowFx<JOV_VektBarCodeGeneratorDialog>}};

}  // namespace

OperationResult JOV_ZintBarcode::Generate(const Settings& settings) {
  // Indexed by `nType`, so the order must be that of the `Type` enum.
  constexpr int kSymbologies[] = {BARCODE_CODE39,  BARCODE_CODE128, BARCODE_EANX,
                                  BARCODE_GS1_128, BARCODE_UPCA,    BARCODE_UPCE};
  std::string text = settings.strText.Std();
  if (text.empty()) return OperationResult::Refuse(kNoText);
  // Code 128 has a way to write accented letters, but most readers make other letters of them.
  if (std::ranges::any_of(text, [](unsigned char c) { return c > 127; }))
    return OperationResult::Refuse(kInvalidData);

  // The deleter frees the symbol on every way out, refusals included.
  const std::unique_ptr<zint_symbol, decltype(&ZBarcode_Delete)> symbol(ZBarcode_Create(),
                                                                        ZBarcode_Delete);
  if (!symbol) return OperationResult::Refuse(kFailed);
  symbol->symbology = unsigned(settings.nType) < std::size(kSymbologies)
                          ? kSymbologies[settings.nType]
                          : BARCODE_CODE128;
  symbol->show_hrt = 0;

  // With its check digit an EAN-8 is to the library an EAN-13 that lacks digits.
  const std::string number = text.substr(0, text.find('+'));
  const bool isWholeEan8 = settings.nType == Settings::kEan && number.size() == 8;
  // Only the check digit goes, an add-on stays: "12345670+12" becomes "1234567+12". `number` keeps
  // all eight digits, so that the digit the library works out is compared with the typed one;
  // 12345678 comes back as 12345670 and is refused.
  if (isWholeEan8) text.erase(7, 1);
  const auto* bytes = reinterpret_cast<const unsigned char*>(text.data());
  // Any result but 0 refuses, so a warning yields no code either.
  if (const int error = ZBarcode_Encode_and_Buffer_Vector(symbol.get(), bytes, int(text.size()), 0))
    return OperationResult::Refuse(GetRefusal(error, symbol->errtxt, settings));
  const std::string_view code(reinterpret_cast<const char*>(symbol->text));
  if (!IsWhatWasTyped(code, number, settings.nType))
    return OperationResult::Refuse(isWholeEan8 ? kInvalidCheck : kWrongLength);

  Polygons bars;
  // Only position and width of a bar count. All get height 1, which AddCode stretches to the box.
  for (const zint_vector_rect* bar = symbol->vector->rectangles; bar; bar = bar->next)
    bars.push_back(RectToPolygon({bar->x, 0, bar->x + bar->width, 1}));
  return AddCode(polygons::Clean(bars), settings.box, "Barcode");
}
