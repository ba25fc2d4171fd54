// The attributes that the elements of all objects share.

#include <charconv>

#include "document/appearance/line_styles.h"
#include "document/objects/artwork.h"
#include "document/objects/object.h"
#include "document/objects/object_defaults.h"
#include "document/text/text_on_path.h"
#include "project/dravo.h"
#include "project/elements/values.h"

namespace {

using Object = JOV_VektObject;
using Look = JOV_VektAppearance;

// The order of these tables matters: ToWord and ReadWord get just the table and the value, so a
// word has to stand at the position that its enum value has.
constexpr std::string_view kFillTypes[] = {"none", "color", "pattern", "gradient"};
constexpr std::string_view kStrokeTypes[] = {"none", "color", "pen"};
constexpr std::string_view kCaps[] = {"b", "r", "s"};
constexpr std::string_view kJoins[] = {"m", "r", "b"};
// New words belong at the end, because WriteStyle cuts this table to its first 5, 6, 7 or 9 words,
// depending on what the written version knows.
constexpr std::string_view kCutDrawTypes[] = {"cut",          "draw",           "score",
                                              "printcut_cut", "printcut_print", "colorlayerkey_cut",
                                              "flexcut",      "flexcuttovak",   "creasing"};
constexpr std::string_view kStyles[] = {"normal", "shadow", "blackout", "shadow_blackout"};
constexpr std::string_view kShadowTypes[] = {"straight", "rounded", "pointed"};
constexpr std::string_view kRotateTypes[] = {"angle", "skew"};
constexpr std::string_view kClipTypes[] = {"n", "p", "m"};
constexpr std::string_view kFillRules[] = {"evenodd", "nonzero"};
constexpr std::string_view kBlendModes[] = {"normal",     "multiply",   "screen",      "overlay",
                                            "darken",     "lighten",    "color_dodge", "color_burn",
                                            "hard_light", "soft_light", "difference",  "exclusion"};
// Lengths of dashes and gaps take turns. ReadDash looks up a name for every entry of m_fLengths,
// so this table must not be shorter than that array.
constexpr const char* kDashLengths[] = {"stroke_d1", "stroke_g1", "stroke_d2", "stroke_g2",
                                        "stroke_d3", "stroke_g3", "stroke_d4", "stroke_g4",
                                        "stroke_d5", "stroke_g5"};
// Indexed directly by Object::ZList, so the order has to follow that enum.
constexpr const char* kZLists[] = {"z", "z2"};

/// A container has no look of its own, but its element has the attributes. Other readers hand those
/// of a text to the letters that they lay out, so it has its first letter's.
const Object& GetLookOwner(const Object& object) {
  // A text without letters stays its own owner, and GetWrittenLook then treats it like other
  // containers.
  return object.IsTextGroup() && object.GetChild(0) ? *object.GetChild(0) : object;
}

const Look& GetWrittenLook(const Object& owner) {
  // Both statics are made on the first call, so a default colour that changes later doesn't reach
  // the look that containers are written with.
  static const JOV_Color grey = JOV_VektObjectDefaults().color;
  static const Look usual{.fillColor = grey, .strokeColor = grey};
  return owner.IsContainer() ? usual : owner.GetAppearance();
}

std::string_view GetStyleWord(const Object& object) {
  ObjectStyle style = ObjectStyle::kNormal;
  // Members that differ make a group "mixed", a word that kStyles doesn't have. A text has to name
  // a real style for its letters, so it writes what GetStyle left in `style`, which starts as
  // kNormal.
  const bool isMixed = object.GetStyle(style) == Common::kMixed;
  return isMixed && !object.IsTextGroup() ? "mixed" : ToWord(style, kStyles);
}

// Members that disagree count as not welded, because the attribute can just say yes or no.
bool IsWelded(const Object& object) {
  bool weld = false;
  return object.GetWeld(weld) == Common::kSame && weld;
}

void WriteDash(const JOV_VektStrokeDash& dash, JOV_XmlWriter& writer) {
  writer.Attribute("stroke_sz", dash.m_nCount).Attribute("stroke_custom", dash.m_bCustom);
  // At least eight lengths are written, with 0 for the unused ones: a count of 3 fills stroke_d1,
  // stroke_g1 and stroke_d2, and the next five get 0. The count must not exceed the ten names.
  for (int i = 0; i < std::max(dash.m_nCount, 8); ++i)
    writer.Attribute(kDashLengths[i], i < dash.m_nCount ? dash.m_fLengths[size_t(i)] : 0);
}

/// A shape that is only printed, and in earlier files doesn't tell why.
bool MayRepeat(const Object& leaf) {
  // Writer and reader share this test. WriteOwnAttributes gives such a shape a "type_alone" even
  // if none is set, so its absence tells ReadStyle that the file doesn't record the reason.
  return leaf.GetKind() == Object::kShape && !leaf.GetAppearance().GetLineType().IsCut();
}

void WriteOwnAttributes(const Object& leaf, JOV_XmlWriter& writer) {
  const Look& look = leaf.GetAppearance();
  // The packed colour is written in any case by WriteStyle. A CMYK colour goes out a second time
  // as inks, which ReadStyle applies after the packed one, so that the inks win.
  if (look.fillColor.nColorMode == JOV_Color::kCmyk) writer.Attribute("fill_inks", look.fillColor);
  if (look.strokeColor.nColorMode == JOV_Color::kCmyk)
    writer.Attribute("stroke_inks", look.strokeColor);
  // From here on, a usual value is left out. That works because ReadStyle calls no setter for a
  // missing attribute, so these constants must match what a new object starts with.
  if (look.fillRule != ObjectFillRule::kEvenOdd)
    writer.Attribute("fill_rule", ToWord(look.fillRule, kFillRules));
  if (look.blendMode != BlendMode::kNormal)
    writer.Attribute("blend_mode", ToWord(look.blendMode, kBlendModes));
  if (look.shadowMiterLimit != 1) writer.Attribute("shadow_miter", look.shadowMiterLimit);
  if (look.typeAlone || MayRepeat(leaf))
    writer.Attribute("type_alone",
                     ToWord(look.typeAlone.value_or(look.cutDrawType), kCutDrawTypes));
}

void WriteZLists(const Object& object, JOV_XmlWriter& writer) {
  for (const Object::ZList list : {Object::kZ, Object::kZ2}) {
    std::string ids;
    // Each id is put after a space and the first space is cut off below: 4 and 9 make " 4 9" and
    // then "4 9". An empty list writes no attribute.
    for (const uint32_t id : object.GetZList(list)) ids += ' ' + std::to_string(id);
    if (!ids.empty()) writer.Attribute(kZLists[list], ids.substr(1));
  }
}

/// Hands attributes to an object's setters.
class Setter {
 public:
  // Keeps references, so the object and the element must outlive the setter.
  Setter(Object& object, const JOV_XmlNode& element) : m_Object(object), m_Element(element) {}

