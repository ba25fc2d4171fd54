#include <gmock/gmock.h>

#include "document/data.h"
#include "document/objects/group.h"
#include "document/pages/page.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "project/earlier/version_1/group.h"
#include "project/earlier/version_1/members.h"
#include "project/earlier/versions.h"

using testing::HasSubstr;

namespace {

using Box = JOV_Rect<double>;
using Point = JOV_Point<double>;
using Object = JOV_CricutObject;

auto IsBox(const Box& box, double tolerance = 1e-9) {
  return testing::ResultOf(
      [](const Box& found) {
        return std::array{found.left, found.top, found.right, found.bottom};
      },
      testing::Pointwise(testing::DoubleNear(tolerance),
                         {box.left, box.top, box.right, box.bottom}));
}

std::string Square(const char* kind, int left, int top, int side) {
  std::string path = std::string("<path t='") + kind + "'>";
  for (const auto& [x, y] : {std::pair(0, 0), {side, 0}, {side, side}, {0, side}})
    path += "<pt x='" + std::to_string(left + x) + "' y='" + std::to_string(top + y) + "'/>";
  return path + "</path>";
}

std::string ShapeOf(const std::string& attributes, const std::string& paths) {
  return "<shape " + attributes + "><outlines emw='100' emh='100'>" + paths + "</outlines></shape>";
}

template <class Written>
std::string Write(const Written& object) {
  JOV_XmlWriterMemory writer;
  writer.Open({.bWriteDeclaration = false});
  object.WriteXml(writer);
  return writer.GetText();
}

struct VersionOne : testing::Test {
  JOV_XmlNode Parse(const std::string& text) {
    EXPECT_TRUE(xml.OpenMemory(text));
    return xml.GetRootNode();
  }
  /// Three full squares, 1, 2 and 3 inches wide, from (10, 20) on.
  void ReadRow() {
    const std::string full = Square("u", 0, 0, 100);
    ASSERT_TRUE(row.ReadXml(Parse("<group_data x='10' y='20' w='99'>" + ShapeOf("", full) +
                                  ShapeOf("x='1' w='2'", full) + ShapeOf("x='3' w='3'", full) +
                                  "</group_data>")));
  }
  Object& Member(size_t index) { return *row.GetMembers().at(index); }

  JOV_XmlReader xml;
  JOV_CricutObjectGroup row;
};

TEST_F(VersionOne, ARowSpreadsANewSizeOverItsMembers) {
  ReadRow();
  EXPECT_EQ(row.GetSize(), Point(6, 1));
  EXPECT_FALSE(row.SetWidth(0));
  row.GrowWidth(3);
  EXPECT_THAT(Member(2).GetBounds(), IsBox({15, 20, 19, 21}));
  row.SetWidth(6);
  row.SetKeepAspectRatio(true);
  row.SetHeight(2);
  EXPECT_THAT(row.GetBounds(), IsBox({10, 20, 22, 22}));

  row.AddChild(Member(1).Clone(false));
  EXPECT_THAT(Member(3).GetBounds(), IsBox({22, 20, 23, 21}));
  Member(3).SetKeepAspectRatio(true);
  Member(3).SetWidth(2);
  EXPECT_EQ(row.GetSize(), Point(14, 2));
  Member(3).SetPosition({99, -99});
  EXPECT_EQ(Member(3).GetPosition(), Point(13, -1));
  Member(3).Move(5, -5);
  EXPECT_EQ(Member(3).GetPosition(), Point(18, -2));
}

TEST_F(VersionOne, ARowSpeaksForItsMembers) {
  ReadRow();
  row.SetAngle(725);
  EXPECT_EQ(std::pair(row.GetAngle(), row.GetSkew()), std::pair(5.0, 5.0));
  row.SetIndependentSkew(true);
  row.SetAngle(-30);
  EXPECT_EQ(std::pair(row.GetAngle(), row.GetSkew()), std::pair(-30.0, 5.0));
  row.SetShadowSize(12);
  EXPECT_EQ(Member(2).GetShadowSize(), 10);
  Member(0).SetStyle(Object::kShadow);
  row.SetStyle(Object::kMixed);
  EXPECT_EQ(row.GetStyle(), Object::kMixed);
  EXPECT_THAT(row.Clone(true)->GetBounds(), IsBox(row.GetBounds().Moved(-10, -20)));
  EXPECT_THAT(row.Clone(false)->GetBounds(), IsBox({0, 0, 3, 1}));
}

TEST_F(VersionOne, FramesAndHitsTurnWithTheRow) {
  ReadRow();
  row.SetHeight(2);
  Member(0).SetHeight(1);
  row.SetAngle(90);
  const JOV_CricutObjectSelectionBox frame(Member(0));
  EXPECT_THAT(frame.GetBounds(), IsBox({12.8, 17.8, 14.2, 19.2}));
  EXPECT_NEAR(frame.handles[0].x, 14.2, 1e-9);
  EXPECT_EQ(row.HitTest({13.5, 18.5}), &Member(0));
  EXPECT_EQ(row.HitTest({12.2, 18.2}), &row);
  EXPECT_EQ(row.HitTest({10.5, 20.5}), nullptr);
  EXPECT_TRUE(row.ContainsPoint({13, 23}) && !row.ContainsPoint({12.2, 18.2}));
  EXPECT_TRUE(static_cast<JOV_CricutObjectShape&>(Member(0)).PointInOutline({13.5, 18.5}));

  std::vector<const Object*> outside;
  row.CollectOutsideArea({0, 0, 20, 22}, outside);
  row.SetWeld(true);
  row.CollectOutsideArea({0, 0, 1, 1}, outside);
  EXPECT_THAT(outside, testing::ElementsAre(&Member(2)));
}

TEST_F(VersionOne, BlackoutsGoByBoxesAndShadowsAreBevelled) {
  const auto convert = [this](const std::string& attributes, const std::string& paths) {
    JOV_CricutObjectShapeSvg shape;
    shape.ReadXml(Parse(ShapeOf(attributes, paths)));
    JOV_VektObjectGroup group;
    EXPECT_EQ(shape.ConvertToVekt(group), 0u);
    return group.RemoveChild(group.GetChild(0));
  };
  const std::string corner = "<path><pt/><pt x='100'/><pt y='100'/></path>";
  EXPECT_EQ(convert("style='blackout'", Square("u", 90, 90, 5) + corner)->GetPathCount(), 1u);
  EXPECT_EQ(convert("style='blackout'", Square("e", 90, 90, 5) + corner)->GetPathCount(), 2u);
  const std::string ring = Square("u", 0, 0, 100) + Square("u", 25, 25, 50);
  EXPECT_EQ(convert("style='shadow'", ring)->GetPathCount(), 2u);
  const auto shadow = convert("style='shadow_blackout' shadow_size='9.9'", ring);
  ASSERT_EQ(shadow->GetPathCount(), 1u);
  const JOV_VektPath& path = *shadow->GetOwnPaths().GetPath(0);
  EXPECT_THAT(path.GetCurveBounds(), IsBox({-9.6, -9.6, 105.66, 105.66}, 0.05));
  EXPECT_TRUE(path.ContainsPoint({-4.5, -4.5}) && !path.ContainsPoint({-5.1, -5.1}));
}

TEST_F(VersionOne, IsWrittenAsItWasRead) {
  const std::string common =
      R"( slant="2" angle="90" skew="90" flip="true" weld="false" keep_aspect_ratio="false" )"
      R"(style="blackout" shadow_size="3")";
  const std::string text =
      R"(<cricut_data mat_size_x="24" mat_size_y="12" >
<group_data total_obj="2" x="1" y="2" w="2.5" h="1")" +
      common + R"( >
<glyph id="65" x="0" y="0" w="0.5" h="1")" +
      common +
      R"( libname="A &amp; B" ascent="800" descent="224" leading="0" lsb="1" rsb="2" advance_width="512" >
