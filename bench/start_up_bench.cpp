// From the start to a window that takes input, beside a window with nothing in it. The first run
// includes what is loaded once; set MARLUNE_HOME to keep it out of your own folders.
#include <QApplication>
#include <QMainWindow>

#include <benchmark/benchmark.h>

#include "app/main/start_up.h"
#include "platform/application.h"

namespace {

void EmptyWindow(benchmark::State& state) {
  static int argc = 1;
  static char name[] = "start_up_bench";
  static char* argv[] = {name, nullptr};
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  for (auto _ : state) {
    static auto* application = new platform::Application(argc, argv);
    benchmark::DoNotOptimize(application);
    QMainWindow window;
    window.resize(1280, 720);
    window.show();
    QApplication::processEvents();
  }
}
BENCHMARK(EmptyWindow)->Iterations(1)->Unit(benchmark::kMillisecond);

void WholeProgram(benchmark::State& state) {
  for (auto _ : state) {
    if (!qApp) return state.SkipWithError("runs behind EmptyWindow");
    const AppDelegate program({});
    QApplication::processEvents();
  }
}
BENCHMARK(WholeProgram)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
