/*
 * Turns trees of objects into binary records and back. The full record has looks, matrix, outlines
 * and children; the shape points have outlines and children alone; the plain shape is one outline
 * that is only read. In the first two, scales, child counts and nodes are stored with masks added,
 * which follow from the caller's key and two numbers in the record's head. So the head is read
 * first, with the key used for writing. Fields carry no tags: a reader has to take them in exactly
 * the order in which they were written.
 */
#include "formats/other/content/object_records.h"

#include <cmath>

#include "document/appearance/line_styles.h"
#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/objects/shape.h"
#include "document/pictures/image_object.h"
#include "document/pictures/pattern_fill.h"
#include "foundation/binary/bit_reader.h"
#include "foundation/binary/bit_stream.h"
#include "foundation/limits.h"
#include "foundation/random.h"
#include "geometry/units.h"

namespace {

using Object = JOV_VektObject;
using ObjectPtr = std::unique_ptr<JOV_VektObject>;
using Paths = std::vector<const JOV_VektPath*>;

// Stands after the fill's alpha and at the end of the looks. A reader that has lost its place
// finds something else there and gives up.
constexpr uint32_t kMarker = 0xaabbccdd;
constexpr int kDashLengths = 8;
constexpr int kDeepest = limits::kNesting / 2;
constexpr size_t kDashedCutStyle = 1;

// The numbers added to a record's fields. The writer adds what the reader subtracts, so both have
// to call Get with the same field and path. The two random parts are drawn anew for each record,
// so the same object gives different bytes each time.
struct Masks {
  enum Field { kScaleX, kScaleY, kChildren, kX, kY, kType };
  uint32_t key = 0;
  uint32_t r1 = uint32_t(RandomInt());
  uint32_t r2 = uint32_t(RandomInt());

