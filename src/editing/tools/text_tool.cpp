#include <chrono>

#include "document/data.h"
#include "document/objects/artwork.h"
#include "document/objects/clip_area.h"
#include "document/operations/sources.h"
#include "document/pages/page.h"
#include "document/text/text_on_path.h"
#include "document/text/text_selection.h"
#include "editing/text/aligned_change.h"
#include "editing/text/text_defaults.h"
#include "foundation/clipboard.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "graphics/characters.h"
#include "platform/timer.h"
#include "ui/dialogs/message_box.h"
#include "workspace/canvas/page_drawing.h"
#include "workspace/empty_texts.h"
#include "workspace/tools/tool.h"
#include "workspace/tools/tool_table.h"
#include "workspace/undo/undo_manager.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kTextName = 1135,
  kTextVerticalName = 1136,
  kTextPathName = 1157,
  kTextArchName = 1263,
  kTextTip = 2139,
  kTextNoPathTitle = 3182,
  kTextNoPath = 3183,
  kTextDelete = 4032,
  kTextTyping = 4043,
  kTextPutOnPath = 4090,
  kTextHowTo = 116000,
  kTextHowToOnPath = 116001,
};

using Text = JOV_VektObjectGroupText;
constexpr double kInch = kDocumentUnitsPerInch;
using Clock = std::chrono::steady_clock;
constexpr double kReach = 8;  // pixels; the caret stands beside the letters
/// By TextKind.
constexpr ToolId kTools[] = {ToolId::kText, ToolId::kTextVert, ToolId::kTextPath,
                             ToolId::kTextArch};
constexpr CursorKind kCursors[] = {CursorKind::kText, CursorKind::kTextVertical,
                                   CursorKind::kTextPath, CursorKind::kTextArch};

/// A glyph's id and its drawn bounds.
using Letter = std::pair<int64_t, JOV_Rect<double>>;

std::vector<Letter> GetLetters(const Text& text) {
  std::vector<Letter> letters;
  for (const JOV_VektObjectGlyph* glyph : text.GetGlyphs()) {
    // Stones may give way to another letter's and a gradient grows with the text, so they count as
    // new after every change.
    const bool isNew = glyph->GetRhinestoneSettings() || glyph->GetAppearance().gradient;
    letters.emplace_back(isNew ? -text.GetChangeNumber() : glyph->GetObjectId(),
                         glyph->GetDrawnBounds());
  }
  return letters;
}

/// The box around all that has come, gone or moved.
JOV_Rect<double> GetDifference(const std::vector<Letter>& a, const std::vector<Letter>& b) {
  const auto [firstA, firstB] = std::ranges::mismatch(a, b);
  const auto [lastA, lastB] = std::mismatch(a.rbegin(), std::reverse_iterator(firstA), b.rbegin(),
                                            std::reverse_iterator(firstB));
  JOV_Rect<double> box;
  for (const auto& letters : {std::span(firstA, lastA.base()), std::span(firstB, lastB.base())})
    for (const Letter& letter : letters) box = Unite(box, letter.second);
  return box;
}

/// The point is in the box around the letters, which lies as they do. That of a bent text is mostly
/// empty: there it is in the box of one letter.
bool IsInBox(const Text& text, JOV_Point<double> point) {
  if (!text.GetBounds().Contains(point)) return false;
  const bool isBent = text.GetTextKind() > TextKind::kVertical;
  const Matrix3x3 upright = text.GetFullTransform().Inverse();
  const JOV_Point<double> at = upright.Map(point);
  JOV_Rect<double> box;
  for (const JOV_VektObjectGlyph* glyph : text.GetGlyphs()) {
    if (isBent && !box.Contains(at)) box = {};
    for (const auto& path : glyph->GetOwnPaths().GetPaths())
      box = Unite(box, path->GetCurveBounds(upright));
  }
  return box.Contains(at);
}

/// Of its line, on the page; that of a column is as wide as the letters are high. Letters of one
/// size have the same, also when they are turned.
float GetHeight(const JOV_VektObjectGlyph& letter) {
  const auto [from, to] = letter.GetCursorLine(true);
  return float(GetPointDistance(from, to));
}