  template <class R, class T>
  void Value(std::string_view name, R (Object::*set)(T)) const {
    // The type to read follows from the setter's parameter, without const and reference, so that
    // there is a plain local to read into. If the attribute can't be read, the setter isn't called
    // and the object keeps its value.
    if (std::remove_cvref_t<T> value{}; m_Element.GetAttribute(name, value)) (m_Object.*set)(value);
  }
  template <class R, class T>
  void Word(std::string_view name, Words words, R (Object::*set)(T)) const {
    // T is the enum itself here, so this fits setters that take their enum by value.
    if (T value{}; ReadWord(m_Element, name, words, value)) (m_Object.*set)(value);
  }
  template <class R>
  void Color(std::string_view name, R (Object::*set)(const JOV_Color&)) const {
    if (JOV_Color color; ReadPackedColor(m_Element, name, color)) (m_Object.*set)(color);
  }

 private:
  Object& m_Object;
  const JOV_XmlNode& m_Element;
};

/// The object keeps its pen also where the user has no such pen.
void ReadPen(Object& object, const JOV_XmlNode& element) {
  JOV_Color color;
  if (!ReadPackedColor(element, "stroke_pen_color", color)) return;
  JOV_VektPen pen;
  pen.color = color;
  // A pen needs its colour and both names; with one of them missing, the object is left as it is.
  if (!element.GetAttribute("stroke_pen_name", pen.name) ||
      !element.GetAttribute("stroke_pen_set_name", pen.setName))
    return;
  // WriteStyle writes a pen whenever the look has one, even if the stroke is of another type. It
  // is taken back just for a pen stroke, so "stroke_type" must have been applied before.
  if (object.GetAppearance().strokeType == StrokeType::kPen) object.SetPen(&pen);
}

void ReadDash(Object& object, const JOV_XmlNode& element) {
  // The number merely tells whether there is a dash at all. It isn't stored in `dash`; Normalize
  // gets the lengths alone, with negative ones raised to 0.
  if (ReadOr(element, "stroke_sz", 0L) <= 0) return;
  JOV_VektStrokeDash dash;
  element.GetAttribute("stroke_custom", dash.m_bCustom);
  for (size_t i = 0; i < dash.m_fLengths.size(); ++i)
    dash.m_fLengths[i] = std::max(ReadOr(element, kDashLengths[i], 0.0), 0.0);
  dash.Normalize();
  object.SetDashSettings(&dash);
}

void ReadZLists(Object& object, const JOV_XmlNode& element) {
  constexpr int kMostIds = 10'000;
  for (const Object::ZList list : {Object::kZ, Object::kZ2}) {
    const std::string_view text = element.FindAttribute(kZLists[list]);
    const char *next = text.data(), *const end = next + text.size();
    // The limit applies to each list and bounds the work on an overlong attribute.
    for (int i = 0; i < kMostIds && next < end; ++i) {
      uint32_t id = 0;
      // The 1 steps over the space behind a number: in "4 9" the first round stops at the space
      // and the second starts at the 9. It also moves the loop on where no number could be read.
      next = std::from_chars(next, end, id).ptr + 1;
      object.AddZ(id, list);
    }
  }
}

}  // namespace

