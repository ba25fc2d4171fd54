/*
 * Reads and writes pages as nested lists of layers, in which a group names its members by id
 * instead of holding them. For reading, Layers collects every object into a flat table, lets the
 * groups claim their members and only then builds the tree. For writing, WriteLayers goes down the
 * tree, puts each object in a layer of its own and adds a record with the member ids for each
 * group. The two have to agree on the order of layers, on the ids and on the depth at which they
 * stop.
 */
#include "document/data.h"
#include "document/objects/folder.h"
#include "document/pages/page.h"
#include "document/text/text_on_path.h"
#include "foundation/limits.h"
#include "project/earlier/versions.h"
#include "project/elements/values.h"
#include "project/project_file.h"

namespace {

using Object = JOV_VektObject;

/// A folder takes two levels of XML, and the document and a glyph need some of their own.
constexpr int kDeepest = limits::kNesting / 2 - 8;

const ProjectVersionRow kRow(
    {.number = 2, .extensions = {"dravo2"}, .make = Make<JOV_VektDravoV2>, .isWritten = true});

// A text group is a container too, but counts as a single object and gets a plain layer.
bool IsFolder(const Object& object) { return object.IsContainer() && !object.IsTextGroup(); }

/// A folder has no id by which a group could name it, so there it becomes a group itself.
bool IsInGroup(const Object& layer) {
  // Passes over folders within folders, so a folder in a folder on the page is not in a group,
  // while the same pair inside a group is.
  const Object* around = layer.GetParent();
  while (around->IsLayer()) around = around->GetParent();
  return around->GetKind() != Object::kRoot;
}

/// A folder hides all that is in it.
bool IsShown(const Object& object) {
  bool isShown = object.IsVisible();
  // One visible leaf is enough to write a hidden container as visible, or that leaf would vanish
  // with it.
  object.VisitLeaves([&](const Object& leaf) { isShown |= leaf.IsVisible(); });
  return isShown;
}

bool IsGroupRecord(const JOV_XmlNode& element) {
  return element.GetName() == "group" || element.GetName() == "group_path";
}

}  // namespace

/// The objects of one page. A group may name members anywhere on it, before or after itself, so
/// all are read first and put together afterwards.
class JOV_VektDravoV2::Layers {
 public:
  explicit Layers(JOV_VektDravoV2& format) : m_format(format) {}

  void Read(const JOV_XmlNode& page, Object& root) {
    ReadList(kRoot, page.GetChild("layers"));
    // Entries before this one came from the layers, and later ones from the page's own list of
    // groups, which has no layer order to follow.
    const size_t firstListed = m_vEntries.size();
    for (const JOV_XmlNode group : page.GetChild("groups").GetChildren())
      if (group.GetName() == "group") AddGroup(kRoot, group, {});
    for (size_t index = 0; index < m_vEntries.size(); ++index) Claim(index, index < firstListed);

    AddChildren(root, kRoot, 0);
    // What is left lies in itself, or too deep.
    for (size_t index = 1; index < m_vEntries.size(); ++index) {
      // Build takes the object out of its entry, so one that is still there was never reached from
      // the root. If two groups name each other, the first is built here and brings the second
      // along, which counts as one damaged object.
      if (!m_vEntries[index].object) continue;
      ++m_format.context.damagedObjects;
      root.AddChild(Build(index, 0));
    }
  }

 private:
  static constexpr size_t kRoot = 0;
  struct Entry {
    std::unique_ptr<Object> object;
    JOV_XmlNode layer;   // whose attributes it takes
    JOV_XmlNode record;  // of a group
    // The one parent that counts. The lists of children may name an entry twice, under its folder
    // and under its group.
    size_t parent = kRoot;
    bool isMember = false;
    bool isAroundGroup = false;    // a folder
    std::vector<size_t> children;  // also those that have gone to a group since
  };

  size_t Add(size_t parent, Entry entry, const JOV_XmlNode& element = {}) {
    const size_t index = m_vEntries.size();
    // If an id is repeated, the first object keeps it. Folders are added without an element and so
    // have no id here.
    if (int64_t id; element.GetAttribute("id", id)) m_IndexById.emplace(id, index);
    entry.parent = parent;
    m_vEntries.push_back(std::move(entry));
    m_vEntries[parent].children.push_back(index);
    // An index and not a reference, as the table may move when it grows.
    return index;
  }

  void AddObject(size_t parent, const JOV_XmlNode& element, const JOV_XmlNode& layer) {
    if (auto object = m_format.CreateObjectByName(element))
      Add(parent, {std::move(object), layer}, element);
  }

  // Only the style is read now. Text and transform wait for Build, when the members are in the
  // group.
  void AddGroup(size_t parent, const JOV_XmlNode& record, const JOV_XmlNode& layer) {
    std::unique_ptr<Object> group = std::make_unique<JOV_VektObjectGroup>();
    if (record.GetName() == "group_path") group = std::make_unique<JOV_VektObjectGroupPath>();
    m_format.ReadStyle(*group, record);
    Add(parent, {std::move(group), layer, record}, record);
  }