  /// Paths are counted from the end of their list.
  uint32_t Get(Field field, size_t path = 0) const {
    // With key 0, r1 1000, r2 800, field kX and path 2 the sum is 125 + 12 + 16 = 153, and 0xfef
    // leaves 137 of it. Sums may wrap, which is harmless as they wrap alike on both sides.
    constexpr uint32_t kBits[] = {0x3ff, 0x7fd, 0xfff, 0xfef, 0xf7f, 0x7ff};
    return (key + (r1 >> field) + (r2 >> (field + 3)) + uint32_t(path << field)) & kBits[field];
  }
};

// The key itself is not stored; only the two random numbers are, with the name between them.
Masks WriteHead(const Object& object, JOV_BitStream& stream, uint32_t key) {
  const Masks masks{key};
  stream.WriteUInt32(masks.r1);
  stream.WriteString16(object.GetName());
  stream.WriteUInt32(masks.r2);
  return masks;
}

Masks ReadHead(JOV_BitReader& reader, uint32_t key, JOV_String& name) {
  // Both numbers are given here so that none is drawn at random; the second is filled in after the
  // name.
  Masks masks{key, reader.ReadUInt32(), 0};
  name = reader.ReadString16();
  masks.r2 = reader.ReadUInt32();
  return masks;
}

// Outlines

/// The widths of the fields that the three records differ in.
enum class Layout { kObject, kShapePoints, kPlain };

void WritePaths(const Paths& paths, JOV_BitStream& stream, const Masks& masks, Layout layout) {
  const auto write = [&](size_t value) {
    layout == Layout::kObject ? stream.WriteUInt16(uint16_t(value))
                              : stream.WriteUInt32(uint32_t(value));
  };
  // The nodes carry their final size, so the scale is 1 in both directions.
  stream.WriteDouble(1.0 + masks.Get(Masks::kScaleX));
  stream.WriteDouble(1.0 + masks.Get(Masks::kScaleY));
  write(paths.size());
  // Three paths get the places 3, 2 and 1. ReadPaths counts down from the stored number in the
  // same way, or the masks would not match.
  size_t place = paths.size();
  for (const JOV_VektPath* path : paths) {
    stream.WriteUInt32(uint32_t(path->GetNodeCount()));
    for (const JOV_VektPoint& node : path->GetNodes()) {
      stream.WriteDouble(node.m_dX + masks.Get(Masks::kX, place));
      stream.WriteDouble(node.m_dY + masks.Get(Masks::kY, place));
      write((node.IsControlPoint() ? JOV_VektPoint::kControl : 0) + masks.Get(Masks::kType, place));
    }
    --place;
  }
}

/// Control points that lead nowhere end the path.
std::unique_ptr<JOV_VektPath> MakePath(const std::vector<JOV_VektPoint>& nodes) {
  auto path = std::make_unique<JOV_VektPath>();
  // The first node is a plain start whatever its type. After it a control point takes the next two
  // nodes along, so a start and three more nodes make one curve.
  for (size_t at = 0; at < nodes.size(); ++at) {
    const JOV_VektPoint* node = &nodes[at];
    if (at == 0 || !node->IsControlPoint()) {
      path->LineTo(node->m_dX, node->m_dY);
      continue;
    }
    // Moves on to the curve's end, while node still points to its first control point.
    if ((at += 2) >= nodes.size()) break;
    path->CurveTo(node[0].m_dX, node[0].m_dY, node[1].m_dX, node[1].m_dY, node[2].m_dX,
                  node[2].m_dY);
  }
  path->CloseIfEndsMeet();
  return path;
}

/// From the path count on.
bool ReadPaths(JOV_BitReader& reader, const Masks& masks, Layout layout, Object& object) {
  const bool isPlain = layout == Layout::kPlain;
  const size_t numberBytes = layout == Layout::kObject ? 2 : 4;
  // A node takes 16 + 2 = 18 bytes in an object record, 16 + 4 = 20 in shape points and 8 + 4 = 12
  // in a plain shape.
  const size_t nodeBytes = (isPlain ? 8 : 16) + numberBytes;
  const auto readNumber = [&] {
    return numberBytes == 2 ? uint32_t{reader.ReadUInt16()} : reader.ReadUInt32();
  };
  if (reader.GetRemaining() < numberBytes) return false;
  for (size_t place = readNumber(); place > 0; --place) {
    // Plain shapes are stored without masks.
    const auto mask = [&](Masks::Field field) { return isPlain ? 0 : masks.Get(field, place); };
    if (reader.GetRemaining() < 4) return false;
    const size_t count = reader.ReadUInt32();
    // Checked before the nodes are allocated, so a false count can't ask for more memory than the
    // data could fill: 180 bytes left allow 10 nodes of an object record.
    if (count > reader.GetRemaining() / nodeBytes) return false;
    std::vector<JOV_VektPoint> nodes(count);
    for (JOV_VektPoint& node : nodes) {
      const double x = (isPlain ? reader.ReadFloat() : reader.ReadDouble()) - mask(Masks::kX);
      const double y = (isPlain ? reader.ReadFloat() : reader.ReadDouble()) - mask(Masks::kY);
      // One coordinate that is infinite or not a number spoils the whole object.
      if (!std::isfinite(x) || !std::isfinite(y)) return false;
      // The subtraction may wrap, but only the control bit is looked at.
      const bool isControl = (readNumber() - mask(Masks::kType)) & JOV_VektPoint::kControl;
      node = {x, y, isControl ? JOV_VektPoint::kControl : JOV_VektPoint::kOnCurve};
    }
    // Paths without any drawing are dropped, so the object can end up with fewer than were
    // counted.
    if (auto path = MakePath(nodes); !path->IsEmpty())
      object.GetOwnPaths().AddPath(std::move(path));
  }
  return true;
}

JOV_Point<double> ReadScale(JOV_BitReader& reader, const Masks& masks) {
  // Read in a statement of its own, which fixes that x comes before y.
  const double x = reader.ReadDouble() - masks.Get(Masks::kScaleX);
  return {x, reader.ReadDouble() - masks.Get(Masks::kScaleY)};
}

// Looks

void WriteAppearance(const Object& object, JOV_BitStream& stream) {
  const JOV_VektAppearance& look = object.GetAppearance();
  // A pattern fill that has no pattern is written as a colour, since the reader would otherwise
  // look for pattern data behind the marker.
  const bool hasPattern = look.fillType == FillType::kPattern && look.pattern;
  // A record has no room for a gradient or a pen: their objects keep a plain colour.
  const bool isPlain = !hasPattern && look.fillType != FillType::kNone;
  stream.WriteUInt8(uint8_t(isPlain ? FillType::kColor : look.fillType));
  // Only the 24 bits of colour are kept here; the alpha follows as a number of its own.
  stream.WriteUInt32(look.fillColor.GetPacked() & 0xffffff);
  stream.WriteFloat(float(look.fillAlpha));
  stream.WriteUInt32(kMarker);
  if (hasPattern) look.pattern->WriteBinary(stream);
  stream.WriteUInt8(look.strokeType != StrokeType::kNone);
  stream.WriteUInt32(look.GetStrokeColor().GetPacked() & 0xffffff);
  stream.WriteFloat(float(look.strokeAlpha));
  stream.WriteFloat(float(look.strokeWidth));
  stream.WriteUInt8(uint8_t(look.strokeCap));
  stream.WriteUInt8(uint8_t(look.strokeJoin));
  const JOV_VektStrokeDash* dash = object.GetDashSettings();
  // The count is at most 8, but all 8 lengths follow unless it is 0. A dash with 3 lengths is
  // stored as 3, the flag and 8 doubles; no dash is a lone 0.
  stream.WriteUInt16(uint16_t(dash ? std::min(dash->m_nCount, kDashLengths) : 0));
  if (dash && dash->m_nCount > 0) {
    stream.WriteUInt8(dash->m_bCustom);
    for (int i = 0; i < kDashLengths; ++i) stream.WriteDouble(dash->m_fLengths[size_t(i)]);
  }
  stream.WriteUInt32(kMarker);
}

/// A number that names nothing gives the first.
template <class Enum>
Enum ReadChoice(JOV_BitReader& reader, Enum last) {
  // The last value has to be the highest one, as everything up to it is accepted.
  const uint8_t value = reader.ReadByte();
  return value <= int(last) ? Enum(value) : Enum();
}

double Within(double value, double most) { return value >= 0 ? std::min(value, most) : 0; }

bool ReadAppearance(JOV_BitReader& reader, Object& object) {
  constexpr double kLongest = 1e6;
  const FillType fill = ReadChoice(reader, FillType::kGradient);
  // The local fill keeps the stored type for the pattern test below, while a gradient, for which
  // the record has no data, becomes a colour.
  object.SetFillType(fill == FillType::kGradient ? FillType::kColor : fill);
  object.SetFillColor(JOV_Color(reader.ReadUInt32()));
  object.SetFillAlpha(Within(reader.ReadFloat(), 1));
  if (reader.ReadUInt32() != kMarker) return false;
  if (fill == FillType::kPattern) {
    JOV_VektPatternFill pattern;
    pattern.ReadBinary(reader);
    object.SetPatternFill(&pattern);
  }
  const bool isStroked = reader.ReadByte() != 0;
  object.SetStrokeColor(JOV_Color(reader.ReadUInt32()));
  object.SetStrokeAlpha(Within(reader.ReadFloat(), 1));
  object.SetStrokeWidth(Within(reader.ReadFloat(), kLongest));
  object.SetStrokeType(isStroked ? StrokeType::kColor : StrokeType::kNone);
  object.SetStrokeCap(ReadChoice(reader, StrokeCap::kSquare));
  object.SetStrokeJoin(ReadChoice(reader, StrokeJoin::kBevel));
  // The stored count only tells whether a dash follows; the 8 lengths are then left to Normalize.
  if (reader.ReadUInt16() != 0) {
    JOV_VektStrokeDash dash;
    dash.m_bCustom = reader.ReadByte();
    for (size_t i = 0; i < kDashLengths; ++i)
      dash.m_fLengths[i] = Within(reader.ReadDouble(), kLongest);
    dash.Normalize();
    object.SetDashSettings(&dash);
  }
  return reader.ReadUInt32() == kMarker;
}

// Writer and reader both walk this list, so its order, row by row, is part of the format.
constexpr double Matrix3x3::*kCells[] = {&Matrix3x3::m11, &Matrix3x3::m12, &Matrix3x3::m13,
                                         &Matrix3x3::m21, &Matrix3x3::m22, &Matrix3x3::m23,
                                         &Matrix3x3::m31, &Matrix3x3::m32, &Matrix3x3::m33};

/// The nodes are stored where they are seen, so taking the transform must not move them again.
void AdoptMatrix(Object& leaf, const Matrix3x3& matrix) {
  if (matrix.IsIdentity() || !matrix.IsAffine() || !matrix.IsInvertible()) return;
  // If the matrix moves by 10 and a node is stored at 15, the node goes to 5 and is seen at 15
  // again through the matrix. Should the object refuse the matrix, the nodes are moved back. A
  // matrix that can't be inverted is ignored before this, and the nodes stay as stored.
  if (leaf.TransformPathsInPlace(matrix.Inverse()) && !leaf.SetMatrix(matrix))
    leaf.TransformPathsInPlace(matrix);
}

// Any kind that is not a group, folder or image becomes a shape, so an unknown number doesn't fail
// here.
ObjectPtr MakeObject(uint8_t kind) {
  if (kind == Object::kGroup) return std::make_unique<JOV_VektObjectGroup>();
  if (kind == Object::kFolder) return std::make_unique<JOV_VektObjectGroupFolder>();
  if (kind == Object::kImage) return std::make_unique<JOV_VektObjectImage>();
  return std::make_unique<JOV_VektObjectShape>();
}

bool ReadPicture(JOV_BitReader& reader, JOV_VektObjectImage& image) {
  // Two numbers of 4 bytes, width and height.
  reader.Skip(8);  // the size, which the picture knows itself
  if (!image.SetPicture(JOV_VektPicture::ReadBinary(reader))) return false;
  // ReadPaths adds to the paths that are there, so the list has to be empty before the stored
  // outline comes.
  image.GetOwnPaths().Clear();
  return true;
}

bool ReadLook(JOV_BitReader& reader, Object& object) {
  // WriteBinary puts the kind inside the record as well as before it; this copy is read past to
  // keep in step.
  reader.ReadByte();  // the kind once more
  const CutDrawType type = ReadChoice(reader, CutDrawType::kCreasing);
  if (!ReadAppearance(reader, object)) return false;
  // In these records a score is a dashed cut.
  object.SetCutDrawType(type == CutDrawType::kScore ? CutDrawType::kCut : type);
  // Has to follow ReadAppearance, whose dash it replaces.
  if (type == CutDrawType::kScore)
    object.SetDashSettings(&JOV_VektLineStyleSet().GetStyles()[kDashedCutStyle]);
  return true;
}

// Reads one record and, for a container, its children by calling itself. The caller has already
// taken the kind byte. Any part that fails gives null, which passes up and discards the whole
// tree.
ObjectPtr ReadRecord(JOV_BitReader& reader, uint8_t kind, uint32_t key, int depth) {
  // Checked before anything is read, which bounds the recursion whatever the data says.
  if (depth > kDeepest) return nullptr;
  ObjectPtr object = MakeObject(kind);
  JOV_String name;
  const Masks masks = ReadHead(reader, key, name);
  JOV_VektObjectImage* image = AsImage(*object);
  if (!(image ? ReadPicture(reader, *image) : ReadLook(reader, *object))) return nullptr;
  object->SetName(name);
  Matrix3x3 matrix;
  for (const auto cell : kCells) matrix.*cell = reader.ReadDouble();
  // Records of images have no child count, as in WriteBinary.
  const uint32_t children = image ? 0 : reader.ReadUInt32() - masks.Get(Masks::kChildren);
  // Called to move the reader on; the scale is not applied.
  ReadScale(reader, masks);
  if (!ReadPaths(reader, masks, Layout::kObject, *object)) return nullptr;
  if (!object->IsContainer()) {
    AdoptMatrix(*object, matrix);
    // A shape or an image that claims children is refused.
    return children == 0 ? std::move(object) : nullptr;
  }
  // A container's outlines are stored in its record, but its shape comes from the children that
  // follow, so these copies are dropped.
  object->GetOwnPaths().Clear();
  for (uint32_t i = 0; i < children; ++i)
    if (ObjectPtr child = ReadRecord(reader, reader.ReadByte(), key, depth + 1);
        !child || !object->AddChild(std::move(child)))
      return nullptr;
  return object;
}

ObjectPtr ReadPoints(JOV_BitReader& reader, uint32_t key, int depth) {
  JOV_String name;
  const Masks masks = ReadHead(reader, key, name);
  const uint32_t children = reader.ReadUInt32() - masks.Get(Masks::kChildren);
  const JOV_Point<double> scale = ReadScale(reader, masks);
  // No kind is stored here: an object with children becomes a group, one without becomes a shape,
  // and so an empty group comes back as a shape.
  ObjectPtr object = MakeObject(children ? Object::kGroup : Object::kShape);
  if (depth > kDeepest || !ReadPaths(reader, masks, Layout::kShapePoints, *object)) return nullptr;
  for (uint32_t i = 0; i < children; ++i)
    if (ObjectPtr child = ReadPoints(reader, key, depth + 1);
        !child || !object->AddChild(std::move(child)))
      return nullptr;
  object->SetName(name);
  // The scale is applied last, when the paths and children are in place.
  return object->ScaleBy(scale.x, scale.y) ? std::move(object) : nullptr;
}

}  // namespace

