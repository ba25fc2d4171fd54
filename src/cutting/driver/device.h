#pragma once

#include <map>
#include <memory>
#include <optional>

#include "cutting/connection/connection.h"
#include "cutting/driver/cut_plan.h"
#include "cutting/driver/wire.h"
#include "cutting/job/cut_task.h"
#include "foundation/debug_log.h"

class JOV_VektProgress;
struct JOV_VektLocalNetworkCommand_CutJob;

enum class CutError {
  kNone = 0,
  kNoJob = 1,
  kNotReady = 3,
  kNoMat = 4,
  kNoPosition = 5,
  kCancelled = 6,
  kNoStatus = 13,
  kPaper1 = 14,  // the four ways in which a machine with a tray refuses its paper
  kPaper2 = 15,
  kPaper3 = 16,
  kPaper4 = 17,
  kCannotOpen = 19,
  kTooNearEdge = 27,
  kMarksNotFound = 29,
  kNotSent = 40,  // the connection failed on the way
  kRefused = 41,
  kNoReply = 42,
  kOutOfReach = 43,
  kNoMarkSearch = 44,
  kNoDiameter = 45,
  kFirmwareFile = 46,
  kFirmwareUpload = 47,
  kBeyondFile = 48,             // as the machine reads it, it has a smaller area than the mat
  kCancelledWithToolDown = 60,  // or it may be: the machine didn't take the end of the job
  kTooIntricate = 70,
  kTooWideForEllipse = 71,
  kLongerThanRound = 72,
};

/// Talks to one machine: runs jobs, and moves it by hand.
///
///     auto device = CreateDevice(cutter);
///     if (!device->Open(jobs.MakeTask(0, cutter), &progress)) Show(device->GetErrorText());
///
///     if (device->BeginJob(CutLayout::Of(document))) device->SendJobHeader();
///     device->Jog(device->kUp, 2);  // ... and so on
///     device->SendJobTrailer(device->kReturnHome);
///     device->Close();
///
/// It works on a copy of the cutter. Everything that reaches the machine may wait, and belongs on a
/// worker; one thread at a time. Whatever answers false has set the error, and what a machine can't
/// do does nothing. Positions are machine units.
class JOV_VektDevice {
 public:
  using Position = JOV_Point<int64_t>;
  using Tool = JOV_VektCutterSettingsToolData;

  explicit JOV_VektDevice(const JOV_VektCutter& cutter) : m_Cutter(cutter) {}
  virtual ~JOV_VektDevice();
  JOV_VektDevice(const JOV_VektDevice&) = delete;
  JOV_VektDevice& operator=(const JOV_VektDevice&) = delete;

  // Before it is used.

  /// After the settings of the same model have changed.
  virtual void SetCutter(const JOV_VektCutter& cutter) { m_Cutter = cutter; }
  const JOV_VektCutter& GetCutter() const { return m_Cutter; }
  /// The origin and the count of pages, which some machines change. On the main thread.
  virtual void StoreSettings(JOV_VektCutterSettings& settings) const {}
  /// Jobs go into this file until it is taken back, and nothing to the machine.
  void SetDumpPath(const JOV_Path* path, bool bAddExtension = true);
  const JOV_Path* GetDumpPath() const { return m_DumpPath ? &*m_DumpPath : nullptr; }
  virtual const char* GetDumpExtension() const { return "plt"; }
  /// Where it keeps a log, if anywhere.
  void SetLogFolder(const JOV_Path& folder);
  /// For a machine on another computer.
  void SetNetworkPassword(const JOV_String& password) { m_sPassword = password; }
  /// The next connection is this one, whatever the settings say.
  void SetTransport(std::unique_ptr<JOV_Device> transport) {
    m_pNextTransport = std::move(transport);
  }
  /// The job is cut to the marks that the cutter's settings have laid out. A machine that finds
  /// them by itself does so first, unless ReadRegMarkCommand has been called for this job.
  void SetPrintAndCut(bool bOn) { m_bPrintAndCut = bOn; }
  bool GetPrintAndCut() const { return m_bPrintAndCut; }
  /// The pointer traces the outer outlines, and nothing is cut.
  void SetLaserMode(bool bOn) { m_bLaserMode = bOn; }
  bool GetLaserMode() const { return m_bLaserMode; }
  /// Lets the user cancel what follows; jobs bring their own.
  void SetProgress(JOV_VektProgress* progress);