  void ReadList(size_t parent, const JOV_XmlNode& list) {
    for (const JOV_XmlNode layer : list.GetChildren()) {
      if (layer.GetName() == "layer_folder") ReadFolder(parent, layer);
      if (layer.GetName() != "layer") continue;
      for (const JOV_XmlNode element : layer.GetChild("objects").GetChildren()) {
        // A group that names nobody is read like any other object, with whatever it holds itself.
        // A group_path that names nobody is left out.
        const bool namesMembers = element.GetChild("obj") || element.GetChild("obj_group");
        if (IsGroupRecord(element) && namesMembers)
          AddGroup(parent, element, layer);
        else if (element.GetName() != "group_path")
          AddObject(parent, element, layer);
      }
    }
  }

  void ReadFolder(size_t parent, const JOV_XmlNode& layer) {
    // The index is kept for the whole folder, since each object added below may move the table.
    const size_t folder = Add(parent, {std::make_unique<JOV_VektObjectGroupFolder>(), layer});
    for (const JOV_XmlNode element : layer.GetChild("objects").GetChildren()) {
      m_vEntries[folder].isAroundGroup |= IsGroupRecord(element);
      // A group takes the attributes of the folder that shows it. Other objects get none, as those
      // belong to the folder.
      IsGroupRecord(element) ? AddGroup(folder, element, layer) : AddObject(folder, element, {});
    }
    ReadList(folder, layer.GetChild("layers"));
  }

  void Claim(size_t index, bool bInLayerOrder) {
    if (!m_vEntries[index].record) return;
    std::vector<size_t>& members = m_vEntries[index].children;
    for (const JOV_XmlNode reference : m_vEntries[index].record.GetChildren()) {
      if (reference.GetName() != "obj" && reference.GetName() != "obj_group") continue;
      const auto found = m_IndexById.find(ReadOr(reference, "id", int64_t{0}));
      // The first group to name an object gets it. A later claim, or the same id twice in one
      // group, is passed over, and so is an id that nobody has.
      if (found == m_IndexById.end() || std::exchange(m_vEntries[found->second].isMember, true))
        continue;
      // The old parent still lists the object, but AddChildren goes by this field and skips it
      // there.
      m_vEntries[found->second].parent = index;
      members.push_back(found->second);
    }
    // Indexes rise in the order of reading, so sorting them restores the order of the layers,
    // whatever order the record names them in.
    if (bInLayerOrder) std::ranges::sort(members);
  }

  void AddChildren(Object& container, size_t index, int depth) {
    // A child is taken only by its present parent, only once and only above the depth limit. One
    // that lies too deep keeps its object, and Read puts it on the page afterwards. A folder
    // around a group adds no depth, since the two usually end up as one.
    for (const size_t child : m_vEntries[index].children)
      if (m_vEntries[child].parent == index && m_vEntries[child].object && depth < kDeepest)
        container.AddChild(Build(child, depth + !m_vEntries[child].isAroundGroup));
  }

  std::unique_ptr<Object> Build(size_t index, int depth) {
    Entry& entry = m_vEntries[index];
    // Taken out before the children are built, so that a group that lies in itself finds nothing
    // here the second time and the recursion ends. The table no longer grows at this point, so the
    // reference to the entry holds.
    std::unique_ptr<Object> object = std::move(entry.object);
    AddChildren(*object, index, depth);
    // A folder is how a group shows among the layers; with nothing else in it, it is that group.
    if (entry.isAroundGroup && object->GetChildren().size() <= 1)
      return object->RemoveChild(object->GetChild(0));
    if (entry.layer) ApplyLayerAttributes(*object, entry.layer);
    if (entry.record) {
      m_format.AttachText(*object, entry.record);
      m_format.ReadTransform(*object, entry.record);
    }
    return object;
  }

  JOV_VektDravoV2& m_format;
  // Starts with one entry that has no object: index 0 stands for the page's root, which is also
  // the default parent.
  std::vector<Entry> m_vEntries{1};
  std::unordered_map<int64_t, size_t> m_IndexById;  // by the ids in the file
};

JOV_XmlNode JOV_VektDravoV2::FindBody(const JOV_XmlNode& root) const {
  // The version's own body comes first, and the general name is tried only without it.
  const JOV_XmlNode body = root.GetChild(GetBodyName());
  return body ? body : root.GetChild("vekt_data");
}

double JOV_VektDravoV2::GetShadowScale(const Object& object) const {
  return object.GetKind() == Object::kGlyph ? 72 * 5 : 72;
}

void JOV_VektDravoV2::WriteNotes(const JOV_VektProjectInfo& info, JOV_XmlWriter& writer) {
  (writer << "<project_notes").Attribute("title", info.title).Attribute("author", info.author);
  writer.Attribute("email", info.email).Attribute("website", info.website);
  writer.Attribute("notes", info.notes) << " />\n";
}