void JOV_VektDravo::WriteStyle(const Object& object, JOV_XmlWriter& writer) {
  // Identity, flags and clip come from the object itself, the look and the dash from the owner.
  // For a text with letters these are two different objects.
  const Object& owner = GetLookOwner(object);
  const Look& look = GetWrittenLook(owner);
  // Older versions have these two flags further down, so there are two places for the call, and
  // the test of kLayerState lets one of them run.
  const auto writeFlags = [&] {
    writer.Attribute("visible", object.IsVisible()).Attribute("locked", object.IsLocked());
  };
  writer.Attribute("id", object.GetObjectId())
      .Attribute("name", object.GetName())
      .Attribute("library", object.GetLabel());
  if (Has(Since::kLayerState)) {
    writer.Attribute("layer_color", object.GetLayerColor().GetPacked());
    writeFlags();
    writer.Attribute("expanded", object.IsExpanded());
  }
  const Words fillTypes = Words(kFillTypes).first(Has(Since::kGradients) ? 4 : 3);
  // Where nothing is clipped, the frame that is cut would lie over the artwork.
  const bool isBareFrame = !Has(Since::kClips) && IsInClipFrame(object);
  writer.Attribute("fill_type", ToWord(isBareFrame ? FillType::kNone : look.fillType, fillTypes))
      .Attribute("fill_color", look.fillColor.GetPacked());
  if (Has(Since::kStrokeDetails)) writer.Attribute("fill_alpha", look.fillAlpha);
  writer.Attribute("stroke_type", ToWord(look.strokeType, kStrokeTypes))
      .Attribute("stroke_color", look.GetStrokeColor().GetPacked());
  if (Has(Since::kStrokeDetails))
    writer.Attribute("stroke_alpha", look.strokeAlpha)
        .Attribute("stroke_width", look.strokeWidth)
        .Attribute("stroke_miter", look.miterLimit)
        .Attribute("stroke_cap", ToWord(look.strokeCap, kCaps))
        .Attribute("stroke_join", ToWord(look.strokeJoin, kJoins));
  if (look.pen)
    writer.Attribute("stroke_pen_color", look.pen->color.GetPacked())
        .Attribute("stroke_pen_name", look.pen->name)
        .Attribute("stroke_pen_set_name", look.pen->setName);
  // Tested from the newest feature down, so the first match gives the longest table: with kFlexCut
  // but without kCreasing it is 7 words, which ends at "flexcut".
  const size_t cutTypes = Has(Since::kCreasing)      ? 9
                          : Has(Since::kFlexCut)     ? 7
                          : Has(Since::kColorKeyCut) ? 6
                                                     : 5;
  writer.Attribute("cutdraw_type", ToWord(look.cutDrawType, Words(kCutDrawTypes).first(cutTypes)))
      .Attribute("style", GetStyleWord(object))
      .Attribute("shadow_type", ToWord(look.shadowType, kShadowTypes))
      .Attribute("shadow_size", look.shadowSize * GetShadowScale(object))
      .Attribute("keep_aspect_ratio", object.GetKeepAspectRatio())
      .Attribute("selected", object.IsSelected());
  if (!Has(Since::kLayerState)) writeFlags();
  writer.Attribute("weld", IsWelded(object));
  if (Has(Since::kToolNumbers)) writer.Attribute("tool", look.tool);
  writer.Attribute("perm_group", object.IsPermGroup())
      .Attribute("path_object", IsTextGuide(object))
      .Attribute("rotate_type", ToWord(object.GetRotateType(), kRotateTypes));
  if (const JOV_VektStrokeDash* dash = owner.GetDashSettings()) WriteDash(*dash, writer);
  // Takes the object, not the owner: a text shows its first letter's common attributes, but these
  // extra ones stay with the letters.
  if (!object.IsContainer()) WriteOwnAttributes(object, writer);
  if (Has(Since::kIdLists)) WriteZLists(object, writer);
  // The user's folders are nobody else's business, but undo brings back everything.
  if (context.pictures && object.GetKind() != Object::kCanvas && !object.GetSourcePath().IsEmpty())
    writer.Attribute("srcpath", object.GetSourcePath());
  if (Has(Since::kClips)) writer.Attribute("clip", ToWord(object.GetClipType(), kClipTypes));
}