  /// No command is known that makes this machine cut such lines otherwise than the others.
  bool Lacks(CutAction action) const;
  /// The task leaves it to a later one to feed the material or to park the head.
  virtual bool PutsOffLastMove(const CutTask& task) const {
    return task.bFeedPutOff && !m_bPrintAndCut;
  }
  bool IsToFile() const;

  CutError GetLastError() const { return m_nLastError; }
  void ClearError() { m_nLastError = CutError::kNone; }
  /// What happened and what to do about it.
  JOV_String GetErrorText() const;
  const ConnectionFault& GetConnectionFault() const { return m_Fault; }

  // Whole runs. Each connects unless it is connected, and is closed when it returns.

  /// True only when all of the job has left the computer. The caller sets the progress to done.
  bool Open(const CutTask& task, JOV_VektProgress* progress);
  /// Passes on what another computer has prepared, if `onOpen`, which is called before the first
  /// byte, agrees.
  bool StartJob(const JOV_VektLocalNetworkCommand_CutJob& job, JOV_VektProgress* progress,
                const std::function<bool()>& onOpen = {});
  /// Moves the head a little and back.
  bool TestConnection(const CutLayout& mat = {});
  /// A small figure where the head is, to try a tool's values.
  virtual bool TestCut(const Tool& tool, const CutLayout& mat = {},
                       JOV_VektProgress* progress = nullptr);

  // By hand, between BeginJob and Close.

  bool BeginJob(const CutLayout& mat = {}, JOV_VektProgress* progress = nullptr);
  bool IsConnected() const { return m_Connection.IsOpen(); }
  /// Waits until all is sent. False when it wasn't.
  bool Close();

  enum TrailerFlags : unsigned {
    kReturnHome = 0x1,
    kKeepPosition = 0x2,  // a print and cut that follows counts from before the head was moved
    kSetOrigin = 0x200,   // where the head is
    kLeaveOpen = 0x400,   // a job follows at once
  };
  virtual void SendJobHeader() { m_Head = {}; }
  virtual void SendJobTrailer(unsigned flags) {}
  /// Every second, for the models whose profile asks for it.
  virtual void KeepAlive() {}

  /// In steps, up and down are the machine's y, right and left its x. Machines that move until they
  /// are stopped take them as the user sees them.
  enum Direction { kUp, kDown, kRight, kLeft };
  enum class Jogging { kNone, kSteps, kUntilStopped };
  virtual Jogging GetJogging() const { return Jogging::kNone; }
  /// `nStep` is 0 to 4, from fine to coarse; from 3 on it is fast for those that move until
  /// stopped.
  virtual void Jog(Direction direction, int nStep);
  virtual void StopMoving() {}
  int64_t GetJogStep(int nStep) const;
  virtual void MoveTo(Position position) {}
  /// Brings the pointer, and not the blade, over a position.
  virtual void MoveToAndFlush(Position position) { MoveTo(position); }
  virtual void MoveHome() {}
  /// One move with the tool up or down as a job of its own, to try the machine.
  virtual bool PlotTo(Position position, bool bToolDown) { return false; }
  /// What a job of print and cut adds to its positions, and a move by hand doesn't.
  virtual Position GetMarkedJobShift();
  /// Where it was last sent. The machines that can tell are asked by QueryHeadPosition.
  virtual Position GetHeadPosition() const { return m_Head; }
  virtual bool QueryHeadPosition() { return true; }
  virtual bool ResetOrigin() { return false; }

  virtual bool SwitchPointerOn(bool bMove) { return false; }
  virtual bool SwitchPointerOff(bool bMoveBack) { return false; }
  /// Machines that show the place of a job with their pointer switch it and move. The caller stores
  /// the mode in the real settings too.
  virtual bool SetCutMode(CutMode mode);
  virtual Position GetBladeOrigin() const { return {}; }
  virtual Position GetPointerOrigin() const { return {}; }

