#include "cutting/connection/connection_settings.h"

#include <algorithm>

#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"

namespace {

constexpr const char* kTypeWords[] = {"usb",      "serial",   "bluetooth", "parallel",    "printer",
                                      "localnet", "airprint", "tcp",       "bluetoothle", "file"};

}  // namespace

const char* GetConnectionTypeWord(ConnectionType type) {
  const size_t index = static_cast<size_t>(type);
  return kTypeWords[index < std::size(kTypeWords) ? index : 0];
}

bool ReadConnectionTypeWord(std::string_view word, ConnectionType& type) {
  const auto found = std::ranges::find(kTypeWords, word);
  if (found == std::end(kTypeWords)) return false;
  type = static_cast<ConnectionType>(found - kTypeWords);
  return true;
}

void JOV_VektDevicePort::Clear(ConnectionType type) {
  *this = {.nType = type == ConnectionType::kNone ? nType : type};
}

void JOV_VektDevicePort::WriteXml(JOV_XmlWriter& writer) const {
  writer << "<devport";
  writer.Attribute("t", GetConnectionTypeWord(nType)).Attribute("p", nNumber);
  writer.Attribute("path", sPath).Attribute("n", sName) << " />\n";
}

void JOV_VektDevicePort::ReadXml(const JOV_XmlNode& element) {
  ReadConnectionTypeWord(element.FindAttribute("t"), nType);
  element.GetAttribute("p", nNumber);
  element.GetAttribute("path", sPath);
  element.GetAttribute("n", sName);
}

bool AddDevicePortUnique(JOV_VektDevicePortList& list, const JOV_VektDevicePort& port) {
  if (std::ranges::find(list, port) != list.end()) return false;
  list.push_back(port);
  return true;
}
