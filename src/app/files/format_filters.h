#pragma once

#include <string>

class JOV_FileFilter;
struct FileFormat;

/// Adds a format to a file dialog's list; without a title, as "DXF (*.dxf)".
void AddFormatFilter(JOV_FileFilter& filters, const FileFormat& format, std::string title = {});
