/*
 * Shows the style for text in the properties pane and turns each edit into one change of it. The
 * pane holds no style of its own: its fields are filled from the text defaults, and edits go back
 * there, to reach the selected texts or the text typed next. Where selected letters differ, the
 * control is left blank or unchecked. The font list is filled a little after the pane opens, and
 * until then it holds no more than the font in use.
 */
#include "document/pages/selection.h"
#include "document/text/text_selection.h"
#include "editing/text/font_commands.h"
#include "editing/text/text_defaults.h"
#include "editing/text/text_dialogs.h"
#include "foundation/localized_text.h"
#include "graphics/installed_fonts.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/section_table.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

namespace {

enum Texts : unsigned {
  kTextAllFonts = 1143,
  kTextFavorites = 1144,
  kTextFontsInUse = 1145,
  kTextOneAngle = 1171,
  kTextSeparateSkew = 1172,
  kTextAddFavorite = 2123,
  kTextSize = 4069,
  kTextWidth = 4070,
  kTextSpacing = 4071,
  kTextOffset = 4072,
  kTextRotation = 4074,
  kTextSkew = 4075,
  kTextStyle = 4076,
  kTextItalic = 4077,
  kTextTitle = 104003,
  kTextRemoveFavorite = 104004,
  kTextMissingFont = 104005,
};

using Style = JOV_VektTextStyle;
// In the order of the TextJustify values, as the index found here is cast to one. m_Justify has
// the same order.
constexpr long kJustifyIds[] = {'bJsl', 'bJsc', 'bJsr', 'bJsf'};
constexpr double kSmallestSize = 0.05;

/// The font and the settings of the selected texts, and of the text typed next.
class JOV_VektPropertiesSectionUI4Text : public WorkspacePane {
 public:
  // Scrolling and zooming change nothing shown here, so they don't cause a refresh.
  explicit JOV_VektPropertiesSectionUI4Text(Workspace& workspace)
      : WorkspacePane(workspace, Workspace::kEverything & ~Workspace::kView) {}

 private:
  void InitControls() override;
  void UpdateControls() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override;
  void OnTimer(long id) override;

  void UpdateFonts(const Style& style);
  /// It may be bold or italic by itself, whatever the style says. Nothing while that isn't known.
  installed_fonts::Font GetOwnFont(const Style& style) const;
  /// After a click on bold or italic. A font that is so by itself gives way to its plain relative.
  void ApplyFace(Style style, Style::Value value);
  void SetStyle(const Style& style, unsigned values, unsigned undoName) {
    GetTextDefaults(GetWorkspace()).SetStyle(style, values, undoName);
  }

  JOV_ControlDropList m_View{this, 'mTvw'};
  JOV_ControlDropList m_Fonts{this, 'mTfn'};
  JOV_ControlButtonSticky m_Favorite{this, 'bTfv'};
  JOV_ControlButtonSticky m_Bold{this, 'bTbl'};
  JOV_ControlButtonSticky m_Italic{this, 'bTit'};
  JOV_ControlButtonSticky m_Justify[4]{
      {this, 'bJsl'}, {this, 'bJsc'}, {this, 'bJsr'}, {this, 'bJsf'}};
  JOV_ControlButton m_JustifySettings{this, 'bJsS'};
  JOV_ControlDropList m_SizeMode{this, 'mTfz'};
  LengthField m_Size{this, 'eTsz'};
  JOV_ControlEditBoxMeasure m_Width{this, 'eTwd'};
  JOV_ControlEditBoxMeasure m_Tracking{this, 'eTtk'};
  LengthField m_Leading{this, 'eLed'};
  LengthField m_VOffset{this, 'eTvo'};
  JOV_ControlDropList m_RotateMode{this, 'eTro'};
  JOV_ControlStaticText m_RotateLabel{this, 'sTra'};
  JOV_ControlEditBox m_Rotate{this, 'eTra'};
  JOV_ControlStaticText m_SkewLabel{this, 'sTrs'};
  JOV_ControlEditBox m_Skew{this, 'eTrs'};

