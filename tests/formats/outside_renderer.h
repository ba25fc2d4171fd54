#pragma once

#include <cstdio>

#include <gmock/gmock.h>

#include "formats/format_table.h"
#include "formats/object_renderer.h"
#include "graphics/gfx_context2d.h"
#include "imaging/png_image.h"
#include "support/test_home.h"

/// What a command prints; it has to succeed.
inline std::string RunOutside(const std::string& command) {
  FILE* pipe = popen(command.c_str(), "r");
  std::string output;
  for (int c; (c = std::fgetc(pipe)) != EOF;) output += char(c);
  EXPECT_EQ(pclose(pipe), 0) << command << "\n" << output;
  return output;
}

/// Artwork with what logos have: holes, round corners, gradients, a clip, dashes and a picture.
inline constexpr char kArtwork[] = R"svg(
<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink"
     width="200pt" height="150pt" viewBox="0 0 200 150">
  <linearGradient id="a"><stop stop-color="#f00"/><stop offset="1" stop-color="#00f"/></linearGradient>
  <radialGradient id="b"><stop stop-color="#ff0"/><stop offset=".5" stop-color="#0a0"/>
    <stop offset="1" stop-color="#004"/></radialGradient>
  <clipPath id="c"><circle cx="150" cy="110" r="35"/></clipPath>
  <path d="M0 0h70v60h-70zM20 15h30v25h-30z" fill="#c40" fill-rule="evenodd"/>
  <rect x="80" width="120" height="30" rx="10" fill="url(#a)"/>
  <circle cx="35" cy="115" r="35" fill="url(#b)"/>
  <path d="M80 45h110" stroke="#080" stroke-width="8" stroke-dasharray="20 10"/>
  <g clip-path="url(#c)"><path d="M100 70h50v80h-50z" fill="#088"/>
    <path d="M150 100l60-30v60z" fill="#fc0" stroke="#000" stroke-width="4"/></g>
  <image x="75" y="70" width="32" height="32"
    xlink:href="data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAACAAAAAgCAIAAAD8GO2jAAAAKUlEQVR42u3NwQkAAAwCMfdf2naFPgsJPoVLk9OO90ZAQEBA4EUAANYA6+L+ENMzm8wAAAAASUVORK5CYII="/>
</svg>)svg";

/// A page of the artwork's size, with the objects where they lie on it.
inline ImportResult ImportInPlace(const std::string& file) {
  ImportResult result = ImportFile(file, {.flags = kKeepCoordinates});
  if (result.object) result.object->TransformPaths(Matrix3x3::Translation(0, 200));
  return result;
}

/// The objects on white, at 2 pixels to the point, on a page of the artwork's size.
inline JOV_Image DrawOurs(const JOV_VektObject& objects) {
  JOV_VektExportOptions options{.fPageWidth = 200.0 / 72, .fPageHeight = 150.0 / 72};
  options.picture.resolution = 144;
  options.picture.transparent = options.picture.crop = false;
  JOV_GfxContext2d context;
  EXPECT_TRUE(JOV_VektObjectRenderer(objects, options).Render(context));
  return context.CreateImage();
}

/// The share of pixels in which a picture clearly differs from a PNG file.
inline double GetDifference(const JOV_Image& ours, const std::string& png) {
  JOV_ImagePng theirs;
  if (!theirs.LoadMemory(png) || std::abs(theirs.GetWidth() - ours.GetWidth()) > 2) return 1;
  long different = 0;
  for (long y = 0; y < std::min(ours.GetHeight(), theirs.GetHeight()); ++y)
    for (long x = 0; x < std::min(ours.GetWidth(), theirs.GetWidth()); ++x) {
      const uint8_t *a = ours.GetPixelPtr(x, y), *b = theirs.GetPixelPtr(x, y);
      different +=
          std::max({std::abs(a[0] - b[0]), std::abs(a[1] - b[1]), std::abs(a[2] - b[2])}) > 60;
    }
  return double(different) / double(ours.GetWidth() * ours.GetHeight());
}
