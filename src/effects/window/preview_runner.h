#pragma once

#include <memory>
#include <optional>

#include "workspace/apply.h"

/// An operation with the settings that it had when it was made.
struct PreviewJob {
  /// Runs on the worker and may outlast its window: it holds on to nothing but copies.
  Operation run;
  /// Asked on the main thread: these are still the settings.
  std::function<bool()> isCurrent;
};

/// Computes previews on a worker, from its own clones of the sources and one run at a time; of the
/// jobs that come in meanwhile the newest wins. Every run gets the same clones, so a job may keep
/// what it has learnt of them. Nothing here ever waits. Main thread only.
class PreviewRunner {
 public:
  /// What the page would show of the sources and the change, as one layer, and the guides.
  using Receiver = std::function<void(ObjectChange::Objects scene, const OperationResult& result)>;

  PreviewRunner(Sources sources, Receiver receiver);
  /// A run that is under way is told to stop and ends unseen.
  ~PreviewRunner();

  /// Does nothing when the job's settings are being worked on, or have been.
  void Request(PreviewJob job);
  void Stop();

  bool IsBusy() const { return m_pRun != nullptr; }
  /// Null unless a run with the present settings has ended.
  OperationResult* GetResult();

 private:
  struct Clones;
  struct Run;

  void Start(PreviewJob job);
  void Finish();

  std::shared_ptr<Clones> m_pClones;
  Receiver m_Receiver;
  std::shared_ptr<Run> m_pRun;
  std::shared_ptr<Run> m_pEnded;
  std::optional<PreviewJob> m_Waiting;
};
