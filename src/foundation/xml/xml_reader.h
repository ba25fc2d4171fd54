#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <string_view>

#include "foundation/string.h"
#include "foundation/xml/xml_value.h"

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
  bool GetBase64Data(std::string& bytes) const { return ReadXmlBase64(GetValue(), bytes); }

  /// Reads an attribute by the rules of xml_value.h. False, leaving the output as it was, when the
  /// attribute is absent.
  template <class T>
  bool GetAttribute(std::string_view name, T& value) const {
    const std::string_view text = FindAttribute(name);
    return text.data() && ReadXmlValue(text, value);
  }
  bool GetAttributeBase64(std::string_view name, std::string& bytes) const {
    return ReadXmlBase64(FindAttribute(name), bytes);
  }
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
  /// All are false when there is no well-formed document.
  bool Open(const JOV_Path& path);
  bool OpenMemory(std::string_view text);
  /// For a file that the program will write again. One that can't be read is kept as *.damaged.
  bool OpenOwn(const JOV_Path& path);

  /// The outermost element; in the program's own files it is named "xml" and wraps the rest.
  JOV_XmlNode GetRootNode() const;

 private:
  struct Free {
    void operator()(_xmlDoc* document) const;
  };
  std::unique_ptr<_xmlDoc, Free> m_pDocument;
};
