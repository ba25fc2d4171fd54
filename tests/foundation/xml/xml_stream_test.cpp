/*
 * Drives the streaming XML parser in two ways: JOV_XmlReaderSAX is asked for one start tag after
 * another, while StreamXmlParser is fed text and calls a handler. Recorder writes what it hears
 * into one string, so a test can compare the whole order of events. A fed run goes from Begin
 * through Feed calls to Finish, and a failure stays until the next Begin.
 */
#include <ctime>

#include <gtest/gtest.h>

#include "foundation/xml/xml_stream_reader.h"
#include "support/test_home.h"

namespace {

class Recorder : public StreamXmlParser::Handler {
 public:
  using Status = StreamXmlParser::Status;
  Status OnStartElement(const XmlStartTag& element) override {
    heard += "<" + element.name;
    for (const auto& [name, value] : element.attributes) heard += " " + name + "=" + value;
    heard += ">";
    // An element named "refused" lets a test make the handler fail at a chosen place.
    return element.name == "refused" ? StreamXmlParser::kNoMemory : StreamXmlParser::kOk;
  }
  Status OnEndElement(std::string_view name) override {
    heard += "</" + std::string(name) + ">";
    return StreamXmlParser::kOk;
  }
  Status OnText(std::string_view text) override {
    heard += text;
    return StreamXmlParser::kOk;
  }
  Status OnStyleSheet(std::string_view text) override {
    // The braces tell style sheet text from plain text and show how many calls it came in.
    heard += "{" + std::string(text) + "}";
    return StreamXmlParser::kOk;
  }
  std::string heard;
};

}  // namespace

