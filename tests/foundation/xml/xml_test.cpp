/*
 * Writes XML to a file or to memory, then compares the text or reads it back as a tree of nodes. A
 * writer is opened, filled and closed, and its result is checked after Close, which ends the frame
 * and puts a new file in place of the old. The reading tests start from hand-written text, which
 * Document wraps in a root element. The later tests feed the reader damaged, huge or fast-growing
 * documents and check which of them it refuses.
 */
#include <clocale>
#include <filesystem>

#include <gtest/gtest.h>

#include "foundation/color.h"
#include "foundation/files/path.h"
#include "foundation/limits.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "support/full_disk.h"
#include "support/test_home.h"

namespace {

// A file that cannot be read gives "(none)", so a comparison fails with a readable message.
std::string Read(const std::string& file) { return JOV_Path(file).ReadFile().value_or("(none)"); }

// The document of a text that is put inside the wrapper element.
struct Document {
  explicit Document(const std::string& inside) {
    EXPECT_TRUE(reader.OpenMemory("<xml version=\"1.0\">\n" + inside + "\n</xml>\n")) << inside;
  }
  // The root is the wrapper, so the tested element is its first child. The text given must hold at
  // least one element, as the iterator is not checked.
  JOV_XmlNode First() const { return *reader.GetRootNode().GetChildren().begin(); }
  JOV_XmlReader reader;
};

}  // namespace

