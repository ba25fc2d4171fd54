/*
 * Decides whether an object counts for cutting, printing, stroking or filling, and gathers
 * cuttable leaves and images below an object. Each of the four tests turns down hidden objects and
 * text guides first.
 */
#include <algorithm>

#include "document/objects/seen.h"
#include "document/text/text_on_path.h"

bool JOV_VektObject::CanBeCut() const {
  // One path with two nodes or more is enough; a single node makes no line to cut.
  return IsVisible() && !IsTextGuide(*this) && m_Properties.appearance.GetLineType().IsCut() &&
         std::ranges::any_of(GetPathList().GetPaths(),
                             [](const auto& path) { return path->GetNodeCount() >= 2; });
}

bool JOV_VektObject::IsPrinted() const {
  return IsVisible() && !IsTextGuide(*this) && m_Properties.appearance.GetLineType().isPrinted;
}

bool JOV_VektObject::HasStroke() const {
  return IsVisible() && !IsTextGuide(*this) &&
         m_Properties.appearance.strokeType != StrokeType::kNone;
}

bool JOV_VektObject::HasFill() const {
  return IsVisible() && !IsTextGuide(*this) && m_Properties.appearance.fillType != FillType::kNone;
}

void JOV_VektObject::CollectCuttable(std::vector<JOV_VektObject*>& objects) {
  // Leaves are added to what the list holds already, so results of several calls can be gathered
  // in one.
  VisitSeen(*this, kCollectVisible | kWithPictures | kWithCutFrames, [&objects](const auto& seen) {
    if (seen.leaf.CanBeCut()) objects.push_back(&seen.leaf);
  });
}

void JOV_VektObject::CollectVisibleImages(std::vector<JOV_VektObject*>& objects) {
  VisitSeen(*this, kCollectVisible | kWithPictures, [&objects](const auto& seen) {
    if (seen.leaf.GetKind() == kImage) objects.push_back(&seen.leaf);
  });
}
