/*
 * Sets a line of text along a neighbouring shape, with both held in one group. CreateAround wraps
 * an existing shape together with an empty text. From then on the text looks its shape up through
 * its parent, so neither keeps a pointer to the other. GetGuide brings the outline into the text's
 * coordinates and GetPens places the letters on it, while FollowTextGuides lays texts out again
 * after the tree has changed.
 */
#include "document/text/text_on_path.h"

#include "document/drawing/draw_flags.h"
#include "geometry/units.h"

namespace {

const JOV_VektObjectGroupPath* AsPair(const JOV_VektObject* object) {
  return object && object->GetKind() == JOV_VektObject::kGroupPath
             ? static_cast<const JOV_VektObjectGroupPath*>(object)
             : nullptr;
}

// NaN fails both comparisons, so it is refused as well.
bool IsOffset(double offset) { return offset >= 0 && offset <= kFarthest; }

}  // namespace

bool JOV_VektObjectGroupTextPath::SetStartOffset(double offset) {
  if (!IsOffset(offset)) return false;
  // An unchanged offset ends here, with no mark of modification and no new layout.
  if (std::exchange(m_dStartOffset, offset) == offset) return true;
  MarkModified();
  Relayout();
  return true;
}

std::optional<JOV_VektObjectPath> JOV_VektObjectGroupTextPath::GetGuide() const {
  const JOV_VektObjectGroupPath* pair = AsPair(GetParent());
  const JOV_VektObject* shape = pair ? pair->GetPathChild() : nullptr;
  if (!shape) return {};
  // The group's own transform has no part in it, so that moving the group lays out nothing anew.
  return JOV_VektObjectPath(*shape, shape->GetMatrix() * GetMatrix().Inverse());
}

std::vector<Matrix3x3> JOV_VektObjectGroupTextPath::GetPens(const Glyphs& glyphs) const {
  const std::optional<JOV_VektObjectPath> guide = GetGuide();
  if (!guide || guide->IsEmpty()) return JOV_VektObjectGroupText::GetPens(glyphs);
  // A letter meets the path with its left edge. What lies before the start, as a slanted letter's
  // foot does, doesn't go round the corner.
  const auto getPen = [&](double advance, double left) {
    // With an advance of 10 and ink that begins at 2, along is 12 and the letter is shifted by -2,
    // so its edge lands on the path. With an advance of 0 and ink from -3, along stops at 0 and
    // the edge stays 3 behind the start, straight back along the tangent.
    const double along = std::max(advance + left, 0.0);
    const auto [point, way] = guide->GetPointAtDistance(m_dStartOffset + along);
    return Matrix3x3::Translation(advance - along, 0) *
           Matrix3x3::Affine(way.x, way.y, -way.y, way.x, point.x, point.y);
  };
  const std::vector<double> advances = GetAdvances(glyphs);
  std::vector<Matrix3x3> pens;
  for (size_t i = 0; i < glyphs.size(); ++i)
    pens.push_back(GetLift(*glyphs[i]) * getPen(advances[i], glyphs[i]->GetInkBox().left));
  // One more pen than there are letters, for the end of the line. It is made without glyphs too,
  // so GetAdvances has to give at least one value.
  pens.push_back(getPen(advances.back(), 0));
  return pens;
}

void JOV_VektObjectGroupTextPath::CopyMembersFrom(const JOV_VektObject& source) {
  JOV_VektObjectGroupText::CopyMembersFrom(source);
  m_dStartOffset = static_cast<const JOV_VektObjectGroupTextPath&>(source).m_dStartOffset;
}

JOV_VektObjectGroupPath* JOV_VektObjectGroupPath::CreateAround(JOV_VektObject& shape,
                                                               JOV_Point<double> point,
                                                               double reach) {
  JOV_VektObject* parent = shape.GetParent();
  if (!parent || parent->IsTextGroup() || IsTextGuide(shape) || !HasSinglePath(shape))
    return nullptr;
  // The start and the index must be read while the shape is still in its old parent, on which both
  // depend.
  const double start = JOV_VektObjectPath(shape, shape.GetFullTransform())
                           .GetDistanceAtPoint(point, reach)
                           .value_or(0);
  const int index = shape.GetIndexInParent();
  auto group = std::make_unique<JOV_VektObjectGroupPath>();
  group->AddChild(std::make_unique<JOV_VektObjectGroupTextPath>());
  group->AddChild(shape.RemoveFromParent());
  // Works only now that both children are in: before that GetTextChild is null and the start would
  // be lost.
  group->AttachTextToPath(start);
  group->SetPermGroup(true);
  group->SetName("<Text Path>");
  group->SetLayerColorRecursive(JOV_Color(shape.GetLayerColor()));
  return parent->InsertChild(std::move(group), index);
}

JOV_VektObjectGroupTextPath* JOV_VektObjectGroupPath::GetTextChild() const {
  // Equal answers mean two texts or none. Past this check one child is a text and the other is
  // not, in either order.
  if (GetChildren().size() != 2 || GetChild(0)->IsTextGroup() == GetChild(1)->IsTextGroup())
    return nullptr;
  JOV_VektObjectGroupText* text = AsText(GetChild(GetChild(0)->IsTextGroup() ? 0 : 1));
  return text->GetTextKind() == TextKind::kOnPath ? static_cast<JOV_VektObjectGroupTextPath*>(text)
                                                  : nullptr;
}

JOV_VektObject* JOV_VektObjectGroupPath::GetPathChild() const {
  return GetTextChild() ? GetChild(GetChild(0)->IsTextGroup() ? 1 : 0) : nullptr;
}

bool JOV_VektObjectGroupPath::AttachTextToPath(double startLength) {
  JOV_VektObjectGroupTextPath* text = GetTextChild();
  if (!text) return false;
  // An offset out of range is passed over and the former one stays, but the answer is still true.
  if (IsOffset(startLength)) text->m_dStartOffset = startLength;
  text->AdoptLayout();
  return true;
}

bool JOV_VektObjectGroupPath::Draw(JOV_GfxContext2d& context, unsigned flags, const JOV_Color* fill,
                                   const JOV_Color* stroke) const {
  const JOV_VektObject* shape = GetPathChild();
  if (!shape || !IsTextGuide(*shape))
    return JOV_VektObjectGroup::Draw(context, flags, fill, stroke);
  if (IsHiddenWithChildren() && !(flags & kDrawHidden)) return true;
  // Drawing outlines only or by cut types leaves the guide out; otherwise it appears without its
  // fill.
  if (!(flags & (kDrawOutlineOnly | kDrawCutTypes)))
    shape->Draw(context, flags & ~kDrawFill, fill, stroke);
  return GetTextChild()->Draw(context, flags, fill, stroke);
}

bool IsTextGuide(const JOV_VektObject& object) {
  const JOV_VektObjectGroupPath* pair = AsPair(object.GetParent());
  return pair && pair->GetPathChild() == &object && !pair->GetTextChild()->GetChildren().empty();
}

void FollowTextGuides(JOV_VektObject& tree, int64_t since) {
  // A subtree is skipped whole by its own number, so a container's number has to rise when
  // something inside it changes.
  if (!tree.IsContainer() || tree.IsTextGroup() || tree.GetChangeNumber() <= since) return;
  const JOV_VektObjectGroupPath* pair = AsPair(&tree);
  if (pair && pair->GetTextChild()) return pair->GetTextChild()->Relayout();
  for (const auto& child : tree.GetChildren()) FollowTextGuides(*child, since);
}
