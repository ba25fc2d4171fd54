// The lists of layers in which earlier versions keep the objects of a page.

#include "document/objects/folder.h"
#include "document/text/text_on_path.h"
#include "project/dravo.h"
#include "project/elements/values.h"

namespace {

/// What a folder of layers is, if it is more than that.
JOV_XmlNode FindContainer(const JOV_XmlNode& folder) {
  for (const JOV_XmlNode child : folder.GetChild("objects").GetChildren())
    if (child.GetName() == "group" || child.GetName() == "group_path") return child;
  return {};
}

std::unique_ptr<JOV_VektObject> MakeContainer(const JOV_XmlNode& element) {
  if (!element) return std::make_unique<JOV_VektObjectGroupFolder>();
  if (element.GetName() == "group") return std::make_unique<JOV_VektObjectGroup>();
  return std::make_unique<JOV_VektObjectGroupPath>();
}

}  // namespace

// What is hidden or locked by itself stays so: it would else be cut, although nobody saw it.
void JOV_VektDravo::ApplyLayerAttributes(JOV_VektObject& object, const JOV_XmlNode& layer) {
  JOV_Color color;
  ReadPackedColor(layer, "color", color);
  object.SetName(ReadOr(layer, "name", JOV_String()));
  object.SetLayerColorRecursive(color);
  const bool isFolder = layer.GetName() == "layer_folder";
  const bool isVisible = ReadOr(layer, "visible", true), isLocked = ReadOr(layer, "locked", false);
  if (!isFolder || !isVisible) object.SetVisible(isVisible);
  if (!isFolder || isLocked) object.SetLocked(isLocked);
  if (isFolder) object.SetExpanded(ReadOr(layer, "expanded", false));
}

void JOV_VektDravo::ReadLayerList(JOV_VektObject& parent, const JOV_XmlNode& element) {
  for (const JOV_XmlNode layer : element.GetChildren()) {
    if (layer.GetName() == "layer") {
      for (const JOV_XmlNode child : layer.GetChild("objects").GetChildren()) {
        if (child.GetName() == "group_path") continue;
        std::unique_ptr<JOV_VektObject> object = CreateObjectByName(child);
        if (object) ApplyLayerAttributes(*object, layer);
        parent.AddChild(std::move(object));
      }
    } else if (layer.GetName() == "layer_folder") {
      const JOV_XmlNode described = FindContainer(layer);
      std::unique_ptr<JOV_VektObject> container = MakeContainer(described);
      ReadLayerList(*container, layer.GetChild("layers"));
      ApplyLayerAttributes(*container, layer);
      AttachText(*container, described);
      ReadTransform(*container, described);
      parent.AddChild(std::move(container));
    }
  }
}
