/*
 * Keeps pens in named sets, reads and writes the sets as XML, and finds pens by name or by nearest
 * colour. The list owns its sets and points at two of them: the default one and the one for pens
 * of projects. A pen carries the id and name of a set, which AddPen stamps on it and SetName
 * refreshes. LoadPenSets fills the shared list and supplies the folder in which SaveSet creates
 * new files.
 */
#include "document/appearance/pen_set.h"

#include <atomic>

#include "document/appearance/appearance.h"
#include "foundation/files/in_folder.h"
#include "foundation/files/path_list.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"

namespace {

// Far above the greatest real distance, 3 * 255 = 765, so that an empty set loses to one with a
// pen.
constexpr int kNoDistance = 9'999'999;
constexpr std::pair<const char*, int> kChannels[] = {{"r", 0}, {"g", 8}, {"b", 16}};

int GetChannel(const JOV_Color& color, int shift) { return int(color.GetPacked() >> shift & 0xFF); }

// Bits above the three channels don't count. Packed 0x0000FF and 0x00100A are |255 - 10| + |0 -
// 16| = 261 apart.
int GetDistance(const JOV_Color& a, const JOV_Color& b) {
  int sum = 0;
  for (const auto& [name, shift] : kChannels)
    sum += std::abs(GetChannel(a, shift) - GetChannel(b, shift));
  return sum;
}

JOV_VektPen ReadPen(const JOV_XmlNode& element) {
  JOV_VektPen pen;
  uint32_t packed = 0;
  // A channel without an attribute stays 0, and a value beyond a byte keeps its low eight bits:
  // 300 is read as 44.
  for (const auto& [name, shift] : kChannels)
    if (long value = 0; element.GetAttribute(name, value))
      packed |= uint32_t(value & 0xFF) << shift;
  pen.color = JOV_Color(packed);
  element.GetAttribute("name", pen.name);
  return pen;
}

}  // namespace

JOV_VektPenSet::JOV_VektPenSet(JOV_String name) : m_sName(std::move(name)) {
  static std::atomic<int64_t> last = 0;
  m_nId = ++last;
}

void JOV_VektPenSet::SetName(const JOV_String& name) {
  m_sName = name;
  // The pens' copies of the name must follow, because equality, and with it HasPen, compares them.
  for (JOV_VektPen& pen : m_vPens) pen.setName = name;
}

JOV_VektPen& JOV_VektPenSet::AddPen(JOV_VektPen pen) {
  pen.setId = m_nId;
  pen.setName = m_sName;
  return m_vPens.emplace_back(std::move(pen));
}

bool JOV_VektPenSet::RemovePen(int64_t id) {
  return std::erase_if(m_vPens, [id](const JOV_VektPen& pen) { return pen.id == id; });
}

const JOV_VektPen* JOV_VektPenSet::FindPen(const JOV_Color& color, const JOV_String& name) const {
  for (const JOV_VektPen& pen : m_vPens)
    if (GetDistance(pen.color, color) == 0 && pen.name == name) return &pen;
  return nullptr;
}

const JOV_VektPen* JOV_VektPenSet::FindNearestPen(const JOV_Color& color, int* distance) const {
  const auto away = [&](const JOV_VektPen& pen) { return GetDistance(pen.color, color); };
  const auto nearest = std::ranges::min_element(m_vPens, {}, away);
  // An empty set has no nearest element to dereference, so emptiness is tested first. Of pens
  // equally near, the first one wins.
  if (distance) *distance = m_vPens.empty() ? kNoDistance : away(*nearest);
  return m_vPens.empty() ? nullptr : &*nearest;
}

bool JOV_VektPenSet::IsPenNameFree(const JOV_String& name) const {
  return std::ranges::none_of(m_vPens,
                              [&](const auto& pen) { return pen.name.Equals(name, false); });
}

bool JOV_VektPenSet::LoadFile(const JOV_Path& file) {
  JOV_XmlReader reader;
  if (!reader.Open(file)) return false;
  for (const JOV_XmlNode set : reader.GetRootNode().GetChildren()) {
    if (set.GetName() != "pen_set") continue;
    // The name comes before the pens, since AddPen stamps it on them. Loading adds to what the set
    // holds, so LoadFolder starts each file with a fresh one.
    if (JOV_String name; set.GetAttribute("name", name)) SetName(name);
    set.GetAttribute("lock", m_bLocked);
    for (const JOV_XmlNode pen : set.GetChildren())
      if (pen.GetName() == "pen") AddPen(ReadPen(pen));
  }
  m_File = file;
  return true;
}

bool JOV_VektPenSet::SaveFile(const JOV_Path& file) {
  JOV_XmlWriter writer;
  if (!writer.Open(file)) return false;
  (writer << "<pen_set").Attribute("name", m_sName).Attribute("lock", m_bLocked) << " >\n";
  for (const JOV_VektPen& pen : m_vPens) {
    writer << "<pen";
    for (const auto& [name, shift] : kChannels)
      writer.Attribute(name, GetChannel(pen.color, shift));
    writer.Attribute("name", pen.name) << " />\n";
  }
  writer << "</pen_set>\n";
  // The path is remembered only after a complete write; a failed one leaves the set tied to its
  // former file.
  if (!writer.Close()) return false;
  m_File = file;
  return true;
}

