#pragma once

class JOV_VektObject;

/// Programs without gradients fill a clip with hundreds of strips, each nearly in the colour of the
/// one before. Where a group holds such strips, they are only printed, and the clip's frame is cut.
void CutColorStepsAsOne(JOV_VektObject& group, JOV_VektObject& clip);
