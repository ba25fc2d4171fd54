#pragma once

#include <array>

#include "workspace/preview/object_preview.h"

/// Shows objects in a frame whose four corners the user drags; the objects are bent to follow it.
/// Each drag that ends is reported to the dialog's OnCommand.
class JOV_VektControlObjectPerspectivePreview : public JOV_VektControlObjectPreview {
 public:
  using JOV_VektControlObjectPreview::JOV_VektControlObjectPreview;
  /// Top left, top right, bottom right, bottom left, in document units.
  using Corners = std::array<JOV_Point<double>, 4>;

  /// The frame is their box again.
  void ShowObjects(const std::vector<JOV_VektObject*>& objects);
  const Corners& GetCorners() const { return m_Corners; }
  /// False, changing nothing, for a frame that is flat, dented or crossed.
  bool SetCorners(const Corners& corners);

  /// What takes the box to the frame, for JOV_VektObject::TransformPathsInPlace.
  const Matrix3x3& GetMapping() const { return m_Mapping; }
  void ApplyPerspective(const std::vector<JOV_VektObject*>& objects) const;

  void OnMouseDown(const JOV_MouseEvent& event) override;
  void OnMouseMove(const JOV_MouseEvent& event) override;
  void OnMouseUp(const JOV_MouseEvent& event) override;

 protected:
  void DrawOverlay(JOV_GfxContext2d& context) override;

 private:
  std::shared_ptr<JOV_VektObject> m_pUnbent;  // a group of copies
  JOV_Rect<double> m_rcSource;
  Corners m_Corners;
  Matrix3x3 m_Mapping;
  std::optional<size_t> m_nDragged;
};
