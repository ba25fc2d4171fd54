// Attachments, gradients and materials.

#include <algorithm>

#include "document/appearance/material_preset.h"
#include "document/attachments/settings.h"
#include "document/objects/artwork.h"
#include "document/pictures/pattern_fill.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "project/dravo.h"
#include "project/elements/values.h"

namespace {

using Points = JOV_VektGradient::Points;

constexpr std::string_view kGradientKinds[] = {"l", "r"};
constexpr std::string_view kToolKinds[] = {"c", "d"};

// One table serves writing and reading, so that a point and its attribute names can't drift apart.
// The r at the start of a name matters: WriteGradientFill tells the radius points by it.
struct GradientPoint {
  JOV_Point<double> Points::*member;
  std::string x, y;
};
const GradientPoint kGradientPoints[] = {{&Points::start, "x1", "y1"},
                                         {&Points::end, "x2", "y2"},
                                         {&Points::startRadius, "rx1", "ry1"},
                                         {&Points::endRadius, "rx2", "ry2"}};

// WriteAttachment picks the overload by the type in the variant, so a new kind of settings needs
// one of its own here and a branch in ReadAttachment. The attributes aa_way and aa_threshold are
// left out at their defaults, from which the reader starts.
void Write(const JOV_VektRhinestoneSettings& stones, const JOV_VektDravo& format,
           JOV_XmlWriter& writer) {
  const JOV_VektRhinestoneSettings usual;
  writer << "<rhinestone";
  writer.Attribute("name", stones.sStoneName)
      .Attribute("sizemm", stones.fStoneSize)
      .Attribute("spacingmm", stones.fStoneSpacing);
  if (format.Has(Since::kStoneSpacing)) writer.Attribute("aa", stones.bAutoAdjustSpacing);
  writer.Attribute("fill", stones.bFillShape);
  if (stones.nAutoAdjustSpacing != usual.nAutoAdjustSpacing)
    writer.Attribute("aa_way", stones.nAutoAdjustSpacing);
  if (stones.nAutoAdjustSpacingThreshold != usual.nAutoAdjustSpacingThreshold)
    writer.Attribute("aa_threshold", stones.nAutoAdjustSpacingThreshold);
  if (stones.bSplitCircles) writer.Attribute("split", true);
  writer << " />\n";
}

// The format is not used, but the parameter has to stay: the visitor calls the overloads with the
// same three arguments.
void Write(const JOV_VektLatticeSettings& lattice, const JOV_VektDravo&, JOV_XmlWriter& writer) {
  lattice.WriteXml(writer);
}

void Write(const JOV_VektLineFillSettings& lines, const JOV_VektDravo& format,
           JOV_XmlWriter& writer) {
  // For a format without line fills nothing is written, and the caller isn't told.
  if (!format.Has(Since::kLineFills)) return;
  writer << "<linefill";
  writer.Attribute("s", lines.fSpacing)
      .Attribute("a", lines.fAngle)
      .Attribute("h", lines.nCrossHatch);
  writer.Attribute("k", lines.bKeepOutline).Attribute("d", lines.bAlternate) << " />\n";
}

void Write(const JOV_VektPierceData& pierce, const JOV_VektDravo& format, JOV_XmlWriter& writer) {
  if (!format.Has(Since::kLineFills)) return;
  (writer << "<pierce").Attribute("s", pierce.dSpacing) << " />\n";
}

// An empty result means that the element is no attachment, which ReadEffect passes over without
// counting damage. An attribute that is missing leaves the value with which the settings began.
std::optional<JOV_VektAttachment> ReadAttachment(const JOV_XmlNode& element,
                                                 const JOV_VektDravoContext& context) {
  const std::string_view name = element.GetName();
  if (name == "rhinestone") {
    JOV_VektRhinestoneSettings stones;
    element.GetAttribute("name", stones.sStoneName);
    element.GetAttribute("sizemm", stones.fStoneSize);
    element.GetAttribute("spacingmm", stones.fStoneSpacing);
    element.GetAttribute("aa", stones.bAutoAdjustSpacing);
    element.GetAttribute("fill", stones.bFillShape);
    element.GetAttribute("aa_way", stones.nAutoAdjustSpacing);
    element.GetAttribute("aa_threshold", stones.nAutoAdjustSpacingThreshold);
    element.GetAttribute("split", stones.bSplitCircles);
    return {{stones}};
  }
  if (name == "lattice") {
    JOV_VektLatticeSettings lattice;
    lattice.ReadXml(element);
    return {{lattice}};
  }
  if (name == "linefill") {
    // Unlike the other settings, line fills start from those in the context, which therefore stand
    // in for missing attributes.
    JOV_VektLineFillSettings lines = context.lineFill;
    element.GetAttribute("s", lines.fSpacing);
    element.GetAttribute("a", lines.fAngle);
    element.GetAttribute("h", lines.nCrossHatch);
    element.GetAttribute("k", lines.bKeepOutline);
    element.GetAttribute("d", lines.bAlternate);
    return {{lines}};
  }
  if (name != "pierce") return {};
  JOV_VektPierceData pierce;
  element.GetAttribute("s", pierce.dSpacing);
  return {{pierce}};
}

/// Its points thrice: as they were placed, after its transform ("a"), and as they are drawn ("d").
void WriteGradientFill(const JOV_VektGradient& gradient, bool bRadiusSets, JOV_XmlWriter& writer) {
  (writer << "<gradient_fill").Attribute("type", ToWord(gradient.GetKind(), kGradientKinds));
  for (const auto& [member, x, y] : kGradientPoints)
    for (const char* set : {"", "a", "d"}) {
      // The placed radii are written for each format, those of the sets a and d only with
      // bRadiusSets: without it there is rx1, but neither rx1a nor rx1d.
      if (*set && x[0] == 'r' && !bRadiusSets) continue;
      const auto point = (*set ? gradient.GetPoints() : gradient.GetPlacedPoints()).*member;
      writer.Attribute((x + set).c_str(), point.x).Attribute((y + set).c_str(), point.y);
    }
  WriteMatrixAttributes(gradient.GetTransform(), writer);
  WriteMatrixAttributes({}, writer, "g");
  if (gradient.GetPoints().aspect != 1) writer.Attribute("aspect", gradient.GetPoints().aspect);
  writer << " >\n";
  for (const auto& stop : gradient.GetStops()) {
    (writer << "<stop").Attribute("o", stop.fOffset).Attribute("c", stop.color.GetPacked());
    writer.Attribute("a", stop.fOpacity) << " />\n";
  }
  writer << "</gradient_fill>\n";
}

JOV_VektGradient ReadGradientFill(const JOV_XmlNode& element) {
  JOV_VektGradient gradient;
  if (JOV_VektGradient::Kind kind; ReadWord(element, "type", kGradientKinds, kind))
    gradient.SetKind(kind);
  // A set that isn't there follows from the one before.
  const auto readPoints = [&element](const char* set, Points points) {
    const auto read = [&](const std::string& name, double usual) {
      return std::clamp(ReadOr(element, name + set, usual), -kFarthest, kFarthest);
    };
    for (const auto& [member, x, y] : kGradientPoints)
      points.*member = {read(x, (points.*member).x), read(y, (points.*member).y)};
    return points;
  };
  // Where it is drawn counts; how it came there only when that adds up.
  gradient.SetPoints(readPoints("", {}));
  gradient.SetTransform(ReadMatrix(element));
  // Set d falls back on a, and a on the placed points after the transform. With x1 at 10, a
  // transform that shifts by 5 and no other set, it is drawn at 15 and the transform stands. With
  // x1d at 40 the two disagree, and the drawn points are set instead.
  Points drawn = readPoints("d", readPoints("a", gradient.GetPoints()));
  drawn.aspect = ReadOr(element, "aspect", 1.0);
  // Written as a negation so that NaN, which fails a comparison, ends as 1 like a value out of
  // range.
  if (!(drawn.aspect > 1e-6 && drawn.aspect < 1e6)) drawn.aspect = 1;
  const auto isThere = [&](const GradientPoint& point) {
    return IsNear(gradient.GetPoints().*point.member, drawn.*point.member, 1e-6);
  };
  if (!std::ranges::all_of(kGradientPoints, isThere) ||
      std::abs(gradient.GetPoints().aspect - drawn.aspect) > 1e-6)
    gradient.SetPoints(drawn);

  constexpr size_t kMostStops = 10'000;
  gradient.ClearStops();
  for (const JOV_XmlNode stop : element.GetChildren()) {
    // Stops beyond the limit are dropped without being counted as damage.
    if (stop.GetName() != "stop" || gradient.GetStops().size() >= kMostStops) continue;
    // Read as a double because a packed colour can take the full 32 bits, and clamped before the
    // cast, which is undefined for values out of range: -1 gives 0, 5000000000 gives 4294967295.
    const JOV_Color color(uint32_t(std::clamp(ReadOr(stop, "c", 0.0), 0.0, double(UINT32_MAX))));
    gradient.AddStop({ReadOr(stop, "o", 0.0f), color, ReadOr(stop, "a", 1.0f)});
  }
  return gradient;
}

/// The file names the material; its values follow, for where the cutter has none of that name.
void WriteMaterialPreset(const JOV_VektCutMaterialPreset& preset, JOV_XmlWriter& writer) {
  (writer << "<cmpreset").Attribute("t", ToWord(preset.m_nKind, kToolKinds));
  writer.Attribute("n", preset.m_sName).Attribute("l", preset.m_bLocked) << " />\n";
  if (preset.m_nFlags != 0) preset.WriteXml(writer);
}

// A material comes in two elements that are read one after the other: cmpreset with kind, name and
// lock, then preset with the values. The second counts only for an object that has a material
// already, and it takes the lock over from there, because the new preset replaces the one that
// held it.
void ReadMaterialPreset(JOV_VektObject& object, const JOV_XmlNode& element) {
  JOV_VektCutMaterialPreset preset;
  if (element.GetName() == "cmpreset") {
    ReadWord(element, "t", kToolKinds, preset.m_nKind);
    element.GetAttribute("n", preset.m_sName);
    element.GetAttribute("l", preset.m_bLocked);
  } else {
    if (!object.GetCutMaterialPreset() || !preset.ReadXml(element)) return;
    preset.m_bLocked = object.GetCutMaterialPreset()->m_bLocked;
  }
  // This has to be a copy, not a reference: setting the material can change the draw type, and the
  // two calls after it put back what the object had before.
  const JOV_VektAppearance look = object.GetAppearance();
  object.SetCutMaterialPreset(&preset);
  object.SetCutDrawType(look.cutDrawType);
  object.SetTypeAlone(look.typeAlone);
}

}  // namespace

