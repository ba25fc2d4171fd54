#pragma once

#include "document/objects/object.h"

class JOV_VektObjectGroup;

/// A layer: it gathers objects and further layers under a name.
class JOV_VektObjectGroupFolder : public JOV_VektObject {
 public:
  JOV_VektObjectGroupFolder() : JOV_VektObject(kFolder) {}

  /// How many objects lie in this layer and the layers within it, each group being one. `last`
  /// receives the one on top.
  size_t CountMembers(JOV_VektObject** last = nullptr) const;

  /// A group with the children of this layer, which stays behind empty.
  std::unique_ptr<JOV_VektObjectGroup> ConvertToGroup();

  std::unique_ptr<JOV_VektObject> CreateInstance() const override {
    return std::make_unique<JOV_VektObjectGroupFolder>();
  }
};
