#include <functional>
#include <map>
#include <set>

#include "document/drawing/ground.h"
#include "document/drawing/painting.h"
#include "document/objects/group.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "document/paths/path_polygons.h"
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
  bool bStays = false;         // in a group or layer that the topmost artwork isn't in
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

void AddLine(const Box::WEED_LINE& line, Box& box) {
  line.bVertical ? box.AddWeedLineVertical(line.nKind, line.fX, line.fY)
                 : box.AddWeedLineHorizontal(line.nKind, line.fX, line.fY);
}

/// What is to be weeded, and the lines that an earlier visit has laid there.
struct Weeded {
  explicit Weeded(Sources sources) {
    for (const JOV_VektObject* source : sources) {
      const size_t before = lines.size();
      source->VisitLeaves([this](const JOV_VektObject& leaf) {
        if (IsWeeding(leaf)) lines.push_back(&leaf);
      });
      artwork.push_back(source);
      if (lines.size() == before) continue;
      artwork.back() = copies.emplace_back(source->Clone(true)).get();
      copies.back()->VisitLeaves([](JOV_VektObject& leaf) {
        if (IsWeeding(leaf)) leaf.SetVisible(false);
      });
    }
  }

  ObjectList artwork;
  ObjectList lines;
  ObjectChange::Objects copies;
};

using Boxes = std::vector<JOV_Rect<double>>;

JOV_Rect<double> UniteAll(const Boxes& boxes) {
  JOV_Rect<double> all;
  for (const JOV_Rect<double>& box : boxes) all = Unite(all, box);
  return all;
}

long CountCommon(const Boxes& first, const Boxes& second) {
  return std::ranges::count_if(first, [&second](const JOV_Rect<double>& box) {
    return std::ranges::any_of(second,
                               [&](const auto& other) { return AreEdgesNear(box, other, 1); });
  });
}

/// What kind of line has left these pieces; a short one when each is of a line of its own. `lay`
/// answers the pieces that a kind has there now, and `frame` is what whole lines went across.
Box::Kind FindKind(const Boxes& pieces, const std::function<Boxes(Box::Kind)>& lay,
                   const JOV_Rect<double>& frame, bool hasBorder) {
  const JOV_Rect<double> all = UniteAll(pieces);
  const auto isAsBefore = [&](const Boxes& laid) {
    return laid.size() == pieces.size() && AreEdgesNear(UniteAll(laid), all, 1);
  };
  const Boxes normal = lay(Box::kNormal), detail = lay(Box::kDetail);
  if (isAsBefore(normal)) return Box::kNormal;
  if (isAsBefore(detail)) return Box::kDetail;
  if (isAsBefore(lay(Box::kInvert))) return Box::kInvert;
  if (CountCommon(pieces, detail) == std::ssize(pieces)) return Box::kShort;

  // The artwork has changed. A whole line went all the way and had most of the pieces that it would
  // have now. None is taken for one inside the shapes, since a wrong guess would cut them up.
  const auto judge = [&pieces](const Boxes& laid) {
    return std::pair(-CountCommon(laid, pieces), std::abs(std::ssize(laid) - std::ssize(pieces)));
  };
  const bool isDetail = judge(detail) < judge(normal);
  const bool hasMost = 2 * pieces.size() > (isDetail ? detail : normal).size();
  const bool isVertical = all.Width() < all.Height();
  const int ends = isVertical ? (all.top < frame.top + 1) + (all.bottom > frame.bottom - 1)
                              : (all.left < frame.left + 1) + (all.right > frame.right - 1);
  // Without a border, nothing tells how far a line went beside artwork that has grown.
  const bool isWhole = pieces.size() == 1 ? ends == 2 : hasMost && ends >= (hasBorder ? 2 : 1);
  return !isWhole ? Box::kShort : isDetail ? Box::kDetail : Box::kNormal;
}

