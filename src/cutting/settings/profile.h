#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "cutting/connection/connection_settings.h"
#include "cutting/connection/usb.h"
#include "cutting/printcut/mark_styles.h"
#include "cutting/settings/capabilities.h"
#include "cutting/settings/orientation.h"
#include "cutting/settings/value_scale.h"
#include "document/appearance/appearance.h"
#include "document/mat_look.h"
#include "foundation/localized_text.h"

// The columns of the tables in models/brands/. Everything in which machines differ is one of them.

/// The code that talks to a machine.
enum class Driver {
  kNone,
  kPlotterGeneric,  // DMPL where the settings say so, else HP-GL
  kPrimera,         // the same with y first
  kTovak,
  kTovakWolvit,
  kRoland,
  kRolandStika,  // the same with y first
  kBrenmoor,
  kBrenmoorPrinter,
  kBrother,
  kEcraft,
  kGraphtec,
  kJanome,
  kKeyedCutter,
  kKnk,
  kKnkForce,
  kKnkOrbit,
  kPazzles,
  kPazzlesMighty,
  kPazzlesVue,
  kSaga,
  kSilhouette,
  kSilhouetteCameo,
  kSilhouetteCameo3,
  kSilhouetteCurio,
  kSilhouettePortrait,
  kSilhouettePortrait2,
  kSizzixEclips,
  kSizzixEclips2,
  kSizzixEclips2Zagg,
  kSkyCut,
  kSumma,
  kVinylExpress,
  kWembry,
};

enum class CommandLanguage { kCustom = 0, kHpgl = 1, kDmpl = 2, kGpgl = 3 };
/// Where on the material a job is cut.
enum class CutMode { kWysiwyg = 0, kOrigin = 1, kCenter = 2 };
enum class AfterCut { kRewind = 0, kAdvance = 1, kNothing = 2 };
/// Who finds the marks of print and cut.
enum class PrintCutKind { kNone = 0, kByHand = 1, kBySensor = 2 };

/// Inches at the edges of the mat that a machine can't reach.
struct MatMargins {
  double left = 0, right = 0, top = 0, bottom = 0;
};

/// A mark layout that the user can choose.
struct MarkOffer {
  MarkLayout layout;
  MarkStyle style;
  PrintCutKind kind;
};

/// An entry of a list from which a tool value is chosen.
struct Choice {
  const char* text;
  double value = 0;
  const char* command = "";  // that sets it in the machine
};

/// A preset's name: as it stands, or the id of a text.
struct PresetName {
  const char* text = nullptr;
  unsigned id = 0;

  constexpr PresetName(const char* text) : text(text) {}
  constexpr PresetName(unsigned id) : id(id) {}
  /// In English, whatever the user reads: it is what files call the preset.
  JOV_String Get() const { return text ? text : GetEnglishText(id); }
};

/// A built-in blade preset. The numbers are positions in the model's lists where it has those, and
/// else machine units. The first of each kind is the usual one.
struct BladeRow {
  PresetName name;
  ToolKind kind = kCutTool;
  int offset = 0;
  std::optional<int> overcut;
  bool automatic = false;  // the machine sets its depth
  bool usual = false;
};

/// A built-in material preset.
struct MaterialRow {
  enum Flags : unsigned {
    kUsual = 0x1,          // chosen at first, of its kind
    kUsualInSecond = 0x2,  // the same for the second holder
    kDraw = 0x4,
    kAbt = 0x8,
    kCreasing = 0x10,
  };
  struct Depths {
    int start, end, plungeSpeed, liftSpeed;
  };

  PresetName name;
  int speed;
  int pressure;
  int passes = 0;  // 0 stands for one
  unsigned flags = 0;
  std::optional<int> bladeOffsetIndex;
  std::optional<int> moveSpeed;  // else the speed
  std::optional<int> scoringPressure;
  std::optional<Depths> depths;
};

