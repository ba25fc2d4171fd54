#pragma once

#include <string>

/// The whole path of a file of this checkout: InSourceTree("tests/formats/data/star.svg"). It is
/// found from where the test program lies, so that checkouts share what they have compiled.
std::string InSourceTree(const std::string& path);
