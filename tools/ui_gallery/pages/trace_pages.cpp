/*
 * Gallery pages that run picture commands on a drawn badge. OnBadge returns a function for each
 * command, and the badge is drawn and placed in a new document only when that function is called.
 */
#include "document/pictures/image_object.h"
#include "gallery.h"
#include "graphics/gfx_context2d.h"
#include "workspace/workspace.h"

namespace {

JOV_Image DrawBadge() {
  JOV_GfxContext2d context;
  context.Create(480, 360);
  context.Erase(0xFFFFFF);
  // The larger disc comes first, so the smaller one leaves a ring 25 wide around it.
  for (const auto& [radius, color] : {std::pair(165, 0x603010u), {140, 0x40D0F8u}}) {
    context.AddCircle(240, 180, radius);
    context.SetColor(color);
    context.Fill();
  }
  context.FillRoundRect({30, 135, 450, 225}, 0x3030C8u, 16);
  context.SetColor(0xFFFFFF);
  // The text rectangle is scaled too: 96 by 72 times 5 is the whole 480 by 360 picture.
  context.Zoom(5, 5);
  context.DrawTextInRect("Bakery", {0, 0, 96, 72}, 1);
  return context.CreateImage();
}

std::function<void()> OnBadge(long command) {
  // Captured by value, because OnBadge has returned by the time this runs.
  return [command] {
    Workspace workspace;
    workspace.NewDocument();
    auto picture = std::make_unique<JOV_VektObjectImage>();
    picture->SetBitmap(DrawBadge());
    workspace.AddObjectToPage(std::move(picture));
    workspace.Run(command);
  };
}

const GalleryPage s_pages[] = {{"trace", OnBadge('mTbm')},
                               {"picture_black_white", OnBadge('mIbw')},
                               {"picture_brightness", OnBadge('mIbr')},
                               {"picture_grey", OnBadge('mIgr')},
                               {"picture_halftone", OnBadge('mIhf')}};

}  // namespace
