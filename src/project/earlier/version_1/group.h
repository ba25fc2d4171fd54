#pragma once

#include "project/earlier/version_1/object.h"

/// A row of letters and shapes side by side. It is as wide as they are together, blanks included,
/// and its setters reach all of them.
class JOV_CricutObjectGroup : public JOV_CricutObject {
 public:
  using Members = std::vector<std::unique_ptr<JOV_CricutObject>>;

  JOV_CricutObjectGroup() { m_Size.x = 0; }
  std::unique_ptr<JOV_CricutObject> Clone(bool bWithAttributes) const override;

  const Members& GetMembers() const { return m_vMembers; }
  /// At the right end.
  void AddChild(std::unique_ptr<JOV_CricutObject> member);

  bool SetWidth(double width) override;
  bool SetHeight(double height) override;
  /// Every member gets an equal part of it.
  void GrowWidth(double by) override;
  void GrowHeight(double by) override;
  void SetFlip(bool bFlip) override;
  void SetWeld(bool bWeld) override;
  Style GetStyle() const override;
  void SetStyle(Style style) override;
  void SetShadowSize(double size) override;

  Box GetBounds() const override;
  bool ContainsPoint(Point point) const override;
  /// Within its frame: the first member whose frame is hit, or else the row.
  const JOV_CricutObject* HitTest(Point point) const override;
  void CollectOutsideArea(const Box& area,
                          std::vector<const JOV_CricutObject*>& found) const override;

  size_t ConvertToVekt(JOV_VektObject& parent) const override;
  bool ReadXml(const JOV_XmlNode& element) override;
  void WriteXml(JOV_XmlWriter& writer) const override;
  void Dump(std::FILE* file) const override;

 private:
  Members m_vMembers;
};

/// The one page of a project of the first version.
struct JOV_CricutData {
  /// In inches. Any size but those of the three mats is ignored.
  void SetMatSize(JOV_Point<long> size);
  void ReadXml(const JOV_XmlNode& element);
  void WriteXml(JOV_XmlWriter& writer) const;

  JOV_Point<long> matSize{12, 6};
  std::vector<std::unique_ptr<JOV_CricutObjectGroup>> groups;
};
