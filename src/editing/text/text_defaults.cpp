/*
 * Keeps the style and look that new text gets, and adds text to the page where the user has shown
 * no exact place. Whoever asks for the style first has it brought up to date: a short record of
 * the selection is compared with the one kept from the last time, and the style is read anew where
 * they differ. Typing, pasting and dropping then share one path: find a place, add an empty text
 * there, insert the letters, and give them a colour that shows on what lies beneath. The functions
 * that add or fill a text count on an open UndoScope, which the entry points provide and commit
 * once letters have gone in.
 */
#include "editing/text/text_defaults.h"

#include "document/data.h"
#include "document/objects/seen.h"
#include "document/pages/page.h"
#include "document/text/arch_text.h"
#include "document/text/text_selection.h"
#include "document/text/vertical_text.h"
#include "editing/text/aligned_change.h"
#include "editing/text/ground.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "workspace/tools/tool.h"
#include "workspace/undo/undo_manager.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

namespace {

enum Texts : unsigned { kTextTyping = 4043 };

constexpr double kWord = 4;  // sizes of its first letter

// Tells a caret in one text from texts selected as wholes. Its negation is passed on when a style
// is read or set, so that every letter counts unless one text is being edited.
bool IsEditing(const JOV_VektSelection& selection) {
  return selection.HasTextCursor() && selection.GetCount() == 1;
}

/// What the view shows, in inches.
JOV_Rect<double> GetSight(const ToolCanvas& canvas) {
  const JOV_Rect<double> view = canvas.GetViewRect();
  return BoxBetween(canvas.ViewToDocument({view.left, view.top}),
                    canvas.ViewToDocument({view.right, view.bottom}));
}

/// What the first letters of a text cover.
JOV_Rect<double> GetFirstLetters(JOV_Point<double> point, double size) {
  // The point is on the baseline, with y growing downwards. At (2, 3) with size 1 the box goes
  // from (2, 2) to (3, 3.5) inches, and is then scaled to document units, as object bounds are.
  return JOV_Rect(point.x, point.y - size, point.x + size, point.y + size / 2) *
         kDocumentUnitsPerInch;
}

/// Behind what stands on its lines, so that no two texts are cut into one another. What lies all
/// under the first letters is the text's ground.
JOV_Point<double> PassOthers(const JOV_VektPage& page, JOV_Point<double> point, double size,
                             JOV_Point<double> extent) {
  constexpr double kInch = kDocumentUnitsPerInch;
  bool isTaken = true;
  // A step to the right can run into an object that was visited earlier, so the page is gone
  // through again until a whole pass moves nothing.
  while (std::exchange(isTaken, false))
    page.GetRoot().VisitTree([&](const JOV_VektObject& object) {
      const JOV_Rect<double> box = object.GetBounds();
      // Made anew for each object, since the point may have moved during this very pass.
      JOV_Rect<double> room = GetFirstLetters(point, size);
      // Containers other than texts are left out, and so is what holds the first letters entirely.
      // A text takes neither way out: it is an obstacle as a whole, even when its box surrounds
      // the point.
      if (!object.IsTextGroup() && (object.IsContainer() || box.Contains(room))) return;
      if (object.IsTextGroup()) room.left -= size / 4 * kInch;  // it may end at the point
      room.right = (point.x + extent.x) * kInch;
      room.bottom = (point.y + extent.y) * kInch;
      if (Intersect(box, room).IsEmpty()) return;
      // Half a size of space is more than the quarter added on the left above, so the same text
      // isn't met twice. With size 1 and a text that ends at 3, the point goes to 3.5 and its room
      // starts at 3.25. Only x changes, which the caller relies on to see whether anything was in
      // the way.
      point.x = box.right / kInch + size / 2;
      isTaken = true;
    });
  return point;
}

bool IsOnCard(const JOV_VektPage& page, JOV_Point<double> point, double size) {
  bool isOnCard = false;
  // Asks for one leaf that holds all of the first letters. Lying partly on it doesn't count.
  page.GetRoot().VisitLeaves([&, room = GetFirstLetters(point, size)](const JOV_VektObject& leaf) {
    isOnCard |= leaf.GetBounds().Contains(room);
  });
  return isOnCard;
}

bool TypeAsStep(Workspace& workspace, std::string_view typed, bool bReplace) {
  if (!workspace.GetCurrentPage()) return false;
  UndoScope step(workspace, kTextTyping);
  JOV_VektObjectGroupText* text = GetSelectedText(workspace);
  if (!text) {
    const JOV_VektTextStyle& style = GetTextDefaults(workspace).GetStyle();
    // This text isn't put on the page. It is laid out from the zero point, so the right and bottom
    // of its bounds tell how far the real one will reach, before a place is sought for that.
    JOV_VektObjectGroupText model;
    model.SetLineSpacing(style.lineSpacing);
    model.InsertText(typed, style);
    const JOV_Rect<double> box = model.GetBounds() / kDocumentUnitsPerInch;
    text = &AddText(workspace, TextKind::kPlain, GetTextOrigin(workspace, {box.right, box.bottom}));
    TypeInto(workspace, *text, typed);
    // Comes after typing, since there must be letters to compare with the ground.
    SetOffFromGround(workspace, *text);
  } else {
    // A selected text stays where it is and is changed within ChangeAligned. An empty one is typed
    // into even when replacing was asked for, as it has no letters to replace.
    ChangeAligned(workspace, {text}, [&] {
      if (bReplace && !text->GetGlyphs().empty()) return text->ReplaceText(typed);
      text->SetCursor(SIZE_MAX);
      TypeInto(workspace, *text, typed);
    });
  }
  // When no letters came of it, the step is left uncommitted and the caller gets false.
  return !text->GetGlyphs().empty() && step.Commit();
}

}  // namespace