/// How far before or behind the nearest letter of its line a point is, in document units, and 0
/// between two letters, as in the wedges of a bent text. Infinite elsewhere.
double GetDistanceAlongLine(const Text& text, JOV_Point<double> point) {
  const bool isColumn = text.GetTextKind() == TextKind::kVertical;
  double nearest = INFINITY;
  bool isBehind = false;  // the letter before
  for (const JOV_VektObjectGlyph* glyph : text.GetGlyphs()) {
    const auto [cell, matrix] = glyph->GetHiliteBox();
    const JOV_Point<double> at = matrix.Inverse().Map(point);
    const bool isOnLine = isColumn ? at.x >= cell.left && at.x <= cell.right
                                   : at.y >= cell.top && at.y <= cell.bottom;
    const double before = isColumn ? cell.top - at.y : cell.left - at.x;
    const double behind = isColumn ? at.y - cell.bottom : at.x - cell.right;
    if (isOnLine)
      nearest = std::min(nearest, isBehind && before > 0 ? 0 : std::max(before, behind));
    isBehind = isOnLine && behind > 0;
  }
  return nearest * (isColumn ? text.GetStretch().y : text.GetStretch().x);
}

/// Every letter is marked, and they stand in several lines.
bool IsMarkedList(const Text& text) {
  const Text::Glyphs glyphs = text.GetGlyphs();
  const auto isBreak = [](const auto* glyph) { return glyph->IsLineBreak(); };
  const auto firstBreak = std::ranges::find_if(glyphs, isBreak);
  return text.GetSelectionRange() == std::pair(size_t(0), glyphs.size()) &&
         !std::ranges::all_of(firstBreak, glyphs.end(), isBreak);
}

/// Null for what is no shape with a single outline.
Text* AddTextAlong(JOV_VektObject* shape, JOV_Point<double> point, double reach) {
  if (!shape || shape->GetKind() == JOV_VektObject::kImage || IsInClipFrame(*shape)) return nullptr;
  JOV_VektObjectGroupPath* group = JOV_VektObjectGroupPath::CreateAround(*shape, point, reach);
  return group ? group->GetTextChild() : nullptr;
}

/// Places the caret, selects letters and types. A text is edited with the tool of its own kind.
///
/// Commands don't end the editing: the caret stays while the text is the only thing selected.
class JOV_VektToolUI_Text : public JOV_VektToolUI {
 public:
  JOV_VektToolUI_Text(ToolCanvas& canvas, TextKind kind) : JOV_VektToolUI(canvas), m_nKind(kind) {}

  void OnActivate() override { EndEditing(); }
  void OnDeactivate() override {
    LeaveText();
    GetTextDefaults(m_Workspace).newText = 0;
  }
  void CancelAction() override {
    m_bSelecting = false;
    EndStep();
  }
  void OnSelectionChanged() override { UpdateCaret(); }
  void OnSuspend() override {
    EndStep();
    m_Canvas.HideTextCursor();
  }
  void OnResume() override { UpdateCaret(); }

  void OnMouseDown(const ToolMouse& mouse) override;
  void OnMouseMove(const ToolMouse& mouse) override;
  void OnMouseUp(const ToolMouse&) override { m_bSelecting = false; }
  void OnDoubleClick(const ToolMouse& mouse) override {
    if (FindTextAt(mouse.point)) OnMouseDown(mouse);
    if (m_bSelecting) {
      OnCommand('sall');
      m_DoubleClick = {mouse.view, Clock::now()};
    }
    m_bSelecting = false;
  }
  bool OnMenuPress(const ToolMouse& mouse) override {
    if (const Text* text = GetEditedText()) {
      const double reach = kReach / m_Canvas.GetZoom();
      if (text == FindTextAt(mouse.point) || text->HitTestPaths(mouse.point * kInch, reach))
        return false;
      EndEditing();
    }
    return JOV_VektToolUI::OnMenuPress(mouse);
  }

