#include "effects/window/preview_runner.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <thread>

#include "document/objects/artwork.h"
#include "document/objects/root.h"
#include "document/objects/shape.h"
#include "document/paths/path_polygons.h"
#include "document/text/text_on_path.h"
#include "foundation/worker.h"

namespace {

using Clock = std::chrono::steady_clock;
using Objects = ObjectChange::Objects;

/// So long a run goes on after newer settings have come: what follows a slider is seen to move.
constexpr std::chrono::milliseconds kGrace{200};

std::atomic<int> s_nRuns = 0;

/// Keeps the program from taking its tables away under runs that their windows have left behind.
/// One that is deep in a polygon operation can't be stopped and may take minutes. All has been
/// saved by now, so the program then ends without clearing up.
void AwaitRuns(int status, void*) {
  const auto end = Clock::now() + std::chrono::seconds(2);
  while (s_nRuns > 0 && Clock::now() < end)
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  if (s_nRuns == 0) return;
  std::fflush(nullptr);
  std::_Exit(status);
}

Objects CopyObjects(const Objects& objects) {
  Objects copies;
  for (const ObjectPointer& object : objects) copies.push_back(object->Clone(true));
  return copies;
}

ObjectChange CopyChange(const ObjectChange& change) {
  ObjectChange copy;
  for (const auto& [id, objects] : change.replacements)
    copy.replacements.push_back({id, CopyObjects(objects)});
  for (const auto& [place, id, objects] : change.additions)
    copy.additions.push_back({place, id, CopyObjects(objects)});
  copy.moves = change.moves;
  return copy;
}

Objects MakeScene(Sources wholes, const ObjectChange& change) {
  Objects scene;
  auto page = std::make_unique<JOV_VektObjectRoot>();
  for (const JOV_VektObject* whole : wholes) page->AddChild(whole->Clone(true));
  ApplyToPage(*page, CopyChange(change));
  FollowTextGuides(*page);
  // Stones and the like are made when they are first asked for, which shall not be in drawing.
  page->GetOutputBounds();
  scene.push_back(std::move(page));
  if (change.guides.empty()) return scene;

  JOV_VektObject& guides = *scene.emplace_back(std::make_unique<JOV_VektObjectShape>());
  for (const JOV_VektPath& guide : change.guides) AddCopy(guides.GetOwnPaths(), guide);
  guides.SetFillType(FillType::kNone);
  guides.SetStrokeType(StrokeType::kColor);
  guides.SetStrokeColor(JOV_Color(0x3D, 0x9B, 0xE0));
  constexpr double kThinnest = 0.001;  // which is drawn one pixel wide
  guides.SetStrokeWidth(kThinnest);
  return scene;
}

}  // namespace

struct PreviewRunner::Clones {
  Objects owned;
  ObjectList sources, wholes;  // one that was picked alone may be the line of a text
};

struct PreviewRunner::Run {
  PreviewJob job;
  PreviewRunner* runner = nullptr;  // null once that has gone
  std::atomic<bool> isOutdated = false;
  std::atomic<bool> isStopped = false;
  OperationResult result;
  Objects scene;
};

PreviewRunner::PreviewRunner(Sources sources, Receiver receiver)
    : m_pClones(std::make_shared<Clones>()), m_Receiver(std::move(receiver)) {
  const auto clone = [this](const JOV_VektObject& object) {
    return m_pClones->owned.emplace_back(object.Clone(true)).get();
  };
  for (const JOV_VektObject* source : sources) {
    const JOV_VektObject& whole = GetWhole(*source);
    m_pClones->sources.push_back(clone(*source));
    m_pClones->wholes.push_back(&whole == source ? m_pClones->sources.back() : clone(whole));
  }
}

PreviewRunner::~PreviewRunner() {
  Stop();
  if (m_pRun) m_pRun->runner = nullptr;
}

void PreviewRunner::Request(PreviewJob job) {
  if (!m_pRun) {
    if (!GetResult()) Start(std::move(job));
  } else if (m_pRun->isOutdated || !m_pRun->job.isCurrent()) {
    m_pRun->isOutdated = true;
    m_Waiting = std::move(job);
  }
}

void PreviewRunner::Stop() {
  m_Waiting.reset();
  if (m_pRun) m_pRun->isStopped = m_pRun->isOutdated = true;
}

OperationResult* PreviewRunner::GetResult() {
  return m_pEnded && m_pEnded->job.isCurrent() ? &m_pEnded->result : nullptr;
}

void PreviewRunner::Start(PreviewJob job) {
  [[maybe_unused]] static const int s_once = on_exit(AwaitRuns, nullptr);
  m_pRun = std::make_shared<Run>();
  m_pRun->job = std::move(job);
  m_pRun->runner = this;
  const auto compute = [run = m_pRun, clones = m_pClones] {
    const Cancel cancel([&run, end = Clock::now() + kGrace] {
      if (run->isOutdated && Clock::now() > end) run->isStopped = true;
      return run->isStopped.load();
    });
    run->result = run->job.run(clones->sources, cancel);
    if (!run->isStopped) run->scene = MakeScene(clones->wholes, run->result.change);
    --s_nRuns;
  };
  const auto finish = [run = m_pRun] {
    if (run->runner) run->runner->Finish();
  };
  ++s_nRuns;
  if (StartWorkerThread({.work = [compute](JOV_Thread&) { compute(); }, .finish = finish})) return;
  compute();
  finish();
}

void PreviewRunner::Finish() {
  const std::shared_ptr<Run> run = std::exchange(m_pRun, nullptr);
  if (!run->isStopped) m_pEnded = run;
  if (std::optional<PreviewJob> next = std::exchange(m_Waiting, {})) Start(std::move(*next));
  if (run == m_pEnded) m_Receiver(std::move(run->scene), run->result);
}
