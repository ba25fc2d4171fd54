// What opening and saving cost beside the work that can't be avoided. Each benchmark times both in
// turn and tells their ratio: "times" is what the program takes for each second of the plain work.
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <random>

#include <benchmark/benchmark.h>
#include <cryptopp/aes.h>
#include <cryptopp/modes.h>
#include <cryptopp/sha.h>
#include <libxml/parser.h>

#include "foundation/binary/bit_reader.h"
#include "foundation/binary/protected_data.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "platform/file_replace.h"

namespace {

// The steady clock can't be set back while the work runs. It measures elapsed time, so waiting for
// the disk counts.
double Seconds(auto work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// The quickest of each, so that other programs' work doesn't count. The plain work may be a part of
// the whole.
void Compare(benchmark::State& state, auto ours, auto plain, int parts = 1) {
  double best = 1e9, bestPlain = 1e9;
  for (auto _ : state) {
    // The two take turns, so a slow spell of the machine is likely to meet both. Only ours goes to
    // SetIterationTime, so the time in the report is ours alone.
    bestPlain = std::min(bestPlain, Seconds(plain));
    const double seconds = Seconds(ours);
    best = std::min(best, seconds);
    state.SetIterationTime(seconds);
  }
  // With 5 parts, 60 ms of ours against 10 ms of plain work gives 60 / 50 = 1.2.
  state.counters["times"] = best / (parts * bestPlain);
}

std::string Folder() {
  // Made on the first call and shared by the benchmarks; mkdtemp writes the unique name into the
  // string's own buffer.
  static const std::string s_folder = [] {
    std::string folder = std::filesystem::temp_directory_path() / "marlune-bench-XXXXXX";
    if (!mkdtemp(folder.data())) std::abort();
    std::atexit([] { std::filesystem::remove_all(Folder()); });
    return folder;
  }();
  return s_folder;
}

// A project as it is saved: objects with numbers, names and long outlines, and a picture.
void WriteProject(JOV_XmlWriter& writer) {
  // Both texts are static, so that they are made on the first call and not in each timed round.
  // This one grows by a third in base64, to some 13.3 million characters.
  static const std::string s_picture(10'000'000, 'p');
  static const std::string s_outline = [] {
    std::string text = "Mp:1000.25,2000.5";
    for (int i = 0; i < 200; ++i) text += " Cs:1012.33,2025.71,1018.5,2025.25,1020.125,2020.75";
    return text + " Z;";
  }();
  writer << "<kelvo";
  writer.AttributeBase64("data", s_picture) << ">\n";
  for (int i = 0; i < 3500; ++i) {
    writer << "<object";
    // The name has a letter beyond ASCII and an ampersand, which XML doesn't allow unescaped, so
    // the writer has to deal with both.
    writer.Attribute("id", i).Attribute("name", "Blüte & Blatt").Attribute("visible", true);
    writer.Attribute("x", 0.1 * i).Attribute("y", i / 3.0).Attribute("w", 12.5) << ">\n<pth";
    // An outline has some 10,200 characters, so those of the 3500 objects come to about 36 MB, far
    // more than their tags.
    writer.Attribute("i", 1).Attribute("pts", s_outline) << "/>\n</object>\n";
  }
  writer << "</kelvo>";
}

// Kept after the first call. Its callers ask for it before they start Compare, so neither building
// it nor the first filling of WriteProject's static texts is timed.
const std::string& ProjectText() {
  static const std::string s_text = [] {
    JOV_XmlWriterMemory writer;
    writer.Open();
    WriteProject(writer);
    writer.Close();
    return writer.GetText();
  }();
  return s_text;
}

// Another kind of project: confetti, where tags and short attributes are nearly all there is.
std::string SmallObjectsText() {
  JOV_XmlWriterMemory writer;
  writer.Open();
  writer << "<kelvo>\n";
  for (int i = 0; i < 100'000; ++i) {
    writer << "<object";
    writer.Attribute("id", i).Attribute("name", "Dot").Attribute("visible", true);
    writer.Attribute("x", 0.1 * i).Attribute("y", i / 4.0).Attribute("w", 12.5) << ">\n<pth";
    writer.Attribute("i", 1).Attribute("pts", "Mp:0,0 Lp:5,0 Lp:5,5 Z;") << "/>\n</object>\n";
  }
  writer << "</kelvo>";
  writer.Close();
  return writer.GetText();
}

void ReadProject(benchmark::State& state, bool smallObjects) {
  const JOV_Path file(Folder() + "/read.xml");
  const std::string text = smallObjects ? SmallObjectsText() : ProjectText();
  file.WriteFile(text, true);
  unsigned long ours = 0, plain = 0;
  Compare(
      state,
      [&] {
        // The reader is made and destroyed within the timed work, as the other side frees its
        // document there too.
        JOV_XmlReader reader;
        reader.Open(file);
        // Set back in each round; otherwise the rounds would add up and no longer equal plain,
        // which is assigned.
        ours = 0;
        for (const JOV_XmlNode child : reader.GetRootNode().GetChildren()) ours += bool(child);
      },
      [&] {
        // Without XML_PARSE_HUGE libxml2 refuses an attribute of more than 10 million characters,
        // and the project's picture is longer.
        xmlDoc* document = xmlReadFile(file.GetPathText().c_str(), nullptr, XML_PARSE_HUGE);
        // Counts elements only, so the line breaks between the objects must not count on our side
        // either.
        plain = xmlChildElementCount(xmlDocGetRootElement(document));
        xmlFreeDoc(document);
      });
  // Zero on both sides would be equal too, so a file that neither could read is caught separately.
  if (ours == 0 || ours != plain) state.SkipWithError("The two read different objects");
  state.counters["MB"] = text.size() / 1e6;
}

void SaveProject(benchmark::State& state) {
  const std::string ours = Folder() + "/ours.xml", plain = Folder() + "/plain.xml";
  const std::string& text = ProjectText();
  Compare(
      state,
      [&] {
        JOV_XmlWriter writer;
        writer.Open(ours);
        WriteProject(writer);
        // Part of the timed work, as some of the text may not be written until then. A failure
        // ends the program rather than give a time for half a file.
        if (!writer.Close()) std::abort();
      },
      [&] { platform::WriteWholeFile(plain, text); });
  // Only a file names its encoding in the first line.
  if (!JOV_Path(ours).ReadFile().value_or("").ends_with(text.substr(text.find("<kelvo"))))
    state.SkipWithError("The two wrote different files");
}

void SaveProjectInMemory(benchmark::State& state) {
  const std::string& text = ProjectText();
  Compare(
      state,
      [&] {
        JOV_XmlWriterMemory writer;
        writer.Open();
        WriteProject(writer);
      },
      [&] {
        // One copy of the finished text stands for the plain work. DoNotOptimize keeps the
        // compiler from dropping it.
        const std::string copy = text;
        benchmark::DoNotOptimize(copy.data());
      });
}

// Five times the children take five times as long.
void VisitChildren(benchmark::State& state) {
  JOV_XmlReader few, many;
  const auto open = [](JOV_XmlReader& reader, int count) {
    std::string text = "<a>";
    for (int i = 0; i < count; ++i) text += "<b n='1'/>\n";
    reader.OpenMemory(text + "</a>");
  };
  open(few, 200'000);
  open(many, 1'000'000);
  const auto visit = [](const JOV_XmlReader& reader) {
    long sum = 0, value = 0;
    for (const JOV_XmlNode child : reader.GetRootNode().GetChildren())
      if (child.GetAttribute("n", value)) sum += value;
    benchmark::DoNotOptimize(sum);
  };
  // A walk that looked for each child from the first one on would take 25 times as long for 5
  // times the children, and show as 5 instead of 1.
  Compare(
      state, [&] { visit(many); }, [&] { visit(few); }, 5);
}

// Twice the bytes take twice as long.
void ReadBytesInPieces(benchmark::State& state) {
  const std::string few = Folder() + "/few", many = Folder() + "/many";
  platform::WriteWholeFile(few, std::string(50'000'000, 'x'));
  platform::WriteWholeFile(many, std::string(100'000'000, 'x'));
  const auto read = [](const std::string& file) {
    JOV_BitReader reader;
    reader.OpenFile(file);
    // Unsigned, since 100 million bytes of 120 add up to more than 32 bits hold, and the sum has
    // to be free to wrap round.
    unsigned sum = 0;
    while (reader.GetRemaining() > 0) sum += reader.ReadByte();
    benchmark::DoNotOptimize(sum);
  };
  // If the time grew with the square of the size, the larger file would take 4 times as long and
  // show as 2.
  Compare(
      state, [&] { read(many); }, [&] { read(few); }, 2);
}

// Beside one pass of the cipher, into new memory, and one of the checksum.
void Protect(benchmark::State& state) {
  const std::string data(100'000'000, 'x');
  // Derived once, outside the timing, and used by both sides.
  const ProtectionKey key = DeriveKey("a", "b", 1);
  const auto* in = reinterpret_cast<const CryptoPP::byte*>(data.data());
  Compare(
      state,
      [&] {
        const std::string block = EncryptData(key, data);
        benchmark::DoNotOptimize(block.data());
      },
      [&] {
        std::string cipher(data.size(), '\0');
        auto* out = reinterpret_cast<CryptoPP::byte*>(cipher.data());
        CryptoPP::CTR_Mode<CryptoPP::AES>::Encryption(key.data(), key.size(), key.data())
            .ProcessData(out, in, data.size());
        CryptoPP::byte digest[CryptoPP::SHA256::DIGESTSIZE];
        // Runs over the finished cipher text, so the bytes are gone through twice, once for each
        // step.
        CryptoPP::SHA256().CalculateDigest(digest, out, data.size());
        benchmark::DoNotOptimize(digest);
      });
}

// UseManualTime makes the report take what Compare sets; without it the plain work would be in the
// time as well. The ten rounds are what the quickest is picked from.
BENCHMARK_CAPTURE(ReadProject, LongOutlines, false)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond)
    ->Iterations(10);
BENCHMARK_CAPTURE(ReadProject, SmallObjects, true)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond)
    ->Iterations(10);
BENCHMARK(SaveProject)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(10);
BENCHMARK(SaveProjectInMemory)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(10);
BENCHMARK(VisitChildren)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(10);
BENCHMARK(ReadBytesInPieces)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(10);
BENCHMARK(Protect)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(10);

}  // namespace
