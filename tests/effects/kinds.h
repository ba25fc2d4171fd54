/*
 * Makes sample objects for the effect tests out of small factories that nest in each other. Mark
 * stamps a role on an object, Box and Shape give the geometry, Gather and Clip put objects into
 * groups, and With and Attached change one property and hand the object on. Ownership passes
 * through each call by value, so the outermost call returns the finished object. The table kAll
 * holds functions in place of objects: each call of make builds a fresh object that the caller may
 * change or destroy.
 */
#pragma once

#include "document/attachments/attachment.h"
#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/operations/sources.h"
#include "document/paths/path_polygons.h"
#include "document/pictures/image_object.h"
#include "document/pictures/pattern_fill.h"
#include "document/text/arch_text.h"
#include "document/text/text_on_path.h"
#include "support/source_folder.h"
#include "support/test_workspace.h"

// The rows of the table in kinds_test.cpp: one object of each kind, about 2 inches from (1, 1) on.
// A leaf's material tells what it is for, so that it is known again in whatever is made of it.
namespace kinds {

using Object = JOV_VektObject;

// The default role of Box. Most looks, such as gradients, dashes and attachments, are noted by the
// test for objects with this role only.
inline constexpr char kArt[] = "art";
inline constexpr char kServes[] = "serves";  // a frame or a text's line
inline constexpr char kFrame[] = "frame";    // one that is cut
inline constexpr char kUnseen[] = "unseen";  // hidden or clipped away
inline constexpr char kLocked[] = "locked";

// The role becomes the preset's name, and the other settings are the same for all roles, so the
// name alone tells two roles apart.
inline ObjectPointer Mark(ObjectPointer object, const char* role) {
  const JOV_VektCutMaterialPreset material(role, 5, 80, kCutTool);
  object->SetCutMaterialPreset(&material);
  return object;
}

inline ObjectPointer Box(double x, double y, double side, const char* role = kArt) {
  return Mark(TestWorkspace::MakeBox(x, y, side, side), role);
}

/// With a hole.
inline ObjectPointer Shape() {
  ObjectPointer shape = Box(1, 1, 2);
  // Path coordinates run at 96 to the inch: the box spans 96 to 288 both ways, so a hole from
  // (140, 140) to (200, 180) lies wholly inside it.
  shape->GetOwnPaths().AddRect({140, 140, 200, 180});
  return shape;
}

inline ObjectPointer OpenLine() {
  ObjectPointer line = std::make_unique<JOV_VektObjectShape>();
  // The last argument leaves the polygon open: (280, 270) isn't joined to (96, 96).
  AddPolygon(line->GetOwnPaths(), {{96, 96}, {288, 120}, {130, 288}, {280, 270}}, false);
  line->SetFillType(FillType::kNone);
  return Mark(std::move(line), kArt);
}

inline void Type(JOV_VektObjectGroupText& text) {
  JOV_VektTextStyle style{.size = 1.5};
  style.font.SetDefaultSystemFont();
  text.InsertText("A4", style);
}

template <class Kind = JOV_VektObjectGroupText>
ObjectPointer Text() {
  auto text = std::make_unique<Kind>();
  Type(*text);
  text->SetPosition(1.1, 1.5);
  return Mark(std::move(text), kArt);
}

inline ObjectPointer TextOnPath() {
  JOV_VektObjectGroup around;
  // The pair is made around a child that already has a parent, so a local group serves as that
  // parent. RemoveFromParent takes the pair out again before the group is destroyed at the end of
  // the function.
  JOV_VektObjectGroupPath& pair = *JOV_VektObjectGroupPath::CreateAround(
      *around.AddChild(Mark(TestWorkspace::MakeBox(1.1, 2.6, 2.6, 1), kServes)), {});
  Type(*pair.GetTextChild());
  // Mark would need to own the text, which belongs to the pair. The preset is read from a
  // temporary Shape instead, which lives until the end of this statement.
  pair.GetTextChild()->SetCutMaterialPreset(Shape()->GetCutMaterialPreset());
  return pair.RemoveFromParent();
}

inline JOV_Path GetPictureFile() { return InSourceTree("tests/imaging/data/plain.bmp"); }

// A picture gets no role. The test knows it by its kind.
inline ObjectPointer Picture() {
  auto picture = std::make_unique<JOV_VektObjectImage>();
  picture->LoadFromFile(GetPictureFile());
  // Has to come before SetSize, so that the picture becomes 2 by 2 whatever the proportions of the
  // file.
  picture->SetKeepAspectRatio(false);
  picture->SetSize(2, 2);
  picture->SetPosition(1, 1);
  return picture;
}

// The members are added from left to right, so the order of the arguments is the order of the
// children. Kind::picked relies on that.
template <class Kind = JOV_VektObjectGroup, class... Members>
ObjectPointer Gather(Members... members) {
  ObjectPointer group = std::make_unique<Kind>();
  (group->AddChild(std::move(members)), ...);
  return group;
}

/// As an import makes it, with a frame that isn't cut.
template <class... Members>
ObjectPointer Clip(Object::ClipType type, Members... members) {
  // The frame runs from 1.3 to 2.7, inside the 1 to 3 of Shape, so it trims that shape on all four
  // sides.
  ObjectPointer frame = Box(1.3, 1.3, 1.4, kServes);
  frame->SetCutDrawType(CutDrawType::kPrintCutPrint);
  frame->SetFillColor(JOV_Color::kWhite);
  // The frame goes in last, so its index equals the number of members: 2 in ClippingGroup, 1 in
  // CroppedPicture.
  ObjectPointer group = Gather(std::move(members)..., std::move(frame));
  group->SetClipType(type);
  return group;
}

inline ObjectPointer ClippingGroup() {
  // The small box ends at 0.9 and the frame starts at 1.3, so nothing of the box may show or be
  // cut while the clip holds.
  return Clip(Object::kClipPath, Shape(), Box(0.5, 0.5, 0.4, kUnseen));
}
/// As the user makes it. The shape cuts two sides of the frame in part, and leaves it the rest.
inline ObjectPointer ClipWithCutFrame() {
  // The frame runs from 1.3 to 3.4 and the shape from 1 to 3: the frame's left and top sides lie
  // over the shape up to 3, its right and bottom sides outside.
  ObjectPointer group = Gather(Shape(), Box(1.3, 1.3, 2.1, kFrame));
  group->SetClipType(Object::kClipPath);
  return group;
}
inline ObjectPointer CroppedPicture() { return Clip(Object::kClipPath, Picture()); }

// Calls a member function of the object with the given values, then returns the object, so that
// several changes can be nested in one expression.
template <class Setter, class... Values>
ObjectPointer With(ObjectPointer object, Setter set, const Values&... values) {
  std::invoke(set, *object, values...);
  return object;
}

inline ObjectPointer Attached(ObjectPointer object, const JOV_VektAttachment& attachment) {
  object->SetAttachment(&attachment);
  return object;
}

inline ObjectPointer Dashed() {
  JOV_VektStrokeDash dash;
  dash.Set({40, 10});
  return With(Shape(), &Object::SetDashSettings, &dash);
}

inline ObjectPointer Shaded() {
  const JOV_VektGradient gradient;
  ObjectPointer shape = With(Shape(), &Object::SetFillType, FillType::kGradient);
  // Read in a statement of its own: within the call below, the shape could be moved away before
  // its bounds were asked for.
  const JOV_Rect<double> box = shape->GetBounds();
  return With(std::move(shape), &Object::SetGradient, &gradient, &box);
}

inline ObjectPointer Patterned() {
  JOV_VektPatternFill pattern{.m_fWidth = 1, .m_fHeight = 1};
  pattern.SetImageFile(GetPictureFile());
  return With(With(Shape(), &Object::SetFillType, FillType::kPattern), &Object::SetPatternFill,
              &pattern);
}

// Fill without stroke. Together with Repeated, its opposite, it makes up the two rows of kAll that
// differ only in which one comes first.
inline ObjectPointer Filled() { return With(Shape(), &Object::SetStrokeType, StrokeType::kNone); }
/// As an import leaves a stroke that only repeats a fill.
inline ObjectPointer Repeated() {
  return With(With(Shape(), &Object::SetFillType, FillType::kNone), &Object::SetCutDrawType,
              CutDrawType::kPrintCutPrint);
}

inline ObjectPointer Drawn() {
  JOV_VektPen pen;
  pen.color = JOV_Color::kRed;
  pen.name = pen.setName = "Felt";
  ObjectPointer shape = With(Shape(), &Object::SetStrokeType, StrokeType::kPen);
  shape->SetPen(&pen);
  shape->SetCutDrawType(CutDrawType::kDraw);
  return shape;
}

inline const JOV_VektAttachment kStones{
    JOV_VektRhinestoneSettings{.fStoneSize = 5, .fStoneSpacing = 12}};
inline const JOV_VektAttachment kLattice{JOV_VektLatticeSettings{.fWidth = 0.2, .fGap = 0.5}};
inline const JOV_VektAttachment kLineFill{
    JOV_VektLineFillSettings{.fSpacing = 0.3, .bKeepOutline = true}};
inline const JOV_VektAttachment kPierce{JOV_VektPierceData{0.2}};

struct Kind {
  const char* name;
  ObjectPointer (*make)();
  // An index for GetChild, so it has to follow the order in which the factory adds its children.
  int picked = -1;  // the child that is selected in place of the whole
};

// The names show up in failure messages, and the columns of kinds_test.cpp also use them to except
// a kind, as with "welded group". A name that is changed here has to be changed there too.
inline const Kind kAll[] = {
    {"shape", Shape},
    {"fill under its stroke", [] { return Gather(Filled(), Repeated()); }},
    {"fill over its stroke", [] { return Gather(Repeated(), Filled()); }},
    {"open line", OpenLine},
    {"text", Text<>},
    {"arched text", Text<JOV_VektObjectGroupTextArch>},
    {"text on a path", TextOnPath},
    {"text on a path by its line", TextOnPath, 1},
    {"group", [] { return Gather(Shape(), Box(3.2, 1, 0.5)); }},
    {"layer", [] { return Gather<JOV_VektObjectGroupFolder>(Shape()); }},
    {"clipping group", ClippingGroup},
    {"clipping group by its frame", ClippingGroup, 2},
    {"clipping group by a member", [] { return Clip(Object::kClipPath, Shape()); }, 0},
    {"clipping group whose frame is cut", ClipWithCutFrame},
    {"mask", [] { return Clip(Object::kClipMask, Shape()); }},
    {"picture", Picture},
    {"picture in a sticker", [] { return Gather(Shape(), Picture()); }},
    {"cropped picture", CroppedPicture},
    {"cropped picture by its frame", CroppedPicture, 1},
    {"shadow", [] { return With(Shape(), &Object::SetStyle, ObjectStyle::kShadow); }},
    {"blackout text", [] { return With(Text(), &Object::SetStyle, ObjectStyle::kBlackout); }},
    {"stones", [] { return Attached(Shape(), kStones); }},
    {"text of stones", [] { return Attached(Text(), kStones); }},
    {"lattice", [] { return Attached(Shape(), kLattice); }},
    {"line fill", [] { return Attached(Shape(), kLineFill); }},
    {"pierce", [] { return Attached(Shape(), kPierce); }},
    {"dashes", Dashed},
    {"dashed stones", [] { return Attached(Dashed(), kStones); }},
    {"dashed pierce", [] { return Attached(Dashed(), kPierce); }},
    {"gradient", Shaded},
    {"pattern", Patterned},
    {"welded group",
     [] { return With(Gather(Shape(), Box(2.5, 0.7, 0.8)), &Object::SetWeld, true); }},
    {"drawn with a pen", Drawn},
    {"hidden member",
     [] { return Gather(Shape(), With(Box(1.2, 2, 0.6, kUnseen), &Object::SetVisible, false)); }},
    {"locked member",
     [] { return Gather(Shape(), With(Box(1.2, 2, 0.6, kLocked), &Object::SetLocked, true)); }},
};

}  // namespace kinds
