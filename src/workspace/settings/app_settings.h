#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "document/objects/object_defaults.h"
#include "foundation/color.h"
#include "foundation/event.h"
#include "foundation/files/path.h"
#include "foundation/rect.h"
#include "foundation/string.h"

class JOV_Settings;

/// A window layout that the user has saved.
struct JOV_VektWindowLayout {
  JOV_String name;
  int matUnits = 0;  // DocumentUnits
  int matOrientation = 1;
  long matWidth = 1200;  // hundredths of an inch
  long matHeight = 1200;
  JOV_Rect<long> shapesWindow{150, 100, 550, 400};
  JOV_Rect<long> mainWindow{50, 50, 450, 450};
  bool shapesVisible = false;
  bool mainMaximized = false;
  /// Of each group of the side bar: the open section and the height.
  struct Split {
    long section = 0;
    long height = 0;
    bool operator==(const Split&) const = default;
  };
  std::vector<Split> splits;

  bool operator==(const JOV_VektWindowLayout&) const = default;
};

/// The user's preferences and what the program remembers. Each stored value is a member named after
/// its key; preferences.inc declares them.
///
///     workspace.GetSettings().show_rulers = false;
///     workspace.ApplyPreferences();
///
/// Lengths are in inches and angles in degrees. A new instance holds the defaults.
class JOV_VektAppSettings {
 public:
  /// The program's own, loaded at the start and saved at the end. Main thread only.
  static JOV_VektAppSettings& Get();

#define PREFERENCE(type, name, value, ...) type name = value;
#include "workspace/settings/preferences.inc"
#undef PREFERENCE

  // The local network and the two online accounts. Secrets are stored enciphered.
  JOV_String networkPassword;
  struct Account {
    JOV_String userName;
    JOV_String token;
  };
  std::array<Account, 2> accounts;

  // Windows, fonts and folders.
  JOV_Rect<long> mainWindow;  // all zeros before the first run has ended
  JOV_Rect<long> shapesWindow;
  std::vector<JOV_VektWindowLayout> layouts;
  static constexpr int kFirstSavedLayout = 100;
  std::vector<JOV_String> favorite_fonts;

  // Remembered for this run only.
  int m_nGridType = 0;
  double m_dGridSpacing = 0;
  int m_nReferencePoint = 0;  // of position and size: three times the row plus the column
  int m_nDistributeMode = 0;  // over 0 the mat, 1 the selection, 2 its first object
  bool m_bAlignToPage = true;
  bool m_bShowPrintMargin = false;
  bool m_bShowRegMarks = false;
  bool m_bShowPageColor = false;
  bool m_bEraseInverse = false;
  double m_dSpiralTurns = 3;
  double m_dSpiralDivergence = 1;
  double m_dSpiralInnerRadius = 0;
  bool m_bSpiralClockwise = true;
  struct DialogMemory {
    int choice = 0;
    double x = 0;
    double y = 0;
    bool checked = true;
  };
  DialogMemory m_MoveMemory;
  DialogMemory m_ScaleMemory{.x = 1, .y = 1};
  DialogMemory m_RotateMemory;
  std::array<bool, 2> m_BatchChoices{true, true};

  void SetDefaults() { *this = {}; }
  /// A value that is missing or can't be used leaves its member.
  void LoadAll();
  /// False when the file can't be written.
  bool SaveAll() const;
  void LoadLanguageCode();
  /// Only what the cut window remembers, in the preferences of any program.
  void LoadCutMemory(const char* domain);
  void SaveCutMemory(const char* domain) const;
  /// Raised by LoadAll and SaveAll, for those who keep lists of their own in the same file.
  static JOT_Event<JOV_Settings&>& GetLoadEvent();
  static JOT_Event<JOV_Settings&>& GetSaveEvent();

  /// What the account's server handed over at signing in; none unless name and token are there too.
  /// The index is 0 or 1.
  std::optional<std::string> LoadAccount(size_t index);
  /// Stores all three at once, or forgets them when one is empty.
  void SaveAccount(size_t index, const Account& account, const std::string& data);

  /// Whatever the case of the letters; null without one.
  JOV_VektWindowLayout* FindLayout(const JOV_String& name);
  /// Replaces the one of that name, or adds it, and makes it current.
  void StoreLayout(const JOV_VektWindowLayout& layout);
  void RemoveLayout(const JOV_VektWindowLayout* layout);

  /// Between the finest lines of the user's grid.
  double GetGridSpacing() const { return user_grid_hdistance / user_grid_hsubdivisions; }
  /// Sets m_dGridSpacing and snap_grid too.
  void SetGridType(int type);
  int GetSvgDpi() const;
  JOV_Path GetLibraryFolder() const;
  JOV_Path GetArtworkFolder() const;
  /// The page in the user's language where there is one.
  JOV_Path GetHelpFilePath(const JOV_String& name, const JOV_Path& folder) const;
};
