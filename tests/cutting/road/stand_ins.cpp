/*
 * Plays the machine in memory: it takes a driver's bytes, answers them as a test prescribes, and
 * turns them back into strokes with their speed, force and holder. A test gets a cutter from
 * MakeCutter, builds a task from paths, runs it with GetBytes and hands the result to Decode. The
 * decoders each read one wire format and share Pen, which gathers the plot. DecodeInMachine then
 * undoes the axis order, sign or scale of certain drivers. Pauses go through MachineClock, so they
 * cost real time unless a SkippingClock is alive.
 */
#include "cutting/road/stand_ins.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <numbers>

#include <gtest/gtest.h>

#include "cutting/machines/keyed.h"
#include "cutting/models/catalogue.h"
#include "foundation/binary/xxtea.h"
#include "geometry/plane.h"

namespace {

// Keeps all its state in the ScriptedMachine, so a test can look at it after the driver has
// dropped the line. The machine has to outlive the device it is plugged into.
class ScriptedLine : public JOV_Device {
 public:
  explicit ScriptedLine(ScriptedMachine& machine) : m_machine(machine) {}

  bool Open(const JOV_DeviceSettings& line) override {
    m_machine.line = line;
    return m_machine.bOpen = true;
  }
  void Close() override { m_machine.bOpen = false; }
  bool IsSpooled() const override { return m_machine.bSpooled; }
  Delivery Deliver() override { return Delivery::kDone; }

  bool Write(std::string_view bytes, size_t& nWritten) override {
    nWritten = 0;
    // Looked at only as a write begins: with a limit of 10 and 8 bytes received, a write of 5
    // still goes through and the next one fails.
    if (m_machine.sReceived.size() >= m_machine.nUnplugAfter) return Fail(ConnectionFault::kLost);
    // A held line is no failure: the write succeeds with nWritten at 0, and the driver has to try
    // again.
    if (m_machine.holdsLine && m_machine.holdsLine()) return Wait();
    for (const char byte : bytes.substr(0, m_machine.nMostPerWrite)) {
      m_machine.sReceived += byte;
      // Asking after each single byte finds a command however the driver splits its writes.
      if (m_machine.answer) m_machine.sOutgoing += m_machine.answer(m_machine.sReceived);
      ++nWritten;
    }
    return true;
  }

  bool Read(std::string& bytes) override {
    // An empty read succeeds too, but lets time pass, so that a driver's time limit can run out.
    if (m_machine.sOutgoing.empty()) return Wait();
    bytes += m_machine.sOutgoing.substr(0, m_machine.nMostPerRead);
    m_machine.sOutgoing.erase(0, m_machine.nMostPerRead);
    return true;
  }

 private:
  bool Wait() {
    MachineClock::Get().SleepMs(kMomentMs);
    return true;
  }

  ScriptedMachine& m_machine;
};

class Pen {
 public:
  void GoTo(Point to) {
    // The values are overwritten at each point, so a stroke ends up with those in force at its
    // last one.
    if (plot.bToolDown) plot.vStrokes.back().push_back(to);
    if (plot.bToolDown) plot.vValues.back() = values;
    plot.last = to;
  }
  void SetDown(bool bDown) {
    // The wire names only targets, so a new stroke begins where the pen last was. Lowering a pen
    // that is already down starts none.
    if (bDown && !plot.bToolDown) plot.vStrokes.push_back({plot.last});
    // Keeps one entry for each stroke, which GoTo relies on when it writes to the last.
    plot.vValues.resize(plot.vStrokes.size(), values);
    plot.bToolDown = bDown;
  }
  void Go(bool bDown, Point to) {
    SetDown(bDown);
    GoTo(to);
  }
  void CurveTo(const JOV_BezierCurve& curve) {
    // Starts at 1, because the pen already stands at the curve's beginning.
    for (int i = 1; i <= 16; ++i) Go(true, curve.GetPointAtTFrom(i / 16.0));
  }
  void ArcTo(Point end, Point centre, bool bClockwise) {
    const Point from = plot.last - centre;
    double turn = std::atan2(Cross(from, end - centre), Dot(from, end - centre));
    // atan2 gives the shorter way round. If its sign contradicts the direction, a full turn is
    // added or taken off: 90 degrees, but clockwise, becomes -270.
    if ((turn < 0) != bClockwise) turn += (bClockwise ? -2 : 2) * std::numbers::pi;
    for (int i = 1; i < 16; ++i)
      Go(true, centre + from * std::cos(turn * i / 16) +
                   Point{-from.y, from.x} * std::sin(turn * i / 16));
    // The end is taken as sent, not calculated, so that rounding doesn't shift the start of what
    // follows.
    Go(true, end);
  }

