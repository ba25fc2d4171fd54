#pragma once

class JOV_FileFilter;
struct FileFormat;

/// Adds a format to a file dialog's list: "DXF (*.dxf)".
void AddFormatFilter(JOV_FileFilter& filters, const FileFormat& format, const char* title);
