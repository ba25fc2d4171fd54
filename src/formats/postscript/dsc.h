#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/rect.h"

/// What the structuring comments of a PostScript file say about it. The texts point into the file.
struct DscParser {
  using Text = std::string_view;
  /// In points; `top` is the smaller y.
  using Box = JOV_Rect<double>;

  struct DscPage {
    std::string label;
    Text code;  // after its own comment
    Text media;
    Text orientation;
    std::optional<Box> boundingBox;
  };
  struct DscMedia {
    std::string name;
    double width = 0;
    double height = 0;
  };
  struct DscColour {
    std::string name;
    std::vector<double> components;  // RGB or CMYK; none where the file only names it
  };

  bool isDsc = false;
  bool isEps = false;
  Text version, title, creator, creationDate, forWhom, orientation, pageOrder;
  int languageLevel = 0;
  std::optional<Box> boundingBox, hiResBoundingBox, cropBox;
  std::vector<DscMedia> media;
  std::vector<DscColour> colours;
  std::vector<Text> plates;  // the separations that lie elsewhere, as the comments name them

  Text comments, preview, defaults, prolog, setup, trailer;
  std::vector<DscPage> pages;
};

/// The program within a file: without the previews and headers that old systems put around it.
std::string_view FindPostScript(std::string_view file);

DscParser ReadDsc(std::string_view program);
/// Only the comments at its start.
DscParser ReadEpsHeaderComments(std::string_view program);

/// One page, counted from 1, as a file of its own. Empty when there is no such page.
std::string DscExtractPage(const DscParser& dsc, size_t ordinal);
/// All of it, for people to read.
std::string DscWriteReport(const DscParser& dsc);