TextDefaults::TextDefaults(Workspace& workspace)
    : m_Workspace(workspace),
      m_Subscription(workspace.Subscribe(Workspace::kObjects | Workspace::kSelection,
                                         [this](unsigned) { FollowWork(); })) {
  // The members are initialised in the order of their declaration, so the subscription comes last
  // and its callback finds the others ready. The direct call after this takes in what is selected
  // already.
  m_Style.font.SetDefaultSystemFont();
  FollowWork();
}

// An empty result stands for no text selected. Two such results are equal, so GetStyle then keeps
// what the user has chosen instead of reading it again.
TextDefaults::Source TextDefaults::FindSource() const {
  const JOV_VektSelection* selection = m_Workspace.GetSelection();
  if (!selection || CollectTexts(selection->GetObjects()).empty()) return {};
  Source source;
  const JOV_VektObjectGroupText* edited =
      IsEditing(*selection) ? GetTextOf(selection->GetAt(0)) : nullptr;
  // What was chosen for the next letters stays when the text only gets another colour.
  const bool isAtCaret = edited && !edited->HasSelection();
  if (isAtCaret) edited->CollectSelectionStyle(source.atCaret);
  // Each object adds its id and change number, so an edit from elsewhere, such as undo, makes the
  // source differ. At a caret the number is 0, and the style there is compared instead.
  for (const JOV_VektObject* object : selection->GetObjects())
    source.selection.insert(source.selection.end(),
                            {object->GetObjectId(), isAtCaret ? 0 : object->GetChangeNumber()});
  if (edited) {
    // Moving the caret or marking other letters counts as another source, even where the text
    // itself is unchanged.
    const auto [first, end] = edited->GetSelectionRange();
    source.selection.insert(source.selection.end(), {int64_t(first), int64_t(end)});
  }
  return source;
}