TEST(XmlStream, FindsElementsOneAfterTheOther) {
  const std::string picture(300'000, 'A');
  const std::string text = "<xml><a n='1'><b w='0x10' data='YWJj'/></a><p d='" + picture +
                           "'/><a n='é'/>";  // ends inside an element
  const std::string file = MakeTestFolder() + "/a.xml";
  ASSERT_TRUE(JOV_Path(file).WriteFile(text, true));
  for (const bool fromFile : {true, false}) {
    JOV_XmlReaderSAX reader;
    ASSERT_TRUE(fromFile ? reader.Open(file) : reader.OpenMemory(text));
    const XmlStartTag* element = reader.FindElement("b");
    ASSERT_TRUE(element);
    int width = 0;
    EXPECT_TRUE(element->GetAttribute("w", width));
    EXPECT_EQ(width, 16);
    // Attribute names are case-sensitive, while the value 0x10 above is read as hexadecimal.
    EXPECT_FALSE(element->GetAttribute("W", width));
    std::string bytes;
    EXPECT_TRUE(element->GetAttributeBase64("data", bytes));
    EXPECT_EQ(bytes, "abc");
    element = reader.NextElement();
    ASSERT_TRUE(element);
    EXPECT_EQ(element->FindAttribute("d"), picture);
    // The search goes on from the current place, so it finds the second a, with n='é', and not the
    // first one again.
    element = reader.FindElement("a");
    ASSERT_TRUE(element);
    EXPECT_EQ(element->FindAttribute("n"), "é");
    EXPECT_FALSE(reader.NextElement());
    // Asked a second time, a reader at its end must still say so.
    EXPECT_FALSE(reader.NextElement());
  }
  JOV_XmlReaderSAX reader;
  EXPECT_FALSE(reader.Open(file + "x"));
  EXPECT_FALSE(reader.NextElement());
  EXPECT_TRUE(reader.OpenMemory("<a/><<"));
  // Damage shows only when it is reached: the first element is handed out, and the stray brackets
  // then end the reading.
  EXPECT_TRUE(reader.NextElement());
  EXPECT_FALSE(reader.NextElement());
}

TEST(XmlStream, TellsAHandlerWhatComesInPieces) {
  const std::string text =
      "<svg w='1'>a &lt; b<STYLE><![CDATA[.x{fill:red}\n.y{}]]></STYLE><text><![CDATA[é & "
      "é]]></text>"
      "</svg>";
  Recorder recorder;
  StreamXmlParser parser(recorder);
  EXPECT_EQ(parser.Feed("<a/>"), StreamXmlParser::kNotBegun);
  ASSERT_EQ(parser.Begin(), StreamXmlParser::kOk);
  // Single bytes split tags, the entity and the two bytes of é between calls, so the parser has to
  // keep its state from one call to the next.
  for (const char& c : text) EXPECT_EQ(parser.Feed({&c, 1}), StreamXmlParser::kOk);
  EXPECT_EQ(parser.Finish(), StreamXmlParser::kOk);
  // The single outer pair of braces shows that the style sheet came as one piece in spite of the
  // split input. The upper-case STYLE is recognised, and CDATA elsewhere counts as plain text.
  EXPECT_EQ(recorder.heard,
            "<svg w=1>a < b<STYLE>{.x{fill:red}\n.y{}}</STYLE><text>é & é</text></svg>");
}

TEST(XmlStream, TakesALongValueInSmallPieces) {
  const std::string picture(10'000'000, 'A'), text = "<a d='" + picture + "'/>";
  Recorder recorder;
  StreamXmlParser parser(recorder);
  ASSERT_EQ(parser.Begin(), StreamXmlParser::kOk);
  const std::clock_t start = std::clock();
  // The 10,000,009 characters make 1,221 pieces. Scanning the value from its start for each piece
  // would mean billions of steps, which the time limit below catches.
  for (size_t at = 0; at < text.size(); at += 8192)
    EXPECT_EQ(parser.Feed(std::string_view(text).substr(at, 8192)), StreamXmlParser::kOk);
  EXPECT_EQ(parser.Finish(), StreamXmlParser::kOk);
  // This is processor time, so waiting for other programs does not count.
  EXPECT_LT(std::clock() - start, 5 * CLOCKS_PER_SEC);
  // A plain comparison keeps a failure from printing ten million characters.
  EXPECT_TRUE(recorder.heard == "<a d=" + picture + "></a>");
}

TEST(XmlStream, TakesNoDefaultValues) {
  // Filling this default into each of the 1,001 elements would turn about 111 KB of text into 100
  // MB.
  std::string text = "<!DOCTYPE a [<!ATTLIST a b CDATA '" + std::string(100'000, 'b') + "'>]><a>";
  for (int i = 0; i < 1000; ++i) text += "<a c='1'/>";
  Recorder recorder;
  StreamXmlParser parser(recorder);
  ASSERT_EQ(parser.Begin(), StreamXmlParser::kOk);
  EXPECT_EQ(parser.Feed(text + "</a>"), StreamXmlParser::kOk);
  EXPECT_EQ(parser.Finish(), StreamXmlParser::kOk);
  EXPECT_LT(recorder.heard.size(), text.size());
  JOV_XmlReaderSAX reader;
  ASSERT_TRUE(reader.OpenMemory(text));
  ASSERT_TRUE(reader.NextElement());
  EXPECT_EQ(reader.NextElement()->attributes.size(), 1u);
}

TEST(XmlStream, KeepsItsFirstFailure) {
  Recorder recorder;
  StreamXmlParser parser(recorder);
  ASSERT_EQ(parser.Begin(), StreamXmlParser::kOk);
  // A second Begin inside a run is refused and also ends that run, as the next two calls show.
  EXPECT_EQ(parser.Begin(), StreamXmlParser::kNotBegun);
  EXPECT_EQ(parser.Feed("<a/>"), StreamXmlParser::kNotBegun);
  EXPECT_EQ(parser.Finish(), StreamXmlParser::kNotBegun);

  ASSERT_EQ(parser.Begin(), StreamXmlParser::kOk);
  EXPECT_EQ(parser.Feed("<a></b>"), StreamXmlParser::kMalformed);
  // Text that is fine by itself does not clear the failure; only the next Begin does.
  EXPECT_EQ(parser.Feed("<a/>"), StreamXmlParser::kMalformed);
  EXPECT_EQ(parser.Finish(), StreamXmlParser::kMalformed);

  ASSERT_EQ(parser.Begin(), StreamXmlParser::kOk);
  recorder.heard.clear();
  EXPECT_EQ(parser.Feed("<a><refused/><b/>"), StreamXmlParser::kNoMemory);
  EXPECT_EQ(parser.Finish(), StreamXmlParser::kNoMemory);
  // After the refusal the handler hears nothing more, not even the end of the refused element.
  EXPECT_EQ(recorder.heard, "<a><refused>");

  ASSERT_EQ(parser.Begin(), StreamXmlParser::kOk);
  std::string deep;
  // Each tag is well formed; it is the depth alone that gets the text refused.
  for (int i = 0; i < 100'000; ++i) deep += "<a>";
  EXPECT_EQ(parser.Feed(deep), StreamXmlParser::kMalformed);
}
