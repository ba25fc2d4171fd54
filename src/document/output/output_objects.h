#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "document/objects/object.h"

class JOV_VektObjectDash;

/// What stands for document objects while a cut, a print or an export is prepared: one welded
/// outline for several objects, the part of one that lies in reach, its dashes. It owns what is
/// made for that and leaves the document alone.
class JOV_VektOutputObjects {
 public:
  void Clear() { m_mapReplacements.clear(); }

  /// Another object takes the place of this one, or nothing does. Replacements can be replaced in
  /// their turn.
  JOV_VektObject* SetReplacement(const JOV_VektObject& object,
                                 std::unique_ptr<JOV_VektObject> other);
  /// Puts the dashes in the place of what stands for an object now. False when there are none.
  bool ReplaceByDashes(JOV_VektObject& object);

  /// The dashes that stand for an object, also when they have been cropped since. Null without any.
  const JOV_VektObjectDash* FindDashes(const JOV_VektObject& object) const;
  /// The object itself or what stands for it in the end; null when it is left out.
  JOV_VektObject* ResolveOutputObject(JOV_VektObject& object) const;

 private:
  // By id: the document's objects may be gone before this one is.
  std::unordered_map<int64_t, std::unique_ptr<JOV_VektObject>> m_mapReplacements;
};

/// What is moved as one with a leaf: its outermost group, but no layer.
const JOV_VektObject& GetPiece(const JOV_VektObject& leaf);

/// Whether a box reaches out of an area given in inches, and the objects that do.
bool ReachesOutOf(const JOV_Rect<double>& box, const JOV_Rect<double>& area);
std::vector<JOV_VektObject*> FlagOutsideArea(const std::vector<JOV_VektObject*>& objects,
                                             const JOV_Rect<double>& area);

/// A path to be cut, in the colour of its object's stroke, by which machines tell tools apart.
struct JOV_VektOutputPath {
  const JOV_VektPath* path;
  JOV_Color color;
};

/// Adds the paths of an object that are cut; none when it isn't.
void CollectOutputPaths(const JOV_VektObject& object, std::vector<JOV_VektOutputPath>& paths);
