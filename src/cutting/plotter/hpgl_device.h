/*
 * Declares a device whose commands come from a Dialect, so that machines can differ in data and
 * not in code. SetCutter loads the dialect, which the other methods then read. Derived classes can
 * change how a position is written by overriding ToWire.
 */
#pragma once

#include "cutting/driver/device.h"
#include "cutting/plotter/dialect.h"

/// Drives any machine that speaks a dialect of HP-GL or DMPL.
class JOV_VektDeviceHpgl : public JOV_VektDevice {
 public:
  explicit JOV_VektDeviceHpgl(const JOV_VektCutter& cutter);

  void SetCutter(const JOV_VektCutter& cutter) override;
  void SendJobHeader() override;
  void SendJobTrailer(unsigned flags) override;
  // An empty command still flushes what is waiting.
  void KeepAlive() override { Send(m_Dialect.keepAlive); }
  Jogging GetJogging() const override { return Jogging::kSteps; }
  void Jog(Direction direction, int nStep) override;
  void MoveTo(Position position) override;
  void MoveToAndFlush(Position position) override;
  // Where the dialect has no laser command, the result only says whether the line took the flush.
  bool SwitchPointerOn(bool bMove) override { return Send(m_Dialect.laserOn); }
  bool SwitchPointerOff(bool bMoveBack) override { return Send(m_Dialect.laserOff); }
  bool CutCalibrationCross() override;
  bool TellsMarks() const override { return IsAnswered(m_Dialect.marks); }
  bool ReadRegMarkReply(JOV_VektRegMarks& marks) override;

 protected:
  Placing GetPlacing() const override;
  bool HasFlexCut() const override { return *m_Dialect.flexCut; }
  Wire::Pacing GetPacing() const override { return m_Dialect.pacing; }
  bool InitCommand() override;
  void SetToolData(const Tool& tool, CutAction action) override;
  void PenUpMove(Position to) override;
  void PenDownMove(Position to) override;
  bool FinishCommand() override;
  void CancelCommand() override;
  bool PauseMachine(bool bToolUp) override;
  bool WriteTest() override;
  bool SearchMarks(JOV_VektRegMarks& marks, unsigned flags) override;
  // A later SendJobTrailer then finds nothing open and writes nothing.
  void OnClosing() override { m_bManual = false; }

  /// A position as it is written.
  virtual Position ToWire(Position position) const;
  /// With the first tool's values. Nothing is taken to be set in the machine.
  void WriteHeader();
  // Flushes the text together with what was put on the wire before it, and reports kNotSent if
  // that fails.
  bool Send(std::string_view text) { return (m_Wire << text).Flush() || Fail(CutError::kNotSent); }
  void CutCross(Position centre, int64_t arm);

  Dialect m_Dialect;
  // True from SendJobHeader until SendJobTrailer or closing.
  bool m_bManual = false;
  // The tool index last selected, or -1 if none was since the header.
  int m_nHolder = -1;

 private:
  // Compared as a whole: if one value changes, speed and force are both written again.
  struct ToolValues {
    int64_t upSpeed, speed, force;
    bool operator==(const ToolValues&) const = default;
  };
  ToolValues GetValues(const Tool& tool, CutAction action) const;
  void WriteValues(const Dialect::Values& commands, const ToolValues& values);
  std::string GetChoices(const Tool& tool) const;

  Position m_Kept;  // where the head stayed, which has become the machine's origin
  // Empty means that the next path has to send its values.
  std::optional<ToolValues> m_SentValues;
  std::string m_sSentChoices;
  bool m_bFlexCutting = false;
};
