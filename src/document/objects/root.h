#pragma once

#include <unordered_map>

#include "document/objects/object.h"

/// The top of a page's tree: it holds the layers and finds every object of the page by its id.
class JOV_VektObjectRoot : public JOV_VektObject {
 public:
  JOV_VektObjectRoot() : JOV_VektObject(kRoot) { m_nObjectId = 0; }

  /// Null when no object below the root has the id.
  JOV_VektObject* FindById(int64_t id) const;

  std::unique_ptr<JOV_VektObject> CreateInstance() const override {
    return std::make_unique<JOV_VektObjectRoot>();
  }

 private:
  friend class JOV_VektObject;

  /// For subtrees that enter and leave. An object whose id is taken gets a new one.
  void Register(JOV_VektObject& subtree);
  void Forget(JOV_VektObject& subtree);

  std::unordered_map<int64_t, JOV_VektObject*> m_mapById;
};
