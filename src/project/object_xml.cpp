/*
 * Writes objects into one "objects" element and reads them back, both through the version 5
 * format, whose context has to be set before the first object passes.
 */
#include "project/object_xml.h"

#include "document/objects/object.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "project/dravo.h"

std::string WriteObjectsToXml(const std::vector<const JOV_VektObject*>& objects,
                              PictureTable* pictures) {
  JOV_VektDravoV5 format;
  format.context.pictures = pictures;
  JOV_XmlWriterMemory writer;
  writer.Open();
  writer << "<objects>\n";
  for (const JOV_VektObject* object : objects) {
    // An object whose groups transform it is written from a clone, as the object alone would lose
    // that transform. The clone lives until the end of the statement.
    if (object->GetParentTransform().IsIdentity())
      format.WriteObject(*object, writer);
    else
      format.WriteObject(*object->Clone(true), writer);
  }
  writer << "</objects>\n";
  writer.Close();
  return writer.GetText();
}

std::vector<std::unique_ptr<JOV_VektObject>> ReadObjectsFromXml(std::string_view text,
                                                                ObjectIds ids,
                                                                PictureTable* pictures) {
  JOV_XmlReader reader;
  reader.OpenMemory(text);
  JOV_VektDravoV5 format;
  format.context.pictures = pictures;
  format.context.freshIds = ids == ObjectIds::kFresh;
  std::vector<std::unique_ptr<JOV_VektObject>> objects;
  // An element from which no object can be made is skipped, so the result may be shorter than the
  // list.
  for (const JOV_XmlNode element : reader.GetRootNode().GetChild("objects").GetChildren())
    if (auto object = format.CreateObjectByName(element)) objects.push_back(std::move(object));
  return objects;
}
