/*
 * Shows one ring-shaped object in several kinds of preview, and a computed picture in another.
 * InitControls first makes the picture and the ring, then gives each control its look and content.
 * The ring changes from a plain colour to a pattern on the way, so the order of the steps matters.
 */
#include "document/objects/shape.h"
#include "document/pictures/pattern_fill.h"
#include "gallery.h"
#include "ui/dialog.h"
#include "workspace/preview/perspective_preview.h"

namespace {

using Preview = JOV_VektControlObjectPreview;

class PreviewsPage : public JOV_Dialog {
  void InitControls() override {
    JOV_Image picture;
    picture.Create(160, 100, 32);
    for (long y = 0; y < 100; ++y)
      for (long x = 0; x < 160; ++x) {
        // With x up to 159 and y up to 99, no value leaves the range of a byte: the first ends at
        // 249, the second at 198, and the last falls from 255 to 96.
        const uint8_t pixel[] = {uint8_t(90 + x), uint8_t(2 * y), 140, uint8_t(255 - x)};
        std::copy_n(pixel, 4, picture.GetPixelPtr(x, y));
      }
    JOV_VektObjectShape ring;
    ring.GetOwnPaths().AddOval({0, 0, 180, 120});
    ring.GetOwnPaths().AddRoundedRect({60, 40, 120, 80}, 10);
    ring.SetFillColor(JOV_Color(11, 154, 141));

    m_Paths.SetLook(Preview::Look::Outlines(true));
    m_Material.SetLook(Preview::Look::Material(true));
    for (Preview* preview : {&m_Paths, &m_Material, &m_Tiles}) preview->SetObjects({&ring});
    // Path 1 is the inner rounded rectangle, as the oval was added first.
    m_Paths.HighlightPath(ring.GetOwnPaths().GetPath(1));
    JOV_VektTilingData tiling;
    tiling.FitToPage(ring.GetBounds(), 12, 12);
    tiling.SetColumns({.nEven = 3, .dOverlap = 0.1, .bOverlap = true});
    // Three columns give at least three tiles, so index 2 exists; the columns must be set before
    // it is switched off.
    tiling.GetTile(2)->bActive = false;
    m_Tiles.SetTilingData(&tiling, 0);
    m_Picture.SetLook(Preview::Look::Picture());
    m_Picture.ShowPicture(picture);
    m_Perspective.ShowObjects({&ring});
    // The top edge is 100 wide and the bottom one 200, so the object seems to lean away at the
    // top.
    m_Perspective.SetCorners({{{40, 0}, {140, 0}, {190, 120}, {-10, 120}}});

    JOV_VektPatternFill pattern{
        .m_fWidth = 0.3, .m_fHeight = 0.2, .m_fRotate = 20, .m_bMirrorH = true};
    pattern.SetPicture(JOV_VektPicture::FromImage(picture));
    // The pattern is applied after the other five previews have their content and before m_Zooming
    // is given the ring.
    ring.SetFillType(FillType::kPattern);
    ring.SetPatternFill(&pattern);
    m_Zooming.SetLook({.grid = Preview::kInchGrid});
    m_Zooming.EnableZoom(true);
    m_Zooming.SetObjects({&ring});
  }

  Preview m_Zooming{this, 'zoom'}, m_Paths{this, 'path'}, m_Tiles{this, 'tile'};
  Preview m_Picture{this, 'pict'}, m_Material{this, 'matl'};
  JOV_VektControlObjectPerspectivePreview m_Perspective{this, 'pers'};
};

const GalleryPage s_previews("previews", [] { PreviewsPage().DoModal(GALLERY_FORM("previews")); });

}  // namespace