/// How far a frame is from artwork that it lies evenly around.
std::optional<double> FindMargin(const JOV_Rect<double>& artwork, const JOV_Rect<double>& frame) {
  const double margin = artwork.left - frame.left;
  if (margin < -kSamePoint || !AreEdgesNear(Grown(artwork, margin), frame, 1)) return {};
  return std::max(margin, 0.0);
}

/// Settings that lay the lines of an earlier visit again.
void ReadLines(const Weeded& weeded, WeedSettings& settings) {
  if (weeded.lines.empty()) return;
  const JOV_Rect<double> artwork = GetArtworkBounds(weeded.artwork);
  JOV_Rect<double> frame = artwork;
  std::map<std::pair<bool, long>, Boxes> pieces;  // by their level
  settings.bBorder = false;
  for (const JOV_VektObject* lines : weeded.lines)
    for (const auto& path : lines->GetOwnPaths().GetPaths()) {
      const JOV_Rect<double> box = path->GetCurveBounds();
      const bool isVertical = box.Width() < box.Height();
      if (path->IsClosed()) {
        settings.bBorder = true;
        frame = box;
        // Around artwork that has changed since, the margin is the usual one again.
        if (const auto margin = FindMargin(artwork, box))
          settings.fOffset = *margin / kDocumentUnitsPerInch;
      } else if (std::min(box.Width(), box.Height()) < 1) {
        pieces[{isVertical, std::lround(isVertical ? box.left : box.top)}].push_back(box);
      }
    }
  Box box;
  box.SetObjects(weeded.artwork, settings.fOffset, settings.fOffset);
  box.SetFrameEnabled(false);
  for (const auto& [level, gaps] : pieces) {
    const auto makeLine = [isVertical = level.first](Box::Kind kind, const JOV_Rect<double>& gap) {
      const Point middle = gap.Center() * (1 / kDocumentUnitsPerInch);
      return Box::WEED_LINE{middle.x, middle.y, kind, isVertical};
    };
    const auto lay = [&](Box::Kind kind) {
      box.ClearLines();
      AddLine(makeLine(kind, gaps[0]), box);
      Boxes laid;
      if (const ObjectPointer made = box.MakeWeedObject())
        for (const auto& path : made->GetOwnPaths().GetPaths())
          laid.push_back(path->GetCurveBounds());
      return laid;
    };
    const Box::Kind kind = FindKind(gaps, lay, frame, settings.bBorder);
    for (const JOV_Rect<double>& gap : gaps) {
      settings.lines.push_back(makeLine(kind, gap));
      if (kind != Box::kShort) break;
    }
  }
}

/// None for a pattern or a gradient.
std::optional<uint32_t> GetSheetColor(const JOV_VektObject& leaf, bool bStrokeColors) {
  const std::optional<JOV_Color> color = GetCutColor(leaf, bStrokeColors);
  return color ? std::optional(color->GetPacked()) : std::nullopt;
}

bool IsCutOut(const JOV_VektObject* leaf) {
  return leaf->CanBeCut() && leaf->GetAppearance().GetLineType().work != CutAction::kDraw;
}

using CutColors = std::set<std::optional<uint32_t>>;

/// There are none for what is only printed or drawn, nor for lines that are cut with every colour.
CutColors GetCutColors(Sources objects, bool bStrokeColors) {
  CutColors colors;
  for (const JOV_VektObject* leaf : GetSeenLeaves(objects, kCollectVisible | kWithCutFrames))
    if (IsCutOut(leaf) && !leaf->GetAppearance().GetLineType().isKey)
      colors.insert(GetSheetColor(*leaf, bStrokeColors));
  return colors;
}

