#include "editing/text/ground.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

#include "document/data.h"
#include "document/drawing/draw_flags.h"
#include "document/objects/canvas_object.h"
#include "document/pages/page.h"
#include "document/text/text_object.h"
#include "geometry/plane.h"
#include "graphics/gfx_context2d.h"
#include "workspace/canvas/page_drawing.h"
#include "workspace/settings/app_settings.h"
#include "workspace/workspace.h"

namespace {

constexpr double kSide = 256;  // the longer one of the pictures that are compared, in pixels
constexpr int kAlike = 48;     // levels of 255 between colours that are hard to tell apart
constexpr double kDark = 0.1, kLight = 0.3;  // black and white are legible up to there

/// By the ids of the texts.
struct SetOffColors {
  std::map<int64_t, JOV_Color> colors;
};

/// On the mat of a page, if one is given.
JOV_Image Draw(const JOV_VektObject& object, const Viewport& view, unsigned flags,
               const JOV_VektPage* page = nullptr) {
  JOV_GfxContext2d context;
  context.Create(long(view.size.x), long(view.size.y));
  if (page)
    context.EraseColor(JOV_VektAppSettings::Get().m_bShowPageColor ? page->GetColor()
                                                                   : JOV_Color::kWhite);
  ApplyViewport(context, view);
  if (page && page->GetCanvasObject() && page->IsCanvasVisible())
    page->GetCanvasObject()->Draw(context, kDrawFill | kDrawStroke);
  DrawObjectTree(context, view, object, flags);
  JOV_Image image = context.CreateImage();
  image.Premultiply();
  return image;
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

/// A text is filled and outlined as some shape is, and no other letters are: nobody chose that for
/// it.
bool HasColorsOfShape(const JOV_VektData& data, const JOV_VektObject& text) {
  const JOV_VektObject* letter = text.GetChild(0);  // none when it is a shape itself
  if (!letter || !letter->HasFill()) return false;
  const auto getColors = [](const JOV_VektAppearance& look) {
    return std::tuple(look.fillType, look.fillColor.GetPacked(), look.strokeType,
                      look.GetStrokeColor().GetPacked());
  };
  const auto colors = getColors(letter->GetAppearance());
  bool isOfShape = false, isOfLetters = false;
  for (const auto& page : data.GetPages())
    page->GetRoot().VisitLeaves([&](const JOV_VektObject& leaf) {
      if (leaf.GetParent() == &text || getColors(leaf.GetAppearance()) != colors) return;
      (leaf.GetKind() == JOV_VektObject::kGlyph ? isOfLetters : isOfShape) = true;
    });
  return isOfShape && !isOfLetters;
}

}  // namespace

bool& IsNewLookChosen(Workspace& workspace) {
  struct Choice {
    bool isMade = false;
  };
  return workspace.Get<Choice>().isMade;
}

std::optional<JOV_Color> FindColorOffGround(Workspace& workspace, JOV_VektObject& object,
                                            double mostUnseen) {
  const JOV_Rect<double> box = Grown(object.GetBounds(), 1);
  const double zoom = kSide / std::max(box.Width(), box.Height());
  const Viewport view{zoom,
                      {-box.left * zoom, -box.top * zoom},
                      {std::ceil(box.Width() * zoom), std::ceil(box.Height() * zoom)}};
  const JOV_VektPage& page = *workspace.GetCurrentPage();
  object.SetVisible(false);
  const JOV_Image ground = Draw(page.GetRoot(), view, kDrawFill | kDrawStroke,
                                IsNewLookChosen(workspace) ? nullptr : &page);
  object.SetVisible(true);
  const Cover fill(Draw(object, view, kDrawFill), ground);
  const Cover stroke(Draw(object, view, kDrawStroke | kDrawThinLines), ground);
  const auto isSeen = [&](const Cover& part) { return part.lost < part.all * mostUnseen; };
  // Letters with nothing but a thin outline look hollow. On small ones each covers more than the
  // fill, but may be meant.
  if (isSeen(fill) || fill.all + stroke.all == 0 ||
      (isSeen(stroke) && stroke.all > fill.all &&
       !HasColorsOfShape(*workspace.GetCurrentData(), object)))
    return {};

  // Black if it can be: the object may grow beyond the shape, where white isn't seen.
  const double mostLost = (fill.lost + stroke.lost) / 2;
  if (fill.lostBlack + stroke.lostBlack <= mostLost) return JOV_Color::kBlack;
  if (fill.lostWhite + stroke.lostWhite <= mostLost) return JOV_Color::kWhite;
  return {};
}

void SetOffFromGround(Workspace& workspace, JOV_VektObjectGroupText& text) {
  const std::optional<JOV_Color> color = FindColorOffGround(workspace, text, 0.3);
  if (!color) return;
  if (text.GetChild(0)->HasFill()) text.SetFillType(FillType::kColor);
  text.SetFillColor(*color);
  text.SetStrokeColor(*color);
  workspace.Get<SetOffColors>().colors[text.GetObjectId()] = *color;
}

bool IsSetOffFromGround(Workspace& workspace, const JOV_VektObjectGroupText& text) {
  const auto& colors = workspace.Get<SetOffColors>().colors;
  const auto found = colors.find(text.GetObjectId());
  return found != colors.end() && !text.GetChildren().empty() &&
         text.GetChild(0)->GetAppearance().fillColor == found->second;
}
