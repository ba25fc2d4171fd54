/*
 * Keeps the boxes, matrices and node positions of an object tree in step while objects are moved,
 * scaled, edited or restored. TransformPaths and SetMatrix first check that the result stays in
 * reach. ChangePlace then notes the old boxes, runs the change and passes old and new boxes to the
 * parents, whose own boxes can often be adjusted instead of worked out again. Inside the change
 * matrices come first, and UpdateNodes derives nodes, shadows and attachments from them.
 */
#include <algorithm>
#include <cmath>

#include "document/objects/clip_area.h"
#include "document/objects/root.h"
#include "document/paths/path_polygons.h"
#include "document/pictures/pattern_fill.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Box = JOV_Rect<double>;

/// Keeps objects at a size and a shape from which they can come back.
bool IsUsable(const Matrix3x3& matrix) {
  if (!matrix.IsAffine() || !matrix.IsInvertible()) return false;
  const auto getLargest = [](const Matrix3x3& m) {
    return std::max({std::abs(m.m11), std::abs(m.m12), std::abs(m.m21), std::abs(m.m22)});
  };
  const double growth = getLargest(matrix), shrinkage = getLargest(matrix.Inverse());
  // The product measures how lopsided a matrix is. A scale of 1000 by 0.001 has a growth of 1000
  // and a shrinkage of 1000, so it counts as 1000000, while an even scale of 1000 has a product of
  // 1.
  return std::max({growth, shrinkage, growth * shrinkage, std::abs(matrix.m31),
                   std::abs(matrix.m32)}) <= kFarthest;
}

/// Coordinates beyond reach are refused wherever nodes are made, so nothing may get there. The
/// corners speak for all of the box where none is mapped past infinity.
bool StaysInReach(const Box& box, const Matrix3x3& matrix) {
  if (box == Box{}) return true;
  for (const double x : {box.left, box.right})
    for (const double y : {box.top, box.bottom}) {
      JOV_Point<double> corner{x, y};
      // The divisor of the perspective is linear in x and y: where it is positive at all four
      // corners, it is positive in the whole box. Written as a negation, the test refuses NaN too.
      if (!(matrix.m13 * x + matrix.m23 * y + matrix.m33 > 0) || !matrix.Transform(corner) ||
          std::max(std::abs(corner.x), std::abs(corner.y)) > kFarthest)
        return false;
    }
  return true;
}

/// Around what a gradient is laid across.
Box GetBox(const JOV_VektGradient& gradient) {
  const auto& [start, end, startRadius, endRadius, aspect] = gradient.GetPoints();
  const bool isLinear = gradient.GetKind() == JOV_VektGradient::kLinear;
  const auto [x, y] = isLinear ? (start + end) * 0.5 : end;
  // A reach of at least 1 keeps the box from having no width or height, by which GetAffine
  // divides. A linear gradient from (0, 0) to (10, 0) gets the box from (0, -5) to (10, 5).
  const double reach = std::max(1.0, isLinear ? GetPointDistance(start, end) / 2
                                              : gradient.GetEndRadius() * std::max(1.0, aspect));
  return {x - reach, y - reach, x + reach, y + reach};
}

/// The affine map that comes nearest to where a perspective one takes the corners of a box, or that
/// takes its middle and its diagonals there: an edge between two colours goes on meeting corners.
Matrix3x3 GetAffine(const Matrix3x3& mapping, const Box& box, bool bMiddle) {
  JOV_Point<double> across, down, middle;
  for (const int x : {-1, 1})
    for (const int y : {-1, 1}) {
      JOV_Point corner(x < 0 ? box.left : box.right, y < 0 ? box.top : box.bottom);
      mapping.Transform(corner);
      // Right corners count positive and left ones negative, which gives the mean step per unit of
      // width. If nothing is mapped and the box runs from 0 to 10, x is (10 + 10 - 0 - 0) / 20 =
      // 1.
      across = across + corner * (x / box.Width() / 2);
      down = down + corner * (y / box.Height() / 2);
      middle = middle + corner * 0.25;
    }
  // Under perspective the middle of the box doesn't land on the mean of the mapped corners, so it
  // is mapped by itself.
  if (bMiddle) mapping.Transform(middle = box.Center());
  // The left factor applies first: the box is centred on the origin, then stretched and put at its
  // new middle.
  return Matrix3x3::Translation(-box.Center().x, -box.Center().y) *
         Matrix3x3::Affine(across.x, across.y, down.x, down.y, middle.x, middle.y);
}

