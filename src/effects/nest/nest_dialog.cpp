/*
 * Lets the user set up a nesting run over the page, shows its outcome on a drawn sheet and commits
 * it. The dialog's constructor fills the settings from the mat, cutter and selection, binds the
 * fields to them and hands Run to the base class. ShowResult measures an outcome before
 * ShowOnSheet turns it into the preview's scene. The two rectangles it keeps decide later what
 * FitSheet and the zoom command bring into view.
 */
#include "document/current_cutter.h"
#include "document/drawing/ground.h"
#include "document/objects/artwork.h"
#include "document/objects/shape.h"
#include "document/objects/shown_name.h"
#include "document/pages/page.h"
#include "effects/nest/nest.h"
#include "effects/window/fx_dialog.h"
#include "geometry/plane.h"
#include "ui/dialogs/message_box.h"
#include "ui/theme.h"
#include "workspace/canvas/rulers.h"
#include "workspace/length_fields.h"
#include "workspace/workspace.h"

namespace {

// ShowResult fills kNoRoomFor with a count and kTakes with width, height and a unit name, so their
// placeholders have to match that.
enum NestTexts { kSomeFoundNoRoom = 3201, kNest = 4099, kTakes = 119003, kNoRoomFor = 119004 };
using Rect = JOV_Rect<double>;

/// With rulers.
class JOV_VektControlFxNestPreview : public JOV_VektControlObjectPreview {
 public:
  using JOV_VektControlObjectPreview::JOV_VektControlObjectPreview;
  DocumentUnits units{};

  /// With room around it for them.
  void FitArea(const Rect& box) {
    // The left and top get three times the margin of the other sides: a box of 400 by 200 gets 30
    // there and 10 at the right and bottom.
    const double room = std::max(box.Width(), box.Height()) / 40;
    SetArea({box.left - 3 * room, box.top - 3 * room, box.right + room, box.bottom + room});
  }

 private:
  void DrawOverlay(JOV_GfxContext2d& context) override {
    const JOV_Point<double> size(double(context.GetWidth()), double(context.GetHeight()));
    DrawRulers(context, {GetView().scale, GetView().origin, size}, units);
  }
};

/// Around all but what stays and isn't cut, as a locked photo, and weeding lines off the material.
Rect GetNestedBounds(const JOV_VektObject& page, const Rect& material) {
  Rect all;
  for (const JOV_VektObject* leaf :
       GetSeenLeaves(page, kCollectVisible | kWithPictures | kWithCutFrames)) {
    const Rect box = GetArtworkBounds(std::array{leaf});
    // Each leaf is measured alone, since one weeding line may touch the material while the next
    // lies off it.
    if (IsWeeding(*leaf) && !material.Touches(box)) continue;
    // An unlocked leaf always counts, a locked image never, and any other locked leaf only if it
    // can be cut.
    if (!leaf->IsLocked() || (leaf->GetKind() != JOV_VektObject::kImage && leaf->CanBeCut()))
      all = Unite(all, box);
  }
  return all;
}

/// Of the cut area, what a file for the cutter holds, too.
Rect GetReach(const JOV_VektData& data) {
  const Rect area = data.GetCutAreaOriented();
  const CurrentCutter* cutter = GetCurrentCutter();
  if (!cutter) return area;
  const bool isTurned = data.GetOrientation() == JOV_VektData::kVertical;
  return Intersect(area, cutter->GetRoomInFile(data.GetMatSizeOriented(), isTurned));
}

/// The corner from which the cutter counts. As long as there is none, a page for a wide roll has
/// that of nearly all cutters for such rolls.
JOV_Point<double> GetOrigin(const JOV_VektData& data) {
  const JOV_Point<double> size = data.GetMatSizeOriented();
  // In inches, and both sides must exceed their limit: 30 by 20 counts as a wide roll, 24 by 24
  // doesn't.
  const bool isWideRoll = std::max(size.x, size.y) > 25 && std::min(size.x, size.y) > 15;
  if (GetCurrentCutter() || !isWideRoll) return data.GetCutterOriginPoint();
  // GetSheet measures back from an origin above zero, so on a mat 30 wide a sheet of 20 spans 10
  // to 30.
  return {size.x, data.GetOrientation() == JOV_VektData::kVertical ? size.y : 0};
}

class JOV_VektFxDialog_Nest : public FxDialog<JOV_VektNestSettings> {
 public:
  explicit JOV_VektFxDialog_Nest(Workspace& workspace)
      : FxDialog(workspace,
                 {.form = "JOVNS_VektFxNestWindowController",
                  .title = kNest,
                  .undoName = kNest,
                  .preview = FxWindow::kOnDemand,
                  .bOnPage = true},
                 JOV_VektObjectUtilsNest::Run),
        m_Preview(UseOutputPreview<JOV_VektControlFxNestPreview>()) {
    const JOV_VektData& data = *workspace.GetCurrentData();
    m_Preview.units = data.GetUnits();
    m_Settings.fSheetWidth = data.GetMatSizeOriented().x;
    m_Settings.fSheetHeight = data.GetMatSizeOriented().y;
    m_Settings.bFeedsDown = data.GetOrientation() == JOV_VektData::kVertical;
    m_Settings.origin = GetOrigin(data);
    // Mat, reach and origin are taken once, here; editing the width or height later changes only
    // the sheet.
    m_Settings.mat = {0, 0, m_Settings.fSheetWidth, m_Settings.fSheetHeight};
    m_Settings.reach = GetReach(data);
    for (const JOV_VektObject* object : GetWholes(workspace.GetSelection()->GetObjects()))
      m_Settings.selectedIds.push_back(object->GetObjectId());
    // The settings require ascending ids, whatever the order of the selection.
    std::ranges::sort(m_Settings.selectedIds);

    AddLength('eBnw', m_Settings.fSheetWidth, {0.01, 10000, 0.1});
    AddLength('eBnh', m_Settings.fSheetHeight, {0.01, 10000, 0.1});
    AddLength('eSpc', m_Settings.fSpacing, {0, 40, 0.04});
    AddCount('eRot', m_Settings.nRotations, {0, 100}).Accepts(0, 360);
    // An entry of 250 is accepted but becomes 100, and SetQuality gives the population the same
    // number.
    AddCount('eFit', m_Settings.nQuality, {0, 100})
        .Accepts(0, 1e6)
        .WithSlider('slFt')
        .OnChange([this] { m_Settings.SetQuality(std::min<int64_t>(m_Settings.nQuality, 100)); });
    AddFlag('cUgr', m_Settings.bUngroup);
    AddFlag('cSel', m_Settings.bSelectedOnly).EnabledIf([this] {
      return !m_Settings.selectedIds.empty();
    });
  }

