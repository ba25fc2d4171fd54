#pragma once

class JOV_VektObject;

/// Programs without gradients fill a clip with hundreds of strips, each nearly in the colour of the
/// one before. Where a group holds such strips, they are only printed, and what is cut is an area
/// beneath them that fills the clip. It also keeps the paper from shining through between them.
void CutColorStepsAsOne(JOV_VektObject& group, const JOV_VektObject& clip);
