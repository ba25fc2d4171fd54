/*
 * Keeps clones of copied objects and pastes them, shifted so that they don't hide what is there,
 * in place, or as a grid that fills an area. Copying also records the source document, its mat and
 * its drawing, from which a paste into another document works out a way onto that mat. Each paste
 * clones the stored clones again, so they can be used repeatedly. Bounds of objects are in
 * document units, whereas offsets, mats and moves are in inches, hence the many conversions.
 */
#include "editing/commands/object_clipboard.h"

#include <algorithm>

#include "document/data.h"
#include "document/objects/artwork.h"
#include "document/objects/folder.h"
#include "document/pages/leave_locked.h"
#include "document/pages/page.h"
#include "editing/commands/placing.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "workspace/workspace.h"

namespace {

// PasteFill refuses beyond either limit: a grid of 100 by 100 with 6 copied objects would make
// 60000.
constexpr double kMostFilledNodes = 5e6, kMostFilledObjects = 50000;

/// Where it was copied, and would be cut there. Its copy has kept its id.
bool StillLies(const JOV_VektObject& original, const JOV_VektObject& copy) {
  // PasteFill deletes originals by this test, so one that was moved, resized, hidden, locked or
  // given other nodes since is kept.
  return original.IsVisible() && !original.IsLocked() &&
         original.GetNodeCount() == copy.GetNodeCount() &&
         AreEdgesNear(original.GetBounds(), copy.GetBounds(), kSizeSlack);
}

using Box = JOV_Rect<double>;

/// In inches, with the little by which sizes may differ.
Box GetMat(const JOV_VektData& data) {
  const JOV_Point<double> size = data.GetMatSizeOriented();
  return Grown({0, 0, size.x, size.y}, kSizeSlack / kDocumentUnitsPerInch);
}

/// A corner of one box or its middle lies nearly where the other's does.
bool AreInOnePlace(const Box& a, const Box& b) {
  // Half a step, so that boxes of one size that lie a full step apart count as being in two
  // places.
  constexpr double kNear = kPasteStep / 2 * kDocumentUnitsPerInch;
  const auto isNear = [](double x, double y) { return std::abs(x - y) < kNear; };
  return IsNear(a.Center(), b.Center(), kNear) ||
         ((isNear(a.left, b.left) || isNear(a.right, b.right)) &&
          (isNear(a.top, b.top) || isNear(a.bottom, b.bottom)));
}

/// Something with the box of a copy, its original or one pasted before, lies where that would come.
/// Or all originals do, changed as they may be since; elsewhere others may have their ids.
bool IsCovered(const JOV_VektPage& page, const std::vector<std::unique_ptr<JOV_VektObject>>& copies,
               JOV_Point<double> offset, bool hasOriginals) {
  const JOV_Point<double> way = offset * kDocumentUnitsPerInch;
  Box copied, originals;
  for (const auto& copy : copies) {
    copied = Unite(copied, copy->GetBounds().Moved(way.x, way.y));
    // Ids are looked up only in the document the copies came from. An original that was deleted is
    // left out of the comparison.
    const JOV_VektObject* original =
        hasOriginals ? page.FindObjectById(copy->GetObjectId()) : nullptr;
    if (original) originals = Unite(originals, original->GetBounds());
  }
  if (originals != Box{} && AreInOnePlace(copied, originals)) return true;

  std::vector<Box> boxes;
  page.GetRoot().VisitTree(
      [&](const JOV_VektObject& object) { boxes.push_back(object.GetBounds()); });
  std::ranges::sort(boxes, {}, &Box::left);
  return std::ranges::any_of(copies, [&](const auto& copy) {
    const Box box = copy->GetBounds().Moved(way.x, way.y);
    // Sorted by their left edges, just the boxes within the slack of this one need comparing. That
    // matters because Paste repeats the test for each step it takes.
    auto near = std::ranges::lower_bound(boxes, box.left - kSizeSlack, {}, &Box::left);
    while (near != boxes.end() && near->left <= box.left + kSizeSlack)
      if (AreEdgesNear(*near++, box, kSizeSlack)) return true;
    return false;
  });
}

}  // namespace

