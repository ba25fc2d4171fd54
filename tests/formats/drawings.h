/*
 * Short ways for the format tests to read an SVG from text and to ask what came of it. Leaves, cut
 * objects and cut length all accept a result without an object and are then empty or zero.
 */
#pragma once

#include <gmock/gmock.h>

#include "formats/svg/svg_importer.h"
#include "geometry/units.h"

// About 3.78 document units.
inline constexpr double kMillimeter = kDocumentUnitsPerInch / 25.4;

/// A drawing whose user units are document units, left where it is.
inline ImportResult ReadSvg(const std::string& content, const std::string& root = "") {
  return JOV_VektObjectImporterSvg().ImportBuffer("<svg " + root + ">" + content + "</svg>",
                                                  {.flags = kKeepCoordinates | kSvgAt96});
}

inline std::vector<JOV_VektObject*> GetLeaves(const ImportResult& result) {
  std::vector<JOV_VektObject*> leaves;
  if (result.object)
    result.object->VisitLeaves([&](JOV_VektObject& leaf) { leaves.push_back(&leaf); });
  return leaves;
}

inline std::vector<JOV_VektObject*> GetCut(const ImportResult& result) {
  std::vector<JOV_VektObject*> cut;
  if (result.object) result.object->CollectCuttable(cut);
  return cut;
}

inline double GetCutLength(const ImportResult& result) {
  double length = 0;
  for (const JOV_VektObject* object : GetCut(result))
    object->VisitOutputPaths([&](const JOV_VektPath& path) { length += path.GetLength(); });
  return length;
}

inline void ExpectBox(const JOV_VektObject* object, const JOV_Rect<double>& box,
                      double tolerance = 0.02) {
  // Ends this helper alone; the calling test goes on after a missing object.
  ASSERT_TRUE(object);
  const JOV_Rect<double> found = object->GetBounds();
  EXPECT_THAT((std::array{found.left, found.top, found.right, found.bottom}),
              testing::Pointwise(testing::DoubleNear(tolerance),
                                 {box.left, box.top, box.right, box.bottom}));
}

// The mask drops the highest byte. Red is the lowest one, so #123456 comes out as 0x563412.
inline uint32_t GetFill(const JOV_VektObject* shape) {
  return shape->GetAppearance().fillColor.GetPacked() & 0xFFFFFF;
}