  bool OnText(const std::string& typed) override;
  void OnComposing() override;
  bool OnKeyEvent(const JOV_KeyEvent& key) override;
  bool OnKeyReturn(unsigned) override { return OnText("\n"); }
  bool OnKeyDeleteForward() override { return Delete(false); }
  bool OnKeyDelete() override { return Delete(true); }
  bool OnKeyTab(unsigned modifiers) override {
    // As a pasted one, but over no marked letters: some press it to get to the next field.
    const Text* text = GetEditedText();
    if (text && !text->HasSelection() && modifiers == 0) OnText(" ");
    return true;  // the next letters are the text's too
  }
  bool OnKeyArrow(int dx, int dy, unsigned modifiers) override;
  bool OnKeyEscape() override {
    m_Workspace.SetTool(ToolId::kArrow);
    return true;
  }
  bool OnCommand(long code) override;

  unsigned GetSelectionLook() const override { return GetEditedText() ? kNothing : kBox; }
  void DrawOverlay(JOV_GfxContext2d& context) override;

 private:
  Text* GetEditedText() const;
  /// Of those that can be edited, in groups too, one with a letter there comes before one that only
  /// has room there or ends near it. Letters have room far below and above them: of several, those
  /// come first whose box the point is in, and the selected one, which may have a shadow there; of
  /// these the one with the smallest letters, and the topmost. The selected one's count as half as
  /// high: it may be a shadow itself.
  Text* FindTextAt(JOV_Point<double> inches) const;
  void BeginEditing(Text& text);
  void EndEditing();
  /// An empty one goes, in the undo step that has left it so.
  void LeaveText() {
    EndStep();
    UndoScope step(m_Workspace, m_StepKind.first);
    DeleteEmptyTexts(m_Workspace);
    step.Commit(UndoScope::kJoinPrevious);
    EndEditing();
  }
  /// The text that is typed into: the edited one, or else the selected one's end. Null when there
  /// is none, and a new one begins.
  Text* FindTypedText();
  /// Where that is put.
  JOV_Point<double> PlaceNewText();
  void PutTextOnPath(JOV_Point<double> inches);
  /// Letters in a column and on an arch stand on both sides of where the text is put.
  JOV_Point<double> GetRoomBefore() const {
    TextDefaults& defaults = GetTextDefaults(m_Workspace);
    return {m_nKind == TextKind::kVertical ? defaults.GetStyle().size / 2
            : m_nKind == TextKind::kArch   ? defaults.arch.radius
                                           : 0,
            0};
  }
  bool Delete(bool bBackward);
  /// Changes the edited text in an undo step, and has just that part of the page drawn anew.
  void Edit(unsigned undoName, unsigned undoOptions, const std::function<void(Text&)>& change);
  void EndStep();
  /// The place that was clicked, until the text that was begun there is on the page.
  std::optional<JOV_Point<double>> GetPlaceOfNewText() const {
    return m_nTextId && GetPage().FindObjectById(m_nTextId) ? std::nullopt : m_ptNewText;
  }
  bool MoveCursor(Text::Way way, unsigned modifiers);
  /// The caret has moved, or what is selected in the text has changed.
  void OnCursorMoved();
  void UpdateCaret();
  /// Scrolls to the caret after a key that has moved it.
  void FollowCaret();

  const TextKind m_nKind;
  int64_t m_nTextId = 0;
  std::optional<JOV_Point<double>> m_ptNewText;  // where one starts, in inches
  bool m_bClicked = false;                       // there, and not put there by the program
  bool m_bSelecting = false;
  std::pair<JOV_Point<double>, Clock::time_point> m_DoubleClick;  // the last one, in the view
  std::optional<UndoScope> m_Step;
  std::pair<unsigned, unsigned> m_StepKind{kTextDelete, 0};  // its name and options
  platform::Timer m_Pause;
};

Text* JOV_VektToolUI_Text::GetEditedText() const {
  Text* text = GetSelectedText(m_Workspace);
  return text && text->GetObjectId() == m_nTextId ? text : nullptr;
}

