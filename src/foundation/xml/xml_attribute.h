#pragma once

#include <optional>
#include <string>

/// One attribute of an element that is put together in memory. A text that is absent differs from
/// an empty one.
struct XmlAttribute {
  std::optional<std::string> name;
  std::optional<std::string> value;
  const void* owner = nullptr;  // the element that holds it

  /// It belongs to no element. Nothing for an attribute that lacks name or value.
  std::optional<XmlAttribute> Clone() const {
    return name && value ? std::optional(XmlAttribute{name, value}) : std::nullopt;
  }
  /// Whoever holds them.
  bool operator==(const XmlAttribute& other) const {
    return name == other.name && value == other.value;
  }
};
