#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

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
/// its key, with its default here and its row in the table of app_settings.cpp.
///
///     workspace.GetSettings().show_rulers = false;
///     workspace.ApplyPreferences();
///
/// Lengths are in inches and angles in degrees. A new instance holds the defaults.
class JOV_VektAppSettings {
 public:
  /// The program's own, loaded at the start and saved at the end. Main thread only.
  static JOV_VektAppSettings& Get();

  // Start and general behaviour.
  bool first_run = true;
  JOV_String lang_code;
  bool check_software_updates = true;
  bool recover_crash = false;
  bool shortcut_warn = true;
  bool show_hints = true;
  bool show_toolbar = true;
  bool show_statusbar = true;
  bool show_first_calibrate_warning = true;
  bool show_font_menu_sample = true;
  int last_colorpick_cmode = 2;
  bool embed_image_dravo = true;
  bool trace_prompt_continue = false;
  bool old_font_scan = false;
  bool display_full_settings_path = false;
  bool always_overwrite = false;
  bool auto_prop_tabs = false;
  bool disable_quicktime = false;
  bool warn_too_many_fonts = true;
  bool show_svg_preview = true;
  bool show_svg_preview_outlines = true;
  bool show_dravo_preview = true;
  bool disable_open_preview = false;
  double touch_thresh = 0;
  int tool_submenu_delay = 0;
  bool spooler_remove_after_done = true;
  bool cut_connection_check = false;
  bool show_cut_data_sent_window = true;
  bool import_flat = false;
  bool fill_closed_only = true;
  bool taviso_start = false;
  bool scale_stroke = false;

  // Mat, view, grid and snapping.
  bool auto_scale_mat_to_fit_window = true;
  bool keep_mat_visible = true;
  bool keep_drag_objects_on_mat = false;
  bool remember_last_mat_size = true;
  int last_mat_xu = 1200;  // hundredths of an inch
  int last_mat_yu = 1200;
  int last_material_wu = 12000;  // thousandths
  int last_material_hu = 12000;
  bool last_mat_orientation = false;  // true: horizontal
  double last_mat_zoom = 1;
  JOV_String last_mat_custom;
  int last_mat_units = 1;  // DocumentUnits
  bool show_rulers = true;
  bool show_grid = true;
  bool show_guidelines = true;
  bool show_mat_cake_circles = false;
  bool outlines_only = false;
  bool print_outlines_only = false;
  int workspace_alpha_fill = 100;  // per cent
  double user_grid_hdistance = 6;  // the grid is square
  int user_grid_hsubdivisions = 6;
  bool snap_grid = false;
  bool snap_obj = true;
  bool snap_objc = true;
  bool snap_objl = false;
  bool snap_guide = false;

  // The preview of a cut.
  bool show_preview_pen_colors = true;
  bool show_preview_reg_marks = true;
  bool show_preview_print_margins = false;
  bool show_preview_nodes = false;
  bool show_preview_cut = true;
  bool show_preview_draw = true;
  bool show_preview_score = true;
  bool show_preview_print = false;
  int preview_window_x = -1;  // no place yet
  int preview_window_y = -1;

  // Editing and tools.
  bool keep_proportions_by_default = true;
  bool keep_proportions_free_transform = false;
  double default_shadow_size = 0.05;
  bool auto_simplify = true;
  int auto_simplify_thresh = 10;  // hundredths
  bool simplify_show_nodes = false;
  int simplify_thresh = 10;
  double angle_constrain = 15;
  double nudge_increment = 0.01;
  double arrow_key_increment = 0.1;
  double path_offset_inch = 0.1;
  double path_offset_miter = 1;
  bool path_offset_inset = false;
  int path_offset_type = 2;
  double linefill_spacing = 0.05;
  double linefill_angle = 0;
  int linefill_crosshatch = 0;
  bool linefill_alternate = true;
  bool linefill_original = false;
  bool draw_bez_constrain = false;
  bool draw_shape_constain = false;
  bool crop_selection = false;
  double freehand_smooth = 20;
  int brush_shape = 0;
  double brush_thick = 0.25;
  int erase_shape = 0;
  double erase_thick = 0.25;
  bool erase_keep_closed = true;
  double stencil_width = 0.1;
  bool stencil_neg = true;
  int shape_star_pts = 5;
  double shape_star_radius = 0.5;
  int shape_poly_corners = 5;
  double shape_rrect_radius = 0.25;
  int grip_mode = 0;       // 0 basic, 1 advanced
  int dropper_sample = 0;  // 0 stroke and fill, 1 fill, 2 stroke
  int trace_m = 0;         // 0 monochrome, 1 colours, 2 one colour
  int trace_mps = 1;
  double weed_bo = 0.2;
  int svg_dpi = 0;  // see GetSvgDpi
  JOV_Color last_fillcolor;
  JOV_Color last_strokecolor;

  // Effects.
  bool fx_auto_update = false;
  double fx_wrapper_td = 2.25;
  double fx_wrapper_bd = 1.5;
  double fx_wrapper_sh = 2.25;
  double fx_wrapper_x = 0;
  double fx_wrapper_y = 0;
  double fx_wrapper_w = 1;
  double fx_wrapper_h = 1;
  bool fx_wrapper_at = true;
  bool fx_wrapper_kp = true;

  // Export.
  int export_dpi = 72;
  bool export_svg_ds = false;
  bool export_reg_marks = false;
  bool export_selection = false;
  bool export_bg_transparent = false;
  uint32_t export_bg_color = 0xffffffff;  // packed
  bool export_crop = false;
  double export_crop_bx = 0;
  double export_crop_by = 0;
  bool export_drop_shadow = false;
  bool export_drop_shadow_layers = false;
  uint32_t export_drop_shadow_color = 0xff000000;
  double export_drop_shadow_x = 0.1;
  double export_drop_shadow_y = 0.1;
  double export_drop_shadow_blur = 5;
  double export_drop_shadow_opacity = 0.5;

  // What the cut window remembers.
  bool cuttiles = false;
  int cutcolor_j = 0;  // 0 one job, 1 several
  int cutcolor_c = 0;  // 0 by fill, 1 by stroke
  bool cutmpreset = false;
  int cutmpreset_j = 0;   // 0 one job, 1 several
  int cutmpreset_jo = 1;  // 0 "n", 1 "p"

  // The local network and the two online accounts. Secrets are stored enciphered.
  bool autostart_server = false;
  bool server_pass = false;
  JOV_String networkPassword;
  struct Account {
    JOV_String userName;
    JOV_String token;
  };
  std::array<Account, 2> accounts;

  // Windows, fonts and folders.
  JOV_Rect<long> mainWindow;  // all zeros before the first run has ended
  bool lastwnd_work_max = false;
  JOV_Rect<long> shapesWindow;
  bool lstwnd_shape_sh = false;
  std::vector<JOV_VektWindowLayout> layouts;
  static constexpr int kFirstSavedLayout = 100;
  int current_workspace = 1;  // 0 and 1 are built in
  std::vector<JOV_String> favorite_fonts;
  JOV_String user_library_path;  // empty for the usual ones
  JOV_String user_art_path;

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
  /// Replaces the one of that name, or adds it and makes it current.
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
