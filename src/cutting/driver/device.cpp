// The life of a driver: connecting, running, ending. Its walk over a job is in device_job.cpp.

#include "cutting/driver/device.h"

#include "cutting/connection/peer_protocol.h"
#include "cutting/driver/machine_clock.h"
#include "cutting/driver/progress.h"
#include "foundation/files/in_folder.h"

namespace {

enum DeviceTexts {
  kConnecting = 1000,
  kNoJobText = 106020,
  kNotReadyText = 106021,
  kNoMatText = 106022,
  kCancelledText = 106023,
  kPaperText = 106024,
  kTooNearEdgeText = 106025,
  kMarksNotFoundText = 106026,
  kRefusedText = 106027,
  kNoReplyText = 106028,
  kOutOfReachText = 130305,
  kBeyondFileText = 130605,
  kNoMarkSearchText = 130304,
  kNoDiameterText = 106031,
  kFirmwareFileText = 106032,
  kFirmwareUploadText = 106033,
  kToolDownText = 130400,
  kTooIntricateText = 130700,
  kTooWideForEllipseText = 131550,
  kLongerThanRoundText = 131360,
};

constexpr int kPausePollMs = 50;

unsigned GetTextId(CutError error) {
  using enum CutError;
  switch (error) {
    case kNoJob:
      return kNoJobText;
    case kNotReady:
      return kNotReadyText;
    case kNoMat:
      return kNoMatText;
    case kCancelled:
      return kCancelledText;
    case kCancelledWithToolDown:
      return kToolDownText;
    case kPaper1:
    case kPaper2:
    case kPaper3:
    case kPaper4:
      return kPaperText;
    case kTooNearEdge:
      return kTooNearEdgeText;
    case kMarksNotFound:
      return kMarksNotFoundText;
    case kRefused:
      return kRefusedText;
    case kOutOfReach:
      return kOutOfReachText;
    case kBeyondFile:
      return kBeyondFileText;
    case kTooIntricate:
      return kTooIntricateText;
    case kTooWideForEllipse:
      return kTooWideForEllipseText;
    case kLongerThanRound:
      return kLongerThanRoundText;
    case kNoMarkSearch:
      return kNoMarkSearchText;
    case kNoDiameter:
      return kNoDiameterText;
    case kFirmwareFile:
      return kFirmwareFileText;
    case kFirmwareUpload:
      return kFirmwareUploadText;
    default:
      return kNoReplyText;
  }
}

CutOutline MakeOutline(std::initializer_list<JOV_Point<double>> corners) {
  CutOutline outline;
  for (const JOV_Point<double> corner : corners) outline.path.LineTo(corner.x, corner.y);
  outline.path.Close();
  return outline;
}

}  // namespace

JOV_VektDevice::~JOV_VektDevice() { m_Connection.Close(); }

void JOV_VektDevice::SetDumpPath(const JOV_Path* path, bool bAddExtension) {
  m_DumpPath = path ? std::optional(*path) : std::nullopt;
  if (m_DumpPath && bAddExtension) m_DumpPath->ChangeExtension(GetDumpExtension());
}

void JOV_VektDevice::SetLogFolder(const JOV_Path& folder) {
  m_LogFolder = folder;
  m_pLog = &m_Log;
  OpenNamedLog(m_Cutter.GetProfile().logName);
}

void JOV_VektDevice::OpenNamedLog(const char* name) {
  if (!m_pLog) return;
  std::string fileName = "VEKT_" + (*name ? name : m_Cutter.GetModelName().Std()) + ".txt";
  std::erase(fileName, '/');
  m_Log.SetFileDeferred(InFolder(m_LogFolder, fileName));
}

void JOV_VektDevice::SetProgress(JOV_VektProgress* progress) {
  m_pProgress = progress;
  m_Wire.SetProgress(progress);
}

JOV_String JOV_VektDevice::GetErrorText() const {
  if (m_nLastError == CutError::kNone) return {};
  const bool bConnection =
      m_nLastError == CutError::kCannotOpen || m_nLastError == CutError::kNotSent;
  return bConnection && m_Fault.nKind != ConnectionFault::kNone
             ? m_Fault.GetText()
             : JOV_String(GetTextId(m_nLastError));
}

bool JOV_VektDevice::Fail(CutError error) {
  m_nLastError = error;
  if (m_Wire.IsCancelled()) {
    m_nLastError = CutError::kCancelled;
  } else if (IsConnected() && m_Wire.IsDead()) {
    m_nLastError = CutError::kNotSent;
    m_Fault = m_Wire.GetFault();
  }
  return false;
}

void JOV_VektDevice::SetStatus(unsigned text) {
  if (m_pProgress) m_pProgress->SetStatusId(text);
}

