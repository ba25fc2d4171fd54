/*
 * Draws small masked pictures and checks the opacity that comes out on either side. Halves() makes
 * a two-coloured picture that serves as photo and as mask, the tests wrap it in SVG text, and
 * ReadSvg() turns that into objects. GetOpacities() paints the result and samples one pixel in
 * each half, while the number of leaves shows whether a clip went into the picture or stayed an
 * object. The last test makes its mask in the document and sends it through an export and back.
 */
#include <cstring>

#include "document/drawing/draw_flags.h"
#include "document/objects/clip_groups.h"
#include "document/pictures/image_object.h"
#include "formats/drawings.h"
#include "formats/format_table.h"
#include "foundation/binary/base64.h"
#include "graphics/gfx_context2d.h"
#include "imaging/png_image.h"
#include "support/source_folder.h"
#include "support/test_home.h"

namespace {

/// A square of 10 units whose halves have these colours, with their opacity in the top byte.
std::string Halves(uint32_t left, uint32_t right, const std::string& attributes = "") {
  JOV_Image image;
  image.Create(20, 20, 32);
  for (long i = 0; i < 400; ++i) {
    const uint32_t color = i % 20 < 10 ? left : right;
    // The colour is copied as it lies in memory, so on a little-endian machine its top byte
    // becomes byte 3 of the pixel, the one GetOpacities() reads.
    std::memcpy(image.GetPixelPtr(i % 20, i / 20), &color, 4);
  }
  return "<image width='10' height='10' " + attributes + " href='data:image/png;base64," +
         Base64Encode(JOV_ImagePng::WritePngMemory(image)) + "'/>";
}

const std::string kPhoto = Halves(0xFF0000FF, 0xFFFF0000);

/// How opaque both halves of that square are.
std::pair<int, int> GetOpacities(const JOV_VektObject& drawing) {
  JOV_GfxContext2d context;
  context.Create(10, 10);
  context.Clear();
  drawing.Draw(context, kDrawFill);
  // The halves meet at x = 5, so the samples at 2 and 7 lie clear of the edge, where smoothing
  // could mix the two sides.
  const JOV_Image image = context.CreateImage();
  return {image.GetPixelPtr(2, 5)[3], image.GetPixelPtr(7, 5)[3]};
}

TEST(MaskedPicture, IsAsOpaqueAsItsMaskIsLight) {
  // Left is opaque green with a lightness of 0.7152 * 255 = 182, right is white at an opacity of
  // 128. A mask by lightness gives 182 and 128, one by alpha 255 and 128.
  const std::string mask = Halves(0xFF00FF00, 0x80FFFFFF), white = "0 0 0 0 1 0 0 0 0 1 0 0 0 0 1 ";
  // The filter "keep" paints everything white and leaves alpha alone, so a mask by lightness then
  // acts as one by alpha. The filter "light" puts the lightness into alpha, so after both the
  // green half is back at 182.
  const std::string filters =
      "<filter id='keep'><feColorMatrix values='" + white +
      "0 0 0 1 0'/></filter><filter id='light'><feColorMatrix color-interpolation-filters='sRGB' "
      "values='" +
      white + "0.2126 0.7152 0.0722 0 0'/></filter>";
  const std::string masked = "<g mask='url(#m)'>" + kPhoto + "</g>";
  const struct {
    std::string mask, content;
    int left, right;
  } cases[] = {
      {">" + mask, masked, 182, 128},
      {"style='mask-type:alpha'>" + mask, masked, 255, 128},
      {"><g filter='url(#keep)'>" + mask + "</g>", masked, 255, 128},
      {"><g filter='url(#keep)'><g filter='url(#light)'>" + mask + "</g></g>", masked, 182, 128},
      {"><g transform='matrix(-1 0 0 1 10 0)'>" + mask + "</g>", masked, 128, 182},
      {"><g transform='translate(5)'>" + mask + "</g>", masked, 0, 182},
      {">" + mask, "<g mask='url(#m)'>" + masked + "</g>", 130, 64},
      {">" + mask, "<g opacity='.5'>" + masked + "</g>", 91, 64},
  };
  // The first field finishes the open mask tag, hence its leading > or attribute. Mirroring swaps
  // the halves; a shift by 5 leaves nothing of the mask at x = 2, thus 0, and brings the green to
  // x = 7. Two masks multiply: 182 * 182 / 255 = 130 and 128 * 128 / 255 = 64.
  for (const auto& [content, group, left, right] : cases) {
    SCOPED_TRACE(content.substr(0, 60) + group.substr(0, 30));
    const ImportResult result = ReadSvg(filters + "<mask id='m' " + content + "</mask>" + group);
    ASSERT_TRUE(result.IsWhole());
    ASSERT_EQ(GetLeaves(result).size(), 1u);
    const auto [foundLeft, foundRight] = GetOpacities(*result.object);
    EXPECT_NEAR(foundLeft, left, 2);
    EXPECT_NEAR(foundRight, right, 2);
  }
}

TEST(MaskedPicture, IsCroppedToItsClipAndMadeOnce) {
  const ImportResult sticker =
      ImportFile(InSourceTree("tests/formats/cases/see_through_picture.svg"));
  ASSERT_TRUE(sticker.IsWhole());
  ASSERT_EQ(GetLeaves(sticker).size(), 1u);
  ExpectBox(sticker.object.get(), {0, 0, 170.67, 170.67});

  const std::string defs = "<clipPath id='c'><path d='M2 2H8V8H2z'/></clipPath><mask id='m'>";
  const std::string uses = "</mask><g id='g' clip-path='url(#c)'><g mask='url(#m)'>" + kPhoto +
                           "</g></g>" + "<use href='#g' x='30'/>";
  // A mask that is white throughout changes nothing, so each of the two uses remains a picture and
  // a clip. With a black right half, mask and clip both go into new pixels, and only the pictures
  // are left.
  for (const bool hidesNothing : {false, true}) {
    const std::string mask = Halves(0xFFFFFFFF, hidesNothing ? 0xFFFFFFFF : 0xFF000000);
    const ImportResult result = ReadSvg(defs + mask + uses);
    EXPECT_TRUE(result.IsWhole());
    std::vector<const JOV_VektObjectImage*> pictures;
    for (const JOV_VektObject* leaf : GetLeaves(result))
      if (AsImage(*leaf)) pictures.push_back(AsImage(*leaf));
    ASSERT_EQ(pictures.size(), 2u);
    EXPECT_EQ(pictures[0]->GetPicture(), pictures[1]->GetPicture());
    // A photo that stays as it was keeps its file, and its clip.
    EXPECT_EQ(GetLeaves(result).size(), hidesNothing ? 4u : 2u);
    const std::string data = Base64Encode(pictures[0]->GetPicture()->GetData());
    EXPECT_EQ(kPhoto.find(data) != kPhoto.npos, hidesNothing);
    if (!hidesNothing) ExpectBox(pictures[1], {32, 2, 38, 8});
  }
}

TEST(MaskedPicture, IsCroppedToAClipAroundSeveral) {
  const std::string masked = "<g mask='url(#m)'>" + kPhoto + "</g>";
  const std::string drawing = "<clipPath id='c'><path d='M2 2H12V8H2z'/></clipPath><mask id='m'>" +
                              Halves(0xFFFFFFFF, 0xFF000000) + "</mask><g clip-path='url(#c)'>" +
                              masked + "<g transform='translate(5)'>" + masked + "</g>";
  const ImportResult pictures = ReadSvg(drawing + "</g>");
  ASSERT_EQ(GetLeaves(pictures).size(), 2u);
  // The clip spans x from 2 to 12. It cuts the photo at 0 to 10 down to 2 to 10, and the one moved
  // to 5 to 15 down to 5 to 12.
  ExpectBox(GetLeaves(pictures)[0], {2, 2, 10, 8});
  ExpectBox(GetLeaves(pictures)[1], {5, 2, 12, 8});
  EXPECT_EQ(GetLeaves(ReadSvg(drawing + "<circle r='5'/></g>")).size(), 4u) << "with the clip";
}

TEST(MaskedPicture, StaysWithAShapeAndIsMissed) {
  const std::string mask = "<mask id='m'>" + kPhoto + "</mask>";
  const std::string circle = "<circle cx='5' cy='5' r='5'/>";
  // Neither colour of the photo is light enough to give 255 as a mask, so full opacity at both
  // points shows that the mask wasn't applied at all.
  for (const std::string& content : {circle, kPhoto + circle}) {
    const ImportResult result = ReadSvg(mask + "<g mask='url(#m)'>" + content + "</g>");
    EXPECT_EQ(result.gaps, kGapLooks);
    EXPECT_EQ(GetOpacities(*result.object), std::pair(255, 255));
  }
}

/// On the page a picture masks by its opacity alone.
TEST(MaskedPicture, LooksTheSameAfterAnExport) {
  // The second picture is black, which would hide everything if lightness counted. The 255 and 128
  // below are its alpha values.
  const ImportResult design = ReadSvg(kPhoto + Halves(0xFF000000, 0x80000000));
  const std::vector<JOV_VektObject*> leaves = GetLeaves(design);
  ASSERT_TRUE(MakeClipMask(leaves));
  EXPECT_EQ(GetOpacities(*design.object), std::pair(255, 128));
  for (const std::string format : {"svg", "pdf"}) {
    const JOV_Path file = MakeTestFolder() + "/a." + format;
    ASSERT_TRUE(ExportByExtension(*design.object, file, {.fPageWidth = 1, .fPageHeight = 1}));
    const ImportResult back = ImportFile(file);
    ASSERT_TRUE(back.IsWhole()) << format;
    const auto [left, right] = GetOpacities(*back.object);
    EXPECT_EQ(left, 255) << format;
    EXPECT_NEAR(right, 128, 2) << format;
  }
}

}  // namespace
