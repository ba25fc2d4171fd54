/*
 * Puts the outlines of a job into the order in which they are cut. SortCutPaths deals them into
 * four buckets by their action, and one Sorter appends the order of each bucket to the result.
 * Within a bucket the outlines become entries, which may be gathered into compounds and hung below
 * whatever encloses them. Each list of siblings is then sorted, by object, by a Sweep across the
 * mat or by holding nets back, from the innermost lists outwards. At last Emit flattens the tree
 * so that whatever is enclosed comes before all that enclose it.
 */
#include "cutting/job/cut_order.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <ranges>
#include <tuple>

#include "document/paths/path_interior.h"
#include "foundation/limits.h"
#include "geometry/box_tree.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;
using Box = JOV_Rect<double>;
using Options = JOV_VektCutOrderOptions;
using List = std::vector<size_t>;

// Takes the place of an outline's index in an entry that stands for several. Such an entry puts
// nothing into the order itself.
constexpr size_t kCompound = SIZE_MAX;
constexpr double kAroundMat = 50;

/// An outline, or an object whose outlines stay together, with what is cut before it.
struct Entry {
  size_t nOutline;
  size_t nObject;
  Box box;
  Point start, end;
  List children;
  bool bInner = false;
  size_t nOuters = 0;  // those that come after it
};

/// Works through the material from one edge of the mat to the other.
class Sweep {
 public:
  explicit Sweep(const CutOrderSetting& setting) : m_bVertical(setting.bLandscape) {
    const bool bReverse = setting.options.nSortType == Options::kFarthestFromOrigin;
    // The reverse sort flips both directions, so that the sweep starts from the opposite corner.
    m_bBackwards = (setting.nOriginConvention >= 2) != bReverse;
    m_bFromLowSide = ((setting.nOriginConvention % 2 == 0) == m_bVertical) != bReverse;
    m_End = setting.matSize + Point{kAroundMat, kAroundMat};
    if (setting.options.bMinimizeRoller)
      m_dBand =
          std::max(Options::kNarrowestBand, setting.options.fRollerBand) * kDocumentUnitsPerInch;
  }

  void Sort(List& list, const std::vector<Entry>& entries) const {
    if (list.size() < 2) return;
    // The rest is cut band by band. Within a band each step goes to the entry whose start is
    // nearest to where the last one ended, and a new band goes on from the end of the one before.
    const size_t first = PickFirst(list, entries);
    std::map<double, List> bands;
    for (const size_t entry : list)
      if (entry != first) bands[GetBand(entries[entry])].push_back(entry);
    list = {first};
    for (const auto& [number, band] : bands) {
      BoxTree tree(band.size(), [&entries, &members = band](size_t i) {
        const Point start = entries[members[i]].start;
        return Box{start.x, start.y, start.x, start.y};
      });
      for (size_t i = 0; i < band.size(); ++i) {
        limits::Check(0);
        list.push_back(band[tree.TakeNearest(entries[list.back()].end)]);
      }
    }
  }

 private:
  /// x is how far the sweep has come at a point, y how far it is from the side where it starts.
  Point Measure(Point point) const {
    // With a vertical sweep the axes change places, so that the rest needs to know only one
    // direction. The margin makes y 50 at the mat's edge from whichever side it counts. x begins
    // at 0 on the near edge going forwards, and at 50 on the far edge going backwards.
    const Point own = m_bVertical ? Point{point.y, point.x} : point;
    const Point end = m_bVertical ? Point{m_End.y, m_End.x} : m_End;
    return {m_bBackwards ? end.x - own.x : own.x,
            m_bFromLowSide ? own.y + kAroundMat : end.y - own.y};
  }

  double GetBand(Point point) const {
    // Bands count from 1 and include their far edge: with a width of 100, x = 100 is in band 1 and
    // x = 101 in band 2. What lies before the start of the sweep falls into band 1 too. Without
    // bands everything is in band 0.
    return m_dBand > 0 ? std::max(std::ceil(Measure(point).x / m_dBand), 1.0) : 0;
  }

  /// Lines that go to and fro across bands are all of the first that they reach.
  double GetBand(const Entry& entry) const {
    return std::min(GetBand(entry.start), GetBand(entry.end));
  }

