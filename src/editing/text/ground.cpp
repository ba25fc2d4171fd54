#include "editing/text/ground.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "document/drawing/draw_flags.h"
#include "document/pages/page.h"
#include "document/text/text_object.h"
#include "graphics/gfx_context2d.h"
#include "workspace/canvas/page_drawing.h"
#include "workspace/workspace.h"

namespace {

constexpr double kSide = 256;  // the longer one of the pictures that are compared, in pixels
constexpr int kAlike = 48;     // levels of 255 between colours that are hard to tell apart
constexpr double kMostLost = 0.3;
constexpr double kDark = 0.1, kLight = 0.3;  // black and white are legible up to there

/// By the ids of the texts.
struct SetOffColors {
  std::map<int64_t, JOV_Color> colors;
};

JOV_Image Draw(const JOV_VektObject& object, const Viewport& view, unsigned flags) {
  JOV_GfxContext2d context;
  context.Create(long(view.size.x), long(view.size.y));
  ApplyViewport(context, view);
  DrawObjectTree(context, view, object, flags);
  return context.CreateImage();
}

/// Of the pixels that letters cover, each as far as they do: those in which they can't be told from
/// the ground, and in which they couldn't if they were black or white.
struct Cover {
  double all = 0, lost = 0, lostBlack = 0, lostWhite = 0;

  Cover(const JOV_Image& letters, const JOV_Image& ground) {
    const uint8_t *letter = letters.GetData(), *under = ground.GetData();
    for (size_t i = 0; i < letters.GetSize(); i += 4, letter += 4, under += 4) {
      const int alpha = letter[3], mat = 255 - under[3];
      const int seen[] = {under[0] + mat, under[1] + mat, under[2] + mat};
      int difference = 0;
      for (int c = 0; c < 3; ++c)
        difference = std::max(difference, std::abs(letter[c] * 255 - seen[c] * alpha));
      all += alpha;
      if (mat < 128 && difference < kAlike * alpha) lost += alpha;
      const auto toLight = [](int level) { return level * level / (255.0 * 255.0); };
      const double light =
          JOV_Color(toLight(seen[0]), toLight(seen[1]), toLight(seen[2])).GetLuminance();
      if (light < kDark) lostBlack += alpha;
      if (light > kLight) lostWhite += alpha;
    }
  }
};

}  // namespace

void SetOffFromGround(Workspace& workspace, JOV_VektObjectGroupText& text) {
  const JOV_Rect<double> box = text.GetBounds();
  const double side = std::max(box.Width(), box.Height());
  if (side <= 0) return;
  const double zoom = kSide / side;
  const Viewport view{zoom,
                      {-box.left * zoom, -box.top * zoom},
                      {std::ceil(box.Width() * zoom), std::ceil(box.Height() * zoom)}};
  text.SetVisible(false);
  const JOV_Image ground =
      Draw(workspace.GetCurrentPage()->GetRoot(), view, kDrawFill | kDrawStroke);
  text.SetVisible(true);
  const Cover fill(Draw(text, view, kDrawFill), ground);
  const Cover stroke(Draw(text, view, kDrawStroke | kDrawThinLines), ground);
  const auto isSeen = [](const Cover& part) { return part.lost < part.all * kMostLost; };
  if (isSeen(fill) || isSeen(stroke) || fill.all + stroke.all == 0) return;

  // Black if it can be: the text may grow beyond the shape, where white isn't seen.
  const double mostLost = (fill.lost + stroke.lost) / 2;
  const bool isBlack = fill.lostBlack + stroke.lostBlack <= mostLost;
  if (!isBlack && fill.lostWhite + stroke.lostWhite > mostLost) return;
  const JOV_Color color(isBlack ? JOV_Color::kBlack : JOV_Color::kWhite);
  if (fill.all > 0) text.SetFillType(FillType::kColor);
  text.SetFillColor(color);
  text.SetStrokeColor(color);
  workspace.Get<SetOffColors>().colors[text.GetObjectId()] = color;
}

bool IsSetOffFromGround(Workspace& workspace, const JOV_VektObjectGroupText& text) {
  const auto& colors = workspace.Get<SetOffColors>().colors;
  const auto found = colors.find(text.GetObjectId());
  return found != colors.end() && !text.GetChildren().empty() &&
         text.GetChild(0)->GetAppearance().fillColor == found->second;
}
