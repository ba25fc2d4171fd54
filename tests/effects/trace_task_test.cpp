/*
 * Draws small pictures, has a TraceTask prepare them and reads which palette colours come out
 * switched off, which is what counts as paper here. Each case moves a patch or changes its shade,
 * so that together they mark the border between paper and logo. The last two tests need no
 * picture: they give ColorChoice masks in which bit i stands for colour i and check which bits it
 * clears in another palette.
 */
#include "effects/pictures/trace_task.h"

#include <gmock/gmock.h>

#include "graphics/gfx_context2d.h"

namespace {

// Colours are told by the first four bits of each channel.
constexpr uint32_t kNavy = 0x402010, kSteel = 0x604020, kRed = 0x2020D0, kYellow = 0x20E0F0,
                   kPale = 0xE0E0E0, kWhite = 0xF0F0F0;
// kMiddle puts each channel in the middle of the 16 values that share their first four bits: 0xF0
// is drawn as 0xF8. A palette colour that is off by up to 7 still compares equal after masking
// with kFirstBits.
constexpr uint32_t kMiddle = 0x080808, kFirstBits = 0xF0F0F0;

/// A yellow disc, below it a rectangle with round corners, and a ground unless that is clear.
std::shared_ptr<const TraceSource> Draw(std::optional<uint32_t> ground,
                                        const JOV_Rect<double>& rect = {}, uint32_t inside = 0,
                                        double radius = 0) {
  JOV_GfxContext2d context;
  context.Create(240, 160);
  if (ground) context.Erase(*ground | kMiddle);
  context.AddRoundRect(rect, radius);
  context.SetColor(inside | kMiddle);
  context.Fill();
  context.AddCircle(120, 70, 30);
  context.SetColor(kYellow | kMiddle);
  context.Fill();
  return TraceSource::Make(context.CreateImage(), nullptr);
}

// Gives the colours that the task disabled, in palette order, so ElementsAre checks that order
// too.
std::vector<uint32_t> FindPaper(std::shared_ptr<const TraceSource> source, long scale,
                                const JOV_Rect<long>& crop = {0, 0, 240, 160}) {
  TraceTask task{TraceTask::kPrepare,
                 source,
                 {.nMode = JOV_TraceBitmapSettings::kColors, .nScale = scale, .rcCrop = crop}};
  task.Run({});
  std::vector<uint32_t> paper;
  for (size_t i = 0; i < task.prepared.GetPalette().size(); ++i)
    if (!task.settings.abColorEnabled[i])
      paper.push_back(task.prepared.GetPalette()[i].GetPacked() & kFirstBits);
  return paper;
}

TEST(TraceTask, LeavesOutThePaper) {
  using testing::ElementsAre;
  for (const long scale : {100, 300}) {
    SCOPED_TRACE(scale);
    EXPECT_THAT(FindPaper(Draw(kWhite), scale), ElementsAre(kWhite));
    EXPECT_THAT(FindPaper(Draw(kNavy), scale), ElementsAre(kNavy));
    EXPECT_THAT(FindPaper(Draw({}), scale), ElementsAre());
    // Navy above and steel below are both left out, while navy and red, split alike in the next
    // case, both stay.
    const auto shades = Draw(kNavy, {0, 80, 240, 160}, kSteel);
    EXPECT_THAT(FindPaper(shades, scale), ElementsAre(kNavy, kSteel));
    const auto halves = Draw(kNavy, {0, 80, 240, 160}, kRed);
    EXPECT_THAT(FindPaper(halves, scale), ElementsAre()) << "the lightest is the logo";
    const auto speck = Draw(kNavy, {0, 0, 10, 10}, kWhite);
    EXPECT_THAT(FindPaper(speck, scale), ElementsAre(kNavy));
    const auto scanned = Draw(kRed, {0, 0, 8, 160}, kNavy);
    EXPECT_THAT(FindPaper(scanned, scale), ElementsAre(kRed));
    // White takes 120 of the 240 pixels at the top and bottom edges but no corner, and is the
    // paper all the same.
    const auto letters = Draw(kNavy, {60, 0, 180, 160}, kWhite);
    EXPECT_THAT(FindPaper(letters, scale), ElementsAre(kWhite)) << "navy fills the corners";
    const auto cropped = Draw(kWhite, {0, 2, 240, 160}, kNavy);
    EXPECT_THAT(FindPaper(cropped, scale), ElementsAre(kNavy)) << "with a line of the page";
    for (const double frame : {4, 12}) {
      const auto sign = Draw(kNavy, {frame, frame, 240 - frame, 160 - frame}, kWhite);
      EXPECT_THAT(FindPaper(sign, scale), ElementsAre(kWhite)) << frame;
    }
    // The same kind of frame as above, but pale: now it goes together with the white.
    const auto photographed = Draw(kPale, {12, 12, 228, 148}, kWhite);
    EXPECT_THAT(FindPaper(photographed, scale), ElementsAre(kPale, kWhite));
    // With a radius of 30 white is seen only in the corners, about 770 of 38400 pixels, and still
    // is the paper.
    const auto icon = Draw(kWhite, {0, 0, 240, 160}, kNavy, 30);
    EXPECT_THAT(FindPaper(icon, scale), ElementsAre(kWhite));
    // What is seen of the picture counts. The corners of a crop may be white.
    const auto card = Draw(kWhite, {40, 20, 200, 120}, kNavy, 1);
    EXPECT_THAT(FindPaper(card, scale), ElementsAre(kWhite));
    // The crop is the card itself, so navy takes the place of the ground.
    EXPECT_THAT(FindPaper(card, scale, {40, 20, 200, 120}), ElementsAre(kNavy));
  }
}

TEST(TraceTask, LeavesOutWhatWasClickedAndNothingElse) {
  // The masks differ in bit 0 only, so red is what was clicked away. White is off in both.
  const ColorChoice chosen{{{200, 30, 30}, {250, 250, 250}}, 0b00, 0b01};  // white is the paper
  std::bitset<256> enabled = 0b011;
  // (210, 35, 30) is close to the clicked red and loses its bit. (235, 240, 250) is closest to the
  // old white, but that was not clicked, so bit 1 stays.
  chosen.ApplyTo({{210, 35, 30}, {235, 240, 250}, {255, 255, 255}}, enabled);
  EXPECT_EQ(enabled, 0b010) << "a pale shape that more colours bring";
}

TEST(TraceTask, WhatWasClickedStaysAfterACropOfWhichItIsThePaper) {
  const JOV_ImagePalette colors{{0, 0, 0}, {255, 0, 0}, {255, 255, 255}};
  ColorChoice chosen;
  chosen.Take(colors, 0b001, 0b011);  // red
  // Red is off in both masks here, which is no click to bring it back. Had this call replaced the
  // first one, red would be enabled again below.
  chosen.Take(colors, 0b100, 0b101);  // and black, in a red crop
  std::bitset<256> enabled = 0b011;
  chosen.ApplyTo(colors, enabled);
  EXPECT_EQ(enabled, 0b000);
}

}  // namespace