void JOV_VektDravo::WriteAttachment(const JOV_VektObject& object, JOV_XmlWriter& writer) {
  // The global qualifier is needed: inside this class a plain Write finds the member function,
  // which hides the overloads above.
  if (const JOV_VektAttachment* attachment = object.GetAttachment())
    std::visit([&](const auto& settings) { ::Write(settings, *this, writer); },
               attachment->settings);
}

void JOV_VektDravo::WriteEffects(const JOV_VektObject& object, JOV_XmlWriter& writer) {
  const JOV_VektAppearance& look = object.GetAppearance();
  WriteAttachment(object, writer);
  if (look.pattern) WritePatternFill(*look.pattern, writer);
  if (look.gradient && Has(Since::kGradients))
    WriteGradientFill(*look.gradient, Has(Since::kRadiusSets), writer);
  if (look.materialPreset && Has(Since::kMaterials))
    WriteMaterialPreset(*look.materialPreset, writer);
}

// Here only the members of a group have materials. In a file it has the one that all but pictures
// share, those that are locked or hidden too: who reads it gives it to members without one.
void JOV_VektDravo::WriteGroupMaterial(const JOV_VektObject& group, JOV_XmlWriter& writer) {
  const JOV_VektCutMaterialPreset* shared = nullptr;
  bool same = Has(Since::kMaterials);
  VisitLooks(group, [&](const JOV_VektObject& member) {
    if (member.GetKind() == JOV_VektObject::kImage) return;
    const JOV_VektCutMaterialPreset* own = member.GetCutMaterialPreset();
    // The first member that isn't a picture sets the measure. If it has no material, same turns
    // false and stays so. Wherever own is set, shared is set too, so the dereference below has an
    // object. A group of nothing but pictures leaves shared null, and no material is written.
    if (!shared) shared = own;
    same = same && own && own->IsSameNameAndKind(*shared);
  });
  if (same && shared && !shared->m_sName.IsEmpty()) WriteMaterialPreset(*shared, writer);
}

