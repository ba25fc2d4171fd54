/*
 * Feeds the picture codecs with sample files, damaged copies and bytes put together by hand, and
 * checks pixels, sizes, resolutions and refusals. Load turns bytes into an image, by default with
 * four bytes a pixel in the order red, green, blue, alpha, and Compare gives the largest
 * difference between two such images. Other tests write pictures and read them back, crop through
 * the importer, and convert inks with a profile made by Little CMS or with a plain formula.
 */
#include <algorithm>
#include <cstring>

#include <gtest/gtest.h>
#include <lcms2.h>

#include "foundation/files/path.h"
#include "imaging/codecs/bmp_image.h"
#include "imaging/codecs/gif_decoder.h"
#include "imaging/codecs/icc_transform.h"
#include "imaging/codecs/jpeg_image.h"
#include "imaging/codecs/tiff_image.h"
#include "imaging/media_importer.h"
#include "support/full_disk.h"
#include "support/fuzzer.h"
#include "support/source_folder.h"
#include "support/test_home.h"

using namespace std::string_literals;

namespace {

// Pictures of 21 x 13 pixels as ImageMagick and Pillow write them. expected.png shows what those
// programs read, side by side in the order of the names.
const std::vector<std::string> kSamples = {
    "alpha.bmp",        "alpha.png",        "alpha.tif",        "bottom_up.tif",
    "cmyk.jpg",         "deep.tif",         "fax.tif",          "grey.jpg",
    "interlaced.gif",   "masks.bmp",        "mono.bmp",         "old.bmp",
    "orientation1.jpg", "orientation2.jpg", "orientation3.jpg", "orientation4.jpg",
    "orientation5.jpg", "orientation6.jpg", "orientation7.jpg", "orientation8.jpg",
    "palette.tif",      "palette4.bmp",     "plain.bmp",        "progressive.jpg",
    "runs.bmp",         "tiled.tif",        "top_down.bmp",     "transparent.gif",
    "turned.tif"};

std::string Bytes(const std::string& name) {
  return JOV_Path(InSourceTree("tests/imaging/data/" + name)).ReadFile().value();
}

JOV_Image Load(std::string_view bytes, int bits = 32) {
  JOV_Image image;
  EXPECT_TRUE(LoadPictureData(bytes, image, bits));
  return image;
}

/// The largest difference of a channel; the colours of what is not seen don't count.
int Compare(const JOV_Image& image, const JOV_Image& expected, long left = 0) {
  // Both images need four bytes a pixel. The size comes from `image`, and `left` is the column of
  // `expected` where its counterpart begins.
  int most = 0;
  for (long y = 0; y < image.GetHeight(); ++y)
    for (long x = 0; x < image.GetWidth(); ++x) {
      const uint8_t *a = image.GetPixelPtr(x, y), *b = expected.GetPixelPtr(left + x, y);
      // Where the expected alpha is 0, the loop starts at channel 3 and compares nothing but
      // alpha.
      for (int c = b[3] ? 0 : 3; c < 4; ++c) most = std::max(most, std::abs(a[c] - b[c]));
    }
  return most;
}

TEST(Codecs, ReadThePixelsThatOtherProgramsRead) {
  const JOV_Image expected = Load(Bytes("expected.png"));
  for (size_t i = 0; i < kSamples.size(); ++i) {
    const std::string& name = kSamples[i];
    const JOV_Image image = Load(Bytes(name));
    // Names compare as strings: "orientation5.jpg" comes after "orientation5" and
    // "orientation8.jpg" before "orientation9", so this takes 5 to 8, the orientations that swap
    // width and height.
    const bool turned = name == "turned.tif" || (name > "orientation5" && name < "orientation9");
    ASSERT_EQ(image.GetWidth(), turned ? 13 : 21) << name;
    ASSERT_EQ(image.GetHeight(), turned ? 21 : 13) << name;
    const int rounding = name == "masks.bmp" || name == "palette.tif" ? 1
                         : name.ends_with(".jpg")                     ? 2
                                                                      : 0;
    // Strips in expected.png are 21 columns wide, also for the turned pictures that fill 13 of
    // them. The fourth sample begins at column 63.
    EXPECT_LE(Compare(image, expected, 21 * long(i)), rounding) << name;
  }
}

TEST(Codecs, KnowTheResolution) {
  // A quarter turn swaps the two resolutions too: orientation6.jpg is expected with 100 by 200,
  // orientation1.jpg with 200 by 100.
  const std::tuple<const char*, long, long> cases[] = {{"progressive.jpg", 300, 150},
                                                       {"grey.jpg", 72, 72},
                                                       {"orientation1.jpg", 200, 100},
                                                       {"orientation6.jpg", 100, 200},
                                                       {"tiled.tif", 300, 300},
                                                       {"plain.bmp", 96, 96},
                                                       {"old.bmp", 72, 72},
                                                       {"transparent.gif", 72, 72}};
  for (const auto& [name, x, y] : cases) {
    const JOV_Image image = Load(Bytes(name), 24);
    EXPECT_EQ(std::pair(image.GetResolutionX(), image.GetResolutionY()), std::pair(x, y)) << name;
  }
}

TEST(Codecs, RefuseWhatIsCutOffAndLeaveThePicture) {
  JOV_Image image;
  // This one pixel has to outlast the failed loads below; the width is checked after them.
  image.Create(1, 1, 24);
  for (const std::string& name : kSamples) {
    const std::string bytes = Bytes(name);
    const size_t kept = name.ends_with(".tif") ? bytes.size() / 2 : bytes.size() - 30;
    EXPECT_FALSE(LoadPictureData(bytes.substr(0, kept), image)) << name;
  }
  // "MM" is also how a TIFF with the high byte first begins, but the number 42 does not follow.
  EXPECT_FALSE(LoadPictureData("MM is how this letter begins", image));
  EXPECT_EQ(image.GetWidth(), 1);

  // Within other formats as much is used as there is, and an end marker is not missed.
  const std::string jpeg = Bytes("grey.jpg");
  // Accepts the same cut of 30 bytes that LoadPictureData refused above, and reports it in cutOff.
  JOV_ImageJpg lenient;
  EXPECT_TRUE(lenient.LoadMemory(jpeg.substr(0, jpeg.size() - 30)));
  EXPECT_TRUE(lenient.GetDetails().cutOff);
  EXPECT_TRUE(LoadPictureData(jpeg.substr(0, jpeg.size() - 2), image));
}

TEST(Codecs, RefuseSizesThatTheFileCannotHold) {
  std::string bmp = Bytes("plain.bmp"), runs = Bytes("runs.bmp");
  std::string gif = Bytes("interlaced.gif"), jpeg = Bytes("grey.jpg");
  // A BMP holds width and height from byte 18 as two numbers of 32 bits, low byte first, so both
  // become 0x3F00 = 16128. The suffix s keeps the zero bytes in the string.
  bmp.replace(18, 8, "\0\x3F\0\0\0\x3F\0\0"s);
  runs.replace(18, 8, "\0\x3F\0\0\0\x3F\0\0"s);
  // A GIF has its screen size at byte 6, in 16 bits each.
  gif.replace(6, 4, "\0\x3F\0\x3F"s);
  // Behind the marker FF C0 come two bytes of length and one of precision, so height and width
  // start 5 bytes on, high byte first.
  jpeg.replace(jpeg.find("\xFF\xC0") + 5, 4, "\x3F\0\x3F\0"s);
  JOV_Image image;
  for (const std::string& bytes : {bmp, runs, gif, jpeg})
    EXPECT_FALSE(LoadPictureData(bytes, image));
}

TEST(Codecs, SurviveDamagedFiles) {
  Fuzzer fuzzer;
  for (const std::string& name : kSamples) {
    const std::string bytes = Bytes(name);
    for (int i = 0; i < 150; ++i) {
      JOV_Image image;
      const bool read = LoadPictureData(fuzzer.Next(bytes), image);
      // A load either succeeds with a picture or fails and leaves the new image empty; nothing in
      // between is allowed.
      ASSERT_NE(read, image.IsEmpty());
    }
  }
}

TEST(Codecs, ReadWhatTheyWrite) {
  JOV_Image image = Load(Bytes("alpha.png"));
  // Two different values show which axis a format gives back.
  image.SetResolution(300, 200);
  const JOV_Image opaque = Load(Bytes("deep.tif"));
  const JOV_Image tiff = Load(JOV_ImageTiff::WriteTiffMemory(image));
  EXPECT_EQ(Compare(tiff, image), 0);
  // The TIFF returns the 300 for the vertical as well, while BMP and JPEG below return the 200.
  EXPECT_EQ(tiff.GetResolutionY(), 300);
  const std::string bmp = JOV_ImageBmp::WriteBmpMemory(opaque);
  EXPECT_EQ(Compare(Load(bmp), opaque), 0);
  EXPECT_EQ(Load(JOV_ImageBmp::WriteBmpMemory(image)).GetResolutionY(), 200);
  const JOV_Image grey = Load(Bytes("grey.jpg"));
  const JOV_Image jpeg = Load(JOV_ImageJpg::WriteJpegMemory(grey, {150, 300, 200}));
  // JPEG loses some detail, so small differences are accepted.
  EXPECT_LE(Compare(jpeg, grey), 3);
  EXPECT_EQ(jpeg.GetResolutionY(), 200);

  // Other programs are stricter readers.
  for (const std::string& bytes : {bmp, JOV_ImageBmp::WriteMonochromeMemory(opaque)})
    EXPECT_EQ(uint8_t(bytes[2]) | uint8_t(bytes[3]) << 8, bytes.size());
  // Ten pixels of four bytes. Finding them unchanged in the file means that the TIFF is written
  // without compression.
  const std::string row(reinterpret_cast<const char*>(opaque.GetData()), 40);
  EXPECT_NE(JOV_ImageTiff::WriteTiffMemory(opaque).find(row), std::string::npos);

  const JOV_Path file(MakeTestFolder() + "/black and white");
  // Two pixels on either side of the threshold: 179 in all three channels still turns black, while
  // 180 in blue alone is enough for white.
  const uint8_t pixels[] = {179, 179, 179, 0, 0, 180};
  image.Create(2, 1, 24, pixels);
  ASSERT_TRUE(JOV_ImageBmp::SaveMonochrome(image, file));
  // The two headers take 14 + 40 = 54 bytes. Then come black and white as the palette and one row
  // padded to four bytes; 0x40 is binary 01000000, a black pixel and then a white one.
  EXPECT_EQ(file.ReadFile()->substr(54), "\0\0\0\0\xFF\xFF\xFF\xFF\x40\0\0\0"s);

  // Stays in force to the end of the test, and each of the three saves has to report its failure.
  const FullDisk full(20);
  EXPECT_FALSE(JOV_ImageBmp::SaveFile(opaque, file));
  EXPECT_FALSE(JOV_ImageTiff::SaveFile(opaque, file));
  EXPECT_FALSE(JOV_ImageJpg::SaveFile({}, opaque, file));
}

TEST(Codecs, TellDamageFromKindsOfTiffThatCannotBeRead) {
  // One pixel of four inks: tag, type, count and value of each entry.
  const auto make = [](uint16_t bits) {
    // Four inks of `bits` bits take 4 * bits / 8 bytes: 4 for a depth of 8, and 8 for 16.
    const uint16_t size = bits / 2;
    // Low byte first, the directory at byte 8, and eight entries in it.
    std::string bytes = "II*\0\x8\0\0\0\x8\0"s;
    const auto add = [&bytes](std::initializer_list<uint16_t> numbers) {
      for (const uint16_t number : numbers) bytes += {char(number), char(number >> 8)};
    };
    // The offsets follow from the layout: 10 bytes up to here, 8 entries of 12 bytes and 4 bytes
    // for the next directory make 110, where the four depths stand. They take 8 bytes, so the
    // pixels begin at 118.
    for (const auto [tag, count, value] : {std::array<uint16_t, 3>{256, 1, 1},
                                           {257, 1, 1},
                                           {258, 4, 110},
                                           {259, 1, 1},
                                           {262, 1, 5},
                                           {273, 1, 118},
                                           {277, 1, 4},
                                           {279, 1, size}})
      add({tag, 3, count, 0, value, 0});
    // The two zeros say that no other directory follows.
    add({0, 0, bits, bits, bits, bits});
    return bytes + std::string(size, '@');
  };
  JOV_Image image;
  EXPECT_TRUE(LoadPictureData(make(8), image));
  EXPECT_FALSE(LoadPictureData(make(16), image));
  EXPECT_TRUE(JOV_ImageTiff::IsForeignKind(make(16)));
  EXPECT_FALSE(JOV_ImageTiff::IsForeignKind(make(8)));
  // Byte 90 lies within the directory, which ends at 106, so this is damage and not a foreign
  // kind.
  EXPECT_FALSE(JOV_ImageTiff::IsForeignKind(make(16).substr(0, 90)));
}

TEST(Codecs, ALongGifUsesAllItsCodesAndFramesKeepTheirOwnColours) {
  // Codes for single pixels only, so that the table fills up and the codes grow to twelve bits.
  std::string codes;
  uint32_t bits = 0;
  int held = 0, width = 3;
  // With a code size of 2, codes 4 and 5 are reserved and 6 is the first free one, written in 3
  // bits. From the second code on the reader adds an entry for each, so at i = 2 `next` reaches 8
  // and the width becomes 4. This has to keep step with the decoder.
  for (int i = 0, next = 6; i < 5000; ++i) {
    bits |= uint32_t(i % 3 == 0) << held;
    for (held += width; held >= 8; held -= 8, bits >>= 8) codes += char(bits);
    if (i > 0 && ++next == 1 << width && width < 12) ++width;
  }
  // Writes the bits left over. No end code follows, since the 5000 pixels are complete.
  codes += char(bits);
  // A screen of 100 by 50 with black and red as its colours, and a frame that fills it.
  std::string gif = "GIF89a\x64\0\x32\0\x80\0\0\0\0\0\xFF\0\0,\0\0\0\0\x64\0\x32\0\0\x02"s;
  // GIF data comes in blocks with their length in one byte in front, so a block may not exceed
  // 255.
  for (size_t at = 0; at < codes.size(); at += 200)
    gif += char(codes.substr(at, 200).size()) + codes.substr(at, 200);
  // The leading zero ends the blocks of the first frame. The second frame has a table of its own
  // with black and blue, and lies at column 1.
  gif += "\0,\x01\0\0\0\x01\0\x01\0\x80\0\0\0\0\0\xFF\x02\x01\x01\0;"s;  // one blue pixel

  const JOV_Image image = Load(gif);
  for (long i = 0; i < 5000; ++i) {
    uint32_t color = 0;
    image.GetPixel(i % 100, i / 100, color);
    // Red is the lowest byte here, so 0xFF0000 is blue. Pixel 1 comes from the second frame; the
    // others still show the colours of the first.
    ASSERT_EQ(color & 0xFFFFFF, i == 1 ? 0xFF0000u : i % 3 == 0 ? 0xFFu : 0u) << i;
  }
}

TEST(Codecs, OfAMovingGifTheFirstFrameIsThePicture) {
  const std::string screen = "GIF89a\1\0\1\0\x80\0\0\0\0\0\xFF\0\0"s, end = ";";
  const std::string black = ",\0\0\0\0\1\0\1\0\0\2\1\0\0"s, red = ",\0\0\0\0\1\0\1\0\0\2\1\1\0"s;
  // The delay is 8 hundredths of a second. Either this or the loop block marks a GIF as moving.
  const std::string delay = "!\xF9\4\0\x08\0\0\0"s, loop = "!\xFF\x0BNETSCAPE2.0\3\1\0\0\0"s;
  const auto isRed = [](const std::string& gif) { return Load(gif).GetData()[0] == 255; };
  // With neither delay nor loop the frames build up one picture, so the later red one covers the
  // black.
  EXPECT_TRUE(isRed(screen + black + red + end));
  EXPECT_FALSE(isRed(screen + delay + black + delay + red + end));
  EXPECT_FALSE(isRed(screen + loop + black + red + end));
}

TEST(Codecs, ASelectionSavedInATiffHidesNothing) {
  std::string tiff = Bytes("alpha.tif");
  // Tag 0x152 = 338 tells what the extra channel means. Its value stands 8 bytes behind the start
  // of the entry.
  const size_t kind = tiff.find("\x52\1\3\0\1\0\0\0"s);
  ASSERT_NE(kind, tiff.npos);
  // Holds the bytes by reference, so that the second call sees the changed value.
  const auto isOpaque = [&tiff] {
    const JOV_Image image = Load(tiff);
    bool isOpaque = true;
    for (size_t i = 3; i < image.GetSize(); i += 4) isOpaque &= image.GetData()[i] == 255;
    return isOpaque;
  };
  EXPECT_FALSE(isOpaque());
  // 0 means that the channel is unspecified, so it must not be taken for transparency.
  tiff[kind + 8] = 0;
  EXPECT_TRUE(isOpaque());
}

TEST(Codecs, TakeWhatCarelessWritersMake) {
  // Three pixels of black and red on a red screen.
  const auto gif = [](const std::string& codes) {
    // `codes` begins with the code size and the length of the block; the zero and semicolon behind
    // it end the data and the file.
    return "GIF89a\3\0\1\0\x80\1\0\0\0\0\xFF\0\0,\0\0\0\0\3\0\1\0\0"s + codes + "\0;"s;
  };
  const auto reds = [](const JOV_Image& image) {
    std::string seen;
    for (size_t i = 0; i < image.GetSize(); i += 4) seen += image.GetData()[i] ? 'r' : '.';
    return seen;
  };
  // In groups of three bits from the lowest, 04 0A reads 4, 0, 0, 5: clear, two black pixels, end.
  // The third pixel keeps the red of the screen.
  EXPECT_EQ(reds(Load(gif("\2\2\x04\x0A"s))), "..r");  // the end comes one pixel early
  // With a code size of 1, clear is 2 and is followed by 1 for red.
  EXPECT_EQ(reds(Load(gif("\1\2\x06\x00"s))), "r..");  // codes begin with two bits
  JOV_Image image;
  // 44 01 reads 4, 0, 5, which leaves two of three pixels open and is refused.
  EXPECT_FALSE(LoadPictureData(gif("\2\2\x44\x01"s), image));  // two pixels early

  std::string bmp = Bytes("alpha.bmp");
  // Byte 10 holds where the pixels begin. This clears the alpha of all of them, and a picture
  // without a visible pixel is then expected to load as opaque.
  for (size_t i = uint8_t(bmp[10]) + 3; i < bmp.size(); i += 4) bmp[i] = 0;
  EXPECT_EQ(Load(bmp).GetPixelPtr(5, 5)[3], 255);
}

TEST(MediaImporter, GoesByTheBytesAndCropsWithinThePicture) {
  const JOV_Path file(MakeTestFolder() + "/not really.jpg");
  file.WriteFile(Bytes("alpha.png"), true);
  const auto importer = JOV_MediaImporterManager::FindImporter(file);
  QV_MEDIA_INFO info;
  // Knows nothing until LoadFile has run.
  EXPECT_FALSE(importer->GetInfo(info));
  ASSERT_TRUE(importer->LoadFile(file) && importer->GetInfo(info));
  EXPECT_STREQ(info.szFormat, "PNG");

  JOV_Image part;
  // The rectangle is left, top, right, bottom. On 21 by 13 pixels the first is cut to 21 - 13 = 8
  // by 3, and the second begins beyond the right edge.
  const JOV_Rect<long> area{13, 2, 100, 5}, outside{30, 0, 40, 5};
  ASSERT_TRUE(importer->ReadImage(part, &area, 24));
  EXPECT_EQ(part.GetRect(), JOV_Rect<long>(0, 0, 8, 3));
  EXPECT_EQ(std::vector(part.GetData(), part.GetData() + 6),
            std::vector<uint8_t>({156, 40, 40, 255, 255, 255}));  // transparent is white
  EXPECT_FALSE(importer->ReadImage(part, &outside, 24));
}

/// A printer whose inks all give one green.
std::string MakeGreenProfile() {
  cmsHPROFILE profile = cmsCreateProfilePlaceholder(nullptr);
  cmsSetDeviceClass(profile, cmsSigOutputClass);
  cmsSetColorSpace(profile, cmsSigCmykData);
  cmsSetPCS(profile, cmsSigLabData);
  cmsSetProfileVersion(profile, 2.1);
  std::vector<cmsUInt16Number> table;
  // Two grid points for each of four inks make 16 corners. They hold the same Lab colour, so the
  // mix of inks makes no difference; its second value lies below the middle of 0x8000, which leans
  // towards green.
  for (int corner = 0; corner < 16; ++corner) table.insert(table.end(), {0xC000, 0x4000, 0xC000});
  cmsPipeline* steps = cmsPipelineAlloc(nullptr, 4, 3);
  cmsPipelineInsertStage(steps, cmsAT_END, cmsStageAllocCLut16bit(nullptr, 2, 4, 3, table.data()));
  cmsWriteTag(profile, cmsSigAToB0Tag, steps);
  // cmsWriteTag keeps a copy of its own, so the pipeline can go before the profile is saved.
  cmsPipelineFree(steps);
  std::string bytes(4096, '\0');
  // Goes in as the room there is and comes back as the bytes used.
  cmsUInt32Number size = 4096;
  cmsSaveProfileToMem(profile, bytes.data(), &size);
  cmsCloseProfile(profile);
  return bytes.substr(0, size);
}

TEST(Codecs, InksAreConvertedByTheProfileInTheFile) {
  const std::string profile = MakeGreenProfile();
  const auto marker = [](char number, const std::string& part) {
    // The length counts its own 2 bytes, the 12 of the name with its zero, and the part number and
    // count: 16 in all.
    const size_t length = part.size() + 16;
    return "\xFF\xE2"s + char(length >> 8) + char(length) + "ICC_PROFILE\0"s + number + '\2' + part;
  };
  const std::string second = marker(2, profile.substr(100));
  // Inserted right behind the two bytes of the start marker. The second part comes first in the
  // file, so the parts must be joined by their numbers.
  const JOV_Image green =
      Load(Bytes("cmyk.jpg").insert(2, second + marker(1, profile.substr(0, 100))));
  const uint8_t* pixel = green.GetPixelPtr(18, 2);
  EXPECT_GT(pixel[1], pixel[0] + 80);
  // Half a profile is none.
  EXPECT_EQ(Compare(Load(Bytes("cmyk.jpg").insert(2, second)), Load(Bytes("cmyk.jpg"))), 0);

  JOV_IccTransform formula;
  const uint8_t inks[] = {128, 0, 0, 0, 200, 0, 0, 100};
  std::vector<uint8_t> colors(6);
  // Without a profile there is a formula for inks, but none for grey.
  EXPECT_FALSE(formula.CreateTransform(JOV_IccTransform::kGrey, JOV_IccTransform::kRgb));
  ASSERT_TRUE(formula.CreateTransform(JOV_IccTransform::kCmyk, JOV_IccTransform::kRgb));
  formula.Transform(inks, colors.data(), 2);
  // A channel is 255 less ink and black, and not below 0: 255 - 128 = 127 in the first pixel, and
  // 200 + 100 in the second gives 0, with 255 - 100 = 155 for the other two.
  EXPECT_EQ(colors, std::vector<uint8_t>({127, 255, 255, 0, 155, 155}));
}

TEST(Codecs, FindAJpegStreamAmongOtherBytes) {
  // Of two start markers before the end marker the later one counts, and the byte behind the end
  // is left out.
  EXPECT_EQ(FindJpegStream("\xFF\xD8 \xFF\xD8\x11\xFF\xD9\x22"), "\xFF\xD8\x11\xFF\xD9");
  // An end that comes before the start makes no stream.
  EXPECT_EQ(FindJpegStream("\xFF\xD9 \xFF\xD8"), "");
}

}  // namespace
