#pragma once

#include <algorithm>
#include <concepts>
#include <iterator>
#include <limits>
#include <memory>
#include <string>
#include <string_view>

#include "foundation/string.h"

class JOV_Color;
class JOV_Path;
class JOV_XmlNodeList;
struct _xmlDoc;
struct _xmlNode;

/// An element of the document that a JOV_XmlReader holds; valid as long as the reader. A
/// default-made one stands for "no element" and answers like an empty one.
class JOV_XmlNode {
 public:
  JOV_XmlNode() = default;
  explicit JOV_XmlNode(const _xmlNode* node) : m_pNode(node) {}
  explicit operator bool() const { return m_pNode != nullptr; }
  friend bool operator==(JOV_XmlNode, JOV_XmlNode) = default;

  std::string_view GetName() const;

  /// The elements directly inside: `for (JOV_XmlNode page : pages.GetChildren())`.
  JOV_XmlNodeList GetChildren() const;
  /// The first of them with this name.
  JOV_XmlNode GetChild(std::string_view name) const;

  /// The text directly inside.
  JOV_String GetValue() const;
  /// False when there is no data.
  bool GetValueBase64(std::string& bytes) const;

  /// Each of these reads an attribute. False, leaving the output as it was, when the attribute is
  /// absent, or is empty where a number or a colour is wanted. Text that is no number reads as 0.
  /// Whole numbers may begin with 0x (hexadecimal) or 0 (octal) and stop at their type's bounds.
  /// Only the word "true" is true.
  bool GetAttribute(const char* name, std::string& value) const;
  bool GetAttribute(const char* name, JOV_String& value) const;
  bool GetAttribute(const char* name, double& value) const;
  bool GetAttribute(const char* name, float& value) const;
  bool GetAttribute(const char* name, bool& value) const;
  bool GetAttribute(const char* name, long& value) const;
  bool GetAttribute(const char* name, unsigned long& value) const;
  template <std::integral T>
  requires(sizeof(T) < sizeof(long)) bool GetAttribute(const char* name, T& value) const {
    long number = 0;
    if (!GetAttribute(name, number)) return false;
    using Limits = std::numeric_limits<T>;
    value = static_cast<T>(std::clamp<long>(number, Limits::min(), Limits::max()));
    return true;
  }
  bool GetAttribute(const char* name, JOV_Color& value) const;
  /// False when there is no data.
  bool GetAttributeBase64(const char* name, std::string& bytes) const;
  /// The value in place, for long ones; null data when the attribute is absent.
  std::string_view FindAttribute(std::string_view name) const;

 private:
  const _xmlNode* m_pNode = nullptr;
};

/// The elements directly inside another.
class JOV_XmlNodeList {
 public:
  class Iterator {
   public:
    using value_type = JOV_XmlNode;
    using difference_type = std::ptrdiff_t;

    Iterator() = default;
    /// At this node, or at the first element after it.
    explicit Iterator(const _xmlNode* node) : m_pNode(node) { SkipToElement(); }
    JOV_XmlNode operator*() const { return JOV_XmlNode(m_pNode); }
    Iterator& operator++();
    Iterator operator++(int) {
      const Iterator before = *this;
      ++*this;
      return before;
    }
    friend bool operator==(Iterator, Iterator) = default;

   private:
    void SkipToElement();
    const _xmlNode* m_pNode = nullptr;
  };

  explicit JOV_XmlNodeList(const _xmlNode* first) : m_begin(first) {}
  Iterator begin() const { return m_begin; }
  Iterator end() const { return {}; }

 private:
  Iterator m_begin;
};

/// Reads a whole XML document and hands out its elements. Documents from anywhere may be tried: one
/// that is damaged, nested without end or declares entities of its own is refused, and nothing is
/// fetched for it.
class JOV_XmlReader {
 public:
  /// Both are false when there is no well-formed document.
  bool Open(const JOV_Path& path);
  bool OpenMemory(std::string_view text);

  /// The outermost element; in the program's own files it is named "xml" and wraps the rest.
  JOV_XmlNode GetRootNode() const;

 private:
  struct Free {
    void operator()(_xmlDoc* document) const;
  };
  std::unique_ptr<_xmlDoc, Free> m_pDocument;
};
