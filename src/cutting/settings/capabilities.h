#pragma once

#include <cstdint>

// What the windows offer for a machine. They ask for these bits, never for a brand.

/// The cut window: JOV_VektCutterSettings::m_nCapabilities.
inline constexpr uint64_t CAP_MODEL_CHOICE = 0x1;
inline constexpr uint64_t CAP_PORT_CHOICE = 0x2;
inline constexpr uint64_t CAP_CUT_MODE = 0x8;
inline constexpr uint64_t CAP_TOOL_HOLDER = 0x10;
inline constexpr uint64_t CAP_PASSES = 0x20;
inline constexpr uint64_t CAP_SPEED_FORCE = 0x40;
inline constexpr uint64_t CAP_CUT_MODE_PREVIEW = 0x100;  // the preview follows the cut mode
inline constexpr uint64_t CAP_HOLDER_EXTRAS = 0x200;
inline constexpr uint64_t CAP_BLADE_OFFSET_VALUE = 0x400;
inline constexpr uint64_t CAP_OVERCUT_VALUE = 0x800;
/// The user may leave speed and force to the machine's panel.
inline constexpr uint64_t CAP_SOFTWARE_SPEED_OPTION = 0x1000;
inline constexpr uint64_t CAP_PRINT_AND_CUT = 0x2000;
inline constexpr uint64_t CAP_CENTER_MODE = 0x8000;  // the third cut mode
inline constexpr uint64_t CAP_AFTER_CUT = 0x10000;
inline constexpr uint64_t CAP_CUT_SELECTION = 0x20000;
inline constexpr uint64_t CAP_SETTINGS_BUTTON = 0x40000;
inline constexpr uint64_t CAP_CONNECTION_CHOICE = 0x80000;
inline constexpr uint64_t CAP_TEST_CUT_BUTTON = 0x100000;
inline constexpr uint64_t CAP_SAVE_BUTTON = 0x200000;
inline constexpr uint64_t CAP_QUALITY = 0x400000;
inline constexpr uint64_t CAP_BLADE_OFFSET_LIST = 0x800000;
inline constexpr uint64_t CAP_OVERCUT_LIST = 0x1000000;
inline constexpr uint64_t CAP_SPEED = 0x2000000;
inline constexpr uint64_t CAP_PRESSURE = 0x4000000;
inline constexpr uint64_t CAP_MIRROR = 0x10000000;
inline constexpr uint64_t CAP_ORIGIN_BUTTON = 0x20000000;

/// Those that go together.
inline constexpr uint64_t kBasicCaps = CAP_MODEL_CHOICE | CAP_PORT_CHOICE | CAP_CUT_MODE |
                                       CAP_TOOL_HOLDER | CAP_PASSES | CAP_SPEED_FORCE |
                                       CAP_CUT_MODE_PREVIEW | CAP_CONNECTION_CHOICE;
inline constexpr uint64_t kBladeValueCaps = CAP_BLADE_OFFSET_VALUE | CAP_OVERCUT_VALUE;
inline constexpr uint64_t kSliderCaps = CAP_SPEED | CAP_PRESSURE;
inline constexpr uint64_t kOptionalSliderCaps = kSliderCaps | CAP_SOFTWARE_SPEED_OPTION;
inline constexpr uint64_t kPlainPlotterCaps = kBasicCaps | kBladeValueCaps | CAP_SETTINGS_BUTTON;
inline constexpr uint64_t kSignPlotterCaps =
    kPlainPlotterCaps | CAP_PRINT_AND_CUT | CAP_AFTER_CUT | CAP_CUT_SELECTION | CAP_MIRROR;
inline constexpr uint64_t kFullPlotterCaps =
    kSignPlotterCaps | kOptionalSliderCaps | CAP_CENTER_MODE;