TEST(Xml, BringsEveryTextBack) {
  std::string ascii;
  for (int c = ' '; c < 128; ++c) ascii += static_cast<char>(c);
  // A parser turns a raw tab or line break in an attribute into a blank, and a raw \r\n in text
  // into \n. These come back only if the writer puts them out as character references.
  const std::string texts[] = {"",
                               ascii,
                               "a<b & \"c\" 'd' > &amp;",
                               " \t two  blanks,\r\n a tab\nand lines\r ",
                               "Übergröße čeština",
                               "日本語のテキスト",
                               "😀 \U0001F1EF\U0001F1F5",
                               std::string(100'000, 'x') + "é"};
  const std::string file = MakeTestFolder() + "/é 日本.xml";
  // With true, letters outside ASCII are kept as they are; with false they become references, and
  // the output is pure ASCII.
  for (const bool keep : {true, false}) {
    const auto write = [&](JOV_XmlWriter& writer) {
      for (const std::string& text : texts) {
        writer << "<t a=\"";
        writer.WriteEscaped(text, keep);
        writer << "\">";
        writer.WriteEscaped(text, keep);
        writer << "</t>\n";
      }
    };
    JOV_XmlWriter toFile;
    ASSERT_TRUE(toFile.Open(file));
    write(toFile);
    ASSERT_TRUE(toFile.Close());
    JOV_XmlWriterMemory toMemory;
    toMemory.Open();
    write(toMemory);
    toMemory.Close();

    JOV_XmlReader readers[2];
    ASSERT_TRUE(readers[0].Open(JOV_Path(file)));
    ASSERT_TRUE(readers[1].OpenMemory(toMemory.GetText()));
    for (const JOV_XmlReader& reader : readers) {
      size_t i = 0;
      for (const JOV_XmlNode node : reader.GetRootNode().GetChildren()) {
        // The first text is empty, so a start value is needed to see that the call really set it.
        std::string value = "untouched";
        EXPECT_TRUE(node.GetAttribute("a", value));
        EXPECT_EQ(value, texts[i]);
        EXPECT_EQ(node.GetValue().Std(), texts[i]);
        ++i;
      }
      // Without this count, elements missing at the end would go unnoticed.
      EXPECT_EQ(i, std::size(texts));
    }
    if (!keep) {
      // Where char is signed, bytes outside ASCII are negative.
      for (const char c : toMemory.GetText()) EXPECT_GE(c, 0);
      EXPECT_NE(toMemory.GetText().find("&#xdc;bergr"), std::string::npos);
    }
  }
}

TEST(Xml, LeavesOutWhatNoDocumentMayHold) {
  JOV_XmlWriterMemory writer;
  writer.Open();
  writer << "<t";
  // The text holds a zero byte, so its length is given; 16 also takes in the closing zero, which
  // is dropped like the other control characters. The literal is split because b would otherwise
  // be read as part of the hexadecimal escape before it.
  writer.Attribute("a", std::string("a\v\x01"
                                    "b\0c\xff\xc3\xef\xbf\xbf\xed\xa0\x80!",
                                    16))
      << "/>";
  writer.Close();
  JOV_XmlReader reader;
  ASSERT_TRUE(reader.OpenMemory(writer.GetText())) << writer.GetText();
  std::string text;
  EXPECT_TRUE(reader.GetRootNode().GetChild("t").GetAttribute("a", text));
  // The control characters vanish, while the broken bytes 0xFF and 0xC3 each become U+FFFD.
  EXPECT_TRUE(text.starts_with("abc\uFFFD\uFFFD")) << text;
  EXPECT_TRUE(text.ends_with("!")) << text;
}

TEST(Xml, WritesItsFrames) {
  JOV_XmlWriterSettings standard, bare;
  standard.bStandardDeclaration = true;
  bare.bWriteDeclaration = false;
  // By default the frame is an xml element that Close has to end. The standard declaration needs
  // no end, and without a declaration only the line break is added. The encoding is named in files
  // but not in memory.
  const struct {
    JOV_XmlWriterSettings settings;
    const char* file;
    const char* memory;
  } cases[] = {{{},
                "<xml version=\"1.0\" encoding=\"UTF-8\">\n<a/>\n</xml>\n",
                "<xml version=\"1.0\">\n<a/>\n</xml>\n"},
               {standard, "<?xml version=\"1.0\" encoding=\"UTF-8\" ?>\n<a/>\n",
                "<?xml version=\"1.0\" ?>\n<a/>\n"},
               {bare, "<a/>\n", "<a/>\n"}};
  const std::string file = MakeTestFolder() + "/a.xml";
  for (const auto& c : cases) {
    JOV_XmlWriter writer;
    ASSERT_TRUE(writer.Open(file, c.settings));
    writer << "<a/>";
    EXPECT_TRUE(writer.Close());
    // Nothing is open any more, so the second Close reports false.
    EXPECT_FALSE(writer.Close());
    EXPECT_EQ(Read(file), c.file);
    JOV_XmlWriterMemory memory;
    memory.Open(c.settings);
    memory << "<a/>";
    memory.Close();
    EXPECT_EQ(memory.GetText(), c.memory);
  }
}

TEST(Xml, KeepsTheOldFileUntilTheNewOneIsWhole) {
  const std::string folder = MakeTestFolder(), file = folder + "/a.xml";
  ASSERT_TRUE(JOV_Path(file).WriteFile("old", true));
  {
    JOV_XmlWriter writer;
    // With false as the last argument, a file that exists is not replaced.
    EXPECT_FALSE(writer.Open(file, {}, false));
    ASSERT_TRUE(writer.Open(file));
    // The writer goes away without Close, which must drop the new text and leave the old file.
    writer << std::string(1'000'000, ' ').c_str();
  }
  EXPECT_EQ(Read(file), "old");
  {
    const FullDisk full(100'000);
    JOV_XmlWriter writer;
    ASSERT_TRUE(writer.Open(file));
    writer.Attribute("a", std::string(1'000'000, 'x'));
    // The attribute is ten times the 100,000 given to FullDisk. Writing calls return the writer
    // and not a result, so Close is where the failure shows.
    EXPECT_FALSE(writer.Close());
  }
  EXPECT_EQ(Read(file), "old");
  // Only a.xml may be left, so neither attempt has left a half-written file behind.
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 1);
  JOV_XmlWriter writer;
  EXPECT_FALSE(writer.Open(folder + "/missing/a.xml"));
  // Writing after a failed Open must be harmless, with Close returning false again.
  writer << "<a/>";
  EXPECT_FALSE(writer.Close());
}

TEST(Xml, WritesPathsInFullOrFromItsFolder) {
  const std::string folder = MakeTestFolder(), file = folder + "/a.xml";
  for (const bool relative : {true, false}) {
    JOV_XmlWriter writer;
    JOV_XmlWriterSettings settings;
    settings.bRelativePaths = relative;
    settings.bWriteDeclaration = false;
    ASSERT_TRUE(writer.Open(file, settings));
    writer.Attribute("p", JOV_Path(folder + "/d/é&.png"));
    ASSERT_TRUE(writer.Close());
    // The folder of the written file becomes a dot, giving ./d/é&amp;.png, and the ampersand is
    // escaped in both forms.
    EXPECT_EQ(Read(file), " p=\"" + (relative ? "." : folder) + "/d/é&amp;.png\"\n");
  }
}

TEST(Xml, WritesNumbersThatReadBackTheSame) {
  JOV_XmlWriterMemory writer;
  writer.Open();
  writer << "<t";
  // The float is written with the digits a float needs, 0.1; widened to double first it would show
  // 0.10000000149.
  writer.Attribute("d", 1.0 / 3).Attribute("f", 0.1f).Attribute("i", -1234567).Attribute("b", true);
  // Whole doubles get no decimal point, minus zero loses its sign, and the largest unsigned long
  // must not pass through a signed type.
  writer.Attribute("m", 1234567.0).Attribute("n", 0.5).Attribute("z", -0.0).Attribute("u", ~0ul);
  // In C++ int8_t is a character type, yet it has to come out as the number -5 while 'x' stays a
  // letter.
  writer << " c=\"" << 'x' << int8_t{-5} << "\"/>";
  writer.Close();
  EXPECT_NE(writer.GetText().find("<t d=\"0.3333333333333333\" f=\"0.1\" i=\"-1234567\" b=\"true\" "
                                  "m=\"1234567\" n=\"0.5\" z=\"0\" u=\"18446744073709551615\" "
                                  "c=\"x-5\"/>"),
            std::string::npos)
      << writer.GetText();
}

TEST(Xml, ReadsTypedAttributes) {
  const Document document(
      "<t oct='010' hex='0x1A' tail='12abc' word='abc' big='99999999999' neg='-5' real='1.5e1' "
      "huge='-1e300' empty='' yes='TRUE' one='1' data='YWJj' bad='='/>");
  const JOV_XmlNode node = document.First();
  const struct {
    const char* name;
    bool found;
    int value;
  } cases[] = {{"oct", true, 8},    {"hex", true, 26},         {"tail", true, 12},
               {"word", true, 0},   {"big", true, 2147483647}, {"neg", true, -5},
               {"empty", false, 7}, {"none", false, 7}};
  // Prefixes choose the base, so 010 is 8, and text after the digits is ignored. A word counts as
  // found with value 0, and a number too big stops at the largest int. An empty attribute is
  // treated like a missing one and leaves the 7.
  for (const auto& c : cases) {
    int value = 7;
    EXPECT_EQ(node.GetAttribute(c.name, value), c.found) << c.name;
    EXPECT_EQ(value, c.value) << c.name;
  }
  unsigned char byte = 7;
  EXPECT_TRUE(node.GetAttribute("neg", byte));
  // -5 is raised to 0; wrapping round would give 251.
  EXPECT_EQ(byte, 0);
  double real = 7;
  EXPECT_TRUE(node.GetAttribute("real", real));
  EXPECT_EQ(real, 15);
  EXPECT_FALSE(node.GetAttribute("none", real));
  EXPECT_EQ(real, 15);
  float small = 7;
  EXPECT_TRUE(node.GetAttribute("huge", small));
  // The value is beyond the range of float and stops at the lowest finite number instead of
  // becoming infinite.
  EXPECT_EQ(small, std::numeric_limits<float>::lowest());
  bool flag = false;
  EXPECT_TRUE(node.GetAttribute("yes", flag));
  EXPECT_TRUE(flag);
  EXPECT_FALSE(node.GetAttribute("none", flag));
  EXPECT_TRUE(flag);
  EXPECT_TRUE(node.GetAttribute("one", flag));
  // The attribute is found, but "1" does not count as true.
  EXPECT_FALSE(flag);
  std::string bytes;
  EXPECT_TRUE(node.GetAttributeBase64("data", bytes));
  EXPECT_FALSE(node.GetAttributeBase64("bad", bytes));
  // The text that could not be decoded left the earlier bytes alone.
  EXPECT_EQ(bytes, "abc");
  // A node that stands for nothing answers with false, so lookups can be chained without checking
  // each step.
  EXPECT_FALSE(JOV_XmlNode().GetAttribute("a", bytes));
  EXPECT_FALSE(JOV_XmlNode().GetChild("a"));
}

TEST(Xml, WritesAndReadsColours) {
  JOV_Color rgb(1.0, 0.5, 0.0), inks, hsv(0.0, 0.25, 1.0);
  inks.SetColorMode(JOV_Color::kCmyk);
  inks.SetCMYK(0.1, 0.2, 0.3, 0.4);
  // The colour is written as rgb with its three parts unchanged, so the mode is lost and it is not
  // compared after reading.
  hsv.SetColorMode(JOV_Color::kHsv);
  JOV_XmlWriterMemory writer;
  writer.Open();
  writer << "<t";
  writer.Attribute("a", rgb).Attribute("b", inks).Attribute("c", hsv);
  writer << " d='cmyk;0;0;0' e='lab;1;2;3' f=''/>";
  writer.Close();
  EXPECT_NE(writer.GetText().find("a=\"rgb;1.0000;0.5000;0.0000\" "
                                  "b=\"cmyk;0.1000;0.2000;0.3000;0.4000\" "
                                  "c=\"rgb;0.0000;0.2500;1.0000\""),
            std::string::npos)
      << writer.GetText();
  JOV_XmlReader reader;
  ASSERT_TRUE(reader.OpenMemory(writer.GetText()));
  const JOV_XmlNode node = reader.GetRootNode().GetChild("t");
  JOV_Color color;
  EXPECT_TRUE(node.GetAttribute("a", color));
  EXPECT_EQ(color, rgb);
  EXPECT_TRUE(node.GetAttribute("b", color));
  EXPECT_EQ(color, inks);
  // Too few parts, an unknown kind, an empty text and a missing attribute are all refused and
  // leave the last colour in place.
  for (const char* name : {"d", "e", "f", "g"})
    EXPECT_FALSE(node.GetAttribute(name, color)) << name;
  EXPECT_EQ(color, inks);
}

TEST(Xml, WalksElementsOnly) {
  const Document document(
      "<t> \n<!-- c --><b/>text<?pi?><c><d/></c><![CDATA[ & more]]><b n='2'/></t>");
  std::string names;
  for (const JOV_XmlNode child : document.First().GetChildren()) names += child.GetName();
  EXPECT_EQ(names, "bcb");
  // GetChild takes the first b, which has no n. A null data pointer tells a missing attribute from
  // an empty one.
  EXPECT_FALSE(document.First().GetChild("b").FindAttribute("n").data());
  // The value joins the element's own text and CDATA pieces across the children between them.
  EXPECT_EQ(document.First().GetValue().Std(), " \ntext & more");
  EXPECT_TRUE(document.First().GetChild("b").GetValue().IsEmpty());
}

TEST(Xml, NestsUpToTheLimit) {
  const auto nested = [](int levels) {
    std::string text;
    // The first half of the rounds opens elements and the second half closes them, so 2 levels
    // give <a><a></a></a>.
    for (int i = 0; i < 2 * levels; ++i) text += i < levels ? "<a>" : "</a>";
    return text;
  };
  EXPECT_TRUE(JOV_XmlReader().OpenMemory(nested(limits::kNesting)));
  // The limit itself is still allowed; one level more is not.
  EXPECT_FALSE(JOV_XmlReader().OpenMemory(nested(limits::kNesting + 1)));
}

TEST(Xml, RefusesWhatIsDamagedOrHarmful) {
  const std::string folder = MakeTestFolder();
  JOV_XmlReader reader;
  EXPECT_FALSE(reader.Open(folder + "/missing.xml"));
  EXPECT_FALSE(reader.Open(folder));
  std::string deep, entities = "<!DOCTYPE x [<!ENTITY a0 'aaaaaaaaaa'>";
  for (int i = 0; i < 1'000'000; ++i) deep += "<a>";
  // Each entity holds the one before it three times, so a19 would unfold to 10 times 3^19, about
  // 11.6 billion characters.
  for (int i = 1; i < 20; ++i) {
    const std::string before = "&a" + std::to_string(i - 1) + ";";
    entities += "<!ENTITY a" + std::to_string(i) + " '" + before + before + before + "'>";
  }
  const std::string defaults =
      "<!DOCTYPE x [<!ATTLIST a b CDATA '" + std::string(100'000, 'b') + "'>]>";
  std::string elements;
  // With the default above filled into each, 100,000 elements would need 10 GB.
  for (int i = 0; i < 100'000; ++i) elements += "<a/>";
  std::string crowded = "<a";
  for (int i = 0; i < 1'000'000; ++i) crowded += " a" + std::to_string(i) + " = ''";
  std::string namespaces, ends;
  for (int i = 0; i < 500; ++i) {
    const std::string n = std::to_string(i);
    // At the innermost of the 500 levels 1,500 namespaces would be in scope.
    namespaces += "<a xmlns:a" + n + "='u' xmlns:b" + n + "='u' xmlns:c" + n + "='u'>";
    ends += "</a>";
  }
  // Some of these are simply damaged; others are well formed but would cost far more to read than
  // their size suggests. The last one asks for the content of a local file.
  for (const std::string& text :
       {std::string(), std::string("<a>"), std::string("<?xml version='1.0'?>"),
        std::string("<a/><b/>"), std::string("<a b=c/>"), std::string("<a>\xff</a>"),
        std::string("plain"), deep, entities + "]><x>&a19;</x>", entities + "]><x y='&a19;'/>",
        defaults + "<x>" + elements + "</x>", crowded + "/>", namespaces + ends,
        "<a><!--" + std::string(1'000'000, '-') + "--></a>",
        "<!DOCTYPE x [<!ENTITY e SYSTEM 'file://" + folder + "/a.txt'>]><x>&e;</x>"})
    EXPECT_FALSE(reader.OpenMemory(text)) << text.substr(0, 100);
  // After a refusal the reader has no root, so nothing half read can be used.
  EXPECT_FALSE(reader.GetRootNode());
  // Merely naming an outside DTD is no reason to refuse, so opening must not depend on fetching
  // it.
  EXPECT_TRUE(reader.OpenMemory("<!DOCTYPE x SYSTEM 'http://127.0.0.1:1/x.dtd'><x/>"));
}

TEST(Xml, HoldsLongValuesAndManyElements) {
  // The bounds tested above must not catch large but honest documents: a 20 MB value and twice as
  // many elements as in the refused text are fine here.
  const std::string picture(20'000'000, 'A');
  std::string text = "<x data='" + picture + "'>";
  for (int i = 0; i < 200'000; ++i) text += "<a/>";
  JOV_XmlReader reader;
  ASSERT_TRUE(reader.OpenMemory(text + "</x>"));
  EXPECT_EQ(reader.GetRootNode().FindAttribute("data").size(), picture.size());
  const JOV_XmlNodeList children = reader.GetRootNode().GetChildren();
  EXPECT_EQ(std::distance(children.begin(), children.end()), 200'000);
}
