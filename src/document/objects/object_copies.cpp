/*
 * Makes new objects out of existing ones: bare outlines, full clones, and a path list filled from
 * another. CopyTree copies an object with CopyWithoutChildren and hangs copies of the children
 * below it. Clone builds on CopyTree and then makes up for the parents that the copy doesn't have.
 */
#include "document/objects/group.h"
#include "document/objects/root.h"
#include "document/objects/shape.h"

std::unique_ptr<JOV_VektObject> JOV_VektObject::CreateOutlineCopy() const {
  if (!IsContainer()) {
    auto shape = std::make_unique<JOV_VektObjectShape>();
    VisitShownPaths([&](const JOV_VektPath& path) {
      shape->GetOwnPaths().AddPath(std::make_unique<JOV_VektPath>(path));
    });
    return shape;
  }
  // A group hands on its name and its children, a leaf just its paths.
  auto group = std::make_unique<JOV_VektObjectGroup>();
  group->SetName(GetName());
  for (const auto& child : m_vChildren) group->AddChild(child->CreateOutlineCopy());
  return group;
}

std::unique_ptr<JOV_VektObject> JOV_VektObject::Clone(bool keepId) const {
  std::unique_ptr<JOV_VektObject> copy = CopyTree(keepId);
  // The copy has no parent, so the transforms of the original's parents go into its own matrix.
  // Without this it would land elsewhere on the page.
  copy->MultiplyMatrix(GetParentTransform());
  // Away from those beside it a letter would lay its stones differently.
  const bool isOneLetter = IsTextGroup() && m_vChildren.size() == 1;
  const JOV_VektObject& letter = isOneLetter ? *m_vChildren[0] : *this;
  if (letter.m_nKind == kGlyph && letter.GetRhinestoneSettings()) {
    const JOV_VektObject& own = isOneLetter ? *copy->m_vChildren[0] : *copy;
    // For a lone glyph both entries are the same object, and the second round replaces the first
    // attachment. The paths are added after the loop, when the attachment is the final one.
    for (const JOV_VektObject* object : {&std::as_const(*copy), &own})
      object->m_pAttached = std::make_unique<DerivedPaths>(object->GetFullTransform().Inverse());
    own.m_pAttached->paths.AppendCopies(letter.GetOutputPathList());
  }
  // CopyTree links children without registering them, so a copy that has a root makes up for it
  // here.
  if (JOV_VektObjectRoot* root = copy->GetRoot())
    for (const auto& child : copy->m_vChildren) root->Register(*child);
  return copy;
}

std::unique_ptr<JOV_VektObject> JOV_VektObject::CopyWithoutChildren(bool keepId) const {
  std::unique_ptr<JOV_VektObject> copy = CreateInstance();
  if (keepId) copy->m_nObjectId = m_nObjectId;
  copy->m_Properties = m_Properties;
  copy->m_mTransform = m_mTransform;
  copy->m_PathList.CopyFrom(m_PathList);
  copy->CopyMembersFrom(*this);
  return copy;
}

std::unique_ptr<JOV_VektObject> JOV_VektObject::CopyTree(bool keepId) const {
  std::unique_ptr<JOV_VektObject> copy = CopyWithoutChildren(keepId);
  copy->m_vChildren.reserve(m_vChildren.size());
  for (const auto& child : m_vChildren) {
    copy->m_vChildren.push_back(child->CopyTree(keepId));
    // The plain pointer stays good when the copy is returned, since moving the unique_ptr doesn't
    // move the object.
    copy->m_vChildren.back()->m_pParent = copy.get();
  }
  return copy;
}

void JOV_VektObject::SetPathsFrom(const JOV_VektPathList& source) {
  // The source may be this outline, or the shadow that goes with it.
  std::vector<std::unique_ptr<JOV_VektPath>> copies;
  for (const auto& path : source.GetPaths())
    copies.push_back(std::make_unique<JOV_VektPath>(*path));
  m_PathList.Clear();
  for (auto& copy : copies) m_PathList.AddPath(std::move(copy));
}
