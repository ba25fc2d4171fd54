#pragma once

#include <cstddef>

class JOV_VektSelection;

/// What menus and buttons want to know of the selection, found in one pass.
///
///     .enabled = [](Workspace& workspace) { return workspace.GetSelectionSummary().count >= 2; }
struct SelectionSummary {
  SelectionSummary() = default;
  explicit SelectionSummary(const JOV_VektSelection& selection);

  // Of the selected objects themselves.
  size_t count = 0;
  size_t members = 0;  // a layer counting as what is in it
  size_t layers = 0;
  size_t groups = 0;
  size_t texts = 0;  // on a path too
  size_t images = 0;

  // Of all that is in them.
  size_t shapes = 0;  // all that have an outline, but for pictures
  size_t paths = 0;   // of those
  bool hasOpenPaths = false;
  bool hasText = false;
  bool hasImage = false;

  bool AllText() const { return count > 0 && texts == count; }
  bool AllImages() const { return count > 0 && images == count; }
};
