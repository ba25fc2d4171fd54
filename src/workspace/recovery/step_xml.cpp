#include "workspace/recovery/step_xml.h"

#include <variant>

#include "document/objects/object.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "project/dravo.h"

namespace {

using Focus = JOV_UndoAction_Vekt::Focus;
using ObjectItem = PageEdit::ObjectItem;
using TransformItem = PageEdit::TransformItem;
using Matrices = BeforeAfter<Matrix3x3>;

/// 1 to 3 are those of pages, which never leave the memory. From 9 on an object's item only tells
/// more closely what has changed, and is read like any other.
enum ItemType { kAddObject = 4, kDeleteObject = 6, kEditObject = 7, kTransform = 8, kLast = 17 };

std::optional<std::variant<ObjectItem, TransformItem>> CreateByType(long type, int64_t id) {
  if (type < kAddObject || type > kLast) return {};
  if (type == kTransform) return TransformItem{id};
  return ObjectItem{id};
}

struct MatrixEntry {
  double Matrix3x3::*value;
  const char* before;
  const char* after;
};
constexpr MatrixEntry kEntries[] = {
    {&Matrix3x3::m11, "a", "a2"}, {&Matrix3x3::m12, "b", "b2"}, {&Matrix3x3::m13, "c", "c2"},
    {&Matrix3x3::m21, "d", "d2"}, {&Matrix3x3::m22, "e", "e2"}, {&Matrix3x3::m23, "f", "f2"},
    {&Matrix3x3::m31, "g", "g2"}, {&Matrix3x3::m32, "h", "h2"}, {&Matrix3x3::m33, "i", "i2"}};

/// Only where they differ from the identity.
void WriteMatrices(const Matrices& matrices, JOV_XmlWriter& writer) {
  const Matrix3x3 identity;
  writer << "<transform";
  for (const auto& [value, before, after] : kEntries) {
    if (matrices.before.*value != identity.*value) writer.Attribute(before, matrices.before.*value);
    if (matrices.after.*value != identity.*value) writer.Attribute(after, matrices.after.*value);
  }
  writer << " />\n";
}

Matrices ReadMatrices(const JOV_XmlNode& item) {
  const JOV_XmlNode element = item.GetChild("transform");
  Matrices matrices;
  for (const auto& [value, before, after] : kEntries) {
    element.GetAttribute(before, matrices.before.*value);
    element.GetAttribute(after, matrices.after.*value);
  }
  return matrices;
}

void WriteSelectGroup(const char* name, const Focus& focus, JOV_XmlWriter& writer) {
  (writer << '<' << name).Attribute("pg", focus.pageId) << ">\n";
  for (const int64_t id : focus.selection) (writer << "<select").Attribute("id", id) << " />\n";
  writer << "</" << name << ">\n";
}

Focus ReadSelectGroup(const JOV_XmlNode& element) {
  Focus focus;
  element.GetAttribute("pg", focus.pageId);
  for (const JOV_XmlNode entry : element.GetChildren())
    entry.GetAttribute("id", focus.selection.emplace_back());
  return focus;
}

void WriteStates(const BeforeAfter<ObjectState>& states, JOV_VektDravoV5& format,
                 JOV_XmlWriter& writer) {
  WriteMatrices({states.before.matrix, states.after.matrix}, writer);
  for (const auto& [name, state] : {std::pair("attr0", &states.before), {"attr1", &states.after}}) {
    if (!state->copy) continue;
    writer << '<' << name << ">\n";
    format.WriteObject(*state->copy, writer);
    writer << "</" << name << ">\n";
  }
}

bool ReadStates(BeforeAfter<ObjectState>& states, long type, JOV_VektDravoV5& format,
                const JOV_XmlNode& item) {
  const auto read = [&](const char* name) -> std::shared_ptr<const JOV_VektObject> {
    const JOV_XmlNode element = *item.GetChild(name).GetChildren().begin();
    return element ? format.CreateObjectByName(element) : nullptr;
  };
  const Matrices matrices = ReadMatrices(item);
  states = {{read("attr0"), matrices.before}, {read("attr1"), matrices.after}};
  return !states.before.copy == (type == kAddObject) &&
         !states.after.copy == (type == kDeleteObject);
}

bool ReadItem(StoredStep& step, JOV_VektDravoV5& format, const JOV_XmlNode& element) {
  long type = 0, id = 0, place = -1;
  element.GetAttribute("t", type);
  element.GetAttribute("i", id);
  element.GetAttribute("n", place);
  auto item = CreateByType(type, id);
  if (!item || size_t(place) >= step.edits.size()) return false;
  StoredStep::Edit& edit = step.edits[size_t(place)];
  element.GetAttribute("pg", edit.pageId);
  if (const ObjectItem* object = std::get_if<ObjectItem>(&*item))
    return ReadStates(edit.objects.emplace_back(*object).state, type, format, element);
  edit.transforms.emplace_back(std::get<TransformItem>(*item)).matrix = ReadMatrices(element);
  return true;
}

}  // namespace

size_t StoredStep::CountItems() const {
  size_t count = 0;
  for (const Edit& edit : edits) count += edit.objects.size() + edit.transforms.size();
  return count;
}

std::string WriteItems(const StoredStep& step, PictureTable& pictures) {
  JOV_VektDravoV5 format;
  format.context.pictures = &pictures;
  JOV_XmlWriterMemory writer;
  writer.Open();
  writer << "<vekt_undo>\n";
  WriteSelectGroup("select0", step.focus.before, writer);
  WriteSelectGroup("select1", step.focus.after, writer);
  for (size_t place = 0; place < step.edits.size(); ++place) {
    const StoredStep::Edit& edit = step.edits[place];
    const auto begin = [&](int type, int64_t id) {
      (writer << "<item").Attribute("t", type).Attribute("pg", edit.pageId);
      writer.Attribute("i", id).Attribute("n", place) << ">\n";
    };
    for (const auto& [id, states] : edit.objects) {
      begin(!states.before.copy ? kAddObject : states.after.copy ? kEditObject : kDeleteObject, id);
      WriteStates(states, format, writer);
      writer << "</item>\n";
    }
    for (const auto& [id, matrices] : edit.transforms) {
      begin(kTransform, id);
      WriteMatrices(matrices, writer);
      writer << "</item>\n";
    }
  }
  writer << "</vekt_undo>\n";
  writer.Close();
  return writer.GetText();
}

std::optional<StoredStep> ReadItems(std::string_view text, size_t editCount,
                                    PictureTable& pictures) {
  JOV_XmlReader reader;
  reader.OpenMemory(text);
  const JOV_XmlNode top = reader.GetRootNode().GetChild("vekt_undo");
  if (!top) return {};
  JOV_VektDravoV5 format;
  format.context.pictures = &pictures;
  format.context.freshIds = false;
  StoredStep step{
      {ReadSelectGroup(top.GetChild("select0")), ReadSelectGroup(top.GetChild("select1"))}};
  step.edits.resize(editCount);
  for (const JOV_XmlNode element : top.GetChildren())
    if (element.GetName() == "item" && !ReadItem(step, format, element)) return {};
  return step;
}
