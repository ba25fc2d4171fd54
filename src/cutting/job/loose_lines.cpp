#include "cutting/job/loose_lines.h"

#include <algorithm>
#include <numeric>
#include <optional>
#include <ranges>

#include "document/operations/join.h"
#include "foundation/limits.h"
#include "geometry/plane.h"
#include "geometry/point_grid.h"

namespace {

/// Programs write a common end twice with the same digits.
constexpr double kOnePlace = 0.001;

bool IsLoose(const CutOutline& outline) {
  const JOV_Rect<double>& box = outline.path.GetCurveBounds();
  return !outline.path.IsClosed() && !outline.path.IsPierce() && outline.dDensity == 1 &&
         std::max(box.Width(), box.Height()) > kOnePlace;
}

/// What is cut of loose lines. Line i starts in end 2i and stops in end 2i + 1.
class LooseLines {
 public:
  explicit LooseLines(const std::vector<CutShape>& shapes) {
    for (const CutShape& shape : shapes)
      if (IsLoose(*shape.pOutline))
        m_vLines.insert(m_vLines.end(), shape.vStrokes.begin(), shape.vStrokes.end());
    for (const CutOutline* line : m_vLines) m_vPaths.push_back(&line->path);
    FindPlaces();
    for (size_t end = 0; end < m_vPlaces.size(); ++end)
      if (const auto [nEnds, last] = m_vPlaces[end]; nEnds == 2) {
        m_vPartners[end] = last;
        m_vPartners[last] = end;
      }
  }

  size_t GetCount() const { return m_vLines.size(); }
  bool AreApart() const {
    for (size_t end = 0; end < m_vPartners.size(); ++end)
      if (m_vPartners[end] != kNoEnd || Forks(end)) return false;
    return true;
  }

  /// All that are joined to a line; `visit` is called with each.
  template <class Visit>
  CutOutline MakeChain(size_t through, Visit&& visit) const {
    CutOutline chain = *m_vLines[through];
    std::optional<size_t> first;
    size_t last = kNoEnd;
    bool bForks = false;
    chain.path = ::MakeChain(through, m_vPaths, m_vPartners, [&](size_t entry) {
      if (!first) first = entry;
      last = entry ^ 1;
      bForks |= Forks(entry) || Forks(entry ^ 1);
      visit(entry / 2);
    });
    // Also where others meet it, as a ring with a line that leads to it.
    if (m_vPlaceOf[*first] == m_vPlaceOf[last]) chain.path.Close();
    chain.bStartJoined = LiesOnAnother(*first);
    chain.bEndJoined = LiesOnAnother(last);
    if (bForks) chain.nNet = FindNet(through) + 1;
    return chain;
  }

 private:
  struct Place {
    size_t nEnds = 0, nLast = kNoEnd;
  };

  JOV_Point<double> GetPoint(size_t end) const {
    const auto& nodes = m_vPaths[end / 2]->GetNodes();
    return (end % 2 ? nodes.back() : nodes.front()).Position();
  }
  bool LiesOnAnother(size_t end) const {
    return end % 2 ? m_vLines[end / 2]->bEndJoined : m_vLines[end / 2]->bStartJoined;
  }
  /// A pen frees nothing.
  bool Forks(size_t end) const {
    return m_vLines[end / 2]->nAction != CutAction::kDraw &&
           (LiesOnAnother(end) || m_vPlaces[m_vPlaceOf[end]].nEnds > 2);
  }
  bool AreWorkedAlike(size_t end, size_t other) const {
    const CutOutline &a = *m_vLines[end / 2], &b = *m_vLines[other / 2];
    return a.nAction == b.nAction && a.nTool == b.nTool;
  }

  /// The number of one line that stands for all that hang together.
  size_t FindNet(size_t line) const {
    while (m_vNets[line] != line) line = m_vNets[line] = m_vNets[m_vNets[line]];
    return line;
  }

  /// However close ends lie, each belongs to one place, that of the first end there.
  void FindPlaces() {
    m_vNets.resize(m_vLines.size());
    std::iota(m_vNets.begin(), m_vNets.end(), 0);
    size_t onAnother = kNoEnd;  // nobody knows on which, so those are one net
    m_vPartners.assign(2 * m_vLines.size(), kNoEnd);
    m_vPlaces.resize(m_vPartners.size());
    m_vPlaceOf.resize(m_vPartners.size());
    PointGrid grid(kOnePlace);
    for (size_t end = 0; end < m_vPartners.size(); ++end) {
      limits::Check(0);
      size_t& place = m_vPlaceOf[end] = end;
      if (LiesOnAnother(end)) {
        if (onAnother == kNoEnd) onAnother = end;
        m_vNets[FindNet(end / 2)] = FindNet(onAnother / 2);
        continue;
      }
      const JOV_Point<double> point = GetPoint(end);
      grid.VisitNear(point, [&](size_t other) {
        if (AreWorkedAlike(end, other) && IsNear(GetPoint(other), point, kOnePlace))
          place = std::min(place, other);
      });
      if (place == end) grid.Add(point, end);
      m_vNets[FindNet(end / 2)] = FindNet(place / 2);
      m_vPlaces[place] = {m_vPlaces[place].nEnds + 1, end};
    }
  }

  std::vector<const CutOutline*> m_vLines;
  std::vector<const JOV_VektPath*> m_vPaths;
  mutable std::vector<size_t> m_vNets;  // by line: another one of its net
  // By end.
  std::vector<size_t> m_vPartners, m_vPlaceOf;
  std::vector<Place> m_vPlaces;
};

}  // namespace

bool JoinLooseLines(std::vector<CutShape>& shapes, std::deque<CutOutline>& made) {
  const LooseLines lines(shapes);
  if (lines.AreApart()) return false;
  std::vector<CutShape> joined;
  std::vector<bool> isDone(lines.GetCount());
  size_t line = lines.GetCount();
  // A chain comes where its last line would.
  for (const CutShape& shape : shapes | std::views::reverse) {
    if (!IsLoose(*shape.pOutline)) {
      joined.push_back(shape);
      continue;
    }
    for (const CutOutline* stroke : shape.vStrokes | std::views::reverse) {
      if (isDone[--line]) continue;
      stroke = &made.emplace_back(
          lines.MakeChain(line, [&isDone](size_t member) { isDone[member] = true; }));
      joined.push_back({stroke, {stroke}});
    }
  }
  std::ranges::reverse(joined);
  shapes = std::move(joined);
  return true;
}
