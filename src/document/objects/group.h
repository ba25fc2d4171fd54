#pragma once

#include "document/objects/object.h"

class JOV_VektObjectGroupFolder;

/// Objects that are handled as one. With a clip type its topmost child cuts out what is seen of the
/// others.
class JOV_VektObjectGroup : public JOV_VektObject {
 public:
  JOV_VektObjectGroup() : JOV_VektObject(kGroup) {}

  /// A layer with the children of this group, which stays behind empty.
  std::unique_ptr<JOV_VektObjectGroupFolder> ConvertToFolder();

  std::unique_ptr<JOV_VektObject> CreateInstance() const override {
    return std::make_unique<JOV_VektObjectGroup>();
  }

 protected:
  explicit JOV_VektObjectGroup(Kind kind) : JOV_VektObject(kind) {}
};
