#pragma once

#include <compare>
#include <memory>
#include <optional>
#include <vector>

#include "cutting/settings/cutter_settings.h"
#include "document/appearance/appearance.h"
#include "document/appearance/pen.h"
#include "foundation/rect.h"

/// What something is cut out of, drawn or folded on: its places among the groups of colours and of
/// materials, each -1 where those have no sheets of their own.
struct CutSheet {
  int nColor = -1;
  int nMaterial = -1;
  auto operator<=>(const CutSheet&) const = default;
};

/// The objects that are cut in one go: of one colour, material, holder, pen or tile. It points into
/// the page and into its list, and may be copied for as long as they last.
struct JOV_VektCutJob {
  using Tool = JOV_VektCutterSettingsToolData;
  enum Flags : unsigned {
    kByColor = 0x01,
    kByMaterialPreset = 0x02,
    kContinues = 0x08,  // into the next job, when that has it too
    kPaired = 0x10,     // it uses both holders
  };
  struct Member {
    /// The page's, or what stands for it: welded, cropped, dashed.
    JOV_VektObject* pObject;
    size_t nOrder;  // on the page, from back to front
    /// With its material's values, which stay its own in whatever job it ends up. Else the job's.
    std::shared_ptr<const Tool> pTool = {};
    /// It is drawn with this one, for which the run stops.
    std::shared_ptr<const JOV_VektPen> pPen = {};

    bool IsKey() const;
  };

  std::vector<Member> m_vObjects;
  unsigned m_nFlags = 0;
  int m_nToolIndex = 0;
  JOV_String m_sName;
  /// A window may change these before the job runs. The second is for the objects of holder 1.
  Tool m_FirstToolData, m_SecondToolData;
  /// Its place among the colour groups, for a job by colour.
  int m_nColorGroup = -1;
  /// All of it is for that one, which may be another colour's.
  CutSheet m_Sheet;
  /// Of a tile's job, in document units, and what was cropped to it.
  std::optional<JOV_Rect<int64_t>> m_rcTile;
  std::vector<std::shared_ptr<JOV_VektObject>> m_vOwnedObjects;

  Tool& GetToolData(int holder) { return holder == 1 ? m_SecondToolData : m_FirstToolData; }
  const Tool& GetToolData(int holder) const {
    return holder == 1 ? m_SecondToolData : m_FirstToolData;
  }
  const Tool& GetToolOf(const Member& member) const;
  /// The first that is drawn with a pen for which the run stops; a job has no two such pens.
  const Member* FindDrawn() const;
  /// The other needs no other sheet, and nothing else in a holder.
  bool CanGoOnTo(const JOV_VektCutJob& next) const;
  bool IsByMaterialPreset() const { return m_nFlags & kByMaterialPreset; }

  /// Leaves the other job empty.
  void AbsorbObjects(JOV_VektCutJob& other);
  /// From back to front, and each once.
  void SortObjects();
  std::vector<JOV_VektObject*> CollectObjects() const;
  /// All zeros without an extent.
  JOV_Rect<double> ComputeBounds() const;
};

// What a leaf says about its cutting.
/// Of the colour layers: it is cut with each of them.
bool IsColorKey(const JOV_VektObject& object);
/// Tells which objects need a key on their sheet. Marks are for all, but a frame around artwork, as
/// weeding lines have it, is only for that: it would cut through what lies behind.
class KeyReach {
 public:
  KeyReach(const JOV_VektObject& key, const std::vector<JOV_VektObject*>& artwork);
  bool operator()(const JOV_VektObject* object) const;

 private:
  std::optional<JOV_Rect<double>> m_Frame;
};
/// Drivers pass over a path that is no more than a point, unless it is to be pierced.
bool LeavesATrace(const JOV_VektObject* object);
/// The first holder for a number that the machine doesn't have.
int GetHolderOf(const JOV_VektObject& object, int nHolders);
inline bool ShareAHolder(const JOV_VektObject& first, const JOV_VektObject& second, int nHolders) {
  return GetHolderOf(first, nHolders) == GetHolderOf(second, nHolders);
}
/// Pens are changed there by hand, also for a blade. A creasing wheel stays in, as does a pen
/// beside a blade.
bool IsForPens(const JOV_VektCutterSettings& settings, int holder);
/// What a tool does along a line: it may take all of them, whatever they ask for.
CutAction GetWork(const JOV_VektCutJob::Tool& tool, CutAction asked,
                  const JOV_VektCutterSettings& settings);
/// What is in the object's holder does what its line type asks for.
bool HasItsTool(const JOV_VektCutJob::Member& member, const JOV_VektCutterSettings& settings);