Text* JOV_VektToolUI_Text::FindTextAt(JOV_Point<double> inches) const {
  const JOV_Point<double> point = inches * kInch;
  const Text* selected = GetSelectedText(m_Workspace);
  Text* found = nullptr;
  std::tuple best(false, -kReach / m_Canvas.GetZoom(), false, -INFINITY);
  GetPage().GetRoot().VisitTree([&](JOV_VektObject& object) {
    Text* text = AsText(&object);
    if (!text || !text->IsVisible() || text->IsLocked()) return;
    const JOV_VektObjectGlyph* letter = text->FindGlyphAt(point);
    const bool isInBox = IsInBox(*text, point);
    const double away = letter || isInBox ? 0 : GetDistanceAlongLine(*text, point);
    const float height = letter ? GetHeight(*letter) : 1;
    const std::tuple rank(letter != nullptr, -away, isInBox || text == selected,
                          text == selected ? -height / 2 : -height);
    if (rank < best || !ClipArea::Around(*text).Shows(point)) return;
    found = text;
    best = rank;
  });
  return found;
}

void JOV_VektToolUI_Text::BeginEditing(Text& text) {
  m_nTextId = text.GetObjectId();
  int64_t& newText = GetTextDefaults(m_Workspace).newText;
  if (newText != m_nTextId) newText = 0;  // that one is left
  // With its line, but without what it frames.
  JOV_VektObject& parent = *text.GetParent();
  GetPage().GetSelection().Select({IsLettering(parent) ? &parent : &text});
  GetPage().GetSelection().SetTextCursor(true);
}

void JOV_VektToolUI_Text::EndEditing() {
  EndStep();
  if (JOV_UndoManager_Vekt* history = m_Workspace.GetUndoManager()) history->EndRun();
  if (Text* text = GetEditedText()) GetPage().GetSelection().Select({&GetWhole(*text)});
  m_nTextId = 0;
  m_ptNewText.reset();
  m_bSelecting = false;
  OnCursorMoved();
}

void JOV_VektToolUI_Text::OnCursorMoved() {
  UpdateCaret();
  m_Canvas.InvalidateOverlay();
  m_Workspace.Notify(Workspace::kSelection);
}

void JOV_VektToolUI_Text::UpdateCaret() {
  JOV_VektSelection* selection = m_Workspace.GetSelection();
  const Text* text = GetEditedText();
  const bool awaitsText = selection && selection->IsEmpty() && GetPlaceOfNewText();
  if (selection) selection->SetTextCursor(text || awaitsText);
  if (!text && !awaitsText) return m_Canvas.HideTextCursor();

  const double size = GetTextDefaults(m_Workspace).GetStyle().size;
  if (text) {
    const Text::Caret caret = text->GetCaret(size);
    m_Canvas.ShowTextCursor(caret.from * (1 / kInch), caret.to * (1 / kInch));
  } else if (const auto [x, y] = *m_ptNewText; m_nKind == TextKind::kVertical) {
    m_Canvas.ShowTextCursor({x - size / 2, y}, {x + size / 2, y});
  } else {
    m_Canvas.ShowTextCursor({x, y - size}, {x, y});
  }
}

void JOV_VektToolUI_Text::FollowCaret() {
  const Text* text = GetEditedText();
  if (!text) return;
  const Text::Caret caret = text->GetCaret();
  const JOV_Rect<double> sight = m_Canvas.GetViewRect();
  const JOV_Rect<double> box = BoxBetween(m_Canvas.DocumentToView(caret.from * (1 / kInch)),
                                          m_Canvas.DocumentToView(caret.to * (1 / kInch)));
  // With room for what is typed next.
  const auto getWay = [](double from, double to, double first, double end) {
    const double spare = end - first - (to - from);
    if (spare < 0 || (from >= first && to <= end)) return 0.0;
    return from < first ? from - first - spare / 4 : to - end + spare / 4;
  };
  const double dx = getWay(box.left, box.right, sight.left, sight.right);
  const double dy = getWay(box.top, box.bottom, sight.top, sight.bottom);
  if (dx != 0 || dy != 0) m_Canvas.ScrollBy(std::round(dx), std::round(dy));
}

// The mouse.