/// What is stored of the head's way from a cut cross to where the pointer shows it.
enum class Measuring {
  kNotMeasured,
  kSigned,
  kAbsolute,
  kAsDriven,  // signed too, and the user begins to aim at the offset so far
  kBySensor,  // the machine measures, and tells
};

/// How the offset of a pointer or sensor from the blade is found and kept.
struct Calibration {
  Measuring measuring = Measuring::kSigned;
  /// The page of help for typing the offset; null where it isn't typed.
  const char* typingHelp = "hpgl/CalibrateEdit/intro";
  int64_t limit = 4000;               // machine units, either way
  bool axesSwapped = false;           // the field for x holds the machine's y
  bool firstIsAcross = false;         // that field runs along the carriage, and not along the feed
  int settleMs = 0;                   // after the head's way to the first mark
  bool keepsLineAlive = true;         // while the user aims at marks
  JOV_Point<int64_t> signs = {1, 1};  // with which it is added to a position

  bool IsOffered() const { return measuring != Measuring::kNotMeasured || typingHelp; }
};
/// There is no way to correct an offset, so that nothing counts from it.
inline constexpr Calibration kNotCalibrated = {
    .measuring = Measuring::kNotMeasured, .typingHelp = nullptr, .signs = {0, 0}};

/// Of a machine whose moves, lines and curves are enciphered: a key for each, in that order.
using CommandKeys = std::vector<std::array<uint32_t, 4>>;

struct SpeedAndPressure {
  int speed;
  int pressure;
};

/// A model as it is after a full reset. What isn't set is as on the commonest sign plotter.
/// Offsets and blade values are machine units.
struct Profile {
  /// Settings that only some machines have, and keep in their file.
  enum Extras : unsigned { kOrbit = 0x1, kCylinder = 0x2, kEcraftModes = 0x4 };
  /// Controls that a model's windows have, and for which its driver has no command. They are
  /// greyed.
  enum Unheeded : unsigned {
    kSpeedAndForce = 0x1,
    kSpeedOption = 0x2,  // speed and force are sent whatever it says
    kCarrier = 0x4,
    kAfterCut = 0x8,
    kJogSteps = 0x10,
    kDataRate = 0x20,
    kTraceSpeed = 0x40,
    kSensitivity = 0x80,
  };

  // The machine.
  Driver driver = Driver::kPlotterGeneric;
  CommandLanguage language = CommandLanguage::kCustom;
  /// The corner at which drivers and previews have the origin: 0 to 2 for mats, 3 for rolls.
  int originConvention = 3;
  std::optional<int> secondOriginConvention;
  Orientation orientation = Orientation::kBase;
  bool rotatesHorizontalMat = false;  // others rotate the job of a vertical mat
  MatMargins matMargins;
  /// What its files hold of a page of so many inches, where that is less than lies on the mat.
  JOV_Rect<double> (*getRoomInFile)(JOV_Point<double> page, bool arrowAtLeft) = nullptr;
  ValueScale speed;
  ValueScale force;
  std::vector<CutDrawType> cutTypes = {CutDrawType::kCut, CutDrawType::kDraw,
                                       CutDrawType::kPrintCutCut, CutDrawType::kPrintCutPrint,
                                       CutDrawType::kColorLayerCut};
  bool compensatesBladeItself = false;
  bool extendsPathEnds = false;
  bool antiTimeout = false;  // the line needs a sign of life every second
  bool mergeJobsByTool = false;
  bool secondHolderCreases = false;  // it has no pens to change
  bool originByLaser = false;
  bool readRegMarksOnOpen = false;
  bool forgetsOriginOffset = false;  // it holds only until the program ends
  bool resetsBladeWithCompensation = false;
  const char* camera = "";  // that looks at the marks
  bool scansMat = false;    // a photo of its mat, with what lies on it, can be put behind the page
  unsigned extras = 0;
  CommandKeys commandKeys;

