/*
 * Gives objects their attachments, such as rhinestones or a lattice, and derives the paths that
 * stand in the output for the object's outline. Settings live on the leaves, which a container
 * reaches through VisitLeaves. SetAttachment shares one constant copy among them and drops their
 * derived paths; GetOutputPathList builds these again at the next request and keeps them in
 * m_pAttached. CheckAttachment tries the same build beforehand and leaves the object as it is.
 */
#include "document/attachments/attachment.h"

#include <cmath>

#include "document/attachments/rhinestones.h"
#include "document/objects/clip_area.h"
#include "document/paths/path_polygons.h"

namespace {

enum AttachmentTexts { kBadNumbers = 102000, kTooManyPieces = 102001 };

// Looks at the linear part alone, so a shift of any size passes, while a turn or a scaling fails.
bool IsMove(const Matrix3x3& m) {
  return std::abs(m.m11 - 1) + std::abs(m.m12) + std::abs(m.m21) + std::abs(m.m22 - 1) < 1e-9;
}

/// Pictures are printed as they are, and the line that a text stands on is never seen.
bool CanCarry(const JOV_VektObject& leaf) {
  return leaf.GetKind() != JOV_VektObject::kImage && leaf.GetKind() != JOV_VektObject::kPathObject;
}

template <class Settings>
const Settings* GetSettings(const JOV_VektObject& object) {
  return object.GetAttachment() ? object.GetAttachment()->Get<Settings>() : nullptr;
}

template <class Settings>
bool SetSettings(JOV_VektObject& object, const Settings* settings) {
  if (settings) {
    const JOV_VektAttachment attachment{*settings};
    return object.SetAttachment(&attachment);
  }
  // Without settings only attachments of this kind go; a leaf that carries another kind keeps it.
  object.VisitLeaves([](JOV_VektObject& leaf) {
    if (GetSettings<Settings>(leaf)) leaf.SetAttachment(nullptr);
  });
  return true;
}

}  // namespace

bool BuildAttachment(const JOV_VektObject& object, const JOV_VektAttachment& attachment,
                     JOV_VektPathList& paths) {
  return std::visit([&](const auto& settings) { return BuildAttachment(object, settings, paths); },
                    attachment.settings);
}

int CheckAttachment(const JOV_VektObject& object, const JOV_VektAttachment& attachment) {
  if (!attachment.IsValid()) return kBadNumbers;
  bool fits = true;
  object.VisitLeaves([&](const JOV_VektObject& leaf) {
    JOV_VektPathList paths;
    // Builds into a list that is thrown away. A leaf that can't carry attachments counts as
    // fitting, and after the first failure no more are built.
    fits = fits && (!CanCarry(leaf) || BuildAttachment(leaf, attachment, paths));
  });
  return fits ? 0 : kTooManyPieces;
}

bool JOV_VektObject::SetAttachment(const JOV_VektAttachment* attachment) {
  if (attachment && !attachment->IsValid()) return false;
  const auto shared =
      attachment ? std::make_shared<const JOV_VektAttachment>(*attachment) : nullptr;
  VisitLeaves([&](JOV_VektObject& leaf) {
    // What is laid along a frame would be cut and not seen.
    if (shared && IsInClipFrame(leaf) && !IsInClipFrame(*this)) return;
    auto& own = leaf.m_Properties.attachment;
    // Two attachments compare by value; otherwise the pointers match only when both are null.
    // Leaves that wouldn't change are passed over and aren't marked as modified.
    if (!CanCarry(leaf) || (own && shared ? *own == *shared : own == shared)) return;
    if (!leaf.OnAttach(shared.get())) return;
    own = shared;
    // Otherwise GetOutputPathList would go on returning the paths of the former settings.
    leaf.m_pAttached = nullptr;
    leaf.MarkModified();
  });
  return true;
}