const JOV_VektTextStyle& TextDefaults::GetStyle() {
  Source source = FindSource();
  if (source == m_Source) return m_Style;
  // Up to the reading below, m_Style and m_bIsArched still describe the previous source. That is
  // why the font and the justification are put right first: when a text with a missing font is
  // deselected, nothing is read, and the last present font stays.
  m_Source = std::move(source);
  m_Style.mixed = 0;
  // New text isn't stored under the name of a font that its letters aren't from.
  if (m_Style.font.IsMissing())
    m_Style.font = m_PresentFont;
  else
    m_PresentFont = m_Style.font;
  // An arched text is centred by itself, and not because the user wants others so.
  if (m_bIsArched)
    m_Style.justify = m_LineJustify;
  else
    m_LineJustify = m_Style.justify;
  m_bIsArched = false;
  if (const JOV_VektSelection* selection = m_Workspace.GetSelection();
      !m_Source.selection.empty()) {
    CollectTextStyle(selection->GetObjects(), m_Style, !IsEditing(*selection));
    m_bIsArched = !CollectArchTexts(selection->GetObjects()).empty();
  }
  return m_Style;
}

void TextDefaults::FollowWork() {
  const JOV_VektSelection* selection = m_Workspace.GetSelection();
  if (!selection) return;
  std::optional<Work> common;
  for (const JOV_VektObjectGroupText* text : CollectTexts(selection->GetObjects())) {
    Work own;
    // An empty text is passed over, so adding one doesn't wipe out what was noted from the text
    // before it.
    if (text->GetCutDrawType(own.type) == Common::kNone) continue;  // nothing is typed yet
    text->GetTool(own.holder);
    if (common && *common != own) return;
    common = own;
  }
  if (!common) return;
  common->page = m_Workspace.GetCurrentPage()->GetPageId();
  // Kept by the document's serial, so that switching between open projects doesn't mix their ways
  // of working.
  m_mapWork[m_Workspace.GetCurrentData()->GetSerial()] = *common;
}

JOV_VektAppearance TextDefaults::GetLook() {
  JOV_VektAppearance look = m_Workspace.GetDefaultAppearance();
  const JOV_VektData& data = *m_Workspace.GetCurrentData();
  // For a document not met before, this adds an entry with page 0, which means that no text has
  // been noted there yet.
  const Work& work = m_mapWork[data.GetSerial()];
  look.cutDrawType = work.type;
  look.tool = work.holder;
  const auto followLetters = [&look](const JOV_VektPage& page) {
    std::vector<const JOV_VektAppearance*> letters;
    VisitSeen(page.GetRoot(), kCollectVisible, [&letters](const auto& seen) {
      if (seen.leaf.GetKind() == JOV_VektObject::kGlyph)
        letters.push_back(&seen.leaf.GetAppearance());
    });
    const auto isLikeLast = [&letters](const JOV_VektAppearance* letter) {
      return letter->cutDrawType == letters.back()->cutDrawType;
    };
    // A page without letters, or with both cut and drawn ones, leaves the look as it was.
    // Otherwise the last letter also decides the tool.
    if (letters.empty() || !std::ranges::all_of(letters, isLikeLast)) return;
    look.cutDrawType = letters.back()->cutDrawType;
    look.tool = letters.back()->tool;
  };
  // The back of a card is lettered as its front, also when the project was just opened.
  if (work.page == 0) followLetters(*data.GetPage(0));
  // Runs after the first page, so letters here outweigh it. In a project just opened, with a drawn
  // front and an empty back, the front sets drawing and the back leaves it so.
  if (work.page != data.GetCurrentPage()->GetPageId()) followLetters(*data.GetCurrentPage());
  return look;
}

