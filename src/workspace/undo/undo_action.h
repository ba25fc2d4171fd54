#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "document/data.h"
#include "document/pages/guides.h"
#include "document/registration.h"
#include "foundation/color.h"
#include "geometry/matrix.h"

class JOV_VektObject;
class JOV_VektObjectCanvas;

// What an undo step is made of: plain data, every item with a before and an after.

template <class T>
struct BeforeAfter {
  T before;
  T after;

  const T& GetFrom(bool forward) const { return forward ? before : after; }
  const T& GetTo(bool forward) const { return forward ? after : before; }
};

/// An object at one time. Groups and layers are copied without their children, which have states of
/// their own; a text is one object with all that is in it.
struct ObjectState {
  std::shared_ptr<const JOV_VektObject> copy;  // null while the object isn't on the page
  Matrix3x3 matrix;                            // its own transform, in place of the copy's
};

/// What has changed on one page.
struct PageEdit {
  struct ObjectItem {
    int64_t id = 0;
    BeforeAfter<ObjectState> state;
  };
  struct TransformItem {
    int64_t id = 0;
    BeforeAfter<Matrix3x3> matrix;
  };
  /// The stretch of a container's children that differs.
  struct ChildrenItem {
    int64_t parentId = 0;
    size_t start = 0;
    BeforeAfter<std::vector<int64_t>> ids;
  };
  struct Label {
    JOV_String name;
    JOV_Color color;
    JOV_VektRegistrationArea registration;
    std::vector<JOV_VektGuideline> guides;
    bool operator==(const Label&) const = default;
  };
  /// What lies under the design.
  struct Template {
    std::shared_ptr<const JOV_VektObjectCanvas> copy;  // null without one
    bool shown = false;
    std::shared_ptr<const JOV_VektObject> photo;  // of the mat
  };

  std::shared_ptr<JOV_VektPage> page;
  std::vector<ObjectItem> objects;
  std::vector<TransformItem> transforms;
  std::vector<ChildrenItem> children;
  std::optional<BeforeAfter<Label>> label;
  std::optional<BeforeAfter<Template>> canvas;

  bool IsEmpty() const {
    return objects.empty() && transforms.empty() && children.empty() && !label && !canvas;
  }
};

/// What has changed in a document between two looks at it.
struct DocumentEdit {
  std::vector<PageEdit> pages;
  std::optional<BeforeAfter<JOV_VektData::Pages>> pageList;
  std::optional<BeforeAfter<JOV_VektData::Mat>> mat;

  bool IsEmpty() const { return pages.empty() && !pageList && !mat; }
};

/// One step of the history.
struct JOV_UndoAction_Vekt {
  /// What the user was working on.
  struct Focus {
    int64_t pageId = 0;
    std::vector<int64_t> selection;
    std::optional<std::pair<size_t, size_t>> letters;  // selected in the text with the caret
    std::vector<bool> nodes;  // of all that the selected shapes have, those that are selected
    bool operator==(const Focus&) const = default;
  };

  JOV_String name;
  std::vector<DocumentEdit> edits;  // more than one where scopes or steps have joined
  BeforeAfter<Focus> focus;
  // Whether the next step may join it: as letters typed in a row, or as more of what is held.
  bool joinable = false;
  int press = 0;
  bool MayGrow() const { return joinable || press; }
};
