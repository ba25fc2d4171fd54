#pragma once

#include <map>

#include "document/objects/group.h"
#include "document/text/glyph.h"

/// A text in lines: its children are its glyphs, in reading order.
///
/// In the text's own coordinates the first baseline starts at the origin. After every change all
/// glyphs are laid out afresh and only those move whose place has changed, so the result never
/// depends on the way there. The other kinds of text differ in GetPens alone.
///
/// A reader makes the text with its settings, adds the glyphs with AddChild where the file has
/// them, and calls AdoptLayout.
class JOV_VektObjectGroupText : public JOV_VektObjectGroup {
 public:
  using Glyphs = std::vector<JOV_VektObjectGlyph*>;
  using Caret = JOV_VektObjectHiliteBox::Edge;

  JOV_VektObjectGroupText() : JOV_VektObjectGroupText(TextKind::kPlain) {}

  TextKind GetTextKind() const { return m_nTextKind; }
  /// The indices of the cursor and the selection count these.
  Glyphs GetGlyphs() const;
  JOV_String GetText() const;

  // The lines.

  TextJustify GetJustify() const { return m_nJustify; }
  void SetJustify(TextJustify value);
  double GetLineSpacing() const { return m_dLineSpacing; }
  bool SetLineSpacing(double inches);
  const JOV_VektTextJustifySettings& GetJustifySettings() const { return m_JustifySettings; }
  /// False for a width that is not above 0.
  bool SetJustifySettings(const JOV_VektTextJustifySettings& settings);
  /// Before it is justified, in inches.
  double GetLongestLineWidth() const;

  void Relayout();
  /// Takes the glyphs to stand where they belong: none moves now, and later only as far as an edit
  /// moves it.
  void AdoptLayout() { LayOut(false); }

  // The letters.

  /// How long a length of the text's own is on the page, along its lines and across them: 1 until
  /// the text is resized.
  JOV_Point<double> GetStretch() const;
  /// Gives all glyphs, or the selected ones, some of a style's values, and the text those that are
  /// its own. False when a value is refused or the font can't be read.
  bool ApplyStyle(const JOV_VektTextStyle& style, unsigned values, bool bAll = true);
  using JOV_VektObject::ApplyStyle;
  bool SetFont(const JOV_VektFontRef& font, bool bAll = true);
  bool SetFontSize(double inches, bool bAll = true) {
    return ApplyStyle({.size = inches}, JOV_VektTextStyle::kSize, bAll);
  }
  /// Sets the glyphs whose font has one of the names in the font given for it.
  void ApplyFontTable(const std::map<JOV_String, JOV_VektFontRef>& table);
  /// Of the selected glyphs, or else of the one before the cursor, in its line.
  void CollectSelectionStyle(JOV_VektTextStyle& style) const;

  // Editing. An index is the place before that glyph; points are on the page, in document units.

  /// Types a text in place of the selection and answers the number of characters. They look like
  /// their neighbour; the first ones of a text have the fill and stroke of `look`, and are cut as
  /// the letters were that it had before, or else as `look` says.
  size_t InsertText(std::string_view text, const JOV_VektTextStyle& style,
                    const JOV_VektAppearance* look = nullptr);
  /// The selection, or else one glyph. Answers their number.
  size_t DeleteText(bool bBackward);
  /// Makes it another text, such as a corrected list: a line that was there keeps its look, and in
  /// any other each place has that of the glyph which stood there.
  void ReplaceText(std::string_view text);

  size_t GetCursor() const;
  /// Ascending; both are the cursor when nothing is selected.
  std::pair<size_t, size_t> GetSelectionRange() const;
  /// The cursor, or where the selection starts.
  bool IsBehindSpace() const;
  bool HasSelection() const { return GetSelectionRange().first != GetSelectionRange().second; }
  JOV_String GetSelectedText() const;
  void SetSelectionRange(size_t anchor, size_t cursor);
  void SelectAll() { SetSelectionRange(0, SIZE_MAX); }
  /// To extend is to leave the selection's other end where it is.
  void SetCursor(size_t index, bool bExtend = false);
  enum class Way { kLeft, kRight, kUp, kDown, kWordLeft, kWordRight, kLineStart, kLineEnd };
  void MoveCursor(Way way, bool bExtend = false);

  /// Null when the point is in no glyph's cell.
  JOV_VektObjectGlyph* FindGlyphAt(JOV_Point<double> point) const;
  /// At the nearer edge of the glyph under the point, or at the nearest place there is.
  void PlaceCursorAt(JOV_Point<double> point, bool bExtend = false);
  /// An empty text has a caret as high as the size given, in inches.
  Caret GetCaret(double emptySize = 1) const;
  /// The selected glyphs on their highlights, over what is drawn of the page.
  void DrawSelection(JOV_GfxContext2d& context, unsigned flags) const;

  std::unique_ptr<JOV_VektObject> CreateInstance() const override {
    return std::make_unique<JOV_VektObjectGroupText>();
  }

 protected:
  explicit JOV_VektObjectGroupText(TextKind kind)
      : JOV_VektObjectGroup(kText),
        m_nTextKind(kind),
        m_nJustify(kind == TextKind::kArch ? TextJustify::kCenter : TextJustify::kLeft) {}

  /// For each glyph the transform from its pen on the baseline to the text, and one more for a
  /// glyph that would follow.
  virtual std::vector<Matrix3x3> GetPens(const Glyphs& glyphs) const;
  /// Where the pens stand on one straight baseline, in document units; again with one more.
  static std::vector<double> GetAdvances(std::span<JOV_VektObjectGlyph* const> glyphs);
  /// Lifts a glyph by its vertical offset.
  static Matrix3x3 GetLift(const JOV_VektObjectGlyph& glyph);

  void CopyMembersFrom(const JOV_VektObject& source) override;

 private:
  void LayOut(bool bMove);
  /// Puts glyphs in the place of a range, and the cursor behind them.
  void Replace(const Glyphs& glyphs, size_t first, size_t end,
               std::vector<std::unique_ptr<JOV_VektObjectGlyph>> added);
  std::unique_ptr<JOV_VektObjectGlyph> MakeGlyph(std::string_view character,
                                                 const JOV_VektTextStyle& style,
                                                 const JOV_VektObject* neighbour) const;
  /// Of a glyph to the one before it, if there are such.
  void UpdateKerning(const Glyphs& glyphs, size_t index);
  /// Before they get their place.
  void KernNewOutlines(const Glyphs& glyphs);
  Caret GetCaretAt(const Glyphs& glyphs, size_t index) const;
  size_t FindTarget(const Glyphs& glyphs, Way way) const;

  TextKind m_nTextKind;
  TextJustify m_nJustify;
  double m_dLineSpacing = 0;
  JOV_VektTextJustifySettings m_JustifySettings;
  size_t m_nAnchor = 0;
  size_t m_nCursor = 0;
  std::shared_ptr<const JOV_VektObject> m_pFormerLetter;  // of a text that has lost them all
};

/// Null for any other object.
inline const JOV_VektObjectGroupText* AsText(const JOV_VektObject* object) {
  return object && object->IsTextGroup() ? static_cast<const JOV_VektObjectGroupText*>(object)
                                         : nullptr;
}
inline JOV_VektObjectGroupText* AsText(JOV_VektObject* object) {
  return const_cast<JOV_VektObjectGroupText*>(AsText(static_cast<const JOV_VektObject*>(object)));
}