uint8_t GetRecordKind(const JOV_VektObject& object) {
  if (object.IsContainer()) return object.IsLayer() ? Object::kFolder : Object::kGroup;
  return AsImage(object) ? Object::kImage : Object::kShape;
}

// Refuses what a record can't hold before writing any of the object: more than 65535 paths, as
// their count has 16 bits, a clip, nesting that ReadRecord would reject, or an image without a
// picture. A child may still fail later, with part of the tree already in the stream, so on false
// the stream is of no use.
bool WriteBinary(const JOV_VektObject& object, JOV_BitStream& stream, uint32_t key) {
  Paths paths;
  object.VisitOutputPaths([&](const JOV_VektPath& path) { paths.push_back(&path); });
  const JOV_VektObjectImage* image = AsImage(object);
  if (paths.size() > UINT16_MAX || object.GetClipType() != Object::kNoClip ||
      object.GetDepth() > kDeepest || (image && !image->GetPicture()))
    return false;

  const Masks masks = WriteHead(object, stream, key);
  if (image) {
    stream.WriteUInt32(uint32_t(image->GetPicture()->GetWidth()));
    stream.WriteUInt32(uint32_t(image->GetPicture()->GetHeight()));
    image->GetPicture()->WriteBinary(stream);
  } else {
    stream.WriteUInt8(GetRecordKind(object));
    stream.WriteUInt8(uint8_t(object.GetAppearance().cutDrawType));
    WriteAppearance(object, stream);
  }
  const Matrix3x3 matrix = object.GetFullTransform();
  for (const auto cell : kCells) stream.WriteDouble(matrix.*cell);
  // Left out for images, and ReadRecord relies on that.
  if (!image)
    stream.WriteUInt32(uint32_t(object.GetChildren().size()) + masks.Get(Masks::kChildren));
  WritePaths(paths, stream, masks, Layout::kObject);
  for (const auto& child : object.GetChildren()) {
    stream.WriteUInt8(GetRecordKind(*child));
    if (!WriteBinary(*child, stream, key)) return false;
  }
  return true;
}

