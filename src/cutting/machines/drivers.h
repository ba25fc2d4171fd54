/*
 * Declares one creator function for each family of machines; each takes the cutter by reference
 * and hands its caller sole ownership of a device through the base class.
 */
#pragma once

#include <memory>

// The names alone are enough for these declarations, but code that destroys a returned pointer
// needs the full definition of JOV_VektDevice, since unique_ptr can't delete an incomplete type.
class JOV_VektCutter;
class JOV_VektDevice;

// The drivers of machines that need more than a dialect; each is in the file of its name.

std::unique_ptr<JOV_VektDevice> CreateBrotherDevice(const JOV_VektCutter& cutter);
std::unique_ptr<JOV_VektDevice> CreateEclipsDevice(const JOV_VektCutter& cutter);
std::unique_ptr<JOV_VektDevice> CreateEclips2Device(const JOV_VektCutter& cutter);
std::unique_ptr<JOV_VektDevice> CreateEclips2ZaggDevice(const JOV_VektCutter& cutter);
std::unique_ptr<JOV_VektDevice> CreateEcraftDevice(const JOV_VektCutter& cutter);
std::unique_ptr<JOV_VektDevice> CreateEdgeScanDevice(const JOV_VektCutter& cutter);
std::unique_ptr<JOV_VektDevice> CreateGraphtecDevice(const JOV_VektCutter& cutter);
std::unique_ptr<JOV_VektDevice> CreateKeyedDevice(const JOV_VektCutter& cutter);
std::unique_ptr<JOV_VektDevice> CreateKnkForceDevice(const JOV_VektCutter& cutter);
std::unique_ptr<JOV_VektDevice> CreatePazzlesDevice(const JOV_VektCutter& cutter);
std::unique_ptr<JOV_VektDevice> CreatePrinterCutterDevice(const JOV_VektCutter& cutter);
std::unique_ptr<JOV_VektDevice> CreateRotaryDevice(const JOV_VektCutter& cutter);
std::unique_ptr<JOV_VektDevice> CreateSilhouetteDevice(const JOV_VektCutter& cutter);
std::unique_ptr<JOV_VektDevice> CreateSkyCutDevice(const JOV_VektCutter& cutter);
