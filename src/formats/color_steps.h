#pragma once

class JOV_VektObject;

/// Programs without gradients fill a clip with hundreds of strips, each nearly in the colour of the
/// one before. Whether a group holds nothing but such strips.
bool AreColorSteps(const JOV_VektObject& group);
