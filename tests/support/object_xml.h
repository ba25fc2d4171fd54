#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "document/objects/object.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "project/dravo.h"

// Objects as text and back, in the elements of the project format.

/// They keep their places on the page, whatever groups they lie in. With a table the pictures go
/// there instead of into the text.
inline std::string WriteObjectsToXml(const std::vector<const JOV_VektObject*>& objects,
                                     PictureTable* pictures = nullptr) {
  JOV_VektDravoV5 format;
  format.context.pictures = pictures;
  JOV_XmlWriterMemory writer;
  writer.Open();
  writer << "<objects>\n";
  for (const JOV_VektObject* object : objects) {
    if (object->GetParentTransform().IsIdentity())
      format.WriteObject(*object, writer);
    else
      format.WriteObject(*object->Clone(true), writer);
  }
  writer << "</objects>\n";
  writer.Close();
  return writer.GetText();
}

/// With fresh ids. None for a text that is damaged or of another kind.
inline std::vector<std::unique_ptr<JOV_VektObject>> ReadObjectsFromXml(
    std::string_view text,

    PictureTable* pictures = nullptr) {
  JOV_XmlReader reader;
  reader.OpenMemory(text);
  JOV_VektDravoV5 format;
  format.context.pictures = pictures;
  format.context.freshIds = true;
  std::vector<std::unique_ptr<JOV_VektObject>> objects;
  for (const JOV_XmlNode element : reader.GetRootNode().GetChild("objects").GetChildren())
    if (auto object = format.CreateObjectByName(element)) objects.push_back(std::move(object));
  return objects;
}
