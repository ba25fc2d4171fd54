/*
 * Holds the user's named mat sizes, moves them in and out of the settings, and passes the current
 * document's mat on to new ones. Static initialization attaches Load and Save to the settings'
 * events, and both work on the one list that Get returns. In the settings, each size is a numbered
 * group of keys.
 */
#include "app/frame/mat_sizes.h"

#include <algorithm>

#include "foundation/settings.h"
#include "workspace/length_fields.h"
#include "workspace/settings/last_mat.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kMatSizeStep = 110010 };

// Limits the loop in Load, whatever count the settings hold.
constexpr long kMostSizes = 1000;
/// Lists that were saved without it have the side along the feed as their width.
constexpr char kWidthIsAcross[] = "custom_mat_across";

// Key("w", 3) gives "custom_mat_w_3".
std::string Key(const char* field, long index) {
  return std::string("custom_mat_") + field + "_" + std::to_string(index);
}

const bool kAttached = [] {
  JOV_VektAppSettings::GetLoadEvent().Attach(
      [](JOV_Settings& store) { JOV_VektMatSizeList::Get().Load(store); });
  JOV_VektAppSettings::GetSaveEvent().Attach(
      [](JOV_Settings& store) { JOV_VektMatSizeList::Get().Save(store); });
  return true;
}();

}  // namespace

JOV_String JOV_VektMatSizeItem::GetTitle(const char* inchSign) const {
  const double factor = GetUnitsPerInch(units);
  const std::string unit =
      units == DocumentUnits::kInch ? inchSign : std::string(" ") + GetUnitName(units);
  // The width comes first: x 12000 and y 6000 in inches read as 6.00 x 12.00.
  return FormatString("%s (%.2f x %.2f%s)", name.GetString(), MilliInchToInch(size.y) * factor,
                      MilliInchToInch(size.x) * factor, unit.c_str());
}

JOV_VektMatSizeList& JOV_VektMatSizeList::Get() {
  static JOV_VektMatSizeList list;
  return list;
}

JOV_VektMatSizeItem* JOV_VektMatSizeList::FindByName(const JOV_String& name) {
  const auto found = std::ranges::find_if(items, [&name](const JOV_VektMatSizeItem& item) {
    return StringCompareNoCase(item.name, name) == 0;
  });
  return found == items.end() ? nullptr : &*found;
}

void JOV_VektMatSizeList::Load(const JOV_Settings& settings) {
  items.clear();
  long count = 0;
  settings.GetLong("custom_mat_sz", count);
  bool widthIsAcross = false;
  settings.GetBool(kWidthIsAcross, widthIsAcross);
  for (long i = 0; i < std::min(count, kMostSizes); ++i) {
    JOV_VektMatSizeItem item;
    // A number without a name is passed over, and the later ones are still read.
    if (!settings.GetString(Key("name", i).c_str(), item.name)) continue;
    JOV_String unit;
    settings.GetString(Key("u", i).c_str(), unit);
    // Any other unit text leaves the item in inches.
    for (const DocumentUnits units : {DocumentUnits::kMillimeter, DocumentUnits::kCentimeter})
      if (unit.Std() == GetUnitName(units)) item.units = units;
    for (const auto& [field, side] : {std::pair("w", &item.size.y), {"h", &item.size.x}}) {
      settings.GetLong(Key(field, i).c_str(), *side);
      *side = std::clamp(*side, JOV_VektData::kMinMatSize, JOV_VektData::kMaxMatSize);
    }
    // An old list with w 24000 and h 12000 was read as y 24000 and x 12000; the swap puts the
    // 24000 back along the feed.
    if (!widthIsAcross) std::swap(item.size.x, item.size.y);
    items.push_back(std::move(item));
  }
}

void JOV_VektMatSizeList::Save(JOV_Settings& settings) const {
  // Keys left over from a longer list are not removed here, but Load stops at this count and does
  // not read them.
  settings.SetLong("custom_mat_sz", long(items.size()));
  settings.SetBool(kWidthIsAcross, true);
  for (long i = 0; const JOV_VektMatSizeItem& item : items) {
    settings.SetString(Key("name", i).c_str(), item.name);
    settings.SetString(Key("u", i).c_str(), GetUnitName(item.units));
    settings.SetLong(Key("w", i).c_str(), item.size.y);
    // i moves on here, so this must stay the last use of it in the loop.
    settings.SetLong(Key("h", i++).c_str(), item.size.x);
  }
}

// Needs a current document. RememberMat follows the change because it reads the mat back from that
// document.
void SetCustomMatSize(Workspace& workspace, MatSize size) {
  UndoScope step(workspace, kMatSizeStep);
  workspace.GetCurrentData()->SetMatSizeRaw(size.x, size.y);
  step.Commit();
  RememberMat(workspace);
}

void RememberMat(Workspace& workspace) {
  const JOV_VektData* data = workspace.GetCurrentData();
  if (!data) return;
  JOV_VektAppSettings& settings = workspace.GetSettings();
  const JOV_VektData::Mat& mat = data->GetMat();
  SetLastMatSize(settings, mat.size, mat.materialSize);
  // Kept as a bool, true for horizontal, whatever the number of the enum value.
  settings.last_mat_orientation = mat.orientation == JOV_VektData::kHorizontal;
  settings.last_mat_units = int(data->GetUnits());
  settings.last_mat_zoom = data->GetZoom();
}