  size_t PickFirst(const List& list, const std::vector<Entry>& entries) const {
    // Here the first two bands count as one, and within a band the distance from the corner where
    // the sweep starts decides. Without bands that distance alone decides.
    if (m_bVertical && m_bBackwards)
      return std::ranges::min(list, {}, [&](size_t entry) {
        const Point start = entries[entry].start;
        return std::pair(std::max(GetBand(start), 2.0), Length(Measure(start)));
      });
    // Of those that are about level with each other, the one nearest to the side.
    const double level = !m_bVertical ? 2 : m_dBand > 0 ? m_dBand : kDocumentUnitsPerInch;
    size_t first = list.front();
    for (const size_t entry : list) {
      const Point further = Measure(entries[entry].start) - Measure(entries[first].start);
      // Being level doesn't carry over: with a level of 2, 10 and 11.5 are level, and so are 11.5
      // and 13, but 10 and 13 are not. So this is no ordering to hand to a sort, and the order of
      // the list can affect the choice.
      if (std::abs(further.x) < level ? further.y < 0 : further.x < 0) first = entry;
    }
    return first;
  }

  bool m_bVertical;
  bool m_bBackwards;
  bool m_bFromLowSide;
  Point m_End;
  // Zero means that there are no bands.
  double m_dBand = 0;
};

// Works on one bucket at a time and keeps a reference to the outlines, which must outlive it.
// Entries refer to each other by their index, since adding compounds can move the whole vector.
class Sorter {
 public:
  Sorter(const std::vector<const CutOutline*>& outlines, const CutOrderSetting& setting)
      : m_vOutlines(outlines),
        m_Options(setting.options),
        m_Sweep(setting),
        m_Place(setting.place),
        m_bLastFirst(setting.bLastFirst),
        m_bAsGiven(setting.bAsGiven) {}

  void Sort(const List& outlines, std::vector<CutOrderEntry>& order) {
    // Indexes start again at zero for each bucket, while `order` goes on growing.
    m_vEntries.clear();
    m_vEntries.reserve(outlines.size());
    List top;
    top.reserve(outlines.size());
    for (const size_t index : outlines) {
      const JOV_VektPath& path = m_vOutlines[index]->path;
      top.push_back(m_vEntries.size());
      // The box is not mapped, as it is only compared with other boxes, but the sweep needs the
      // ends where they are placed. Taking the first and the last node relies on SortCutPaths
      // having left out empty paths.
      m_vEntries.push_back({index,
                            m_vOutlines[index]->nObject,
                            path.GetCurveBounds(),
                            m_Place.Map(path.GetNodes().front().Position()),
                            m_Place.Map(path.GetNodes().back().Position()),
                            {},
                            path.GetPlace() == JOV_VektPath::kInner});
    }
    if (m_Options.bKeepCompoundPaths) top = MakeCompounds(top);
    if (m_Options.bKeepCompoundPaths || m_Options.bInnerPathsFirst) Nest(top);
    // Before the top list, because sorting that needs the start and end of each compound, which
    // are known only once its children are in order.
    SortChildren(top);
    SortList(top);
    Emit(top, order);
  }

 private:
  List MakeCompounds(const List& paths) {
    List compounds;
    // Only outlines that follow each other are gathered, so an object must have its outlines side
    // by side to become one compound. An object with a single outline becomes a compound too.
    for (size_t begin = 0, end = 0; begin < paths.size(); begin = end) {
      // Copied while the outline has no children yet, so that the compound begins with none.
      Entry compound = m_vEntries[paths[begin]];
      compound.nOutline = kCompound;
      for (; end < paths.size() && m_vEntries[paths[end]].nObject == compound.nObject; ++end) {
        compound.children.push_back(paths[end]);
        compound.box = Unite(compound.box, m_vEntries[paths[end]].box);
      }
      if (m_Options.bInnerPathsFirst) Nest(compound.children);
      compounds.push_back(m_vEntries.size());
      m_vEntries.push_back(std::move(compound));
    }
    return compounds;
  }

  /// For each compound of a list the place of the smallest whose box is around it. Of two with one
  /// box only the later can be the outer one, so that there are no circles.
  std::vector<List> FindOuterCompounds(const List& list) const {
    List bySize(list.size());
    std::vector<List> outers(list.size());
    std::iota(bySize.begin(), bySize.end(), 0);
    // A box around another is at least as wide and as high, so it never has the smaller sum and
    // can be looked for among the later ranks. The sum also tells flat boxes apart: 5 by 0 comes
    // before 10 by 0, though both have no area.
    std::ranges::stable_sort(bySize, {}, [&](size_t i) {
      return m_vEntries[list[i]].box.Width() + m_vEntries[list[i]].box.Height();
    });
    const auto getBox = [&](size_t rank) -> const Box& {
      return m_vEntries[list[bySize[rank]]].box;
    };
    const BoxTree tree(list.size(), getBox);
    for (const size_t rank : tree.GetNeighbourOrder()) {
      limits::Check(0);
      const size_t outer = tree.FindEnclosing(getBox(rank), rank + 1);
      if (outer != SIZE_MAX) outers[bySize[rank]] = {bySize[outer]};
    }
    return outers;
  }

