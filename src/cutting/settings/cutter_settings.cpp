/*
 * Keeps the settings of one cutter and works out from them what windows and jobs need. The
 * constructor builds holders from the profile, makes the sets of marks, selects the presets of the
 * tools and lets ResetDefaults fill in the rest. Tool lengths are in device units, so a change of
 * resolution rescales them, while models with lists store positions instead. A tool refers to its
 * material by name, and the preset is looked up anew at each use. After a change to the user's
 * presets, FollowUserPresets brings tools and lists together again.
 */
#include "cutting/settings/cutter_settings.h"

#include <cmath>

#include "cutting/settings/built_in_presets.h"
#include "foundation/files/in_folder.h"
#include "foundation/files/path.h"
#include "foundation/localized_text.h"

namespace {

using Settings = JOV_VektCutterSettings;
using Material = JOV_VektCutMaterialPreset;
using Blade = JOV_VektBladePreset;

// Every bit that GetTransports goes through needs a row here, because the result of its search is
// used without a check.
constexpr TransportRow kTransports[] = {
    {ConnectionType::kUsb, VIA_USB, "USB", "conn_usb"},
    {ConnectionType::kSerial, VIA_SERIAL, "Serial (COM)", "conn_serial"},
    {ConnectionType::kParallel, VIA_PARALLEL, "Parallel (LPT)", "conn_parallel"},
    {ConnectionType::kPrinter, VIA_PRINTER, "Printer", "conn_printer"},
    {ConnectionType::kBluetooth, VIA_BLUETOOTH, "Bluetooth", "conn_bluetooth"},
    {ConnectionType::kBluetoothLE, VIA_BLUETOOTH_LE, "Bluetooth LE", "conn_ble"},
    {ConnectionType::kLocalNetwork, VIA_LOCAL_NETWORK, "Local Network", "conn_localnet"},
    {ConnectionType::kAirPrint, VIA_AIRPRINT, "Air Print", "conn_airprint"},
    {ConnectionType::kTcp, VIA_TCP, "TCP/IP", "conn_tcp"},
    {ConnectionType::kArmsServer, VIA_ARMS_SERVER, "Saga ARMS Server", "conn_saga_arms_server"},
};

// Gives the device units in one of the given unit: at 1016 per inch that is 40 for a millimetre,
// 1016 for an inch and 1 for the machine's own.
double GetUnitsPer(Settings::Unit unit, int64_t unitsPerInch) {
  if (unit == Settings::Unit::kMachine) return 1;
  return double(unitsPerInch) / (unit == Settings::Unit::kMillimetres ? 25.4 : 1);
}

// Null for a position outside the list, negative ones included, so an empty list gives null for
// all of them.
const Choice* FindChoice(std::span<const Choice> list, int64_t index) {
  return index >= 0 && index < std::ssize(list) ? &list[index] : nullptr;
}

/// An entry that isn't there means the first.
const char* GetCommand(std::span<const Choice> list, int64_t index) {
  if (const Choice* choice = FindChoice(list, index)) return choice->command;
  return list.empty() ? "" : list[0].command;
}

const MarkOffer* FindOffer(const Profile& profile, MarkLayout layout) {
  const auto offer = std::ranges::find(profile.marks, layout, &MarkOffer::layout);
  return offer == profile.marks.end() ? nullptr : &*offer;
}

// A type outside the table shares the USB entry, which keeps the index within m_aPorts.
size_t GetPortIndex(ConnectionType type) {
  return size_t(type) < kConnectionTypeCount ? size_t(type) : size_t(ConnectionType::kUsb);
}

}  // namespace

std::span<const TransportRow> GetTransportRows() { return kTransports; }

