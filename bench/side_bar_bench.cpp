// The side bar beside few and many objects. Set MARLUNE_HOME to keep it out of your own folders.
#include <QApplication>
#include <QWheelEvent>

#include <benchmark/benchmark.h>

#include "app/sidebar/side_bar.h"
#include "document/data.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "platform/application.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/form_loader.h"
#include "workspace/workspace.h"

namespace {

bool StartQt() {
  static int count = 1;
  static char name[] = "side_bar_bench";
  static char* arguments[] = {name, nullptr};
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  return new platform::Application(count, arguments);
}

struct Bar {
  explicit Bar(long objects) {
    static bool started = StartQt();
    benchmark::DoNotOptimize(started);
    JOV_VektPage& page = *workspace.NewDocument().GetCurrentPage();
    for (double x = 0; x < double(objects); ++x)
      page.AddObject(std::make_unique<JOV_VektObjectShape>())
          ->GetOwnPaths()
          .AddOval({x, 0, x + 40, 30});
    window.CreateWindow({0, 0, 325, 900}, JOV_Dialog::kShown);
    bar.CreateChild("JOVNS_VektPropSideBarViewController", &window);
    Settle();
  }

  void Settle() {
    workspace.DeliverNotifications();
    QApplication::processEvents();
  }

  Workspace workspace;
  JOV_Dialog window;
  JOV_VektPropSideBarUI bar{workspace};
};

// A notch of the wheel down and up again, by the number of rows.
void ScrollLayers(benchmark::State& state) {
  Bar bar(state.range(0));
  const auto views = NativeView<QWidget>(bar.bar)->findChildren<QWidget*>();
  QWidget* list = *std::ranges::find(views, long('uLyv'), GetViewId);
  for (auto _ : state)
    for (const int notch : {-120, 120}) {
      QWheelEvent wheel({}, {}, {}, {0, notch}, {}, {}, Qt::NoScrollPhase, false);
      QApplication::sendEvent(list->parentWidget(), &wheel);
      bar.Settle();
    }
}
BENCHMARK(ScrollLayers)->Arg(100)->Arg(10000)->Unit(benchmark::kMillisecond);

// 10,000 objects, by the section that is open above the layers. All others have been open.
void ShowSelection(benchmark::State& state) {
  Bar bar(10000);
  for (long type = 0; type <= 5; ++type) bar.bar.OpenEntry(SectionType(type));
  bar.bar.OpenEntry(SectionType(state.range(0)));
  bar.workspace.GetCurrentPage()->SelectAll();
  for (auto _ : state) {
    bar.workspace.Notify(Workspace::kSelection);
    bar.Settle();
  }
}
BENCHMARK(ShowSelection)->DenseRange(0, 3)->Unit(benchmark::kMillisecond);

}  // namespace
