/*
 * Keeps a row and its members in step and reads and writes the single page of rows. A member
 * changes its row's width through SetSize, so the row sets its own width only when it is created,
 * read or given a member; its height it keeps itself. Reading goes from JOV_CricutData to each
 * group, which makes its members by element name and hands them to AddChild. Converting goes the
 * same way down and adds up the damaged members. Members point back to their row, which owns them.
 */
#include "project/earlier/version_1/group.h"

#include "document/objects/group.h"
#include "project/earlier/version_1/members.h"
#include "project/elements/values.h"

// The members are first cloned plain and lined up by AddChild. With attributes, each then gets its
// real size and position, and its SetSize corrects the width of the new row: a member that goes
// from 0.5 to 2 adds 1.5. That is why only the height is copied here.
std::unique_ptr<JOV_CricutObject> JOV_CricutObjectGroup::Clone(bool bWithAttributes) const {
  auto clone = std::make_unique<JOV_CricutObjectGroup>();
  for (const auto& member : m_vMembers) clone->AddChild(member->Clone(false));
  if (!bWithAttributes) return clone;
  clone->m_SavedSize = m_Size;
  clone->m_Size.y = m_Size.y;
  // Has to come before the angle, which would otherwise set the skew as well; the skew itself
  // comes last.
  clone->SetIndependentSkew(m_bIndependentSkew);
  clone->SetAngle(m_dAngle);
  clone->SetSkew(m_dSkew);
  for (size_t i = 0; i < m_vMembers.size(); ++i)
    clone->m_vMembers[i]->CopyAttributesFrom(*m_vMembers[i]);
  return clone;
}

// The old width of the row is the left edge of the new member, so it is read before the width
// grows: after a member 1 wide, one of 0.5 stands at x = 1 and the row is 1.5 wide. The member
// loses its own x and weld to the row. Null is ignored.
void JOV_CricutObjectGroup::AddChild(std::unique_ptr<JOV_CricutObject> member) {
  if (!member) return;
  member->m_Position.x = m_Size.x;
  member->m_pParent = this;
  member->SetWeld(m_bWeld);
  m_Size.x += member->m_Size.x;
  m_SavedSize = m_Size;
  m_vMembers.push_back(std::move(member));
}

bool JOV_CricutObjectGroup::SetWidth(double width) {
  // Written this way round so that NaN is refused too.
  if (!(width > 0)) return false;
  GrowWidth(width - m_Size.x);
  // Starts from the width that the members have really reached. A row of 4 x 1 set to 8 becomes 2
  // high. An empty row has no width to divide by and keeps its height.
  if (m_bKeepAspectRatio && m_SavedSize.x > 0)
    GrowHeight(m_Size.x * m_SavedSize.y / m_SavedSize.x - m_Size.y);
  m_SavedSize = m_Size;
  return true;
}

bool JOV_CricutObjectGroup::SetHeight(double height) {
  if (!(height > 0)) return false;
  GrowHeight(height - m_Size.y);
  if (m_bKeepAspectRatio) GrowWidth(m_Size.y * m_SavedSize.x / m_SavedSize.y - m_Size.x);
  m_SavedSize = m_Size;
  return true;
}

// Doesn't touch m_Size.x, because the SetSize of each member adds its part to it. Member i also
// moves right by the growth of the i members before it: 3 inches over three members move them by
// 0, 1 and 2.
void JOV_CricutObjectGroup::GrowWidth(double by) {
  if (!(m_Size.x + by > 0)) return;
  for (size_t i = 0; i < m_vMembers.size(); ++i) {
    const double part = by / double(m_vMembers.size());
    m_vMembers[i]->GrowWidth(part);
    m_vMembers[i]->Move(double(i) * part, 0);
  }
}

// The row adds the height itself, as members report only their width to it. They get the same
// amount, not the same ratio: in a row that goes from 1 to 1.5, a member of 0.5 becomes 1.
void JOV_CricutObjectGroup::GrowHeight(double by) {
  if (!(m_Size.y + by > 0)) return;
  m_Size.y += by;
  for (const auto& member : m_vMembers) member->GrowHeight(by);
}

// Passed on only when the row's own flag changes, so setting the same value again leaves members
// that were flipped singly as they are. SetWeld works alike.
void JOV_CricutObjectGroup::SetFlip(bool bFlip) {
  if (std::exchange(m_bFlip, bFlip) == bFlip) return;
  for (const auto& member : m_vMembers) member->SetFlip(bFlip);
}

void JOV_CricutObjectGroup::SetWeld(bool bWeld) {
  if (std::exchange(m_bWeld, bWeld) == bWeld) return;
  for (const auto& member : m_vMembers) member->SetWeld(bWeld);
}

// The row's own style counts only while it is empty. Otherwise it is the one that all members
// share, or kMixed, which SetStyle therefore doesn't accept as a style to set.
JOV_CricutObject::Style JOV_CricutObjectGroup::GetStyle() const {
  if (m_vMembers.empty()) return m_nStyle;
  const Style first = m_vMembers.front()->GetStyle();
  const auto differs = [first](const auto& member) { return member->GetStyle() != first; };
  return std::ranges::any_of(m_vMembers, differs) ? kMixed : first;
}

