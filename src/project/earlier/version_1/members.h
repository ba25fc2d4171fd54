#pragma once

#include "foundation/files/path.h"
#include "foundation/string.h"
#include "project/earlier/version_1/object.h"
#include "project/earlier/version_1/outlines.h"

// What stands in a row of the first version.

/// A shape of a library, which its element only names.
class JOV_CricutObjectShape : public JOV_CricutObject {
 public:
  std::unique_ptr<JOV_CricutObject> Clone(bool bWithAttributes) const override;
  /// Names and outlines; it is an inch high then, and as wide as goes with that.
  void CopyGeometryFrom(const JOV_CricutObjectShape& other);

  Box GetBounds() const override;
  /// By its box.
  bool ContainsPoint(Point point) const override;
  /// By the first path that is drawn.
  bool PointInOutline(Point point) const;
  void CollectOutsideArea(const Box& area,
                          std::vector<const JOV_CricutObject*>& found) const override;

  size_t ConvertToVekt(JOV_VektObject& parent) const override;
  bool ReadXml(const JOV_XmlNode& element) override;
  void WriteXml(JOV_XmlWriter& writer) const override;

  JOV_String name, libname;
  JOV_Path source;
  /// As they are before a flip.
  JOV_CricutOutlines outlines;

 protected:
  /// What the size is that of, in the units of the outlines.
  virtual Point GetEmBox() const { return outlines.em; }
  /// It is meant to have no outline.
  virtual bool IsBlank() const { return false; }
  /// The children "outlines" first, then the common attributes.
  void ReadWithOutlines(const JOV_XmlNode& element);
  /// Gives a new object all that a clone has.
  std::unique_ptr<JOV_CricutObject> Fill(std::unique_ptr<JOV_CricutObjectShape> clone,
                                         bool bWithAttributes) const;

 private:
  void TakeNaturalSize();
  /// As its style shows it on the mat, in some units to the inch. False when a part is missing.
  bool Draw(double unitsPerInch, JOV_VektObject& shape) const;
};

/// A shape that brings its outlines along.
class JOV_CricutObjectShapeSvg : public JOV_CricutObjectShape {
 public:
  std::unique_ptr<JOV_CricutObject> Clone(bool bWithAttributes) const override;
  bool ReadXml(const JOV_XmlNode& element) override;
  void WriteXml(JOV_XmlWriter& writer) const override;
};

/// The font that a letter was set in. The outlines are in the project, so nothing is looked up.
struct JOV_CricutFont {
  bool IsSameFace(const JOV_CricutFont& other) const { return name.Std() == other.name.Std(); }
  /// The element "font". What it doesn't name stays.
  void ReadXml(const JOV_XmlNode& element);
  void WriteXml(JOV_XmlWriter& writer) const;

  JOV_String name;
  bool bold = false;
  bool italic = false;
};

class JOV_CricutObjectGlyph : public JOV_CricutObjectShape {
 public:
  /// In the units of its outlines.
  struct Metrics {
    double ascent = JOV_CricutOutlines::kEm;
    double descent = 0, leading = 0, lsb = 0, rsb = 0, advance_width = 0;
  };

  JOV_CricutObjectGlyph() { outlines.em = {JOV_CricutOutlines::kEm, JOV_CricutOutlines::kEm}; }
  std::unique_ptr<JOV_CricutObject> Clone(bool bWithAttributes) const override;
  bool ReadXml(const JOV_XmlNode& element) override;
  void WriteXml(JOV_XmlWriter& writer) const override;
  void Dump(std::FILE* file) const override;

  uint16_t character = 0;
  JOV_CricutFont font;
  Metrics metrics;

 private:
  Point GetEmBox() const override { return {metrics.advance_width, JOV_CricutOutlines::kEm}; }
  bool IsBlank() const override { return outlines.paths.empty(); }
};