// Members are set in the order of their declaration, not of this list. The resolution and the
// command keys must be read before the profile is moved away, and the holders need m_pProfile to
// be there.
Settings::JOV_VektCutterSettings(Profile profile, JOV_String name, JOV_String presetStem)
    : m_nUnitsPerInch(profile.unitsPerInch),
      m_vCommandKeys(profile.commandKeys),
      m_pProfile(std::make_shared<const Profile>(std::move(profile))),
      m_sName(std::move(name)),
      m_sPresetStem(std::move(presetStem)),
      m_vHolders(CreateToolHolders(*m_pProfile)) {
  // Offers of the same style share one set of marks. FindRegMarks relies on there being one for
  // each style offered.
  for (const MarkOffer& offer : GetProfile().marks)
    if (std::ranges::count(m_vRegMarks, offer.style, &JOV_VektRegMarks::GetStyle) == 0)
      m_vRegMarks.emplace_back(offer.style, offer.layout);
  for (ToolHolder& holder : m_vHolders) SelectPresetsOfTools(holder);
  // Comes after the holders, since it rescales their tools when the usual resolution differs from
  // the profile's.
  ResetDefaults(kAllGroups);
}

void Settings::ResetDefaults(unsigned groups) {
  const Profile& profile = GetProfile();
  // Orbit, cylinder and motor go back to their defaults whatever groups are asked for.
  m_nOrbitMode = kNoOrbit;
  m_fOrbitDiameter = 1;
  m_bCylinderMode = m_bEnableMotor = false;

  // Must come before the resolution, which depends on the language.
  if (groups & kCommandLanguage) m_nCommandLanguage = profile.language;
  if (groups & kResolution) {
    // Both axes start at the common value, so SetResolution brings them exactly to the new one:
    // from 1000 to 1016 all three end at 1016. Without this an earlier difference between the axes
    // would be scaled along.
    m_nUnitsPerInchX = m_nUnitsPerInchY = m_nUnitsPerInch;
    SetResolution(GetUsualResolution());
    // Has to follow SetResolution, which would otherwise scale the model's own figures for the
    // axes.
    if (profile.unitsPerInchXY) {
      m_nUnitsPerInchX = profile.unitsPerInchXY->x;
      m_nUnitsPerInchY = profile.unitsPerInchXY->y;
    }
  }
  if (groups & kCompensation) {
    m_nBladeWidthCompensation = profile.bladeWidthCompensation;
    m_nCompensationMinAngle = profile.compensationMinAngle;
    // Only the cutting tool of the first holder is reset.
    if (profile.resetsBladeWithCompensation) {
      GetCutTool(0).m_fBladeOffset = profile.bladeOffset;
      GetCutTool(0).m_fOvercut = profile.overcut;
    }
  }
  if ((groups & kMarkLayout) && !profile.marks.empty())
    SetPrintCutRegMarks(profile.firstMarks.value_or(profile.marks[0].layout));
  if (groups & kOriginOffset) {
    m_nOriginOffsetX = profile.originOffset.x;
    m_nOriginOffsetY = profile.originOffset.y;
  }
  if (groups & kLaserOffset) {
    m_nLaserOffsetX = profile.laserOffset.x;
    m_nLaserOffsetY = profile.laserOffset.y;
    m_nZoCalX = m_nZoCalXA = kDefaultZoCal.x;
    m_nZoCalY = m_nZoCalYA = kDefaultZoCal.y;
  }
  if (groups & kSecondToolOffset) {
    m_nRToolOffsetX = profile.secondToolOffset.x;
    m_nRToolOffsetY = profile.secondToolOffset.y;
  }
  if (groups & kLine) {
    m_SerialSettings = profile.line;
    m_nConnectionType = profile.firstTransport;
  }
  if (groups & kPorts) {
    for (int type = 0; type < kConnectionTypeCount; ++type)
      m_aPorts[type].Clear(ConnectionType(type));
    // Must follow the loop, which clears this port with the others.
    if (profile.transports & VIA_ARMS_SERVER) {
      JOV_VektDevicePort& server = m_aPorts[GetPortIndex(ConnectionType::kArmsServer)];
      server.nNumber = profile.line.nTcpPort;
      server.sPath = profile.line.sAddress;
    }
  }
  if (groups & kJobOptions) {
    m_bUseSoftwareSpeedForce = profile.softwareSpeedForce;
    m_nAfterCut = profile.afterCut;
    m_fAfterCutAdvance = 1;
    m_bCutSelection = m_bCutMirrorH = m_bCutMirrorV = false;
    m_nFirmware = kSecondFirmware;
    m_nPaperMode = kTray;
  }
  if (groups & kJog) {
    m_nJogNormal = profile.jogNormal;
    m_nJogFast = profile.jogFast;
  }
  if (groups & kMoveSpeed) {
    m_bUseMoveSpeed = profile.moveSpeed.has_value();
    // Without a move speed in the profile the number is 5, while m_bUseMoveSpeed is off.
    m_nMoveSpeed = profile.moveSpeed.value_or(5);
  }
  if (groups & kScoring) m_nScoringPressure = profile.scoringPressure;
  if (groups & kPreview) m_nPreviewSpeed = profile.previewSpeed;
  if (groups & kCutMode) m_nCutMode = profile.cutMode;
  if (groups & kCutDrawMode) m_nCutDrawMode = kAsDesigned;
  if (groups & kCurveResolution) m_nOriginCurveResolution = kNormalResolution;
  if (groups & kCommSpeed) m_nCommSpeed = kFast;
  if (groups & kSimpleSpeedForce) m_bUseSimpleSpeedForce = !profile.speed.levels.empty();
}