void JOV_CricutObjectGroup::SetStyle(Style style) {
  if (style == kMixed) return;
  for (const auto& member : m_vMembers) member->SetStyle(style);
}

void JOV_CricutObjectGroup::SetShadowSize(double size) {
  JOV_CricutObject::SetShadowSize(size);
  for (const auto& member : m_vMembers) member->SetShadowSize(size);
}

JOV_Rect<double> JOV_CricutObjectGroup::GetBounds() const {
  Box box;
  for (const auto& member : m_vMembers) box = Unite(box, member->GetBounds());
  return box;
}

bool JOV_CricutObjectGroup::ContainsPoint(Point point) const {
  return std::ranges::any_of(m_vMembers,
                             [point](const auto& member) { return member->ContainsPoint(point); });
}

// The row's frame is tested first, so a part of a member's frame that sticks out of it can't be
// hit. Frames of neighbours overlap by their margins, and there the earlier member wins.
const JOV_CricutObject* JOV_CricutObjectGroup::HitTest(Point point) const {
  if (!JOV_CricutObjectSelectionBox(*this).HitTest(point)) return nullptr;
  for (const auto& member : m_vMembers)
    if (JOV_CricutObjectSelectionBox(*member).HitTest(point)) return member.get();
  return this;
}

void JOV_CricutObjectGroup::CollectOutsideArea(const Box& area,
                                               std::vector<const JOV_CricutObject*>& found) const {
  for (const auto& member : m_vMembers) member->CollectOutsideArea(area, found);
}

// The damaged members are counted even when none of them leaves a shape and the group is dropped.
size_t JOV_CricutObjectGroup::ConvertToVekt(JOV_VektObject& parent) const {
  auto group = std::make_unique<JOV_VektObjectGroup>();
  size_t damaged = 0;
  for (const auto& member : m_vMembers) damaged += member->ConvertToVekt(*group);
  if (!group->GetChildren().empty()) parent.AddChild(std::move(group));
  return damaged;
}

// The members have the sizes and places that they name, whatever width the row names.
bool JOV_CricutObjectGroup::ReadXml(const JOV_XmlNode& element) {
  ReadCommonAttributes(element);
  // ReadCommonAttributes has just put the named width here, and AddChild would add the members on
  // top of it.
  m_Size.x = 0;
  for (const JOV_XmlNode child : element.GetChildren()) {
    std::unique_ptr<JOV_CricutObject> member;
    if (child.GetName() == "glyph") member = std::make_unique<JOV_CricutObjectGlyph>();
    if (child.GetName() == "shape" || child.GetName() == "shape_svg")
      member = std::make_unique<JOV_CricutObjectShapeSvg>();
    if (!member || !member->ReadXml(child)) continue;
    // The row's flag was read straight into the field, so no setter has passed it on. A member's
    // own flip stays when the row has none.
    if (m_bFlip) member->SetFlip(true);
    const Point position = member->GetPosition();
    AddChild(std::move(member));
    // AddChild has put the member at the right end, so the position it was read with is given
    // back. It is written directly because SetPosition would hold it inside a row that isn't
    // complete yet.
    m_vMembers.back()->m_Position = {position.x, std::clamp(position.y, -m_Size.y, m_Size.y)};
  }
  return !m_vMembers.empty();
}

void JOV_CricutObjectGroup::WriteXml(JOV_XmlWriter& writer) const {
  WriteCommonAttributes((writer << "<group_data").Attribute("total_obj", m_vMembers.size()));
  writer << " >\n";
  for (const auto& member : m_vMembers) member->WriteXml(writer);
  writer << "</group_data>\n";
}

void JOV_CricutObjectGroup::Dump(std::FILE* file) const {
  std::fputs("Group Dump\n", file);
  for (const auto& member : m_vMembers) member->Dump(file);
}

void JOV_CricutData::SetMatSize(JOV_Point<long> size) {
  constexpr JOV_Point<long> kMats[] = {{12, 6}, {12, 12}, {24, 12}};
  if (std::ranges::count(kMats, size) > 0) matSize = size;
}

// Starts from an empty page, so reading again doesn't add to the old rows. Groups without a
// readable member are dropped.
void JOV_CricutData::ReadXml(const JOV_XmlNode& element) {
  *this = {};
  // The two sides are checked as a pair: an element that names only a width of 24 asks for 24 x 6,
  // which is no mat, and 12 x 6 stays.
  SetMatSize({ReadOr(element, "mat_size_x", matSize.x), ReadOr(element, "mat_size_y", matSize.y)});
  for (const JOV_XmlNode child : element.GetChildren()) {
    auto group = std::make_unique<JOV_CricutObjectGroup>();
    if (child.GetName() == "group_data" && group->ReadXml(child))
      groups.push_back(std::move(group));
  }
}

void JOV_CricutData::WriteXml(JOV_XmlWriter& writer) const {
  (writer << "<cricut_data").Attribute("mat_size_x", matSize.x).Attribute("mat_size_y", matSize.y);
  writer << " >\n";
  for (const auto& group : groups) group->WriteXml(writer);
  writer << "</cricut_data>\n";
}
