// Long lists and scrolled drawings: filling them and showing the next part, all of it drawn.

#include <QApplication>
#include <QScrollBar>

#include <benchmark/benchmark.h>

#include "platform/application.h"
#include "ui/controls/list_view.h"
#include "ui/controls/scroll_view.h"
#include "ui/dialog.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/row_views.h"

namespace {

constexpr long kRows = 100'000;

/// A window with a control that fills it.
struct Window : JOV_Dialog {
  // The first window makes the one application that Qt allows in a process, and later windows
  // share it. Qt keeps referring to argc and argv, so they are static as well.
  Window() {
    static int argc = 1;
    static char name[] = "ui_bench";
    static char* argv[] = {name, nullptr};
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    static platform::Application application(argc, argv);
    CreateWindow({0, 0, 800, 600}, kShown);
  }

  // Grabbing draws the widget at once, without waiting for the event loop; the picture itself is
  // thrown away.
  void ShowNow() { NativeView<QWidget>(*this)->grab(); }
};

struct ListWindow : Window {
  ListWindow() {
    list.Create(*this, 'list', {});
    for (const char* title : {"Name", "Size", "Date"}) list.AppendColumn({.strTitle = title});
  }
  // The loop's counter serves as the index of the row just appended, so the list must be empty
  // before this.
  void Fill() {
    for (long row = 0; row < kRows; ++row) {
      list.AppendItem({.strText = "Pattern " + std::to_string(row)});
      list.SetItemText(row, 1, "12 cm");
      list.SetItemText(row, 2, "Monday");
    }
  }

  JOV_ControlListView list;
};

void FillList(benchmark::State& state) {
  ListWindow window;
  for (auto _ : state) {
    // Timed too: from the second round on it removes the 100,000 rows of the round before.
    window.list.DeleteAllItems();
    window.Fill();
    window.ShowNow();
  }
}
BENCHMARK(FillList)->Unit(benchmark::kMillisecond);

void ScrollList(benchmark::State& state) {
  ListWindow window;
  window.Fill();
  window.ShowNow();
  QScrollBar* bar = NativeView<QTreeView>(window.list)->verticalScrollBar();
  for (auto _ : state) {
    // Long jumps that wrap around: with a maximum of 50,000, 48,000 is followed by 5,919. The list
    // must be long enough to scroll, or this would divide by 0.
    bar->setValue((bar->value() + 7919) % bar->maximum());
    window.ShowNow();
  }
}
BENCHMARK(ScrollList)->Unit(benchmark::kMillisecond);

// Content of any length that draws just the stripes in sight, so its drawing work depends on the
// height of the view.
struct Stripes : JOV_ControlScrollViewContent {
  void GetContentSize(long& width, long& height) const override {
    width = 100;
    height = length;
  }
  void Render(JOV_GfxContext2d& context) override {
    long x = 0;
    long y = 0;
    GetScrollPos(x, y);
    // Starts with the stripe at or above the upper edge: for y = 7919 that is stripe 395, drawn
    // from -19 to -9.
    for (long stripe = y / 20; stripe * 20 < y + GetHeight(); ++stripe)
      context.FillRect(JOV_Rect<long>{0, stripe * 20 - y, GetWidth(), stripe * 20 - y + 10},
                       uint32_t(stripe * 99));
  }

  long length = 0;
};

/// The time must not depend on the content's length.
void ScrollDrawing(benchmark::State& state) {
  Window window;
  JOV_ControlScrollView scroll;
  // Declared after the scroll view that it points to, so it is destroyed first.
  Stripes stripes;
  // Set before the views are joined, since GetContentSize reports it.
  stripes.length = state.range(0);
  scroll.Create(window, 'scro', {});
  stripes.Create(window, 'cont', {});
  stripes.SetScrollView(&scroll);
  window.ShowNow();
  long y = 0;
  for (auto _ : state) {
    // In a length of 10,000 the position goes from 0 to 7919 and then to 5838.
    scroll.ScrollTo(0, y = (y + 7919) % stripes.length);
    window.ShowNow();
  }
}
// The lengths are a thousand times apart, so a cost that grows with the length would stand out.
BENCHMARK(ScrollDrawing)
    ->ArgName("length")
    ->Arg(10'000)
    ->Arg(10'000'000)
    ->Unit(benchmark::kMillisecond);

}  // namespace
