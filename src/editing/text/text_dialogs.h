#pragma once

#include "document/fonts/font_list.h"
#include "document/text/text_style.h"
#include "editing/text/font_samples.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"
#include "workspace/length_fields.h"
#include "workspace/undo_scope.h"

class Workspace;

/// A field for a length that is given and answered in inches, and shown in a document's units.
class LengthField : public JOV_ControlEditBoxMeasure {
 public:
  using JOV_ControlEditBoxMeasure::JOV_ControlEditBoxMeasure;

  /// Its arrows step by a round length of these units, and no lower than `lowest` inches.
  void SetUnits(DocumentUnits units, double lowest);
  void SetInches(double inches) { SetDouble(inches * GetUnitsPerInch(m_nUnits), 3); }
  /// False, leaving the value, when the text is no length.
  bool GetInches(double& inches) const { return ReadLength(*this, m_nUnits, inches); }

 private:
  DocumentUnits m_nUnits = DocumentUnits::kInch;
};

/// Asks for the size of text.
class JOV_VektFontSizeDialog : public JOV_Dialog {
 public:
  JOV_VektFontSizeDialog(double inches, DocumentUnits units) : m_dSize(inches), m_nUnits(units) {}
  bool Run(JOV_Dialog* owner);
  double GetSize() const { return m_dSize; }

 private:
  void UpdateControls() override;
  bool UpdateData() override;

  double m_dSize;
  DocumentUnits m_nUnits;
  LengthField m_Size{this, 'eSiz'};
};

/// Tells of a missing font, and lets the user choose one in its place.
class JOV_VektFontMissingDialog : public JOV_Dialog {
 public:
  JOV_VektFontMissingDialog(const JOV_String& name, JOV_FontList::Fonts fonts)
      : m_sName(name), m_vFonts(std::move(fonts)) {}
  /// Null when the letters are to stay as they are.
  const JOV_VektFontRef* Run(JOV_Dialog* owner);

 private:
  void InitControls() override;
  bool OnCommand(long id) override;

  JOV_String m_sName;
  JOV_FontList::Fonts m_vFonts;
  JOV_VektFontSampleList m_Samples;
  JOV_ControlStaticText m_Name{this, 'sFnt'};
  JOV_ControlDropList m_Fonts{this, 'mFnt'};
};

/// How the selected texts are fully justified. They show what is chosen, and keep it only with OK.
class JOV_VektTextJustificationDialog : public JOV_Dialog {
 public:
  explicit JOV_VektTextJustificationDialog(Workspace& workspace);
  void Run(JOV_Dialog* owner);

 private:
  void InitControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override { OnCommand(id); }
  void ShowWidth();
  void ApplyToSelection();

  Workspace& m_Workspace;
  UndoScope m_Step;
  JOV_VektTextJustifySettings m_Settings;
  JOV_ControlDropList m_Adjust{this, 'mAdj'};
  JOV_ControlDropList m_WidthMode{this, 'mWid'};
  JOV_ControlStaticText m_WidthLabel{this, 'sWid'};
  LengthField m_Width{this, 'eWid'};
  JOV_ControlDropList m_LastLine{this, 'mLst'};
  JOV_ControlCheckBox m_AutoPreview{this, 'cUpd'};
};
