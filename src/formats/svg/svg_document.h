#pragma once

#include <deque>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "formats/import_result.h"
#include "formats/svg/svg_style_sheet.h"
#include "foundation/xml/xml_stream_reader.h"

/// An element as it stands in the file. Names of SVG's own come without their prefix.
struct SvgElement : XmlStartTag {
  const SvgElement* parent = nullptr;
  std::vector<const SvgElement*> children;
  bool hasText = false;  // more than white space, here or below

  /// What "href" says, or else "xlink:href".
  std::string_view GetHref() const;
};

/// An SVG file as a tree, with its ids and its style rules.
class SvgDocument : private StreamXmlParser::Handler {
 public:
  /// Plain or compressed. With kDamaged the elements before the damage are there, if any.
  ImportFailure ParseBuffer(std::string_view bytes);

  /// The outermost "svg"; null without one.
  const SvgElement* GetRoot() const { return m_elements.empty() ? nullptr : &m_elements.front(); }
  /// The first element with the id of "#id" or "url(#id)"; null for anything else.
  const SvgElement* Find(std::string_view reference) const;
  bool HasTextAlong(const SvgElement& element) const {
    return m_textPaths.contains("#" + std::string(element.FindAttribute("id")));
  }
  const JOV_SvgStyleSheet& GetStyleSheet() const { return m_styleSheet; }

 private:
  using Status = StreamXmlParser::Status;
  Status OnStartElement(const XmlStartTag& tag) override;
  Status OnEndElement(std::string_view name) override;
  Status OnText(std::string_view text) override;
  Status OnStyleSheet(std::string_view text) override { return OnText(text); }

  std::deque<SvgElement> m_elements;
  std::vector<SvgElement*> m_vOpen;
  std::unordered_map<std::string_view, const SvgElement*> m_mapById;
  std::set<std::string> m_textPaths;  // references to what texts run along
  std::string m_sPrefix;              // of SVG's names, with its colon
  std::string m_sStyle;
  JOV_SvgStyleSheet m_styleSheet;
  bool m_bTooLarge = false;
};
