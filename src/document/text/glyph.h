#pragma once

#include "document/objects/object.h"
#include "document/text/hilite_box.h"
#include "document/text/text_style.h"

/// One character of a text, with its outline, its font and its settings.
///
/// The untransformed outline is the font's, `em` units to the em, with the top left corner of the
/// cell at the origin. Size, width, fit, turn and place are all in the transform, which the text
/// works out afresh at every change. The font is needed only to build the outline: a glyph whose
/// font is missing can be moved, sized and cut like any other.
class JOV_VektObjectGlyph : public JOV_VektObject {
 public:
  /// What project files keep of a glyph beside outline, transform and font, under their names.
  /// Lengths are inches at the glyph's size, but for those in units of `em`.
  struct Record {
    JOV_String character;  // "\n" ends a line; accents and joined emoji are several code points
    TextKind glyph_type = TextKind::kPlain;
    int64_t line = 1;
    double ascent = 1, descent = 0, leading = 0;
    double left_bearing = 0, right_bearing = 0;  // parts of the em
    double advance_width = 0;                    // with tracking and fit
    double kerning = 0;                          // to the glyph before, a part of the em
    double font_size = 1, font_tracking = 1, font_voffset = 0, font_width = 1;
    double font_rotate = 0, font_skew = 0;
    double em = 96;
    double em_xmin = 0, em_xmax = 0, em_ymin = 0, em_ymax = 0;  // the outline's box
    GlyphFixMode fixsm = GlyphFixMode::kNone;
    double fixsx = 1, fixsy = 1;

    /// By how much a fitted letter reaches further up in its column, where the next ones make room.
    double GetGrowth() const;
    /// By the letter's own angles.
    Matrix3x3 GetTurn(JOV_Point<double> pivot) const;
  };

  JOV_VektObjectGlyph() : JOV_VektObject(kGlyph) {}

  /// Makes it a character of SplitCharacters. False, changing nothing, when the style isn't valid
  /// or the font can't be read.
  bool BuildOutline(std::string_view character, const JOV_VektTextStyle& style);

  const Record& GetRecord() const { return m_Record; }
  /// For readers; the outline stays as it is. Values that no glyph can have become the defaults.
  void SetRecord(Record record, const JOV_VektFontRef& font);

  const JOV_String& GetCharacter() const { return m_Record.character; }
  bool IsLineBreak() const { return m_Record.character.Std() == "\n"; }
  const JOV_VektFontRef& GetFont() const { return m_fontRef; }
  double GetLineHeight() const { return m_Record.ascent + m_Record.descent + m_Record.leading; }
  /// With alignment and line spacing of the text that it is in.
  JOV_VektTextStyle GetTextStyle() const;
  bool HasSameOutline(const JOV_VektObjectGlyph& other) const;
  /// Its text has given the present outline a place.
  bool IsPlaced() const { return m_bPlaced; }

  JOV_VektObjectHiliteBox GetHiliteBox() const;
  /// The caret before or after the glyph, on the page.
  JOV_VektObjectHiliteBox::Edge GetCursorLine(bool bLeading) const;
  /// -1 or 1 for a point of the page in the cell's first or second half, 0 beside it.
  int HitSide(JOV_Point<double> point) const;
  /// Adds the cell to the context's path.
  void AddCell(JOV_GfxContext2d& context) const;
  /// Marks the cell, under the glyph.
  void DrawHighlight(JOV_GfxContext2d& context) const;

  /// The outline's box before it is turned, in document units from the pen on the baseline.
  JOV_Rect<double> GetInkBox() const;

  /// Around all that is painted of it.
  JOV_Rect<double> GetDrawnBounds() const;

  bool HasFill() const override { return !m_fontRef.IsSingleLine() && JOV_VektObject::HasFill(); }
  bool Draw(JOV_GfxContext2d& context, unsigned flags, const JOV_Color* fill = nullptr,
            const JOV_Color* stroke = nullptr) const override;
  std::unique_ptr<JOV_VektObject> CreateInstance() const override {
    return std::make_unique<JOV_VektObjectGlyph>();
  }

 protected:
  void CopyMembersFrom(const JOV_VektObject& source) override;

 private:
  friend class JOV_VektObjectGroupText;

  /// The record's metrics as parts of the em, from which they are worked out for every size.
  struct Natural {
    double ascent = 1, descent = 0, leading = 0, advance = 0;
  };

  /// Takes over some of a style's values. Another font builds the outline anew, and its own one
  /// does where it was missing when the letter was typed.
  bool TakeStyle(const JOV_VektTextStyle& style, unsigned values);
  bool IsStandIn() const;
  /// The outline looks as the font has it.
  bool IsDrawnIn(const JOV_VektFontRef& font) const;
  void StoreFont(const JOV_VektFontRef& font);
  void StoreStyle(const JOV_VektTextStyle& style);
  /// Gives it the look of a neighbour, as far as its font allows.
  void TakeLookOf(const JOV_VektObject& other);
  /// From the untransformed outline to the pen on the baseline.
  Matrix3x3 GetShapeMatrix() const;
  /// Puts the pen where a transform in the text's coordinates says. Without `bMove` the glyph is
  /// taken to stand there already.
  void Place(const Matrix3x3& pen, bool bMove);

  Record m_Record;
  Natural m_Natural;
  JOV_VektFontRef m_fontRef;
  Matrix3x3 m_mCell;    // from the pen to the text
  Matrix3x3 m_mLayout;  // the transform that the text gave it last
  bool m_bPlaced = false;
};

/// Null for any other object.
inline const JOV_VektObjectGlyph* AsGlyph(const JOV_VektObject* object) {
  return object && object->GetKind() == JOV_VektObject::kGlyph
             ? static_cast<const JOV_VektObjectGlyph*>(object)
             : nullptr;
}
inline JOV_VektObjectGlyph* AsGlyph(JOV_VektObject* object) {
  return const_cast<JOV_VektObjectGlyph*>(AsGlyph(static_cast<const JOV_VektObject*>(object)));
}
