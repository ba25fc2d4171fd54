/*
 * Interprets PDF content streams. Operands collect in a list until a keyword comes, which is
 * looked up in a table that says what operands it needs and which handler runs. The handlers share
 * one Content: they change its state and its path, and give what is to be seen to the parser's
 * painter. Forms, mask groups and pattern cells go to the parser's RunForm with a state of their
 * own, so nothing they set comes back to the stream that called them.
 */
#include "formats/pdf/content.h"

#include <unordered_map>

#include <podofo/podofo.h>

#include "formats/paint/shading.h"
#include "formats/pdf/guards.h"
#include "foundation/limits.h"

using namespace PoDoFo;

namespace pdf {
namespace {

using Operands = std::span<const PdfVariant>;
using InkOf = paint::Ink paint::State::*;

// Pointers to members, so that one handler serves both the fill and the stroke variant of an
// operator.
constexpr InkOf kFill = &paint::State::fill, kStroke = &paint::State::stroke;

// What one run of a stream works on. The state has to be declared before the matrix and the clip
// below it, which are initialised from it and keep its first values while the state changes.
struct Content {
  JOV_PDFParser& parser;
  std::shared_ptr<const Resources> resources;
  State state;
  const Matrix3x3 base = state.matrix;  // patterns lie in it
  // RemoveMask stops here, so a stream can't take off a mask that was set around it.
  const std::shared_ptr<const paint::Clip> outerClip = state.clip;
  std::vector<State> saved;
  paint::Path path;
  // Set by W or W*, and used by the next operator that ends the path.
  std::optional<ObjectFillRule> clipRule;
  PdfDictionary inlineImage;
  bool clipsToText = false;
  size_t marks = 0;           // of content, that have begun and not ended
  size_t hidingMark = 0;      // which of them is a layer that is off, from 1
  bool mayBeUnknown = false;  // the file says that operators can be done without

