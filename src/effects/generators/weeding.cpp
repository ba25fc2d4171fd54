#include "document/text/text_on_path.h"
#include "editing/operations/weed_box.h"
#include "effects/window/fx_dialog.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "ui/theme.h"
#include "workspace/settings/app_settings.h"
#include "workspace/workspace.h"

namespace {

enum WeedingTexts { kWeeding = 2913, kAddWeeding = 4052 };
using Box = JOV_VektObjectWeedBox;
using Point = JOV_Point<double>;

struct WeedSettings {
  double fOffset = 0;  // inches
  bool bBorder = true;
  bool bStrokeColors = false;  // jobs go by them
  std::vector<Box::WEED_LINE> lines;
  bool operator==(const WeedSettings&) const = default;
};

struct WeedTool {
  long tag;
  Box::Kind kind;
  bool bVertical;
};
constexpr WeedTool kTools[] = {
    {'bWnh', Box::kNormal, false}, {'bWih', Box::kInvert, false}, {'bWdh', Box::kDetail, false},
    {'bWsh', Box::kShort, false},  {'bWnv', Box::kNormal, true},  {'bWiv', Box::kInvert, true},
    {'bWdv', Box::kDetail, true},  {'bWsv', Box::kShort, true},
};

/// The lines are of use only on the sheet of what they free. So they are cut with its colour,
/// material and holder, or as a key with each where it has several.
void CutWithArtwork(JOV_VektObject& lines, Sources artwork, bool bStrokeColors) {
  const auto getSheet = [bStrokeColors](const JOV_VektObject& leaf) {
    const JOV_VektAppearance& look = leaf.GetAppearance();
    std::optional<JOV_Color> color;
    if (!bStrokeColors && look.fillType != FillType::kNone) {
      if (look.fillType == FillType::kColor) color = look.fillColor;
    } else if (look.strokeType != StrokeType::kNone) {
      color = look.GetStrokeColor();
    }
    return std::tuple(color, look.tool, look.materialPreset);
  };
  const SeenLeaves leaves = GetSeenLeaves(artwork, kCollectVisible | kWithCutFrames);
  ObjectList cut;
  std::ranges::copy_if(leaves, std::back_inserter(cut), [](const JOV_VektObject* leaf) {
    return leaf->CanBeCut() && leaf->GetAppearance().GetLineType().work != CutAction::kDraw;
  });
  if (cut.empty()) return;
  const auto sheet = getSheet(*cut[0]);
  const auto& [color, tool, material] = sheet;
  lines.SetTool(tool);
  if (!color || std::ranges::any_of(cut, [&](auto* leaf) { return getSheet(*leaf) != sheet; })) {
    lines.SetCutDrawType(CutDrawType::kColorLayerCut);
    return;
  }
  lines.SetStrokeColor(*color);
  lines.SetCutMaterialPreset(cut[0]->GetCutMaterialPreset());
}

OperationResult AddWeedBox(Sources sources, const WeedSettings& settings, const Cancel&) {
  Box box;
  if (!box.SetObjects(sources, settings.fOffset, settings.fOffset))
    return OperationResult::Refuse(kRefusalBadNumbers);
  box.SetFrameEnabled(settings.bBorder);
  for (const auto& [x, y, kind, isVertical] : settings.lines)
    isVertical ? box.AddWeedLineVertical(kind, x, y) : box.AddWeedLineHorizontal(kind, x, y);
  ObjectPointer lines = box.MakeWeedObject();
  if (lines) CutWithArtwork(*lines, sources, settings.bStrokeColors);
  ObjectChange change;
  change.Add(ObjectChange::kOnTop, nullptr, std::move(lines));
  return change;
}

/// A press takes up the line that is there; the release lays one of the tool's kind.
class JOV_VektControlWeedPreview : public JOV_VektControlObjectPreview {
 public:
  using JOV_VektControlObjectPreview::JOV_VektControlObjectPreview;

  WeedSettings* pSettings = nullptr;
  const WeedTool* pTool = kTools;
  JOV_Rect<double> artwork;

  JOV_Rect<double> GetFrame(double beyond = 0) const {
    return Grown(artwork, pSettings->fOffset * kDocumentUnitsPerInch + beyond);
  }

 private:
  Point GetPlace(const JOV_MouseEvent& event) const {
    return GetView().ViewToDocument({double(event.x), double(event.y)});
  }

  void OnMouseDown(const JOV_MouseEvent& event) override {
    if (event.nButton != JOV_MouseEvent::kLeft)
      return JOV_VektControlObjectPreview::OnMouseDown(event);
    m_Pointer = GetPlace(event);
    const auto isNear = [&,
                         reach = std::max(3.0, 3 / GetView().scale)](const Box::WEED_LINE& line) {
      const Point anchor = Point(line.fX, line.fY) * kDocumentUnitsPerInch;
      const Point way = anchor - *m_Pointer;
      return std::abs(line.bVertical ? way.x : way.y) < reach &&
             (line.nKind != Box::kShort || IsInOneGap(anchor, *m_Pointer, reach));
    };
    if (const auto line = std::ranges::find_if(pSettings->lines, isNear);
        line != pSettings->lines.end())
      pSettings->lines.erase(line);
    ReportCommand();
  }

