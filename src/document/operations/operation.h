#pragma once

#include <span>

#include "document/operations/change.h"
#include "foundation/cancel.h"

// Every operation on objects has one shape:
//
//   OperationResult Run(Sources sources, const Settings& settings, const Cancel& cancel);
//
// It only reads, and knows no page, selection, undo or window. Its settings are a value that can be
// compared; what is random has its seed there. The workspace makes one undo step of the change. On
// a worker the sources are clones that keep their ids (Clone(true)), so that the change fits the
// page.

/// The objects to work on, back to front (JOV_VektObject::SortObjects), none inside another. A
/// vector of pointers serves, const or not.
using Sources = std::span<const JOV_VektObject* const>;
using ObjectList = std::vector<const JOV_VektObject*>;

/// Refusals that several operations have.
enum OperationTexts {
  kRefusalBadNumbers = 102000,
  kRefusalNothingLeft = 102003,
  kRefusalTooManyCopies = 102009,
};

/// A change, or why there is none. An empty change without a refusal means: nothing to do.
struct OperationResult {
  ObjectChange change;
  // The ids of texts for the user.
  int refusal = 0;
  int note = 0;  // what he should know of the change that has been made

  OperationResult() = default;
  OperationResult(ObjectChange change) : change(std::move(change)) {}
  static OperationResult Refuse(int textId) {
    OperationResult result;
    result.refusal = textId;
    return result;
  }
  bool IsRefused() const { return refusal != 0; }
};