void JOV_VektToolUI_Text::OnMouseDown(const ToolMouse& mouse) {
  // A third click leaves selected what the second one has.
  const auto [place, time] = m_DoubleClick;
  if (IsNear(mouse.view, place, 5) && Clock::now() - time < std::chrono::milliseconds(400)) return;
  Text* text = AsText(GetPage().FindObjectById(mouse.nTextId));
  if (!text || !text->FindGlyphAt(mouse.point * kInch))
    if (Text* found = FindTextAt(mouse.point)) text = found;
  if (text && text->GetTextKind() != m_nKind) {
    const ToolId tool = kTools[int(text->GetTextKind())];
    m_Canvas.SetTool(tool);
    return m_Canvas.GetToolObject(tool)->OnMouseDown(mouse);
  }
  const bool extends = text && text == GetEditedText() && mouse.HasShift();
  GetTextDefaults(m_Workspace).GetStyle();  // the next text is like the one that is left
  const int64_t id = text ? text->GetObjectId() : 0;
  LeaveText();
  if (id && !GetPage().FindObjectById(id)) text = nullptr;  // it was blank
  if (text) {
    BeginEditing(*text);
    text->PlaceCursorAt(mouse.point * kInch, extends);
    m_bSelecting = true;
  } else if (m_nKind == TextKind::kOnPath) {
    PutTextOnPath(mouse.point);
  } else {
    GetPage().ClearSelection();
    m_ptNewText = mouse.point;
    m_bClicked = true;
    m_Workspace.GetCurrentData()->SetOrigin(mouse.point.x, mouse.point.y);
  }
  OnCursorMoved();
}

void JOV_VektToolUI_Text::PutTextOnPath(JOV_Point<double> inches) {
  // An outline under the pointer comes before an area, in groups too.
  const double reach = std::max(4.0, 6 / m_Canvas.GetZoom());
  GetPage().ClearSelection();  // a selected layer would be found in place of its shape
  JOV_VektObject* shape = FindObjectAt(inches);
  GetPage().GetRoot().VisitLeaves([&](JOV_VektObject& leaf) {
    if (leaf.IsVisible() && !leaf.IsLocked() && HasSinglePath(leaf) &&
        leaf.GetPathList().HitTestOutline(inches * kInch, reach) && !IsInClipFrame(leaf) &&
        ClipArea::Around(leaf).Shows(inches * kInch))
      shape = IsTextGuide(leaf) ? leaf.GetParent() : &leaf;
  });
  if (Text* text = GetTextOf(shape)) {
    BeginEditing(*text);
    return text->PlaceCursorAt(inches * kInch);
  }
  UndoScope step(m_Workspace, kTextPutOnPath);
  Text* text = AddTextAlong(shape, inches * kInch, reach);
  if (text) BeginEditing(*text);
  step.Commit();
  if (!text) JOV_MessageBox(m_Workspace.GetOwner(), kTextNoPathTitle, kTextNoPath);
}

void JOV_VektToolUI_Text::OnMouseMove(const ToolMouse& mouse) {
  if (Text* text = m_bSelecting ? GetEditedText() : nullptr) {
    const size_t before = text->GetCursor();
    text->PlaceCursorAt(mouse.point * kInch, true);
    if (text->GetCursor() != before) OnCursorMoved();
  } else if ((mouse.nModifiers & kModifierControl) && !m_Canvas.HasTemporaryTool()) {
    // Not before the pointer moves: Ctrl belongs to the keys for copying and for words too.
    m_Canvas.PushTool(ToolId::kArrow);
  } else if (m_nKind == TextKind::kVertical || m_nKind == TextKind::kOnPath) {
    // Over a text a click edits that, and makes none of this tool's kind.
    m_Canvas.SetCursor(FindTextAt(mouse.point) ? CursorKind::kText : kCursors[int(m_nKind)]);
  }
}

// The keys.

Text* JOV_VektToolUI_Text::FindTypedText() {
  Text* text = GetSelectedText(m_Workspace);
  if (!text || text == GetEditedText()) return text;
  BeginEditing(*text);
  text = GetEditedText();  // not a hidden one
  if (text) text->SetCursor(SIZE_MAX);
  return text;
}

JOV_Point<double> JOV_VektToolUI_Text::PlaceNewText() {
  m_ptNewText = GetPlaceOfNewText();
  if (!m_ptNewText) {
    m_ptNewText = GetTextOrigin(m_Workspace) + GetRoomBefore();
    m_bClicked = false;
  }
  return *m_ptNewText;
}

