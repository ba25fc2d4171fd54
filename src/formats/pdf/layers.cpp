/*
 * Gathers the layers that are off when a file is opened, and answers whether a layer, or a rule
 * over several, is hidden. The constructor fills m_off with the identities of those layers; IsOff
 * and IsShown then look them up, so a layer is known by its object and not by its name.
 */
#include "formats/pdf/layers.h"

#include <algorithm>

using paint::Value;

namespace pdf {
namespace {

/// Terms of one rule; one may hold itself.
constexpr int kMostTerms = 64;

}  // namespace

Layers::Layers(const Value& catalog) {
  const Value properties = catalog.Get("OCProperties"), usual = properties.Get("D");
  const Value off =
      usual.Get("BaseState").GetName() == "OFF" ? properties.Get("OCGs") : usual.Get("OFF");
  for (size_t i = 0; i < off.GetSize(); ++i) m_off.insert(off.At(i).GetIdentity());
  const Value on = usual.Get("BaseState").GetName() == "OFF" ? usual.Get("ON") : Value();
  for (size_t i = 0; i < on.GetSize(); ++i) m_off.erase(on.At(i).GetIdentity());
  // A missing layer has no identity. Left in the set, null would hide whatever refers to one.
  m_off.erase(nullptr);
}

bool Layers::IsShown(const Value& expression, int& room) const {
  if (expression.GetSize() == 0) return !m_off.contains(expression.GetIdentity());
  size_t shown = 0;
  // The room is shared by all depths, so a rule that holds itself ends after 64 terms in all.
  for (size_t i = 1; i < expression.GetSize() && room-- > 0; ++i)
    shown += IsShown(expression.At(i), room);
  const std::string word = expression.At(0).GetName();
  // And needs both terms of a three-entry array shown. For Or with one of two shown, false ==
  // false gives true.
  return word == "And" ? shown + 1 == expression.GetSize() : (word == "Not") == (shown == 0);
}

bool Layers::IsOff(const Value& layer) const {
  int room = kMostTerms;
  if (const Value expression = layer.Get("VE")) return !IsShown(expression, room);
  const Value members = layer.Get("OCGs") ? layer.Get("OCGs") : layer;
  const size_t count = std::clamp<size_t>(members.GetSize(), 1, kMostTerms);
  size_t off = 0;
  for (size_t i = 0; i < count; ++i)
    off += m_off.contains((members.GetSize() > 0 ? members.At(i) : members).GetIdentity());
  const std::string shownIf = layer.Get("P").GetName();
  // With one of three members off, AllOn and AllOff hide the content; AnyOff and the default show
  // it.
  return shownIf == "AllOn"    ? off > 0
         : shownIf == "AnyOff" ? off == 0
         : shownIf == "AllOff" ? off < count
                               : off == count;
}

JOV_String Layers::GetName(const Value& layer) {
  constexpr size_t kLongest = 512;
  const std::string bytes = layer.Get("Name").GetBytes().substr(0, kLongest);
  if (!bytes.starts_with("\xFE\xFF")) return JOV_String(bytes).CreateValidUtf8Copy();
  std::wstring letters;
  // The high byte comes first: 0x00 0x41 is A. An odd last byte is dropped.
  for (size_t i = 2; i + 1 < bytes.size(); i += 2)
    letters += wchar_t(uint8_t(bytes[i]) << 8 | uint8_t(bytes[i + 1]));
  return JOV_String(letters.c_str()).CreateValidUtf8Copy();
}

}  // namespace pdf
