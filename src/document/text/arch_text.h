#pragma once

#include "document/text/text_object.h"

/// One line bent onto a circle whose top, or bottom, is at the text's origin. Its alignment tells
/// whether the line's start, middle or end lies at the arch's angle.
class JOV_VektObjectGroupTextArch : public JOV_VektObjectGroupText {
 public:
  explicit JOV_VektObjectGroupTextArch(const TextArch& arch = {})
      : JOV_VektObjectGroupText(TextKind::kArch) {
    SetArch(arch);
  }

  const TextArch& GetArch() const { return m_Arch; }
  /// False, changing nothing, for a radius that is not above 0. Whole turns of the angle go.
  bool SetArch(TextArch arch);

  std::unique_ptr<JOV_VektObject> CreateInstance() const override {
    return std::make_unique<JOV_VektObjectGroupTextArch>(m_Arch);
  }

 protected:
  std::vector<Matrix3x3> GetPens(const Glyphs& glyphs) const override;

 private:
  TextArch m_Arch;
};