void JOV_VektToolUI_Text::OnComposing() {
  if (!FindTypedText()) {
    const double size = GetTextDefaults(m_Workspace).GetStyle().size;  // as of what was selected
    if (m_nKind == TextKind::kOnPath) {
      // The shape becomes the text's line only with the first letter.
      const JOV_VektObject* shape = GetPage().GetSelection().GetSingleObjectWithOnePath();
      if (!shape) return;
      const JOV_VektPoint& start = shape->GetPathList().GetPaths()[0]->GetNodes()[0];
      const JOV_Point<double> foot = JOV_Point(start.m_dX, start.m_dY) * (1 / kInch);
      return m_Canvas.ShowTextCursor(foot - JOV_Point(0.0, size), foot);
    }
    PlaceNewText();
    GetPage().ClearSelection();
  }
  OnCursorMoved();
  FollowCaret();
}

bool JOV_VektToolUI_Text::OnText(const std::string& typed) {
  Text* text = FindTypedText();
  // A word is undone as a whole, with the space behind it.
  const bool isKey = SplitCharacters(typed).size() == 1 && typed != "\n";
  const unsigned options = isKey ? UndoScope::kJoinPrevious : 0u;
  if (text) {
    if (typed != " " && text->IsBehindSpace() && !IsEmptyText(*text))
      m_Workspace.GetUndoManager()->EndRun();
    Edit(kTextTyping, options, [&](Text& edited) { TypeInto(m_Workspace, edited, typed); });
    return true;
  }
  UndoScope step(m_Workspace, kTextTyping);
  if (m_nKind == TextKind::kOnPath) {
    text = AddTextAlong(GetPage().GetSelection().GetSingleObjectWithOnePath(), {}, 0);
  } else {
    text = &AddText(m_Workspace, m_nKind, PlaceNewText());
  }
  if (!text) return true;
  GetTextDefaults(m_Workspace).newText = text->GetObjectId();
  GetTextDefaults(m_Workspace).isNewAtClick = m_bClicked;
  ChangeAligned(m_Workspace, {text}, [&] { TypeInto(m_Workspace, *text, typed); });
  if (text->GetGlyphs().empty()) return true;
  BeginEditing(*text);
  m_StepKind = {kTextTyping, IsEmptyText(*text) ? UndoScope::kJoinPrevious : options};
  step.Commit(m_StepKind.second);
  OnCursorMoved();
  FollowCaret();
  return true;
}

bool JOV_VektToolUI_Text::Delete(bool bBackward) {
  if (!GetEditedText()) return false;
  // Letters deleted in a row are undone together, and marked ones by themselves.
  const unsigned options = GetEditedText()->HasSelection() ? 0u : UndoScope::kJoinPrevious;
  Edit(kTextDelete, options, [=](Text& text) { text.DeleteText(bBackward); });
  return true;
}

void JOV_VektToolUI_Text::Edit(unsigned undoName, unsigned undoOptions,
                               const std::function<void(Text&)>& change) {
  // A step copies the whole text, which for a long one takes longer than a frame: there the keys
  // up to the next pause are one step.
  constexpr size_t kLongText = 1000;
  constexpr int kPauseMilliseconds = 400;
  if (m_StepKind.first != undoName || GetEditedText()->HasSelection()) EndStep();
  if (!m_Step) m_Step.emplace(m_Workspace, undoName);
  m_StepKind = {undoName, undoOptions};

  Text& text = *GetEditedText();
  const int64_t changeBefore = GetPage().GetRoot().GetChangeNumber();
  const std::vector<Letter> before = GetLetters(text);
  ChangeAligned(m_Workspace, {&text}, [&] { change(text); });
  if (IsEmptyText(text)) m_StepKind.second = UndoScope::kJoinPrevious;
  // The first letter and the last change the look of the line that they stand on.
  if (const std::vector<Letter> after = GetLetters(text); !before.empty() && !after.empty())
    m_Canvas.InvalidatePagePart(GetDifference(before, after), changeBefore);
  m_Workspace.Notify(Workspace::kObjects);
  if (before.size() < kLongText)
    EndStep();
  else
    m_Pause.Start(kPauseMilliseconds, [this] { EndStep(); });
  OnCursorMoved();
  FollowCaret();
}