  paint::Point ToPage(Operands a, size_t index) const {
    // Points are mapped as they are added, so a later cm doesn't move the part of a path that is
    // there already.
    return state.matrix.Map({a[index].GetReal(), a[index + 1].GetReal()});
  }
  Value ToValue(const PdfVariant& operand) const { return parser.m_document.ToValue(operand); }
  Value Find(const char* category, const PdfVariant& name) const {
    return resources->Find(category, name.GetName().GetName());
  }
  void NoteGap(ImportGaps gap) { parser.NoteGap(gap); }
};

bool IsNumber(const PdfVariant& operand) { return operand.IsNumber() || operand.IsReal(); }

paint::Numbers ToNumbers(Operands operands) {
  paint::Numbers numbers;
  for (const PdfVariant& operand : operands)
    if (IsNumber(operand)) numbers.push_back(operand.GetReal());
  return numbers;
}

Matrix3x3 ToMatrix(Operands operands) {
  // The operator table has checked that there are six numbers; with fewer, the indices below would
  // run past the end.
  const paint::Numbers m = ToNumbers(operands);
  return Matrix3x3::Affine(m[0], m[1], m[2], m[3], m[4], m[5]);
}

// The limits come before the cast, since converting a double outside the range of an int is
// undefined.
int ToInt(const PdfVariant& number) { return int(paint::Within(number.GetReal(), -1e9, 1e9)); }

// Marked content

void BeginMark(Content& c, const Value& layer) {
  // Counted for visible content too, so that each end finds its own beginning. Inside a hidden
  // mark, further layers change nothing.
  ++c.marks;
  if (c.hidingMark || !c.parser.m_layers.IsOff(layer)) return;
  c.hidingMark = c.marks;
  c.parser.m_painter.BeginHidden(Layers::GetName(layer));
}

void EndMark(Content& c) {
  // Compares the count from before the decrement. With layer 2 off and 3 marks open, the first end
  // compares 3 and goes on hiding; the second compares 2 and stops it. An end without a beginning
  // is ignored.
  if (c.marks == 0 || c.marks-- != c.hidingMark) return;
  c.hidingMark = 0;
  c.parser.m_painter.EndHidden();
}

void EndMarkedContent(Content& c, Operands) {
  c.parser.m_painter.SetLineType({});
  EndMark(c);
}

void BeginMarkedContent(Content& c, Operands a) {
  if (a.size() == 1 && a[0].IsName()) c.parser.m_painter.SetLineType(a[0].GetName().GetName());
  const bool isLayer =
      a.size() == 2 && a[0].IsName() && a[0].GetName().GetName() == "OC" && a[1].IsName();
  // Other marks pass a null value, and so count without naming a layer.
  BeginMark(c, isLayer ? c.Find("Properties", a[1]) : Value());
}

// Painting

enum Painting { kFills = 1, kEvenOdd = 2, kStrokes = 4, kCloses = 8 };

template <int nPainting>
void Paint(Content& c, Operands) {
  // The order matters: the stroke lies over the fill, and a pending clip takes in the same path
  // but holds only for what is painted later. The path can be cleared after that. With no flags,
  // as for n, only the clip remains.
  if (nPainting & kCloses) c.path.Close();
  if (nPainting & kFills)
    c.parser.m_painter.Fill(
        c.path, nPainting & kEvenOdd ? ObjectFillRule::kEvenOdd : ObjectFillRule::kWinding,
        c.state);
  if (nPainting & kStrokes) c.parser.m_painter.Stroke(c.path, c.state);
  if (c.clipRule) c.state.AddClip({.path = c.path, .rule = *c.clipRule});
  c.clipRule.reset();
  c.path.Clear();
}

void PaintPicture(Content& c, const Value& image, const std::string* inlineData = nullptr) {
  if (!c.parser.m_bWithPictures) return;
  const auto& [rows, share] =
      c.parser.GetPicture(image, *c.resources, c.state.fill.color, inlineData);
  // A picture fills the unit square with its first row on top, so y is turned over: row position y
  // lands at 1 - share * y. With a share of 0.5 it covers the upper half, from 1 down to 0.5.
  c.parser.m_painter.Picture(rows, Matrix3x3::Affine(1, 0, 0, -share, 0, 1) * c.state.matrix,
                             c.state);
}

State EnterForm(const Value& form, State state) {
  // The matrix comes first, as the box is given in the form's own coordinates. The state is a
  // copy, so the caller's stays as it was.
  state.matrix = form.Get("Matrix").GetMatrix() * state.matrix;
  state.ClipToBox(form.Get("BBox").GetNumbers());
  // A group is see-through as a whole; the nearest that objects have is that each of them is.
  if (form.Get("Group")) state.groupAlpha = state.stroke.alpha = state.fill.alpha;
  return state;
}

void PaintObject(Content& c, Operands a) {
  const Value object = c.Find("XObject", a[0]);
  const std::string kind = object.Get("Subtype").GetName();
  // The object's own layer counts as a mark around it, which is ended below whatever the kind was.
  BeginMark(c, object.Get("OC"));
  if (kind == "Image")
    PaintPicture(c, object);
  else if (kind == "Form")
    c.parser.RunForm(object, EnterForm(object, c.state), c.resources);
  else if (kind != "PS")
    c.NoteGap(kGapParts);
  EndMark(c);
}

std::optional<JOV_VektGradient> ReadShading(Content& c, const Value& shading) {
  const auto gradient =
      paint::ReadShading(shading, c.parser.GetColorSpace(shading.Get("ColorSpace"), *c.resources));
  if (!gradient) c.NoteGap(kGapLooks);
  return gradient;
}

void Shade(Content& c, Operands a) {
  const Value shading = c.Find("Shading", a[0]);
  const auto gradient = ReadShading(c, shading);
  // The gradient is handed on even if there is none; the gap has been noted by then.
  c.parser.m_painter.Shade(gradient, shading.Get("BBox").GetNumbers(), c.parser.m_page, c.state);
}

void BeginInlineData(Content& c, Operands a) {
  static const std::map<std::string, const char*> kLongNames = {
      {"W", "Width"},  {"H", "Height"}, {"BPC", "BitsPerComponent"}, {"CS", "ColorSpace"},
      {"D", "Decode"}, {"F", "Filter"}, {"DP", "DecodeParms"},       {"IM", "ImageMask"}};
  c.inlineImage.Clear();
  // Keys and values alternate. Short keys get their long names, so that the picture can be read
  // like one from the resources; a key without a value is dropped, and the first key that is no
  // name ends the loop.
  for (size_t i = 0; i + 1 < a.size() && a[i].IsName(); i += 2) {
    const auto known = kLongNames.find(a[i].GetName().GetName());
    c.inlineImage.AddKey(known == kLongNames.end() ? a[i].GetName() : known->second, a[i + 1]);
  }
}

// Colours

void SetColor(Content& c, InkOf ink, const paint::SharedColorSpace& space,
              const paint::Numbers& color) {
  // Without a space the ink keeps the colour it had.
  if (!space) return c.NoteGap(kGapLooks);
  (c.state.*ink).SetColor(space, color);
  // Under an alpha mask, white stands for what is covered, whatever colour the file asks for.
  if (c.state.isAlphaMask) (c.state.*ink).color = {1, 1, 1};
}

template <InkOf ink>
void SetDeviceColor(Content& c, Operands a) {
  // The number of operands picks the space: 1 for gray, 3 for RGB, 4 for CMYK.
  SetColor(c, ink, paint::GetDeviceColorSpace(a.size()), ToNumbers(a));
}

template <InkOf ink>
void SetColorSpace(Content& c, Operands a) {
  const paint::SharedColorSpace space = c.parser.GetColorSpace(c.ToValue(a[0]), *c.resources);
  // A space that can't be read is passed on as null, and SetColor notes the gap.
  SetColor(c, ink, space, space ? space->GetFirstColor() : paint::Numbers());
}

void SetPattern(Content& c, paint::Ink& ink, const Value& pattern) {
  // A pattern hangs on the matrix that the stream began with, not on the current one, so a cm
  // between two fills doesn't shift its tiles.
  ink.patternMatrix = pattern.Get("Matrix").GetMatrix() * c.base;
  if (!pattern.Get("Shading")) {
    // The function keeps copies of the pattern and the resources, as it can run after this
    // operator is done. The parser is only referred to and has to outlive it.
    ink.tiling = std::make_shared<paint::Tiling>(paint::Tiling::Read(
        pattern, [&parser = c.parser, pattern, resources = c.resources](const paint::State& cell) {
          parser.RunForm(pattern, {cell}, resources);
        }));
  } else if (const auto gradient = ReadShading(c, pattern.Get("Shading"))) {
    ink.gradient = std::make_shared<JOV_VektGradient>(*gradient);
  } else {
    ink.color = paint::kUnknownPaint;
  }
}

template <InkOf ink>
void SetAnyColor(Content& c, Operands a) {
  // The space is copied first, because SetColor takes it by reference and changes the very ink it
  // comes from.
  SetColor(c, ink, paint::SharedColorSpace((c.state.*ink).space), ToNumbers(a));
  if (!a.empty() && a.back().IsName()) SetPattern(c, c.state.*ink, c.Find("Pattern", a.back()));
}

// The state

void Save(Content& c, Operands) {
  // Each level holds a whole copy of the state, so endless nesting ends the page.
  if (c.saved.size() >= limits::kNesting * 16) throw Halt();
  c.saved.push_back(c.state);
}

void Restore(Content& c, Operands) {
  // A Q without its q changes nothing.
  if (c.saved.empty()) return;
  c.state = std::move(c.saved.back());
  c.saved.pop_back();
}

void SetDashes(Content& c, const Value& lengths) {
  constexpr size_t kMost = 32;
  c.state.dashes = lengths.GetNumbers();
  c.state.dashes.resize(std::min(c.state.dashes.size(), kMost));
}

// A new mask takes the place of the old one; the clips that came after that stay.
void RemoveMask(Content& c) {
  // Gathers the clips inside the mask, innermost first, and puts them back from the other end.
  // With A, mask, B and C from the outside in, it holds C, B; the state goes back to A, then gets
  // B and C again. If no mask is found, nothing changes.
  std::vector<std::shared_ptr<const paint::Clip>> inner;
  for (auto clip = c.state.clip; clip && clip != c.outerClip; clip = clip->outer) {
    if (clip->paintMask) {
      c.state.clip = clip->outer;
      for (; !inner.empty(); inner.pop_back()) c.state.AddClip(*inner.back());
      return;
    }
    inner.push_back(clip);
  }
}

/// Nothing for black, which a mask is anyway.
std::optional<paint::Rgb> ReadBackdrop(Content& c, const Value& mask) {
  const paint::Numbers color = mask.Get("BC").GetNumbers();
  auto space = c.parser.GetColorSpace(mask.Get("G").Get("Group").Get("CS"), *c.resources);
  // If the group names no space, or one with another number of components, the length of the
  // colour decides.
  if (!space || space->components != color.size()) space = paint::GetDeviceColorSpace(color.size());
  const paint::Rgb rgb = space ? space->ToRgb(color) : paint::Rgb();
  constexpr double kBlack = 0.01;
  return rgb.red + rgb.green + rgb.blue > kBlack ? std::optional(rgb) : std::nullopt;
}

void SetMask(Content& c, const Value& mask) {
  // Comes before the check for a form, so a mask of None still removes the old one.
  RemoveMask(c);
  const Value form = mask.Get("G");
  if (!form) return;
  // Only the matrix is taken over, as it is when the mask is set; a later cm doesn't move the
  // mask. Colours, line styles and clips start afresh.
  State state{{.matrix = c.state.matrix}};
  state.isAlphaMask = mask.Get("S").GetName() == "Alpha";
  if (state.isAlphaMask) state.fill.color = state.stroke.color = {1, 1, 1};
  // A function has this key, while a name such as Identity has not and needs no mapping.
  const bool isMapped = bool(mask.Get("TR").Get("FunctionType"));
  state.hasWhitePictures = state.isAlphaMask || isMapped;
  // The form is kept and run when the mask is painted, so the gap for a mapping is noted then and
  // not here.
  const auto paintMask = [&parser = c.parser, form, state, resources = c.resources, isMapped] {
    if (isMapped) parser.NoteGap(kGapLooks);
    parser.RunForm(form, EnterForm(form, state), resources);
  };
  c.state.AddClip({.paintMask = paintMask,
                   .backdrop = state.isAlphaMask ? std::nullopt : ReadBackdrop(c, mask)});
}

void ApplyExtGState(Content& c, Operands a) {
  constexpr std::string_view kBlendModes[] = {"Normal",    "Multiply",  "Screen",     "Overlay",
                                              "Darken",    "Lighten",   "ColorDodge", "ColorBurn",
                                              "HardLight", "SoftLight", "Difference", "Exclusion"};
  const Value values = c.Find("ExtGState", a[0]);
  State& state = c.state;
  // A key that is missing falls back to the current value, so a dictionary changes only what it
  // names.
  state.lineWidth = values.Get("LW").GetNumber(state.lineWidth);
  state.lineCap = values.Get("LC").GetInt(state.lineCap);
  state.lineJoin = values.Get("LJ").GetInt(state.lineJoin);
  state.miterLimit = values.Get("ML").GetNumber(state.miterLimit);
  // The entry is an array of the lengths and the phase, hence the first item.
  if (values.Get("D")) SetDashes(c, values.Get("D").At(0));
  // The opacity is multiplied by that of the groups around: 0.5 inside a group of 0.5 gives 0.25.
  // Setting it alone would make the form's content too solid.
  for (const auto& [key, ink] : {std::pair("ca", kFill), {"CA", kStroke}})
    if (values.Get(key))
      (state.*ink).alpha = state.groupAlpha * paint::Within(values.Get(key).GetNumber(1), 0, 1);
  const std::string name = values.Get("BM").GetName();
  // The position in the list becomes the enum's value, so both have to stay in the same order.
  if (const auto* mode = std::ranges::find(kBlendModes, name); mode != std::end(kBlendModes))
    state.blendMode = BlendMode(mode - kBlendModes);
  // Objects keep their mode, but are drawn as in the first.
  if (!values || (!name.empty() && name != kBlendModes[0] && name != "Compatible"))
    c.NoteGap(kGapLooks);
  if (values.Get("SMask")) SetMask(c, values.Get("SMask"));
}

// Text

using TextObject = JOV_PDFParser_TextObject;

template <double TextObject::*member, int nDivisor = 1>
void SetTextValue(Content& c, Operands a) {
  // Tz gives a percentage, so its divisor of 100 turns 80 into 0.8.
  c.state.text.*member = a[0].GetReal() / nDivisor;
}

void SetFont(Content& c, Operands a) {
  c.state.text.m_Font = c.Find("Font", a[0]);
  c.state.text.m_dFontSize = a[1].GetReal();
}

template <bool bSetsLeading>
void MoveLine(Content& c, Operands a) {
  c.state.text.MoveLine(a[0].GetReal(), a[1].GetReal());
  // TD takes the leading from its own step: a move by -14 sets a leading of 14.
  if (bSetsLeading) c.state.text.m_dLeading = -a[1].GetReal();
}

void ShowText(Content& c, Operands a) {
  const Value text = c.ToValue(a.back());
  // Serves Tj and TJ alike: a string gives its bytes here and has no items, an array gives those
  // of its items in the loop.
  std::string codes = text.GetBytes();
  for (size_t i = 0; i < text.GetSize(); ++i) codes += text.At(i).GetBytes();
  c.parser.ShowText(c.state.text, codes);
  constexpr int kFirstClipping = 4;
  // Modes from 4 on add the letters to the clip. The flag stays set until ET, even if a later text
  // in the same object is shown in another mode.
  c.clipsToText |= c.state.text.m_nRenderMode >= kFirstClipping;
}

// What is seen only through letters is left out with them.
void EndText(Content& c, Operands) {
  // The exchange also resets the flag, so the next text object starts without it.
  if (std::exchange(c.clipsToText, false)) c.state.AddClip({});
}

/// Before the text may come the spacing of its words and characters.
void ShowLine(Content& c, Operands a) {
  // Three operands mean the double quote operator; the single quote has one. The spacings stay in
  // force for later text, and ShowText takes the last operand in either case.
  if (a.size() == 3) c.state.text.m_dWordSpacing = a[0].GetReal();
  if (a.size() == 3) c.state.text.m_dCharSpacing = a[1].GetReal();
  c.state.text.NextLine();
  ShowText(c, a);
}

/// The operands are the last ones given: n a number, / a name, x anything; or * for all there are.
struct Operator {
  std::string_view operands;
  void (*run)(Content& c, Operands a) = nullptr;  // none for what shows in no object
};

// An empty entry is an operator that is known and passed over without a gap. BI is one of them,
// but as a keyword it still clears the operands, so that ID finds just the entries of its picture.
const std::unordered_map<std::string_view, Operator> kOperators = {
    {"m", {"nn", [](Content& c, Operands a) { c.path.MoveTo(c.ToPage(a, 0)); }}},
    {"l", {"nn", [](Content& c, Operands a) { c.path.LineTo(c.ToPage(a, 0)); }}},
    {"c",
     {"nnnnnn",
      [](Content& c, Operands a) {
        c.path.CurveTo(c.ToPage(a, 0), c.ToPage(a, 2), c.ToPage(a, 4));
      }}},
    {"v",
     {"nnnn",
      [](Content& c, Operands a) {
        // The current point is the first control point here. Without one, the given control point
        // takes its place.
        c.path.CurveTo(c.path.GetCurrentPoint().value_or(c.ToPage(a, 0)), c.ToPage(a, 0),
                       c.ToPage(a, 2));
      }}},
    {"y",
     {"nnnn", [](Content& c,
                 Operands a) { c.path.CurveTo(c.ToPage(a, 0), c.ToPage(a, 2), c.ToPage(a, 2)); }}},
    {"re",
     {"nnnn",
      [](Content& c, Operands a) {
        // The sides are lengths and not points, so the numbers go in unmapped along with the
        // matrix.
        c.path.AddRect(a[0].GetReal(), a[1].GetReal(), a[2].GetReal(), a[3].GetReal(),
                       c.state.matrix);
      }}},
    {"h", {"", [](Content& c, Operands a) { c.path.Close(); }}},
    {"n", {"", Paint<0>}},
    {"S", {"", Paint<kStrokes>}},
    {"s", {"", Paint<kStrokes | kCloses>}},
    {"f", {"", Paint<kFills>}},
    {"F", {"", Paint<kFills>}},
    {"f*", {"", Paint<kFills | kEvenOdd>}},
    {"B", {"", Paint<kFills | kStrokes>}},
    {"B*", {"", Paint<kFills | kStrokes | kEvenOdd>}},
    {"b", {"", Paint<kFills | kStrokes | kCloses>}},
    {"b*", {"", Paint<kFills | kStrokes | kEvenOdd | kCloses>}},
    {"W", {"", [](Content& c, Operands a) { c.clipRule = ObjectFillRule::kWinding; }}},
    {"W*", {"", [](Content& c, Operands a) { c.clipRule = ObjectFillRule::kEvenOdd; }}},
    {"sh", {"/", Shade}},
    {"Do", {"/", PaintObject}},
    {"ID", {"*", BeginInlineData}},

    {"g", {"n", SetDeviceColor<kFill>}},
    {"G", {"n", SetDeviceColor<kStroke>}},
    {"rg", {"nnn", SetDeviceColor<kFill>}},
    {"RG", {"nnn", SetDeviceColor<kStroke>}},
    {"k", {"nnnn", SetDeviceColor<kFill>}},
    {"K", {"nnnn", SetDeviceColor<kStroke>}},
    {"cs", {"/", SetColorSpace<kFill>}},
    {"CS", {"/", SetColorSpace<kStroke>}},
    {"sc", {"*", SetAnyColor<kFill>}},
    {"scn", {"*", SetAnyColor<kFill>}},
    {"SC", {"*", SetAnyColor<kStroke>}},
    {"SCN", {"*", SetAnyColor<kStroke>}},

    {"q", {"", Save}},
    {"Q", {"", Restore}},
    {"cm",
     {"nnnnnn", [](Content& c, Operands a) { c.state.matrix = ToMatrix(a) * c.state.matrix; }}},
    {"w", {"n", [](Content& c, Operands a) { c.state.lineWidth = a[0].GetReal(); }}},
    {"J", {"n", [](Content& c, Operands a) { c.state.lineCap = ToInt(a[0]); }}},
    {"j", {"n", [](Content& c, Operands a) { c.state.lineJoin = ToInt(a[0]); }}},
    {"M", {"n", [](Content& c, Operands a) { c.state.miterLimit = a[0].GetReal(); }}},
    {"d", {"xn", [](Content& c, Operands a) { SetDashes(c, c.ToValue(a[0])); }}},
    {"gs", {"/", ApplyExtGState}},

    {"BT", {"", [](Content& c, Operands a) { c.state.text.SetMatrix({}); }}},
    {"ET", {"", EndText}},
    {"Tm", {"nnnnnn", [](Content& c, Operands a) { c.state.text.SetMatrix(ToMatrix(a)); }}},
    {"Td", {"nn", MoveLine<false>}},
    {"TD", {"nn", MoveLine<true>}},
    {"T*", {"", [](Content& c, Operands a) { c.state.text.NextLine(); }}},
    {"TL", {"n", SetTextValue<&TextObject::m_dLeading>}},
    {"Tc", {"n", SetTextValue<&TextObject::m_dCharSpacing>}},
    {"Tw", {"n", SetTextValue<&TextObject::m_dWordSpacing>}},
    {"Tz", {"n", SetTextValue<&TextObject::m_dHorizontalFactor, 100>}},
    {"Tf", {"/n", SetFont}},
    {"Tr", {"n", [](Content& c, Operands a) { c.state.text.m_nRenderMode = ToInt(a[0]); }}},
    {"Tj", {"x", ShowText}},
    {"TJ", {"x", ShowText}},
    {"'", {"x", ShowLine}},
    {"\"", {"nnx", ShowLine}},

    {"BMC", {"*", BeginMarkedContent}},
    {"BDC", {"*", BeginMarkedContent}},
    {"EMC", {"", EndMarkedContent}},
    {"BX", {"", [](Content& c, Operands a) { c.mayBeUnknown = true; }}},
    {"EX", {"", [](Content& c, Operands a) { c.mayBeUnknown = false; }}},
    {"MP", {}},
    {"DP", {}},
    {"BI", {}},
    {"EI", {}},
    {"Ts", {}},
    {"d0", {}},
    {"d1", {}},
    {"ri", {}},
    {"i", {}},
};

/// False for one that is passed over.
bool RunOperator(Content& content, std::string_view keyword, Operands operands) {
  const auto found = kOperators.find(keyword);
  // Between BX and EX an unknown operator counts as handled, so no gap is noted.
  if (found == kOperators.end()) return content.mayBeUnknown;
  const auto& [wanted, run] = found->second;
  if (wanted != "*") {
    if (operands.size() < wanted.size()) return false;
    // Surplus operands in front are ignored: 5 1 0 0 rg sets the colour 1 0 0.
    operands = operands.last(wanted.size());
  }
  // For * no operand is looked at, so an empty list is fine.
  for (size_t i = 0; i < wanted.size(); ++i)
    if ((wanted[i] == 'n' && !IsNumber(operands[i])) || (wanted[i] == '/' && !operands[i].IsName()))
      return false;
  if (run) run(content, operands);
  return true;
}

}  // namespace

void RunContent(JOV_PDFParser& parser, std::string_view text, const State& state,
                std::shared_ptr<const Resources> resources) {
  constexpr size_t kMostOperands = 64;
  if (text.empty()) return;
  // Works on a copy of the state, so the caller's is untouched however the stream ends.
  Content content{parser, std::move(resources), state};
  std::vector<PdfVariant> operands;
  try {
    GuardedTokenizer tokenizer(text);
    EPdfContentsType type;
    const char* keyword = nullptr;
    // The limits are checked after each token, which lets a long stream be stopped in between.
    for (PdfVariant operand; tokenizer.ReadNext(type, keyword, operand); limits::Check()) {
      // A path grows without painting anything, so its size is checked here as well.
      if (content.path.GetNodes().size() > limits::kImportNodes / 4) throw Halt();
      if (type == ePdfContentsType_Keyword) {
        if (!RunOperator(content, keyword, operands)) content.NoteGap(kGapParts);
        // Cleared even if the operator was passed over, or its operands would be taken for those
        // of the next.
        operands.clear();
      } else if (type == ePdfContentsType_ImageData) {
        const std::string data = operand.GetRawData().data();
        // The data follows ID, whose handler has filled in the dictionary by now.
        PaintPicture(content, content.ToValue(content.inlineImage), &data);
      } else {
        // The oldest goes first, as operators read theirs from the end.
        if (operands.size() == kMostOperands) operands.erase(operands.begin());
        operands.push_back(operand);
      }
    }
  } catch (const PdfError&) {
    // What was painted before the damage stays.
    content.NoteGap(kGapDamaged);
  }
  // Operands without an operator mean that the stream broke off.
  if (!operands.empty()) content.NoteGap(kGapDamaged);
  // A layer left open would otherwise hide what is painted after this stream.
  if (content.hidingMark) parser.m_painter.EndHidden();
}

}  // namespace pdf