  // The fonts by row. Drawing a row and choosing one both use the index, so this changes together
  // with the content of m_Fonts.
  JOV_FontList::Fonts m_vListed;
  JOV_VektFontSampleList m_Samples;
  // Set by the timer. While it is false, neither the list is filled nor an installed font looked
  // up.
  bool m_bListsFonts = false;
  // Whether the rows were built with samples, so that a change of the setting has them built
  // again.
  bool m_bShowsSamples = false;
};

void JOV_VektPropertiesSectionUI4Text::InitControls() {
  for (const unsigned text : {kTextAllFonts, kTextFavorites, kTextFontsInUse})
    m_View.AddStringById(text);
  for (const unsigned text : {kTextOneAngle, kTextSeparateSkew}) m_RotateMode.AddStringById(text);
  m_Fonts.EnableCustomDraw(
      [this](const QV_DRAWITEM& item) { m_Samples.DrawRow(item, m_vListed[size_t(item.nItem)]); },
      m_Samples.kRowWidth, m_Samples.kRowHeight);
  for (JOV_ControlEditBoxMeasure* field : {&m_Width, &m_Tracking}) {
    // Both fields show percent, while the style holds fractions. The width can be stepped down to
    // 5, but tracking may go below zero to draw letters together.
    field->SetUnit(JOV_ControlEditBoxMeasure::kPercent, false);
    field->AttachSpinner(field == &m_Width ? 5 : -99999, 99999, 5);
  }
  for (JOV_ControlEditBox* field : {&m_Rotate, &m_Skew}) {
    field->SetFilter(JOV_ControlEditBox::kSignedDecimal);
    field->AttachSpinner(-360, 360, 10);
  }
  // Thousands of fonts must not hold up the window that this opens with.
  StartTimer('font', 20);
}

void JOV_VektPropertiesSectionUI4Text::OnTimer(long id) {
  // While the pane is hidden it just looks again every 200 ms, so the fonts aren't loaded for a
  // section that nobody has open.
  if (!IsVisible()) return StartTimer(id, 200);
  KillTimer(id);
  m_bListsFonts = true;
  UpdateControls();
}

// Looking for it takes as long as filling the list.
installed_fonts::Font JOV_VektPropertiesSectionUI4Text::GetOwnFont(const Style& style) const {
  const JOV_VektFontRef& font = style.font;
  const bool isInstalled = font.GetSource() == JOV_VektFontRef::kSystem && !font.IsMissing();
  // An empty Font is also the answer for a font that isn't a system font, is missing, or differs
  // among the selected letters. The bold and italic buttons then go by the style alone.
  if (!m_bListsFonts || !isInstalled || style.IsMixed(Style::kFont)) return {};
  return installed_fonts::Find(font.GetName()).value_or(installed_fonts::Font{});
}

void JOV_VektPropertiesSectionUI4Text::ApplyFace(Style style, Style::Value value) {
  const installed_fonts::Font own = GetOwnFont(style);
  // The click has already switched the button, so its state is the one wanted.
  const bool bold = m_Bold.GetCheck(), italic = m_Italic.GetCheck();
  unsigned values = value;
  style.font.SetBold(bold);
  style.font.SetItalic(italic);
  // Clearing a flag can't make a font lighter that is bold by itself, so another font of the
  // family is looked for. When Bold is switched off for a bold italic one, this asks for italic
  // without bold. The test looks just at the button that was clicked.
  if (value == Style::kBold ? own.IsBold() && !bold : own.italic && !italic) {
    style.font = JOV_VektFontRef(installed_fonts::FindRelative(own, bold, italic));
    // The new font brings its own flags, so all three values are applied together. With the font
    // alone, letters could keep a bold or italic flag that was meant for the old one.
    values = Style::kFont | Style::kBold | Style::kItalic;
  }
  SetStyle(style, values, value == Style::kBold ? kTextStyle : kTextItalic);
}

void JOV_VektPropertiesSectionUI4Text::UpdateFonts(const Style& style) {
  Workspace& workspace = GetWorkspace();
  const bool isMixed = style.IsMixed(Style::kFont);
  JOV_FontList::Fonts fonts;
  // The kind is the row in the view list, so the rows must stay in the order of
  // JOV_FontList::Kind.
  if (m_bListsFonts) fonts = GetFonts(workspace, JOV_FontList::Kind(m_View.GetCurSel()));
  // The font that is in use is shown even where the list hasn't got it.
  const auto isShown = [&](const JOV_VektFontRef& font) { return font.IsSameFont(style.font); };
  // Put at the top, so that there is a row to select below. When the letters have several fonts,
  // none is added.
  if (!isMixed && std::ranges::none_of(fonts, isShown)) fonts.insert(fonts.begin(), style.font);

  const bool showsSamples = workspace.GetSettings().show_font_menu_sample;
  // The exchange stands first so that it runs in any case and the new setting is noted. The rows
  // are rebuilt just when the setting or the fonts have changed, since this pane refreshes often
  // and the list can be long.
  if (std::exchange(m_bShowsSamples, showsSamples) != showsSamples || fonts != m_vListed) {
    m_Fonts.ResetContent();
    m_vListed = std::move(fonts);
    for (const JOV_VektFontRef& font : m_vListed) {
      JOV_String name = font.GetName();
      if (font.IsMissing()) name.AppendString(JOV_String(kTextMissingFont));
      // A missing font is marked in its name and gets no sample, as there is nothing to draw it
      // with.
      m_Fonts.AddString(name, showsSamples && !font.IsMissing());
    }
  }
  // Found for sure when the font isn't mixed: it was in the list or has been inserted. -1 leaves
  // no row selected.
  m_Fonts.SetCurSel(isMixed ? -1 : std::ranges::find_if(m_vListed, isShown) - m_vListed.begin());

  const bool isFavorite = !isMixed && IsFavoriteFont(workspace, style.font);
  m_Favorite.Enable(!isMixed);
  m_Favorite.SetCheck(isFavorite);
  m_Favorite.SetToolTip(JOV_String(isFavorite ? kTextRemoveFavorite : kTextAddFavorite));
}

void JOV_VektPropertiesSectionUI4Text::UpdateControls() {
  const Style& style = GetTextDefaults(GetWorkspace()).GetStyle();
  const JOV_VektData* data = GetWorkspace().GetCurrentData();
  const DocumentUnits units = data ? data->GetUnits() : DocumentUnits::kInch;
  UpdateFonts(style);
  const installed_fonts::Font own = GetOwnFont(style);
  // A font that is bold by itself has the button down whatever the style says. The style's own
  // flag counts only where all letters share it.
  m_Bold.SetCheck(own.IsBold() || (style.font.IsBold() && !style.IsMixed(Style::kBold)));
  m_Italic.SetCheck(own.italic || (style.font.IsItalic() && !style.IsMixed(Style::kItalic)));
  // There is no other face to be had for a missing font. With mixed fonts the buttons stay on, as
  // some of the letters may take the change.
  for (JOV_ControlButtonSticky* face : {&m_Bold, &m_Italic})
    face->Enable(style.IsMixed(Style::kFont) || !style.font.IsMissing());
  const JOV_VektSelection* selection = GetWorkspace().GetSelection();
  // Along a path a text begins where it was put.
  const bool bAligns = !selection || CollectTexts(selection->GetObjects()).empty() ||
                       !CollectPlainTexts(selection->GetObjects()).empty() ||
                       !CollectArchTexts(selection->GetObjects()).empty();
  for (int i = 0; i < 4; ++i) {
    m_Justify[i].Enable(bAligns);
    // The place in m_Justify is compared with the value of TextJustify, so those two orders must
    // agree.
    m_Justify[i].SetCheck(bAligns && int(style.justify) == i && !style.IsMixed(Style::kJustify));
  }
  // Shown while full justification is the common choice, but usable only with a selected plain
  // text that has it, since the dialog edits texts and not the defaults.
  m_JustifySettings.Show(m_Justify[3].GetCheck());
  // Without a text selected the buttons are for the one typed next.
  m_JustifySettings.Enable(
      data && std::ranges::count(CollectPlainTexts(GetWorkspace().GetSelection()->GetObjects()),
                                 TextJustify::kFull, &JOV_VektObjectGroupText::GetJustify) > 0);
  m_SizeMode.SetCurSel(style.IsMixed(Style::kFixMode) ? -1 : int(style.fixMode));
  m_RotateMode.SetCurSel(style.IsMixed(Style::kRotateType) ? -1 : style.separateSkew);
  // Goes by the row just selected. With mixed values that is -1, so the skew field is hidden and
  // the other is labelled as a rotation.
  const bool skews = m_RotateMode.GetCurSel() == 1;
  m_RotateLabel.SetText(TranslateFormWords(skews ? "Slant (°)" : "Rotation (°)"));
  m_SkewLabel.Show(skews);
  m_Skew.Show(skews);

  // Sets the units and the lowest step before the numbers go in. Leading and offset may be
  // negative, so their limit is far below zero.
  m_Size.SetUnits(units, kSmallestSize);
  m_Leading.SetUnits(units, -1000);
  m_VOffset.SetUnits(units, -1000);
  const double perInch = GetUnitsPerInch(units);
  // Takes a number already in the field's unit, and leaves the field empty where the letters
  // differ. A size of 0.5 inches in millimetres is passed as 12.7, a width of 1.5 as 150.
  const auto show = [&](JOV_ControlEditBox& field, Style::Value value, double number) {
    if (style.IsMixed(value))
      field.JOV_ControlEditBox::SetText({});
    else
      field.SetDouble(number, 2);
  };
  show(m_Size, Style::kSize, style.size * perInch);
  show(m_Width, Style::kWidth, style.width * 100);
  show(m_Tracking, Style::kTracking, style.tracking * 100);
  show(m_Leading, Style::kLineSpacing, style.lineSpacing * perInch);
  show(m_VOffset, Style::kVOffset, style.vOffset * perInch);
  show(m_Rotate, Style::kRotate, style.rotate);
  show(m_Skew, Style::kSkew, style.skew);
}

bool JOV_VektPropertiesSectionUI4Text::OnCommand(long id) {
  Workspace& workspace = GetWorkspace();
  // A copy, because the defaults return a reference to a style that changes as the texts do. The
  // cases alter one value and name it to SetStyle, which leaves the others alone.
  Style style = GetTextDefaults(workspace).GetStyle();
  switch (id) {
    case 'mTvw':
      // Another view just lists other fonts. The style stays, and its font is added if that view
      // lacks it.
      UpdateFonts(style);
      return true;
    case 'mTfn':
      ApplyFont(workspace, m_vListed[size_t(m_Fonts.GetCurSel())]);
      break;
    case 'bTfv':
      SetFavoriteFont(workspace, style.font, m_Favorite.GetCheck());
      break;
    case 'bTrf':
      ReloadFonts(workspace);
      break;
    case 'bFld':
      workspace.Run('mTlf');
      break;
    case 'bTbl':
      ApplyFace(style, Style::kBold);
      break;
    case 'bTit':
      ApplyFace(style, Style::kItalic);
      break;
    case 'bJsl':
    case 'bJsc':
    case 'bJsr':
    case 'bJsf':
      // The place of the id is the value: 'bJsr' is at 2, so the third kind of justification is
      // set.
      style.justify = TextJustify(std::ranges::find(kJustifyIds, id) - kJustifyIds);
      SetStyle(style, Style::kJustify, kTextStyle);
      break;
    case 'bJsS':
      // Has to come before the dialog is made, as that opens its undo step at once. What a tool
      // has under way would otherwise fall into that step.
      workspace.GetWindow().EndToolAction();
      JOV_VektTextJustificationDialog(workspace).Run(workspace.GetOwner());
      break;
    case 'mTfz':
      style.fixMode = GlyphFixMode(m_SizeMode.GetCurSel());
      SetStyle(style, Style::kFixMode, kTextSize);
      break;
    case 'eTro':
      // Stored as yes or no, where row 1 stands for a separate skew. The angles themselves aren't
      // touched.
      style.separateSkew = m_RotateMode.GetCurSel() == 1;
      SetStyle(style, Style::kRotateType, kTextRotation);
      break;
    default:
      return false;
  }
  return true;
}

void JOV_VektPropertiesSectionUI4Text::OnEditEnd(long id) {
  // A copy for the fields to write into. Only the value named in each call is taken from it, which
  // is why a style with a single member set will do for size, width and tracking.
  Style style = GetTextDefaults(GetWorkspace()).GetStyle();
  double percent = 0;
  // A size below the smallest is raised to it: 0.01 inches becomes 0.05. Percentages are divided
  // by 100, so 150 is stored as 1.5. Text that is no number falls through to the last branch,
  // which puts the current values back into the fields.
  if (id == 'eTsz' && m_Size.GetInches(style.size))
    SetStyle({.size = std::max(style.size, kSmallestSize)}, Style::kSize, kTextSize);
  else if (id == 'eTwd' && m_Width.GetDoubleChecked(percent))
    SetStyle({.width = percent / 100}, Style::kWidth, kTextWidth);
  else if (id == 'eTtk' && m_Tracking.GetDoubleChecked(percent))
    SetStyle({.tracking = percent / 100}, Style::kTracking, kTextSpacing);
  else if (id == 'eLed' && m_Leading.GetInches(style.lineSpacing))
    SetStyle(style, Style::kLineSpacing, kTextSpacing);
  else if (id == 'eTvo' && m_VOffset.GetInches(style.vOffset))
    SetStyle(style, Style::kVOffset, kTextOffset);
  else if (id == 'eTra' && m_Rotate.GetDoubleChecked(style.rotate))
    SetStyle(style, Style::kRotate, kTextRotation);
  else if (id == 'eTrs' && m_Skew.GetDoubleChecked(style.skew))
    SetStyle(style, Style::kSkew, kTextSkew);
  else
    UpdateControls();
}

// Ties the section's type, icon, title and form to the class that serves them. The form must have
// controls with the ids used above.
const SectionRow kRow({.type = SectionType::kText,
                       .icon = "prop_text",
                       .title = kTextTitle,
                       .form = "JOVNS_VektPropTextViewController",
                       .make = Make<JOV_VektPropertiesSectionUI4Text>});

}  // namespace