/// More of the cut window: m_nCapabilities2. A value from a list is its position plus one.
inline constexpr uint64_t CAP2_DEPTH = 0x1;
inline constexpr uint64_t CAP2_PLUNGE_LIFT_SPEED = 0x2;
inline constexpr uint64_t CAP2_UP_SPEED_LIST = 0x4;
inline constexpr uint64_t CAP2_SPEED_LIST = 0x8;
inline constexpr uint64_t CAP2_PAGE_COUNT = 0x10;
inline constexpr uint64_t CAP2_UP_SPEED = 0x20;
inline constexpr uint64_t CAP2_CALIBRATE = 0x40;
inline constexpr uint64_t CAP2_NO_CUT = 0x80;  // the machine takes files only
inline constexpr uint64_t CAP2_BLADE_DEPTH_LIST = 0x100;
inline constexpr uint64_t CAP2_SCORING_PRESSURE = 0x200;

/// The groups of the cutter's settings dialog: m_nDeviceFlags.
inline constexpr uint64_t DEVICE_UNITS = 0x1;
inline constexpr uint64_t DEVICE_BAUD_RATE = 0x2;
inline constexpr uint64_t DEVICE_MARKS = 0x4;
inline constexpr uint64_t DEVICE_COMMAND_LANGUAGE = 0x10;
inline constexpr uint64_t DEVICE_BLADE_OFFSET = 0x40;
inline constexpr uint64_t DEVICE_OVERCUT = 0x80;
inline constexpr uint64_t DEVICE_ORIGIN_OFFSET = 0x100;
inline constexpr uint64_t DEVICE_CURVE_RESOLUTION = 0x200;
inline constexpr uint64_t DEVICE_COMM_SPEED = 0x400;
inline constexpr uint64_t DEVICE_SCORING_PRESSURE = 0x1000;
inline constexpr uint64_t DEVICE_PREVIEW_SPEED = 0x2000;
inline constexpr uint64_t DEVICE_SIMPLE_SPEED_FORCE = 0x4000;
inline constexpr uint64_t DEVICE_JOG = 0x8000;
inline constexpr uint64_t DEVICE_MOVE_SPEED = 0x10000;
inline constexpr uint64_t DEVICE_QUALITY = 0x40000;
inline constexpr uint64_t DEVICE_SEGMENTS_X = 0x80000;
inline constexpr uint64_t DEVICE_STEP_SIZE = 0x200000;
inline constexpr uint64_t DEVICE_SECOND_TOOL = 0x400000;   // its offset, and the surface height
inline constexpr uint64_t DEVICE_RESET_ORIGIN = 0x800000;  // a button of the Set origin window
inline constexpr uint64_t DEVICE_FIRMWARE_UPDATE = 0x1000000;
inline constexpr uint64_t DEVICE_MARK_SENSITIVITY = 0x2000000;
inline constexpr uint64_t DEVICE_SEGMENTS_Y = 0x4000000;

inline constexpr uint64_t kPlainPlotterGroups = DEVICE_UNITS | DEVICE_BAUD_RATE | DEVICE_JOG;
inline constexpr uint64_t kSignPlotterGroups = kPlainPlotterGroups | DEVICE_MARKS;

/// The ways to reach a machine: m_nConnectionTypes.
inline constexpr uint64_t VIA_USB = 0x1;
inline constexpr uint64_t VIA_SERIAL = 0x2;
inline constexpr uint64_t VIA_PARALLEL = 0x4;
inline constexpr uint64_t VIA_BLUETOOTH = 0x8;
inline constexpr uint64_t VIA_LOCAL_NETWORK = 0x10;
inline constexpr uint64_t VIA_TCP = 0x20;
inline constexpr uint64_t VIA_PRINTER = 0x40;
inline constexpr uint64_t VIA_AIRPRINT = 0x80;
inline constexpr uint64_t VIA_BLUETOOTH_LE = 0x100;
inline constexpr uint64_t VIA_ARMS_SERVER = 0x400;