void JOV_VektToolUI_Text::EndStep() {
  m_Pause.Stop();
  if (m_Step) m_Step->Commit(m_StepKind.second);
  m_Step.reset();
}

bool JOV_VektToolUI_Text::MoveCursor(Text::Way way, unsigned modifiers) {
  if (Text* text = GetEditedText()) text->MoveCursor(way, modifiers & kModifierShift);
  OnCursorMoved();
  FollowCaret();
  return true;
}

bool JOV_VektToolUI_Text::OnKeyArrow(int dx, int dy, unsigned modifiers) {
  using enum Text::Way;
  if (dx == 0) return MoveCursor(dy < 0 ? kUp : kDown, modifiers);
  if (modifiers & kModifierControl) return MoveCursor(dx < 0 ? kWordLeft : kWordRight, modifiers);
  return MoveCursor(dx < 0 ? kLeft : kRight, modifiers);
}

bool JOV_VektToolUI_Text::OnKeyEvent(const JOV_KeyEvent& key) {
  Text* text = GetEditedText();
  if (!text || (key.nKey != JOV_KeyEvent::kHome && key.nKey != JOV_KeyEvent::kEnd))
    return JOV_VektToolUI::OnKeyEvent(key);
  const bool toStart = key.nKey == JOV_KeyEvent::kHome;
  if (key.nModifiers & kModifierControl)
    text->SetCursor(toStart ? 0 : SIZE_MAX, key.nModifiers & kModifierShift);
  return MoveCursor(toStart ? Text::Way::kLineStart : Text::Way::kLineEnd, key.nModifiers);
}

bool JOV_VektToolUI_Text::OnCommand(long code) {
  if (!GetPage().GetSelection().HasTextCursor()) return false;
  Text* text = GetEditedText();
  if (text && code == 'sall') {
    text->SelectAll();
    OnCursorMoved();
    return true;
  }
  if (JOV_String pasted; code == 'past' && JOV_Clipboard::GetText(pasted)) {
    const std::string& words = pasted.Std();
    if (!text || !IsMarkedList(*text) || SplitCharacters(words).empty()) return OnText(words);
    // A corrected one, in which each line keeps its look as it does without the caret.
    Edit(kTextTyping, 0, [&words](Text& list) { list.ReplaceText(words); });
    return true;
  }
  if (!text || (code != 'copy' && code != 'cut ')) return false;
  if (text->HasSelection() && JOV_Clipboard::SetText(text->GetSelectedText()) && code == 'cut ')
    Delete(false);
  return true;
}

void JOV_VektToolUI_Text::DrawOverlay(JOV_GfxContext2d& context) {
  const Text* text = GetEditedText();
  if (!text) return;
  context.Save();
  m_Canvas.ApplyViewTransform(context);
  text->DrawSelection(context, GetWorkingDrawFlags(m_Workspace.GetSettings()));
  context.Restore();
}

template <TextKind kKind>
ToolInfo Row(const char* icon, unsigned name) {
  return {
      .id = kTools[int(kKind)],
      .make =
          [](ToolCanvas& canvas) { return std::make_unique<JOV_VektToolUI_Text>(canvas, kKind); },
      .cursor = kCursors[int(kKind)],
      .statusText = kKind == TextKind::kOnPath ? kTextHowToOnPath : kTextHowTo,
      .hintPage = 4,
      .button = 'bTxt',
      .place = int(kKind),
      .icon = icon,
      .nameText = name,
      .tipText = kKind == TextKind::kPlain ? kTextTip : 0u,
      .key = kKind == TextKind::kPlain ? 't' : '\0'};
}

const ToolRow s_tools{
    Row<TextKind::kPlain>("tool_text32", kTextName),
    Row<TextKind::kVertical>("tool_textvert32", kTextVerticalName),
    Row<TextKind::kOnPath>("tool_textpath32", kTextPathName),
    Row<TextKind::kArch>("tool_textarch32", kTextArchName),
};

}  // namespace