// True in two cases: the machine heeds no speed and force at all, or the user has switched them
// off. The switch counts only where the window offers it and the machine heeds it, so elsewhere a
// cleared m_bUseSoftwareSpeedForce changes nothing.
bool Settings::LeavesValuesToPanel() const {
  return !Heeds(Profile::kSpeedAndForce) ||
         (!m_bUseSoftwareSpeedForce && Has(CAP_SOFTWARE_SPEED_OPTION) &&
          Heeds(Profile::kSpeedOption));
}

bool Settings::JoinsMaterials() const {
  return GetProfile().mergeJobsByTool && !LeavesValuesToPanel();
}

// Speed may come from a slider or from a list, and either is enough. Force has the slider alone.
bool Settings::SendsSpeed() const {
  return (Has(CAP_SPEED) || Has2(CAP2_SPEED_LIST)) && !LeavesValuesToPanel();
}

bool Settings::SendsForce() const { return Has(CAP_PRESSURE) && !LeavesValuesToPanel(); }

// The finer the resolution, the smaller the step. Any setting but low and normal gives 20.
int64_t Settings::GetCurveStep() const {
  if (m_nOriginCurveResolution == kLowResolution) return 50;
  return m_nOriginCurveResolution == kNormalResolution ? 40 : 20;
}
// Each step of speed takes 250 off: 0 gives 1000, 1 gives 750, 3 gives 250. Above 4 the delay
// would be negative.
int64_t Settings::GetCommDelay() const { return 1000 - 250 * m_nCommSpeed; }
// Shrinks as the speed rises, in whole numbers: 60, 30, 20 and 15 for speeds 0 to 3. The added one
// keeps speed 0 from dividing by zero.
int64_t Settings::GetCommBlock() const { return 60 / (m_nCommSpeed + 1); }

int64_t Settings::GetUsualResolution() const {
  // The language counts only for a model that offers a choice of them. Otherwise the profile's own
  // resolution holds.
  const bool bHpgl =
      !GetProfile().languages.empty() && m_nCommandLanguage == CommandLanguage::kHpgl;
  return bHpgl ? 1016 : GetProfile().unitsPerInch;
}

void Settings::SetCommandLanguage(CommandLanguage language) {
  // Stored first, because GetUsualResolution reads it in the next call.
  m_nCommandLanguage = language;
  SetResolution(GetUsualResolution());
}

// Keeps the physical size of the tools' lengths: from 508 to 1016 units per inch an offset of 10
// becomes 20, the same half millimetre. The axes are scaled too, so a difference between them
// stays in proportion. The old resolution is the divisor and must not be 0.
void Settings::SetResolution(int64_t unitsPerInch) {
  const double factor = double(unitsPerInch) / double(m_nUnitsPerInch);
  for (ToolHolder& holder : m_vHolders)
    for (Tool& tool : holder.tools)
      for (double* length : {&tool.m_fBladeOffset, &tool.m_fOvercut}) *length *= factor;
  for (int64_t* axis : {&m_nUnitsPerInchX, &m_nUnitsPerInchY})
    *axis = std::llround(double(*axis) * factor);
  // Replaced last, since the factor comes from the old value.
  m_nUnitsPerInch = unitsPerInch;
}
double Settings::ToDeviceUnitsX(Unit unit, double length) const {
  return length * GetUnitsPer(unit, m_nUnitsPerInchX);
}
double Settings::ToDeviceUnitsY(Unit unit, double length) const {
  return length * GetUnitsPer(unit, m_nUnitsPerInchY);
}
double Settings::FromDeviceUnitsX(Unit unit, double length) const {
  return length / GetUnitsPer(unit, m_nUnitsPerInchX);
}
double Settings::FromDeviceUnitsY(Unit unit, double length) const {
  return length / GetUnitsPer(unit, m_nUnitsPerInchY);
}

