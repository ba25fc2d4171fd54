#pragma once

#include "document/text/text_object.h"

/// Upright letters in one column, which runs down from the text's origin.
class JOV_VektObjectGroupTextVertical : public JOV_VektObjectGroupText {
 public:
  JOV_VektObjectGroupTextVertical() : JOV_VektObjectGroupText(TextKind::kVertical) {}

  std::unique_ptr<JOV_VektObject> CreateInstance() const override {
    return std::make_unique<JOV_VektObjectGroupTextVertical>();
  }

 protected:
  std::vector<Matrix3x3> GetPens(const Glyphs& glyphs) const override;
};
