#pragma once

#include <string>
#include <string_view>

/// Numbers in text, the same in every locale: the point is the decimal separator.

/// The shortest text that reads back as exactly this value. Not finite: "0".
std::string NumberToText(double value);
std::string NumberToText(long value);
/// The same at the end of a text; a float as short as its own precision allows.
void AppendNumber(std::string& text, double value);
void AppendNumber(std::string& text, float value);

/// Reads a number as the C locale writes it, with or without exponent, at the start of a text;
/// leading blanks and a plus sign are passed over. False, leaving the value, when there is none or
/// it is not finite. `length` receives the number of characters read.
bool TextToDoubleC(std::string_view text, double& value, size_t* length = nullptr);

/// The same in short, for texts where 0 stands for "no number".
double TextToDouble(const char* text);
float TextToFloat(const char* text);