JOV_Point<double> Settings::GetOriginOffset(Unit unit) const {
  return {FromDeviceUnitsX(unit, double(m_nOriginOffsetX)),
          FromDeviceUnitsY(unit, double(m_nOriginOffsetY))};
}

void Settings::SetOriginOffset(Unit unit, JOV_Point<double> offset) {
  m_nOriginOffsetX = std::llround(ToDeviceUnitsX(unit, offset.x));
  m_nOriginOffsetY = std::llround(ToDeviceUnitsY(unit, offset.y));
}

std::vector<TransportRow> Settings::GetTransports() const {
  std::vector<TransportRow> offered;
  // This order, not that of kTransports, is the one in which the ways are offered.
  for (const uint64_t bit :
       {VIA_BLUETOOTH, VIA_BLUETOOTH_LE, VIA_LOCAL_NETWORK, VIA_AIRPRINT, VIA_PARALLEL, VIA_PRINTER,
        VIA_ARMS_SERVER, VIA_SERIAL, VIA_TCP, VIA_USB})
    if (GetProfile().transports & bit)
      offered.push_back(*std::ranges::find(kTransports, bit, &TransportRow::bit));
  return offered;
}

const JOV_VektDevicePort& Settings::GetConnectionPort() const {
  return m_aPorts[GetPortIndex(m_nConnectionType)];
}

// Changes the port of the present connection type only, so each type keeps its own while the user
// switches between them. Null clears it.
void Settings::SetConnectionPort(const JOV_VektDevicePort* port) {
  JOV_VektDevicePort& own = m_aPorts[GetPortIndex(m_nConnectionType)];
  if (port)
    own = *port;
  else
    own.Clear();
}

// A layout that the model doesn't offer changes nothing. One set of marks may serve several
// layouts of its style, so it has to be told which one is meant.
bool Settings::SetPrintCutRegMarks(MarkLayout layout) {
  if (!FindOffer(GetProfile(), layout)) return false;
  // Must be stored before GetRegMarks, which looks up the set by this value.
  m_nPrintCutRegMarks = layout;
  GetRegMarks()->SetKind(layout);
  return true;
}

PrintCutKind Settings::GetPrintCutKind() const {
  const MarkOffer* offer = FindOffer(GetProfile(), m_nPrintCutRegMarks);
  return offer ? offer->kind : PrintCutKind::kNone;
}

// The kind of print and cut picks the pointer's or the sensor's figures. Where the window has no
// calibration only the measuring is turned off, and the signs stay in force for GetPointerWay.
Calibration Settings::GetCalibration() const {
  const PrintCutKind kind = GetPrintCutKind();
  Calibration calibration = kind == PrintCutKind::kByHand     ? GetProfile().pointer
                            : kind == PrintCutKind::kBySensor ? GetProfile().sensor
                                                              : kNotCalibrated;
  if (!Has2(CAP2_CALIBRATE)) calibration.measuring = Measuring::kNotMeasured;
  return calibration;
}

// The stored offset has no regard for direction: an x offset of 5 with a sign of -1 gives -5.
JOV_Point<int64_t> Settings::GetPointerWay() const {
  const JOV_Point<int64_t> signs = GetCalibration().signs;
  return {m_nLaserOffsetX * signs.x, m_nLaserOffsetY * signs.y};
}

