#pragma once

#include "document/objects/group.h"

/// How a canvas template was chosen and lies on the page. Lengths in inches.
struct JOV_VektCanvasSettings {
  enum Source : int { kLibrary = 0, kFile = 1 };

  JOV_String viewName;  // such as "Front"
  JOV_String sizeName;  // such as "Large"
  uint64_t id = 0;      // catalogue number
  Source source = kLibrary;
  double x = 0;
  double y = 0;
  double width = 1;
  double height = 1;
  double angle = 0;  // degrees, 0 to 360
  bool keepRatio = false;
  // The template has been mirrored. Its outlines tell that already.
  bool flipHorizontal = false;
  bool flipVertical = false;
  bool useFillColor = true;
  JOV_Color fillColor{0.9, 0.9, 0.9};

  bool operator==(const JOV_VektCanvasSettings&) const = default;
};

/// The picture of what is decorated, a shirt or a bag, that lies under a design. Its file is the
/// source path.
class JOV_VektObjectCanvas : public JOV_VektObjectGroup {
 public:
  JOV_VektObjectCanvas() : JOV_VektObjectGroup(kCanvas) {}

  const JOV_VektCanvasSettings& GetSettings() const { return m_Settings; }
  /// For an object read from a project: it already lies as the settings say.
  void SetSettings(const JOV_VektCanvasSettings& settings) { m_Settings = settings; }
  /// Sizes, places, turns and fills the object anew.
  void ApplySettings(const JOV_VektCanvasSettings& settings);
  /// With the mat, in inches.
  void Turn(double angle, const Matrix3x3& turn);

  std::unique_ptr<JOV_VektObject> CreateInstance() const override {
    return std::make_unique<JOV_VektObjectCanvas>();
  }

 protected:
  void CopyMembersFrom(const JOV_VektObject& source) override {
    m_Settings = static_cast<const JOV_VektObjectCanvas&>(source).m_Settings;
  }

 private:
  JOV_VektCanvasSettings m_Settings;
};
