#pragma once

#include <random>

#include "graphics/gfx_context2d.h"
#include "imaging/vision.h"

/// A scanning mat on a dark table as a camera sees it, with a red dot of 6 mm on it.
struct MatPhoto {
  using Point = JOV_Point<double>;

  long height = 1600;
  /// The corners of what the camera sees, in mm from the mat's first mark.
  PhotoCorners sight = {Point(-40, -70), Point(350, -70), Point(350, 450), Point(-40, 450)};
  Point dot = {100, 200};
  int noise = 0;
  bool lacksMark = false;
  bool lacksFrame = false;

  /// Where the top left corner of the frame is.
  static constexpr double kFrameLeft = 12, kFrameTop = 58.5;

  JOV_Image Take() const {
    constexpr double kPixelsPerMm = 4, kTable = 150;
    JOV_GfxContext2d table;
    table.Create(2400, 2700);
    table.Erase(0x606878);
    table.Zoom(kPixelsPerMm, kPixelsPerMm);
    table.Translate(kTable, kTable);
    table.FillRect({-10, -10, 317, 382}, 0xF4F4F4u);
    const Point marks[] = {{0, 0},     {60, 0},  {153, 0},   {307, 0},  {0, 186},
                           {307, 186}, {0, 372}, {307, 372}, {153, 372}};
    for (const Point mark : marks)
      if (!lacksMark || mark != marks[5])
        table.FillRect({mark.x - 3, mark.y - 3, mark.x + 3, mark.y + 3}, 0x101010u);
    if (!lacksFrame)
      table.FillRect({kFrameLeft, kFrameTop, kFrameLeft + 283, kFrameTop + 283}, 0xA0C0A0u);
    table.SetColor(0x0000FF);
    table.AddCircle(dot.x, dot.y, 3);
    table.Fill();

    JOV_Image scene;
    table.CopyToImage(scene);
    SCANCUT_WARP_PARAMS camera{sight, 3, 4, double(height) / 4};
    for (Point& corner : camera.corners) corner = (corner + Point(kTable, kTable)) * kPixelsPerMm;
    JOV_Image photo = WarpScanCutImage(scene, camera);
    std::minstd_rand random;
    for (size_t i = 0; noise && i < photo.GetSize(); ++i)
      photo.GetData()[i] =
          uint8_t(std::clamp(photo.GetData()[i] + int(random() % (2 * noise)) - noise, 0, 255));
    return photo;
  }

  /// The middle of what is red, in parts of the picture's width and height.
  static Point FindDot(const JOV_Image& picture) {
    Point sum;
    double count = 0;
    for (long y = 0; y < picture.GetHeight(); ++y)
      for (long x = 0; x < picture.GetWidth(); ++x)
        if (const uint8_t* pixel = picture.GetPixelPtr(x, y); pixel[0] > pixel[1] + 100) {
          sum = sum + Point(double(x) + 0.5, double(y) + 0.5);
          ++count;
        }
    return {sum.x / count / double(picture.GetWidth()),
            sum.y / count / double(picture.GetHeight())};
  }
};
