/*
 * Opens the guides window on a page with four guides: three give only y and keep the default kind,
 * the fourth is vertical at x = 6.
 */
#include "document/pages/page.h"
#include "gallery.h"
#include "workspace/workspace.h"

namespace {

const GalleryPage s_guides("guides", [] {
  Workspace workspace;
  workspace.NewDocument();
  JOV_VektGuidelineList& guides = workspace.GetCurrentPage()->GetGuides();
  for (const double y : {1.0, 4.25, 9.5}) guides.Add({.y = y});
  guides.Add({.kind = JOV_VektGuideline::kVertical, .x = 6});
  workspace.Run('mVGe');
});

}  // namespace
