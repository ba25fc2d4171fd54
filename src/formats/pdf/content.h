#pragma once

#include <map>

#include "formats/paint/painter.h"
#include "formats/paint/samples.h"
#include "formats/pdf/fonts.h"
#include "formats/pdf/layers.h"
#include "formats/pdf/objects.h"
#include "foundation/limits.h"

namespace pdf {

using paint::Value;

/// Ends a page at a limit or a cancel.
using Halt = limits::Exceeded;

/// The resources of a page, or of a form or pattern before those around it.
struct Resources {
  Value dictionary;
  std::shared_ptr<const Resources> outer;

  Value Find(const char* category, const std::string& name) const;
};

struct State : paint::State {
  double groupAlpha = 1;     // of the forms around, which are see-through as wholes
  bool isAlphaMask = false;  // only where it is painted counts, not in which colour
  JOV_PDFParser_TextObject text;
};

}  // namespace pdf

/// What the contents of one page share while they are read.
class JOV_PDFParser {
 public:
  JOV_PDFParser(const pdf::Document& document, ObjectBuilder& builder, bool bWithPictures);

  /// Throws pdf::Halt.
  void ParsePage(const paint::Value& page);
  /// Runs a form, a mask or a pattern's cell, in a state of its own.
  void RunForm(const paint::Value& form, pdf::State state,
               std::shared_ptr<const pdf::Resources> outer);
  /// Null for what can't be read.
  paint::SharedColorSpace GetColorSpace(const paint::Value& value, const pdf::Resources& resources);
  struct Picture {
    std::shared_ptr<const JOV_VektPicture> rows;  // null for what can't be decoded
    double share = 1;                             // of its height, which may be cut off
  };
  /// A stencil is painted in the colour.
  Picture GetPicture(const paint::Value& image, const pdf::Resources& resources, paint::Rgb color,
                     const std::string* inlineData = nullptr);
  /// Text is left out; where there is some to be seen, the user is told.
  void ShowText(const JOV_PDFParser_TextObject& text, std::string_view codes);
  void NoteGap(ImportGaps gap) { m_painter.GetBuilder().NoteGap(gap); }

  const pdf::Document& m_document;
  const pdf::Layers m_layers;
  paint::Painter m_painter;
  paint::Path m_page;
  const bool m_bWithPictures;
  /// Gets every text that is shown, with what it says.
  std::function<void(const JOV_PDFParser_TextObject&, const JOV_PDFParser_Font&,
                     const std::u32string&)>
      m_OnText;

 private:
  paint::Rows ReadImage(const paint::Value& image, paint::SharedColorSpace space,
                        const std::string* inlineData);
  Picture MakePicture(paint::Rows rows);

  // What is used many times is read once.
  std::map<const void*, std::string> m_forms;
  std::map<const void*, paint::SharedColorSpace> m_spaces;
  std::map<const void*, Picture> m_pictures;
  std::map<const void*, JOV_PDFParser_Font> m_fonts;
  std::vector<const void*> m_vRunning;  // forms
  bool m_bHasText = false;
};

namespace pdf {

/// Runs one stream of contents. An operator whose operands don't fit is passed over, as a gap.
void RunContent(JOV_PDFParser& parser, std::string_view content, const State& state,
                std::shared_ptr<const Resources> resources);

}  // namespace pdf