  Plot plot;
  Plot::Values values;
};

void ReadValues(std::string_view word, const std::vector<double>& numbers, Plot::Values& values) {
  const auto isAny = [&](std::initializer_list<std::string_view> words) {
    return std::ranges::find(words, word) != words.end();
  };
  // Comes before the check for numbers, because IN has none.
  if (word == "IN") values = {};
  if (numbers.empty()) return;
  if (isAny({"VS", "V", "!", "ds", "ASP"})) values.speed = numbers[0];
  if (isAny({"FS", "BP", "FX"})) values.force = numbers[0];
  if (isAny({"SP", "P", "J", "tool"})) values.holder = numbers[0];
  // ASP carries speed and force together, while the first number of TC says which one follows:
  // TC1,50 sets speed 5 and TC3,15 sets force 15.
  if (word == "ASP" || (word == "TC" && numbers[0] == 3)) values.force = numbers.at(1);
  if (word == "TC" && numbers[0] == 1) values.speed = numbers.at(1) / 10;
}

/// HP-GL, DMPL and GP-GL: words, each followed by its numbers.
Plot DecodeText(std::string_view text) {
  Pen pen;
  while (!text.empty()) {
    const size_t letters = std::ranges::find_if_not(text, ::isalpha) - text.begin();
    // The exclamation mark is a command though it is no letter. At any other character that isn't
    // a letter the word is empty, and just that character is dropped.
    const std::string_view word = text.substr(0, text.starts_with('!') ? 1 : letters);
    // At least one byte goes in each round, or the loop would stand still at a semicolon.
    text.remove_prefix(std::max<size_t>(letters, 1));
    std::vector<double> numbers;
    for (int number; !word.empty();) {
      text.remove_prefix(std::min(text.find_first_not_of(" ,="), text.size()));
      const auto read = std::from_chars(text.begin(), text.end(), number);
      // Whatever is neither separator nor number ends the list: PD10,20;PU gives 10 and 20 and
      // leaves the rest from the semicolon on.
      if (read.ec != std::errc{}) break;
      numbers.push_back(number);
      text.remove_prefix(read.ptr - text.begin());
    }
    const auto at = [&](size_t i) { return Point{numbers[i], numbers[i + 1]}; };
    ReadValues(word, numbers, pen.values);
    // The curve's four points begin at the second number.
    if (word == "BZ") pen.CurveTo({at(1), at(3), at(5), at(7)});
    if (word == "H" || word == "UP") pen.SetDown(false);
    if (word != "PU" && word != "U" && word != "M" && word != "PD" && word != "D") continue;
    // Only PD and D end in D; PU, U and M travel with the pen up. Without numbers the word just
    // lifts or lowers it.
    pen.SetDown(word.ends_with('D'));
    for (size_t i = 0; i + 1 < numbers.size(); i += 2) pen.GoTo(at(i));
  }
  return pen.plot;
}

template <class Number>
Point ReadPair(const char* bytes) {
  // Copied because the numbers may lie at any address. They are read in this computer's byte
  // order.
  Number numbers[2];
  std::memcpy(numbers, bytes, sizeof numbers);
  return {double(numbers[0]), double(numbers[1])};
}

Plot DecodePazzles(std::string_view bytes) {
  Pen pen;
  for (bytes.remove_prefix(16); bytes.size() >= 2;) {
    // Two bytes head each command: the count of 16-bit words after them, and the command in the
    // upper five bits. So 02 18 is command 3 with one point, six bytes in all.
    const size_t words = uint8_t(bytes[0]), command = uint8_t(bytes[1]) >> 3;
    for (size_t i = 0; (command == 2 || command == 3) && i < words; i += 2)
      pen.Go(command == 3, ReadPair<uint16_t>(&bytes[2 + 2 * i]));
    if (command == 4) pen.values.speed = uint8_t(bytes[2]);
    if (command == 5) pen.values.force = uint8_t(bytes[2]);
    bytes.remove_prefix(2 + 2 * words);
  }
  return pen.plot;
}

Plot DecodeEcraft(std::string_view bytes) {
  Pen pen;
  while (!bytes.empty()) {
    EXPECT_TRUE(bytes.starts_with("\xfe\xfe\xfe\x68"));
    const int command = bytes[4] & 0xf;
    // Moves and lines carry one pair of 32-bit numbers, arcs two: the end and the centre.
    const size_t size = command < 2 ? 8 : command < 4 ? 16 : command == 7 ? 3 : 0;
    uint8_t sum = 0;
    // The sum covers the command byte and its numbers, modulo 256, but not the four bytes before
    // them.
    for (const char byte : bytes.substr(4, 1 + size)) sum += byte;
    EXPECT_EQ(bytes.substr(5 + size, 2), (std::string{char(sum), 0x16}));
    if (size == 8) pen.Go(command == 1, ReadPair<int32_t>(&bytes[5]));
    if (size == 16)
      pen.ArcTo(ReadPair<int32_t>(&bytes[5]), ReadPair<int32_t>(&bytes[13]), command == 2);
    if (command == 0xc) pen.plot = {};  // up to here it has fetched its paper
    // Four bytes in front, the command, its numbers, then the sum and the closing byte.
    bytes.remove_prefix(7 + size);
  }
  return pen.plot;
}

Plot DecodeKeyed(std::string_view bytes) {
  Pen pen;
  Polyline curve;
  const CommandKeys keys = MakeCutter(Driver::kKeyedCutter).GetSettings().m_vCommandKeys;
  for (uint32_t count = 0; !bytes.empty(); bytes.remove_prefix(bytes[0] + 1)) {
    // The first byte is the length of what follows it. Frames of another size are passed over and
    // not counted.
    if (bytes[0] + 1 != keyed::kFrameSize) continue;
    ++count;
    // The frame doesn't say which key it was made with, so each is tried. The right one turns the
    // first word into the frame's number, 3 for the third.
    for (const keyed::Key key : {keyed::kMoveKey, keyed::kLineKey, keyed::kCurveKey}) {
      uint32_t words[3];
      // Copied afresh for each key, because decryption works in place; the negative length asks
      // for decryption.
      std::memcpy(words, &bytes[2], sizeof words);
      XxteaCrypt(words, -3, keys[key].data());
      if (words[0] != count) continue;
      const Point point{double(int32_t(words[1])), double(int32_t(words[2]))};
      key == keyed::kCurveKey ? curve.push_back(point) : pen.Go(key == keyed::kLineKey, point);
    }
    // A curve's points come one to a frame and are collected until there are four.
    if (curve.size() < 4) continue;
    pen.CurveTo({curve[0], curve[1], curve[2], curve[3]});
    curve.clear();
  }
  return pen.plot;
}

}  // namespace