JOV_VektObjectClipboard::JOV_VektObjectClipboard() = default;
JOV_VektObjectClipboard::~JOV_VektObjectClipboard() = default;

// Replaces what was copied before. The clones keep their ids, by which pasting finds the
// originals. Forgetting the last page and the count makes offsets and numbered names begin anew;
// the ways found between documents stay.
void JOV_VektObjectClipboard::CopySelection(const JOV_VektPage& page) {
  m_vCopies.clear();
  m_nSource = page.GetData()->GetSerial();
  m_Drawing = page.GetRoot().GetBounds();
  m_Mat = GetMat(*page.GetData());
  m_LastPage = {};
  m_nPasteCount = 0;
  for (const JOV_VektObject* object : GetWholes(page.GetSelection().GetObjectsInTreeOrder()))
    m_vCopies.push_back(object->Clone(true));
}

JOV_Point<double> JOV_VektObjectClipboard::FindWayOntoMat(Workspace& workspace) {
  const JOV_VektData& data = *workspace.GetCurrentData();
  Box copied;
  for (const auto& copy : m_vCopies) copied = Unite(copied, copy->GetBounds());
  copied = copied / kDocumentUnitsPerInch;
  // No way is needed within the same document, and what lay off its own mat isn't brought onto
  // another.
  if (data.GetSerial() == m_nSource || !copied.Touches(m_Mat)) return {};

  const Box mat = GetMat(data), drawing = workspace.GetCurrentPage()->GetRoot().GetBounds();
  const Box inSight = Unite(mat, drawing / kDocumentUnitsPerInch);
  // Remembered for each pair of documents, so that parts copied one after another keep their
  // places relative to each other. A way that no longer brings the copies into sight is given up,
  // first for none at all, then for a new one.
  JOV_Point<double>& way = m_mapWays[{m_nSource, data.GetSerial()}];
  for (const JOV_Point<double> known : {way, JOV_Point<double>()})
    if (inSight.Touches(copied.Moved(known.x, known.y))) return way = known;
  // First the whole source drawing is given a place, and the copies keep theirs within it: if it
  // moves from 20, 0 to 1, 1, a part at 22, 3 comes to 3, 4. Should they not fit on the mat that
  // way, they are placed by themselves.
  for (const Box& box : {m_Drawing / kDocumentUnitsPerInch, copied}) {
    const JOV_Point<double> place = FindPlace(workspace, {box.Width(), box.Height()});
    way = StepAside(*workspace.GetCurrentPage(), place, [](const auto&) { return true; }) -
          JOV_Point(box.left, box.top);
    if (mat.Contains(copied.Moved(way.x, way.y))) break;
  }
  return way;
}

void JOV_VektObjectClipboard::Paste(Workspace& workspace, bool bStepOffset) {
  if (m_vCopies.empty()) return;
  JOV_VektPage& page = *workspace.GetCurrentPage();
  JOV_Point<double> offset;
  if (bStepOffset) {
    const std::pair here(page.GetData()->GetSerial(), page.GetPageId());
    // A paste on the same page goes one step beyond the last. After copying or on another page it
    // starts at 0, where the originals usually cover it, and the loop below moves it on. The steps
    // taken there are kept for the next paste.
    m_fOffset = std::exchange(m_LastPage, here) == here ? m_fOffset + kPasteStep : 0;
    offset = FindWayOntoMat(workspace) + JOV_Point(m_fOffset, m_fOffset);
    while (IsCovered(page, m_vCopies, offset, here.first == m_nSource)) {
      offset = offset + JOV_Point(kPasteStep, kPasteStep);
      m_fOffset += kPasteStep;
    }
  }
  ++m_nPasteCount;
  JOV_VektSelection::Objects pasted;
  for (const auto& copy : m_vCopies) {
    std::unique_ptr<JOV_VektObject> object = copy->Clone();
    if (bStepOffset) object->Move(offset.x, offset.y);
    // The number is added to the copied name, not to a pasted one: "Star" becomes "Star (1)" and
    // then "Star (2)". Pasting in place counts too, and objects without a name stay so.
    if (JOV_String name; !copy->GetName().IsEmpty() &&
                         name.Format("%s (%d)", copy->GetName().GetString(), m_nPasteCount))
      object->SetName(name);
    pasted.push_back(page.AddObject(std::move(object)));
  }
  page.GetSelection().Select(std::move(pasted));
}