void JOV_VektDravo::ReadGroupMaterial(JOV_VektObject& group, const JOV_XmlNode& element) {
  const JOV_XmlNode named = element.GetChild("cmpreset"), values = element.GetChild("preset");
  if (!named) return;
  group.VisitLeaves([&](JOV_VektObject& member) {
    if (member.GetKind() == JOV_VektObject::kImage || member.GetCutMaterialPreset()) return;
    // The order matters: ReadMaterialPreset takes the values only for a member that has a
    // material, and this call gives it one.
    ReadMaterialPreset(member, named);
    if (values) ReadMaterialPreset(member, values);
  });
}

void JOV_VektDravo::ReadEffect(JOV_VektObject& object, const JOV_XmlNode& element) {
  const std::string_view name = element.GetName();
  if (name == "pattern_fill") {
    JOV_VektPatternFill pattern;
    ReadPatternFill(pattern, element);
    object.SetPatternFill(&pattern);
    // Notes the object under the path of its picture, so objects that lack the same picture share
    // one entry. A pattern that isn't the object's present fill is not noted, nor is one without a
    // path.
    if (!pattern.m_pPicture && !pattern.m_pathSource.IsEmpty() &&
        object.GetAppearance().fillType == FillType::kPattern)
      context.missingImages[pattern.m_pathSource.GetPathText()].push_back(object.GetObjectId());
  } else if (name == "gradient_fill") {
    const JOV_VektGradient gradient = ReadGradientFill(element);
    object.SetGradient(&gradient);
  } else if (name == "cmpreset" || name == "preset") {
    ReadMaterialPreset(object, element);
  } else if (const auto attachment = ReadAttachment(element, context)) {
    // The negated bool counts as 0 or 1, so a refused attachment adds one damaged object and an
    // accepted one adds nothing.
    context.damagedObjects += !object.SetAttachment(&*attachment);
  }
}