void JOV_VektDravoV2::ReadDocumentData(JOV_VektData& data, const JOV_XmlNode& element) {
  if (element.GetName() == GetBodyName()) {
    const std::string_view size = element.FindAttribute("mat_size");
    // "24x12" gives 24 by 12 and "12x12" gives 12 by 12. Anything else, a missing size included,
    // gives 12 by 6. A body of the general name skips this.
    data.SetMatSize(size == "24x12" ? 24 : 12, size == "24x12" || size == "12x12" ? 12 : 6);
    data.SetOrientation(JOV_VektData::kHorizontal, false);
  }
  JOV_VektDravoV4::ReadDocumentData(data, element);
}

void JOV_VektDravoV2::ReadPage(JOV_VektPage& page, const JOV_XmlNode& element) {
  Layers(*this).Read(element, page.GetRoot());
  JOV_VektDravoV4::ReadPage(page, element);
}

void JOV_VektDravoV2::WritePage(const JOV_VektPage& page, JOV_XmlWriter& writer) {
  WritePageSettings(page, writer);
  WriteLayers(page.GetRoot(), 0, writer);
  writer << "</page>\n";
}

void JOV_VektDravoV2::WriteLayers(const Object& parent, int depth, JOV_XmlWriter& writer) {
  // Returns before the list is opened, so the elements stay balanced.
  if (depth > kDeepest) return NoteOverflow();
  writer << "<layers>\n";
  for (const auto& child : parent.GetChildren()) {
    if (!IsWritten(*child)) continue;
    const char* name = IsFolder(*child) ? "layer_folder" : "layer";
    (writer << '<' << name)
        .Attribute("id", child->GetObjectId())
        .Attribute("name", child->GetName());
    writer.Attribute("color", child->GetLayerColor().GetPacked()).Attribute("selected", false);
    writer.Attribute("visible", IsShown(*child)).Attribute("locked", child->IsLocked());
    writer.Attribute("expanded", child->IsExpanded()) << " >\n<objects>\n";
    // A folder that is a real group, or that lies in one, gets a record with ids. A mere layer
    // folder leaves its objects empty, and its contents follow only as layers below.
    if (!IsFolder(*child))
      WriteObject(*child, writer);
    else if (!child->IsLayer() || IsInGroup(*child))
      WriteGroupRecord(*child, false, writer);
    writer << "</objects>\n";
    if (IsFolder(*child)) WriteLayers(*child, depth + 1, writer);
    writer << "</" << name << ">\n";
  }
  writer << "</layers>\n";
}

void JOV_VektDravoV2::WriteObject(const Object& object, JOV_XmlWriter& writer) {
  if (!IsFolder(object)) return JOV_VektDravoV4::WriteObject(object, writer);
  // A group_path names its members even where other groups are written in full.
  WriteGroupRecord(object, context.membersInFull && object.GetKind() != Object::kGroupPath, writer);
}

void JOV_VektDravoV2::WriteGroupRecord(const Object& group, bool bInFull, JOV_XmlWriter& writer) {
  const bool isPair = group.GetKind() == Object::kGroupPath;
  const char* name = isPair ? "group_path" : "group";
  BeginObject(name, group, writer);
  if (isPair)
    if (const auto* text = static_cast<const JOV_VektObjectGroupPath&>(group).GetTextChild())
      writer.Attribute("start_length", text->GetStartOffset());
  WriteTransform(group, writer << " >\n");
  if (bInFull) WriteChildren(group, writer);
  // Leaves out the same objects as WriteLayers does, so that no id is named without a layer to go
  // with it.
  for (const auto& member : group.GetChildren())
    if (!bInFull && IsWritten(*member))
      (writer << (member->IsContainer() ? "<obj_group" : "<obj"))
              .Attribute("id", member->GetObjectId())
          << " />\n";
  writer << "</" << name << ">\n";
}

// The ids of the library's designs are counted in "z" and follow as "z1", "z2" and so on.

void JOV_VektDravoV2::WriteStyle(const Object& object, JOV_XmlWriter& writer) {
  JOV_VektDravoV4::WriteStyle(object, writer);
  const std::vector<uint32_t>& ids = object.GetZList();
  // The ids 40 and 7 become z="2", z1="40" and z2="7".
  if (!ids.empty()) writer.Attribute("z", ids.size());
  for (size_t i = 0; i < ids.size(); ++i)
    writer.Attribute(("z" + std::to_string(i + 1)).c_str(), ids[i]);
}

void JOV_VektDravoV2::ReadStyle(Object& object, const JOV_XmlNode& element) {
  JOV_VektDravoV4::ReadStyle(object, element);
  uint32_t id = 0;
  // Goes by the numbered names and not by the count in "z", so the first gap ends the list: with
  // z1 and z3 only z1 is read.
  for (int i = 1; element.GetAttribute("z" + std::to_string(i), id); ++i) object.AddZ(id);
}
