#pragma once

#include <map>

#include "document/appearance/appearance.h"
#include "document/fonts/font_list.h"
#include "document/text/text_style.h"
#include "foundation/point.h"
#include "workspace/subscription.h"

class JOV_VektObjectGroupText;
class Workspace;

/// What the text typed next will be like. It follows the selected texts and the caret, and keeps
/// what the user chooses until they change.
class TextDefaults {
 public:
  explicit TextDefaults(Workspace& workspace);

  const JOV_VektTextStyle& GetStyle();
  /// That of new objects, but cut or drawn as the text that was selected last in this project. If
  /// that wasn't on this page, it is as the letters here, unless some are cut and others drawn.
  JOV_VektAppearance GetLook();
  /// Takes some of a style's values and, in one undo step, gives them to the selected texts, in
  /// groups too: to what is selected in the text being edited, or else to every letter. False when
  /// they are refused.
  bool SetStyle(const JOV_VektTextStyle& style, unsigned values, unsigned undoName);

  TextArch arch;
  int64_t newText = 0;        // the one that is typed for the first time, until it is left
  bool isNewAtClick = false;  // the user has shown its place

 private:
  struct Work {
    CutDrawType type = CutDrawType::kCut;
    int holder = 0;
    int64_t page = 0;

    bool operator==(const Work&) const = default;
  };
  /// Of the selected text, also when that is changed. Several that differ have no say.
  void FollowWork();
  /// What the style is taken from. It is taken anew once this is another one.
  struct Source {
    std::vector<int64_t> selection;
    JOV_VektTextStyle atCaret;  // while nothing is marked in the edited text

    bool operator==(const Source& other) const {
      return selection == other.selection && atCaret.Compare(other.atCaret) == 0;
    }
  };
  Source FindSource() const;

  Workspace& m_Workspace;
  JOV_VektTextStyle m_Style;
  JOV_VektFontRef m_PresentFont;                   // the last one that this machine has
  bool m_bIsArched = false;                        // the text that the style is of
  TextJustify m_LineJustify = TextJustify::kLeft;  // the last one of a text that isn't
  Source m_Source;
  std::map<int64_t, Work> m_mapWork;  // by document
  const Subscription m_Subscription;
};

TextDefaults& GetTextDefaults(Workspace& workspace);

/// The only selected text, on a path too; else null.
JOV_VektObjectGroupText* GetSelectedText(Workspace& workspace);

/// Within the caller's UndoScope: types into a text in the style and look for new text. What is to
/// be seen on any ground is typed within ChangeAligned.
size_t TypeInto(Workspace& workspace, JOV_VektObjectGroupText& text, std::string_view typed);
/// Within the caller's UndoScope: puts an empty text on the page, at a point in inches, and selects
/// it. Not for texts on a path.
JOV_VektObjectGroupText& AddText(Workspace& workspace, TextKind kind, JOV_Point<double> origin);
/// Where a text starts for which the user has shown no place: behind the others, on the line that
/// was clicked last, on one below, or else from the top of what is in sight. The extent is how far
/// it reaches from there to the right and down, in inches, where that is known.
JOV_Point<double> GetTextOrigin(Workspace& workspace, JOV_Point<double> extent = {});

/// In one undo step: the selected text becomes this one, or else a new text is made of it.
bool PasteTextAsObject(Workspace& workspace, std::string_view text);
/// In one undo step: a new text that begins below and right of a point, in inches.
void DropText(Workspace& workspace, const std::string& text, JOV_Point<double> point);
/// At the caret, or else at the end of the selected text or as a new one.
void InsertGlyph(Workspace& workspace, const std::string& character);