void JOV_VektDravo::ReadStyle(Object& object, const JOV_XmlNode& element) {
  const Setter set(object, element);
  // With freshIds the object keeps the id that it already has.
  if (!context.freshIds) set.Value("id", &Object::SetObjectId);
  set.Value("name", &Object::SetName);
  set.Value("library", &Object::SetLabel);
  set.Color("layer_color", &Object::SetLayerColorRecursive);
  set.Value("visible", &Object::SetVisible);
  set.Value("locked", &Object::SetLocked);
  set.Value("expanded", &Object::SetExpanded);
  set.Value("keep_aspect_ratio", &Object::SetKeepAspectRatio);
  set.Value("perm_group", &Object::SetPermGroup);
  set.Word("rotate_type", kRotateTypes, &Object::SetRotateType);
  set.Word("clip", kClipTypes, &Object::SetClipType);
  if (std::string path; element.GetAttribute("srcpath", path)) object.SetSourcePath(path);
  // What follows was written for a container just to suit other readers. Its children bring their
  // own values, so nothing of it is applied.
  if (object.IsContainer()) return;

  set.Word("fill_type", kFillTypes, &Object::SetFillType);
  set.Color("fill_color", &Object::SetFillColor);
  set.Value("fill_inks", &Object::SetFillColor);
  set.Value("fill_alpha", &Object::SetFillAlpha);
  set.Word("fill_rule", kFillRules, &Object::SetFillRule);
  set.Word("stroke_type", kStrokeTypes, &Object::SetStrokeType);
  set.Color("stroke_color", &Object::SetStrokeColor);
  set.Value("stroke_inks", &Object::SetStrokeColor);
  set.Value("stroke_alpha", &Object::SetStrokeAlpha);
  set.Value("stroke_width", &Object::SetStrokeWidth);
  set.Value("stroke_miter", &Object::SetMiterLimit);
  set.Word("stroke_cap", kCaps, &Object::SetStrokeCap);
  set.Word("stroke_join", kJoins, &Object::SetStrokeJoin);
  set.Word("cutdraw_type", kCutDrawTypes, &Object::SetCutDrawType);
  // MayRepeat looks at the line type, so "cutdraw_type" has to be set by now. One shape without
  // the word marks the whole context, and later shapes can't clear the mark. The word for
  // kPrintCutPrint sets nothing, as it gives no reason of its own.
  if (CutDrawType alone; !ReadWord(element, "type_alone", kCutDrawTypes, alone))
    context.tellsNoRepeats |= MayRepeat(object);
  else if (alone != CutDrawType::kPrintCutPrint)
    object.SetTypeAlone(alone);
  set.Word("blend_mode", kBlendModes, &Object::SetBlendMode);
  set.Word("style", kStyles, &Object::SetStyle);
  set.Word("shadow_type", kShadowTypes, &Object::SetShadowType);
  // Undoes the factor that WriteStyle multiplies by: with a scale of 2, a size of 3 is written as
  // 6 and read as 3 again.
  if (double size; element.GetAttribute("shadow_size", size))
    object.SetShadowSize(size / GetShadowScale(object));
  set.Value("shadow_miter", &Object::SetShadowMiterLimit);
  set.Value("weld", &Object::SetWeld);
  set.Value("tool", &Object::SetTool);
  ReadPen(object, element);
  ReadDash(object, element);
  if (Has(Since::kIdLists)) ReadZLists(object, element);

  // Comes last, because the dashed style must replace a dash that ReadDash has just set, and the
  // type must be final. The score line becomes a cut with the second style of the set; at() throws
  // if there is no second one.
  if (context.convertScores && object.GetAppearance().cutDrawType == CutDrawType::kScore) {
    ++context.convertedScores;
    object.SetCutDrawType(CutDrawType::kCut);
    object.SetDashSettings(&JOV_VektLineStyleSet().GetStyles().at(1));
  }
}