/// The lines are of use only on the sheet of what they free. So they are cut with its colour,
/// material and holder, or as a key with each where it has several.
void CutWithArtwork(JOV_VektObject& lines, Sources artwork, bool bStrokeColors) {
  const auto getSheet = [bStrokeColors](const JOV_VektObject& leaf) {
    const JOV_VektAppearance& look = leaf.GetAppearance();
    return std::tuple(GetSheetColor(leaf, bStrokeColors), look.tool, look.materialPreset);
  };
  const SeenLeaves leaves = GetSeenLeaves(artwork, kCollectVisible | kWithCutFrames);
  ObjectList cut;
  std::ranges::copy_if(leaves, std::back_inserter(cut), IsCutOut);
  if (cut.empty()) return;
  const auto sheet = getSheet(*cut[0]);
  const auto& [color, tool, material] = sheet;
  lines.SetTool(tool);
  if (!color || std::ranges::any_of(cut, [&](auto* leaf) { return getSheet(*leaf) != sheet; })) {
    lines.SetCutDrawType(CutDrawType::kColorLayerCut);
    return;
  }
  lines.SetStrokeColor(JOV_Color(*color));
  lines.SetCutMaterialPreset(cut[0]->GetCutMaterialPreset());
  if (std::ranges::none_of(cut, &JOV_VektObject::IsPrinted))
    lines.SetCutDrawType(CutDrawType::kPrintCutCut);
}

OperationResult AddWeedBox(Sources sources, const WeedSettings& settings, const Cancel&) {
  const Weeded weeded(sources);
  Box box;
  if (!box.SetObjects(weeded.artwork, settings.fOffset, settings.fOffset))
    return OperationResult::Refuse(kRefusalBadNumbers);
  box.SetFrameEnabled(settings.bBorder);
  for (const Box::WEED_LINE& line : settings.lines) AddLine(line, box);
  ObjectPointer lines = box.MakeWeedObject();
  if (lines) CutWithArtwork(*lines, weeded.artwork, settings.bStrokeColors);
  ObjectChange change;
  // Of pasted copies, which overlap, Nesting takes lines for those of what is right below them.
  if (!settings.bStays)
    change.Add(ObjectChange::kAboveSource, weeded.lines.empty() ? nullptr : sources.back(),
               std::move(lines));
  for (const JOV_VektObject* former : weeded.lines)
    change.Replace(*former, std::exchange(lines, nullptr));
  return change;
}

/// What is seen or cut on a page beside the sources, in thin grey lines: a frame would cut it, too.
ObjectPointer OutlineOthers(const JOV_VektObject& page, Sources sources) {
  std::set<int64_t> own;
  for (const JOV_VektObject* source : sources)
    source->VisitLeaves([&own](const JOV_VektObject& leaf) { own.insert(leaf.GetObjectId()); });
  auto outlines = std::make_unique<JOV_VektObjectGroup>();
  for (const JOV_VektObject* leaf :
       GetSeenLeaves(page, kCollectVisible | kWithPictures | kWithCutFrames)) {
    if (own.contains(leaf->GetObjectId())) continue;
    JOV_VektObject* outline = outlines->AddChild(std::make_unique<JOV_VektObjectShape>());
    for (const JOV_VektPath* path : GetOperandPaths(*leaf)) AddCopy(outline->GetOwnPaths(), *path);
    outline->SetFillType(FillType::kNone);
    outline->SetStrokeColor(JOV_Color(0xAAAAAAu));
  }
  return outlines;
}

/// A press takes up the line that is there. Dragged, it stays what it is; a click lays one of the
/// tool's kind.
class JOV_VektControlWeedPreview : public JOV_VektControlObjectPreview {
 public:
  using JOV_VektControlObjectPreview::JOV_VektControlObjectPreview;

