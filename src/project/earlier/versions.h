#pragma once

#include "project/dravo.h"

// The earlier versions of the project format, each as what differs from the next. What they merely
// lack stands with `Since`.

class JOV_VektDravoV4 : public JOV_VektDravoV5 {
 public:
  int GetVersion() const override { return 4; }
  bool Read(JOV_VektData& data, const JOV_XmlNode& file) override;
  void WriteNotes(const JOV_VektProjectInfo& info, JOV_XmlWriter& writer) override;
  void WritePathList(const JOV_VektObject& object, JOV_XmlWriter& writer) override;
  void ReadPathList(JOV_VektObject& object, const JOV_XmlNode& element) override;

 protected:
  const char* GetProduct() const override { return ""; }
  const char* GetBodyName() const override { return "vekt4_data"; }
};

/// Also reads its first layout, in which pages have lists of layers.
class JOV_VektDravoV3 : public JOV_VektDravoV4 {
 public:
  int GetVersion() const override { return 3; }
  void ReadPage(JOV_VektPage& page, const JOV_XmlNode& element) override;

 protected:
  const char* GetBodyName() const override { return "vekt3_data"; }
  JOV_XmlNode FindBody(const JOV_XmlNode& root) const override;
  double GetShadowScale(const JOV_VektObject&) const override { return 20; }
};

/// Every object is a layer, and a group names its members by their ids.
class JOV_VektDravoV2 : public JOV_VektDravoV4 {
 public:
  int GetVersion() const override { return 2; }
  void WriteNotes(const JOV_VektProjectInfo& info, JOV_XmlWriter& writer) override;
  void ReadDocumentData(JOV_VektData& data, const JOV_XmlNode& element) override;
  void WritePage(const JOV_VektPage& page, JOV_XmlWriter& writer) override;
  void ReadPage(JOV_VektPage& page, const JOV_XmlNode& element) override;
  void WriteObject(const JOV_VektObject& object, JOV_XmlWriter& writer) override;
  void WriteStyle(const JOV_VektObject& object, JOV_XmlWriter& writer) override;
  void ReadStyle(JOV_VektObject& object, const JOV_XmlNode& element) override;

 protected:
  const char* GetProduct() const override { return "marlune2"; }
  const char* GetBodyName() const override { return "vekt2_data"; }
  JOV_XmlNode FindBody(const JOV_XmlNode& root) const override;
  double GetShadowScale(const JOV_VektObject& object) const override;

 private:
  class Layers;
  void WriteLayers(const JOV_VektObject& parent, int depth, JOV_XmlWriter& writer);
  void WriteGroupRecord(const JOV_VektObject& group, bool bInFull, JOV_XmlWriter& writer);
};

/// Only read. It has one page, whose rows become groups of plain shapes
/// (project/earlier/version_1).
class JOV_VektDravoV1 : public JOV_VektDravo {
 public:
  int GetVersion() const override { return 1; }
  void ReadDocumentData(JOV_VektData& data, const JOV_XmlNode& element) override;

  // Single elements, straight into objects of ours: each is fitted into the box that it names.

  void ReadObjectShape(JOV_VektObject& shape, const JOV_XmlNode& element) override;
  void ReadGlyph(JOV_VektObjectGlyph& glyph, const JOV_XmlNode& element) override;
  void ReadPathList(JOV_VektObject& object, const JOV_XmlNode& element) override;
  /// Onto the first page, which has to be there.
  void ReadLegacyGroup(JOV_VektData& data, const JOV_XmlNode& element);

 protected:
  const char* GetBodyName() const override { return "cricut_data"; }
};
