/*
 * Adapts the reading and writing of the next version to versions 4 and 3. Version 4 does most of
 * the work, and as version 2 derives from it too, its methods ask GetVersion where the versions
 * part ways. Version 3 adds only a search for its body and a first pass over lists of layers.
 */
#include "document/pages/page.h"
#include "document/project_info.h"
#include "project/earlier/versions.h"
#include "project/elements/path_text.h"
#include "project/elements/values.h"
#include "project/project_file.h"

namespace {

const ProjectVersionRow kFour({.number = 4,
                               .extensions = {"mlu4", "dravo4", "osp4", "oss4"},
                               .make = Make<JOV_VektDravoV4>,
                               .isWritten = true});
const ProjectVersionRow kThree(
    {.number = 3, .extensions = {"dravo3"}, .make = Make<JOV_VektDravoV3>, .isWritten = true});

}  // namespace

bool JOV_VektDravoV4::Read(JOV_VektData& data, const JOV_XmlNode& file) {
  // Versions 2 and 4 made their score lines with dashes.
  context.convertScores |= GetVersion() != 3;
  return JOV_VektDravoV5::Read(data, file);
}

void JOV_VektDravoV4::WriteNotes(const JOV_VektProjectInfo& info, JOV_XmlWriter& writer) {
  // The notes passed in are constant, so the id is cleared in a copy.
  JOV_VektProjectInfo withoutId = info;
  withoutId.id = 0;
  JOV_VektDravoV5::WriteNotes(withoutId, writer);
}

void JOV_VektDravoV4::WritePathList(const JOV_VektObject& object, JOV_XmlWriter& writer) {
  // Any keys but 0 will do, and with the same ones the same design gives the same file.
  PathKeys keys{.list = 32, .path = 24, .isUsed = true};
  const bool isByPoints = GetVersion() == 2;
  const char* name = isByPoints ? "outlines" : "path_list";
  BeginPathList(name, object, keys.list, writer);
  for (const auto& path : object.GetOwnPaths().GetPaths()) {
    if (path->IsEmpty()) continue;
    (writer << "<path").Attribute("i", ++keys.index);
    writer.Attribute("t", ToWord(path->GetPlace(), kPathPlaces)).Attribute("s", keys.path);
    if (path->IsPierce()) writer.Attribute("pierce", true);
    if (isByPoints) {
      WritePathPoints(*path, keys, writer << " >\n");
      writer << "</path>\n";
    } else {
      WritePathText(*path, keys, writer << " pts=\"");
      writer << "\"/>\n";
    }
  }
  writer << "</" << name << ">\n";
}

void JOV_VektDravoV4::ReadPathList(JOV_VektObject& object, const JOV_XmlNode& element) {
  const size_t before = context.damagedObjects;
  for (const JOV_XmlNode child : element.GetChildren()) {
    if (child.GetName() != "path") continue;
    PathKeys keys = ReadPathKeys(element, child);
    // Points in elements of their own count as keyed only if both keys are there and not 0. A path
    // without such elements is always read with its keys.
    keys.isUsed = !child.GetChild("pt") || (keys.list != 0 && keys.path != 0);
    ReadOutlinePath(object, child, keys);
  }
  // However many paths are damaged, the object counts once. From 4, three bad paths give 7, which
  // is cut to 5; with none it stays 4.
  context.damagedObjects = std::min(context.damagedObjects, before + 1);
}

JOV_XmlNode JOV_VektDravoV3::FindBody(const JOV_XmlNode& root) const {
  const JOV_XmlNode body = root.GetChild(GetBodyName());
  // Version 2 has a body of the other name too, but never an empty product.
  const std::string_view product = root.FindAttribute("product");
  // An attribute that is missing has no data at all, while an empty one has data of length 0, and
  // only the latter speaks for version 3.
  const bool isOfVersion3 = StringCompareNoCase(context.path.GetExtension(), "dravo3") == 0 ||
                            (product.data() && product.empty());
  return body || !isOfVersion3 ? body : root.GetChild("vekt2_data");
}

void JOV_VektDravoV3::ReadPage(JOV_VektPage& page, const JOV_XmlNode& element) {
  // Without this, the objects in the lists of the first layout would be passed over; the usual
  // reading of a page follows.
  ReadLayerList(page.GetRoot(), element.GetChild("layers"));
  JOV_VektDravoV4::ReadPage(page, element);
}