  WeedSettings* pSettings = nullptr;
  const WeedTool* pTool = kTools;
  JOV_Rect<double> artwork;
  std::function<bool(const Box::WEED_LINE&)> leavesPieces;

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
    m_Press = {double(event.x), double(event.y)};
    m_Taken.reset();
    m_bMoved = false;
    if (const auto line = FindLine(*m_Pointer); line != pSettings->lines.end()) {
      m_Taken = *line;
      pSettings->lines.erase(line);
    }
    ReportCommand();
  }

  /// The line that a press there takes up; the end of the list if there is none.
  std::vector<Box::WEED_LINE>::iterator FindLine(Point place) const {
    const double reach = std::max(3.0, 3 / GetView().scale);
    const auto getDistance = [&](const Box::WEED_LINE& line) {
      const Point anchor = Point(line.fX, line.fY) * kDocumentUnitsPerInch;
      const Point way = anchor - place;
      const double distance = std::abs(line.bVertical ? way.x : way.y);
      const bool isElsewhere =
          distance < reach && line.nKind == Box::kShort && !IsInOneGap(anchor, place, reach);
      return isElsewhere ? reach : distance;
    };
    const auto line = std::ranges::min_element(pSettings->lines, {}, getDistance);
    const auto end = pSettings->lines.end();
    return line != end && getDistance(*line) < reach ? line : end;
  }

  /// Whether a short line that was laid at the first point comes near the other.
  bool IsInOneGap(Point anchor, Point pointer, double reach) const {
    bool isInOne = false;
    for (const auto& object : GetObjects())
      object->VisitLeaves([&](const JOV_VektObject& leaf) {
        if (!IsWeeding(leaf)) return;
        for (const auto& path : leaf.GetOwnPaths().GetPaths()) {
          const JOV_Rect<double> line = Grown(path->GetNodeBounds(), reach);
          isInOne |= !path->IsClosed() && line.Contains(anchor) && line.Contains(pointer);
        }
      });
    return isInOne;
  }

  void OnMouseMove(const JOV_MouseEvent& event) override {
    if (m_Pointer) {
      Follow(event);
      return Redraw();
    }
    const auto line = FindLine(GetPlace(event));
    SetCursor({line == pSettings->lines.end() ? JOV_Cursor::kArrow
               : line->bVertical              ? JOV_Cursor::kResizeLeftRight
                                              : JOV_Cursor::kResizeUpDown});
    JOV_VektControlObjectPreview::OnMouseMove(event);
  }

  void Follow(const JOV_MouseEvent& event) {
    m_Pointer = GetPlace(event);
    m_bMoved |= !IsNear({double(event.x), double(event.y)}, m_Press, 3);  // no click is quite still
  }

  void OnMouseUp(const JOV_MouseEvent& event) override {
    if (!m_Pointer) return JOV_VektControlObjectPreview::OnMouseUp(event);
    Follow(event);
    const Point place = *std::exchange(m_Pointer, std::nullopt);
    if (GetFrame().Contains(place)) pSettings->lines.push_back(MakeLine(place));
    ReportCommand();
  }

  Box::WEED_LINE MakeLine(Point place) const {
    const Point inches = place * (1 / kDocumentUnitsPerInch);
    if (!m_Taken || !m_bMoved) return {inches.x, inches.y, pTool->kind, pTool->bVertical};
    const Box::WEED_LINE moved{inches.x, inches.y, m_Taken->nKind, m_Taken->bVertical};
    return leavesPieces(moved) ? moved : *m_Taken;
  }

  void DrawOverlay(JOV_GfxContext2d& context) override {
    if (!m_Pointer) return;
    const auto [x, y] = GetView().DocumentToView(*m_Pointer);
    const JOV_Rect<double> all = context.GetRect();
    context.FillRect((m_Taken ? m_Taken->bVertical : pTool->bVertical)
                         ? JOV_Rect<double>(x, 0, x + 1, all.bottom)
                         : JOV_Rect<double>(0, y, all.right, y + 1),
                     GetThemeColors().accent);
  }

  std::optional<Point> m_Pointer;  // while a line is placed
  std::optional<Box::WEED_LINE> m_Taken;
  Point m_Press;  // in the control
  bool m_bMoved = false;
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
    const Weeded weeded(GetSources());
    m_Preview.artwork = GetArtworkBounds(weeded.artwork);
    m_Preview.leavesPieces = [this](const Box::WEED_LINE& line) { return LeavesPieces(line); };
    if (const uint32_t ground = GetGround(weeded.artwork); ground != 0xFFFFFF) m_nGround = ground;
    m_pOthers = OutlineOthers(workspace.GetCurrentPage()->GetRoot(), GetSources());
    ReadLines(weeded, m_Settings);
    AddLength('eOff', m_Settings.fOffset, {0, 100, 0.2, 1, 0.5}).OnChange([this] {
      m_Workspace.GetSettings().weed_bo = m_Settings.fOffset;
    });
    AddFlag('cBor', m_Settings.bBorder);
    m_Settings.bStays =
        !weeded.lines.empty() && weeded.lines[0]->GetParent() != GetSources().back()->GetParent();
  }

 private:
  void InitControls() override {
    FxDialog::InitControls();
    // Beside its lines, those of the artwork are only in the way.
    m_Preview.SetLook({.drawFlags = kDrawStroke | kDrawFill | kDrawHairline | kDrawBareCuts,
                       .background = m_nGround,
                       .grid = Preview::kNoGrid});
    for (const WeedTool& tool : kTools) m_Pane.AttachControl(tool.tag, m_Buttons[&tool - kTools]);
    SelectMode(kTools[0]);
  }

  bool LeavesPieces(const Box::WEED_LINE& line) {
    // Of a large sheet that takes long, so it is done once.
    if (!m_Box) m_Box.emplace().SetObjects(Weeded(GetSources()).artwork, 0, 0);
    m_Box->UpdateFrame(m_Settings.fOffset, m_Settings.fOffset);
    m_Box->SetFrameEnabled(false);
    m_Box->ClearLines();
    AddLine(line, *m_Box);
    return m_Box->MakeWeedObject() != nullptr;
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
    // The weeding lines go across a text's line, which isn't cut.
    for (const ObjectPointer& object : scene)
      object->VisitLeaves([](JOV_VektObject& leaf) {
        if (IsWeeding(leaf)) leaf.SetStrokeColor(JOV_Color::kRed);
        if (IsTextGuide(leaf)) leaf.SetVisible(false);
      });
    scene.insert(scene.begin(), m_pOthers->Clone(true));
    m_Preview.SetArea(m_Preview.GetFrame(m_Preview.GetFrame().Width() / 20));
    FxDialog::ShowResult(std::move(scene), result);
  }

  JOV_VektControlWeedPreview& m_Preview;
  std::optional<Box> m_Box;  // for lines that are dragged
  ObjectPointer m_pOthers;
  /// White pieces beside coloured ones are seen on it, and so are pale grey ones.
  uint32_t m_nGround = JOV_Color(236, 236, 254).GetPacked();
  JOV_ControlButtonSticky m_Buttons[std::size(kTools)];
  JOV_ControlButton m_Reset{&m_Pane, 'bRst'};
};

