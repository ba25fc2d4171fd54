// Damaged and random input for everything that reads files from outside: nothing may crash, hang or
// touch memory that isn't its own. The sanitizers watch; the seed is fixed.
#include <filesystem>
#include <fstream>
#include <random>

#include <gtest/gtest.h>

#include "foundation/binary/bit_reader.h"
#include "foundation/binary/rsa.h"
#include "foundation/color.h"
#include "foundation/files/zip_archive.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_stream_reader.h"
#include "support/fuzzer.h"
#include "support/test_home.h"

namespace {

// Holds one of each construct the readers know, so that damage can strike any of them: both kinds
// of quotes, a comment, CDATA, entities, and attributes with a hex number, a colour, Base64 and an
// exponent.
const std::string kXml =
    "<?xml version='1.0' encoding='UTF-8'?><!DOCTYPE xml><xml version=\"1.0\"><kelvo a='0x10' "
    "b='rgb;1;0.5;0' c='YWJj' d='1.5e3'>text &amp; &#233; é<!-- no --><style><![CDATA[.a{}]]>"
    "</style><page n='&quot;1&quot;'/></kelvo></xml>";

// Without waiting for the disk.
void Write(const JOV_Path& file, const std::string& bytes) {
  // The stream is a temporary that closes at the end of the statement, so the bytes are in the
  // file before anyone reads it.
  std::ofstream(file.GetPathText(), std::ios::binary) << bytes;
}

// Asks for the attributes as a colour, a number and Base64, whether or not they hold one, so that
// each conversion also meets text that doesn't suit it. The results are ignored, since only the
// access matters.
void Walk(JOV_XmlNode node) {
  JOV_Color color;
  std::string text;
  double number = 0;
  for (const char* name : {"a", "b", "c", "d", "n"}) {
    node.GetAttribute(name, color);
    node.GetAttribute(name, number);
    node.GetAttributeBase64(name, text);
  }
  node.GetValue();
  for (const JOV_XmlNode child : node.GetChildren()) Walk(child);
}

// Accepts everything, so the handler never stops the parser and damaged text is followed as far as
// the parser itself will go.
struct Deaf : StreamXmlParser::Handler {
  using Status = StreamXmlParser::Status;
  Status OnStartElement(const XmlStartTag&) override { return StreamXmlParser::kOk; }
  Status OnEndElement(std::string_view) override { return StreamXmlParser::kOk; }
  Status OnText(std::string_view) override { return StreamXmlParser::kOk; }
  Status OnStyleSheet(std::string_view) override { return StreamXmlParser::kOk; }
};

}  // namespace

TEST(Fuzz, XmlReaders) {
  Fuzzer fuzzer;
  for (int run = 0; run < 5000; ++run) {
    const std::string text = fuzzer.Next(kXml);
    JOV_XmlReader reader;
    // A damaged text may well be refused; only an accepted one has a tree to walk.
    if (reader.OpenMemory(text)) Walk(reader.GetRootNode());
    JOV_XmlReaderSAX stream;
    // Opening succeeds for damaged text too; the loop must then come to an end by itself, and a
    // reader that stood still would hang here.
    ASSERT_TRUE(stream.OpenMemory(text));
    while (stream.NextElement()) {
    }
    Deaf handler;
    StreamXmlParser parser(handler);
    parser.Begin();
    // The cut can fall inside a tag, an entity or a character of several bytes. Each piece is a
    // temporary that is gone after its call, so the parser can't rely on it later.
    const size_t middle = text.size() / 2;
    parser.Feed(text.substr(0, middle));
    parser.Feed(text.substr(middle));
    parser.Finish();
  }
}

TEST(Fuzz, ZipArchives) {
  const std::string folder = MakeTestFolder(), target = folder + "/target";
  JOV_PathList files;
  for (const char* name : {"a.txt", "é.zip"}) {
    files.Add(folder + "/" + name);
    Write(folder + "/" + name, std::string(500, 'x') + name);
  }
  const JOV_Path archive(folder + "/a.zip");
  ASSERT_TRUE(ZipFiles(files, archive));
  // The archive is valid once and its bytes are kept; each run then damages a fresh copy, so
  // damage doesn't pile up.
  const std::string valid = *archive.ReadFile();
  Fuzzer fuzzer;
  for (int run = 0; run < 400; ++run) {
    Write(archive, fuzzer.Next(valid));
    ASSERT_TRUE(JOV_Path(target).CreateFolder());
    std::vector<std::string> names;
    // The return values don't matter here. Listing may fail, and whatever names it leaves go into
    // the next call.
    ListZipEntries(archive, names);
    GetZipCommonFolder(names);
    UnzipArchive(archive, target, true);
    ASSERT_TRUE(JOV_Path(target).DeleteFolder(true));
    // The folder must again hold just the two sources and the archive. A fourth item would be a
    // file that was unpacked outside the target.
    ASSERT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 3);
  }
}

TEST(Fuzz, BitReader) {
  Fuzzer fuzzer;
  const JOV_Path file(MakeTestFolder() + "/a.bin");
  for (int run = 0; run < 3000; ++run) {
    const std::string bytes = fuzzer.Next(std::string(fuzzer.Below(200), '\x7F'));
    JOV_BitReader reader;
    // Each tenth run goes through a file, 300 of 3,000, so both ways of opening are tried without
    // much waiting for the disk.
    if (run % 10 == 0) {
      Write(file, bytes);
      ASSERT_TRUE(reader.OpenFile(file));
    } else {
      reader.OpenMemory(bytes);
    }
    // Bit and byte reads are mixed at random, so byte reads also start in the middle of a byte and
    // go on after the end has been reached.
    for (int step = 0; step < 60; ++step) {
      switch (fuzzer.Below(10)) {
        case 0:
          reader.ReadBits(static_cast<int>(fuzzer.Below(40)));
          break;
        case 1:
          reader.SkipBits(fuzzer.Below(100));
          break;
        case 2:
          // The added 2 lets the position fall past the end as well.
          reader.Seek(fuzzer.Below(bytes.size() + 2));
          break;
        case 3:
          // The largest size_t added to a position would wrap round to just before it, so a check
          // that adds first would let it pass.
          reader.Skip(fuzzer.Below(2) ? ~size_t{0} : 3);
          break;
        case 4:
          reader.ReadString8();
          break;
        case 5:
          reader.ReadString16();
          break;
        case 6:
          // The length comes from the data itself: four undamaged bytes 7F ask for 2,139,062,143
          // bytes, far more than there are.
          reader.ReadBytes(reader.ReadUInt32());
          break;
        case 7:
          reader.ReadDouble();
          break;
        case 8:
          reader.PeekByte();
          break;
        default:
          reader.ReadByte();
      }
      // Whatever a step asked for, the position may reach the end but not pass it.
      ASSERT_LE(reader.GetPosition(), bytes.size());
    }
  }
}

TEST(Fuzz, Keys) {
  Fuzzer fuzzer;
  // The length is given because the key contains zero bytes, which would end the text early.
  const std::string valid("\x30\x0D\x02\x06\0\xB3\x15\x81\x0D\x2B\x02\x03\x01\0\x01", 15);
  for (int run = 0; run < 2000; ++run) {
    const std::string key = fuzzer.Next(valid);
    // Both calls have to take the damaged key apart; they may fail, so their results are not
    // looked at.
    RsaEncrypt("x", key);
    RsaDecrypt("x", key);
  }
}