  std::vector<List> FindOuters(const List& list) const {
    // Nest gets either compounds or outlines, never both in one list, so the first entry tells
    // which.
    if (m_vEntries[list.front()].nOutline == kCompound) return FindOuterCompounds(list);
    std::vector<const JOV_VektPath*> paths;
    for (const size_t entry : list) paths.push_back(&GetPath(entry));
    return FindOuterPaths(paths);
  }

  /// Moves every entry of a list into the smallest one around it, and into those that cross that.
  void Nest(List& list) {
    if (list.size() < 2) return;
    const std::vector<List> outers = FindOuters(list);
    List top;
    for (size_t i = 0; i < list.size(); ++i) {
      Entry& entry = m_vEntries[list[i]];
      // Emit counts this down, to place an entry only when all that enclose it have been placed.
      entry.nOuters = outers[i].size();
      entry.bInner |= entry.nOuters > 0;
      for (const size_t outer : outers[i]) m_vEntries[list[outer]].children.push_back(list[i]);
      if (entry.nOuters == 0) top.push_back(list[i]);
    }
    list = std::move(top);
  }

  /// From the innermost outwards, as a compound starts where the first of its own does.
  void SortChildren(const List& top) {
    List parents;
    std::vector<char> isListed(m_vEntries.size());
    const auto addParents = [&](const List& list) {
      // An entry that lies in several others would otherwise be listed once for each.
      std::ranges::copy_if(list, std::back_inserter(parents), [&](size_t entry) {
        return !m_vEntries[entry].children.empty() && !std::exchange(isListed[entry], 1);
      });
    };
    addParents(top);
    // The list grows while it is walked, so it goes by index. A compound lies in one other at most
    // and is therefore listed after it, so that the reverse walk below has its ends ready when the
    // outer one is sorted.
    for (size_t i = 0; i < parents.size(); ++i) addParents(m_vEntries[parents[i]].children);
    // Unless inner ones are to come first, a sweep leaves an object's outlines in their own order.
    const bool bSorted = m_Options.bInnerPathsFirst || m_Options.nSortType >= Options::kBackToFront;
    for (const size_t parent : std::views::reverse(parents)) {
      Entry& entry = m_vEntries[parent];
      if (bSorted)
        SortList(entry.children);
      else if (m_bLastFirst)
        std::ranges::reverse(entry.children);
      if (entry.nOutline != kCompound) continue;
      entry.start = m_vEntries[entry.children.front()].start;
      entry.end = m_vEntries[entry.children.back()].end;
    }
  }

  void SortList(List& list) const {
    if (!m_bAsGiven)
      SweepList(list);
    else if (m_Options.bInnerPathsFirst)
      HoldNetsBack(list);
  }

  size_t GetNet(size_t entry) const { return m_vOutlines[m_vEntries[entry].nOutline]->nNet; }

  /// Whatever a net of lines encloses is free with the last of them, so that they wait for it.
  void HoldNetsBack(List& list) const {
    struct Net {
      Box box;
      size_t nLast;  // the place in the list of what it waits for, and then of its own last line
      List places;
    };
    std::map<size_t, Net> byNumber;
    for (size_t i = 0; i < list.size(); ++i)
      if (const size_t number = GetNet(list[i])) {
        // A net that waits for nothing keeps 0, which leaves its lines at their own places.
        const Box& box = m_vEntries[list[i]].box;
        Net& net = byNumber.try_emplace(number, Net{box, 0, {}}).first->second;
        net.box = Unite(net.box, box);
        net.places.push_back(i);
      }
    if (byNumber.empty()) return;
    std::vector<Net> nets;
    for (auto& [number, net] : byNumber) nets.push_back(std::move(net));
    // A net around another comes later, so what a net waits for is settled before its own turn.
    std::ranges::stable_sort(nets, {},
                             [](const Net& net) { return net.box.Width() + net.box.Height(); });
    const BoxTree tree(nets.size(), [&](size_t i) { return nets[i].box; });
    const auto holdBack = [&](const Box& box, size_t from, size_t place) {
      // Goes through all the nets around the box, not just the smallest, as each of them has to
      // wait.
      while ((from = tree.FindEnclosing(box, from)) != SIZE_MAX) {
        limits::Check(0);
        nets[from].nLast = std::max(nets[from].nLast, place);
        ++from;
      }
    };
    std::vector<std::tuple<size_t, size_t, size_t>> order;  // place, size of the net, entry
    for (size_t i = 0; i < list.size(); ++i)
      if (GetNet(list[i]) == 0) {
        holdBack(m_vEntries[list[i]].box, 0, i);
        order.emplace_back(i, 0, list[i]);
      }
    // With two lines of a net at places 0 and 1, a shape inside it at 2 and another outside at 3,
    // the net waits for place 2. Both lines move there, behind the shape, and the order becomes 2,
    // 0, 1, 3. The net then holds back the larger ones around it in the same way.
    for (size_t i = 0; i < nets.size(); ++i) {
      const size_t earliest = nets[i].nLast;
      for (const size_t place : nets[i].places)
        order.emplace_back(std::max(place, earliest), i + 1, list[place]);
      holdBack(nets[i].box, i + 1, std::max(earliest, nets[i].places.back()));
    }
    // At one place the entry that was there comes first, as it has size 0, and then the nets from
    // small to large.
    std::ranges::stable_sort(order, {}, [](const auto& item) {
      return std::pair(std::get<0>(item), std::get<1>(item));
    });
    std::ranges::transform(order, list.begin(), [](const auto& item) { return std::get<2>(item); });
  }