const JOV_VektPathList& JOV_VektObject::GetOutputPathList() const {
  if (!m_Properties.attachment) return GetPathList();
  const auto getNewPaths = [](const JOV_VektObject& object) -> JOV_VektPathList* {
    // Null tells that the object still has its paths. If not, an empty list is stored for the
    // caller to fill, with the inverse of the object's present transform.
    if (object.m_pAttached) return nullptr;
    object.m_pAttached = std::make_unique<DerivedPaths>(object.GetFullTransform().Inverse());
    return &object.m_pAttached->paths;
  };
  if (const auto* holder = GetRhinestoneSettings() ? GetHolderOfStones(*this) : nullptr) {
    // The holder's own list stays empty. As long as it has one, its letters' stones fit together.
    const bool isNew = getNewPaths(*holder);
    if (isNew || !m_pAttached) {
      const std::vector<const JOV_VektObject*> letters = GetLettersWithStones(*holder);
      // A holder without a list makes all its letters start over, since stones laid at different
      // times might not fit together.
      if (isNew)
        for (const JOV_VektObject* letter : letters) letter->m_pAttached = nullptr;
      LayStonesOfLetters(letters, getNewPaths);
    }
  } else if (JOV_VektPathList* paths = getNewPaths(*this)) {
    // A build that gives up may leave some pieces behind. They are cleared, and for a lattice or a
    // line fill the outline then takes their place below.
    if (!BuildAttachment(*this, *m_Properties.attachment, *paths)) paths->Clear();
    // What no bar or line meets, as the dot of an i, isn't lost: its outline stands for them.
    if (paths->IsEmpty() && (GetLatticeSettings() || GetLineFillSettings()))
      VisitShownPaths([paths](const JOV_VektPath& path) { AddCopy(*paths, path); });
  }
  return m_pAttached->paths;
}

JOV_Rect<double> JOV_VektObject::GetOutputBounds() const {
  return IsContainer() ? ClipArea().GetBounds(*this, true) : GetOutputPathList().GetCurveBounds();
}

void JOV_VektObject::MoveAttachment(const Matrix3x3& full) {
  if (!m_pAttached) return;
  const Matrix3x3 way = m_pAttached->undo * full;
  if (IsMove(way))
    m_pAttached->paths.ApplyTransform(way);
  else
    m_pAttached = nullptr;
}

bool JOV_VektObject::HasAttachments() const {
  bool found = false;
  VisitLeaves([&found](const JOV_VektObject& leaf) {
    found = found || (leaf.GetAttachment() && leaf.GetKind() != kAttachment);
  });
  return found;
}

void JOV_VektObject::RemoveAttachments(unsigned kinds) {
  VisitLeaves([kinds](JOV_VektObject& leaf) {
    const JOV_VektAttachment* attachment = leaf.GetAttachment();
    // Bit n stands for the alternative at index n of the settings: a mask of 4 removes only the
    // kind at index 2. Reordering the alternatives changes what the callers' masks mean.
    if (attachment && (kinds & (1u << attachment->settings.index()))) leaf.SetAttachment(nullptr);
  });
}

void JOV_VektObject::ExpandAttachments() {
  // From a copy: once a letter has changed, the stones of the others would move.
  const std::unique_ptr<JOV_VektObject> before = Clone();
  std::vector<const JOV_VektObject*> models;
  before->VisitLeaves([&models](const JOV_VektObject& leaf) { models.push_back(&leaf); });
  // Both visits must meet the leaves in the same order, as that alone pairs each leaf with its
  // model.
  VisitLeaves([next = models.begin()](JOV_VektObject& leaf) mutable {
    const JOV_VektObject& model = **next++;
    if (!leaf.GetRhinestoneSettings() && !leaf.GetLatticeSettings()) return leaf.ApplyStyle();
    // The derived paths become the leaf's own, so the attachment has to go, or it would be laid on
    // them once more.
    leaf.SetPathsFrom(model.GetOutputPathList());
    leaf.SetAttachment(nullptr);
    leaf.SetStyle(ObjectStyle::kNormal);
  });
}

// An object carries one attachment of one kind, so no more than one of these four getters returns
// settings.
const JOV_VektRhinestoneSettings* JOV_VektObject::GetRhinestoneSettings() const {
  return GetSettings<JOV_VektRhinestoneSettings>(*this);
}
bool JOV_VektObject::SetRhinestoneSettings(const JOV_VektRhinestoneSettings* settings) {
  return SetSettings(*this, settings);
}

const JOV_VektLatticeSettings* JOV_VektObject::GetLatticeSettings() const {
  return GetSettings<JOV_VektLatticeSettings>(*this);
}
bool JOV_VektObject::SetLatticeSettings(const JOV_VektLatticeSettings* settings) {
  return SetSettings(*this, settings);
}

const JOV_VektLineFillSettings* JOV_VektObject::GetLineFillSettings() const {
  return GetSettings<JOV_VektLineFillSettings>(*this);
}
bool JOV_VektObject::SetLineFillSettings(const JOV_VektLineFillSettings* settings) {
  return SetSettings(*this, settings);
}

const JOV_VektPierceData* JOV_VektObject::GetPierceSettings() const {
  return GetSettings<JOV_VektPierceData>(*this);
}
bool JOV_VektObject::SetPierceSettings(const JOV_VektPierceData* settings) {
  return SetSettings(*this, settings);
}
