#pragma once

class JOV_Dialog;

/// What the preview of a cut shows, in the program's settings. False when it was cancelled.
bool EditPreviewOptions(JOV_Dialog* owner);

enum class OriginAnswer : long { kCalibrate = 'bCal', kContinue = 'bCon', kCancel = 'not!' };
/// Warns that the cutter doesn't know where its mat begins.
OriginAnswer WarnMatOriginNotSet(JOV_Dialog* owner);