  void SweepList(List& list) const {
    const auto getObject = [&](size_t entry) { return m_vEntries[entry].nObject; };
    if (m_Options.nSortType == Options::kBackToFront)
      std::ranges::stable_sort(list, std::less(), getObject);
    else if (m_Options.nSortType == Options::kFrontToBack)
      std::ranges::stable_sort(list, std::greater(), getObject);
    else
      m_Sweep.Sort(list, m_vEntries);
    // Children of a compound can be its own outlines beside other compounds that lie in it. Those
    // compounds move to the front, and both parts keep the order just made.
    if (m_Options.bKeepCompoundPaths)
      std::ranges::stable_partition(
          list, [&](size_t entry) { return m_vEntries[entry].nOutline == kCompound; });
    if (m_bLastFirst) std::ranges::reverse(list);
  }

  // Without calling itself: rings may lie within each other by the thousand.
  void Emit(const List& top, std::vector<CutOrderEntry>& order) {
    const size_t start = order.size();
    order.reserve(start + m_vEntries.size());
    // Builds the order from its end: the last of a list is taken first, and each entry goes in
    // before its children. If C lies in both A and B, taking B only lowers its count, and taking A
    // releases it. Turned round, that gives C, A, B.
    for (List stack = top; !stack.empty();) {
      const Entry& entry = m_vEntries[stack.back()];
      stack.pop_back();
      if (entry.nOutline != kCompound) order.push_back({entry.nOutline, entry.bInner});
      for (const size_t child : entry.children)
        if (size_t& left = m_vEntries[child].nOuters; left == 0 || --left == 0)
          stack.push_back(child);
    }
    // Only what this call has added, since earlier buckets are already in their final order.
    std::reverse(order.begin() + start, order.end());
  }

  const JOV_VektPath& GetPath(size_t entry) const {
    return m_vOutlines[m_vEntries[entry].nOutline]->path;
  }

  const std::vector<const CutOutline*>& m_vOutlines;
  Options m_Options;
  Sweep m_Sweep;
  Matrix3x3 m_Place;
  bool m_bLastFirst;
  bool m_bAsGiven;
  std::vector<Entry> m_vEntries;
};

}  // namespace

std::vector<CutOrderEntry> SortCutPaths(const std::vector<CutOutline>& outlines,
                                        const CutOrderSetting& setting) {
  std::vector<const CutOutline*> all;
  for (const CutOutline& outline : outlines) all.push_back(&outline);
  return SortCutPaths(all, setting);
}

std::vector<CutOrderEntry> SortCutPaths(const std::vector<const CutOutline*>& outlines,
                                        const CutOrderSetting& setting) {
  List drawn, folds, cut, flexCut;
  cut.reserve(outlines.size());
  for (size_t i = 0; i < outlines.size(); ++i) {
    if (outlines[i]->path.IsEmpty()) continue;
    const CutAction action = outlines[i]->nAction;
    // Asked before IsFold, so that flex cuts get their own bucket whatever that would answer for
    // them.
    if (action == CutAction::kFlexCut || action == CutAction::kFlexCutTovak)
      flexCut.push_back(i);
    else if (IsFold(action))
      folds.push_back(i);
    else
      (action == CutAction::kDraw && setting.bDrawFirst ? drawn : cut).push_back(i);
  }
  std::vector<CutOrderEntry> order;
  Sorter sorter(outlines, setting);
  // Nesting never crosses buckets, so an outline that lies inside one of an earlier bucket still
  // comes after it.
  for (const List* bucket : {&drawn, &folds, &cut, &flexCut}) sorter.Sort(*bucket, order);
  return order;
}
