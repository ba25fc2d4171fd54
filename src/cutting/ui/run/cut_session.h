#pragma once

#include <functional>
#include <map>
#include <memory>

#include "cutting/driver/device.h"
#include "cutting/job/group_choices.h"
#include "cutting/job/job_list.h"
#include "document/tiling.h"

class JOV_Dialog;
class Workspace;

/// With the user's log folder and network password.
std::unique_ptr<JOV_VektDevice> CreateDevice(const Workspace& workspace,
                                             const JOV_VektCutter& cutter);
/// Tells the user of a driver's last error, but for a cancel.
void ReportDeviceError(const JOV_VektDevice& device, JOV_Dialog* owner);

/// What the windows of one run work on: the current page, the user's cutter, its driver and the
/// jobs. They change the cutter's settings and the jobs' groups in place.
class CutSession {
 public:
  /// The workspace has a document. Without a driver for the cutter, HasDevice is false.
  CutSession(Workspace& workspace, JOV_VektCutter& cutter);
  /// Stops the head, switches its pointer off and frees the port. What is ticked stays so for the
  /// project's next run.
  ~CutSession();

  Workspace& workspace;
  JOV_VektData& document;
  JOV_VektPage& page;
  JOV_VektCutter& cutter;
  JOV_VektCutJobList jobs;
  /// What a wizard has measured: the next print and cut goes through it, and no other cut.
  MarkCorrection correction;
  /// The marks that were aimed at before a trace by the pointer; the wizard goes on from them.
  MeasuredMarks tracedMarks;
  /// Where the user has put the head over the first mark. The sheets that follow lie alike.
  JOV_VektDevice::Position firstMark;
  /// The jobs go around a print, which was made once, in one piece and unmirrored: whatever is
  /// chosen for jobs by colour or material, copies, tiles, mirroring and the cut mode rests
  /// meanwhile.
  bool bToMarks = false;
  /// Where the jobs are saved, and whether they are placed for the marks there.
  JOV_Path savePath;
  bool bSaveWithMarks = false;
  /// Without the cut window, its choice of jobs by colour or by material doesn't count.
  bool bByHolderOnly = false;
  /// What the cutter's last jobs have worked with, by holder, since the program was started.
  std::map<int, ToolKind>& inHolders;
  /// The run's last job has been sent, of which the user is told once the cutter is free.
  bool bSent = false;
  /// The shortfall that the user knows of, or has agreed to.
  CutShortfall told;

  JOV_VektCutterSettings& GetSettings() const { return cutter.GetSettings(); }
  bool HasDevice() const { return m_pDevice != nullptr; }
  JOV_VektDevice& GetDevice() const { return *m_pDevice; }
  /// Ends what the driver is in the middle of, and makes one for the model as it is set now.
  void RenewDevice(JOV_Dialog* owner);

  /// Groups the page's objects anew where a choice since the last time asks for that. What the user
  /// has switched off or moved stays so.
  void PrepareJobs();
  /// Makes the jobs from all choices as they are now. When the run begins, or their lines no longer
  /// need the holder that is shown, the first that they need is. False when there is nothing to
  /// cut.
  bool BuildJobs(bool bForFile = false);
  /// The same, with a message where it is false.
  bool BuildAndCheckJobs(JOV_Dialog* owner, bool bForFile = false);
  /// Asks whether to go on with jobs that don't do all that the page asks for, unless the user
  /// knows that already.
  bool ConfirmShortfall(JOV_Dialog* owner);
  /// What is cut belongs to the tiles as they are now. Without it, the page gets its former ones
  /// back, unless the user has changed some.
  void KeepTiles();
  /// What the driver gets for the step that begins at a place, and so what the windows show of it.
  CutTask MakeTask(size_t step) const;
  /// The user has set a job's tool. Its colour is offered the same in the project's later runs.
  void KeepTool(const JOV_VektCutJob& job) { m_Choices.NoteTool(jobs, job, cutter); }

  /// Lets the driver work behind the progress window, with the settings as they are now. False when
  /// the work answers so; GetLastError of the driver tells why.
  using Work = std::function<bool(JOV_VektDevice&, JOV_VektProgress&)>;
  bool RunOnMachine(JOV_Dialog* owner, const Work& work, unsigned titleId = 0);
  void ReportError(JOV_Dialog* owner) const { ReportDeviceError(*m_pDevice, owner); }
  /// Asks first, and tells how it went.
  void TestConnection(JOV_Dialog* owner);

 private:
  /// What the groups depend on.
  struct Grouping {
    bool bTiles, bByColor, bStrokeColors, bMaterialSheets, bSelectedOnly;
    int nModel;
    int64_t nRevision;  // of the page, which the window gives other materials
    std::vector<JOV_VektCutMaterialPreset> vUsual;
    bool operator==(const Grouping&) const = default;
  };

  /// Colours and materials get sheets of their own where that is chosen.
  bool MayHaveSheets() const { return !bByHolderOnly && !bToMarks; }
  void ReleaseMachine(JOV_Dialog* owner);

  std::unique_ptr<JOV_VektDevice> m_pDevice;
  std::optional<Grouping> m_Prepared;
  std::set<int> m_Holders;  // that the jobs' lines ask for
  GroupChoices& m_Choices;
  /// The page's tiles as they were, and what the run began with instead.
  std::optional<JOV_VektTilingData> m_FormerTiles;
  JOV_VektTilingData m_FittedTiles;
};

/// How a cut and its preview on the canvas weld and crop a document's objects. What has a sheet of
/// its own, or a holder, can't be one piece with the rest; without a cutter, all lies on one sheet.
JOV_VektCutJobObjects::SETTINGS GetOutputSettings(const Workspace& workspace,
                                                  const JOV_VektCutter* cutter);
/// The answer to a machine that knows of no mat: 'ok  ' it is in, 'No!!' load it, or 'not!'.
long AskForMat(JOV_Dialog* owner);