  virtual bool IsMatLoaded() const { return true; }
  void SetMatLoaded(bool bLoaded) { m_Cutter.GetMachineState().bMatLoaded = bLoaded; }
  virtual bool LoadMat() { return false; }
  virtual bool UnloadMat() { return false; }
  virtual bool ToggleMat() { return IsMatLoaded() ? UnloadMat() : LoadMat(); }
  /// Empty when it doesn't tell.
  virtual JOV_String QueryVersion() { return {}; }

  /// Around the head, whose position it remembers.
  virtual bool CutCalibrationCross() { return false; }
  Position GetCalibrationPoint() const { return m_CalibrationPoint; }
  /// Of the sensor from the blade, for machines that keep it themselves.
  virtual bool QueryMarkSensorOffset(Position& offset) { return false; }
  virtual bool SetMarkSensorOffset(Position offset) { return false; }

  enum SearchFlags : unsigned {
    kSearchFromHead = 0x1,  // the user has put it over the first mark
    kSearchAgain = 0x2,     // at other places, when the first try fails
  };
  /// Starts the machine's search for marks that are laid out. Afterwards ReadRegMarkReply has the
  /// measured ones in `marks`, but for machines that correct by themselves.
  bool ReadRegMarkCommand(JOV_VektRegMarks& marks, unsigned flags = kSearchAgain);
  virtual bool ReadRegMarkReply(JOV_VektRegMarks& marks) { return m_bMarksRead; }
  /// Its search is of no use unless it can answer.
  virtual bool TellsMarks() const { return false; }
  /// The next job searches again.
  void ForgetMarks() { m_bMarksRead = false; }

  /// The camera in the head and the depth of its tools; null for a machine without.
  virtual class CameraHead* GetCameraHead() { return nullptr; }

  /// Reads the file; it needs no connection. The upload can't be cancelled.
  virtual bool CheckFirmwareFile(const JOV_Path& file) { return Fail(CutError::kFirmwareFile); }
  virtual bool UploadFirmware() { return Fail(CutError::kFirmwareUpload); }

 protected:
  // What a driver says about its machine.

  /// Where its jobs go.
  struct Placing {
    CutMode nMode;
    bool bOriginAtMark = false;             // in print and cut
    bool bMarksMeasuredFromOrigin = false;  // which is where the first one was expected
    bool bClamps = false;                   // it takes no negative positions
    bool bOriginOffset = true;              // that of the settings is added
    Position shift = {};
    int64_t nFarthest = INT32_MAX;
    // In a rotary attachment:
    int64_t nAcrossEllipse = INT32_MAX;  // to either side along y
    int64_t nRound = INT32_MAX;          // along x, until it comes back to the start
  };
  virtual Placing GetPlacing() const { return {Settings().m_nCutMode}; }
  virtual bool HasFlexCut() const { return false; }
  virtual PlanStyle GetPlanStyle() const { return {}; }
  virtual void DescribeConnection(ConnectionRequest& request) const {}
  virtual Wire::Pacing GetPacing() const { return {}; }

  /// The job from header to end; the rest is for this one to call.
  virtual bool WriteJob();
  virtual bool InitCommand() = 0;
  /// Before the first path, and whenever either has changed.
  virtual void SetToolData(const Tool& tool, CutAction action) {}
  virtual bool WritePath(const CutPlanPath& path);
  /// Before each pass along a path, counted from 1.
  virtual void SetPass(const CutPlanPath& path, int nPass) {}
  /// With all offsets. `m_nPenDownCount` is 0 for the first cut after a move.
  virtual void PenUpMove(Position to) = 0;
  virtual void PenDownMove(Position to) = 0;
  /// The move after the cut and the end of the job.
  virtual bool FinishCommand() = 0;
  /// Lifts the tool and ends a job that was given up, after any command.
  virtual void CancelCommand() = 0;
  /// Whether it stands still now. Without a command for that it does only with its tool up, once
  /// nothing more comes.
  virtual bool PauseMachine(bool bToolUp) { return bToolUp; }
  virtual void ResumeMachine() {}
  virtual bool WriteTest() = 0;
  virtual bool WritePrepared(std::string_view block);
  virtual bool SearchMarks(JOV_VektRegMarks& marks, unsigned flags);
  virtual bool OnTransportOpened() { return true; }
  virtual void OnClosing() {}

  // What it has for that.

