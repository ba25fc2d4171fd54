#pragma once

#include "document/operations/sources.h"

namespace JOV_VektObjectUtilsPath {

/// Turns texts into groups of shapes, and makes styles, dashes and attachments the outline. Shapes
/// that are plain already stay as they are.
OperationResult MakeCompound(Sources sources, bool bTextAsFolder = false);

ObjectPointer ConvertShape(const JOV_VektObject& leaf);

}  // namespace JOV_VektObjectUtilsPath

struct JOV_VektShapeCopySettings {
  double fStep = 5;  // of flattening, document units
  bool bSubdivideLines = true;
  bool bFlatten = false;
  bool bFolderPerGroup = true;    // else all shapes lie side by side
  bool bKeepSingleGroup = false;  // one object alone comes in a group too
};

namespace JOV_VektObjectUtilsShapeCopy {

/// Plain shapes for all that is seen of the sources but pictures, in a group. Null without any.
ObjectPointer Copy(Sources sources, const JOV_VektShapeCopySettings& settings = {});

}  // namespace JOV_VektObjectUtilsShapeCopy
