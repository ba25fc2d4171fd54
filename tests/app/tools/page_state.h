#pragma once

#include <gmock/gmock.h>

#include "document/pages/page.h"
#include "geometry/units.h"
#include "support/object_xml.h"

/// All that is saved of a page's objects, but for which are selected.
inline std::string DescribePage(const JOV_VektPage& page) {
  const std::unique_ptr<JOV_VektPage> copy = page.Clone();
  copy->ClearSelection();
  // Which paths are holes is written too, but only worked out when somebody asks.
  copy->GetRoot().VisitLeaves([](JOV_VektObject& leaf) { leaf.GetOwnPaths().ClassifyPaths(); });
  std::vector<const JOV_VektObject*> objects;
  for (const auto& object : copy->GetRoot().GetChildren()) objects.push_back(object.get());
  return WriteObjectsToXml(objects);
}

/// An object's box by its place and size, in inches.
MATCHER_P4(LiesAt, x, y, width, height, "") {
  const JOV_Point<double> place = arg.GetPosition(), size = arg.GetSize();
  *result_listener << "at " << place.x << ", " << place.y << ", " << size.x << " x " << size.y;
  return std::abs(place.x - x) + std::abs(place.y - y) + std::abs(size.x - width) +
             std::abs(size.y - height) <
         1e-6;
}