JOV_VektRegMarks* Settings::FindRegMarks(MarkLayout layout) {
  const MarkOffer* offer = FindOffer(GetProfile(), layout);
  if (!offer) return nullptr;
  // The search can't miss, as the constructor made a set for the style of each offer. The pointer
  // is into m_vRegMarks and holds while that vector isn't resized.
  return &*std::ranges::find(m_vRegMarks, offer->style, &JOV_VektRegMarks::GetStyle);
}
JOV_VektRegMarks* Settings::GetRegMarks() { return FindRegMarks(m_nPrintCutRegMarks); }
const JOV_VektRegMarks* Settings::GetRegMarks() const {
  return const_cast<Settings*>(this)->GetRegMarks();
}

// An unknown holder leaves the choice as it was and gives false, which SetToolKind uses to avoid
// indexing past the list.
bool Settings::SetCurrentTool(int holder) {
  if (HasHolder(holder)) m_nCurrentTool = holder;
  return HasHolder(holder);
}

void Settings::SetToolKind(int holder, ToolKind kind) {
  if (SetCurrentTool(holder)) m_vHolders[holder].kind = kind;
}

void Settings::ResetToolBladeDefaults(Tool& tool) const {
  const bool cuts = tool.m_nKind == kCutTool;
  tool.m_fBladeOffset = cuts ? GetProfile().bladeOffset : 0;
  tool.m_fOvercut = cuts ? GetProfile().overcut : 0;
  // Taken from the usual blade or pen of the first holder, whichever holder the tool belongs to.
  tool.m_nBladeOffsetIndex = GetBladePresets(0).GetDefault(tool.m_nKind).m_nBladeOffsetIndex;
  tool.m_nOvercutIndex = tool.m_nQualityIndex = 0;
  tool.m_bForceCutDraw = false;
  tool.m_nPasses = 1;
}

// The profile decides which member counts: the position where it lists offsets, else the length in
// device units.
double Settings::GetBladeOffsetMm(const Tool& tool) const {
  return GetProfile().bladeOffsets.empty()
             ? FromDeviceUnitsX(Unit::kMillimetres, tool.m_fBladeOffset)
             : BladeOffsetIndexToMm(tool.m_nBladeOffsetIndex);
}
// Writes the length, which GetBladeOffsetMm reads only for models without a list of offsets.
void Settings::SetBladeOffsetMm(Tool& tool, double millimetres) const {
  tool.m_fBladeOffset = ToDeviceUnitsX(Unit::kMillimetres, millimetres);
}
double Settings::GetOvercutMm(const Tool& tool) const {
  return GetProfile().overcuts.empty() ? FromDeviceUnitsX(Unit::kMillimetres, tool.m_fOvercut)
                                       : OvercutIndexToMm(tool.m_nOvercutIndex);
}
void Settings::SetOvercutMm(Tool& tool, double millimetres) const {
  tool.m_fOvercut = ToDeviceUnitsX(Unit::kMillimetres, millimetres);
}
int64_t Settings::GetOvercutUnits(const Tool& tool) const {
  // Whole units stay whole on their way through millimetres.
  return int64_t(ToDeviceUnitsX(Unit::kMillimetres, GetOvercutMm(tool)) + 1e-9);
}
// A position outside the list counts as 0 mm, not as the first entry, unlike in GetCommand.
double Settings::BladeOffsetIndexToMm(int64_t index) const {
  const Choice* choice = FindChoice(GetProfile().bladeOffsets, index);
  return choice ? choice->value : 0;
}
double Settings::OvercutIndexToMm(int64_t index) const {
  const Choice* choice = FindChoice(GetProfile().overcuts, index);
  return choice ? choice->value : 0;
}
const char* Settings::GetQualityCommand(const Tool& tool) const {
  return GetCommand(GetProfile().qualities, tool.m_nQualityIndex);
}
// A pen gets the command of the first entry, whatever position the tool holds.
const char* Settings::GetBladeOffsetCommand(const Tool& tool) const {
  return GetCommand(GetProfile().bladeOffsets,
                    tool.m_nKind == kDrawTool ? 0 : tool.m_nBladeOffsetIndex);
}

// Without a list the number itself is the text. With one, a position outside it gives an empty
// text.
JOV_String Settings::FormatValue(int64_t quality) const {
  if (GetProfile().qualities.empty()) return std::to_string(quality);
  const Choice* choice = FindChoice(GetProfile().qualities, quality);
  return choice ? choice->text : "";
}

