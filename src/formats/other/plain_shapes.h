#pragma once

#include "formats/object_builder.h"

class RecordReader;

// What the readers of other cutting programs' files share.

/// Makes a shape of the builder's outline, with a thin stroke. Paths whose ends meet are closed,
/// and the others stay open even under a fill: these files say what is cut, not what is seen.
JOV_VektObject* PaintAsCut(ObjectBuilder& builder,
                           const ImportPaint& stroke = ImportPaint::Stroke());
/// Closes a path that has come round to its start and gone on over its own beginning, as a knife
/// does so that a shape comes loose and a machine so that a seam holds. What lay there twice goes.
void CloseWhereRepeated(JOV_VektPath& path);
/// Fills a shape unless it has open lines, where a fill would only hide what lies below.
void FillIfClosed(JOV_VektObject& shape);
/// Both sides, even where the user has new objects keep their proportions.
bool StretchTo(JOV_VektObject& object, JOV_Point<double> inches);

/// Reads rows of pixels that begin with blue, green and red. Null, with the rows passed over, for a
/// depth without these or a size that can't be.
std::shared_ptr<const JOV_VektPicture> ReadBlueGreenRed(RecordReader& reader, uint32_t width,
                                                        uint32_t height, uint32_t bitsPerPixel,
                                                        uint32_t rowAlignment = 1);
/// The first row lies at the y of the first corner.
void PlacePicture(ObjectBuilder& builder, std::shared_ptr<const JOV_VektPicture> picture,
                  JOV_Point<double> corner, JOV_Point<double> opposite);

/// A text of a program that may have known nothing of UTF-8, and then wrote western characters.
JOV_String DecodeOldText(std::string_view bytes);
