// The tree of objects, their transforms and their outlines.

#include <algorithm>

#include "document/attachments/rhinestones.h"
#include "document/objects/canvas_object.h"
#include "document/objects/clipping_group.h"
#include "document/objects/dash_object.h"
#include "document/objects/folder.h"
#include "document/pictures/image_object.h"
#include "document/text/arch_text.h"
#include "document/text/text_on_path.h"
#include "document/text/vertical_text.h"
#include "foundation/limits.h"
#include "project/dravo.h"
#include "project/elements/path_text.h"
#include "project/elements/values.h"

namespace {

using Object = JOV_VektObject;

constexpr std::string_view kPlaces[] = {"u", "e", "i"};
/// The list's key with which coordinates stand as they are.
constexpr uint32_t kPlainKey = 1;

/// A container takes two levels of XML, and the document and a glyph need some of their own.
constexpr int kDeepest = limits::kNesting / 2 - 8;
constexpr int kDeepestPlainGroup = kDeepest - 48;

std::unique_ptr<Object> MakeObject(const JOV_XmlNode& element) {
  const std::string_view name = element.GetName();
  if (name == "shape") return std::make_unique<JOV_VektObjectShape>();
  if (name == "group") return std::make_unique<JOV_VektObjectGroup>();
  if (name == "group_folder") return std::make_unique<JOV_VektObjectGroupFolder>();
  if (name == "group_canvas") return std::make_unique<JOV_VektObjectCanvas>();
  if (name == "group_path") return std::make_unique<JOV_VektObjectGroupPath>();
  if (name == "group_text") return std::make_unique<JOV_VektObjectGroupText>();
  if (name == "group_text_vert") return std::make_unique<JOV_VektObjectGroupTextVertical>();
  if (name == "group_text_path") return std::make_unique<JOV_VektObjectGroupTextPath>();
  if (name == "group_text_arch") return std::make_unique<JOV_VektObjectGroupTextArch>();
  if (name == "glyph") return std::make_unique<JOV_VektObjectGlyph>();
  if (name == "image") return std::make_unique<JOV_VektObjectImage>();
  const int kind = name == "shape_rhinestone" ? Object::kAttachment : ReadOr(element, "kind", 0);
  if (kind == Object::kAttachment) return std::make_unique<JOV_VektObjectRhinestone>();
  if (kind == Object::kDash) return std::make_unique<JOV_VektObjectDash>();
  if (kind == Object::kClipping) return std::make_unique<JOV_VektObjectGroupClipping>();
  if (name == "object_group") return std::make_unique<JOV_VektObjectGroup>();
  return std::make_unique<JOV_VektObjectShape>();
}

/// Earlier files have objects directly in their container's element.
bool IsObjectElement(std::string_view name) {
  return name == "shape" || name == "image" || name == "object" || name == "object_group" ||
         name.starts_with("group");
}

/// Clips reach only as far as the group that they are in.
bool CanBeDissolved(const Object& object) {
  const auto clips = [](const auto& child) { return child->GetKind() == Object::kClipping; };
  return (object.GetKind() == Object::kGroup || object.IsLayer()) &&
         object.GetClipType() == Object::kNoClip &&
         std::ranges::none_of(object.GetChildren(), clips);
}

}  // namespace

// Writing

void JOV_VektDravo::WriteObject(const Object& object, JOV_XmlWriter& writer) {
  if (m_nDepth >= kDeepestPlainGroup && CanBeDissolved(object)) {
    const Matrix3x3 around = std::exchange(m_mDissolved, object.GetMatrix() * m_mDissolved);
    for (const auto& child : object.GetChildren()) WriteObject(*child, writer);
    m_mDissolved = around;
    return;
  }
  switch (object.GetKind()) {
    case Object::kGroup:
      return WriteContainer("group", object, writer);
    case Object::kFolder:
      return WriteContainer("group_folder", object, writer);
    case Object::kCanvas:
      return WriteContainer("group_canvas", object, writer);
    case Object::kGroupPath:
      return WriteContainer("group_path", object, writer);
    case Object::kText:
      return WriteTextGroup(*AsText(&object), writer);
    case Object::kGlyph:
      return WriteGlyph(*AsGlyph(&object), writer);
    case Object::kImage:
      return WriteImage(*AsImage(object), writer);
    default:
      break;
  }
  const bool isShape = object.GetKind() == Object::kShape;
  const char* name = isShape ? "shape" : object.GetChildren().empty() ? "object" : "object_group";
  BeginObject(name, object, writer);
  if (!isShape) writer.Attribute("kind", int(object.GetKind()));
  writer << " >\n";
  WriteTransform(object, writer);
  WritePathList(object, writer);
  WriteEffects(object, writer);
  WriteChildren(object, writer);
  writer << "</" << name << ">\n";
}

void JOV_VektDravo::BeginObject(const char* name, const Object& object, JOV_XmlWriter& writer) {
  writer << '<' << name << ' ';
  WriteStyle(object, writer);
}

void JOV_VektDravo::WriteContainer(const char* name, const Object& object, JOV_XmlWriter& writer) {
  BeginObject(name, object, writer);
  if (object.GetKind() == Object::kCanvas) writer.Attribute("srcpath", object.GetSourcePath());
  if (object.GetKind() == Object::kGroupPath)
    if (const auto* text = static_cast<const JOV_VektObjectGroupPath&>(object).GetTextChild())
      writer.Attribute("start_length", text->GetStartOffset());
  writer << " >\n";
  if (!object.IsLayer()) WriteTransform(object, writer);
  writer << "<objects>\n";
  WriteChildren(object, writer);
  writer << "</objects>\n</" << name << ">\n";
}