  /// Whether a short line that was laid at the first point comes near the other.
  bool IsInOneGap(Point anchor, Point pointer, double reach) const {
    const auto& scene = GetObjects();
    if (scene.empty() || scene[0]->GetChildren().empty()) return false;
    return std::ranges::any_of(
        scene[0]->GetChildren().back()->GetOwnPaths().GetPaths(), [&](const auto& path) {
          const JOV_Rect<double> line = Grown(path->GetNodeBounds(), reach);
          return !path->IsClosed() && line.Contains(anchor) && line.Contains(pointer);
        });
  }

  void OnMouseMove(const JOV_MouseEvent& event) override {
    if (!m_Pointer) return JOV_VektControlObjectPreview::OnMouseMove(event);
    m_Pointer = GetPlace(event);
    Redraw();
  }

  void OnMouseUp(const JOV_MouseEvent& event) override {
    if (!std::exchange(m_Pointer, std::nullopt))
      return JOV_VektControlObjectPreview::OnMouseUp(event);
    const Point inches = GetPlace(event) * (1 / kDocumentUnitsPerInch);
    if (GetFrame().Contains(GetPlace(event)))
      pSettings->lines.push_back({inches.x, inches.y, pTool->kind, pTool->bVertical});
    ReportCommand();
  }

  void DrawOverlay(JOV_GfxContext2d& context) override {
    if (!m_Pointer) return;
    const auto [x, y] = GetView().DocumentToView(*m_Pointer);
    const JOV_Rect<double> all = context.GetRect();
    context.FillRect(pTool->bVertical ? JOV_Rect<double>(x, 0, x + 1, all.bottom)
                                      : JOV_Rect<double>(0, y, all.right, y + 1),
                     GetThemeColors().accent);
  }

  std::optional<Point> m_Pointer;  // while a line is placed
};

class JOV_VektWeedDialog : public FxDialog<WeedSettings> {
 public:
  explicit JOV_VektWeedDialog(Workspace& workspace)
      : FxDialog(workspace,
                 {"JOVNS_VektWeedingWindowController", kWeeding, kAddWeeding, FxWindow::kAlways},
                 AddWeedBox,
                 {.fOffset = workspace.GetSettings().weed_bo,
                  .bStrokeColors = workspace.GetSettings().cutcolor_c == 1}),
        m_Preview(UseOutputPreview<JOV_VektControlWeedPreview>()) {
    m_Preview.pSettings = &m_Settings;
    m_Preview.artwork = GetArtworkBounds(GetSources());
    AddLength('eOff', m_Settings.fOffset, {0, 100, 0.2, 1, 0.5}).OnChange([this] {
      m_Workspace.GetSettings().weed_bo = m_Settings.fOffset;
    });
    AddFlag('cBor', m_Settings.bBorder);
  }

 private:
  void InitControls() override {
    FxDialog::InitControls();
    // Beside its lines, those of the artwork are only in the way.
    m_Preview.SetLook(
        {.drawFlags = kDrawStroke | kDrawFill | kDrawHairline, .grid = Preview::kNoGrid});
    for (const WeedTool& tool : kTools) m_Pane.AttachControl(tool.tag, m_Buttons[&tool - kTools]);
    SelectMode(kTools[0]);
  }

  void SelectMode(const WeedTool& chosen) {
    m_Preview.pTool = &chosen;
    for (const WeedTool& tool : kTools) m_Buttons[&tool - kTools].SetCheck(&tool == &chosen);
  }

  bool OnCommand(long id) override {
    if (const WeedTool* tool = std::ranges::find(kTools, id, &WeedTool::tag);
        tool != std::end(kTools)) {
      SelectMode(*tool);
    } else if (id == 'bRst') {
      m_Settings.lines.clear();
      OnSettingsChanged();
    } else {
      return FxDialog::OnCommand(id);
    }
    return true;
  }

  void ShowResult(ObjectChange::Objects scene, const OperationResult& result) override {
    if (!result.change.IsEmpty()) scene[0]->GetChildren().back()->SetStrokeColor(JOV_Color::kRed);
    // The weeding lines go across a text's line, which isn't cut.
    for (const ObjectPointer& object : scene)
      object->VisitLeaves([](JOV_VektObject& leaf) {
        if (IsTextGuide(leaf)) leaf.SetVisible(false);
      });
    m_Preview.SetArea(m_Preview.GetFrame(m_Preview.GetFrame().Width() / 20));
    FxDialog::ShowResult(std::move(scene), result);
  }

  JOV_VektControlWeedPreview& m_Preview;
  JOV_ControlButtonSticky m_Buttons[std::size(kTools)];
  JOV_ControlButton m_Reset{&m_Pane, 'bRst'};
};

const CommandRows kCommands{{'mOWd', ShowFx<JOV_VektWeedDialog>, HasSelection}};

}  // namespace