bool JOV_VektDevice::MayGoOn(bool bToolUp) {
  if (m_pProgress && m_pProgress->IsPaused() && m_Wire.CanRead() && PauseMachine(bToolUp) &&
      m_Wire.Flush()) {
    m_pProgress->AcknowledgePause(true);
    while (m_pProgress->IsPaused() && !m_Wire.IsCancelled())
      MachineClock::Get().SleepMs(kPausePollMs);
    if (m_Wire.IsCancelled()) return false;
    m_pProgress->AcknowledgePause(false);
    ResumeMachine();
  }
  return !m_Wire.IsCancelled() && !m_Wire.IsDead();
}

void JOV_VektDevice::Begin(const CutLayout& layout, JOV_VektProgress* progress) {
  m_Layout = layout;
  m_nLastError = CutError::kNone;
  m_Fault = {};
  SetProgress(progress);
  SetStatus(kConnecting);
  if (progress) progress->SetCanCancel(true);
}

bool JOV_VektDevice::IsToFile() const {
  return m_DumpPath || Settings().m_nConnectionType == ConnectionType::kFile;
}

bool JOV_VektDevice::Connect() {
  if (IsConnected() && (m_DumpPath || m_Wire.IsDead())) Close();
  if (IsConnected()) return true;
  m_nLastError = CutError::kNone;
  const Profile& profile = m_Cutter.GetProfile();
  ConnectionRequest request{.port = Settings().GetConnectionPort(),
                            .line = Settings().m_SerialSettings,
                            .vUsbIds = profile.usbIds,
                            .sBluetoothName = profile.bluetoothName,
                            .sCompany = m_Cutter.GetCompanyKey(),
                            .sModel = m_Cutter.GetModelName(),
                            .sPassword = m_sPassword};
  request.port.nType = Settings().m_nConnectionType;
  if (m_DumpPath) request.port = {ConnectionType::kFile, 0, m_DumpPath->GetPathText()};
  DescribeConnection(request);

  const bool bGiven = m_pNextTransport && !m_DumpPath;
  if (bGiven) m_Connection.Adopt(std::move(m_pNextTransport));
  const bool bFound = bGiven || m_Connection.Connect(request);
  if (!bFound ||
      !m_Connection.OpenTransport(request.line, m_pLog, [this] { return m_Wire.IsCancelled(); })) {
    if (m_pLog && !bFound) m_pLog->MarkForKeeping();
    if (m_pLog) m_pLog->Printf("%s", bFound ? "Open Device Failed" : "No Device Found");
    m_Fault = m_Connection.GetFault();
    return Fail(CutError::kCannotOpen);
  }
  m_Wire.Attach(m_Connection.GetTransport(), m_pLog);
  m_Wire.SetPacing(GetPacing());
  return true;
}

bool JOV_VektDevice::BeginJob(const CutLayout& mat, JOV_VektProgress* progress) {
  Begin(mat, progress);
  return (IsConnected() && !m_Wire.IsDead()) || (Connect() && OnTransportOpened());
}

bool JOV_VektDevice::Close() {
  if (!IsConnected()) return true;
  OnClosing();
  const bool bSent = m_Wire.Deliver() || Fail(CutError::kNotSent);
  m_Wire.Attach(nullptr, nullptr);
  m_Connection.Close();
  return bSent;
}

bool JOV_VektDevice::End(bool bWritten) {
  if (!bWritten && m_nLastError == CutError::kNone) Fail(CutError::kNotSent);
  if (!bWritten && !m_Wire.CanRead()) {
    // Half a job is not passed on.
    m_Wire.Attach(nullptr, nullptr);
    m_Connection.Close();
  }
  const CutError error = m_nLastError;
  const bool bPassedOn = !m_Wire.CanRead();  // and all of it will be cut
  if (!bWritten && m_bCutting && IsConnected()) CancelCommand();
  const bool bSent = bWritten && m_bStayOpen && m_Wire.CanRead()
                         ? m_Wire.Deliver() || Fail(CutError::kNotSent)
                         : Close();
  if (!bWritten) m_nLastError = error;
  if (!bSent && m_Wire.IsCancelled() && m_Wire.MayHaveLoweredTool())
    m_nLastError = CutError::kCancelledWithToolDown;
  // In the last moment nothing is left to be held back, but what comes next isn't wanted.
  const bool bDone =
      bWritten && bSent && (bPassedOn || !m_Wire.IsCancelled() || Fail(CutError::kCancelled));
  SetProgress(nullptr);
  m_pTask = nullptr;
  m_Plan = {};
  m_JobOffset = m_Offset = {};
  m_bCutting = m_bMarksRead = m_bStayOpen = false;
  return bDone;
}

bool JOV_VektDevice::Open(const CutTask& task, JOV_VektProgress* progress) {
  SetCutter(task.cutter);
  // The print isn't mirrored, so a mirrored cut would go right through it.
  if (m_bPrintAndCut)
    m_Cutter.GetSettings().m_bCutMirrorH = m_Cutter.GetSettings().m_bCutMirrorV = false;
  m_pTask = &task;
  Begin(task.layout, progress);
  return End(BuildPlan() && Connect() && WriteJob());
}

