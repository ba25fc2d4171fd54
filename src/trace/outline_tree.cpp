/*
 * Runs Potrace over the chosen values of an 8 bit picture and keeps the resulting tree of curves,
 * to be written as paths or as SVG. The constructor packs the crop into a Tracing and runs it, on
 * the spot when small and otherwise on a thread that can be given up. AddTo and WriteSvgGroup then
 * walk the same state through VisitCurves, and find no curves when there is none. Potrace counts
 * rows from the bottom: AddTo turns them over itself, while the SVG leaves that to a transform.
 */
#include "trace/outline_tree.h"

#include <atomic>
#include <charconv>
#include <cstring>
#include <future>
#include <thread>

#include <potracelib.h>

#include "imaging/image.h"

namespace {

using State = std::shared_ptr<potrace_state_t>;

// Needs eight readable bytes. The product repeats the first byte eight times, as 0x2A becomes
// 0x2A2A2A2A2A2A2A2A, so one comparison does for all.
bool AreEightAlike(const uint8_t* pixels) {
  uint64_t eight;
  std::memcpy(&eight, pixels, 8);
  return eight == uint64_t{*pixels} * 0x0101010101010101u;
}

/// One call of the library, with all that it reads.
class Tracing {
 public:
  // Copies what it needs out of the image, which may be gone while the library still runs. The
  // parameters point to this object and the bitmap to its words, so it has to stay where it was
  // made.
  Tracing(const JOV_Image& image, const JOV_Rect<long>& area, const TracedValues& traced,
          const JOV_TraceBitmapSettings& settings)
      : m_Param{int(settings.nTurdSize), settings.nTurnPolicy,   settings.fAlphaMax,
                settings.bOptiCurve,     settings.fOptTolerance, {OnProgress, this, 0, 1, 1e-4}} {
    constexpr long kBits = 8 * sizeof(potrace_word);
    // Rounded up to whole words: a row of 100 pixels takes 2 words of 64 bits.
    const long words = (area.Width() + kBits - 1) / kBits;
    m_vWords.resize(size_t(words * area.Height()));
    m_Bitmap = {int(area.Width()), int(area.Height()), int(words), m_vWords.data()};
    uint8_t bits[256];
    for (size_t value = 0; value < 256; ++value) bits[value] = traced[value];
    // From the bottom up, as the library counts: its curves depend on where it begins.
    potrace_word* word = m_vWords.data();
    for (long y = area.bottom - 1; y >= area.top; --y)
      for (long x = area.left; x < area.right; x += kBits) {
        const uint8_t* pixels = image.GetPixelPtr(x, y);
        const long count = std::min(kBits, area.right - x);
        // The leftmost pixel ends in the highest bit, where the library looks for it. A last word
        // with 36 pixels is moved up by 28, which leaves the unused low bits zero.
        potrace_word gathered = 0;
        for (long i = 0; i < count;) {
          // A shortcut for flat areas: eight equal pixels add eight equal bits at once. The check
          // of `count` comes first, so that nothing past the row is read.
          if (i + 8 <= count && AreEightAlike(pixels + i)) {
            gathered = gathered << 8 | bits[pixels[i]] * 0xFFu;
            i += 8;
            continue;
          }
          for (const long end = std::min(i + 8, count); i < end; ++i)
            gathered = gathered << 1 | bits[pixels[i]];
        }
        *word++ = gathered << (kBits - count);
      }
  }

  State Run() {
    potrace_state_t* state = potrace_trace(&m_Param, &m_Bitmap);
    return state ? State(state, potrace_state_free) : nullptr;
  }
  // Sets a flag and no more. The parameters are changed in OnProgress, on the thread that traces,
  // so the two threads don't touch them at the same time.
  void Abandon() { m_bAbandoned = true; }

 private:
  /// The library can't be stopped, but it is soon through once every outline counts as a speck.
  static void OnProgress(double, void* self) {
    Tracing& tracing = *static_cast<Tracing*>(self);
    if (!tracing.m_bAbandoned) return;
    tracing.m_Param.turdsize = INT_MAX;
    tracing.m_Param.opticurve = false;
  }

