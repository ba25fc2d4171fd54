/*
 * Times finding the installed fonts, typing into a long text and drawing that text. The font part
 * runs twice, once through the program's own font list and once with bare fontconfig calls, so
 * that the two times can be set side by side. The typing and drawing parts each build the same
 * text with AddLongText in a fresh workspace before their loop starts, so that only the key or the
 * redraw is timed.
 */
#include <benchmark/benchmark.h>
#include <fontconfig/fontconfig.h>

#include "document/fonts/font_list.h"
#include "document/pages/page.h"
#include "document/text/text_object.h"
#include "graphics/gfx_context2d.h"
#include "graphics/installed_fonts.h"
#include "workspace/canvas/page_drawing.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

void ListFonts(benchmark::State& state) {
  for (auto _ : state) {
    // Fontconfig loads its configuration again here, so a round does not profit from what the last
    // one had loaded.
    FcInitReinitialize();
    installed_fonts::Rescan();
    JOV_FontList list;
    list.AddSystemFonts();
    state.counters["fonts"] = double(list.GetList().size());
  }
}
BENCHMARK(ListFonts)->Unit(benchmark::kMillisecond);

/// What fc-list does, without starting a program and without printing.
void ListFontsLikeFcList(benchmark::State& state) {
  for (auto _ : state) {
    FcInitReinitialize();
    FcPattern* all = FcPatternCreate();
    FcObjectSet* keys = FcObjectSetBuild(FC_FAMILY, FC_STYLE, FC_FILE, nullptr);
    FcFontSet* fonts = FcFontList(nullptr, all, keys);
    // The formatted text is freed unread; making it is the cost that counts.
    for (int i = 0; i < fonts->nfont; ++i)
      FcStrFree(FcPatternFormat(fonts->fonts[i], reinterpret_cast<const FcChar8*>("%{=fclist}")));
    state.counters["fonts"] = fonts->nfont;
    FcFontSetDestroy(fonts);
    FcObjectSetDestroy(keys);
    FcPatternDestroy(all);
  }
}
BENCHMARK(ListFontsLikeFcList)->Unit(benchmark::kMillisecond);

/// 100 lines of 50 characters, with the cursor in the first.
JOV_VektObjectGroupText& AddLongText(Workspace& workspace, const JOV_VektTextStyle& style) {
  workspace.NewDocument();
  auto& text = *AsText(workspace.AddObjectToPage(std::make_unique<JOV_VektObjectGroupText>()));
  std::string lines;
  // 49 letters and spaces and the line break make 50, so the text has 5,000 characters.
  for (int i = 0; i < 100; ++i) lines += "The quick brown fox jumps over the lazy dog again\n";
  text.InsertText(lines, style);
  // Position 10 is just before "brown" in the first line, with nearly the whole text behind it.
  text.SetCursor(10);
  return text;
}

/// A key in it, alone and with its undo step.
void KeyStroke(benchmark::State& state, const char* key, bool bUndo) {
  Workspace workspace;
  JOV_VektTextStyle style{.size = 0.1};
  style.font.SetDefaultSystemFont();
  JOV_VektObjectGroupText& text = AddLongText(workspace, style);
  UndoScope(workspace, "Start").Commit();
  for (auto _ : state) {
    // The scope has to exist before the text changes; left empty, the same loop measures the key
    // alone.
    std::optional<UndoScope> step;
    if (bUndo) step.emplace(workspace, "Typing");
    text.InsertText(key, style);
    // Asking for the caret and the bounds brings what they need worked out after a key into the
    // measured time.
    benchmark::DoNotOptimize(text.GetCaret());
    benchmark::DoNotOptimize(text.GetBounds());
    if (step) step->Commit(UndoScope::kJoinPrevious);
  }
}
// The typed characters stay in the text, so a fixed 30 rounds keep it near its first length.
BENCHMARK_CAPTURE(KeyStroke, Letter, "x", false)->Iterations(30)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(KeyStroke, Return, "\n", false)->Iterations(30)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(KeyStroke, LetterWithUndo, "x", true)
    ->Iterations(30)
    ->Unit(benchmark::kMillisecond);

/// What is in sight of it, as after a key that has moved all lines. The argument is the zoom in
/// percent.
void Redraw(benchmark::State& state) {
  Workspace workspace;
  AddLongText(workspace, {.size = 0.1});
  const Viewport view{
      .fZoom = double(state.range(0)) / 100, .origin = {40, 40}, .size = {1200, 700}};
  JOV_GfxContext2d context;
  context.Create(1200, 700, JOV_GfxContext2d::kRgb24);
  ApplyViewport(context, view);
  for (auto _ : state)
    DrawObjectTree(context, view, workspace.GetCurrentPage()->GetRoot(),
                   GetWorkingDrawFlags(workspace.GetSettings()));
}
BENCHMARK(Redraw)->Arg(50)->Arg(100)->Arg(200)->Unit(benchmark::kMillisecond);

}  // namespace
