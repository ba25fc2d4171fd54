// The tree of objects, their transforms and their outlines.

#include <algorithm>

#include "document/attachments/rhinestones.h"
#include "document/objects/artwork.h"
#include "document/objects/canvas_object.h"
#include "document/objects/clip_groups.h"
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

/// The list's key with which coordinates stand as they are.
constexpr uint32_t kPlainKey = 1;

/// A container takes two levels of XML, and the document and a glyph need some of their own.
constexpr int kDeepest = limits::kNesting / 2 - 8;
// Dissolving starts 48 levels before the limit, which leaves room for containers that have to
// stay. Were kNesting 256, kDeepest would be 120 and plain groups would be dissolved from level
// 72.
constexpr int kDeepestPlainGroup = kDeepest - 48;

// The element's name decides first, then the kind, and object_group comes after both: with the
// kind of a dash it becomes a dash, not a group. An unknown name without such a kind ends as a
// shape, so the result is never null.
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
  if (name == "object_group") return std::make_unique<JOV_VektObjectGroup>();
  return std::make_unique<JOV_VektObjectShape>();
}

/// Earlier files have objects directly in their container's element.
bool IsObjectElement(std::string_view name) {
  return name == "shape" || name == "image" || name == "object" || name == "object_group" ||
         name.starts_with("group");
}

bool HasObjects(const JOV_XmlNode& element) {
  return element.GetChild("objects") || element.GetChild("object") ||
         element.GetChild("object_group");
}

/// Of the containers only this kind is drawn itself.
bool HasOwnOutline(const JOV_XmlNode& element) {
  const JOV_XmlNode list =
      element.GetChild(element.GetChild("outlines") ? "outlines" : "path_list");
  return element.GetName() == "object_group" && (list.GetChild("path") || list.GetChild("pth"));
}

// A group that clips, or one of another kind, does something for its children that they would lose
// without it.
bool CanBeDissolved(const Object& object) {
  return (object.GetKind() == Object::kGroup || object.IsLayer()) &&
         object.GetClipType() == Object::kNoClip;
}

/// The letter's own advance as a part of its em.
double GetAdvanceRatio(const JOV_VektObjectGlyph& glyph) {
  // Takes the scaling out of the advance: 600 at size 1000, with tracking and fixsx at 1, gives
  // 0.6. A stretch near zero can't be divided by and gives 1.
  const JOV_VektObjectGlyph::Record& record = glyph.GetRecord();
  const double stretch = record.font_size * record.font_tracking * record.fixsx;
  return std::abs(stretch) > 1e-9 ? record.advance_width / stretch : 1;
}

}  // namespace

// Writing

void JOV_VektDravo::WriteObject(const Object& object, JOV_XmlWriter& writer) {
  // Near the depth limit a plain group is left out and its children take its place, with its
  // matrix gathered in m_mDissolved. For a leaf C in a group B in a group A, both dissolved, the
  // transform written is C * B * A. The old value has to come back afterwards, or later siblings
  // would be moved too.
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
  // The names object and object_group don't tell these kinds apart, so MakeObject needs the number
  // to choose the class.
  if (!isShape) writer.Attribute("kind", int(object.GetKind()));
  writer << " >\n";
  WriteTransform(object, writer);
  WritePathList(object, writer);
  WriteEffects(object, writer);
  WriteChildren(object, writer);
  writer << "</" << name << ">\n";
}

// Leaves the start tag open: the caller adds its own attributes and has to close it.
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
  // A layer gets no transform, and ReadGroup looks for none there. What was dissolved around it
  // passes on to its children in WriteChildren.
  if (!object.IsLayer()) WriteTransform(object, writer);
  if (object.GetKind() == Object::kGroup) WriteGroupMaterial(object, writer);
  writer << "<objects>\n";
  WriteChildren(object, writer);
  writer << "</objects>\n</" << name << ">\n";
}

void JOV_VektDravo::WriteChildren(const Object& object, JOV_XmlWriter& writer) {
  const Matrix3x3 around = m_mDissolved;
  if (!object.IsLayer()) m_mDissolved = {};  // it is in the object's transform by now
  // The flag stays set once a level is too deep, while the writing goes on. Level kDeepest itself
  // still fits, the next one doesn't.
  m_bOverflowed |= ++m_nDepth > kDeepest;
  for (const auto& child : object.GetChildren())
    if (IsWritten(*child)) WriteObject(*child, writer);
  --m_nDepth;
  m_mDissolved = around;
}

