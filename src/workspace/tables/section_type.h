#pragma once

/// The sections of the side bar, in the order of their icons.
enum class SectionType : int {
  kDocument,
  kPosition,
  kAppearance,
  kStyle,
  kText,
  kEdition,
  kLayers,
  kHints,
};