// An empty box is covered by any other, so a child that had no box before counts as grown in
// FollowChildBoxes.
bool Covers(const Box& box, const Box& other) { return other == Box{} || box.Contains(other); }

/// The inner box has no part in the size of the outer one.
bool IsStrictlyInside(const Box& inner, const Box& outer) {
  return inner == Box{} || (inner.left > outer.left && inner.top > outer.top &&
                            inner.right < outer.right && inner.bottom < outer.bottom);
}

/// Around all nodes, those that a clip hides too.
Box GetWholeBox(const JOV_VektObject& object) {
  Box box = object.IsContainer() ? Box{} : object.GetControlBox();
  for (const auto& child : object.GetChildren()) box = Unite(box, GetWholeBox(*child));
  return box;
}

}  // namespace

// Boxes.

JOV_VektObject::Boxes JOV_VektObject::GetBoxes() const {
  if (!IsContainer()) {
    const JOV_VektPathList& paths = GetPathList();
    return {paths.GetCurveBounds(), paths.GetNodeBounds()};
  }
  // Containers work their boxes out on demand and keep them until something invalidates them;
  // leaves ask their path list each time.
  if (!m_bBoxesValid) {
    m_Boxes = {};
    for (const auto& child : m_vChildren) m_Boxes.Include(child->GetBoxes());
    if (GetClipType() == kClipPath && !m_vChildren.empty()) {
      // It is worked out once, and goes along with a move as an attachment does.
      const bool isKept = m_nKind == kGroup;
      // An attachment that is there already holds the result. One without paths says that nothing
      // is seen, so that answer is kept as well.
      const Box seen =
          isKept && m_pAttached ? m_pAttached->paths.GetCurveBounds() : ClipArea().GetBounds(*this);
      if (isKept && !m_pAttached) {
        m_pAttached = std::make_unique<DerivedPaths>(GetFullTransform().Inverse());
        if (seen != Box{}) m_pAttached->paths.AddRect(seen);
      }
      // A group of which nothing is seen can still be found by its frame.
      m_Boxes = seen == Box{} ? GetClipFrame(*this)->GetBoxes() : Boxes{seen, seen};
    }
    m_bBoxesValid = true;
  }
  return m_Boxes;
}

void JOV_VektObject::Boxes::Include(const Boxes& other) {
  outline = Unite(outline, other.outline);
  nodes = Unite(nodes, other.nodes);
}

void JOV_VektObject::InvalidateBoxes() {
  m_bBoxesValid = false;
  // The walk stops at the first parent that is invalid already. That is enough because GetBoxes
  // makes a container valid only after the containers inside it, so those above an invalid one are
  // invalid too.
  for (JOV_VektObject* object = m_pParent; object && object->m_bBoxesValid;
       object = object->m_pParent)
    object->m_bBoxesValid = false;
}

void JOV_VektObject::FollowChildBoxes(Boxes before, Boxes after) {
  for (JOV_VektObject* object = this; object && object->m_bBoxesValid; object = object->m_pParent) {
    Boxes& boxes = object->m_Boxes;
    // Uniting gives the right box in two cases: the child's new box covers its old one, or the old
    // one touched no edge of the parent's. In a parent from 0 to 100, a child going from 20-30 to
    // 90-120 makes it 0 to 120. A child leaving 0-10 for 20-30 may have held the left edge, so the
    // boxes must be worked out anew.
    const bool grown = Covers(after.outline, before.outline) && Covers(after.nodes, before.nodes);
    const bool inside = IsStrictlyInside(before.outline, boxes.outline) &&
                        IsStrictlyInside(before.nodes, boxes.nodes);
    // What is seen of a clipped group doesn't grow with its children, so its boxes can't be
    // adjusted this way.
    if (!(grown || inside) || object->GetClipType() == kClipPath) {
      object->InvalidateBoxes();
      return;
    }
    // For the next parent up, this object is the child that changed.
    before = boxes;
    boxes.Include(after);
    after = boxes;
  }
}