// The link is a name and not a pointer, so a user's preset may be removed at any time: the tool
// then falls back to the custom entry of its kind.
const Material& Settings::GetMaterialPreset(const Tool& tool) const {
  const auto& list = GetMaterialPresets(tool.m_nToolIndex);
  const auto& link = tool.m_MaterialPreset;
  const Material* preset = link ? list.FindByName(link->name, link->builtIn) : nullptr;
  return preset ? *preset : list.GetCustomEntry(tool.m_nKind);
}

const Blade& Settings::GetBladePreset(const Tool& tool) const {
  return tool.GetBladePreset(GetBladePresets(tool.m_nToolIndex));
}

// Applies the material that an object carries. A preset found in this machine's list is used as it
// stands there, whatever numbers came along. Only a custom one with a speed brings its own values,
// and these are first cleared of what belongs to another machine. False, with the tool untouched,
// when the name isn't known or is of the other kind.
bool Settings::ApplyObjectPreset(Tool& tool, const Material& carried) const {
  const ToolHolder& holder = GetHolder(tool.m_nToolIndex);
  const Material* preset = holder.materials.FindByName(carried.m_sName, carried.m_bLocked);
  if (!preset || preset->m_nKind != carried.m_nKind) return false;
  // From an older project comes the name alone.
  if (!preset->m_bCustom || !carried.Has(Material::kSpeed)) {
    // What was typed for the blade holds for all materials, but not what came with the user's own.
    if (tool.m_MaterialPreset && !tool.m_MaterialPreset->builtIn)
      tool.SetMaterialPreset(*preset, holder.blades);
    else
      tool.ApplyMaterialPreset(*preset, holder.blades);
    // Set on both paths, so GetMaterialPreset finds this preset for the tool afterwards.
    tool.m_MaterialPreset = {preset->m_sName, preset->m_bLocked};
    return true;
  }
  // A blade that can't be chosen here is another machine's, and its lengths are in that one's
  // steps.
  Material own = carried;
  // Without a blade's name the usual one of that kind stands in, so the checks below have
  // something to look for.
  if (own.m_sHolder.IsEmpty()) own.m_sHolder = holder.blades.GetDefault(own.m_nKind).m_sName;
  const Blade* named = holder.blades.FindByName(own.m_sHolder);
  const int blade = holder.blades.IndexOf(named);
  const bool bBuiltIn = blade >= 0 && blade < holder.blades.GetBuiltInCount();
  // Nor is a built-in one this machine's with another offset, where none can be set. Own values
  // leave out the one that the blade has.
  const bool bSetsOffset = Has(CAP_BLADE_OFFSET_VALUE | CAP_BLADE_OFFSET_LIST) ||
                           GetProfile().deviceFlags & DEVICE_BLADE_OFFSET;
  // The tests run from left to right, so the named blade is read only when its position is that of
  // a built-in one. With no way to set an offset, a carried 12 doesn't fit a blade whose offset is
  // 10, but a carried 10 does.
  const bool bFits = !bBuiltIn || bSetsOffset || !own.Has(Material::kBladeOffset) ||
                     own.m_nBladeOffset == named->m_nBladeOffset;
  // Where the user's blades are listed, the custom entry and the user's own count as known too.
  // Elsewhere only a fitting built-in blade does.
  const bool bListed = GetProfile().listUserBladePresets
                           ? (blade >= 0 && bFits) || holder.blades.FindUserByName(own.m_sHolder)
                           : bBuiltIn && bFits;
  // Dropping the flags leaves the tool's present blade and its lengths alone. The name of the
  // blade that the tool already has is let through, even if it isn't listed.
  if (Has(CAP_TOOL_HOLDER) && own.Has(Material::kHolder) && !bListed &&
      own.m_sHolder != GetBladePreset(tool).m_sName)
    own.m_nFlags &=
        ~uint64_t(Material::kHolder | Material::kBladeOffset | Material::kBladeOffsetIndex |
                  Material::kOvercut | Material::kOvercutIndex | Material::kBladeDepth);
  // Nor was a length typed here that has no field.
  if (!Has(CAP_BLADE_OFFSET_VALUE)) own.m_nFlags &= ~uint64_t(Material::kBladeOffset);
  if (!Has(CAP_OVERCUT_VALUE)) own.m_nFlags &= ~uint64_t(Material::kOvercut);
  // Has to be copied before the preset is applied, as each refused value goes back to what it was
  // here.
  const Tool before = tool;
  tool.SetMaterialPreset(own, holder.blades);
  RefuseForeignValues(tool, before);
  return true;
}

