#pragma once

#include "document/objects/group.h"

/// A group that isn't seen: its outlines cut out what is seen of the siblings above it.
class JOV_VektObjectGroupClipping : public JOV_VektObjectGroup {
 public:
  JOV_VektObjectGroupClipping() : JOV_VektObjectGroup(kClipping) {}

  std::unique_ptr<JOV_VektObject> CreateInstance() const override {
    return std::make_unique<JOV_VektObjectGroupClipping>();
  }
};