  const JOV_VektCutterSettings& Settings() const { return m_Cutter.GetSettings(); }
  /// Of the job's first path; the first holder's without a job.
  const Tool& GetFirstTool() const;
  static Position GetJogWay(Direction direction);
  Position GetLaserOffset() const;
  Position GetOriginOffset() const;
  /// A cancel or a failed line takes the place of the error that follows from it. False.
  bool Fail(CutError error);
  /// Serves the Pause button. False after a cancel or a failure.
  bool MayGoOn(bool bToolUp = false);
  void SetStatus(unsigned text);
  /// Looks for the marks unless that is done, and makes the plan anew when they were measured.
  bool FindMarksInJob();
  /// The plan once for each copy, or once when it has all of them.
  bool CutPaths();
  /// Both keep the counts and the job's extent.
  void Move(Position to);
  void Cut(Position to);
  Position Place(JOV_Point<double> point) const { return RoundPosition(point) + m_Offset; }
  /// As the settings ask. The material is fed along the machine's x, or along its y.
  Position GetAfterCutPosition(bool bFeedsAlongY = false) const;
  /// The commands that end a job have been written: waits until the machine has them, and then for
  /// so long.
  bool WaitAfterEnd(int ms);
  JobPlacement GetPlacement() const { return {m_Cutter, m_Layout}; }

  JOV_VektCutter m_Cutter;
  CutLayout m_Layout;
  const CutTask* m_pTask = nullptr;  // while a job runs
  CutPlan m_Plan;
  JOV_VektUsb_Base m_Connection;
  Wire m_Wire;
  JOV_DebugLog* m_pLog = nullptr;
  Position m_JobOffset;
  Position m_Offset;  // that and the copy's
  Position m_Head;    // by hand; without offsets
  Position m_Last;    // of the last move or cut of a job
  Position m_CalibrationPoint;
  int64_t m_nPenDownCount = 0;
  /// A cut that is no longer than this on either axis is left to the next one.
  int64_t m_nShortestCut = 0;
  bool m_bPrintAndCut = false;
  bool m_bLaserMode = false;
  bool m_bStayOpen = false;  // after this job

 private:
  void Begin(const CutLayout& layout, JOV_VektProgress* progress);
  /// By an empty name, the model's.
  void OpenNamedLog(const char* name);
  bool Connect();
  bool BuildPlan();
  bool PlaceJob();
  bool CheckReach(const Placing& placing);
  void StartCutting(size_t steps);
  bool WritePierced(const CutPlanPath& path);
  PlanTool DescribeTool(const Tool& tool) const;
  void Advance(size_t steps);
  /// Ends every whole run, however far it came.
  bool End(bool bWritten);

  std::optional<JOV_Path> m_DumpPath;
  std::unique_ptr<JOV_Device> m_pNextTransport;
  JOV_Path m_LogFolder;
  JOV_DebugLog m_Log;
  JOV_String m_sPassword;
  JOV_VektProgress* m_pProgress = nullptr;
  std::vector<JOV_Point<double>> m_vCopies;
  /// Where the last copy or job has left the blade of each holder, if it has used one.
  std::map<int, std::optional<JOV_Point<double>>> m_BladeHeadings;
  Position m_Farthest;
  long m_nStepsDone = 0;
  bool m_bMarksRead = false;
  bool m_bCutting = false;
  CutError m_nLastError = CutError::kNone;
  ConnectionFault m_Fault;
};

/// A head with a camera, whose tools are lowered by a motor.
class CameraHead {
 public:
  virtual void ShowEye() = 0;
  virtual void MoveEyeTo(JOV_Point<int64_t> position) = 0;
  /// In percent; 0 without an answer.
  virtual int GetEyeProgress() = 0;
  /// Where its last picture can be fetched, as JPEG. Empty without a host.
  virtual JOV_String GetEyeImageUrl() const = 0;
  virtual void SelectToolNumber(int holder) = 0;
  /// Lifts the tool; at (0, 0) without moving.
  virtual void RaiseTo(JOV_Point<int64_t> position) = 0;
  /// Lowers it to the surface height of the settings.
  virtual void SendBaseDepth() = 0;

 protected:
  ~CameraHead() = default;
};

/// The driver of a cutter's model; null for one that has none.
std::unique_ptr<JOV_VektDevice> CreateDevice(const JOV_VektCutter& cutter);