  potrace_param_t m_Param;
  std::vector<potrace_word> m_vWords;
  potrace_bitmap_t m_Bitmap;
  std::atomic<bool> m_bAbandoned = false;
};

/// On a thread of its own, which is left to end by itself when nobody waits any more.
State RunUntilCancelled(const std::shared_ptr<Tracing>& tracing, const Cancel& cancel) {
  // The task holds the Tracing too, which keeps it alive for the thread after a cancelled caller
  // has left. A future from a packaged task doesn't wait when it is destroyed, as one from
  // std::async would.
  std::packaged_task<State()> task([tracing] { return tracing->Run(); });
  std::future<State> state = task.get_future();
  std::thread(std::move(task)).detach();
  while (state.wait_for(std::chrono::milliseconds(20)) != std::future_status::ready)
    if (cancel.IsCancelled()) {
      tracing->Abandon();
      return nullptr;
    }
  return state.get();
}

/// Calls `visit(curve, isHole)` until it answers false. Rings can nest deeper than calls may.
template <class Visit>
bool VisitCurves(const State& state, Visit visit) {
  // A stack in place of recursion; null entries are dropped when their turn comes.
  std::vector<const potrace_path_t*> waiting{state ? state->plist : nullptr};
  while (!waiting.empty()) {
    const potrace_path_t* outline = waiting.back();
    waiting.pop_back();
    if (!outline) continue;
    waiting.push_back(outline->sibling);
    const auto islands = long(waiting.size());
    if (!visit(outline->curve, false)) return false;
    for (const potrace_path_t* hole = outline->childlist; hole; hole = hole->sibling) {
      if (!visit(hole->curve, true)) return false;
      waiting.push_back(hole->childlist);
    }
    // Turned round so that the islands in the first hole come off the stack first, and the sibling
    // after them. A with holes h1 and h2, islands B and C in those, and a sibling D is visited as
    // A, h1, h2, B, C, D.
    std::reverse(waiting.begin() + islands, waiting.end());
  }
  return true;
}

class SvgPathData {
 public:
  explicit SvgPathData(double scale) : m_fScale(scale) {}

  void WriteCurve(const potrace_curve_t& curve, bool bRelative) {
    // A curve is closed and begins where its last segment ends. After "z" SVG goes back to that
    // same point, so m_Current still holds for a relative "m" that follows.
    Write(bRelative ? 'm' : 'M', {curve.c[curve.n - 1][2]});
    for (int i = 0; i < curve.n; ++i) {
      const potrace_dpoint_t* c = curve.c[i];
      if (curve.tag[i] == POTRACE_CURVETO) {
        Write('c', {c[0], c[1], c[2]});
      } else {
        Write('l', {c[1]});
        Write('l', {c[2]});
      }
    }
    text += "z ";
  }

  std::string text;

 private:
  void Write(char command, std::initializer_list<potrace_dpoint_t> points) {
    // A letter is written only when the command changes, as SVG lets numbers run on under the last
    // one.
    if (std::exchange(m_cLast, command) != command) text += command;
    const potrace_dpoint_t from = command == 'M' ? potrace_dpoint_t{} : m_Current;
    for (const potrace_dpoint_t& point : points)
      for (const double value : {point.x - from.x, point.y - from.y}) {
        // Room for the longest double in fixed notation: 309 digits, a sign, the point and three
        // decimals.
        char digits[400];
        text.append(digits, std::to_chars(digits, std::end(digits), value * m_fScale,
                                          std::chars_format::fixed, 3)
                                .ptr);
        text += ' ';
      }
    // Moved on only now, because the three points of a curve are all relative to where the command
    // began.
    m_Current = points.end()[-1];
  }

  double m_fScale;
  potrace_dpoint_t m_Current{};
  char m_cLast = 0;
};

}  // namespace

