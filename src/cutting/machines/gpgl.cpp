#include "cutting/machines/gpgl.h"

#include <algorithm>

void GpglDevice::Write(std::string_view commands, std::initializer_list<int64_t> numbers) {
  std::string pattern(commands);
  std::ranges::replace(pattern, ' ', *kEnd);
  m_Wire.Put(pattern, numbers) << kEnd;
}

void GpglDevice::WriteForceAndSpeed(int64_t force, int64_t speed) {
  Write("FX%d,0 !%d,0", {force, speed});
}

JOV_VektDevice::Position GpglDevice::GetMatExtent() const {
  const double units = double(Settings().m_nUnitsPerInch);
  return {int64_t(m_Layout.matSize.y * units), int64_t(m_Layout.matSize.x * units)};
}

void GpglDevice::WriteAreaWithMargin(const char* corner) {
  const Position mat = GetMatExtent();
  Write(corner);
  Write("Z%d,%d",
        {mat.y - 31, std::min(mat.x - 31, int64_t(mat.x - 0.4 * Settings().m_nUnitsPerInch))});
}

void GpglDevice::PenUpMove(Position to) {
  m_Wire.FlushPackets();
  Write("L0 M%d,%d", {to.y, to.x});
}

// A run of cuts has no end of its own: the next command's letter ends it.
void GpglDevice::PenDownMove(Position to) {
  m_Wire.Put(m_nPenDownCount == 0 ? "D%d,%d" : ",%d,%d", {to.y, to.x}).FlushPackets();
}

void GpglDevice::WriteTrailer() { Write(" &1,1,1 TB50,0 FO0.H "); }

bool GpglDevice::FinishCommand() {
  WriteTrailer();
  return WaitAfterEnd(500);
}

void GpglDevice::CancelCommand() {
  m_Wire << kEnd;
  Move(m_Last);
  WriteTrailer();
}

void GpglDevice::Jog(Direction direction, int) {
  constexpr char kMotors[] = {2, 1, 4, 8};
  SetMotors(kMotors[direction]);
}

void GpglDevice::SetMotors(char directions) {
  (m_Wire << std::string{'\x1b', '\0', directions}).Flush();
  (m_Wire << kAskStatus).Flush();
  Write("FG");
  if (!m_Wire.Flush()) Fail(CutError::kNotSent);
}
