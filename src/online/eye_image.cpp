/*
 * Asks the camera head for its picture's address, fetches up to 16 MiB from there as from a local
 * device, and returns the picture only if it decodes and isn't cut off.
 */
#include "online/eye_image.h"

#include "cutting/driver/device.h"
#include "imaging/codecs/jpeg_image.h"
#include "online/http.h"

std::unique_ptr<JOV_ImageJpg> CaptureEyeImage(const CameraHead& head, const Cancel& cancel) {
  const JOV_String url = head.GetEyeImageUrl();
  if (url.IsEmpty()) return nullptr;
  const HttpReply reply =
      JOV_InternetHttp{
          .url = url.Std(), .mostBytes = size_t{16} << 20, .isLocalDevice = true, .cancel = cancel}
          .Send();
  auto picture = std::make_unique<JOV_ImageJpg>();
  if (!reply || !picture->LoadMemory(reply.body) || picture->GetDetails().cutOff) return nullptr;
  return picture;
}