bool TextDefaults::SetStyle(const JOV_VektTextStyle& style, unsigned values, unsigned undoName) {
  JOV_VektTextStyle next = GetStyle();
  const double sizeBefore = next.size;
  // Sent before the values are checked, so listeners hear of it even when they are refused, and a
  // field can go back to the value in force.
  m_Workspace.Notify(Workspace::kSettings | Workspace::kSelection);  // the caret's size, too
  if (!next.Take(style, values)) return false;
  if (const JOV_VektSelection* selection = m_Workspace.GetSelection();
      !m_Source.selection.empty()) {
    ToolCanvas* canvas = m_Workspace.GetCanvas();
    const auto isInSight = [&] {
      return canvas && GetSight(*canvas).Touches(selection->GetBoundsInUnits());
    };
    const bool wasInSight = isInSight();
    UndoScope step(m_Workspace, undoName);
    size_t count = 0;
    // All selected texts change within one ChangeAligned and one undo step. If no letter took the
    // values, the step isn't committed and m_Style stays as it was.
    ChangeAligned(m_Workspace, CollectTexts(selection->GetObjects()), [&] {
      count = SetTextStyle(selection->GetObjects(), next, values, !IsEditing(*selection));
    });
    if (count == 0) return false;
    step.Commit();
    // The change has altered the texts' change numbers. Without a new record the next GetStyle
    // would take them for another source and read over what is stored below.
    m_Source = FindSource();
    // It follows the size of a whole text.
    const JOV_VektObjectGroupText& text = *CollectTexts(selection->GetObjects()).front();
    if (values & next.kSize) next.lineSpacing = text.GetLineSpacing() * text.GetStretch().y;
    // New values can move a text out of view. Then the view is centred on it at the same zoom, but
    // a text that was out of sight before doesn't pull the view along.
    if (wasInSight && !isInSight()) canvas->ZoomAt(canvas->GetZoom(), selection->GetCenter());
  } else {
    // Line spacing grows in step with the size: from size 1 to 2, a spacing of 1.2 becomes 2.4.
    if (values & next.kSize) next.lineSpacing *= next.size / sizeBefore;
    if (ToolCanvas* canvas = m_Workspace.GetCanvas()) canvas->LetWrite();
  }
  m_Style = std::move(next);
  return true;
}

TextDefaults& GetTextDefaults(Workspace& workspace) { return workspace.Get<TextDefaults>(); }

JOV_VektObjectGroupText* GetSelectedText(Workspace& workspace) {
  const JOV_VektSelection* selection = workspace.GetSelection();
  return selection && selection->GetCount() == 1 ? GetTextOf(selection->GetAt(0)) : nullptr;
}

size_t TypeInto(Workspace& workspace, JOV_VektObjectGroupText& text, std::string_view typed) {
  // The look says how the letters are cut or drawn, the style how they are shaped. The result is
  // that of InsertText, where DropText takes 0 to mean that nothing went in.
  const JOV_VektAppearance look = GetTextDefaults(workspace).GetLook();
  return text.InsertText(typed, GetTextDefaults(workspace).GetStyle(), &look);
}

JOV_VektObjectGroupText& AddText(Workspace& workspace, TextKind kind, JOV_Point<double> origin) {
  TextDefaults& defaults = GetTextDefaults(workspace);
  std::unique_ptr<JOV_VektObjectGroupText> text;
  if (kind == TextKind::kArch) {
    text = std::make_unique<JOV_VektObjectGroupTextArch>(defaults.arch);
  } else if (kind == TextKind::kVertical) {
    text = std::make_unique<JOV_VektObjectGroupTextVertical>();
  } else {
    text = std::make_unique<JOV_VektObjectGroupText>();
    // Only plain text takes these two from the style. Arched text takes the default arch instead,
    // and vertical text neither.
    text->SetJustify(defaults.GetStyle().justify);
    text->SetLineSpacing(defaults.GetStyle().lineSpacing);
  }
  text->Move(origin.x, origin.y);
  return *AsText(workspace.AddObjectToPage(std::move(text)));
}