// Judges each value by itself, so one that doesn't fit is put back without losing the others. Both
// limits are allowed. The earlier value is restored without a check of its own.
void Settings::RefuseForeignValues(Tool& tool, const Tool& before) const {
  const Profile& profile = GetProfile();
  const auto check = [&](auto Tool::*member, bool bOffered, double least, double most) {
    const double value = double(tool.*member);
    if (!bOffered || value < least || value > most) tool.*member = before.*member;
  };
  const bool bListed = Has2(CAP2_SPEED_LIST);
  // A speed from a list is its position plus one, so it starts at 1 and 0 is refused.
  const double slowest = bListed ? 1 : profile.speed.min;
  const double fastest = bListed ? kListedSpeeds : profile.speed.max;
  check(&Tool::m_nSpeed, Has(CAP_SPEED) || bListed, slowest, fastest);
  check(&Tool::m_nMoveSpeed, Has(CAP_SPEED) || bListed, slowest, fastest);
  for (const auto force : {&Tool::m_nPressure, &Tool::m_nScoringPressure})
    check(force, Has(CAP_PRESSURE), profile.force.min, profile.force.max);
  for (const auto speed : {&Tool::m_nPlungeSpeed, &Tool::m_nLiftSpeed})
    check(speed, Has2(CAP2_PLUNGE_LIFT_SPEED), 1, kListedSpeeds);
  for (const auto depth : {&Tool::m_nStartDepth, &Tool::m_nEndDepth})
    check(depth, Has2(CAP2_DEPTH), 0, GetMaxDepth());
  check(&Tool::m_nPasses, Has(CAP_PASSES), 1, 100);
  check(&Tool::m_nBladeDepth, true, 0, profile.bladeDepths - 1);
  // An empty list makes the upper limit -1. No position passes then, and the tool keeps the one it
  // had.
  check(&Tool::m_nQualityIndex, true, 0, std::ssize(profile.qualities) - 1);
  check(&Tool::m_nBladeOffsetIndex, true, 0, std::ssize(profile.bladeOffsets) - 1);
  check(&Tool::m_nOvercutIndex, true, 0, std::ssize(profile.overcuts) - 1);
  // The limit is rounded up to a whole unit: one of 39.4 units lets 40 pass, so a largest length
  // that was rounded up isn't refused.
  check(&Tool::m_fBladeOffset, Has(CAP_BLADE_OFFSET_VALUE | CAP_TOOL_HOLDER), 0,
        std::ceil(ToDeviceUnitsX(Unit::kMillimetres, kLargestBladeOffsetMm)));
  check(&Tool::m_fOvercut, Has(CAP_OVERCUT_VALUE | CAP_TOOL_HOLDER), 0,
        std::ceil(ToDeviceUnitsX(Unit::kMillimetres, GetLargestOvercutMm())));
}

// To be called when the user's presets have changed. Each tool takes the new values of its blade
// and material. A tool whose material is gone keeps its present values, which move to the custom
// entry, and is linked to that by name.
void Settings::FollowUserPresets() {
  for (ToolHolder& holder : m_vHolders) {
    for (Tool& tool : holder.tools) {
      if (const Blade& blade = GetBladePreset(tool);
          !blade.m_bLocked && blade.m_nKind == tool.m_nKind)
        tool.ApplyBladePreset(blade);
      const Material& material = GetMaterialPreset(tool);
      if (material.m_bCustom || material.m_nKind != tool.m_nKind) {
        // Comes after the blade's new values are applied, so the custom entries receive those and
        // not the old ones.
        KeepAsCustom(tool);
        tool.m_MaterialPreset = {kCustomPresetNames[tool.m_nKind]};
      } else {
        tool.ApplyMaterialPreset(material, holder.blades);
      }
    }
    // Waits until both tools are done, because it looks up presets through their links.
    SelectPresetsOfTools(holder);
  }
}