JOV_VektObjectClipboard::Fill JOV_VektObjectClipboard::PasteFill(JOV_VektPage& page,
                                                                 const JOV_Rect<double>& area,
                                                                 double gap) const {
  JOV_Rect<double> box;
  double nodes = 0;
  for (const auto& copy : m_vCopies) {
    // Stones and a frame that is cut reach beyond the box, and would cut into the next copy.
    box = Unite(box, Unite(copy->GetBounds(), copy->GetOutputBounds()));
    nodes += double(copy->GetNodeCount());
  }
  constexpr double k = kDocumentUnitsPerInch;
  const JOV_Point<double> pitch(box.Width() / k + gap, box.Height() / k + gap);
  // A gap is kept on both outer sides as well. In 10 inches, with a box of 1.9 and a gap of 0.1,
  // four columns take 8.1, while five would need 10.1.
  const double columns = CountSteps((area.Width() - gap) * k, pitch.x * k);
  const double rows = CountSteps((area.Height() - gap) * k, pitch.y * k);
  // An empty store has no nodes and ends here too. Both refusals come before anything is cloned.
  // The counts are doubles, so their products can't overflow as integers would.
  if (nodes == 0 || columns < 1 || rows < 1) return Fill::kNoneFits;
  if (rows * columns * double(GetCount()) > kMostFilledObjects ||
      rows * columns * nodes > kMostFilledNodes)
    return Fill::kTooMany;

  auto layer = std::make_unique<JOV_VektObjectGroupFolder>();
  layer->SetName("<Fill>");
  for (int row = 0; row < rows; ++row)
    for (int column = 0; column < columns; ++column)
      for (const auto& copy : m_vCopies)
        layer->AddChild(copy->Clone())
            ->Move(area.left + gap + column * pitch.x - box.left / k,
                   area.top + gap + row * pitch.y - box.top / k);
  // The copies would be cut across the originals that lie among them.
  JOV_VektSelection::Objects originals;
  // The new layer isn't on the page yet, so the search by id can't find one of its copies.
  // Originals that the filled area doesn't touch stay.
  for (const auto& copy : m_vCopies)
    if (JOV_VektObject* original = page.FindObjectById(copy->GetObjectId());
        original && StillLies(*original, *copy) &&
        original->GetOutputBounds().Touches(layer->GetOutputBounds()))
      originals.push_back(original);
  page.DeleteObjects(originals);
  page.GetSelection().Select({page.AddObject(std::move(layer), JOV_VektPage::kKeepLayerColor)});
  return Fill::kDone;
}

// Copies the selection to another page without touching the clipboard, and returns false if there
// is nothing to copy. Locked objects are left out only when the originals are to go; a plain copy
// includes them. Deleting comes last, since the clones are made from the originals.
bool CopyToPage(JOV_VektPage& from, JOV_VektPage& to, bool bKeepOriginals) {
  if (!bKeepOriginals) LeaveLocked(from);
  const auto objects = GetWholes(from.GetSelection().GetObjectsInTreeOrder());
  if (objects.empty()) return false;
  for (const JOV_VektObject* object : objects)
    to.AddObject(object->Clone(), JOV_VektPage::kKeepLayerColor);
  if (!bKeepOriginals) from.DeleteSelection();
  return true;
}