void ScriptedMachine::PlugInto(JOV_VektDevice& device) {
  device.SetTransport(std::make_unique<ScriptedLine>(*this));
}

JOV_VektCutter MakeCutter(Driver driver, std::string_view model) {
  static const std::vector<JOV_VektCutter> s_all = [] {
    const std::vector<BrandRow> rows = GetAllBrands();
    return std::vector<JOV_VektCutter>(rows.begin(), rows.end());
  }();
  // Works on copies, so trying out models leaves the shared list as it was for the next call.
  for (JOV_VektCutter cutter : s_all)
    for (int i = 0; cutter.SetModelIndex(i); ++i)
      if (cutter.GetProfile().driver == driver &&
          (model.empty() || model == cutter.GetModelName().Std())) {
        cutter.GetMachineState() = {};
        return cutter;
      }
  ADD_FAILURE() << "no model " << model;
  // The test has failed by now, but still gets a cutter to go on with.
  return s_all.front();
}

void TakeOutKnife(JOV_VektCutter& cutter) {
  JOV_VektCutterSettings& settings = cutter.GetSettings();
  settings.SetToolKind(0, kCutTool);
  settings.SetBladeOffsetMm(settings.GetCutTool(0), 0);
  settings.SetOvercutMm(settings.GetCutTool(0), 0);
  settings.GetCutTool(0).m_nPasses = 1;
}

JOV_VektPath MakePolygon(const std::vector<Point>& corners, bool bClosed) {
  JOV_VektPath path;
  // There are 96 path units to the inch, so corner (2, 3) lies at (192, 288).
  for (const Point corner : corners) path.LineTo(corner.x * 96, corner.y * 96);
  if (bClosed) path.Close();
  return path;
}

JOV_VektPath MakeCircle(Point centre, double radius) {
  JOV_VektPath path;
  Point from{radius * 96, 0};
  centre = centre * 96;
  path.MoveTo(centre.x + from.x, centre.y);
  for (int i = 0; i < 4; ++i) {
    // Each round turns the radius by a quarter: for one inch (96, 0) becomes (0, 96), with control
    // points near (96, 53) and (53, 96) from the centre. 0.5523 is the usual factor for a quarter
    // circle as a Bézier curve.
    const Point to{-from.y, from.x};
    const Point a = centre + from + to * 0.5523, b = centre + to + from * 0.5523;
    path.CurveTo(a.x, a.y, b.x, b.y, centre.x + to.x, centre.y + to.y);
    from = to;
  }
  path.Close();
  return path;
}

JOV_VektPath MakeF() {
  return MakePolygon({{2, 3},
                      {3, 3},
                      {3, 3.25},
                      {2.25, 3.25},
                      {2.25, 3.75},
                      {2.75, 3.75},
                      {2.75, 4},
                      {2.25, 4},
                      {2.25, 5},
                      {2, 5}});
}