void JOV_VektDravo::WriteChildren(const Object& object, JOV_XmlWriter& writer) {
  const Matrix3x3 around = m_mDissolved;
  if (!object.IsLayer()) m_mDissolved = {};  // it is in the object's transform by now
  m_bOverflowed |= ++m_nDepth > kDeepest;
  for (const auto& child : object.GetChildren()) WriteObject(*child, writer);
  --m_nDepth;
  m_mDissolved = around;
}

void JOV_VektDravo::WriteTransform(const Object& object, JOV_XmlWriter& writer) {
  WriteMatrix("transform", object.GetMatrix() * m_mDissolved, writer);
}

void JOV_VektDravo::WritePathList(const Object& object, JOV_XmlWriter& writer) {
  writer << "<path_list emw=\"1\" emh=\"1\"";
  writer.Attribute("emx", kPlainKey) << " >\n";
  size_t index = 0;
  std::string text;
  for (const auto& path : object.GetOwnPaths().GetPaths()) {
    if (path->IsEmpty()) continue;
    text.clear();
    AppendPathText(*path, {}, text);
    writer << "<pth";
    writer.Attribute("i", ++index).Attribute("t", ToWord(path->GetPlace(), kPlaces));
    (writer.Attribute("s", kPlainKey) << " pts=\"").WriteRaw(text) << '"';
    if (path->IsPierce()) writer.Attribute("pierce", true);
    writer << "/>\n";
  }
  writer << "</path_list>\n";
}

// Reading

void JOV_VektDravo::ReadObjects(Object& parent, const JOV_XmlNode& element) {
  for (const JOV_XmlNode child : element.GetChildren()) parent.AddChild(CreateObjectByName(child));
}

std::unique_ptr<Object> JOV_VektDravo::CreateObjectByName(const JOV_XmlNode& element) {
  std::unique_ptr<Object> object = MakeObject(element);
  if (JOV_VektObjectGroupText* text = AsText(object.get())) {
    ReadTextGroup(*text, element);
    if (text->GetChildren().empty() && text->GetTextKind() != TextKind::kOnPath) return nullptr;
  } else if (JOV_VektObjectGlyph* glyph = AsGlyph(object.get())) {
    ReadGlyph(*glyph, element);
  } else if (JOV_VektObjectImage* image = AsImage(*object)) {
    ReadImage(*image, element);
  } else if (object->IsContainer()) {
    ReadGroup(*object, element);
  } else {
    ReadObjectShape(*object, element);
  }
  return object;
}

void JOV_VektDravo::ReadObjectShape(Object& shape, const JOV_XmlNode& element) {
  ReadStyle(shape, element);
  ReadLeaf(shape, element);
  context.damagedObjects += bool(element.GetChild("objects"));  // of a kind that we don't know
}

void JOV_VektDravo::ReadLeaf(Object& object, const JOV_XmlNode& element) {
  for (const JOV_XmlNode child : element.GetChildren()) {
    if (child.GetName() == "path_list" || child.GetName() == "outlines")
      ReadPathList(object, child);
    else
      ReadEffect(object, child);
  }
  ReadTransform(object, element);
}

void JOV_VektDravo::ReadGroup(Object& group, const JOV_XmlNode& element) {
  ReadStyle(group, element);
  for (const JOV_XmlNode child : element.GetChildren()) {
    if (child.GetName() == "objects")
      ReadObjects(group, child);
    else if (IsObjectElement(child.GetName()))
      group.AddChild(CreateObjectByName(child));
  }
  if (group.GetKind() == Object::kGroupPath)
    static_cast<JOV_VektObjectGroupPath&>(group).AttachTextToPath(
        ReadOr(element, "start_length", 0.0));
  if (!group.IsLayer()) ReadTransform(group, element);
}

void JOV_VektDravo::ReadTransform(Object& object, const JOV_XmlNode& element) {
  Matrix3x3 matrix = ReadMatrix(element.GetChild("transform"));
  matrix.m13 = matrix.m23 = 0;
  matrix.m33 = 1;
  context.damagedObjects += !object.SetMatrix(matrix);
}

void JOV_VektDravo::ReadPathList(Object& object, const JOV_XmlNode& element) {
  const auto listKey = uint32_t(ReadOr(element, "emx", 0L));
  bool whole = true;
  for (const JOV_XmlNode child : element.GetChildren()) {
    if (child.GetName() != "pth") continue;
    PathKeys keys;
    if (listKey > kPlainKey)
      keys = {listKey, uint32_t(ReadOr(child, "s", 0L)), uint32_t(ReadOr(child, "i", 0L))};
    auto path = std::make_unique<JOV_VektPath>();
    whole &= ParsePathPoints(child.FindAttribute("pts"), keys, *path);
    if (path->IsEmpty()) continue;
    JOV_VektPath::Place place = JOV_VektPath::kOuter;
    ReadWord(child, "t", kPlaces, place);
    path->SetPlace(place);
    path->SetPierce(ReadOr(child, "pierce", false));
    object.GetOwnPaths().AddPath(std::move(path));
  }
  context.damagedObjects += !whole;
}
