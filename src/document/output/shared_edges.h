#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "document/objects/clip_area.h"

class JOV_VektCutJobObjects;

/// Every area that a clip or a tile cuts through is closed along its edge, and the frame may be cut
/// there too. Of objects that are cut from one sheet only one gets each stretch of that edge: a
/// second pass would go into the backing. It is the largest, so that what lies around others stays
/// closed. Objects that are cut apart each keep all of theirs.
class SharedEdges {
 public:
  /// An object of that output, or what it has been cropped to since.
  struct Member {
    Member(JOV_VektObject* output) : Member(output, output) {}
    Member(const JOV_VektObject* part, JOV_VektObject* output) : pObject(part), pOutput(output) {}
    const JOV_VektObject* pObject;
    JOV_VektObject* pOutput;
  };
  /// The members stand from back to front.
  SharedEdges(const JOV_VektCutJobObjects& output, std::vector<Member> members,
              const std::optional<JOV_Rect<double>>& tile = {});
  /// For objects that lie in no clip any more, along the edge of the one that they came from. The
  /// last come first.
  SharedEdges(const std::vector<const JOV_VektObject*>& objects, const ClipArea& area);

  static bool IsNearEdge(const JOV_Rect<double>& box, const ClipArea& area);

  /// The object's output paths, without what another cuts already.
  template <class Visit>
  void VisitPaths(const JOV_VektObject& object, Visit&& visit) const {
    const auto rest = m_mapRests.find(&object);
    if (rest == m_mapRests.end()) return object.VisitOutputPaths(visit);
    for (const JOV_VektPath& path : rest->second) visit(path);
  }

 private:
  struct Edge {
    JOV_Point<double> from, to;
  };
  /// What one object cuts along a clip.
  struct Taken {
    JOV_Rect<double> box;
    CutAction work;
    std::vector<Edge> edges;
  };

  void Add(const JOV_VektObject& object, const ClipArea& area);
  /// The stretches of a line that no edge covers; those near the clip's edge are noted.
  static Polygons Subtract(const Polygon& line, const std::vector<Edge>& cut, const ClipArea& area,
                           std::vector<Edge>& noted);

  std::vector<Taken> m_vTaken;
  std::unordered_map<const JOV_VektObject*, std::vector<JOV_VektPath>> m_mapRests;
};