template <class Change>
void JOV_VektObject::ChangePlace(Change&& change) {
  // If the parent's boxes are invalid there is nothing to adjust, and the boxes before and after
  // needn't be worked out.
  const bool follow = m_pParent && m_pParent->m_bBoxesValid;
  const Boxes before = follow ? GetBoxes() : Boxes{};
  change();
  if (follow) m_pParent->FollowChildBoxes(before, GetBoxes());
  MarkModified(kChangedPlace);
}

JOV_Rect<double> JOV_VektObject::GetBoundsOfObjects(const std::vector<JOV_VektObject*>& objects) {
  Box box;
  for (const JOV_VektObject* object : objects) box = Unite(box, object->GetBounds());
  return box;
}

// Transforms.

Matrix3x3 JOV_VektObject::GetParentTransform() const {
  Matrix3x3 product;
  for (const JOV_VektObject* object = m_pParent; object; object = object->m_pParent)
    if (!object->KeepsIdentity()) product = product * object->m_mTransform;
  return product;
}

bool JOV_VektObject::CanTransform(const Matrix3x3& onPage) const {
  // An object with a matrix of its own answers for all below it. One that keeps the identity has
  // its children asked, just as MultiplyMatrix hands the matrix on to them.
  if (!KeepsIdentity()) return IsUsable(m_mTransform * onPage);
  return std::ranges::all_of(m_vChildren,
                             [&](const auto& child) { return child->CanTransform(onPage); });
}

void JOV_VektObject::MultiplyMatrix(const Matrix3x3& next) {
  if (!KeepsIdentity()) {
    m_mTransform = m_mTransform * next;
    return;
  }
  for (const auto& child : m_vChildren) child->MultiplyMatrix(next);
}

// Expects the whole way from the object's own coordinates to the page, its own matrix included.
// The matrices of all objects below must be final by now, since each child's is multiplied in
// front.
void JOV_VektObject::UpdateNodes(const Matrix3x3& full) {
  m_PathList.ApplyTransform(full);
  MoveShadow(full);
  MoveAttachment(full);
  m_bBoxesValid = false;
  m_nChangeNumber = NewChangeNumber();
  for (const auto& child : m_vChildren) child->UpdateNodes(child->m_mTransform * full);
}

bool JOV_VektObject::TransformPaths(const Matrix3x3& matrix) {
  if (matrix.IsIdentity()) return true;
  const Matrix3x3 parents = GetParentTransform();
  if (!matrix.IsAffine() || !matrix.IsInvertible() || !CanTransform(parents * matrix) ||
      !StaysInReach(GetWholeBox(*this), matrix))
    return false;
  // A pattern lies in its object's box, and so goes along with a move by itself.
  std::vector<std::pair<JOV_VektObject*, Box>> patterned;
  if (matrix != Matrix3x3::Translation(matrix.m31, matrix.m32))
    VisitLeaves([&](JOV_VektObject& leaf) {
      // The box is noted now because the pattern needs the one from before the change.
      const auto& pattern = leaf.m_Properties.appearance.pattern;
      if (pattern && pattern->m_bTransformSync) patterned.emplace_back(&leaf, leaf.GetBounds());
    });
  ChangePlace([&] {
    // The matrix is meant on the page, but an object's own one applies before its parents'. Going
    // through the parents and back makes up for that: below a parent that doubles sizes, a move by
    // 10 on the page becomes a move by 5 here.
    MultiplyMatrix(parents.IsIdentity() ? matrix : parents * matrix * parents.Inverse());
    UpdateNodes(m_mTransform * parents);
    VisitTree([&](JOV_VektObject& object) {
      // Gradients take the page matrix as it is, without the detour through the parents.
      if (auto& gradient = object.m_Properties.appearance.gradient) gradient->Transform(matrix);
    });
    for (const auto& [leaf, box] : patterned) {
      auto& own = leaf->m_Properties.appearance.pattern;
      // Pattern fills are shared and constant, so a copy is changed and put in place. A saved
      // state that holds the old one keeps it unchanged.
      JOV_VektPatternFill pattern = *own;
      pattern.Transform(matrix, box, leaf->GetPathList());
      own = std::make_shared<const JOV_VektPatternFill>(std::move(pattern));
    }
  });
  return true;
}

