// Projects of the first version, which are only read. They have one page of rows, and a row has
// letters and shapes side by side, each with its outline in a box of its own. All of them become
// plain shapes.

#include "document/data.h"
#include "document/objects/group.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "document/text/glyph.h"
#include "project/earlier/version_1/group.h"
#include "project/earlier/version_1/outlines.h"
#include "project/earlier/versions.h"
#include "project/elements/path_text.h"
#include "project/elements/values.h"
#include "project/project_file.h"

namespace {

const ProjectVersionRow kRow({.number = 1, .extensions = {"dravo"}, .make = Make<JOV_VektDravoV1>});

}  // namespace

void JOV_VektDravoV1::ReadDocumentData(JOV_VektData& data, const JOV_XmlNode& element) {
  JOV_CricutData read;
  read.ReadXml(element);
  data.SetMatSize(double(read.matSize.x), double(read.matSize.y));
  data.SetOrientation(JOV_VektData::kHorizontal, false);
  JOV_VektObject& root = data.AppendNewPage().GetRoot();
  for (const auto& row : read.groups) context.damagedObjects += row->ConvertToVekt(root);
}

void JOV_VektDravoV1::ReadPathList(JOV_VektObject& object, const JOV_XmlNode& element) {
  for (const JOV_XmlNode child : element.GetChildren())
    if (child.GetName() == "path") ReadOutlinePath(object, child, {});
}

void JOV_VektDravoV1::ReadObjectShape(JOV_VektObject& shape, const JOV_XmlNode& element) {
  ReadPathList(shape, element.GetChild("outlines"));
  shape.SetWeld(ReadOr(element, "weld", false));
  shape.SetKeepAspectRatio(false);
  shape.SetSize(ReadOr(element, "w", 1.0), ReadOr(element, "h", 1.0));
  shape.SetPosition(ReadOr(element, "x", 0.0), ReadOr(element, "y", 0.0));
}

// The box that a letter names is its cell, as wide as its advance, and not that of its outline.
void JOV_VektDravoV1::ReadGlyph(JOV_VektObjectGlyph& glyph, const JOV_XmlNode& element) {
  constexpr double kEm = JOV_CricutOutlines::kEm;
  ReadPathList(glyph, element.GetChild("outlines"));
  glyph.SetWeld(ReadOr(element, "weld", false));
  const double across = ReadOr(element, "w", 1.0) / ReadOr(element, "advance_width", kEm);
  const double down = ReadOr(element, "h", 1.0) / kEm;
  const JOV_Rect<double> box = glyph.GetBounds();
  glyph.SetKeepAspectRatio(false);
  glyph.SetSize(box.Width() * across, box.Height() * down);
  glyph.SetPosition(ReadOr(element, "x", 0.0) + box.left * across,
                    ReadOr(element, "y", 0.0) + box.top * down);
}

void JOV_VektDravoV1::ReadLegacyGroup(JOV_VektData& data, const JOV_XmlNode& element) {
  auto group = std::make_unique<JOV_VektObjectGroup>();
  for (const JOV_XmlNode child : element.GetChildren()) {
    if (child.GetName() == "glyph")
      ReadGlyph(*group->AddChild(std::make_unique<JOV_VektObjectGlyph>()), child);
    if (child.GetName() == "shape" || child.GetName() == "shape_svg")
      ReadObjectShape(*group->AddChild(std::make_unique<JOV_VektObjectShape>()), child);
  }
  if (group->GetChildren().empty()) return;
  group->RotateAboutCenter(-ReadOr(element, "angle", 0.0));
  group->SetPosition(ReadOr(element, "x", 0.0), ReadOr(element, "y", 0.0));
  data.GetPage(0)->AddObject(std::move(group));
}
