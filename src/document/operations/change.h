#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "document/objects/object.h"

using ObjectPointer = std::unique_ptr<JOV_VektObject>;

/// What an operation wants done to a page, as plain data. What it doesn't name stays untouched.
///
/// Objects of the page are named by their ids. New objects lie in no tree, stand where they belong
/// on the page and are listed back to front; one that is its source reworked may carry that id.
/// Empty ones never enter.
struct ObjectChange {
  using Objects = std::vector<ObjectPointer>;

  /// The objects take the source's place in its parent; without any it is deleted.
  struct Replacement {
    int64_t sourceId = 0;
    Objects objects;
  };
  enum Place {
    kAboveSource,   // in the source's parent, right in front of it
    kBehindSource,  // right behind it; to go behind all sources, name the first
    kOnTop,         // of the source's layer, or without one of the page
  };
  struct Addition {
    Place place = kOnTop;
    int64_t sourceId = 0;
    Objects objects;
  };
  /// For JOV_VektObject::TransformPaths.
  struct Move {
    int64_t sourceId = 0;
    Matrix3x3 matrix;
  };

  /// A source may be both replaced and named by an addition: additions go in first.
  std::vector<Replacement> replacements;
  std::vector<Addition> additions;
  std::vector<Move> moves;
  /// Lines that explain a preview and never reach the page.
  std::vector<JOV_VektPath> guides;

  /// Nothing would happen to the page.
  bool IsEmpty() const { return replacements.empty() && additions.empty() && moves.empty(); }

  // These leave out null objects, shapes without an outline and groups with nothing in them.
  void Replace(const JOV_VektObject& source, Objects objects);
  void Replace(const JOV_VektObject& source, ObjectPointer object);
  void Delete(const JOV_VektObject& source) { Replace(source, Objects{}); }
  void Add(Place place, const JOV_VektObject* source, Objects objects);
  void Add(Place place, const JOV_VektObject* source, ObjectPointer object);
  void Transform(const JOV_VektObject& source, const Matrix3x3& matrix);
};

/// Makes the replacements of a change below an object that is no part of an open document, as a
/// drawing being imported.
void ReplaceInTree(JOV_VektObject& top, ObjectChange change);
