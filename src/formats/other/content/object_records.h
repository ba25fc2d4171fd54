#pragma once

#include <cstdint>
#include <memory>

class JOV_BitReader;
class JOV_BitStream;
class JOV_VektObject;

// Objects as content files hold them. Counts, coordinates and node types carry masks that come of
// the file's key and two random words of each record; docs/content-files.md has the layout.

/// The kind under which an object is stored: a layer, a group, a picture or a shape.
uint8_t GetRecordKind(const JOV_VektObject& object);

/// An object with all below it, as it is cut: texts as outlines, attachments in place of theirs.
/// False for what a record can't hold: more than 65,535 paths in one object, or clipping.
bool WriteBinary(const JOV_VektObject& object, JOV_BitStream& stream, uint32_t key);
/// Null for a damaged record, as for the two below.
std::unique_ptr<JOV_VektObject> ReadBinary(JOV_BitReader& reader, uint8_t kind, uint32_t key);

/// The lighter record of names and outlines alone.
void WriteBinaryShapePoints(const JOV_VektObject& object, JOV_BitStream& stream, uint32_t key);
std::unique_ptr<JOV_VektObject> ReadBinaryShapePoints(JOV_BitReader& reader, uint32_t key);
/// One outline without masks, in a resolution of its own.
std::unique_ptr<JOV_VektObject> ReadBinaryShape(JOV_BitReader& reader);
