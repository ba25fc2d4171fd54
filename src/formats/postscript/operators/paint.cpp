/*
 * Painting and clipping use the current path, or rectangles, user paths, shadings and forms given
 * as operands. Rectangles, user paths and forms are painted inside RunInState, which lends them a
 * state of their own, so the program's path and settings come back afterwards. FillPath,
 * StrokePath and ClipToPath do the work on whatever path is current. Without a painter nothing is
 * drawn, yet operands are still taken and paths still change.
 */
#include "formats/paint/shading.h"
#include "formats/paint/stroke_outline.h"
#include "formats/postscript/operators.h"

namespace ps {
namespace {

using Action = void (*)(VM&);

void Fill(VM& vm) { FillPath(vm, ObjectFillRule::kWinding); }
void EvenOddFill(VM& vm) { FillPath(vm, ObjectFillRule::kEvenOdd); }

template <Action paint>
void PaintPath(VM& vm, Operands) {
  // Painting reads the current path, so it can be dropped only afterwards.
  paint(vm);
  vm.GetState().NewPath();
}

// Four numbers, or an array of them in fours.
paint::Path TakeRects(VM& vm) {
  paint::Numbers numbers(4);
  if (vm.Peek().type == Object::kArray)
    numbers = ToNumbers(vm.Pop().GetElements());
  else
    for (size_t i = 4; i-- > 0;) numbers[i] = vm.Pop('n').GetReal();
  vm.Step(numbers.size());
  paint::Path path;
  // Up to three numbers left over at the end are ignored: ten numbers make two rectangles. The
  // corners go through the current matrix here, so the path is already in page coordinates.
  for (size_t i = 0; i + 3 < numbers.size(); i += 4)
    path.AddRect(numbers[i], numbers[i + 1], numbers[i + 2], numbers[i + 3],
                 vm.GetState().look.matrix);
  return path;
}

template <Action paint>
void PaintRects(VM& vm, Operands) {
  // Rectangles come in fours, so an array of six can't be a list of them and is taken as a matrix
  // for the pen.
  const bool hasMatrix = vm.Peek().type == Object::kArray && vm.Peek().length == 6;
  const Matrix3x3 pen = hasMatrix ? ToMatrix(vm.Pop()) : Matrix3x3();
  // Built before the pen's matrix comes in, which thus shapes the line but doesn't move the
  // corners.
  paint::Path rects = TakeRects(vm);
  RunInState(vm, vm.GetState().look, [&] {
    // RunInState has just begun an empty path, so the rectangles have to be put in here, inside
    // the run.
    vm.GetState().path = std::move(rects);
    vm.GetState().look.matrix = pen * vm.GetState().look.matrix;
    paint(vm);
  });
}

// Runs in the program's own state, since the clip has to outlast the operator. The path that was
// current is lost.
void ClipToRects(VM& vm, Operands) {
  vm.GetState().path = TakeRects(vm);
  ClipToPath(vm, ObjectFillRule::kWinding);
  vm.GetState().NewPath();
}

// The array runs as a procedure, and its path operators add to the current path.
void AppendUserPath(VM& vm, Operands a) { vm.Call(a->Executable()); }

template <Action paint>
void PaintUserPath(VM& vm, Operands a) {
  RunInState(vm, vm.GetState().look, [&] {
    AppendUserPath(vm, a);
    paint(vm);
  });
}

void Shade(VM& vm, Operands a) {
  const paint::Value shading = vm.ToValue(*a);
  const auto gradient =
      paint::ReadShading(shading, paint::ReadColorSpace(shading.Get("ColorSpace")));
  if (vm.GetPainter())
    vm.GetPainter()->Shade(gradient, shading.Get("BBox").GetNumbers(), vm.m_Page,
                           vm.GetState().look);
  // Without a gradient the shading is noted as a gap. A mesh may have its data in a file that the
  // program is also read from, so the rest of it is read away; otherwise the data would be taken
  // for program text.
  if (gradient) return;
  vm.NoteGap(kGapLooks);
  if (const Object mesh = vm.Get(*a, "DataSource"); mesh.type == Object::kFile)
    mesh.file->GetRest();
}

void RunForm(VM& vm, Operands a) {
  const paint::Value form = vm.ToValue(*a);
  paint::State look = vm.GetState().look;
  // The form's matrix has to be in place before the clip, because BBox is in the form's
  // coordinates.
  look.matrix = form.Get("Matrix").GetMatrix() * look.matrix;
  look.ClipToBox(form.Get("BBox").GetNumbers());
  // PaintProc expects the form's dictionary on the stack, so it is handed over as the one operand.
  RunInState(vm, look, [&] { vm.Call(vm.Get(*a, "PaintProc"), {a, 1}); });
}

void IsInside(VM& vm, Operands a) {
  // One operand is already gone. If it was a number, it was half of a point, and the other half
  // has to go too.
  if (a->IsNumber()) vm.Pop();
  vm.Push(Boolean(false));
}

void RestoreClip(VM& vm, Operands) {
  auto& saved = vm.GetState().savedClips;
  // With nothing saved, the clip stays as it is.
  if (saved.empty()) return;
  vm.GetState().look.clip = saved.back();
  saved.pop_back();
}

void SaveClip(VM& vm, Operands) {
  // The list belongs to one graphics state and is copied along with it; the 65th `clipsave` in a
  // row fails.
  constexpr size_t kMost = 64;
  GState& state = vm.GetState();
  if (state.savedClips.size() >= kMost) Fail("limitcheck");
  state.savedClips.push_back(state.look.clip);
}

constexpr Operator kTable[] = {
    {"fill", "", PaintPath<Fill>},
    {"eofill", "", PaintPath<EvenOddFill>},
    {"stroke", "", PaintPath<StrokePath>},
    {"rectfill", "", PaintRects<Fill>},
    {"rectstroke", "", PaintRects<StrokePath>},
    {"ufill", "a", PaintUserPath<Fill>},
    {"ueofill", "a", PaintUserPath<EvenOddFill>},
    {"ustroke", "a", PaintUserPath<StrokePath>},
    {"uappend", "a", AppendUserPath},
    {"shfill", "d", Shade},
    {"execform", "d", RunForm},
    {"infill", "x", IsInside},
    {"ineofill", "x", IsInside},
    {"instroke", "x", IsInside},
    {"clip", "", [](VM& vm, Operands a) { ClipToPath(vm, ObjectFillRule::kWinding); }},
    {"eoclip", "", [](VM& vm, Operands a) { ClipToPath(vm, ObjectFillRule::kEvenOdd); }},
    {"rectclip", "", ClipToRects},
    {"initclip", "", [](VM& vm, Operands a) { vm.GetState().look.clip = nullptr; }},
    {"clipsave", "", SaveClip},
    {"cliprestore", "", RestoreClip},
};

}  // namespace

constinit const OperatorTable kPaintOperators = kTable;

void FillPath(VM& vm, ObjectFillRule rule) {
  // After `strokepath` the path stands for the outline of its line, and filling that outline is
  // the same as stroking.
  if (vm.GetState().isStrokePath) return StrokePath(vm);
  const GState& state = vm.GetState();
  if (!vm.GetPainter()) return;
  // The painter gets references into the state stack. They hold here, since without a tiling no
  // program code runs meanwhile; with one, a `gsave` could move the stack, hence the copy below.
  if (!state.look.fill.tiling) return vm.GetPainter()->Fill(state.path, rule, state.look);
  const GState copy = state;  // the cells run the program, which may do anything
  vm.GetPainter()->Fill(copy.path, rule, copy.look);
}

void StrokePath(VM& vm) {
  if (vm.GetPainter()) vm.GetPainter()->Stroke(vm.GetState().path, vm.GetState().look);
}

void ClipToPath(VM& vm, ObjectFillRule rule) {
  GState& state = vm.GetState();
  // The clip keeps a path of its own, so its memory is charged before it is made.
  vm.Charge(state.path.GetNodes().size() * sizeof(paint::Path::Node));
  if (!state.isStrokePath)
    return state.look.AddClip(
        {.path = paint::MergeRows(state.path, rule, GState::kResolution), .rule = rule});
  if (!state.look.dashes.empty()) vm.NoteGap(kGapLooks);
  state.look.AddClip({.path = paint::OutlineStroke(state.path, state.look, GState::kResolution)});
}

void RunInState(VM& vm, const paint::State& look, const std::function<void()>& run) {
  // Taken before the save, so that restoring to it also drops states that `run` left behind: from
  // 3, a run that leaves two more `gsave` open ends at 6 and goes back to 3.
  const size_t count = vm.m_GStateStack.size();
  // `look` may be part of the current state, and SaveState can move that, so it is copied first.
  const paint::State copy = look;
  vm.SaveState();
  vm.GetState().look = copy;
  vm.GetState().NewPath();
  run();
  vm.RestoreStates(count);
}

}  // namespace ps