OutlineTree::OutlineTree(const JOV_Image& image, const TracedValues& traced,
                         const JOV_TraceBitmapSettings& settings, const Cancel& cancel)
    : m_fScale(settings.fResolution / 72) {
  constexpr long kQuickPixels = 200'000;
  const JOV_Rect<long> area = Intersect(settings.rcCrop, image.GetRect());
  if (area.IsEmpty() || image.IsEmpty()) return;
  m_Size = {area.Width(), area.Height()};
  const auto tracing = std::make_shared<Tracing>(image, area, traced, settings);
  // Up to 400 by 500 pixels are traced right here, without a look at `cancel`; larger areas go to
  // a thread.
  m_pState =
      m_Size.x * m_Size.y <= kQuickPixels ? tracing->Run() : RunUntilCancelled(tracing, cancel);
  // Tells a finished trace that found nothing from one that failed or was given up. Partial
  // results are dropped.
  m_bWhole = m_pState && m_pState->status == POTRACE_STATUS_OK;
  if (!m_bWhole) m_pState = nullptr;
}

// False when cancelled, which is asked after each ring; rings added by then stay in `paths`.
bool OutlineTree::AddTo(JOV_VektPathList& paths, const Cancel& cancel) const {
  const auto x = [this](const potrace_dpoint_t& p) { return p.x * m_fScale; };
  // Counts from the top instead: in a picture 100 high, 30 from the bottom becomes 70, before
  // scaling.
  const auto y = [this](const potrace_dpoint_t& p) { return (double(m_Size.y) - p.y) * m_fScale; };
  return VisitCurves(m_pState, [&](const potrace_curve_t& curve, bool) {
    paths.MoveTo(x(curve.c[curve.n - 1][2]), y(curve.c[curve.n - 1][2]));
    for (int i = 0; i < curve.n; ++i) {
      const potrace_dpoint_t* c = curve.c[i];
      if (curve.tag[i] == POTRACE_CURVETO) {
        paths.CurveTo(x(c[0]), y(c[0]), x(c[1]), y(c[1]), x(c[2]), y(c[2]));
      } else {
        paths.LineTo(x(c[1]), y(c[1]));
        paths.LineTo(x(c[2]), y(c[2]));
      }
    }
    paths.EndPath(JOV_VektPathList::kClosed);
    return !cancel.IsCancelled();
  });
}

std::string OutlineTree::WriteSvgGroup(uint32_t color) const {
  SvgPathData data(m_fScale);
  VisitCurves(m_pState, [&data](const potrace_curve_t& curve, bool isHole) {
    data.WriteCurve(curve, isHole);
    return true;
  });
  JOV_String head;
  // The transform turns the rows over. Swapping the bytes puts the lowest one first, so 0x00332211
  // is written as #112233.
  head.Format(
      "<g transform=\"translate(0,%g) scale(1.000000,-1.000000)\"\n"
      "fill=\"#%06x\" stroke=\"none\">\n",
      double(std::max(m_Size.y, 1L)) * m_fScale, __builtin_bswap32(color) >> 8);
  return head.Std() + "<path d=\"" + data.text + "\"/>\n</g>\n";
}

// A side below 1 is written as 1. The groups go in unchanged and have to be complete SVG elements,
// as WriteSvgGroup makes them.
std::string OutlineTree::MakeSvg(JOV_Point<long> size, const std::string& groups) {
  const std::string width = std::to_string(std::max(size.x, 1L));
  const std::string height = std::to_string(std::max(size.y, 1L));
  std::string svg =
      "<?xml version=\"1.0\" standalone=\"no\"?>\n"
      "<!DOCTYPE svg PUBLIC \"-//W3C//DTD SVG 20010904//EN\"\n"
      " \"http://www.w3.org/TR/2001/REC-SVG-20010904/DTD/svg10.dtd\">\n"
      "<svg version=\"1.0\" xmlns=\"http://www.w3.org/2000/svg\"\n";
  svg += " width=\"" + width + "pt\" height=\"" + height + "pt\"";
  svg += " viewBox=\"0 0 " + width + " " + height + "\"\n >\n";
  return svg + groups + "</svg>\n";
}