<font name="A &amp; B" bold="false" italic="true" >
</font>
<outlines emw="1024" emh="1024" >
<path t="e" xmin="1" xmax="7" ymin="2" ymax="8" >
<pt x="1" y="2" t="c" />
<pt x="3" y="4" t="co" />
<pt x="5" y="6" t="co" />
<pt x="7" y="8" t="l" />
</path>
</outlines>
</glyph>
<shape_svg src="ring.svg" x="0.5" y="0" w="2" h="1")" +
      common + R"( >
<outlines emw="200" emh="100" >
</outlines>
</shape_svg>
</group_data>
</cricut_data>
)";
  JOV_CricutData data;
  data.ReadXml(Parse(text));
  data.SetMatSize({24, 6});
  EXPECT_EQ(Write(data), text);

  JOV_CricutObjectShape plain;
  plain.ReadXml(Parse("<shape library='Toys' name='Ball' src='/old/ball.svg'/>"));
  EXPECT_THAT(Write(plain), HasSubstr(R"(<shape library="Toys" name="Ball" src="ball.svg" x="0")"));
  EXPECT_FALSE(JOV_CricutFont{.name = "A"}.IsSameFace({.name = "a"}));

  char dump[1024] = {};
  std::FILE* file = fmemopen(dump, sizeof dump, "w");
  data.groups[0]->Dump(file);
  std::fclose(file);
  EXPECT_THAT(dump, testing::StartsWith("Group Dump\nDump Glyph: A\nm_XMin = "));
  EXPECT_THAT(dump, HasSubstr("Adv: 512.000000\nContour\npath->push_back( new POINT_TYPE(1.000000, "
                              "2.000000, POINT_TYPE::CURVE_POINT));\n"));
}

TEST_F(VersionOne, SingleElementsAreFittedIntoTheirBoxes) {
  JOV_VektData data;
  const JOV_VektObject& root = data.AppendNewPage().GetRoot();
  const std::string members = ShapeOf("w='1' h='2'", Square("u", 30, 30, 10)) +
                              "<glyph x='1' w='2' h='2' advance_width='512'><outlines>" +
                              Square("u", 256, 0, 256) + "</outlines></glyph>";
  JOV_VektDravoV1 format;
  for (const std::string& content :
       {"x='1' y='1'>" + members, "angle='90'>" + members, std::string(">")})
    format.ReadLegacyGroup(data, Parse("<group_data " + content + "</group_data>"));
  ASSERT_EQ(root.GetChildren().size(), 2u);
  EXPECT_THAT(root.GetChild(0)->GetChild(0)->GetBounds(), IsBox({96, 96, 192, 288}));
  EXPECT_THAT(root.GetChild(0)->GetChild(1)->GetBounds(), IsBox({288, 96, 384, 144}));
  EXPECT_THAT(root.GetChild(1)->GetChild(1)->GetBounds(), IsBox({144, 192, 192, 288}));
}

}  // namespace