JOV_VektPenSet* JOV_VektPenSetList::GetSetAt(size_t index) const {
  return index < m_vSets.size() ? m_vSets[index].get() : nullptr;
}

JOV_VektPenSet* JOV_VektPenSetList::FindSetById(int64_t id) const {
  // When nothing matches, the index equals the size and GetSetAt turns it into null.
  return GetSetAt(std::ranges::find(m_vSets, id, &JOV_VektPenSet::GetId) - m_vSets.begin());
}

bool JOV_VektPenSetList::IsSetNameFree(const JOV_String& name) const {
  return std::ranges::count(m_vSets, name, &JOV_VektPenSet::GetName) == 0;
}

JOV_VektPenSet& JOV_VektPenSetList::AddSet(JOV_VektPenSet set) {
  // Each set has its own allocation, so pointers such as m_pDefault stay good while the vector
  // grows.
  return *m_vSets.emplace_back(std::make_unique<JOV_VektPenSet>(std::move(set)));
}

bool JOV_VektPenSetList::RemoveSet(int64_t id) {
  if (!std::erase_if(m_vSets, [id](const auto& set) { return set->GetId() == id; })) return false;
  m_pDefault = GetSetAt(0);
  return true;
}

void JOV_VektPenSetList::LoadFolder(const JOV_Path& folder) {
  JOV_PathList files;
  folder.GetChildPaths(files);
  for (const JOV_Path& file : files) {
    JOV_VektPenSet read;
    if (StringCompareNoCase(file.GetExtension(), "pens") != 0 || !read.LoadFile(file)) continue;
    // The last set of that name wins, so a user's Standard takes over from the delivered one,
    // which LoadPenSets reads first.
    if (JOV_VektPenSet& set = AddSet(std::move(read)); set.GetName() == "Standard")
      m_pDefault = &set;
  }
}

bool JOV_VektPenSetList::SaveSet(JOV_VektPenSet& set) const {
  const JOV_Path file = set.GetFile();
  return set.SaveFile(file.IsEmpty() ? MakeUnusedFilePath(m_Folder, set.GetName(), "pens") : file);
}

const JOV_VektPen* JOV_VektPenSetList::FindPenInSet(const JOV_Color& color, const JOV_String& name,
                                                    const JOV_String& setName) const {
  const auto set = std::ranges::find(m_vSets, setName, &JOV_VektPenSet::GetName);
  return set == m_vSets.end() ? nullptr : (*set)->FindPen(color, name);
}

const JOV_VektPen* JOV_VektPenSetList::FindClosestPen(const JOV_Color& color, int* distance) const {
  if (m_pDefault && !m_pDefault->GetPens().empty())
    return m_pDefault->FindNearestPen(color, distance);
  const JOV_VektPen* closest = nullptr;
  int least = kNoDistance;
  for (const auto& set : m_vSets) {
    int own = 0;
    const JOV_VektPen* pen = set->FindNearestPen(color, &own);
    // Strictly less: on a tie the earlier set wins, and an empty set is never taken. Distances of
    // 9,999,999, 40 and 40 give the second set's pen.
    if (own < least) closest = pen;
    least = std::min(least, own);
  }
  if (distance) *distance = least;
  return closest;
}

bool JOV_VektPenSetList::HasPen(const JOV_VektPen& pen) const {
  return std::ranges::any_of(
      m_vSets, [&pen](const auto& set) { return std::ranges::count(set->GetPens(), pen) > 0; });
}

void JOV_VektPenSetList::AddPenToSet(const JOV_VektPen& pen) {
  if (HasPen(pen)) return;
  if (!m_pOfProjects) {
    m_pOfProjects = &AddSet(JOV_VektPenSet("<Other>"));
    m_pOfProjects->SetLocked(true);
  }
  // AddPen stamps this set's own name, so the original is put back. HasPen then recognises the pen
  // the next time, and it isn't added twice.
  m_pOfProjects->AddPen(pen).setName = pen.setName;
}

void JOV_VektPenSetList::RemoveProjectPens() {
  std::erase_if(m_vSets, [this](const auto& set) { return set.get() == m_pOfProjects; });
  // Without this reset the next AddPenToSet would write into a deleted set instead of making a new
  // one.
  m_pOfProjects = nullptr;
}

JOV_VektPenSetList& GetPenSets() {
  static JOV_VektPenSetList sets;
  return sets;
}

void LoadPenSets(const JOV_Path& usersFolder) {
  // Starting over destroys the earlier sets, so pointers into them must not be kept across this
  // call.
  JOV_VektPenSetList& sets = GetPenSets() = {};
  if (JOV_Path delivered; delivered.SetResourcePath("pens")) sets.LoadFolder(delivered);
  sets.SetFolder(usersFolder);
  sets.LoadFolder(usersFolder);
}