std::unique_ptr<JOV_VektObject> ReadBinary(JOV_BitReader& reader, uint8_t kind, uint32_t key) {
  return ReadRecord(reader, kind, key, 0);
}

// Takes the paths an object owns, not its output paths, and writes children directly after them
// without a kind byte. Looks, matrices and pictures are left out.
void WriteBinaryShapePoints(const JOV_VektObject& object, JOV_BitStream& stream, uint32_t key) {
  const Masks masks = WriteHead(object, stream, key);
  stream.WriteUInt32(uint32_t(object.GetChildren().size()) + masks.Get(Masks::kChildren));
  Paths paths;
  for (const auto& path : object.GetOwnPaths().GetPaths()) paths.push_back(path.get());
  WritePaths(paths, stream, masks, Layout::kShapePoints);
  for (const auto& child : object.GetChildren()) WriteBinaryShapePoints(*child, stream, key);
}

std::unique_ptr<JOV_VektObject> ReadBinaryShapePoints(JOV_BitReader& reader, uint32_t key) {
  return ReadPoints(reader, key, 0);
}

std::unique_ptr<JOV_VektObject> ReadBinaryShape(JOV_BitReader& reader) {
  if (!reader.Skip(3 * sizeof(double))) return nullptr;
  // The fourth number is the record's own units per inch: if it is half the document's, the ratio
  // is 2 and the shape doubles.
  const double ratio = kDocumentUnitsPerInch / reader.ReadDouble();
  ObjectPtr shape = MakeObject(Object::kShape);
  // The empty masks only fill the parameter, as the plain layout does not use them.
  const bool isWhole = ReadPaths(reader, {}, Layout::kPlain, *shape);
  return isWhole && shape->ScaleBy(ratio, ratio) ? std::move(shape) : nullptr;
}
