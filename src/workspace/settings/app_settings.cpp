#include "workspace/settings/app_settings.h"

#include <algorithm>
#include <cmath>
#include <variant>

#include "foundation/files/in_folder.h"
#include "foundation/settings.h"
#include "workspace/settings/app_folders.h"
#include "workspace/settings/secrets.h"

namespace {

using Settings = JOV_VektAppSettings;

struct Key {
  const char* name;
  std::variant<bool Settings::*, int Settings::*, uint32_t Settings::*, double Settings::*,
               JOV_String Settings::*, JOV_Color Settings::*>
      member;
  /// Of a number: what lies outside comes from a damaged file.
  double least = -1e7;
  double most = 1e7;
  /// Of a choice that is stored as a word.
  std::array<const char*, 3> words{};
  /// What the cut window remembers is kept in the preferences of other programs too.
  bool isCutMemory = false;
};

const Key kKeys[] = {
#define PREFERENCE(type, name_, value, ...) \
  {.name = #name_, .member = &Settings::name_, __VA_ARGS__},
#include "workspace/settings/preferences.inc"
#undef PREFERENCE
    {"fx_auto_update_preview", &Settings::fx_auto_update},
};

struct AccountKeys {
  const char* userName;
  const char* token;
  const char* data;
};
constexpr AccountKeys kAccountKeys[] = {{"share_username", "stoken", "user_ds"},
                                        {"share_username2", "stoken2", "user_ds2"}};
constexpr char kPasswordKey[] = "wi_val";
constexpr std::array<const char*, 3> kUnitWords{"inch", "mm", "cm"}, kOrientationWords{"h", "v"};
/// Of favourite fonts, layouts and their splits.
constexpr int kLongestList = 10000;

void ReadWord(const JOV_Settings& store, const char* key, const std::array<const char*, 3>& words,
              int& value) {
  JOV_String word;
  if (!store.GetString(key, word)) return;
  for (size_t i = 0; i < words.size(); ++i)
    if (words[i] && word == words[i]) value = int(i);
}

void WriteWord(JOV_Settings& store, const char* key, const std::array<const char*, 3>& words,
               int value) {
  if (size_t(value) < words.size() && words[size_t(value)])
    store.SetString(key, words[size_t(value)]);
}

void Read(const JOV_Settings& store, const Key& key, bool& value) {
  store.GetBool(key.name, value);
}
void Read(const JOV_Settings& store, const Key& key, JOV_String& value) {
  store.GetString(key.name, value);
}
void Read(const JOV_Settings& store, const Key& key, JOV_Color& value) {
  store.GetColor(key.name, value);
}
void Read(const JOV_Settings& store, const Key& key, uint32_t& value) {
  if (long stored; store.GetLong(key.name, stored)) value = uint32_t(stored);
}
void Read(const JOV_Settings& store, const Key& key, int& value) {
  if (key.words[0]) return ReadWord(store, key.name, key.words, value);
  if (int stored; store.GetInt(key.name, stored) && stored >= key.least && stored <= key.most)
    value = stored;
}
void Read(const JOV_Settings& store, const Key& key, double& value) {
  if (double stored; store.GetDouble(key.name, stored) && stored >= key.least && stored <= key.most)
    value = stored;
}

void Write(JOV_Settings& store, const Key& key, bool value) { store.SetBool(key.name, value); }
void Write(JOV_Settings& store, const Key& key, const JOV_String& value) {
  store.SetString(key.name, value);
}
void Write(JOV_Settings& store, const Key& key, const JOV_Color& value) {
  store.SetColor(key.name, value);
}
void Write(JOV_Settings& store, const Key& key, uint32_t value) { store.SetLong(key.name, value); }
void Write(JOV_Settings& store, const Key& key, double value) { store.SetDouble(key.name, value); }
void Write(JOV_Settings& store, const Key& key, int value) {
  if (key.words[0]) return WriteWord(store, key.name, key.words, value);
  store.SetLong(key.name, value);
}

/// Of the program's own preferences all, of any other program's what the cut window remembers.
void ReadKeys(const JOV_Settings& store, Settings& settings, bool isOwn = true) {
  for (const Key& key : kKeys)
    if (isOwn || key.isCutMemory)
      std::visit([&](auto member) { Read(store, key, settings.*member); }, key.member);
}

void WriteKeys(JOV_Settings& store, const Settings& settings, bool isOwn = true) {
  for (const Key& key : kKeys)
    if (isOwn || key.isCutMemory)
      std::visit([&](auto member) { Write(store, key, settings.*member); }, key.member);
}

int ReadCount(const JOV_Settings& store, const std::string& key) {
  int count = 0;
  store.GetInt(key.c_str(), count);
  return std::clamp(count, 0, kLongestList);
}

/// A window's place has four keys: the prefix and x, y, w and h.
void ReadWindow(const JOV_Settings& store, const std::string& prefix, JOV_Rect<long>& rect) {
  const auto read = [&](char letter, long otherwise) {
    int value = int(otherwise);
    store.GetInt((prefix + letter).c_str(), value);
    return long{value};
  };
  const long x = read('x', rect.left), y = read('y', rect.top);
  rect = {x, y, x + read('w', rect.Width()), y + read('h', rect.Height())};
  if (rect.IsEmpty()) rect = {};
}

void WriteWindow(JOV_Settings& store, const std::string& prefix, const JOV_Rect<long>& rect) {
  for (const auto& [letter, value] : {std::pair('x', rect.left), std::pair('y', rect.top),
                                      std::pair('w', rect.Width()), std::pair('h', rect.Height())})
    store.SetLong((prefix + letter).c_str(), value);
}

/// A size in hundredths of an inch, from two keys of which neither counts alone.
template <class T>
void ReadSize(const JOV_Settings& store, const std::string& widthKey, const std::string& heightKey,
              double factor, T& width, T& height) {
  double w = 0, h = 0;
  if (!store.GetDouble(widthKey.c_str(), w) || !store.GetDouble(heightKey.c_str(), h)) return;
  const auto isSize = [factor](double side) {
    return side * factor >= 100 && side * factor <= 120000;
  };
  if (!isSize(w) || !isSize(h)) return;
  width = T(std::lround(w * factor));
  height = T(std::lround(h * factor));
}

std::string GetLayoutPrefix(size_t index) { return "w" + std::to_string(index) + "_"; }

JOV_VektWindowLayout ReadLayout(const JOV_Settings& store, const std::string& w) {
  enum Texts : unsigned { kTextUnnamedLayout = 1152 };
  JOV_VektWindowLayout layout{.name = JOV_String(kTextUnnamedLayout)};
  store.GetString((w + "name").c_str(), layout.name);
  ReadWord(store, (w + "matUnits").c_str(), kUnitWords, layout.matUnits);
  ReadWord(store, (w + "matOrientation").c_str(), kOrientationWords, layout.matOrientation);
  ReadSize(store, w + "matWU", w + "matHU", 1, layout.matWidth, layout.matHeight);
  ReadSize(store, w + "matW", w + "matH", 100, layout.matWidth, layout.matHeight);
  ReadWindow(store, w + "shapes", layout.shapesWindow);
  ReadWindow(store, w + "main", layout.mainWindow);
  store.GetBool((w + "shapesVisible").c_str(), layout.shapesVisible);
  store.GetBool((w + "mainmax").c_str(), layout.mainMaximized);
  for (int i = 0, count = ReadCount(store, w + "propsplits"); i < count; ++i) {
    JOV_VektWindowLayout::Split split;
    if (store.GetLong((w + "propi" + std::to_string(i)).c_str(), split.section) &&
        store.GetLong((w + "proph" + std::to_string(i)).c_str(), split.height))
      layout.splits.push_back(split);
  }
  return layout;
}

void WriteLayout(JOV_Settings& store, size_t index, const JOV_VektWindowLayout& layout) {
  const std::string w = GetLayoutPrefix(index);
  store.SetLong((w + "id").c_str(), long(index));
  store.SetString((w + "name").c_str(), layout.name);
  WriteWord(store, (w + "matUnits").c_str(), kUnitWords, layout.matUnits);
  WriteWord(store, (w + "matOrientation").c_str(), kOrientationWords, layout.matOrientation);
  store.SetLong((w + "matWU").c_str(), layout.matWidth);
  store.SetLong((w + "matHU").c_str(), layout.matHeight);
  // The older keys would win over these at the next start.
  store.Remove((w + "matW").c_str());
  store.Remove((w + "matH").c_str());
  WriteWindow(store, w + "shapes", layout.shapesWindow);
  WriteWindow(store, w + "main", layout.mainWindow);
  store.SetBool((w + "shapesVisible").c_str(), layout.shapesVisible);
  store.SetBool((w + "mainmax").c_str(), layout.mainMaximized);
  store.SetLong((w + "propsplits").c_str(), long(layout.splits.size()));
  for (size_t i = 0; i < layout.splits.size(); ++i) {
    store.SetLong((w + "propi" + std::to_string(i)).c_str(), layout.splits[i].section);
    store.SetLong((w + "proph" + std::to_string(i)).c_str(), layout.splits[i].height);
  }
}

Settings::Account ReadAccount(const JOV_Settings& store, const AccountKeys& keys) {
  Settings::Account account;
  store.GetString(keys.userName, account.userName);
  account.token = ReadSecret(store, keys.token, account.userName);
  return account.token.IsEmpty() ? Settings::Account{} : account;
}

void WriteAccount(JOV_Settings& store, const AccountKeys& keys, const Settings::Account& account) {
  WriteSecret(store, keys.token, account.userName, account.token);
  if (!account.token.IsEmpty()) return void(store.SetString(keys.userName, account.userName));
  store.Remove(keys.userName);
  store.Remove(keys.data);
}

/// Where other programs find this one, and where they leave files for it.
std::array<std::pair<const char*, JOV_Path>, 2> GetPublishedPaths() {
  return {{{"app_path", platform::GetFolder(platform::Folder::kApplication)},
           {"import_path", JOV_VektAppFolders::Get(JOV_VektAppFolders::kImport)}}};
}

}  // namespace

JOV_VektAppSettings& JOV_VektAppSettings::Get() {
  static JOV_VektAppSettings settings;
  return settings;
}

JOT_Event<JOV_Settings&>& JOV_VektAppSettings::GetLoadEvent() {
  static JOT_Event<JOV_Settings&> event;
  return event;
}

JOT_Event<JOV_Settings&>& JOV_VektAppSettings::GetSaveEvent() {
  static JOT_Event<JOV_Settings&> event;
  return event;
}

void JOV_VektAppSettings::LoadLanguageCode() { JOV_Settings().GetString("lang_code", lang_code); }

void JOV_VektAppSettings::LoadAll() {
  JOV_Settings store;
  SetGridType(0);
  ReadSize(store, "last_mat_x", "last_mat_y", 100, last_mat_xu, last_mat_yu);
  store.GetInt("export_dpi", export_svg_dpi);  // one that was stored for both goes on to count
  ReadKeys(store, *this);
  taviso_start = scale_stroke = false;  // stored for others to read
  networkPassword = ReadSecret(store, kPasswordKey, {});
  for (size_t i = 0; i < accounts.size(); ++i) accounts[i] = ReadAccount(store, kAccountKeys[i]);
  ReadWindow(store, "lstwnd_work_", mainWindow);
  ReadWindow(store, "lstwnd_shape_", shapesWindow);

  favorite_fonts.clear();
  for (int i = 0, count = ReadCount(store, "favorite_fonts"); i < count; ++i)
    if (JOV_String name; store.GetString(("favfont" + std::to_string(i)).c_str(), name))
      favorite_fonts.push_back(name);
  layouts.clear();
  for (size_t i = 0, count = size_t(ReadCount(store, "total_workspaces"));
       i < count && store.Exists((GetLayoutPrefix(i) + "id").c_str()); ++i)
    layouts.push_back(ReadLayout(store, GetLayoutPrefix(i)));

  for (const auto& [key, path] : GetPublishedPaths())
    if (JOV_String stored; !store.GetString(key, stored) || !path.Equals(stored.Std()))
      store.SetString(key, path.GetPathText());
  GetLoadEvent().Fire(store);
}

bool JOV_VektAppSettings::SaveAll() const {
  JOV_Settings store;
  WriteKeys(store, *this);
  WriteSecret(store, kPasswordKey, {}, networkPassword);
  for (size_t i = 0; i < accounts.size(); ++i) WriteAccount(store, kAccountKeys[i], accounts[i]);
  WriteWindow(store, "lstwnd_work_", mainWindow);
  WriteWindow(store, "lstwnd_shape_", shapesWindow);

  store.SetLong("favorite_fonts", long(favorite_fonts.size()));
  for (size_t i = 0; i < favorite_fonts.size(); ++i)
    store.SetString(("favfont" + std::to_string(i)).c_str(), favorite_fonts[i]);
  store.SetLong("total_workspaces", long(layouts.size()));
  for (size_t i = 0; i < layouts.size(); ++i) WriteLayout(store, i, layouts[i]);

  for (const auto& [key, path] : GetPublishedPaths()) store.SetString(key, path.GetPathText());
  GetSaveEvent().Fire(store);
  return store.Close();
}

void JOV_VektAppSettings::LoadCutMemory(const char* domain) {
  ReadKeys(JOV_Settings(domain), *this, false);
}

void JOV_VektAppSettings::SaveCutMemory(const char* domain) const {
  JOV_Settings store(domain);
  WriteKeys(store, *this, false);
}

std::optional<std::string> JOV_VektAppSettings::LoadAccount(size_t index) {
  const JOV_Settings store;
  Account& account = accounts.at(index);
  account = ReadAccount(store, kAccountKeys[index]);
  platform::Bytes data;
  if (account.userName.IsEmpty() || !store.GetData(kAccountKeys[index].data, data)) return {};
  return std::string(data.begin(), data.end());
}

void JOV_VektAppSettings::SaveAccount(size_t index, const Account& account,
                                      const std::string& data) {
  const bool complete = !account.userName.IsEmpty() && !account.token.IsEmpty() && !data.empty();
  accounts.at(index) = complete ? account : Account{};
  JOV_Settings store;
  WriteAccount(store, kAccountKeys[index], accounts[index]);
  if (complete) store.SetData(kAccountKeys[index].data, {data.begin(), data.end()});
}

JOV_VektWindowLayout* JOV_VektAppSettings::FindLayout(const JOV_String& name) {
  for (JOV_VektWindowLayout& layout : layouts)
    if (layout.name.Equals(name, false)) return &layout;
  return nullptr;
}

void JOV_VektAppSettings::StoreLayout(const JOV_VektWindowLayout& layout) {
  JOV_VektWindowLayout* place = FindLayout(layout.name);
  if (!place) place = &layouts.emplace_back();
  *place = layout;
  current_workspace = kFirstSavedLayout + int(place - layouts.data());
}

void JOV_VektAppSettings::RemoveLayout(const JOV_VektWindowLayout* layout) {
  const auto found = std::ranges::find(layouts, layout, [](const auto& own) { return &own; });
  if (found == layouts.end()) return;
  const int number = kFirstSavedLayout + int(found - layouts.begin());
  layouts.erase(found);
  if (current_workspace == number) current_workspace = Settings{}.current_workspace;
  if (current_workspace > number) --current_workspace;
}

void JOV_VektAppSettings::SetGridType(int type) {
  constexpr double kCm = 1 / 2.54, kUnchanged = -1;
  const double user = GetGridSpacing();
  // One row for each kind of ruler, each beginning with no grid and the user's.
  // clang-format off
  const double spacings[] = {
      0, user, 1, 0.5, 0.25, 0.2, 0.0625, 0.03125, 0.015625, kUnchanged,
      0, user, 2, 1.5, 1, 0.75, 0.5, 0.25, kUnchanged,
      0, user * kCm, 2 * kCm, 1.5 * kCm, kCm, 0.5 * kCm, 0.2 * kCm};
  // clang-format on
  m_nGridType = type;
  if (size_t(type) >= std::size(spacings) || spacings[type] == kUnchanged) return;
  m_dGridSpacing = spacings[type];
  snap_grid = m_dGridSpacing != 0;
}

int JOV_VektAppSettings::GetSvgDpi() const {
  constexpr int kDpi[] = {72, 90, 96, 100, 300};
  return kDpi[size_t(svg_dpi) < std::size(kDpi) ? svg_dpi : 0];
}

JOV_Path JOV_VektAppSettings::GetLibraryFolder() const {
  if (!user_library_path.IsEmpty()) return user_library_path.Std();
  return JOV_VektAppFolders::Get(JOV_VektAppFolders::kSharedLibrary);
}

JOV_Path JOV_VektAppSettings::GetArtworkFolder() const {
  if (!user_art_path.IsEmpty()) return user_art_path.Std();
  return JOV_VektAppFolders::Get(JOV_VektAppFolders::kSharedArtwork);
}

JOV_Path JOV_VektAppSettings::GetHelpFilePath(const JOV_String& name,
                                              const JOV_Path& folder) const {
  JOV_Path page = InFolder(folder, name.Std() + "_" + lang_code.Std() + ".html");
  if (lang_code.IsEmpty() || lang_code == "EN" || !page.FileExists())
    page = InFolder(folder, name.Std() + ".html");
  return page;
}
