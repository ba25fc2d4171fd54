/*
 * Answers what one object asks of the machine, and which objects and tools a job has. Objects name
 * a holder and a kind of work by their appearance, and the tool and the settings may overrule the
 * work. A member brings its own tool values or falls back on those of its job. Joined jobs are
 * left unsorted, so SortObjects has to follow before their order counts.
 */
#include "cutting/job/job.h"

#include <algorithm>

#include "document/objects/object.h"
#include "document/objects/shown_name.h"
#include "geometry/plane.h"
#include "geometry/units.h"

int GetHolderOf(const JOV_VektObject& object, int nHolders) {
  const int tool = object.GetAppearance().tool;
  // With 2 holders, 1 gives 1, while 0, 2 and -1 give 0.
  return tool > 0 && tool < nHolders ? tool : 0;
}

bool IsForPens(const JOV_VektCutterSettings& settings, int holder) {
  const bool bCreases = holder == 1 && settings.GetProfile().secondHolderCreases;
  return !bCreases && !settings.DrawsAndCutsInOneJob();
}

CutAction GetWork(const JOV_VektCutJob::Tool& tool, CutAction asked,
                  const JOV_VektCutterSettings& settings) {
  const bool bBoth = settings.DrawsAndCutsInOneJob();
  // Where one job draws and cuts, the mode of the settings decides and the tool's own flag isn't
  // asked.
  const bool bAll = bBoth ? settings.m_nCutDrawMode != settings.kAsDesigned : tool.m_bForceCutDraw;
  // A file tells the machine what each line asks for.
  if (!bAll || settings.Has2(CAP2_NO_CUT)) return asked;
  if (bBoth ? settings.m_nCutDrawMode == settings.kDrawAll : tool.m_nKind == kDrawTool)
    return CutAction::kDraw;
  // A tool that cuts everything turns drawn lines into cuts, but a fold stays a fold.
  return asked == CutAction::kDraw ? CutAction::kCut : asked;
}

bool IsColorKey(const JOV_VektObject& object) { return object.GetAppearance().GetLineType().isKey; }

bool LeavesATrace(const JOV_VektObject* object) {
  constexpr double kSpeck = 0.003 * kDocumentUnitsPerInch;
  bool bTrace = false;
  object->VisitOutputPaths([&](const JOV_VektPath& path) {
    if (bTrace || path.IsEmpty()) return;
    const JOV_Rect<double> box = path.GetCurveBounds();
    // One side is enough: 0.001 by 0.004 inch leaves a trace, 0.003 by 0.003 doesn't. Paths are
    // measured one by one, so many specks don't add up.
    bTrace = path.IsPierce() || std::max(box.Width(), box.Height()) > kSpeck;
  });
  return bTrace;
}

KeyReach::KeyReach(const JOV_VektObject& key, const std::vector<JOV_VektObject*>& artwork) {
  // Cropped to the mat, the frame of weeding lines is open. The lines themselves have no corners.
  const auto isFrame = [isWeeding = IsWeeding(key)](const JOV_VektPath& path) {
    return path.IsClosed() || (isWeeding && path.GetNodeCount() > 2);
  };
  key.VisitOutputPaths([&](const JOV_VektPath& path) {
    // The box is a unit larger on each side, so artwork that reaches right to the frame still lies
    // within it.
    const JOV_Rect<double> box = Grown(path.GetCurveBounds(), 1);
    if (isFrame(path) && std::ranges::any_of(artwork, [&box](const JOV_VektObject* object) {
          return !IsColorKey(*object) && box.Contains(object->GetOutputBounds());
        }))
      m_Frame = Unite(m_Frame.value_or(box), box);
  });
}

bool KeyReach::operator()(const JOV_VektObject* object) const {
  // Without a frame around artwork the key is for everything but other keys.
  return !IsColorKey(*object) && (!m_Frame || m_Frame->Contains(object->GetOutputBounds()));
}

bool JOV_VektCutJob::Member::IsKey() const { return IsColorKey(*pObject); }

const JOV_VektCutJob::Tool& JOV_VektCutJob::GetToolOf(const Member& member) const {
  if (member.pTool) return *member.pTool;
  // In a paired job the object says which holder it needs; otherwise the job's own holder does
  // all.
  return GetToolData(m_nFlags & kPaired ? GetHolderOf(*member.pObject, 2) : m_nToolIndex);
}

const JOV_VektCutJob::Member* JOV_VektCutJob::FindDrawn() const {
  const auto drawn =
      std::ranges::find_if(m_vObjects, [](const Member& one) { return one.pPen != nullptr; });
  return drawn == m_vObjects.end() ? nullptr : &*drawn;
}

bool JOV_VektCutJob::CanGoOnTo(const JOV_VektCutJob& next) const {
  const auto isReady = [&](int holder) {
    return GetToolData(holder).m_nKind == next.GetToolData(holder).m_nKind;
  };
  const Member *own = FindDrawn(), *other = next.FindDrawn();
  // A next job without a pen can follow whatever is in the holder. One with a pen needs the same
  // pen, in the same holder, to be there already.
  const bool bHasPen =
      !other || (own && *own->pPen == *other->pPen &&
                 GetToolOf(*own).m_nToolIndex == next.GetToolOf(*other).m_nToolIndex);
  return isReady(next.m_nToolIndex) && (!(next.m_nFlags & kPaired) || isReady(1)) && bHasPen &&
         m_nColorGroup == next.m_nColorGroup && m_Sheet == next.m_Sheet &&
         m_rcTile == next.m_rcTile;
}

void JOV_VektCutJob::AbsorbObjects(JOV_VektCutJob& other) {
  // The exchange empties the other list. Moving the members alone would leave it as long as
  // before.
  std::ranges::move(std::exchange(other.m_vObjects, {}), std::back_inserter(m_vObjects));
  std::ranges::move(std::exchange(other.m_vOwnedObjects, {}), std::back_inserter(m_vOwnedObjects));
}

void JOV_VektCutJob::SortObjects() {
  // The place on the page tells objects apart, so a key that came with several groups is kept
  // once. The sort isn't stable: which of its members stays is open.
  std::ranges::sort(m_vObjects, {}, &Member::nOrder);
  m_vObjects.erase(std::ranges::unique(m_vObjects, {}, &Member::nOrder).begin(), m_vObjects.end());
}

std::vector<JOV_VektObject*> JOV_VektCutJob::CollectObjects() const {
  std::vector<JOV_VektObject*> objects;
  for (const Member& member : m_vObjects) objects.push_back(member.pObject);
  return objects;
}

JOV_Rect<double> JOV_VektCutJob::ComputeBounds() const {
  JOV_Rect<double> bounds;
  // Images don't count towards the extent.
  for (const Member& member : m_vObjects)
    if (member.pObject->GetKind() != JOV_VektObject::kImage)
      bounds = Unite(bounds, member.pObject->GetOutputBounds());
  return bounds;
}
