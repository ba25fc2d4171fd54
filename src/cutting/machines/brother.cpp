#include "cutting/machines/drivers.h"
#include "cutting/plotter/hpgl_device.h"

std::unique_ptr<JOV_VektDevice> CreateBrotherDevice(const JOV_VektCutter& cutter) {
  return std::make_unique<JOV_VektDeviceHpgl>(cutter);
}
