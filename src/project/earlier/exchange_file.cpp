/*
 * Writes one page as a version 2 project whose frame is plain text put together here, while the
 * outlines go through that version's own writer. The objects to be cut are collected from the page
 * and filtered, and WriteLayer turns each into a layer holding one shape. Names, labels and fill
 * colours are kept; the other attributes of layer and shape are fixed words.
 */
#include "project/earlier/exchange_file.h"

#include "document/data.h"
#include "document/objects/shape.h"
#include "document/output/cut_job_objects.h"
#include "document/pages/page.h"
#include "document/paths/path_polygons.h"
#include "project/earlier/versions.h"
#include "project/elements/values.h"

namespace {

/// False for an object without an outline.
bool WriteLayer(const JOV_VektObject& object, int number, JOV_XmlWriter& writer) {
  // WritePathList takes an object, so the output paths are gathered in a temporary shape. They
  // replace the object's own outline, which is why the shape below gets a default matrix and not
  // the object's.
  JOV_VektObjectShape placed;
  object.VisitOutputPaths(
      [&placed](const JOV_VektPath& path) { AddCopy(placed.GetOwnPaths(), path); });
  // Before the first tag, so that an object without paths leaves nothing in the file.
  if (placed.GetOwnPaths().IsEmpty()) return false;
  const uint32_t color = object.GetAppearance().fillColor.GetPacked();
  (writer << "<layer").Attribute("id", number).Attribute("stype", "shape");
  writer.Attribute("name", object.GetName()).Attribute("color", color);
  writer << R"( selected="false" visible="true" locked="true" expanded="false" >)"
         << "\n<objects>\n";
  (writer << "<shape").Attribute("id", number).Attribute("name", object.GetName());
  writer.Attribute("library", object.GetLabel()).Attribute("fill_type", "color");
  writer.Attribute("fill_color", color)
      << R"( cutdraw_type="cut" style="normal" selected="false" visible="true" locked="true")"
      << R"( weld="false" perm_group="false" path_object="false" rotate_type="angle" >)" << '\n';
  WriteMatrix("transform", {}, writer);
  JOV_VektDravoV2().WritePathList(placed, writer);
  writer << "</shape>\n</objects>\n</layer>\n";
  return true;
}

}  // namespace

bool WriteExchangeFile(JOV_VektPage& page, const JOV_Path& path) {
  constexpr std::string_view kUnits[] = {"in", "mm", "cm"};
  JOV_VektCutJobObjects objects;
  objects.AddCuttableObjects(page.GetRoot());
  objects.SetUp({.bClipToArea = false});

  JOV_XmlWriter writer;
  if (!writer.Open(path)) return false;
  const JOV_VektData& data = *page.GetData();
  // The last tag is left open for the attributes that follow; the page's tag below is begun the
  // same way.
  writer << "<kelvo version_major=\"2\" version_minor=\"44\">\n<vekt2_data";
  writer.Attribute("mat_w", data.GetMatSize().x).Attribute("mat_h", data.GetMatSize().y);
  writer.Attribute("mat_orientation",
                   data.GetOrientation() == data.kHorizontal ? "horizontal" : "vertical");
  writer.Attribute("mat_units", ToWord(data.GetUnits(), kUnits));
  writer << " cut_machine=\"cricut\" tool_type=\"arrow\" >\n<pages current=\"0\">\n<page id=\"1\"";
  writer.Attribute("name", page.GetName()).Attribute("color", page.GetColor().GetPacked());
  writer << " >\n<layers>\n";
  // Goes up only when a layer was written, as WriteLayer's answer is added to it. If the second of
  // three objects is empty, the layers still get the ids 1 and 2.
  int number = 1;
  for (const JOV_VektObject* object :
       objects.FilterObjects(objects.kSkipImages | objects.kSkipCutOnly))
    number += WriteLayer(*object, number, writer);
  writer << "</layers>\n</page>\n</pages>\n</vekt2_data>\n</kelvo>\n";
  return writer.Close();
}
