/*
 * Keeps pointers to cutters sorted by shown name, regardless of case, and remembers which one is
 * current. Each change of the current cutter goes through SetCurrent, also from Remove, Clear and
 * LoadFromPreferences, so the follower hears of it. A failed lookup gives null, which Add refuses
 * and SetCurrent takes as none. Loading shares the catalogue's pointers, so those cutters must
 * live as long as they are listed here.
 */
#include "cutting/models/cutter_list.h"

#include "foundation/settings.h"

namespace {

// Position 0 and "company" give "cutter0_company".
std::string GetKey(long position, const char* what) {
  return "cutter" + std::to_string(position) + '_' + what;
}

// If several cutters share the value, the first in name order is returned.
template <class Value, class Get>
JOV_VektCutter* Find(const std::vector<JOV_VektCutter*>& cutters, const Value& value, Get get) {
  const auto found = std::ranges::find(cutters, value, get);
  return found == cutters.end() ? nullptr : *found;
}

}  // namespace

JOV_VektCutter* JOV_VektCutterList::GetAt(int index) const {
  // A negative index becomes huge in the cast, so one comparison covers both ends.
  return size_t(index) < m_vCutters.size() ? m_vCutters[index] : nullptr;
}

int JOV_VektCutterList::IndexOf(const JOV_VektCutter* cutter) const {
  const auto found = std::ranges::find(m_vCutters, cutter);
  return found == m_vCutters.end() ? -1 : int(found - m_vCutters.begin());
}

JOV_VektCutter* JOV_VektCutterList::FindByCompany(const JOV_String& identifier) const {
  return Find(m_vCutters, identifier, &JOV_VektCutter::GetIdentifier);
}
JOV_VektCutter* JOV_VektCutterList::FindByCompanyKey(const JOV_String& key) const {
  return Find(m_vCutters, key, &JOV_VektCutter::GetCompanyKey);
}
JOV_VektCutter* JOV_VektCutterList::FindByTypeId(int typeId) const {
  return Find(m_vCutters, typeId, &JOV_VektCutter::GetTypeId);
}

bool JOV_VektCutterList::SetCurrent(JOV_VektCutter* cutter) {
  if (cutter && IndexOf(cutter) < 0) return false;
  m_pCurrent = cutter;
  // Called after m_pCurrent is set, so a follower that asks the list gets the new cutter.
  if (m_pFollower) m_pFollower(cutter);
  return true;
}

bool JOV_VektCutterList::Add(JOV_VektCutter* cutter) {
  if (!cutter || IndexOf(cutter) >= 0) return false;
  // The new cutter goes before the first name that is greater, or at the end. Those with equal
  // names stay in the order they were added.
  const auto place = std::ranges::find_if(m_vCutters, [&](const JOV_VektCutter* other) {
    return StringCompareNoCase(other->GetCompanyName(), cutter->GetCompanyName()) > 0;
  });
  m_vCutters.insert(place, cutter);
  return true;
}

bool JOV_VektCutterList::Remove(const JOV_VektCutter* cutter) {
  if (!std::erase(m_vCutters, cutter)) return false;
  // The cutter is already erased, so GetAt(0) can't return it, and gives null once the list is
  // empty.
  if (m_pCurrent == cutter) SetCurrent(GetAt(0));
  return true;
}

void JOV_VektCutterList::Clear() {
  // This comes before the clearing, so the current cutter is never one that has left the list.
  SetCurrent(nullptr);
  m_vCutters.clear();
}

void JOV_VektCutterList::SetRegMarkMarginsOfAll(const JOV_Rect<double>& inches) {
  for (JOV_VektCutter* cutter : m_vCutters)
    if (JOV_VektRegMarks* marks = cutter->GetRegMarks()) marks->SetMargins(inches);
}

void JOV_VektCutterList::SaveToPreferences(JOV_Settings& store) const {
  // Keys from a longer list saved earlier stay in the store, but this count keeps them from being
  // read.
  store.SetLong("total_cutters", std::ssize(m_vCutters));
  for (long i = 0; i < std::ssize(m_vCutters); ++i) {
    store.SetString(GetKey(i, "company").c_str(), m_vCutters[i]->GetIdentifier());
    store.SetString(GetKey(i, "model").c_str(), m_vCutters[i]->GetSettings().GetName());
  }
  if (m_pCurrent)
    store.SetString("cutter_current", m_pCurrent->GetIdentifier());
  else
    store.Remove("cutter_current");
}

void JOV_VektCutterList::LoadFromPreferences(const JOV_Settings& store,
                                             const JOV_VektCutterList& catalogue) {
  // Bounds the loop if the stored count is absurd; a negative count adds nothing.
  constexpr long kMostCutters = 1000;
  long count = 0;
  store.GetLong("total_cutters", count);
  for (long i = 0; i < std::min(count, kMostCutters); ++i)
    if (JOV_String identifier; store.GetString(GetKey(i, "company").c_str(), identifier))
      Add(catalogue.FindByCompany(identifier));
  // Looked up in this list, not in the catalogue, so it has to follow the loop. An identifier that
  // isn't listed leaves no cutter current.
  if (JOV_String identifier; store.GetString("cutter_current", identifier))
    SetCurrent(FindByCompany(identifier));
}