bool JOV_VektObject::SetMatrix(const Matrix3x3& matrix) {
  if (matrix == m_mTransform) return true;
  const Matrix3x3 full = matrix * GetParentTransform();
  // The box shows the nodes where the old matrix put them, so the check leads back through the old
  // transform and then through the new one.
  if (KeepsIdentity() || !IsUsable(full) ||
      !StaysInReach(GetWholeBox(*this), GetFullTransform().Inverse() * full))
    return false;
  ChangePlace([&] {
    m_mTransform = matrix;
    UpdateNodes(full);
  });
  return true;
}

// Works a mapping, perspective included, into the nodes themselves, as object matrices must stay
// affine. All leaves are checked before the first is changed, so a refusal leaves everything as it
// was.
bool JOV_VektObject::TransformPathsInPlace(const Matrix3x3& mapping) {
  bool possible = mapping.IsInvertible();
  VisitLeaves([&](const JOV_VektObject& leaf) {
    possible = possible && StaysInReach(leaf.m_PathList.GetNodeBounds(), mapping);
  });
  if (!possible) return false;
  VisitLeaves([&](JOV_VektObject& leaf) {
    if (auto& gradient = leaf.m_Properties.appearance.gradient) {
      Box box = GetBox(*gradient);
      // A gradient can reach far beyond its object, to where the mapping fails. The box of the
      // nodes has passed the check above, and growing it a little gives even a straight line some
      // width and height. The nodes must still be in their old place here.
      if (!StaysInReach(box, mapping)) box = Grown(leaf.m_PathList.GetNodeBounds(), 0.01);
      const bool isLinear = gradient->GetKind() == JOV_VektGradient::kLinear;
      gradient->Transform(GetAffine(mapping, box, isLinear));
      gradient->CommitDisplayPoints();
    }
    leaf.m_PathList.TransformAndBake(mapping);
  });
  return true;
}

void JOV_VektObject::BeforePathsEdited() {
  // With the inverse of the parents' transform as its own matrix, the object's full transform is
  // the identity, and node positions are page positions. Below a parent that scales by 2, the own
  // matrix scales by 0.5.
  const Matrix3x3 baked = GetParentTransform().Inverse();
  if (m_mTransform == baked) return;
  m_mTransform = baked;
  m_PathList.BakePositions();
  // The saved matrix belongs to the nodes from before baking and would misplace them now.
  m_SavedState = nullptr;
  if (JOV_VektObjectRoot* root = GetRoot()) root->Note(*this, kChangedItself);
}

void JOV_VektObject::OnPathsChanged() {
  ForgetShadow();
  // An outline that is only being made is nobody's change yet.
  if (m_pParent)
    MarkModified();
  else
    m_nChangeNumber = NewChangeNumber();
}

void JOV_VektObject::SaveTransformState() {
  VisitTree([](JOV_VektObject& object) {
    const JOV_VektAppearance& appearance = object.GetAppearance();
    // The pattern is saved as a shared pointer, which is enough because TransformPaths puts a new
    // one in place instead of changing it.
    object.m_SavedState = TransformState{
        object.m_mTransform,
        appearance.gradient ? appearance.gradient->GetTransform() : Matrix3x3{},
        appearance.pattern,
        appearance.strokeWidth,
    };
  });
}

