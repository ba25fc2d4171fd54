#pragma once

#include <array>
#include <cstdio>
#include <memory>
#include <vector>

#include "foundation/rect.h"
#include "geometry/matrix.h"

class JOV_VektObject;
class JOV_XmlNode;
class JOV_XmlWriter;

/// What the rows of the first version and their members have in common. Inches and degrees; a
/// member's position counts from its row's. Outlines and boxes are worked out when they are asked
/// for.
class JOV_CricutObject {
 public:
  using Point = JOV_Point<double>;
  using Box = JOV_Rect<double>;
  enum Style { kNormal, kShadow, kBlackout, kShadowBlackout, kMixed };

  /// Of that version's screen.
  static constexpr double kLegacyUnitsPerInch = 56;

  JOV_CricutObject() = default;
  JOV_CricutObject(const JOV_CricutObject&) = delete;
  virtual ~JOV_CricutObject() = default;

  /// Without the attributes it has its natural size, and is upright and plain.
  virtual std::unique_ptr<JOV_CricutObject> Clone(bool bWithAttributes) const = 0;
  void CopyAttributesFrom(const JOV_CricutObject& other);
  const JOV_CricutObject* GetParent() const { return m_pParent; }

  Point GetPosition() const { return m_Position; }
  /// A member's centre stays in its row.
  void SetPosition(Point position);
  /// Up or down it goes no further than its row is high.
  void Move(double dx, double dy);

  Point GetSize() const { return m_Size; }
  /// False for sizes that aren't above 0. The other side follows when the ratio is kept.
  virtual bool SetWidth(double width);
  virtual bool SetHeight(double height);
  virtual void GrowWidth(double by);
  virtual void GrowHeight(double by);
  void SetKeepAspectRatio(bool bKeep);

  /// Clockwise about its centre. The skew is the angle of the other axis, and follows unless it is
  /// independent.
  double GetAngle() const { return m_dAngle; }
  double GetSkew() const { return m_dSkew; }
  void SetAngle(double angle);
  void SetSkew(double skew);
  void SetIndependentSkew(bool bIndependent);

  virtual void SetFlip(bool bFlip) { m_bFlip = bFlip; }
  virtual void SetWeld(bool bWeld) { m_bWeld = bWeld; }
  virtual Style GetStyle() const { return m_nStyle; }
  virtual void SetStyle(Style style);
  /// In percent of the height, up to 10.
  double GetShadowSize() const { return m_dShadowSize; }
  virtual void SetShadowSize(double size);

  /// From its own top left corner to the mat.
  Matrix3x3 GetPlacement() const;
  /// Of what is drawn, on the mat.
  virtual Box GetBounds() const = 0;
  virtual bool ContainsPoint(Point point) const = 0;
  /// What a click there picks; null for nothing.
  virtual const JOV_CricutObject* HitTest(Point point) const;
  /// Adds what reaches out of the area and isn't welded.
  virtual void CollectOutsideArea(const Box& area,
                                  std::vector<const JOV_CricutObject*>& found) const = 0;

  /// Adds it as a plain shape or a group of them. Answers how many objects had lost something.
  virtual size_t ConvertToVekt(JOV_VektObject& parent) const = 0;
  /// Into a new object. False when nothing has come of it.
  virtual bool ReadXml(const JOV_XmlNode& element) = 0;
  virtual void WriteXml(JOV_XmlWriter& writer) const = 0;
  virtual void Dump(std::FILE*) const {}

 protected:
  void ReadCommonAttributes(const JOV_XmlNode& element);
  void WriteCommonAttributes(JOV_XmlWriter& writer) const;
  /// Its row's width follows.
  void SetSize(Point size);

  Point m_Size{1, 1};
  Point m_SavedSize{1, 1};  // whose ratio is kept
  Style m_nStyle = kNormal;
  bool m_bFlip = false;
  bool m_bWeld = false;
  bool m_bKeepAspectRatio = false;

 private:
  friend class JOV_CricutObjectGroup;

  JOV_CricutObject* m_pParent = nullptr;
  Point m_Position;
  double m_dSlant = 0;  // only kept
  double m_dAngle = 0;
  double m_dSkew = 0;
  double m_dShadowSize = 3;
  bool m_bIndependentSkew = false;
};

/// The frame that is drawn around a selected object, a little way off. It turns with the object and
/// with its row.
struct JOV_CricutObjectSelectionBox {
  static constexpr double kMargin = 0.2;

  explicit JOV_CricutObjectSelectionBox(const JOV_CricutObject& owner);
  JOV_Rect<double> GetBounds() const;
  bool HitTest(JOV_Point<double> point) const;

  /// Corners and the middles of the sides on the mat, clockwise from the top left.
  std::array<JOV_Point<double>, 8> handles;
};