bool JOV_VektDevice::StartJob(const JOV_VektLocalNetworkCommand_CutJob& job,
                              JOV_VektProgress* progress, const std::function<bool()>& onOpen) {
  Begin({}, progress);
  if (job.vBlocks.empty()) return End(Fail(CutError::kNoJob));
  if (!Connect() || (onOpen && !onOpen())) return End(false);
  m_Last = {};
  StartCutting(job.vBlocks.size());
  for (const std::string& block : job.vBlocks) {
    if (!MayGoOn(true) || !WritePrepared(block)) return End(false);
    Advance(1);
  }
  return End(WaitAfterEnd(2000));
}

bool JOV_VektDevice::WritePrepared(std::string_view block) { return (m_Wire << block).Flush(); }

bool JOV_VektDevice::WaitAfterEnd(int ms) {
  if (m_pProgress) {
    // Nothing is left to be held back.
    m_pProgress->SetPaused(false);
    m_pProgress->SetCanPause(false);
  }
  if (!(m_Wire.CanRead() ? m_Wire.Deliver() : m_Wire.Flush())) return false;
  m_Wire.Linger(ms);
  return true;
}

bool JOV_VektDevice::TestConnection(const CutLayout& mat) {
  Begin(mat, m_pProgress);
  const Profile& profile = m_Cutter.GetProfile();
  OpenNamedLog(*profile.testLogName ? profile.testLogName : profile.logName);
  const bool bSent = End(Connect() && WriteTest() && WaitAfterEnd(1000));
  OpenNamedLog(profile.logName);
  return bSent;
}

bool JOV_VektDevice::TestCut(const Tool& tool, const CutLayout& mat, JOV_VektProgress* progress) {
  // A triangle in a square: when the values are right, the square comes off and leaves it behind.
  CutTask task{.cutter = m_Cutter,
               .layout = {mat.matSize, mat.bVertical, {96, 96, 136, 136}},
               .vTools = {tool},
               .vParts = {{MakeOutline({{96, 96}, {136, 96}, {136, 136}, {96, 136}}),
                           MakeOutline({{116, 104}, {128, 128}, {104, 128}})}},
               .dBladeOffsetMm = Settings().GetBladeOffsetMm(tool),
               .dOvercutMm = Settings().GetOvercutMm(tool)};
  task.cutter.GetSettings().m_nCutMode = CutMode::kOrigin;
  const JOV_VektCutter own = m_Cutter;
  const bool bPrintAndCut = std::exchange(m_bPrintAndCut, false);
  const bool bDone = Open(task, progress);
  m_bPrintAndCut = bPrintAndCut;
  SetCutter(own);
  return bDone;
}

int64_t JOV_VektDevice::GetJogStep(int nStep) const {
  const int64_t steps[] = {2, 10, Settings().m_nJogNormal, Settings().m_nJogFast, 1016};
  return nStep >= 0 && nStep < std::ssize(steps) ? steps[nStep] : 1;
}

void JOV_VektDevice::Jog(Direction direction, int nStep) {
  MoveTo(m_Head + GetJogWay(direction) * GetJogStep(nStep));
}

JOV_VektDevice::Position JOV_VektDevice::GetJogWay(Direction direction) {
  constexpr Position kWays[] = {{0, 1}, {0, -1}, {1, 0}, {-1, 0}};
  return kWays[direction];
}

JOV_VektDevice::Position JOV_VektDevice::GetMarkedJobShift() {
  const bool bPrintAndCut = std::exchange(m_bPrintAndCut, true);
  const Placing placing = GetPlacing();
  m_bPrintAndCut = bPrintAndCut;
  return placing.shift + (placing.bOriginOffset ? GetOriginOffset() : Position{});
}

bool JOV_VektDevice::SetCutMode(CutMode mode) {
  m_Cutter.GetSettings().m_nCutMode = mode;
  return true;
}

JOV_VektDevice::Position JOV_VektDevice::GetLaserOffset() const {
  return {Settings().m_nLaserOffsetX, Settings().m_nLaserOffsetY};
}

JOV_VektDevice::Position JOV_VektDevice::GetOriginOffset() const {
  return {Settings().m_nOriginOffsetX, Settings().m_nOriginOffsetY};
}

bool JOV_VektDevice::ReadRegMarkCommand(JOV_VektRegMarks& marks, unsigned flags) {
  m_nLastError = CutError::kNone;
  m_bMarksRead = IsConnected() ? SearchMarks(marks, flags) : Fail(CutError::kCannotOpen);
  return m_bMarksRead || (m_nLastError == CutError::kNone && Fail(CutError::kMarksNotFound));
}

bool JOV_VektDevice::SearchMarks(JOV_VektRegMarks&, unsigned) {
  return Fail(CutError::kNoMarkSearch);
}