void Settings::KeepAsCustom(const Tool& tool) {
  ToolHolder& holder = GetHolder(tool.m_nToolIndex);
  tool.StoreToBladePreset(holder.blades.GetCustomEntry(tool.m_nKind));
  Material& custom = holder.materials.GetCustomEntry(tool.m_nKind);
  tool.StoreToMaterialPreset(custom, true);
  // The blade is looked up by what the tool refers to, and its lock tells the custom material
  // whether the name is a built-in one's.
  const Blade& blade = GetBladePreset(tool);
  custom.SetHolder(blade.m_sName, blade.m_bLocked);
}

// The list of materials remembers the last choice of each kind, so both tools are gone through
// first. The kind in use is set once more at the end, or the holder would be left with whichever
// tool came last.
void Settings::SelectPresetsOfTools(ToolHolder& holder) {
  for (const Tool& tool : holder.tools) holder.materials.SetCurrent(&GetMaterialPreset(tool));
  holder.materials.SetCurrent(&GetMaterialPreset(holder.tools[holder.kind]));
  holder.blades.SetCurrent(&GetBladePreset(holder.tools[holder.kind]));
}

std::vector<JOV_String> Settings::GetBladePresetTexts() const {
  const auto& list = GetBladePresets(m_nCurrentTool);
  std::vector<JOV_String> texts;
  for (const Blade* blade : list.GetShown()) {
    const bool custom = blade == &list.GetCustomEntry(kCutTool);
    // GetShown puts the custom entry after the built-in blades and before the user's, so stopping
    // here leaves out both.
    if (custom && !GetProfile().listUserBladePresets) break;
    const std::string shown = TranslateName(blade->m_sName);
    JOV_String& text = texts.emplace_back(shown);
    const bool hasOffset = blade->Has(Blade::kBladeOffset) || blade->Has(Blade::kBladeOffsetIndex);
    if (custom || !hasOffset || !GetProfile().bladeValuesInMm) continue;
    // A scratch tool takes the blade's values, so the getters turn lengths and positions into
    // millimetres by the same rules as for a real tool.
    Tool tool;
    tool.ApplyBladePreset(*blade);
    const char* name = shown.c_str();
    // A blade with both values reads like "Blade (0.25 mm, 1.00 mm)", and one without an overcut
    // like "Blade (0.25 mm)".
    if (blade->Has(Blade::kOvercut) || blade->Has(Blade::kOvercutIndex))
      text.Format("%s (%.2f mm, %.2f mm)", name, GetBladeOffsetMm(tool), GetOvercutMm(tool));
    else
      text.Format("%s (%.2f mm)", name, GetBladeOffsetMm(tool));
  }
  return texts;
}

JOV_String Settings::GetMaterialPresetFile() const { return "Cut_" + m_sPresetStem.Std() + ".xml"; }
JOV_String Settings::GetBladePresetFile() const { return "Blade_" + m_sPresetStem.Std() + ".xml"; }

// Goes through the lists of the first holder only, as SavePresets does. A file that can't be read
// isn't reported to the caller.
void Settings::LoadPresets(const JOV_Path& folder) {
  GetBladePresets(0).ReadXml(InFolder(folder, GetBladePresetFile()));
  GetMaterialPresets(0).ReadXml(InFolder(folder, GetMaterialPresetFile()));
}

bool Settings::SavePresets(const JOV_Path& folder) {
  const bool blades = GetBladePresets(0).WriteXml(InFolder(folder, GetBladePresetFile()));
  // The earlier result is tested last, so the materials are written even when the blades failed.
  // True only if both files were.
  return GetMaterialPresets(0).WriteXml(InFolder(folder, GetMaterialPresetFile())) && blades;
}

void Settings::RestoreSaveState() {
  // Without a saved state nothing happens, so a second call in a row is harmless.
  if (!m_SaveState) return;
  // Into the same holders: windows keep references to them.
  std::ranges::copy(m_SaveState->holders, m_vHolders.begin());
  m_nCurrentTool = m_SaveState->currentTool;
  // Freed last, since the holders and the current tool are copied out of it above.
  FreeSaveState();
}