/// What isn't selected; a group is one object unless something in it is.
void CollectOthers(const JOV_VektObject& parent, const JOV_VektSelection& selection,
                   ObjectList& others) {
  const auto holdsSelected = [&selection](const JOV_VektObject& object) {
    return !object.GetChildren().empty() &&
           std::ranges::any_of(selection.GetObjects(),
                               [&object](const auto* one) { return object.IsAncestorOf(one); });
  };
  for (const auto& child : parent.GetChildren()) {
    if (selection.Contains(child.get()) || IsLeftOut(*child, kWithPictures)) continue;
    if (child->IsLayer() || holdsSelected(*child))
      CollectOthers(*child, selection, others);
    else
      others.push_back(child.get());
  }
}

/// What touches a frame and has just its colours, alone or as part of a group. Halves of a clip
/// belong together.
void CollectAlike(const JOV_VektObject& object, const JOV_Rect<double>& frame,
                  const CutColors& colors, bool bStrokeColors, ObjectList& alike) {
  if (IsLeftOut(object) || !frame.Touches(object.GetBounds())) return;
  const CutColors cut = GetCutColors(std::array{&object}, bStrokeColors);
  if (cut == colors)
    alike.push_back(&object);
  else if (object.IsGroupKind() && object.GetClipType() == JOV_VektObject::kNoClip &&
           std::ranges::includes(cut, colors))
    for (const auto& child : object.GetChildren())
      CollectAlike(*child, frame, colors, bStrokeColors, alike);
}

