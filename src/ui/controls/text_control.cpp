/*
 * Turns numbers and printf arguments into text for the virtual SetText.
 */
#include "ui/controls/text_control.h"

#include <cstdarg>

#include "ui/native/control_impl.h"

void JOV_TextControl::FormatText(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  SetText(ToText(QString::vasprintf(format, arguments)));
  va_end(arguments);
}

void JOV_TextControl::SetInt(long value) { SetText(std::to_string(value)); }

// 3.14159 with 2 decimals and width 8 gives four blanks and 3.14.
void JOV_TextControl::SetDouble(double value, int decimals, int width) {
  FormatText("%*.*f", width, decimals, value);
}