JOV_Point<double> GetTextOrigin(Workspace& workspace, JOV_Point<double> extent) {
  const JOV_VektPage& page = *workspace.GetCurrentPage();
  const double size = GetTextDefaults(workspace).GetStyle().size;
  const JOV_VektData& data = *workspace.GetCurrentData();
  const ToolCanvas* canvas = workspace.GetCanvas();
  const auto [width, height] = data.GetMatSizeOriented();
  JOV_Rect<double> sight(0, 0, width, height);
  if (canvas) sight = Intersect(sight, GetSight(*canvas));
  JOV_Point<double> origin = data.GetOrigin();
  // The last clicked place is of no use when it is scrolled out of view or off the mat, so the
  // canvas is asked for one.
  if (canvas && !sight.Contains(origin)) origin = canvas->GetPlacementPoint();
  // The origin is a baseline. Nearer to the top than one size, the letters would reach over the
  // edge of the mat.
  if (origin.y < size) origin.y += size;
  // Some words more will find room. Narrow lists get along with less, but not on a card: they would
  // go to its side.
  const double room = std::max(extent.x, size) + size / 2;
  // The wider demand is tried first. With size 1 and an extent of 2, room is 2.5, so the widths
  // are 4 and then 2.5.
  std::vector<double> widths{std::max(room, kWord * size)};
  if (extent.x > 0 && !IsOnCard(page, origin, size)) widths.push_back(room);
  // Where the text is larger than the mat, the outer limits win: x is at least 0 and the baseline
  // at least one size down, so the beginning stays on it.
  const auto keepOnMat = [&, width = width, height = height](JOV_Point<double> line, double depth) {
    return JOV_Point(std::min(line.x, std::max(width - room, 0.0)),
                     std::min(line.y, std::max(height - depth, size)));
  };
  // Where there is no room for all lines, it is the first one that gets clear of the others.
  for (const double depth : {extent.y + size / 2, size / 2})
    for (const double length : widths)
      for (const JOV_Point<double> start : {origin, {sight.left + size / 2, sight.top + size}}) {
        JOV_Point<double> line = keepOnMat(start, depth);
        do {
          const JOV_Point<double> end = PassOthers(page, line, size, {length, depth});
          // An untouched line is taken even if it runs past the view. One that was shifted must
          // fit, less the half size of margin: size 1, length 4 and an end at 5.5 need a view that
          // reaches to 9.
          if (end.x == line.x || end.x + length - size / 2 <= sight.right) return end;
          line.y += 1.5 * size;
        } while (line.y + depth <= sight.bottom);
      }
  // Every line was taken, so the text goes to the wanted place and may lie over others.
  return keepOnMat(origin, extent.y + size / 2);
}

bool PasteTextAsObject(Workspace& workspace, std::string_view text) {
  return TypeAsStep(workspace, text, true);
}

void DropText(Workspace& workspace, const std::string& text, JOV_Point<double> point) {
  if (!workspace.GetCurrentPage()) return;
  // What the current tool and the current run of typing have under way is ended before the new
  // step opens, so the drop is undone by itself.
  workspace.GetWindow().EndToolAction();
  workspace.GetUndoManager()->EndRun();
  UndoScope step(workspace, kTextTyping);
  // The drop point is to be the upper left corner, while a text is placed by its baseline: y 2
  // with size 0.5 gives 2.5.
  point.y += GetTextDefaults(workspace).GetStyle().size;
  JOV_VektObjectGroupText& added = AddText(workspace, TextKind::kPlain, point);
  if (TypeInto(workspace, added, text) == 0) return;
  SetOffFromGround(workspace, added);
  step.Commit();
}

void InsertGlyph(Workspace& workspace, const std::string& character) {
  ToolCanvas* canvas = workspace.GetCanvas();
  // An active text tool gets the character as if it were typed, so it goes in at the caret.
  // Otherwise it is added in a step of its own.
  if (canvas && workspace.GetCurrentPage() && IsTextTool(canvas->GetBaseToolType()))
    canvas->GetToolObject(canvas->GetBaseToolType())->OnText(character);
  else
    TypeAsStep(workspace, character, false);
}
