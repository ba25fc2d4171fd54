#pragma once

#include "document/objects/object.h"

/// An outline: what tools draw, importers read and effects make. Objects that are an outline with
/// something more derive from it.
class JOV_VektObjectShape : public JOV_VektObject {
 public:
  JOV_VektObjectShape() : JOV_VektObject(kShape) {}

  std::unique_ptr<JOV_VektObject> CreateInstance() const override {
    return std::make_unique<JOV_VektObjectShape>();
  }

 protected:
  explicit JOV_VektObjectShape(Kind kind) : JOV_VektObject(kind) {}
};
