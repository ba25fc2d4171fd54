#pragma once

#include <functional>
#include <vector>

#include "document/attachments/settings.h"
#include "document/objects/clip_area.h"
#include "document/objects/shape.h"

/// One stone on its own, as large as it is wide. It keeps its settings whatever is attached or
/// removed, and takes its size from new ones.
class JOV_VektObjectRhinestone : public JOV_VektObjectShape {
 public:
  JOV_VektObjectRhinestone() : JOV_VektObjectShape(kAttachment) {}

  /// Its settings with the size that it has now.
  JOV_VektRhinestoneSettings GetStoneSettings() const;
  /// Scales by the factor that changes more, so that it stays round.
  bool UniformResize(double fx, double fy);

  std::unique_ptr<JOV_VektObject> CreateInstance() const override {
    return std::make_unique<JOV_VektObjectRhinestone>();
  }

 protected:
  bool OnAttach(const JOV_VektAttachment* attachment) override;
};

/// Calls `visit` with what is cut of an object, but for stones that aren't whole within an area.
void VisitWholeStones(const JOV_VektObject& object, const ClipArea& area,
                      const std::function<void(const JOV_VektPath&)>& visit);
/// The square around each of those stones; none without rhinestones.
std::vector<JOV_Rect<double>> GetStoneBoxes(const JOV_VektObject& object,
                                            const ClipArea& area = {});
size_t GetStoneCount(const JOV_VektObject& object);
/// Given by their boxes, and of any sizes. Those that touch, but for rounding, don't overlap.
bool DoStonesOverlap(const std::vector<JOV_Rect<double>>& stones);
/// Takes stones that have become the outlines of a shape to where `map` takes their middles. Warped
/// like other outlines they would no longer hold a stone.
void MoveStones(JOV_VektObject& shape, const JOV_VektRhinestoneSettings& settings,
                const std::function<JOV_Point<double>(JOV_Point<double>)>& map);

/// What holds the letters that lay their stones together: their text or, for those that are texts
/// of their own, as an ungrouped one is left, what these lie in. Null for what is no letter.
const JOV_VektObject* GetHolderOfStones(const JOV_VektObject& leaf);
/// The letters in such a holder that have stones.
std::vector<const JOV_VektObject*> GetLettersWithStones(const JOV_VektObject& holder);
/// The stones of a letter keep clear of those of the letters before it. `getNewPaths` answers the
/// list that is to take a letter's stones, or null for a letter that has them already.
void LayStonesOfLetters(const std::vector<const JOV_VektObject*>& letters,
                        const std::function<JOV_VektPathList*(const JOV_VektObject&)>& getNewPaths);
/// A letter, such as a full stop, for whose stones the others have left no room: nothing is seen or
/// cut of it.
bool IsCrowdedOut(const JOV_VektObject& leaf);

/// Draws the pictures of an object's stones, tinted in its fill colour.
void DrawStones(JOV_GfxContext2d& context, const JOV_VektObject& object, unsigned flags);