// Leaves out a single case: in a format without clips, the last child of a clipping parent, if the
// whole of it has the type kPrintCutPrint. The child must have a parent, which is dereferenced
// here.
bool JOV_VektDravo::IsWritten(const Object& child) const {
  const Object& parent = *child.GetParent();
  CutDrawType type = CutDrawType::kCut;
  return Has(Since::kClips) || parent.GetClipType() == Object::kNoClip ||
         parent.GetChildren().back().get() != &child ||
         child.GetCutDrawType(type) != Common::kSame || type != CutDrawType::kPrintCutPrint;
}

Matrix3x3 JOV_VektDravo::GetWrittenMatrix(const Object& object) const {
  return object.GetMatrix() * m_mDissolved;
}

void JOV_VektDravo::WriteTransform(const Object& object, JOV_XmlWriter& writer) {
  WriteMatrix("transform", GetWrittenMatrix(object), writer);
}

// Opens the list and leaves closing it to the caller. A glyph gives its advance ratio, other
// objects 1.
void JOV_VektDravo::BeginPathList(const char* name, const Object& object, uint32_t key,
                                  JOV_XmlWriter& writer) {
  const JOV_VektObjectGlyph* glyph = AsGlyph(&object);
  (writer << '<' << name).Attribute("emw", glyph ? GetAdvanceRatio(*glyph) : 1.0);
  writer.Attribute("emh", 1).Attribute("emx", key) << " >\n";
  object.GetOwnPaths().ClassifyPaths();  // their places are only known once somebody has asked
}

void JOV_VektDravo::WritePathList(const Object& object, JOV_XmlWriter& writer) {
  BeginPathList("path_list", object, kPlainKey, writer);
  size_t index = 0;
  for (const auto& path : object.GetOwnPaths().GetPaths()) {
    // Empty paths are skipped before the index moves, so the numbers run without gaps: of three
    // paths with an empty second one, the file has 1 and 2.
    if (path->IsEmpty()) continue;
    writer << "<pth";
    writer.Attribute("i", ++index).Attribute("t", ToWord(path->GetPlace(), kPathPlaces));
    WritePathText(*path, {}, writer.Attribute("s", kPlainKey) << " pts=\"");
    writer << '"';
    if (path->IsPierce()) writer.Attribute("pierce", true);
    writer << "/>\n";
  }
  writer << "</path_list>\n";
}

// Reading

void JOV_VektDravo::ReadObjects(Object& parent, const JOV_XmlNode& element) {
  for (const JOV_XmlNode child : element.GetChildren()) {
    limits::Check();
    parent.AddChild(CreateObjectByName(child));
  }
  GroupClipped(parent);
}

std::unique_ptr<Object> JOV_VektDravo::CreateObjectByName(const JOV_XmlNode& element) {
  std::unique_ptr<Object> object = MakeObject(element);
  if (JOV_VektObjectGroupText* text = AsText(object.get())) {
    ReadTextGroup(*text, element);
    // A text without children comes to nothing, so callers can get null from here. Text on a path
    // is kept even when it is empty.
    if (text->GetChildren().empty() && text->GetTextKind() != TextKind::kOnPath) return nullptr;
  } else if (JOV_VektObjectGlyph* glyph = AsGlyph(object.get())) {
    ReadGlyph(*glyph, element);
  } else if (JOV_VektObjectImage* image = AsImage(*object)) {
    ReadImage(*image, element);
  } else if (object->IsContainer() && !HasOwnOutline(element)) {
    ReadGroup(*object, element);
  } else if (!object->IsContainer() && !HasObjects(element)) {
    ReadObjectShape(*object, element);
  } else {
    // Here nothing has both an outline and objects: the outline becomes the lowest of them.
    std::unique_ptr<Object> own = std::make_unique<JOV_VektObjectShape>();
    // An object that is no container keeps the outline, and a new group takes its place around the
    // objects. A container stays as it is, and a new shape gets the outline.
    if (!object->IsContainer())
      own = std::exchange(object, std::make_unique<JOV_VektObjectGroup>());
    ReadObjectShape(*own, element);
    ReadGroup(*object, element);
    if (own->GetNodeCount() > 0) object->InsertChild(std::move(own), 0);
  }
  // Asked last, when object is the one that will be returned. The pointer owns nothing and waits
  // in m_vClips until GroupClipped finds it among its parent's children.
  if (ReadOr(element, "kind", 0) == Object::kClipping) m_vClips.push_back(object.get());
  return object;
}

