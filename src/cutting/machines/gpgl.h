#pragma once

#include "cutting/driver/device.h"

/// What the machines that speak GP-GL share. Commands end in 0x03, and positions have y first.
class GpglDevice : public JOV_VektDevice {
 public:
  using JOV_VektDevice::JOV_VektDevice;

  Jogging GetJogging() const override { return Jogging::kUntilStopped; }
  void Jog(Direction direction, int nStep) override;
  void StopMoving() override { SetMotors(0); }
  void SendJobTrailer(unsigned flags) override { StopMoving(); }

 protected:
  static constexpr const char* kEnd = "\x03";
  static constexpr std::string_view kAskStatus = "\x1b\x05";

  Placing GetPlacing() const override {
    return {.nMode = Settings().m_nCutMode, .bOriginAtMark = true};
  }
  void PenUpMove(Position to) override;
  void PenDownMove(Position to) override;
  bool FinishCommand() override;
  void CancelCommand() override;
  virtual void SetMotors(char directions);

  /// Appends commands, each with its end; blanks part them.
  void Write(std::string_view commands, std::initializer_list<int64_t> numbers = {});
  void WriteForceAndSpeed(int64_t force, int64_t speed);
  /// From the edge that the machine can't reach, to the mat's other end.
  void WriteAreaWithMargin(const char* corner);
  void WriteTrailer();
  /// In the machine: x along the mat's height.
  Position GetMatExtent() const;
};
