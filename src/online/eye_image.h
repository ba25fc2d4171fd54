#pragma once

#include <memory>

#include "foundation/cancel.h"

class CameraHead;
class JOV_ImageJpg;

/// Fetches the picture that the camera on a machine's head has taken last. It waits for the
/// machine, so it belongs on a worker. Null when nothing comes back, or no whole JPEG.
std::unique_ptr<JOV_ImageJpg> CaptureEyeImage(const CameraHead& head, const Cancel& cancel = {});
