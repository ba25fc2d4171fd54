#pragma once

#include <optional>
#include <string>
#include <vector>

class QMimeData;

/// The desktop's clipboard. Main thread only.
namespace platform {

struct ClipboardItem {
  std::string type;  // a MIME type
  std::string data;
};

/// The types on offer, in the order in which their owner lists them.
std::vector<std::string> ClipboardTypes();
std::optional<std::string> ClipboardData(const std::string& type);
/// Whatever picture is on offer, as a PNG or TIFF file.
std::optional<std::string> ClipboardPicture();
/// The paths of files that were copied in a file manager.
std::vector<std::string> ClipboardFiles();

/// The text that the picture on offer shows: spreadsheets offer their cells as one, too. None for
/// any other picture. What a browser or a picture's viewer says beside one is only where it lies,
/// and what an editor of drawings says is its source.
std::optional<std::string> ClipboardPicturedText();
/// The same for what is dropped.
std::optional<std::string> PicturedText(const QMimeData& data);

/// Replaces the clipboard's content. False when the desktop has no clipboard.
bool SetClipboard(const std::vector<ClipboardItem>& items);

}  // namespace platform
