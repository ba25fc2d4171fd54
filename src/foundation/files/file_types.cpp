#include "foundation/files/file_types.h"

#include <algorithm>
#include <iterator>

#include "foundation/string.h"

namespace {

struct Row {
  std::string_view pattern;
  std::string_view text;
};

constexpr Row kExtensions[] = {
    {"*.aiff", "aiff;aif"},    {"*.html", "htm;html"}, {"*.jpg", "jpg;jpeg;jfif"},
    {"*.mpg", "mpg;mpeg;mp3"}, {"*.pct", "pct;pict"},  {"*.tiff", "tif;tiff"},
    {"*.tga", "tga;targa"},
};

constexpr Row kLabels[] = {
    {"*.*", "All Files"},
    {"*.ai", "Adobe Illustrator"},
    {"*.aiff", "AIFF"},
    {"*.script", "Apple Script"},
    {"*.art", "Artista Design"},
    {"*.avi", "AVI"},
    {"*.bin", "Binary"},
    {"*.bmp", "Bitmap"},
    {"*.css", "CSS"},
    {"*.create", "Halvane CREATE"},
    {"*.csv", "CSV"},
    {"*.vnm", "Venmire"},
    {"*.doc", "Microsoft Word Document"},
    {"*.dvc", "DVC"},
    {"*.dst", "Tajima"},
    {"*.dxf", "DXF"},
    {"*.dwg", "DWG"},
    {"*.eps", "EPS"},
    {"*.oss4", "OstrandStudio"},
    {"*.oss5", "OstrandStudio"},
    {"*.osp4", "Ostrand Pro"},
    {"*.osp5", "Ostrand Pro"},
    {"*.exp", "Melco"},
    {"*.fcm", "ScanNCut"},
    {"*.fla", "Flash Movie"},
    {"*.flc", "FLC"},
    {"*.flv", "FLV"},
    {"*.gif", "GIF"},
    {"*.gsd", "GSD"},
    {"*.html", "HTML"},
    {"*.hus", "Husqvarna"},
    {"*.ico", "Windows Icon"},
    {"*.icns", "Icon"},
    {"*.ini", "INI"},
    {"*.jef", "Janome"},
    {"*.jpg", "JPEG"},
    {"*.twl", "Tarnwell Studio"},
    {"*.midi", "Midi"},
    {"*.mov", "QuickTime Movie"},
    {"*.mp3", "MP3"},
    {"*.mpg", "MPEG"},
    {"*.mp4", "MPEG-4"},
    {"*.mtc", "MTC"},
    {"*.ziv", "Design Project"},
    {"*.otf", "Open Type Font"},
    {"*.opf", "Single Line Font"},
    {"*.pdf", "PDF"},
    {"*.pec", "Brother"},
    {"*.pes", "Brother"},
    {"*.plt", "HPGL Plotter"},
    {"*.png", "PNG"},
    {"*.psd", "Photoshop"},
    {"*.prn", "PRN"},
    {"*.strings", "Strings"},
    {"*.vekt", "VEKT"},
    {"*.vektproj", "VEKT Publish Project"},
    {"*.pyr", "Pellory"},
    {"*.dravo", "Kelvo"},
    {"*.dravolib", "Hollisk Project"},
    {"*.dravolib2", "Hollisk 2 Project"},
    {"*.dravo2", "Kelvo 2"},
    {"*.dravo3", "Kelvo 3"},
    {"*.dravo4", "Kelvo 4"},
    {"*.dravo5", "Kelvo 5"},
    {"*.dravo6", "Kelvo 6"},
    {"*.wenlo", "Kelvo Lib"},
    {"*.wenlo2", "Kelvo 2 Lib"},
    {"*.sew", "Janome"},
    {"*.svg", "SVG"},
    {"*.svgz", "SVG Compressed"},
    {"*.swf", "Flash Animation"},
    {"*.exe", "Flash Projector"},
    {"*.tiff", "TIFF"},
    {"*.tga", "Targa"},
    {"*.txt", "Text"},
    {"*.ttf", "True Type Font"},
    {"*.vip", "Viking"},
    {"*.mlu4", "Marlune 4"},
    {"*.mlu5", "Marlune 5"},
    {"*.wav", "Wave"},
    {"*.wmv", "Windows Media Video"},
    {"*.wpc", "Funtime"},
    {"*.xml", "XML"},
    {"*.xxx", "Singer"},
};

}  // namespace

std::string FilePatternCopy(std::string_view pattern, bool bWildcard) {
  if (pattern.starts_with('*')) pattern.remove_prefix(1);
  if (pattern.starts_with('.')) pattern.remove_prefix(1);
  return (bWildcard ? "*." : "") + std::string(pattern);
}

std::string FileTypeToExtensionList(std::string_view pattern, bool bWildcard) {
  const auto row = std::find_if(std::begin(kExtensions), std::end(kExtensions), [&](const Row& r) {
    return StringCompareNoCase(pattern, r.pattern) == 0;
  });
  if (row == std::end(kExtensions)) return FilePatternCopy(pattern, bWildcard);
  std::string list = bWildcard ? "*." : "";
  for (const char c : row->text) {
    list += c;
    if (c == ';' && bWildcard) list += "*.";
  }
  return list;
}

std::string FileTypeToDescription(std::string_view pattern) {
  if (pattern == "*.pct") return "PICT (*.pict)";
  for (const Row& row : kLabels)
    if (row.pattern == pattern)
      return std::string(row.text).append(" (").append(pattern).append(")");
  return {};
}