  // The windows.
  uint64_t capabilities = kSignPlotterCaps;
  uint64_t capabilities2 = CAP2_CALIBRATE;
  uint64_t deviceFlags = kSignPlotterGroups;
  unsigned unheeded = 0;
  bool placedByPad = false;  // it draws the mat in, and the user moves its head to where to cut
  bool testMoves = false;    // by that pad, to positions that are typed
  bool hasCarrier = false;
  bool offersRepeat = false;    // of a print and cut, for the next sheet
  double ownMatSize = 0;        // inches a side: the document takes it when the cutter is added
  bool bladeValuesInMm = true;  // follow the names in the list of blade presets
  bool listUserBladePresets = true;

  // Defaults.
  int unitsPerInch = 1016;
  std::optional<JOV_Point<int>> unitsPerInchXY;  // where the axes differ
  JOV_Point<int> laserOffset;
  JOV_Point<int> originOffset;
  JOV_Point<int> secondToolOffset;
  int bladeWidthCompensation = 28;
  int compensationMinAngle = 33;
  CutMode cutMode = CutMode::kOrigin;
  AfterCut afterCut = AfterCut::kRewind;
  bool softwareSpeedForce = false;
  int jogNormal = 50;
  int jogFast = 300;
  int scoringPressure = 5;
  int previewSpeed = 5;
  std::optional<int> moveSpeed;  // where it is sent apart from the cutting speed

  // The connection.
  uint64_t transports = VIA_USB;
  ConnectionType firstTransport = ConnectionType::kUsb;
  JOV_DeviceSettings line = {.nHandshake = JOV_DeviceSettings::kRtsCts, .nBaudRate = 9600};
  std::vector<UsbId> usbIds;  // else those of the usual bridges
  const char* bluetoothName = "";
  const char* logName = "";      // else the model's
  const char* testLogName = "";  // where the test of the connection has its own

  // The marks; the first is chosen at first, unless another is named.
  std::vector<MarkOffer> marks = {
      {MarkLayout::kThreeTop, MarkStyle::kStandard, PrintCutKind::kByHand}};
  std::optional<MarkLayout> firstMarks;
  /// Of what finds them: the pointer that the user aims, or the machine's sensor.
  Calibration pointer;
  Calibration sensor = kNotCalibrated;

  // The tools.
  std::vector<const char*> holders = {"1"};
  int bladeDepths = 0;  // entries of the list of depths
  int bladeOffset = 12;
  int overcut = 40;
  std::span<const Choice> bladeOffsets;  // millimetres; without a list the value is typed
  std::span<const Choice> overcuts;
  std::span<const Choice> qualities;
  std::span<const Choice> languages;  // CommandLanguage
  std::span<const Choice> resolutions;
  /// Where values set by hand start, and what "Cut" and "Pen" have.
  SpeedAndPressure cut = {20, 10};
  SpeedAndPressure pen = {10, 8};
  std::span<const BladeRow> blades;        // else "Blade" and "Pen"
  std::span<const MaterialRow> materials;  // else "Cut" and "Pen"
};

struct ModelRow {
  const char* name;                    // as shown
  const char* settingsName = nullptr;  // in the settings file; else the name
  const char* presetStem = nullptr;    // in the names of the preset files; else the settings name
  std::optional<int> driverModel;      // the number that drivers go by; else the position
  std::function<void(Profile&)> differs;  // from the brand's profile
  /// Else no window shows it and no name selects it, only its position. Such rows come last.
  bool listed = true;
};

/// How the canvas shows a brand's mat.
struct MatFace {
  MatLook look = MatLook::kPlotter;
  const char* name = nullptr;  // in its corners; else the brand's
};

/// An entry of the catalogue.
struct BrandRow {
  const char* identifier;      // in preferences and projects
  const char* key;             // names the settings file
  const char* name = nullptr;  // as shown; else the key
  int typeId;
  int projectId;
  MatFace mat;
  bool offered = true;                 // in the dialogs
  const char* legacyPrefix = nullptr;  // of keys that it keeps among the preferences
  int firstModel = 0;
  Profile profile;
  std::vector<ModelRow> models;
};