// Walks from the top down and gathers children until it meets a clip, which applies to those above
// it. For A, K, B, C with K as the clip, members becomes C, B, K; K moves from index 1 to 1 + 3 -
// 1 = 3, the top, and MakeClipPath gets the three. A is left alone.
void JOV_VektDravo::GroupClipped(Object& parent) {
  std::vector<Object*> members;
  size_t index = parent.GetChildren().size() - bool(GetClipFrame(parent));
  while (!m_vClips.empty() && index-- > 0) {
    Object* child = parent.GetChild(index);
    members.push_back(child);
    // Only this child is erased, because m_vClips can also hold clips of containers further out
    // that are still being read.
    if (!std::erase(m_vClips, child)) continue;
    child->MoveToIndex(int(index + members.size() - 1));
    // With no other member there is nothing to clip, so the clip goes instead of staying as an
    // ordinary object.
    if (members.size() == 1)
      parent.DeleteChild(child);
    else
      MakeClipPath(members);
    members.clear();
  }
}

void JOV_VektDravo::ReadObjectShape(Object& shape, const JOV_XmlNode& element) {
  ReadStyle(shape, element);
  ReadLeaf(shape, element);
}

void JOV_VektDravo::ReadLeaf(Object& object, const JOV_XmlNode& element) {
  // What isn't an outline goes to ReadEffect, the element transform too, which matches no name
  // there and is passed over. It is read after the loop.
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
  // This serves objects that stand directly in the element. For those in a list, ReadObjects has
  // done the work already and their clips are gone from m_vClips.
  GroupClipped(group);
  AttachText(group, element);
  // Comes after the children, since the material is handed down to members that have to be there
  // by then.
  if (group.GetKind() == Object::kGroup) ReadGroupMaterial(group, element);
  if (!group.IsLayer()) ReadTransform(group, element);
}

void JOV_VektDravo::ReadTransform(Object& object, const JOV_XmlNode& element) {
  context.damagedObjects += !object.SetMatrix(ReadAffineMatrix(element.GetChild("transform")));
}

void JOV_VektDravo::ReadPathList(Object& object, const JOV_XmlNode& element) {
  const size_t before = context.damagedObjects;
  // A key of 0, which also stands for a missing one, or of 1 means plain coordinates. The cast
  // turns a negative key into a large one, -1 into 4294967295, so it isn't taken for plain.
  const bool isPlain = uint32_t(ReadOr(element, "emx", 0L)) <= kPlainKey;
  for (const JOV_XmlNode child : element.GetChildren())
    if (child.GetName() == "pth")
      ReadOutlinePath(object, child, isPlain ? PathKeys() : ReadPathKeys(element, child));
  // However many of its paths fail, a list counts as one damaged object: from 3, five failures
  // bring the count to 8, and this sets it to 4.
  context.damagedObjects = std::min(context.damagedObjects, before + 1);
}

void JOV_VektDravo::ReadOutlinePath(Object& object, const JOV_XmlNode& element,
                                    const PathKeys& keys) {
  std::vector<JOV_VektPath> paths;
  // The points come either as pt elements or as text in pts. A failure is counted once, and the
  // paths that were read in spite of it are still added below.
  context.damagedObjects += element.GetChild("pt") ? !ReadPathPoints(element, keys, paths)
                                                   : !ParsePathPoints(element.FindAttribute("pts"),
                                                                      keys, GetVersion(), paths);
  JOV_VektPath::Place place = JOV_VektPath::kOuter;
  ReadWord(element, "t", kPathPlaces, place);
  for (JOV_VektPath& path : paths) {
    // One element can yield several paths, which share its place and its pierce mark.
    path.SetPlace(place);
    path.SetPierce(ReadOr(element, "pierce", false));
    object.GetOwnPaths().AddPath(std::make_unique<JOV_VektPath>(std::move(path)));
  }
}