void JOV_VektObject::RestoreTransformState() {
  ChangePlace([this] {
    VisitTree([this](JOV_VektObject& object) {
      // Objects without a saved state, such as those whose paths were edited since, keep their
      // matrix. The state isn't cleared, so it can be restored repeatedly.
      if (!object.m_SavedState) return;
      JOV_VektAppearance& appearance = object.m_Properties.appearance;
      // What is around it doesn't go back as a whole then.
      if (&object != this && object.m_mTransform != object.m_SavedState->matrix)
        object.MarkModified(kChangedPlace);
      object.m_mTransform = object.m_SavedState->matrix;
      appearance.pattern = object.m_SavedState->pattern;
      appearance.strokeWidth = object.m_SavedState->strokeWidth;
      if (appearance.gradient) appearance.gradient->SetTransform(object.m_SavedState->gradient);
    });
    // Nodes follow in one go once all matrices are back.
    UpdateNodes(GetFullTransform());
  });
}

// Position and size.

JOV_Point<double> JOV_VektObject::GetPosition() const {
  const Box box = GetBounds();
  return JOV_Point(box.left, box.top) * (1 / kDocumentUnitsPerInch);
}

JOV_Point<double> JOV_VektObject::GetSize() const {
  const Box box = GetBounds();
  return JOV_Point(box.Width(), box.Height()) * (1 / kDocumentUnitsPerInch);
}

JOV_Point<double> JOV_VektObject::GetCenter() const {
  return GetBounds().Center() * (1 / kDocumentUnitsPerInch);
}

bool JOV_VektObject::SetPosition(double x, double y) {
  const Box box = GetBounds();
  return TransformPaths(Matrix3x3::Translation(x * kDocumentUnitsPerInch - box.left,
                                               y * kDocumentUnitsPerInch - box.top));
}

bool JOV_VektObject::SetSize(double width, double height) {
  const auto [oldWidth, oldHeight] = GetSize();
  double newWidth = std::abs(width), newHeight = std::abs(height);
  // With the ratio kept, a changed width decides, and the height only counts if the width stays
  // the same. An object of 2 by 1 asked to be 4 by 5 becomes 4 by 2.
  if (GetKeepAspectRatio() && newWidth != 0 && newHeight != 0 && oldWidth != 0 && oldHeight != 0) {
    if (newWidth != oldWidth)
      newHeight = newWidth * oldHeight / oldWidth;
    else
      newWidth = newHeight * oldWidth / oldHeight;
  }
  const auto getFactor = [](double oldSize, double newSize, double wanted) {
    // A side without length can't be scaled to one, and none is scaled to nothing: the factor is 1
    // in both cases. A negative size mirrors.
    const double factor = oldSize == 0 || newSize == 0 ? 1 : newSize / oldSize;
    return wanted < 0 ? -factor : factor;
  };
  return ScaleBy(getFactor(oldWidth, newWidth, width), getFactor(oldHeight, newHeight, height));
}

bool JOV_VektObject::Move(double dx, double dy) {
  return TransformPaths(
      Matrix3x3::Translation(dx * kDocumentUnitsPerInch, dy * kDocumentUnitsPerInch));
}

bool JOV_VektObject::ScaleBy(double sx, double sy) {
  // The fixed point is the origin of the page, not the object: at a factor of 2, a left edge at 3
  // goes to 6.
  return TransformPaths(Matrix3x3::Scale(sx, sy));
}

bool JOV_VektObject::Rotate(double angleX, double angleY, JOV_Point<double> pivot) {
  return TransformPaths(GetTurnMatrix(angleX, angleY).About(pivot * kDocumentUnitsPerInch));
}

bool JOV_VektObject::RotateAboutCenter(double angle) {
  return Rotate(angle, GetRotateType() == kSkew ? 0 : angle, GetCenter());
}

void JOV_VektObject::FlipHorizontal() {
  // If TransformPaths refuses, the object stays as it is and the caller isn't told.
  TransformPaths(Matrix3x3::Scale(-1, 1).About(GetBounds().Center()));
}

void JOV_VektObject::FlipVertical() {
  TransformPaths(Matrix3x3::Scale(1, -1).About(GetBounds().Center()));
}