CutTask MakeTask(const JOV_VektCutter& cutter, std::vector<JOV_VektPath> paths, bool bVertical) {
  const JOV_VektCutterSettings& settings = cutter.GetSettings();
  CutTask task{.cutter = cutter,
               .layout = {.matSize = {12, 10}, .bVertical = bVertical},
               .vTools = {settings.GetToolData(0)},
               .vParts = {{}},
               .dBladeOffsetMm = settings.GetBladeOffsetMm(settings.GetToolData(0))};
  for (JOV_VektPath& path : paths) {
    // The bounds have to be taken before the path is moved away.
    task.layout.bounds = Unite(task.layout.bounds, path.GetCurveBounds());
    task.vParts[0].push_back({.path = std::move(path), .nObject = task.vParts[0].size()});
  }
  return task;
}

CutTask MakeSmallTask(JOV_VektCutter cutter) {
  TakeOutKnife(cutter);
  JOV_VektCutterSettings& settings = cutter.GetSettings();
  settings.m_nCutMode = CutMode::kWysiwyg;
  settings.m_nAfterCut = AfterCut::kRewind;
  settings.m_nOriginOffsetX = settings.m_nOriginOffsetY = 0;
  settings.m_bUseSoftwareSpeedForce = true;
  settings.m_bUseMoveSpeed = false;
  settings.GetCutTool(0).m_nSpeed = settings.GetCutTool(0).m_nMoveSpeed = 5;
  settings.GetCutTool(0).m_nPressure = 15;
  // Works backwards: the corners are fixed in machine units, and the placement of an empty task
  // takes them to the page. The division by 96 gives the inches that MakePolygon wants.
  const JobPlacement placement(cutter, MakeTask(cutter, {}).layout);
  Polyline corners{{100, 200}, {400, 200}, {400, 600}};
  for (Point& corner : corners) corner = placement.ToPage(corner) * (1.0 / 96);
  return MakeTask(cutter, {MakePolygon(corners, false)});
}

CutTask MakeLongTask(const JOV_VektCutter& cutter) {
  std::vector<JOV_VektPath> circles;
  // Ten to a row, an inch apart: circle 25 is centred at (6, 3).
  for (int i = 0; i < 60; ++i) circles.push_back(MakeCircle({1.0 + i % 10, 1.0 + i / 10}, 0.4));
  return MakeTask(cutter, std::move(circles));
}

std::string GetBytes(const CutTask& task, bool bPrintAndCut) {
  // Declared before the device, so that it is destroyed after it. The line has to be plugged in
  // before Open, which sends the job.
  ScriptedMachine file{.bSpooled = true};
  const auto device = CreateDevice(task.cutter);
  device->SetMatLoaded(true);
  device->SetPrintAndCut(bPrintAndCut);
  file.PlugInto(*device);
  EXPECT_TRUE(device->Open(task, nullptr)) << int(device->GetLastError());
  return file.sReceived;
}

JOV_Rect<double> Plot::GetBounds() const {
  // Without any points the box stays inside out, with left above right.
  JOV_Rect<double> box{HUGE_VAL, HUGE_VAL, -HUGE_VAL, -HUGE_VAL};
  for (const Polyline& stroke : vStrokes)
    for (const Point point : stroke)
      box = {std::min(box.left, point.x), std::min(box.top, point.y), std::max(box.right, point.x),
             std::max(box.bottom, point.y)};
  return box;
}

Plot Decode(std::string_view bytes, Driver driver) {
  if (driver == Driver::kPazzles || driver == Driver::kPazzlesVue) return DecodePazzles(bytes);
  if (driver == Driver::kKeyedCutter) return DecodeKeyed(bytes);
  // Drivers without a format of their own here are read as text.
  return driver == Driver::kEcraft ? DecodeEcraft(bytes) : DecodeText(bytes);
}

Plot DecodeInMachine(std::string_view bytes, Driver driver) {
  using enum Driver;
  Plot plot = Decode(bytes, driver);
  // The range relies on the Silhouette models standing together in the enum. Only the strokes are
  // turned back; the plot's last point stays as on the wire.
  const bool bYFirst = driver == kPrimera || driver == kRolandStika || driver == kGraphtec ||
                       (driver >= kSilhouette && driver <= kSilhouettePortrait2);
  for (Polyline& stroke : plot.vStrokes)
    for (Point& point : stroke) {
      if (bYFirst) std::swap(point.x, point.y);
      if (driver == kJanome) point.x = -point.x;
      // 25.4 * 31.64 = 803.656 units on the wire become 96.
      if (driver == kEcraft) point = point * (96 / 25.4 / 31.64);
    }
  return plot;
}