 private:
  void InitControls() override {
    FxDialog::InitControls();
    Preview::Look look = Preview::Look::Artwork(GetSources());
    look.background = GetThemeColors().desk;
    look.grid = Preview::kNoGrid;
    m_Preview.SetLook(look);
    // Clones, because ShowOnSheet recolours weeding lines and takes ownership, while the sources
    // must stay as they are.
    ObjectChange::Objects scene;
    for (const JOV_VektObject* source : GetSources()) scene.push_back(source->Clone(true));
    ShowOnSheet(std::move(scene));
  }

  void ShowOnSheet(ObjectChange::Objects scene) {
    for (const ObjectPointer& object : scene)
      object->VisitLeaves([](JOV_VektObject& leaf) {
        if (IsWeeding(leaf)) leaf.SetStrokeColor(JOV_Color::kRed);
      });
    // The sheet goes in first so that the artwork lies over it; this shifts the indices of all
    // other objects.
    JOV_VektObject& sheet = **scene.insert(scene.begin(), std::make_unique<JOV_VektObjectShape>());
    sheet.GetOwnPaths().AddRect(m_Settings.GetSheet());
    sheet.SetFillType(FillType::kColor);
    sheet.SetFillColor(JOV_Color(GetGround(GetSources())));
    sheet.SetStrokeType(StrokeType::kNone);
    m_Preview.SetObjects(std::move(scene));
    FitSheet();
  }

  /// With what lies beside it, as far as half its width.
  void FitSheet() {
    // Until something lies beside the sheet, m_rcBeside is empty and the sheet alone is fitted.
    const Rect sheet = m_Settings.GetSheet();
    m_Preview.FitArea(Unite(sheet, Intersect(m_rcBeside, Grown(sheet, sheet.Width() / 2))));
  }

  void ShowResult(ObjectChange::Objects scene, const OperationResult& result) override {
    // Both bounds have to be read before ShowOnSheet, which consumes the scene and fits the view
    // by m_rcBeside. GetSheet is already in document units, but the mat is in inches and needs the
    // factor.
    m_rcShapes = GetNestedBounds(
        *scene[0], Unite(m_Settings.GetSheet(), m_Settings.mat * kDocumentUnitsPerInch));
    m_rcBeside = scene.size() > 1 ? scene[1]->GetBounds() : Rect();
    ShowOnSheet(std::move(scene));
    // From document units to those shown: in centimetres, a width of two inches reads 5.08.
    const double factor = GetUnitsPerInch(m_Preview.units) / kDocumentUnitsPerInch;
    JOV_String note;
    // Missing room takes precedence over the size. With only the selection nested, the bounds
    // would include objects that took no part, so the note is cleared instead.
    if (const size_t left = result.change.guides.size())
      note = FormatString(kNoRoomFor, int(left));
    else if (!m_Settings.bSelectedOnly)
      note = FormatString(kTakes, m_rcShapes.Width() * factor, m_rcShapes.Height() * factor,
                          GetUnitName(m_Preview.units));
    SetNote(note);
  }

  bool OnCommand(long id) override {
    // A new seed makes the settings differ even if no field has changed; the command then goes on
    // to the base class.
    if (id == 'bUpd') ++m_Settings.nSeed;
    if (id == 'oZms') FitSheet();
    if (id != 'bZob') return FxDialog::OnCommand(id);
    if (!m_rcShapes.IsEmpty()) m_Preview.FitArea(m_rcShapes);
    m_Preview.Zoom(Preview::kFit);
    return true;
  }

  bool Commit(ObjectChange change) override {
    // The guides must be checked before the move, which may leave the change without them.
    const bool allFit = change.guides.empty(), changed = FxDialog::Commit(std::move(change));
    if (!allFit) ShowNotice(m_Workspace.GetOwner(), kNest, kSomeFoundNoRoom);
    return changed;
  }

  JOV_VektControlFxNestPreview& m_Preview;
  JOV_ControlButton m_ZoomToShapes{&m_Pane, 'bZob'};
  // In document units, and empty until the first result.
  Rect m_rcShapes, m_rcBeside;
};

bool HasObjects(Workspace& workspace) {
  return HasDocument(workspace) && !workspace.GetCurrentPage()->GetRoot().GetChildren().empty();
}

const CommandRows kCommands{{'mONs', ShowFx<JOV_VektFxDialog_Nest>, HasObjects}};

}  // namespace