/// What belongs to the selection. Right after OK only the lines are selected, and stand for what
/// has their colour if they lie evenly around just that, with the parts of groups or without them,
/// or else for all that lies in them. Artwork may have changed since, and reach out of its lines:
/// they touch it, and nothing else but what it lies on, as a card that has no part in them. Nor has
/// what is cut in another colour, as a shadow, unless it lies in them beside the artwork.
ObjectList FindMissing(const JOV_VektPage& page, Sources sources, bool bStrokeColors) {
  ObjectList others;
  CollectOthers(page.GetRoot(), page.GetSelection(), others);
  const JOV_Rect<double> all = ComputeBounds(sources);
  const CutColors colors = GetCutColors(sources, bStrokeColors);
  const auto getColors = [bStrokeColors](const JOV_VektObject* object) {
    return GetCutColors(std::array{object}, bStrokeColors);
  };
  const auto isWeeding = [](const JOV_VektObject* object) { return IsWeeding(*object); };
  if (std::ranges::all_of(sources, isWeeding)) {
    const auto isInside = [&](const auto* other) { return all.Contains(other->GetBounds()); };
    ObjectList inside, own, alike;
    std::ranges::copy_if(others, std::back_inserter(inside), isInside);
    if (colors.empty()) return inside;
    std::ranges::copy_if(inside, std::back_inserter(own), [&](const JOV_VektObject* other) {
      return !IsWeeding(*other) && std::ranges::includes(colors, getColors(other));
    });
    for (const JOV_VektObject* other : others)
      CollectAlike(*other, all, colors, bStrokeColors, alike);
    std::erase_if(alike, [&](const auto* one) { return IsWeeding(*one) || !isInside(one); });
    alike.insert(alike.end(), own.begin(), own.end());
    for (const ObjectList& found : {alike, own})
      if (!found.empty() && FindMargin(GetArtworkBounds(found), all)) return found;
    return inside;
  }
  const auto lines = std::ranges::partition(others, std::not_fn(isWeeding));
  ObjectList own(lines.begin(), lines.end());
  others.erase(lines.begin(), lines.end());
  std::erase_if(own, [&](const JOV_VektObject* former) {
    const JOV_Rect<double> room = former->GetBounds();
    const auto touches = [&room](const auto* object) { return room.Touches(object->GetBounds()); };
    const bool isAround = room.Contains(all.Center()) || all.Contains(room.Center());
    const bool isAlike = isAround && !colors.empty() && getColors(former) == colors;
    const auto isFreed = [&](const JOV_VektObject* other) {
      const JOV_Rect<double> box = other->GetBounds();
      const bool isInside = room.Contains(box);
      if (!isInside && (!room.Touches(box) || box.Contains(all))) return false;
      if (!isAlike || (isInside && !box.Touches(all))) return true;
      const CutColors cut = getColors(other);
      return cut.empty() || cut.contains(*colors.begin());
    };
    return std::ranges::none_of(sources, touches) || std::ranges::any_of(others, isFreed);
  });
  return own;
}

void ShowWeeding(Workspace& workspace) {
  JOV_VektPage& page = *workspace.GetCurrentPage();
  JOV_VektSelection& selection = page.GetSelection();
  const std::vector<int64_t> chosen = selection.GetIds();
  for (const JOV_VektObject* object :
       FindMissing(page, GetSelectedSources(workspace), workspace.GetSettings().cutcolor_c == 1))
    selection.Add(page.FindObjectById(object->GetObjectId()));
  JOV_VektWeedDialog dialog(workspace);
  // It has its sources now, and the selection stays the user's.
  selection.Keep([ids = std::set(chosen.begin(), chosen.end())](const JOV_VektObject& object) {
    return ids.contains(object.GetObjectId());
  });
  dialog.Run();
}

const CommandRows kCommands{{'mOWd', ShowWeeding, HasSelection}};

}  // namespace
